/*
 * Reads words, lines, quoted texts and numbers from the open file for parser callbacks, and looks
 * up values in the items that no pattern took. The getNext and skipNext overloads for characters
 * and numbers share the template read, while those for texts go to readWord or readLine. These
 * readers work on one common file position; the word and number readers put back the character
 * that ended a value, so the next read starts with it. getLast leaves the file alone and searches
 * _unused.
 */
#include <quill/config/parser/_VorParser.h>
#include <quill/config/values/NumberText.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

using namespace quill;

// What callbacks take from the file and from the unused items.

namespace {

// The range '\t' to '\r' takes in line feed, vertical tab and form feed too. EOF is negative and
// so no space, which ends the loops that skip spaces.
bool isSpace(int c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

// Leaves text as it was when the bytes cannot be converted.
bool toText(const std::string& bytes, VorString& text) {
    JtString converted;
    if (!converted.setUtf8(bytes)) return false;
    text = toVorString(converted);
    return true;
}

// The last text, character or number in an item
bool findLast(const std::string& item, VorString& text) {
    // Only blanks part the words here. Without a blank before the word find_last_of gives npos,
    // and adding 1 wraps to 0, the start of the item. In "part M6 " last is 6 and begin is 5,
    // which yields "M6".
    const std::size_t last = item.find_last_not_of(' ');
    if (last == std::string::npos) return false;
    const std::size_t begin = item.find_last_of(' ', last) + 1;
    return toText(item.substr(begin, last + 1 - begin), text);
}
bool findLast(const std::string& item, char& character) {
    if (item.empty()) return false;
    character = item.back();
    return true;
}
template <class T> bool findLast(const std::string& item, T& number) {
    constexpr bool real = std::is_floating_point_v<T>;
    const char* const characters = real ? "0123456789+-.eE" : "0123456789";
    // Finds the last run of number characters, whatever follows it. In "bolt -12 mm" an integer
    // search ends at the 2 and begins at the 1; the sign, which is not in the integer set, is then
    // taken in by stepping back once, giving "-12".
    const std::size_t end = item.find_last_of(characters);
    if (end == std::string::npos) return false;
    std::size_t begin = item.find_last_not_of(characters, end) + 1;
    if (!real && begin > 0 && (item[begin - 1] == '+' || item[begin - 1] == '-')) --begin;
    return parseLeading(std::string_view(item).substr(begin, end + 1 - begin), number);
}

} // namespace

bool _VorParser::readWord(std::string& word) {
    word.clear();
    int c = nextChar();
    while (isSpace(c)) c = nextChar();
    for (; c != EOF && !isSpace(c); c = nextChar()) word += char(c);
    // The space stays in the file, so a readLine after this gets the rest of the same line and not
    // the next one. At the end of the file c is EOF and putBack does nothing, which also covers a
    // null _file.
    putBack(c);
    return !word.empty();
}

bool _VorParser::readLine(std::string& line) {
    line.clear();
    int c = nextChar();
    // An empty line still counts as read; only the end of the file before the first character
    // makes this fail.
    const bool any = c != EOF;
    for (; c != EOF && c != '\n'; c = nextChar()) line += char(c);
    if (!line.empty() && line.back() == '\r') line.pop_back();
    return any;
}

// A value may stand on the next line, but a name there is left to its own value.
int _VorParser::nextVisible(bool& sameLine) {
    sameLine = true;
    int c = nextChar();
    for (; isSpace(c); c = nextChar()) sameLine = sameLine && c != '\n';
    return c;
}

// Skips anything before the opening quote as long as it is on the current line. Once a line end
// was passed, the first visible character must itself be the quote; otherwise it is put back for
// whoever reads next.
bool _VorParser::readQuoted(std::string& text) {
    text.clear();
    bool sameLine = true;
    int c = nextVisible(sameLine);
    while (sameLine && c != '"' && c != '\n' && c != EOF) c = nextChar();
    if (c != '"') {
        putBack(c);
        return false;
    }
    // Line ends inside the quotes become part of the text, and a backslash has no special meaning.
    // If the file ends before the closing quote, the answer is false although text holds what was
    // read.
    for (c = nextChar(); c != EOF && c != '"'; c = nextChar()) text += char(c);
    return c == '"';
}

template <class T> bool _VorParser::readNumber(T& number, bool inWord) {
    std::string text;
    // Judges a character by what text already holds, so the answer changes as the number grows.
    const auto fits = [&text](int c) {
        return c != EOF && continuesNumber(text, char(c), std::is_floating_point_v<T>);
    };
    bool sameLine = true;
    // Characters that cannot start a number are skipped. With inWord the skipping stops at the
    // next space, or at once if the word is on a later line; without it the search runs on over
    // lines to the end of the file.
    int c = nextVisible(sameLine);
    while (c != EOF && !fits(c) && !(inWord && (isSpace(c) || !sameLine))) c = nextChar();
    for (; fits(c); c = nextChar()) text += char(c);
    putBack(c);
    return parseLeading(text, number);
}

bool _VorParser::readNumberInWord(int& number) { return readNumber(number, true); }
bool _VorParser::readNumberInWord(float& number) { return readNumber(number, true); }

template <class T> bool _VorParser::read(T& value) {
    if constexpr (std::is_same_v<T, char>) {
        // A character is taken raw, so blanks and line ends count, unlike for numbers.
        const int c = nextChar();
        if (c != EOF) value = char(c);
        return c != EOF;
    } else {
        return readNumber(value, false);
    }
}

template <class T> int _VorParser::next(const char* parameter, T& value) {
    Call call(this, className, "getNext");
    if (call) call.out(parameter, value);
    return call.status(read(value));
}
int _VorParser::getNext(char& charToGet) { return next("charToGet", charToGet); }
int _VorParser::getNext(double& doubleToGet) { return next("doubleToGet", doubleToGet); }
int _VorParser::getNext(float& floatToGet) { return next("floatToGet", floatToGet); }
int _VorParser::getNext(long& longToGet) { return next("longToGet", longToGet); }
int _VorParser::getNext(int& integerToGet) { return next("integerToGet", integerToGet); }

int _VorParser::getNext(VorString& stringToGet, int fullLine) {
    Call call(this, className, "getNext");
    if (call) {
        call.out("stringToGet", stringToGet);
        call.in("fullLine", fullLine);
    }
    std::string text;
    // Cleared before reading, so a failed read or conversion leaves an empty string.
    stringToGet.clear();
    return call.status((fullLine ? readLine(text) : readWord(text)) && toText(text, stringToGet));
}

// The argument picks the type to read and then serves as scratch space; as a copy, it leaves the
// caller's variable alone. Skipping stops at the first failure, and a count of zero or less reads
// nothing and succeeds.
template <class T> int _VorParser::skip(T type, int numItems) {
    Call call(this, className, "skipNext");
    if (call) {
        call.in("type", type);
        call.in("numItems", numItems);
    }
    bool ok = true;
    for (int i = 0; ok && i < numItems; ++i) ok = read(type);
    return call.status(ok);
}
int _VorParser::skipNext(char type, int numItems) { return skip(type, numItems); }
int _VorParser::skipNext(double type, int numItems) { return skip(type, numItems); }
int _VorParser::skipNext(float type, int numItems) { return skip(type, numItems); }
int _VorParser::skipNext(long type, int numItems) { return skip(type, numItems); }
int _VorParser::skipNext(int type, int numItems) { return skip(type, numItems); }

int _VorParser::skipNext(VorString& type, int fullLine, int numItems) {
    Call call(this, className, "skipNext");
    if (call) {
        call.in("type", type);
        call.in("fullLine", fullLine);
        call.in("numItems", numItems);
    }
    std::string text;
    bool ok = true;
    // Only text is written; type merely selects this overload.
    for (int i = 0; ok && i < numItems; ++i) ok = fullLine ? readLine(text) : readWord(text);
    return call.status(ok);
}

template <class T> int _VorParser::last(const char* parameter, T& value) {
    Call call(this, className, "getLast");
    if (call) call.out(parameter, value);
    value = T();
    // Goes from the newest item to the oldest and passes over those without a value of the wanted
    // kind. With "size 5" and then "mm" stored, an integer request gets 5. If none fits, value
    // keeps the default set above.
    for (auto item = _unused.rbegin(); item != _unused.rend(); ++item)
        if (findLast(*item, value)) return call.status(1);
    return call.status(0);
}
int _VorParser::getLast(VorString& stringToGet) { return last("stringToGet", stringToGet); }
int _VorParser::getLast(char& charToGet) { return last("charToGet", charToGet); }
int _VorParser::getLast(double& doubleToGet) { return last("doubleToGet", doubleToGet); }
int _VorParser::getLast(float& floatToGet) { return last("floatToGet", floatToGet); }
int _VorParser::getLast(long& longToGet) { return last("longToGet", longToGet); }
int _VorParser::getLast(int& integerToGet) { return last("integerToGet", integerToGet); }
