/*
 * Meshes the small bodies of many parts side by side before their turn in the export comes, and
 * collects triangles for restripping in the same way. makeFor is called with the part whose turn
 * it is. If that part isn't in the present batch, the waiting strips are finished, the results of
 * the old batch are dropped, and a new batch is taken from the back of _unmeshed. A body that is
 * too large or can't be prepared is passed over here and left to its own turn.
 */
#include <quill/export/content/MeshingAhead.h>

#include <quill/JtBrep/conversion/BodyMesher.h>
#include <quill/brep/topology/BrepMeshing.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/export/files/FileExport.h>
#include <quill/export/precise/LevelPlan.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/tessellation/Tessellation.h>

namespace quill {
namespace {

using X = VorCADExporter;

constexpr int mostFaces = 500; // a larger body keeps all threads busy by itself

struct BrepOrder {
    // Holds the brep until its meshes are finished.
    VorEntityPtr<_VorBrep> brep;
    _VorBrep::Levels levels;
};

void order(_VorPart& part, _VorBrep& brep, const _VorCADExporter& exporter,
           std::vector<Jt::MeshOrder>& meshes, std::vector<BrepOrder>& breps) {
    for (VorWire& wire : brep.wires())
        if (VorXYZCurve* curve = nullptr; !wire.getCurve(curve) || !curve)
            return; // the part's own turn tells
    if (!brep.convertAhead() || brep.jtBrep()->numFaces() > mostFaces) return;
    double diagonal = 0;
    brep.calcBBox(nullptr, true);
    // The levels are planned from the diagonal, so a body without a positive, finite extent is not
    // ordered.
    if (!brep.BBoxDiagLength(diagonal) || !(diagonal > 0 && std::isfinite(diagonal))) return;
    _VorBrep::Levels& levels = breps.emplace_back(BrepOrder{&brep, {}}).levels;
    // A level with a list of particular faces is left out, since an order names levels for the
    // body as a whole.
    for (const LevelPlan::Level& level : planLevels(exporter, part, brep, diagonal).levels)
        if (level.faces.empty()) levels.push_back(level.params);
    // The entry was added before its levels were known. Without levels it goes again, so that
    // finishMeshes isn't called for a brep with nothing ordered.
    if (levels.empty()) return breps.pop_back();
    brep.orderMeshes(levels, meshes);
}

void order(_VorPart& part, const JtXTBrep& bodies, const _VorCADExporter& exporter,
           std::vector<Jt::MeshOrder>& meshes) {
    JtVec<int> faces;
    if (!bodies.indexedFaceList(faces) || faces.empty() || faces.length() > mostFaces) return;
    _VorBrep::Levels levels;
    for (const LevelPlan::Level& level : planXTLevels(exporter, part).levels)
        if (level.faces.empty()) levels.push_back(level.params);
    orderXTMeshes(bodies, levels, part.getUnitsValue(), meshes);
}

/// Adds what the host gave the part, and answers the number of triangles.
long long collectShapes(_VorPart& part, std::vector<Restripper::Mesh>& meshes) {
    long long triangles = 0;
    for (const auto& level : part.polyShapes())
        for (const VorEntityPtr<VorEntity>& shape : level) {
            if (!shape->isOfType(VorEntity::VorTRISTRIPSET)) continue;
            const JtVertexShape* set = _VorShape::cast(static_cast<VorShape*>(shape.get()))->getJtShape();
            if (!set) continue;
            meshes.push_back(set->topoMesh());
            triangles += set->numTriangles();
        }
    return triangles;
}

} // namespace

void MeshingAhead::makeFor(const _VorPart& current) {
    if (_meshed.contains(&current)) return;
    // In this order, because finishStrips still works with the stripper that forget clears.
    finishStrips();
    forget();
    constexpr long long mostTriangles = 2'000'000; // they wait in memory beside their originals
    constexpr std::size_t mostParts = 1024;
    const bool strips = _options.is(X::VorRETRISTRIP_ON), meshes = _options.is(X::VorSEAM_SEWING_OFF) &&
                                                                   _options.is(X::VorAUTO_XTBREP_OFF) &&
                                                                   !_options.is(X::VorINCLUDE_ULP_ON);
    std::vector<Jt::MeshOrder> ordered;
    std::vector<BrepOrder> breps;
    std::vector<Restripper::Mesh> unstripped;
    // The limits are tested before each part, so the last one may exceed that of the triangles: at
    // 1,999,999 one more part is taken. Meshes ordered for bodies don't count, just the triangles
    // from collectShapes.
    for (long long triangles = 0;
         !_unmeshed.empty() && triangles < mostTriangles && _meshed.size() < mostParts;
         _unmeshed.pop_back()) {
        _VorPart& part = *_unmeshed.back();
        // A part counts as done even if nothing gets ordered for it, so its own turn doesn't start
        // a new batch.
        _meshed.insert(&part);
        if (strips && !hasCaeIds(part)) triangles += collectShapes(part, unstripped);
        if (!meshes || (part.ulp() && !_options.is(X::VorINCLUDE_ULP_OFF))) continue;
        if (const VorEntityPtr<_VorBrep> brep = part.brep()) order(part, *brep, _exporter, ordered, breps);
        if (JtXTBrep* bodies = nullptr; part.getJtXTBrep(bodies) && bodies)
            order(part, *bodies, _exporter, ordered);
    }
    if (ordered.size() > 1) { // one alone has all threads for itself when its turn comes
        Jt::meshSideBySide(ordered);
        _VorBrep::tessPerRegion = _options.is(X::VorTESS_PER_REGION_ON);
        for (const auto& [brep, levels] : breps) {
            const auto made = brep->finishMeshes(levels);
            // Remembered so that forget can release the meshes at the next batch.
            _breps.push_back(brep.get());
            unstripped.insert(unstripped.end(), made.begin(), made.end());
        }
    }
    if (strips) _stripper.prepare(unstripped);
}

/// What was made for a part in its turn waits for others as well.
void MeshingAhead::finishStrips() {
    if (_unstripped.empty()) return;
    memoryProfile("VOR CAD Exporter before retristrip");
    // exchange empties the list first, so a second call finds nothing to do.
    _stripper.restrip(std::exchange(_unstripped, {}));
    memoryProfile("VOR CAD Exporter after retristrip");
}

void MeshingAhead::forget() {
    _stripper.forget();
    _meshed.clear();
    for (VorBrep* brep : std::exchange(_breps, {})) impl(*brep).forgetMeshes();
    forgetMeshesOfBreps();
    forgetXTMeshes();
}

} // namespace quill
