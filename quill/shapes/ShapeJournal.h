#pragma once

#include <quill/core/Counts.h>
#include <quill/journal/Call.h>
#include <quill/shapes/VorShape.h>
#include <quill/shapes/VorVertexPool.h>

#include <cstdint>

// How vertex data reads in the journal. These types are views of what a call takes or makes: those for its
// outputs have to stand before the Call that writes them.

namespace quill {

/// The dimension of each texture channel. The array may be null.
template <class Dimension> struct ChannelList {
    const Dimension* dims;
};
template <class Dimension> ChannelList(const Dimension*) -> ChannelList<Dimension>;
JournalValue describe(const ChannelList<VorShape::TextureChannelBindings>& list);
JournalValue describe(const ChannelList<VorVertexPool::TextureChannelBindings>& list);

/// The coordinates of each texture channel; the vertex bindings tell how many a record has.
struct ChannelData {
    float* const* coords;
    const int* counts;
    std::uint64_t bindings;
};
JournalValue describe(const ChannelData& data);

/// The three arrays that all calls with vertex data have.
void noteArrays(Call& call, float* verts, int vertCount, float* norms, int normCount, float* colors,
                int colorCount);

} // namespace quill
