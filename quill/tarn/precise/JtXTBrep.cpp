#include <quill/tarn/precise/JtXTBrep.h>

#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/precise/XtGate.h>

#include <mutex>
#include <unordered_map>
#include <unordered_set>

namespace {

XtGate* gate = nullptr;
unsigned runs = 0;

struct Holds {
    std::mutex mutex; // nodes may end on any thread
    std::unordered_map<int, int> counts;

    // Of the run of the kernel that goes on:
    std::unordered_set<int> kept;
    std::vector<int> left;      // whose bytes are gone
    std::size_t stillNamed = 0; // of those, when they were last gone through
};
Holds& holds() {
    static Holds& all = *new Holds; // and after main()
    return all;
}

bool allLive(const JtVec<int>& tags) {
    return std::all_of(tags.begin(), tags.end(), [](int tag) { return gate && gate->isPart(tag); });
}

/// The bodies of a slot; false when the block doesn't give them.
bool bodiesOf(const Jt::XtBlock& block, unsigned slot, JtVec<int>& tags) {
    tags.clear();
    if (!block.decoded) return false;
    for (std::uint32_t place : block.slots[slot]) {
        if (place >= block.bodies.size()) return false;
        tags.push_back(block.bodies[place]);
    }
    return true;
}

/// Bodies of a block that nobody can ask for them any more. Containers may still name some.
void leave(const Jt::XtBlock& block) {
    if (!block.decoded || block.triedIn != XtGate::run()) return;
    const std::lock_guard lock(holds().mutex);
    holds().left.insert(holds().left.end(), block.bodies.begin(), block.bodies.end());
}

// The kernel serves one caller at a time, so a body can't end wherever its last container does.
void releaseUnnamed() {
    JtVec<int> gone;
    {
        Holds& all = holds();
        const std::lock_guard lock(all.mutex);
        if (all.left.size() <= 2 * all.stillNamed) return; // or many that stay would be looked at each time
        std::erase_if(all.left, [&](int body) {
            if (all.counts.contains(body)) return false;
            if (!all.kept.contains(body)) gone.push_back(body);
            return true;
        });
        all.stillNamed = all.left.size();
    }
    if (!gone.empty()) gate->release(gone);
}

} // namespace

Jt::XtBlock::~XtBlock() {
    try {
        leave(*this);
    } catch (...) { // they live until the kernel stops
    }
}

XtGate* XtGate::installed() { return gate; }
void XtGate::install(XtGate* given) {
    gate = given, ++runs;
    const std::lock_guard lock(holds().mutex);
    holds().kept.clear();
    holds().left.clear();
    holds().stillNamed = 0;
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
JtXTBrep::JtXTBrep(const JtXTBrep& other)
    : JtBase(other), _run(other._run), _lost(other._lost), _block(other._block), _slot(other._slot) {
    hold(other._tags);
}
JtXTBrep::~JtXTBrep() { hold({}); }

Jt::SharedPtr<JtXTBrep> JtXTBrep::partXTBrep(const KivPartNode* node) {
    return node ? node->xtBrep() : nullptr;
}

void JtXTBrep::count(int tag, int more) {
    const std::lock_guard lock(holds().mutex);
    if (!(holds().counts[tag] += more)) holds().counts.erase(tag);
}

void JtXTBrep::hold(JtVec<int> tags) const {
    for (int tag : tags) count(tag, 1);
    for (int tag : std::exchange(_tags, std::move(tags))) count(tag, -1);
}

int JtXTBrep::timesHeld(int tag) {
    const std::lock_guard lock(holds().mutex);
    const auto entry = holds().counts.find(tag);
    return entry == holds().counts.end() ? 0 : entry->second;
}

void JtXTBrep::keep(const JtVec<int>& tags) {
    const std::lock_guard lock(holds().mutex);
    holds().kept.insert(tags.begin(), tags.end());
}

/// Brings the tags up to the kernel that runs now.
bool JtXTBrep::decode() const {
    if (_run && _run == XtGate::run()) return true;
    if (!_tags.empty() && !_block) _lost = true;
    hold({});
    _run = 0;
    if (_block && !_block->slots[_slot].empty()) {
        if (!gate) return false;
        JtVec<int> tags;
        // Bodies that no container named may have been deleted since.
        if (_block->triedIn != runs || (bodiesOf(*_block, _slot, tags) && !allLive(tags))) {
            leave(*_block);
            releaseUnnamed();
            _block->triedIn = runs;
            _block->decoded = gate->receive(_block->bytes, _block->bodies);
        }
        if (!bodiesOf(*_block, _slot, tags)) return false;
        hold(std::move(tags));
    }
    _run = XtGate::run();
    return true;
}

bool JtXTBrep::appendXtPart(const JtVec<int>& tags, bool) {
    if (!decode() || !allLive(tags)) return false;
    for (int tag : tags) _tags.push_back(tag), count(tag, 1);
    _block.reset();
    return true;
}

bool JtXTBrep::getPart(JtVec<int>& tags) const {
    const bool decoded = decode();
    tags = _tags;
    return decoded;
}

bool JtXTBrep::removePart(int tag) {
    const auto removed = decode() ? int(std::erase(_tags, tag)) : 0;
    if (removed) count(tag, -removed), _block.reset();
    return removed;
}

void JtXTBrep::removeAllParts() {
    hold({});
    _lost = false;
    _block.reset();
}

int JtXTBrep::numBodies() const { return decode() ? _tags.length() : 0; }
std::size_t JtXTBrep::numStoredBytes() const {
    return _block && !_block->slots[_slot].empty() ? _block->bytes.size() : 0;
}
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
    if (!_block) return nullptr;
    const bool untouched = !_multi && _block->triedIn != XtGate::run(); // then nobody can have changed a body
    return untouched || !decode() ? _block : nullptr;
}

bool KivPartNode::combineXTBrep(const Jt::SharedPtrVec<KivPartNode>& nodes) {
    const auto shared = Jt::make<JtXTBrep>();
    for (const auto& node : nodes)
        if (!node || !node->ensureXTBrep()) Jt::throwStdException(JtARGUMENT);
    for (const auto& node : nodes) node->xtBrep()->setMultiXTBrep(shared.get());
    return !nodes.empty();
}
