/*
 * Keeps general attributes as items of a list, each packed into one hidden text, with a list of
 * extra values below each item. A copy of the value also lies under the attribute's bare name,
 * unless the entity uses that name itself. Adding and unsetting must keep the two in step, and
 * with several attributes of one name the copy follows the last. Rows built per call give the keys
 * and messages, and Access does the journalling, the index checks and the table work.
 */
#include <quill/pmi/accessors/GeneralAttributes.h>
#include <quill/pmi/accessors/OwnNames.h>
#include <quill/pmi/store/ValueTexts.h>

namespace quill::pmi {

namespace {

constexpr Message onAdding = "{head}Supplied index is out of bounds.\n";
constexpr Message onGetting = "{head}Invalid index supplied, index is out of bounds.\n";
constexpr Message onUnsetting = "{head}Invalid index, supplied index is out of bounds.\n";
constexpr Message badListIndex = {"{head}Invalid listIndex supplied, index is out of bounds.\n",
                                  VorInfo::VorERROR};

// The lists differ only in the message for a bad attribute index, so that each call can word it in
// its own way.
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

// The row keeps a pointer to the list, so the list must outlive it. The constants above do.
Property listValueRow(const char* owner, const ItemList& in) {
    return {.owner = owner,
            .stem = "GeneralAttributeListValue",
            .key = "ListValue",
            .in = &in,
            .tails = every(dotted)};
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
    // Refused before openNext, so that no item is begun for a nameless attribute.
    if (core(name).empty())
        return access.fail("{head}Supplied name is invalid, it must not be NULL or of length 0.\n");
    if (!access.openNext()) return access.status(0);
    const VorString record =
        encodeGeneralAttribute({name, value, unit, category, dimensionality, type, editable});
    // The record is hidden whatever the caller asks for; the visibility goes to the copy under the
    // bare name. Adding "Colour" with "red" stores a hidden record and a "Colour" key that reads
    // "red".
    access.table().setKeyValue(access.key(), record, Hidden);
    // Many readers look for the value under its bare name, but that may be one of the entity's own.
    return access.status(usesName(*holder.self, core(name)) ||
                         access.table().setKeyValue(core(name), value, visibility));
}

int GeneralAttributes::count(int& number) {
    // The temporary row lives to the end of the statement, and so past the count.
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
    // These go to the caller if the open or the table read fails, because the outputs below are
    // assigned in any case.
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
    // Read before the removal: the name is known only from the record, and the bare key is found
    // by that name.
    access.table().getKeyValue(access.key(), record);
    if (!decodeGeneralAttribute(owner, record, attribute) || core(attribute.name).empty())
        return access.fail();
    _VorPMIPropTableUser& table = access.table();
    const JtString& name = core(attribute.name);
    // Has to come before the search below, which would otherwise find this very attribute and keep
    // its value alive.
    table.removePath(access.key());
    // The bare key belongs to the entity itself here and must stay.
    if (usesName(*holder.self, name)) return access.status(1);
    // Attributes may share a name. Its bare key has the value of the last of them, and goes with the only
    // one. It may look like an item of a list, but no list moves for it.
    const PMIPropAtom* const bare = table.lookupAtom(name);
    // Goes from the end to the front, so the first match is the last attribute left with that
    // name. With "A" stored as 1, 2 and 3, unsetting the third sets the bare "A" to 2. Without a
    // bare key there is no search.
    for (int i = table.countItems("GeneralAttribute"); bare && --i >= 0;) {
        const JtString* const other = table.lookup(itemKey("GeneralAttribute", i));
        if (GeneralAttribute last;
            other && decodeGeneralAttribute(owner, toVorString(*other), last) && core(last.name) == name) {
            // The copy takes the new value but keeps the visibility and flags that the bare key
            // had.
            table.setKeyValue(name, last.value, {bare->hidden(), bare->flags()});
            return access.status(1);
        }
    }
    table.removeKey(name);
    return access.status(1);
}

int GeneralAttributes::addListValue(int index, const VorString& listValue,
                                    VorPMIPropertyVisibility visibility) {
    return Access(holder, "addGeneralAttributeListValue", listValueRow(owner, listToAdd), {index})
        .set(listValue, visibility);
}

int GeneralAttributes::countListValues(int index, int& number) {
    // Uses the list for adding, so a bad attribute index is worded as in addListValue.
    return Access(holder, "numGeneralAttributeListValues", listValueRow(owner, listToAdd), {index})
        .count(number);
}

int GeneralAttributes::getListValue(int index, int listIndex, VorString& listValue) {
    Property row = listValueRow(owner, listToGet);
    row.journalIndex = "listIndex";
    // A list index of -1 gets the short message for an annotation and the out-of-bounds error for
    // the other two classes. An index past the end gets the error for all three.
    row.bounds.get =
        rules == ofAnnotation && listIndex < 0 ? "{head}Unable to get listValue.\n" : badListIndex;
    // Clears the output before it is journalled, so the journal shows an empty text and not what
    // the caller passed in.
    if (rules == ofReferenceGeometry) row.reset = Reset::beforeJournal;
    return Access(holder, "getGeneralAttributeListValue", row, {index, listIndex}).get(listValue);
}

int GeneralAttributes::unsetListValue(int index, int listIndex) {
    const Property row = listValueRow(owner, listToUnset);
    Access access(holder, "unsetGeneralAttributeListValue", row, {index});
    // The list index is journalled by hand and not given to Access, so the open checks just the
    // attribute's index and the rules below judge this one.
    if (access.call) access.call.in("listIndex", listIndex);
    if (!access.open()) return access.status(0);
    // For a model view or reference geometry a negative index counts as done and removes nothing;
    // an annotation falls through to the error. This comes after the open, so a bad attribute
    // index still fails first.
    if (listIndex < 0 && rules != ofAnnotation) return access.status(1);
    // The access stands at the attribute's value list, so this is the number of its values: with 3
    // of them, 0 to 2 pass.
    if (listIndex < 0 || listIndex >= access.numItems()) return access.fail(badListIndex);
    return access.status(access.table().removePath(itemKey(access.key(), listIndex)));
}

} // namespace quill::pmi
