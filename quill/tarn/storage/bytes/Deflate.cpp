#include <quill/tarn/storage/bytes/Deflate.h>

#include <libdeflate.h>

#include <memory>

namespace Jt {
namespace {

constexpr int level =
    3; // what comes here is sorted so well that higher ones gain a hundredth for half as much time more

template <auto free> struct Free {
    void operator()(auto* tool) const { free(tool); }
};
template <class T, auto free> T* checked(const std::unique_ptr<T, Free<free>>& tool) {
    if (!tool) throwStdException(JtALLOCATION);
    return tool.get();
}

libdeflate_compressor* compressor() {
    static thread_local const std::unique_ptr<libdeflate_compressor, Free<libdeflate_free_compressor>> tool(
        libdeflate_alloc_compressor(level));
    return checked(tool);
}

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
    // Not the thread's, which has ended when a host stops the library after main().
    const std::unique_ptr<libdeflate_decompressor, Free<libdeflate_free_decompressor>> tool(
        libdeflate_alloc_decompressor());
    // Without a place for the real length only exactly that many bytes are a success.
    return libdeflate_deflate_decompress(checked(tool), packed.data(), packed.size(), plain.data(),
                                         plain.size(), nullptr) == LIBDEFLATE_SUCCESS;
}

std::uint32_t Deflate::checksum(ByteSpan bytes, std::uint32_t before) {
    return bytes.empty() ? before : libdeflate_crc32(before, bytes.data(), bytes.size());
}

} // namespace Jt
