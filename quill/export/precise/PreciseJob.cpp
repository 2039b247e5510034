/*
 * Takes the precise geometry of one part through an export: units first, then the light form, the
 * B-rep, the XT bodies and at the end the wire representation. A part with meshes alone takes a
 * short way, which only adds what is still in its file. The steps share the part, whose temporary
 * shapes collect the meshes of each level, and later steps read what earlier ones left there, so
 * their order matters. Only an abort from the B-rep step ends the run early; the other troubles
 * handled here are reported, and the export goes on.
 */
#include <quill/export/precise/PreciseJob.h>

#include <quill/attributes/properties/_VorProperty.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/ulp/DisplacedGeometry.h>
#include <quill/brep/ulp/_VorULP.h>
#include <quill/brep/wires/Harness.h>
#include <quill/cae/model/_VorCaeManager.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/content/ToldProperties.h>
#include <quill/export/levels/LevelsOfFile.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/ImportRun.h>
#include <quill/import/content/ShownGeometry.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/_VorTessParams.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/JtWrep.h>

#include <algorithm>
#include <numbers>

namespace quill {
namespace {

const char* const originKey = "JT_PROP_ORIGINATING_BREPTYPE";
constexpr FaultKind ulpFault{VorFault::VorULP_FAULT, VorFault::VorWARNING_SEVERITY,
                             VorFault::VorEXPORT_CATEGORY};

constexpr const char* toleranceKeys[] = {"Angular", "Chordal", "SegLength"}; // each also with "::"

// Looks for each key both plain and with the two colons, as a part may carry either form. One hit
// among the six is enough.
bool saysHowFine(const _VorPart& part) {
    return std::ranges::any_of(toleranceKeys, [&](const char* key) {
        VorProperty* known = nullptr;
        return part.properties().getProp(key, known) ||
               part.properties().getProp(toVorString(JtString(key) + "::"), known);
    });
}

} // namespace

/// The CAE nodes and elements on what an export adds to the finest level
static CaeNumbers caeNumbersAdded(const _VorPart& part) {
    Shapes shapes;
    // Only the first level counts, which is the finest. A part without temporary shapes gives an
    // empty set.
    if (!part.tempShapes().empty())
        for (const VorEntityPtr<VorEntity>& shape : part.tempShapes().front())
            shapes.emplace_back(static_cast<VorShape*>(shape.get()));
    return caeNumbersOn(shapes);
}

/// The host's own shapes in coarser levels, and the CAE results that nobody has read, if all on which they
/// lie is there.
static void addWhatIsInFile(_VorPart& part, const _VorCADExporter& exporter) {
    // Cleared before the first return, so that nothing from an earlier export still counts as
    // taken.
    auto& taken = part.levelsInFile().taken = {};
    // When the light form goes into the file, no other shapes or results are added.
    if (part.ulp() && !exporter.options().is(VorCADExporter::VorINCLUDE_ULP_OFF)) return;
    const LevelsOfFile file(part);
    // Asked before addOwnLevels gets the part, so that it tells of shapes from the earlier steps
    // alone.
    const bool isMeshed = !part.tempShapes().empty();
    taken.shapes = addOwnLevels(part, exporter, file);
    // A flag that an earlier step has set is not cleared here. Only a part without new meshes can
    // gain it, and only while the host asks for no levels of its own.
    if (!isMeshed) part.keepsLevelsOfFile |= taken.shapes && !exporter.lods().areAsked;
    _VorCaeManager* const manager = _VorCaeManager::enabled();
    // Where the CAE manager has ids for the part, the answer depends on what the file knows and on
    // its JT version, and no pending properties are added.
    if (part.hasPreciseGeometry() && manager && manager->_partHasCaeIds(part)) {
        int major = -1, minor = -1;
        part.getJtFileVersion(major, minor);
        taken.results = file.areResultsKnown() && !hideCaeResults(major);
        return;
    }
    if (file.results().empty()) return;
    CaeNumbers lacking;
    // Merging keeps each number once, over all kinds of mesh that are left in the finest level.
    for (const Shown shown : {Shown::own, Shown::faces, Shown::bodies, Shown::wires})
        lacking.merge(caeNumbersOn(file.shapes(shown, 0)));
    // If 1, 2 and 3 are left in the file, shapes with 1 to 4 cover them, but shapes with 1 and 2
    // do not. With nothing left the test holds as well, and no property needs to follow.
    taken.results = std::ranges::includes(caeNumbersAdded(part), lacking);
    if (taken.results && !lacking.empty())
        for (const auto& [key, value] : file.results()) part.addPendingProperty(key.get(), value.get());
}

} // namespace quill

VorCADExporter::Response _VorCADExporter::_processPreciseGeom(VorPart& node,
                                                              std::optional<quill::XTForExport>& xt,
                                                              VorEntityList* faults) {
    _VorPart& part = *_VorPart::cast(&node);
    if (!VorInfo::isFiltered(VorInfo::VorDEBUG))
        quill::post(VorInfo::VorDEBUG, "_VorCADExporter::_processPreciseGeom\n", part.nameText(), "\n");
    // Most parts are meshes alone, which need no unit.
    if (!part.hasPreciseGeometry() && !_options.is(VorGENERATE_STT_ON)) {
        quill::addWhatIsInFile(part, *this);
        return VorRESPONSE_CONTINUE;
    }
    // The job keeps only a reference to the XT data, which lives in the caller's optional and so
    // outlasts this temporary job.
    return quill::PreciseJob(*this, part, xt.emplace(part), faults).run();
}

namespace quill {

PreciseJob::PreciseJob(_VorCADExporter& exporter, _VorPart& part, XTForExport& xt, VorEntityList* faults)
    : _exporter(exporter), _part(part), _xt(xt), _faults(faults), _name(part.nameText().utf8()) {}

VorCADExporter::Response PreciseJob::run() {
    // Set afresh for each part, as the flag belongs to the class and would otherwise keep its
    // value from the job before.
    _VorBrep::tessPerRegion = is(X::VorTESS_PER_REGION_ON);
    _part.levelsInFile().isLossTold = false;
    // Comes before any plan is made, since fitXTMeshes compares the part's unit with that of the
    // file.
    settleUnits();
    _processULP();
    // Either the light form goes out and displaces the rest, or it stays behind and at most its
    // meshes are written.
    if (_part.ulp()) is(X::VorINCLUDE_ULP_OFF) ? meshUlp() : cleanse();
    // The part is asked after cleanse, which may have taken the B-rep away. The pointer holds it
    // while it is processed, even if the part lets go of it meanwhile.
    if (const VorEntityPtr<_VorBrep> brep = _part.brep(); brep && processBrep(*brep) == X::VorRESPONSE_ABORT)
        return X::VorRESPONSE_ABORT;
    processXT();
    // Goes by the geometry that is left, so it waits until the B-rep and the bodies are done.
    dropStaleMeshes();
    // Compares CAE numbers in the file with the shapes of the finest level, so those of the steps
    // above must be there by now. The report below counts against the same shapes and has to come
    // after this.
    addWhatIsInFile(_part, _exporter);
    reportUnreadResults();
    _processSTT();
    filterXTIds();
    processWrep();
    return X::VorRESPONSE_CONTINUE;
}

void PreciseJob::fault(VorFault::FaultCode code, const std::string& message, const FaultContext& context,
                       VorEntity* second, VorFault::FaultSeverity severity) const {
    addFault(_faults, {code, severity, VorFault::VorEXPORT_CATEGORY}, message.c_str(), &_part,
             context.text.isEmpty() ? _part.name() : context, second);
}

bool PreciseJob::goesOn(int levelsDone) const {
    // Without a callback the export goes on; with one, only an abort stops it.
    return !_exporter._statusCB ||
           _exporter._statusCB(_exporter._statusData, X::VorSTATUS_LOD_COUNT, levelsDone,
                               _exporter.getNumLODs(), "") != X::VorRESPONSE_ABORT;
}

void PreciseJob::settleUnits() {
    // A part of meshes alone keeps its unknown unit.
    if (_part.getUnitsValue() != VorUNKNOWN || !_part.hasPreciseGeometry()) return;
    _part.setUnits(VorMETERS);
    const std::string unknown = "Part '" + _name + "' has unknown units for XT brep.";
    fault(VorFault::VorUNITS_FAULT, unknown + " Assuming meters...");
    post(VorInfo::VorWARN, "VorCADExporter::export\n", unknown, "\n", "Assuming meters...\n");
}

void PreciseJob::_processULP() {
    if (is(X::VorINCLUDE_ULP_OFF)) return;
    if (_part.isUlpOutdated()) {
        // Once it is gone, the code below can generate a new one from the bodies or faces, unless
        // passthrough is set.
        _part.setUlp(nullptr);
        const char* const text = "The ULP data is older than the part's other geometry, and is dropped.";
        fault(VorFault::VorULP_FAULT, text);
        post(VorInfo::VorWARN, "VorCADExporter::export", lineEnd, text, lineEnd);
    }
    // Passthrough writes a light form only if the part already has one.
    if (!is(X::VorINCLUDE_ULP_PASSTHROUGH) && !_part.ulp() &&
        (_part.hasXTBrepData() || (_part.brep() && _part.brep()->hasFaces()))) {
        memoryProfile("VOR CAD Exporter before VorPart::generateULP");
        // The light form pushes out all others, so it must have every face.
        if (!_part.generateULP(_exporter.lods().ulpPrecision, _faults) ||
            !_part.ulp()->ulpBrep()->facesLeftOut().empty()) {
            // An incomplete light form must not stay, or run would go on to displace the full
            // geometry in its favour.
            _part.setUlp(nullptr);
            fault(VorFault::VorULP_FAULT, "Unable to generateULP");
            post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", "Unable to generateULP\n");
        } else {
            // Marks a light form made here: its levels are told below even if the part already has
            // tolerances among its properties.
            _part.ulp()->isForExport = true;
        }
        memoryProfile("VOR CAD Exporter after VorPart::generateULP");
    }
    if (const auto shape = _part.ulp() ? _part.ulp()->shapeForFile() : nullptr) {
        _part.Jtmember()->appendChild(shape);
        markFeatures(ulp);
        if (_part.ulp()->isForExport || !saysHowFine(_part)) tellLevels(shape->bBox());
    }
}

// An import may mesh the light form, as finely as the part would be in a file with its other geometry.
void PreciseJob::tellLevels(const JtBox3f& box) {
    Levels levels;
    const auto take = [&](const LevelPlan& plan) {
        for (const LevelPlan::Level& level : plan.levels) levels.push_back(level.params);
    };
    // Bodies come before a B-rep that stands beside them, and have their own way of writing the
    // properties.
    if (_part.hasXTBrepData()) {
        take(planXTLevels(_exporter, _part));
        return addXTTessProperties(levels);
    }
    // The box of the light form decides only if there are neither bodies nor faces. An invalid box
    // gives 0, and then nothing is told.
    double diagonal = box.valid() ? box.diagonal() : 0;
    if (_VorBrep* const brep = _part.brep(); brep && brep->hasFaces()) {
        brep->calcBBox(_faults);
        if (brep->BBoxDiagLength(diagonal)) take(planLevels(_exporter, _part, *brep, diagonal));
    } else if (diagonal > 0) {
        for (int i = 0; i < _exporter.lods().count; ++i)
            levels.push_back(levelOfBrep(_exporter, i, diagonal));
    }
    // Without levels the properties that the part already has are left alone.
    if (!levels.empty()) _addTessProperties(levels);
}

void PreciseJob::cleanse() {
    // Listed before the geometry is displaced, while the part can still tell what it has.
    std::string gone;
    if (_part.brep()) gone += " [Brep]";
    if (_part.numPolyLODs() > 0) gone += " [PolyShapes]";
    if (_part.numPrimLODs() > 0) gone += " [PrimShapes]";
    if (_part.hasXTBrepData()) gone += " [XTBrep]";
    if (gone.empty()) return;
    displaceGeometry(_part, _xt.own());
    const std::string text = "The following data has been forcibly cleansed in presence of ULP";
    addToFault(_faults, ulpFault, text + " : " + gone, &_part, _part.name());
    post(VorInfo::VorWARN, "VorCADExporter::export", lineEnd, text, ":", gone, lineEnd);
}

// A part may have nothing else. What is to be seen of it stays in a file without the light form.
void PreciseJob::meshUlp() {
    if (_part.hasXTBrepData() || (_part.brep() && _part.brep()->hasFaces())) return;
    const bool isMeshed = !is(X::VorBREP_ONLY);
    if (isMeshed) {
        // Planned before the old meshes are replaced, because the plan picks from them those that
        // stay.
        const LevelPlan plan = planUlpLevels(_exporter, _part);
        _part.replaceMeshes(Shown::faces);
        _part.keepsLevelsOfFile = plan.goesByFile;
        for (int i = 0; i < std::ssize(plan.levels); ++i) {
            const LevelPlan::Level& level = plan.levels[std::size_t(i)];
            VorEntityList* made = nullptr;
            // A level takes either its kept meshes or new ones. If no list is made the pointer
            // stays null, and the second loop below does not run.
            if (level.faces.empty()) _part.tessellateULP(level.params, made);
            const VorEntityPtr<VorEntityList> shapes = made;
            for (const VorEntityPtr<VorShape>& shape : level.faces) _part.addTempShape(shape, i);
            for (int s = 0; shapes && s < shapes->length(); ++s)
                _part.addTempShape(static_cast<VorShape*>((*shapes)[s]), i);
        }
    }
    const std::string why = std::string("The light form is the part's only precise geometry. The file has ") +
                            (isMeshed ? "its meshes alone." : "none.");
    addToFault(_faults, ulpFault, why, &_part, _part.name());
    post(VorInfo::VorWARN, "VorCADExporter::export", lineEnd, why, lineEnd);
}

// The host may have made bodies of the faces, or have removed one or the other.
void PreciseJob::dropStaleMeshes() {
    const bool hasFaces = _part.brep() && _part.brep()->hasFaces(), hasBodies = _part.hasXTBrepData();
    // Without a B-rep there is no wire left for the old strips to show.
    if (!_part.brep() && hasBodies) _part.replaceMeshes(Shown::wires);
    // With both kinds of geometry the meshes of neither are stale; with neither kind, the meshes
    // are left as they are.
    if (hasFaces == hasBodies) return;
    const Shown stale = hasFaces ? Shown::bodies : Shown::faces;
    // This mode makes no new meshes, so the old ones are handed on as not fitting, and the
    // identity leaves their looks unchanged.
    if (is(X::VorBREP_ONLY))
        keepMeshes(stale, false, VorFault::VorJtBREP_TESSELLATION_FAULT, std::identity());
    else
        _part.replaceMeshes(stale);
}

void PreciseJob::reportUnreadResults() {
    if (_part.pendingProperties().empty() || _part.polyShapes().empty()) return;
    Shapes replaced;
    for (const VorEntityPtr<VorEntity>& shape : _part.polyShapes().front())
        if (_part.isReplaced(*shape)) replaced.emplace_back(static_cast<VorShape*>(shape.get()));
    const CaeNumbers before = caeNumbersOn(replaced), now = caeNumbersAdded(_part);
    // If the replaced meshes carry 1, 2 and 3 and the shapes now in the finest level carry 2 and
    // 3, one number is lost.
    const auto lost =
        std::ranges::count_if(before, [&](const auto& number) { return !now.contains(number); });
    if (lost == 0) return;
    const std::string why =
        "Leaving out the unread results of " + std::to_string(lost) +
        " CAE nodes and elements: they lie on meshes that are not in the finest level of the "
        "file.";
    fault(VorFault::VorCAE_FAULT, why);
    post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n'", _name, "': ", why, "\n");
}

void PreciseJob::processWrep() {
    VorWrep* wrep = nullptr;
    if (!_part.getWrep(wrep)) return;
    const auto set = Jt::make<JtWireSet>();
    set->setWrep(impl(*wrep).convertToJtWrep(_part, _faults));
    _part.Jtmember()->appendChild(set);
    markFeatures(wireRepresentation);
}

void PreciseJob::_addTessProperties(const Levels& levels) {
    // Both forms of each key are dealt with before anything is written, since the part may carry
    // either one, as saysHowFine expects.
    for (const char* key : {"Angular", "Chordal", "SegLength", originKey})
        for (const char* end : {"", "::"}) tellNothingOf(_part, JtString(key) + end);
    const auto write = [&](const char* key, VorTessParams::TessParamOption option, double factor) {
        std::vector<double> values;
        for (const VorEntityPtr<VorTessParams>& level : levels) {
            // Each level adds its slot first and then fills it, so the values stand in the order
            // of the levels.
            level->getParameter(option, values.emplace_back());
            values.back() *= factor;
            // A tolerance of 0.0000002 is raised to 0.000001, as it would otherwise read as 0. A
            // value of 0 or less is left alone.
            if (values.back() > 0)
                values.back() = std::max(values.back(), 1e-6); // the last decimal of the text
        }
        if (!values.empty()) writeTessProperty(key, values, _part, _faults);
    };
    // The factor turns radians into degrees, so 0.5 is written as about 28.65. The two lengths go
    // out unchanged.
    write("Angular", VorTessParams::VorTESSELLATION_ANGULAR, 180 / std::numbers::pi);
    write("Chordal", VorTessParams::VorTESSELLATION_CHORDAL, 1);
    write("SegLength", VorTessParams::VorTESSELLATION_LENGTH, 1);
    // Bodies give the origin even if a B-rep stands beside them. A part that has neither gets
    // none.
    if (_part.hasXTBrepData() || _part.brep()) {
        const VorEntityPtr<VorProperty> origin = VorEntityFactory::createProperty(
            originKey, VorString(_part.hasXTBrepData() ? "XTBrep" : "JtBrep"), 0, 1);
        origin->setVisibility(VorProperty::VorHIDDEN_SHARED);
        tell(_part, origin);
    }
}

} // namespace quill
