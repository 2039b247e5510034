#pragma once

#include <array>
#include <charconv>
#include <map>
#include <string>
#include <string_view>
#include <vector>

// The little XML in which a node's visuals are stored, UTF-8 both ways, with numbers that know no locale.

namespace quill {

/// Goes from tag to tag. It reads what XMLWriter writes, a declaration, and tags that close themselves after
/// their attributes; what is no tag is passed by. The caller keeps the text.
class XMLReader {
  public:
    explicit XMLReader(std::string_view text) : _rest(text) {}

    bool next();                                   ///< false at the end of the text
    bool nextChild() { return next() && !_isEnd; } ///< false also at any end tag
    void skipEndTag();                             ///< of an element without children

    std::string_view getName() const { return _name; }
    bool isEndTag() const { return _isEnd; }
    bool isEmptyElement() const { return _isEmpty; } ///< the start tag closes itself
    std::string readText();                          ///< up to the next tag

    const std::string* getAttribute(std::string_view name) const; ///< null when the tag has none
    /// The number that the value begins with; 0 and false without one.
    template <class T> bool getAttribute(std::string_view name, T& value) const {
        std::string_view text = valueOf(name);
        value = 0;
        return takeNumber(text, value);
    }
    /// Only when the value begins with just so many numbers.
    template <class T, std::size_t N>
    void getAttribute(std::string_view name, std::array<T, N>& values) const {
        std::string_view text = valueOf(name);
        std::array<T, N> read{};
        for (T& value : read)
            if (!takeNumber(text, value)) return;
        if (T more; !takeNumber(text, more)) values = read;
    }

  private:
    std::string_view takeChunk();
    void takeAttributes(std::string_view text);
    std::string_view valueOf(std::string_view name) const;

    template <class T> static bool takeNumber(std::string_view& text, T& value) {
        while (!text.empty() && std::string_view(" \t\r\n").find(text[0]) != text.npos) text.remove_prefix(1);
        if (text.starts_with('+')) text.remove_prefix(1);
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
        text.remove_prefix(std::size_t(end - text.data()));
        return error == std::errc();
    }

    std::string_view _rest, _name;
    std::map<std::string_view, std::string> _attributes;
    bool _isEnd = false, _isEmpty = false;
};

/// Every element gets a start and an end tag, and nothing stands between tags.
class XMLWriter {
  public:
    void startElement(const char* name);
    void writeAttribute(const char* name, std::string_view value);
    void writeAttribute(const char* name, int value) { writeAttribute(name, textOf(value)); }
    void writeAttribute(const char* name, double value) { writeAttribute(name, textOf(value, 8)); }
    template <class T, std::size_t N> void writeAttribute(const char* name, const std::array<T, N>& values) {
        std::string text = textOf(values[0]);
        for (std::size_t i = 1; i < N; ++i) text.append(" ").append(textOf(values[i]));
        writeAttribute(name, text);
    }
    void writeText(std::string_view text);
    void endElement();

    const std::string& str() const { return _out; }

  private:
    static std::string textOf(int value) { return std::to_string(value); }
    static std::string textOf(double value, int digits = 6);
    void closeStartTag();
    void escape(std::string_view text);

    std::string _out;
    std::vector<const char*> _openElements;
    bool _startTagOpen = false;
};

} // namespace quill
