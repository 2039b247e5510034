/*
 * Converts between UTF-8 and UTF-16 for callers that bring their own buffers. Both directions
 * share convert(), which checks the pointers, has the whole source converted into a temporary, and
 * then either measures it or copies it. The destination is written only once everything is known
 * to fit, and after a failure the length is 0.
 */
#include <quill/tarn/base/text/UCS2Converter.h>

#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/text/Utf8.h>

#include <algorithm>
#include <limits>
#include <optional>

namespace Jt {
namespace {

template <class To, class From, class Convert>
bool convert(To* dstBegin, To* dstEnd, const From* srcBegin, const From* srcEnd, int& length,
             Convert&& whole) {
    length = 0;
    const bool measure = !dstBegin && !dstEnd;
    if ((!measure && (!dstBegin || dstEnd <= dstBegin)) || srcEnd < srcBegin || (!srcBegin && srcEnd)) {
        throwStdError(JtARGUMENT);
        return false;
    }
    // `whole` answers with an empty optional when the source is malformed.
    const auto text = whole(srcBegin, std::size_t(srcEnd - srcBegin));
    if (!text) {
        throwStdError(JtARGUMENT);
        return false;
    }
    // The closing zero needs room in the destination but is left out of the length: "ab" with its
    // zero takes 3 places and reports 2.
    const bool closed = srcEnd > srcBegin && srcEnd[-1] == 0;
    if (text->size() > std::size_t(std::numeric_limits<int>::max()) ||
        (!measure && text->size() > std::size_t(dstEnd - dstBegin))) {
        throwStdError(JtBUFFER_OVERFLOW);
        return false;
    }
    if (!measure) std::copy(text->begin(), text->end(), dstBegin);
    length = int(text->size()) - closed;
    return true;
}

} // namespace

bool UCS2ConvUTF8::MBStoUCS2(JtString::Unit* dstBegin, JtString::Unit* dstEnd, const char* srcBegin,
                             const char* srcEnd, int& length) {
    return convert(dstBegin, dstEnd, srcBegin, srcEnd, length, [](const char* text, std::size_t count) {
        std::optional<std::vector<JtString::Unit>> units(std::in_place);
        if (!utf8ToUtf16({text, count}, *units)) units.reset();
        return units;
    });
}

bool UCS2ConvUTF8::UCS2toMBS(char* dstBegin, char* dstEnd, const JtString::Unit* srcBegin,
                             const JtString::Unit* srcEnd, int& length) {
    return convert(dstBegin, dstEnd, srcBegin, srcEnd, length,
                   [](const JtString::Unit* text, std::size_t count) {
                       std::optional<std::string> bytes(std::in_place);
                       if (!utf16ToUtf8(text, count, *bytes)) bytes.reset();
                       return bytes;
                   });
}

} // namespace Jt
