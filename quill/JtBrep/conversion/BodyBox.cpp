/*
 * Finds the box around a trimmed body in two passes. Edges and faces first get estimated boxes, in
 * parallel, and what the faces take up is cut by the edges. Then bent edges and faces are searched
 * one after another, and a side moves outwards where a point is found just beyond it. The faces
 * must be closed first, since both passes use their charts and their curves in the parameter
 * plane.
 */
#include <quill/JtBrep/conversion/BodyConversion.h>

#include <quill/JtBrep/geometry/Boxes.h>
#include <quill/JtBrep/geometry/UlpGeometry.h>
#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>

#include <limits>

namespace quill {

using namespace Jt;

namespace {

/// Boxes of curves and surfaces are estimates. This one takes in the places where some of them reach
/// farthest.
class Reach {
  public:
    explicit Reach(const JtBox3d& box) : _box(box), _slack(0.02 * box.diagonal()) {}
    JtBox3d box() const { return _box; }

    /// Of a piece with such a box, where `at` leads to its points by two numbers from 0 to 1.
    template <class At> void extend(const JtBox3d& estimate, int steps, int across, At at) {
        for (int side = 0; side < 6; ++side) {
            const int k = side / 2;
            const bool up = side % 2;
            const auto sideOf = [&](const JtBox3d& box) { return up ? box.max[k] : box.min[k]; };
            // Above 0 where the estimate passes this side. It may fall short by less than 5% of
            // its own extent, or pass by less than the slack. With the side at 100, an estimate
            // from 69 to 99 gives -1 + 1.5 and is searched; one from 79 to 99 gives -1 + 1 and is
            // not.
            const double beyond = (sideOf(estimate) - sideOf(_box)) * (up ? 1 : -1);
            if (!(beyond < _slack && beyond + 0.05 * (estimate.max[k] - estimate.min[k]) > 0)) continue;
            const auto height = [&](const JtVec2d& place) {
                const double x = at(place)[k];
                return up ? x : -x;
            };
            JtVec2d best;
            double highest = -std::numeric_limits<double>::infinity();
            for (int i = 0; i <= steps; ++i)
                for (int j = 0; j <= across; ++j) {
                    const JtVec2d place(double(i) / steps, across ? double(j) / across : 0.);
                    if (const double h = height(place); h > highest) highest = h, best = place;
                }
            // Uphill by ever smaller steps
            JtVec2d step(1. / steps, across ? 1. / across : 0.);
            // The grid gives only a start. From 1/12, the step is down to 1/24576 in the last
            // round.
            for (int round = 0; round < 12; ++round, step *= 0.5)
                for (const JtVec2d& way : {JtVec2d(step[0], 0.), JtVec2d(-step[0], 0.), JtVec2d(0., step[1]),
                                           JtVec2d(0., -step[1])}) {
                    const JtVec2d place(std::clamp(best[0] + way[0], 0., 1.),
                                        std::clamp(best[1] + way[1], 0., 1.));
                    if (const double h = height(place); h > highest) highest = h, best = place;
                }
            const double found = up ? highest : -highest;
            // A side never moves inwards. A point farther off than the slack changes nothing, nor
            // does the infinity that is left when no height was a number.
            if (std::abs(found - sideOf(_box)) < _slack)
                (up ? _box.max : _box.min)[k] =
                    up ? std::max(_box.max[k], found) : std::min(_box.min[k], found);
        }
    }

  private:
    JtBox3d _box;
    const double _slack;
};

} // namespace

JtBox3d BodyConversion::box() {
    // chartOf makes a chart on first use, which threads at two edges of one face must not do at
    // once.
    closeFaces(); // with which each of them has its chart
    struct Piece {
        Index number; // of a face, or of the first coedge of an edge
        JtBox3d estimate{};
        bool isBent = false;  // a straight edge reaches farthest in its ends, which the estimate has
        UVBox<double> part{}; // of the surface
    };
    std::vector<Piece> faces, edges;
    faces.reserve(_faces.size());
    edges.reserve(_edges.size());
    std::vector<bool> seen(_edges.size());
    for (Index f = 0; f < _faces.size(); ++f) {
        if (_faces[f].failed) continue;
        // An edge counts once, by the first coedge met, and not at all if only failed faces have
        // it.
        for (Index l : _faces[f].loops)
            for (Index c : _loops[l].coedges)
                if (const Index e = _coedges[c].edge; !seen[e]) seen[e] = true, edges.push_back({c});
        faces.push_back({f});
    }
    const auto alongEdge = [&](Index c) {
        return [&, c](const JtVec2d& place) {
            const Edge& edge = _edges[_coedges[c].edge];
            return edge.curve ? edge.at(place[0]) : pointOf(c, place[0]);
        };
    };
    const auto measure = [](std::vector<Piece>& pieces, const auto& work) {
        onMeshThreads(pieces.size(), [&](Index i) {
            try {
                work(pieces[i]);
            } catch (const StdException&) { // one without data has no place
                pieces[i].estimate = {};
            }
        });
        JtBox3d box;
        for (const Piece& piece : pieces)
            if (std::isfinite(piece.estimate.diagonal())) box.extend(piece.estimate);
        return box;
    };
    const JtBox3d ofEdges = measure(edges, [&](Piece& edge) {
        const auto at = alongEdge(edge.number);
        const JtVec3d start = at({0, 0}), way = at({1, 0}) - start;
        edge.estimate = boxOfEdge(edge.number);
        // The middle alone would not do, as an S-shaped edge may cross its chord there. On a chord
        // from 0 to 10, the point at 0.25 must lie at 2.5.
        for (const double t : {0.5, 0.25})
            edge.isBent |= !(length(at({t, 0}) - start - way * t) < 1e-9 * edge.estimate.diagonal());
    });
    const JtBox3d ofFaces = measure(faces, [&](Piece& face) {
        const Surface<double>& surface = *_faces[face.number].surface;
        // Along a straight line a coordinate is greatest at an end, so the edges cover a ruled
        // surface. Its estimate stays empty, and the search passes it by.
        if (!isRuled(surface)) face.estimate = boxOf(surface, face.part = partOf(face.number));
    });
    Reach reach(cutToEdges(ofFaces, ofEdges));
    for (const Piece& edge : edges)
        if (edge.isBent) reach.extend(edge.estimate, 24, 0, alongEdge(edge.number));
    for (const Piece& face : faces) {
        if (!face.estimate.valid()) continue;
        const UVBox<double>& part = face.part;
        // Searches the whole rectangle around the loops, with holes and corners that the face
        // leaves out.
        reach.extend(face.estimate, 12, 12, [&](const JtVec2d& place) {
            JtVec3d p;
            _faces[face.number].surface->evaluate({std::lerp(part.min[0], part.max[0], place[0]),
                                                   std::lerp(part.min[1], part.max[1], place[1])},
                                                  p);
            return p;
        });
    }
    return reach.box();
}

JtBox3d BodyConversion::boxOfEdge(Index c) {
    const Edge& edge = _edges[_coedges[c].edge];
    if (edge.curve) return boxOf(*edge.curve, edge.from, edge.to);
    JtBox3d box;
    // Samples may miss the farthest point by a little, which the search in box() can still find.
    for (int i = 0, n = samplesOf(c); i <= n; ++i) box.extend(pointOf(c, double(i) / n));
    return box;
}

/// Of the surface: the parameters of the loops.
UVBox<double> BodyConversion::partOf(Index f) {
    UVBox<double> part;
    for (Index l : _faces[f].loops)
        for (Index c : _loops[l].coedges) {
            const Coedge& coedge = _coedges[c];
            const UVBox<double> box = boxOf(*coedge.curve, coedge.from, coedge.to);
            // Without the shift, by which unroll moves coedges whole periods, parts of one loop
            // could lie a period apart.
            part.extend({box.min + coedge.shift, box.max + coedge.shift});
        }
    return cutToSurface(f, part);
}

} // namespace quill

JtBox3d Jt::boxOf(const TrimmedBody& body) { return quill::BodyConversion(body).box(); }
