/*
 * Turns JSON documents into text properties of a node and back, and reads the members of their
 * objects leniently. Writers build objects with jsonObject and hand the finished array to
 * storeDocument; readers call loadDocument, walk the result with itemsOf and wrap each object in
 * JsonMembers. Wrong kinds give empty values and a call of the report, so readers need no checks
 * of their own to go on.
 */
#include <quill/cae/documents/Json.h>

#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/graph/JtNode.h>

#include <climits>
#include <string>

namespace quill {
namespace {

// itemsOf and JsonMembers hand out or keep references, so what they use for a wrong kind has to
// outlive the call.
const JSONObject noMembers;
const JSONArray noItems;

} // namespace

JSONObject jsonObject(std::initializer_list<std::pair<const char*, JSONValue>> members) {
    JSONObject object;
    for (const auto& [name, value] : members) object.addMember(name, value);
    return object;
}

JSONValue jsonText(const VorString& text) { return utf8(text); }

// The property is added after the text was made: if serializing fails, the node stays as it was.
bool storeDocument(JtNode& node, const char* key, const JSONArray& document) {
    std::string text;
    return Jt::JSON::JSONWriter::serialize(text, document) &&
           node.addProp(Jt::make<JtStringPropAtom>(key),
                        Jt::make<JtStringPropAtom>(JtString(std::string_view(text))));
}

// The answer tells whether there was a text, not whether it could be parsed.
bool loadDocument(const JtNode& node, const char* key, JSONValue& document) {
    const auto text = Jt::as<JtStringPropAtom>(node.propValue(JtString(key)));
    if (text) Jt::JSON::JSONParser(text->value().utf8()).array(document);
    return bool(text);
}

// 3.9 gives 3. NaN fails both comparisons, and 2147483647.5 the second, so neither reaches the
// cast, which would be undefined for them.
int truncated(double number) { return number > INT_MIN && number <= INT_MAX ? int(number) : INT_MIN; }

const JSONArray& itemsOf(const JSONValue& value) {
    return value.kind() == JSONValue::tArray ? value.array() : noItems;
}

// The object is kept by reference and must outlive this reader.
JsonMembers::JsonMembers(const JSONValue& object, Report report)
    : _object(object.kind() == JSONValue::tObject ? object.object() : noMembers), _report(std::move(report)) {
}

const JSONValue* JsonMembers::get(const char* key, JSONValue::Kind kind) const {
    const JSONValue& value = _object[key];
    if (value.kind() == kind) return &value;
    report(key);
    return nullptr;
}

std::optional<VorString> JsonMembers::text(const char* key) const {
    const JSONValue* value = get(key, JSONValue::tString);
    return value ? std::optional(toVorString(value->string())) : std::nullopt;
}

std::optional<double> JsonMembers::number(const char* key) const {
    const JSONValue* value = get(key, JSONValue::tNumber);
    return value ? std::optional(value->number()) : std::nullopt;
}

// [1, 2, "x", 4] read as numbers gives 1 and 2, with one report for the key.
template <class T, class F>
std::vector<T> JsonMembers::list(const char* key, JSONValue::Kind kind, F&& convert) const {
    std::vector<T> values;
    if (const JSONValue* array = get(key, JSONValue::tArray))
        for (const JSONValue& item : array->array()) {
            if (item.kind() != kind) {
                report(key);
                break;
            }
            values.push_back(convert(item));
        }
    return values;
}

std::vector<double> JsonMembers::numbers(const char* key) const {
    return list<double>(key, JSONValue::tNumber, [](const JSONValue& item) { return item.number(); });
}

std::vector<VorString> JsonMembers::texts(const char* key) const {
    return list<VorString>(key, JSONValue::tString,
                           [](const JSONValue& item) { return toVorString(item.string()); });
}

} // namespace quill
