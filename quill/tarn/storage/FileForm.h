#pragma once

#include <quill/tarn/storage/bytes/Deflate.h>

#include <bit>
#include <cstddef>

namespace Jt {

static_assert(std::endian::native == std::endian::little,
              "files hold numbers as this machine has them in memory");

/// A file begins with this: a text that tells the version to whoever looks, and where the info segment ends.
struct FileHead {
    char text[28];    ///< "Version 9.5 " and blanks
    char lineEnds[4]; ///< suffers when the file is taken for a text
    char mark[8];
    std::uint32_t form;     ///< of all that follows
    std::uint32_t checksum; ///< of all else in here
    std::uint64_t infoLength;

    static constexpr char goodLineEnds[] = {'\r', '\n', '\x1A', '\n'};
    static constexpr char goodMark[] = {'Q', 'u', 'i', 'l', 'l', 'J', 'T', '1'};
    static constexpr std::uint32_t newestForm = 2;

    std::uint32_t rightChecksum() const {
        FileHead copy = *this;
        copy.checksum = 0;
        return Deflate::checksum({reinterpret_cast<const std::uint8_t*>(&copy), sizeof copy});
    }
};

/// And it ends with this. The segments lie between, one after the other; the last one lists them.
struct FileTail {
    std::uint64_t contentsLength;
    std::uint32_t headChecksum; ///< the same as in the head
    std::uint32_t checksum;     ///< of the two before

    std::uint32_t rightChecksum() const {
        return Deflate::checksum({reinterpret_cast<const std::uint8_t*>(this), offsetof(FileTail, checksum)});
    }
};

/// A segment is this head, a directory, and the blocks. The directory has for each column its head, and for
/// each of its blocks another. The head's checksum covers the directory, and that has those of the blocks.
struct SegmentHead {
    std::uint32_t kind;
    std::uint32_t checksum; ///< of all that follows, to the end of the directory
    std::uint64_t length;   ///< of the whole segment
    std::uint32_t columns, directoryBytes;
    static constexpr std::size_t checkedFrom = 8;
};
struct ColumnHead {
    std::uint16_t id;
    std::uint8_t width, components;
    /// 1 in a small segment: all its columns are packed as one run of bytes, in the block of the first.
    std::uint32_t inOnePiece;
    std::uint64_t count; ///< of records
};
struct BlockHead {
    std::uint32_t length, checksum;
};

/// Columns of the last segment.
struct ContentsColumns {
    enum : int { KINDS, LENGTHS };
};

} // namespace Jt
