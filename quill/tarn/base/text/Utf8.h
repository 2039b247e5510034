#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Jt {

/// Writes the UTF-16 form, which never has more units than the text has bytes, and answers its end. Null at
/// the first malformed sequence.
unsigned short* utf8ToUtf16(std::string_view utf8, unsigned short* out);

/// Appends the UTF-16 form. False at the first malformed sequence; what stood in `out` stays, nothing is
/// added.
bool utf8ToUtf16(std::string_view utf8, std::vector<unsigned short>& out);

/// Appends the UTF-8 form. False at a lone surrogate, with nothing added.
bool utf16ToUtf8(const unsigned short* units, std::size_t count, std::string& out);

} // namespace Jt
