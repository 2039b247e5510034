#pragma once

#include <iosfwd>
#include <string>
#include <string_view>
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

    int length() const { return size() + 1; }
    int size() const { return _units.empty() ? 0 : int(_units.size()) - 1; }
    bool empty() const { return size() == 0; }
    const Unit* data() const { return _units.empty() ? &s_zero : _units.data(); } ///< ends in a zero unit
    Unit operator[](int i) const { return data()[i]; }
    const Unit* begin() const { return data(); }
    const Unit* end() const { return data() + size(); }

    bool set(const Unit* units, int count); ///< count may be 0; false for null units with a count above it
    bool set(const Unit* text);             ///< up to its closing zero
    bool setUtf8(std::string_view utf8);    ///< false and unchanged when it is not UTF-8
    bool clear();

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

    bool operator==(const JtString& other) const;
    bool operator<(const JtString& other) const; ///< unit by unit

  private:
    static const Unit s_zero;
    std::vector<Unit> _units; // with the closing zero, or nothing at all
};

JtString operator+(const JtString& a, const JtString& b);
std::ostream& operator<<(std::ostream& out, const JtString& text);

template <> struct std::hash<JtString> {
    std::size_t operator()(const JtString& text) const noexcept;
};
