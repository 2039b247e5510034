#pragma once

#include <quill/tarn/mesh/records/VertexArrays.h>

namespace Jt {

/// Calls f for each number of a record's colour and texture coordinates.
template <class F> void eachLook(const VertexRecordPoolConstInternals& view, std::size_t record, F&& f) {
    const auto each = [&](const float* values, int width) {
        for (int i = 0; values && i < width; ++i) f(values[record * std::size_t(width) + std::size_t(i)]);
    };
    each(view.colors, view.numColorComps);
    for (int c = 0; c < Bindings::numChannels; ++c) each(view.channels[c], view.numChannelComps[c]);
}

/// Calls f for each number that a record holds.
template <class F> void eachValue(const VertexRecordPoolConstInternals& view, std::size_t record, F&& f) {
    for (std::size_t i = 0; i < 3; ++i) f(view.coords[3 * record + i]);
    for (std::size_t i = 0; view.normals && i < 3; ++i) f(view.normals[3 * record + i]);
    if (view.flags) f(float(view.flags[record]));
    eachLook(view, record, f);
}

} // namespace Jt
