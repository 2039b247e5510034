#pragma once

#include <quill/tarn/base/Array.h>
#include <quill/tarn/mesh/Bindings.h>

namespace Jt {

/// The vertex records of a pool: one flat array for each thing they hold, all records in the same order. What
/// the bindings leave out is empty.
struct VertexArrays {
    Array<float> coords;  ///< 3 a record
    Array<float> normals; ///< 3 a record
    Array<float> colors;  ///< 3 or 4 a record
    Array<float> channels[Bindings::numChannels];
    Array<unsigned char> flags; ///< 0 or 1
};

/// Direct access to vertex records. An array that the records don't have is null.
template <class Number, class Flag> struct VertexView {
    unsigned numVtxRecs = 0;
    int numCoordComps = 3;
    Number* coords = nullptr;
    Number* normals = nullptr;
    int numColorComps = 0;
    Number* colors = nullptr;
    int numChannelComps[Bindings::numChannels] = {}; ///< also the step from one record to the next
    Number* channels[Bindings::numChannels] = {};
    Flag* flags = nullptr;
    const int* ring = nullptr; ///< of records in one place: the next one. Null until the pool is collocated

    /// The next record in the same place; -1 when the record stands alone.
    int nextEquivalent(unsigned record) const { return ring ? ring[record] : -1; }
};

struct VertexRecordPoolInternals : VertexView<float, unsigned char> {};
struct VertexRecordPoolConstInternals : VertexView<const float, const unsigned char> {};

} // namespace Jt
