/*
 * Builds a convex solid around all that is seen below a node, from a list of face normals.
 * enclosure moves one plane for each normal out to the farthest point, cuts each plane's face out
 * of a large square with all the other planes, and adds the faces as strips to one new set with
 * the main material. The two simplifiers differ only in their normals: the box takes the six axis
 * directions, the hull those its Add methods have collected before simplify is called.
 */
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/graph/simplify/SeenTriangles.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>

#include <array>
#include <cmath>

// Solids that enclose a shape: its hull and its box, both cut out by planes of fixed directions.

namespace {

using Polygon = std::vector<JtVec3d>;

// The offset starts at the lowest number, so that the first point replaces it. above is a true
// distance only for a normal of unit length, which enclosure sees to.
struct Plane {
    JtVec3d normal;
    double offset = -std::numeric_limits<double>::max();
    double above(const JtVec3d& point) const { return dot(normal, point) - offset; }
};

/// The part of a convex polygon below a plane. Points in the plane stay, where its own neighbours touch it.
Polygon cut(const Polygon& polygon, const Plane& plane, double tolerance) {
    Polygon below;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const JtVec3d &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        const double heightA = plane.above(a), heightB = plane.above(b);
        if (heightA <= tolerance) below.push_back(a);
        // The edge crosses the plane: heights of 1 and -3 put the new point a quarter of the way
        // from a to b. The heights lie on different sides of the tolerance, so their difference
        // isn't 0.
        if ((heightA <= tolerance) != (heightB <= tolerance))
            below.push_back(a + (b - a) * (heightA / (heightA - heightB)));
    }
    return below;
}

double areaOf(const Polygon& polygon) {
    JtVec3d sum;
    // Sums the triangles that fan out from the first point as vectors; fewer than three points add
    // nothing.
    for (std::size_t i = 2; i < polygon.size(); ++i)
        sum += cross(polygon[i - 1] - polygon[0], polygon[i] - polygon[0]);
    return length(sum) / 2;
}

Polygon faceOf(const std::vector<Plane>& planes, std::size_t face, const JtBox3d& box) {
    // The centre of the box, dropped onto the plane. The square around it reaches two box
    // diagonals to each side.
    const JtVec3d n = planes[face].normal, centre = box.centre() - n * planes[face].above(box.centre());
    // The axis is chosen by n so that the two are never nearly parallel, where the cross product
    // would have no usable length.
    const JtVec3d u =
        unit(cross(std::abs(n[0]) < 0.5 ? JtVec3d(1, 0, 0) : JtVec3d(0, 1, 0), n)) * (2 * box.diagonal());
    const JtVec3d v = cross(n, u);
    // Counterclockwise as seen from where the normal points. cut keeps this order, and addFace
    // takes the winding of its strip from it.
    Polygon polygon{centre - u - v, centre + u - v, centre + u + v, centre - u + v};
    for (std::size_t i = 0; i < planes.size() && !polygon.empty(); ++i)
        if (i != face) polygon = cut(polygon, planes[i], 1e-9 * box.diagonal());
    return polygon;
}

void addFace(JtTopoMesh& mesh, const Polygon& polygon, const JtVec3d& normal) {
    std::vector<float> coords, normals;
    for (std::size_t i = 0; i < polygon.size(); ++i) { // to and fro, as a strip goes
        // Five points go in the order 0, 1, 4, 2, 3, so the first triangle is wound like the
        // polygon. The remainder turns the 5 that i = 0 gives into 0.
        const JtVec3d& point = polygon[i % 2 ? (i + 1) / 2 : (polygon.size() - i / 2) % polygon.size()];
        for (int k = 0; k < 3; ++k) {
            coords.push_back(float(point[k]));
            normals.push_back(float(normal[k]));
        }
    }
    mesh.addPrimitive(0, unsigned(polygon.size()), coords.data(), normals.data());
}

/// The material of the largest shape below a node, for all that takes its place.
Jt::SharedPtr<JtAttribute> mainMaterial(const JtNode& node) {
    Jt::SharedPtr<JtAttribute> material;
    int most = 0;
    const auto visit = [&](const auto& self, const JtNode& node) -> void {
        // A larger shape without a material of its own clears the one found before, so the answer
        // can be null. Of equally large shapes the first counts.
        if (const auto* shape = Jt::as<JtShape>(&node); shape && shape->numTriangles() > most) {
            most = shape->numTriangles();
            const auto found =
                std::find_if(node.attributes().begin(), node.attributes().end(), [](const auto& attribute) {
                    return attribute->isA(Jt::Material::classTypeID());
                });
            material = found == node.attributes().end() ? nullptr : *found;
        }
        for (const Jt::SharedPtr<JtNode>& child : node.children()) self(self, *child);
    };
    visit(visit, node);
    if (!material || material->paletteIndex() == JtAttribute::noPalette) return material;
    // Cloned before the change, as the attribute still belongs to the source.
    material = material.clone();
    material->setPaletteIndex(JtAttribute::noPalette); // it stood for some faces of the shape
    return material;
}

/// The smallest solid with these face normals around everything below the node; null when there is nothing.
Jt::SharedPtr<JtNode> enclosure(const Jt::SharedPtr<JtNode>& node, const std::vector<JtVec3f>& normals) {
    if (!node) return nullptr;
    JtBox3d box;
    std::vector<Plane> planes;
    for (const JtVec3f& normal : normals) planes.push_back({unit(JtVec3d(normal))});
    Jt::forEachSeenTriangle(*node, [&](const JtVec3f* points) {
        for (int i = 0; i < 3; ++i) {
            const JtVec3d point(points[i]);
            // One coordinate that isn't finite makes the sum so too. The rest of that triangle is
            // then skipped, to keep it out of the box and the offsets.
            if (!std::isfinite(point[0] + point[1] + point[2])) return;
            box.extend(point);
            for (Plane& plane : planes) plane.offset = std::max(plane.offset, dot(plane.normal, point));
        }
    });
    if (!box.valid()) return nullptr;

    const auto set = Jt::make<JtTriStripSet>(Jt::Bindings::tCoords | Jt::Bindings::tNormals);
    // A plane that only touches the solid at an edge or a corner leaves a polygon of almost no
    // area. The limit grows with the squared diagonal of the box: 1e-10 for a diagonal of 10.
    for (std::size_t i = 0; i < planes.size(); ++i)
        if (const Polygon face = faceOf(planes, i, box);
            areaOf(face) > 1e-12 * dot(box.extent(), box.extent()))
            addFace(*set->topoMesh(), face, planes[i].normal);
    // Also the outcome when there are no normals at all.
    if (set->numPrims() == 0) return nullptr;
    if (const auto material = mainMaterial(*node)) set->appendAttribute(material);
    return set;
}

/// Adds the directions from a cube's centre in which so many of the three numbers aren't 0.
void addDirections(std::vector<JtVec3f>& normals, int numbers) {
    for (const float x : {-1.0f, 0.0f, 1.0f})
        for (const float y : {-1.0f, 0.0f, 1.0f})
            for (const float z : {-1.0f, 0.0f, 1.0f}) {
                const JtVec3f normal(x, y, z);
                // With components of -1, 0 and 1 the squared length counts those that aren't 0,
                // which gives 6, 12 or 8 directions for 1, 2 or 3. Those already listed are
                // skipped, or a repeated call would build the same face twice.
                if (int(dot(normal, normal)) == numbers &&
                    std::find(normals.begin(), normals.end(), normal) == normals.end())
                    normals.push_back(normal);
            }
}

} // namespace

bool JtHullSimplifier::AddCubeFacePlanes() { return addDirections(_normals, 1), true; }
bool JtHullSimplifier::AddCubeEdgePlanes() { return addDirections(_normals, 2), true; }
bool JtHullSimplifier::AddCubeVertexPlanes() { return addDirections(_normals, 3), true; }

bool JtHullSimplifier::simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) {
    return Jt::guarded([&] { return bool(result = enclosure(source, _normals)); });
}

bool JtBBoxSimplifier::simplify(const Jt::SharedPtr<JtNode>& source, Jt::SharedPtr<JtNode>& result) {
    std::vector<JtVec3f> normals;
    addDirections(normals, 1);
    return Jt::guarded([&] { return bool(result = enclosure(source, normals)); });
}
