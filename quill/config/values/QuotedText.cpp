/*
 * Cuts the quoted text out of a line and makes texts fit one line.
 */
#include <quill/config/values/QuotedText.h>

#include <quill/tarn/base/text/JtString.h>

#include <algorithm>

bool quill::betweenQuotes(const std::string& line, std::string& text) {
    const std::size_t first = line.find('"'), last = line.rfind('"');
    // No quote gives npos twice and a single one the same place twice, so this covers both.
    if (first == last) return false;
    text = line.substr(first + 1, last - first - 1);
    return JtString().setUtf8(text);
}

std::string quill::onOneLine(std::string text) {
    std::ranges::replace_if(text, [](char c) { return c == '\n' || c == '\r'; }, ' ');
    return text;
}
