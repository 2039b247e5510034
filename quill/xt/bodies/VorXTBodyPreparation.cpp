/*
 * Turns the body in the store into kernel bodies and keeps track of who holds them.
 * _prepareKernelBodies and _getKernelBodies decide whether the present ones still serve. If not,
 * prepareXtRepresentation repairs the store body on request, prepares it, lets Split choose and
 * combine the parts, and puts the kept ones into _kernelBodies. Lifetimes rest on the counts in
 * JtXTBrep: a body that is to stay must be counted before releaseUnheld runs, and hold keeps those
 * counts in step with the object's list.
 */
#include <quill/xt/bodies/_VorXTBody.h>

#include <quill/core/Borrowed.h>
#include <quill/core/VorDebug.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/session/XTCall.h>
#include <quill/xt/session/_VorXTFault.h>

#include <algorithm>
#include <filesystem>
#include <string>

// From the body in the store to the bodies that the kernel works on.

using namespace quill;

namespace {

using B = VorXTBody;
constexpr char preparationHeading[] = "VorXTBody::prepareXtRepresentation";

bool behaviourIs(int value) {
    return VorEnvironment::testOption(VorEnvironment::VorXT_BREP_PREPARE_BEHAVIOR, value);
}
bool isAlive(int kernelBody) { return isKernelEntityOfClass(kernelBody, MB_CLASS_body); }

int partitionMark() {
    int mark = 0, error = 0;
    getXTPartitionMark(mark, error);
    return mark;
}

/// The store's own trace of one step, when a developer asks for it.
class DebugXML {
  public:
    // _started becomes true only when the option is set, there is a session and the start
    // succeeds; otherwise the destructor has nothing to stop. A file that can't be created costs a
    // warning, not the step being traced.
    DebugXML(const std::string& who, const char* label, int number) : _who(who) {
        if (int error = 0;
            !_VorDebug::testOption(_VorDebug::VorXT_XML_INFO, 1) || !getXTSession(_session, error))
            return;
        const std::string file = std::string("xtbrep_debug_") + label + "_" + std::to_string(number) + ".xml";
        _started = MBL_DEBUG_session_start(_session, file.c_str()) == 0;
        if (!_started)
            post(VorInfo::VorWARN, _who, lineEnd, "Unable to create '", file, "' debug XML file.", lineEnd,
                 "Skipping...", lineEnd);
    }
    // A copy would stop the session a second time.
    DebugXML(const DebugXML&) = delete;
    ~DebugXML() {
        if (_started && MBL_DEBUG_session_stop(_session))
            post(VorInfo::VorWARN, _who, lineEnd, "Unable to close debug XML file.", lineEnd);
    }

  private:
    std::string _who;
    int _session = 0;
    bool _started = false;
};

void printFaults(const std::vector<MBL_fault>& faults) {
    const auto printSet = [](const char* title, const std::vector<int>& tags) {
        post(VorInfo::VorDEBUG, title, tags.size(), lineEnd);
        for (std::size_t i = 0; i < tags.size(); ++i) {
            int cls = 0;
            MBL_ITEM_ask_class(tags[i], cls);
            post(VorInfo::VorDEBUG, "\t\t-> ", i, lineEnd, "\t\t\tMBL Entity == ", tags[i], " (class:", cls,
                 ")", lineEnd,
                 "\t\t\tVorXT Entity == ", static_cast<const void*>(_VorXTEntity::findByTag(tags[i])),
                 lineEnd);
        }
    };
    for (const MBL_fault& fault : faults) {
        post(VorInfo::VorDEBUG, "VorXT Prepare Fault: state == ", fault.state, lineEnd);
        printSet("\tEntity Match 1: # entities == ", fault.first);
        printSet("\tEntity Match 2: # entities == ", fault.second);
    }
}

int saveForDebugging(const JtVec<int>& bodies, bool nominal) {
    std::string key;
    std::error_code ignored;
    // Finds the first free number. The extension is added for the test only, so with export0.x_b
    // and export1.x_b present key ends as export2. An error in exists() reads as "not there" and
    // ends the loop too.
    for (int n = 0; std::filesystem::exists((key = "export" + std::to_string(n)) + ".x_b", ignored);) ++n;
    return MB_PART_transmit(bodies.length(), bodies.data(), key.c_str(), {.nominal = nominal});
}

/// Sorts out what one preparation made: which of its connected parts are kept, and in how many bodies.
class Split {
  public:
    Split(_VorXTBody& body, VorEntityList* faults, JtVec<int>& made)
        : _body(body), _faults(faults), _made(made) {}

    // An empty result with error still zero means that there was no body or that every part was
    // refused.
    JtVec<int> run(int& error) {
        int whole = 0;
        bool disjoint = false;
        if ((error = MBL_PART_ask_xt(_body.tag(), whole)) || !whole)
            return report(xtNoBody, "NULL XT body."), JtVec<int>();
        _made.push_back(whole);
        if ((error = MBL_PART_ask_disjoint_xt(_body.tag(), disjoint))) return {};
        // Unless the behaviour is 3, the body is kept in one piece whatever its type: the filter
        // in accepts is not asked, and a disjoint body only brings a warning.
        if (!behaviourIs(3)) {
            if (disjoint)
                report(xtDisjointBody, "Disjoint XT body detected.",
                       "It is recommended to set VorEnvironment::VorXT_BREP_PREPARE_BEHAVIOR=3 to provide "
                       "improved handling.");
            return {whole};
        }
        std::vector<int> parts = {whole};
        if (disjoint) {
            report(xtSeveralBodies, "Multiple bodies were generated from input data.");
            if ((error = MBL_PART_disjoin_xt(_body.tag(), {}, parts))) return {};
            _made.insert(_made.end(), parts.begin(), parts.end());
        }
        std::vector<int> solids, sheets, others;
        for (const int part : parts)
            if (const B::VorXTBodyType type = kernelBodyType(part); accepts(type))
                (type == B::VorBODY_TYPE_SOLID   ? solids
                 : type == B::VorBODY_TYPE_SHEET ? sheets
                                                 : others)
                    .push_back(part);
        JtVec<int> kept;
        // Bodies are combined only within their group, and the kept ones come out as solids, then
        // sheets, then the rest.
        for (const std::vector<int>* group : {&solids, &sheets, &others}) combine(*group, kept);
        return kept;
    }

  private:
    void fault(int state, const std::string& message) {
        // Without a list only the posted message remains. Split has just a copy of the pointer, so
        // it couldn't hand a new list back to the caller.
        if (_faults)
            _faults->append(_createXTFault(state, VorFault::VorWARNING_SEVERITY, message.c_str(), &_body));
    }

    // Returns false so that accepts can pass it on as its own answer.
    bool report(int state, const char* text) {
        post(VorInfo::VorWARN, preparationHeading, lineEnd, text, lineEnd);
        fault(state, text);
        return false;
    }

    // The third text lets the message give the exact reason while the fault keeps a fixed wording.
    void report(int state, const char* first, const char* second, const char* secondInFault = nullptr) {
        post(VorInfo::VorWARN, preparationHeading, lineEnd, first, lineEnd, second, lineEnd);
        fault(state, std::string(first) + " " + (secondInFault ? secondInFault : second));
    }

    bool accepts(B::VorXTBodyType type) {
        // The unknown type is caught first, so isXTBodyTypeAccepted sees only known ones. A
        // general body is refused even when the filter lets it through.
        if (type == B::VorBODY_TYPE_UNKNOWN)
            return report(xtTypeUnknown, "Unable to determine XT body type. Skipping...");
        if (!isXTBodyTypeAccepted(type))
            return report(xtTypeNotAccepted, "XT body type not accepted. Skipping...");
        return type != B::VorBODY_TYPE_GENERAL ||
               report(xtGeneralBody, "General XT body type detected. Skipping...");
    }

    /// Into the first of the group; what can't go there stays a body of its own.
    void combine(const std::vector<int>& group, JtVec<int>& kept) {
        if (group.empty()) return;
        kept.push_back(group[0]);
        std::vector<int> regions;
        MB_BODY_ask_regions(group[0], regions);
        // Looks for the first region that isn't solid, as the others are combined into that space.
        // A region that can't be asked is passed over.
        const auto space = std::ranges::find_if(regions, [](int region) {
            bool solid = true;
            return MB_REGION_is_solid(region, solid) == 0 && !solid;
        });
        // kept may already have bodies of earlier groups, so the count is taken after the base
        // body went in. In a group of a, b and c where only c can't be combined, a and c are kept
        // and one fault covers the group.
        const std::size_t before = kept.size();
        for (std::size_t i = 1; i < group.size(); ++i)
            if (space == regions.end() || MB_REGION_combine_bodies(*space, group[i]))
                kept.push_back(group[i]);
        constexpr char apart[] = "XT body could not be combined with base body.";
        if (kept.size() > before)
            report(xtNoBody, "Unable to generate disjoint XT body.",
                   space == regions.end() ? "No void region in base body." : apart, apart);
    }

    _VorXTBody& _body;
    VorEntityList* _faults;
    JtVec<int>& _made; // also what is not kept
};

/// A copy of an imported body carries marks that were meant for the original alone.
void dropWorkingMarks(int kernelBody) {
    for (const int face : kernelFacesOf(kernelBody))
        for (const char* mark : {MB_ATT_cached, MB_ATT_faceGroup}) deleteKernelAttribs(face, mark);
}

} // namespace

// Not the opposite of isPrepared: both are false when there are no kernel bodies, when one of them
// is dead or when the store can't be asked.
bool _VorXTBody::isEdited() const {
    bool edited = false;
    return !_kernelBodies.empty() && std::ranges::all_of(_kernelBodies, isAlive) &&
           MBL_PART_ask_edited(tag(), edited) == 0 && edited;
}

// The tolerances are compared exactly, so any change calls for a new preparation. They start out
// equal, and all_of accepts an empty list, hence the test for bodies at the front.
bool _VorXTBody::isPrepared() const {
    bool edited = true;
    return !_kernelBodies.empty() && _preparedWith == tolerance &&
           std::ranges::all_of(_kernelBodies, isAlive) && MBL_PART_ask_edited(tag(), edited) == 0 && !edited;
}

// One kernel body that is held and alive is enough for a no, even after an edit or a change of
// tolerance.
bool _VorXTBody::needsPreparation() const {
    return std::ranges::none_of(_kernelBodies,
                                [](int body) { return JtXTBrep::isHeld(body) && isAlive(body); }) &&
           !isPrepared();
}

void _VorXTBody::hold(JtVec<int> kernelBodies) {
    // The new bodies are counted before the old ones are uncounted, so a body in both lists goes
    // from 1 to 2 and back to 1 and never touches 0. The callers run releaseUnheld afterwards.
    JtXTBrep::countObject(kernelBodies, 1);
    JtXTBrep::countObject(std::exchange(_kernelBodies, std::move(kernelBodies)), -1);
}

_VorXTBody::~_VorXTBody() {
    regions.clear(); // a face that lives on keeps both bodies
    hold({});
    JtXTBrep::releaseUnheld();
    std::vector<int> within;
    // The store body goes only if its tag still belongs to this object and nothing within it has
    // an object of its own, which would be left with a dead tag. If the contents can't be asked,
    // it stays.
    if (findByTag(tag()) == this && MBL_ITEM_ask_contents(tag(), within) == 0 &&
        std::ranges::none_of(within, findByTag))
        MBL_ENTITY_delete_attached(tag(), {});
}

MBL_prepare_options _VorXTBody::prepareOptions(double cleaningTolerance, bool modeFlag) const {
    MBL_prepare_options options = {
        .tolerance = cleaningTolerance, .mode = modeFlag ? 2 : 0, .mark = partitionMark()};
    if (VorEnvironment::testOption(VorEnvironment::VorXT_ATTEMPT_REPAIR, 1)) {
        options.repair = true;
        // A cleaning tolerance of 1e-5 gives 5e-5 here.
        options.repairTolerance = 5 * cleaningTolerance;
    }
    bool whole = flags.keptWhole;
    VorXTBodyType type = VorBODY_TYPE_UNKNOWN;
    // The type matters only for a body that isn't kept whole already, so it isn't asked otherwise.
    if (int error = 0; !whole && findType(type, error) && type == VorBODY_TYPE_GENERAL) {
        post(VorInfo::VorWARN, "Converting to XT representation.\n", "General body detected.\n",
             "An individual sheet body may be created for each face.\n");
        whole = behaviourIs(1);
        // Behaviour 1 keeps a general body whole, and VorXT_MAKE_MANIFOLD then decides; with any
        // other behaviour manifold is set regardless. Bodies that don't come through here keep the
        // default.
        options.manifold = !whole || VorEnvironment::testOption(VorEnvironment::VorXT_MAKE_MANIFOLD, 1);
    }
    if (whole) options.general[0] = 50552, options.general[1] = 50571;
    return options;
}

// Can return false with error zero, when no usable part is left, so callers have to test the
// result and not just the error.
bool _VorXTBody::prepareXtRepresentation(double cleaningTolerance, bool repair, bool modeFlag,
                                         VorEntityList*& faults, int& error) {
    int session = 0;
    if (!getXTSession(session, error)) return false;
    if (!VorEnvironment::testOption(VorEnvironment::VorXT_BREP_CLEAN_ENABLED, 1) &&
        (error = MBL_DEBUG_session_set_clean_xt(session, false)))
        return false;

    memoryProfile("VOR XT Body before repair topol_xt");
    // MB_NOT_MENDED doesn't end the preparation; the prepare call below then overwrites error.
    if (repair && !_repairTopology(error) && error != MB_NOT_MENDED) {
        post(VorInfo::VorERROR, "Failed to repair MBL Topology\n");
        return false;
    }
    memoryProfile("VOR XT Body after repair topol_xt");

    memoryProfile("VOR XT Body before prepare_xt");
    const MBL_prepare_options options = prepareOptions(cleaningTolerance, modeFlag);
    // Starts after the repair, whose own trace has closed by now, and lasts until this method
    // returns. The tag is read anew because the repair may have moved the object to another store
    // body.
    const DebugXML trace(preparationHeading, "PART_prepare", tag());
    MBL_prepare_result result;
    if ((error = MBL_PART_prepare_xt(tag(), options, result))) return false;
    memoryProfile("VOR XT Body after prepare_xt");

    JtVec<int> all;
    JtVec<int> made = Split(*this, faults, all).run(error);
    JtXTBrep::endWithHolders(all);
    // A count for the time of the sorting. A kept body gains one here and one in hold and loses
    // one below, so it ends one up. A left-over ends where it began and goes with releaseUnheld.
    JtXTBrep::countObject(all, 1);
    addXTFaults(faults, result.faults);
    for (const MBL_fault& fault : result.faults)
        if (fault.state == MB_FACE_WITHOUT_SURFACE)
            post(VorInfo::VorWARN, preparationHeading, lineEnd, textOfXTState(fault.state),
                 " No mesh will show it.", lineEnd);
    if (_VorDebug::testOption(_VorDebug::VorXT_PRINT_FAULTS, 1)) printFaults(result.faults);
    const bool useful = !made.empty();
    if (useful)
        hold(std::move(made)), _preparedWith = tolerance;
    else // those before stay: a part that has them gets its looks and monikers through this object
        MBL_PART_detach_xt(tag(), {});
    JtXTBrep::countObject(all, -1);
    if (!useful) return JtXTBrep::releaseUnheld(), false;
    // Splitting and combining may have ended some of the entities that the preparation listed, so
    // only those that still exist are recorded.
    for (const MBL_pair& pair : result.pairs)
        if (isKernelEntityOfClass(pair.kernel, MB_CLASS_any)) recordXTTagPair(pair.store, pair.kernel);
    for (const int kernelBody : _kernelBodies) dropWorkingMarks(kernelBody);
    // Has to come after hold: it goes through _kernelBodies, which would otherwise still be the
    // former bodies.
    _deleteKernelMonikers();
    JtXTBrep::releaseUnheld();
    return true;
}

int _VorXTBody::_prepareKernelBodies(double cleaningTolerance, bool repair, bool modeFlag,
                                     JtVec<int>& kernelBodies, VorEntityList*& faults, int& error) {
    error = 0;
    // Cleared first, so a failed preparation hands out nothing, even if older bodies stay in the
    // object. When the body is already prepared, the tolerance and both switches passed in have no
    // effect.
    kernelBodies.clear();
    if (!isPrepared() && !prepareXtRepresentation(cleaningTolerance, repair, modeFlag, faults, error))
        return 0;
    kernelBodies = _kernelBodies;
    if (_VorDebug::testOption(_VorDebug::VorXT_SAVE_FILE, 1))
        error = saveForDebugging(kernelBodies, flags.nominalGeometry);
    // A failed debug save also gives 0, although kernelBodies is filled by then.
    return !error;
}

int _VorXTBody::_getKernelBodies(JtVec<int>& kernelBodies, int& error) {
    error = 0;
    kernelBodies = _kernelBodies;
    if (!needsPreparation()) return 1;
    // This list is dropped again below; the caller learns only the result and the error.
    VorEntityList* faults = nullptr;
    const Borrowed kept(this); // a fault may hold the body for a moment, and its caller perhaps doesn't yet
    const int prepared = _prepareKernelBodies(true, true, kernelBodies, faults, error);
    drop(faults);
    return prepared;
}

int _VorXTBody::_repairTopology(int& error) {
    std::vector<int> repaired;
    if (!_repairXTTopology(tag(), repaired, error)) return 0;
    // The object moves to the repaired store body only when there is exactly one. With several it
    // keeps its tag, and the repair still counts as done.
    if (repaired.size() == 1 && repaired[0] != tag()) setTag(this, repaired[0]);
    return 1;
}

bool quill::_repairXTTopology(int storeTag, std::vector<int>& repaired, int& error) {
    const DebugXML trace("XT TOPOL_repair", "TOPOL_repair", storeTag);
    memoryProfile("VOR XT Body before repair topol_xt");
    std::vector<MBL_pair> tracking;
    error = MBL_TOPOL_repair(1, &storeTag, {.mark = partitionMark()}, repaired, tracking);
    memoryProfile("VOR XT Body after repair topol_xt");
    // A repair that gives back no body is a failure even when error is zero.
    return !error && !repaired.empty();
}

void quill::_menderPreprocessBodies(JtXTBrep* xtBrep) {
    if (!xtBrep) return;
    JtVec<int> bodies;
    xtBrep->getPart(bodies);
    memoryProfile("VOR XT before Mender preprocess...");
    for (const int body : bodies) MBM_BODY_output_preprocess(body, {});
    memoryProfile("VOR XT after Mender preprocess...");
}
