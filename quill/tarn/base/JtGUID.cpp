/*
 * Makes, prints and reads sixteen-byte identifiers. Printing and reading walk the same pattern,
 * where each x takes one hex digit and the braces and hyphens are fixed, so what toString() writes
 * fromString() reads back.
 */
#include <quill/tarn/base/JtGUID.h>

#include <quill/tarn/base/Errors.h>

#include <random>

namespace {

constexpr std::string_view pattern = "{xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx}";

int hexDigit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'A' && c <= 'F') return c - 'A' + 10;
    if (c >= 'a' && c <= 'f') return c - 'a' + 10;
    return -1;
}

} // namespace

bool JtGUID::createGUID() {
    // Filled aside, so a random source that throws halfway leaves the old value whole.
    std::array<std::uint8_t, 16> bytes;
    try {
        std::random_device random;
        for (std::size_t i = 0; i < bytes.size(); i += 4) {
            const std::uint32_t word = random();
            for (std::size_t k = 0; k < 4; ++k) bytes[i + k] = std::uint8_t(word >> 8 * k);
        }
    } catch (const std::exception&) {
        return false;
    }
    bytes[6] = (bytes[6] & 0x0F) | 0x40; // RFC 4122: a random one
    bytes[8] = (bytes[8] & 0x3F) | 0x80;
    _bytes = bytes;
    return true;
}

JtString JtGUID::toString() const {
    std::string text(pattern);
    std::size_t digit = 0;
    for (char& c : text)
        if (c == 'x') {
            // An even digit takes the high half of its byte and an odd one the low half: 0xA7
            // gives "A", then "7".
            c = "0123456789ABCDEF"[_bytes[digit / 2] >> (digit % 2 ? 0 : 4) & 0xF];
            ++digit;
        }
    return JtString(std::string_view(text));
}

JtGUID JtGUID::fromString(std::string_view text) {
    if (text.size() != pattern.size()) Jt::throwStdException(JtARGUMENT);
    JtGUID guid;
    std::size_t digit = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (pattern[i] != 'x') {
            if (text[i] != pattern[i]) Jt::throwStdException(JtARGUMENT);
            continue;
        }
        const int value = hexDigit(text[i]);
        if (value < 0) Jt::throwStdException(JtARGUMENT);
        std::uint8_t& byte = guid._bytes[digit++ / 2];
        // The first digit is pushed up by the second: for "a7" the byte goes from 0 to 0x0A to
        // 0xA7.
        byte = std::uint8_t(byte << 4 | value);
    }
    return guid;
}
