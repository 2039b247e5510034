#include <quill/pmi/accessors/GeneralAttributes.h>
#include <quill/pmi/accessors/OwnNames.h>
#include <quill/pmi/store/ValueTexts.h>

#include <typeinfo>
#include <unordered_map>

namespace quill::pmi {

namespace {

constexpr Message onAdding = "{head}Supplied index is out of bounds.\n";
constexpr Message onGetting = "{head}Invalid index supplied, index is out of bounds.\n";
constexpr Message onUnsetting = "{head}Invalid index, supplied index is out of bounds.\n";
constexpr Message badListIndex = {"{head}Invalid listIndex supplied, index is out of bounds.\n",
                                  VorInfo::VorERROR};

constexpr ItemList listToAdd = {.key = "GeneralAttribute", .bounds = onAdding};
constexpr ItemList listToGet = {.key = "GeneralAttribute", .bounds = onGetting};
constexpr ItemList listToUnset = {.key = "GeneralAttribute", .bounds = onUnsetting};

Property attributeRow(const char* owner) {
    return {.owner = owner,
            .stem = "GeneralAttribute",
            .key = "GeneralAttribute",
            .tails = every(dotted),
            .fails = {.add = "{head}Failed to add General Attribute to PMI.\n",
                      .num = "{head}Failed to count number of General Attributes.\n",
                      .unset = "{head}Failed to unset General Attribute.\n"},
            .bounds = {.get = onGetting, .unset = onUnsetting}};
}

Property listValueRow(const char* owner, const ItemList& in) {
    return {.owner = owner,
            .stem = "GeneralAttributeListValue",
            .key = "ListValue",
            .in = &in,
            .tails = every(dotted)};
}

/// The value under the bare name of an attribute that has no namesake. Other bare names may have one.
struct OnlyValue final : PMIPropAtom {
    explicit OnlyValue(const PMIPropAtom& like) : PMIPropAtom(like.text(), like.hidden(), like.flags()) {}
};

// Attributes may have one name. Its bare key has the value of the last of them, and goes with the only one.
// To look for namesakes once is enough for all names that have none.
void giveUpName(const Holder& holder, const char* owner, const JtString& name, int index) {
    _VorPMIPropTableUser& table = *holder.table;
    const PMIPropAtom* const value = table.lookupAtom(name);
    if (!value || dynamic_cast<const OnlyValue*>(value)) return table.removeKey(name);
    std::unordered_map<JtString, int> numbers;
    for (int i = table.countItems("GeneralAttribute"); i-- > 0;) {
        GeneralAttribute other;
        VorString record;
        table.getKeyValue(itemKey("GeneralAttribute", i), record);
        if (!decodeGeneralAttribute(owner, record, other)) continue;
        if (!(core(other.name) == name)) {
            ++numbers[core(other.name)];
            continue;
        }
        if (i < index) table.setKeyValue(name, other.value, {value->hidden(), value->flags()});
        return;
    }
    table.removeKey(name);
    for (const auto& [other, number] : numbers)
        if (const PMIPropAtom* const bare = number == 1 ? table.lookupAtom(other) : nullptr;
            bare && typeid(*bare) == typeid(PMIPropAtom) && !usesName(*holder.self, other))
            table.putAtoms(other, new OnlyValue(*bare));
}

} // namespace

int GeneralAttributes::add(const VorString& name, const VorString& value, const VorString& unit,
                           const VorString& category, VorMeasureEnum dimensionality, VorDataType type,
                           int editable, VorPMIPropertyVisibility visibility) {
    const Property row = attributeRow(owner);
    Access access(holder, "addGeneralAttribute", row);
    if (Call& call = access.call) {
        call.in("name", name);
        call.in("value", value);
        call.in("unit", unit);
        call.in("category", category);
        call.in("dimensionality", dimensionality);
        call.in("type", type);
        call.in("editable", editable);
        call.in("visibility", visibility);
    }
    if (core(name).empty())
        return access.fail("{head}Supplied name is invalid, it must not be NULL or of length 0.\n");
    if (!access.openNext()) return access.status(0);
    const VorString record =
        encodeGeneralAttribute({name, value, unit, category, dimensionality, type, editable});
    access.table().setKeyValue(access.key(), record, Hidden);
    // Many readers look for the value under its bare name, but that may be one of the entity's own.
    return access.status(usesName(*holder.self, core(name)) ||
                         access.table().setKeyValue(core(name), value, visibility));
}

int GeneralAttributes::count(int& number) {
    return Access(holder, "numGeneralAttributes", attributeRow(owner)).count(number);
}

int GeneralAttributes::get(int index, VorString& name, VorString& value, VorString& unit, VorString& category,
                           VorMeasureEnum& dimensionality, VorDataType& type, int& editable) {
    const Property row = attributeRow(owner);
    Access access(holder, "getGeneralAttribute", row, {index});
    if (Call& call = access.call) {
        call.out("name", name);
        call.out("value", value);
        call.out("unit", unit);
        call.out("category", category);
        call.out("dimensionality", dimensionality);
        call.out("type", type);
        call.out("editable", editable);
    }
    GeneralAttribute attribute{.dimensionality = MeasureEnumNONE, .type = DataTypeSTRING};
    VorString record;
    const bool ok = access.open() && access.table().getKeyValue(access.key(), record) &&
                    decodeGeneralAttribute(owner, record, attribute);
    name = std::move(attribute.name);
    value = std::move(attribute.value);
    unit = std::move(attribute.unit);
    category = std::move(attribute.category);
    dimensionality = VorMeasureEnum(attribute.dimensionality);
    type = VorDataType(attribute.type);
    editable = attribute.editable;
    return access.status(ok);
}

int GeneralAttributes::unset(int index) {
    const Property row = attributeRow(owner);
    Access access(holder, "unsetGeneralAttribute", row, {index});
    if (!access.open()) return access.status(0);
    GeneralAttribute attribute;
    VorString record;
    access.table().getKeyValue(access.key(), record);
    if (!decodeGeneralAttribute(owner, record, attribute) || core(attribute.name).empty())
        return access.fail();
    access.table().removePath(access.key());
    // The name is the host's. It may look like an item of a list, but no list moves for it.
    if (!usesName(*holder.self, core(attribute.name))) giveUpName(holder, owner, core(attribute.name), index);
    return access.status(1);
}

int GeneralAttributes::addListValue(int index, const VorString& listValue,
                                    VorPMIPropertyVisibility visibility) {
    return Access(holder, "addGeneralAttributeListValue", listValueRow(owner, listToAdd), {index})
        .set(listValue, visibility);
}

int GeneralAttributes::countListValues(int index, int& number) {
    return Access(holder, "numGeneralAttributeListValues", listValueRow(owner, listToAdd), {index})
        .count(number);
}

int GeneralAttributes::getListValue(int index, int listIndex, VorString& listValue) {
    Property row = listValueRow(owner, listToGet);
    row.journalIndex = "listIndex";
    row.bounds.get =
        rules == ofAnnotation && listIndex < 0 ? "{head}Unable to get listValue.\n" : badListIndex;
    if (rules == ofReferenceGeometry) row.reset = Reset::beforeJournal;
    return Access(holder, "getGeneralAttributeListValue", row, {index, listIndex}).get(listValue);
}

int GeneralAttributes::unsetListValue(int index, int listIndex) {
    const Property row = listValueRow(owner, listToUnset);
    Access access(holder, "unsetGeneralAttributeListValue", row, {index});
    if (access.call) access.call.in("listIndex", listIndex);
    if (!access.open()) return access.status(0);
    if (listIndex < 0 && rules != ofAnnotation) return access.status(1);
    if (listIndex < 0 || listIndex >= access.numItems()) return access.fail(badListIndex);
    return access.status(access.table().removePath(itemKey(access.key(), listIndex)));
}

} // namespace quill::pmi
