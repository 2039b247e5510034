/*
 * Turns the rows of Fields.inc into constants that describe each field, and gathers them in a
 * table. The rows are included twice under different macros: first to define one Field per row,
 * then to list their addresses in the same order. fieldsOf cuts the part of one class out of that
 * table, which is how writers and readers go through a class. The word tables and the predicates
 * stand before the rows because the rows can only refer to what is already declared.
 */
#pragma once

#include <quill/features/VorAdhesiveFillFeature.h>
#include <quill/features/VorArcWeldFeature.h>
#include <quill/features/VorCounterBore.h>
#include <quill/features/VorCounterSink.h>
#include <quill/features/VorDatumFeature.h>
#include <quill/features/VorHoleComponent.h>
#include <quill/features/VorHoleFeature.h>
#include <quill/features/VorHolePosition.h>
#include <quill/features/VorMeasurementLocatorFeature.h>
#include <quill/features/VorResistanceWeldFeature.h>
#include <quill/features/VorSurfaceWeldFeature.h>
#include <quill/features/VorThread.h>
#include <quill/features/VorThreadedFeature.h>
#include <quill/features/model/Values.h>

#include <algorithm>
#include <numbers>
#include <string_view>
#include <type_traits>

// The rows of Fields.inc, each under the name of its class and stem (VorThreadPitch), and what they refer to.

namespace quill::features {

// The tables hold their enumerators as int, the type in which the accessors store enumerations.
inline constexpr Word<int> contours[] = {
    {VorArcWeldFeature::VorCONTOUR_NONE, "none"},
    {VorArcWeldFeature::VorCONTOUR_FLUSH, "flush"},
    {VorArcWeldFeature::VorCONTOUR_CONVEX, "convex"},
    {VorArcWeldFeature::VorCONTOUR_CONCAVE, "concave"},
};
inline constexpr Word<int> grooves[] = {
    {VorArcWeldFeature::VorGROOVE_SQUARE, "square"},
    {VorArcWeldFeature::VorGROOVE_V_GROOVE, "vGroove"},
    {VorArcWeldFeature::VorGROOVE_BEVEL, "bevel"},
    {VorArcWeldFeature::VorGROOVE_U_GROOVE, "uGroove"},
    {VorArcWeldFeature::VorGROOVE_J_GROOVE, "jGroove"},
    {VorArcWeldFeature::VorGROOVE_FLARED_V, "flaredV"},
    {VorArcWeldFeature::VorGROOVE_FLARED_BEVEL, "flaredBevel"},
};
inline constexpr Word<int> joints[] = {
    {VorArcWeldFeature::VorARCWELDJOINT_BUTT, "butt"}, {VorArcWeldFeature::VorARCWELDJOINT_CORNER, "corner"},
    {VorArcWeldFeature::VorARCWELDJOINT_EDGE, "edge"}, {VorArcWeldFeature::VorARCWELDJOINT_LAP, "lap"},
    {VorArcWeldFeature::VorARCWELDJOINT_TEE, "tee"},
};
inline constexpr Word<int> symbolTypes[] = {
    {VorDiscreteJoinFeature::VorSYMBOLTYPE_SPHERE, "sphere"},
    {VorDiscreteJoinFeature::VorSYMBOLTYPE_CYLINDER, "cylinder"},
    {VorDiscreteJoinFeature::VorSYMBOLTYPE_CONE, "cone"},
    {VorDiscreteJoinFeature::VorSYMBOLTYPE_PRISM, "prism"},
};
inline constexpr Word<int> surfacings[] = {
    {VorSurfaceWeldFeature::VorSURFACING_BUILDUP, "buildup"},
    {VorSurfaceWeldFeature::VorSURFACING_BUTTERING, "buttering"},
    {VorSurfaceWeldFeature::VorSURFACING_CLADDING, "cladding"},
    {VorSurfaceWeldFeature::VorSURFACING_HARDFACING, "hardfacing"},
};
inline constexpr Word<int> measurementTypes[] = {
    {VorMeasurementLocatorFeature::VorMEASUREMENTTYPE_SURFACE, "surface"},
    {VorMeasurementLocatorFeature::VorMEASUREMENTTYPE_TRIM, "trim"},
    {VorMeasurementLocatorFeature::VorMEASUREMENTTYPE_HOLE, "hole"},
    {VorMeasurementLocatorFeature::VorMEASUREMENTTYPE_SLOT, "slot"},
    {VorMeasurementLocatorFeature::VorMEASUREMENTTYPE_STUD, "stud"},
    {VorMeasurementLocatorFeature::VorMEASUREMENTTYPE_HEM, "hem"},
};
inline constexpr Word<int> orientations[] = {
    {VorHoleFeature::VorNORMAL_TO_PLACEMENT_PLANE, "normalToPlacementPlane"},
    {VorHoleFeature::VorNORMAL_TO_ENTRY_SURFACE, "normalToEntrySurface"},
    {VorHoleFeature::VorCOAXIAL, "coaxial"},
};
inline constexpr Word<int> holeExtents[] = {
    {VorHoleComponent::VorTHROUGH_ALL, "throughAll"},
    {VorHoleComponent::VorTHROUGH_NEXT, "throughNext"},
    {VorHoleComponent::VorFROM_TO, "fromTo"},
    {VorHoleComponent::VorFINITE, "finite"},
};
// This has its own table beside holeExtents because VorFINITE is here the enumerator of VorThread;
// the word "finite" is the same in both.
inline constexpr Word<int> threadExtents[] = {
    {VorThread::VorFINITE, "finite"},
    {VorThread::VorTO_EXTENT, "toExtent"},
};
inline constexpr Word<int> settings[] = {
    {VorThreadedFeature::VorSTANDARD, "standard"},
    {VorThreadedFeature::VorSTRAIGHT_PIPE, "straightPipe"},
    {VorThreadedFeature::VorTAPERED_PIPE, "taperedPipe"},
};

// What setters refuse

template <int refused> bool is(const Value& value) { return std::get<int>(value) == refused; }
// A predicate returns true to refuse. The bound itself passes: isBelow<1> refuses 0 and accepts 1.
// Like the other predicates, it suits only rows stored in the type it gets, since std::get throws
// on any other.
template <int least> bool isBelow(const Value& value) { return std::get<int>(value) < least; }
inline bool isEmpty(const Value& value) { return std::get<VorString>(value).isEmpty(); }
// Both ends are allowed. The test is written as a negated range because each comparison with NaN
// is false, so that number < 0 || number > most would let NaN pass.
inline bool isOutside(double number, double most) { return !(number >= 0 && number <= most); } // NaN as well
// A share runs from 0 to 1 with both ends included, so 1 passes and 1.01 is refused.
inline bool isNoShare(const Value& value) { return isOutside(std::get<double>(value), 1); }
inline bool isPastRightAngle(const Value& value) {
    return isOutside(std::get<double>(value), std::numbers::pi / 2);
}
// Here both ends are refused, unlike in isOutside: an angle of 0 or of pi leaves no opening. NaN
// is refused too.
inline bool isNoOpening(const Value& value) {
    const double angle = std::get<double>(value);
    return !(angle > 0 && angle < std::numbers::pi);
}
// Looks at the first two columns, the same axes that addVertex in WeldShapes.cpp multiplies by a
// and b; the third isn't examined. The limit applies to the squared length, so a column must be at
// least 1e-5 long: (1e-6, 0, 0) gives 1e-12 and is refused.
inline bool lacksAnAxis(const Value& value) {
    const Numbers& m = std::get<Numbers>(value);
    const auto hasLength = [&](int i) {
        return m[i] * m[i] + m[i + 4] * m[i + 4] + m[i + 8] * m[i + 8] >= 1e-10;
    };
    // The size has to be tested first, since hasLength reads up to element 9 and the list is empty
    // if the setter was given null.
    return m.size() != 16 || !hasLength(0) || !hasLength(1);
}
inline constexpr Limit taper{isPastRightAngle, "TaperAngle should be positive and less that pi/2\n"};

inline constexpr char notSet[] = "Value has not be set.\n";
inline constexpr char notBeenSet[] = "Value has not been set.\n";
inline constexpr char badMatrix[] = "Invalid matrix supplied\n";
inline constexpr char spotWeld[] = "VorResistanceWeldFeatureImpl";

// Any type not named here counts as a word, which is meant for enumerations. A row of a new plain
// type, such as float, would become a word without an error unless it gets its own branch.
template <class T>
inline constexpr Form formOf = std::is_same_v<T, VorString>  ? Form::text
                               : std::is_same_v<T, bool>     ? Form::flag
                               : std::is_same_v<T, int>      ? Form::integer
                               : std::is_same_v<T, unsigned> ? Form::count
                               : std::is_same_v<T, double>   ? Form::number
                                                             : Form::word;

// The rest of a row consists of further designators, which must follow the order of the members in
// Field and come after form. As inline constants, the fields have one address in the whole
// program, so code can find a row by comparing pointers, as the thread writer does.
#define FIELD_ROW(Class, Stem, Shape, ...)                                                                   \
    inline constexpr Field Class##Stem{.owner = #Class,                                                      \
                                       .stem = #Stem,                                                        \
                                       .setter = "set" #Stem,                                                \
                                       .getter = "get" #Stem,                                                \
                                       .form = Shape,                                                        \
                                       __VA_ARGS__};
#define FIELD(Class, Stem, T, ...) FIELD_ROW(Class, Stem, formOf<T>, __VA_ARGS__)
#define VECTOR_FIELD(Class, Stem, ...) FIELD_ROW(Class, Stem, Form::vector, __VA_ARGS__)
#define MATRIX_FIELD(Class, Stem, ...) FIELD_ROW(Class, Stem, Form::matrix, __VA_ARGS__)
#include <quill/features/model/Fields.inc>
#undef FIELD_ROW

// Vector and matrix rows are sent through FIELD, so that the table keeps all rows in the order of
// Fields.inc.
inline constexpr const Field* allFields[] = {
#define FIELD(Class, Stem, ...) &Class##Stem,
#define VECTOR_FIELD FIELD
#define MATRIX_FIELD FIELD
#include <quill/features/model/Fields.inc>
};

/// The rows of a class, without those of its bases.
template <class Class>
inline constexpr Fields fieldsOf = [] {
    // The owner is the class name as spelled in the row, so it must match className exactly, or
    // the class appears to have no rows.
    const auto isOwn = [](const Field* field) { return std::string_view(field->owner) == Class::className; };
    // The rows of a class must stand together in Fields.inc, because the range ends at the first
    // row of another class. In the order A, A, B, A the last row would be missing from
    // fieldsOf<A>. A class without rows gets an empty range, as both searches end at the end of
    // the table.
    const auto first = std::ranges::find_if(allFields, isOwn);
    return Fields(first, std::find_if_not(first, std::end(allFields), isOwn));
}();

} // namespace quill::features
