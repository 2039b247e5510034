#include <quill/config/settings/SettingWays.h>
#include <quill/config/values/MetadataValues.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/VorStringImpl.h>

using namespace quill;

// Which properties are written, which are added, and which characters file names must not hold, these for all
// exporters.

namespace {

void setFilterKeys(const Setting&, VorCADExporter* exporter, VorCADImporter*, VorConfigData& data) {
    const auto* keys = dynamic_cast<const VorConfigMetadataKeyData*>(&data);
    if (exporter && keys) static_cast<Exporter*>(exporter)->filter.keys = keys->keys();
}

VorConfigData* makeCleanseSet(const Initial&) {
    auto* value = new VorConfigStringData;
    value->setValue(toVorString(defaultCleanseString()));
    return value;
}

JtString cleanseSet() {
    JtString characters;
    getCleanseString(characters);
    return characters;
}

bool addCharacters(Exporter&, const VorString& characters) {
    if (!characters.isEmpty()) setCleanseString(cleanseSet() + core(characters));
    return true;
}

bool removeCharacters(Exporter&, const VorString& characters) {
    if (characters.isEmpty()) return true;
    JtString set = cleanseSet();
    for (const JtString::Unit unit : core(characters))
        if (const int at = set.find(unit); at >= 0) set.remove(at, 1);
    setCleanseString(set);
    return true;
}

template <VorConfigAddPropToData::Target target>
constexpr Initial addedTo{
    [](const Initial&) -> VorConfigData* { return new VorConfigAddPropToData(target); }};

// Those for all nodes come last, and join the others.
template <bool parts, bool assemblies>
void addProperties(const Setting&, VorCADExporter* target, VorCADImporter*, VorConfigData& data) {
    const auto* added = dynamic_cast<const VorConfigAddPropToData*>(&data);
    if (!target || !added) return;
    auto& exporter = static_cast<Exporter&>(*target);
    const auto add = [&](auto get, auto copy) {
        _VorEntityList list;
        if (parts && assemblies) (exporter.*get)(list);
        list.append(added->properties());
        (exporter.*copy)(list);
    };
    if (parts) add(&Exporter::getPrtConfigPropList, &Exporter::cpPrtConfigPropList);
    if (assemblies) add(&Exporter::getAsmConfigPropList, &Exporter::cpAsmConfigPropList);
}

// clang-format off
constexpr Setting filter[] = {
    {"MetadataKey", {makeValue<VorConfigMetadataKeyData>}, false, {setFilterKeys}},
    {"MetadataFilter", option<VorConfigMetadataFilterData>(1), false,
     {apply<[](Exporter& e, int exclude) { return e.filter.exclude = exclude != 0, true; }>}},
    {"FilenameSanitizeSet", {makeCleanseSet}, false,
     {apply<[](Exporter&, const VorString& v) { return ::setCleanseString(v), true; }>}},
    {"FilenameSanitizeSetAdd", text(""), false, {apply<addCharacters>}},
    {"FilenameSanitizeSetDelete", text(""), false, {apply<removeCharacters>}},
};

constexpr Setting metadata[] = {
    {"AddToParts", addedTo<VorConfigAddPropToData::VorPARTS>, false, {addProperties<true, false>}},
    {"AddToAssemblies", addedTo<VorConfigAddPropToData::VorASSEMBLIES>, false, {addProperties<false, true>}},
    {"AddToAllNodes", addedTo<VorConfigAddPropToData::VorALL_NODES>, false, {addProperties<true, true>}},
};
// clang-format on

} // namespace

std::span<const Setting> quill::filterSettings() { return filter; }
std::span<const Setting> quill::metadataSettings() { return metadata; }
