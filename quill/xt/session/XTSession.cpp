/*
 * Runs the one XT session of the process and keeps what belongs to it: the handles of session,
 * store, partition and mark, the attribute definitions, and the ties between store tags, kernel
 * tags and objects. startKernel and stopKernel wrap _initXTSession and _finiXTSession, which set
 * and clear `current`; without it lookups answer 0 or null. Objects enter the ties through setTag
 * and leave them through unregister. The count of live objects lets the destructor of the last one
 * renew the store.
 */
#include <quill/xt/session/XTSession.h>

#include <quill/core/Message.h>
#include <quill/core/Services.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/marbel/Bridge.h>
#include <quill/marbel/Kernel.h>
#include <quill/tarn/precise/XtGate.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/attributes/FaceAttribsCache.h>
#include <quill/xt/session/_VorXTEntity.h>
#include <quill/xt/sharing/Sharing.h>

#include <algorithm>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>

using namespace quill;

namespace {

struct Ties {
    // The two maps need not mirror each other. After the pairs (7, 100) and (7, 200), store tag 7
    // leads to 200, but both 100 and 200 still lead to 7.
    std::unordered_map<int, int> storeToKernel, kernelToStore;
    std::size_t mostBeforeCleanUp = 1000; // kernel entities, the dead ones included
    std::unordered_map<int, VorXTEntity*> entities;
};

struct Session {
    // 0 means not made, which is how _finiXTSession knows what to delete after a start that
    // stopped halfway.
    int session = 0, store = 0, partition = 0, mark = 0;
    std::map<std::string, int, std::less<>> definitions;
    Ties ties;
};

Session* current = nullptr; // a plain pointer: objects that a host keeps may die after all statics
// Goes up with every attempt to start and isn't set back, so two sessions have different numbers.
unsigned sessionNumber = 0;
int liveEntities = 0;
// Kept outside Session, so the setting outlasts the end of a session.
VorUnits units = VorMETERS;

// A handle of 0 counts as no session, and `out` is written only on success.
int handle(int Session::* member, int& out, int& error) {
    error = current && current->*member ? 0 : xtNoSession;
    if (!error) out = current->*member;
    return !error;
}

// Uses find and not the index operator, so asking for an unknown tag adds no entry.
template <class T> T lookUp(std::unordered_map<int, T> Ties::* member, int tag) {
    if (!current) return {};
    const auto& map = current->ties.*member;
    const auto found = map.find(tag);
    return found == map.end() ? T{} : found->second;
}

int createStore() {
    return MBL_SESSION_create_store(current->session, {.partition = current->partition}, current->store);
}

int registerDefinitions() {
    constexpr int body = MBL_CLASS_body, face = MBL_CLASS_face, edge = MBL_CLASS_edge;
    constexpr int integer = MBL_FIELD_integer, real = MBL_FIELD_real, text = MBL_FIELD_text;
    const MBL_attdef rows[] = {
        {xtGuidTableName, 50205, {body}, {text, text, integer}, {"GUID", "application", "index"}, {}},
        {xtEntityMonikerName,
         50205,
         {face, edge, MBL_CLASS_vertex},
         {integer, integer, text},
         {"GUIDIndex", "entityID", "label"},
         {}},
        {xtBodyMonikerName, 50206, {body}, {real, text}, {"bodyID", "application"}, {}},
    };
    for (const char* own : {MB_ATT_entityId, MB_ATT_bodyId}) JtXTBrepUtil::ensureAttdef(own);
    // The tag is both the position and the answer: 0 asks for the first definition, and 0 coming
    // back ends the loop.
    for (int tag = 0;;) { // a kernel that ran before this session may know some already
        MBL_attdef known;
        if (const int error = MBL_SESSION_ask_attdef(current->session, tag, tag)) return error;
        if (!tag) break;
        if (const int error = MBL_ATTDEF_ask(tag, known)) return error;
        current->definitions.emplace(known.name, tag);
    }
    // The index operator adds a missing name with tag 0, and the reference lets the creation write
    // the new tag straight into the map. Names found by the loop above have a tag and are skipped.
    for (const MBL_attdef& row : rows)
        if (int& tag = current->definitions[row.name]; !tag)
            if (const int error = MBL_SESSION_create_attdef(current->session, row, tag)) return error;
    return 0;
}

// The order matters: the store needs the session and the partition, and the definitions need the
// session. Each handle is written straight into *current, so that a failure on the way leaves the
// earlier ones where _finiXTSession finds them.
int start() {
    Session& s = *current;
    if (const int error = MBL_SESSION_create({}, s.session)) return error;
    if (const int error = MB_PARTITION_create_empty(s.partition)) return error;
    MB_PARTITION_set_type(s.partition, 23511);
    if (const int error = MB_PARTITION_make_pmark_2(s.partition, {.flags = {true, true, true, true}}, s.mark))
        return error;
    if (const int error = createStore()) return error;
    if (const int error = registerDefinitions()) return error;
    _VorXTSharingManager::start();
    return xtFaceAttribsCache::start();
}

// Versions 3, 1 and 25 give "3.1.25". Without a session, or if `ask` fails, `out` is left alone.
bool versionText(int (*ask)(int&, int&, int&), VorString& out) {
    int major = 0, minor = 0, build = 0;
    if (!current || ask(major, minor, build)) return false;
    out = (std::to_string(major) + '.' + std::to_string(minor) + '.' + std::to_string(build)).c_str();
    return true;
}

} // namespace

int quill::_initXTSession(int& error) {
    error = 0;
    if (current) return 1;
    // Set before start, which works through `current`, as do its helpers.
    current = new Session;
    ++sessionNumber;
    error = start();
    // The clean-up gets its own error variable, so the caller sees why the start failed and not
    // how the clean-up went.
    if (int ignored = 0; error) _finiXTSession(ignored);
    return !error;
}

int quill::_finiXTSession(int& error) {
    error = current ? 0 : xtNoSession;
    if (!current) return 0;
    // These stop while `current` is still set. It is cleared below before anything is deleted, so
    // objects that die later find no session.
    _VorXTSharingManager::stop();
    xtFaceAttribsCache::stop();
    resetXTEditTracking();
    const std::unique_ptr<Session> s(std::exchange(current, nullptr));
    // The list is evaluated from left to right before the loop starts, so each deletion is tried
    // even if an earlier one fails. The first failure is kept: codes 0, 5, 7, 0 give 5.
    for (const int code : {s->store ? MBL_STORE_delete(s->store) : 0, s->mark ? MB_PMARK_delete(s->mark) : 0,
                           s->partition ? MB_PARTITION_delete(s->partition, {1, 1}) : 0,
                           s->session ? MBL_SESSION_delete(s->session) : 0})
        if (!error) error = code;
    return !error;
}

VorEntityFactory::marbelOption quill::startKernel(VorEntityFactory::marbelOption asked) {
    if (asked != VorEntityFactory::VorMARBEL_ON) return asked;
    MarbelSupt::init();
    // If the session can't start, the kernel support is shut down again and the option comes back
    // as VorMARBEL_OFF, so the caller has to use the answer and not what it asked for.
    if (int error = 0; _initXTSession(error)) return asked;
    post(VorInfo::VorERROR, "VorEntityFactory::init()\n", "Error initializing XT capability.\n");
    MarbelSupt::fini();
    return VorEntityFactory::VorMARBEL_OFF;
}

void quill::stopKernel() {
    if (!current) return;
    if (int error = 0; !_finiXTSession(error))
        post(VorInfo::VorWARN, "VorEntityFactory::fini()\n", "Issue shutting down XT capability.\n");
    // Runs also after a failed shutdown, as `current` is cleared in either case.
    MarbelSupt::fini();
}

std::vector<JournalApplication> quill::kernelApplications() {
    std::vector<JournalApplication> found;
    for (const auto& [name, ask] : {std::pair{"Marbel", &getMarbelKernelVersionString},
                                    std::pair{"Marbel Mender", &getMenderVersionString},
                                    std::pair{"Marbel Loom", &getLoomVersionString}})
        if (VorString version; ask(version)) found.push_back({name, utf8(version)});
    // Empty without a session, because the version functions then answer false.
    return found;
}

bool quill::isXTInitialised() { return current; }
unsigned quill::xtSessionNumber() { return current ? sessionNumber : 0; }
int quill::getXTSession(int& session, int& error) { return handle(&Session::session, session, error); }
int quill::getXTStore(int& store, int& error) { return handle(&Session::store, store, error); }
int quill::getXTPartitionMark(int& mark, int& error) { return handle(&Session::mark, mark, error); }

bool quill::getMarbelKernelVersionString(VorString& out) {
    return versionText(MB_SESSION_ask_kernel_version, out);
}
bool quill::getMenderVersionString(VorString& out) { return versionText(MBM_SESSION_ask_version, out); }
bool quill::getLoomVersionString(VorString& out) { return versionText(MBL_SESSION_ask_version, out); }

int quill::storeTagToKernelTag(int storeTag) { return lookUp(&Ties::storeToKernel, storeTag); }
int quill::kernelTagToStoreTag(int kernelTag) { return lookUp(&Ties::kernelToStore, kernelTag); }
VorXTEntity* quill::findByKernelTag(int kernelTag) {
    // An unknown kernel tag becomes store tag 0, under which setTag files nothing, so the result
    // is null.
    return _VorXTEntity::findByTag(kernelTagToStoreTag(kernelTag));
}

// An object stands for the newest of the kernel bodies that were made of it.
bool quill::hasXTObjects(int kernelBody) {
    std::vector<int> faces, edges;
    MB_BODY_ask_faces(kernelBody, faces);
    MB_BODY_ask_edges(kernelBody, edges);
    // An older kernel entity still leads to its object through kernelToStore. Comparing
    // kernelTagOf with the tag rules it out, and isInStore rules out an object whose store entity
    // is gone.
    const auto hasObject = [](int tag) {
        const VorXTEntity* const object = findByKernelTag(tag);
        return object && kernelTagOf(object) == tag && _VorXTEntity::of(*object).isInStore();
    };
    return std::ranges::any_of(faces, hasObject) || std::ranges::any_of(edges, hasObject);
}

void quill::recordXTTagPair(int storeTag, int kernelTag) {
    if (!current || !storeTag || !kernelTag) return;
    Ties& ties = current->ties;
    ties.storeToKernel[storeTag] = kernelTag;
    ties.kernelToStore[kernelTag] = storeTag;
    if (ties.kernelToStore.size() < ties.mostBeforeCleanUp) return;
    // Asking for any class serves as a test of life, so ties of dead kernel entities go and the
    // others stay.
    std::erase_if(ties.kernelToStore,
                  [](const auto& tie) { return !isKernelEntityOfClass(tie.first, MB_CLASS_any); });
    // The limit grows with what survived: 400 ties left give 1800, 1000 give 3000. That keeps the
    // sweep over the whole map rare.
    ties.mostBeforeCleanUp = 2 * ties.kernelToStore.size() + 1000;
}

bool quill::isKernelEntityOfClass(int kernelTag, int cls) {
    int found = 0;
    return MB_ENTITY_ask_class(kernelTag, found) == 0 && (cls == MB_CLASS_any || cls == found);
}

VorUnits quill::resolved(XTUnits named) { return named.value_or(units); }
void quill::setXTSessionUnits(VorUnits newUnits) { units = newUnits; }

int quill::getUnitsScaleFactor(VorUnits of, double& scale, int& error) {
    error = VorXT::unitsToMeters(of, scale) ? 0 : xtBadUnits;
    if (!error) return 1;
    post(VorInfo::VorWARN, "VorXTEntityFactory::getUnitsScaleFactor\n", assumingMeters);
    // Unknown units still give a usable scale, so a caller that goes on works in metres.
    scale = 1;
    return 0;
}

// Writes `error` only on failure, so an earlier code survives and the caller has to start it at 0.
double quill::xtScale(XTUnits of, const char* owner, const char* method, int& error) {
    double scale = 1;
    if (int code = 0; !getUnitsScaleFactor(resolved(of), scale, code)) {
        post(VorInfo::VorWARN, owner, "::", method, "\n", assumingMeters);
        error = code;
    }
    return scale;
}

int quill::findXTAttribDefTag(const char* name) {
    if (!current) return 0;
    const auto found = current->definitions.find(name);
    return found == current->definitions.end() ? 0 : found->second;
}

_VorXTEntity::_VorXTEntity() { ++liveEntities; }

_VorXTEntity::~_VorXTEntity() {
    unregister();
    // The count goes down first, whatever the other tests say. Only the death of the last object,
    // with a session running and the option set, goes on to renew the store.
    if (--liveEntities > 0 || !current ||
        !VorEnvironment::testOption(VorEnvironment::VorXT_AGGRESSIVE_MEMORY_CLEANUP, 1))
        return;
    // The handle is 0 until createStore fills it, so getXTStore can't answer the deleted store.
    MBL_STORE_delete(std::exchange(current->store, 0));
    createStore();
    // The old tags belonged to the deleted store. This also puts the clean-up limit back to 1000.
    current->ties = {};
}

VorXTEntity* _VorXTEntity::findByTag(int storeTag) { return lookUp(&Ties::entities, storeTag); }

void _VorXTEntity::setTag(VorXTEntity* self, int storeTag) {
    // Must come before `_tag` changes, since unregister looks up the old tag.
    unregister();
    _tag = storeTag;
    // The map holds plain pointers, so the destructor has to unregister. A later object with the
    // same tag takes the place of the earlier one.
    if (current && storeTag) current->ties.entities[storeTag] = self;
}

int _VorXTEntity::getKernelTag(int& kernelTag, int& error) const {
    error = 0;
    kernelTag = storeTagToKernelTag(_tag);
    return kernelTag != 0;
}

bool _VorXTEntity::isInStore() const {
    int cls = 0;
    return MBL_ITEM_ask_class(_tag, cls) == 0;
}

// Another object may stand for the entity by now, and another store entity for the kernel's: their ties stay.
void _VorXTEntity::unregister() {
    const VorXTEntity* registered = findByTag(_tag);
    // Past this line `current` is set, because findByTag answers null without a session.
    if (!registered || &of(*registered) != this) return;
    Ties& ties = current->ties;
    // The kernel tag has to be read before storeToKernel loses the entry. If it is 0, the
    // comparison fails, as a registered `_tag` isn't 0.
    if (const int kernelTag = storeTagToKernelTag(_tag); kernelTagToStoreTag(kernelTag) == _tag)
        ties.kernelToStore.erase(kernelTag);
    ties.storeToKernel.erase(_tag);
    ties.entities.erase(_tag);
}
