/*
 * Moves arrays read from a mesh into a host's variables and notes these variables in the journal.
 * The getters call note() before reading and take() after it. Ownership passes by release(), so a
 * RecordArrays frees only what was not taken.
 */
#include <quill/shapes/vertices/VertexOutputs.h>

#include <quill/core/Message.h>

namespace quill {

// Counts are in records but the journal needs single numbers: 4 vertices of width 3 are 12 values.
JournalValue describe(const MadeArray<float>& array) {
    return describeArray(array.width * array.count, array.values);
}

void MadeArrays::note(Call& call) {
    call.out("verts", _verts);
    call.out("vertCount", _verts.count);
    call.out("norms", _norms);
    call.out("normCount", _norms.count);
    call.out("colors", _colors);
    call.out("colorCount", _colors.count);
}

void MadeArrays::take(RecordArrays& read) {
    _verts.take(read.verts, read.count);
    _norms.take(read.norms, read.count);
    _colors.take(read.colors, read.count);
}

// Either array may be null and is then skipped; haveRoom() reports that later.
MadeChannels::MadeChannels(float* coords[8], int counts[8], std::uint64_t bindings)
    : _coords(coords), _counts(counts), _data{coords, counts, bindings} {
    if (coords) std::fill_n(coords, Jt::Bindings::numChannels, nullptr);
    if (counts) std::fill_n(counts, Jt::Bindings::numChannels, 0);
}

void MadeChannels::note(Call& call, const char* coords, const char* counts, const char* countsOnEntry) {
    call.out(coords, _data);
    call.outArray(counts, Jt::Bindings::numChannels, _counts, countsOnEntry);
}

// Call it only after haveRoom() was true, as both arrays are written without a check.
void MadeChannels::take(RecordArrays& read) {
    // A count is set only once: g++ 12 with -march=x86-64-v3 would keep the 0 that MadeArray begins with.
    for (int c = 0; c < Jt::Bindings::numChannels; ++c) {
        _coords[c] = read.channels[c].release();
        _counts[c] = _coords[c] ? read.count : 0;
    }
}

void MadePairs::note(Call& call) {
    call.out("textures", _pairs);
    call.out("textureCount", _pairs.count);
}

bool MadePairs::take(RecordArrays& read, const char* heading, const char* ending) {
    // A missing channel 0 is no error: it passes and gives null with a count of 0. With 3
    // components the array stays in read, which frees it.
    if (read.channels[0] && read.dims[0] != 2) {
        post(VorInfo::VorERROR, heading, "This API expects only 2D texture coordinates,\n", "here we have ",
             int(read.dims[0]), ending, "Please use the API which returns coordinates for ",
             "multiple texture channels.\n");
        return false;
    }
    _pairs.take(read.channels[0], read.count);
    return true;
}

} // namespace quill
