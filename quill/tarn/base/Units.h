#pragma once

namespace Jt {

struct LengthUnit {
    const char* name;
    const char* abbreviation;
    double metres;
};

/// The units of length by the numbers that models give them. 0 stands for an unknown one, taken as metres.
inline constexpr LengthUnit lengthUnits[] = {
    {"unknown", "", 1},          {"micrometers", "um", 1e-6}, {"millimeters", "mm", 1e-3},
    {"centimeters", "cm", 1e-2}, {"decimeters", "dm", 0.1},   {"meters", "m", 1},
    {"kilometers", "km", 1e3},   {"inches", "in", 0.0254},    {"feet", "ft", 0.3048},
    {"yards", "yd", 0.9144},     {"miles", "mi", 1609.344},   {"mils", "mil", 2.54e-5}};

} // namespace Jt
