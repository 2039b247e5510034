#pragma once

#include <quill/core/VorApi.h>
#include <quill/core/VorEnum.h>
#include <quill/core/VorString.h>

#include <iosfwd>

/// The options of the whole process. The first VorEntityFactory::init sets them from environment variables,
/// with the defaults of the release that the host names; from then on the host may change them.
class QUILL_API VorEnvironment {
  public:
    static constexpr const char* className = "VorEnvironment";

    /// VorLAYER_FILTERS and VorPOST_EXPORT_EXE hold text, all others a number; most are switches, 0 or 1.
    VOR_ENUM(Options, VorPMI_SEMANTIC_MAPPING_FEATURES, VorPMI_SECTION_GROUP_COMPRESSION_ENABLED,
             VorXT_BREP_CLEAN_ENABLED, VorXT_BREP_AUTO_CONVERT_OPTION,
             VorXT_BREP_AUTO_CONV_SEW_LEGACY_ENABLED, VorXT_SPLIT_PERIODICS, VorXT_IGNORE_UNSUPPORTED_GEOM,
             VorXT_FILTER_ATTRIBUTES, VorXT_MAKE_MANIFOLD, VorXT_ATTEMPT_REPAIR,
             VorXT_AGGRESSIVE_MEMORY_CLEANUP, VorXT_AUTO_POPULATE_FACE_COLOR, VorXT_BREP_BODY_FILTER,
             VorXT_BREP_PREPARE_BEHAVIOR, VorXT_BREP_TESS_LENGTH_BEHAVIOR, VorXT_BREP_TESS_PREFER_XT_COLOR,
             VorLAYER_FILTERS, VorREFSET_MANAGER_ENABLE, VorMEMORY_PROFILE_ENABLED,
             VorENTITY_LEAK_REPORT_ENABLED, VorPOST_EXPORT_EXE, VorTRANSLATION_DATE_BEHAVIOR,
             VorCAE_MANAGER_ENABLE, VorBREP_BBOX_DIAG_EXACT, VorBREP_BBOX_EXACT, VorBREP_FORCE_ENSURE,
             VorBREP_BBOX_WIRE_EXACT, VorULP_TESS_N_THREADS, VorMAX_TASK_THREADS, VorUSE_ALT_EXPORT,
             VorEXPORT_ISO_UNIT_LABELS, VorEXPORT_ISO_AUTO_JT_VERSION, VorEXPORT_AUTO_BEHAVIOR,
             VorIS_COMPONENT_ENABLED, VorNAME_PROPERTY_ENABLED, VorHIERARCHY_NEGATIVE_IDS,
             VorHIERARCHY_DUPLICATE_IDS)

    static int getOption(Options option, int& val);
    static int getOption(Options option, VorString& val); ///< empty also when the option has no value
    /// 0 for a value that the option doesn't take; the option then keeps the one it has.
    static int setOption(Options option, int val);
    static int setOption(Options option, const VorString& val); ///< an empty text takes the value away
    /// 1 when the option has this value.
    static int testOption(Options option, int val);
    static int testOption(Options option, const VorString& val);

    /// All options as XML.
    static void print(std::ostream& os);

  private:
    static int setMaxTaskThreads(int n);
};
