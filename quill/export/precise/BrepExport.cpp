#include <quill/export/precise/PreciseJob.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/BrepMeshing.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/shapes/sets/_VorLineStripSet.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/xt/session/XTSession.h>

#include <algorithm>
#include <map>
#include <numbers>
#include <tuple>
#include <utility>

// The faces and wires of a B-rep, as shapes and as they are.

namespace quill {
namespace {

using Option = VorTessParams;

/// Whether a property of the part lists these values of its levels.
bool isTold(const _VorPart& part, const std::string& key,
            const std::vector<VorEntityPtr<VorTessParams>>& levels, Option::TessParamOption option,
            double factor) {
    VorProperty* told = nullptr;
    std::vector<float> values;
    if (!part.getProp(toVorString(key), told) && !part.getProp(toVorString(key + "::"), told)) return false;
    parseFloatList(textOf(told), " ", values);
    return std::ranges::equal(levels, values, [&](const VorTessParams* level, float value) {
        double inFile = 0;
        level->getParameter(option, inFile);
        return std::abs(inFile * factor - value) <= 1e-5 * std::abs(value);
    });
}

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

/// Strips that came with a file, in the looks that their wires have now. Empty when they can't be told apart.
KeptMeshes::Shapes stripsInCurrentLooks(const KeptMeshes::Shapes& meshes, const _VorBrep& brep) {
    std::multimap<float, std::vector<JtVec3f>> strips; // by where they begin
    for (const VorShape* shape : meshes) {
        const Jt::SharedPtr<JtTopoMesh> mesh = _VorShape::cast(shape)->topoMesh();
        for (unsigned p = 0; mesh && p < mesh->numPrims(); ++p) {
            std::vector<JtVec3f> points;
            for (const unsigned corner : mesh->primIndices(p))
                points.push_back(
                    JtVec3f::from(&mesh->vtxRecPool()->arrays().coords[3 * std::size_t(corner)]));
            if (!points.empty()) strips.emplace(points[0][0], std::move(points));
        }
    }
    KeptMeshes::Shapes painted;
    for (const WireBucket& bucket : sortWires(brep)) {
        if (bucket.wires.front()->texImage) return {}; // the strips may have no place for it
        const VorEntityPtr<VorLineStripSet> set = bucket.newSet();
        for (_VorWire* wire : bucket.wires) {
            VorXYZCurve* curve = nullptr;
            JtVec3d start, end;
            if (!wire->getCurve(curve) || !coreOf(curve) || !coreOf(curve)->getEndPoints(start, end))
                return {};
            const double near = 1e-5 * (length(start) + length(end));
            const auto fits = [&](const auto& strip) {
                return length(JtVec3d(strip.second.front()) - start) <= near &&
                       length(JtVec3d(strip.second.back()) - end) <= near;
            };
            const auto last = strips.upper_bound(float(start[0] + near));
            const auto found = std::find_if(strips.lower_bound(float(start[0] - near)), last, fits);
            if (found == last || std::find_if(std::next(found), last, fits) != last) return {};
            set->addPrim(found->second[0].data(), int(found->second.size()));
            strips.erase(found);
        }
        painted.emplace_back(set.get());
    }
    return painted;
}

} // namespace

VorCADExporter::Response PreciseJob::processBrep(_VorBrep& brep) {
    memoryProfile("VOR CAD Exporter Brep Process before VOR->JT Brep");
    brep.convertToJtBrep(&_part, _faults);
    _liveBrep = brep.jtBrep();
    memoryProfile("VOR CAD Exporter Brep Process after VOR->JT Brep");
    convertToXT();
    const _VorPart::LevelsInFile& file = _part.levelsInFile();
    if (double diagonal = 0; file.brep < 0 && _part.isMeshed() && !_part.hasXTBrepData() && brep.hasFaces()) {
        brep.calcBBox(_faults);
        if (brep.BBoxDiagLength(diagonal)) takeGeometry(diagonal);
    }
    const bool keepsAll = _part.hasXTBrepData() && !isXTInitialised(); // bodies that nobody can mesh again
    if (is(X::VorBREP_ONLY) || (keepsAll && !_part.polyShapes().empty())) {
        if (!_part.hasXTBrepData())
            keepMeshes(brep);
        else if (!isXTInitialised() && brep.hasFaces() &&
                 !(brep.allocIndex() == file.brep && brep.faceEdition() == _VorBrep::Edition()))
            warnOfMeshes(VorFault::VorJtBREP_TESSELLATION_FAULT,
                         "' can't follow its B-rep: it has XT bodies too, and the kernel is off.");
    } else if (_liveBrep || brep.hasWires()) {
        if (tessellate(brep) == X::VorRESPONSE_ABORT) return X::VorRESPONSE_ABORT;
    } else {
        replaceMeshes(brep);
    }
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

std::vector<VorEntityPtr<VorShape>> PreciseJob::meshFaces(_VorBrep& brep, const VorTessParams& params,
                                                          int level) {
    // The form for the file may be a copy that only says how it is saved.
    const Jt::SharedPtr<JtBrep>& meshed = is(X::VorSEAM_SEWING_OFF) ? brep.jtBrep() : _liveBrep;
    std::vector<VorEntityPtr<VorTriStripSet>> sets;
    if (!brep.tessellate(meshed, params, sets, &_part, _faults, &_lostFaces) || sets.empty()) {
        const char* const why = "Unexpected result in tessellation process. (1)";
        fault(VorFault::VorJtBREP_TESSELLATION_FAULT, why, level);
        post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", why, "\n");
    }
    return {sets.begin(), sets.end()};
}

std::vector<VorEntityPtr<VorShape>> PreciseJob::meshWires(_VorBrep& brep, const VorTessParams& params) {
    std::vector<VorEntityPtr<VorShape>> sets;
    for (const WireBucket& bucket : sortWires(brep)) {
        VorEntityPtr<VorLineStripSet> set = bucket.newSet();
        for (_VorWire* wire : bucket.wires) singleWireTessellate(&brep, *wire, &params, set, _faults);
        if (set->numOfSets() > 0) sets.emplace_back(set.get());
    }
    return sets;
}

KeptMeshes::Shapes PreciseJob::inCurrentLooks(const KeptMeshes::Shapes& meshes, const _VorBrep& brep) const {
    if (brep.faceEdition().looks == 0 && !_part.levelsInFile().hasLooksOfFaces) return meshes;
    const VorEntityPtr<_VorEntityList> buckets = new _VorEntityList(0);
    brep.prepareAttributeBuckets(buckets);
    const auto at = [&](int look) { return static_cast<const AttributeBucket*>(items(*buckets)[look]); };
    std::vector<int> lookOfFace(std::size_t(brep.jtBrep()->numFaces()), -1);
    for (int b = 0; b < buckets->size(); ++b)
        for (const unsigned face : at(b)->faceIds())
            if (face < lookOfFace.size()) lookOfFace[face] = b;
    return KeptMeshes::painted(meshes, lookOfFace, [&](JtTriStripSet& set, int look) {
        const VorEntityPtr<VorTriStripSet> shape = VorEntityFactory::createTriStripSet();
        if (!_VorShape::cast(shape)->init(&set)) return VorEntityPtr<VorShape>();
        if (look >= 0)
            for (VorEntity* attrib : at(look)->attribs()) {
                if (attrib->isOfType(VorEntity::VorTEXIMAGE) && !Jt::Bindings(set.bindings()).channel(0))
                    return VorEntityPtr<VorShape>();
                shape->addAttrib(static_cast<VorAttrib*>(attrib));
            }
        return VorEntityPtr<VorShape>(shape.get());
    });
}

// Those that show what the B-rep has no more go too. Those of XT bodies and of a B-rep that could not be
// converted are all that there is to be seen of it.
void PreciseJob::replaceMeshes(const _VorBrep& brep) {
    const bool isFromFile = brep.allocIndex() == _part.levelsInFile().brep;
    if (_liveBrep || (isFromFile && !brep.hasFaces() && !_part.hasXTBrepData()))
        _part.replaceMeshes(VorEntity::VorTRISTRIPSET);
    if (isFromFile || brep.hasWires()) _part.replaceMeshes(VorEntity::VorLINESTRIPSET);
}

// What came with the file is written again while it fits the geometry. Only what lacks is made.
VorCADExporter::Response PreciseJob::tessellate(_VorBrep& brep) {
    prepareLiveBrep(brep);
    brep.calcBBox(_faults);
    double diagonal = -1;
    if (!brep.BBoxDiagLength(diagonal)) diagonal = -1;
    if (!goesOn(0)) return X::VorRESPONSE_ABORT;

    memoryProfile("VOR CAD Exporter Brep Process before JT tess");
    const LevelPlan plan = planLevels(_exporter, _part, brep, diagonal);
    const KeptMeshes faces(_part, VorEntity::VorTRISTRIPSET, KeptMeshes::asInFile),
        wires(_part, VorEntity::VorLINESTRIPSET, KeptMeshes::asInFile);
    replaceMeshes(brep);
    _part.keepsLevelsOfFile = plan.goesByFile;
    Levels levels;
    for (int i = 0; i < std::ssize(plan.levels); ++i) {
        const LevelPlan::Level& level = plan.levels[std::size_t(i)];
        levels.push_back(plan.goesByFile ? level.params : absoluteLevel(i, diagonal));
        const auto add = [&](const std::vector<VorEntityPtr<VorShape>>& shapes) {
            for (const VorEntityPtr<VorShape>& shape : shapes) _part.addTempShape(shape, i);
        };
        if (_liveBrep) {
            KeptMeshes::Shapes kept;
            if (level.keepsFaces) kept = inCurrentLooks(faces.ofLevel(i), brep);
            add(kept.empty() ? meshFaces(brep, *levels.back(), i) : kept);
        }
        if (brep.hasWires()) add(level.keepsWires ? wires.ofLevel(i) : meshWires(brep, *levels.back()));
        if (!goesOn(i + 1)) return X::VorRESPONSE_ABORT;
    }
    memoryProfile("VOR CAD Exporter Brep Process after JT tess");
    if (plan.isTold && !_part.hasXTBrepData()) _addTessProperties(levels); // those of the bodies stand there
    return X::VorRESPONSE_CONTINUE;
}

void PreciseJob::keepMeshes(_VorBrep& brep) {
    const bool isFromFile = brep.allocIndex() == _part.levelsInFile().brep;
    if (brep.jtBrep() || (isFromFile && !brep.hasFaces()))
        keepMeshes(VorEntity::VorTRISTRIPSET,
                   isFromFile && brep.hasFaces() && brep.faceEdition().geometry == 0,
                   VorFault::VorJtBREP_TESSELLATION_FAULT,
                   [&](const KeptMeshes::Shapes& meshes) { return inCurrentLooks(meshes, brep); });
    if (!isFromFile && !brep.hasWires()) return;
    const _VorBrep::Edition edition = brep.wireEdition();
    const auto inCurrentLooks = [&](const KeptMeshes::Shapes& strips) {
        return edition.looks == 0 ? strips : stripsInCurrentLooks(strips, brep);
    };
    const KeptMeshes strips(_part, VorEntity::VorLINESTRIPSET, KeptMeshes::asOnPart);
    const bool fit =
        isFromFile && edition.geometry == 0 && std::ranges::none_of(strips.levels(), [&](const auto& level) {
            return inCurrentLooks(level.second).empty();
        });
    keepMeshes(VorEntity::VorLINESTRIPSET, fit, VorFault::VorJtBREP_TESSELLATION_FAULT, inCurrentLooks);
}

void PreciseJob::keepMeshes(VorEntity::TypeID kind, bool fits, VorFault::FaultCode code,
                            const Paint& inCurrentLooks) {
    const KeptMeshes inFile(_part, kind, KeptMeshes::asInFile);
    const LevelsLeftOut* const leftOut = fits ? inFile.leftOut(_part) : nullptr;
    const KeptMeshes meshes(_part, kind, leftOut ? KeptMeshes::asInFile : KeptMeshes::asOnPart);
    _part.replaceMeshes(kind);
    _part.keepsLevelsOfFile = _part.levelsInFile().count > 0 && asksForNone(_exporter);
    if (meshes.levels().empty()) return;
    bool haveOldLooks = false;
    const auto add = [&](const KeptMeshes::Shapes& shapes, int level) {
        const KeptMeshes::Shapes painted = inCurrentLooks(shapes);
        haveOldLooks |= painted.empty();
        for (const VorEntityPtr<VorShape>& shape : painted.empty() ? shapes : painted)
            _part.addTempShape(shape, level);
    };
    if (fits)
        for (const auto& [level, shapes] : meshes.levels()) add(shapes, level);
    for (int level = 0; leftOut && level < std::ssize(leftOut->others); ++level)
        if (const KeptMeshes::Shapes shapes = inFile.meshesLeftOut(*leftOut, level); !shapes.empty())
            add(shapes, level);
    // Where only the host's shapes have coarser levels, the part would vanish from a distance.
    if (fits && !leftOut && meshes.levels().size() == 1)
        for (int level = meshes.levels().begin()->first + 1; level < std::ssize(_part.polyShapes()); ++level)
            add(meshes.levels().begin()->second, level);
    // An export that asked for other levels has left its own tolerances on the part.
    const Levels& tolerances = _part.levelsInFile().tolerances;
    if (fits && !tolerances.empty() &&
        !(isTold(_part, "Chordal", tolerances, Option::VorTESSELLATION_CHORDAL, 1) &&
          isTold(_part, "Angular", tolerances, Option::VorTESSELLATION_ANGULAR, 180 / std::numbers::pi)))
        _addTessProperties(tolerances);
    if (fits && !haveOldLooks) return;
    warnOfMeshes(code, fits ? "' can't take on the new looks of its faces."
                            : "' no longer fit its B-rep and are left out.");
}

void PreciseJob::warnOfMeshes(VorFault::FaultCode code, const char* what) const {
    const std::string why = "Meshes of part '" + _name + what;
    fault(code, why);
    post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n", why, "\n");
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
    saveLooks(brep);
}

} // namespace quill
