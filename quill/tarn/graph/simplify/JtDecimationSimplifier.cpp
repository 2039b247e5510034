/*
 * Has JtVtkDecimateProSimplifier reduce the source, then gives each mesh of the outcome normals by
 * the crease angle and new strips.
 */
#include <quill/tarn/graph/Rebuild.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>
#include <quill/tarn/mesh/records/VertexNormals.h>
#include <quill/tarn/mesh/strips/Restrip.h>

bool JtDecimationSimplifier::simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) {
    result.reset();
    if (!source) return false;
    return Jt::guarded([&] {
        Jt::SharedPtr<JtNode> lighter = source;
        // A target of exactly 1 skips the reduction, and the source itself goes on to the new
        // normals and strips.
        if (_complexityTarget != 1) {
            JtVtkDecimateProSimplifier decimator;
            if (!decimator.setComplexityTarget(_complexityTarget) || !decimator.simplify(source, lighter) ||
                !lighter)
                return false;
        }
        result = Jt::withMeshesChanged(lighter, [&](const JtTopoMesh& mesh) {
            const auto smooth = Jt::withNormals(mesh, _creaseAngle);
            return smooth ? Jt::restripped(*smooth) : nullptr;
        });
        return bool(result);
    });
}
