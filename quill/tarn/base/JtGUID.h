#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <array>
#include <cstdint>
#include <string_view>

/// Sixteen bytes that name something everywhere; all zero names nothing.
class JtGUID {
  public:
    JtGUID() = default;
    explicit JtGUID(const std::array<std::uint8_t, 16>& bytes) : _bytes(bytes) {}

    bool createGUID(); ///< a new one; false, and unchanged, without a source of random numbers
    bool isNull() const { return *this == JtGUID(); }
    const std::array<std::uint8_t, 16>& bytes() const { return _bytes; }

    JtString toString() const;                       ///< "{01234567-89AB-CDEF-0123-456789ABCDEF}"
    static JtGUID fromString(std::string_view text); ///< raises when the text is no GUID in braces
    static JtGUID fromString(const char* text) { return fromString(std::string_view(text)); }
    static JtGUID fromString(const JtString& text) { return fromString(std::string_view(text.utf8())); }

    auto operator<=>(const JtGUID&) const = default;

  private:
    std::array<std::uint8_t, 16> _bytes{};
};
