/*
 * Checks the text helpers against literal inputs and outputs: escaping and its reverse, two
 * splitters, quote removal, upper-casing, property keys, constants and unit names. Helpers with an
 * out parameter are checked for the returned flag and for what they leave in that parameter, also
 * when they turn the input down. The cases are independent of one another; the one for unit names
 * first goes through a VorEnvironment option, which has to be set before each name is asked for.
 */
#include <quill/attributes/VorProperty.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/StringConstants.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/UnitNames.h>

#include <Library.h>
#include <gmock/gmock.h>

using namespace quill;
using testing::ElementsAre;

namespace {

TEST(TextTools, EscapesReadBackAsWritten) {
    const JtString text = R"(a=b,c\)";
    JtString back;
    // The backslash is doubled although the mask names only the equals sign and the comma;
    // otherwise a trailing one could not be told from an escape.
    EXPECT_EQ(escapeString(text, escapeEquals | escapeComma), R"(a\=b\,c\\)");
    EXPECT_TRUE(unescapeString(escapeString(text, 3), back, 3));
    EXPECT_EQ(back, text);
    // A backslash before a character that is no known escape makes the call fail, yet the text is
    // still handed over as it stands, a\q for a\q.
    EXPECT_FALSE(unescapeString(R"(a\q)", back, 0));
    EXPECT_EQ(back, R"(a\q)");
    // Here the mask allows the comma alone, so an escaped equals sign counts as unknown.
    EXPECT_FALSE(unescapeString(R"(a\=)", back, escapeComma));
}

TEST(TextTools, SplitsKeepEveryPieceOrEscapedSeparators) {
    std::vector<JtString> pieces;
    // Both lambdas share one vector and clear it first, so that an expectation sees the pieces of
    // its own call only.
    const auto split = [&](const char* text) -> std::vector<JtString>& {
        pieces.clear();
        splitString(text, ",", pieces);
        return pieces;
    };
    EXPECT_THAT(split("a,,b"), ElementsAre("a", "", "b"));
    EXPECT_THAT(split(",a,"), ElementsAre("", "a", ""));
    // Empty text is one empty piece here, while the splitter for escaped text below gives none.
    EXPECT_THAT(split(""), ElementsAre(""));

    const auto splitEscaped = [&](const char* text) -> std::vector<JtString>& {
        pieces.clear();
        splitEscapedString(text, ',', pieces);
        return pieces;
    };
    // Splitting does not unescape: the piece keeps its backslash, and whoever wants the plain
    // value has to unescape it afterwards.
    EXPECT_THAT(splitEscaped(R"(a\,b,c)"), ElementsAre(R"(a\,b)", "c"));
    EXPECT_THAT(splitEscaped(R"(a\\,b)"), ElementsAre(R"(a\\)", "b")); // a value that ends in a backslash
    EXPECT_THAT(splitEscaped(R"(\,a)"), ElementsAre(R"(\,a)"));
    // A separator at the very start does not split, and the next line shows that an empty last
    // piece is dropped.
    EXPECT_THAT(splitEscaped(",a"), ElementsAre(",a"));
    EXPECT_THAT(splitEscaped("a,"), ElementsAre("a"));
    EXPECT_THAT(splitEscaped(""), ElementsAre());
}

TEST(TextTools, QuotesComeOff) {
    const struct {
        const char *text, *plain;
        bool quoted;
    } cases[] = {{"\"a b\"", "a b", true}, {"x\"abc", "abc", true}, {"\"", "", true}, {"abc", "abc", false}};
    // What stands before the first quote is dropped and a closing quote is not required, so x"abc
    // gives abc. Without a quote the result is false and the text is copied whole.
    for (const auto& c : cases) {
        JtString out;
        EXPECT_EQ(unquoteString(c.text, '"', out), c.quoted) << c.text;
        EXPECT_EQ(out, c.plain);
    }
}

TEST(TextTools, UpperCaseIsTheSameEverywhere) {
    // Units map one to one. 0xFF leaves Latin-1 for 0x178, whereas 0x1F52 stays as it is because
    // its capital form takes several units.
    const JtString::Unit cases[][2] = {{'a', 'A'},       {0xE9, 0xC9},     {0xFF, 0x178},  {0x131, 'I'},
                                       {0x3C2, 0x3C2},   {0xF7, 0xF7},     {0x101, 0x100}, {0x102, 0x102},
                                       {0x1F51, 0x1F59}, {0x1F52, 0x1F52}, {'_', '_'},     {0xFF5A, 0xFF3A},
                                       {0, 0},           {0xFFFF, 0xFFFF}, {0x134, 0x134}};
    for (const auto& [unit, upper] : cases) EXPECT_EQ(upperCaseUnit(unit), upper) << std::hex << unit;
}

TEST(TextTools, PropertyKeysKeepTheirScopeOnlyWhenHidden) {
    // With 0 each scope separator turns into two semicolons; with 1 only the part before the first
    // separator is left.
    EXPECT_EQ(_formatCreatePropertyKey("A::B::C", 0), VorString("A;;B;;C"));
    EXPECT_EQ(_formatCreatePropertyKey("A::B::C", 1), VorString("A"));
}

TEST(TextTools, ConstantsAnswerForEveryId) {
    EXPECT_EQ(stringConstant(StringId::SCOPE), VorString("::"));
    EXPECT_EQ(stringConstant(StringId(91)), VorString("CAD_FIDELITY_VERSION"));
    // 91 is the last id with a text. Ids past it and negative ones have to give an empty string
    // instead of reading outside the table.
    EXPECT_EQ(stringConstant(StringId(92)), VorString());
    EXPECT_EQ(stringConstant(StringId(-1)), VorString());
}

class UnitNames : public LibraryTest {};

TEST_F(UnitNames, GoBothWays) {
    JtString name;
    VorEnvironment::setOption(VorEnvironment::VorEXPORT_ISO_UNIT_LABELS, 0);
    EXPECT_TRUE(unitName(VorMILLIMETERS, name, true));
    EXPECT_EQ(name, "Millimeters");
    VorEnvironment::setOption(VorEnvironment::VorEXPORT_ISO_UNIT_LABELS, 1);
    EXPECT_TRUE(unitName(VorMILLIMETERS, name, true));
    EXPECT_EQ(name, "millimeters");
    // 12 is no unit, so the call fails but still overwrites the name left by the call before.
    EXPECT_FALSE(unitName(12, name, false));
    EXPECT_EQ(name, "unknown");

    // Case does not matter, and mm counts only where abbreviations are allowed. The word unknown
    // is a name of its own and succeeds, whereas a name that is not recognised gives the same unit
    // with a failure.
    const struct {
        const char* name;
        int unit;
        bool ok, abbreviated = false;
    } cases[] = {{"MilliMeters", VorMILLIMETERS, true}, {"mm", VorUNKNOWN, false},
                 {"mm", VorMILLIMETERS, true, true},    {"mil", VorMILS, true},
                 {"unknown", VorUNKNOWN, true},         {"metres", VorUNKNOWN, false},
                 {"", VorUNKNOWN, false, true}};
    for (const auto& c : cases) {
        // 77 is none of the expected units, so an output that was left untouched would show.
        int unit = 77;
        EXPECT_EQ(parseUnitName(c.name, unit, c.abbreviated), c.ok) << c.name;
        EXPECT_EQ(unit, c.unit) << c.name;
    }
}

} // namespace
