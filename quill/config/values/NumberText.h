#pragma once

#include <quill/core/text/Numbers.h>

#include <string>
#include <string_view>
#include <type_traits>

// Numbers that other text may follow.

namespace quill {

/// Whether the text, the start of a number or nothing yet, may go on with this character.
bool continuesNumber(std::string_view number, char next, bool real);

inline bool parse(const JtString& text, int& number) { return parseInt(text, number, 10); }
inline bool parse(const JtString& text, long& number) { return parseInt64(text, number, 10); }
inline bool parse(const JtString& text, float& number) { return parseFloat(text, number); }
inline bool parse(const JtString& text, double& number) { return parseDouble(text, number); }

/// Reads the number that a text begins with. Without one, or with one that the type can't hold, it becomes 0.
template <class T> bool parseLeading(std::string_view text, T& number) {
    std::size_t length = 0;
    while (length < text.size() &&
           continuesNumber(text.substr(0, length), text[length], std::is_floating_point_v<T>))
        ++length;
    if (parse(JtString(text.substr(0, length)), number)) return true;
    number = 0;
    return false;
}

} // namespace quill
