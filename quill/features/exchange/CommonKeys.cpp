/*
 * Turns the values common to features into texts under keys, and back. Writing puts down the table
 * fields, then the properties, then the general attributes, after a warning for properties that a
 * later value will replace. Reading gathers the scattered parts of the attributes from the whole
 * property table first, rebuilds them in the order of their indices, and takes what is left over
 * as properties.
 */
#include <quill/core/Indexed.h>
#include <quill/features/exchange/Keys.h>
#include <quill/pmi/store/Keys.h>

#include <map>
#include <ranges>
#include <string_view>
#include <unordered_set>

// What every feature has. A general attribute stands twice: under its own name for viewers, and whole in a
// hidden key.

namespace quill::features {
namespace {

constexpr std::string_view attributeKey = "GeneralAttribute";

struct StoredAttribute {
    pmi::GeneralAttribute attribute;
    std::map<int, VorString> listValues;
};
// Numbers from a file order the attributes and size nothing.
using StoredAttributes = std::map<int, StoredAttribute>;

// Answers false for a key without a usable index, which the caller reports and passes over. The
// index is read behind the 16 letters of the prefix and the bracket, from position 17.
bool readAttributeKey(const JtString& key, const JtString& text, StoredAttributes& attributes) {
    const int index = IndexedKey(key, countOf(attributeKey) + 1).index;
    if (index < 0) return false;
    if (!key.contains("ListValue")) {
        pmi::decodeGeneralAttribute(VorFeature::className, toVorString(text), attributes[index].attribute);
        return true;
    }
    // In GeneralAttribute[2].ListValue[5] the first closing bracket is at 18 and the next opening
    // one at 29, so the inner index is read from 30.
    const int open = key.find(JtString::Unit('['), key.find(JtString::Unit(']')));
    const int listIndex = open < 0 ? -1 : IndexedKey(key, open + 1).index;
    if (listIndex >= 0) attributes[index].listValues[listIndex] = toVorString(text);
    return listIndex >= 0;
}

} // namespace

// A file keeps the last value of a key, and general attributes come last.
static void reportLostProperties(KeyWriter& out, const VorFeatureImpl& feature) {
    std::unordered_set<JtString> later;
    for (const GeneralAttributeRecord& attribute : feature.generalAttributes)
        later.insert(core(attribute.name));
    // Going backwards, the first sight of a key is the value that lasts. Of A, B, A the earlier A
    // is reported; a general attribute named A gets both reported.
    for (const PMIKeyValue& property : feature.properties | std::views::reverse)
        if (!later.insert(property.key).second)
            addFault(out.faults, exportWarning,
                     "A feature has several values under one key. The file keeps the last.", &out.feature,
                     toVorString(property.key));
}

void _writeCommonFeatureAttributes(KeyWriter& out) {
    const VorFeatureImpl& feature = *out.feature.getImpl();
    reportLostProperties(out, feature);
    out.write(feature.values, fieldsOf<VorFeature>);
    // Properties must go ahead of the attributes, because reportLostProperties counts on that
    // order.
    out.records.insert(out.records.end(), feature.properties.begin(), feature.properties.end());
    for (int i = 0; i < countOf(feature.generalAttributes); ++i) {
        const GeneralAttributeRecord& attribute = feature.generalAttributes[i];
        out.put(core(attribute.name), core(attribute.value));
        out.put(pmi::formatKey("GeneralAttribute[%d]", i), core(pmi::encodeGeneralAttribute(attribute)), 1);
        for (int j = 0; j < countOf(attribute.listValues); ++j)
            out.put(pmi::formatKey("GeneralAttribute[%d].ListValue[%d]", i, j),
                    core(attribute.listValues[j]));
    }
}

void _readCommonFeatureAttributes(KeyReader& in) {
    VorFeature& feature = in.feature;
    in.read(fieldsOf<VorFeature>);

    StoredAttributes attributes;
    for (const auto& [key, value] : in.entity.propTableIterator())
        if (beginsWith(key->text(), attributeKey) &&
            !readAttributeKey(key->text(), value->text(), attributes))
            in.fault(importMessage, "GeneralAttribute label encoding not as expected. Skipping attribute",
                     &feature, key->text());

    std::unordered_set<JtString> spokenFor{textInPlaneKey};
    for (const auto& [index, stored] : attributes) {
        const pmi::GeneralAttribute& a = stored.attribute;
        // Noted before the attribute is added, so that the viewers' copy of a refused one doesn't
        // come back as a property.
        spokenFor.insert(core(a.name));
        // A refused attribute takes its list values with it. They would otherwise go to the
        // attribute accepted before it, which is then the last.
        if (!feature.addGeneralAttribute(a.name, a.value, a.unit, a.category,
                                         VorMeasureEnum(a.dimensionality), VorDataType(a.type), a.editable))
            continue;
        for (const auto& [listIndex, text] : stored.listValues)
            feature.addGeneralAttributeListValue(feature.numGeneralAttributes() - 1, text);
    }

    for (const auto& [key, value] : in.entity.propTableIterator())
        if (!feature.getImpl()->isReservedName(key->text()) && !spokenFor.contains(key->text()))
            feature.addProperty(toVorString(key->text()), toVorString(value->text()), value->hidden());
}

} // namespace quill::features
