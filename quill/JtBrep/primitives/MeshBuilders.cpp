/*
 * Turns rows of points into indexed triangle strips, and chooses how finely arcs are divided. The
 * arc functions turn tolerances into a segment count and then into cosines and sines, from which
 * callers make points. The builders copy those points into the mesh and add strips whose indices
 * start at the vertex count found on entry, so many primitives can share one mesh. Indices have to
 * be pushed before endStrip(), and strips ended before endFace(), because both only extend running
 * totals.
 */
#include <quill/JtBrep/primitives/MeshBuilders.h>

#include <quill/JtBrep/primitives/AecPrimitive.h>
#include <quill/tarn/base/Tables.h>

#include <array>

namespace Jt {
namespace {

using Index = std::uint32_t;

/// One point of each row, in so many rings. Answers the points of a ring.
Index appendRings(Index rings, unsigned stride, bool reversed, PrimPoints points, const JtVec3d& normal,
                  PrimTessMesh& mesh) {
    // With 18 points, one ring and a stride of 3, the count is 6 and the points taken are 2, 5, 8
    // and so on, or 0, 3, 6 when reversed. A cap can thus use the points of a wall grid. The first
    // point of each ring is flagged, as its circle starts and ends there.
    const auto count = Index(points.size() / rings / stride);
    for (Index i = 0; i < rings * count; ++i)
        mesh.addVertex(points[std::size_t(i) * stride + (reversed ? 0 : stride - 1)], normal, i % count == 0);
    return count;
}

void appendFan(unsigned stride, bool reversed, PrimPoints points, const JtVec3d& normal, PrimTessMesh& mesh) {
    // `base` has to be read before appendRings() adds vertices; the declarators run from left to
    // right.
    const Index base = mesh.numVertices(), count = appendRings(1, stride, reversed, points, normal, mesh);
    mesh.indices.push_back(base);
    // Works inwards from both sides of the first point, which needs a convex outline. Six points
    // give 0, 1, 5, 2, 4, 3, and reversed 0, 5, 1, 4, 2, 3.
    for (Index i = 1, near = 1, far = count - 1; i < count; ++i)
        mesh.indices.push_back(base + ((i % 2 == 1) != reversed ? near++ : far--));
    mesh.endStrip(count);
    mesh.endFace(1);
}

void appendRing(unsigned stride, bool reversed, PrimPoints points, const JtVec3d& normal,
                PrimTessMesh& mesh) {
    const Index outer = mesh.numVertices(), count = appendRings(2, stride, reversed, points, normal, mesh);
    const Index inner = outer + count;
    // The single index at each end sets the winding and closes the ring. Three points a ring,
    // numbered 0 to 2 outside and 3 to 5 inside, give 0, 1, 4, 2, 5, 0, 3, 4: eight indices for
    // six triangles.
    mesh.indices.push_back(reversed ? inner : outer);
    for (Index i = 1; i <= count; ++i) {
        const Index at = reversed ? count - i : i % count;
        mesh.indices.insert(mesh.indices.end(), {outer + at, inner + at});
    }
    mesh.indices.push_back(reversed ? outer + count - 1 : inner + 1);
    mesh.endStrip(2 * count + 2);
    mesh.endFace(1);
}

void appendGrid(unsigned columns, bool closed, bool reversed, PrimPoints points, PrimPoints normals,
                PrimTessMesh& mesh) {
    const Index base = mesh.numVertices(), rows = Index(points.size() / columns), steps = rows + closed;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const std::size_t row = i / columns, column = i % columns;
        // A closed grid has its seam at row 0, so its last row isn't flagged.
        const bool corner =
            (column == 0 || column + 1 == columns) && (row == 0 || (!closed && row + 1 == rows));
        mesh.addVertex(points[i], normals[i], corner);
    }
    for (Index column = 0; column + 1 < columns; ++column) {
        for (Index step = 0; step < steps; ++step) {
            // Three closed rows are visited as 0, 1, 2, 0, or reversed as 0, 2, 1, 0, which flips
            // the winding. Reversal needs a closed grid, as it goes from row 0 straight to the
            // last row.
            const Index at = base + (reversed ? rows - step : step) % rows * columns + column;
            mesh.indices.insert(mesh.indices.end(), {at + 1, at});
        }
        mesh.endStrip(2 * steps);
    }
    mesh.endFace(columns - 1);
}

template <int count> std::span<const JtVec2d> cornersOfCircle() {
    static const auto corners = [] {
        std::array<JtVec2d, count> all;
        // The tables have 72 steps to a turn, which 3, 6, 12 and 24 divide exactly. Every corner
        // of a coarser circle is therefore also one of a finer circle.
        for (int i = 0; i < count; ++i)
            all[std::size_t(i)] = {CosTable<double>(i * 72 / count), SinTable<double>(i * 72 / count)};
        return all;
    }();
    return corners;
}

} // namespace

void PrimTessMesh::addVertex(const JtVec3d& position, const JtVec3d& normal, bool flag) {
    positions.emplace_back(position);
    normals.emplace_back(normal);
    vertexFlags.push_back(flag);
}

// Leaves the sampler and reverseFaces as they are.
void PrimTessWorkspace::clear() {
    scratchPoints.clear();
    scratchNormals.clear();
}

void PrimTessWorkspace::add(const JtVec3d& point, const JtVec3d& normal) {
    scratchPoints.push_back(point);
    scratchNormals.push_back(normal);
}

unsigned rawArcSegmentCount(double chordTol, double angleTol, double radius, double sweep) {
    constexpr double most = 4096; // radii come from files
    sweep = std::abs(sweep);
    double step = std::min(fullTurn / 3, sweep);
    // A chord of this step strays from the arc by just chordTol. Radius 10 and tolerance 0.1 give
    // a step of about 0.283, or 23 segments for a full turn. The condition keeps the step below a
    // third of a turn.
    if (chordTol > 0 && radius * 0.5 > chordTol) step = 2 * std::acos(1 - chordTol / radius);
    if (angleTol > 0 && angleTol <= step) step = angleTol;
    const double count = std::ceil(sweep / step);
    // Without sweep, 0 / 0 may give NaN, which fails the comparison and yields 0. The limit comes
    // before the cast because a huge or infinite count doesn't fit in an unsigned.
    return count > 0 ? unsigned(std::min(count, most)) : 0;
}

unsigned arcSegmentCount(double chordTol, double angleTol, double radius, double sweep) {
    const unsigned raw = rawArcSegmentCount(chordTol, angleTol, radius, sweep);
    // Rounds up, so 8 becomes 12, but stops at 24 even where the tolerances ask for more.
    return raw <= 3 ? 3 : raw <= 6 ? 6 : raw <= 12 ? 12 : 24;
}

std::vector<JtVec2d> arcAngleTable(double start, double end, double chordTol, double angleTol,
                                   double radius) {
    const unsigned count = rawArcSegmentCount(chordTol, angleTol, radius, end - start);
    std::vector<JtVec2d> table;
    for (unsigned i = 0; i <= count; ++i) {
        // The last entry uses `end` itself, free of rounding. With a count of 0 it is the only
        // entry, and nothing is divided by 0.
        const double angle = i == count ? end : start + i * (end - start) / count;
        table.emplace_back(std::cos(angle), std::sin(angle));
    }
    return table;
}

std::span<const JtVec2d> circleAngleTable(double chordTol, double angleTol, double radius) {
    const unsigned count = arcSegmentCount(chordTol, angleTol, radius, fullTurn);
    return count == 3    ? cornersOfCircle<3>()
           : count == 6  ? cornersOfCircle<6>()
           : count == 12 ? cornersOfCircle<12>()
                         : cornersOfCircle<24>();
}

void appendCapStrip(unsigned stride, PrimPoints points, const JtVec3d& normal, PrimTessMesh& mesh) {
    appendFan(stride, false, points, normal, mesh);
}

void appendCapStripReversed(unsigned stride, PrimPoints points, const JtVec3d& normal, PrimTessMesh& mesh) {
    appendFan(stride, true, points, normal, mesh);
}

void appendAnnulusStrip(unsigned stride, PrimPoints points, const JtVec3d& normal, PrimTessMesh& mesh) {
    appendRing(stride, false, points, normal, mesh);
}

void appendAnnulusStripReversed(unsigned stride, PrimPoints points, const JtVec3d& normal,
                                PrimTessMesh& mesh) {
    appendRing(stride, true, points, normal, mesh);
}

void appendWallStrips(unsigned columns, PrimPoints points, PrimPoints normals, bool closed,
                      PrimTessMesh& mesh) {
    require(columns >= 2 && points.size() >= columns);
    appendGrid(columns, closed, false, points, normals, mesh);
}

void appendPipeWallStrips(unsigned columns, PrimPoints points, PrimPoints normals, PrimTessMesh& mesh) {
    // The outer grid fills the first half and the inner one the second. Each becomes a face of its
    // own; only the winding is reversed here, so the inner normals must already point inwards.
    const std::size_t half = points.size() / 2;
    require(columns >= 2);
    require(half >= columns, JtSTATE);
    appendGrid(columns, true, false, points.first(half), normals.first(half), mesh);
    appendGrid(columns, true, true, points.last(half), normals.last(half), mesh);
}

} // namespace Jt
