/*
 * Makes new normals for a strip mesh corner by corner. Corners are matched by position, so that
 * edges pair up even between different records, and the corners on both sides of a smooth edge are
 * united into fans. Each fan adds up the normals of its faces, and each pair of old record and fan
 * becomes one record of a new mesh. Throughout, corners and edges share their numbers: c belongs
 * to triangle c / 3, and edge c starts at corner c.
 */
#include <quill/tarn/mesh/records/VertexNormals.h>

#include <quill/tarn/base/FirstEqual.h>
#include <quill/tarn/mesh/PairEdges.h>
#include <quill/tarn/mesh/strips/TriangleList.h>

#include <cmath>
#include <numbers>
#include <numeric>

namespace Jt {
namespace {

/// One number for each place, in place of the records there.
Array<unsigned> placesOf(const Array<unsigned>& records, const float* coords) {
    const auto at = [&](unsigned corner) { return JtVec3f::from(coords + 3 * std::size_t(records[corner])); };
    FirstEqual firstAt(
        [&](unsigned corner) {
            const JtVec3f p = at(corner) + JtVec3f(0, 0, 0); // both zeros are one place
            return hashPlace(std::bit_cast<std::uint32_t>(p[0]), std::bit_cast<std::uint32_t>(p[1]),
                             std::bit_cast<std::uint32_t>(p[2]));
        },
        [&](unsigned a, unsigned b) { return at(a) == at(b); });
    Array<unsigned> places(records.size());
    for (unsigned corner = 0; corner < places.size(); ++corner) places[corner] = firstAt(corner);
    return places;
}

/// Corners that share a normal, each set told by one of them.
class SmoothFans {
  public:
    explicit SmoothFans(std::size_t corners) : _above(corners) {
        std::iota(_above.begin(), _above.end(), 0u);
    }
    // Shortens the way while it climbs, by letting corners skip a link; so even a lookup writes to
    // _above.
    unsigned operator()(unsigned corner) {
        while (_above[corner] != corner) corner = _above[corner] = _above[_above[corner]];
        return corner;
    }
    void unite(unsigned a, unsigned b) {
        a = (*this)(a), b = (*this)(b);
        // Links lead to the lower number, so a set is told by its lowest corner, whatever the
        // order of the calls.
        _above[std::max(a, b)] = std::min(a, b);
    }

  private:
    Array<unsigned> _above;
};

/// Of the triangle at one of its corners, in its plane.
float angleAt(const JtVec3f& corner, const JtVec3f& next, const JtVec3f& previous) {
    // atan2 needs no unit vectors: for sides (2,0,0) and (0,3,0) it gets 6 and 0, a right angle.
    const JtVec3f a = next - corner, b = previous - corner;
    return std::atan2(length(cross(a, b)), dot(a, b));
}

} // namespace

SharedPtr<JtTopoMesh> withNormals(const JtTopoMesh& mesh, float creaseAngle) {
    if (mesh.primType() != JtTopoMesh::tTriStrips) return nullptr;
    TriangleList triangles(mesh);
    if (triangles.size() == 0) return nullptr;
    Array<unsigned>& records = triangles.corners;
    const float* coords = mesh.vtxRecPool()->arrays().coords.data();
    const auto at = [&](unsigned corner) { return JtVec3f::from(coords + 3 * std::size_t(records[corner])); };

    Array<JtVec3f> faces(triangles.size());
    for (unsigned t = 0; t < faces.size(); ++t)
        faces[t] = unit(cross(at(3 * t + 1) - at(3 * t), at(3 * t + 2) - at(3 * t)));

    SmoothFans fans(records.size());
    const Array<unsigned> opposite = pairEdges(placesOf(records, coords));
    // The cosine falls as the angle grows: 60 degrees give 0.5, and faces 45 degrees apart, at
    // 0.707, are smooth. The small allowance below keeps flat neighbours smooth at a crease of 0
    // when rounding takes their product just under 1.
    const float crease = std::cos(std::clamp(creaseAngle, 0.0f, 180.0f) * std::numbers::pi_v<float> / 180);
    for (unsigned edge = 0; edge < opposite.size(); ++edge) {
        const unsigned other = opposite[edge];
        if (other == none || other < edge || !(dot(faces[edge / 3], faces[other / 3]) >= crease - 1e-6f))
            continue;
        // Two edges that meet run in opposite directions, so the start of one lies at the end of
        // the other.
        fans.unite(edge, nextEdge(other));
        fans.unite(nextEdge(edge), other);
    }
    Array<JtVec3f> normals;
    normals.resize(records.size(), JtVec3f());
    // Weighted by angle, a flat side counts the same however it is cut: two corners of 45 degrees
    // add as much as one of 90. The sum stands only at the corner that tells the set.
    for (unsigned corner = 0; corner < records.size(); ++corner)
        normals[fans(corner)] +=
            angleAt(at(corner), at(nextEdge(corner)), at(prevEdge(corner))) * faces[corner / 3];

    // A record of its own for each normal at each record.
    FirstEqual firstOf(
        [&](unsigned corner) { return records[corner] | std::uint64_t(fans(corner)) << 32; },
        [&](unsigned a, unsigned b) { return records[a] == records[b] && fans(a) == fans(b); });
    Array<unsigned> numbers(records.size()), sources;
    Array<float> newNormals;
    // A record used in two fans is split: the first corner of each pair of record and fan adds an
    // entry to sources and to newNormals, which stay in step, and later corners take over its
    // number.
    for (unsigned corner = 0; corner < records.size(); ++corner) {
        const unsigned first = firstOf(corner);
        if (first != corner) {
            numbers[corner] = numbers[first];
            continue;
        }
        numbers[corner] = unsigned(sources.size());
        sources.push_back(records[corner]);
        const JtVec3f normal = unit(normals[fans(corner)]);
        newNormals.append(normal.data(), 3);
    }
    const SharedPtr<JtTopoMesh> result = make<JtTriStripTopoMesh>(mesh.bindings() | Bindings::tNormals);
    unsigned first;
    if (!result->vtxRecPool()->addVtxRecords(first, *mesh.vtxRecPool(), sources)) return nullptr;
    TopoMeshInternals view;
    result->_acquireInternals(view);
    std::copy(newNormals.begin(), newNormals.end(), view.normals);
    result->_releaseInternals(view);
    // `records` refers to triangles.corners, so this gives the triangles their new numbers. It has
    // to come before prims(), and after the last use of firstOf, which compares the old ones.
    records.swap(numbers);
    return result->adopt(triangles.prims()) ? result : nullptr;
}

} // namespace Jt
