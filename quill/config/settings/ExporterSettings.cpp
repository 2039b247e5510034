/*
 * Ties the names in the translator's configuration to the options of the CAD exporter. Each row of
 * the table gives a name, a default and mostly a Way, whose apply carries a value to the exporter
 * and whose take reads it back. Settings that depend on each other have functions of their own:
 * the file version is worked out together with the two compression switches, and includeBrep and
 * includeGeom are joined into one option by updateOrmTranslator. Some of these functions also
 * write corrected values back into the configuration data.
 */
#include <quill/config/VorConfigDummyData.h>
#include <quill/config/settings/SettingWays.h>
#include <quill/config/values/GroupValues.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>

#include <algorithm>

using namespace quill;
using X = VorCADExporter;

namespace {

// For options that come as an on and off pair. Reading back tests the on option alone, so whatever
// is not on counts as off.
template <X::Options on, X::Options off>
constexpr Way toggle{apply<[](Exporter& e, bool v) { return e.setExportOption(v ? on : off); }>,
                     take<[](Exporter& e) { return e.testOption(on) != 0; }>};

// For options of which a group has one chosen. The number is cast without a check, so the data
// must hold a value of X::Options; group matters only for reading back.
template <X::OptionsMask group>
constexpr Way choice{apply<[](Exporter& e, int v) { return e.setExportOption(X::Options(v)); }>,
                     take<[](Exporter& e) { return int(e.options().chosen(group)); }>};

// Sewing also belongs to the conversion of precise geometry, unless that is to work as it once did.
int setSeamSewing(Exporter& exporter, bool on) {
    // Only this bit of the process-wide conversion option is changed: 0x03 becomes 0x13 when
    // sewing is switched on, and 0x13 becomes 0x03 when it is switched off. The old value must be
    // read first, or the other bits would be lost.
    constexpr int sews = 0x10;
    int conversion = 0;
    if (VorEnvironment::testOption(VorEnvironment::VorXT_BREP_AUTO_CONV_SEW_LEGACY_ENABLED, 0) &&
        VorEnvironment::getOption(VorEnvironment::VorXT_BREP_AUTO_CONVERT_OPTION, conversion))
        VorEnvironment::setOption(VorEnvironment::VorXT_BREP_AUTO_CONVERT_OPTION,
                                  on ? conversion | sews : conversion & ~sews);
    // The exporter's own option is set in either case, and its result alone is returned.
    return exporter.setExportOption(on ? X::VorSEAM_SEWING_ON : X::VorSEAM_SEWING_OFF);
}

// The search for them is the process's. Where no file names any, it follows this exporter, not the last one.
void applyCommonParts(const Setting&, VorCADExporter* exporter, VorCADImporter*, VorConfigData& data) {
    const auto* const value = dynamic_cast<VorConfigStringData*>(&data);
    if (!exporter || !value) return;
    // A value that did not come from a file is ignored in favour of the path the exporter already
    // has, or an empty one. The cast below relies on the exporter being an Exporter.
    if (value->getInConfigFile())
        exporter->setCommonPartsPath(value->getValue());
    else
        searchCommonParts(static_cast<Exporter*>(exporter)->paths().commonParts.value_or(JtString()));
}

// Replacements in file names: "what --> by what", each on a line of its own.

const JtString arrow = " --> ";

// Adds to the macros the exporter already has and removes none. A line without the arrow is
// reported and passed over, so one bad line neither stops the others nor changes the result, which
// is 1 throughout.
int setMacros(Exporter& exporter, const VorString& value) {
    std::vector<JtString> lines;
    if (!value.isEmpty()) splitString(core(value), "\n", lines);
    for (JtString& line : lines) {
        line.replace("\r", ""); // of a line end from Windows
        const int at = line.find(arrow);
        if (at < 0) {
            post(VorInfo::VorWARN, "updateNameSanitizeMacroCB  Config error:", lineEnd,
                 "  Invalid value for nameSanitizeMacro: ", line, lineEnd);
            continue;
        }
        // The text is cut around the arrow, blanks included: "old --> new" gives "old" and "new".
        const std::pair macro(line.part(0, at), line.part(at + arrow.size()));
        // Keeps the list free of duplicates when the same configuration is applied again.
        if (std::ranges::find(exporter.paths().macros, macro) == exporter.paths().macros.end())
            exporter.addCleanseMacro(toVorString(macro.first), toVorString(macro.second));
    }
    return 1;
}

// Writes the form that setMacros reads, with line ends between the macros but none after the last.
VorString macros(Exporter& exporter) {
    JtString text;
    for (const auto& [find, replace] : exporter.paths().macros) {
        if (!text.empty()) text += "\n";
        text += find + arrow + replace;
    }
    return toVorString(text);
}

// The version of JT files. Older configurations chose it by two switches, which are on for every version that
// is still written.

template <class... Text> void report(const char* kind, const Text&... text) {
    post(VorInfo::VorWARN, "  Config file ", kind, ":", lineEnd, text..., lineEnd);
}

const char* const forced = "  Forcing version to \"90\".";

// Used when the file names no version. Only an advCompression that is present and off leads past
// the first line: with compression on the message says "70", with both off "64", and either way
// version 90 is the result.
X::Options versionBySwitches(VorConfigFileFormatData& format) {
    if (!format.advCompression || isOn(format.advCompression)) return X::VorJT_VERSION_AUTO;
    report("warning", "  Compression and advCompression settings would equate to FileFormat \"",
           isOn(format.compression) ? "70" : "64", "\" which is no longer supported for authoring.\n",
           forced);
    // The switches are corrected as well, so that the data agrees with the version returned.
    format.advCompression->setValue(1);
    if (format.compression) format.compression->setValue(1);
    return X::VorJT_VERSION_90;
}

// Used when the file names a version. An old one is replaced by 90, a newer one is returned as it
// is, and in both cases a switch that is off is turned on, since it would contradict the version.
X::Options versionByName(VorConfigFileFormatData& format) {
    const int asked = format.getValue();
    // Relies on the enumerators from 64 to 82 being consecutive.
    const bool old = asked >= X::VorJT_VERSION_64 && asked <= X::VorJT_VERSION_82;
    if (old) {
        // One name for each value in the range above, indexed by the distance from
        // VorJT_VERSION_64, so a distance of 1 prints "70". The table must grow with the range.
        constexpr const char* names[] = {"64", "70", "8X", "8X", "8X"};
        report("warning", "  FileVersion specified \"", names[asked - X::VorJT_VERSION_64],
               "\" is deprecated: ", forced);
    }
    // Does nothing for a switch that is absent or already on. A conflict is a mere warning when
    // the version was replaced anyway, but is reported as an error when the file asked for a
    // current version.
    const auto switchOn = [old](VorConfigBoolData* value, const char* name) {
        if (!value || isOn(value)) return;
        report(old ? "warning" : "error", old ? "  Enforced \"90\" " : "  ", "FileVersion conflicts with ",
               name, " Setting: ", "  Forcing ", name, " to True.");
        value->setValue(1);
    };
    switchOn(format.compression, "Compression");
    switchOn(format.advCompression, "advCompression");
    return old ? X::VorJT_VERSION_90 : X::Options(asked);
}

// The two compression settings have no apply of their own, because their values are dealt with
// here as parts of the format.
void applyFileFormat(const Setting& setting, VorCADExporter* exporter, VorCADImporter*, VorConfigData& data) {
    auto* format = dynamic_cast<VorConfigFileFormatData*>(&data);
    if (!exporter || !format) return;
    // format and data are the same object, so the version must be stored before choice applies the
    // data; otherwise the exporter would get the one that was asked for.
    format->setValue(format->getInConfigFile() ? versionByName(*format) : versionBySwitches(*format));
    choice<X::VorEXPORT_COMPRESSION>.apply(setting, exporter, nullptr, data);
}

// clang-format off
constexpr Setting translator[] = {
    {"#", {makeValue<VorConfigCommentData>}, false},
    {"OutputDirectory", text("./"), true,
     {applyFromFile<[](Exporter& e, const VorString& v) { return v.isEmpty() || e.setExportPath(v); }>,
      take<[](Exporter& e) { return toVorString(e.paths().exportPath); }>}},
    {"CommonPartsPath", text(""), false,
     {applyCommonParts,
      take<[](Exporter& e) { return toVorString(e.paths().commonParts.value_or(JtString())); }>}},
    {"chordalOption", option<VorConfigChordalOptionData>(X::VorRELATIVE), true, choice<X::VorEXPORT_CHORDAL_TYPE>},
    {"structureOption", option<VorConfigStructureOptionData>(X::VorPER_PART), true, choice<X::VorEXPORT_FILE_FORMAT>},
    {"writeWhichFiles", option<VorConfigWriteWhichFilesData>(X::VorASSEMBLY_AND_PARTS), true,
     choice<X::VorEXPORT_TARGET_TYPE>},
    {"pmiOption", option<VorConfigPmiOptionData>(3), false, {apply<[](Exporter&, int) { return true; }>}},
    {"partMonitor", flag(false), true, toggle<X::VorPART_MONITOR_ON, X::VorPART_MONITOR_OFF>},
    {"compression", flag(true), false, {nullptr, take<[](Exporter&) { return true; }>}},
    {"advCompression", flag(true), false, {nullptr, take<[](Exporter&) { return true; }>}},
    {"advCompressionLevel", real(0), true,
     {apply<[](Exporter& e, float v) { return e.setAdvancedCompressionLevel(v), true; }>,
      take<[](Exporter& e) { return e.lods().compressionLevel; }>}},
    {"JtFileFormat", option<VorConfigFileFormatData>(X::VorJT_VERSION_AUTO), true,
     {applyFileFormat, choice<X::VorEXPORT_COMPRESSION>.take}},
    {"triStripOpt", flag(true), true, toggle<X::VorRETRISTRIP_ON, X::VorRETRISTRIP_OFF>},
    {"seamSewing", flag(false), true,
     {apply<setSeamSewing>, toggle<X::VorSEAM_SEWING_ON, X::VorSEAM_SEWING_OFF>.take}},
    {"seamSewingTol", real(0.001), true,
     {apply<[](Exporter& e, float v) { return e.setSeamSewingTol(v); }>,
      take<[](Exporter& e) { return e.getSeamSewingTol(); }>}},
    {"includeBrep", flag(true), true, {nullptr, take<[](Exporter& e) { return !e.testOption(X::VorTESS_ONLY); }>}},
    {"includeGeom", flag(true), false, {nullptr, take<[](Exporter& e) { return !e.testOption(X::VorBREP_ONLY); }>}},
    {"autoXtBrep", flag(false), true, toggle<X::VorAUTO_XTBREP_ON, X::VorAUTO_XTBREP_OFF>},
    {"xtSharingOption", option<VorConfigXtSharingOptionData>(X::VorGEOM_SHARING_PASSTHROUGH), true,
     choice<X::VorEXPORT_XT_GEOM_SHARING>},
    {"tessPerRegion", flag(false), false, toggle<X::VorTESS_PER_REGION_ON, X::VorTESS_PER_REGION_OFF>},
    {"brepPrecision", option<VorConfigBrepPrecisionData>(X::VorDOUBLE), true, choice<X::VorEXPORT_PRECISION>},
    {"autoNameSanitize", flag(true), true, toggle<X::VorCLEANSE_FILENAMES_ON, X::VorCLEANSE_FILENAMES_OFF>},
    {"nameSanitizeMacro", text(""), false, {apply<setMacros>, take<macros>}},
    {"deleteUnusedAssemblies", flag(true), false},
    {"deleteUnusedParts", flag(true), false, toggle<X::VorDELETE_ON, X::VorDELETE_OFF>},
    {"updateChangedPartsOnly", flag(true), true, toggle<X::VorUPDATE, X::VorALL>},
    {"writeAsciiAssembly", flag(false), true, toggle<X::VorAJT_WRITE_ON, X::VorAJT_WRITE_OFF>},
    {"singlePartsNoAssem", flag(true), true, toggle<X::VorAUTO_REDUCE_ON, X::VorAUTO_REDUCE_OFF>},
    {"autoLowLODgeneration", flag(true), true, toggle<X::VorAUTO_LOW_LODS_ON, X::VorAUTO_LOW_LODS_OFF>},
    {"smartLODgeneration", flag(true), true, toggle<X::VorSMART_LODS_ON, X::VorSMART_LODS_OFF>},
    {"numLODs", whole(3), true, {nullptr, take<[](Exporter& e) { return e.getNumLODs(); }>}},
    {"ulpPrecision", real(0.001), true,
     {apply<[](Exporter& e, float v) { return e.setULPPrecision(v); }>,
      take<[](Exporter& e) { return e.lods().ulpPrecision; }>}},
    {"includeULP", option<VorConfigIncludeULPData>(X::VorINCLUDE_ULP_PASSTHROUGH), true,
     choice<X::VorEXPORT_INCLUDE_ULP>},
    {"pruneDegenerateLODs", flag(false), true,
     toggle<X::VorDEGEN_LOD_OUTPUT_SKIP_ON, X::VorDEGEN_LOD_OUTPUT_SKIP_OFF>},
    {"generateSTT", option<VorConfigGenerateSTTData>(X::VorGENERATE_STT_REGENERATE), true,
     choice<X::VorEXPORT_GENERATE_STT>},
};
// clang-format on

} // namespace

// The table has static storage, so the span stays valid while the program runs.
std::span<const Setting> quill::translatorSettings() { return translator; }

// Sets what single rows cannot: includeBrep and includeGeom have no apply, as only the two
// together determine the option. Without an exporter, or with data of another type, there is
// nothing to do and the answer is still 1.
int quill::updateOrmTranslator(VorCADExporter* exporter, VorCADImporter*, VorConfigData* data) {
    const auto* items = dynamic_cast<VorConfigOrmTranslatorData*>(data);
    if (!exporter || !items) return 1;
    const bool brep = isOn(items->includeBrep), facets = isOn(items->includeGeom);
    if (!brep && !facets)
        post(VorInfo::VorWARN, "VorConfig::update\n", "Both 'includeGeom' and 'includeBrep' are false.\n",
             "Forcing 'includeGeom' to true...\n");
    // With includeBrep off the result is VorTESS_ONLY whatever includeGeom says, and that is how
    // the forcing announced above comes about; the switch in the data stays false. Brep alone
    // gives VorBREP_ONLY, both give VorTESS_AND_BREP.
    exporter->setExportOption(!brep ? X::VorTESS_ONLY : facets ? X::VorTESS_AND_BREP : X::VorBREP_ONLY);
    return 1;
}
