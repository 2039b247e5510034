/*
 * Turns numbers, references and general attributes into text and back. The functions that write
 * doubles share joined, and the parsers of references and attributes share Scanner, which moves
 * through the UTF-8 bytes from front to back. One side reads the fields in the order in which the
 * other writes them, so a change to a format has to be made on both.
 */
#include <quill/pmi/store/ValueTexts.h>

#include <quill/core/Message.h>
#include <quill/core/text/Numbers.h>
#include <quill/pmi/store/Keys.h>
#include <quill/tarn/base/text/Digits.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>
#include <string_view>
#include <vector>

namespace quill::pmi {
namespace {

JtString joined(std::span<const double> values, char separator, std::chars_format form, int precision) {
    JtString text;
    for (double value : values) {
        if (!text.empty()) text.append(JtString::Unit(separator));
        // Hosts mark what has no limit with the largest number. Rounded up, it could never be read again.
        const bool isLargest = form == std::chars_format::general && std::abs(value) > 1.797693134862315e308;
        // At 16 digits 1.7976931348623157e308 becomes 1.797693134862316e308, which is more than a
        // double can hold; the 17th digit keeps it in range.
        text.append(Jt::Digits(value, form, isLargest ? precision + 1 : precision));
    }
    return text;
}

class Scanner {
  public:
    // Keeps only a view, so the bytes must outlive the scanner.
    explicit Scanner(std::string_view text) : _rest(text) {}

    std::string_view rest() const { return _rest; }
    bool skip(char sign) {
        const bool found = _rest.starts_with(sign);
        _rest.remove_prefix(found);
        return found;
    }
    bool number(int& value) {
        while (skip(' ')) {
        }
        // from_chars takes neither spaces nor a plus. If it fails, value stays as it was.
        skip('+');
        const auto [end, error] = std::from_chars(_rest.data(), _rest.data() + _rest.size(), value);
        _rest.remove_prefix(std::size_t(end - _rest.data()));
        return error == std::errc();
    }
    /// Behind its length in bytes, so that it may hold anything.
    bool text(VorString& value) {
        int length = 0;
        // 3;a;b gives a;b. The length is checked against what is left, as remove_prefix must not
        // go past the end.
        if (!number(length) || !skip(';') || length < 0 || std::size_t(length) > _rest.size()) return false;
        value = toVorString(JtString(_rest.substr(0, std::size_t(length))));
        _rest.remove_prefix(std::size_t(length));
        return true;
    }

  private:
    std::string_view _rest;
};

} // namespace

JtString formatInt(int value) {
    JtString text;
    KeyPart(value).appendTo(text);
    return text;
}

JtString formatDouble(double value) { return formatDoubles({value}); }

JtString formatDoubles(std::initializer_list<double> values, char separator) {
    return joined(values, separator, std::chars_format::general, 16);
}

JtString formatFixed(std::span<const double> values, char separator) {
    return joined(values, separator, std::chars_format::fixed, 6);
}

JtString formatFixed(float value) {
    const JtString text = formatFixed(std::array{double(value)}, ',');
    float read = 0;
    // Six decimals would turn 1e-7 into 0, so a value that doesn't read back the same is written
    // without that limit.
    return parseFloat(text, read) && read == value ? text : JtString(std::string_view(Jt::Digits(value)));
}

bool parseDoubles(const JtString& text, char separator, std::span<double> values) {
    std::vector<double> found;
    parseDoubleList(text, JtString(std::string_view(&separator, 1)), found);
    // On a wrong count the caller's values stay untouched.
    if (found.size() != values.size()) return false;
    std::ranges::copy(found, values.begin());
    return true;
}

JtString formatReferenceText(int id, int type, const JtString& path, int extra) {
    return formatKey(path.empty() ? "%d %d %d" : "%d %d %d %s", id, type, extra, path);
}

// Only an empty text is a failure. What is missing leaves the caller's variables alone, so they
// need defaults: 7 3 $a sets id, type and path but not extra, while 7 3 1 $a sets extra to 1 as
// well.
bool parseReferenceText(const JtString& text, int& id, int& type, VorString& path, int& extra) {
    if (text.empty()) {
        post(VorInfo::VorDEBUG, "Invalid argument passed into function\n");
        return false;
    }
    const std::string bytes = text.utf8();
    Scanner in(bytes);
    if (!in.number(id) || !in.number(type)) return true;
    in.skip(' ');
    if (!in.rest().starts_with('$') && !in.number(extra)) return true;
    in.skip(' ');
    if (!in.rest().empty()) path = toVorString(JtString(in.rest()));
    return true;
}

VorString encodeGeneralAttribute(const GeneralAttribute& a) {
    constexpr int version = 1;
    // Each text behind its length. Half a character would get another length in a file, and spoil the record.
    const auto counted = [](const VorString& text) {
        const std::string bytes = utf8(text);
        return JtString(std::to_string(bytes.size()) + ";" + bytes);
    };
    return toVorString(formatKey("%d;%s;%s;%d;%d;%d;%s;%s;", version, counted(a.name), counted(a.value),
                                 a.type, a.dimensionality, a.editable, counted(a.unit), counted(a.category)));
}

bool decodeGeneralAttribute(const char* className, const VorString& text, GeneralAttribute& attribute) {
    const std::string bytes = utf8(text);
    Scanner in(bytes);
    const auto number = [&](int& value) { return in.number(value) && in.skip(';'); };
    const auto words = [&](VorString& value) { return in.text(value) && in.skip(';'); };
    // Read into a local one, so that a failure changes nothing for the caller.
    GeneralAttribute a;
    int version = 0;
    // The last text need not be followed by a semicolon.
    if (!(number(version) && words(a.name) && words(a.value) && number(a.type) && number(a.dimensionality) &&
          number(a.editable) && words(a.unit) && in.text(a.category))) {
        post(VorInfo::VorERROR, className, "::getGeneralAttribute( ).\n",
             "Unable to decode General Attribute information.\n");
        return false;
    }
    // A higher version is read by the same fields; what follows them is left unread, and the
    // answer is still true.
    if (version > 1)
        post(VorInfo::VorWARN, className, "::getGeneralAttribute( ).\n",
             "General Attribute has additional information this version of the toolkit cannot retrieve.\n",
             "Attempting to returning the values the API supports...\n");
    attribute = std::move(a);
    return true;
}

} // namespace quill::pmi
