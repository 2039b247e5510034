/*
 * Moves the display settings of reference geometry from an entity's property keys into its
 * PMIMulticadData record, and back. getMulticadData makes the record on first use and takes the
 * keys out of the table. MulticadKeys goes the other way on a merged copy of the table, and writes
 * either the packed multi-CAD keys or the separate semantic ones. The colours table, the type
 * names and the style codes serve reading and writing alike, so a change to them affects both. The
 * last two functions turn wire properties into texts with a list of their types, and parse such a
 * list.
 */
#include <quill/pmi/views/PMIMulticadData.h>

#include <quill/attributes/VorProperty.h>
#include <quill/core/Message.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/Numbers.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <algorithm>
#include <charconv>
#include <string_view>

namespace quill::pmi {

using namespace multicad;

namespace {

using Data = PMIMulticadData;
using Table = _VorPMIPropTableUser;

/// In the order in which the one multi-CAD key has them, before the shininess.
constexpr struct {
    const char* key;
    Data::Field<Data::Colour> Data::* field;
} colours[] = {{"material.ambient", &Data::ambientColour},
               {"material.diffuse", &Data::diffuseColour},
               {"material.specular", &Data::specularColour},
               {"material.emission", &Data::emissionColour}};
// Four colours of four numbers and the shininess: 4 * 4 + 1 = 17.
constexpr std::size_t materialNumbers = 4 * std::size(colours) + 1;

constexpr const char* typeNames[] = {"VorSTRING", "VorINT", "VorFLOAT", "VorDATE"}; // by VorProperty::SubType

// A draw style is "style,width". Points count their markers from the first; lines go on behind the markers.
constexpr int firstMarker = VorPMI_POINT_NO_MARKER, firstLaterLine = VorPMI_LINE_LONG_DASHED_DOTTED;
// Codes 9 to 15 are the lines from firstLaterLine on, in the same order. Width code 4 says that
// the width is in pixels, under a key of its own.
constexpr int firstLaterCode = 9, lastCode = 15, customWidthCode = 4;

// The callers add in long long, as the sum of two ints may not fit an int; the cast then wraps it
// round.
int wrapped(long long number) { return int(number); } // any int may be a style

// For a line, code 10 gives the style after firstLaterLine. A code above 15 becomes solid, so it
// isn't restored on the way back.
int styleOfCode(int code, bool isPoint) {
    if (isPoint) return wrapped(0LL + code + firstMarker);
    if (code <= VorPMI_LINE_INVISIBLE) return code;
    if (code < firstLaterCode) return VorPMI_LINE_CENTERLINE;
    return code <= lastCode ? code - firstLaterCode + firstLaterLine : VorPMI_LINE_SOLID;
}

// The reverse: the style after firstLaterLine gives 1 + 9 = 10. An unset style counts as solid,
// for points too.
int codeOfStyle(int style, bool isPoint) {
    if (style == VorPMI_LINE_UNSET) style = VorPMI_LINE_SOLID;
    if (isPoint) return wrapped(0LL + style - firstMarker);
    return style < firstLaterLine ? style : style - firstLaterLine + firstLaterCode;
}

bool isThickOrThin(int code) { return code == TextThicknessTHICK || code == TextThicknessTHIN; }

bool isPoint(const _VorPMIGenericImpl& entity) {
    return entity.pmiData().typeCode == codeReferencePoint ||
           entity.type() == VorEntity::VorPMIREFERENCEPOINT;
}

bool takesRecord(const _VorPMIGenericImpl& entity) {
    return entity.getEntity() && entity.getEntity()->isOfSubType(VorEntity::VorPMIREFERENCEGEOMETRY);
}

bool isOneOf(const JtString& key, std::initializer_list<const char*> keys) {
    return std::ranges::any_of(keys, [&](const char* other) { return key == other; });
}

bool isDisplayKey(const JtString& key) {
    return isOneOf(key, {nameKey, visibilityKey, customWidthKey, drawStyleKey, numberedLayerKey, colourKey,
                         propertyTypesKey});
}

// The key "width" as VorFLOAT gives "5:width:8:VorFLOAT:". Lengths count UTF-8 bytes, as the
// parser does. The type is an index, so it must be one of the four in typeNames.
JtString typeEntry(const JtString& key, VorProperty::SubType type) {
    const std::string_view name = typeNames[type];
    return formatKey("%d:%s:%d:%s:", int(key.utf8().size()), key, int(name.size()), name.data());
}

// From the keys into the record

std::optional<JtString> take(Table& table, const char* key) {
    const JtString* found = table.lookup(key);
    if (!found) return {};
    // Copied before the key goes, so that the result doesn't depend on a pointer to a removed
    // value.
    JtString text = *found;
    table.removeKey(key);
    return text;
}

/// The key goes also when it holds no number.
template <class T> bool take(Table& table, const char* key, Data::Field<T>& field) {
    // Without a number the field stays as it was, and the false lets a caller try another key.
    const std::optional<JtString> text = take(table, key);
    if constexpr (std::is_same_v<T, double>) {
        if (double number; text && parseDouble(*text, number)) return field.set(number), true;
    } else {
        if (int number; text && parseInt(*text, number)) return field.set(T(number)), true;
    }
    return false;
}

void takeDrawStyle(Data& data, _VorPMIGenericImpl& entity) {
    const std::optional<JtString> text = take(entity, drawStyleKey);
    std::vector<int> codes;
    if (!text || !parseIntList(*text, ",", codes)) return;
    // "2,4" sets the style from code 2 and leaves the thickness alone. A width code other than 4,
    // thick or thin becomes normal.
    if (codes.size() == 2) {
        data.drawStyleType.set(VorPMIRefGeomDrawType(styleOfCode(codes[0], isPoint(entity))));
        if (codes[1] != customWidthCode)
            data.drawStyleWidth.set(isThickOrThin(codes[1]) ? VorPMITextLineThickness(codes[1])
                                                            : TextThicknessNORMAL);
    } else if (codes.size() == 1 && (*text)[0] == '-' && isThickOrThin(codes[0])) {
        // A point without a marker has a style code below 0, which the list leaves out.
        data.drawStyleWidth.set(VorPMITextLineThickness(codes[0]));
    }
}

void takeColours(Data& data, Table& table) {
    std::vector<float> all;
    if (const JtString* text = table.lookup(colourKey);
        text && parseFloatList(*text, ",", all) && all.size() == materialNumbers) {
        // Colour i starts at 4 * i, so the specular one (i = 2) has the numbers 8 to 11, and the
        // shininess comes last, at 16. A list of another length is not used and keeps its key.
        for (std::size_t i = 0; i < std::size(colours); ++i)
            (data.*colours[i].field).set({all[4 * i], all[4 * i + 1], all[4 * i + 2], all[4 * i + 3]});
        data.shininess.set(all.back());
        table.removeKey(colourKey);
    }
    // The separate keys come second, so they win over the packed list. A colour that can't be
    // parsed stays in the table.
    for (const auto& [key, field] : colours) {
        Data::Colour colour;
        if (const JtString* text = table.lookup(key); text && parseDoubles(*text, ' ', colour)) {
            (data.*field).set(colour);
            table.removeKey(key);
        }
    }
    take(table, "material.shininess", data.shininess);
}

// The order decides when both forms give a value. For the layer and the custom width, the second
// key is read only if the first gives no number; for visibility, style and thickness, the later
// key overrides the earlier.
void applyMulticadProperties(Data& data, _VorPMIGenericImpl& entity) {
    if (!take(entity, numberedLayerKey, data.layer)) take(entity, "layer", data.layer);
    if (take(entity, visibilityKey) == JtString("FALSE")) data.visibility.set(0);
    take(entity, "visibility", data.visibility);
    takeDrawStyle(data, entity);
    if (!take(entity, "width.pixelWidth", data.customWidth)) take(entity, customWidthKey, data.customWidth);
    take(entity, "type", data.drawStyleType);
    take(entity, "thickness", data.drawStyleWidth);
    takeColours(data, entity);
    data.endArrow = take(entity, endArrowKey).value_or(JtString());
    // These two go unread, because MulticadKeys sets the name from the entity and builds the list
    // of types from the keys.
    entity.removeKey(nameKey);
    entity.removeKey(propertyTypesKey);
}

// From the record into keys

void writePropertyTypes(Table& table) {
    JtString types;
    for (const auto& [key, value] : table.entries())
        if (!isDisplayKey(key->text()) && key->text() != endArrowKey)
            types += typeEntry(key->text(), VorProperty::VorSTRING);
    // The table changes only after the loop over its entries. With nothing to list, an old list
    // goes too, so that it can't name keys that are gone.
    if (types.empty())
        table.removeKey(propertyTypesKey);
    else
        table.setProperty(propertyTypesKey, types, hidden);
}

void writeMulticadKeys(const Data& data, bool isPoint, Table& table) {
    writePropertyTypes(table);
    // Written just for 0, since a missing key reads as the default, 1.
    if (data.visibility.value() == 0) table.setProperty(visibilityKey, "FALSE", hidden);

    // A custom width replaces thick or thin here, so the thickness itself isn't written. Three
    // pixels with style code 0 give "0,4", and 3 under the custom width key. If both codes are 0,
    // there is no draw style key.
    int widthCode = isThickOrThin(data.drawStyleWidth.value()) ? data.drawStyleWidth.value() : 0;
    if (data.customWidth.value() > -1) {
        table.setKeyValue(customWidthKey, data.customWidth.value(), hidden);
        widthCode = customWidthCode;
    }
    if (const int code = codeOfStyle(data.drawStyleType.value(), isPoint); code || widthCode)
        table.setProperty(drawStyleKey, formatKey("%d,%d", code, widthCode), hidden);

    // The reader wants all 17 numbers, so once one of the five fields is set, the others go in
    // with their defaults. A shininess of 30 alone gives the 16 default colour numbers and then
    // 30.
    std::vector<double> material;
    bool isSet = data.shininess.isSet();
    for (const auto& [key, field] : colours) {
        material.insert(material.end(), (data.*field).value().begin(), (data.*field).value().end());
        isSet |= (data.*field).isSet();
    }
    material.push_back(data.shininess.value());
    if (isSet) table.setProperty(colourKey, formatFixed(material, ','), hidden);
    if (data.layer.value() > -1) table.setKeyValue(numberedLayerKey, data.layer.value(), hidden);
}

void writeSemanticKeys(const Data& data, Table& table) {
    // Unset fields are left out, so that a default doesn't come back as a set value. The plus
    // turns an enum into a plain number.
    const auto write = [&](const char* key, const auto& field, int visibility) {
        if (field.isSet()) table.setKeyValue(key, +field.value(), visibility);
    };
    write("visibility", data.visibility, visible);
    write("type", data.drawStyleType, hidden);
    write("width.pixelWidth", data.customWidth, hidden);
    write("thickness", data.drawStyleWidth, hidden);
    for (const auto& [key, field] : colours)
        if (const auto& [r, g, b, a] = (data.*field).value(); (data.*field).isSet())
            table.setKeyValue(key, r, g, b, a, hidden);
    write("material.shininess", data.shininess, hidden);
    write("layer", data.layer, visible);
}

/// False without a key.
bool textOf(const VorProperty& property, VorProperty::SubType& type, PMIKeyValue& out) {
    VorString key, text;
    int isUTC = 0;
    property.getSubType(type);
    if (int number; type == VorProperty::VorINT && property.getInternal(key, number))
        out.value = formatInt(number);
    else if (float real; type == VorProperty::VorFLOAT && property.getInternal(key, real))
        out.value = formatFixed(real);
    else if (type == VorProperty::VorSTRING && property.getInternal(key, text))
        out.value = core(text);
    else if (short d[6]; type == VorProperty::VorDATE &&
                         property.getInternal(key, d[0], d[1], d[2], d[3], d[4], d[5], isUTC))
        out.value = formatKey("%d,%d,%d,%d,%d,%d,%d", d[0], d[1], d[2], d[3], d[4], d[5], isUTC);
    out.key = core(key);
    return !out.key.empty();
}

/// Takes "length:text:" from the front.
std::optional<std::string_view> takeCounted(std::string_view& rest) {
    std::size_t length = 0;
    const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), length);
    rest.remove_prefix(std::size_t(end - rest.data()));
    // The colon is still in front, so the text needs length + 1 characters. From
    // "5:width:8:VorFLOAT:" this takes "width" and leaves "8:VorFLOAT:". The closing colon may be
    // missing at the very end, hence the min.
    if (error != std::errc() || !rest.starts_with(':') || length >= rest.size()) return {};
    const std::string_view text = rest.substr(1, length);
    rest.remove_prefix(std::min(length + 2, rest.size()));
    return text;
}

} // namespace

// The keys are read once, when the record is made; later calls return the same record and ignore
// keys added since. Null comes back if there is no record and create is false or the entity takes
// none.
PMIMulticadData* getMulticadData(_VorPMIGenericImpl& entity, bool create) {
    if (!entity.multicad && create && takesRecord(entity)) {
        entity.multicad = std::make_shared<Data>();
        applyMulticadProperties(*entity.multicad, entity);
    }
    return entity.multicad.get();
}

// With a record, the environment picks the form. Without one, a multi-CAD name key decides, and
// then just the list of types and the name are renewed.
MulticadKeys::MulticadKeys(const _VorPMIGenericImpl& entity) {
    merge(entity);
    const Data* data = entity.multicad.get();
    const bool isMulticad =
        data ? VorEnvironment::testOption(VorEnvironment::VorPMI_SEMANTIC_MAPPING_FEATURES, 2)
             : hasKey(nameKey); // from an earlier import; two of its keys repeat what may have changed since
    if (isMulticad) {
        data ? writeMulticadKeys(*data, isPoint(entity), *this) : writePropertyTypes(*this);
        setProperty(nameKey, entity.name(), hidden);
    } else if (data) {
        writeSemanticKeys(*data, *this);
    }
    if (data && !data->endArrow.empty()) setProperty(endArrowKey, data->endArrow, hidden);
}

void exportMulticadProperties(std::span<VorProperty* const> properties, std::vector<PMIKeyValue>& out,
                              bool allowCenterline) {
    JtString types;
    std::unordered_map<JtString, int> uses;
    for (const VorProperty* property : properties) {
        PMIKeyValue pair;
        VorProperty::SubType type{};
        if (!property || !textOf(*property, type, pair)) continue;
        if (isDisplayKey(pair.key) || pair.key == referenceGeometryKey ||
            (!allowCenterline && pair.key == centerlineKey)) {
            post(VorInfo::VorWARN, "Cannot override MultiCAD data with custom VorProperty! key=", "\"",
                 pair.key, "\"\n");
            continue;
        }
        // A table has each key once. Who reads a property cuts its key at the colons.
        if (const int use = ++uses[pair.key]; use > 1) pair.key = formatKey("%s::%d", pair.key, use);
        // Uses the numbered key, so that list and pair agree: a third "mass" is "mass::3" in both.
        // It must come before the pair is moved away.
        types += typeEntry(pair.key, type);
        out.push_back(std::move(pair));
    }
    if (!types.empty()) out.push_back({propertyTypesKey, types});
}

std::unordered_map<JtString, int> parseCustomPropertyTypes(const JtString& text) {
    std::unordered_map<JtString, int> types;
    // The views point into this string, so it must outlive the loop. The counted lengths let a key
    // such as "mass::2" hold colons. An unknown type name is skipped, and of two entries with the
    // same key the later one counts.
    const std::string bytes = text.utf8();
    std::string_view rest = bytes;
    while (const auto key = takeCounted(rest)) {
        const auto name = takeCounted(rest);
        if (!name) break;
        if (const auto known = std::ranges::find(typeNames, *name); known != std::end(typeNames))
            types[JtString(*key)] = int(known - typeNames);
    }
    return types;
}

} // namespace quill::pmi
