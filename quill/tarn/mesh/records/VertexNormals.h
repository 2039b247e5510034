#pragma once

#include <quill/tarn/mesh/JtTopoMesh.h>

namespace Jt {

/// The triangles of a strip mesh with normals made anew: smooth where triangles meet at less than the crease
/// angle, in degrees, and of their own elsewhere. All else stays as it is. Null when there are no triangles.
SharedPtr<JtTopoMesh> withNormals(const JtTopoMesh& mesh, float creaseAngle);

} // namespace Jt
