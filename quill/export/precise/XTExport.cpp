/*
 * Takes kernel bodies through an export, both those the part has and those made of its JT B-rep.
 * XTForExport gives the part a clone of its container and puts the former one back at the end.
 * convertToXT fills the temporary bodies that processXT reads, so it has to run first. processXT
 * then settles monikers and looks, tessellates or keeps meshes, and attaches the container to the
 * core part. _processSTT and filterXTIds are steps of their own on the same part.
 */
#include <quill/export/precise/PreciseJob.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/VorDebug.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/export/precise/XTForExport.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/marbel/Bridge.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/attributes/FromJtBrep.h>
#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/tessellation/Tessellation.h>

#include <optional>

// Kernel bodies on their way into a file: those of the part, and those that its JT B-rep becomes.

namespace quill {
namespace {

using Params = VorTessParams;

JtXTBrep* containerOf(const _VorPart& part) {
    JtXTBrep* brep = nullptr;
    return part.getJtXTBrep(brep) ? brep : nullptr;
}

// The cast is unchecked, so xtBodies() may hold nothing but VorXTBody. The pointers are borrowed
// from the part.
std::vector<_VorXTBody*> editableBodiesOf(_VorPart& part) {
    std::vector<_VorXTBody*> bodies;
    for (VorEntity* body : part.xtBodies()) bodies.push_back(&impl(*static_cast<VorXTBody*>(body)));
    return bodies;
}

// Bodies stay as large as they are when their part gets other units, and so do their meshes.
Shapes inUnitsOf(_VorPart& part, const Shapes& meshes) {
    double before = 1, now = 1;
    VorXT::unitsToMeters(part.levelsInFile().units, before);
    if (!VorXT::unitsToMeters(part.getUnitsValue(), now) || before == now) return meshes;
    // From millimetres in the file to metres now the factor is 0.001 / 1, so a vertex at 500 moves
    // to 0.5 and the body keeps its size.
    return KeptMeshes::scaled(meshes, before / now);
}

// Null without bodies or when they can't be appended. In a call such as holding(made).get() the
// container lasts until the whole expression is done.
Jt::SharedPtr<JtXTBrep> holding(const JtVec<int>& bodies) {
    const auto brep = Jt::make<JtXTBrep>();
    return !bodies.empty() && brep->appendXtPart(bodies) ? brep : nullptr;
}

void saveForDebugging(const JtVec<int>& bodies, const std::string& name) {
    if (!bodies.empty() && _VorDebug::testOption(_VorDebug::VorXT_SAVE_FILE, 1))
        Jt::XtUtil::SaveFile(bodies.length(), bodies.data(), name.c_str(), false);
}

} // namespace

XTForExport::XTForExport(_VorPart& part) : _part(part), _own(containerOf(part)) {
    // From here on the part answers with the clone, while _own keeps the original alive for the
    // destructor.
    if (_own) part.setJtXTBrep(_own.clone().get());
}

XTForExport::~XTForExport() {
    _part.deleteXTMonikers();
    // If the part had no container at the start, this sets null and so takes off one that it
    // gained during the export.
    if (containerOf(_part)) _part.setJtXTBrep(_own.get()); // unless the light form has pushed it out
    // The deletion stands first in the condition so that it runs in any case. An error counts only
    // if there was something to delete.
    if (MB_ENTITY_delete(temporaryBodies.length(), temporaryBodies.data()) && !temporaryBodies.empty())
        post(VorInfo::VorWARN, "VorCADExporter::_partitionExport()\n",
             "Problem cleaning up temp XT bodies\n");
}

// Only tells of the edit; the export goes on. The text names the part and not the body, so a part
// with two edited bodies gets the same message twice.
void PreciseJob::reportEditedBody() {
    std::string text = "A body of part '" + _name +
                       "' was edited after it was put there, and is written "
                       "as it was. After an edit, call VorPart::setBody.";
    if (_part.xtBodies().size() > 1) text += " That takes its other bodies off, so add them again.";
    fault(VorFault::VorXT_FAULT, text);
    post(VorInfo::VorWARN, "VorCADExporter::export", lineEnd, text, lineEnd);
}

void PreciseJob::convertToXT() {
    // A reference into _xt, so that bodies made here are deleted when the XTForExport goes,
    // however the export ends.
    JtVec<int>& made = _xt.temporaryBodies;
    if (_liveBrep && _liveBrep->numFaces() > 0 && is(X::VorAUTO_XTBREP_ON)) {
        memoryProfile("VOR CAD Exporter Brep Process before JT->XT Brep");
        // The text can come with bodies or without. Without them it explains an error, and the JT
        // B-rep stays in use. With them it is a warning, and the bodies are used all the same.
        const std::string why = makeXTBodies(*_liveBrep, _part, made);
        memoryProfile("VOR CAD Exporter Brep Process after JT->XT Brep");
        // PMI, features and results of any node may refer to the faces.
        if (!made.empty()) VorXT::xtPMIAssociate(holding(made).get(), _liveBrep.get());
        saveForDebugging(made, _name);
        if (made.empty()) {
            const std::string problem = "Problem creating XT brep for part '" + _name + "'.";
            const char* const instead = "Reverting to JT brep for this part...";
            fault(VorFault::VorXT_FAULT, problem + " " + instead + " " + why, {}, nullptr,
                  VorFault::VorERROR_SEVERITY);
            post(VorInfo::VorERROR, "VorCADExporter::export\n", problem, "\n", instead, "\n", why, "\n");
        } else if (!why.empty()) {
            const std::string problem = "The faces of part '" + _name + "' are no solid.";
            fault(VorFault::VorXT_FAULT, problem + " " + why);
            post(VorInfo::VorWARN, "VorCADExporter::export\n", problem, "\n", why, "\n");
        }
    }
    // The host's check is called even if nothing was converted, and then gets null for the bodies.
    // It must come before the reset below, or it would miss the B-rep.
    if (_exporter._xtBrepCheck)
        _exporter._xtBrepCheck(_liveBrep.get(), holding(made).get(), _exporter._xtBrepCheckData);
    // The bodies now take the place of the B-rep. After a failed conversion _liveBrep stays.
    if (!made.empty()) _liveBrep.reset();
}

void PreciseJob::processXT() {
    const JtVec<int>& made = _xt.temporaryBodies;
    if (!_part.hasXTBrepData() && made.empty()) return;
    // Monikers go out completely or not at all: after a failure, those already applied are taken
    // off again. A part without a name gets no message.
    if (!_part.applyXTMonikers(_faults)) {
        int id = 0;
        _part.getId(id);
        if (!_name.empty())
            post(VorInfo::VorERROR, "VorPart::applyMonikerAttribs()\n",
                 "Insufficient Moniker data found for VorPart(", _name, ", ", id,
                 "). Part will be written without Moniker information.\n");
        _part.deleteXTMonikers();
    }
    for (const _VorXTBody* body : editableBodiesOf(_part))
        if (body->isEdited()) reportEditedBody();

    // Bodies that the host couldn't see came with their shapes, and pass on with them.
    JtVec<int> held;
    // Reading the bodies takes a running kernel. Without one `held` stays empty even if the
    // container has data, and the last branch below deals with the meshes.
    if (isXTInitialised() && containerOf(_part)) containerOf(_part)->getPart(held);
    JtVec<int> bodies = held; // in the order of the file, by which a reader ties face groups to faces
    // With 10 and 11 held and 20 made, the order is 10, 11, 20.
    bodies.insert(bodies.end(), made.begin(), made.end());
    const VorEntityPtr<_VorEntityList> looks = collectXTLooks();
    Levels levels;
    // There are three ways to meshes. Bodies are tessellated unless only the B-rep is wanted; in
    // that case held bodies keep the meshes that came with them. With no bodies at hand at all,
    // the meshes are merely brought into the current units. Bodies that were only made, under
    // VorBREP_ONLY, get none.
    if (!is(X::VorBREP_ONLY) && !bodies.empty()) {
        memoryProfile("VOR CAD Exporter Brep Process before XT tess");
        saveForDebugging(held, _name);
        levels = tessellateXT(bodies, *looks);
        memoryProfile("VOR CAD Exporter Brep Process after XT tess");
    } else if (!held.empty()) {
        keepXTMeshes(*looks);
    } else if (made.empty()) { // no kernel reads the bodies
        keepMeshes(Shown::bodies, true, VorFault::VorXT_TESSELLATION_FAULT,
                   [&](const Shapes& meshes) { return inUnitsOf(_part, meshes); });
    }
    // Comes after `held` was read, so that made bodies aren't listed twice, and before attachXT,
    // which goes by the part's container and not by the temporary bodies.
    _part.addXTBodyHandles(made);
    if (!levels.empty()) addXTTessProperties(levels);
    if (!is(X::VorTESS_ONLY)) attachXT();
}

// In any case the XT materials of the faces become their colours in the kernel.
VorEntityPtr<_VorEntityList> PreciseJob::collectXTLooks() {
    const VorEntityPtr<_VorEntityList> buckets = new _VorEntityList(0);
    // One finder serves the bodies together, so faces of different bodies that look the same can
    // share a bucket.
    BucketFinder looks(*buckets);
    for (_VorXTBody* body : editableBodiesOf(_part)) body->_collectFaceAttribBuckets(&looks);
    return buckets;
}

void PreciseJob::keepXTMeshes(_VorEntityList& looks) {
    keepMeshes(Shown::bodies, fitXTMeshes(_part), VorFault::VorXT_TESSELLATION_FAULT,
               [&](const Shapes& meshes) { return inCurrentXTLooks(meshes, looks); });
}

Shapes PreciseJob::inCurrentXTLooks(const Shapes& meshes, _VorEntityList& looks) const {
    // Needs a container. processXT gets here only with held bodies, which were read from it.
    const JtXTBrep& bodies = *containerOf(_part);
    // An equal digest means that the looks are still those of the file, which spares the work of
    // painting.
    if (digestOfXTLooks(bodies) == _part.levelsInFile().looksOfBodies) return meshes;
    JtVec<int> faces;
    bodies.indexedFaceList(faces);
    // Gives a place in `looks` for a face; the function below gets that place as `look`.
    const std::vector<int> lookOfFace = bucketsOfXTFaces(faces, looks, !_part.xtBodies().empty());
    return KeptMeshes::painted(meshes, lookOfFace, [&](JtTriStripSet& set, int look) {
        const auto& bucket = static_cast<const AttributeBucket&>(*looks[look]);
        const VorEntityPtr<VorTriStripSet> shape = VorEntityFactory::createTriStripSet();
        // A texture can't be shown without coordinates in channel 0, so no shape is answered. If
        // nothing is left of a level, tessellateXT makes it anew.
        if (bucket.hasAttribOfType(VorEntity::VorTEXIMAGE) && !Jt::Bindings(set.bindings()).channel(0))
            return VorEntityPtr<VorShape>();
        dressAsXTFaces(set, bucket);
        return VorEntityPtr<VorShape>(_VorShape::cast(shape)->init(&set) ? shape.get() : nullptr);
    });
}

// What came with the file is written again while it fits the bodies.
PreciseJob::Levels PreciseJob::tessellateXT(const JtVec<int>& bodies, _VorEntityList& buckets) {
    // The plan is made before the meshes are replaced, because it carries those of the file that
    // the loop below may put back.
    const LevelPlan plan = planXTLevels(_exporter, _part);
    _part.replaceMeshes(Shown::bodies);
    _part.keepsLevelsOfFile = plan.goesByFile;
    // Made bodies have their looks in the JT B-rep, whose buckets join those of the XT faces in
    // the same list. If that fails, tessellation goes on and only the colours may be wrong.
    if (!_xt.temporaryBodies.empty() && !_part.brep()->prepareAttributeBuckets(&buckets)) {
        fault(VorFault::VorXT_TESSELLATION_FAULT,
              "Unable to process colors. Rendered XT B-rep may display incorrectly.");
        post(VorInfo::VorWARN, "XT tessellation\n", "prepareAttributeBuckets() failed.\n");
    }

    const std::vector<_VorXTBody*> editable = editableBodiesOf(_part);
    // One answer holds for the whole tessellation: the last editable body gives it, or the B-rep
    // if there is none.
    const bool textured = editable.empty() ? _part.brep() && _part.brep()->texCoordGeneration
                                           : editable.back()->isTexCoordGenerationOn();

    Levels levels;
    for (int level = 0; level < std::ssize(plan.levels); ++level) {
        const LevelPlan::Level& planned = plan.levels[std::size_t(level)];
        levels.push_back(planned.params);
        // Meshes of the file are used only if no bodies were made in this export. If repainting
        // leaves nothing, the same level is tessellated below.
        if (!planned.faces.empty() && _xt.temporaryBodies.empty()) {
            const Shapes kept = inCurrentXTLooks(planned.faces, buckets);
            addMeshes(kept, Shown::bodies, level);
            if (!kept.empty()) continue;
        }
        Jt::SharedPtrVec<JtTriStripSet> sets;
        // A copy, because the call may put another list in its place. That one is released
        // afterwards, while _faults stays as it is.
        VorEntityList* faults = _faults;
        tessXTBrep(holding(bodies).get(), levels.back(), textured, level, buckets, sets, faults,
                   _part.getUnitsValue(), &_part, _lostFaces);
        if (faults && faults != _faults) faults->unref();
        Shapes made;
        for (const auto& set : sets) {
            const VorEntityPtr<VorTriStripSet> shape = VorEntityFactory::createTriStripSet();
            // Null sets, and those that a shape can't be set up with, are left out.
            if (set && _VorShape::cast(shape)->init(set.get())) made.emplace_back(shape.get());
        }
        addMeshes(made, Shown::bodies, level);
    }
    // An empty answer makes processXT write no tessellation properties.
    return plan.isTold ? levels : Levels();
}

// They are in metres, like the bodies.
void PreciseJob::addXTTessProperties(const Levels& used) {
    double scale = 1;
    if (!VorXT::unitsToMeters(_part.getUnitsValue(), scale)) {
        fault(VorFault::VorUNITS_FAULT, "Invalid part unit for XT brep. Assuming meters...");
        post(VorInfo::VorWARN, "_VorCADExporter::_processPreciseGeom\n", "Invalid part unit for XT brep\n",
             "Assuming meters...\n");
    }
    std::optional<JtBox3f> box; // only relative chords need it, and it takes a while
    Levels levels;
    for (const VorEntityPtr<Params>& level : used) {
        // Works on a copy, so the parameters of the plan keep the units of the part.
        Params& params = *levels.emplace_back(new _VorTessParams);
        params = *level;
        double chord = 0, length = 0;
        int relative = 0;
        params.getParameter(Params::VorTESSELLATION_RELATIVE_CHORDAL, relative);
        params.getParameter(Params::VorTESSELLATION_CHORDAL, chord);
        params.getParameter(Params::VorTESSELLATION_LENGTH, length);
        // Fetched at most once for the levels together, since `box` is filled from then on even if
        // it proves invalid.
        if (relative && !box && containerOf(_part)) containerOf(_part)->getBBox(box.emplace());
        // In a part in millimetres an absolute chord of 0.2 becomes 0.0002. A relative one of 0.02
        // on a box with a diagonal of 0.5 becomes 0.01. Without a valid box it is 0.005.
        if (!relative)
            chord *= scale;
        else
            chord = box && box->valid() ? chord * box->diagonal() : 0.005;
        params.setParameter(Params::VorTESSELLATION_RELATIVE_CHORDAL, 0); // first: a relative one ends at 1
        params.setParameter(Params::VorTESSELLATION_CHORDAL, chord);
        params.setParameter(Params::VorTESSELLATION_LENGTH, length * scale);
    }
    _addTessProperties(levels);
}

void PreciseJob::attachXT() {
    JtXTBrep* const brep = containerOf(_part);
    if (!brep || !_part.corePart()) return;
    JtVec<int> bodies;
    int error = 0;
    if (isXTInitialised()) brep->getPart(bodies);
    const auto kind = categoriseFacetGeometry(bodies, error);
    const bool mixed = kind == VorXTBody::VorFACET_GEOMETRY_TYPE_MIXED,
               facets = mixed || kind == VorXTBody::VorFACET_GEOMETRY_TYPE_ALL;
    // Mixed data needs 10.6 and pure facets 10.3, so a file for 10.5 takes the latter but not the
    // former. With an automatic version nothing is refused. The early return also skips the looks
    // and the feature marks, so that these tell only of data that is attached.
    if (facets && !is(X::VorJT_VERSION_AUTO) &&
        _exporter.options().below(mixed ? X::VorJT_VERSION_106 : X::VorJT_VERSION_103)) {
        const std::string text = "Part '" + _name +
                                 (mixed ? "' has mixed (hybrid) XT facet data, and requested JT file version "
                                          "is earlier than supported JT file version (10.6)."
                                        : "' has XT facet data, and requested JT file version is earlier "
                                          "than supported JT file version (10.3).");
        fault(VorFault::VorXT_FAULT, text + "XT data will not be output for part.");
        post(VorInfo::VorWARN, "VorCADExporter::export", lineEnd, text, lineEnd,
             "XT data will not be output for part...", lineEnd);
        return;
    }
    _part.corePart()->setXTBrep(brep);
    saveXTLooks(*brep);
    markFeatures(xtBrep);
    if (facets) markFeatures(mixed ? hybridXt : facetXt);
}

void PreciseJob::_processSTT() {
    // OFF wins over the rest. Without ON, only a part that already has an STT goes on.
    if (is(X::VorGENERATE_STT_OFF) || (!is(X::VorGENERATE_STT_ON) && !_part.stt())) return;
    const auto warn = [&](const std::string& text, const char* end) {
        fault(VorFault::VorSTT_FAULT, text);
        post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n", text, end);
    };
    if (!_part.hasXTBrepData()) {
        // Silent unless an STT was asked for outright.
        if (is(X::VorGENERATE_STT_ON))
            warn("XTBrep missing from part. Cannot generate STT without XTbrep.", "\n");
        return;
    }
    // Without a kernel nobody can have changed the bodies.
    const bool unchanged = is(X::VorGENERATE_STT_PASSTHROUGH) && (!isXTInitialised() || !isXTDataChanged());
    // Checksums are looked at only for unchanged bodies under PASSTHROUGH. Changed bodies lead to
    // a new STT without a warning.
    const bool passes = unchanged && _part.checkSTTChecksums(_faults, false);
    if (unchanged && !passes)
        warn("Loaded STT is missing expected checksum. Regenerating for PASSTHROUGH.", " \n");
    memoryProfile("VOR CAD Exporter before VorPart::generateSTT");
    // An STT that passes skips the generation and is handed to the core part just like a new one.
    if (!passes && !_part.generateSTT(_faults)) {
        warn("Unable to generate STT.", "\n");
    } else if (_part.corePart()) {
        _part.corePart()->setFerit(_part.stt());
        markFeatures(stt);
    }
    memoryProfile("VOR CAD Exporter after VorPart::generateSTT");
}

void PreciseJob::filterXTIds() {
    int filter = 0;
    VorEnvironment::getOption(VorEnvironment::VorXT_FILTER_ATTRIBUTES, filter);
    // Only the values 1 and 3 lead to filtering.
    if (int conflicts = 0; containerOf(_part) && (filter == 1 || filter == 3))
        VorXT::filterXTIDAttribute(&_part, conflicts);
}

} // namespace quill
