/*
 * Fills a shape with primitives and reads them back. The addPrim calls with coordinates end in
 * addData, which gives the primitive vertex records of its own; those with indices end in
 * addChecked, which refers to records that the mesh has already. Both paths check the input first
 * and then add under a write lock, so input that fails a check adds nothing. Reading takes index
 * lists straight from the mesh, or goes through read, which collects one primitive's values in a
 * RecordArrays for the two getInternal versions that give floats.
 */
#include <quill/core/HandOut.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/shapes/ShapeJournal.h>
#include <quill/shapes/_VorShape.h>
#include <quill/shapes/vertices/PrimData.h>
#include <quill/shapes/vertices/VertexOutputs.h>
#include <quill/shapes/vertices/_VorVertexPool.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>

#include <algorithm>
#include <climits>

using namespace quill;
using Jt::Bindings;

// Adding

namespace {

// One array of 3 floats a vertex, the last value given serving the vertices that have none.
class PerVertex {
  public:
    // Three cases: no values give null, enough values are used where they lie without a copy, and
    // too few are widened. With 2 normals for 4 vertices, 6 floats are copied and the last 3 are
    // appended twice, which makes 12.
    PerVertex(const float* values, int given, int wanted) : _values(given > 0 ? values : nullptr) {
        if (given <= 0 || given >= wanted) return;
        _widened.reserve(3 * std::size_t(wanted));
        _widened.assign(values, values + 3 * std::size_t(given));
        const float* last = values + 3 * std::size_t(given - 1);
        for (int i = given; i < wanted; ++i) _widened.insert(_widened.end(), last, last + 3);
        _values = _widened.data();
    }
    // Points into the caller's array or into _widened, so the object has to live until the mesh
    // has taken the values.
    const float* data() const { return _values; }

  private:
    const float* _values;
    std::vector<float> _widened;
};

// Counts that arrays stand behind. Texture coordinates are looked at channel by channel.
bool isComplete(const PrimData& data) {
    // A count of 0 is fine with or without an array; a positive count needs one, and a negative
    // count fails.
    const auto counted = [](const void* array, int count) { return count == 0 || (count > 0 && array); };
    // The vertex array must be there even when vertCount is 0.
    return data.verts && data.vertCount >= 0 && counted(data.norms, data.normCount) &&
           counted(data.colors, data.colorCount) && counted(data.flags, data.flagCount);
}

// What is wrong with the first channel that doesn't hold what the bindings ask for; null when all do.
const char* channelFault(const PrimData& data, Bindings bindings, int& channel) {
    // The counter is the caller's variable, so after a fault it still names the channel for the
    // message.
    for (channel = 0; channel < Bindings::numChannels; ++channel) {
        const bool given = data.channel(channel), bound = bindings.channel(channel) > 0;
        if (given && !bound)
            return " has texture coordinates values specified but no texture coordinates dimensions were "
                   "provided.\n";
        if (!given && bound)
            return " has texture coordinates dimension specified but no texture coordinates values were "
                   "provided.\n";
        // Unlike normals and colours, texture coordinates are not widened: 3 pairs for 4 vertices
        // are refused.
        if (given && data.channelCount(channel) != data.vertCount)
            return " number of texture coordinates do not match number of vertices, "
                   "this is incorrect as only per vertex "
                   "bindings are supported for multiple texture coordinates.\n";
    }
    return nullptr;
}

// Whether each primitive has that many indices. Looks at all of them without branching, which is quickest.
bool areLongEnough(unsigned nPrims, const unsigned* starts, unsigned least) {
    // One unsigned comparison finds primitives that are too short or longer than INT_MAX. With
    // least 3, a length of 5 gives 2 and passes, while a length of 2 gives 2 - 3, which wraps to
    // 4294967295 and is bad. The test for rising starts is still needed: a fall from 3000000000 to
    // 0 wraps to a length of 1294967296, which the other test would accept.
    unsigned bad = 0;
    for (std::size_t i = 0; i < nPrims; ++i)
        bad |= unsigned(starts[i + 1] <= starts[i]) |
               unsigned(starts[i + 1] - starts[i] - least > INT_MAX - least);
    return bad == 0;
}

bool caeIsOn() { return VorEnvironment::testOption(VorEnvironment::VorCAE_MANAGER_ENABLE, 1); }

// Lines and points are numbered by their groups while CAE data is on. A mesh keeps its primitives sorted by
// group, and a new one is to come last.
unsigned groupOfNext(const JtTopoMesh& mesh, unsigned asked, bool numbered) {
    // For other kinds of mesh the group asked for is used as it is.
    if (mesh.primType() != JtTopoMesh::tPolylines && mesh.primType() != JtTopoMesh::tPoints) return asked;
    // The groups are sorted, so the last one has the highest number, and one more than that puts
    // the new primitive at the end.
    const unsigned next = mesh.faceGroups().empty() ? 0 : mesh.faceGroups().back().number + 1;
    // Without numbering, primitives gather in group 0: after a last group 0, next is 1 and the
    // answer is 0. After a last group 1, next is 2 and is used, since going back to 0 would break
    // the order. With numbering, the same two cases give 1 and 2.
    return numbered || next > 1 ? next : 0;
}

const char* const onlyTriStrips =
    "Failed to add primitives.\nNon-zero TessGrpId is only supported for VorTriStripSet entities.\n";

} // namespace

int _VorShape::addData(const PrimData& data, unsigned group) {
    const auto mesh = ownMesh();
    if (!mesh || !isComplete(data)) return fail(VorInfo::VorWARN, "::addPrim()\n", "Failed.\n");
    const Bindings bindings = mesh->vtxRecPool()->bindings();
    // Flags have to match the vertices exactly; they are not widened as normals are.
    if (data.withFlags && bindings.flags() && data.flagCount != data.vertCount)
        return fail(VorInfo::VorWARN, "::addPrim()\n", "Failed as vertex bindings are present ",
                    "but number of vertex flags do not match number of vertices.\n");
    if (data.withFlags && !bindings.flags() && data.flagCount > 0)
        return fail(VorInfo::VorWARN, "::addPrim()\n", "Failed as vertex bindings are not present ",
                    "but vertex flags have been passed in.\n");

    int channel = 0;
    const char* fault = channelFault(data, bindings, channel);
    // A bad group doesn't hide a bad channel: both are looked for first, and one message then
    // tells of either or both.
    const bool badGroup = group != 0 && !isKind(VorEntity::VorTRISTRIPSET);
    if (fault || badGroup) {
        const std::string which = fault ? "::addPrim()\n Channel " + std::to_string(channel) + fault : "";
        return fail(VorInfo::VorERROR, which.c_str(), badGroup ? "::addPrim()\n" : "",
                    badGroup ? onlyTriStrips : "");
    }

    // Widened before the lock is taken, and kept in locals that outlive the call of addPrimitive.
    const PerVertex norms(data.norms, data.normCount, data.vertCount);
    const PerVertex colors(data.colors, data.colorCount, data.vertCount);
    // A plain array, because the mesh takes a pointer to bool and std::vector<bool> can't give
    // one. Any flag other than 0 becomes true.
    std::unique_ptr<bool[]> flags;
    if (data.flagCount > 0) {
        flags.reset(new bool[std::size_t(data.flagCount)]);
        std::transform(data.flags, data.flags + data.flagCount, flags.get(),
                       [](int flag) { return flag != 0; });
    }

    const bool numbered = !data.withFlags && caeIsOn();
    // Taken before groupOfNext reads the last group, so that the number still fits when the
    // primitive is added.
    const ScopedTopoMeshWrite lock(mesh);
    if (!mesh->addPrimitive(groupOfNext(*mesh, group, numbered), unsigned(data.vertCount), data.verts,
                            norms.data(), colors.data(), data.channels, flags.get()))
        return 0;
    // Counts the channels that have an array. Without a channel list the range is empty and the
    // count is 0.
    if (std::count_if(data.channels, data.channels + (data.channels ? Bindings::numChannels : 0),
                      [](const float* coords) { return coords != nullptr; }) > 1)
        markFeatures(attributes95);
    if (!numbered) return 1;
    // Only numbered primitives get this far. The pool is told how many vertices were just added,
    // so this has to follow addPrimitive.
    VorVertexPool* pool = nullptr;
    getVertexPool(pool);
    return pool && static_cast<_VorVertexPool*>(pool)->preventCollocation(data.vertCount);
}

int _VorShape::addPrim(float* verts, int vertCount, float* norms, int normCount, float* colors,
                       int colorCount, float* textureCoords[8], int textureCoordsCount[8],
                       unsigned int tessGrpId) {
    Call call(&_self, VorShape::className, "addPrim");
    if (call) {
        noteArrays(call, verts, vertCount, norms, normCount, colors, colorCount);
        call.in("textureCoords", describe(ChannelData{textureCoords, textureCoordsCount, bindings()}));
        call.array("textureCoordsCount", textureCoordsCount ? Bindings::numChannels : 0, textureCoordsCount);
        call.in("tessGrpId", tessGrpId);
    }
    return call.status(
        addData({verts, vertCount, norms, normCount, colors, colorCount, textureCoords, textureCoordsCount},
                tessGrpId));
}

int _VorShape::addPrim(float* verts, int vertCount, float* norms, int normCount, float* colors,
                       int colorCount, float* textures, int textureCount, unsigned int tessGrpId) {
    Call call(&_self, VorShape::className, "addPrim");
    if (call) {
        noteArrays(call, verts, vertCount, norms, normCount, colors, colorCount);
        call.array("textures", numValues(textureCount, 2), textures);
        call.in("textureCount", textureCount);
        call.in("tessGrpId", tessGrpId);
    }
    // The other seven entries become null and 0. A shape that binds a further channel therefore
    // fails in channelFault, which misses the values for it.
    const float* const channels[Bindings::numChannels] = {textures};
    const int counts[Bindings::numChannels] = {textureCount};
    return call.status(
        takesPairs(textures) &&
        addData({verts, vertCount, norms, normCount, colors, colorCount, channels, counts}, tessGrpId));
}

bool _VorShape::takesPairs(const float* textures) const {
    // Lets a shape without coordinates in channel 0 pass, as channelFault has the fitting message
    // for that. With 1, 3 or 4 dimensions, pairs would be read with the wrong stride, so they are
    // refused here.
    const int dim = Bindings(bindings()).channel(0);
    if (!textures || dim == 0 || dim == 2) return true;
    return fail(VorInfo::VorERROR, "::addPrim()\n", "This API expects only 2D texture coordinates,\n",
                "here the shape takes ", dim, "D coordinates,\n",
                "Please use the API which takes coordinates for multiple texture channels.\n");
}

int _VorShape::addPrim(unsigned int indexCount, unsigned int* vertexPoolIndices, unsigned int tessGroupId) {
    Call call(&_self, VorShape::className, "addPrim");
    if (call) {
        call.in("indexCount", indexCount);
        call.array("vertexPoolIndices", int(indexCount), vertexPoolIndices);
        call.in("tessGroupId", tessGroupId);
    }
    // A single primitive is a list of one: 7 indices give the starts 0 and 7. A count of 0 gives 0
    // and 0, which addChecked refuses.
    unsigned starts[] = {0, indexCount};
    return call.status(addPrims(1, starts, vertexPoolIndices, indexCount, tessGroupId));
}

int _VorShape::addPrims(unsigned int nPrims, unsigned int* primStartingIndices,
                        unsigned int* vertexPoolIndices, unsigned int numIndices, unsigned int tessGrpId) {
    Call call(&_self, VorShape::className, "addPrims");
    if (call) {
        call.in("nPrims", nPrims);
        call.array("primStartingIndices", int(nPrims + 1), primStartingIndices);
        call.array("vertexPoolIndices", int(numIndices), vertexPoolIndices);
        call.in("numIndices", numIndices);
        call.in("tessGrpId", tessGrpId);
    }
    return call.status(addChecked(nPrims, primStartingIndices, vertexPoolIndices, numIndices, tessGrpId));
}

int _VorShape::addChecked(unsigned nPrims, const unsigned* starts, const unsigned* indices,
                          unsigned numIndices, unsigned group) {
    // Answers what fail answers, so it can end the function or just add one more message.
    const auto warn = [&](const auto&... why) { return fail(VorInfo::VorWARN, "::addPrim()\n", why...); };
    // Reading starts[nPrims] relies on the array having nPrims + 1 entries, and works for 0
    // primitives too. For primitives of 4 and 3 indices, starts is 0, 4, 7 and numIndices has to
    // be 7.
    if (!starts || starts[0] != 0 || numIndices != starts[nPrims])
        return warn("Number of indices or starting index is not correct.\n");
    if (nPrims == 0) return warn("Numsets is zero.\n");
    if (!indices) return warn("primStartArray and/or vertexPoolIndices are NULL.\n");

    // The quick test covers the whole list; the search for the culprit runs only after it has
    // failed.
    if (!areLongEnough(nPrims, starts, minIndices())) {
        // The loop needs no end test, since at least one primitive is known to be bad.
        unsigned i = 0;
        while (areLongEnough(1, starts + i, minIndices())) ++i;
        // Asking again for a length of 1 tells the two faults apart. With a least length of 3,
        // starts of 0, 3, 3 fail here and the message names entries 2 and 1, while 0, 3, 5 pass
        // and are reported as too few indices for the shape type.
        if (!areLongEnough(1, starts + i, 1))
            warn("Indices must be monotonically increasing.\n", "   Violation found:  primStartingIndices[ ",
                 i + 1, " ] is less than primStartingIndices[ ", i, " ]\n");
        else
            warn("Failed to add primitives.\n", "Number of indices are inconsistent for the shape type.\n");
        return warn("Failed to add primitives.\n");
    }
    if (group != 0 && !isKind(VorEntity::VorTRISTRIPSET)) {
        warn(onlyTriStrips);
        return warn("Failed to add primitives.\n");
    }

    const auto mesh = ownMesh();
    if (!mesh) return warn("Cannot add primitives.\n");
    const ScopedTopoMeshWrite lock(mesh);
    // Passes false, so lines and points added by index are not numbered, whether CAE data is on or
    // not.
    if (mesh->addPrimitives(groupOfNext(*mesh, group, false), nPrims, starts, indices)) return 1;

    // The mesh adds nothing when an index is bad. Only then is it worth to look for them.
    bool outside = false;
    // Goes on after the first hit, so each bad index gets a warning of its own. The write lock is
    // still held, and numVtxRecs can't change meanwhile.
    for (unsigned i = 0; i < numIndices; ++i)
        if (indices[i] >= mesh->numVtxRecs()) {
            warn("vertexPoolIndices element ", i, " is out of bounds.\n");
            outside = true;
        }
    return outside ? warn("vertexPoolIndices exceeds number of vertices in a Pool.\n") : 0;
}

// Reading

int _VorShape::getInternal(unsigned int iPrim, unsigned int& indexCount,
                           unsigned int*& vertexPoolIndices) const {
    Call call(&_self, VorShape::className, "getInternal");
    if (call) {
        call.in("iPrim", iPrim);
        call.out("indexCount", indexCount);
        call.out("vertexPoolIndices", vertexPoolIndices);
    }
    // Cleared before the first return, so that a failure leaves the caller with no stale pointer
    // to free.
    indexCount = 0;
    vertexPoolIndices = nullptr;
    const auto mesh = topoMesh();
    // A shape without a mesh counts as success with an empty answer here; the version that gives
    // all primitives reports a failure.
    if (!mesh) return call.status(1);
    if (iPrim >= mesh->numPrims())
        return call.status(fail(VorInfo::VorWARN, "::getInternal()\n", "setNum is out of range \n"));
    mesh->lookAtPrim(iPrim, [&](std::span<const unsigned> indices) {
        // The span belongs to the mesh, so the caller gets an array of its own.
        vertexPoolIndices = handOut(indices.data(), indices.size());
        indexCount = unsigned(indices.size());
    });
    return call.status(1);
}

int _VorShape::getInternal(unsigned int& nPrims, unsigned int*& primStartingIndices,
                           unsigned int*& vertexPoolIndices, unsigned int& numIndices) const {
    Call call(&_self, VorShape::className, "getInternal");
    if (call) {
        call.out("nPrims", nPrims);
        call.out("primStartingIndices", primStartingIndices);
        call.out("vertexPoolIndices", vertexPoolIndices);
        call.out("numIndices", numIndices);
    }
    nPrims = numIndices = 0;
    primStartingIndices = vertexPoolIndices = nullptr;
    const auto mesh = topoMesh();
    if (!mesh) return call.status(fail(VorInfo::VorWARN, "::getInternal()\n", "Error accessing shape \n"));
    const Jt::PrimArrays& prims = mesh->prims();
    nPrims = mesh->numPrims();
    // Without indices both arrays stay null, and the answer is still success with nPrims set.
    if (prims.indices.empty()) return call.status(1);
    primStartingIndices = handOut(prims.primEnds.data(), prims.primEnds.size());
    vertexPoolIndices = handOut(prims.indices.data(), prims.indices.size());
    numIndices = unsigned(prims.indices.size());
    return call.status(1);
}

int _VorShape::read(int setNum, RecordArrays& arrays) const {
    try {
        const auto mesh = topoMesh();
        // Without a mesh the range comes from numOfSets; if that is -1, every set number is out of
        // range.
        if (setNum < 0 || setNum >= (mesh ? int(mesh->numPrims()) : numOfSets()))
            return fail(VorInfo::VorWARN, "::getInternal()\n", "Set index out of range.  Aborting...\n");
        if (!mesh)
            return fail(VorInfo::VorWARN, "::getInternal()\n", "Error accessing shape set #", setNum, "\n");
        // The view of the records is acquired once, before the callback picks out those of this
        // primitive.
        Jt::VertexRecordPoolConstInternals view;
        mesh->_acquireRecords(view);
        mesh->lookAtPrim(unsigned(setNum),
                         [&](std::span<const unsigned> records) { arrays.read(view, records); });
        return 1;
    } catch (const Jt::StdException&) {
        // An exception of the core library becomes a plain failure without a message; others pass
        // through.
        return 0;
    }
}

int _VorShape::getInternal(float*& verts, int& vertCount, float*& norms, int& normCount, float*& colors,
                           int& colorCount, float* textureCoords[8], int textureCoordsCount[8],
                           int setNum) const {
    // Declared before call, so that they are destroyed after it and still exist when the call
    // ends.
    MadeArrays made(verts, vertCount, norms, normCount, colors, colorCount);
    MadeChannels channels(textureCoords, textureCoordsCount, bindings());
    Call call(&_self, VorShape::className, "getInternal");
    if (call) {
        made.note(call);
        channels.note(call, "textureCoords", "textureCoordsCount", "TextureCoordsCount");
        call.in("setNum", setNum);
    }
    // Leaves before anything is read when the caller's channel arrays can't take the result.
    if (!channels.haveRoom()) return call.status(0);
    RecordArrays arrays;
    const int ok = read(setNum, arrays);
    // Done after a failed read as well, so the outputs are set from whatever arrays holds.
    made.take(arrays);
    channels.take(arrays);
    return call.status(ok);
}

int _VorShape::getInternal(float*& verts, int& vertCount, float*& norms, int& normCount, float*& colors,
                           int& colorCount, float*& textures, int& textureCount, int setNum) const {
    MadeArrays made(verts, vertCount, norms, normCount, colors, colorCount);
    MadePairs pairs(textures, textureCount);
    Call call(&_self, VorShape::className, "getInternal");
    if (call) {
        made.note(call);
        pairs.note(call);
        call.in("setNum", setNum);
    }
    RecordArrays arrays;
    const int ok = read(setNum, arrays);
    made.take(arrays);
    // pairs.take stands first so that it runs even when read failed; the other way round, && would
    // skip it. Success needs both.
    return call.status(pairs.take(arrays, "VorShape - getInternal\n", "D coordinates,\n") && ok);
}
