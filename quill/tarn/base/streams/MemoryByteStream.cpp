/*
 * Holds bytes that are either a view of the host's memory or a vector of its own. A non-null _view
 * decides which of the two is read, and as long as it is set, writing is refused.
 */
#include <quill/tarn/base/streams/MemoryByteStream.h>

#include <quill/tarn/base/Errors.h>

#include <algorithm>
#include <cstring>

namespace Jt {

bool MemoryByteStream::setData(const void* bytes, std::uint64_t count) {
    if (!bytes && count > 0) return false;
    const auto* first = static_cast<const std::uint8_t*>(bytes);
    if (_owns) {
        guarded([&] { _bytes.assign(first, first + count); });
        return true;
    }
    _bytes = {};
    // Null with a count of 0 leaves no view, so the stream is then empty and can be written to.
    _view = first;
    _viewSize = count;
    return true;
}

bool MemoryByteStream::write(const void* bytes, std::uint64_t count) {
    if (_view) return false;
    const auto* first = static_cast<const std::uint8_t*>(bytes);
    guarded([&] { _bytes.insert(_bytes.end(), first, first + count); });
    return true;
}

void MemoryByteStream::replace(std::vector<std::uint8_t>&& bytes) {
    _view = nullptr;
    _bytes = std::move(bytes);
}

std::uint64_t MemoryByteStream::read(std::uint64_t from, void* bytes, std::uint64_t count) const {
    if (from >= size()) return 0;
    // Compared by subtraction, as from + count could overflow.
    count = std::min(count, size() - from);
    if (count > 0) std::memcpy(bytes, data() + from, count);
    return count;
}

} // namespace Jt
