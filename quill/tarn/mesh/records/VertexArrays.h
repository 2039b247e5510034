#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/base/memory/Array.h>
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
    /// The view of one record, or of several from there on.
    VertexView from(std::size_t record, unsigned count = 1) const {
        VertexView part = *this;
        const auto move = [&](auto*& array, int width) {
            if (array) array += record * std::size_t(width);
        };
        part.numVtxRecs = count;
        part.ring = nullptr;
        move(part.coords, numCoordComps);
        move(part.normals, 3);
        move(part.colors, numColorComps);
        for (int c = 0; c < Bindings::numChannels; ++c) move(part.channels[c], numChannelComps[c]);
        move(part.flags, 1);
        return part;
    }
};
using VertexRecordPoolInternals = VertexView<float, unsigned char>;
using VertexRecordPoolConstInternals = VertexView<const float, const unsigned char>;

/// Room for more records, so that appending them can't fail half way.
void makeRoom(VertexArrays& arrays, Bindings bindings, std::size_t records);
/// Appends all records of a view, which may be a part of the arrays themselves once there is room. What the
/// view doesn't have becomes 0, the alpha of a colour 1.
void appendRecords(VertexArrays& arrays, Bindings bindings, const VertexRecordPoolConstInternals& from);
/// Appends the records with these indices.
void appendRecords(VertexArrays& arrays, Bindings bindings, const VertexRecordPoolConstInternals& from,
                   std::span<const unsigned> records);
/// False unless every array has the length that the bindings ask for; count comes from the positions.
bool sameLengths(const VertexArrays& arrays, Bindings bindings, std::size_t& count);
/// Moves the records from `first` on. Normals keep standing on their surfaces, also under a mirror.
void transformRecords(VertexArrays& arrays, std::size_t first, const JtMatrix4d& matrix);

} // namespace Jt
