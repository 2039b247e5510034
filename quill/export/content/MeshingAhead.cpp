#include <quill/export/ExportRun.h>

#include <quill/JtBrep/conversion/BodyMesher.h>
#include <quill/brep/topology/BrepMeshing.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/export/precise/PreciseJob.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/tessellation/Tessellation.h>

// Parts are prepared one after the other, since the host hears of each. Their meshes don't depend on each
// other, though, so those of the next parts are made together.

namespace quill {
namespace {

constexpr int mostFaces = 500; // a larger body keeps all threads busy by itself

void orderMeshesOf(_VorBrep& brep, const _VorCADExporter& exporter, std::vector<Jt::MeshOrder>& orders) {
    for (VorWire& wire : brep.wires())
        if (VorXYZCurve* curve = nullptr; !wire.getCurve(curve) || !curve)
            return; // the part's own turn tells
    if (!brep.convertAhead() || brep.jtBrep()->numFaces() > mostFaces) return;
    double diagonal = 0;
    brep.calcBBox(nullptr);
    if (!brep.BBoxDiagLength(diagonal) || !(diagonal > 0 && std::isfinite(diagonal))) return;
    std::vector<VorEntityPtr<VorTessParams>> levels;
    for (int i = 0; i < exporter.getNumLODs(); ++i) levels.push_back(levelOfBrep(exporter, i, diagonal));
    brep.orderMeshes(levels, orders);
}

void orderMeshesOf(const _VorPart& part, const JtXTBrep& bodies, const _VorCADExporter& exporter,
                   std::vector<Jt::MeshOrder>& orders) {
    JtVec<int> faces;
    if (!bodies.indexedFaceList(faces) || faces.empty() || faces.length() > mostFaces) return;
    std::vector<VorEntityPtr<VorTessParams>> levels;
    for (int i = 0; i < exporter.getNumLODs(); ++i) levels.push_back(levelOfXT(exporter, i));
    orderXTMeshes(bodies, levels, part.getUnitsValue(), orders);
}

} // namespace

void ExportRun::planAhead(const FileList& files) {
    const bool mayChange = _exporter._partPreCB || _exporter._partPostCB || _exporter._writeCB;
    if (mayChange || !_options.is(X::VorALL) || _options.is(X::VorBREP_ONLY)) return;
    std::vector<_VorPart*> waiting;
    for (int number : files) { // the last file is written first
        const std::vector<int> parts = _tree.contentOf(file(number).head).parts;
        for (auto part = parts.rbegin(); part != parts.rend(); ++part)
            waiting.push_back(_VorPart::cast(&node(*part)));
    }
    const bool asTheyAre = _options.is(X::VorSEAM_SEWING_OFF) && _options.is(X::VorAUTO_XTBREP_OFF) &&
                           !_options.is(X::VorINCLUDE_ULP_ON);
    if (asTheyAre) _meshing.waiting = waiting;
    if (_options.is(X::VorRETRISTRIP_ON)) _stripping.waiting = std::move(waiting);
}

void ExportRun::meshAheadOf(const _VorPart& current) {
    if (_meshing.waiting.empty() || _meshing.done.contains(&current)) return;
    forgetMeshesAhead();
    constexpr std::size_t mostParts = 1024; // their meshes wait in memory
    std::vector<Jt::MeshOrder> orders;
    for (; !_meshing.waiting.empty() && _meshing.done.size() < mostParts; _meshing.waiting.pop_back()) {
        _VorPart& part = *_meshing.waiting.back();
        _meshing.done.insert(&part);
        if (part.ulp() && !_options.is(X::VorINCLUDE_ULP_OFF)) continue;
        if (const VorEntityPtr<_VorBrep> brep = part.brep()) orderMeshesOf(*brep, _exporter, orders);
        if (JtXTBrep* bodies = nullptr; part.getJtXTBrep(bodies) && bodies)
            orderMeshesOf(part, *bodies, _exporter, orders);
    }
    if (orders.size() > 1) Jt::meshSideBySide(orders);
}

void ExportRun::forgetMeshesAhead() {
    _meshing.done.clear();
    forgetMeshesOfBreps();
    forgetXTMeshes();
}

} // namespace quill
