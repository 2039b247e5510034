/*
 * Splits, joins and compares texts as sequences of words. Splitting and suffix matching both take
 * words off the back through cutLastWord, which shortens the caller's view.
 */
#include <quill/config/parser/WordPatterns.h>

#include <algorithm>

namespace quill {
namespace {

// Takes the last word off the text; empty when there is none.
std::string_view cutLastWord(std::string_view& text, std::string_view delimiters) {
    // If only delimiters are left, npos + 1 wraps to 0 and the text becomes empty, which ends the
    // callers' loops. "a b " yields "b" and leaves "a ".
    text = text.substr(0, text.find_last_not_of(delimiters) + 1);
    const std::size_t start = text.find_last_of(delimiters) + 1;
    const std::string_view word = text.substr(start);
    text = text.substr(0, start);
    return word;
}

} // namespace

std::vector<std::string> splitWords(std::string_view text, std::string_view delimiters) {
    std::vector<std::string> words;
    // Without this check the whole text would come back as one word.
    if (delimiters.empty()) return words;
    for (auto word = cutLastWord(text, delimiters); !word.empty(); word = cutLastWord(text, delimiters))
        words.emplace_back(word);
    std::ranges::reverse(words);
    return words;
}

std::string joinWords(std::span<const std::string> words, std::string_view delimiters) {
    std::string text;
    for (const std::string& word : words) {
        text += word;
        // The delimiter follows the last word too: "a" and "b" with a blank give "a b ".
        text += delimiters.substr(0, 1);
    }
    return text;
}

bool matchesPattern(std::string_view pattern, std::string_view text, std::string_view delimiters) {
    return !pattern.empty() && !text.empty() &&
           splitWords(pattern, delimiters) == splitWords(text, delimiters);
}

int matchedWords(std::string_view pattern, const std::vector<std::string>& text,
                 std::string_view delimiters) {
    // Counts from the back: "b c" against a, b, c compares c, then b, and returns 2. The size is
    // tested before the index is used, so a pattern longer than the text gives 0.
    std::size_t count = 0;
    for (auto word = cutLastWord(pattern, delimiters); !word.empty(); word = cutLastWord(pattern, delimiters))
        if (++count > text.size() || text[text.size() - count] != word) return 0;
    return int(count);
}

} // namespace quill
