#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <algorithm>

// Comparisons of keys from a file with plain literals, for loops over many properties: no text is built for
// them.

namespace quill {

inline bool beginsWith(const JtString& text, std::string_view ascii) {
    return text.size() >= int(ascii.size()) && std::equal(ascii.begin(), ascii.end(), text.begin());
}
inline bool is(const JtString& text, std::string_view ascii) {
    return text.size() == int(ascii.size()) && beginsWith(text, ascii);
}

} // namespace quill
