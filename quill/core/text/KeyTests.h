#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <algorithm>

// Comparisons for loops over many keys: no text is built for the plain literals.

namespace quill {

inline bool beginsWith(const JtString& text, const JtString& start) {
    return text.size() >= start.size() && std::equal(start.begin(), start.end(), text.begin());
}
inline bool beginsWith(const JtString& text, std::string_view ascii) {
    return text.size() >= int(ascii.size()) && std::equal(ascii.begin(), ascii.end(), text.begin());
}
inline bool beginsWith(const JtString& text, const char* ascii) {
    return beginsWith(text, std::string_view(ascii));
}
inline bool is(const JtString& text, std::string_view ascii) {
    return text.size() == int(ascii.size()) && beginsWith(text, ascii);
}

} // namespace quill
