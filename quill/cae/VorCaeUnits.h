/*
 * Keeps a unit as a number from a fixed list together with a free text, and copies and moves the
 * two member by member. An enumerator comes in through setSemanticUnits, whether from the
 * constructor or later, so a number outside the list ends up as Unknown. A text comes in through
 * its own constructor, which makes the unit Unknown whatever the text says. A unit made without
 * arguments starts as Unset. Both constructors convert implicitly, so an enumerator or a VorString
 * can be given where a unit is expected.
 */
#pragma once

#include <quill/core/VorEnum.h>
#include <quill/core/VorString.h>

#include <iosfwd>

/// The unit of a CAE result: one of a fixed list, and a text to show for it. A file keeps that text only for
/// the unit Unknown.
class QUILL_API VorCaeUnits {
  public:
    // Static and not virtual: code that holds a derived object as a VorCaeUnits reads this name,
    // not one that the derived class declares for itself.
    static constexpr const char* className = "VorCaeUnits";

    /// Files hold these names, the misspelt ones too. Any other number is taken as Unknown.
    VOR_ENUM(
        SemanticUnits, Unset, Unitless, Second, Minute, Hour, Millisecond, Microsecond, Meter, Millimeter,
        Inch, Foot, Centimeter, Decimeter, Kilometer, Yard, Mile, Micron, Mil, Nanometer, Angstrom,
        SquareMeter, SquareMillimeter, SquareInch, SquareFoot, SquareCentimeter, CubicMeter, CubicMillimeter,
        CubicInch, CubicFoot, CubicCentimeter, Kilogram, Gram, Tonne, Slug, PoundSecondsSquaredPerInch,
        PoundMass, KilogramForceSecondsSquaredPerMeter, KilogramForceSecondsSquaredPerMillimeter, MegaGram,
        KilogramForceSecondsSquaredPerCentimeter, Radian, Degrees, Revs, PiRadian, MeterPerSecond,
        MillimeterPerSecond, InchPerSecond, FootPerSecond, KilometerPerHour, CentimeterPerSecond, MilePerHour,
        FootPerMinute, MeterPerSquareSecond, MillimeterPerSquareSecond, InchPerSquareSecond,
        FootPerSquareSecond, Gs, CentimeterPerSquareSecond, Millinewton, Newton, PoundForce, Poundal,
        KilogramForce, Centinewton, Kilonewton, MillinewtonsPerMillimeter, NewtonsPerMillimeter,
        NewtonPerMeter, PoundForcePerInch, PoundForcePerFoot, JoulePerMeterSquared, CentinewtonPerCentimeter,
        KilogramForcePerMeter, KilogramForcePerCentimeter, KilogramForcePerMillimeter,
        MillinewtonPerSquareMillimeter, CentinewtonPerSquareCentimeter, NewtonPerSquareMillimeter,
        NewtonPerSquareCentimeter, Pascal, PoundForcePerSquareInch, PoundForcePerSquareFoot, Bar, Atmosphere,
        MillimeterOfWater, MillimeterOfMercury, InchOfWater, InchOfMercury, KilogramForcePerSquareMillimeter,
        KilogramForcePerSquareCentimeter, KilogramForcePerSquareMeter, MillinewtonMillimeter,
        NewtonMillimeter, NewtonMeter, PoundForceInch, PoundForceFoot, CentinewtonCentimeter,
        KilogramForceMeter, KilogramForceMillimeter, KilogramForceCentimeter, MillnewtonMillimeter,
        Microjoule, Joule, BTU, Milljoule, PoundalFoot, PoundMassFootSquaredPerSecondSquared,
        MillimeterPerMillimeter, InchPerInch, CentimeterPerCentimeter, MeterPerMeter,
        MillinewtonMillimeterPerCubicMillimeter, NewtonMillimeterPerCubicMillimeter, NewtonMeterPerCubicMeter,
        PoundForceInchPerCubicInch, PoundForceFootPerCubicFoot, Celsius, Fahrenheit, Kelvin, Rankine,
        MicrowattPerSquareMillimeter, WattPerSquareMillimeter, BTUPerSecondSquareInch,
        MilliwattPerSquareMillimeter, WattPerSquareCentimeter, WattPerSquareMeter, WattPerSquareInch,
        BTUPerSecondSquaredFoot, BTUPerHourSquaredInch, BTUPerHourSquaredFoot,
        PoundForceInchPerSecondSquaredInch, Microwatt, Milliwatt, Watt, Kilowatt, BTUPerSecond, BTUPerMinute,
        BTUPerHour, PoundForceInchPerSecond, PoundMassFootSquaredPerSecondCubed, KilogramMillimeterSquared,
        PoundMassInchSquared, PoundForceInchSecondSquared, KilogramMeterSquared, PoundMassFootSquared,
        GramMillimeterSquared, GramCentimeterSquared, MicroWattPerCubicMillimeter, WattPerCubicMillimeter,
        WattPerCubicMeter, BTUPerSecondCubicInch, BTUPerHourCubicInch, BTUPerSecondCubicFoot,
        PoundForceInchPerSecondCubicInch, KilogramPerSecond, GramPerSecond, PoundForceSecondPerFoot,
        PoundForceSecondPerInch, PoundMassPerSecond, KilogramPerHour, KilogramPerMinute, GramPerHour,
        GramPerMinute, PoundMassPerHour, PoundMassPerMinute, MegagramPerSecond, CubicMeterPerSecond,
        CubicMillimeterPerSecond, CubicMeterPerHour, CubicInchPerSecond, CubicFootPerMinute, LiterPerSecond,
        LiterPerMinute, LiterPerHour, CubicCentimeterPerSecond, CubicMeterPerMinute, CubicFootPerSecond,
        CubicFootPerHour, CelsiusDifference, FahrenheitDifference, KelvinDifference, RankineDifference,
        InchFourth, FootFourth, MillimeterFourth, MeterFourth, PoundForceSecond, PoundMassInchPerSecond,
        PoundMassFootPerSecond, KilogramMillimeterPerSecond, KilogramMeterPerSecond, CelsiusPerMeter,
        CelsiusPerMillimeter, FahrenheitPerInch, FahrenheitPerFoot, KilogramPerMeter, KilogramPerMillimeter,
        TonnePerMeter, TonnePerMillimeter, PoundForceSecondSquaredPerInchSquared,
        PoundForceSecondSquaredPerFootSquared, PoundMassPerInch, GramPerCentimeter, PoundMassPerFoot,
        KilogramPerMeterSquared, KilogramPerMillimeterSquared, TonnePerMeterSquared,
        TonnePerMillimeterSquared, PoundForceSecondSquaredPerInchCubed, PoundForceSecondSquaredPerFootCubed,
        PoundPerInchSquared, PoundPerFootSquared, MillimeterFourthPerMilliNewtonSquared,
        MillimeterFourthPerNewtonSquared, MeterFourthPerNewtonSquared, InchFourthPerPoundForceSquared,
        KilogramMillimeter, PoundMassInch, PoundForceSecondSquared, KilogramMeter, PoundMassFoot,
        GramMillimeter, GramCentimeter, PerCubicMeter, PerCubicCentimeter, PerCubicMillimeter, PerCubicFoot,
        PerCubicInch, InchSixth, FootSixth, MillimeterSixth, MeterSixth, SquareMillimeterPerMillinewton,
        SquareMillimeterPerNewton, SquareMeterPerNewton, SquareInchPerPoundForce, SquareCentimeterPerNewton,
        SquareFootPerPoundForce, MillinewtonPerMeterCubed, MillinewtonPerMillimeterCubed, NewtonPerMeterCubed,
        NewtonPerMillimeterCubed, PoundForcePerInchCubed, PoundForcePerFootCubed, JoulePerMeterFourth,
        KilogramPerMeterSquaredPerSecondSquared, KilogramPerMillimeterSquaredPerSecondSquared,
        PoundMassPerInchSquaredPerSecondSquared, PoundMassPerFootSquaredPerSecondSquared, PerSquareMeter,
        PerSquareCentimeter, PerSquareMillimeter, PerSquareFoot, PerSquareInch, CelsiusPerSecond,
        CelsiusPerMinute, CelsiusPerHour, FahrenheitPerSecond, FahrenheitPerMinute, FahrenheitPerHour,
        KelvinPerSecond, KelvinPerMinute, KelvinPerHour, RankinePerSecond, RankinePerMinute, RankinePerHour,
        MillimeterPerRevolution, MillimeterPerRadian, MillimeterPerDegree, InchPerRevolution, InchPerRadian,
        InchPerDegree, CentimeterPerRevolution, CentimeterPerRadian, CentimeterPerDegree, MeterPerRevolution,
        MeterPerRadian, MeterPerDegree, FootPerRevolution, FootPerRadian, FootPerDegree, PerRadian, PerDegree,
        PerPiRadian, PerRev, PerRadianSquared, PerDegreeSquared, PerPiRadianSquared, PerRevSquared,
        KilogramMillimeterSquaredPerDegree, KilogramMillimeterSquaredPerRadian, PoundMassInchSquaredPerDegree,
        PoundMassInchSquaredPerRadian, PoundForceInchSecondSquaredPerDegree,
        PoundForceInchSecondSquaredPerRadian, KilogramMeterSquaredPerDegree, KilogramMeterSquaredPerRadian,
        PoundMassFootSquaredPerDegree, PoundMassFootSquaredPerRadian, GramMillimeterSquaredPerDegree,
        GramMillimeterSquaredPerRadian, GramCentimeterSquaredPerDegree, GramCentimeterSquaredPerRadian,
        Unknown)

    VorCaeUnits() = default;
    // It goes through the setter and not through an initializer, so a number cast from an int is
    // checked here too. The members have their defaults before the body runs: the number is Unset
    // for a moment, and the text stays as it was default-constructed.
    VorCaeUnits(SemanticUnits semanticUnits) { setSemanticUnits(semanticUnits); }
    // The text is not looked up in the list. VorString "Meter" gives the unit Unknown that shows
    // "Meter", which is not the same as the enumerator Meter. A caller who knows the unit should
    // give the enumerator, since the number is what other code can reckon with.
    VorCaeUnits(const VorString& displayUnits) : _semanticUnits(Unknown), _displayUnits(displayUnits) {}
    // The declared destructor would keep the compiler from making the two moves, and declared
    // moves would delete the two copies. So all four are asked for by name; taking one away
    // changes what callers can do with a unit, or turns its moves into copies.
    VorCaeUnits(const VorCaeUnits&) = default;
    VorCaeUnits(VorCaeUnits&&) = default;
    VorCaeUnits& operator=(const VorCaeUnits&) = default;
    VorCaeUnits& operator=(VorCaeUnits&&) = default;
    // Virtual, so that a derived object may be deleted through a pointer to this class. It also
    // gives each unit a hidden pointer to its virtual table, so a unit must not be copied or
    // stored as raw bytes.
    virtual ~VorCaeUnits();

    // An enumerator or a text on the right is first made into a temporary unit by the constructors
    // above. A comparison with the bare enumerator Unknown is thus one with an Unknown that was
    // given no text; to ask for the number alone, compare semanticUnits().
    bool operator==(const VorCaeUnits& other) const;

    // Unset for a unit that was given nothing. Callers need a case for Unknown as well, since that
    // is what an unlisted number or a text turns into.
    SemanticUnits semanticUnits() const { return _semanticUnits; }
    // The cast to unsigned lets one comparison check both ends: -1 becomes 4294967295 and so
    // Unknown, as does a number past the end. Unset is the first of the list and passes, so a unit
    // can be set back to it. Unknown has to stay the last enumerator, because one placed after it
    // would be turned into Unknown here. The display text is left alone: a unit made from the text
    // "furlong" and then set to Meter still has "furlong" as its text.
    void setSemanticUnits(SemanticUnits units) {
        _semanticUnits = unsigned(units) < Unknown ? units : Unknown;
    }
    // A reference to the member and no copy: it lasts as long as the unit does, and shows what is
    // set later.
    const VorString& displayUnits() const { return _displayUnits; }
    void setDisplayUnits(const VorString& displayUnits);

  private:
    // The default constructor relies on this value; without it the number would be indeterminate.
    SemanticUnits _semanticUnits = Unset;
    VorString _displayUnits;
};

/// Writes the name of the unit: "Meter".
QUILL_API std::ostream& operator<<(std::ostream& out, const VorCaeUnits& units);
