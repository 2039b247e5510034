/*
 * Answers questions about kernel surfaces: their parameter box, a NURBS form, a stored type code
 * and the values that define each kind of surface. The box and the NURBS form are asked of the
 * kernel here, inside an XTCall that is given the inputs, outputs and error. The getInternals
 * methods only gather the addresses of the caller's outputs and leave the work to getXTInternals.
 * Where they come in pairs, the one without a units argument uses sessionUnits.
 */
#include <quill/xt/geometry/GeometryValues.h>
#include <quill/xt/session/XTCall.h>

using namespace quill;

namespace quill {
// The options are journalled field by field, so text stays empty and hasFields is set. A new
// option needs its own entry here to show up in the journal.
JournalValue describe(const VorXTSurface::NurbsConversionOptions& options) {
    return {.type = "VorXTSurface::NurbsConversionOptions",
            .text = "",
            .hasFields = true,
            .fields = {{"dTolerance", describe(options.dTolerance)},
                       {"bHaveUVBox", describe(options.bHaveUVBox)},
                       {"bForceCubic", describe(options.bForceCubic)},
                       {"bForceNonRational", describe(options.bForceNonRational)},
                       {"nRequiredSurfContinuity", describeParam(options.nRequiredSurfContinuity)}}};
}
} // namespace quill

// The four outputs are written only after the kernel has answered, so on failure they keep what
// the caller had and nError holds the kernel's code.
int VorXTSurface::getUVBox(double& dU1, double& dV1, double& dU2, double& dV2, int& nError) const {
    XTCall call(*this, "getUVBox", answered("dU1", dU1), answered("dV1", dV1), answered("dU2", dU2),
                answered("dV2", dV2), reported(nError, "nError"));
    double box[4] = {};
    if ((nError = MBL_SURF_ask_uvbox(tagOf(this), box))) return call.status(0);
    // The box holds u and v of one corner, then u and v of the other: {0, -1, 6, 1} gives dU1 = 0,
    // dV1 = -1, dU2 = 6 and dV2 = 1.
    dU1 = box[0], dV1 = box[1], dU2 = box[2], dV2 = box[3];
    return call.status(1);
}

// Asks the kernel for a B-surface form within the given tolerance and box, then scales the record
// and fills the outputs from it. Unlike getUVBox it clears the outputs first, so a failed call
// does not leave the caller's old values in them.
int VorXTSurface::getNurbsRepresentation(double dU1, double dV1, double dU2, double dV2,
                                         const NurbsConversionOptions& NurbsOpts, int& uDegree, int& vDegree,
                                         int& uNumCtlPts, int& vNumCtlPts, int& dimension, bool& isRational,
                                         double*& uvCtlPts, int& uNumKnots, int& vNumKnots, int*& uKnotMult,
                                         int*& vKnotMult, double*& uKnots, double*& vKnots, bool& uIsPeriodic,
                                         bool& vIsPeriodic, bool& uIsClosed, bool& vIsClosed,
                                         int& nError) const {
    // These are the same seventeen addresses in the same order as in VorXTBSurf::getInternals;
    // clearing, journalling and handing out all work from this one list.
    const XTOutputs outputs = {&uDegree,  &vDegree,     &uNumCtlPts,  &vNumCtlPts, &dimension, &isRational,
                               &uvCtlPts, &uNumKnots,   &vNumKnots,   &uKnotMult,  &vKnotMult, &uKnots,
                               &vKnots,   &uIsPeriodic, &vIsPeriodic, &uIsClosed,  &vIsClosed};
    MBL_bsurf* record = nullptr;
    // The record is dereferenced below, so valuesOf has to point it at real storage. This also has
    // to be declared before call: the journal lambda refers to values, and locals are destroyed in
    // reverse order, so values outlives call.
    const std::unique_ptr<XTValues> values = valuesOf(record);
    XTCall call(
        *this, "getNurbsRepresentation", given("dU1", dU1), given("dV1", dV1), given("dU2", dU2),
        given("dV2", dV2), given("NurbsOpts", NurbsOpts), [&](Call& c) { values->journal(outputs, c); },
        reported(nError, "nError"));
    clearOutputs(outputs);
    if (isOfType(VorXTMESH)) {
        post(VorInfo::VorWARN, "VorXTSurface::getNurbsRepresentation( )", lineEnd,
             "Unsupported surface type (VorXTMesh)", lineEnd);
        return call.status(0);
    }
    // The scale is used both ways: it multiplies the tolerance on the way in, and toUnits gets it
    // for the results. With a scale of 0.001, a dTolerance of 0.01 reaches the kernel as 0.00001.
    // The box is passed on unscaled.
    const double scale = xtScale(sessionUnits, className, "getNurbsRepresentation", nError);
    const MBL_as_bsurf form = {.tolerance = scale * NurbsOpts.dTolerance,
                               .box = {dU1, dV1, dU2, dV2},
                               .cubic = NurbsOpts.bForceCubic,
                               .nonRational = NurbsOpts.bForceNonRational,
                               .continuity = NurbsOpts.nRequiredSurfContinuity};
    nError = MBL_SURF_ask_as_bsurf(tagOf(this), form, *record);
    // A surface that is already a B-surface can still be read as it stands when the conversion
    // fails. The second result replaces nError, so a good read clears the first error. This read
    // is given only the tag, not the box or options.
    if (nError && isOfType(VorXTBSURF)) nError = values->ask(tagOf(this));
    if (nError) return call.status(0);
    values->toUnits(scale);
    values->handOut(outputs, geometryOf(*this));
    return call.status(1);
}

int VorXTSurface::getXTType() const { return XTCall(*this, "getXTType").result(geometryOf(*this).xtType); }

// Changes only the code kept in the object. The comparison of two surfaces reads the same field,
// so a new code can make equal surfaces differ.
void VorXTSurface::setXTType(int code) {
    XTCall call(*this, "setXTType", given("code", code));
    geometryOf(*this).xtType = code;
}

// The list follows the parameter order. It holds the addresses of the caller's pointers, which
// lets getXTInternals set the pointers themselves.
int VorXTPlane::getInternals(VorUnits units, double*& location, double*& reference, double*& axis,
                             int& error) const {
    return getXTInternals(*this, units, {&location, &reference, &axis}, error);
}
int VorXTPlane::getInternals(double*& location, double*& reference, double*& axis, int& error) const {
    return getXTInternals(*this, sessionUnits, {&location, &reference, &axis}, error);
}

int VorXTCylinder::getInternals(VorUnits units, double*& location, double*& reference, double*& axis,
                                double& radius, int& error) const {
    return getXTInternals(*this, units, {&location, &reference, &axis, &radius}, error);
}
int VorXTCylinder::getInternals(double*& location, double*& reference, double*& axis, double& radius,
                                int& error) const {
    return getXTInternals(*this, sessionUnits, {&location, &reference, &axis, &radius}, error);
}

int VorXTCone::getInternals(VorUnits units, double*& location, double*& reference, double*& axis,
                            double& radius, double& halfAngle, int& error) const {
    return getXTInternals(*this, units, {&location, &reference, &axis, &radius, &halfAngle}, error);
}
int VorXTCone::getInternals(double*& location, double*& reference, double*& axis, double& radius,
                            double& halfAngle, int& error) const {
    return getXTInternals(*this, sessionUnits, {&location, &reference, &axis, &radius, &halfAngle}, error);
}

int VorXTSphere::getInternals(VorUnits units, double*& location, double*& reference, double*& axis,
                              double& radius, int& error) const {
    return getXTInternals(*this, units, {&location, &reference, &axis, &radius}, error);
}
int VorXTSphere::getInternals(double*& location, double*& reference, double*& axis, double& radius,
                              int& error) const {
    return getXTInternals(*this, sessionUnits, {&location, &reference, &axis, &radius}, error);
}

// Both radii are plain doubles, so swapping them in the list would compile and silently exchange
// the results.
int VorXTTorus::getInternals(VorUnits units, double*& location, double*& reference, double*& axis,
                             double& majorRadius, double& minorRadius, int& error) const {
    return getXTInternals(*this, units, {&location, &reference, &axis, &majorRadius, &minorRadius}, error);
}
int VorXTTorus::getInternals(double*& location, double*& reference, double*& axis, double& majorRadius,
                             double& minorRadius, int& error) const {
    return getXTInternals(*this, sessionUnits, {&location, &reference, &axis, &majorRadius, &minorRadius},
                          error);
}

// Reads the surface's own definition, so unlike getNurbsRepresentation it takes no box, tolerance
// or continuity.
int VorXTBSurf::getInternals(VorUnits units, int& uDegree, int& vDegree, int& uNumCtlPts, int& vNumCtlPts,
                             int& dimension, bool& isRational, double*& uvCtlPts, int& uNumKnots,
                             int& vNumKnots, int*& uKnotMult, int*& vKnotMult, double*& uKnots,
                             double*& vKnots, bool& uIsPeriodic, bool& vIsPeriodic, bool& uIsClosed,
                             bool& vIsClosed, int& error) const {
    return getXTInternals(*this, units,
                          {&uDegree, &vDegree, &uNumCtlPts, &vNumCtlPts, &dimension, &isRational, &uvCtlPts,
                           &uNumKnots, &vNumKnots, &uKnotMult, &vKnotMult, &uKnots, &vKnots, &uIsPeriodic,
                           &vIsPeriodic, &uIsClosed, &vIsClosed},
                          error);
}
int VorXTBSurf::getInternals(int& uDegree, int& vDegree, int& uNumCtlPts, int& vNumCtlPts, int& dimension,
                             bool& isRational, double*& uvCtlPts, int& uNumKnots, int& vNumKnots,
                             int*& uKnotMult, int*& vKnotMult, double*& uKnots, double*& vKnots,
                             bool& uIsPeriodic, bool& vIsPeriodic, bool& uIsClosed, bool& vIsClosed,
                             int& error) const {
    return getXTInternals(*this, sessionUnits,
                          {&uDegree, &vDegree, &uNumCtlPts, &vNumCtlPts, &dimension, &isRational, &uvCtlPts,
                           &uNumKnots, &vNumKnots, &uKnotMult, &vKnotMult, &uKnots, &vKnots, &uIsPeriodic,
                           &vIsPeriodic, &uIsClosed, &vIsClosed},
                          error);
}

int VorXTOffset::getInternals(VorUnits units, VorXTSurface*& underlyingSurface, double& offsetDistance,
                              int& error) const {
    return getXTInternals(*this, units, {&underlyingSurface, &offsetDistance}, error);
}
int VorXTOffset::getInternals(VorXTSurface*& underlyingSurface, double& offsetDistance, int& error) const {
    return getXTInternals(*this, sessionUnits, {&underlyingSurface, &offsetDistance}, error);
}

int VorXTSpun::getInternals(VorUnits units, VorXTCurve*& curve, double*& location, double*& axis,
                            int& error) const {
    return getXTInternals(*this, units, {&curve, &location, &axis}, error);
}
int VorXTSpun::getInternals(VorXTCurve*& curve, double*& location, double*& axis, int& error) const {
    return getXTInternals(*this, sessionUnits, {&curve, &location, &axis}, error);
}

// The result is always asked for in session units, as there is no overload with a units argument
// here.
int VorXTSwept::getInternals(VorXTCurve*& curve, double*& direction, int& error) const {
    return getXTInternals(*this, sessionUnits, {&curve, &direction}, error);
}
