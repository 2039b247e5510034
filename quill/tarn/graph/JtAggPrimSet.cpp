/*
 * Stores simple solids by their measures and turns them into triangle strips when somebody asks
 * for a mesh, a triangle count or bounds. The add() overloads check the kind, and topoMesh() hands
 * the stored solids one by one to SolidMesh, where flat faces, cylinder sides and sphere bands all
 * end in strip(). Nothing is cached: the count and the bounds go through topoMesh() as well, so
 * each such call builds the whole mesh again.
 */
#include <quill/tarn/graph/JtAggPrimSet.h>

#include <cmath>
#include <numbers>

const JtVec3f JtAggPrimSet::_defaultColor;

bool JtAggPrimSet::Primitive::operator==(const Primitive& o) const {
    return kind == o.kind && origin == o.origin && std::equal(vectors, vectors + 3, o.vectors) &&
           std::equal(scalars, scalars + 2, o.scalars) && color == o.color;
}

// The overloads below end here, so this range check guards the list. SolidMesh::add() has no
// default branch: a kind outside 0 to 4 would be stored but give no triangles.
bool JtAggPrimSet::add(const Primitive& primitive) {
    if (primitive.kind < BOX || primitive.kind > TRI_PRISM) return false;
    _primitives.push_back(primitive);
    return true;
}
// The kind is tested before anything is stored, so a BOX given with a radius returns false and
// leaves the list as it was.
bool JtAggPrimSet::add(int kind, const JtVec3f& origin, float radius, const JtVec3f& color) {
    return kind == SPHERE && add(Primitive{kind, origin, {}, {radius}, color});
}
bool JtAggPrimSet::add(int kind, const JtVec3f& origin, const JtVec3f& axis, float base, float top,
                       const JtVec3f& color) {
    return kind == CYLINDER && add(Primitive{kind, origin, {axis}, {base, top}, color});
}
bool JtAggPrimSet::add(int kind, const JtVec3f& origin, const JtVec3f& a, const JtVec3f& b, const JtVec3f& c,
                       const JtVec3f& color) {
    return (kind == BOX || kind == PYRAMID || kind == TRI_PRISM) &&
           add(Primitive{kind, origin, {a, b, c}, {}, color});
}

// Keeps an index, not a pointer, so solids added during the walk are reached too. A pointer
// returned earlier may dangle after such an add(), because the vector can move its elements.
const JtAggPrimSet::Primitive* JtAggPrimSet::Iterator::next() {
    return _at < _set->_primitives.size() ? &_set->_primitives[_at++] : nullptr;
}

bool JtAggPrimSet::setBindings(std::uint64_t bindings) {
    _bindings = bindings;
    return true;
}

namespace {

constexpr int segments = 24; // of a full circle

struct Point {
    JtVec3f position, normal;
};

/// Adds the strips of one solid after the other.
class SolidMesh {
  public:
    SolidMesh(JtTopoMesh& mesh) : _mesh(mesh) {}

    void add(const JtAggPrimSet::Primitive& p) {
        _color = p.color;
        const JtVec3f &o = p.origin, &a = p.vectors[0], &b = p.vectors[1], &c = p.vectors[2];
        switch (p.kind) {
        case JtAggPrimSet::BOX:
            // Corners 0 to 3 go round the face at the origin, and 4 to 7 are the same four moved
            // by c, so corner 6 is corner 2 plus c.
            return polyhedron(
                {o, o + a, o + a + b, o + b, o + c, o + a + c, o + a + b + c, o + b + c},
                {{0, 1, 2, 3}, {4, 5, 6, 7}, {0, 1, 5, 4}, {1, 2, 6, 5}, {2, 3, 7, 6}, {3, 0, 4, 7}});
        case JtAggPrimSet::PYRAMID:
            // The apex is o + c, so c is measured from the origin corner and not from the middle
            // of the base.
            return polyhedron({o, o + a, o + a + b, o + b, o + c},
                              {{0, 1, 2, 3}, {0, 1, 4}, {1, 2, 4}, {2, 3, 4}, {3, 0, 4}});
        case JtAggPrimSet::TRI_PRISM:
            // Here a and b span the triangle, and c moves it to the opposite end.
            return polyhedron({o, o + a, o + b, o + c, o + a + c, o + b + c},
                              {{0, 1, 2}, {3, 4, 5}, {0, 1, 4, 3}, {1, 2, 5, 4}, {2, 0, 3, 5}});
        case JtAggPrimSet::CYLINDER:
            return cylinder(o, a, p.scalars[0], p.scalars[1]);
        case JtAggPrimSet::SPHERE:
            return sphere(o, p.scalars[0]);
        }
    }

  private:
    void strip(const std::vector<Point>& points) {
        std::vector<float> positions, normals, colors;
        for (const Point& point : points) {
            positions.insert(positions.end(), point.position.data(), point.position.data() + 3);
            normals.insert(normals.end(), point.normal.data(), point.normal.data() + 3);
            colors.insert(colors.end(), _color.data(), _color.data() + 3);
        }
        _mesh.addPrimitive(0, unsigned(points.size()), positions.data(), normals.data(), colors.data());
    }

    /// A convex face as one strip, to and fro between its two sides.
    void face(std::vector<JtVec3f> ring, const JtVec3f& normal) {
        // Turns the ring round when its winding disagrees with the normal, so that the corners run
        // counter-clockwise seen from the side the normal points to.
        if (dot(cross(ring[1] - ring[0], ring[2] - ring[0]), normal) < 0)
            std::reverse(ring.begin(), ring.end());
        std::vector<Point> points{{ring[0], normal}};
        // Takes corners alternately from the front and the back of the ring: four corners come out
        // as 0, 1, 3, 2 and five as 0, 1, 4, 2, 3.
        for (std::size_t low = 1, high = ring.size() - 1; low <= high;) {
            points.push_back({ring[low++], normal});
            if (low <= high) points.push_back({ring[high--], normal});
        }
        strip(points);
    }

    void polyhedron(const std::vector<JtVec3f>& corners, const std::vector<std::vector<int>>& faces) {
        // The mean of the corners lies inside a convex solid. A normal that points towards it is
        // flipped below, so normals face outwards whether the edge vectors are right-handed or
        // left-handed.
        JtVec3f centre;
        for (const JtVec3f& corner : corners) centre += corner * (1.0f / float(corners.size()));
        for (const std::vector<int>& indices : faces) {
            std::vector<JtVec3f> ring;
            for (int i : indices) ring.push_back(corners[std::size_t(i)]);
            const JtVec3f normal = unit(cross(ring[1] - ring[0], ring[2] - ring[0]));
            face(ring, dot(normal, ring[0] - centre) < 0 ? -normal : normal);
        }
    }

    void cylinder(const JtVec3f& base, const JtVec3f& axis, float baseRadius, float topRadius) {
        const JtVec3f up = unit(axis);
        // The helper direction must not be nearly parallel to the axis, or the cross product would
        // be close to zero. The y direction steps in once the axis leans to x by 0.9 or more.
        const JtVec3f x = unit(cross(up, std::abs(up[0]) < 0.9f ? JtVec3f(1, 0, 0) : JtVec3f(0, 1, 0)));
        const JtVec3f y = cross(up, x);
        const float height = length(axis), slope = baseRadius - topRadius;
        std::vector<Point> side;
        std::vector<JtVec3f> lower, upper;
        for (int i = 0; i <= segments; ++i) {
            // The modulo makes step 24 use angle 0 again, so the seam closes on exactly the same
            // points, without a rounding gap.
            const double angle = 2 * std::numbers::pi * (i % segments) / segments;
            const JtVec3f out = x * float(std::cos(angle)) + y * float(std::sin(angle));
            // Tilts the normal by the taper. With radii 2 and 1 and height 1 the slope is 1, so it
            // points equally outwards and upwards, at right angles to the side.
            const JtVec3f normal = unit(out * height + up * slope);
            side.push_back({base + axis + out * topRadius, normal});
            side.push_back({base + out * baseRadius, normal});
            // The caps need each rim corner once, so the closing repeat goes into the side strip
            // only.
            if (i == segments) break;
            lower.push_back(base + out * baseRadius);
            upper.push_back(base + axis + out * topRadius);
        }
        strip(side);
        // A radius of 0 makes a cone, whose rim is a single point and has no face to add.
        if (baseRadius > 0) face(lower, -up);
        if (topRadius > 0) face(upper, up);
    }

    void sphere(const JtVec3f& centre, float radius) {
        const auto at = [&](int ring, int i) {
            // With 24 segments there are 12 bands of 15 degrees each, from the pole at ring 0 to
            // the opposite one at ring 12. At ring 0 all points coincide, so some triangles there
            // have no extent.
            const double polar = std::numbers::pi * ring / (segments / 2);
            const double angle = 2 * std::numbers::pi * (i % segments) / segments;
            const JtVec3f out(float(std::sin(polar) * std::cos(angle)),
                              float(std::sin(polar) * std::sin(angle)), float(std::cos(polar)));
            return Point{centre + out * radius, out};
        };
        for (int ring = 0; ring < segments / 2; ++ring) {
            std::vector<Point> band;
            for (int i = 0; i <= segments; ++i) {
                band.push_back(at(ring, i));
                band.push_back(at(ring + 1, i));
            }
            strip(band);
        }
    }

    JtTopoMesh& _mesh;
    JtVec3f _color;
};

} // namespace

Jt::SharedPtr<JtTopoMesh> JtAggPrimSet::topoMesh() const {
    const auto mesh = Jt::make<JtTriStripTopoMesh>(_bindings);
    SolidMesh solids(*mesh);
    for (const Primitive& primitive : _primitives) solids.add(primitive);
    return mesh;
}

int JtAggPrimSet::numTriangles() const { return int(topoMesh()->numAtoms()); }

// Measures the triangles through a temporary strip set, so a sphere's area comes out a little
// below the exact one.
void JtAggPrimSet::ownBounds(Bounds& bounds, bool withArea) const {
    JtTriStripSet set;
    set.setTopoMesh(topoMesh());
    bounds.box = set.bBox();
    if (withArea) bounds.area = set.area();
}
