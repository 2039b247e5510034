/*
 * Turns vertex data into journal text: the dimensions and the coordinates of the texture channels
 * become values with a type, and the common vertex arrays become entries of the call being noted.
 */
#include <quill/shapes/ShapeJournal.h>

#include <quill/tarn/mesh/Bindings.h>

namespace quill {

// A null array is described with no values. Only the last character of the type changes, so T*
// becomes T[8].
template <class Dimension> static JournalValue describeChannels(const Dimension* dims) {
    JournalValue value = describeArray(dims ? Jt::Bindings::numChannels : 0, dims);
    value.type.back() = '['; // in place of the asterisk
    value.type += "8]";
    return value;
}
JournalValue describe(const ChannelList<VorShape::TextureChannelBindings>& list) {
    return describeChannels(list.dims);
}
JournalValue describe(const ChannelList<VorVertexPool::TextureChannelBindings>& list) {
    return describeChannels(list.dims);
}

// Each channel gets a field, with empty text when it has no coordinates. How many floats are read
// follows from the record count and the channel's dimension in the bindings, so wrong bindings
// would read past the array.
JournalValue describe(const ChannelData& data) {
    JournalValue value{"float**", ""};
    for (int c = 0; c < Jt::Bindings::numChannels; ++c) {
        const int count = data.coords && data.counts ? data.counts[c] : 0;
        const float* coords = data.coords ? data.coords[c] : nullptr;
        std::string text;
        for (int i = 0; coords && i < numValues(count, Jt::Bindings(data.bindings).channel(c)); ++i)
            text += (i ? " " : "") + describe(double(coords[i])).text;
        value.fields.push_back({"[" + std::to_string(c) + "]", {"float*", text}});
    }
    return value;
}

void noteArrays(Call& call, float* verts, int vertCount, float* norms, int normCount, float* colors,
                int colorCount) {
    // Without an active call nothing is measured or described.
    if (!call) return;
    call.array("verts", numValues(vertCount, 3), verts);
    call.in("vertCount", vertCount);
    call.array("norms", numValues(normCount, 3), norms);
    call.in("normCount", normCount);
    call.array("colors", numValues(colorCount, 3), colors);
    call.in("colorCount", colorCount);
}

} // namespace quill
