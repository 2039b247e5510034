/*
 * Keeps one set of tessellation settings, checks what is put in, and copies it to a
 * JtBrepTessParams. Real settings go through one table that ties an option to its field and range
 * check; switches and the label are handled directly in the int and VorString overloads. The float
 * overloads pass through the double ones. A stored tolerance is relative when positive and
 * absolute when negative: setParameter puts the sign on, and getParameter takes it off.
 */
#include <quill/shapes/_VorTessParams.h>

#include <quill/core/Creating.h>
#include <quill/core/system/MemoryProfile.h>
#include <quill/tarn/mesh/JtBrepTessParams.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numbers>

using namespace quill;

namespace {

using Settings = _VorTessParams::Settings;

constexpr double pi = std::numbers::pi_v<float>; // hosts give floats, and the nearest one lies a bit above

// NaN fails every one of them.
bool isAngle(double v) { return 0 <= v && v <= pi; }
bool isThreshold(double v) { return 0 <= v && v <= pi / 4; }
bool isTolerance(double v) { return v <= 1; } // relative: a part of the model's size; absolute: below 0
bool isNotNegative(double v) { return v >= 0; }
bool isFraction(double v) { return 0 <= v && v <= 1; }
bool isAnything(double) { return true; }

// One row for each real setting. The check sees the value as it will be stored, sign included.
struct RealOption {
    VorTessParams::TessParamOption option;
    double Settings::* value;
    bool (*accepts)(double);
    const char* outOfRange = nullptr; // what a refused value posts
};
// An option with a row here can be read and set as float or double without further code.
constexpr RealOption realOptions[] = {
    {VorTessParams::VorTESSELLATION_CHORDAL, &Settings::chordalTol, isTolerance},
    {VorTessParams::VorTESSELLATION_ANGULAR, &Settings::angularTol, isAngle},
    {VorTessParams::VorTESSELLATION_LENGTH, &Settings::lengthTol, isTolerance},
    {VorTessParams::VorTESSELLATION_MAX_ASPECT, &Settings::maxAspect, isNotNegative},
    {VorTessParams::VorTESSELLATION_MIN_ANGLE, &Settings::minAngle, isThreshold},
    {VorTessParams::VorBREP_HOLE_REMOVAL_FRACTION, &Settings::holeRemovalFraction, isAnything},
    {VorTessParams::VorTESSELLATION_MIN_EDGE_LENGTH, &Settings::minEdgeLength, isNotNegative},
    {VorTessParams::VorADV_COMPRESS_LEVEL, &Settings::advCompressLevel, isFraction,
     "The provided advanced compression level is out of range [0.0f,1.0f].\n"},
    {VorTessParams::VorSIMPLIFIER_FRACTION, &Settings::simplifierFraction, isFraction,
     "The provided simplifier fraction is out of range [0.0f,1.0f].\n"},
};

// Null for options that hold an int or a text, and for numbers outside the enum.
const RealOption* realOption(VorTessParams::TessParamOption option) {
    const auto* row = std::ranges::find(realOptions, option, &RealOption::option);
    return row == std::end(realOptions) ? nullptr : row;
}

const char* const notAnInteger = "Parameter cannot be represented as an integer.\n";
const char* const notAText = "Parameter cannot be represented as a VorString.\n";
const char* const notAReal = "Parameter cannot be represented as a floating point number.\n";

// Returns 0 so that callers can hand the result straight on. VorTESSELLATION_LOD_LABEL asked as an
// int gets the text for the wrong type; 0 or 13, outside the enum, gets the one for unsupported
// values.
int refuse(VorTessParams::TessParamOption option, const char* wrongType, const char* heading = "") {
    // Relies on the enum having no gaps. An option added after the last one must become the upper
    // limit here, or it is reported as unsupported.
    const bool known = option >= VorTessParams::VorTESSELLATION_CHORDAL &&
                       option <= VorTessParams::VorTESSELLATION_RELATIVE_CHORDAL;
    post(VorInfo::VorERROR, heading,
         known ? wrongType : "Unsupported value of VorTessParams::TessParamOption.\n");
    return 0;
}

// Notes a call in the journal, with the option and its value.
template <class T> void note(Call& call, VorTessParams::TessParamOption option, const T& value) {
    if (!call) return;
    call.in("theParam", option);
    call.in("theValue", value);
}
template <class T> void noteOut(Call& call, VorTessParams::TessParamOption option, T& value) {
    if (!call) return;
    call.in("theParam", option);
    call.out("theValue", value);
}

} // namespace

// Takes signs as given, unlike setParameter: a chordalTol of 0.01 is stored as relative, -0.5 as
// absolute. A value that its check refuses is dropped without a message, and the setting keeps its
// initial value.
_VorTessParams::_VorTessParams(double angularTol, double chordalTol, double lengthTol, double minAngle,
                               double maxAspect, double holeRemovalFraction, double minEdgeLength,
                               int trimSuppress, const VorString& lodName) {
    const std::pair<TessParamOption, double> given[] = {{VorTESSELLATION_ANGULAR, angularTol},
                                                        {VorTESSELLATION_CHORDAL, chordalTol},
                                                        {VorTESSELLATION_LENGTH, lengthTol},
                                                        {VorTESSELLATION_MIN_ANGLE, minAngle},
                                                        {VorTESSELLATION_MAX_ASPECT, maxAspect},
                                                        {VorBREP_HOLE_REMOVAL_FRACTION, holeRemovalFraction},
                                                        {VorTESSELLATION_MIN_EDGE_LENGTH, minEdgeLength}};
    // The lookup isn't tested for null, so each option listed above needs a row in realOptions.
    for (const auto& [option, value] : given)
        if (const RealOption& row = *realOption(option); row.accepts(value)) _settings.*row.value = value;
    _settings.trimSuppress = trimSuppress != 0;
    _settings.lodName = lodName;
}

int _VorTessParams::getParameter(TessParamOption theParam, int& theValue) const {
    Call call(this, className, "getParameter");
    noteOut(call, theParam, theValue);
    if (theParam == VorTESSELLATION_TRIM_SUPPRESS) {
        theValue = _settings.trimSuppress;
    } else if (theParam == VorTESSELLATION_RELATIVE_CHORDAL) {
        const double tol = _settings.chordalTol; // its sign tells, once it has one
        // Zero, even -0.0, can't tell by its sign, so the flag answers for it. A tolerance of -0.5
        // gives 0 and one of 0.01 gives 1, whatever the flag says.
        theValue = tol != 0 ? tol > 0 : _settings.relativeChordal;
    } else {
        return call.status(refuse(theParam, notAnInteger));
    }
    return call.status(1);
}

int _VorTessParams::getParameter(TessParamOption theParam, VorString& theValue) const {
    Call call(this, className, "getParameter");
    noteOut(call, theParam, theValue);
    // Cleared before the option is checked, so a refused request leaves an empty text; the number
    // overloads leave theValue as it was.
    theValue.clear();
    if (theParam != VorTESSELLATION_LOD_LABEL) return call.status(refuse(theParam, notAText));
    theValue = _settings.lodName;
    return call.status(1);
}

int _VorTessParams::getParameter(TessParamOption theParam, float& theValue) const {
    Call call(this, className, "getParameter");
    noteOut(call, theParam, theValue);
    double value = 0;
    const int ok = getParameter(theParam, value);
    if (ok) theValue = float(value);
    return call.status(ok);
}

int _VorTessParams::getParameter(TessParamOption theParam, double& theValue) const {
    Call call(this, className, "getParameter");
    noteOut(call, theParam, theValue);
    const RealOption* row = realOption(theParam);
    if (!row) return call.status(refuse(theParam, notAReal));
    const double value = _settings.*row->value;
    // Tolerances are recognised by their check function. A row given another one would show its
    // sign to the host, where now a stored -0.5 comes out as 0.5.
    theValue = row->accepts == isTolerance ? std::abs(value) : value;
    return call.status(1);
}

// An int literal for a real option lands here and is refused: with VorTESSELLATION_CHORDAL, 1
// fails where 1.0 is taken.
int _VorTessParams::setParameter(TessParamOption theParam, int theValue) {
    Call call(this, className, "setParameter");
    note(call, theParam, theValue);
    if (theParam == VorTESSELLATION_TRIM_SUPPRESS) {
        _settings.trimSuppress = theValue != 0;
    } else if (theParam == VorTESSELLATION_RELATIVE_CHORDAL) {
        // Flag and sign change together, since the flag decides the sign of a chordal tolerance
        // set later. The number isn't converted: a relative 0.02 becomes the length 0.02, stored
        // as -0.02.
        _settings.relativeChordal = theValue > 0;
        const double tol = std::abs(_settings.chordalTol);
        _settings.chordalTol = theValue > 0 ? tol : -tol;
    } else {
        return call.status(refuse(theParam, notAnInteger));
    }
    return call.status(1);
}

int _VorTessParams::setParameter(TessParamOption theParam, const VorString& theValue) {
    Call call(this, className, "setParameter");
    note(call, theParam, theValue);
    if (theParam != VorTESSELLATION_LOD_LABEL) return call.status(refuse(theParam, notAText));
    _settings.lodName = theValue;
    return call.status(1);
}

int _VorTessParams::setParameter(TessParamOption theParam, float theValue) {
    Call call(this, className, "setParameter");
    note(call, theParam, theValue);
    // The cast selects the double overload; without it this would call itself without end.
    return call.status(setParameter(theParam, double(theValue)));
}

int _VorTessParams::setParameter(TessParamOption theParam, double theValue) {
    Call call(this, className, "setParameter");
    note(call, theParam, theValue);
    const char* const heading = "VorTessParams::setParameter( TessParamOption, float )\n";
    const RealOption* row = realOption(theParam);
    if (!row) return call.status(refuse(theParam, notAReal, heading));

    // The sign has to be on before the check: an absolute 25 becomes -25 and passes isTolerance,
    // while a relative 1.5 is refused. The sign that the caller gave is ignored for both
    // tolerances.
    double value = theValue;
    if (theParam == VorTESSELLATION_CHORDAL)
        value = _settings.relativeChordal ? std::abs(value) : -std::abs(value);
    else if (theParam == VorTESSELLATION_LENGTH)
        value = -std::abs(value);
    if (!row->accepts(value)) {
        // Rows without a text fail silently; an angle of 4 just gives 0.
        if (row->outOfRange)
            post(VorInfo::VorERROR, heading, row->outOfRange, "   TheValue = ", theValue, "\n");
        return call.status(0);
    }
    _settings.*row->value = value;
    return call.status(1);
}

// Tolerances go out with their stored signs. The hole removal fraction, compression level,
// simplifier fraction and label aren't passed on.
int _VorTessParams::toJtBrepTessParams(JtBrepTessParams& out) const {
    out.setAngularTol(float(_settings.angularTol));
    out.setChordalTol(float(_settings.chordalTol));
    out.setLengthTol(float(_settings.lengthTol));
    out.setAngleThresh(float(_settings.minAngle));
    out.setAspectThresh(float(_settings.maxAspect));
    out.setMinEdgeLength(float(_settings.minEdgeLength));
    out.setTrimSuppression(_settings.trimSuppress);
    return 1;
}

int _VorTessParams::copyToBrepTessParamsNegTol(JtBrepTessParams& out) const {
    // Must come first, since it writes both tolerances with their stored signs. Nothing is scaled
    // afterwards: a relative 0.01 goes out as -0.01.
    toJtBrepTessParams(out);
    out.setChordalTol(-std::abs(float(_settings.chordalTol)));
    out.setLengthTol(-std::abs(float(_settings.lengthTol)));
    return 1;
}

// The casts are unchecked, so both objects must be _VorTessParams; the same holds for operator=.
int VorTessParams::operator==(const VorTessParams& otherTessParams) const {
    Call call(this, className, "operator==");
    if (call) call.in("otherTessParams", &otherTessParams, "const VorTessParams*");
    return call.status(this == &otherTessParams ||
                       static_cast<const _VorTessParams*>(this)->_settings ==
                           static_cast<const _VorTessParams&>(otherTessParams)._settings);
}

// Copies the settings alone. The base class isn't assigned, so what it holds for this object
// stays.
VorTessParams& VorTessParams::operator=(const VorTessParams& otherTessParams) {
    static_cast<_VorTessParams*>(this)->_settings =
        static_cast<const _VorTessParams&>(otherTessParams)._settings;
    return *this;
}
