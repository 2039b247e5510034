/*
 * Joins edges that lie on each other, so that neighbouring faces share one edge. Each edge with a
 * single coedge is compared with those still waiting; on a match its coedge moves to the waiting
 * edge, otherwise it waits too. Vertices of joined edges are merged in a table that is applied at
 * the end. Edges given up stay in the array, so tags hold.
 */
#include <quill/tarn/precise/JtBrep.h>

#include <quill/JtBrep/conversion/SurfaceChart.h>

#include <map>
#include <numeric>

namespace {

/// An edge that has one coedge.
struct OpenEdge {
    JtBrepCoedge* coedge;
    const Jt::XYZCurve<double>* curve;
    double range[2];
    JtVec3d start, end;

    JtVec3d at(double part) const {
        JtVec3d p;
        curve->evaluate(std::lerp(range[0], range[1], part), p);
        return p;
    }
};

/// 1 when the edges run alike within the tolerance, -1 when against each other, else 0.
int senseBetween(const OpenEdge& a, const OpenEdge& b, double tolerance) {
    const auto near = [&](const JtVec3d& p, const JtVec3d& q) { return length(p - q) <= tolerance; };
    const bool alike = near(a.start, b.start) && near(a.end, b.end),
               against = near(a.start, b.end) && near(a.end, b.start);
    if (!alike && !against) return 0;
    double parts[3];
    for (int i = 0; i < 3; ++i) {
        const JtVec3d p = a.at((i + 1) / 4.0);
        // Points at 1/4, 1/2 and 3/4 of one edge are sought on the other by distance, so the two
        // may be parametrised differently.
        parts[i] = quill::nearestPart([&](double s) { return b.at(s); }, p);
        if (!near(b.at(parts[i]), p)) return 0;
    }
    // Closed edges match both ways at their ends; then the order of the parts decides, rising for
    // alike and falling for against.
    return (alike && against ? parts[0] < parts[2] : alike) ? 1 : -1;
}

} // namespace

bool JtBrep::sewEdges(double tolerance) {
    // Written so that NaN is refused as well.
    if (!(tolerance >= 0) || !std::isfinite(tolerance)) return Jt::throwStdError(JtARGUMENT);
    std::vector<int> uses(_edges.size());
    for (const JtBrepCoedge& coedge : _coedges)
        if (coedge._edge >= 0) ++uses[coedge._edge];

    std::vector<int> sameVertex(_vertices.size());
    std::iota(sameVertex.begin(), sameVertex.end(), 0);
    const auto rootOf = [&](int v) {
        while (v >= 0 && sameVertex[v] != v) v = sameVertex[v] = sameVertex[sameVertex[v]];
        return v;
    };
    const auto sew = [&](JtBrepCoedge& coedge, JtBrepEdge& kept, bool against) {
        const JtBrepEdge& gone = _edges[std::exchange(coedge._edge, kept._tag)];
        coedge._reversed ^= against;
        if (kept._cadTag.kind() == JtCADTag::tNone) kept._cadTag = gone._cadTag;
        // For edges that run against each other, i ^ against pairs the start of one with the end
        // of the other.
        for (int i = 0; i < 2; ++i)
            if (const int a = rootOf(kept._vertices[i]), b = rootOf(gone._vertices[i ^ against]);
                a >= 0 && b >= 0)
                sameVertex[b] = a;
    };

    // Edges wait in the order of their middles along a direction that no model lines up with.
    const JtVec3d along = unit(JtVec3d(0.7071, 0.5773, 0.4142));
    std::multimap<double, OpenEdge> waiting;
    for (JtBrepCoedge& coedge : _coedges) try {
            const JtBrepXYZCurve* held = coedge._edge >= 0 ? xyzCurve(_edges[coedge._edge]._curve) : nullptr;
            if (!held || !held->ulpGeometry() || uses[coedge._edge] != 1) continue;
            OpenEdge open{&coedge, held->ulpGeometry().get(), {}, {}, {}};
            open.curve->getParamRange(open.range);
            open.curve->getEndPoints(open.start, open.end);
            const double place = dot(open.start + open.end, along) / 2;
            // An edge whose middle lies within half the tolerance of its start is too short to
            // compare and stays unsewn.
            if (!std::isfinite(place) || length(open.at(0.5) - open.start) <= tolerance / 2) continue;
            // Matching ends shift the middle by at most the tolerance, so this window misses no
            // partner: for place 10 and tolerance 0.1 it spans 9.9 to 10.1.
            auto other = waiting.lower_bound(place - tolerance);
            int sense = 0;
            while (other != waiting.end() && other->first <= place + tolerance &&
                   (sense = senseBetween(open, other->second, tolerance)) == 0)
                ++other;
            if (sense == 0) {
                waiting.emplace(place, open);
                continue;
            }
            sew(coedge, _edges[other->second.coedge->_edge], sense < 0);
            // A matched edge leaves the queue, so it never takes a third coedge here.
            waiting.erase(other);
        } catch (const Jt::StdException&) { // a curve without data is sewn to nothing
        }
    // Only now do the edges get their final vertices, since later matches can still merge roots.
    for (JtBrepEdge& edge : _edges)
        for (int& vertex : edge._vertices) vertex = rootOf(vertex);
    return true;
}
