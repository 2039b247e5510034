#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

// How the parser compares texts: word by word, whatever stands between the words.

namespace quill {

/// Without delimiters there are no words.
std::vector<std::string> splitWords(std::string_view text, std::string_view delimiters);

/// The same text for the same words, whatever stood between them
std::string joinWords(std::span<const std::string> words, std::string_view delimiters);

/// Whether a text is a pattern. Empty ones match nothing.
bool matchesPattern(std::string_view pattern, std::string_view text, std::string_view delimiters);

/// The number of words in the pattern when the text ends in just these, else 0.
int matchedWords(std::string_view pattern, const std::vector<std::string>& text, std::string_view delimiters);

} // namespace quill
