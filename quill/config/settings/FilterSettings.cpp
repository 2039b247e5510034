#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/config/settings/SettingWays.h>
#include <quill/config/values/MetadataValues.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/VorStringImpl.h>

using namespace quill;

// Settings that every exporter of the process shares: which properties are written, which are added, and
// which characters file names must not hold.

namespace {

bool setFilterDirection(Exporter&, int exclude) {
    _VorPropertyFilter* filter = _VorPropertyFilter::instance();
    return filter && filter->setFilterDirection(exclude);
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

template <bool parts, bool assemblies>
void addProperties(const Setting&, VorCADExporter* exporter, VorCADImporter*, VorConfigData&) {
    if (parts && exporter)
        static_cast<Exporter*>(exporter)->cpPrtConfigPropList(
            items(VorConfigAddPropToData::prtConfigPropList()));
    if (assemblies && exporter)
        static_cast<Exporter*>(exporter)->cpAsmConfigPropList(
            items(VorConfigAddPropToData::asmConfigPropList()));
}

// clang-format off
constexpr Setting filter[] = {
    {"MetadataKey", {makeValue<VorConfigMetadataKeyData>}, false},
    {"MetadataFilter", option<VorConfigMetadataFilterData>(1), false,
     {apply<setFilterDirection>}},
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
