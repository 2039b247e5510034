#pragma once

#include <cstring>
#include <iosfwd>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Jt {
template <class C> using String = std::basic_string<C>; // 8-bit text: UTF-8 unless said otherwise
} // namespace Jt

/// UTF-16 text. Its length counts the closing zero, so an empty text has the length 1. Positions count code
/// units; a count of -1 means "the rest".
class JtString {
  public:
    using Unit = unsigned short;

    JtString() = default;
    JtString(const char* utf8) { setUtf8(utf8 ? std::string_view(utf8) : std::string_view()); }
    explicit JtString(std::string_view utf8) { setUtf8(utf8); }
    explicit JtString(const Unit* text) { set(text); }
    JtString(const Unit* units, int count) { set(units, count); }
    JtString(const JtString& other) { set(other._units, other._size); }
    JtString(JtString&& other) noexcept { swap(other); }
    JtString& operator=(const JtString& other) { return set(other._units, other._size), *this; }
    JtString& operator=(JtString&& other) noexcept { return JtString(std::move(other)).swap(*this), *this; }
    ~JtString() {
        if (_room) delete[] _units;
    }
    void swap(JtString& other) noexcept {
        std::swap(_units, other._units);
        std::swap(_size, other._size);
        std::swap(_room, other._room);
    }

    /// A text that looks at units of somebody else's until it is changed. They end in a zero behind `count`,
    /// and stay for as long as this text does, or one that it is moved to. Copies have units of their own.
    static JtString borrowing(const Unit* units, int count) {
        JtString text;
        text._units = const_cast<Unit*>(units);
        text._size = count;
        return text;
    }

    int length() const { return _size + 1; }
    int size() const { return _size; }
    bool empty() const { return _size == 0; }
    const Unit* data() const { return _units; } ///< ends in a zero unit
    Unit operator[](int i) const { return data()[i]; }
    const Unit* begin() const { return data(); }
    const Unit* end() const { return data() + size(); }

    bool set(const Unit* units, int count); ///< count may be 0; false for null units with a count above it
    bool set(const Unit* text);             ///< up to its closing zero
    bool setUtf8(std::string_view utf8);    ///< false and unchanged when it is not UTF-8
    bool clear();
    void reserve(std::size_t count); ///< room for so many units of text

    JtString& append(const JtString& other);
    JtString& append(std::string_view utf8); ///< unchanged when it is not UTF-8
    JtString& append(const char* utf8) { return append(std::string_view(utf8)); }
    JtString& append(const std::string& utf8) { return append(std::string_view(utf8)); }
    JtString& append(Unit unit);
    JtString& operator+=(const JtString& other) { return append(other); }

    int find(const JtString& text, int from = 0) const; ///< -1 when there is none
    int find(Unit unit, int from = 0) const;
    int findLast(Unit unit) const;
    bool contains(const JtString& text) const { return find(text) >= 0; }

    /// A range that doesn't lie in the text fails and leaves everything as it was.
    bool part(int start, int count, JtString& out) const;
    JtString part(int start, int count = -1) const; ///< empty for a bad range
    bool remove(int start, int count = -1);

    void replace(const JtString& from, const JtString& to); ///< everywhere
    void replace(Unit from, Unit to);

    std::string utf8() const; ///< lone surrogates become U+FFFD
    bool stringToMbs(std::string& buffer) const;

    bool operator==(const JtString& other) const {
        return _size == other._size && std::memcmp(_units, other._units, _size * sizeof(Unit)) == 0;
    }
    bool operator<(const JtString& other) const; ///< unit by unit

  private:
    void makeRoom(std::size_t count); // of its own, with some to spare when it has to grow
    void own(Unit* units, std::size_t count);
    void endAt(std::size_t count) { _units[_size = int(count)] = 0; }

    static constexpr Unit s_zero = 0;
    Unit* _units = const_cast<Unit*>(&s_zero);
    int _size = 0;
    int _room = 0; // with the closing zero; 0 while the units are not its own, and must not be written
};

JtString operator+(const JtString& a, const JtString& b);
std::ostream& operator<<(std::ostream& out, const JtString& text);

template <> struct std::hash<JtString> {
    std::size_t operator()(const JtString& text) const noexcept;
};
