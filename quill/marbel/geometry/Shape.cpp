/*
 * Checks the record of a point, curve, surface or mesh when a shape is built from it, and converts
 * B-spline records to and from the form that can be cut and evaluated. Later code relies on the
 * checks: finite values, knots that match the points, references of the right class. The
 * evaluating Curve or Surface is made on first request and kept in the shape. What fails a check
 * leaves through require, so no such shape comes into being.
 */
#include <quill/marbel/geometry/Shape.h>

#include <quill/marbel/geometry/Evaluators.h>
#include <quill/marbel/geometry/Fields.h>
#include <quill/marbel/model/Refusal.h>

#include <numbers>

namespace marbel {
namespace {

// Indexed by the record's place in the variant, so both must keep the same order. The two
// constants below depend on it too: 1 to 6 are curves, and from 7 on come surfaces, with the mesh
// last among them.
constexpr int classes[std::variant_size_v<Record>] = {
    MBL_CLASS_point,  MBL_CLASS_line,    MBL_CLASS_circle, MBL_CLASS_ellipse, MBL_CLASS_bcurve,
    MBL_CLASS_pline,  MBL_CLASS_spcurve, MBL_CLASS_plane,  MBL_CLASS_cyl,     MBL_CLASS_cone,
    MBL_CLASS_sphere, MBL_CLASS_torus,   MBL_CLASS_bsurf,  MBL_CLASS_offset,  MBL_CLASS_spun,
    MBL_CLASS_swept,  MBL_CLASS_mesh};
constexpr std::size_t firstCurve = 1, firstSurface = 7;
constexpr int deepest = 8; // evaluation recurses through what a shape refers to

bool finite(double value) { return isModest(value); }
template <class Values>
bool finite(const Values& values)
    requires requires { values.begin(); }
{
    return std::ranges::all_of(values, [](double value) { return finite(value); });
}

bool soundKnots(int degree, int numPoints, int numKnots, const std::vector<int>& times,
                const std::vector<double>& knots) {
    if (degree < 1 || degree > 16 || numPoints <= degree || numKnots < 2) return false;
    if (times.size() != std::size_t(numKnots) || knots.size() != times.size()) return false;
    // Equal knots in a row count as one run, however they are split up. The first and last are
    // those at the places degree and numPoints of the full list: degree 3 with 4 points and knots
    // 0 and 1, four times each, gives a sum of 8, first 0 and last 1.
    std::int64_t sum = 0, run = 0;
    double first = 0, last = 0;
    for (int i = 0; i < numKnots; ++i) {
        run = times[i] + (i > 0 && knots[i] == knots[i - 1] ? run : 0);
        if (times[i] < 1 || run > degree + 1 || (i > 0 && knots[i] < knots[i - 1])) return false;
        if (sum <= degree) first = knots[i];
        if (sum <= numPoints) last = knots[i];
        sum += times[i];
    }
    return sum == std::int64_t(numPoints) + degree + 1 && first < last;
}

// Divides by the dimension, so callers check that first. The last value of a rational point is its
// weight, which must be positive and not vanishingly small.
bool soundPoints(const std::vector<double>& values, std::int64_t count, int dimension, bool rational) {
    if (values.size() % dimension || std::int64_t(values.size() / dimension) != count) return false;
    for (std::size_t i = dimension - 1; rational && i < values.size(); i += dimension)
        if (!(values[i] > 1e-100)) return false;
    return true;
}

bool directed(const MBL_vector& v) { return length(pointOf(v)) > 0; }
template <class R> bool framed(const R& r) {
    // The length is the sine of the angle between the two: they needn't be at right angles, just
    // not parallel.
    return length(cross(unit(pointOf(r.axis)), unit(pointOf(r.reference)))) > 1e-8;
}
bool within(const std::vector<int>& indices, const std::vector<double>& triples) {
    return triples.size() % 3 == 0 &&
           std::ranges::all_of(indices, [&](int i) { return i >= 0 && std::size_t(i) < triples.size() / 3; });
}

// Takes the records without an overload below, such as points and offsets, for which finite values
// are enough.
template <class R> bool sound(const R&) { return true; }
bool sound(const MBL_line& r) { return directed(r.direction); }
bool sound(const MBL_circle& r) { return framed(r) && r.radius > 0; }
bool sound(const MBL_ellipse& r) { return framed(r) && r.radius1 > 0 && r.radius2 > 0; }
bool sound(const MBL_bcurve& r) {
    // Two coordinates are allowed as well as three, for curves in the parameters of a surface; a
    // weight adds one to either.
    return r.dimension >= 2 + r.rational && r.dimension <= 3 + r.rational &&
           soundKnots(r.degree, r.numCtlPts, r.numKnots, r.knotMult, r.knots) &&
           soundPoints(r.ctlPts, r.numCtlPts, r.dimension, r.rational);
}
bool sound(const MBL_pline& r) {
    return r.numPoints >= 1 && soundPoints(r.points, r.numPoints, 3, false) &&
           std::abs(r.baseParameter) < 1e12;
}
bool sound(const MBL_plane& r) { return framed(r); }
bool sound(const MBL_cyl& r) { return framed(r) && r.radius > 0; }
bool sound(const MBL_cone& r) {
    return framed(r) && r.radius >= 0 && r.halfAngle != 0 && std::abs(r.halfAngle) < std::numbers::pi / 2;
}
bool sound(const MBL_sphere& r) { return framed(r) && r.radius > 0; }
// The major radius may be negative while some of the tube still reaches past the axis: with a
// minor radius of 2, -1 is accepted and -2 isn't.
bool sound(const MBL_torus& r) { return framed(r) && r.minorRadius > 0 && r.majorRadius > -r.minorRadius; }
bool sound(const MBL_bsurf& r) {
    return r.dimension == 3 + r.rational &&
           soundKnots(r.uDegree, r.uNumCtlPts, r.uNumKnots, r.uKnotMult, r.uKnots) &&
           soundKnots(r.vDegree, r.vNumCtlPts, r.vNumKnots, r.vKnotMult, r.vKnots) &&
           soundPoints(r.ctlPts, std::int64_t(r.uNumCtlPts) * r.vNumCtlPts, r.dimension, r.rational);
}
bool sound(const MBL_spun& r) { return directed(r.axis); }
bool sound(const MBL_swept& r) { return directed(r.direction); }
bool sound(const Mesh& r) {
    return r.corners.size() % 3 == 0 && within(r.corners, r.points) && within(r.cornerNormals, r.normals) &&
           (r.cornerNormals.empty() || r.cornerNormals.size() == r.corners.size());
}

std::vector<double> allKnots(const std::vector<int>& times, const std::vector<double>& knots) {
    std::vector<double> all;
    for (std::size_t i = 0; i < knots.size(); ++i) all.insert(all.end(), times[i], knots[i]);
    return all;
}

// Undoes allKnots: 0, 0, 0, 0, 1, 1, 1, 1 becomes the knots 0 and 1, four times each. It appends,
// so both lists must come in empty.
int distinctKnots(const std::vector<double>& all, std::vector<int>& times, std::vector<double>& knots) {
    for (double knot : all) {
        if (knots.empty() || knot != knots.back()) knots.push_back(knot), times.push_back(0);
        ++times.back();
    }
    return int(knots.size());
}

std::vector<Weighted> pointsOf(const std::vector<double>& values, int dimension, bool rational) {
    std::vector<Weighted> points;
    points.reserve(values.size() / dimension);
    for (const double* p = values.data(); p != values.data() + values.size(); p += dimension)
        points.emplace_back(p[0], p[1], dimension - rational > 2 ? p[2] : 0.,
                            rational ? p[dimension - 1] : 1.);
    return points;
}

Spline clamped(const Spline& spline) { return spline.cut(spline.first(), spline.last()); }

} // namespace

Shape::Shape(Record given, std::shared_ptr<Shape> surface, std::shared_ptr<Shape> curve)
    : record(std::move(given)), baseSurface(std::move(surface)), baseCurve(std::move(curve)) {
    // Comes before the check of soundness, whose comparisons and sums count on finite values.
    forEachField(record, [](const auto& field) { require(finite(field)); });
    require(std::visit([](const auto& r) { return sound(r); }, record));
    const References wanted = referencesOf(record);
    require(bool(wanted.surface) == bool(baseSurface) && bool(wanted.curve) == bool(baseCurve));
    require(!baseSurface || (baseSurface->isSurface() && !baseSurface->as<Mesh>()), MB_WRONG_CLASS);
    require(!baseCurve || baseCurve->isCurve(), MB_WRONG_CLASS);
    // Both bases add to the depth, each with one more than its own, so a curve on a surface counts
    // the two together.
    for (const Shape* base : {baseSurface.get(), baseCurve.get()})
        if (base) _depth += base->_depth + 1;
    require(_depth <= deepest);
}

// Stands here, where Curve and Surface are complete types, because OnFirstUse deletes them.
Shape::~Shape() = default;

int Shape::cls() const { return classes[record.index()]; }
bool Shape::isCurve() const { return record.index() >= firstCurve && record.index() < firstSurface; }
bool Shape::isSurface() const { return record.index() >= firstSurface; }

const Curve& Shape::curve() const {
    require(isCurve(), MB_WRONG_CLASS);
    // The Curve keeps a reference to this shape, so it must not be used once the shape is gone.
    return _curve.get([&] { return std::make_unique<Curve>(*this); });
}

const Surface& Shape::surface() const {
    require(isSurface(), MB_WRONG_CLASS);
    // A mesh counts as a surface by its index but has no parameters to evaluate.
    require(!as<Mesh>(), MB_NOT_SUPPORTED);
    return _surface.get([&] { return std::make_unique<Surface>(*this); });
}

// The pointers lead into the record itself and hold no longer than it does; a kind without such a
// member leaves them null.
References referencesOf(Record& record) {
    References found;
    std::visit(
        [&](auto& r) {
            if constexpr (requires { r.surface; }) found.surface = &r.surface;
            if constexpr (requires { r.curve; }) found.curve = &r.curve;
        },
        record);
    return found;
}

Spline splineOf(const MBL_bcurve& r) {
    return clamped({r.degree, allKnots(r.knotMult, r.knots), pointsOf(r.ctlPts, r.dimension, r.rational)});
}

Patch patchOf(const MBL_bsurf& r) {
    // The control points lie row by row with v running fastest, so one row is vNumCtlPts wide and
    // a cut along u treats whole rows as points. Transposing lets the same cut serve v, and the
    // second one restores the order.
    const Spline alongU{r.uDegree, allKnots(r.uKnotMult, r.uKnots),
                        pointsOf(r.ctlPts, r.dimension, r.rational), std::size_t(r.vNumCtlPts)};
    Patch across = Patch{clamped(alongU), r.vDegree, allKnots(r.vKnotMult, r.vKnots)}.transposed();
    across.alongU = clamped(across.alongU);
    return across.transposed();
}

MBL_bcurve recordOf(const Spline& spline, int coordinates) {
    MBL_bcurve r;
    r.degree = spline.degree;
    r.numCtlPts = spline.count();
    r.rational = spline.rational();
    // A weight takes one more value: three coordinates make 4 when rational.
    r.dimension = coordinates + r.rational;
    r.ctlPts = spline.flat(coordinates, r.rational);
    r.numKnots = distinctKnots(spline.knots, r.knotMult, r.knots);
    r.closed = isClosed(spline);
    return r;
}

MBL_bsurf recordOf(const Patch& patch) {
    MBL_bsurf r;
    r.uDegree = patch.alongU.degree;
    r.vDegree = patch.vDegree;
    r.uNumCtlPts = patch.alongU.count();
    r.vNumCtlPts = int(patch.alongU.width);
    r.rational = patch.alongU.rational();
    r.dimension = 3 + r.rational;
    r.ctlPts = patch.alongU.flat(3, r.rational);
    r.uNumKnots = distinctKnots(patch.alongU.knots, r.uKnotMult, r.uKnots);
    r.vNumKnots = distinctKnots(patch.vKnots, r.vKnotMult, r.vKnots);
    r.uClosed = isClosed(patch.alongU);
    // Closedness is tested along u, so v is turned into u first.
    r.vClosed = isClosed(patch.transposed().alongU);
    return r;
}

} // namespace marbel
