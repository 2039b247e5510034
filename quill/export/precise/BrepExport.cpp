/*
 * Takes one B-rep of a part through the export: it is converted to a JT B-rep and to XT, its faces
 * and wires get meshes for the levels of detail, and the precise form goes onto the part's node.
 * processBrep leads and sets _liveBrep first, which the later steps read and prepareLiveBrep may
 * swap for a copy. tessellate reuses or makes meshes after a plan, while keepMeshes carries over
 * what the part has. Both hand shapes to addMeshes, which also raises _numLevels. save comes last,
 * so it writes the B-rep as the steps before have left it.
 */
#include <quill/export/precise/PreciseJob.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/brep/topology/BrepMeshing.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/precise/WireStrips.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/VorLineStripSet.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/xt/attributes/FromJtBrep.h>
#include <quill/xt/session/XTSession.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <utility>

// The faces and wires of a B-rep, as shapes and as they are.

namespace quill {

VorCADExporter::Response PreciseJob::processBrep(_VorBrep& brep) {
    memoryProfile("VOR CAD Exporter Brep Process before VOR->JT Brep");
    brep.convertToJtBrep(&_part, _faults);
    // Null when the conversion gave no JT B-rep. Wires alone can then still lead to tessellate
    // below.
    _liveBrep = brep.jtBrep();
    memoryProfile("VOR CAD Exporter Brep Process after VOR->JT Brep");
    convertToXT();
    if (is(X::VorBREP_ONLY)) {
        keepMeshes(brep);
    } else if ((_liveBrep && _liveBrep->numFaces() > 0) || brep.hasWires()) {
        // An abort returns before save, so the node gets no B-rep here. Meshes added for earlier
        // levels aren't taken back.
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
    // No copy is needed when nothing is sewn and the B-rep already has the wanted precision.
    // _liveBrep then stays the same object as brep.jtBrep().
    if (!_liveBrep || (!sews && single == _liveBrep->isSavedAsSingle())) return;
    _liveBrep = Jt::make<JtBrep>(*_liveBrep);
    _liveBrep->setSaveAsSingle(single);
    bool isSewn = true;
    // The tolerance doubles from 1/1024 of the set value up to all of it, in 11 passes: with 1.024
    // they are 0.001, 0.002 and so on to 1.024. Powers of two are exact in a double, so the last
    // pass does run at part == 1. The first pass that fails ends the loop.
    for (double part = 1. / 1024; sews && isSewn && part <= 1; part *= 2) // the nearest edges first
        isSewn = _liveBrep->sewEdges(part * _exporter.getSeamSewingTol());
    // The copy stays in _liveBrep after a failure, and the export goes on with it.
    if (!isSewn) {
        fault(VorFault::VorJtBREP_FAULT, "Seam sewing failed.", {}, &brep);
        post(VorInfo::VorWARN, "seam sewing failed\n");
    }
}

// Gives the parameters of a level with a chordal that no longer depends on the size of the part. A
// diagonal that is zero, negative, infinite or NaN counts as unknown; tessellate passes -1 for a
// box that has none.
VorEntityPtr<VorTessParams> PreciseJob::absoluteLevel(int level, double diagonal) {
    const bool known = diagonal > 0 && std::isfinite(diagonal);
    VorEntityPtr<VorTessParams> params = levelOfBrep(_exporter, level, known ? diagonal : 0);
    // An unknown diagonal matters only to a relative chordal, which is a share of it. Other kinds
    // go out as levelOfBrep made them.
    if (known || _exporter.determineChordalType(level) != X::VorRELATIVE) return params;
    params->setParameter(VorTessParams::VorTESSELLATION_CHORDAL, 0.005);
    const std::string problem = "Problem calculating relative chordal for part '" + _name + "'.";
    const char *instead = "Forcing use of absolute chordal (=0.005).", *risk = "Part may over-tessellate...";
    fault(VorFault::VorJtBREP_TESSELLATION_FAULT, problem + " " + instead + " " + risk, level);
    post(VorInfo::VorWARN, "VorCADExporter::export\n", problem, "\n", instead, "\n", risk, "\n");
    return params;
}

// Needs a _liveBrep that isn't null, which tessellate checks before the call.
std::vector<VorEntityPtr<VorShape>> PreciseJob::meshFaces(_VorBrep& brep, const VorTessParams& params,
                                                          int level) {
    // The form for the file may be a copy that only says how it is saved.
    const Jt::SharedPtr<JtBrep>& meshed = is(X::VorSEAM_SEWING_OFF) ? brep.jtBrep() : _liveBrep;
    std::vector<VorEntityPtr<VorTriStripSet>> sets;
    if (_liveBrep->numFaces() == 0) return {}; // the host has deleted them all
    // Success without a single set is reported as a fault too. Sets that did come are still
    // returned, so one bad level doesn't end the export.
    if (!brep.tessellate(meshed, params, sets, &_part, _faults, &_lostFaces) || sets.empty()) {
        const char* const why = "Unexpected result in tessellation process. (1)";
        fault(VorFault::VorJtBREP_TESSELLATION_FAULT, why, level);
        post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", why, "\n");
    }
    return {sets.begin(), sets.end()};
}

// Wires of one bucket share a line strip set, so the result has at most one shape per bucket. Sets
// that stay without strips are dropped.
std::vector<VorEntityPtr<VorShape>> PreciseJob::meshWires(_VorBrep& brep, const VorTessParams& params) {
    std::vector<VorEntityPtr<VorShape>> sets;
    for (const WireBucket& bucket : sortWires(brep)) {
        VorEntityPtr<VorLineStripSet> set = bucket.newSet();
        for (_VorWire* wire : bucket.wires) singleWireTessellate(&brep, *wire, &params, set, _faults);
        if (set->numOfSets() > 0) sets.emplace_back(set.get());
    }
    return sets;
}

// Gives the meshes back untouched when no look was edited and the file's levels have no looks of
// faces. Otherwise they are split by attribute bucket. An empty result means that they can't show
// the current looks: tessellate then meshes anew, and keepMeshes writes them in the old ones. brep
// must have a JT B-rep.
Shapes PreciseJob::inCurrentLooks(const Shapes& meshes, const _VorBrep& brep) const {
    if (brep.faceEdition().looks == 0 && !_part.levelsInFile().hasLooksOfFaces) return meshes;
    const VorEntityPtr<_VorEntityList> buckets = new _VorEntityList(0);
    brep.prepareAttributeBuckets(buckets);
    const auto at = [&](int look) { return static_cast<const AttributeBucket*>(items(*buckets)[look]); };
    // Holds the bucket of each face, or -1 for a face in none. With 5 faces, bucket 0 holding
    // faces 1 and 3 and bucket 1 holding face 4, it becomes -1, 0, -1, 0, 1. A face in two buckets
    // gets the later one.
    std::vector<int> lookOfFace(std::size_t(brep.jtBrep()->numFaces()), -1);
    for (int b = 0; b < buckets->size(); ++b)
        for (const unsigned face : at(b)->faceIds())
            if (face < lookOfFace.size()) lookOfFace[face] = b;
    return KeptMeshes::painted(meshes, lookOfFace, [&](JtTriStripSet& set, int look) {
        const VorEntityPtr<VorTriStripSet> shape = VorEntityFactory::createTriStripSet();
        if (!_VorShape::cast(shape)->init(&set)) return VorEntityPtr<VorShape>();
        if (look >= 0)
            for (VorEntity* attrib : at(look)->attribs()) {
                // A texture image needs texture coordinates in channel 0. Without them the null
                // shape makes painted give up on the whole level.
                if (attrib->isOfType(VorEntity::VorTEXIMAGE) && !Jt::Bindings(set.bindings()).channel(0))
                    return VorEntityPtr<VorShape>();
                shape->addAttrib(static_cast<VorAttrib*>(attrib));
            }
        return VorEntityPtr<VorShape>(shape.get());
    });
}

// Those that show what the B-rep has no more go too. Those of a B-rep that could not be converted are all
// that there is to be seen of it.
void PreciseJob::replaceMeshes(const _VorBrep& brep) {
    const bool areKept = _part.levelsInFile().areKept;
    // Without a converted B-rep and without bodies, face meshes stay as long as the B-rep has
    // faces or the file's levels are kept.
    if (_liveBrep || !_xt.temporaryBodies.empty() || !(brep.hasFaces() || areKept))
        _part.replaceMeshes(Shown::faces);
    if (brep.hasWires() || !areKept) _part.replaceMeshes(Shown::wires);
}

// What came with the file is written again while it fits the geometry. Only what lacks is made.
VorCADExporter::Response PreciseJob::tessellate(_VorBrep& brep) {
    prepareLiveBrep(brep);
    brep.calcBBox(_faults, true);
    double diagonal = -1;
    if (!brep.BBoxDiagLength(diagonal)) diagonal = -1;
    if (!goesOn(0)) return X::VorRESPONSE_ABORT;

    memoryProfile("VOR CAD Exporter Brep Process before JT tess");
    // The plan carries the faces and wires to be written again, so it must be made before
    // replaceMeshes takes meshes off the part.
    const LevelPlan plan = planLevels(_exporter, _part, brep, diagonal);
    replaceMeshes(brep);
    _part.keepsLevelsOfFile = plan.goesByFile;
    Levels levels;
    for (int i = 0; i < std::ssize(plan.levels); ++i) {
        const LevelPlan::Level& level = plan.levels[std::size_t(i)];
        // Levels beyond the configured ones use the last configured one: with 3 set up and 5
        // planned, the indices are 0, 1, 2, 2, 2.
        levels.push_back(level.goesByFile ? level.params
                                          : absoluteLevel(std::min(i, _exporter.lods().count - 1), diagonal));
        if (_liveBrep) {
            // Empty both when the plan has no faces for this level and when those it has can't
            // take on the current looks. Either way the level is meshed from the B-rep.
            const Shapes kept = level.faces.empty() ? level.faces : inCurrentLooks(level.faces, brep);
            addMeshes(kept.empty() ? meshFaces(brep, *levels.back(), i) : kept, Shown::faces, i);
        }
        if (brep.hasWires())
            addMeshes(level.keepsWires ? level.wires : meshWires(brep, *levels.back()), Shown::wires, i);
        if (!goesOn(i + 1)) return X::VorRESPONSE_ABORT;
    }
    memoryProfile("VOR CAD Exporter Brep Process after JT tess");
    if (plan.isTold && !_part.hasXTBrepData()) _addTessProperties(levels); // those of the bodies stand there
    return X::VorRESPONSE_CONTINUE;
}

void PreciseJob::keepMeshes(_VorBrep& brep) {
    const bool isFromFile = brep.allocIndex() == _part.levelsInFile().brep;
    const bool areKept = _part.levelsInFile().areKept;
    // A reader ties face groups to the faces of bodies by their place in the part.
    const bool isInOrder =
        _xt.temporaryBodies.empty() || (!_part.hasXTBrepData() && haveOrderOfJtBrep(_xt.temporaryBodies));
    if (!brep.hasFaces()) {
        if (brep.jtBrep() || !areKept) _part.replaceMeshes(Shown::faces);
        _part.keepsLevelsOfFile = _part.levelsInFile().count > 0 && asksForNone(_exporter);
    } else if (brep.jtBrep()) {
        // Any edit of the geometry makes the face meshes unfit, but an edit of the looks doesn't,
        // as they can be painted again.
        keepMeshes(Shown::faces, isFromFile && brep.faceEdition().geometry == 0 && isInOrder,
                   VorFault::VorJtBREP_TESSELLATION_FAULT,
                   [&](const Shapes& meshes) { return inCurrentLooks(meshes, brep); });
    }
    if (!brep.hasWires() && areKept) return;
    if (!hasVisibleWires(brep)) return _part.replaceMeshes(Shown::wires);
    // Wires aren't painted again, so here any edit at all makes their meshes unfit.
    keepMeshes(Shown::wires, isFromFile && brep.wireEdition() == _VorBrep::Edition(),
               VorFault::VorJtBREP_TESSELLATION_FAULT, std::identity());
}

void PreciseJob::keepMeshes(Shown ofWhat, bool fits, VorFault::FaultCode code, const Paint& inCurrentLooks) {
    // Must be read before replaceMeshes below, which takes these shapes off the part.
    const KeptMeshes read(_part, ofWhat);
    const LevelsOfFile inFile(_part);
    _part.replaceMeshes(ofWhat);
    _part.keepsLevelsOfFile = _part.levelsInFile().count > 0 && asksForNone(_exporter);
    // Starts with the lowest level at hand, so that a gap at level 0 is filled as well.
    Shapes shapes = read.levels().empty() ? inFile.shapes(ofWhat, 0) : read.levels().begin()->second;
    if (shapes.empty()) return;
    if (!fits) return warnOfMeshes(code, "' no longer fit its B-rep and are left out.");
    bool haveOldLooks = false;
    // Covers the longest of four counts. _numLevels brings in levels added before, so wires reach
    // as far down as the faces do. If levels 0 and 2 were read, the file has no more and the count
    // is 4, level 1 repeats 0 and level 3 repeats 2.
    const int count = std::max({read.levels().empty() ? 0 : read.levels().rbegin()->first + 1, inFile.count(),
                                numLevelsOfOwn(_part, _exporter, inFile), _numLevels});
    for (int level = 0; level < count; ++level) {
        Shapes here = read.ofLevel(level);
        if (here.empty()) here = inFile.shapes(ofWhat, level);
        if (!here.empty()) shapes = std::move(here); // others show what the one before does
        const Shapes painted = inCurrentLooks(shapes);
        haveOldLooks |= painted.empty();
        addMeshes(painted.empty() ? shapes : painted, ofWhat, level);
    }
    if (haveOldLooks) warnOfMeshes(code, "' can't take on the new looks of its faces.");
}

// Where both have meshes, the file says whose each is.
void PreciseJob::addMeshes(const Shapes& shapes, Shown ofWhat, int level) {
    const _VorBrep* const brep = _part.brep();
    const bool hasBoth = brep && brep->hasFaces() && _part.hasXTBrepData();
    _numLevels = std::max(_numLevels, level + 1);
    for (const VorEntityPtr<VorShape>& shape : shapes) {
        // The mark is set only for faces and bodies, and only where the two can be confused. Other
        // shapes get an empty one.
        if (JtVertexShape* const core = _VorShape::cast(shape)->getJtShape())
            mark(*core, hasBoth && (ofWhat == Shown::faces || ofWhat == Shown::bodies) ? std::optional(ofWhat)
                                                                                       : std::nullopt);
        _part.addTempShape(shape, level);
    }
}

// what follows the part's name directly, so it has to begin with the closing quote.
void PreciseJob::warnOfMeshes(VorFault::FaultCode code, const char* what) const {
    _part.levelsInFile().isLossTold = true;
    const std::string why = "Meshes of part '" + _name + what;
    fault(code, why);
    post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n", why, "\n");
}

void PreciseJob::save(_VorBrep& brep) {
    KivPartNode* const node = _part.corePart();
    // Without a node nothing is saved, the looks included.
    if (!node) return fault(VorFault::VorJtBREP_FAULT, "The node of the part can't hold a B-rep.", {}, &brep);
    if (_liveBrep) {
        post(VorInfo::VorDEBUG, "_VorBrep::saveJtBrep\n", "entering..\n");
        node->setBrep(_liveBrep);
        if (_liveBrep->hasCADTags()) markFeatures(cadTags);
    }
    // Wires are saved even when there is no _liveBrep.
    if (const Jt::SharedPtr<JtWFRep>& wires = brep.jtWFRep()) {
        post(VorInfo::VorDEBUG, "_VorBrep::saveWFRep\n", "entering..\n");
        node->setWFRep(wires);
        if (wires->hasCADTags()) markFeatures(cadTags | taggedWires);
    }
    saveLooks(brep);
}

} // namespace quill
