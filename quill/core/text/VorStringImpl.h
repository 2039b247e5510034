#pragma once

#include <quill/core/VorString.h>
#include <quill/tarn/base/text/JtString.h>

/// What a VorString holds: a text that the core layer takes as it is.
class VorStringImpl : public JtString {
  public:
    using JtString::JtString;
    VorStringImpl(const JtString& text) : JtString(text) {}

    /// False leaves the text alone; `isUTF8` then tells whether the bytes were at fault.
    bool setString(const VorUTF8* text, bool* isUTF8);
    bool setString(const VorUTF16* text);
};

namespace quill {

/// The text as the core layer takes it.
inline const JtString& core(const VorString& text) {
    static const JtString none;
    return text.constImpl() ? *text.constImpl() : none;
}
VorString toVorString(const JtString& text);
VorString toVorString(const std::string& utf8);
inline std::string utf8(const VorString& text) { return core(text).utf8(); }

} // namespace quill
