/*
 * Carries the values of two tables of settings between configuration items and an exporter: one
 * for the metadata filter and the characters of file names, one for added properties. Each row
 * names a function that applies its item and, for most rows, one that takes the value back. The
 * character set is read and changed without naming an exporter, so its rows work on shared state:
 * additions and deletions change the set in force when they run, and need the whole set's row
 * before them. Where that set can't be written as text, sayCleanseSet puts the differences into
 * the other two items.
 */
#include <quill/config/settings/SettingWays.h>
#include <quill/config/values/MetadataValues.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/VorStringImpl.h>

using namespace quill;

// Which properties are written, which are added, and which characters file names must not hold, these for all
// exporters.

namespace {

void setFilterKeys(const Setting&, VorCADExporter* exporter, VorCADImporter*, VorConfigData& data) {
    // The kind of data is checked by the cast. An importer's run passes a null exporter and
    // changes nothing.
    const auto* keys = dynamic_cast<const VorConfigMetadataKeyData*>(&data);
    if (exporter && keys) static_cast<Exporter*>(exporter)->filter.keys = keys->keys;
}

bool takeFilterKeys(const Setting&, VorCADExporter* exporter, VorCADImporter*, _VorConfigItem& item) {
    auto* const data = dynamic_cast<VorConfigMetadataKeyData*>(item.data());
    if (!data) return false;
    // Needs an exporter, which _VorConfig::load has checked before it goes through these rows.
    data->keys = static_cast<Exporter*>(exporter)->filter.keys;
    // An empty key list is kept out of a saved file.
    item.setWritten(!data->keys.empty());
    return true;
}

VorConfigData* makeCleanseSet(const Initial&) {
    // The rows are constants, so the default set is asked for here, each time a new value is made.
    auto* value = new VorConfigStringData;
    value->setValue(toVorString(defaultCleanseString()));
    return value;
}

JtString cleanseSet() {
    JtString characters;
    getCleanseString(characters);
    return characters;
}

// A file can say no set with a double quote or a line end, as the default has them.
bool canBeSaid(const JtString& set) { return !set.contains("\"") && !set.contains("\n"); }

// What another exporter's settings say doesn't go on for a new one.
bool takeCleanseSet(const Setting&, VorCADExporter* exporter, VorCADImporter*, _VorConfigItem& item) {
    auto* const data = dynamic_cast<VorConfigStringData*>(item.data());
    if (!data) return false;
    // The flag belongs to the exporter, the set doesn't. Without the flag, the set in force may
    // come from another exporter, so the host's own is taken.
    const JtString set =
        static_cast<Exporter*>(exporter)->hasCleanseString ? cleanseSet() : hostsCleanseString();
    data->setValue(toVorString(set));
    // A set that can't be said still stays in the item, from which sayCleanseSet works out the
    // differences before a save.
    item.setWritten(canBeSaid(set));
    return true;
}

bool applyCleanseSet(Exporter& exporter, const VorString& characters) {
    setCleanseStringOfSettings(core(characters));
    // The assignment is also the answer: true, so that apply posts no warning.
    return exporter.hasCleanseString = true;
}

bool addCharacters(Exporter&, const VorString& characters) {
    // The default text is empty and leaves the set as it is.
    if (!characters.isEmpty()) setCleanseStringOfSettings(cleanseSet() + core(characters));
    return true;
}

bool removeCharacters(Exporter&, const VorString& characters) {
    if (characters.isEmpty()) return true;
    JtString set = cleanseSet();
    // A character that isn't in the set is passed over: "/:*" without "*?" becomes "/:".
    for (const JtString::Unit unit : core(characters))
        if (const int at = set.find(unit); at >= 0) set.remove(at, 1);
    setCleanseStringOfSettings(set);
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
        // For one kind of node the list starts empty and holds just the item's properties. For all
        // nodes it starts with what the exporter has: if the parts have A and the item adds B, the
        // parts get A and B.
        if (parts && assemblies) (exporter.*get)(list);
        list.append(added->properties());
        (exporter.*copy)(list);
    };
    if (parts) add(&Exporter::getPrtConfigPropList, &Exporter::cpPrtConfigPropList);
    if (assemblies) add(&Exporter::getAsmConfigPropList, &Exporter::cpAsmConfigPropList);
}

// Those for all nodes are among both others then.
template <bool parts, bool assemblies>
bool takeProperties(const Setting&, VorCADExporter* source, VorCADImporter*, _VorConfigItem& item) {
    const auto* const data = dynamic_cast<const VorConfigAddPropToData*>(item.data());
    if (!data) return false;
    auto& list = static_cast<_VorEntityList&>(data->properties());
    // The list belongs to the item and lives on between loads. Uncleared, a second load would add
    // to the first.
    list.clear();
    // For all nodes neither condition holds, so that list stays empty and its item unwritten.
    // Otherwise a saved file would give the same properties twice.
    if (!assemblies) static_cast<Exporter*>(source)->getPrtConfigPropList(list);
    if (!parts) static_cast<Exporter*>(source)->getAsmConfigPropList(list);
    item.setWritten(list.size() > 0);
    return true;
}

// clang-format off
constexpr Setting filter[] = {
    {"MetadataKey", {makeValue<VorConfigMetadataKeyData>}, false, {setFilterKeys, takeFilterKeys}},
    {"MetadataFilter", option<VorConfigMetadataFilterData>(1), false,
     {apply<[](Exporter& e, int exclude) { return e.filter.exclude = exclude != 0, true; }>,
      take<[](Exporter& e) { return int(e.filter.exclude); }>}},
    {"FilenameSanitizeSet", {makeCleanseSet}, true, {apply<applyCleanseSet>, takeCleanseSet}},
    {"FilenameSanitizeSetAdd", text(""), false, {apply<addCharacters>}},
    {"FilenameSanitizeSetDelete", text(""), false, {apply<removeCharacters>}},
};

constexpr Setting metadata[] = {
    {"AddToParts", addedTo<VorConfigAddPropToData::VorPARTS>, false, {addProperties<true, false>, takeProperties<true, false>}},
    {"AddToAssemblies", addedTo<VorConfigAddPropToData::VorASSEMBLIES>, false, {addProperties<false, true>, takeProperties<false, true>}},
    {"AddToAllNodes", addedTo<VorConfigAddPropToData::VorALL_NODES>, false, {addProperties<true, true>, takeProperties<true, true>}},
};
// clang-format on

} // namespace

void quill::sayCleanseSet(_VorConfigGroup& filter) {
    const auto* const set = filter.value<VorConfigStringData>("FilenameSanitizeSet");
    if (!set) return;
    const JtString all = core(set->getValue()), &usual = defaultCleanseString();
    // The default itself is never written, nor is a set that would break the text of the file.
    filter.findItem("FilenameSanitizeSet")->setWritten(all != usual && canBeSaid(all));
    if (canBeSaid(all)) return;
    for (const bool adds : {true, false}) {
        const char* const token = adds ? "FilenameSanitizeSetAdd" : "FilenameSanitizeSetDelete";
        auto* const change = filter.value<VorConfigStringData>(token);
        if (!change) continue;
        // Starts from what the item says already, so earlier characters stay and none is appended
        // twice. If the default held / and a double quote, and the set * and a double quote, Add
        // would gain * and Delete would gain /. Double quotes and control characters are left out
        // of both.
        JtString text = core(change->getValue());
        for (const JtString::Unit unit : adds ? all : usual)
            if (unit >= ' ' && unit != '"' && (adds ? usual : all).find(unit) < 0 && text.find(unit) < 0)
                text.append(unit);
        // With nothing new, the item keeps its mark as it was.
        if (text == core(change->getValue())) continue;
        change->setValue(toVorString(text));
        filter.findItem(token)->setWritten(true);
    }
}

std::span<const Setting> quill::filterSettings() { return filter; }
std::span<const Setting> quill::metadataSettings() { return metadata; }
