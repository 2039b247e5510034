/*
 * Fills the option store when the library starts. The chosen release maps to the last step that it
 * knows, and each table row up to that step turns one environment variable into an option's value.
 * Options that need parsing or a cap follow one by one, then the texts, the debug options with
 * profiling, the thread limit and the cleaning of PMI texts. A few defaults live in process-wide
 * variables that only rise, so one start can affect the next. The methods of _VorDebug read and
 * change the debug options filled here.
 */
#include <quill/core/Message.h>
#include <quill/core/VorDebug.h>
#include <quill/core/VorProfiler.h>
#include <quill/core/environment/Environment.h>
#include <quill/core/environment/ExportState.h>
#include <quill/core/text/Numbers.h>

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdlib>
#include <cstring>

// How the options get their values at the start of the library: from environment variables, with the defaults
// of one release. Each release read the variables of the releases before it first, so that the rows of later
// steps overwrite those of earlier ones.

namespace quill {
namespace {

// The order is meaningful: steps are compared as numbers to decide which rows and defaults apply,
// so a new step must stand where its release belongs.
enum Step { base, xtRepair, threads, layers, v63, v66, v70, v71, cae, v80, v85, v90, v103, v106 };

// Runs from the newest release to the oldest: index 2 ends at v103, index 10 at v63.
constexpr Step lastStep[] = {v106, v106, v103, v90, v90, v85,
                             v80,  v71,  v70,  v66, v63}; // of each environmentOption

// A marker, not a value: valueOf replaces it with newestDefault, so no row can use INT_MIN as a
// real setting.
constexpr int byRelease = INT_MIN; // 1 1 once any start of the process has asked for 10.3 or newer, else 0

struct Word {
    const char* text;
    int value;
};

// What a variable makes of an option: the value of the word that it holds, else `defined` when it exists.
struct Variable {
    const char* name; // null: always `undefined`
    // Entries that a row leaves out have a null text, and valueOf passes over them.
    Word words[2];
    int defined;
    int undefined;
};

struct Setting {
    Step step;
    VorEnvironment::Options option;
    Variable variable;
};

using E = VorEnvironment;
// Rows must stay sorted by step. Without its variable, VorXT_BREP_PREPARE_BEHAVIOR gets 1 from the
// v70 row and then 3 from the v71 row, so a start that ends at v70 leaves 1 and one that ends at
// v106 leaves 3.
constexpr Setting settings[] = {
    {base, E::VorNAME_PROPERTY_ENABLED, {nullptr, {}, 1, 1}},
    {base, E::VorXT_BREP_CLEAN_ENABLED, {"VOR_XTBREP_CLEANING_OFF", {}, 0, 1}},
    {base, E::VorENTITY_LEAK_REPORT_ENABLED, {"VOR_ENTITY_LEAK_INFO", {}, 1, 0}},
    {base, E::VorMEMORY_PROFILE_ENABLED, {"VOR_MEMORY_PROFILE_ENABLED", {}, 1, 0}},
    {base, E::VorXT_IGNORE_UNSUPPORTED_GEOM, {"VOR_IGNORE_UNSUPPORTED_XT_GEOM", {}, 1, 0}},
    {base,
     E::VorXT_FILTER_ATTRIBUTES,
     {"VOR_IGNORE_XT_ENTITY_ID_ATTRIB", {{"EXPORT", 2}, {"IMPORT", 3}}, 1, 0}},
    {base, E::VorBREP_BBOX_DIAG_EXACT, {"VOR_BREP_BBOX_DIAG_LEGACY", {}, 0, 1}},
    {base, E::VorBREP_BBOX_EXACT, {"VOR_BREP_BBOX_LEGACY", {}, 0, 1}},
    {base, E::VorBREP_FORCE_ENSURE, {"VOR_BREP_FORCE_ENSURE", {}, 1, 0}},
    {xtRepair, E::VorXT_SPLIT_PERIODICS, {"VORXT_SPLIT_PERIODIC_FACES_AND_EDGES", {}, 1, 0}},
    {xtRepair, E::VorXT_MAKE_MANIFOLD, {"VORXT_MAKE_MANIFOLD", {}, 1, 0}},
    {xtRepair, E::VorXT_ATTEMPT_REPAIR, {"VORXT_ATTEMPT_REPAIR", {}, 1, 0}},
    {threads, E::VorXT_BREP_AUTO_CONV_SEW_LEGACY_ENABLED, {nullptr, {}, 0, 0}},
    {threads, E::VorXT_AGGRESSIVE_MEMORY_CLEANUP, {"VOR_XT_AGGRESSIVE_MEMORY_CLEANUP", {}, 1, 0}},
    {v63, E::VorXT_AUTO_POPULATE_FACE_COLOR, {"VOR_XT_AUTO_POPULATE_FACE_COLOR", {}, 1, 0}},
    {v66, E::VorUSE_ALT_EXPORT, {"VOR_USE_ALT_EXPORT", {}, 1, 0}},
    {v70,
     E::VorEXPORT_ISO_UNIT_LABELS,
     {"VOR_EXPORT_ISO_UNIT_LABELS", {{"1", 1}, {"0", 0}}, byRelease, byRelease}},
    {v70, E::VorXT_BREP_PREPARE_BEHAVIOR, {"VOR_XTBREP_PREPARE_BEHAVIOR", {{"3", 3}, {"2", 2}}, 1, 1}},
    {v71,
     E::VorIS_COMPONENT_ENABLED,
     {"VOR_IS_COMPONENT_ENABLED", {{"1", 1}, {"0", 0}}, byRelease, byRelease}},
    {v71, E::VorREFSET_MANAGER_ENABLE, {"VOR_REFSET_MANAGER_DISABLE", {}, 0, 1}},
    {v71, E::VorXT_BREP_PREPARE_BEHAVIOR, {"VOR_XTBREP_PREPARE_BEHAVIOR", {{"2", 2}, {"1", 1}}, 3, 3}},
    {cae, E::VorCAE_MANAGER_ENABLE, {"VOR_CAE_MANAGER_DISABLE", {}, 0, 1}},
    {cae, E::VorXT_BREP_TESS_LENGTH_BEHAVIOR, {"VOR_XTBREP_TESS_LENGTH_BEHAVIOR", {}, 1, 0}},
    {v80, E::VorXT_BREP_TESS_PREFER_XT_COLOR, {"VOR_XTBREP_TESS_PREFER_XT_COLOR", {{"0", 0}}, 1, 1}},
    {v80, E::VorEXPORT_ISO_AUTO_JT_VERSION, {"VOR_EXPORT_ISO_AUTO_JT_VERSION", {{"1", 1}}, 0, 1}},
    {v80, E::VorEXPORT_AUTO_BEHAVIOR, {"VOR_EXPORT_AUTO_BEHAVIOR", {{"1", 1}}, 0, 0}},
    {v80, E::VorBREP_BBOX_WIRE_EXACT, {"VOR_BREP_BBOX_WIRE_LEGACY", {}, 0, 1}},
    {v85,
     E::VorPMI_SECTION_GROUP_COMPRESSION_ENABLED,
     {"VOR_PMI_SECTION_GROUP_COMPRESSION_ENABLED", {{"1", 1}, {"0", 0}}, byRelease, byRelease}},
    {v90, E::VorNAME_PROPERTY_ENABLED, {"VOR_NAME_PROPERTY_ENABLED", {{"1", 1}}, 0, 0}},
    {v103, E::VorTRANSLATION_DATE_BEHAVIOR, {"VOR_TRANSLATION_DATE_BEHAVIOR", {{"0", 0}}, 1, 1}},
    {v106, E::VorHIERARCHY_NEGATIVE_IDS, {"VOR_HIERARCHY_NEGATIVE_IDS", {{"0", 0}}, 1, 1}},
    {v106, E::VorHIERARCHY_DUPLICATE_IDS, {"VOR_HIERARCHY_DUPLICATE_IDS", {{"0", 0}, {"1", 1}}, 2, 2}},
};

// A row's position is the option's number, and the count of rows bounds what _VorDebug accepts. A
// row put in the wrong place would shift the values of those after it.
constexpr Variable debugSettings[] = {
    // in the order of _VorDebug::DebugOptions
    {"VOR_DEBUG_PFGA_GENERATION_OFF", {}, 1, 0},
    {"VOR_XTBREP_DEBUG_SAVE_XT_FILE", {}, 1, 0},
    {"VOR_XTBREP_DEBUG_PRINT_FAULTS", {}, 1, 0},
    {"VOR_XTBREP_XML_DEBUG_INFO", {}, 1, 0},
    {nullptr, {}, 1, 1},
    {"VOR_XLATR_DEBUG_BBOX", {}, 1, 0},
    {"VOR_XLATR_DEBUG_UPDATE", {}, 1, 0},
    {"VOR_XLATR_PER_REGION_TESS_DEBUG", {}, 1, 0},
    {"VOR_POLYGON_TESS_DISABLE", {}, 0, 1},
    {"VOR_TESS_ASSOCIATION_DEBUG", {}, 1, 0},
    {"VOR_BOUNDARY_EDGES_DEBUG", {}, 1, 0},
    {"VOR_LAYER_FILTERS_DEBUG", {}, 1, 0},
    {nullptr, {}, 1, 1},
    {"VOR_PMI_ALPHA_OPTIMISATION", {{"0", 0}}, 1, 1},
    {"VOR_PMI_SERIALIZE_ATTRIBUTE_DEFAULT_VALUE", {{"1", 1}}, 0, 0},
};
constexpr int debugOptionCount = sizeof debugSettings / sizeof *debugSettings;
// All are 0 until the first start; resetEnvironment doesn't touch them.
int debugOptions[debugOptionCount];

// What a start at a newer release decides for every later start of the process too.
int semanticMaximum = 1, semanticDefault = 1, newestDefault = 0;

// Words are compared whole and with their case. For VOR_IGNORE_XT_ENTITY_ID_ATTRIB, EXPORT gives
// 2, IMPORT gives 3, other text gives 1 and an absent variable 0.
int valueOf(const Variable& variable) {
    const char* text = variable.name ? std::getenv(variable.name) : nullptr;
    int value = text ? variable.defined : variable.undefined;
    for (const Word& word : variable.words)
        if (text && word.text && std::strcmp(text, word.text) == 0) value = word.value;
    return value == byRelease ? newestDefault : value;
}

// The integer at the start of the variable's text. An unreadable one is reported; then, and without the
// variable, `fallback` stands.
int numberOf(const char* name, int radix, int fallback) {
    const char* text = std::getenv(name);
    if (!text) return fallback;
    char* end = nullptr;
    // strtoll sets errno on overflow but doesn't clear it, so an older error would otherwise look
    // like one of this call.
    errno = 0;
    const long long value = std::strtoll(text, &end, radix);
    // Text after the digits is ignored: 12abc in radix 10 gives 12. The wider type shows what
    // doesn't fit an int: FFFFFFFF in radix 16 is 4294967295, which is reported and replaced by
    // the fallback.
    if (end != text && errno == 0 && value >= INT_MIN && value <= INT_MAX) return int(value);
    post(VorInfo::VorWARN, "Unable to convert environment option '", name, "'", lineEnd);
    return fallback;
}

// Only for text options, since the pointer is used unchecked. A variable that exists but is empty
// gives a set, empty text; an absent one leaves the option unset.
void setText(VorEnvironment::Options option, const char* variable) {
    const char* text = std::getenv(variable);
    std::optional<VorString>& held = *textOption(option);
    if (text)
        held = VorString(text);
    else
        held.reset();
}

// Finds the names anywhere in the text, with their case: "Solid,Wire" gives 16 + 32 = 48. Without
// a match the sum is 0, which setOption turns into solid and sheet.
int bodyKinds() {
    constexpr Word kinds[] = {{"Acorn", 1}, {"General", 2}, {"Minimum", 4},
                              {"Sheet", 8}, {"Solid", 16},  {"Wire", 32}};
    const char* text = std::getenv("VOR_XTBREP_BODY_FILTER");
    int sum = 0;
    for (const Word& kind : kinds)
        if (text && std::strstr(text, kind.text)) sum += kind.value;
    return sum;
}

void startDebugging() {
    std::transform(std::begin(debugSettings), std::end(debugSettings), debugOptions, valueOf);
    const char* log = std::getenv("VOR_DEBUG_PERFORMANCE_LOG");
    const char* timed = std::getenv("VOR_DEBUG_PERFORMANCE_PROFILING");
    // Profiling needs both variables, and atoi gives 0 for text that doesn't start with a number,
    // which leaves it off. It is switched on only after the log has opened.
    const int mask = log && timed ? std::atoi(timed) : 0;
    if (mask != 0 && _VorProfiler::openLogFile(log)) _VorProfiler::setProfiling(unsigned(mask));
}

} // namespace

void startEnvironment(VorEntityFactory::environmentOption generation) {
    if (generation == VorEntityFactory::VorENVIRONMENT_63) {
        post(VorInfo::VorWARN, "VorEntityFactory::init( )\n",
             "Supplied VorEntityFactory::environmentOption 'VorENVIRONMENT_63' has been deprecated.\n");
    } else if (unsigned(generation) > VorEntityFactory::VorENVIRONMENT_63) {
        post(VorInfo::VorWARN, "VorEntityFactory::init( )\n",
             "Unknown environmentOption supplied. Assuming VorENVIRONMENT_CURRENT\n");
        generation = VorEntityFactory::VorENVIRONMENT_CURRENT;
    }
    // An unknown release, a negative one included, has become the current one by now, so the index
    // stays within the table.
    const Step last = lastStep[generation];

    // Must precede the loop, because valueOf reads newestDefault. After a start at v106, a start
    // at v70 without the variable still sets VorEXPORT_ISO_UNIT_LABELS to 1.
    if (last >= v66) semanticMaximum = 2;
    if (last >= v85) semanticDefault = 2;
    if (last >= v103) newestDefault = 1;

    // An option whose rows all lie beyond the release keeps what it held before.
    for (const Setting& setting : settings)
        if (setting.step <= last) options[setting.option] = valueOf(setting.variable);

    options[E::VorXT_BREP_AUTO_CONVERT_OPTION] = numberOf("VOR_AUTO_XT_CONVERT_OPTION", 16, 0x11C75);
    // A negative count becomes 0, which meshThreads takes as no choice.
    options[E::VorULP_TESS_N_THREADS] = std::max(0, numberOf("VOR_ULP_TESS_N_THREADS", 10, 0));
    // Under a maximum of 2, both -1 and 5 give 2, while 1 stays 1.
    const int semantic = numberOf("VOR_SEMANTIC_PMI_FEATURE", 10, semanticDefault);
    options[E::VorPMI_SEMANTIC_MAPPING_FEATURES] =
        semantic < 0 ? semanticMaximum : std::min(semantic, semanticMaximum);
    // Goes through setOption because a sum of 0 must become the default there. Releases before v66
    // take all six kinds, 63, without a look at the variable.
    VorEnvironment::setOption(E::VorXT_BREP_BODY_FILTER, last >= v66 ? bodyKinds() : 63);
    setText(E::VorPOST_EXPORT_EXE, "VOR_POST_TRANS_SCRIPT");
    setText(E::VorLAYER_FILTERS, "VOR_LAYER_FILTERS");
    startDebugging();

    int taskThreads = 0;
    const char* asked = std::getenv("VOR_NUM_MAX_THREADS");
    // A number out of range is refused with a warning by setMaxTaskThreads, and the platform keeps
    // its limit.
    if (asked && parseInt(asked, taskThreads)) VorEnvironment::setOption(E::VorMAX_TASK_THREADS, taskThreads);

    const char* plain = std::getenv("VOR_PMISTRING_SANITIZE_DISABLED");
    // Only the exact text 1 holds the cleaning back. Nothing here switches it off again, so it
    // stays on for a later start at an older release.
    if (last >= v70 && !(plain && std::strcmp(plain, "1") == 0)) pmiStringConverters = {true, true};
}

} // namespace quill

// An unknown option gives 0 in val and a debug message, while setOption reports it as an error.
int _VorDebug::getOption(DebugOptions option, int& val) {
    val = 0;
    if (unsigned(option) < unsigned(quill::debugOptionCount)) {
        val = quill::debugOptions[option];
        return 1;
    }
    quill::post(VorInfo::VorDEBUG, "_VorDebug::getOption( DebugOptions, int& )", quill::lineEnd,
                "Unsupported Option.", quill::lineEnd);
    return 0;
}

int _VorDebug::setOption(DebugOptions option, int val) {
    if (unsigned(option) >= unsigned(quill::debugOptionCount)) {
        quill::post(VorInfo::VorERROR, "_VorDebug::setOption( Options, int )", quill::lineEnd,
                    "Unsupported Option.", quill::lineEnd);
        return 0;
    }
    // The cast makes negative values fail too; the refusal comes without a message.
    if (unsigned(val) > 1) return 0;
    quill::debugOptions[option] = val;
    return 1;
}

int _VorDebug::testOption(DebugOptions option, int val) {
    int held = 0;
    return getOption(option, held) && held == val;
}
