#pragma once

#include <quill/tarn/base/SharedPtr.h>

#include <cstdint>
#include <vector>

namespace Jt {

/// Bytes in memory: the host's, looked at where they lie after setData(), else an output that grows.
class MemoryByteStream : public RefCounted {
  public:
    explicit MemoryByteStream(bool ownsBytes = false) : _owns(ownsBytes) {}

    /// The host keeps the bytes alive, unless the stream was made to own bytes: then it takes a copy.
    bool setData(const void* bytes, std::uint64_t count);
    const std::uint8_t* data() const { return _view ? _view : _bytes.data(); }
    std::uint64_t size() const { return _view ? _viewSize : _bytes.size(); }

    bool write(const void* bytes, std::uint64_t count); ///< at the end; false on a view
    void replace(std::vector<std::uint8_t>&& bytes);    ///< everything at once; ends a view
    std::uint64_t read(std::uint64_t from, void* bytes, std::uint64_t count) const; ///< how many there were

  private:
    bool _owns;
    const std::uint8_t* _view = nullptr;
    std::uint64_t _viewSize = 0;
    std::vector<std::uint8_t> _bytes;
};

} // namespace Jt
