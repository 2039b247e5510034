#pragma once

#include <quill/tarn/mesh/records/VertexArrays.h>

#include <cstdlib>
#include <memory>
#include <span>

// The data of one primitive or of chosen records, on its way between a host and a mesh.

namespace quill {

/// What a host gives. Counts are numbers of records.
struct PrimData {
    const float* verts;
    int vertCount;
    const float* norms;
    int normCount;
    const float* colors;
    int colorCount;
    const float* const* channels;
    const int* channelCounts;
    // Flags count only when the host used a form of the call that has them.
    bool withFlags = false;
    const int* flags = nullptr;
    int flagCount = 0;

    const float* channel(int c) const { return channels ? channels[c] : nullptr; }
    int channelCount(int c) const { return channelCounts ? channelCounts[c] : 0; }
};

/// An array that goes to a host, who frees it.
struct FreeMemory {
    void operator()(void* memory) const { std::free(memory); }
};
template <class T> using HandedOut = std::unique_ptr<T[], FreeMemory>;

/// What a host gets: new arrays, null for what the records don't have.
struct RecordArrays {
    int count = 0;
    HandedOut<float> verts, norms, colors, channels[Jt::Bindings::numChannels];
    int dims[Jt::Bindings::numChannels] = {};
    HandedOut<int> flags;

    /// The records with these numbers, in their order. Colours always have 3 components.
    void read(const Jt::VertexRecordPoolConstInternals& view, std::span<const unsigned> records);
    void readAll(const Jt::VertexRecordPoolConstInternals& view);
};

} // namespace quill
