/*
 * Closes small holes in a copy of a B-rep, judging loops by points sampled along their edges.
 * apply() lists the loops with the edges they share, marks the small ones, joins faces over the
 * edges that no small loop uses, and judges the groups that small loops lead to. Removal comes
 * last, because the judging needs loops and faces still in place. Loops are known by their index
 * in one list, faces by their tag, which has to equal the face's position.
 */
#include <quill/tarn/precise/JtBrepTessellator.h>

#include <map>
#include <numeric>

// Small inner loops cut the faces into groups that hang together. A group that has no such loop of its own
// and lies behind the faces around it is the wall of a hole.

namespace {

struct Use {
    JtBrepFace* face;
    JtBrepLoop* loop;
};

template <class F> void forCoedges(const JtBrep& brep, const JtBrepLoop* loop, F&& call) {
    for (int c = 0; c < brep.numCoedgesOnLoop(loop); ++c)
        if (const JtBrepCoedge* coedge = brep.coedge(loop, c); brep.edge(coedge)) call(*coedge);
}

// Takes nine points per coedge, both ends included, from the space curve or, without one, from the
// uv curve through the surface. A coedge with neither adds nothing, so the box may stay invalid.
JtBox3d boxOf(const JtBrep& brep, const Use& use) {
    JtBox3d box;
    const JtBrepSurface* const surface = brep.surface(use.face->surfaceIndex());
    forCoedges(brep, use.loop, [&](const JtBrepCoedge& coedge) {
        const JtBrepXYZCurve* const curve = brep.xyzCurve(brep.edge(&coedge)->xyzCurveIndex());
        const JtBrepUVCurve* const flat = brep.uvCurve(coedge.uvCurveIndex());
        double range[2];
        if (!(curve ? curve->getParamRange(range) : surface && flat && flat->getParamRange(range))) return;
        for (int i = 0; i <= 8; ++i) {
            const double t = std::lerp(range[0], range[1], i / 8.0);
            JtVec2d uv;
            if (JtVec3d p; curve ? curve->evaluate(t, p) : flat->evaluate(t, uv) && surface->evaluate(uv, p))
                box.extend(p);
        }
    });
    return box;
}

/// As the rims of a wall without a seam do: the middle of a hole lies near its surface.
bool runsAround(const JtBrep& brep, const Use& use) {
    // A rim of a cylinder with radius 1 along z has a box of 2 by 2 by 0, whose diagonal is 2.83.
    // The centre is 1 away from the surface, more than 0.71, so the rim runs around. For a loop in
    // a plane the distance is 0.
    const JtBox3d box = boxOf(brep, use);
    const JtBrepSurface* const surface = brep.surface(use.face->surfaceIndex());
    JtVec2d uv;
    JtVec3d p;
    return surface && surface->invert(box.centre(), uv) && surface->evaluate(uv, p) &&
           length(p - box.centre()) > box.diagonal() / 4;
}

/// Whether a point lies on the side of the material, seen from the middle of a face's inner loop.
bool liesBehind(const JtBrep& brep, const Use& use, const JtVec3d& point) {
    const JtBrepSurface* const surface = brep.surface(use.face->surfaceIndex());
    const JtVec3d middle = boxOf(brep, use).centre();
    JtVec2d uv;
    JtVec3d p, normal;
    return surface && surface->invert(middle, uv) && surface->evaluateNormal(uv, p, normal) &&
           (dot(point - middle, normal) < 0) != use.face->isNormalReversed();
}

} // namespace

bool JtBrepSimplifier::apply(const JtBrep* given, Jt::SharedPtr<JtBrep>& out) const {
    // Written as !(x >= 0) so that NaN is refused along with negative fractions.
    if (!given || !(_solidFraction >= 0) || !(_sheetFraction >= 0)) return Jt::throwStdError(JtARGUMENT);
    const auto brep = Jt::make<JtBrep>(*given);
    std::vector<Use> loops;
    std::vector<std::vector<std::size_t>> loopsOfEdge(brep->numEdges());
    JtBox3d whole;
    for (int f = 0; f < brep->numFaces(); ++f)
        for (int l = 0; l < brep->numLoopsOnFace(brep->face(f)); ++l) {
            JtBrepLoop* const loop = brep->loop(brep->face(f), l);
            // The edges note the index before the loop is appended, so loops.size() is the one it
            // is about to get.
            forCoedges(*brep, loop,
                       [&](const JtBrepCoedge& c) { loopsOfEdge[c.edgeIndex()].push_back(loops.size()); });
            loops.push_back({brep->face(f), loop});
            whole.extend(boxOf(*brep, loops.back()));
        }

    std::vector<bool> small(loops.size());
    std::vector<int> wallOf(loops.size(), -1); // a face on the other side
    for (std::size_t i = 0; i < loops.size(); ++i) {
        if (loops[i].loop->isAntiHoleLoop() || runsAround(*brep, loops[i])) continue;
        // An edge shared with another loop names the face beyond it. Without one wallOf stays -1,
        // and the hole counts as one in a sheet.
        forCoedges(*brep, loops[i].loop, [&](const JtBrepCoedge& c) {
            for (std::size_t other : loopsOfEdge[c.edgeIndex()])
                if (other != i) wallOf[i] = loops[other].face->tag();
        });
        const JtBox3d box = boxOf(*brep, loops[i]);
        const double width = std::max({box.extent()[0], box.extent()[1], box.extent()[2]});
        // With a diagonal of 100 and a fraction of 0.05, a loop is small when no side of its box
        // is longer than 5.
        small[i] =
            box.valid() && width <= (wallOf[i] < 0 ? _sheetFraction : _solidFraction) * whole.diagonal();
    }

    std::vector<int> group(brep->numFaces());
    std::iota(group.begin(), group.end(), 0);
    const auto groupOf = [&](int f) {
        while (group[f] != f) f = group[f] = group[group[f]];
        return f;
    };
    // In a plate with a drilled hole the rims belong to small loops, so the bore stays a group of
    // its own while the outer faces join over their common edges.
    for (const std::vector<std::size_t>& around : loopsOfEdge)
        if (std::ranges::none_of(around, [&](std::size_t i) { return small[i]; }))
            for (std::size_t i : around)
                group[groupOf(loops[i].face->tag())] = groupOf(loops[around[0]].face->tag());

    std::vector<JtBox3d> boxes(group.size());
    for (const Use& use : loops) boxes[groupOf(use.face->tag())].extend(boxOf(*brep, use));
    std::map<int, bool> isHole;
    for (std::size_t i = 0; i < loops.size(); ++i) {
        if (!small[i] || wallOf[i] < 0) continue;
        const int wall = groupOf(wallOf[i]);
        // Starts as true and can only turn false. One loop that has the group in front of it, as
        // at the foot of a boss, is enough to keep the group, in whatever order the loops come.
        bool& hole = isHole.try_emplace(wall, true).first->second;
        hole = hole && liesBehind(*brep, loops[i], boxes[wall].centre());
        isHole[groupOf(loops[i].face->tag())] = false;
    }
    for (std::size_t i = 0; i < loops.size(); ++i)
        if (small[i] && (wallOf[i] < 0 || isHole[groupOf(wallOf[i])])) brep->removeLoop(loops[i].loop);
    for (int f = brep->numFaces(); f-- > 0;)
        if (brep->face(f) && isHole[groupOf(f)]) brep->removeFace(brep->face(f));
    JtErrorState::clearError();
    out = brep;
    return true;
}
