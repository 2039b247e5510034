#pragma once

#include <quill/tarn/mesh/JtTopoMesh.h>

namespace Jt {

/// The triangles of a strip mesh in long strips, over records of its own: one where several hold the same,
/// whatever their auxiliary fields say. Null when there are no triangles.
SharedPtr<JtTopoMesh> restripped(const JtTopoMesh& mesh);

} // namespace Jt
