/*
 * Adds vertex records to a core record pool, reads them back as arrays and reports which
 * attributes the records carry. Both ways of adding check their arguments, take the write lock,
 * append, and then have preventCollocation() number the new records; that order matters, because
 * the numbering counts back from the end of the pool. The count of records already numbered is
 * state that the adding calls share. Core exceptions raised while adding end as status 0 and do
 * not reach the host.
 */
#include <quill/shapes/vertices/_VorVertexPool.h>

#include <quill/core/Message.h>
#include <quill/shapes/ShapeJournal.h>
#include <quill/shapes/vertices/AuxFields.h>
#include <quill/shapes/vertices/PrimData.h>
#include <quill/shapes/vertices/VertexOutputs.h>
#include <quill/tarn/mesh/records/JtVertexRecordPool.h>

#include <algorithm>

using namespace quill;
using Jt::Bindings;

namespace {

const char* const addHeading = "VorVertexPool::addVertices \n";
const char* const getHeading = "VorVertexPool::getInternals \n";

// Coordinates are bound in every case. Null dims leave all texture channels unbound, and a normal
// or colour binding other than VorVERTEX adds no bit.
std::uint64_t bindingWord(VorVertexPool::Binding norm, VorVertexPool::Binding col,
                          const VorVertexPool::TextureChannelBindings* dims) {
    std::uint64_t word = Bindings::tCoords;
    if (norm == VorVertexPool::VorVERTEX) word |= Bindings::tNormals;
    if (col == VorVertexPool::VorVERTEX) word |= Bindings::tColors;
    for (int c = 0; dims && c < Bindings::numChannels; ++c) word |= Bindings::channelWord(c, dims[c]);
    return word;
}

// Holds the pool's write lock for a scope, so that early returns and exceptions in addVertices()
// release it too. Copying is deleted because a second destructor would unlock once more.
class WriteLock {
  public:
    explicit WriteLock(const JtVertexRecordPool& pool) : _pool(pool) { _pool.lockWrite(true); }
    ~WriteLock() { _pool.lockWrite(false); }
    WriteLock(const WriteLock&) = delete;
    WriteLock& operator=(const WriteLock&) = delete;

  private:
    const JtVertexRecordPool& _pool;
};

// An array that the pool stores. A count of 0 leaves its length to the caller.
bool holds(const float* array, int count, int vertCount) {
    // With vertCount 4, a count of 3 or -1 fails, 4 or 9 passes, and 0 passes on the pointer
    // alone.
    return array && (count == 0 || (count > 0 && count >= vertCount));
}

// Asks only for the arrays that the bindings name, so norms may be null when the pool has no
// normals. A vertCount of 0 is accepted.
bool fits(Bindings bindings, int vertCount, const float* norms, int normCount, const float* colors,
          int colorCount, float* const* textures, const int* texCount) {
    const auto refuse = [](const auto&... why) { return post(VorInfo::VorERROR, addHeading, why...), false; };
    if (vertCount < 0) return refuse("Vertex Array is NULL or out of bounds.\n");
    if (bindings.normals() && !holds(norms, normCount, vertCount))
        return refuse("Normal Array is NULL or out of bounds.\n");
    if (bindings.colors() && !holds(colors, colorCount, vertCount))
        return refuse("Colour Array is NULL or out of bounds.\n");
    // Unlike the checks above, the loop goes on after a bad channel, so one call reports each of
    // them. A null texCount reads as 0 for every channel.
    bool good = true;
    for (int c = 0; c < Bindings::numChannels; ++c)
        if (bindings.channel(c) &&
            !holds(textures ? textures[c] : nullptr, texCount ? texCount[c] : 0, vertCount))
            good = refuse("Texture channel ", c, " is NULL or out of bounds.\n");
    return good;
}

} // namespace

_VorVertexPool::_VorVertexPool(Binding normBinding, Binding colBinding,
                               const TextureChannelBindings* textureCoordinateDimensions)
    : _core(new JtVertexRecordPool(bindingWord(normBinding, colBinding, textureCoordinateDimensions))) {}
_VorVertexPool::_VorVertexPool(JtVertexRecordPool* core) : _core(core) {}
_VorVertexPool::~_VorVertexPool() = default;

JtVertexRecordPool* _VorVertexPool::getCorePool() const { return _core.get(); }

int _VorVertexPool::addVertices(float* verts, int vertCount, float* norms, int normCount, float* colors,
                                int colorCount, float* textures[8], int texCount[8], int& startIndex,
                                int& finalIndex) {
    // Set before any check, so that both read -1 after a refused call.
    startIndex = finalIndex = -1;
    Call call(this, className, "addVertices");
    if (call) {
        noteArrays(call, verts, vertCount, norms, normCount, colors, colorCount);
        call.in("textures", describe(ChannelData{textures, texCount, _core ? _core->bindings() : 0}));
        call.array("texCount", texCount ? Bindings::numChannels : 0, texCount);
        call.out("startIndex", startIndex);
        call.out("indexLength", finalIndex);
    }
    if (!verts) {
        post(VorInfo::VorERROR, addHeading, "Verts must be non NULL.\n");
        return call.status(0);
    }
    if (!_core) {
        post(VorInfo::VorWARN, addHeading, "Unable to get vertexPool.\n");
        return call.status(0);
    }
    if (!fits(_core->bindings(), vertCount, norms, normCount, colors, colorCount, textures, texCount)) {
        post(VorInfo::VorERROR, addHeading, "Bindings are not consistent with the passed in arguments.\n");
        return call.status(0);
    }
    // Declared outside the try block, so the handler still runs under the lock.
    const WriteLock lock(*_core);
    try {
        unsigned first = 0;
        // The append has to come before preventCollocation(), which takes the last vertCount
        // records for the new ones.
        if (_core->refusesChanges() ||
            !_core->addVtxRecords(unsigned(vertCount), first, verts, norms, colors, textures) ||
            !preventCollocation(vertCount))
            return call.status(0);
        startIndex = int(first);
        // One past the last new record: adding 4 vertices to a pool of 10 gives 10 and 14.
        finalIndex = startIndex + vertCount;
        return call.status(1);
    } catch (const Jt::StdException&) {
        return call.status(0);
    }
}

int _VorVertexPool::addVertices(VorVertexPool* pool, int& startIndex, int& indexLength) {
    startIndex = indexLength = -1;
    Call call(this, className, "addVertices");
    if (call) {
        call.in("pool", pool);
        call.out("startIndex", startIndex);
        call.out("indexLength", indexLength);
    }
    const auto refuse = [&](VorInfo::Streams level, const char* why) {
        post(level, addHeading, why);
        return call.status(0);
    };
    if (!_core) return refuse(VorInfo::VorWARN, "Unable to get vertexPool.\n");
    if (!pool) return refuse(VorInfo::VorERROR, "Failed because of NULL vertex Pool.\n");
    Jt::SharedPtr<const JtVertexRecordPool> other = static_cast<_VorVertexPool*>(pool)->getCorePool();
    if (!other) return refuse(VorInfo::VorWARN, "Unable to get vertexPool.\n");
    // The other pool may carry more than this one but not less: each bit set here must be set
    // there as well.
    if ((_core->bindings() & other->bindings()) != _core->bindings())
        return refuse(VorInfo::VorERROR, "Vertex Pools do not have the same bindings.\n");

    const WriteLock lock(*_core);
    try {
        // Numbers the records that are here already, so that _numbered equals the pool's length
        // before the append. With 6 records here and 4 coming, these get 1 to 6 now, and the call
        // after the append gives the copies 7 to 10.
        if (!preventCollocation(int(_core->numVtxRecs())))
            return refuse(VorInfo::VorWARN, "Failed to prevent collocation in VorVertexPool.\n");
        // The copy also keeps the count fixed: a pool of 3 appended to itself grows to 6, while
        // other still says 3 for the numbering and for indexLength below.
        if (other.get() == _core.get())
            other = new JtVertexRecordPool(*_core); // it would grow while it is read
        unsigned first = 0;
        if (_core->refusesChanges() || !_core->addVtxRecords(first, *other, JtMatrix4f()))
            return call.status(0);
        preventCollocation(int(other->numVtxRecs())); // the copies came with the other pool's identifiers
        startIndex = int(first);
        indexLength = startIndex + int(other->numVtxRecs());
        return call.status(1);
    } catch (const Jt::StdException&) {
        return call.status(0);
    }
}

int _VorVertexPool::getInternals(int* vertexPoolIndices, int indexCount, float*& verts, int& vertCount,
                                 float*& norms, int& normCount, float*& colors, int& colorCount,
                                 float* textures[8], int texCount[8]) const {
    MadeArrays made(verts, vertCount, norms, normCount, colors, colorCount);
    MadeChannels channels(textures, texCount, _core ? _core->bindings() : 0);
    Call call(this, className, "getInternals");
    if (call) {
        call.array("vertexPoolIndices", indexCount, vertexPoolIndices);
        call.in("indexCount", indexCount);
        made.note(call);
        channels.note(call, "textures", "texCount");
    }
    if (!channels.haveRoom()) return call.status(0);
    if (!_core) {
        post(VorInfo::VorWARN, getHeading, "Unable to get vertexPool.\n");
        // A missing core brings a warning but status 1 here, whereas addVertices() answers 0.
        return call.status(1);
    }
    if (!vertexPoolIndices || indexCount < 1) {
        post(VorInfo::VorERROR, getHeading,
             "vertexPoolIndices or IndexCount is not properly set.  Skipping.\n");
        return call.status(0);
    }
    // Seen as unsigned, a negative index becomes a huge one, so the single comparison below
    // refuses it too.
    const std::span<const unsigned> asked(reinterpret_cast<unsigned*>(vertexPoolIndices),
                                          unsigned(indexCount));
    const auto bad = std::ranges::find_if(asked, [&](unsigned i) { return i >= _core->numVtxRecs(); });
    if (bad != asked.end())
        post(VorInfo::VorERROR, getHeading, "vertexPoolIndices is out of bounds.  Skipping.\n");
    Jt::VertexRecordPoolConstInternals view;
    _core->_acquireInternals(view);
    RecordArrays arrays;
    // Reads only the indices before the first bad one. For 2, 5, 9, 1 in a pool of 8 records, the
    // caller gets records 2 and 5 together with status 0.
    arrays.read(view, asked.first(std::size_t(bad - asked.begin())));
    made.take(arrays);
    channels.take(arrays);
    return call.status(bad == asked.end());
}

int _VorVertexPool::getInternals(float*& verts, int& vertCount, float*& norms, int& normCount, float*& colors,
                                 int& colorCount, float* textures[8], int texCount[8]) const {
    MadeArrays made(verts, vertCount, norms, normCount, colors, colorCount);
    MadeChannels channels(textures, texCount, _core ? _core->bindings() : 0);
    Call call(this, className, "getInternals");
    if (call) {
        made.note(call);
        channels.note(call, "textures", "texCount");
    }
    if (!channels.haveRoom()) return call.status(0);
    if (!_core) {
        post(VorInfo::VorWARN, getHeading, "Unable to get vertexPool.\n");
        return call.status(1);
    }
    Jt::VertexRecordPoolConstInternals view;
    _core->_acquireInternals(view);
    RecordArrays arrays;
    // With the whole pool read there are no indices to check, so an empty pool also gives status
    // 1.
    arrays.readAll(view);
    made.take(arrays);
    channels.take(arrays);
    return call.status(1);
}

// A null tBind gives status 0, yet nBind and cBind are filled all the same. Without a core,
// everything reads as unbound.
int _VorVertexPool::getBindings(Binding& nBind, Binding& cBind, TextureChannelBindings tBind[8]) const {
    ChannelList dims{tBind};
    const Bindings bindings = _core ? _core->bindings() : 0;
    nBind = bindings.normals() ? VorVERTEX : VorNONE;
    cBind = bindings.colors() ? VorVERTEX : VorNONE;
    for (int c = 0; tBind && c < Bindings::numChannels; ++c)
        tBind[c] = TextureChannelBindings(bindings.channel(c));
    Call call(this, className, "getBindings");
    if (call) {
        call.out("nBind", nBind);
        call.out("cBind", cBind);
        call.out("tBind", dims);
    }
    return call.status(tBind != nullptr);
}

int _VorVertexPool::collocation() {
    Call call(this, className, "collocation");
    if (!_core) return call.status(0);
    try {
        // A pool that is collocated already is left alone and still answers 1.
        if (!_core->isCollocated()) _core->collocate(false, 2);
        return call.status(1);
    } catch (const Jt::StdException&) {
        return call.status(0);
    }
}

bool _VorVertexPool::getVertexPosition(int index, float position[3]) const {
    if (!_core) return false;
    // The lock spans both the bounds check and the copy, so the count and the coordinates belong
    // together. There must be no return before it is released; position stays untouched when the
    // index is out of range.
    _core->lockRead(true);
    const bool found = index >= 0 && unsigned(index) < _core->numVtxRecs();
    if (found) std::copy_n(_core->arrays().coords.data() + 3 * std::size_t(index), 3, position);
    _core->lockRead(false);
    return found;
}

// Creates the identifier field on first need, then numbers the tail of the pool. Calling it again
// does no harm, since a record's identifier depends only on its place.
int _VorVertexPool::preventCollocation(int count) {
    if (!_core) return 0;
    auto field = _core->auxField(recordIdentifierField());
    if (!field) {
        field = new Jt::AuxVertexField;
        const int firstStep[] = {0};
        setupAuxVertexField(field.get(), Jt::AuxVertexField::tInt32, 1, 1, 0, firstStep,
                            &recordIdentifierField());
        _core->bindAuxField(field);
        // A new field holds no identifiers yet, whatever was counted before.
        _numbered = 0;
    }
    std::int32_t* ids = field->ints(0);
    if (!ids) return 1;
    // Records below _numbered are skipped even when count reaches back over them.
    const int total = int(_core->numVtxRecs()), first = std::max(total - count, _numbered);
    for (int i = first; i < total; ++i) ids[i] = i + 1;
    // Moves on only when no gap is left. With 5 unnumbered records and 3 added, first is 5 and
    // _numbered stays 0, so a later call with the full count still reaches those 5.
    if (first == _numbered) _numbered = total;
    return 1;
}
