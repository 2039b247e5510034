/*
 * Checks the compressor and the binary streams by writing data and reading it back. The helper
 * stream cuts input into blocks and gathers the output of a step function, which serves packing
 * and unpacking alike. Cut, damaged or lying input has to end in an exception, while the memory
 * stream reports its limits by return values.
 */
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/streams/JtBaseDataStream.h>
#include <quill/tarn/base/streams/JtCompressor.h>
#include <quill/tarn/base/streams/MemoryByteStream.h>

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<std::uint8_t>;

// Runs bytes through a compressor in small blocks, the way files are read and written.
template <class Step> Bytes stream(const Bytes& from, std::size_t blockSize, Step&& step) {
    Bytes out, room(256);
    for (std::size_t at = 0; at < from.size(); at += blockSize) {
        const std::size_t size = std::min(blockSize, from.size() - at);
        std::span<const std::uint8_t> block(from.data() + at, size);
        std::size_t n;
        // A full room may mean that more output is waiting, so step gets the same block again
        // until it fills less than 256 bytes. The block is passed by reference, so step can move
        // it past what it has consumed.
        do {
            // The second argument marks the last block. For 100000 bytes in blocks of 512 that is
            // the one at 99840, with 160 bytes.
            n = step(block, at + size == from.size(), room);
            out.insert(out.end(), room.begin(), room.begin() + std::ptrdiff_t(n));
        } while (n == room.size());
    }
    return out;
}

Bytes unpack(const Bytes& packed) {
    JtCompressor compressor;
    compressor.beginUncompress();
    const Bytes plain =
        stream(packed, 512, [&](auto& in, bool, auto& out) { return compressor.doUncompress(in, out); });
    compressor.endUncompress();
    return plain;
}

} // namespace

TEST(JtCompressor, UnpacksWhatItPacked) {
    Bytes plain(100000);
    for (std::size_t i = 0; i < plain.size(); ++i) plain[i] = std::uint8_t(i * i >> 7);

    JtCompressor compressor;
    compressor.beginCompress();
    Bytes packed = stream(
        plain, 512, [&](auto& in, bool last, auto& out) { return compressor.doCompress(in, last, out); });
    compressor.endCompress();

    EXPECT_LT(packed.size(), plain.size());
    EXPECT_EQ(unpack(packed), plain);

    packed.resize(packed.size() / 2);
    EXPECT_THROW(unpack(packed), Jt::StdException) << "a cut stream";
    packed[0] ^= 0xFF;
    EXPECT_THROW(unpack(packed), Jt::StdException) << "a damaged one";
}

TEST(JtBaseDataStream, ReaderMirrorsWriterAndStopsAtTheEnd) {
    JtBaseDataStream out;
    out.write(-2);
    out.write(true);
    out.write(0.1);
    out.writeVecd({1.0, -0.0});

    // The reads must follow the order and types of the writes; nothing may be left over at the
    // end.
    JtBaseDataReader in(out.bytes());
    EXPECT_EQ(in.readInt(), -2);
    EXPECT_TRUE(in.readBool());
    EXPECT_EQ(in.readDouble(), 0.1);
    EXPECT_EQ(in.readVecd().size(), 2u);
    EXPECT_EQ(in.left(), 0u);

    JtBaseDataStream lying;
    // The claimed count of doubles would need about 34 GB, while 8 bytes follow. The reader has to
    // compare the count with what is left before it makes room.
    lying.write(0xFFFFFFFFu); // a length that the bytes don't have
    lying.write(1.0);
    EXPECT_THROW(JtBaseDataReader(lying.bytes()).readVecd(), Jt::StdException);
}

TEST(MemoryByteStream, ViewsTheHostsBytesOrGrows) {
    const char bytes[] = "abc";
    Jt::MemoryByteStream view(false), output(false);
    ASSERT_TRUE(view.setData(bytes, 3));
    // The same address shows that setData made no copy, so the host's bytes must outlive the view.
    // Writing to such a view is refused.
    EXPECT_EQ(view.data(), reinterpret_cast<const std::uint8_t*>(bytes));
    EXPECT_FALSE(view.write("d", 1));

    char read[8] = {};
    // The first argument is an offset: from 2 of 3 bytes one is left, and at 3 none, which is a
    // result of 0 and not an error.
    EXPECT_EQ(view.read(2, read, 8), 1u);
    EXPECT_EQ(view.read(3, read, 8), 0u);
    EXPECT_TRUE(output.write(bytes, 2) && output.write(bytes, 2));
    EXPECT_EQ(output.size(), 4u);
}
