#pragma once

#include <quill/core/VorString.h>
#include <quill/tarn/base/text/JtString.h>

#include <vector>

class JtGUID;

// Small tools for texts that hold several values, and for texts in quotes.

namespace quill {

/// Which characters take a backslash besides the backslash itself.
enum EscapeFlags : int { escapeNothingElse = 0, escapeEquals = 1, escapeComma = 2 };

JtString escapeString(const JtString& text, int flags);
/// False when the text holds a backslash that starts none of the chosen escapes; it stays as it is.
bool unescapeString(const JtString& text, JtString& out, int flags);

/// Appends every piece, the empty ones too.
void splitString(const JtString& text, const JtString& separator, std::vector<JtString>& out);
/// Appends the pieces between separators that have no backslash of their own before them. The pieces keep
/// their backslashes; a separator at the very start belongs to the first piece, one at the end adds none.
void splitEscapedString(const JtString& text, JtString::Unit separator, std::vector<JtString>& out);

/// The text behind the first quote, without the closing one; false when there is no quote.
bool unquoteString(const JtString& text, JtString::Unit quote, JtString& out);

/// The upper-case partner of one code unit, after a fixed table: the same on every machine and in every
/// release.
JtString::Unit upperCaseUnit(JtString::Unit unit);
JtString upperCase(const JtString& text);
bool equalIgnoringCase(const JtString& a, const JtString& b);

/// GUIDs without braces.
JtString guidToPlainString(const JtGUID& guid);
bool plainStringToGuid(const JtString& text, JtGUID& guid);

} // namespace quill
