#include <quill/core/text/Numbers.h>

#include <quill/core/text/TextTools.h>

#include <algorithm>
#include <cerrno>
#include <clocale>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <locale.h>

namespace quill {
namespace {

locale_t plainLocale() {
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", locale_t());
    return plain;
}

// Reads the whole text with one function of the C library; false when it is empty or anything is left.
template <class T, class F> bool readWhole(const JtString& text, T& value, bool& outOfRange, F read) {
    std::string utf8;
    if (text.empty() || !text.stringToMbs(utf8)) return false;
    const NumericLocaleGuard guard;
    char* end = nullptr;
    errno = 0;
    value = read(utf8, &end);
    outOfRange = errno == ERANGE;
    return end != utf8.c_str() && end == utf8.c_str() + utf8.size();
}

// The C library takes a leading 0 for an octal number; users mean a decimal one.
int baseOf(const std::string& text, int base) {
    const bool leadingZero = text.size() > 1 && text[0] == '0' && text[1] != 'x' && text[1] != 'X';
    return base == 0 && leadingZero ? 10 : base;
}

bool readInteger(const JtString& text, long long& value, int base) {
    bool outOfRange = false;
    return readWhole(text, value, outOfRange,
                     [base](const std::string& s, char** end) {
                         return std::strtoll(s.c_str(), end, baseOf(s, base));
                     }) &&
           !outOfRange;
}

template <class T> bool parseSigned(const JtString& text, T& out, int base) {
    out = 0;
    if (text.empty()) return false;
    long long value = 0;
    const bool ok = readInteger(text, value, base) && value >= std::numeric_limits<T>::min() &&
                    value <= std::numeric_limits<T>::max();
    out = ok ? T(value) : T(-1);
    return ok;
}

// Values too small for the type are good numbers; those too large are not.
template <class T> bool parseReal(const JtString& text, T& out, T (*read)(const char*, char**)) {
    out = 0;
    T value = 0;
    bool outOfRange = false;
    if (!readWhole(text, value, outOfRange,
                   [read](const std::string& s, char** end) { return read(s.c_str(), end); }))
        return false;
    if (outOfRange && std::isinf(value)) return false;
    out = value;
    return true;
}

template <class T, class F>
bool parseList(const JtString& text, const JtString& separator, std::vector<T>& out, F parse) {
    out.clear();
    if (text.empty()) return false;
    std::vector<JtString> pieces;
    splitString(text, separator, pieces);
    for (const JtString& piece : pieces)
        if (T value; parse(piece, value)) out.push_back(value);
    return !out.empty();
}

} // namespace

NumericLocaleGuard::NumericLocaleGuard() : _previous(uselocale(plainLocale())) {}
NumericLocaleGuard::~NumericLocaleGuard() { uselocale(static_cast<locale_t>(_previous)); }

bool parseInt(const JtString& text, int& out, int base) { return parseSigned(text, out, base); }
bool parseInt64(const JtString& text, std::int64_t& out, int base) { return parseSigned(text, out, base); }
bool parseDouble(const JtString& text, double& out) { return parseReal(text, out, std::strtod); }
bool parseFloat(const JtString& text, float& out) { return parseReal(text, out, std::strtof); }

bool parseUnsigned(const JtString& text, unsigned& out) {
    constexpr long long limit = std::numeric_limits<unsigned>::max();
    long long value = 0;
    const bool ok = readInteger(text, value, 0) && value >= -limit && value <= limit;
    out = ok ? unsigned(value) : 0; // a minus sign wraps around
    return ok;
}

bool parseIntList(const JtString& text, const JtString& separator, std::vector<int>& out) {
    return parseList(text, separator, out, [](auto& piece, int& v) { return parseInt(piece, v) && v >= 0; });
}
bool parseInt64List(const JtString& text, const JtString& separator, std::vector<std::int64_t>& out) {
    return parseList(text, separator, out,
                     [](auto& piece, std::int64_t& v) { return parseInt64(piece, v) && v >= 0; });
}
bool parseDoubleList(const JtString& text, const JtString& separator, std::vector<double>& out) {
    return parseList(text, separator, out, parseDouble);
}
bool parseFloatList(const JtString& text, const JtString& separator, std::vector<float>& out) {
    return parseList(text, separator, out, parseFloat);
}

vorencodingstream::vorencodingstream(std::ios_base::openmode mode) : std::stringstream(mode) {
    imbue(std::locale::classic());
}

vorencodingstream::vorencodingstream(const char* initialText) : std::stringstream(initialText) {
    imbue(std::locale::classic());
}

void byteSwapElements(unsigned char* data, std::size_t elementSize, std::size_t count) {
    for (; count > 0; --count, data += elementSize) std::reverse(data, data + elementSize);
}

} // namespace quill
