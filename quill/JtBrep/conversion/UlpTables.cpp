/*
 * Builds the float tables of a body from a run of the conversion, in passes whose order matters.
 * The ends of neighbouring coedges are joined first, then joined vertices get one point, and the
 * middle of those points becomes the new origin that surfaces, edges and points are all moved by.
 * Each face then works on its own copies: whatever changes the surface's parameters yields a map,
 * which its curves and box must follow. Geometry is converted on several threads into slots set
 * aside beforehand, while joining vertices and appending to the tables run one face at a time.
 */
#include <quill/JtBrep/conversion/BodyConversion.h>
#include <quill/JtBrep/conversion/EvenParameters.h>

#include <quill/JtBrep/conversion/Tolerances.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/CurvePieces.h>
#include <quill/JtBrep/geometry/KnotRemoval.h>
#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/geometry/SPXYZCurve.h>
#include <quill/JtBrep/geometry/StoredGeometry.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>
#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>

#include <numbers>

// The last step of the converter: vertices get their points, and all geometry goes to single precision. A
// float has few digits, so everything is first brought near to 0, in space and in each parameter plane.

namespace quill {

using namespace Jt;

namespace {

template <class Geometry> SharedPtr<Geometry> ownCopy(const Geometry& geometry) {
    return static_cast<Geometry*>(geometry._virtualClone());
}

/// Where the sum of its weights loses its sign, as a damaged one may make it, a surface runs to infinity.
bool isBounded(const Surface<double>& surface, const UVBox<double>& box) {
    const auto* nurbs = as<NURBSSurface<double>>(&surface);
    if (!nurbs) return true;
    int uDegree, vDegree, nu, nv, dimension;
    const double *uKnots, *vKnots, *points;
    nurbs->getInternals(uDegree, vDegree, nu, nv, uKnots, vKnots, points, dimension);
    std::vector<double> weights; // each as the x of a point
    // The weight is the fourth number of each control point: 3, 7, 11 and so on. Without weights
    // the list stays empty, and the next test lets the surface pass.
    for (std::size_t i = 3; dimension == 4 && i < std::size_t(nu) * nv * 4; i += 4)
        weights.insert(weights.end(), {points[i], 0, 0});
    if (std::ranges::all_of(weights, [](double w) { return w >= 0; })) return true;
    // A NURBS with the same knots whose control points are the weights evaluates to their sum, the
    // divisor of the real surface. It is sampled at the Greville parameters, moved into the box so
    // that only the part under the face counts.
    NURBSSurface<double> sums;
    sums.set(uDegree, vDegree, nu, nv, uKnots, vKnots, weights.data(), 3);
    JtVec<double> us, vs;
    sums.getGrevilleParams(us, vs);
    for (double& u : us) u = std::clamp(u, box.min[0], box.max[0]);
    for (double& v : vs) v = std::clamp(v, box.min[1], box.max[1]);
    JtVec<JtVec3d> found;
    sums.evaluateGrid(us, vs, found);
    // The product asks for the same sign as the first sample. A sum of 0 fails too, even when it
    // is the first.
    return std::ranges::all_of(found, [&](const JtVec3d& sum) { return sum[0] * found[0][0] > 0; });
}

/// So that u starts at 0. Angles are small anyway.
void rebaseProfile(SharedPtr<XYZCurve<double>>& profile, UVReparam<double>& map) {
    // Read before the line is rebased, as the offset is made from the old start: a line from 5 to
    // 8 gets the offset -5. Curves that are neither lines nor NURBS leave the map as it came.
    double range[2];
    profile->getParamRange(range);
    if (const auto line = as<XYZLine<double>>(profile)) {
        line->rebaseParameter();
        map.offset[0] = -range[0];
    } else if (const auto nurbs = as<NURBSXYZCurve<double>>(profile)) {
        int degree, count;
        const double* given;
        nurbs->getDegreeAndNumVertices(degree, count);
        nurbs->getKnots(given);
        nurbs->setKnots(
            evenKnots(given, std::size_t(degree + count + 1), map.offset[0], map.scale[0]).data());
    }
}

/// A copy of the surface whose range holds the box and, but for NURBS, little else. The map leads from the
/// surface's parameters to those of the copy.
SharedPtr<Surface<double>> cutTo(const Surface<double>& surface, const UVBox<double>& box,
                                 UVReparam<double>& map) {
    // A NURBS is kept whole, and only its knots change.
    if (const auto* nurbs = as<NURBSSurface<double>>(&surface)) return withEvenKnots(*nurbs, map);
    if (const auto* analytic = as<AnalyticSurface<double>>(&surface)) {
        const SharedPtr<AnalyticSurface<double>> cut = ownCopy(*analytic);
        cut->range = box;
        cut->rebaseParameters(map);
        return cut;
    }
    const auto* moved = as<ProfileSurface<double>>(&surface);
    if (!moved || !moved->profile()) throwStdException(JtNOT_SUPPORTED);
    // The rebasing below works in place, so it needs a profile of its own.
    SharedPtr<XYZCurve<double>> profile = moved->profile().clone();
    // The range has to be set before the rebasing, which takes the offset from its start.
    if (const auto analytic = as<AnalyticXYZCurve<double>>(profile))
        analytic->range[0] = box.min[0], analytic->range[1] = box.max[0];
    rebaseProfile(profile, map);
    if (const auto* spun = as<SpunSurface<double>>(moved)) {
        constexpr double turn = 2 * std::numbers::pi;
        // Only whole turns may be taken off, since the angle counts from where the profile lies. A
        // start at 7 becomes 0.717, one at -1 becomes 5.283. The small addend lets a start just
        // below 0 count as 0, where it would otherwise end up almost a full turn on.
        map.offset[1] = -turn * std::floor(box.min[1] / turn + 1e-7);
        return make<SpunSurface<double>>(profile, spun->origin(), spun->axis(), box.max[1] + map.offset[1]);
    }
    const JtVec3d& path = static_cast<const SweptSurface<double>*>(moved)->pathDir();
    // The profile moves to where the box begins, so that v can start at 0 with the same points in
    // space: 10 to 12 becomes 0 to 2.
    profile->translateAndScale(box.min[1] * path, 1);
    map.offset[1] = -box.min[1];
    return make<SweptSurface<double>>(profile, path, box.height());
}

/// A float has too few digits for a face that covers less than a hundredth of its surface. Then that part
/// becomes the surface, and the curves and their box go along; `texture` comes out as what it shows of that
/// of the whole surface, which begins `begin` earlier. Null otherwise.
SharedPtr<Surface<double>> smallPieceOf(const Surface<double>& surface, const JtVec2d& begin,
                                        UVBox<double>& box, std::vector<SharedPtr<UVCurve<double>>>& curves,
                                        UVBox<float>& texture) {
    const auto* nurbs = as<NURBSSurface<double>>(&surface);
    if (!nurbs || !box.valid()) return {};
    const UVBox<double> range = surface.paramRange();
    // One slim direction is enough: a face over half the width but 0.005 of the height is cut out.
    if (std::min(box.width() / range.width(), box.height() / range.height()) >= within::visible) return {};
    UVBox<double> part = box;
    const SharedPtr<NURBSSurface<double>> piece = pieceOf(*nurbs, part);
    if (!piece) return {};
    // From here on the caller's curves and box change, so each return of null has to come before.
    // Moving first and dividing after takes the part to the unit square.
    for (SharedPtr<UVCurve<double>>& curve : curves) {
        curve->translate(-part.min);
        scaleCurve(curve, {1 / part.width(), 1 / part.height()});
    }
    box = {{0, 0}, {1, 1}};
    for (int d = 0; d < 2; ++d) {
        // With a range from 0 to 10, a part from 4 to 4.05 and a `begin` of 8, low is 12 less one
        // period, 2, and the texture runs from 0.2 to 0.205. The upper end isn't wrapped, so it
        // stays above the lower one and may pass 1.
        const double width = range.max[d] - range.min[d],
                     low = std::fmod(part.min[d] - range.min[d] + begin[d], width);
        texture.min[d] = float(low / width);
        texture.max[d] = float((low + part.max[d] - part.min[d]) / width);
    }
    return piece;
}

/// How wide a face is, and how fast its surface runs at most: in both directions, through its middle.
struct Course {
    JtVec2d width, speed;

    Course(const Surface<double>& surface, const UVBox<double>& box) {
        constexpr int steps = 8;
        const UVBox<double> range = surface.paramRange();
        // The box may reach past the surface, which is evaluated only in its range.
        const JtVec2d low = range.clamp(box.min), high = range.clamp(box.max);
        for (int d = 0; d < 2; ++d) {
            const double step = (high[d] - low[d]) / steps;
            JtVec3d before, here;
            for (int i = 0; i <= steps; ++i, before = here) {
                JtVec2d uv = (low + high) * 0.5;
                // The last sample takes the border itself, as adding up steps might miss it by a
                // rounding error.
                uv[d] = i < steps ? low[d] + i * step : high[d];
                surface.evaluate(uv, here);
                if (i == 0) continue;
                width[d] += length(here - before);
                speed[d] = std::max(speed[d], length(here - before) / step);
            }
        }
    }
};

} // namespace

// Holds what the passes hand to each other. Most lists go by the numbers of the run, with one slot
// for each face, coedge, edge or vertex; the tables in `_ulp` count only what is entered. An
// object serves for one call of make(), which moves the results out.
class BodyConversion::Tables {
  public:
    Tables(BodyConversion& run, double scale, double tolerance)
        : _run(run), _scale(scale), _tolerances(run._faces.size(), tolerance), _surfaces(run._faces.size()),
          _textures(run._faces.size(), {{0, 0}, {1, 1}}), _uvCurves(run._coedges.size()),
          _entered(run._edges.size()), _points(run._vertices.size(), none) {}

    // Points need all joins done, since a later one could change the root they are stored at.
    // convertEdge() comes after enterFace(), which lists the edges in use, and after
    // convertFace(), which may lower the tolerances that it reads. The curve table gets its full
    // size before the threads start, so that each writes to its own slot.
    SharedPtr<UlpBrep<float>> make() {
        for (Index f = 0; f < _run._faces.size(); ++f) _run.forFace(f, [&] { joinEnds(f); });
        for (Index f = 0; f < _run._faces.size(); ++f) _run.forFace(f, [&] { findPoints(f); });
        findCentre();
        onMeshThreads(_run._faces.size(), [&](Index f) { _run.forFace(f, [&] { convertFace(f); }); });
        for (Index f = 0; f < _run._faces.size(); ++f) _run.forFace(f, [&] { enterFace(f); });
        _ulp->xyzCurves.resize(_edgeSources.size());
        onMeshThreads(_edgeSources.size(), [&](Index e) { convertEdge(e); });
        _ulp->origin = _centre * _scale;
        _ulp->numSourceFaces = Index(_run._faces.size());
        _ulp->complete();
        return _ulp;
    }

  private:
    // The order is the same at each call. convertFace() relies on that to match its list of curves
    // with the coedges.
    template <class F> void forCoedges(Index f, F&& work) {
        for (Index l : _run._faces[f].loops)
            for (Index c : _run._loops[l].coedges) work(c, _run._coedges[c]);
    }
    // The flag serves as an index: a reversed coedge starts at end 1 of its edge.
    Index startOf(const Coedge& c) const { return _run._edges[c.edge].ends[c.reversed]; }
    Index endOf(const Coedge& c) const { return _run._edges[c.edge].ends[!c.reversed]; }

    JtVec3d onSurface(Index f, const JtVec2d& uv) const {
        const Surface<double>& surface = *_run._faces[f].surface;
        if (!as<NURBSSurface<double>>(&surface)) return _run.chartOf(f).point(uv);
        JtVec3d p;
        surface.evaluate(surface.paramRange().clamp(uv), p);
        return p;
    }

    // For coedges a, b, c this joins the end of c to the start of a, a to b, and b to c. A single
    // coedge has its own two ends joined. The loop must not be empty.
    void joinEnds(Index f) {
        for (Index l : _run._faces[f].loops) {
            Index before = _run._loops[l].coedges.back();
            for (Index c : _run._loops[l].coedges)
                _run.join(endOf(_run._coedges[std::exchange(before, c)]), startOf(_run._coedges[c]));
        }
    }

    // The first finite point wins: one the vertex already has, then the end of the edge's curve,
    // then the surface under the start of the coedge. Looking at starts is enough, because
    // joinEnds() has tied each end to the start that follows.
    void findPoints(Index f) {
        forCoedges(f, [&](Index, const Coedge& coedge) {
            std::optional<JtVec3d>& point = _run._vertices[_run.rootOf(startOf(coedge))].point;
            const auto offer = [&](const JtVec3d& p) {
                if (std::isfinite(dot(p, p))) point = p;
            };
            if (const Edge& edge = _run._edges[coedge.edge]; !point && edge.curve)
                offer(edge.at(coedge.reversed));
            if (!point) offer(onSurface(f, coedge.uv(0)));
            if (!point) throwStdException(JtSTATE);
            for (int i = 0; i < 3; ++i) _places[i].push_back((*point)[i]);
        });
    }

    /// In the middle of most points: one that a damaged file puts far out mustn't cost the rest their digits.
    void findCentre() {
        // Each axis is taken by itself, so the centre needn't be one of the points. Of 0, 1, 2, 3
        // and a billion it takes 2, where the mean would lie at 200 million.
        for (int i = 0; i < 3 && !_places[i].empty(); ++i) {
            const auto middle = _places[i].begin() + std::ptrdiff_t(_places[i].size() / 2);
            std::ranges::nth_element(_places[i], middle);
            _centre[i] = *middle;
        }
    }

    // Runs on several threads, so it writes only to the slots of its own face and coedges. The
    // shared geometry stays as it is: pieces and copies are what gets moved and scaled.
    void convertFace(Index f) {
        const Surface<double>& given = *_run._faces[f].surface;
        std::vector<SharedPtr<UVCurve<double>>> curves;
        UVBox<double> box;
        forCoedges(f, [&](Index, const Coedge& coedge) {
            const SharedPtr<UVCurve<double>> curve = pieceOf(*coedge.curve, coedge.from, coedge.to);
            if (!curve) throwStdException(JtSTATE);
            curve->translate(coedge.shift);
            UVBox<double> own;
            curve->getBBox(own.min, own.max);
            box.extend(own);
            curves.push_back(curve);
        });
        box = _run.cutToSurface(f, box);
        const SharedPtr<Surface<double>> small =
            smallPieceOf(given, _run._faces[f].begin, box, curves, _textures[f]);
        UVReparam<double> map;
        const SharedPtr<Surface<double>> surface = cutTo(small ? *small : given, box, map);
        // Scale first, then offset, as for the corners of the box below: with a scale of 0.01 and
        // an offset of -1, 300 becomes 2. Curves and box must go through the same map as the
        // surface, or the face would be trimmed elsewhere.
        for (SharedPtr<UVCurve<double>>& curve : curves) {
            scaleCurve(curve, map.scale);
            curve->translate(map.offset);
        }
        for (JtVec2d* corner : {&box.min, &box.max})
            for (int d = 0; d < 2; ++d) (*corner)[d] = (*corner)[d] * map.scale[d] + map.offset[d];
        if (!isBounded(*surface, box)) throwStdException(JtSTATE);
        // Before the scaling, as the tolerance is a length of the unscaled body.
        if (_tolerances[f] > 0) simplify(f, *surface, box, curves);
        surface->translateAndScale(-_centre, _scale);
        if (!(_surfaces[f] = toFloat(*surface))) throwStdException(JtSTATE);
        auto curve = curves.begin();
        forCoedges(f, [&](Index c, const Coedge&) {
            // Scaling a surface in space can stretch its parameters as well, so the curves have to
            // grow with them.
            scaleCurve(*curve, parameterGrowth(*surface, _scale));
            if (!(_uvCurves[c] = toFloat(**curve++))) throwStdException(JtSTATE);
        });
    }

    /// Loops that touch must not cross: their curves move by far less than the surface.
    void simplify(Index f, Surface<double>& surface, const UVBox<double>& box,
                  const std::vector<SharedPtr<UVCurve<double>>>& curves) {
        const Course course(surface, box);
        double& tolerance = _tolerances[f];
        // A face 100 by 2 with a tolerance of 0.05 gets 0.006, from its slim side. This is a
        // reference to the face's slot, so its edges are later held to the smaller value as well.
        // A face without width comes to 0 and is left as it is.
        tolerance = std::min({tolerance, 0.003 * course.width[0], 0.003 * course.width[1]});
        if (!(tolerance > 0)) return;
        // Dividing by the speed turns a length in space into a distance in the plane: a tenth of
        // 0.006 at speed 3 allows 0.0002.
        for (const SharedPtr<UVCurve<double>>& curve : curves)
            if (const auto nurbs = as<NURBSUVCurve<double>>(curve))
                removeKnots(*nurbs, {0.1 * tolerance / course.speed[0], 0.1 * tolerance / course.speed[1]});
        if (auto* nurbs = as<NURBSSurface<double>>(&surface)) removeKnots(*nurbs, tolerance);
        if (auto* moved = as<ProfileSurface<double>>(&surface))
            if (const auto nurbs = as<NURBSXYZCurve<double>>(moved->profile()))
                removeKnots(*nurbs, tolerance);
    }

    /// Without a curve, an edge follows its first coedge.
    void convertEdge(Index e) {
        // An edge without a curve, or without a usable piece of it, leaves its slot null.
        const Edge& edge = _run._edges[_edgeSources[e]];
        if (!edge.curve) return;
        if (const SharedPtr<XYZCurve<double>> curve = pieceOf(*edge.curve, edge.from, edge.to)) {
            // The strictest face at the edge decides. If one of them has the tolerance 0, the
            // curve keeps all its knots.
            double tolerance = std::numeric_limits<double>::infinity();
            for (Index c : edge.coedges)
                tolerance = std::min(tolerance, _tolerances[_run._loops[_run._coedges[c].loop].face]);
            if (const auto nurbs = as<NURBSXYZCurve<double>>(curve); nurbs && tolerance > 0)
                removeKnots(*nurbs, tolerance);
            curve->translateAndScale(-_centre, _scale);
            _ulp->xyzCurves[e] = toFloat(*curve);
        }
    }

    // Outer loops are entered before holes, whatever their order in the source. `loopCoedges` and
    // `faceLoops` get the running totals, so each entry tells where a loop or face ends: loops of
    // 4 and 3 coedges in the first face give 4 and 7.
    void enterFace(Index f) {
        for (LoopKind kind : {LoopKind::Outer, LoopKind::Hole})
            for (Index l : _run._faces[f].loops) {
                if (_run._loops[l].kind != kind) continue;
                for (Index c : _run._loops[l].coedges) {
                    _ulp->coedgeEdges.push_back(enterEdge(_run._coedges[c]));
                    _ulp->reversedCoedges.push_back(_run._coedges[c].reversed);
                    _ulp->uvCurves.push_back(std::move(_uvCurves[c]));
                }
                _ulp->loopCoedges.push_back(_ulp->numCoedges());
                _ulp->furtherOuterLoops.push_back(kind == LoopKind::Outer);
            }
        _ulp->faceLoops.push_back(_ulp->numLoops());
        _ulp->surfaces.push_back(std::move(_surfaces[f]));
        _ulp->texturePieces.push_back(_textures[f]);
        _ulp->reversedFaces.push_back(_run._faces[f].reversed);
        _ulp->sourceFaces.push_back(f);
    }

    /// An edge with more than two coedges is entered once for each pair that runs against each other.
    Index enterEdge(const Coedge& coedge) {
        // A partner in the opposite direction is looked for first. One in the same direction is
        // taken only if the edge has just these two coedges. Taking it empties the place, so an
        // entry serves two coedges at most: of four that alternate in direction, the first two
        // share one entry and the last two another.
        const Edge& edge = _run._edges[coedge.edge];
        std::array<Index, 2>& waiting = _entered[coedge.edge].waiting;
        for (const bool along : {!coedge.along, coedge.along})
            if (waiting[along] != none && (along != coedge.along || edge.coedges.size() == 2))
                return std::exchange(waiting[along], none);
        const Index start = enterPoint(edge.ends[0]);
        _ulp->edgeVertices.push_back({start, enterPoint(edge.ends[1])});
        _edgeSources.push_back(coedge.edge);
        return waiting[coedge.along] = _ulp->numEdges() - 1;
    }

    // Joined vertices share a root and so one number in the table, given when the first of them is
    // used. The centre is subtracted in double precision: near a million, floats lie 0.0625 apart,
    // and a detail of 0.001 would be lost.
    Index enterPoint(Index vertex) {
        const Index root = _run.rootOf(vertex);
        if (_points[root] == none) {
            _points[root] = Index(_ulp->points.size());
            _ulp->points.emplace_back((*_run._vertices[root].point - _centre) * _scale);
        }
        return _points[root];
    }

    struct Entered {
        std::array<Index, 2> waiting{none, none}; // for a partner, by the direction of its one coedge
    };

    BodyConversion& _run;
    const double _scale;
    // All start with the tolerance asked for; simplify() may lower each one.
    std::vector<double> _tolerances; // of the faces
    // One entry for each coedge, so a point where several start counts that often. findCentre()
    // reorders each axis by itself, after which equal indices no longer belong together.
    std::vector<double> _places[3];  // of the points, along each axis
    JtVec3d _centre;
    const SharedPtr<UlpBrep<float>> _ulp = Jt::make<UlpBrep<float>>();
    // By the numbers of the run
    SharedPtrVec<Surface<float>> _surfaces;
    std::vector<UVBox<float>> _textures;
    SharedPtrVec<UVCurve<float>> _uvCurves;
    std::vector<Entered> _entered;
    std::vector<Index> _points;
    std::vector<Index> _edgeSources; // by those of the tables
};

SharedPtr<UlpBrep<float>> BodyConversion::makeTables(double scale, double tolerance) {
    return Tables(*this, scale, tolerance).make();
}

} // namespace quill
