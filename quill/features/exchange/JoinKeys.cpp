/*
 * Writes and reads the keys of datums and discrete joins. Single fields go through the general
 * field lists, while control directions, the section plane and the weld symbol are groups: their
 * parts are collected first and handed to one setter call. When a needed part is absent or doesn't
 * parse, the setter isn't called and a fault is added, unless the group is absent as a whole.
 */
#include <quill/core/text/TextTools.h>
#include <quill/features/exchange/Keys.h>

// The values of datums and discrete joins that are set together, and are read whole or not at all.

namespace quill::features {
namespace {

using Join = VorDiscreteJoinFeature;

// Two lists of one field each, so that the control directions can be handled between them.
constexpr const Field* datumTransform[] = {&VorDatumFeatureTransform};
constexpr const Field* datumDerived[] = {&VorDatumFeatureDerived};
constexpr char controlsKey[] = "controlDirections", sectionNameKey[] = "Section.name";
// The order must match the vectors in _writeDatumAttributes and the arguments of setSectionPlane.
constexpr const char* sectionVectorKeys[] = {"Section.origin", "Section.xAxis", "Section.zAxis"};
constexpr char typeKey[] = "WeldSymbol.type", radiusKey[] = "WeldSymbol.radius",
               heightKey[] = "WeldSymbol.height", sidesKey[] = "WeldSymbol.sides";

void readControlDirections(KeyReader& in, VorDatumFeature& datum) {
    const JtString* text = in.find(controlsKey);
    if (!text) return;
    std::vector<JtString> words;
    splitString(*text, " ", words);
    std::vector<int> flags;
    for (const JtString& word : words)
        if (const auto flag = parseValue(Form::flag, word)) flags.push_back(std::get<int>(*flag));
    // Both counts matter: "true x false true" yields three flags, but from four words, and is
    // refused.
    if (words.size() == 3 && flags.size() == 3)
        datum.setControlDirections(flags[0], flags[1], flags[2]);
    else
        in._reportUnrecognisedValue(controlsKey, *text);
}

void readSection(KeyReader& in, VorDatumFeature& datum) {
    const JtString* name = in.find(sectionNameKey);
    std::vector<Numbers> vectors;
    for (const char* key : sectionVectorKeys)
        if (const auto vector = in.read(key, Form::vector)) vectors.push_back(std::get<Numbers>(*vector));
    // Vectors that fail are left out of the list, so the places are right only when there are
    // three. With xAxis missing, vectors[1] would be the zAxis.
    if (name && vectors.size() == 3)
        datum.setSectionPlane(toVorString(*name), vectors[0].data(), vectors[1].data(), vectors[2].data());
    else if (name || !vectors.empty())
        in.fault(importWarning,
                 "Specificed Section information on VorDatumFeature is not complete. Skipping...", &datum);
}

} // namespace

void _writeDatumAttributes(KeyWriter& out) {
    const auto& datum = stateOf<VorDatumFeatureImpl>(out.feature);
    out.write(datum.values, datumTransform);
    if (datum.controls) {
        // The cast makes the Value hold an int, which is what Form::flag takes out of it.
        const auto flag = [&](std::size_t axis) {
            return formatValue(Form::flag, int((*datum.controls)[axis]));
        };
        out.put(controlsKey, flag(0) + " " + flag(1) + " " + flag(2));
    }
    out.write(datum.values, datumDerived);
    // Ends the writing for a datum without a section, so keys that don't belong to the section
    // must be put before this line.
    if (!datum.section) return;
    out.put(sectionNameKey, core(datum.section->name));
    const Triple* const vectors[] = {&datum.section->origin, &datum.section->xAxis, &datum.section->zAxis};
    for (std::size_t i = 0; i < 3; ++i)
        out.put(sectionVectorKeys[i],
                pmi::formatVec3((*vectors[i])[0], (*vectors[i])[1], (*vectors[i])[2], ' '));
}

void _readDatumAttributes(KeyReader& in) {
    auto& datum = static_cast<VorDatumFeature&>(in.feature);
    in.read(datumTransform);
    readControlDirections(in, datum);
    in.read(datumDerived);
    readSection(in, datum);
}

void _writeDiscreteJoinAttributes(KeyWriter& out) {
    const auto& join = stateOf<VorDiscreteJoinFeatureImpl>(out.feature);
    out.write(join.values, fieldsOf<Join>);
    const WeldSymbol& symbol = join.symbol;
    // No key is put for an unset symbol, and the reader, finding no type, leaves the symbol alone.
    if (symbol.type == Join::VorSYMBOLTYPE_UNSET) return;
    if (!wordOf(symbolTypes, int(symbol.type)))
        out.reportWordless(Join::className, typeKey, int(symbol.type));
    out.put(typeKey, formatValue(Form::word, int(symbol.type), symbolTypes));
    out.put(radiusKey, pmi::formatDouble(symbol.radius));
    if (symbol.type != Join::VorSYMBOLTYPE_SPHERE) out.put(heightKey, pmi::formatDouble(symbol.height));
    if (symbol.type == Join::VorSYMBOLTYPE_PRISM) out.put(sidesKey, formatValue(Form::count, symbol.sides));
}

void _readDiscreteJoinAttributes(KeyReader& in) {
    in.read(fieldsOf<Join>);
    const auto word = in.read(typeKey, Form::word, symbolTypes);
    if (!word) return;
    const auto type = Join::VorSymbolType(std::get<int>(*word));
    // The defaults are unsigned so that std::get<unsigned> below finds its alternative. A prism
    // without a readable number of sides passes 0 to the setter; it doesn't count as incomplete.
    const Value sides = type == Join::VorSYMBOLTYPE_PRISM ? in.read(sidesKey, Form::count).value_or(0u) : 3u;
    const auto radius = in.read(radiusKey, Form::number);
    // A sphere has no height key and gets 0.0, which counts as given: radius 2.5 leads to a call
    // with 2.5, 0.0 and 3 sides. Without a radius the height isn't read, as the group fails
    // anyway.
    const auto height = radius && type != Join::VorSYMBOLTYPE_SPHERE ? in.read(heightKey, Form::number) : 0.0;
    if (radius && height)
        static_cast<Join&>(in.feature)
            .setWeldSymbol(type, std::get<double>(*radius), std::get<double>(*height),
                           std::get<unsigned>(sides));
    else
        in.fault(importWarning,
                 "Specificed WeldSymbol information on VorDiscreteJoinFeature is not complete. Skipping...",
                 &in.feature);
}

} // namespace quill::features
