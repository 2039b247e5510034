/*
 * Turns stored blocks of body bytes into live kernel tags when somebody asks, and counts the
 * holders of each body so that it can end with the last of them. Queries such as getPart() go
 * through decode(), which compares the run of the container's tags with the current one and, if
 * they differ, drops them and receives new ones from the block. The counts sit in one table behind
 * a mutex that all containers share. A body that loses its last holder is only listed there;
 * releaseUnheld() hands it to the kernel later. Appending or removing bodies drops the block,
 * since its bytes no longer match.
 */
#include <quill/tarn/precise/JtXTBrep.h>

#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/XtGate.h>

#include <mutex>
#include <set>
#include <unordered_map>
#include <unordered_set>

namespace {

XtGate* gate = nullptr;
// Goes up with each install, so tags from an earlier kernel can be told from current ones.
// XtGate::run() gives 0 while there is no kernel, and decode() never takes 0 for a match.
unsigned runs = 0;

struct Holds {
    struct Body {
        int containers = 0, objects = 0;
        bool ends = false; ///< with the last of them
    };
    std::mutex mutex; // nodes may end on any thread
    std::unordered_map<int, Body> bodies;

    // Of the run of the kernel that goes on:
    std::unordered_set<int> kept;
    // A body may have found a new holder since, so releaseUnheld() looks at its counts again
    // before it ends it.
    std::vector<int> unheld; // when they were put here
    std::set<int> inUse;     // those of which a host has faces or edges
    std::size_t calls = 0;   // since somebody looked at these
};
Holds& holds() {
    // Never deleted, because a container that is destroyed during static destruction still locks
    // the mutex in here.
    static Holds& all = *new Holds; // and after main()
    return all;
}

// Adds `more` once for each time a tag is listed, so a body listed twice is held twice. When both
// counters are zero, a body that ends with its holders goes on the unheld list and keeps its
// entry; for others the entry is dropped. The kernel isn't called here, so this may run on any
// thread.
void count(const JtVec<int>& tags, int Holds::Body::* by, int more) {
    if (tags.empty()) return;
    Holds& all = holds();
    const std::lock_guard lock(all.mutex);
    for (const int tag : tags) {
        Holds::Body& body = all.bodies[tag];
        body.*by += more;
        if (body.containers || body.objects) continue;
        if (body.ends)
            all.unheld.push_back(tag);
        else
            all.bodies.erase(tag);
    }
}

bool allLive(const JtVec<int>& tags) {
    return std::all_of(tags.begin(), tags.end(), [](int tag) { return gate && gate->isPart(tag); });
}

/// New bodies for a slot of a block; none when it doesn't give them all.
JtVec<int> receive(Jt::XtBlock& block, unsigned slot) {
    // Needs an installed gate; decode() has checked that before it calls.
    if (!block.divide()) return {};
    JtVec<int> tags, made;
    std::unordered_map<std::uint32_t, int> atPlace; // a part may have one body twice
    for (const std::uint32_t place : block.slots[slot]) {
        // Places 4, 4, 7 receive two bodies, a and b, and give the tags a, a, b.
        if (!atPlace.contains(place)) {
            JtVec<int> one;
            const bool sound = gate->receive(block.record(place), one);
            made.insert(made.end(), one.begin(), one.end());
            // One bad record fails the whole slot, so the bodies made so far are released and none
            // is left without an owner.
            if (!sound || one.size() != 1) return gate->release(made), JtVec<int>();
            atPlace[place] = one[0];
        }
        tags.push_back(atPlace[place]);
    }
    // Marked before the caller holds them; otherwise count() would forget them at zero instead of
    // listing them for release.
    JtXTBrep::endWithHolders(made);
    return tags;
}

} // namespace

// Receives the bytes as a whole and transmits each body alone, so that a single record can be
// fetched by its place. The bodies are only a means and are released again. The block changes only
// when each body went through; after a failure it still has its old bytes. Filled `ends` mark a
// block that is divided already.
bool Jt::XtBlock::divide() {
    if (!ends.empty()) return true;
    JtVec<int> all;
    if (!gate || !gate->receive(bytes, all)) return false;
    XtBlock divided;
    bool sound = !all.empty();
    for (const int body : all) {
        std::vector<std::uint8_t> record;
        sound = sound && gate->transmit({body}, false, record);
        divided.append(record);
    }
    gate->release(all);
    if (sound) bytes = std::move(divided.bytes), ends = std::move(divided.ends);
    return sound;
}

XtGate* XtGate::installed() { return gate; }
void XtGate::install(XtGate* given) {
    gate = given, ++runs;
    // The lists belong to the run that is over. The counts in `bodies` stay, because containers
    // still subtract theirs when they drop old tags, and would otherwise run below zero.
    const std::lock_guard lock(holds().mutex);
    holds().kept.clear();
    holds().unheld.clear();
    holds().inUse.clear();
}
unsigned XtGate::run() { return gate ? runs : 0; }

bool JtXTBrep::_bWriteNominalGeom = false;
bool (*JtXTBrep::pfXtMemoryRelCB)(void*) = nullptr;
bool (*JtXTBrep::pfXtReadCB)(int&, int*&) = nullptr;
bool (*JtXTBrep::pfXtReleaseCB)(int, const int*) = nullptr;
bool (*JtXTBrep::pfXtVersionCB)(int&, int&, int&) = nullptr;
bool (*JtXTBrep::pfXtWriteCB)(int, const int*, bool) = nullptr;

JtXTBrep::JtXTBrep() = default;
JtXTBrep::JtXTBrep(const Jt::SharedPtr<Jt::XtBlock>& block, unsigned slot) : _block(block), _slot(slot) {}
// The tags go through hold() so that the copy counts as a holder of its own. The link to a shared
// container isn't copied.
JtXTBrep::JtXTBrep(const JtXTBrep& other)
    : JtBase(other), looks(other.looks), _run(other._run), _unreadable(other._unreadable),
      _block(other._block), _slot(other._slot) {
    hold(other._tags);
}
JtXTBrep::~JtXTBrep() { hold({}); }

Jt::SharedPtr<JtXTBrep> JtXTBrep::partXTBrep(const KivPartNode* node) {
    return node ? node->xtBrep() : nullptr;
}

// The new tags are counted before the old ones are given up. When {5} becomes {5, 6}, body 5 goes
// from 1 to 2 and back to 1; the other way round it would touch zero and be listed as unheld.
void JtXTBrep::hold(JtVec<int> tags) const {
    count(tags, &Holds::Body::containers, 1);
    count(std::exchange(_tags, std::move(tags)), &Holds::Body::containers, -1);
}

int JtXTBrep::timesHeld(int tag) {
    const std::lock_guard lock(holds().mutex);
    const auto entry = holds().bodies.find(tag);
    return entry == holds().bodies.end() ? 0 : entry->second.containers;
}

void JtXTBrep::keep(const JtVec<int>& tags) {
    const std::lock_guard lock(holds().mutex);
    holds().kept.insert(tags.begin(), tags.end());
}

void JtXTBrep::endWithHolders(const JtVec<int>& tags) {
    const std::lock_guard lock(holds().mutex);
    for (const int tag : tags) holds().bodies[tag].ends = true;
}

void JtXTBrep::countObject(const JtVec<int>& tags, int more) { count(tags, &Holds::Body::objects, more); }

void JtXTBrep::releaseUnheld() {
    Holds& all = holds();
    JtVec<int> gone;
    {
        const std::lock_guard lock(all.mutex);
        if (!gate) return;
        // With 160 bodies in use the limit is 10, so the eleventh call looks at them again; with
        // fewer than 16 each call does.
        if (++all.calls > all.inUse.size() / 16) { // many would cost each call too much
            const std::set<int> again = std::exchange(all.inUse, {});
            all.unheld.insert(all.unheld.end(), again.begin(), again.end());
            all.calls = 0;
        }
        // A tag may be listed twice. The first pass erases its entry, so the second skips it and
        // it is released once.
        for (const int tag : std::exchange(all.unheld, {})) {
            const auto entry = all.bodies.find(tag);
            if (entry == all.bodies.end() || entry->second.containers || entry->second.objects) continue;
            if (!all.kept.contains(tag) && quill::hasXTObjects(tag)) {
                all.inUse.insert(tag);
                continue;
            }
            // A kept body loses its entry but isn't released, since a host knows it.
            if (!all.kept.contains(tag)) gone.push_back(tag);
            all.bodies.erase(entry);
        }
    }
    // Outside the lock, so other threads can go on counting while the kernel works.
    if (!gone.empty()) gate->release(gone);
}

/// Brings the tags up to the kernel that runs now.
bool JtXTBrep::decode() const {
    // A failure is remembered too: the same run doesn't try unreadable bytes again.
    if (_run && _run == XtGate::run()) return !_unreadable;
    hold({});
    _run = XtGate::run();
    // Bytes count as unreadable until they have been received. Without a kernel it stays at that,
    // while an empty slot is simply a part without bodies.
    _unreadable = _block && !_block->slots[_slot].empty();
    if (!_unreadable || !gate) return !_unreadable;
    releaseUnheld();
    hold(receive(*_block, _slot));
    _unreadable = _tags.empty();
    return !_unreadable;
}

bool JtXTBrep::appendXtPart(const JtVec<int>& tags, bool) {
    // Decoding comes first, so the bodies of the file are in the list before the block is dropped
    // below.
    if (!decode() || !allLive(tags)) return false;
    if (tags.empty()) return true; // what the file has still stands for the bodies
    count(tags, &Holds::Body::containers, 1);
    _tags.insert(_tags.end(), tags.begin(), tags.end());
    _block.reset();
    return true;
}

bool JtXTBrep::getPart(JtVec<int>& tags) const {
    const bool decoded = decode();
    tags = _tags;
    return decoded;
}

bool JtXTBrep::removePart(int tag) {
    // Takes out each occurrence of the tag and gives up as many counts.
    const auto removed = decode() ? int(std::erase(_tags, tag)) : 0;
    if (removed) count({tag}, &Holds::Body::containers, -removed), _block.reset();
    return removed;
}

void JtXTBrep::removeAllParts() {
    hold({});
    _unreadable = false;
    _block.reset();
}

// The block stays, because an equal body still matches the bytes. Nothing is decoded here; only
// tags that are already present are replaced.
void JtXTBrep::exchangePart(int tag, int copy) {
    JtVec<int> tags = _tags;
    std::ranges::replace(tags, tag, copy);
    hold(std::move(tags));
}

int JtXTBrep::numBodies() const { return decode() ? _tags.length() : 0; }
// The size of the whole block, even when other parts share it.
std::size_t JtXTBrep::numStoredBytes() const {
    return _block && !_block->slots[_slot].empty() ? _block->bytes.size() : 0;
}
// Bodies prove that a gate is there, since decode() drops the tags when no kernel runs.
int JtXTBrep::numFacetBody() const { return numBodies() ? gate->facetBodies(_tags) : 0; }
bool JtXTBrep::getBBox(JtBox3f& box) const { return numBodies() && gate->box(_tags, box); }

bool JtXTBrep::indexedFaceList(JtVec<int>& faces) const {
    faces.clear();
    return decode() && gate && gate->faces(_tags, faces);
}

void JtXTBrep::initializeAbsTessParam(XtBrepTessParams& params) {
    params = {};
    params.absolute = true;
    params.longestChord.value = 1;
}

bool JtXTBrep::getSingleShape(const XtBrepTessParams& params, Jt::SharedPtr<JtTriStripSet>& set,
                              XtBrepTessError& errors) const {
    return decode() && gate && gate->tessellate(_tags, params, set, errors);
}

const Jt::RefCounted* JtXTBrep::geometrySharingKey() const {
    return _block && _block->slots.size() > 1 ? _block.get() : nullptr;
}

Jt::SharedPtr<Jt::XtBlock> JtXTBrep::undecodedBlock(unsigned& slot) const {
    slot = _slot;
    // Once bodies have been made of it, somebody may have changed them.
    return _block && (_unreadable || !_run || _run != XtGate::run()) ? _block : nullptr;
}

bool KivPartNode::combineXTBrep(const Jt::SharedPtrVec<KivPartNode>& nodes) {
    const auto shared = Jt::make<JtXTBrep>();
    for (const auto& node : nodes)
        if (!node || !node->ensureXTBrep()) Jt::throwStdException(JtARGUMENT);
    // Linked only after all nodes have passed, so an exception above leaves no link half made.
    for (const auto& node : nodes) node->xtBrep()->setMultiXTBrep(shared.get());
    return !nodes.empty();
}
