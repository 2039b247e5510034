/*
 * Converts semantic units to names, symbols and length units, and gives VorCaeUnits its
 * comparison, journal and stream forms. The names are cut from the text of the enum, so a value's
 * number is also its index in the name table. A symbol comes from a table of exceptions or else is
 * built by reading the name word by word, collecting factors above and below the fraction line.
 * Values outside the tables end as Unknown, and a name that can't be read in full gives an empty
 * symbol.
 */
#include <quill/cae/model/UnitTable.h>

#include <quill/core/Words.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <array>
#include <ostream>
#include <utility>
#include <vector>

namespace quill {
namespace {

using U = VorCaeUnits;

// Relies on the enumerators running without gaps up to Unknown, in the order of the text.
constexpr auto names = [] {
    std::array<std::string_view, U::Unknown + 1> all;
    std::string_view rest = enumText(U::Unset).values;
    for (std::string_view& name : all) {
        name = rest.substr(0, rest.find(','));
        // Skips the name and the two characters of ", " behind it. From "A, B" the first pass
        // drops 3 characters and leaves "B"; the last name has no separator, so the minimum stops
        // at the end of the text.
        rest.remove_prefix(std::min(rest.size(), name.size() + 2));
    }
    return all;
}();

// In the order of VorUnits
constexpr U::SemanticUnits lengths[] = {U::Unknown,   U::Micron, U::Millimeter, U::Centimeter,
                                        U::Decimeter, U::Meter,  U::Kilometer,  U::Inch,
                                        U::Foot,      U::Yard,   U::Mile,       U::Mil};

// A symbol follows from the words of its name, but for these.
// clang-format off
constexpr Word<U::SemanticUnits> irregular[] = {
    {U::Unset, "unset"}, {U::Unitless, "unitless"}, {U::Unknown, "unknown"},
    {U::PoundSecondsSquaredPerInch, "lbf·s²/in"}, {U::Gs, "g·0"}, {U::Poundal, "pd"},
    {U::MillinewtonPerSquareMillimeter, "kPa"}, {U::NewtonPerSquareMillimeter, "MPa"},
    {U::Bar, "bars"}, {U::Atmosphere, "atmospheres"},
    {U::MillimeterOfWater, "mmH2O"}, {U::MillimeterOfMercury, "mmHg"},
    {U::InchOfWater, "inH2O"}, {U::InchOfMercury, "inHg"},
    {U::BTUPerSecondSquaredFoot, "Btu/(s·ft²)"}, {U::BTUPerHourSquaredInch, "Btu/(hr·in²)"},
    {U::BTUPerHourSquaredFoot, "Btu/(hr·ft²)"}, {U::PoundForceInchPerSecondSquaredInch, "lbf·in/(s·in²)"},
    {U::CubicMeterPerMinute, "m³/m"}, {U::PoundMassPerFoot, "lbs/ft"},
    {U::PoundPerInchSquared, "lbm/in²"}, {U::PoundPerFootSquared, "lbm/ft²"},
    {U::SquareMillimeterPerMillinewton, "1/kPa"}, {U::SquareMillimeterPerNewton, "1/MPa"},
    {U::SquareMeterPerNewton, "1/Pa"}};

// What a word does to the symbol being built: add a factor, raise the next or the last factor to a
// power, move below the fraction line, or put a mark in front.
enum Role { factor, powerOfNext, powerOfLast, division, difference };
constexpr struct Piece {
    std::string_view word, symbol;
    Role role = factor;
} pieces[] = {
    {"Second", "s"}, {"Seconds", "s"}, {"Minute", "min"}, {"Hour", "hr"}, {"Millisecond", "ms"},
    {"Microsecond", "µs"},
    {"Meter", "m"}, {"Millimeter", "mm"}, {"Centimeter", "cm"}, {"Decimeter", "dm"}, {"Kilometer", "km"},
    {"Nanometer", "nm"}, {"Micron", "µm"}, {"Angstrom", "Å"}, {"Inch", "in"}, {"Foot", "ft"}, {"Yard", "yd"},
    {"Mile", "mi"}, {"Mil", "mil"}, {"Liter", "l"},
    {"Kilogram", "kg"}, {"Gram", "g"}, {"Tonne", "t"}, {"MegaGram", "Mg"}, {"Megagram", "Mg"}, {"Slug", "slug"},
    {"PoundMass", "lbm"},
    {"PoundForce", "lbf"}, {"KilogramForce", "kgf"}, {"Poundal", "pdl"}, {"Newton", "N"}, {"Newtons", "N"},
    {"Millinewton", "mN"}, {"Millinewtons", "mN"}, {"MilliNewton", "mN"}, {"Millnewton", "mN"},
    {"Centinewton", "cN"}, {"Kilonewton", "kN"}, {"Pascal", "Pa"},
    {"Joule", "J"}, {"Microjoule", "µJ"}, {"Milljoule", "mJ"}, {"BTU", "Btu"},
    {"Watt", "W"}, {"Microwatt", "µW"}, {"MicroWatt", "µW"}, {"Milliwatt", "mW"}, {"Kilowatt", "kW"},
    {"Celsius", "°C"}, {"Fahrenheit", "°F"}, {"Kelvin", "K"}, {"Rankine", "°R"},
    {"Radian", "rad"}, {"Degree", "°"}, {"Degrees", "°"}, {"Rev", "rev"}, {"Revs", "rev"}, {"Revolution", "rev"},
    {"PiRadian", "pi·rad"},
    {"Square", "²", powerOfNext}, {"Cubic", "³", powerOfNext},
    {"Squared", "²", powerOfLast}, {"Cubed", "³", powerOfLast}, {"Fourth", "^4", powerOfLast},
    {"Sixth", "^6", powerOfLast},
    {"Per", "", division}, {"Difference", "delta", difference}};
// clang-format on

constexpr const Piece* longestAtStartOf(std::string_view name) {
    const Piece* longest = nullptr;
    for (const Piece& piece : pieces)
        if (name.starts_with(piece.word) && (!longest || piece.word.size() > longest->word.size()))
            longest = &piece;
    return longest;
}

// Both views point into the constant tables, so a factor can be copied freely. An empty power
// means none is written.
struct Factor {
    std::string_view symbol, power;
};

std::string product(const std::vector<Factor>& factors) {
    std::string text;
    for (const auto& [symbol, power] : factors)
        text.append(text.empty() ? "" : "·").append(symbol).append(power);
    // With no factors the product is 1, so a name that starts with "Per" and goes on with "Second"
    // gives "1/s".
    return text.empty() ? "1" : text;
}

std::string quotient(const std::vector<Factor>& above, const std::vector<Factor>& below) {
    if (below.empty()) return product(above);
    // Several factors below need parentheses: Btu over s and ft² becomes "Btu/(s·ft²)", as without
    // them ft² would read as being above the line.
    if (below.size() > 1) return product(above) + "/(" + product(below) + ")";
    const auto& [symbol, power] = below.front();
    // A single symbol may itself be a product, such as "pi·rad". It then gets parentheses with the
    // power outside them, as in "1/(pi·rad)²", so that the power covers all of it.
    if (symbol.find("·") == symbol.npos) return product(above) + "/" + product(below);
    return (product(above) + "/(").append(symbol).append(")").append(power);
}

} // namespace

std::string_view nameOf(U::SemanticUnits unit) {
    // The cast to unsigned turns a negative value into a huge one, so any value out of range is
    // limited to Unknown.
    return names[std::min<std::size_t>(unsigned(unit), U::Unknown)];
}

U::SemanticUnits unitNamed(std::string_view name) {
    // The search leaves out the last name, Unknown. When nothing matches, find returns that very
    // position, so a failed search yields Unknown without a separate test.
    return U::SemanticUnits(std::find(names.begin(), names.end() - 1, name) - names.begin());
}

// Exceptions come first; other names are consumed from the front. "WattPerSquareMeter" puts W
// above, "Per" switches to the lower side, "Square" keeps ² waiting and "Meter" takes it, which
// gives "W/m²".
std::string symbolOf(U::SemanticUnits unit) {
    if (const char* symbol = wordOf(irregular, U(unit).semanticUnits())) return symbol;
    std::vector<Factor> above, below, *side = &above;
    std::string_view name = nameOf(unit), power;
    while (const Piece* piece = longestAtStartOf(name)) {
        name.remove_prefix(piece->word.size());
        switch (piece->role) {
        case factor:
            // The exchange clears the waiting power, so it applies to this factor only.
            side->push_back({piece->symbol, std::exchange(power, "")});
            break;
        case powerOfNext:
            power = piece->symbol;
            break;
        case powerOfLast:
            // Needs a factor already on this side, so such a word must follow a unit in the name.
            side->back().power = piece->symbol;
            break;
        case division:
            // A second "Per" changes nothing: what follows it stays below the line.
            side = &below;
            break;
        case difference:
            // The mark goes to the front of the upper side, wherever the word stands, so "Celsius"
            // followed by "Difference" gives "delta·°C".
            above.insert(above.begin(), {piece->symbol, ""});
        }
    }
    // Text left over means a word without a piece, and no symbol is better than a partial one.
    return name.empty() ? quotient(above, below) : "";
}

U::SemanticUnits unitOfLength(VorUnits length) {
    // The unit's number is the index, so Meter stands at 5. Negative values become huge as
    // unsigned and fall out of range too.
    return unsigned(length) < std::size(lengths) ? lengths[length] : U::Unknown;
}

VorUnits lengthOf(U::SemanticUnits unit) {
    // Searches the same table in reverse, which keeps both directions in step. Units that aren't
    // plain lengths give VorUNKNOWN.
    const auto* found = std::ranges::find(lengths, unit);
    return found == std::end(lengths) ? VorUNKNOWN : VorUnits(found - lengths);
}

JournalValue describe(const VorCaeUnits& units) {
    JournalValue value{.type = "const VorCaeUnits&amp;", .text = "", .hasFields = true, .undirected = true};
    // Journals the name of the semantic unit and the display text as separate fields, since either
    // can differ on its own.
    value.fields = {{"units", {"const VorString&amp;", enumName(enumText(U::Unset), units.semanticUnits())}},
                    {"displayUnits", describe(units.displayUnits())}};
    return value;
}

} // namespace quill

VorCaeUnits::~VorCaeUnits() = default;

// Equal semantic units with different display texts compare as unequal.
bool VorCaeUnits::operator==(const VorCaeUnits& other) const {
    return _semanticUnits == other._semanticUnits &&
           quill::core(_displayUnits) == quill::core(other._displayUnits);
}

void VorCaeUnits::setDisplayUnits(const VorString& displayUnits) { _displayUnits = displayUnits; }

std::ostream& operator<<(std::ostream& out, const VorCaeUnits& units) {
    // Writes the enumerator's name, neither the symbol nor the display text.
    return out << quill::nameOf(units.semanticUnits());
}
