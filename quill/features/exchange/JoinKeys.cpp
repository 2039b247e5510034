#include <quill/core/text/TextTools.h>
#include <quill/features/exchange/Keys.h>

// The values of datums and discrete joins that are set together, and are read whole or not at all.

namespace quill::features {
namespace {

using Join = VorDiscreteJoinFeature;

constexpr const Field* datumTransform[] = {&VorDatumFeatureTransform};
constexpr const Field* datumDerived[] = {&VorDatumFeatureDerived};
constexpr char controlsKey[] = "controlDirections", sectionNameKey[] = "Section.name";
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
    if (name && vectors.size() == 3)
        datum.setSectionPlane(toVorString(*name), vectors[0].data(), vectors[1].data(), vectors[2].data());
    else if (name || !vectors.empty())
        in.fault(importWarning,
                 "Specificed Section information on VorDatumFeature is not complete. Skipping...", &datum);
}

} // namespace

void _writeDatumAttributes(KeyWriter& out) {
    const auto& datum = static_cast<const VorDatumFeature&>(out.feature);
    const Values& values = datum.getImpl()->values;
    out.write(values, datumTransform);
    if (int x, y, z; datum.getControlDirections(x, y, z))
        out.put(controlsKey, formatValue(Form::flag, x) + " " + formatValue(Form::flag, y) + " " +
                                 formatValue(Form::flag, z));
    out.write(values, datumDerived);

    VorString name;
    double v[3][3];
    if (!datum.getSectionPlane(name, v[0], v[1], v[2])) return;
    out.put(sectionNameKey, core(name));
    for (int i = 0; i < 3; ++i)
        out.put(sectionVectorKeys[i], pmi::formatVec3(v[i][0], v[i][1], v[i][2], ' '));
}

void _readDatumAttributes(KeyReader& in) {
    auto& datum = static_cast<VorDatumFeature&>(in.feature);
    in.read(datumTransform);
    readControlDirections(in, datum);
    in.read(datumDerived);
    readSection(in, datum);
}

void _writeDiscreteJoinAttributes(KeyWriter& out) {
    out.write(out.feature.getImpl()->values, fieldsOf<Join>);
    WeldSymbol symbol;
    if (!static_cast<Join&>(out.feature)
             .getWeldSymbol(symbol.type, symbol.radius, symbol.height, symbol.sides))
        return;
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
    const Value sides = type == Join::VorSYMBOLTYPE_PRISM ? in.read(sidesKey, Form::count).value_or(0u) : 3u;
    const auto radius = in.read(radiusKey, Form::number);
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
