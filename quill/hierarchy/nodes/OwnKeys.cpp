/*
 * Tells properties of a host from entries that the library itself writes under the same keys. A
 * table pairs each such key with a test for the kind of value that the library has there.
 * onlyHasOwnKey() uses it to recognise a host's value by its failing that test, and
 * reportReplaced() compares a node's properties with what was written for it and warns of those
 * that lost their place.
 */
#include <quill/hierarchy/nodes/OwnKeys.h>

#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/Faults.h>
#include <quill/core/text/KeyTests.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>

#include <algorithm>

namespace quill {
namespace {

// Numbers count in either form, as an integer atom or as text that parses as one, such as "17".
bool isNumber(const JtPropAtom& value) {
    const auto* text = Jt::as<const JtStringPropAtom>(&value);
    int number = 0;
    return text ? parseInt(text->value(), number) : Jt::as<const JtInt32PropAtom>(&value) != nullptr;
}

template <class Test> bool isText(const JtPropAtom& value, Test test) {
    const auto* text = Jt::as<const JtStringPropAtom>(&value);
    return text && test(text->value());
}

// The reader tells a bad table by throwing, so the exception is the answer here. What it reads is
// dropped.
bool isTable(const JtString& text) {
    try {
        Jt::CrossHatchUtil::readCrossHatchPatterns(text);
        return true;
    } catch (const Jt::StdException&) {
        return false;
    }
}

constexpr struct OwnKey {
    std::string_view key;
    bool (*isOwn)(const JtPropAtom& value);
} ownKeys[] = {
    {"PMISortMethod",
     [](const JtPropAtom& value) {
         return isText(value, [](const JtString& text) {
             constexpr const char* words[] = {"Alphabetic", "AlphaNumeric", "Ascending", "Descending"};
             return std::ranges::any_of(words, [&](const char* word) { return text.contains(word); });
         });
     }},
    {"PMIToExclude",
     [](const JtPropAtom& value) {
         return isText(value, [](const JtString& text) {
             std::vector<int> types;
             return parseIntList(text, " ", types);
         });
     }},
    {"DefaultModelViewCADTag", isNumber},
    {"MATERIAL_HATCH_PATTERN_TABLE", [](const JtPropAtom& value) { return isText(value, isTable); }},
    {"PartitionType",
     [](const JtPropAtom& value) {
         return isText(value, [](const JtString& text) { return is(text, "Assembly") || is(text, "Part"); });
     }},
    {"JT_CAE",
     [](const JtPropAtom& value) {
         return isText(value, [](const JtString& text) { return text.contains("<JT_CAE"); });
     }},
    {"SUBNODE", [](const JtPropAtom& value) { return !Jt::as<JtStringPropAtom>(&value) || isNumber(value); }},
};

const OwnKey* ownKeyCalled(const JtString& key) {
    const auto found = std::ranges::find_if(ownKeys, [&](const OwnKey& own) { return is(key, own.key); });
    return found == std::end(ownKeys) ? nullptr : found;
}

/// As a file says it: 12.50 is 12.5 there. As it is where it can't be one.
Jt::SharedPtr<JtPropAtom> asCadValue(const _VorProperty& property, VorHierarchy& node) {
    _VorCADPropertyStore store;
    const auto core = Jt::make<KivPartNode>();
    if (store.readProperty(property.key(), property.value(), node)) store.writeProperties(*core);
    const Jt::SharedPtr<JtPropAtom> value = core->propValue(property.jtKey());
    return value ? value : Jt::SharedPtr<JtPropAtom>(property.value());
}

} // namespace

// With PartitionType, "Part" passes the test and gives false, while "Prototype" fails it and gives
// true. A key that isn't in the table gives false whatever the value.
bool onlyHasOwnKey(const JtString& key, const JtPropAtom& value) {
    const OwnKey* const own = ownKeyCalled(key);
    return own && !own->isOwn(value);
}

// Needs a node whose units() isn't null; its CAD property store may be absent. Properties without
// a value are passed over.
void reportReplaced(const _VorHierarchy& node, const JtPropBase& core, VorEntityList* faults) {
    const _VorCADPropertyStore* const store = node.units()->cadPropertyStore();
    for (const VorProperty* each : node.properties()) {
        const _VorProperty& property = impl(*each);
        const bool isOfCad = store && store->hasProperty(property.key());
        if (!(isOfCad || ownKeyCalled(property.key())) || !property.value()) continue;
        const JtString key = property.jtKey();
        const VorProperty::Visibility visibility = property.visibility();
        if (visibility == VorProperty::VorPUBLIC_INSTANCE ||
            visibility == VorProperty::VorHIDDEN_INSTANCE) // which stands with the node's place
            continue;
        const Jt::SharedPtr<JtPropAtom> written = core.propValue(key);
        // Nothing under the key, or an equal value, means that the host's property wasn't replaced
        // by another.
        if (!written || *written == *property.value()) continue;
        // A CAD value may differ in its writing alone: a host's "12.50" against 12.5 in the file
        // is no loss. This comes after the plain comparison, as it builds a store and a node each
        // time.
        if (isOfCad && *written == *asCadValue(property, node.node())) continue;
        const JtString why = "Property " + key + " has the key of something that the file says of the node.";
        post(VorInfo::VorWARN, "VorCADExporter::exportJt()", lineEnd, why, lineEnd, "Skipping...", lineEnd);
        // The message goes out as a warning and also into the list of faults, with the node and
        // the key, so that a host can find the property.
        addFault(faults,
                 {VorFault::VorPROPERTY_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
                 (why + " Skipping...").utf8().c_str(), &node.node(), toVorString(key));
    }
}

} // namespace quill
