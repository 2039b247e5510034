#pragma once

#include <quill/tarn/mesh/JtTopoMesh.h>

namespace Jt {

/// The triangles of a strip mesh with points that lie nearer than `distance` in one place, and without the
/// triangles that fall together. Null when none is left.
SharedPtr<JtTopoMesh> withNearPointsJoined(const JtTopoMesh& mesh, float distance);

} // namespace Jt
