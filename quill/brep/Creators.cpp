/*
 * Makes the entities of B-reps and harnesses for VorEntityFactory. A creator opens a Call under
 * its own name, notes its arguments there when the Call tests true, and returns the new object
 * through created. Spline curves, surfaces, circles and ellipses have their arguments tested
 * first, and bad ones leave through refused with a warning before the entity is allocated. The
 * tagged topology classes share one template and a macro; the two spline curves share another
 * template.
 */
#include <quill/brep/geometry/AnalyticCurves.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/Harness.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/Creating.h>

using namespace quill;
using F = VorEntityFactory;

namespace {

const char* const tooHigh = "         Degrees above 15 are unsupported.\n";

/// Classes without a place for the tag leave it to the journal.
template <class Public, class Made> Public* createTagged(const char* method, int cadIdTag) {
    Call call(F::className, method);
    if (call) call.in("cadIdTag", cadIdTag);
    // Decided at compile time, because a class without a constructor from int would not compile in
    // the first branch. For such a class the tag goes no further than call.in above.
    if constexpr (std::is_constructible_v<Made, int>)
        return created<Public>(call, new Made(cadIdTag));
    else
        return created<Public>(call, new Made);
}

template <class Public, class Made> Public* createCurve(const char* method, int degree, int numCtlPoints) {
    Call call(F::className, method);
    if (call) {
        call.in("degree", degree);
        call.in("numCtlPoints", numCtlPoints);
    }
    // Tested before the allocation, so a refusal leaves nothing to free. A degree equal to
    // highestDegree still passes.
    if (degree > highestDegree)
        return refused<Public>(call, VorInfo::VorWARN, "VorEntityFactory::", method, "()", lineEnd, tooHigh,
                               "         Returning a NULL curve.\n");
    return created<Public>(call, new Made(degree, numCtlPoints));
}

void noteArc(Call& call, const Arc& arc) {
    call.in("stPt", arc.start);
    call.in("endPt", arc.end);
    call.in("cntPt", arc.centre);
}

} // namespace

// TAGGED(Brep) defines VorEntityFactory::createBrep(int), which makes a _VorBrep, returns it as
// VorBrep* and goes into the journal as "createBrep". A class named here needs both its public and
// its underscored form declared by the headers above.
#define TAGGED(Name)                                                                                         \
    Vor##Name* F::create##Name(int cadIdTag) {                                                               \
        return createTagged<Vor##Name, _Vor##Name>("create" #Name, cadIdTag);                                \
    }
TAGGED(Brep)
TAGGED(Region)
TAGGED(Shell)
TAGGED(Face)
TAGGED(Loop)
TAGGED(Coedge)
TAGGED(Edge)
TAGGED(Vertex)
TAGGED(Wire)
TAGGED(Wrep)
TAGGED(WrepWire)
TAGGED(Harness)
TAGGED(Bundle)
TAGGED(Segment)

VorPoint* F::createPoint() {
    // There are no arguments to note, so the journal gets just the name, which is shared with the
    // overload that takes coordinates.
    Call call(className, "createPoint");
    return created<VorPoint>(call, new VorPoint(0, 0, 0));
}

VorPoint* F::createPoint(double x, double y, double z) {
    Call call(className, "createPoint");
    if (call) {
        call.in("x", x);
        call.in("y", y);
        call.in("z", z);
    }
    return created<VorPoint>(call, new VorPoint(x, y, z));
}

VorLineCurve* F::createLineCurve(VorPoint* stPt, VorPoint* endPt) {
    Call call(className, "createLineCurve");
    if (call) {
        call.in("stPt", stPt);
        call.in("endPt", endPt);
    }
    return created<VorLineCurve>(call, new _VorLineCurve(stPt, endPt));
}

// Arcs are checked before they are made: one that is refused must not take the host's points with it.

VorCircleCurve* F::createCircleCurve(VorPoint* stPt, VorPoint* endPt, VorPoint* cntPt, const double* normal) {
    Call call(className, "createCircleCurve");
    // Gathers the pointers once, so that journal, test and constructor work on the same arc.
    const Arc arc{stPt, endPt, cntPt, normal};
    if (call) {
        noteArc(call, arc);
        call.array("normal", 3, normal, {.type = "double*"});
    }
    if (!arc.isCircle())
        return refused<VorCircleCurve>(call, VorInfo::VorWARN, "VorEntityFactory::createCircleCurve()",
                                       lineEnd, "         input values do not define a valid circle...\n");
    return created<VorCircleCurve>(call, new _VorCircleCurve(arc));
}

VorEllipseCurve* F::createEllipseCurve(VorPoint* stPt, VorPoint* endPt, VorPoint* cntPt, double majRadius,
                                       double minRadius, const double* normal, const double* majAxis) {
    Call call(className, "createEllipseCurve");
    const Arc arc{stPt, endPt, cntPt, normal};
    if (call) {
        noteArc(call, arc);
        call.in("majRadius", majRadius);
        call.in("minRadius", minRadius);
        call.array("normal", 3, normal, {.type = "double*"});
        call.array("majAxis", 3, majAxis, {.type = "double*"});
    }
    // A missing array ends the call with a null object and without the warning below, before
    // isEllipse is handed majAxis. The warning is kept for values that were given but make no
    // ellipse.
    if (!normal || !majAxis) return created<VorEllipseCurve>(call, nullptr);
    if (!arc.isEllipse(majRadius, minRadius, majAxis))
        return refused<VorEllipseCurve>(call, VorInfo::VorWARN, "VorEntityFactory::createEllipseCurve()",
                                        lineEnd, "         input values do not define a valid ellipse...\n");
    // The normal travels inside arc; the radii and the major axis are passed on their own.
    return created<VorEllipseCurve>(call, new _VorEllipseCurve(arc, majRadius, minRadius, majAxis));
}

VorParabolaCurve* F::createParabolaCurve() {
    Call call(className, "createParabolaCurve");
    return created<VorParabolaCurve>(call, new _VorParabolaCurve);
}

VorHyperbolaCurve* F::createHyperbolaCurve() {
    Call call(className, "createHyperbolaCurve");
    return created<VorHyperbolaCurve>(call, new _VorHyperbolaCurve);
}

VorUVCurve* F::createUVCurve(int degree, int numCtlPoints) {
    return createCurve<VorUVCurve, _VorUVCurve>("createUVCurve", degree, numCtlPoints);
}

VorXYZCurve* F::createXYZCurve(int degree, int numCtlPoints) {
    return createCurve<VorXYZCurve, _VorXYZCurve>("createXYZCurve", degree, numCtlPoints);
}

VorNURBSSurface* F::createNURBSSurface(int uDegree, int vDegree, int uNumPoints, int vNumPoints) {
    Call call(className, "createNURBSSurface");
    if (call) {
        call.in("uDegree", uDegree);
        call.in("vDegree", vDegree);
        call.in("uNumPoints", uNumPoints);
        call.in("vNumPoints", vNumPoints);
    }
    // The larger degree decides, so one direction is enough to refuse: with 3 and highestDegree +
    // 1 the surface isn't made.
    if (std::max(uDegree, vDegree) > highestDegree)
        return refused<VorNURBSSurface>(call, VorInfo::VorWARN, "VorEntityFactory::createNURBSSurface()",
                                        lineEnd, tooHigh, "         Returning a NULL surface.\n");
    return created<VorNURBSSurface>(call, new _VorNURBSSurface(uDegree, vDegree, uNumPoints, vNumPoints));
}
