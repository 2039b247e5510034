/*
 * Builds the tree of groups and items that a new configuration starts with. Plain groups come
 * straight from the tables of settings. The translator, importer and level groups also get data
 * objects that point at values of several items, with callbacks that handle those values together.
 * The translator's group has to be made first, since the levels use two of its values. Both
 * formats are then put together from the same group objects, so a value changed through one is
 * changed in the other.
 */
#include <quill/config/tree/DefaultTree.h>

#include <quill/config/VorConfigDummyData.h>
#include <quill/config/VorConfigLODPtrData.h>
#include <quill/config/settings/Settings.h>
#include <quill/config/values/GroupValues.h>
#include <quill/shapes/_VorTessParams.h>

#include <numbers>

using namespace quill;
using P = VorTessParams;

namespace {

using Group = VorEntityPtr<_VorConfigGroup>;

Group makeGroup(const char* beginToken, bool write, std::span<const Setting> settings) {
    const Group group = new _VorConfigGroup(beginToken, "}\n", write);
    // The items stand in the order of the rows, which matters for settings that build on earlier
    // ones.
    for (const Setting& setting : settings) group->addItem(new _VorConfigItem(setting));
    return group;
}

Group makeTranslator() {
    const Group group = makeGroup(translatorToken, true, translatorSettings());
    // The translator's table must have a JtFileFormat row of this kind, as the pointer is used at
    // once.
    auto* format = group->value<VorConfigFileFormatData>("JtFileFormat");
    // These are the value objects of the two items, not copies, so later changes to them are seen
    // through the format's value too.
    format->compression = group->value<VorConfigBoolData>("compression");
    format->advCompression = group->value<VorConfigBoolData>("advCompression");

    auto* end = new VorConfigOrmTranslatorData;
    end->includeBrep = group->value<VorConfigBoolData>("includeBrep");
    end->includeGeom = group->value<VorConfigBoolData>("includeGeom");
    group->setEndData(end);
    group->setEndUpdateCallback(updateOrmTranslator);
    return group;
}

Group makeImporter() {
    const Group group = makeGroup(importerToken, true, importerSettings());
    // Gathers the five values whose rows have no way to apply, for updateOrmJTRead to weigh
    // together. The names must match the rows in importerSettings().
    auto* end = new VorConfigJTReadData;
    end->detectBrep = group->value<VorConfigBoolData>("detectBrep");
    end->detectFacets = group->value<VorConfigBoolData>("detectFacets");
    end->detectLODs = group->value<VorConfigBoolData>("detectLODs");
    end->loadLODControl = group->value<VorConfigLoadLODControlData>("loadLODControl");
    end->brepLoadOption = group->value<VorConfigBrepLoadOptionData>("brepLoadOption");
    group->setEndData(end);
    group->setEndUpdateCallback(updateOrmJTRead);
    return group;
}

// The three levels of a new configuration

struct {
    // Angles are in radians: the 20 degrees of the first level are about 0.349. From level to
    // level the chordal value grows and the simplifier's fraction falls.
    double chordal, angular, compression, simplify;
} constexpr defaultLevels[] = {
    {0.001, 20 * std::numbers::pi / 180, 0, 1}, {0.002, 0, 0.5, 0.4}, {0.009, 0, 1, 0.1}};

void fillLevels(VorEntityList& levels) {
    for (const auto& level : defaultLevels) {
        // The angle goes first here, unlike in the table.
        auto* params = new _VorTessParams(level.angular, level.chordal);
        params->setParameter(P::VorADV_COMPRESS_LEVEL, level.compression);
        params->setParameter(P::VorSIMPLIFIER_FRACTION, level.simplify);
        levels.append(params);
    }
}

Group makeLevels(const _VorConfigGroup& translator) {
    const Group group = new _VorConfigLODGroup(lodToken, "}\n", true);
    // The levels refer to these two items of the translator's group instead of having a number and
    // option of their own.
    auto* levels = new VorConfigLODData(translator.value<VorConfigIntData>("numLODs"),
                                        translator.value<VorConfigIntData>("chordalOption"));
    fillLevels(*levels->levels());
    group->setBeginData(levels);
    group->setBeginUpdateCallback(updateLevels);

    const auto add = [&group](const char* token, VorConfigData* value, bool write = true) {
        group->addItem(new _VorConfigItem(token, value, write));
    };
    using Real = VorConfigLODFloatPtrData;
    // The items of this group hold no numbers themselves. Each value names the shared levels and
    // one parameter in them.
    add("Chordal", new Real(levels, P::VorTESSELLATION_CHORDAL));
    add("Label", new VorConfigLODStringPtrData(levels, P::VorTESSELLATION_LOD_LABEL));
    add("Angular", new Real(levels, P::VorTESSELLATION_ANGULAR));
    add("Length", new Real(levels, P::VorTESSELLATION_LENGTH));
    add("FeatureSuppression", new Real(levels, P::VorBREP_HOLE_REMOVAL_FRACTION));
    add("Simplify", new Real(levels, P::VorSIMPLIFIER_FRACTION));
    // One value serves two spellings of the token. A file may use either, and a new configuration
    // writes just the second.
    const VorEntityPtr<Real> compression = new Real(levels, P::VorADV_COMPRESS_LEVEL);
    add("AdvCompressionLevel", compression, false);
    add("advCompressionLevel", compression);
    // Keeps the old token known, with a message for whoever still uses it, and out of new files.
    add("ULP",
        new VorConfigDummyData(
            "VorConfig::load() LOD configuration no longer has a concept of 'ULP'. Ignoring."),
        false);
    add("ChordalOption", new VorConfigLODChordalOptionPtrData(levels, P::VorTESSELLATION_RELATIVE_CHORDAL));
    return group;
}

Group makeFormat(const char* versionLine, std::initializer_list<Group> groups) {
    const Group format = new _VorConfigGroup(versionLine, "\n", true);
    for (const Group& group : groups) format->addGroup(group);
    return format;
}

} // namespace

std::array<Group, 2> quill::makeFormats() {
    const Group translator = makeTranslator(), importer = makeImporter();
    const Group filter = makeGroup(filterToken, false, filterSettings());
    // The row marks the set as written, but a new one equals the default, so this takes the mark
    // off again.
    sayCleanseSet(*filter);
    const Group metadata = makeGroup(metadataToken, false, metadataSettings());
    const Group levels = makeLevels(*translator);
    // The position in this array is the index that save() and formatGroup() use. The first format
    // has no importer group.
    return {makeFormat("version \"OrmTranslator\" 1.0.0 \"OrmTranslator\"\n",
                       {translator, filter, metadata, levels}),
            makeFormat("version \"OrmTranslator\" 1.0.1 \"OrmTranslator\"\n",
                       {translator, importer, filter, metadata, levels})};
}
