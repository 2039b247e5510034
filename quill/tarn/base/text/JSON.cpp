#include <quill/tarn/base/text/JSON.h>

#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/text/Utf8.h>

#include <charconv>
#include <cmath>
#include <utility>

namespace Jt::JSON {
namespace {

const JSONValue emptyValue;

/// Reads one text from front to back. Every step answers false at the first thing that isn't JSON.
class Reader {
  public:
    explicit Reader(std::string_view text) : _rest(text) {}

    bool whole(JSONValue& out) {
        if (!value(out, 0)) return false;
        skipBlanks();
        return _rest.empty();
    }

  private:
    static constexpr int deepest = 200;

    void skipBlanks() {
        const std::size_t blanks = _rest.find_first_not_of(" \t\r\n");
        _rest.remove_prefix(blanks == std::string_view::npos ? _rest.size() : blanks);
    }
    bool next(std::string_view word) {
        skipBlanks();
        if (!_rest.starts_with(word)) return false;
        _rest.remove_prefix(word.size());
        return true;
    }

    bool value(JSONValue& out, int depth) {
        if (depth > deepest) return false;
        if (next("{")) return object(out, depth);
        if (next("[")) return array(out, depth);
        if (next("\"")) {
            JSONString text;
            if (!string(text)) return false;
            out = std::move(text);
            return true;
        }
        if (next("null") || next("true") || next("false")) { // known, but nothing here holds them
            out = {};
            return true;
        }
        return number(out);
    }
    bool array(JSONValue& out, int depth) {
        JSONArray array;
        for (bool more = !next("]"); more; more = next(",")) {
            JSONValue item;
            if (!value(item, depth + 1)) return false;
            array.append(std::move(item));
            if (next("]")) break;
            if (!_rest.starts_with(',')) return false;
        }
        out = std::move(array);
        return true;
    }
    bool object(JSONValue& out, int depth) {
        JSONObject object;
        for (bool more = !next("}"); more; more = next(",")) {
            JSONString name;
            JSONValue member;
            if (!next("\"") || !string(name) || !next(":") || !value(member, depth + 1)) return false;
            object.addMember(name, std::move(member));
            if (next("}")) break;
            if (!_rest.starts_with(',')) return false;
        }
        out = std::move(object);
        return true;
    }
    bool number(JSONValue& out) {
        const std::string_view digits = _rest.substr(_rest.starts_with('-'));
        if (digits.empty() || digits[0] < '0' || digits[0] > '9') return false;
        JSONNumber number;
        const auto [end, error] = std::from_chars(_rest.data(), _rest.data() + _rest.size(), number);
        if (error != std::errc()) return false;
        _rest.remove_prefix(std::size_t(end - _rest.data()));
        out = number;
        return true;
    }
    bool string(JSONString& out) {
        for (;;) {
            const std::size_t plain = _rest.find_first_of("\"\\");
            if (plain == std::string_view::npos) return false;
            out += _rest.substr(0, plain);
            const bool ends = _rest[plain] == '"';
            _rest.remove_prefix(plain + 1);
            if (ends) return true;
            if (!escaped(out)) return false;
        }
    }
    bool escaped(JSONString& out) {
        if (_rest.empty()) return false;
        const char c = _rest[0];
        _rest.remove_prefix(1);
        if (c == 'u') return escapedUnits(out);
        constexpr std::string_view letters = "\"\\/bfnrt", meanings = "\"\\/\b\f\n\r\t";
        const std::size_t which = letters.find(c);
        if (which == std::string_view::npos) return false;
        out += meanings[which];
        return true;
    }
    // Several in a row: a character above U+FFFF is written as two.
    bool escapedUnits(JSONString& out) {
        JtString text;
        do {
            unsigned short unit = 0;
            if (_rest.size() < 4) return false;
            const auto [end, error] = std::from_chars(_rest.data(), _rest.data() + 4, unit, 16);
            if (error != std::errc() || end != _rest.data() + 4) return false;
            _rest.remove_prefix(4);
            text.append(unit);
        } while (_rest.starts_with("\\u") && (_rest.remove_prefix(2), true));
        out += text.utf8();
        return true;
    }

    std::string_view _rest;
};

bool write(const JSONValue& value, String<char>& out);

void writeString(std::string_view text, String<char>& out) {
    out += '"';
    for (const char c : text) {
        const auto code = static_cast<unsigned char>(c);
        if (c == '"' || c == '\\') {
            out += '\\';
            out += c;
        } else if (code < 0x20) {
            out += "\\u00";
            out += "0123456789abcdef"[code >> 4];
            out += "0123456789abcdef"[code & 15];
        } else {
            out += c;
        }
    }
    out += '"';
}

bool writeArray(const JSONArray& array, String<char>& out) {
    out += '[';
    for (std::size_t i = 0; i < array.size(); ++i) {
        if (i > 0) out += ',';
        if (!write(array[i], out)) return false;
    }
    out += ']';
    return true;
}

bool writeObject(const JSONObject& object, String<char>& out) {
    char before = '{';
    for (const auto& [name, value] : object.members()) {
        out += std::exchange(before, ',');
        writeString(name, out);
        out += ':';
        if (!write(value, out)) return false;
    }
    if (object.size() == 0) out += '{';
    out += '}';
    return true;
}

bool write(const JSONValue& value, String<char>& out) {
    switch (value.kind()) {
    case JSONValue::tObject:
        return writeObject(value.object(), out);
    case JSONValue::tArray:
        return writeArray(value.array(), out);
    case JSONValue::tString:
        writeString(value.string(), out);
        return true;
    case JSONValue::tEmpty:
        out += "null";
        return true;
    case JSONValue::tNumber:
        break;
    }
    if (!std::isfinite(value.number())) return false;
    char digits[32];
    out.append(digits, std::to_chars(digits, digits + sizeof digits, value.number()).ptr);
    return true;
}

bool isUtf8(std::string_view text) {
    std::vector<unsigned short> units;
    return utf8ToUtf16(text, units);
}

} // namespace

void JSONArray::append(JSONValue value) { _values.push_back(std::move(value)); }
std::size_t JSONArray::size() const { return _values.size(); }
JSONArray::Values::const_iterator JSONArray::begin() const { return _values.begin(); }
JSONArray::Values::const_iterator JSONArray::end() const { return _values.end(); }
const JSONValue& JSONArray::operator[](std::size_t i) const {
    return i < _values.size() ? _values[i] : emptyValue;
}

void JSONObject::addMember(const JSONString& name, JSONValue value) { _members[name] = std::move(value); }
bool JSONObject::hasMember(std::string_view name) const { return _members.find(name) != _members.end(); }
std::size_t JSONObject::size() const { return _members.size(); }
const JSONValue& JSONObject::operator[](std::string_view name) const {
    const auto found = _members.find(name);
    return found == _members.end() ? emptyValue : found->second;
}

template <class T> const T& JSONValue::as() const {
    const T* value = std::get_if<T>(&_value);
    if (!value) throwStdException(JtARGUMENT);
    return *value;
}
const JSONObject& JSONValue::object() const { return as<JSONObject>(); }
const JSONArray& JSONValue::array() const { return as<JSONArray>(); }
const JSONString& JSONValue::string() const { return as<JSONString>(); }
JSONNumber JSONValue::number() const { return as<JSONNumber>(); }

bool JSONParser::array(JSONValue& out) const {
    JSONValue value;
    if (!isUtf8(_text) || !Reader(_text).whole(value) || value.kind() != JSONValue::tArray) return false;
    out = std::move(value);
    return true;
}

bool JSONWriter::serialize(String<char>& text, const JSONArray& array) {
    text.clear();
    return writeArray(array, text) && isUtf8(text);
}

} // namespace Jt::JSON
