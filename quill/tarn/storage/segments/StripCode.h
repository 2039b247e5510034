#pragma once

#include <quill/tarn/mesh/PrimArrays.h>
#include <quill/tarn/storage/bytes/Deflate.h>

namespace Jt {

/// The indices of triangle strips as a byte each, of which few are frequent. Nearly every corner is the first
/// record that wasn't used yet, or lies along an open edge of the triangles before it.
struct StripCode {
    Bytes signs;
    Array<std::uint32_t> jumps; ///< for the corners that are neither, as differences

    static StripCode of(const PrimArrays& strips, unsigned records);
    /// Fills the indices of strips whose ends are known. Raises when they are not what this code holds.
    void unpack(PrimArrays& strips, unsigned records) const;
};

} // namespace Jt
