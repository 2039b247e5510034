#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <cstddef>
#include <map>
#include <string_view>
#include <variant>
#include <vector>

/// JSON text, UTF-8 both ways. Every number is a double.
namespace Jt::JSON {

using JSONString = String<char>;
using JSONNumber = double;
class JSONValue;

class JSONArray {
  public:
    using Values = std::vector<JSONValue>;

    void append(JSONValue value);
    std::size_t size() const;
    const JSONValue& operator[](std::size_t i) const; ///< an empty value past the end
    Values::const_iterator begin() const;
    Values::const_iterator end() const;

  private:
    Values _values;
};

/// Members by name; their order means nothing.
class JSONObject {
  public:
    using Members = std::map<JSONString, JSONValue, std::less<>>;

    void addMember(const JSONString& name, JSONValue value); ///< replaces a member of that name
    bool hasMember(std::string_view name) const;
    const JSONValue& operator[](std::string_view name) const; ///< an empty value when there is none
    std::size_t size() const;
    const Members& members() const { return _members; }

  private:
    Members _members;
};

class JSONValue {
  public:
    enum Kind { tEmpty = 0, tObject = 1, tArray = 2, tString = 3, tNumber = 4 };

    JSONValue() = default;
    JSONValue(JSONObject value) : _value(std::move(value)) {}
    JSONValue(JSONArray value) : _value(std::move(value)) {}
    JSONValue(JSONString value) : _value(std::move(value)) {}
    JSONValue(const char* value) : _value(JSONString(value)) {}
    JSONValue(JSONNumber value) : _value(value) {}

    Kind kind() const { return Kind(_value.index()); }
    const JSONObject& object() const; ///< these raise on another kind
    const JSONArray& array() const;
    const JSONString& string() const;
    JSONNumber number() const;

  private:
    template <class T> const T& as() const;
    std::variant<std::monostate, JSONObject, JSONArray, JSONString, JSONNumber> _value;
};

class JSONParser {
  public:
    explicit JSONParser(std::string_view text) : _text(text) {} ///< the caller keeps the text
    /// The array that the text holds. False when it holds anything else, or nests deeper than 200 levels.
    bool array(JSONValue& out) const;

  private:
    std::string_view _text;
};

class JSONWriter {
  public:
    static bool serialize(String<char>& text,
                          const JSONArray& array); ///< false for infinite numbers and text that isn't UTF-8
};

} // namespace Jt::JSON
