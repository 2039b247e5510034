/*
 * Turns JSON text into JSONValue trees and back. Parsing goes through nlohmann::json, whose tree
 * convert() copies level by level into the types used here. Writing starts at writeArray(), which
 * calls write() for its elements, and that calls back into the array and object writers. Failure
 * travels up as false, while reading a value as the wrong kind raises.
 */
#include <quill/tarn/base/text/JSON.h>

#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/text/Digits.h>
#include <quill/tarn/base/text/Utf8.h>

#include <nlohmann/json.hpp>

#include <cmath>
#include <utility>

namespace Jt::JSON {
namespace {

// Lookups return references, so a miss needs an object that outlives the call. All misses share
// this one.
const JSONValue emptyValue;

/// False when it nests too deep. Nothing here holds true, false or null: they become empty values.
bool convert(const nlohmann::json& from, JSONValue& out, int depth) {
    constexpr int deepest = 200;
    // The limit bounds the recursion and so the stack. The outermost array has depth 0: a value at
    // depth 200 is still taken, one at 201 fails the whole text.
    if (depth > deepest) return false;
    if (from.is_array()) {
        JSONArray array;
        for (const nlohmann::json& each : from) {
            JSONValue item;
            if (!convert(each, item, depth + 1)) return false;
            array.append(std::move(item));
        }
        out = std::move(array);
    } else if (from.is_object()) {
        JSONObject object;
        for (auto each = from.begin(); each != from.end(); ++each) {
            JSONValue member;
            if (!convert(each.value(), member, depth + 1)) return false;
            object.addMember(each.key(), std::move(member));
        }
        out = std::move(object);
    } else if (from.is_string()) {
        out = from.get<std::string>();
    } else if (from.is_number()) {
        // Whole numbers beyond 2^53 can lose their last digits: 9007199254740993 becomes
        // 9007199254740992.
        out = from.get<double>();
    }
    return true;
}

// The writer is our own: it gives whole numbers without a point, as files have them.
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
        // The first round writes '{' and leaves ',' for the later ones. An empty object has no
        // rounds, so its '{' is written after the loop.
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
    // JSON has no form for infinity or NaN, so one such number fails the whole text.
    if (!std::isfinite(value.number())) return false;
    // The shortest form that reads back the same: 3.0 gives 3 and 0.1 gives 0.1.
    out.append(Digits(value.number()));
    return true;
}

// writeString() copies bytes from 0x80 up unchecked, so serialize() runs this over the finished
// text, which covers names and strings alike. The units are thrown away.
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

// An empty value raises too, so the result of a failed lookup must have its kind checked before it
// is read.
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
    // With exceptions turned off, malformed text gives a discarded value. That is no array, so the
    // next test catches it, and `out` is set only on success.
    const auto parsed = nlohmann::json::parse(_text, nullptr, false);
    if (!parsed.is_array() || !convert(parsed, value, 0)) return false;
    out = std::move(value);
    return true;
}

// After a false, `text` may hold a part of the output and is not to be used.
bool JSONWriter::serialize(String<char>& text, const JSONArray& array) {
    text.clear();
    return writeArray(array, text) && isUtf8(text);
}

} // namespace Jt::JSON
