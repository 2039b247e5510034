/*
 * Checks whether an arc's points, normal and radii describe a circle or an ellipse, and turns
 * lines, circles and ellipses into NURBS curves on request. getXYZCurve picks the conversion by
 * the concrete class and the stored type together, so a setType that doesn't fit the class leaves
 * it without a result. The checks on Arc work to a tolerance, while the conversions go by the
 * stored points and vectors. The getInternals methods note their outputs with a Call first and
 * fill them afterwards.
 */
#include <quill/brep/geometry/AnalyticCurves.h>

#include <quill/JtBrep/geometry/CurvePieces.h>

#include <numbers>

using namespace quill;

namespace {

// An absolute tolerance: the checks use it for lengths, and the ellipse conversion also uses it as
// a margin in radians below half a turn.
constexpr double pi = std::numbers::pi, tolerance = 0.0001;

// Gives 0 to pi for vectors of any length above zero. Near 0 and pi this keeps digits that an arc
// cosine would lose.
double angleBetween(const JtVec3d& a, const JtVec3d& b) { return std::atan2(length(cross(a, b)), dot(a, b)); }

/// How far the tip of a vector lies from the plane across the normal, along an arc.
double offPlane(const JtVec3d& v, const JtVec3d& normal) {
    // Length times angle: a vector of length 10 that leans 0.00002 radians out of the plane is
    // 0.0002 off, which is above the tolerance. The length of the normal doesn't matter.
    return length(v) * std::abs(angleBetween(v, normal) - pi / 2);
}

// A length of zero, infinity or NaN fails, so unit() can divide by it afterwards.
bool isDirection(const double* v) { return v && std::isnormal(length(JtVec3d::from(v))); }

/// Whether both ends lie in the plane, and pass the test as seen from the centre.
template <class Test> bool endsPass(const Arc& arc, Test&& test) {
    // Comes first because the tests passed in dereference the same points without looking again.
    if (!arc.start || !arc.end || !arc.centre || !isDirection(arc.normal)) return false;
    return std::ranges::all_of(std::array{arc.start, arc.end}, [&](const VorPoint* end) {
        const JtVec3d out = positionOf(*end) - positionOf(*arc.centre);
        // An end on the centre would pass offPlane, as its length of 0 makes the product 0, so it
        // is ruled out here.
        return length(out) > 0 && offPlane(out, JtVec3d::from(arc.normal)) < tolerance && test(out);
    });
}

bool isClosed(const _VorArc& arc) { // up to rounding, also far from the origin: a host computes both ends
    const JtVec3d start = positionOf(*arc.start);
    // Relative to the radius: at a radius of 1000, ends up to 0.00001 apart still count as one
    // point.
    return length(positionOf(*arc.end) - start) <= 1e-8 * length(start - positionOf(*arc.centre));
}

// Maps an angle, or a difference of two atan2 results, into the range above 0 and up to 2 pi. So
// -pi/2 becomes 3 pi/2, and 0 becomes a full turn.
double counterClockwise(double angle) { return angle > 0 ? angle : angle + 2 * pi; }

Jt::SharedPtr<JtBrepNURBSXYZCurve> nurbsOf(const _VorLineCurve& line) {
    Jt::SharedPtr<JtBrepNURBSXYZCurve> core;
    if (line.start && line.end)
        JtBrepNURBSXYZCurve::constructLinearSegment(positionOf(*line.start), positionOf(*line.end), core);
    return core;
}

Jt::SharedPtr<JtBrepNURBSXYZCurve> nurbsOf(const _VorCircleCurve& circle) {
    const JtVec3d centre = positionOf(*circle.centre), normal = unit(circle.normal);
    const JtVec3d a = positionOf(*circle.start) - centre, b = positionOf(*circle.end) - centre;
    // With start (1,0,0), end (0,-1,0) and normal (0,0,1) the atan2 gives -pi/2, so the arc sweeps
    // 3 pi/2. Closed circles are taken out first, since rounding could turn their full turn into a
    // tiny sweep.
    const double sweep =
        isClosed(circle) ? 2 * pi : counterClockwise(std::atan2(dot(cross(a, b), normal), dot(a, b)));
    Jt::SharedPtr<JtBrepNURBSXYZCurve> core;
    JtBrepNURBSXYZCurve::constructCircularArc(positionOf(*circle.start), centre, normal, sweep, core);
    return core;
}

Jt::SharedPtr<JtBrepNURBSXYZCurve> nurbsOf(const _VorEllipseCurve& ellipse) {
    const JtVec3d centre = positionOf(*ellipse.centre), along = unit(ellipse.majorAxis);
    // x and y are the half axes as vectors. Taking y as normal cross major axis makes the angle
    // grow counterclockwise about the normal.
    const JtVec3d x = ellipse.majorRadius * along,
                  y = ellipse.minorRadius * cross(unit(ellipse.normal), along);
    // Fails for a zero radius or a major axis along the normal; angleOf would then divide by zero.
    if (!std::isnormal(length(y))) return nullptr;
    if (isClosed(ellipse)) return Jt::make<JtBrepNURBSXYZCurve>(Jt::nurbsArc(centre, x, y, 0, 2 * pi));
    // Gives the ellipse's parameter, not the angle seen from the centre. With half axes 2 and 1,
    // the point (1.414, 0.707) scales to (0.707, 0.707), which is pi/4.
    const auto angleOf = [&](const VorPoint& point) {
        const JtVec3d out = positionOf(point) - centre;
        return std::atan2(dot(out, y) / dot(y, y), dot(out, x) / dot(x, x));
    };
    // Adding the sweep to the start keeps the range rising: from 3 pi/4 to an end at -3 pi/4 the
    // sweep is pi/2, so the arc runs on to 5 pi/4.
    const double from = angleOf(*ellipse.start), sweep = counterClockwise(angleOf(*ellipse.end) - from);
    // From half a turn on, one span would need a weight that isn't positive.
    const auto arc = Jt::nurbsArc(centre, x, y, from, from + sweep, sweep < pi - tolerance ? 1 : 2);
    // The ends worked out from angles can be off by rounding, so the given points are put in their
    // place.
    arc->setEndPoints(positionOf(*ellipse.start), positionOf(*ellipse.end));
    return Jt::make<JtBrepNURBSXYZCurve>(arc);
}

void noteArc(Call& call, VorPoint*& start, VorPoint*& end, VorPoint*& centre) {
    call.out("stPt", start);
    call.out("endPt", end);
    call.out("cntPt", centre);
}

// outArray takes the address of a length, which a literal doesn't have.
constexpr int three = 3;

} // namespace

bool Arc::isCircle() const {
    return endsPass(*this, [&](const JtVec3d& out) {
        return std::abs(length(out) - length(positionOf(*start) - positionOf(*centre))) < tolerance;
    });
}

bool Arc::isEllipse(double major, double minor, const double* majorAxis) const {
    return isDirection(majorAxis) && major > 0 && minor > 0 && endsPass(*this, [&](const JtVec3d& out) {
               const JtVec3d axis = unit(JtVec3d::from(majorAxis));
               const double angle = angleBetween(out, axis);
               // The radius of the ellipse in the direction of this end. With radii 2 and 1 it is
               // 2 at angle 0 and 1 at pi/2.
               const double radius =
                   major * minor / std::hypot(major * std::sin(angle), minor * std::cos(angle));
               // The axis has length 1 here, so this bounds its lean out of the plane in radians.
               return offPlane(axis, JtVec3d::from(normal)) < tolerance &&
                      std::abs(radius - length(out)) < tolerance;
           });
}

VorCurve::VorCurveType VorAnalyticCurve::type() const { return answerType(this, _type); }

int VorAnalyticCurve::setType(VorCurveType aCurveType) {
    Call call(this, className, "setType");
    if (call) call.in("aCurveType", aCurveType);
    // A refused SPLINE leaves the old type in place and returns 0.
    if (aCurveType == SPLINE)
        post(VorInfo::VorERROR, "Failed to set type for analytic curve\n");
    else
        _type = aCurveType;
    return call.status(aCurveType != SPLINE);
}

int VorAnalyticCurve::getXYZCurve(VorXYZCurve*& xyzCurve) const {
    Jt::SharedPtr<JtBrepNURBSXYZCurve> core;
    if (const auto* line = dynamic_cast<const _VorLineCurve*>(this); line && _type == STRAIGHT)
        core = nurbsOf(*line);
    if (const auto* arc = dynamic_cast<const _VorCircleCurve*>(this); arc && _type == CIRCULAR_ARC)
        core = nurbsOf(*arc);
    if (const auto* arc = dynamic_cast<const _VorEllipseCurve*>(this); arc && _type == ELLIPTIC_ARC)
        core = nurbsOf(*arc);
    // Every successful call makes a new curve; on failure the pointer is set to null and 0 is
    // returned.
    xyzCurve = core ? new _VorXYZCurve(*core) : nullptr;
    return xyzCurve != nullptr;
}

void VorLineCurve::getInternals(VorPoint*& stPt, VorPoint*& endPt) const {
    Call call(this, className, "getInternals");
    if (call) {
        call.out("stPt", stPt);
        call.out("endPt", endPt);
    }
    stPt = impl(*this).start;
    endPt = impl(*this).end;
}

void VorCircleCurve::getInternals(VorPoint*& stPt, VorPoint*& endPt, VorPoint*& cntPt, double*& normal) {
    Call call(this, className, "getInternals");
    if (call) {
        noteArc(call, stPt, endPt, cntPt);
        call.outArray("normal", &three, &normal);
    }
    _VorCircleCurve& self = impl(*this);
    stPt = self.start, endPt = self.end, cntPt = self.centre;
    // Points into the entity's own array, so writing through it changes the circle.
    normal = self.normal.data();
}

void VorEllipseCurve::getInternals(VorPoint*& stPt, VorPoint*& endPt, VorPoint*& cntPt, double& majRadius,
                                   double& minRadius, double*& normal, double*& majAxis) {
    Call call(this, className, "getInternals");
    if (call) {
        noteArc(call, stPt, endPt, cntPt);
        call.out("majRadius", majRadius);
        call.out("minRadius", minRadius);
        call.outArray("normal", &three, &normal);
        call.outArray("majAxis", &three, &majAxis);
    }
    _VorEllipseCurve& self = impl(*this);
    stPt = self.start, endPt = self.end, cntPt = self.centre;
    majRadius = self.majorRadius, minRadius = self.minorRadius;
    normal = self.normal.data(), majAxis = self.majorAxis.data();
}

void VorParabolaCurve::getInternals() const { Call call(this, className, "getInternals"); }
void VorHyperbolaCurve::getInternals() const { Call call(this, className, "getInternals"); }
