/*
 * Implements NURBS curves in a parameter plane and in space, and NURBS surfaces, as entities
 * around a core object that holds the degrees, knots and points. A constructor sizes the core,
 * setKnots and setControlPoints fill it, and getInternals reads it back; templates do this work
 * for both curve classes. Surface knots that come before the points wait in pendingKnots until the
 * points are in. For other code, coreOf gives a checked copy of the core, and curveFrom and
 * surfaceFrom make an entity from a core. Changes raise the shared counter brepEdits.
 */
#include <quill/brep/geometry/Nurbs.h>

#include <quill/JtBrep/geometry/CurvePieces.h>
#include <quill/core/Counts.h>
#include <quill/core/HandOut.h>
#include <quill/core/VorEntityFactory.h>

#include <algorithm>

using namespace quill;

// NURBS curves and the NURBS surface: alike but for their names and for blanks in their messages.

namespace {

// Posts the warning and returns 0, so that a caller can return it as its status or put it after an
// || that failed. The gap follows the brackets of the method name, and the reason follows the main
// text.
template <class Self>
int refuse(const char* method, const char* why, const char* gap = "", const char* reason = "") {
    post(VorInfo::VorWARN, Self::className, "::", method, "()", gap, "\n", why, reason);
    return 0;
}
const char* const nullArgument = "NULL pointer argument detected.\n";
const char* const curveFailed = "Operation failed. \n";
const char* const surfaceFailed = "Operation failed.\n";
// For degree 2 and 4 points, the 7 knots 0 0 0 0.5 1 1 1 meet this rule.
const char* const unclamped = "The knots aren't clamped: they must never fall, and the first and the last "
                              "degree + 1 of them must be equal.\n";

/// Whether so many control points with their weights can be counted.
bool canHold(long long numPoints) { return numValues(numPoints, 4) > 0; }

// Returns null after a warning when the arguments are bad, so an entity can exist without a core
// and its methods have to allow for that. The class name is passed as the method name too, which
// makes the message name the constructor. The counts are the degrees first, then the numbers of
// points.
template <class Self, class Core, class... Counts> Jt::SharedPtr<Core> newCore(bool good, Counts... counts) {
    if (!good) return refuse<Self>(Self::className, "Invalid input arguments.\n"), nullptr;
    const auto core = Jt::make<Core>();
    core->setDegreeAndNumVertices(counts...);
    return core;
}

/// Weights that are all 1 are dropped. `failed` says so when the core refuses.
template <class Self, class Core, class F>
int setPoints(Core& core, std::size_t count, const double* values, int given, int plain, F&& failed) {
    // Only the plain coordinates, or those and one weight, are accepted. This comes before the
    // edit is counted, so a wrong size doesn't raise brepEdits.
    if (given != plain && given != plain + 1)
        return refuse<Self>("setControlPoints", "Invalid number of coordinates per point.\n");
    ++brepEdits;
    bool weighted = false;
    // The weight is the last value of each point: with 4 values a point, the weight of point 2 is
    // at 2 * 4 + 3 = 11. Without weights the loop ends at once.
    for (std::size_t i = 0; i < count && given > plain; ++i)
        weighted = weighted || values[i * given + plain] != 1.0;
    // The || turns the core's answer into 1, or posts the failure and gives 0.
    if (given == plain || weighted) return core.setControlPoints(values, given) || failed();
    std::vector<double> bare;
    // Copies all but the weight: (1,2,3,1) and (4,5,6,1) become the six values 1 to 6.
    for (std::size_t i = 0; i < count; ++i)
        bare.insert(bare.end(), values + i * given, values + i * given + plain);
    return core.setControlPoints(bare.data(), plain) || failed();
}

/// How many values the journal may read of an array of points.
int valuesOf(std::size_t count, int given, int plain) {
    // 5 points of 4 values make 20. A layout that setPoints would refuse gives 0, so that nothing
    // is read from it.
    return given == plain || given == plain + 1 ? numValues(std::int64_t(count), given) : 0;
}

template <class Self> int setCurveType(Self* self, VorCurve::VorCurveType type) {
    Call call(self, Self::className, "setType");
    if (call) call.in("type", type);
    const auto& core = impl(*self).core;
    // The core is asked first and the kind is stored only when it agrees, so the two don't drift
    // apart after a refusal.
    if (!core || !core->setCurveType(int(type))) return call.status(refuse<Self>("setType", curveFailed));
    ++brepEdits;
    impl(*self).kind = type;
    return call.status(1);
}

// The number of knots isn't passed in: it follows from the core's degree and number of points, and
// the caller's array must hold that many.
template <class Self> int setCurveKnots(Self* self, const double* knots, const char* gap) {
    Call call(self, Self::className, "setKnots");
    const auto& core = impl(*self).core;
    // The core is read only when the call is being noted; a missing core then gives a length of 0.
    if (const CurveData data = call ? dataOf(core) : CurveData(); call)
        call.array("knots", data.degree ? data.numKnots() : 0, knots);
    if (!knots) return call.status(refuse<Self>("setKnots", nullArgument));
    // Counted before the core is tried, so a set of knots that the core refuses raises the counter
    // as well.
    ++brepEdits;
    if (!core) return call.status(refuse<Self>("setKnots", curveFailed, gap));
    return call.status(core->setKnots(knots) || refuse<Self>("setKnots", curveFailed, gap, unclamped));
}

// The core supplies the number of points, so the array must hold that many times the given number
// of coordinates.
template <class Self> int setCurvePoints(Self* self, const double* points, int given, int plain) {
    Call call(self, Self::className, "setControlPoints");
    const auto& core = impl(*self).core;
    const CurveData data = dataOf(core);
    if (call) {
        call.array("ctlPts", valuesOf(data.count, given, plain), points);
        call.in("nCoordsPerPoint", given);
    }
    const auto failed = [] { return refuse<Self>("setControlPoints", curveFailed, " "); };
    // The two checks post separately: a null pointer for a curve without a core gives both
    // messages.
    if (!points) refuse<Self>("setControlPoints", nullArgument);
    if (!data.degree) failed();
    // The order matters: the pointer and the degree are tested before the core is dereferenced.
    // Degree 0 is refused along with a missing core.
    return call.status(points && data.degree &&
                       setPoints<Self>(*core, data.count, points, given, plain, failed));
}

template <class Self>
int getCurveData(const Self* self, int& degree, int& numKnots, int& count, double*& knots, double*& points,
                 int& dimension) {
    // Declared before the Call, which gets its address while it is still 0, so it also outlives
    // the Call.
    int numValues = 0;
    Call call(self, Self::className, "getInternals");
    if (call) {
        call.out("degree", degree);
        call.out("numKnots", numKnots);
        call.out("numCtlPoints", count);
        call.outArray("knots", &numKnots, &knots);
        call.outArray("ctlPoints", &numValues, &points);
        call.out("nCoordsPerPoint", dimension);
    }
    const CurveData data = dataOf(impl(*self).core);
    // Unless the core has both knots and points, the caller's outputs stay as they were.
    if (!data.knots || !data.points) return call.status(refuse<Self>("getInternals", curveFailed, " "));
    degree = data.degree;
    numKnots = data.numKnots();
    count = data.count;
    dimension = data.dimension;
    // 4 points of 3 values make 12; with weights it would be 16.
    numValues = count * dimension;
    knots = handOut(data.knots, numKnots);
    points = handOut(data.points, numValues);
    return call.status(1);
}

// A null array fails even for a count of 0, which is how a core without knots or points is turned
// away.
bool allFinite(const double* values, std::size_t count) {
    return values && std::all_of(values, values + count, [](double x) { return std::isfinite(x); });
}

// Null when there is no core or when a knot or coordinate is NaN or infinite. Otherwise the caller
// gets a clone and can change it without touching the entity's core.
template <class Core> Jt::SharedPtr<Core> soundCopy(const Jt::SharedPtr<Core>& core) {
    const CurveData data = dataOf(core);
    const bool sound = allFinite(data.knots, data.numKnots()) &&
                       allFinite(data.points, std::size_t(data.count) * data.dimension);
    return sound ? core.clone() : nullptr;
}

/// The factory says why it doesn't make one.
template <class Made, class Core, class Public>
Public* curveOver(const JtBase* given, Public* (*create)(int, int)) {
    // A core of another kind gives null without a message.
    const auto* core = Jt::as<Core>(given);
    if (!core) return nullptr;
    const CurveData data = dataOf(Jt::SharedPtr(core));
    // Above the highest degree the factory is called with the real degree and count, so that the
    // refusal comes from the same place as for a host's own curve.
    return data.degree > highestDegree ? create(data.degree, data.count) : new Made(*core);
}

} // namespace

// Index 0 is u and index 1 is v. Without a core the result keeps its defaults, which callers
// recognise by a zero degree[0] or a null knots[0].
SurfaceData quill::dataOf(const Jt::SharedPtr<JtBrepNURBSSurface>& core) {
    SurfaceData d;
    if (core)
        core->getInternals(d.degree[0], d.degree[1], d.count[0], d.count[1], d.knots[0], d.knots[1], d.points,
                           d.dimension);
    return d;
}

Jt::SharedPtr<JtBrepNURBSUVCurve> quill::coreOf(const VorUVCurve* curve) {
    return curve ? soundCopy(impl(*curve).core) : nullptr;
}

Jt::SharedPtr<JtBrepNURBSXYZCurve> quill::coreOf(const VorXYZCurve* curve) {
    const auto core = curve ? soundCopy(impl(*curve).core) : nullptr;
    // A reversed curve keeps its stored core as it was; the turn is applied here, to the copy.
    // Code that reads the entity's core directly has to look at the sense itself.
    if (core && impl(*curve).sense < 0) core->setUlpGeometry(Jt::reversed(core->nurbs()));
    return core;
}

Jt::SharedPtr<JtBrepNURBSSurface> quill::coreOf(const VorSurface* surface) {
    if (!surface) return nullptr;
    // The cast isn't checked: it relies on each surface passed in being a _VorNURBSSurface, so
    // another kind of surface would need a test before it.
    const auto& core = static_cast<const _VorNURBSSurface*>(surface)->core;
    const SurfaceData data = dataOf(core);
    // Knots in both directions and all points must be there and finite, or the result is null.
    const bool sound = allFinite(data.knots[0], data.numKnots(0)) &&
                       allFinite(data.knots[1], data.numKnots(1)) &&
                       allFinite(data.points, data.numPoints() * data.dimension);
    return sound ? core.clone() : nullptr;
}

VorUVCurve* quill::curveFrom(const JtBrepUVCurve* core) {
    return curveOver<_VorUVCurve, JtBrepNURBSUVCurve>(core, VorEntityFactory::createUVCurve);
}

VorXYZCurve* quill::curveFrom(const JtBrepXYZCurve* core) {
    return curveOver<_VorXYZCurve, JtBrepNURBSXYZCurve>(core, VorEntityFactory::createXYZCurve);
}

VorNURBSSurface* quill::surfaceFrom(const JtBrepSurface* given) {
    const auto* core = Jt::as<JtBrepNURBSSurface>(given);
    if (!core) return nullptr;
    int u, v, uCount, vCount;
    core->nurbs().getDegreeAndNumVertices(u, v, uCount, vCount);
    // One direction above the limit is enough to hand the whole surface to the factory.
    if (std::max(u, v) > highestDegree) return VorEntityFactory::createNURBSSurface(u, v, uCount, vCount);
    return new _VorNURBSSurface(*core);
}

// In a parameter plane

_VorUVCurve::_VorUVCurve(int degree, int count)
    : core(newCore<VorUVCurve, JtBrepNURBSUVCurve>(degree >= 0 && canHold(count), degree, count)) {}
// The kind is taken from the geometry, so that type() agrees with the core from the start.
_VorUVCurve::_VorUVCurve(const JtBrepNURBSUVCurve& from)
    : core(Jt::make<JtBrepNURBSUVCurve>(from)), kind(VorCurveType(from.nurbs().curveType())) {}

VorCurve::VorCurveType VorUVCurve::type() const { return answerType(this, impl(*this).kind); }
int VorUVCurve::setType(VorCurveType type) { return setCurveType(this, type); }
int VorUVCurve::setKnots(const double* knots) { return setCurveKnots(this, knots, " "); }
// Takes 2 values for each point, or 3 when a weight follows them.
int VorUVCurve::setControlPoints(const double* ctlPts, int nCoordsPerPoint) {
    return setCurvePoints(this, ctlPts, nCoordsPerPoint, 2);
}
int VorUVCurve::getInternals(int& degree, int& numKnots, int& numCtlPoints, double*& knots,
                             double*& ctlPoints, int& nCoordsPerPoint) const {
    return getCurveData(this, degree, numKnots, numCtlPoints, knots, ctlPoints, nCoordsPerPoint);
}
int VorUVCurve::operator==(const VorUVCurve& other) const {
    return impl(*this).kind == impl(other).kind && dataOf(impl(*this).core) == dataOf(impl(other).core);
}

// In space

_VorXYZCurve::_VorXYZCurve(int degree, int count)
    : core(newCore<VorXYZCurve, JtBrepNURBSXYZCurve>(degree >= 0 && canHold(count), degree, count)) {}
_VorXYZCurve::_VorXYZCurve(const JtBrepNURBSXYZCurve& from)
    : core(Jt::make<JtBrepNURBSXYZCurve>(from)), kind(VorCurveType(from.nurbs().curveType())) {}

VorCurve::VorCurveType VorXYZCurve::type() const { return answerType(this, impl(*this).kind); }
int VorXYZCurve::setType(VorCurveType type) { return setCurveType(this, type); }
int VorXYZCurve::setKnots(const double* knots) { return setCurveKnots(this, knots, ""); }
// Takes 3 values for each point, or 4 when a weight follows them.
int VorXYZCurve::setControlPoints(const double* ctlPts, int nCoordsPerPoint) {
    return setCurvePoints(this, ctlPts, nCoordsPerPoint, 3);
}
int VorXYZCurve::getInternals(int& degree, int& numKnots, int& numCtlPoints, double*& knots,
                              double*& ctlPoints, int& nCoordsPerPoint) const {
    return getCurveData(this, degree, numKnots, numCtlPoints, knots, ctlPoints, nCoordsPerPoint);
}
int VorXYZCurve::operator==(const VorXYZCurve& other) const {
    return impl(*this).kind == impl(other).kind && impl(*this).sense == impl(other).sense;
}

int VorXYZCurve::reverseDirection() {
    Call call(this, className, "reverseDirection");
    ++brepEdits;
    // Only the sense changes. The knots and points stay in their order, and getInternals gives
    // them unreversed.
    impl(*this).sense = -1;
    return call.status(1);
}

// Surface

int VorSurface::operator==(const VorSurface& other) const {
    return compare(this, "otherSurface", other, [&] { return VorGeometry::operator==(other); });
}

// The product is formed as long long because 50000 by 50000 points would overflow an int. vCount
// is tested by itself since two negative counts, such as -2 and -3, have a positive product; with
// vCount above 0, a positive product means that uCount is positive too.
_VorNURBSSurface::_VorNURBSSurface(int uDegree, int vDegree, int uCount, int vCount)
    : core(newCore<VorNURBSSurface, JtBrepNURBSSurface>(uDegree >= 0 && vDegree >= 0 && vCount > 0 &&
                                                            canHold((long long)uCount * vCount),
                                                        uDegree, vDegree, uCount, vCount)) {}
// The core comes with its points, so later knots can go straight to it instead of waiting.
_VorNURBSSurface::_VorNURBSSurface(const JtBrepNURBSSurface& from)
    : core(Jt::make<JtBrepNURBSSurface>(from)), kind(VorSurfaceType(from.nurbs().surfaceType())),
      controlPointsSet(true) {}

VorSurface::VorSurfaceType VorNURBSSurface::type() const { return answerType(this, impl(*this).kind); }

void VorNURBSSurface::setType(VorSurfaceType type) {
    Call call(this, className, "setType");
    if (call) call.in("type", type);
    ++brepEdits;
    // The kind is stored even without a core; unlike the curves, a surface has no way to refuse a
    // type.
    impl(*this).kind = type;
    if (impl(*this).core) impl(*this).core->setSurfaceType(int(type));
}

int VorNURBSSurface::setKnots(const double* uKnots, const double* vKnots) {
    Call call(this, className, "setKnots");
    _VorNURBSSurface& self = impl(*this);
    const SurfaceData data = dataOf(self.core);
    const double* const given[] = {uKnots, vKnots};
    for (int d = 0; d < 2 && call; ++d)
        call.array(d ? "vKnots" : "uKnots", data.degree[0] ? data.numKnots(d) : 0, given[d]);
    if (!uKnots || !vKnots) return call.status(refuse<VorNURBSSurface>("setKnots", nullArgument));
    if (!data.degree[0]) return call.status(refuse<VorNURBSSurface>("setKnots", surfaceFailed));
    // Once points have been set, the core takes the knots at once. If it refuses them, the call
    // ends before the edit is counted and before pendingKnots changes.
    if (self.controlPointsSet && !self.core->setKnots(uKnots, vKnots))
        return call.status(refuse<VorNURBSSurface>("setKnots", surfaceFailed, "", unclamped));
    ++brepEdits;
    // Before the points are set, the knots are copied, so the caller's arrays needn't last.
    // Afterwards the range is empty, which clears knots left from earlier. With degree 2 and 4
    // points in u, 7 knots are kept.
    for (int d = 0; d < 2; ++d)
        self.pendingKnots[d].assign(given[d], given[d] + (self.controlPointsSet ? 0 : data.numKnots(d)));
    return call.status(1);
}

int VorNURBSSurface::setControlPoints(const double* ctlPts, int nCoordsPerPoint) {
    Call call(this, className, "setControlPoints");
    _VorNURBSSurface& self = impl(*this);
    const SurfaceData data = dataOf(self.core);
    if (call) {
        call.array("ctlPts", valuesOf(data.numPoints(), nCoordsPerPoint, 3), ctlPts);
        call.in("nCoordsPerPoint", nCoordsPerPoint);
    }
    const auto failed = [] { return refuse<VorNURBSSurface>("setControlPoints", surfaceFailed); };
    if (!ctlPts) refuse<VorNURBSSurface>("setControlPoints", nullArgument);
    if (!data.degree[0]) failed();
    // Set ahead of the checks, so after a refused call too, later knots go straight to the core.
    self.controlPointsSet = true;
    if (!ctlPts || !data.degree[0] ||
        !setPoints<VorNURBSSurface>(*self.core, data.numPoints(), ctlPts, nCoordsPerPoint, 3, failed))
        return call.status(0);
    auto& [us, vs] = self.pendingKnots;
    // Both directions are always filled together, so testing one is enough. When the core refuses
    // the knots, the new points stay in it and the pending knots are kept for the next call,
    // though this one returns 0.
    if (!us.empty() && !self.core->setKnots(us.data(), vs.data()))
        return call.status(refuse<VorNURBSSurface>("setControlPoints", surfaceFailed, "", unclamped));
    // Without this, the next setControlPoints would put these knots over newer ones.
    us = vs = {};
    return call.status(1);
}

int VorNURBSSurface::getInternals(int& du, int& dv, int& nKnotsU, int& nKnotsV, int& nu, int& nv,
                                  double*& knu, double*& knv, double*& ctlPoints, int& dimension) const {
    // Has to outlive the Call, which is given its address before the value is known.
    int numValues = 0;
    Call call(this, className, "getInternals");
    if (call) {
        call.out("du", du);
        call.out("dv", dv);
        call.out("nKnotsU", nKnotsU);
        call.out("nKnotsV", nKnotsV);
        call.out("nu", nu);
        call.out("nv", nv);
        call.outArray("knu", &nKnotsU, &knu);
        call.outArray("knv", &nKnotsV, &knv);
        call.outArray("ctlPoints", &numValues, &ctlPoints);
        call.out("dimension", dimension);
    }
    const SurfaceData data = dataOf(impl(*this).core);
    // The caller's outputs aren't touched when this fails.
    if (!data.knots[0] || !data.points)
        return call.status(refuse<VorNURBSSurface>("getInternals", surfaceFailed));
    du = data.degree[0], dv = data.degree[1];
    nKnotsU = data.numKnots(0), nKnotsV = data.numKnots(1);
    nu = data.count[0], nv = data.count[1];
    dimension = data.dimension;
    // 4 by 5 points of 4 values make 80.
    numValues = valuesOf(data.numPoints(), dimension, 3);
    knu = handOut(data.knots[0], nKnotsU);
    knv = handOut(data.knots[1], nKnotsV);
    ctlPoints = handOut(data.points, data.numPoints() * dimension);
    return call.status(1);
}

int VorNURBSSurface::operator==(const VorNURBSSurface& other) const {
    return compare(this, "otherSurface", other, [&] { return impl(*this).kind == impl(other).kind; });
}
