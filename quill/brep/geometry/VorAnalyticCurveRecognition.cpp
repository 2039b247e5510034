/*
 * Turns a NURBS curve into a line, circle or ellipse where one fits. getCurve takes eleven samples
 * at uneven parameters and eleven at even ones. circleOrLine tries the uneven set first, and
 * ellipseOf gets the even set only if that finds nothing. The factory then makes the curve from
 * the end points and the values found. A curve that fits none of them is no failure: the status is
 * 1 and aCurve stays null.
 */
#include <quill/brep/geometry/AnalyticCurves.h>
#include <quill/core/VorEntityFactory.h>

#include <optional>

using namespace quill;

// Whether a NURBS curve is a line, a circle or an ellipse: such curves are laid through several sets of its
// points, and must all come out the same.

namespace {

constexpr double agreement = 0.001; // of lengths that of a curve of size 1, and less for a smaller one
using Samples = std::array<JtVec3d, 11>;

bool within(const JtVec3d& v, double limit) {
    return std::abs(v[0]) < limit && std::abs(v[1]) < limit && std::abs(v[2]) < limit;
}

/// Parts of the range that are spaced unevenly, so that no symmetry of a curve lets them agree by chance.
double unevenPart(int i) {
    // The parts come out near 0.023, 0.105, 0.279, 0.489, 0.414, 0.511, 0.721, 0.895, 0.977, 0.998
    // and 1. The fourth and fifth are out of order, yet each triple i, i + 2, i + 4 that
    // circleOrLine takes still ascends, so the normals on one arc point the same way.
    constexpr double binomials[] = {10, 45, 120, 210, 252, 210, 120, 45, 10, 1, 0};
    const double part = binomials[i] / std::sqrt(184755.0); // the sum of their squares
    return i < 4 ? part : 1 - part;
}

struct Circle {
    JtVec3d centre, normal;
    double radius = 0; // 0: a line
};

// A line needs three points nearly in a row that also lie on the chord, within 1% of its length.
// On a closed curve the chord has length 0, so it can't pass for a line.
std::optional<Circle> circleThrough(const JtVec3d& a, const JtVec3d& b, const JtVec3d& c,
                                    const JtVec3d& start, const JtVec3d& end, double size) {
    const JtVec3d first = b - a, second = c - a, normal = cross(first, second);
    const auto onChord = [&](const JtVec3d& p) {
        return length(p - start) + length(end - p) <= 1.01 * length(end - start);
    };
    if (length(normal) <= 1e-6 * size * size && onChord(a) && onChord(b) && onChord(c)) return Circle();
    // The vector from a to the centre. For a = (0, 0), b = (1, 0), c = (0, 1) it is (0.5, 0.5),
    // with radius 0.707. Points in a row that failed the test above divide by zero or nearly so;
    // isnormal refuses zero, infinity and NaN.
    const JtVec3d out =
        cross(dot(first, first) * second - dot(second, second) * first, normal) * (0.5 / dot(normal, normal));
    if (!std::isnormal(length(out))) return {};
    return Circle{a + out, unit(normal), length(out)};
}

std::optional<Circle> circleOrLine(const Samples& at, const JtVec3d& start, const JtVec3d& end, double size) {
    const std::optional<Circle> first = circleThrough(at[0], at[2], at[4], start, end, size);
    // With the first, six triples are compared. A line has radius 0 and no unit normal, so a mix
    // of lines and circles is refused.
    for (int i = 1; i < 6 && first; ++i) {
        const std::optional<Circle> next = circleThrough(at[i], at[i + 2], at[i + 4], start, end, size);
        if (!next || !within(next->normal - first->normal, agreement) ||
            std::abs(next->radius - first->radius) >= agreement * size)
            return {};
    }
    return first;
}

/// By elimination with the largest pivot.
double determinant(std::array<std::array<double, 5>, 5> m) {
    double product = 1;
    for (int c = 0; c < 5 && product != 0; ++c) {
        const auto pivot = std::ranges::max_element(m.begin() + c, m.end(), {},
                                                    [&](const auto& row) { return std::abs(row[c]); });
        // Swapping two rows flips the sign of a determinant. The comma keeps both steps under the
        // if.
        if (pivot != m.begin() + c) std::swap(*pivot, m[c]), product = -product;
        product *= m[c][c];
        // Column c comes last because m[r][c] is part of the factor for the whole row. A pivot of
        // 0 makes product 0 and ends the loop before it would be a divisor.
        for (int r = c + 1; r < 5 && product != 0; ++r)
            for (int k = 4; k >= c; --k) m[r][k] -= m[c][k] * m[r][c] / m[c][c];
    }
    return product;
}

struct Ellipse {
    JtVec3d centre, normal, axis;
    double major, minor;
};

/// The normal of a plane polygon, by the way its first corner turns.
std::optional<JtVec3d> normalOf(const std::array<JtVec3d, 5>& p) {
    JtVec3d sum;
    for (int i = 0; i < 5; ++i) {
        const JtVec3d turn = cross(unit(p[(i + 1) % 5] - p[i]), unit(p[(i + 2) % 5] - p[(i + 1) % 5]));
        // The first corner sets the sign, as sum is still zero; later ones are flipped to match. A
        // corner that hardly turns, or a normal that strays from the mean so far, means no usable
        // plane polygon.
        const JtVec3d normal = unit(dot(turn, sum) < 0 ? -turn : turn);
        if (within(turn, 0.0002) || (i > 0 && !within(normal - unit(sum), 0.0002))) return {};
        sum += normal;
    }
    return unit(sum);
}

std::optional<Ellipse> ellipseThrough(const std::array<JtVec3d, 5>& p) {
    const std::optional<JtVec3d> normal = normalOf(p);
    if (!normal) return {};
    const JtVec3d origin = (p[0] + p[1] + p[2] + p[3] + p[4]) * 0.2;
    // The helper axis must not be nearly parallel to the normal. For the normal (0, 0, 1) this
    // gives yDir (0, 1, 0) and xDir (1, 0, 0).
    const JtVec3d yDir = unit(
                      cross(*normal, std::abs((*normal)[0]) < 0.9 ? JtVec3d(1, 0, 0) : JtVec3d(0, 1, 0))),
                  xDir = cross(yDir, *normal);
    // a x^2 + b x y + c y^2 + d x + e y + f = 0: the coefficients are the minors of the five equations.
    std::array<double, 6> conic;
    for (int left = 0; left < 6; ++left) {
        std::array<std::array<double, 5>, 5> minor;
        for (int r = 0; r < 5; ++r) {
            const double x = dot(p[r] - origin, xDir), y = dot(p[r] - origin, yDir),
                         row[] = {x * x, x * y, y * y, x, y, 1};
            // Skips column left: for left = 2 the columns are 0, 1, 3, 4 and 5.
            for (int c = 0; c < 5; ++c) minor[r][c] = row[c + (c >= left)];
        }
        conic[left] = left % 2 ? -determinant(minor) : determinant(minor);
    }
    // Scales the equation so that a + c = 1, which the radii below rely on. The sum is kept in
    // trace because the loop overwrites its terms.
    for (const double trace = conic[0] + conic[2]; double& coefficient : conic) coefficient /= trace;
    const auto [a, b, c, d, e, f] = conic;
    // For x^2/4 + y^2 = 1 the scaled values are a = 0.2, c = 0.8, f = -0.8. The discriminant is
    // 0.64, spread 0.6 and level 0.8, so the radii are sqrt(1.6 / 0.4) = 2 and sqrt(1.6 / 1.6) =
    // 1. A discriminant that is not positive, or NaN, means no ellipse.
    const double discriminant = 4 * a * c - b * b, spread = std::hypot(a - c, b);
    if (!(discriminant > 1e-12)) return {};
    const double x = (b * e - 2 * c * d) / discriminant, y = (b * d - 2 * a * e) / discriminant;
    const double level = -(f + (d * x + e * y) / 2), angle = std::atan2(-b, c - a) / 2;
    if (!(level > 0)) return {};
    return Ellipse{origin + x * xDir + y * yDir, *normal, std::cos(angle) * xDir + std::sin(angle) * yDir,
                   std::sqrt(2 * level / (1 - spread)), std::sqrt(2 * level / (1 + spread))};
}

std::optional<Ellipse> ellipseOf(const Samples& at, double size) {
    // Sample 10 is left out: on a closed curve it falls on sample 0.
    const auto a = ellipseThrough({at[0], at[2], at[4], at[6], at[8]}),
               b = ellipseThrough({at[1], at[3], at[5], at[7], at[9]});
    if (!a || !b || std::abs(a->major - b->major) >= agreement * size ||
        std::abs(a->minor - b->minor) >= agreement * size)
        return {};
    // An axis or normal may come out with either sign, so one is flipped where needed before the
    // two are averaged.
    const auto mean = [](const JtVec3d& u, const JtVec3d& v) { return unit(dot(u, v) < 0 ? u - v : u + v); };
    const JtVec3d axis = mean(a->axis, b->axis);
    // The double cross product takes out whatever part of the mean normal lies along the axis, so
    // the two are at right angles.
    return Ellipse{(a->centre + b->centre) * 0.5, unit(cross(cross(axis, mean(a->normal, b->normal)), axis)),
                   axis, (a->major + b->major) / 2, (a->minor + b->minor) / 2};
}

} // namespace

int VorAnalyticCurve::getCurve(VorXYZCurve* xyzCurve, VorAnalyticCurve*& aCurve) {
    Call call(className, "getCurve");
    if (call) {
        call.in("xyzCurve", xyzCurve);
        call.out("aCurve", aCurve);
    }
    aCurve = nullptr;
    const auto core = coreOf(xyzCurve);
    double range[2];
    JtVec3d first, last;
    Samples uneven, even;
    if (!core || !core->getParamRange(range) || !core->getEndPoints(first, last)) return call.status(0);
    for (int i = 0; i <= 10; ++i)
        if (!core->evaluate(std::lerp(range[0], range[1], unevenPart(i)), uneven[i]) ||
            !core->evaluate(std::lerp(range[0], range[1], i / 10.0), even[i]))
            return call.status(0);

    JtBox3d box;
    for (const JtVec3d& p : even) box.extend(p);
    const double size = std::min(box.diagonal(), 1.0);
    using F = VorEntityFactory;
    const VorEntityPtr<VorPoint> start = newPoint(first), end = newPoint(last);
    const char* failure = nullptr;
    // Circles go first, because a circle would also pass as an ellipse with equal radii.
    if (std::optional<Circle> circle = circleOrLine(uneven, first, last, size);
        circle && circle->radius == 0) {
        aCurve = F::createLineCurve(start, end);
    } else if (circle) {
        aCurve =
            F::createCircleCurve(start, end, VorEntityPtr(newPoint(circle->centre)), circle->normal.data());
        failure = "Unable to create VorCircleCurve\n";
    } else if (std::optional<Ellipse> e = ellipseOf(even, size)) {
        aCurve = F::createEllipseCurve(start, end, VorEntityPtr(newPoint(e->centre)), e->major, e->minor,
                                       e->normal.data(), e->axis.data());
        failure = "Unable to create VorEllipseCurve\n";
    }
    // The caller gets a reference of its own.
    if (aCurve) aCurve->ref();
    if (aCurve || !failure) return call.status(1);
    post(VorInfo::VorERROR, failure);
    return call.status(0);
}
