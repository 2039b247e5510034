/*
 * Reads curves and points back for callers, mostly by handing a list of outputs to getXTInternals.
 * The order in each list must be that of the fields of the class, because nothing but position
 * links them. Overloads without units use sessionUnits. getNurbsRepresentation takes a path of its
 * own: it asks the store for a B-curve form of the curve and passes that through the same field
 * machinery. The type code is kept in the geometry state and never asked from the store here.
 */
#include <quill/xt/geometry/GeometryValues.h>
#include <quill/xt/session/XTCall.h>

using namespace quill;

namespace quill {
// Gives each option its own named entry in the journal of getNurbsRepresentation. An option that
// isn't listed here would not show there.
JournalValue describe(const VorXTCurve::NurbsConversionOptions& options) {
    return {.type = "VorXTCurve::NurbsConversionOptions",
            .text = "",
            .hasFields = true,
            .fields = {{"dTolerance", describe(options.dTolerance)},
                       {"bHaveInterval", describe(options.bHaveInterval)},
                       {"bForceCubic", describe(options.bForceCubic)},
                       {"bForceNonRational", describe(options.bForceNonRational)},
                       {"nRequiredCurveContinuity", describeParam(options.nRequiredCurveContinuity)}}};
}
} // namespace quill

int VorXTCurve::getInterval(double& dStart, double& dEnd, int& nError) const {
    XTCall call(*this, "getInterval", answered("dStart", dStart), answered("dEnd", dEnd),
                reported(nError, "nError"));
    // Both ends start at 0, so they are defined even if the store fails without writing them. They
    // are passed on whatever the error is, and the status is 1 only for error 0.
    double interval[2] = {};
    nError = MBL_CURVE_ask_interval(tagOf(this), interval);
    dStart = interval[0], dEnd = interval[1];
    return call.status(!nError);
}

int VorXTCurve::getNurbsRepresentation(double pIntervalStart, double pIntervalEnd,
                                       const NurbsConversionOptions& NurbsOpts, int& degree, int& numCtlPts,
                                       int& dimension, bool& isRational, double*& ctlPts, int& numKnots,
                                       int*& knotMult, double*& knots, bool& isPeriodic, bool& isClosed,
                                       int& nError) const {
    // The same ten outputs in the same order as in VorXTBCurve::getInternals, since both are
    // filled from the fields of a B-curve.
    const XTOutputs outputs = {&degree,   &numCtlPts, &dimension, &isRational, &ctlPts,
                               &numKnots, &knotMult,  &knots,     &isPeriodic, &isClosed};
    MBL_bcurve* record = nullptr;
    // This sets record to the structure that the fields look into, so filling *record below is
    // enough for values to see the result. It stands before the call because the journal entry
    // reads array sizes from values.
    const std::unique_ptr<XTValues> values = valuesOf(record);
    XTCall call(
        *this, "getNurbsRepresentation", given("pIntervalStart", pIntervalStart),
        given("pIntervalEnd", pIntervalEnd), given("NurbsOpts", NurbsOpts),
        [&](Call& c) { values->journal(outputs, c); }, reported(nError, "nError"));
    // Whatever the caller left in the outputs is dropped, so pointers needn't come in null here,
    // and every failure below leaves zeros and nulls.
    clearOutputs(outputs);
    if (isOfType(VorXTPOLYLINE)) {
        post(VorInfo::VorWARN, "VorXTCurve::getNurbsRepresentation( )", lineEnd,
             "Unsupported curve type (VorXTPolyline)", lineEnd);
        return call.status(0);
    }
    // Used in both directions: the tolerance is multiplied into metres, the result divided back.
    // With a scale of 0.001, a tolerance of 0.01 goes in as 0.00001. The interval is in curve
    // parameters and isn't scaled.
    const double scale = xtScale(sessionUnits, className, "getNurbsRepresentation", nError);
    const MBL_as_bcurve form = {.tolerance = scale * NurbsOpts.dTolerance,
                                .haveInterval = NurbsOpts.bHaveInterval,
                                .interval = {pIntervalStart, pIntervalEnd},
                                .cubic = NurbsOpts.bForceCubic,
                                .nonRational = NurbsOpts.bForceNonRational,
                                .continuity = NurbsOpts.nRequiredCurveContinuity};
    if ((nError = MBL_CURVE_ask_as_bcurve(tagOf(this), form, *record))) return call.status(0);
    values->toUnits(scale);
    values->handOut(outputs, geometryOf(*this));
    return call.status(1);
}

int VorXTCurve::getXTType() const { return XTCall(*this, "getXTType").result(geometryOf(*this).xtType); }

// Changes only the number that getXTType answers. It is not checked, and the entity in the store
// stays as it was.
void VorXTCurve::setXTType(int code) {
    XTCall call(*this, "setXTType", given("code", code));
    geometryOf(*this).xtType = code;
}

// position must be null on entry; otherwise getXTInternals refuses with xtBadArgument and leaves
// the pointer alone.
int VorXTPoint::getInternals(VorUnits units, double*& position, int& error) const {
    return getXTInternals(*this, units, {&position}, error);
}
int VorXTPoint::getInternals(double*& position, int& error) const {
    return getXTInternals(*this, sessionUnits, {&position}, error);
}

// Both pointers are tested before the store is asked, so one that isn't null is enough to get
// neither array.
int VorXTLine::getInternals(VorUnits units, double*& location, double*& direction, int& error) const {
    return getXTInternals(*this, units, {&location, &direction}, error);
}
int VorXTLine::getInternals(double*& location, double*& direction, int& error) const {
    return getXTInternals(*this, sessionUnits, {&location, &direction}, error);
}

// The three pointers must come in null, while radius may hold anything, as it is simply
// overwritten on success.
int VorXTCircle::getInternals(VorUnits units, double*& location, double*& reference, double*& axis,
                              double& radius, int& error) const {
    return getXTInternals(*this, units, {&location, &reference, &axis, &radius}, error);
}
int VorXTCircle::getInternals(double*& location, double*& reference, double*& axis, double& radius,
                              int& error) const {
    return getXTInternals(*this, sessionUnits, {&location, &reference, &axis, &radius}, error);
}

// The two radii have the same type, so swapping them in the list would compile and silently
// exchange their values.
int VorXTEllipse::getInternals(VorUnits units, double*& location, double*& reference, double*& axis,
                               double& radius1, double& radius2, int& error) const {
    return getXTInternals(*this, units, {&location, &reference, &axis, &radius1, &radius2}, error);
}
int VorXTEllipse::getInternals(double*& location, double*& reference, double*& axis, double& radius1,
                               double& radius2, int& error) const {
    return getXTInternals(*this, sessionUnits, {&location, &reference, &axis, &radius1, &radius2}, error);
}

// When isRational is set and dimension is 4, every fourth number in ctlPts is a weight and stays
// free of units. With dimension 2 nothing in ctlPts is converted.
int VorXTBCurve::getInternals(VorUnits units, int& degree, int& numCtlPts, int& dimension, bool& isRational,
                              double*& ctlPts, int& numKnots, int*& knotMult, double*& knots,
                              bool& isPeriodic, bool& isClosed, int& error) const {
    return getXTInternals(*this, units,
                          {&degree, &numCtlPts, &dimension, &isRational, &ctlPts, &numKnots, &knotMult,
                           &knots, &isPeriodic, &isClosed},
                          error);
}
int VorXTBCurve::getInternals(int& degree, int& numCtlPts, int& dimension, bool& isRational, double*& ctlPts,
                              int& numKnots, int*& knotMult, double*& knots, bool& isPeriodic, bool& isClosed,
                              int& error) const {
    return getXTInternals(*this, sessionUnits,
                          {&degree, &numCtlPts, &dimension, &isRational, &ctlPts, &numKnots, &knotMult,
                           &knots, &isPeriodic, &isClosed},
                          error);
}

// Unlike its neighbours, it accepts pointers that aren't null: getXTInternals clears a polyline's
// outputs before testing them.
int VorXTPolyline::getInternals(VorUnits units, int& numSegments, double*& segments, int& closed,
                                double& baseParameter, int& error) const {
    return getXTInternals(*this, units, {&numSegments, &segments, &closed, &baseParameter}, error);
}
int VorXTPolyline::getInternals(int& numSegments, double*& segments, int& closed, double& baseParameter,
                                int& error) const {
    return getXTInternals(*this, sessionUnits, {&numSegments, &segments, &closed, &baseParameter}, error);
}

// Both outputs are entities taken from the geometry state, which build filled. A pointer that
// isn't null on entry is refused and then nulled.
int VorXTSPCurve::getInternals(VorXTSurface*& surface, VorXTCurve*& curve, int& error) const {
    return getXTInternals(*this, sessionUnits, {&surface, &curve}, error);
}
