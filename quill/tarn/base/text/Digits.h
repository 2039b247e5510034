#pragma once

#include <charconv>
#include <iterator>
#include <string_view>

namespace Jt {

/// A number as text, with "." as decimal point whatever locale the host has set. It asks for no memory.
class Digits {
  public:
    /// The shortest text that reads back as the same number
    template <class T> explicit Digits(T number) { end(std::to_chars(_text, std::end(_text), number)); }
    Digits(double number, std::chars_format form, int precision) {
        end(std::to_chars(_text, std::end(_text), number, form, precision));
    }
    operator std::string_view() const { return {_text, _size}; }

  private:
    void end(std::to_chars_result written) { _size = std::size_t(written.ptr - _text); }

    char _text[330]; // the largest double without an exponent has 309 digits
    std::size_t _size;
};

} // namespace Jt
