/*
 * Checks the tables that tie semantic unit codes to names and symbols, and the value behaviour of
 * the unit class built on those codes. Fixed samples pin exact spellings, while loops over whole
 * ranges check that conversions can be reversed.
 */
#include <Library.h>
#include <quill/cae/model/UnitTable.h>

using namespace quill;
using U = VorCaeUnits;

namespace {

TEST(CaeUnits, HaveTheirNumbersNamesAndSymbols) {
    const struct {
        int code;
        const char *name, *symbol;
    } units[] = {{0, "Unset", "unset"},
                 {6, "Microsecond", "µs"},
                 {17, "Mil", "mil"},
                 {36, "KilogramForceSecondsSquaredPerMeter", "kgf·s²/m"},
                 {43, "PiRadian", "pi·rad"},
                 {65, "MillinewtonsPerMillimeter", "mN/mm"},
                 {77, "NewtonPerSquareMillimeter", "MPa"},
                 {80, "PoundForcePerSquareInch", "lbf/in²"},
                 {100, "MillnewtonMillimeter", "mN·mm"},
                 {105, "PoundalFoot", "pdl·ft"},
                 {122, "BTUPerSecondSquareInch", "Btu/(s·in²)"},
                 {178, "CelsiusDifference", "delta·°C"},
                 {213, "MillimeterFourthPerNewtonSquared", "mm^4/N²"},
                 {223, "PerCubicMeter", "1/m³"},
                 {245, "KilogramPerMeterSquaredPerSecondSquared", "kg/(m²·s²)"},
                 {287, "PerPiRadianSquared", "1/(pi·rad)²"},
                 {303, "Unknown", "unknown"},
                 {400, "Unknown", "unknown"}};
    // Code 400 must give the same name and symbol as 303, so an out-of-range code still has a
    // printable result.
    for (const auto& [code, name, symbol] : units) {
        EXPECT_EQ(nameOf(U::SemanticUnits(code)), name);
        EXPECT_EQ(symbolOf(U::SemanticUnits(code)), symbol);
    }
    for (int code = 0; code <= U::Unknown; ++code) {
        const auto unit = U::SemanticUnits(code);
        // Going from code to name and back fails if two codes share a name, so names must stay
        // unique.
        EXPECT_EQ(unitNamed(nameOf(unit)), unit);
        EXPECT_NE(symbolOf(unit), "") << nameOf(unit) << " has a word without a symbol";
    }
    EXPECT_EQ(unitNamed("meter"), U::Unknown);
}

TEST(CaeUnits, AreValues) {
    EXPECT_EQ(U(), U(U::Unset));
    EXPECT_EQ(U(U::SemanticUnits(-1)), U(U::Unknown));
    U shown;
    shown.setDisplayUnits("mm");
    EXPECT_NE(shown, U());
    // Display text alone leaves the semantic unit Unset, whereas U("mm") carries Unknown; setting
    // 304, which becomes Unknown, makes the two equal.
    EXPECT_NE(shown, U("mm"));
    shown.setSemanticUnits(U::SemanticUnits(304));
    EXPECT_EQ(shown, U("mm"));
    for (int length = VorUNKNOWN; length <= VorMILS; ++length)
        EXPECT_EQ(lengthOf(unitOfLength(VorUnits(length))), length);
    EXPECT_EQ(unitOfLength(VorMICROMETERS), U::Micron);
    // Nanometer has no length counterpart, so only the direction starting from a length is
    // reversible.
    EXPECT_EQ(lengthOf(U::Nanometer), VorUNKNOWN);
}

} // namespace
