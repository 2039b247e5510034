/*
 * Sorts the export options into groups and keeps one chosen option for each group. A table gives
 * each group's range of option numbers and its initial choice, and the place in the table is the
 * group's number. Choosing an option finds its group by range and replaces that group's choice,
 * leaving the others alone. The exporter's methods add journalling, warnings and the replacement
 * of JT versions that can't be written.
 */
#include <quill/export/ExportOptions.h>

#include <quill/core/Message.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/journal/Call.h>

#include <algorithm>

using quill::Call;
using quill::post;

namespace quill {
namespace {

using X = VorCADExporter;

/// Each group's options have numbers that follow one another. The places are the groups' numbers.
constexpr struct Range {
    // Both ends belong to the range. A row's place must equal its group number, so a new group
    // can't simply go anywhere in the table. The first row holds only VorNULL_OPTION.
    X::Options lowest, highest, atFirst;
    bool holds(X::Options option) const { return lowest <= option && option <= highest; }
} groups[] = {
    {X::VorNULL_OPTION, X::VorNULL_OPTION, X::VorNULL_OPTION},
    {X::VorASSEMBLY_ONLY, X::VorASSEMBLY_AND_PARTS, X::VorASSEMBLY_AND_PARTS},
    {X::VorPER_PART, X::VorCUSTOM, X::VorPER_PART},
    {X::VorTESS_ONLY, X::VorTESS_AND_BREP, X::VorTESS_AND_BREP},
    {X::VorJT_VERSION_64, X::VorJT_VERSION_RESERVED, X::VorJT_VERSION_AUTO},
    {X::VorSINGLE, X::VorDOUBLE, X::VorDOUBLE},
    {X::VorALL, X::VorUPDATE, X::VorALL},
    {X::VorRELATIVE, X::VorPER_LOD, X::VorRELATIVE},
    {X::VorSEAM_SEWING_OFF, X::VorSEAM_SEWING_ON, X::VorSEAM_SEWING_OFF},
    {X::VorRETRISTRIP_OFF, X::VorRETRISTRIP_ON, X::VorRETRISTRIP_ON},
    {X::VorAUTO_REDUCE_OFF, X::VorAUTO_REDUCE_ON, X::VorAUTO_REDUCE_OFF},
    {X::VorAJT_WRITE_OFF, X::VorAJT_WRITE_ON, X::VorAJT_WRITE_OFF},
    {X::VorCLEANSE_FILENAMES_OFF, X::VorCLEANSE_FILENAMES_ON, X::VorCLEANSE_FILENAMES_ON},
    {X::VorPART_SIMPLIFY_OFF, X::VorPART_SIMPLIFY_ON, X::VorPART_SIMPLIFY_ON},
    {X::VorSMART_LODS_OFF, X::VorSMART_LODS_ON, X::VorSMART_LODS_OFF},
    {X::VorAUTO_LOW_LODS_OFF, X::VorAUTO_LOW_LODS_ON, X::VorAUTO_LOW_LODS_OFF},
    {X::VorDEGEN_OUTPUT_SKIP_OFF, X::VorDEGEN_OUTPUT_SKIP_ON, X::VorDEGEN_OUTPUT_SKIP_ON},
    {X::VorDELETE_OFF, X::VorDELETE_ON, X::VorDELETE_OFF},
    {X::VorPART_MONITOR_OFF, X::VorPART_MONITOR_ON, X::VorPART_MONITOR_OFF},
    {X::VorTESS_PER_REGION_OFF, X::VorTESS_PER_REGION_ON, X::VorTESS_PER_REGION_OFF},
    {X::VorAUTO_XTBREP_OFF, X::VorAUTO_XTBREP_ON, X::VorAUTO_XTBREP_OFF},
    {X::VorINCLUDE_ULP_OFF, X::VorINCLUDE_ULP_PASSTHROUGH, X::VorINCLUDE_ULP_PASSTHROUGH},
    {X::VorGEOM_SHARING_OFF, X::VorGEOM_SHARING_PASSTHROUGH, X::VorGEOM_SHARING_PASSTHROUGH},
    {X::VorDEGEN_LOD_OUTPUT_SKIP_OFF, X::VorDEGEN_LOD_OUTPUT_SKIP_ON, X::VorDEGEN_LOD_OUTPUT_SKIP_OFF},
    {X::VorGENERATE_STT_ON, X::VorGENERATE_STT_PASSTHROUGH, X::VorGENERATE_STT_REGENERATE},
};

} // namespace

ExportOptions::ExportOptions() {
    // The sizes must agree, as the transform below writes one choice for each row into _chosen
    // without a check of its own.
    static_assert(std::size(groups) == std::tuple_size_v<decltype(_chosen)>);
    std::transform(std::begin(groups), std::end(groups), _chosen.begin(),
                   [](const Range& r) { return r.atFirst; });
}

// The first range that holds the option wins: VorUPDATE lies in the seventh row, so its group is
// 6. An unknown option gives group 0, but so does VorNULL_OPTION, and only the return value tells
// them apart.
bool ExportOptions::optionGroup(Option option, Group& group) {
    const auto* found = std::find_if(std::begin(groups), std::end(groups),
                                     [option](const Range& r) { return r.holds(option); });
    const bool known = found != std::end(groups);
    group = Group(known ? found - groups : 0);
    return known;
}

bool ExportOptions::isOptionGroup(Group group) { return group >= 0 && group < int(std::size(groups)); }

// An option of no group changes nothing and gives false.
bool ExportOptions::choose(Option option) {
    Group group;
    if (!optionGroup(option, group)) return false;
    _chosen[std::size_t(group)] = option;
    return true;
}

// The result is positive if the chosen option has the higher number, 0 if it is the same one and
// negative if it is lower. The -1 for an unknown option looks the same as a choice that lies one
// below the option asked for.
int ExportOptions::compare(Option option) const {
    Group group;
    return optionGroup(option, group) ? chosen(group) - option : -1;
}

} // namespace quill

namespace {

/// Files of these versions are written as 9.0 instead.
const char* unwrittenVersion(VorCADExporter::Options option) {
    // A null result means that the version can be chosen as it is.
    switch (option) {
    case VorCADExporter::VorJT_VERSION_64:
        return "64";
    case VorCADExporter::VorJT_VERSION_70:
        return "70";
    case VorCADExporter::VorJT_VERSION_80:
    case VorCADExporter::VorJT_VERSION_81:
    case VorCADExporter::VorJT_VERSION_82:
        return "8X";
    default:
        return nullptr;
    }
}

// Records the call under the given method name, so the short getters below need no Call of their
// own.
VorCADExporter::Options tell(VorCADExporter* exporter, const char* method, VorCADExporter::Options chosen) {
    Call call(exporter, VorCADExporter::className, method);
    return call.result(chosen);
}

} // namespace

int _VorCADExporter::setExportOption(Options option) {
    Call call(this, className, "setExportOption");
    if (call) call.in("option", option);
    if (const char* version = unwrittenVersion(option)) {
        post(VorInfo::VorWARN, "VorCADExporter::setExportOption( )", "Support for authoring JT file format ",
             version, " is no longer supported\n", "Setting Option to VorJT_VERSION_90\n");
        // The replacement goes through choose like any other option, so the call succeeds with a
        // warning and 9.0 is what is stored. The journal has the option as the host gave it.
        option = VorJT_VERSION_90;
    }
    if (_options.choose(option)) return call.status(1);
    post(VorInfo::VorWARN, "VorCADExporter::setExportOptions\n", "invalid option(s) specified\n");
    return call.status(0);
}

int _VorCADExporter::getExportOption(OptionsMask mask, Options& option) {
    Call call(this, className, "getExportOption");
    if (call) {
        call.in("mask", mask);
        call.out("option", option);
    }
    // Set first, so that a refused mask still leaves the caller with a defined value.
    option = VorNULL_OPTION;
    // The check keeps the index into the choices within bounds. Mask 0 passes it and yields
    // VorNULL_OPTION with status 1.
    if (quill::ExportOptions::isOptionGroup(mask)) {
        option = _options.chosen(mask);
        return call.status(1);
    }
    post(VorInfo::VorWARN, "VorCADExporter::getExportOption\n", "invalid option group specified\n");
    return call.status(0);
}

int _VorCADExporter::testOption(Options option) {
    Call call(this, className, "testOption");
    if (call) call.in("option", option);
    // Status 0 can mean that another option of the group is chosen or that the option is unknown.
    // Only the second case posts a warning.
    if (OptionsMask group; quill::ExportOptions::optionGroup(option, group))
        return call.status(_options.is(option));
    post(VorInfo::VorWARN, "VorCADExporter::testOption\n", "Unable to determine option group\n");
    return call.status(0);
}

VorCADExporter::Options _VorCADExporter::brepSaveOption() {
    return tell(this, "brepSaveOption", _options.chosen(VorEXPORT_GEOMETRY_TYPE));
}
VorCADExporter::Options _VorCADExporter::chordalOption() {
    return tell(this, "chordalOption", _options.chosen(VorEXPORT_CHORDAL_TYPE));
}
VorCADExporter::Options _VorCADExporter::fileFormat() {
    return tell(this, "fileFormat", _options.chosen(VorEXPORT_FILE_FORMAT));
}

int _VorCADExporter::setAutoXTBrepQACallback(XTBrepCheckCB callback, VorClientData* data) {
    // A null callback is refused and the earlier callback and its data stay, so this call can't be
    // used to remove a callback.
    if (!callback) return 0;
    _xtBrepCheck = callback;
    _xtBrepCheckData = data;
    return 1;
}
