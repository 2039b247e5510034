/*
 * Joins points of each mesh that lie near each other, makes normals anew where the mesh has them,
 * and strips the triangles again.
 */
#include <quill/tarn/graph/Rebuild.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>
#include <quill/tarn/mesh/records/VertexNormals.h>
#include <quill/tarn/mesh/search/NearPoints.h>
#include <quill/tarn/mesh/strips/Restrip.h>

bool JtCollocateSimplifier::simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) {
    result.reset();
    if (!source) return false;
    return Jt::guarded([&] {
        // Measured on the whole source, so that all its meshes use one distance: a ratio of 0.001
        // and a diagonal of 500 give 0.5.
        const float distance = _collocationRatio * source->bBox().diagonal();
        result = Jt::withMeshesChanged(source, [&](const JtTopoMesh& mesh) -> Jt::SharedPtr<JtTopoMesh> {
            Jt::SharedPtr<const JtTopoMesh> joined = &mesh;
            if (distance > 0) joined = Jt::withNearPointsJoined(mesh, distance);
            if (joined && Jt::Bindings(mesh.bindings()).normals())
                joined = Jt::withNormals(*joined, _creaseAngle);
            return joined ? Jt::restripped(*joined) : nullptr;
        });
        return bool(result);
    });
}
