#pragma once

#include <quill/tarn/storage/JtStorageLocation.h>
#include <quill/tarn/storage/bytes/Deflate.h>

namespace Jt {

/// Bytes that can be read anywhere, by several threads at once.
class ByteSource : public RefCounted {
  public:
    /// Opens what a location names. Raises with the reason.
    static SharedPtr<ByteSource> open(const JtStorageLocation* location);
    static SharedPtr<ByteSource> ofBytes(Bytes&& bytes);

    std::uint64_t size() const { return _size; }
    /// Raises when there aren't that many any more.
    virtual void read(std::uint64_t from, std::uint8_t* to, std::size_t count) const = 0;
    /// Whether both are one file, whatever its names are.
    virtual bool isSame(const ByteSource& other) const { return this == &other; }
    /// A number that all sources of one file have. Others may have it too.
    virtual std::uint64_t place() const { return reinterpret_cast<std::uintptr_t>(this); }
    /// Whether the bytes may go before this object does.
    virtual bool isBorrowed() const { return false; }

  protected:
    std::uint64_t _size = 0;
};

} // namespace Jt
