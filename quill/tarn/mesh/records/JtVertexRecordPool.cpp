/*
 * Stores vertex records in parallel arrays that meshes index, along with auxiliary fields that
 * grow in step. Each way of appending follows one order: check the input, makeRoom(), append to
 * the arrays, grown(), then copy field values if there are any. grown() sizes the fields and calls
 * changed(), which gives the pool a new version; meshes compare that to see whether what they
 * derived is out of date. Merging appends one pool to another and then hands its meshes over with
 * the offset of their records.
 */
#include <quill/tarn/mesh/records/JtVertexRecordPool.h>

#include <quill/tarn/mesh/JtTopoMesh.h>

#include <numeric>

namespace {

// One counter serves all pools, so a mesh that moves to another pool sees a different version too.
// Relaxed order is enough, as only uniqueness counts. The first version is 1.
std::uint64_t nextVersion() {
    static std::atomic<std::uint64_t> last{0};
    return last.fetch_add(1, std::memory_order_relaxed) + 1;
}

Jt::Array<unsigned> allOf(unsigned count) {
    Jt::Array<unsigned> records(count);
    std::iota(records.begin(), records.end(), 0u);
    return records;
}

} // namespace

JtVertexRecordPool::JtVertexRecordPool(std::uint64_t bindings)
    : _bindings(bindings), _version(nextVersion()) {}

JtVertexRecordPool::JtVertexRecordPool(const JtVertexRecordPool& other)
    : JtBase(other), _bindings(other._bindings), _count(other._count), _version(nextVersion()),
      _collocated(other._collocated), _ringHolds(other._ringHolds), _arrays(other._arrays),
      _ring(other._ring) {
    // Fields are cloned, as a field belongs to one pool at a time. The ring is copied as it
    // stands: the records are the same, so its indices still hold.
    for (const auto& field : other._fields) {
        _fields.push_back(field.clone());
        _fields.back()->_bound = true;
    }
}

JtVertexRecordPool::~JtVertexRecordPool() {
    // Others may hold a field longer than the pool lives; unbound, it can join another.
    for (const auto& field : _fields) field->_bound = false;
}

bool JtVertexRecordPool::isShared() const {
    const std::lock_guard lock(_meshesMutex);
    return _meshes.size() > 1;
}

bool JtVertexRecordPool::setBindings(std::uint64_t bindings) {
    if (bindings == _bindings) return true;
    if (_count > 0) {
        // With records present, bindings may only gain. An empty pool has nothing to lose and
        // takes any.
        if (!Jt::Bindings(bindings).holds(_bindings)) return Jt::throwStdError(JtARGUMENT);
        Jt::VertexRecordPoolConstInternals view;
        _acquireInternals(view);
        Jt::VertexArrays wider;
        Jt::appendRecords(wider, bindings, view);
        _arrays = std::move(wider);
        changed();
    }
    // Comes after the rebuild, because _acquireInternals() reads the old arrays by the old
    // bindings.
    _bindings = bindings;
    return true;
}

// Must follow every change of the records. Both marks go because setCollocated() can set
// _collocated alone, while views hand out the ring only by _ringHolds.
void JtVertexRecordPool::changed() {
    _version = nextVersion();
    _collocated = false;
    _ringHolds = false;
}

// After this, nothing that adds so many records can fail half way.
bool JtVertexRecordPool::makeRoom(std::size_t more) {
    // _count never exceeds maxRecords, so the difference can't wrap.
    if (more > maxRecords - _count) return Jt::throwStdError(JtINDEX);
    Jt::makeRoom(_arrays, _bindings, more);
    // The arrays are told how many records come on top, a field how many there will be in all.
    for (const auto& field : _fields) field->makeRoom(_count + more);
    return true;
}

// Call after the arrays have grown. The fields get zeros for the new records, which copyValues()
// may then overwrite.
void JtVertexRecordPool::grown(std::size_t more) {
    _count += unsigned(more);
    for (const auto& field : _fields) field->resize(_count);
    changed();
}

bool JtVertexRecordPool::addVtxRecords(unsigned n, unsigned& first, const float* coords, const float* normals,
                                       const float* colors, const float* const* channels, const bool* flags,
                                       bool) {
    return addRecords(_bindings, n, first, coords, normals, colors, channels, flags);
}

// The bindings tell how wide the given channels are. In a merged pool they may be wider.
bool JtVertexRecordPool::addRecords(Jt::Bindings bindings, unsigned n, unsigned& first, const float* coords,
                                    const float* normals, const float* colors, const float* const* channels,
                                    const bool* flags) {
    // Set even when nothing is added or the call fails; it is then the unchanged count.
    first = _count;
    if (n == 0) return true;
    if (!coords) return Jt::throwStdError(JtNULL);
    if (!makeRoom(n)) return false;

    Jt::VertexRecordPoolConstInternals given;
    given.numVtxRecs = n;
    given.coords = coords;
    given.normals = normals;
    given.colors = colors;
    given.numColorComps = 3;
    for (int c = 0; channels && c < Jt::Bindings::numChannels; ++c) {
        given.channels[c] = channels[c];
        // The step through the caller's channel follows the bindings passed in, while the arrays
        // are written by those of the pool.
        given.numChannelComps[c] = bindings.channel(c);
    }
    given.flags = reinterpret_cast<const unsigned char*>(flags);
    Jt::appendRecords(_arrays, _bindings, given);
    grown(n);
    return true;
}

bool JtVertexRecordPool::addVtxRecords(const unsigned* indices, unsigned count, unsigned& first,
                                       JtVec<unsigned>& map, const float* coords, const float* normals,
                                       const float* colors, const float* const* channels, const bool* flags,
                                       bool) {
    constexpr unsigned unused = ~0u;
    map.clear();
    // The caller must know the current count; if it has moved on since, nothing is added.
    if (first != _count) return Jt::throwStdError(JtARGUMENT);
    if (count == 0) return true;
    if (!indices || !coords) return Jt::throwStdError(JtNULL);
    // The highest index sets the length of the map. Indices 5, 2, 2, 3 give 6 entries.
    const std::size_t points = std::size_t(*std::max_element(indices, indices + count)) + 1;
    if (points > maxRecords) return Jt::throwStdError(JtINDEX);
    Jt::guarded([&] { map.assign(points, unused); });
    // 0 only marks a point as used, and a repeated index marks it once. Here points 2, 3 and 5 are
    // marked, so room is made for 3 records. The loop below replaces the marks with record
    // numbers.
    for (unsigned i = 0; i < count; ++i) map.data()[indices[i]] = 0;
    if (!makeRoom(std::size_t(std::count(map.begin(), map.end(), 0u)))) return false;

    // Whole runs of points go in at once; as a rule there is one.
    for (std::size_t from = 0, to; from < points; from = to) {
        // With 10 records in the pool, points 2 and 3 form one run and become 10 and 11; point 5
        // is the next run and becomes 12. Each run must be added before the next is numbered,
        // since _count is the base. Record numbers stay below unused, so numbered entries still
        // count as used.
        const bool used = map.data()[from] != unused;
        for (to = from; to < points && (map.data()[to] != unused) == used; ++to)
            if (used) map.data()[to] = _count + unsigned(to - from);
        if (!used) continue;
        const float* moved[Jt::Bindings::numChannels] = {};
        // Each channel has its own width, so its start is moved by that many numbers a point.
        for (int c = 0; channels && c < Jt::Bindings::numChannels; ++c)
            if (channels[c]) moved[c] = channels[c] + from * std::size_t(Jt::Bindings(_bindings).channel(c));
        unsigned start;
        // The result needn't be looked at: coords isn't null, and room for all the runs is there
        // already.
        addVtxRecords(unsigned(to - from), start, coords + 3 * from, normals ? normals + 3 * from : nullptr,
                      colors ? colors + 3 * from : nullptr, moved, flags ? flags + from : nullptr);
    }
    return true;
}

bool JtVertexRecordPool::addVtxRecords(unsigned& first, const JtVertexRecordPool& other,
                                       const JtMatrix4f& matrix) {
    first = _count;
    const unsigned added = other._count; // the other may be this one
    if (added == 0) return true;
    if (!makeRoom(added)) return false;
    // The view is taken after makeRoom(). When a pool is appended to itself, growing may move the
    // very arrays that the view points into.
    Jt::VertexRecordPoolConstInternals view;
    other._acquireInternals(view);
    Jt::appendRecords(_arrays, _bindings, view);
    // Only the records from first on are moved; those that were there keep their positions.
    if (!matrix.isIdentity()) Jt::transformRecords(_arrays, first, JtMatrix4d(matrix));
    // Before the fields are copied, because copyValues() writes into arrays that must have their
    // new length.
    grown(added);
    if (other._fields.empty()) return true;
    const Jt::Array<unsigned> records = allOf(added);
    for (const auto& field : other._fields)
        if (const auto mine = auxField(field->guid())) mine->copyValues(*field, records, first);
    return true;
}

bool JtVertexRecordPool::addVtxRecords(unsigned& first, const JtVertexRecordPool& other,
                                       std::span<const unsigned> records) {
    first = _count;
    if (records.empty()) return true;
    // The highest index is checked before anything grows, so a bad one leaves the pool as it was.
    if (*std::max_element(records.begin(), records.end()) >= other._count) return Jt::throwStdError(JtINDEX);
    if (!makeRoom(records.size())) return false;
    Jt::VertexRecordPoolConstInternals view;
    other._acquireInternals(view);
    Jt::appendRecords(_arrays, _bindings, view, records);
    grown(records.size());
    copyFields(other, records, first);
    return true;
}

// A field that this pool lacks is made here with the same identity and kind. Records that were
// there before hold 0 in it.
void JtVertexRecordPool::copyFields(const JtVertexRecordPool& other, std::span<const unsigned> records,
                                    unsigned first) {
    for (const auto& field : other._fields) {
        Jt::SharedPtr<Jt::AuxVertexField> mine = auxField(field->guid());
        if (!mine) {
            mine = Jt::make<Jt::AuxVertexField>();
            mine->setGUID(field->guid());
            // Identity and kind are set before bindAuxField(), as a bound field refuses both.
            mine->setKind(field->kind());
            mine->setFlag(field->flag());
            mine->setMode(field->mode());
            mine->setSteps(field->numSteps());
            mine->_mask = field->_mask;
            bindAuxField(mine);
        }
        mine->copyValues(*field, records, first);
    }
}

bool JtVertexRecordPool::appendPool(const JtVertexRecordPool& other, unsigned& first) {
    // Checked before the bindings are widened, so that a pool that is too full stays unchanged.
    if (other._count > maxRecords - _count) return Jt::throwStdError(JtINDEX);
    // The union keeps what either pool holds; records that lacked a part get zeros for it.
    if (!setBindings(_bindings | other._bindings)) return false;
    first = _count;
    if (!makeRoom(other._count)) return false;
    Jt::VertexRecordPoolConstInternals view;
    other._acquireInternals(view);
    Jt::appendRecords(_arrays, _bindings, view);
    grown(other._count);
    if (!other._fields.empty()) copyFields(other, allOf(other._count), first);
    return true;
}

bool JtVertexRecordPool::merge(Jt::SharedPtr<JtVertexRecordPool> other, bool) {
    if (!other) return Jt::throwStdError(JtNULL);
    // Merging a pool with itself would double its records, so it counts as done.
    if (other.get() == this) return true;
    unsigned first;
    if (!appendPool(*other, first)) return false;
    // A copy of the set, so that the loop holds even if moving a mesh takes it out of the
    // original. Each mesh gets first as the offset for its indices: with first = 100, record 7 of
    // the other pool is 107 here.
    const std::vector<JtTopoMesh*> meshes(other->_meshes.begin(), other->_meshes.end());
    for (JtTopoMesh* mesh : meshes) mesh->moveToPool(Jt::SharedPtr<JtVertexRecordPool>(this), first);
    return true;
}

Jt::VertexRecordPoolConstInternals JtVertexRecordPool::getVtxRecord(unsigned record) const {
    if (record >= _count) Jt::throwStdException(JtINDEX);
    Jt::VertexRecordPoolConstInternals view;
    _acquireInternals(view);
    return view.from(record);
}

void JtVertexRecordPool::_getVtxRecords(std::span<const unsigned> indices, Jt::VertexArrays& records) const {
    // All indices are checked before the output is touched, so it keeps its old content when this
    // raises.
    for (const unsigned index : indices)
        if (index >= _count) Jt::throwStdException(JtINDEX);
    Jt::VertexRecordPoolConstInternals view;
    _acquireInternals(view);
    records = {};
    Jt::appendRecords(records, _bindings, view, indices);
}

// The view owns nothing. Its pointers go stale when the pool grows, adopts other arrays or changes
// its bindings, so take it anew after such a step.
void JtVertexRecordPool::_acquireInternals(Jt::VertexRecordPoolConstInternals& view) const {
    const Jt::Bindings bindings(_bindings);
    view = {};
    view.numVtxRecs = _count;
    view.coords = _arrays.coords.data();
    if (bindings.normals()) view.normals = _arrays.normals.data();
    view.numColorComps = bindings.colors();
    if (view.numColorComps) view.colors = _arrays.colors.data();
    for (int c = 0; c < Jt::Bindings::numChannels; ++c) {
        view.numChannelComps[c] = bindings.channel(c);
        if (view.numChannelComps[c]) view.channels[c] = _arrays.channels[c].data();
    }
    if (bindings.flags()) view.flags = _arrays.flags.data();
    // A ring from before a change would link the wrong records or miss new ones, so it is given
    // out only while it holds.
    if (_ringHolds) view.ring = _ring.data();
}

void JtVertexRecordPool::_acquireInternals(Jt::VertexRecordPoolInternals& view) {
    Jt::VertexRecordPoolConstInternals all;
    _acquireInternals(all);
    view = {};
    view.numVtxRecs = all.numVtxRecs;
    // The casts are sound because this pool isn't const, and neither are its arrays.
    view.coords = const_cast<float*>(all.coords);
    view.normals = const_cast<float*>(all.normals);
    view.numColorComps = all.numColorComps;
    view.colors = const_cast<float*>(all.colors);
    std::copy_n(all.numChannelComps, Jt::Bindings::numChannels, view.numChannelComps);
    for (int c = 0; c < Jt::Bindings::numChannels; ++c)
        view.channels[c] = const_cast<float*>(all.channels[c]);
    view.flags = const_cast<unsigned char*>(all.flags);
    view.ring = all.ring;
}

void JtVertexRecordPool::_releaseInternals(Jt::VertexRecordPoolInternals& view) {
    view = {};
    // Values may have been changed through the view, and nothing records which. So each release
    // counts as a change, even if nothing was written.
    changed(); // other views keep their ring: its memory stays until the next collocation
}

bool JtVertexRecordPool::adopt(Jt::VertexArrays&& arrays) {
    std::size_t count;
    if (!Jt::sameLengths(arrays, _bindings, count) || count > maxRecords) return Jt::throwStdError(JtINDEX);
    // Fewer records are accepted only while no mesh has primitives. Otherwise a mesh that indexes
    // record 9 would read past the end of a pool cut to 5.
    if (count < _count)
        for (const JtTopoMesh* mesh : _meshes)
            if (mesh->numPrims() > 0)
                return Jt::throwStdError(JtSTATE); // its indices would point past the end
    _arrays = std::move(arrays);
    _count = unsigned(count);
    for (const auto& field : _fields) field->resize(_count);
    changed();
    return true;
}

// The field is shared with the caller, not copied. It must be bound nowhere else, and its identity
// must be new to this pool.
void JtVertexRecordPool::bindAuxField(const Jt::SharedPtr<Jt::AuxVertexField>& field) {
    if (!field) Jt::throwStdException(JtNULL);
    if (field->_bound || auxField(field->guid())) Jt::throwStdException(JtDUPLICATE);
    _fields.push_back(field);
    field->_bound = true;
    // Gives the field one value for each record already here, with zeros for those it lacked.
    field->resize(_count);
    _collocated = false;
}

bool JtVertexRecordPool::unbindAuxField(const JtGUID& guid) {
    const auto found = std::find_if(_fields.begin(), _fields.end(),
                                    [&](const auto& field) { return field->guid() == guid; });
    // The field is unbound before it leaves the list, since the list may hold the last reference
    // to it.
    if (found == _fields.end()) return false;
    (*found)->_bound = false;
    _fields.erase(found);
    return true;
}

// Null when no field matches. The search is linear, and bindAuxField() sees to it that at most one
// matches.
Jt::SharedPtr<Jt::AuxVertexField> JtVertexRecordPool::auxField(const JtGUID& guid) const {
    for (const auto& field : _fields)
        if (field->guid() == guid) return field;
    return nullptr;
}
