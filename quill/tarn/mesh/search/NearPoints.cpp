/*
 * Joins points of a strip mesh that lie close together and drops the triangles that collapse by
 * it. Representatives leads each point to an earlier one within the distance or keeps it as a new
 * one. Triangles are tested by these places but keep their own records, so records in one place
 * can still differ in normals or colours. Coordinates change only in the new mesh, after its
 * records have been copied.
 */
#include <quill/tarn/mesh/search/NearPoints.h>

#include <quill/tarn/base/FirstEqual.h>
#include <quill/tarn/mesh/PairEdges.h>
#include <quill/tarn/mesh/strips/TriangleList.h>

#include <array>
#include <cmath>
#include <unordered_map>

namespace Jt {
namespace {

/// Points that stand for all that lie near them. Each cell of a grid, twice the distance wide, lists its own;
/// so a point has to look into eight cells.
class Representatives {
  public:
    explicit Representatives(float distance) : _distance(distance) {}

    // Takes the first point found near enough, not the nearest, so the order of calls matters:
    // with distance 1, points at 0, 0.8 and 1.6 on a line give the first for the second, but a new
    // one for the third.
    unsigned of(const JtVec3f& point) {
        std::array<std::int64_t, 3> cell, side;
        for (std::size_t k = 0; k < 3; ++k) {
            const double at = double(point[int(k)]) / (2 * double(_distance)), floor = std::floor(at);
            // What isn't finite, as after dividing by a distance of 0, goes to cell 0. The clamp
            // stays within 64 bits, with room for the step to a neighbour.
            cell[k] = std::isfinite(floor) ? std::int64_t(std::clamp(floor, -9e18, 9e18)) : 0;
            // With distance 1 a cell is 2 wide: 2.5 lies in the lower half of cell 1, and its
            // reach from 1.5 to 3.5 touches only cell 0 besides.
            side[k] = at - floor < 0.5 ? -1 : 1;
        }
        for (unsigned corner = 0; corner < 8; ++corner) {
            const auto found =
                _cells.find({cell[0] + (corner & 1 ? side[0] : 0), cell[1] + (corner & 2 ? side[1] : 0),
                             cell[2] + (corner & 4 ? side[2] : 0)});
            if (found == _cells.end()) continue;
            for (unsigned i = found->second; i != none; i = _points[i].next)
                if (length(_points[i].at - point) <= _distance) return i;
        }
        // The new point becomes the head of its cell's list, with the former head as its next;
        // `first` then holds its index.
        unsigned& first = _cells.try_emplace(cell, none).first->second;
        _points.push_back({point, std::exchange(first, unsigned(_points.size()))});
        return first;
    }
    const JtVec3f& at(unsigned i) const { return _points[i].at; }

  private:
    struct Point {
        JtVec3f at;
        unsigned next;
    };
    struct HashCell {
        std::size_t operator()(const std::array<std::int64_t, 3>& cell) const {
            return mixBits(mixBits(mixBits(std::uint64_t(cell[0])) + std::uint64_t(cell[1])) +
                           std::uint64_t(cell[2]));
        }
    };
    float _distance;
    std::vector<Point> _points;
    std::unordered_map<std::array<std::int64_t, 3>, unsigned, HashCell> _cells;
};

} // namespace

SharedPtr<JtTopoMesh> withNearPointsJoined(const JtTopoMesh& mesh, float distance) {
    if (mesh.primType() != JtTopoMesh::tTriStrips) return nullptr;
    const TriangleList all(mesh);
    const float* coords = mesh.vtxRecPool()->arrays().coords.data();
    Representatives representatives(distance);
    Array<unsigned> places, newRecords, sources;
    places.resize(mesh.numVtxRecs(), none);
    newRecords.resize(mesh.numVtxRecs(), none);

    TriangleList kept;
    kept.numFaceGroups = all.numFaceGroups;
    auto group = all.groups.begin();
    // Relies on groups being ordered by their first triangle; the inner loop also steps over
    // groups that have none.
    for (unsigned t = 0; t < all.size(); ++t) {
        while (group + 1 != all.groups.end() && (group + 1)->firstPrim <= t) ++group;
        const unsigned* records = all.corners.data() + 3 * std::size_t(t);
        unsigned at[3];
        for (int k = 0; k < 3; ++k) {
            unsigned& place = places[records[k]];
            if (place == none)
                place = representatives.of(JtVec3f::from(coords + 3 * std::size_t(records[k])));
            at[k] = place;
        }
        if (!isProperTriangle(at)) continue;
        // Only records of kept triangles get a number, so the others aren't copied.
        for (int k = 0; k < 3; ++k)
            if (unsigned& record = newRecords[records[k]]; record == none) {
                record = unsigned(sources.size());
                sources.push_back(records[k]);
            }
        kept.add(group->number, newRecords[records[0]], newRecords[records[1]], newRecords[records[2]]);
    }
    if (kept.size() == 0) return nullptr;

    const SharedPtr<JtTopoMesh> result = make<JtTriStripTopoMesh>(mesh.bindings());
    unsigned first;
    if (!result->vtxRecPool()->addVtxRecords(first, *mesh.vtxRecPool(), sources)) return nullptr;
    TopoMeshInternals view;
    result->_acquireInternals(view);
    // Positions in sources serve as record indices here, which relies on the new mesh having no
    // records before these.
    for (unsigned i = 0; i < sources.size(); ++i)
        for (int k = 0; k < 3; ++k)
            view.coords[3 * std::size_t(i) + std::size_t(k)] = representatives.at(places[sources[i]])[k];
    result->_releaseInternals(view);
    return result->adopt(kept.prims()) ? result : nullptr;
}

} // namespace Jt
