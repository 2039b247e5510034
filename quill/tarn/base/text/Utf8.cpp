/*
 * Converts between UTF-8 and UTF-16 strictly: one malformed sequence or lone surrogate fails the
 * whole text. The pointer form of utf8ToUtf16() does the decoding and needs room for as many units
 * as there are bytes; the vector form makes that room and trims it afterwards. The forms that
 * append put the output back to its old size on failure.
 */
#include <quill/tarn/base/text/Utf8.h>

namespace Jt {
namespace {

constexpr char32_t malformed = 0xFFFFFFFF;

// Reads one character and moves `at` behind it. Overlong forms, surrogates and values past U+10FFFF count
// as malformed: each character has exactly one form.
char32_t readCharacter(std::string_view text, std::size_t& at) {
    const unsigned char lead = static_cast<unsigned char>(text[at]);
    // 0x80 to 0xBF only continue a character, 0xC0 and 0xC1 could only start overlong forms, and
    // 0xF5 and up would pass U+10FFFF.
    const int length = lead < 0x80   ? 1
                       : lead < 0xC2 ? 0
                       : lead < 0xE0 ? 2
                       : lead < 0xF0 ? 3
                       : lead < 0xF5 ? 4
                                     : 0;
    if (length == 0 || text.size() - at < std::size_t(length)) return malformed;

    // The mask drops the length bits of the lead byte: for three bytes it is 0x0F. E2 82 AC gives
    // 2, then 0x82, then 0x20AC.
    char32_t c = length == 1 ? lead : lead & (0x7F >> length);
    for (int i = 1; i < length; ++i) {
        const unsigned char next = static_cast<unsigned char>(text[at + i]);
        if ((next & 0xC0) != 0x80) return malformed;
        c = (c << 6) | (next & 0x3F);
    }
    // Indexed by length. E0 80 80 decodes to 0, which is below 0x800 and so overlong.
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    if (c < smallest[length] || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) return malformed;
    at += length;
    return c;
}

void writeCharacter(char32_t c, std::string& out) {
    if (c < 0x80) {
        out += char(c);
    } else if (c < 0x800) {
        // U+00E9 becomes C3 A9: the upper bits are 3, the lower six 0x29.
        out += {char(0xC0 | (c >> 6)), char(0x80 | (c & 0x3F))};
    } else if (c < 0x10000) {
        out += {char(0xE0 | (c >> 12)), char(0x80 | ((c >> 6) & 0x3F)), char(0x80 | (c & 0x3F))};
    } else {
        out += {char(0xF0 | (c >> 18)), char(0x80 | ((c >> 12) & 0x3F)), char(0x80 | ((c >> 6) & 0x3F)),
                char(0x80 | (c & 0x3F))};
    }
}

} // namespace

unsigned short* utf8ToUtf16(std::string_view utf8, unsigned short* out) {
    for (std::size_t at = 0; at < utf8.size();) {
        if (static_cast<unsigned char>(utf8[at]) < 0x80) {
            *out++ = static_cast<unsigned short>(utf8[at++]);
            continue;
        }
        const char32_t c = readCharacter(utf8, at);
        if (c == malformed) return nullptr;
        // 0xD7C0 is 0xD800 less 0x10000 >> 10, which saves a subtraction: U+1F600 gives D83D DE00.
        if (c >= 0x10000) {
            *out++ = static_cast<unsigned short>(0xD7C0 + (c >> 10));
            *out++ = static_cast<unsigned short>(0xDC00 | (c & 0x3FF));
        } else {
            *out++ = static_cast<unsigned short>(c);
        }
    }
    return out;
}

bool utf8ToUtf16(std::string_view utf8, std::vector<unsigned short>& out) {
    // An empty vector's data() may be null, and the result would then look like a failure.
    if (utf8.empty()) return true;
    const std::size_t before = out.size();
    out.resize(before + utf8.size());
    const unsigned short* const end = utf8ToUtf16(utf8, out.data() + before);
    out.resize(end ? std::size_t(end - out.data()) : before);
    return end != nullptr;
}

bool utf16ToUtf8(const unsigned short* units, std::size_t count, std::string& out) {
    const std::size_t before = out.size();
    out.reserve(before + count);
    for (std::size_t i = 0; i < count; ++i) {
        char32_t c = units[i];
        if (c >= 0xD800 && c < 0xE000) {
            // A second half that comes first, or a first half at the end of the units, is no pair.
            const bool pair = c < 0xDC00 && i + 1 < count && (units[i + 1] & 0xFC00) == 0xDC00;
            if (!pair) {
                out.resize(before);
                return false;
            }
            // Puts ten bits from each half together and steps over the second: D83D DE00 gives
            // 0x10000 + 0xF400 + 0x200, which is U+1F600.
            c = 0x10000 + ((c & 0x3FF) << 10) + (units[++i] & 0x3FF);
        }
        writeCharacter(c, out);
    }
    return true;
}

} // namespace Jt
