#pragma once

#include <quill/core/VorString.h>
#include <quill/core/Words.h>
#include <quill/tarn/base/text/JSON.h>

#include <functional>
#include <initializer_list>
#include <utility>
#include <vector>

class JtNode;

// JSON documents in text properties of a node. Each is an array of objects with one member.

namespace quill {

using Jt::JSON::JSONArray;
using Jt::JSON::JSONObject;
using Jt::JSON::JSONValue;

JSONObject jsonObject(std::initializer_list<std::pair<const char*, JSONValue>> members);
JSONValue jsonText(const VorString& text);
template <class Numbers> JSONArray jsonNumbers(const Numbers& numbers) {
    JSONArray array;
    for (const auto number : numbers) array.append(double(number));
    return array;
}
bool storeDocument(JtNode& node, const char* key, const JSONArray& document); ///< false for infinite numbers

/// False when the node has no such text. One that is no JSON array leaves the document empty.
bool loadDocument(const JtNode& node, const char* key, JSONValue& document);
int truncated(double number);                     ///< the lowest int when there is none for it
const JSONArray& itemsOf(const JSONValue& value); ///< none for anything but an array

/// The members of an object by kind. One that is missing or of another kind gives nothing and is reported.
class JsonMembers {
  public:
    using Report = std::function<void(const char* key)>;
    /// Anything but an object has no members.
    explicit JsonMembers(const JSONValue& object, Report report = nullptr);

    bool has(const char* key) const { return _object.hasMember(key); }
    const JSONValue& operator[](const char* key) const { return _object[key]; }
    const JSONObject::Members& all() const { return _object.members(); }

    const JSONValue* get(const char* key, JSONValue::Kind kind) const;
    std::optional<VorString> text(const char* key) const;
    std::optional<double> number(const char* key) const;
    /// Of an array: those before the first item of another kind
    std::vector<double> numbers(const char* key) const;
    std::vector<VorString> texts(const char* key) const;
    /// 0 for a word that the table lacks
    template <class E, std::size_t N> E word(const char* key, const Word<E> (&words)[N]) const {
        const JSONValue& value = _object[key];
        const auto found = value.kind() == JSONValue::tString ? valueOf(words, value.string()) : std::nullopt;
        if (!found) report(key);
        return found.value_or(E());
    }

    void report(const char* key) const {
        if (_report) _report(key);
    }

  private:
    template <class T, class F> std::vector<T> list(const char* key, JSONValue::Kind kind, F&& convert) const;

    const JSONObject& _object;
    const Report _report;
};

} // namespace quill
