/*
 * Checks the options of the library: their defaults by generation, the variables that override
 * them, how bad values are refused and how they print. Options are shared by the whole process and
 * outlast a stop, so the order of starts matters. For that reason the oldest defaults are read in
 * a process of their own, and each variable is removed again after its case. The developers'
 * switches of _VorDebug are checked in the same way at the end.
 */
#include <quill/core/VorDebug.h>
#include <quill/core/VorEnvironment.h>

#include <Library.h>

#include <cstdlib>
#include <iostream>
#include <map>

namespace {

using E = VorEnvironment;
using F = VorEntityFactory;

// The number options that are not 0.
std::map<int, int> numbers() {
    std::map<int, int> held;
    // The bound is the last option that is looked at; one numbered after it would go unseen.
    for (int i = 0; i <= E::VorHIERARCHY_DUPLICATE_IDS; ++i) {
        int value = 0;
        const bool other =
            i == E::VorLAYER_FILTERS || i == E::VorPOST_EXPORT_EXE || i == E::VorMAX_TASK_THREADS;
        // An option that is 0 or can't be read as a number stays out of the map, so the expected
        // maps list just the others.
        if (!other && E::getOption(E::Options(i), value) && value != 0) held[i] = value;
    }
    return held;
}

std::map<int, int> startedAt(F::environmentOption generation) {
    F::init(F::VorMARBEL_OFF, generation);
    // Read between start and stop, and returned as a copy that doesn't depend on the library any
    // more.
    std::map<int, int> held = numbers();
    F::fini();
    return held;
}

// A later start leaves options as an earlier one has set them, so the oldest defaults show in a fresh process
// only.
TEST(Environment, OldestReleaseHasItsDefaults) {
    // This style runs the test program anew for the child, which therefore doesn't inherit options
    // set by earlier tests.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto printDefaults = [] {
        // Goes to the error stream because that is what EXPECT_EXIT matches its pattern against.
        for (const auto& [option, value] : startedAt(F::VorENVIRONMENT_63))
            std::cerr << option << "=" << value << " ";
        std::exit(0);
    };
    EXPECT_EXIT(printDefaults(), testing::ExitedWithCode(0),
                "^0=1 2=1 3=72821 12=63 13=1 15=1 23=1 24=1 34=1 36=1 $");
}

TEST(Environment, NewestReleaseHasItsDefaultsAtEveryStart) {
    const std::map<int, int> newest = {{0, 2},  {1, 1},  {2, 1},  {3, 72821}, {12, 24}, {13, 3},
                                       {15, 1}, {17, 1}, {21, 1}, {22, 1},    {23, 1},  {24, 1},
                                       {26, 1}, {30, 1}, {31, 1}, {33, 1},    {35, 1},  {36, 2}};
    EXPECT_EQ(startedAt(F::VorENVIRONMENT_CURRENT), newest);
    EXPECT_EQ(startedAt(F::VorENVIRONMENT_106), newest);
    EXPECT_EQ(startedAt(F::environmentOption(11)), newest); // unknown ones count as current
    EXPECT_EQ(startedAt(F::environmentOption(-1)), newest);
}

TEST(Environment, ReadsItsVariables) {
    struct Case {
        const char *variable, *text;
        F::environmentOption generation;
        E::Options option;
        int expected;
    };
    // The same text can mean different things by generation: 7 gives 1 at generation 70 but 3 at
    // 71. Numbers out of range or unreadable get a usable value instead of an error, as with 5, -5
    // and x, which all give 2. The convert option is read as hexadecimal: 1F is 1 * 16 + 15 = 31.
    for (const Case& c : std::initializer_list<Case>{
             {"VOR_XTBREP_BODY_FILTER", "SolidWire", F::VorENVIRONMENT_66, E::VorXT_BREP_BODY_FILTER, 48},
             {"VOR_XTBREP_BODY_FILTER", "solid", F::VorENVIRONMENT_66, E::VorXT_BREP_BODY_FILTER, 24},
             {"VOR_SEMANTIC_PMI_FEATURE", "5", F::VorENVIRONMENT_85, E::VorPMI_SEMANTIC_MAPPING_FEATURES, 2},
             {"VOR_SEMANTIC_PMI_FEATURE", "-5", F::VorENVIRONMENT_85, E::VorPMI_SEMANTIC_MAPPING_FEATURES, 2},
             {"VOR_SEMANTIC_PMI_FEATURE", "0", F::VorENVIRONMENT_85, E::VorPMI_SEMANTIC_MAPPING_FEATURES, 0},
             {"VOR_SEMANTIC_PMI_FEATURE", "x", F::VorENVIRONMENT_85, E::VorPMI_SEMANTIC_MAPPING_FEATURES, 2},
             {"VOR_XTBREP_PREPARE_BEHAVIOR", "7", F::VorENVIRONMENT_70, E::VorXT_BREP_PREPARE_BEHAVIOR, 1},
             {"VOR_XTBREP_PREPARE_BEHAVIOR", "7", F::VorENVIRONMENT_71, E::VorXT_BREP_PREPARE_BEHAVIOR, 3},
             {"VOR_XTBREP_PREPARE_BEHAVIOR", "1", F::VorENVIRONMENT_71, E::VorXT_BREP_PREPARE_BEHAVIOR, 1},
             {"VOR_IGNORE_XT_ENTITY_ID_ATTRIB", "", F::VorENVIRONMENT_63, E::VorXT_FILTER_ATTRIBUTES, 1},
             {"VOR_IGNORE_XT_ENTITY_ID_ATTRIB", "IMPORT", F::VorENVIRONMENT_63, E::VorXT_FILTER_ATTRIBUTES,
              3},
             {"VOR_AUTO_XT_CONVERT_OPTION", "1F", F::VorENVIRONMENT_63, E::VorXT_BREP_AUTO_CONVERT_OPTION,
              31},
             {"VOR_ULP_TESS_N_THREADS", "-2", F::VorENVIRONMENT_63, E::VorULP_TESS_N_THREADS, 0},
             {"VOR_NUM_MAX_THREADS", "1", F::VorENVIRONMENT_63, E::VorMAX_TASK_THREADS, 1},
         }) {
        // Has to come before init(), the start that takes the variable up.
        setenv(c.variable, c.text, 1);
        F::init(F::VorMARBEL_OFF, c.generation);
        // Doesn't stop the test on failure, so that the stop and the removal of the variable below
        // still happen.
        EXPECT_TRUE(E::testOption(c.option, c.expected)) << c.variable << "=" << c.text;
        F::fini();
        // Otherwise the text would also reach the following cases, several of which use the same
        // generation.
        unsetenv(c.variable);
    }
}

using EnvironmentOptions = LibraryTest;

TEST_F(EnvironmentOptions, KeepTheirValueWhenGivenABadOne) {
    int value = 7;
    EXPECT_EQ(E::setOption(E::VorPMI_SEMANTIC_MAPPING_FEATURES, 0), 0);
    EXPECT_EQ(E::setOption(E::VorHIERARCHY_DUPLICATE_IDS, -1), 0);
    // The refused -1 has left the earlier value in place.
    EXPECT_TRUE(E::testOption(E::VorHIERARCHY_DUPLICATE_IDS, 2));
    EXPECT_EQ(E::setOption(E::VorULP_TESS_N_THREADS, -1), 1);
    EXPECT_EQ(E::setOption(E::VorMAX_TASK_THREADS, 0), 0);
    EXPECT_EQ(E::setOption(E::Options(37), 1), 0);
    // A refused read still writes: value goes from 7 to 0, so callers must look at the result to
    // tell this from a real 0.
    EXPECT_EQ(E::getOption(E::VorLAYER_FILTERS, value), 0);
    EXPECT_EQ(value, 0);
    // Sets something other than the fallback, so the 24 below can only come from the refused call.
    EXPECT_EQ(E::setOption(E::VorXT_BREP_BODY_FILTER, 32), 1);
    EXPECT_EQ(E::setOption(E::VorXT_BREP_BODY_FILTER, 64), 0); // this one falls back to solids and sheets
    EXPECT_TRUE(E::testOption(E::VorXT_BREP_BODY_FILTER, 24));
}

TEST_F(EnvironmentOptions, PrintAsXmlWhateverTextTheyHold) {
    // Cuts the printed text from the given name to the end of its line, which makes each check
    // independent of the other options.
    const auto line = [](const char* name) {
        std::ostringstream out;
        out << std::hex;
        E::print(out);
        const std::string text = out.str();
        const std::size_t at = text.find(name);
        return at == text.npos ? "" : text.substr(at, text.find('\n', at) - at);
    };
    EXPECT_EQ(line("VorPOST_EXPORT_EXE"), "VorPOST_EXPORT_EXE\" value=\"NULL\" />");
    E::setOption(E::VorPOST_EXPORT_EXE, "");
    EXPECT_EQ(line("VorPOST_EXPORT_EXE"), "VorPOST_EXPORT_EXE\" value=\"\" />");
    // Quotes, the less-than sign and the ampersand would end or break the attribute, so they must
    // come out as entities.
    E::setOption(E::VorPOST_EXPORT_EXE, "a \"b\" < & c");
    EXPECT_EQ(line("VorPOST_EXPORT_EXE"), "VorPOST_EXPORT_EXE\" value=\"a &quot;b&quot; &lt; &amp; c\" />");
    E::setOption(E::VorPOST_EXPORT_EXE, "");
    EXPECT_EQ(line("VorPOST_EXPORT_EXE"), "VorPOST_EXPORT_EXE\" value=\"NULL\" />");
    EXPECT_EQ(line("<VorEnvironment>"), "<VorEnvironment>");
    // The same number as 72821 among the defaults above: 65536 + 4096 + 3072 + 112 + 5.
    EXPECT_EQ(line("VorXT_BREP_AUTO_CONVERT_OPTION"),
              "VorXT_BREP_AUTO_CONVERT_OPTION\" value=\"0x11c75\" />");
}

TEST_F(EnvironmentOptions, DevelopersSwitchesStartAsTheyServeHosts) {
    std::string on;
    for (int i = 0; i < 15; ++i)
        if (_VorDebug::testOption(_VorDebug::DebugOptions(i), 1)) on += std::to_string(i) + " ";
    EXPECT_EQ(on, "4 8 12 13 ");
    EXPECT_EQ(_VorDebug::setOption(_VorDebug::VorLAYER_MANAGER, 2), 0);
    EXPECT_EQ(_VorDebug::setOption(_VorDebug::DebugOptions(15), 1), 0);
    // The refused 2 has not changed the switch.
    EXPECT_TRUE(_VorDebug::testOption(_VorDebug::VorLAYER_MANAGER, 1));
}

} // namespace
