/*
 * Tells whether a polygon in space crosses itself or another one, and whether it contains a point
 * or another polygon. The constructor stores points, box and plane, and the queries only read
 * them. The crossing tests look up sides by their enlarged boxes and pass just those candidates to
 * meet, while containment counts sides in a coordinate plane. Crossing and containment are
 * separate answers: a polygon wholly inside another crosses nothing.
 */
#include <quill/shapes/sets/PlanePolygon.h>

#include <quill/tarn/base/BoxIndex.h>

namespace quill {
namespace {

constexpr double eps = 1e-6;

// The parameter is a share of the segment's length, so the slack grows with it: 0.001 for a
// segment of length 1000.
bool isOnSegment(double t) { return -eps < t && t < 1 + eps; }

bool isNear(const JtVec3d& a, const JtVec3d& b) {
    for (int c = 0; c < 3; ++c)
        if (!(std::abs(a[c] - b[c]) < eps)) return false;
    return true;
}

bool isOn(const JtVec3d& p, const JtVec3d& a, const JtVec3d& b) {
    const JtVec3d d = b - a;
    // Too short to have a direction, so the segment counts as the point a.
    if (length(d) < eps) return isNear(a, p);
    for (int c = 0; c < 3; ++c) {
        // Dividing needs a coordinate that changes along the segment. From (0,0,0) to (4,0,0),
        // both (2,0,0) and (2,1,0) give t = 0.5, and isNear then turns the second away.
        if (!(std::abs(d[c]) > eps)) continue;
        const double t = (p[c] - a[c]) / d[c];
        return isOnSegment(t) && isNear(p, a + d * t);
    }
    return false;
}

/// Whether two segments meet, and where.
bool meet(const JtVec3d& p1, const JtVec3d& p2, const JtVec3d& q1, const JtVec3d& q2, JtVec3d& at) {
    // Start points are tried first, and crossesItself relies on the place this reports: for a side
    // and the next one it can be the vertex they share.
    at = p1;
    if (isOn(p1, q1, q2)) return true;
    at = q1;
    if (isOn(q1, p1, p2)) return true;
    const JtVec3d d1 = p2 - p1, d2 = q2 - q1;
    if (length(d1) < eps || length(d2) < eps) return false;

    // In the first coordinate plane in which they aren't parallel; the third coordinate has to agree.
    for (int i = 0; i < 3; ++i) {
        const int j = (i + 1) % 3, k = (i + 2) % 3;
        const double den = d2[j] * d1[i] - d1[j] * d2[i];
        if (!(std::abs(den) > eps) || (std::abs(d1[i]) <= eps && std::abs(d1[j]) <= eps)) continue;
        // For (0,0,0)-(4,4,0) and (0,4,0)-(4,0,0), den is -32, s is 0.5 and t is 0.5, so they meet
        // at (2,2,0).
        const double s = ((q1[i] - p1[i]) * d1[j] - (q1[j] - p1[j]) * d1[i]) / den;
        const double t =
            std::abs(d1[i]) > eps ? (s * d2[i] + q1[i] - p1[i]) / d1[i] : (s * d2[j] + q1[j] - p1[j]) / d1[j];
        at = p1 + d1 * t;
        // The first usable plane decides: lines that cross in it but differ in the third
        // coordinate pass each other in space.
        return isOnSegment(s) && isOnSegment(t) && std::abs(at[k] - (q1[k] + s * d2[k])) < eps;
    }
    return false;
}

JtBox3d grown(const JtBox3d& box, double margin) {
    JtBox3d larger = box;
    for (int c = 0; c < 3; ++c) larger.min[c] -= margin, larger.max[c] += margin;
    return larger;
}

} // namespace

PlanePolygon::PlanePolygon(const float* vertices, int count) {
    for (int i = 0; i < count; ++i) {
        _points.push_back(JtVec3d(JtVec3f::from(vertices + 3 * std::size_t(i))));
        _box.extend(_points.back());
    }
    // Fewer than three points span no plane; points and box are set all the same.
    if (count < 3) return;
    JtVec3d centre;
    for (int i = 0; i < count; ++i) {
        // Sums the triangles from point 0, so the dents of a concave outline cancel out. A unit
        // square gives (0,0,2), made (0,0,1) below. All points must be stored by now, as next
        // leads from the last back to the first.
        _normal += cross(_points[std::size_t(i)] - _points[0], next(i) - _points[0]);
        centre += _points[std::size_t(i)] * (1.0 / count);
    }
    _normal = unit(_normal);
    // Puts the plane through the mean of the points: a square at z = 5 facing up gets -5.
    _offset = -dot(_normal, centre);
}

JtBox3d PlanePolygon::reach() const { return grown(_box, 2 * eps); }

// Where two sides meet is told to a millionth of their lengths.
JtBox3d PlanePolygon::reachOfSide(int i) const {
    JtBox3d box;
    box.extend(point(i));
    box.extend(next(i));
    return grown(box, 2 * eps * (1 + box.diagonal()));
}

bool PlanePolygon::crossesItself() const {
    const int n = count();
    Jt::BoxIndex<JtBox3d, 3> sides;
    sides.addAll(std::size_t(n), [this](std::size_t i) { return reachOfSide(int(i)); });
    // Neighbouring sides always touch, so a meeting at the vertex they share is allowed. In a
    // polygon of 4, sides 0 and 1 share point 1, and sides 0 and 3 share point 0.
    const auto areApart = [&](int i, int j) { // i < j
        JtVec3d at;
        if (!meet(point(i), next(i), point(j), next(j), at)) return true;
        const bool follows = j == i + 1, closes = i == 0 && j == n - 1; // they share a vertex
        return (follows && length(at - point(j)) <= eps) || (closes && length(at - point(0)) <= eps);
    };
    bool crosses = false;
    // Each pair is tested once, with the smaller index first as areApart expects; a side also
    // finds itself, which i < j leaves out.
    for (int j = 1; j < n && !crosses; ++j)
        sides.find(reachOfSide(j), [&](std::size_t i) { crosses |= int(i) < j && !areApart(int(i), j); });
    return crosses;
}

bool PlanePolygon::crosses(const PlanePolygon& other) const {
    Jt::BoxIndex<JtBox3d, 3> sides;
    sides.addAll(std::size_t(count()), [this](std::size_t i) { return reachOfSide(int(i)); });
    bool crosses = false;
    JtVec3d at;
    for (int j = 0; j < other.count() && !crosses; ++j)
        sides.find(other.reachOfSide(j), [&](std::size_t i) {
            // A mere touch counts, even at a common vertex.
            crosses |= meet(point(int(i)), next(int(i)), other.point(j), other.next(j), at);
        });
    return crosses;
}

// Looks at vertices only, so the answer covers the whole of other just when the outlines don't
// cross. Without points it is true.
bool PlanePolygon::contains(const PlanePolygon& other) const {
    for (int i = 0; i < other.count(); ++i)
        if (!contains(other.point(i))) return false;
    return true;
}

/// Even-odd, in the coordinate plane that the polygon faces most.
bool PlanePolygon::contains(const JtVec3d& p) const {
    // Dropping the axis with the largest normal component keeps the flattened outline from
    // collapsing to a line. The distance of p from the plane isn't looked at.
    int drop = 0;
    for (int c = 1; c < 3; ++c)
        if (std::abs(_normal[c]) > std::abs(_normal[drop])) drop = c;
    const int x = (drop + 1) % 3, y = (drop + 2) % 3;
    bool inside = false;
    for (int i = 0; i < count(); ++i) {
        const JtVec3d& a = point(i);
        const JtVec3d b = next(i);
        // A side counts if its ends lie on different sides of p's height, which rules out a zero
        // divisor and counts a vertex at that height once. In the square from (0,0) to (4,4), the
        // point (1,2) has only the side at 4 to its right: one flip, so inside.
        if ((a[y] > p[y]) != (b[y] > p[y]) && p[x] < a[x] + (p[y] - a[y]) / (b[y] - a[y]) * (b[x] - a[x]))
            inside = !inside;
    }
    return inside;
}

} // namespace quill
