#pragma once

#include <quill/tarn/mesh/VertexArrays.h>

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

/// What a host gets: new arrays that are his, null for what the records don't have. Each give() passes a part
/// on.
struct RecordArrays {
    int count = 0;
    float *verts = nullptr, *norms = nullptr, *colors = nullptr;
    float* channels[Jt::Bindings::numChannels] = {};
    int dims[Jt::Bindings::numChannels] = {};
    int* flags = nullptr;

    /// The records with these numbers, in their order. Colours always have 3 components.
    void read(const Jt::VertexRecordPoolConstInternals& view, std::span<const unsigned> records);
    void readAll(const Jt::VertexRecordPoolConstInternals& view);

    void release(); ///< frees what was read and not given

    void give(float*& toVerts, int& vertCount, float*& toNorms, int& normCount, float*& toColors,
              int& colorCount) const;
    void giveFlags(int*& toFlags, int& flagCount) const;
    void giveChannels(float* coords[8], int counts[8]) const;
    /// Only channel 0, the others are released. Its dimension when that isn't 2, and nothing given; else 0.
    int giveTexture(float*& textures, int& textureCount) const;
};

} // namespace quill
