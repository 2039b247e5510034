/*
 * Walks through an intact file once, notes the place and range of each checksum, and can then
 * compute them anew in a changed copy. The walk follows the lengths and counts of the intact file,
 * so damage to those fields can't lead it astray. The copy must keep the layout of the good file,
 * as the noted places are used without looking at it.
 */
#pragma once

#include <quill/tarn/storage/FileForm.h>

#include <cstring>
#include <vector>

// Gives a damaged file good checksums, so that what stands behind them is put to the test.

namespace samples {

class Repair {
  public:
    /// Learns from the good file where its checksums lie.
    explicit Repair(const std::vector<std::uint8_t>& good) {
        const std::size_t tail = good.size() - sizeof(Jt::FileTail);
        for (std::size_t at = sizeof(Jt::FileHead); at < tail;) {
            const auto head = get<Jt::SegmentHead>(good, at);
            // After the segment's head comes the directory, where each column head is followed by
            // the heads of its blocks; the blocks themselves start behind the directory. So next
            // runs through the heads while block runs through the data.
            std::size_t next = at + sizeof head, block = next + head.directoryBytes;
            const std::size_t blocks = block;
            for (std::uint32_t c = 0; c < head.columns; ++c) {
                const auto column = get<Jt::ColumnHead>(good, next);
                next += sizeof column;
                // A block holds at most 2^18 bytes before packing: elements of 3 components of 4
                // bytes each come 262144 / 12 = 21845 to a block.
                const std::size_t inBlock = (std::size_t(1) << 18) / (column.width * column.components);
                for (std::uint64_t left = column.count; left > 0;
                     left -= std::min<std::uint64_t>(left, inBlock)) {
                    const auto length = get<Jt::BlockHead>(good, next).length;
                    _sums.push_back({next + offsetof(Jt::BlockHead, checksum), block, block + length});
                    block += length;
                    next += sizeof(Jt::BlockHead);
                }
            }
            // This range covers the directory and with it the block checksums noted above, so it
            // has to be noted after them.
            _sums.push_back(
                {at + offsetof(Jt::SegmentHead, checksum), at + Jt::SegmentHead::checkedFrom, blocks});
            at += head.length;
        }
    }

    void operator()(std::vector<std::uint8_t>& bytes) const {
        for (const auto& [at, from, to] : _sums)
            put(bytes, at, Jt::Deflate::checksum({bytes.data() + from, to - from}));
        auto head = get<Jt::FileHead>(bytes, 0);
        head.checksum = head.rightChecksum();
        put(bytes, 0, head);
        const std::size_t at = bytes.size() - sizeof(Jt::FileTail);
        auto tail = get<Jt::FileTail>(bytes, at);
        // The tail repeats the checksum of the head and is itself covered by a checksum. Hence the
        // order: head, copy in the tail, tail.
        tail.headChecksum = head.checksum;
        tail.checksum = tail.rightChecksum();
        put(bytes, at, tail);
    }

  private:
    template <class T> static T get(const std::vector<std::uint8_t>& bytes, std::size_t at) {
        T value;
        // Copied byte by byte, because a position in the vector need not be aligned for T.
        std::memcpy(&value, bytes.data() + at, sizeof value);
        return value;
    }
    template <class T> static void put(std::vector<std::uint8_t>& bytes, std::size_t at, const T& value) {
        std::memcpy(bytes.data() + at, &value, sizeof value);
    }
    struct Sum {
        std::size_t at, from, to;
    };
    std::vector<Sum> _sums; // those inside others first
};

} // namespace samples
