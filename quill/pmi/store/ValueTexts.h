#pragma once

#include <quill/core/text/VorStringImpl.h>

#include <initializer_list>
#include <span>

// Values as PMI keeps them, in memory and in files. No locale has a say.

namespace quill::pmi {

JtString formatInt(int value);
JtString formatDouble(double value); ///< 16 significant digits
JtString formatDoubles(std::initializer_list<double> values, char separator = ' ');
inline JtString formatVec2(double a, double b, char separator) { return formatDoubles({a, b}, separator); }
inline JtString formatVec3(double x, double y, double z, char separator) {
    return formatDoubles({x, y, z}, separator);
}
inline JtString formatVec4(double a, double b, double c, double d) { return formatDoubles({a, b, c, d}); }
/// Six decimals, however large the number is.
JtString formatFixed(std::span<const double> values, char separator);
/// The same, unless another text is needed to read this very number.
JtString formatFixed(float value);

/// False, and `values` untouched, unless the text holds exactly so many numbers.
bool parseDoubles(const JtString& text, char separator, std::span<double> values);

/// "id type extra path"
JtString formatReferenceText(int id, int type, const JtString& path, int extra);
/// What the text doesn't say stays as it is. False only for an empty text.
bool parseReferenceText(const JtString& text, int& id, int& type, VorString& path, int& extra);

struct GeneralAttribute {
    VorString name, value, unit, category;
    int dimensionality = 0, type = 0, editable = 0;
};
VorString encodeGeneralAttribute(const GeneralAttribute& attribute);
/// False, with a message in the name of that class and `attribute` untouched, when the text is none.
bool decodeGeneralAttribute(const char* className, const VorString& text, GeneralAttribute& attribute);

} // namespace quill::pmi
