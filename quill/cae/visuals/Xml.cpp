/*
 * Reads and writes a small XML dialect without building a tree. The reader cuts its text from the
 * front, tag by tag; next() replaces the attributes, so pointers to their values last only until
 * then. The writer appends to one string and leaves a start tag open for attributes, until text, a
 * child or the end tag closes it.
 */
#include <quill/cae/visuals/Xml.h>

#include <quill/core/Words.h>
#include <quill/tarn/base/text/Digits.h>

#include <algorithm>
#include <span>
#include <utility>

namespace quill {
namespace {

constexpr std::size_t none = std::string_view::npos;
// The last one is only read, and only in attributes.
constexpr Word<char> escapes[] = {{'<', "&lt;"}, {'"', "&quot;"}, {'&', "&amp;"}, {' ', "%20"}};

std::string_view trimmed(std::string_view text, const char* blanks) {
    const std::size_t first = text.find_first_not_of(blanks);
    return first == none ? std::string_view() : text.substr(first, text.find_last_not_of(blanks) + 1 - first);
}

/// What stands before the place, or all; the character there goes too.
std::string_view take(std::string_view& text, std::size_t place) {
    const std::string_view before = text.substr(0, place);
    // With no place found, `before` is the whole text, and one more would go past its end; hence
    // the min.
    text.remove_prefix(std::min(text.size(), before.size() + 1));
    return before;
}

std::string unescaped(std::string_view text, std::span<const Word<char>> words) {
    std::string plain;
    while (!text.empty()) {
        // One pass, so nothing is decoded twice: "&amp;lt;" gives '&', then "lt;" is copied, which
        // makes "&lt;" and not "<".
        const auto word =
            std::ranges::find_if(words, [&](auto& each) { return text.starts_with(each.text); });
        plain += word == words.end() ? text[0] : word->value;
        text.remove_prefix(word == words.end() ? 1 : std::string_view(word->text).size());
    }
    return plain;
}

} // namespace

// Up to the next '>', but for those between the quotes of a start tag.
std::string_view XMLReader::takeChunk() {
    const std::size_t first = _rest.find_first_not_of("\n\r ");
    _rest.remove_prefix(std::min(first, _rest.size()));
    std::size_t from = 0;
    // XMLWriter leaves '>' as it is, so one inside a value must not end the tag: in <a t="x>y">
    // the search for the end starts behind the second quote.
    if (_rest.starts_with('<') && !_rest.starts_with("</"))
        for (std::size_t quote; (quote = _rest.find_first_of("\">", from)) != none && _rest[quote] == '"';) {
            const std::size_t closing = _rest.find('"', quote + 1);
            if (closing == none) break;
            from = closing + 1;
        }
    return trimmed(take(_rest, _rest.find('>', from)), "\n\r ");
}

bool XMLReader::next() {
    _attributes.clear();
    while (!_rest.empty()) {
        std::string_view chunk = takeChunk();
        if (chunk.starts_with("<?xml ")) continue;
        // A '/' in front is an end tag whose '<' readText has already taken.
        _isEnd = chunk.starts_with('/') || chunk.find("</") != none;
        if (_isEnd) {
            _name = chunk.substr(std::min(chunk.find_first_not_of("</"), chunk.size()));
            return true;
        }
        if (!chunk.starts_with('<')) continue;
        _name = take(chunk, chunk.find(' ')).substr(1);
        takeAttributes(chunk);
        return true;
    }
    return false;
}

void XMLReader::takeAttributes(std::string_view text) {
    for (std::size_t equals; (equals = text.find('=')) != none;) {
        const std::string_view name = trimmed(take(text, equals), " ");
        take(text, text.find('"'));
        // Taking the value out here keeps an '=' inside it from looking like another attribute. Of
        // two attributes with one name, the later wins.
        _attributes[name] = unescaped(take(text, text.find('"')), escapes);
    }
    _isEmpty = trimmed(text, " ") == "/";
}

void XMLReader::skipEndTag() {
    // An empty element has no end tag, and next() would swallow the tag that follows.
    if (!_isEmpty) next();
}

std::string XMLReader::readText() {
    // Leaves out the last escape, so "%20" in a text stays as it stands.
    return _isEmpty ? "" : unescaped(take(_rest, _rest.find('<')), std::span(escapes).first(3));
}

const std::string* XMLReader::getAttribute(std::string_view name) const {
    const auto found = _attributes.find(name);
    return found == _attributes.end() ? nullptr : &found->second;
}

std::string_view XMLReader::valueOf(std::string_view name) const {
    const std::string* value = getAttribute(name);
    return value ? std::string_view(*value) : "";
}

void XMLWriter::closeStartTag() {
    if (std::exchange(_startTagOpen, false)) _out += '>';
}

void XMLWriter::escape(std::string_view text) {
    // Blanks are written plainly; the table's word for them serves the reader alone.
    for (const char c : text)
        if (const char* word = c == ' ' ? nullptr : wordOf(escapes, c))
            _out += word;
        else
            _out += c;
}

std::string XMLWriter::textOf(double value, int digits) {
    return std::string(Jt::Digits(value, std::chars_format::general, digits));
}

void XMLWriter::startElement(const char* name) {
    closeStartTag();
    _out.append("<").append(name);
    // Only the pointer is kept, so the name must live until its endElement.
    _openElements.push_back(name);
    _startTagOpen = true;
}

void XMLWriter::writeAttribute(const char* name, std::string_view value) {
    _out.append(" ").append(name).append("=\"");
    escape(value);
    _out += '"';
}

void XMLWriter::writeText(std::string_view text) {
    closeStartTag();
    escape(text);
}

void XMLWriter::endElement() {
    closeStartTag();
    // Needs an element that is still open; back() has no answer for an empty list.
    _out.append("</").append(_openElements.back()).append(">");
    _openElements.pop_back();
}

} // namespace quill
