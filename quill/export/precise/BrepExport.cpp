#include <quill/export/precise/PreciseJob.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/brep/topology/BrepMeshing.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/shapes/sets/_VorLineStripSet.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/attributes/Attributes.h>

#include <algorithm>
#include <map>
#include <tuple>

// The faces and wires of a B-rep, as shapes and as they are.

namespace quill {
namespace {

using Option = VorTessParams;

/// Wires that look alike share a set of strips.
struct WireBucket {
    Jt::SharedPtr<JtLineStyle> style;
    std::vector<_VorWire*> wires;

    VorEntityPtr<VorLineStripSet> newSet() const {
        const _VorWire& first = *wires.front();
        const VorEntityPtr<VorLineStripSet> set = VorEntityFactory::createLineStripSet(
            VorShape::VorNONE, VorShape::VorNONE, first.texImage ? VorShape::VorVERTEX : VorShape::VorNONE);
        if (first.material) set->setMaterial(first.material);
        if (first.texImage) set->setTexImage(first.texImage);
        if (style) static_cast<_VorLineStripSet&>(*set).setJtLineStyle(style.get());
        return set;
    }
};

std::vector<WireBucket> sortWires(const _VorBrep& brep) {
    std::vector<WireBucket> buckets;
    using Kind = std::tuple<VorTexImage*, int, float, bool>; // of line, and whether it has a material
    std::map<Kind, std::vector<std::size_t>> ofKind;
    std::map<std::pair<Kind, VorMaterial*>, std::size_t> known;
    for (VorWire& each : brep.wires()) {
        _VorWire& wire = impl(each);
        const Jt::SharedPtr<JtLineStyle> style = wire.lineStyle();
        if (style && style->lineType() > 8) markFeatures(lineStyles106);
        if (!wire.visible) continue;
        const Kind kind{wire.texImage, style ? style->lineType() : -1, style ? style->lineWidth() : 0,
                        wire.material};
        const auto [place, isNew] = known.try_emplace({kind, wire.material}, buckets.size());
        if (isNew) {
            std::vector<std::size_t>& others = ofKind[kind];
            const auto equal = std::ranges::find_if(others, [&](std::size_t b) {
                return attributesEqualWithTolerance(buckets[b].wires.front()->material, wire.material);
            });
            if (equal != others.end()) {
                place->second = *equal;
            } else {
                others.push_back(buckets.size());
                buckets.push_back({style, {}});
            }
        }
        buckets[place->second].wires.push_back(&wire);
    }
    return buckets;
}

} // namespace

VorCADExporter::Response PreciseJob::processBrep(_VorBrep& brep) {
    memoryProfile("VOR CAD Exporter Brep Process before VOR->JT Brep");
    brep.convertToJtBrep(&_part, _faults);
    _liveBrep = brep.jtBrep();
    memoryProfile("VOR CAD Exporter Brep Process after VOR->JT Brep");
    convertToXT();
    if ((_liveBrep || brep.hasWires()) && !is(X::VorBREP_ONLY) && tessellate(brep) == X::VorRESPONSE_ABORT)
        return X::VorRESPONSE_ABORT;
    if (!is(X::VorTESS_ONLY)) save(brep);
    return X::VorRESPONSE_CONTINUE;
}

// What one export does to it must not show in the next, so that is done to a copy.
void PreciseJob::prepareLiveBrep(_VorBrep& brep) {
    const bool single = is(X::VorSINGLE), sews = is(X::VorSEAM_SEWING_ON);
    if (KivPartNode* node = _part.corePart()) node->setSinglePrecision(single);
    if (!_liveBrep || (!sews && single == _liveBrep->isSavedAsSingle())) return;
    _liveBrep = Jt::make<JtBrep>(*_liveBrep);
    _liveBrep->setSaveAsSingle(single);
    if (sews && !_liveBrep->sewEdges(_exporter.getSeamSewingTol())) {
        fault(VorFault::VorJtBREP_FAULT, "Seam sewing failed.", {}, &brep);
        post(VorInfo::VorWARN, "seam sewing failed\n");
    }
}

VorEntityPtr<VorTessParams> PreciseJob::absoluteLevel(int level, double diagonal) {
    const bool known = diagonal > 0 && std::isfinite(diagonal);
    VorEntityPtr<VorTessParams> params = levelOfBrep(_exporter, level, known ? diagonal : 0);
    if (known || _exporter.determineChordalType(level) != X::VorRELATIVE) return params;
    params->setParameter(Option::VorTESSELLATION_CHORDAL, 0.005);
    const std::string problem = "Problem calculating relative chordal for part '" + _name + "'.";
    const char *instead = "Forcing use of absolute chordal (=0.005).", *risk = "Part may over-tessellate...";
    fault(VorFault::VorJtBREP_TESSELLATION_FAULT, problem + " " + instead + " " + risk, level);
    post(VorInfo::VorWARN, "VorCADExporter::export\n", problem, "\n", instead, "\n", risk, "\n");
    return params;
}

VorCADExporter::Response PreciseJob::tessellate(_VorBrep& brep) {
    prepareLiveBrep(brep);
    brep.calcBBox(_faults);
    double diagonal = -1;
    if (!brep.BBoxDiagLength(diagonal)) diagonal = -1;
    if (!goesOn(0)) return X::VorRESPONSE_ABORT;

    memoryProfile("VOR CAD Exporter Brep Process before JT tess");
    Levels levels;
    // The form for the file may be a copy that only says how it is saved.
    const Jt::SharedPtr<JtBrep> meshed = _liveBrep && is(X::VorSEAM_SEWING_OFF) ? brep.jtBrep() : _liveBrep;
    for (int i = 0; i < _exporter.getNumLODs(); ++i) {
        const VorTessParams& params = *levels.emplace_back(absoluteLevel(i, diagonal));
        std::vector<VorEntityPtr<VorTriStripSet>> sets;
        if (meshed &&
            (!brep.tessellate(meshed, params, sets, &_part, _faults, &_lostFaces) || sets.empty())) {
            const char* const why = "Unexpected result in tessellation process. (1)";
            fault(VorFault::VorJtBREP_TESSELLATION_FAULT, why, i);
            post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", why, "\n");
        }
        for (const VorEntityPtr<VorTriStripSet>& set : sets) _part.addTempShape(set, i);
        for (const WireBucket& bucket : sortWires(brep)) {
            VorEntityPtr<VorLineStripSet> set = bucket.newSet();
            for (_VorWire* wire : bucket.wires) singleWireTessellate(&brep, *wire, &params, set, _faults);
            if (set->numOfSets() > 0) _part.addTempShape(set, i);
        }
        if (!goesOn(i + 1)) return X::VorRESPONSE_ABORT;
    }
    memoryProfile("VOR CAD Exporter Brep Process after JT tess");
    _addTessProperties(levels);
    return X::VorRESPONSE_CONTINUE;
}

void PreciseJob::save(_VorBrep& brep) {
    KivPartNode* const node = _part.corePart();
    if (!node) return fault(VorFault::VorJtBREP_FAULT, "The node of the part can't hold a B-rep.", {}, &brep);
    if (_liveBrep) {
        post(VorInfo::VorDEBUG, "_VorBrep::saveJtBrep\n", "entering..\n");
        node->setBrep(_liveBrep);
        if (_liveBrep->hasCADTags()) markFeatures(cadTags);
    }
    if (const Jt::SharedPtr<JtWFRep>& wires = brep.jtWFRep()) {
        post(VorInfo::VorDEBUG, "_VorBrep::saveWFRep\n", "entering..\n");
        node->setWFRep(wires);
        if (wires->hasCADTags()) markFeatures(cadTags | taggedWires);
    }
}

} // namespace quill
