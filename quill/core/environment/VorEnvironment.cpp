/*
 * Holds the library's process-wide options and lets a host read, set, test and print them. Numbers
 * sit in one array indexed by the option, beside a table that bounds what a host may store; two
 * options are texts and live apart as optionals. A call first checks that the option is of the
 * kind asked for, then goes through the table or to a handler of its own. The limit of task
 * threads is asked of the platform each time instead of being read from the array.
 */
#include <quill/core/VorEnvironment.h>

#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>
#include <quill/core/Message.h>
#include <quill/core/VorProfiler.h>
#include <quill/core/environment/Environment.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>
#include <quill/tarn/base/Platform.h>

#include <algorithm>
#include <cstdio>
#include <ostream>

using quill::Call;
using quill::lineEnd;
using quill::options;
using quill::post;

namespace {

// Tells resetEnvironment to leave an option alone, so it must differ from the values that a stop
// writes, which are 0 and 1 here.
constexpr int kept = -1;
constexpr unsigned any = ~0u;

// What a host may set an option to, and what the last stop of the library leaves in it.
struct Rule {
    unsigned lowest, highest; // negative values lie above every range but `any`
    int stopped;
};
// Indexed by the option's number, so a new option needs its entry at the same place here and in
// the initial values of options. A lowest of 1 with a highest of 0 admits no number; those rows
// belong to the two texts.
constexpr Rule rules[quill::optionCount] = {
    {1, 2, kept},   // VorPMI_SEMANTIC_MAPPING_FEATURES
    {0, 1, 0},      // VorPMI_SECTION_GROUP_COMPRESSION_ENABLED
    {0, 1, 0},      // VorXT_BREP_CLEAN_ENABLED
    {0, any, 0},    // VorXT_BREP_AUTO_CONVERT_OPTION
    {0, 1, 1},      // VorXT_BREP_AUTO_CONV_SEW_LEGACY_ENABLED
    {0, 1, 0},      // VorXT_SPLIT_PERIODICS
    {0, 1, 0},      // VorXT_IGNORE_UNSUPPORTED_GEOM
    {0, 3, 0},      // VorXT_FILTER_ATTRIBUTES
    {0, 1, kept},   // VorXT_MAKE_MANIFOLD
    {0, 1, kept},   // VorXT_ATTEMPT_REPAIR
    {0, 1, kept},   // VorXT_AGGRESSIVE_MEMORY_CLEANUP
    {0, 1, 0},      // VorXT_AUTO_POPULATE_FACE_COLOR
    {0, any, 0},    // VorXT_BREP_BODY_FILTER
    {1, 3, kept},   // VorXT_BREP_PREPARE_BEHAVIOR
    {0, 1, kept},   // VorXT_BREP_TESS_LENGTH_BEHAVIOR
    {0, 1, kept},   // VorXT_BREP_TESS_PREFER_XT_COLOR
    {1, 0, kept},   // VorLAYER_FILTERS
    {0, 1, kept},   // VorREFSET_MANAGER_ENABLE
    {0, 1, 0},      // VorMEMORY_PROFILE_ENABLED
    {0, 1, 0},      // VorENTITY_LEAK_REPORT_ENABLED
    {1, 0, kept},   // VorPOST_EXPORT_EXE
    {0, 1, 0},      // VorTRANSLATION_DATE_BEHAVIOR
    {0, 1, 0},      // VorCAE_MANAGER_ENABLE
    {0, 1, 0},      // VorBREP_BBOX_DIAG_EXACT
    {0, 1, 0},      // VorBREP_BBOX_EXACT
    {0, 1, 0},      // VorBREP_FORCE_ENSURE
    {0, 1, kept},   // VorBREP_BBOX_WIRE_EXACT
    {0, any, 0},    // VorULP_TESS_N_THREADS
    {0, any, kept}, // VorMAX_TASK_THREADS
    {0, 1, 0},      // VorUSE_ALT_EXPORT
    {0, 1, kept},   // VorEXPORT_ISO_UNIT_LABELS
    {0, 1, kept},   // VorEXPORT_ISO_AUTO_JT_VERSION
    {0, 1, kept},   // VorEXPORT_AUTO_BEHAVIOR
    {0, 1, kept},   // VorIS_COMPONENT_ENABLED
    {0, 1, 0},      // VorNAME_PROPERTY_ENABLED
    {0, 1, kept},   // VorHIERARCHY_NEGATIVE_IDS
    {0, 2, kept},   // VorHIERARCHY_DUPLICATE_IDS
};

// Allocated and never freed, so that the texts can still be read while static objects are
// destroyed at process exit.
auto &layerFilters = *new std::optional<VorString>, &postExportProgram = *new std::optional<VorString>;

// The cast turns a negative option into a huge number, so one comparison checks both ends; text
// options lie inside the range and need the second test.
bool isNumber(VorEnvironment::Options option) {
    return unsigned(option) < unsigned(quill::optionCount) && !quill::textOption(option);
}

// Returns the 0 that its callers pass on as their status.
int unsupported(const char* heading) {
    post(VorInfo::VorERROR, heading, lineEnd, "Unsupported Option.", lineEnd);
    return 0;
}

// With 8 processors and a limit of 16 this gives 8; without a platform it gives -1.
int taskThreads() {
    const Jt::Platform* platform = Jt::Platform::instance();
    return platform ? std::min(platform->nProc(), platform->maxTaskThreads()) : -1;
}

// A mask within the low six bits is stored as it is. 0 quietly becomes 16 | 8 = 24 and counts as
// success; 64 or a negative value also stores 24 but warns and returns 0, so here a failure does
// change the option.
int setBodyFilter(int val) {
    constexpr int solid = 16, sheet = 8, everyKind = 63;
    int& filter = options[VorEnvironment::VorXT_BREP_BODY_FILTER];
    filter = val & ~everyKind || val == 0 ? solid | sheet : val;
    if (!(val & ~everyKind)) return 1;
    post(VorInfo::VorWARN, "VorEnvironment::setOption( )", lineEnd,
         "VorXT_BREP_BODY_FILTER value not recognised. Setting to solid and sheet as default.", lineEnd);
    return 0;
}

// Texts are escaped because print puts them into an XML attribute. Two of the numbers come out in
// hexadecimal, so a body filter of 24 reads 0x18.
std::string valueText(VorEnvironment::Options option) {
    if (const std::optional<VorString>* text = quill::textOption(option))
        return *text ? quill::escapeXml(quill::utf8(**text)) : "NULL";
    if (option == VorEnvironment::VorMAX_TASK_THREADS) return std::to_string(taskThreads());
    if (option != VorEnvironment::VorXT_BREP_AUTO_CONVERT_OPTION &&
        option != VorEnvironment::VorXT_BREP_BODY_FILTER)
        return std::to_string(options[option]);
    char hex[16];
    std::snprintf(hex, sizeof hex, "0x%x", unsigned(options[option]));
    return hex;
}

} // namespace

// These values stand until startEnvironment overwrites the options that its release covers.
int quill::options[] = {0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 1, 0, 0, 0,
                        0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1};

// 0 means that nobody chose, and gives the platform's limit. A choice is capped by it: 12 under a
// limit of 8 gives 8.
int quill::meshThreads() {
    const int most = Jt::Platform::instance()->maxTaskThreads(),
              chosen = options[VorEnvironment::VorULP_TESS_N_THREADS];
    return chosen > 0 ? std::min(chosen, most) : most;
}

// Decides for all methods here which options are texts; null means that the option is none.
std::optional<VorString>* quill::textOption(VorEnvironment::Options option) {
    if (option == VorEnvironment::VorLAYER_FILTERS) return &layerFilters;
    return option == VorEnvironment::VorPOST_EXPORT_EXE ? &postExportProgram : nullptr;
}

// Options marked as kept hold their last value beyond the stop, until a start or a host sets them
// again.
void quill::resetEnvironment() {
    _VorProfiler::closeLogFile();
    for (int i = 0; i < optionCount; ++i)
        if (rules[i].stopped != kept) options[i] = rules[i].stopped;
    layerFilters.reset();
    postExportProgram.reset();
}

int VorEnvironment::getOption(Options option, int& val) {
    Call call(className, "getOption");
    if (call) {
        call.in("option", option);
        call.out("val", val);
    }
    // Set before the check, so that a caller who ignores the status reads 0.
    val = 0;
    if (!isNumber(option)) return call.status(unsupported("VorEnvironment::getOption( Options, int& )"));
    val = option == VorMAX_TASK_THREADS ? taskThreads() : options[option];
    return call.status(1);
}

// An unset option gives an empty text and status 1, so the caller can't tell it from one that
// holds an empty text.
int VorEnvironment::getOption(Options option, VorString& val) {
    Call call(className, "getOption");
    if (call) {
        call.in("option", option);
        call.out("val", val);
    }
    val.clear();
    const std::optional<VorString>* text = quill::textOption(option);
    if (!text) return call.status(unsupported("VorEnvironment::getOption( Options, const char*& )"));
    if (*text) val = **text;
    return call.status(1);
}

int VorEnvironment::setOption(Options option, int val) {
    Call call(className, "setOption");
    if (call) {
        call.in("option", option);
        call.in("val", val);
    }
    if (!isNumber(option)) return call.status(unsupported("VorEnvironment::setOption( Options, int )"));
    // These two bypass the table: the first replaces a bad value instead of just refusing it, the
    // second lives in the platform.
    if (option == VorXT_BREP_BODY_FILTER) return call.status(setBodyFilter(val));
    if (option == VorMAX_TASK_THREADS) return call.status(setMaxTaskThreads(val));
    // Refuses without a message and leaves the old value in place.
    if (unsigned(val) < rules[option].lowest || unsigned(val) > rules[option].highest) return call.status(0);
    options[option] = val;
    return call.status(1);
}

int VorEnvironment::setOption(Options option, const VorString& val) {
    Call call(className, "setOption");
    if (call) {
        call.in("option", option);
        call.in("val", val);
    }
    std::optional<VorString>* text = quill::textOption(option);
    if (!text) return call.status(unsupported("VorEnvironment::setOption( Options, const char* )"));
    // An empty text unsets an option that holds one. On an unset option it is stored, and print
    // then shows an empty value instead of NULL.
    if (*text && val.isEmpty())
        text->reset();
    else
        *text = val;
    return call.status(1);
}

int VorEnvironment::testOption(Options option, int val) {
    Call call(className, "testOption");
    if (call) {
        call.in("option", option);
        call.in("val", val);
    }
    int held = 0;
    return call.status(getOption(option, held) && held == val);
}

int VorEnvironment::testOption(Options option, const VorString& val) {
    Call call(className, "testOption");
    if (call) {
        call.in("option", option);
        call.in("val", val);
    }
    VorString held;
    // As getOption clears its result first, an unset option matches an empty text.
    return call.status(getOption(option, held) && held == val);
}

void VorEnvironment::print(std::ostream& os) {
    Call call(className, "print");
    if (call) call.in("os", static_cast<void*>(&os));
    if (!os.good()) return;
    os << "<VorEnvironment>";
    for (int i = 0; i < quill::optionCount; ++i) {
        const auto option = Options(i);
        // Drops the qualifiers up to the last colon. Without a colon, rfind gives npos, which
        // wraps to 0 when 1 is added, so the whole name stays.
        const std::string name = quill::enumName(enumText(option), option);
        os << "\n<EnvOption name=\"" << name.substr(name.rfind(':') + 1) << "\" value=\"" << valueText(option)
           << "\" />";
    }
    os << "\n</VorEnvironment>\n";
}

// The range depends on the machine: with 8 processors, 1 to 8 are tried and 9 is refused with a
// warning. Without a platform it fails silently.
int VorEnvironment::setMaxTaskThreads(int n) {
    Jt::Platform* platform = Jt::Platform::instance();
    if (!platform) return 0;
    const int processors = platform->nProc();
    if (n < 1 || n > processors) {
        post(VorInfo::VorWARN, "VorEnvironment::setMaxTaskThreads()\n",
             "Specified max number of threads out of bounds.\n",
             "Valid values on this machine are in the range [1, ", processors, "].\n");
        return 0;
    }
    if (platform->setMaxTaskThreads(n)) return 1;
    post(VorInfo::VorWARN, "VorEnvironment::setMaxTaskThreads()\n",
         "Failed setting specified max number of threads.\n");
    return 0;
}
