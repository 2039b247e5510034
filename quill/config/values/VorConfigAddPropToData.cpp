#include <quill/config/values/MetadataValues.h>

#include <quill/attributes/VorProperty.h>
#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/config/values/QuotedText.h>
#include <quill/config/values/ValueCalls.h>
#include <quill/core/Services.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/StringConstants.h>
#include <quill/core/text/VorStringImpl.h>

#include <algorithm>
#include <ostream>

using namespace quill;

int VorConfigMetadataKeyData::write(std::ostream& outStream) {
    WriteCall call(this, className, outStream);
    const _VorPropertyFilter* filter = _VorPropertyFilter::instance();
    const int suffix = stringConstantImpl(StringId::SCOPE).size(); // the filter keeps it behind each key
    for (int i = 0; filter && i < filter->numFilters(); ++i) {
        const JtString key = core(filter->filterKey(i));
        outStream << (i ? "\n\tMetadataKey = " : "") << '"'
                  << onOneLine(key.part(0, key.size() - suffix).utf8()) << '"';
    }
    return call.status(1);
}

int VorConfigMetadataKeyData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    std::string line, text;
    if (!call.sign("VorConfigMetadataKeyData::read missing '=' sign\n") || !call.file().readLine(line))
        return call.status(0);
    _VorPropertyFilter* filter = _VorPropertyFilter::instance();
    if (!filter || !betweenQuotes(line, text)) {
        post(VorInfo::VorERROR, "VorConfigMetadataKeyData::read ",
             filter ? "values should be inside double quotes! \n" : "there is no property filter\n");
        return call.status(0);
    }
    if (!filter->hasKey(JtString(text) + stringConstantImpl(StringId::SCOPE)))
        filter->addFilter(toVorString(text));
    return call.status(1);
}

namespace {

using Target = VorConfigAddPropToData::Target;

VorEntityPtr<_VorEntityList> partProperties, assemblyProperties;
VorEntityPtr<_VorEntityList> namedTwice; // in both lists, though not given for all nodes
int liveValues = 0;

// A property takes two lines. This is what the first one has left for the second.
struct HalfProperty {
    enum State { NOTHING, KEY, MISTAKE } state = NOTHING;
    Target target = Target::VorPARTS;
    std::string key;
} half;

_VorEntityList& list(VorEntityPtr<_VorEntityList>& made) {
    if (!made) made = new _VorEntityList;
    return *made;
}

bool holds(const _VorEntityList& list, const VorEntity* property) {
    return std::ranges::find(list, property) != list.end();
}

const char* token(Target target) {
    constexpr const char* tokens[] = {"AddToParts", "AddToAssemblies", "AddToAllNodes"};
    return tokens[std::min(unsigned(target), unsigned(Target::VorALL_NODES))];
}

template <class... Text> int refuse(const Text&... why) {
    post(VorInfo::VorERROR, "VorConfigAddPropToData::read ", why..., lineEnd);
    return 0;
}

// Files that are loaded twice say the same again.
VorEntityPtr<VorProperty> findOrCreate(const VorString& key, const VorString& value) {
    for (const _VorEntityList* known : {&list(partProperties), &list(assemblyProperties)})
        for (VorEntity* entity : *known) {
            auto* property = static_cast<VorProperty*>(entity);
            VorString itsKey, itsValue;
            if (property->getInternal(itsKey, itsValue) && itsKey == key && itsValue == value)
                return property;
        }
    return VorEntityFactory::createProperty(key, value, 1, 1);
}

int addProperty(Target target, const std::string& key, const std::string& value) {
    const VorEntityPtr<VorProperty> property = findOrCreate(toVorString(key), toVorString(value));
    const bool wasInOne = holds(list(partProperties), property) != holds(list(assemblyProperties), property);
    if (target != Target::VorASSEMBLIES && !holds(list(partProperties), property))
        list(partProperties).append(property);
    if (target != Target::VorPARTS && !holds(list(assemblyProperties), property))
        list(assemblyProperties).append(property);
    if (wasInOne && target != Target::VorALL_NODES && holds(list(partProperties), property) &&
        holds(list(assemblyProperties), property))
        list(namedTwice).append(property);
    return 1;
}

int takeLine(Target target, const std::string& line) {
    const HalfProperty before = std::exchange(half, {});
    std::string text;
    if (!betweenQuotes(line, text)) {
        if (before.state == HalfProperty::NOTHING) half.state = HalfProperty::MISTAKE;
        return refuse("values should be inside double quotes! \n", "\t ", token(target), " = ", line);
    }
    switch (before.state) {
    case HalfProperty::NOTHING:
        // An item without properties is written as an empty text.
        if (!text.empty()) half = {HalfProperty::KEY, target, text};
        return 0;
    case HalfProperty::MISTAKE:
        return refuse("ignore line due to previous error \n", "\t ", token(target), " = \"", text, "\"");
    default:
        if (target == before.target) return addProperty(target, before.key, text);
        return refuse("key/value type mismatch\n", "\t ", token(before.target), " = \"", before.key, "\"\n",
                      "\t ", token(target), " = \"", text, "\"");
    }
}

} // namespace

void quill::forgetHalfProperty() { half = {}; }
void quill::finiConfigLists() { VorConfigAddPropToData::fini(); }

VorConfigAddPropToData::VorConfigAddPropToData(Target target) : _target(target) { ++liveValues; }
VorConfigAddPropToData::~VorConfigAddPropToData() {
    if (--liveValues > 0) return;
    if (partProperties) partProperties->clear();
    if (assemblyProperties) assemblyProperties->clear();
    namedTwice.reset();
}

VorEntityList& VorConfigAddPropToData::prtConfigPropList() { return list(partProperties); }
VorEntityList& VorConfigAddPropToData::asmConfigPropList() { return list(assemblyProperties); }

void VorConfigAddPropToData::fini() {
    partProperties.reset();
    assemblyProperties.reset();
    namedTwice.reset();
}

int VorConfigAddPropToData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    std::string line;
    if (!call.sign("VorConfigAddPropToData::read missing '=' sign\n") || !call.file().readLine(line))
        return call.status(0);
    return call.status(takeLine(_target, line));
}

int VorConfigAddPropToData::write(std::ostream& outStream) {
    WriteCall call(this, className, outStream);
    const _VorEntityList& all = list(_target == VorASSEMBLIES ? assemblyProperties : partProperties);
    const _VorEntityList& other = list(_target == VorASSEMBLIES ? partProperties : assemblyProperties);
    const std::string next = std::string("\n\t") + token(_target) + " = ";
    bool any = false;
    for (VorEntity* entity : all) {
        VorString key, value;
        const bool isForAll = holds(other, entity) && !holds(list(namedTwice), entity);
        if (isForAll != (_target == VorALL_NODES) ||
            !static_cast<VorProperty*>(entity)->getInternal(key, value))
            continue;
        outStream << (any ? next : "") << '"' << onOneLine(utf8(key)) << '"' << next << '"'
                  << onOneLine(utf8(value)) << '"';
        any = true;
    }
    if (!any) outStream << "\"\"";
    return call.status(1);
}
