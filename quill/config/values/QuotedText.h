#pragma once

#include <string>

// Texts that have a line of a file to themselves.

namespace quill {

/// What stands between the first and the last double quote of a line; false without two of them, or when it
/// is not UTF-8.
bool betweenQuotes(const std::string& line, std::string& text);

/// The text with blanks for its line ends, as it fits a line.
std::string onOneLine(std::string text);

} // namespace quill
