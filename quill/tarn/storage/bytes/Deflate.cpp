#include <quill/tarn/storage/bytes/Deflate.h>

#include <libdeflate.h>

namespace Jt {
namespace {

constexpr int level =
    3; // what comes here is sorted so well that higher ones gain a hundredth for half as much time more

/// The thread's tool, made on first use. After the thread's objects have ended, as when a host stops the
/// library after main(), the next call makes another.
template <auto make, auto free> auto* ofThread() {
    static thread_local decltype(make()) tool = nullptr;
    static thread_local const struct End {
        ~End() { free(tool), tool = nullptr; }
    } end{};
    if (!tool) tool = make();
    if (!tool) throwStdException(JtALLOCATION);
    return tool;
}
constexpr auto compressor =
    ofThread<[] { return libdeflate_alloc_compressor(level); }, libdeflate_free_compressor>;
constexpr auto decompressor = ofThread<libdeflate_alloc_decompressor, libdeflate_free_decompressor>;

} // namespace

std::size_t Deflate::pack(ByteSpan plain, Bytes& out) {
    const std::size_t before = out.size();
    const std::size_t room = libdeflate_deflate_compress_bound(compressor(), plain.size());
    out.grow(before + room);
    const std::size_t length =
        libdeflate_deflate_compress(compressor(), plain.data(), plain.size(), out.data() + before, room);
    if (length == 0) throwStdException(JtEXCEPTION); // can't be: there was room for the worst case
    out.resize(before + length);
    return length;
}

bool Deflate::unpack(ByteSpan packed, std::span<std::uint8_t> plain) {
    // Without a place for the real length only exactly that many bytes are a success.
    return libdeflate_deflate_decompress(decompressor(), packed.data(), packed.size(), plain.data(),
                                         plain.size(), nullptr) == LIBDEFLATE_SUCCESS;
}

std::uint32_t Deflate::checksum(ByteSpan bytes, std::uint32_t before) {
    return bytes.empty() ? before : libdeflate_crc32(before, bytes.data(), bytes.size());
}

} // namespace Jt
