#include <quill/core/text/TextTools.h>

#include <quill/core/text/StringConstants.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/JtGUID.h>

#include <algorithm>

namespace quill {
namespace {

constexpr JtString::Unit backslash = '\\';

bool isEscaped(JtString::Unit unit, int flags) {
    return unit == backslash || (unit == '=' && (flags & escapeEquals)) ||
           (unit == ',' && (flags & escapeComma));
}

} // namespace

JtString upperCase(const JtString& text) {
    JtString out;
    out.reserve(std::size_t(text.size()));
    for (const JtString::Unit unit : text) out.append(upperCaseUnit(unit));
    return out;
}

bool equalIgnoringCase(const JtString& a, const JtString& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](JtString::Unit x, JtString::Unit y) {
        return upperCaseUnit(x) == upperCaseUnit(y);
    });
}

JtString escapeString(const JtString& text, int flags) {
    JtString out;
    for (const JtString::Unit unit : text) {
        if (isEscaped(unit, flags)) out.append(backslash);
        out.append(unit);
    }
    return out;
}

bool unescapeString(const JtString& text, JtString& out, int flags) {
    JtString plain;
    bool ok = true;
    for (int i = 0; i < text.size(); ++i) {
        if (text[i] == backslash) {
            if (isEscaped(text[i + 1], flags))
                ++i;
            else
                ok = false;
        }
        plain.append(text[i]);
    }
    out = plain;
    return ok;
}

void splitString(const JtString& text, const JtString& separator, std::vector<JtString>& out) {
    int from = 0;
    if (!separator.empty())
        for (int hit; (hit = text.find(separator, from)) >= 0; from = hit + separator.size())
            out.push_back(text.part(from, hit - from));
    out.push_back(text.part(from));
}

void splitEscapedString(const JtString& text, JtString::Unit separator, std::vector<JtString>& out) {
    int from = 0;
    bool escaped = !text.empty() && text[0] == backslash;
    for (int i = 1; i < text.size(); ++i) {
        if (text[i] == separator && !escaped) {
            out.push_back(text.part(from, i - from));
            from = i + 1;
        }
        escaped = text[i] == backslash && !escaped;
    }
    if (from < text.size()) out.push_back(text.part(from));
}

bool unquoteString(const JtString& text, JtString::Unit quote, JtString& out) {
    const int first = text.find(quote), last = text.findLast(quote);
    const int end = last > first && last == text.size() - 1 ? last : text.size();
    out = text.part(first + 1, end - first - 1);
    return first >= 0;
}

JtString guidToPlainString(const JtGUID& guid) {
    const JtString text = guid.toString();
    return text.part(1, text.size() - 2);
}

bool plainStringToGuid(const JtString& text, JtGUID& guid) {
    try {
        guid = JtGUID::fromString("{" + text + "}");
        return true;
    } catch (const Jt::StdException&) {
        return false;
    }
}

} // namespace quill
