/*
 * Lets a host set, add, get, edit and mesh the XT bodies of a part. Host calls go through loaded,
 * and those that set or add bodies run inside changeBodies. take leads from an editable body to
 * kernel bodies, generateXTBodies the other way. Looks and monikers live in the editable objects
 * while these exist, so they are handed back to the face attribute cache and the kernel bodies
 * before objects are replaced or a kernel body is used by its tag.
 */
#include <quill/hierarchy/part/_VorPart.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/brep/ulp/DisplacedGeometry.h>
#include <quill/brep/ulp/_VorULP.h>
#include <quill/core/Borrowed.h>
#include <quill/core/HandOut.h>
#include <quill/core/LateLoad.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/shapes/VorTessParams.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/attributes/FaceAttribsCache.h>
#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/session/XTCall.h>
#include <quill/xt/session/_VorXTFault.h>
#include <quill/xt/tessellation/Tessellation.h>

#include <algorithm>
#include <map>
#include <set>
#include <utility>
#include <vector>

// A part has its XT geometry in two forms: the kernel bodies, which are meshed and written, and the bodies
// that a host edits, if it has built or asked for any.

using namespace quill;

namespace {

// For failures that come without a kernel state, so that error isn't left at 0.
constexpr int nothingPrepared = 1009, notTaken = 1010;

_VorPart& loaded(VorPart& self) {
    VorLateLoad::load(&self, VorLateLoad::XT_BREP);
    _VorPart& part = static_cast<_VorPart&>(self);
    // Objects of an earlier run of the library have nothing behind them any more; the file still has. They
    // stand before all newer ones.
    const auto& bodies = part.xtBodies();
    // Needs kernel bodies in the part, since without them there is nothing to make new objects
    // from.
    if (JtXTBrep* brep = nullptr; isXTInitialised() && !bodies.empty() &&
                                  !impl(*static_cast<VorXTBody*>(bodies.front().get())).isInStore() &&
                                  part.getJtXTBrep(brep) && brep->numBodies())
        part.generateXTBodies(nullptr);
    return part;
}

// Accepted is a body of a known type that the filter lets through. Tag 0 is refused before the
// kernel is asked about it.
bool isAcceptedXTBodyTag(int tag) {
    if (!tag) return fail(VorInfo::VorWARN, "XT body tag, BrepHandle is NULL.\n");
    const VorXTBody::VorXTBodyType type = kernelBodyType(tag);
    return type != VorXTBody::VorBODY_TYPE_UNKNOWN &&
           (passesXTBodyFilter(type) || fail(VorInfo::VorDEBUG, "Unable to determine body type.\n"));
}

// An empty list is a success that changes nothing. The cache hears of the bodies only after the
// B-rep has taken them.
bool append(JtXTBrep& brep, const JtVec<int>& tags) {
    if (tags.empty()) return true;
    if (!brep.appendXtPart(tags)) return false;
    if (xtFaceAttribsCache* cache = xtFaceAttribsCache::instance())
        cache->addXTMaterialsFromBodies(tags.data(), tags.length());
    return true;
}

// Cached attributes of a type go only if the object has one of that type. Adding waits until all
// removals for the face are done: otherwise, with two attributes of one type, the second removal
// would take away the first.
void handBackLooks(const _VorXTBody& body) {
    xtFaceAttribsCache& cache = *xtFaceAttribsCache::instance();
    for (const _VorXTFace* face : body.faces()) {
        xtFaceAttribsCache::Attribs attribs;
        for (VorEntity* attrib : face->attribs) {
            cache.removeFaceAttribsOfType(kernelTagOf(face), attrib->typeID());
            attribs.emplace_back(static_cast<VorAttrib*>(attrib));
        }
        cache.addFaceAttribs(kernelTagOf(face), attribs);
    }
}

/// Who takes a body by its tag doesn't see its objects.
void handBackLooks(int tag) {
    // A tag without an object gives null, and nothing happens.
    if (const auto* body = dynamic_cast<VorXTBody*>(findByKernelTag(tag))) handBackLooks(impl(*body));
}

/// What lives in the objects alone goes back to the kernel bodies, for new objects to find it there.
void handBack(const _VorXTBody& body) {
    if (body._hasMonikerInfo()) body._writeMonikers();
    body._collectFaceAttribBuckets(nullptr);
    handBackLooks(body);
}

/// A kernel body like it for one part, while others go on with the first.
int twinOf(int body) {
    // Answers 0 when the copy fails, and the caller then goes on sharing the body. Looks are
    // carried over by position, which relies on the copy listing its faces in the same order. The
    // two marks that came along with the copy are deleted before the twin's faces get cache
    // entries of their own.
    int twin = 0;
    if (MB_BODY_copy(body, twin)) return 0;
    JtXTBrep::endWithHolders({twin});
    const std::vector<int> from = kernelFacesOf(body), to = kernelFacesOf(twin);
    xtFaceAttribsCache& cache = *xtFaceAttribsCache::instance();
    for (std::size_t i = 0; i < to.size(); ++i) {
        for (const char* mark : {MB_ATT_cached, MB_ATT_faceGroup}) deleteKernelAttribs(to[i], mark);
        cache.addFaceAttribs(to[i], cache.getFaceAttribs(from[i], VorEntity::VorNONE));
    }
    return twin;
}

// What setBody and addBody do differently; the rest of their way through takeBody and take is the
// same.
struct Taking {
    // The method name for the call, and the headings of the messages for a null body and for a
    // refused one.
    const char *method, *ifNull, *ifRefused;
    // True when the new body takes the place of all that the part has, false when it joins them.
    bool replaces;
};
constexpr char setHeading[] =
    "VorPart::setBody(VorXTBody* xtBody, VorEntityList* &pFaultsList, int &error)\n";
constexpr Taking setting = {"setBody", setHeading, setHeading, true};
constexpr Taking adding = {
    "addBody", "VorPart::addBody(VorXTBody* xtBody, VorEntityList* &pFaultsList, int &error)\n",
    "VorPart::addBody(VorXTBody* pVorXtBody, VorEntityList* &pFaultsList, int & error)\n", false};

/// Whether any part goes on with the body as it was at its last preparation.
bool staysBehind(const _VorXTBody& body, const _VorPart& part, const Taking& how) {
    // When the part replaces its bodies, its own holds don't count, as they are about to end. A
    // tag held twice and named once by the part has another holder, 2 > 1; held once, it has none.
    // When adding, the part keeps its bodies, so any hold counts.
    const JtVec<int> tags = how.replaces ? part.xtBodyTags() : JtVec<int>();
    return !body.isPrepared() && std::ranges::any_of(body.kernelBodies(), [&](int tag) {
        return JtXTBrep::timesHeld(tag) > std::ranges::count(tags, tag);
    });
}

/// How many kernel bodies the part has that getBodies doesn't list, though it lists others. Those that are
/// listed may have been prepared anew, so only their number tells.
int numUnlisted(_VorPart& part) {
    // With five kernel bodies in the part and two objects that have three and one, the answer is
    // 1. It can fall below 0, so the caller tests for more than 0.
    if (part.xtBodies().empty()) return 0;
    int count = part.xtBodyTags().length();
    for (VorEntity* body : part.xtBodies())
        count -= impl(*static_cast<VorXTBody*>(body)).kernelBodies().length();
    return count;
}

// The part changes only after the type, the units and the preparation have passed, so a refusal up
// to there leaves its bodies as they were.
int take(_VorPart& part, const Taking& how, VorXTBody* xtBody, VorEntityList*& faults, int& error) {
    if (!xtBody) return fail(VorInfo::VorERROR, how.ifNull, "NULL Input VorXTBody pointer.\n");
    _VorXTBody& body = impl(*xtBody);
    // Makes the fault list when there is none yet. The state goes into the fault; error is set by
    // those callers that assign it in the argument.
    const auto refuse = [&](int state, const std::string& why) {
        if (!faults) faults = new _VorEntityList;
        faults->append(_createXTFault(state, VorFault::VorERROR_SEVERITY, toVorString(why), xtBody));
        return fail(VorInfo::VorWARN, how.ifRefused, why, "\n");
    };
    // A preparation may have cut up what the host built, so it must not count whether there was one before.
    VorXTBody::VorXTBodyType type = body.typeInStore(error);
    // A repair is tried once, and only if the type couldn't be told. The type is then asked again,
    // and the preparation is told by !repaired that a repair has already been done.
    const bool repaired = error && body._repairTopology(error);
    if (repaired) type = body.typeInStore(error);
    if (!isXTBodyTypeAccepted(type)) {
        post(VorInfo::VorERROR, how.ifRefused, "This XT body type is not accepted\n");
        return refuse(xtTypeNotAccepted, whyNotAccepted(type));
    }
    // The units of the part must be those that the session builds bodies in.
    if (part.getUnitsValue() != resolved(sessionUnits))
        return refuse(error = xtBadUnits, "The part has other units than VorXTEntityFactory::setUnits.");

    // Both answers are needed from before the preparation, which can give the body new kernel
    // bodies, and from before the part lets go of its old ones.
    const bool twice = staysBehind(body, part, how);
    const int unlisted = how.replaces ? numUnlisted(part) : 0;
    // The other holders go on with the old kernel bodies, so these must get the looks and monikers
    // that only the object has.
    if (twice) handBack(body);
    JtVec<int> tags;
    if (!body._prepareKernelBodies(!repaired, true, tags, faults, error)) {
        // The object stays in use with its own monikers, so the copies just written to the kernel
        // bodies go again.
        if (twice) body._deleteKernelMonikers();
        const char* const why = textOfXTState(error);
        return refuse(error = error ? error : nothingPrepared,
                      *why ? why : "No body is left after the preparation.");
    }
    // The kernel bodies come first and the list of objects after them, so a part that doesn't take
    // the tags keeps its objects too.
    if (!(how.replaces ? part.setXTBodyHandles(tags) : part.addXTBodyHandles(tags)))
        return refuse(error = notTaken, "The part doesn't take the kernel bodies.");
    if (unlisted > 0)
        post(VorInfo::VorWARN, setHeading, "The part has lost ", unlisted,
             " bodies that getBodies didn't list: generateXTBodiesForEditing makes it list all.\n");
    if (how.replaces) part.xtBodies().clear();
    part.xtBodies().emplace_back(xtBody);
    return 1;
}

/// By a host. The light form doesn't show bodies that are new to the part.
template <class Change> int changeBodies(_VorPart& part, Change&& change) {
    // If the part can't be prepared, the change isn't run at all.
    if (!part.prepareNewGeometry()) return 0;
    // The tags from before are needed only for the comparison below, which a part without a ULP
    // doesn't make. Sorting them is what binary_search requires.
    JtVec<int> before = part.ulp() ? part.xtBodyTags() : JtVec<int>();
    std::ranges::sort(before);
    const int done = change();
    // Only additions count: going from 4 and 7 to 7 alone notes nothing, going to 7 and 9 does
    // because of 9.
    if (part.ulp() && std::ranges::any_of(part.xtBodyTags(),
                                          [&](int tag) { return !std::ranges::binary_search(before, tag); }))
        part.noteNewBodies();
    // Comes last, so that a body which the change took over has its holder by then. It runs after
    // a failed change as well.
    JtXTBrep::releaseUnheld();
    return done;
}

// Shared by the four overloads of setBody and addBody. wanted is null for those without a fault
// list; faults are gathered all the same, and handOver deals with them.
int takeBody(VorPart& self, const Taking& how, VorXTBody* xtBody, VorEntityList** wanted, int& error) {
    XTCall call(self, how.method, given("xtBody", xtBody));
    if (wanted) answeredFaults("pFaultsList", *wanted)(call);
    reported(error)(call);
    const Borrowed kept(xtBody); // the list that is replaced may be all that holds it
    VorEntityList* faults = nullptr;
    _VorPart& part = loaded(self);
    const int taken = changeBodies(part, [&] { return take(part, how, xtBody, faults, error); });
    // A host can rely on error being nonzero whenever the body wasn't taken.
    if (!taken && !error) error = notTaken;
    handOver(faults, wanted);
    return call.status(taken);
}

// Moves looks from the cache to the face objects. The cache entries are removed afterwards, so
// that each look has one home until handBackLooks returns it.
void transferCachedFaceAttributes(const _VorXTBody& body) {
    xtFaceAttribsCache& cache = *xtFaceAttribsCache::instance();
    for (_VorXTFace* face : body.faces()) {
        for (const VorEntity::TypeID type :
             {VorEntity::VorMATERIAL, VorEntity::VorXTMATERIAL, VorEntity::VorTEXIMAGE})
            for (VorAttrib* attrib : cache.getFaceAttribs(kernelTagOf(face), type)) face->addAttrib(attrib);
        cache.removeFaceAttribsOfType(kernelTagOf(face), VorEntity::VorNONE);
        // A face counts as having its own colour when the cache had an XT material for it.
        face->ownsColor = face->attribs.num(VorEntity::VorXTMATERIAL);
    }
}

// With ofObjects the kernel bodies come from the editable objects, otherwise from the part itself.
// A null params or a body without kernel bodies to give ends the call with no results.
int tessellatePart(VorPart& self, const char* method, bool ofObjects, const VorTessParams* params,
                   VorEntityList*& results, VorEntityList** wanted) {
    XTCall call(self, method, given("tessParams", params), answered("tessResults", results));
    if (wanted) answeredFaults("pFaultsList", *wanted = nullptr)(call);
    const auto warn = [&](const char* text) {
        return fail(VorInfo::VorWARN, "VorPart::", method, " - ", text);
    };
    _VorPart& part = loaded(self);
    // The old pointer is set to null without being freed, which is what the warning is about.
    if (std::exchange(results, nullptr)) warn("TessResults is non-NULL... may be leaking memory!\n");
    if (!params) return call.status(warn("Requires non-NULL tessellation parameters.\n"));

    // For the kernel form the tags are complete here, and the loop over the objects adds none.
    JtVec<int> tags = ofObjects ? JtVec<int>() : part.xtBodyTags();
    _VorEntityList buckets;
    BucketFinder looks(buckets);
    bool texCoords = false;
    for (VorEntity* entity : part.xtBodies()) {
        _VorXTBody& body = impl(*static_cast<VorXTBody*>(entity));
        JtVec<int> own;
        int error = 0;
        if (ofObjects && !body._getKernelBodies(own, error))
            return call.status(warn("Failed to get MB_BODY_t.\n"));
        tags.insert(tags.end(), own.begin(), own.end());
        // Done for both forms, because the looks of faces that have objects are in these objects
        // and no longer in the cache.
        body._collectFaceAttribBuckets(&looks);
        texCoords = body.isTexCoordGenerationOn();
    }
    // Nothing to mesh answers 0 without a fault.
    if (JtXTBrep* brep = nullptr; ofObjects ? tags.empty() : !part.getJtXTBrep(brep)) return call.status(0);
    VorEntityList* faults = nullptr;
    const int done =
        tessellateXTBodies(tags, texCoords, buckets, part.getUnitsValue(), params, results, faults);
    handOver(faults, wanted);
    return call.status(done);
}

} // namespace

JtVec<int> _VorPart::xtBodyTags() const {
    JtVec<int> tags;
    if (_xtBrep) _xtBrep->getPart(tags);
    return tags;
}

// Makes the part's bodies match tags with as few changes as possible. An empty list removes all of
// them and counts as success. A list of which nothing is accepted changes nothing, and any refused
// tag makes the answer 0.
int _VorPart::setXTBodyHandles(const JtVec<int>& tags) {
    JtVec<int> accepted, present;
    for (const int tag : tags)
        if (isAcceptedXTBodyTag(tag))
            accepted.push_back(tag);
        else
            post(VorInfo::VorWARN, "VorPart::setBrep( )", lineEnd,
                 "Invalid XT B-rep Body type is not compatible with inclusive filter.", lineEnd,
                 "Skipping...", lineEnd);
    const bool all = accepted.size() == tags.size();
    if (!all && accepted.empty()) return 0; // what is there has no successor
    // The displaced bodies belong to the geometry that is now being replaced.
    if (ulp() && ulp()->displaced) ulp()->displaced->bodies.reset();
    if (!_xtBrep) return all && (accepted.empty() || addXTBodyHandles(accepted));

    if (!_xtBrep->getPart(present) || present.empty())
        _xtBrep->removeAllParts(); // bytes that don't decode, or what an earlier run of the kernel left
    // An STT was made from the earlier bodies, so the part has to know that they are changing.
    if (_stt && present != accepted) noteXTEdit();
    // A body that is there and wanted stays, and erase takes it off the list of those to append.
    // With 3 and 5 present and 5 and 8 wanted, 3 is removed, 5 stays and only 8 is appended. With
    // 5 present twice, erase isn't reached, so both go and 5 is appended once.
    for (const int tag : present) // one that was added twice goes, and comes back once
        if (std::ranges::count(present, tag) > 1 || !std::erase(accepted, tag)) _xtBrep->removePart(tag);
    return append(*_xtBrep, accepted) && all;
}

// Refused tags are skipped with a warning, and one accepted tag is enough for success, unlike in
// setXTBodyHandles.
int _VorPart::addXTBodyHandles(const JtVec<int>& tags) {
    JtVec<int> accepted;
    for (const int tag : tags)
        if (!tag)
            post(VorInfo::VorWARN, "VorPart::addBrep( )", lineEnd, "Invalid XT B-rep body.", lineEnd);
        else if (isAcceptedXTBodyTag(tag))
            accepted.push_back(tag);
        else
            post(VorInfo::VorWARN, "VorPart::addBrep( )", lineEnd,
                 "Invalid XT B-rep Body type is not compatible with inclusive filter", lineEnd, "Skipping...",
                 lineEnd);
    if (accepted.empty()) return 0;
    if (_stt) noteXTEdit();
    // Made only now, so a call with nothing to accept doesn't leave an empty B-rep in the part.
    if (!_xtBrep) _xtBrep = Jt::make<JtXTBrep>();
    return append(*_xtBrep, accepted);
}

// Builds the editable objects anew from the kernel bodies. The steps depend on their order: old
// objects hand back what they hold, shared bodies get twins, the old list goes, and new objects
// are built and read the data back.
int _VorPart::generateXTBodies(JtNode* partNode) {
    if (!_xtBrep)
        return !fail(VorInfo::VorERROR, "VorPart::generateXTBodiesForEditing()\n",
                     "NULL XTBrep. Can't generate XT Bodies\n");
    JtVec<int> tags;
    if (!isXTInitialised() || !_xtBrep->getPart(tags)) return 0;

    // Another part may name the same kernel body, and have an object for it already.
    std::vector<const VorEntity*> earlier(_xtBodies.begin(), _xtBodies.end());
    // Each object is collected once, even if several tags lead to it.
    for (const int tag : tags)
        if (const VorEntity* body = findByKernelTag(tag); body && !std::ranges::count(earlier, body))
            earlier.push_back(body);
    // Must precede both the twins, which copy monikers and looks from here, and the clearing of
    // the list, which may end the objects.
    for (const VorEntity* body : earlier) handBack(impl(*static_cast<const VorXTBody*>(body)));
    std::vector<int> ofOthers;
    // A body with more holds than this part has names for it belongs to others too. With the tags
    // 7, 7 and 9, where 7 is held three times and 9 once, only 7 gets a twin. The set keeps 7 from
    // getting two.
    for (const int tag : std::set(tags.begin(), tags.end()))
        if (JtXTBrep::timesHeld(tag) > std::ranges::count(tags, tag))
            if (const int twin = twinOf(tag)) {
                _xtBrep->exchangePart(tag, twin);
                // These tags name the same bodies and have to follow the exchange.
                std::ranges::replace(_levelsInFile.bodies, tag, twin);
                ofOthers.push_back(tag);
            }
    // Read again, since the list still names the bodies that were exchanged for twins.
    _xtBrep->getPart(tags);
    _xtBodies.clear();
    for (const int tag : ofOthers) // an object that lives on has taken them back
        if (const VorXTEntity* body = findByKernelTag(tag))
            impl(*static_cast<const VorXTBody*>(body))._deleteKernelMonikers();
    // The cache has to know the materials before transferCachedFaceAttributes asks for them below.
    xtFaceAttribsCache::instance()->addXTMaterialsFromBodies(tags.data(), tags.length());

    std::map<int, VorEntityPtr<_VorXTBody>> bodies; // one that the part names twice has one object
    for (const int tag : tags) {
        if (bodies.contains(tag)) continue;
        _VorXTBody* body = nullptr;
        // A body that can't be built ends the run, and the part then lists no objects, as the old
        // ones are gone already.
        if (int error = 0; !_buildXTPart(partNode, tag, body, error)) return 0;
        bodies[tag] = body;
    }
    for (const auto& [tag, body] : bodies) {
        // Monikers that the object has read are deleted from the kernel body, so that they don't
        // exist twice; if none could be read, they stay there.
        if (body->_readMonikers()) body->_deleteKernelMonikers();
        transferCachedFaceAttributes(*body);
    }
    // Goes through the tags and not the map, so the objects have the order and number of the
    // kernel bodies: an index means the same in getBody and getBrep at this point.
    for (const int tag : tags) _xtBodies.emplace_back(bodies[tag].get());
    return 1;
}

// A handle of 0 becomes an empty list, which removes all XT bodies of the part. If the body has an
// object, its looks go to the cache first.
int VorPart::setBrep(int brepHandle) {
    XTCall call(*this, "setBrep", given("brepHandle", brepHandle));
    _VorPart& part = loaded(*this);
    handBackLooks(brepHandle);
    return call.status(changeBodies(
        part, [&] { return part.setXTBodyHandles(brepHandle ? JtVec<int>{brepHandle} : JtVec<int>()); }));
}

// Here 0 is no way to say none: it is refused, and the part stays as it is.
int VorPart::addBrep(int brepHandle) {
    XTCall call(*this, "addBrep", given("brepHandle", brepHandle));
    _VorPart& part = loaded(*this);
    handBackLooks(brepHandle);
    return call.status(changeBodies(part, [&] { return part.addXTBodyHandles({brepHandle}); }));
}

// An index out of range answers 0 and leaves brepHandle alone, so a caller can count up until the
// answer is 0.
int VorPart::getBrep(int index, int& brepHandle) {
    XTCall call(*this, "getBrep", given("index", index), answered("brepHandle", brepHandle));
    const JtVec<int> tags = loaded(*this).xtBodyTags();
    const bool found = index >= 0 && index < tags.length();
    if (found) JtXTBrep::keep({brepHandle = tags[std::size_t(index)]});
    return call.status(found);
}

// A part without bodies answers 0, with nBreps set to 0.
int VorPart::getBreps(int*& brepHandles, int& nBreps) {
    XTCall call(*this, "getBreps", answered("brepHandles", nBreps, brepHandles), answered("nBreps", nBreps));
    const JtVec<int> tags = loaded(*this).xtBodyTags();
    brepHandles = handOut(tags.data(), tags.size());
    JtXTBrep::keep(tags);
    nBreps = tags.length();
    return call.status(nBreps > 0);
}

// Always answers 1; a part without XT data reports 0 bodies.
int VorPart::numXtBodies(int& numBodies) {
    XTCall call(*this, "numXtBodies", answered("numBodies", numBodies));
    JtXTBrep* bodies = nullptr;
    numBodies = loaded(*this).getJtXTBrep(bodies) ? bodies->numBodies() : 0;
    return call.status(1);
}

int VorPart::setBody(VorXTBody* xtBody, VorEntityList*& pFaultsList, int& error) {
    return takeBody(*this, setting, xtBody, &pFaultsList, error);
}
int VorPart::setBody(VorXTBody* xtBody, int& error) {
    return takeBody(*this, setting, xtBody, nullptr, error);
}
int VorPart::addBody(VorXTBody* xtBody, VorEntityList*& pFaultsList, int& error) {
    return takeBody(*this, adding, xtBody, &pFaultsList, error);
}
int VorPart::addBody(VorXTBody* xtBody, int& error) {
    return takeBody(*this, adding, xtBody, nullptr, error);
}

// The index counts editable objects, so a part that has only kernel bodies gives null and
// xtBadIndex for every index.
int VorPart::getBody(int index, VorXTBody*& xtBody, int& error) {
    XTCall call(*this, "getBody", given("index", index), answered("xtBody", xtBody), reported(error));
    const auto& bodies = loaded(*this).xtBodies();
    xtBody = index >= 0 && index < std::ssize(bodies)
                 ? static_cast<VorXTBody*>(bodies[std::size_t(index)].get())
                 : nullptr;
    return call.outcome(error, xtBody ? 0 : xtBadIndex);
}

// Makes no objects itself: until a host has set some or called generateXTBodiesForEditing, the
// answer is null and 0. The list is new with each call, so a change to it doesn't reach the part.
int VorPart::getBodies(VorEntityList*& xtBodies) {
    XTCall call(*this, "getBodies", answered("xtBodies", xtBodies));
    const auto& bodies = loaded(*this).xtBodies();
    xtBodies = bodies.empty() ? nullptr : new _VorEntityList;
    for (VorEntity* body : bodies) xtBodies->append(body);
    return call.status(xtBodies != nullptr);
}

// Replaces the objects of the part, so those that a host got earlier are no longer the ones it
// lists.
int VorPart::generateXTBodiesForEditing() {
    XTCall call(*this, "generateXTBodiesForEditing");
    return call.status(loaded(*this).generateXTBodies(nullptr));
}

// Meshes the editable objects, while tessellateXTBrep meshes the kernel bodies that the part
// holds; a part without objects answers 0 here.
int VorPart::tessellateXTBodies(const VorTessParams* tessParams, VorEntityList*& tessResults,
                                VorEntityList*& pFaultsList) {
    return tessellatePart(*this, "tessellateXTBodies", true, tessParams, tessResults, &pFaultsList);
}
int VorPart::tessellateXTBodies(const VorTessParams* tessParams, VorEntityList*& tessResults) {
    return tessellatePart(*this, "tessellateXTBodies", true, tessParams, tessResults, nullptr);
}
int VorPart::tessellateXTBrep(const VorTessParams* tessParams, VorEntityList*& tessResults,
                              VorEntityList*& pFaultsList) {
    return tessellatePart(*this, "tessellateXTBrep", false, tessParams, tessResults, &pFaultsList);
}
int VorPart::tessellateXTBrep(const VorTessParams* tessParams, VorEntityList*& tessResults) {
    return tessellatePart(*this, "tessellateXTBrep", false, tessParams, tessResults, nullptr);
}
