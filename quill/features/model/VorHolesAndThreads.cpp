/*
 * Gives holes, their elements and threaded features their threads, faces and positions, all held
 * in the Impl objects behind the public classes. The public methods are thin: they build a Call
 * and hand it, with the right list, to the helpers at the top, which record the arguments, do the
 * work and return the status. Faces and starts store their paths through the Home of the feature
 * and turn them back into text through the same Home, so elements must share their feature's Home
 * before a face is added.
 */
#include <quill/features/model/Calls.h>
#include <quill/features/model/Fields.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/hierarchy/references/NodePath.h>

using namespace quill;
using namespace quill::features;

namespace {

// Appends a default object to the list and passes out a bare pointer to it. The list keeps the
// owning pointer, so the caller gets no object of its own to delete.
template <class Impl, class Public, class List>
int giveNew(Call&& call, const char* name, List& list, Public*& out) {
    if (call) call.out(name, out);
    out = addTo<Public, Impl>(list);
    return call.status(1);
}

// A negative id stores nothing and gives a false status, while 0 is a valid id. The path goes
// through the Home before it is kept, so that it is tied to the feature's node if there is one.
int addFaceTo(Call&& call, const Home& home, Faces& faces, int faceId, const VorString& path) {
    if (call) {
        call.in("faceId", faceId);
        call.in("path", path);
    }
    if (faceId >= 0) faces.push_back({faceId, home.follow(core(path))});
    return call.status(faceId >= 0);
}

/// `path` is null for the overload that has none.
int giveFace(const VorEntity* self, const char* owner, const Home& home, const Faces& faces, int index,
             int& faceId, VorString* path) {
    // The two overloads share this body, and the null path decides both what is recorded and
    // whether a path is lost without notice.
    Call call(self, owner, "getFace");
    if (call) {
        call.in("index", index);
        call.out("faceId", faceId);
        if (path) call.out("path", *path);
    }
    const Face* face = itemAt(faces, index, owner, "::getFace( )\n", "Supplied index is out of bounds.\n");
    // The outputs are written even on failure: an index out of range leaves -1 as the id and, if
    // asked for, an empty path, so no stale value stays with the caller.
    faceId = face ? face->id : -1;
    if (path)
        *path = face ? home.textOf(face->path) : VorString();
    else if (face && !face->path.empty())
        post(VorInfo::VorWARN, owner, "::getFace( )\n",
             "Targetted face has Path information please use other overload\n");
    // The warning about a path that the caller can't receive doesn't change the result: the id is
    // right, so the call still succeeds.
    return call.status(face != nullptr);
}

// The cast behind this is unchecked. It holds because a hole feature is expected to carry a
// VorHoleFeatureImpl; any code that makes one must give it that state.
VorHoleFeatureImpl& holeOf(const VorHoleFeature* hole) { return stateOf<VorHoleFeatureImpl>(*hole); }

// Differs from giveNew in going through addElementTo, which also hands the element the Home of its
// hole. Without that, addFace on the element would dereference a null pointer.
template <class Element>
int giveNewElement(Call&& call, const char* name, const VorHoleFeature* hole, Element*& out) {
    if (call) call.out(name, out);
    out = addElementTo<Element>(holeOf(hole));
    return call.status(1);
}

// Unchecked in the same way as holeOf: the feature must have been made with a
// VorThreadedFeatureImpl.
VorThreadedFeatureImpl& threadOf(const VorThreadedFeature* feature) {
    return stateOf<VorThreadedFeatureImpl>(*feature);
}

} // namespace

// These destructors free the state that Made allocates with new. They stand here because the Impl
// types are complete, which delete needs in order to run their destructors.
VorThread::~VorThread() { delete _impl; }
VorHolePosition::~VorHolePosition() { delete _impl; }
VorHoleElement::~VorHoleElement() { delete _impl; }

// Holes

int VorHoleFeature::addCounterBore(VorCounterBore*& counterBore) {
    return giveNewElement(Call(this, className, "addCounterBore"), "counterBore", this, counterBore);
}

int VorHoleFeature::addCounterSink(VorCounterSink*& counterSink) {
    return giveNewElement(Call(this, className, "addCounterSink"), "counterSink", this, counterSink);
}

int VorHoleFeature::addHoleComponent(VorHoleComponent*& holeComponent) {
    return giveNewElement(Call(this, className, "addHoleComponent"), "holeComponent", this, holeComponent);
}

int VorHoleFeature::numHoleElements() const {
    return Call(this, className, "numHoleElements").result(countOf(holeOf(this).holeElements));
}

int VorHoleFeature::getHoleElement(int index, VorHoleElement*& holeElement) const {
    return giveAt(Call(this, className, "getHoleElement"), "holeElement", holeOf(this).holeElements, index,
                  holeElement, "VorHoleFeature::getHoleElement( )\n");
}

int VorHoleFeature::addHolePosition(VorHolePosition*& holePosition) {
    return giveNew<VorHolePositionImpl>(Call(this, className, "addHolePosition"), "holePosition",
                                        holeOf(this).holePositions, holePosition);
}

int VorHoleFeature::numHolePositions() const {
    return Call(this, className, "numHolePositions").result(countOf(holeOf(this).holePositions));
}

int VorHoleFeature::getHolePosition(int index, VorHolePosition*& holePosition) const {
    return giveAt(Call(this, className, "getHolePosition"), "holePosition", holeOf(this).holePositions, index,
                  holePosition, "VorHoleFeature::getHolePosition( )\n");
}

// Their elements

int VorHoleElement::addFace(int faceId, const VorString& path) {
    return addFaceTo(Call(this, className, "addFace"), *_impl->home, _impl->faces, faceId, path);
}

int VorHoleElement::numFaces() const {
    return Call(this, className, "numFaces").result(countOf(_impl->faces));
}

int VorHoleElement::getFace(int index, int& faceId, VorString& path) const {
    return giveFace(this, className, *_impl->home, _impl->faces, index, faceId, &path);
}

int VorHoleElement::getFace(int index, int& faceId) const {
    return giveFace(this, className, *_impl->home, _impl->faces, index, faceId, nullptr);
}

int VorCounterBore::addThread(VorThread*& thread) {
    Call call(this, className, "addThread");
    if (call) call.out("thread", thread);
    // A counter bore takes one thread at most, though it shares the list type with hole
    // components. The first call adds it; a second call finds the list filled, sets the output to
    // null and is refused, and the first thread stays as it was.
    thread = _impl->threads.empty() ? addTo<VorThread, VorThreadImpl>(_impl->threads) : nullptr;
    if (!thread)
        return refuse(call, "VorCounterBore::addThread( )\n", "Unable to add Thread to VorCounterBore.\n");
    return call.status(1);
}

int VorCounterBore::getThread(VorThread*& thread) const {
    Call call(this, className, "getThread");
    if (call) call.out("thread", thread);
    // Index 0 is the only one that addThread above can fill.
    thread = entityAt(_impl->threads, 0, "VorCounterBore::getThread( )\n", "Unable to obtain thread.\n");
    return call.status(thread != nullptr);
}

int VorHoleComponent::addThread(VorThread*& thread) {
    return giveNew<VorThreadImpl>(Call(this, className, "addThread"), "thread", _impl->threads, thread);
}

int VorHoleComponent::numThreads() const {
    return Call(this, className, "numThreads").result(countOf(_impl->threads));
}

int VorHoleComponent::getThread(int index, VorThread*& thread) const {
    return giveAt(Call(this, className, "getThread"), "thread", _impl->threads, index, thread,
                  "VorHoleComponent::getThread( )\n");
}

// Threaded features

int VorThreadedFeature::addThread(VorThread*& thread) {
    return giveNew<VorThreadImpl>(Call(this, className, "addThread"), "thread", threadOf(this).threads,
                                  thread);
}

int VorThreadedFeature::numThreads() const {
    return Call(this, className, "numThreads").result(countOf(threadOf(this).threads));
}

int VorThreadedFeature::getThread(int index, VorThread*& thread) const {
    return giveAt(Call(this, className, "getThread"), "thread", threadOf(this).threads, index, thread,
                  "VorThreadedFeature::getThread( )\n");
}

int VorThreadedFeature::addFace(int faceId, const VorString& path) {
    return addFaceTo(Call(this, className, "addFace"), *threadOf(this).home, threadOf(this).faces, faceId,
                     path);
}

int VorThreadedFeature::numFaces() const {
    return Call(this, className, "numFaces").result(countOf(threadOf(this).faces));
}

int VorThreadedFeature::getFace(int index, int& faceId, VorString& path) const {
    return giveFace(this, className, *threadOf(this).home, threadOf(this).faces, index, faceId, &path);
}

int VorThreadedFeature::getFace(int index, int& faceId) const {
    return giveFace(this, className, *threadOf(this).home, threadOf(this).faces, index, faceId, nullptr);
}

int VorThreadedFeature::setStart(int id, int type, const VorString& path) {
    Call call(this, className, "setStart");
    if (call) {
        call.in("id", id);
        call.in("type", type);
        call.in("path", path);
    }
    _VorReference way; // which may spell it otherwise
    way.setPath(core(path), false);
    // Replaces an earlier start, whereas faces and threads pile up. The path stored is the one
    // read back from the reference, so getStart may return another spelling than the host passed.
    threadOf(this).start = {id, type, threadOf(this).home->follow(textFrom(nullptr, way))};
    return call.status(1);
}

int VorThreadedFeature::getStart(int& id, int& type, VorString& path) const {
    Call call(this, className, "getStart");
    if (call) {
        call.out("id", id);
        call.out("type", type);
        call.out("path", path);
    }
    // Cleared before the test, so a feature without a start gives 0, 0 and an empty path along
    // with the refusal.
    id = type = 0;
    path.clear();
    const auto& start = threadOf(this).start;
    if (!start) return refuse(call, "VorThreadedFeature::getStart( )\n", notSet);
    id = start->id;
    type = start->type;
    path = threadOf(this).home->textOf(start->path);
    return call.status(1);
}
