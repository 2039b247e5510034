/*
 * Keeps the primitives of a mesh as flat arrays over a pool of vertex records that several meshes
 * may share. Adding appends at the end and merely notes when a group number comes too late; the
 * first reader that goes through prims() then sorts, under a mutex. Every mesh is entered in its
 * pool's set of meshes, so that a change to the pool's points can reach them all. Whatever changes
 * the primitives has to call primsChanged, which drops the half-edges and the box tree made from
 * them.
 */
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <quill/tarn/mesh/HalfEdges.h>
#include <quill/tarn/mesh/search/BoxTree.h>

#include <numeric>
#include <unordered_map>

namespace {

using Jt::none;
constexpr std::size_t mostPrims = none - 2; // handles use the numbers above
constexpr std::size_t mostIndices = none;

// Both look at everything without branching: a million primitives come in one call.
bool areRising(const unsigned* starts, std::size_t count) {
    unsigned falls = 0;
    for (std::size_t i = 1; i < count; ++i) falls |= starts[i] < starts[i - 1];
    return falls == 0;
}
bool allBelow(const unsigned* indices, std::size_t count, unsigned limit) {
    unsigned outside = 0;
    for (std::size_t i = 0; i < count; ++i) outside |= indices[i] >= limit;
    return outside == 0;
}

// Moves the first run behind the sorted groups to its place among them. What lies behind that makes way, and
// everything else stays: a host may add primitive by primitive, and look at each.
void mergeRun(Jt::PrimArrays& prims, std::size_t& sorted) {
    Jt::Array<Jt::FaceGroup>& groups = prims.groups;
    // The groups before this one must rise in number without repeats; those behind it may come in
    // any order.
    const auto late = groups.begin() + sorted;
    const unsigned first = late->firstPrim,
                   end = late + 1 == groups.end() ? unsigned(prims.primEnds.size()) - 1 : late[1].firstPrim;
    const unsigned number = late->number, count = end - first;
    // The first sorted group with a higher number. The run goes before it, and so behind what its
    // own group already has, which keeps the order of adding.
    const auto next =
        std::upper_bound(groups.begin(), late, number,
                         [](unsigned each, const Jt::FaceGroup& group) { return each < group.number; });
    const unsigned place = next == late ? first : next->firstPrim;

    unsigned *const ends = prims.primEnds.data(), *const indices = prims.indices.data();
    const unsigned before = ends[place], begin = ends[first], size = ends[end] - begin;
    // Copied out first, because the shift below writes over the place where the run lies.
    const Jt::Array<unsigned> moved(std::span<const unsigned>(indices + begin, size));
    const Jt::Array<unsigned> movedEnds(std::span<const unsigned>(ends + first + 1, count));
    std::copy_backward(indices + before, indices + begin, indices + begin + size);
    std::copy(moved.begin(), moved.end(), indices + before);
    // Downwards, as the ranges overlap. Take the ends 0, 3, 7, 12, where the last primitive
    // belongs between the other two: 7 moves up a place and becomes 12, and the run's own end
    // becomes 12 - 7 + 3 = 8, which gives 0, 3, 8, 12.
    for (unsigned prim = first; prim > place; --prim) ends[prim + count] = ends[prim] + size;
    for (unsigned i = 0; i < count; ++i) ends[place + 1 + i] = movedEnds[i] - begin + before;

    // The groups that were passed over now start later by the primitives put before them.
    for (auto group = next; group != late; ++group) group->firstPrim += count;
    if (next != groups.begin() && next[-1].number == number) { // it goes on with that group
        // The run needs no entry of its own. One group fewer is left, so the caller's loop gets on
        // although sorted stays.
        std::copy(late + 1, groups.end(), late);
        groups.resize(groups.size() - 1);
    } else {
        std::copy_backward(next, late, late + 1);
        *next = {number, place};
        ++sorted;
    }
}

/// Sorts a mesh in which only the last few groups came too late. False, and unchanged, when there are more.
bool mergeLateGroups(Jt::PrimArrays& prims, std::size_t sorted) {
    constexpr std::size_t few = 4;
    if (sorted + few < prims.groups.size()) return false;
    while (sorted < prims.groups.size()) mergeRun(prims, sorted);
    return true;
}

/// The primitives with their other side up. Read backwards, a strip with an even number of vertices shows the
/// same side, so it gets its first one twice.
Jt::PrimArrays turnedOver(const JtTopoMesh& mesh) {
    Jt::PrimArrays turned = mesh.prims();
    turned.indices.clear();
    for (unsigned prim = 0; prim < mesh.numPrims(); ++prim) {
        const std::span<const unsigned> indices = mesh.primIndices(prim);
        // The strip 0 1 2 3 becomes 0 0 1 2 3: its first triangle has no area, and each of the
        // others moves on by one and so turns over. The strip 0 1 2 becomes 2 1 0.
        const bool isEven = mesh.primType() == JtTopoMesh::tTriStrips && indices.size() % 2 == 0;
        if (isEven && !indices.empty()) turned.indices.push_back(indices.front());
        for (std::size_t i = 0, n = indices.size(); i < n; ++i)
            turned.indices.push_back(indices[isEven ? i : n - 1 - i]);
        turned.primEnds[prim + 1] = unsigned(turned.indices.size());
    }
    return turned;
}

} // namespace

JtTopoMesh::JtTopoMesh(std::uint64_t bindings, PrimType type)
    : _primType(type), _bindings(bindings), _pool(new JtVertexRecordPool(bindings)) {
    // With this leading 0, primitive p reaches from primEnds[p] to primEnds[p + 1], and there is
    // always one end more than primitives.
    _prims.primEnds.push_back(0);
    _pool->_meshes.insert(this);
}

// The copy shares the pool of the other mesh, while assignment takes a clone of it. Both read
// through prims(), so what they copy is sorted.
JtTopoMesh::JtTopoMesh(const JtTopoMesh& other)
    : JtBase(other), _primType(other._primType), _bindings(other._bindings), _prims(other.prims()) {
    setPool(other._pool);
}

JtTopoMesh& JtTopoMesh::operator=(const JtTopoMesh& other) {
    if (this == &other) return *this;
    // Copied before anything of this mesh changes, so it stays whole if there is no memory for it.
    Jt::PrimArrays prims = other.prims();
    setPool(other._pool.clone());
    _prims = std::move(prims);
    _sorted = true;
    _primType = other._primType;
    _bindings = other._bindings;
    primsChanged();
    return *this;
}

// Takes the mesh out of its pool's set, which would otherwise keep a pointer to a mesh that is
// gone.
JtTopoMesh::~JtTopoMesh() { setPool(nullptr); }

void JtTopoMesh::_makeDeep() { setPool(_pool.clone()); }

// Enters the new pool before it leaves the former one. With the same pool both steps change
// nothing.
void JtTopoMesh::setPool(const Jt::SharedPtr<JtVertexRecordPool>& pool) {
    if (pool) {
        const std::lock_guard lock(pool->_meshesMutex);
        pool->_meshes.insert(this);
    }
    // Holds the former pool until its mutex is free again, since this mesh may have been its last
    // owner.
    const Jt::SharedPtr<JtVertexRecordPool> former = _pool;
    _pool = pool;
    if (former && former != pool) {
        const std::lock_guard lock(former->_meshesMutex);
        former->_meshes.erase(this);
    }
    // The map leads to records of the pool that was left.
    _copied.reset();
}

void JtTopoMesh::lockWrite(bool lock) const {
    // The map of copied records serves several additions from one source; it goes with the last
    // lock at the latest.
    if (!lock && lockCount() == 1) _copied.reset();
    _lock.lockWrite(lock);
}

bool JtTopoMesh::setVtxRecPool(const Jt::SharedPtr<JtVertexRecordPool>& pool) {
    if (!pool) return Jt::throwStdError(JtNULL);
    // Checked before the change, as every index must name a record of the new pool. The order of
    // the primitives doesn't matter here, so nothing is sorted.
    if (!allBelow(_prims.indices.data(), _prims.indices.size(), pool->numVtxRecs()))
        return Jt::throwStdError(JtINDEX);
    setPool(pool);
    _bindings = pool->bindings();
    primsChanged();
    return true;
}

// Once there are records, the new word must hold all that the old one does. A pool that is empty
// and used by this mesh alone takes the word as it is; otherwise it keeps its own bits as well,
// for the sake of the other meshes. An empty shared pool with 0x8 that is asked for 0x10 gets
// 0x18, and showRecords hides the normals from this mesh.
bool JtTopoMesh::setBindings(std::uint64_t bindings) {
    if (numVtxRecs() > 0 && !Jt::Bindings(bindings).holds(_bindings)) return Jt::throwStdError(JtARGUMENT);
    const bool alone = _pool->_meshes.size() == 1 && numVtxRecs() == 0;
    if (!_pool->setBindings(alone ? bindings : _pool->bindings() | bindings)) return false;
    _bindings = bindings;
    return true;
}

// For a pool that has taken in the records of the former one from first on; index 5 with first 100
// becomes 105.
void JtTopoMesh::moveToPool(const Jt::SharedPtr<JtVertexRecordPool>& pool, unsigned first) {
    for (unsigned& index : _prims.indices) index += first;
    setPool(pool);
    primsChanged();
}

void JtTopoMesh::primsChanged() {
    _halfEdges.reset();
    _boxTree.reset();
}

// Room for more, so that adding them can't fail half way.
bool JtTopoMesh::takes(std::size_t morePrims, std::size_t moreIndices) {
    // Subtracts from the limits instead of adding to the sizes, so that large counts can't wrap.
    if (morePrims > mostPrims - numPrims() || moreIndices > mostIndices - _prims.indices.size())
        return Jt::throwStdError(JtINDEX);
    _prims.primEnds.makeRoom(_prims.primEnds.size() + morePrims);
    _prims.indices.makeRoom(_prims.indices.size() + moreIndices);
    _prims.groups.makeRoom(_prims.groups.size() + 1);
    return true;
}

// What is added next belongs to this group.
void JtTopoMesh::beginGroup(unsigned group) {
    if (_prims.groups.empty() || _prims.groups.back().number != group) {
        // Groups 1 and 3 followed by 2 leave _inOrder at 2. Later runs are appended without a look
        // at their order until somebody sorts.
        if (_sorted && !_prims.groups.empty() && group < _prims.groups.back().number) {
            _sorted = false;
            _inOrder = _prims.groups.size();
        }
        _prims.groups.push_back({group, numPrims()});
    }
    setNumFaceGroups(std::max(group, group + 1)); // the highest number stands for itself
    primsChanged();
}

void JtTopoMesh::setNumFaceGroups(unsigned count) {
    // Grows only, so that groups without primitives can be counted too.
    _prims.numFaceGroups = std::max(_prims.numFaceGroups, count);
}

bool JtTopoMesh::addPrimitive(unsigned group, unsigned n, const float* coords, const float* normals,
                              const float* colors, const float* const* channels, const bool* flags, bool) {
    if (n == 0) return Jt::throwStdError(JtARGUMENT);
    unsigned first;
    // Room is made before the records are added; after that nothing is left that could fail and
    // leave records without their primitive.
    if (!takes(1, n) || !_pool->addRecords(_bindings, n, first, coords, normals, colors, channels, flags))
        return false;
    beginGroup(group);
    const std::size_t before = _prims.indices.size();
    _prims.indices.grow(before + n);
    // The new records lie in a row, so the vertices simply count up from the first.
    std::iota(_prims.indices.begin() + before, _prims.indices.end(), first);
    _prims.primEnds.push_back(unsigned(_prims.indices.size()));
    return true;
}

bool JtTopoMesh::addPrimitives(unsigned group, unsigned n, const unsigned* starts, const unsigned* indices) {
    if (n == 0) return true;
    if (!starts || !indices) return Jt::throwStdError(JtNULL);
    // Must come before the count is taken, which would wrap if the last start were below the
    // first.
    if (!areRising(starts, std::size_t(n) + 1)) return Jt::throwStdError(JtARGUMENT);
    const std::size_t count = starts[n] - starts[0];
    if (!allBelow(indices + starts[0], count, numVtxRecs())) return Jt::throwStdError(JtINDEX);
    if (!takes(n, count)) return false;
    beginGroup(group);
    // May wrap, and comes right again when a start is added. With 10 indices stored, the starts 4,
    // 7, 9 give a shift of 6 and the ends 13 and 15; with 2 stored, the shift is -2 modulo 2^32
    // and the ends are 5 and 7.
    const unsigned shift = unsigned(_prims.indices.size()) - starts[0];
    const std::size_t before = _prims.primEnds.size();
    _prims.primEnds.grow(before + n);
    unsigned* ends = _prims.primEnds.data() + before;
    for (std::size_t i = 0; i < n; ++i) ends[i] = starts[i + 1] + shift;
    _prims.indices.append(indices + starts[0], count);
    return true;
}

// Within one pool the indices are taken over as they are. From another pool the records are copied
// first, each one once, and the indices then go through the map.
bool JtTopoMesh::addPrimitives(unsigned group, const JtTopoMesh& source, unsigned first, unsigned count) {
    const Jt::PrimArrays& from = source.prims(); // perhaps this mesh's own
    if (first > source.numPrims() || count > source.numPrims() - first) return Jt::throwStdError(JtINDEX);
    if (count == 0) return true;
    const std::size_t begin = from.primEnds[first], size = from.primEnds[first + count] - begin;
    const bool shared = _pool == source._pool;
    if ((!shared && !copyRecords(source, first, count)) || !takes(count, size)) return false;

    beginGroup(group);
    const std::size_t before = _prims.indices.size();
    for (std::size_t i = 1; i <= count; ++i)
        _prims.primEnds.push_back(unsigned(from.primEnds[first + i] - begin + before));
    // When a mesh adds its own primitives, this reads from the array that it appends to. The room
    // made by takes keeps that array where it is.
    _prims.indices.append(from.indices.data() + begin, size);
    if (!shared)
        for (std::size_t i = before; i < _prims.indices.size(); ++i)
            _prims.indices[i] = _copied->records[_prims.indices[i]];
    return true;
}

// Makes sure that this pool has the records of the source's primitives.
bool JtTopoMesh::copyRecords(const JtTopoMesh& source, unsigned first, unsigned count) {
    std::unique_ptr<Copied> copied = std::move(_copied); // gone when anything below fails
    // The map holds only while neither pool has changed since it was made; otherwise it starts
    // empty.
    if (!copied || copied->from != source._pool->version() || copied->to != _pool->version())
        copied.reset(new Copied{source._pool->version(), 0, Jt::RecordMap(source.numVtxRecs())});
    const Jt::PrimArrays& from = source.prims();
    const std::size_t begin = from.primEnds[first], end = from.primEnds[first + count];
    copied->records.expect(end - begin);
    Jt::Array<unsigned> missing;
    for (std::size_t i = begin; i < end; ++i) {
        unsigned& record = copied->records[from.indices[i]];
        if (record != none) continue;
        // Any number but none will do for now: it keeps a record that is used twice from being
        // listed twice.
        record = 0;
        missing.push_back(from.indices[i]);
    }
    // Keeps the source's order. If 7, 2, 7 are asked for and the new records start at 100, then 2
    // becomes 100 and 7 becomes 101.
    std::sort(missing.begin(), missing.end());
    unsigned next;
    if (!_pool->addVtxRecords(next, *source._pool, missing)) return false;
    for (const unsigned record : missing) copied->records[record] = next++;
    // Read after the adding, so that the next call with the same source finds the map still good.
    copied->to = _pool->version();
    _copied = std::move(copied);
    return true;
}

// The records stay in the pool, which other meshes may use.
void JtTopoMesh::removeAllPrimitives() {
    _prims = {};
    _prims.primEnds.push_back(0);
    _sorted = true;
    primsChanged();
}

const Jt::PrimArrays& JtTopoMesh::prims() const {
    // Goes with the release in sortPrims: a reader who sees true also sees the sorted arrays.
    if (!_sorted.load(std::memory_order_acquire)) sortPrims();
    return _prims;
}

void JtTopoMesh::sortPrims() const {
    const std::lock_guard lock(_sortMutex); // several readers may be the first to look
    // Another reader may have done it while this one waited for the mutex.
    if (_sorted) return;
    struct Run {
        unsigned group, first, end;
    };
    if (mergeLateGroups(_prims, _inOrder)) {
        _sorted.store(true, std::memory_order_release);
        return;
    }
    Jt::Array<Run> runs;
    for (std::size_t i = 0; i < _prims.groups.size(); ++i)
        runs.push_back({_prims.groups[i].number, _prims.groups[i].firstPrim,
                        i + 1 < _prims.groups.size() ? _prims.groups[i + 1].firstPrim : numPrims()});
    // Within a group the earlier run comes first, so primitives keep the order in which they were
    // added.
    const auto comesFirst = [](const Run& a, const Run& b) {
        return std::pair(a.group, a.first) < std::pair(b.group, b.first);
    };
    // Only the late runs need sorting; those before them are in order already and are merged in.
    std::sort(runs.begin() + _inOrder, runs.end(), comesFirst);
    std::inplace_merge(runs.begin(), runs.begin() + _inOrder, runs.end(), comesFirst);

    Jt::PrimArrays sorted;
    sorted.numFaceGroups = _prims.numFaceGroups;
    sorted.primEnds.reserve(_prims.primEnds.size());
    sorted.indices.reserve(_prims.indices.size());
    sorted.primEnds.push_back(0);
    for (const Run& run : runs) {
        // Runs of the same number follow each other here and become one group.
        if (sorted.groups.empty() || sorted.groups.back().number != run.group)
            sorted.groups.push_back({run.group, unsigned(sorted.primEnds.size()) - 1});
        const unsigned begin = _prims.primEnds[run.first], before = unsigned(sorted.indices.size());
        for (unsigned prim = run.first; prim < run.end; ++prim)
            sorted.primEnds.push_back(_prims.primEnds[prim + 1] - begin + before);
        sorted.indices.append(_prims.indices.data() + begin, _prims.primEnds[run.end] - begin);
    }
    _prims = std::move(sorted);
    _sorted.store(true, std::memory_order_release);
}

// Shows one primitive without sorting as long as few groups are late, for hosts that add and look
// in turns. In that case use runs with the mutex held and gets a span into the unsorted arrays, so
// it must not call anything that sorts this mesh.
void JtTopoMesh::lookAtPrim(unsigned prim, const std::function<void(std::span<const unsigned>)>& use) const {
    constexpr std::size_t few = 64; // for which a look at all late groups takes less than sorting
    if (!_sorted.load(std::memory_order_acquire)) {
        const std::lock_guard lock(_sortMutex);
        if (!_sorted && prim < numPrims() && _prims.groups.size() <= _inOrder + few)
            return use(unsortedPrim(prim));
    }
    use(primIndices(prim));
}

/// The one that will have that number once the late groups stand among the others.
std::span<const unsigned> JtTopoMesh::unsortedPrim(unsigned prim) const {
    const Jt::Array<Jt::FaceGroup>& groups = _prims.groups;
    const auto firstLate = groups.begin() + _inOrder;
    const auto endOf = [&](const Jt::FaceGroup* group) {
        return group + 1 == groups.end() ? numPrims() : group[1].firstPrim;
    };
    std::vector<const Jt::FaceGroup*> late;
    for (auto group = firstLate; group != groups.end(); ++group) late.push_back(group);
    // Stable, so that two late runs of one group keep their order.
    std::ranges::stable_sort(late, {}, &Jt::FaceGroup::number);

    unsigned stored = prim; // as long as no late one comes before it
    // Goes through the late groups in their final order and takes off those that lie wholly before
    // the primitive. Let groups 1 and 3 hold the primitives 0, 1 and 2, 3, and a late group 2 hold
    // 4, 5, 6. Number 3 falls into the late one and is stored at 4 + 3 - 2 = 5; number 6 lies
    // behind it and is stored at 6 - 3 = 3.
    for (const Jt::FaceGroup* group : late) {
        const auto next =
            std::upper_bound(groups.begin(), firstLate, group->number,
                             [](unsigned number, const Jt::FaceGroup& each) { return number < each.number; });
        if (stored < next->firstPrim) break; // which is that of the first late one behind the last group
        const unsigned count = endOf(group) - group->firstPrim;
        if (stored < next->firstPrim + count) {
            stored = group->firstPrim + stored - next->firstPrim;
            break;
        }
        stored -= count;
    }
    return {_prims.indices.data() + _prims.primEnds[stored],
            _prims.primEnds[stored + 1] - _prims.primEnds[stored]};
}

// Takes over finished arrays, but only when they keep all that the other methods count on: ends
// that rise from 0 to the number of indices, groups that rise strictly in both number and first
// primitive, and no group without primitives. Otherwise the mesh keeps what it has.
bool JtTopoMesh::adopt(Jt::PrimArrays&& prims) {
    const auto& [groups, numFaceGroups, ends, indices] = prims;
    if (ends.empty() || ends.size() - 1 > mostPrims || indices.size() > mostIndices)
        return Jt::throwStdError(JtINDEX);
    const std::size_t n = ends.size() - 1;
    bool good = ends[0] == 0 && ends.back() == indices.size() && std::is_sorted(ends.begin(), ends.end()) &&
                groups.empty() == (n == 0) && (n == 0 || groups[0].firstPrim == 0);
    for (std::size_t i = 0; good && i < groups.size(); ++i)
        good = groups[i].firstPrim < n && (i == 0 || (groups[i - 1].number < groups[i].number &&
                                                      groups[i - 1].firstPrim < groups[i].firstPrim));
    if (!good || !allBelow(indices.data(), indices.size(), numVtxRecs())) return Jt::throwStdError(JtINDEX);
    _prims = std::move(prims);
    _sorted = true;
    if (n > 0) setNumFaceGroups(std::max(_prims.groups.back().number, _prims.groups.back().number + 1));
    primsChanged();
    return true;
}

bool JtTopoMesh::usesAllRecords() const {
    // With fewer indices than records, some record must be unused.
    if (_prims.indices.size() < numVtxRecs()) return false; // a small shape doesn't look at the whole pool
    Jt::Array<unsigned char> used;
    used.resize(numVtxRecs(), 0);
    for (const unsigned index : _prims.indices) used[index] = 1;
    return std::find(used.begin(), used.end(), 0) == used.end();
}

// Gives the mesh itself when its pool holds nothing beyond what it uses, and otherwise a new mesh
// whose own pool has just its records and bindings.
Jt::SharedPtr<const JtTopoMesh> JtTopoMesh::compacted() const {
    if (_bindings == _pool->bindings() && usesAllRecords()) return this;

    const auto mesh = Jt::make<JtTopoMesh>(_bindings, _primType);
    // Fills the map from old to new records that the loop below needs.
    if (!mesh->copyRecords(*this, 0, numPrims())) Jt::throwStdExceptionFromErrorState();
    mesh->_prims = prims();
    for (unsigned& index : mesh->_prims.indices) index = mesh->_copied->records[index];
    mesh->_copied.reset();
    return mesh;
}

// A shared pool may hold more than this mesh is bound to. That is hidden here, after the pool has
// filled in the view.
template <class View> void JtTopoMesh::showRecords(View& view) const {
    const Jt::Bindings bindings(_bindings);
    if (!bindings.normals()) view.normals = nullptr;
    if (!bindings.flags()) view.flags = nullptr;
    if (!bindings.colors()) view.colors = nullptr, view.numColorComps = 0;
    for (int c = 0; c < Jt::Bindings::numChannels; ++c)
        if (!bindings.channel(c)) view.channels[c] = nullptr, view.numChannelComps[c] = 0;
}

template <class View> void JtTopoMesh::show(View& view) const {
    showRecords(view);
    const Jt::PrimArrays& prims = this->prims();
    view.numFaceGroups = prims.numFaceGroups;
    view.numPrims = numPrims();
    view.numIndices = unsigned(prims.indices.size());
    view.groups = prims.groups;
    view.primEnds = prims.primEnds.data();
    view.indices = prims.indices.data();
}

void JtTopoMesh::_acquireInternals(Jt::TopoMeshConstInternals& view) const {
    std::as_const(*_pool)._acquireInternals(view);
    show(view);
}

void JtTopoMesh::_acquireRecords(Jt::VertexRecordPoolConstInternals& view) const {
    std::as_const(*_pool)._acquireInternals(view);
    showRecords(view);
}

void JtTopoMesh::_acquireInternals(Jt::TopoMeshInternals& view) {
    // The pool comes first: show clears some of the pointers that it sets.
    _pool->_acquireInternals(view);
    show(view);
}

void JtTopoMesh::_releaseInternals(Jt::TopoMeshInternals& view) {
    _pool->_releaseInternals(view);
    view = {};
}

bool JtTopoMesh::transform(const JtMatrix4d& matrix) {
    const auto x = JtVec3d::from(matrix[0]), y = JtVec3d::from(matrix[1]), z = JtVec3d::from(matrix[2]);
    // The determinant of the upper three rows; scaling x by -1 makes it negative. The points
    // belong to the whole pool, so each of its meshes with faces has to be turned over, not just
    // this one.
    if (dot(x, cross(y, z)) < 0) // a mirror, which brings the inside out
        for (JtTopoMesh* mesh : _pool->_meshes)
            if (mesh->_primType <= tPolygons && !mesh->adopt(turnedOver(*mesh))) return false;
    Jt::transformRecords(_pool->_arrays, 0, matrix);
    _pool->changed();
    return true;
}

// Brings the meshes into the master's pool. All of them are checked before anything changes, then
// each pool is appended once, however many meshes use it, and at last the meshes move over.
bool JtTopoMesh::mergePoolList(JtTopoMesh& master, const std::vector<Jt::SharedPtr<JtTopoMesh>>& meshes,
                               bool) {
    std::unordered_map<JtVertexRecordPool*, unsigned> firsts; // where the records of each pool went
    // Keeps the pools alive while their meshes leave them, so the pointers in firsts stay good.
    std::vector<Jt::SharedPtr<JtVertexRecordPool>> pools;
    std::size_t total = master.numVtxRecs();
    for (const auto& mesh : meshes) {
        if (!mesh) return Jt::throwStdError(JtNULL);
        if (mesh->bindings() != master.bindings()) return Jt::throwStdError(JtARGUMENT);
        if (mesh->_pool == master._pool || !firsts.try_emplace(mesh->_pool.get()).second) continue;
        pools.push_back(mesh->_pool);
        total += mesh->numVtxRecs();
    }
    if (total > JtVertexRecordPool::maxRecords) return Jt::throwStdError(JtINDEX);
    for (const auto& pool : pools)
        if (!master._pool->appendPool(*pool, firsts[pool.get()])) return false;
    for (const auto& mesh : meshes)
        if (mesh->_pool != master._pool) mesh->moveToPool(master._pool, firsts[mesh->_pool.get()]);
    return true;
}
