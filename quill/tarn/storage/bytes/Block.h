#pragma once

#include <quill/tarn/storage/bytes/Deflate.h>

namespace Jt {

/// What the numbers of a column are. It only helps to pack them well: every bit comes back whatever they are.
enum class Content : std::uint8_t {
    TEXT,    ///< bytes, letters, kinds
    INDICES, ///< of things that are mostly used first in their order
    REALS,   ///< float or double
};

/// Records of equal size lie one after the other: so many numbers of so many bytes each.
struct RecordShape {
    std::uint8_t width = 1;      ///< 1, 2, 4 or 8
    std::uint8_t components = 1; ///< 1 or more
    constexpr std::size_t bytes() const { return std::size_t(width) * components; }
    bool valid() const { return components > 0 && (width == 1 || width == 2 || width == 4 || width == 8); }
    /// Columns are packed in blocks, each by itself, so that threads can share the work.
    constexpr std::size_t recordsInBlock() const { return blockBytes / bytes(); }
    static constexpr std::size_t blockBytes = std::size_t(1) << 18;
};

template <class T> void append(Bytes& out, const T& value) {
    out.append(reinterpret_cast<const std::uint8_t*>(&value), sizeof value);
}

/// Appends the packed form of at most one block's records.
void packBlock(const std::uint8_t* records, std::size_t count, RecordShape shape, Content content,
               Bytes& out);

/// Quicker for a few bytes of all kinds. They are unpacked as a block of single bytes.
void packBytes(ByteSpan plain, Bytes& out);
/// Raises when the bytes don't give exactly these records.
void unpackBlock(ByteSpan packed, std::size_t count, RecordShape shape, std::uint8_t* records);

} // namespace Jt
