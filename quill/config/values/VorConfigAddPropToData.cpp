/*
 * Reads and writes the metadata keys of the filter and the properties that are to be added to
 * parts, assemblies or all nodes. A property takes two lines, the key first, and each line arrives
 * in a read call of its own. In between, the key waits in a variable that all property values
 * share, so the reads have to come in the order of the lines. forgetHalfProperty empties that
 * variable, so that a key left over does not pair with a later line.
 */
#include <quill/config/values/MetadataValues.h>

#include <quill/attributes/VorProperty.h>
#include <quill/config/values/QuotedText.h>
#include <quill/config/values/ValueCalls.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/StringConstants.h>
#include <quill/core/text/VorStringImpl.h>

#include <algorithm>
#include <ostream>
#include <utility>

using namespace quill;

int VorConfigMetadataKeyData::write(std::ostream& outStream) {
    // read gives every key this suffix, so it is cut off again before the key goes to the file.
    WriteCall call(this, className, outStream);
    const int suffix = stringConstantImpl(StringId::SCOPE).size();
    // The first key comes without a token, and exchange supplies the line start from the second
    // key on.
    const char* before = "";
    for (const JtString& key : keys)
        outStream << std::exchange(before, "\n\tMetadataKey = ") << '"'
                  << onOneLine(key.part(0, key.size() - suffix).utf8()) << '"';
    if (keys.empty()) outStream << "\"\"";
    return call.status(1);
}

int VorConfigMetadataKeyData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    std::string line, text;
    if (!call.sign("VorConfigMetadataKeyData::read missing '=' sign\n") || !call.file().readLine(line))
        return call.status(0);
    if (!betweenQuotes(line, text)) {
        post(VorInfo::VorERROR, "VorConfigMetadataKeyData::read ",
             "values should be inside double quotes! \n");
        return call.status(0);
    }
    if (text.find('"') != std::string::npos)
        post(VorInfo::VorERROR, "VorConfigMetadataKeyData::read ", "takes all of this for one key: \"", text,
             "\"\n");
    if (text.ends_with("::")) text.resize(text.size() - 2); // as a program looks properties up
    const JtString key = JtString(text) + stringConstantImpl(StringId::SCOPE);
    // The empty text that write leaves for no keys is accepted and adds nothing. Both "a" and
    // "a::" arrive here as the same key, which is kept once.
    if (!text.empty() && std::ranges::find(keys, key) == keys.end()) keys.push_back(key);
    return call.status(1);
}

namespace {

using Target = VorConfigAddPropToData::Target;

// A property takes two lines. This is what the first one has left for the second.
struct HalfProperty {
    // KEY waits for its value. MISTAKE means that the first line could not be used, so the second
    // is dropped with it.
    enum State { NOTHING, KEY, MISTAKE } state = NOTHING;
    Target target = Target::VorPARTS;
    std::string key;
} half;

const char* token(Target target) {
    constexpr const char* tokens[] = {"AddToParts", "AddToAssemblies", "AddToAllNodes"};
    // A target beyond the last one is named like VorALL_NODES. A negative one is too, as it turns
    // into a large number when unsigned.
    return tokens[std::min(unsigned(target), unsigned(Target::VorALL_NODES))];
}

template <class... Text> int refuse(const Text&... why) {
    post(VorInfo::VorERROR, "VorConfigAddPropToData::read ", why..., lineEnd);
    return 0;
}

// The last value of a key holds, whatever was loaded before.
int addProperty(VorEntityList& list, const VorString& key, const VorString& value) {
    const auto isSame = [&](VorEntity* known) {
        VorString itsKey, itsValue;
        return static_cast<VorProperty*>(known)->getInternal(itsKey, itsValue) && itsKey == key;
    };
    const auto* const known = std::ranges::find_if(items(list), isSame);
    // The old entry goes before the new one is appended, so a key that is set again moves to the
    // end of the list.
    if (known != items(list).end()) list.remove(int(known - items(list).begin()), 1);
    return list.append(VorEntityFactory::createProperty(key, value, 1, 1));
}

int takeLine(Target target, VorEntityList& list, const std::string& line) {
    // Taking the half also clears it, so on every path below the next line begins a new property
    // unless half is set again.
    const HalfProperty before = std::exchange(half, {});
    std::string text;
    if (!betweenQuotes(line, text)) {
        // Only a bad first line marks the one after it. When the second line is bad, its key is
        // already gone and the next line is a key again.
        if (before.state == HalfProperty::NOTHING) half.state = HalfProperty::MISTAKE;
        return refuse("values should be inside double quotes! \n", "\t ", token(target), " = ", line);
    }
    switch (before.state) {
    case HalfProperty::NOTHING:
        // An item without properties is written as an empty text.
        if (!text.empty()) half = {HalfProperty::KEY, target, text};
        // Nothing is in the list yet, so a key alone gives 0, as an error does.
        return 0;
    case HalfProperty::MISTAKE:
        return refuse("ignore line due to previous error \n", "\t ", token(target), " = \"", text, "\"");
    default:
        // Both lines need the same token. After AddToParts = "a", the line AddToParts = "b" adds a
        // with the value b, while AddToAssemblies = "b" drops both.
        if (target == before.target) return addProperty(list, toVorString(before.key), toVorString(text));
        return refuse("key/value type mismatch\n", "\t ", token(before.target), " = \"", before.key, "\"\n",
                      "\t ", token(target), " = \"", text, "\"");
    }
}

} // namespace

void quill::forgetHalfProperty() { half = {}; }

VorConfigAddPropToData::VorConfigAddPropToData(Target target)
    : _target(target), _properties(new _VorEntityList) {}

int VorConfigAddPropToData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    std::string line;
    if (!call.sign("VorConfigAddPropToData::read missing '=' sign\n") || !call.file().readLine(line))
        return call.status(0);
    return call.status(takeLine(_target, *_properties, line));
}

int VorConfigAddPropToData::write(std::ostream& outStream) {
    WriteCall call(this, className, outStream);
    // The first key stands without a token; its value and whatever follows start with this, as in
    // "a", then AddToParts = "b" on the next line.
    const std::string next = std::string("\n\t") + token(_target) + " = ";
    bool any = false;
    for (VorEntity* entity : items(*_properties)) {
        VorString key, value;
        if (!static_cast<VorProperty*>(entity)->getInternal(key, value)) continue;
        outStream << (any ? next : "") << '"' << onOneLine(utf8(key)) << '"' << next << '"'
                  << onOneLine(utf8(value)) << '"';
        any = true;
    }
    if (!any) outStream << "\"\"";
    return call.status(1);
}
