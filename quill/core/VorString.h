#pragma once

#include <quill/core/VorApi.h>

#include <cstddef>
#include <iosfwd>

using VorUTF8 = char;            ///< zero-terminated UTF-8
using VorUTF16 = unsigned short; ///< zero-terminated UTF-16 code units

class VorStringImpl;

/// The text of the whole interface. It goes in and out as UTF-8 or UTF-16; positions and lengths count UTF-16
/// code units. Text that comes out as a plain buffer is the caller's: VorEntityFactory::deleteMemory.
class QUILL_API VorString {
  public:
    VorString() noexcept {}
    VorString(const VorUTF8* text); ///< empty, with a warning, when the text is not UTF-8
    VorString(const VorUTF16* text);
    VorString(std::nullptr_t) noexcept {}
    VorString(const VorString& other);
    VorString(VorString&& other) noexcept : _impl(other._impl) { other._impl = nullptr; }
    ~VorString();

    VorString& operator=(const VorString& other);
    VorString& operator=(VorString&& other) noexcept;
    int setString(const VorUTF8* text); ///< 0 and unchanged when the text is not UTF-8
    int setString(const VorUTF16* text);
    int clear();

    int length() const;
    int isEmpty() const;
    int operator==(const VorString& other) const;
    int operator!=(const VorString& other) const { return !(*this == other); }
    int contains(const VorString& other) const;
    int find(const VorString& other, int startAt) const;         ///< -1 when there is none
    int subString(int startAt, VorString& out, int count) const; ///< a count of -1 takes the rest

    int remove(int startAt, int count);
    VorString& operator+=(const VorString& other);
    VorString operator+(const VorString& other) const;

    int getString(VorUTF8*& text, int& length) const;
    int getString(VorUTF16*& text, int& length) const; ///< null for an empty text

    static int isUTF8Encoded(const VorUTF8* text);

    const VorStringImpl* constImpl() const { return _impl; }
    VorStringImpl* impl();

  private:
    explicit VorString(VorStringImpl* impl) : _impl(impl) {}

    VorStringImpl* _impl = nullptr; // made when there is text to keep
};

QUILL_API std::ostream& operator<<(std::ostream& out, const VorString& text);
