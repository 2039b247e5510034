/*
 * Turns a JT B-rep into bodies of the kernel, region by region. GetMarbelFromJtBrep works out the
 * scale and the tolerances and lets one Conversion handle each region. That copies shells, faces,
 * loops and coedges with their NURBS, then joins sides, settles which way loops run, parts
 * touching edges and places vertices, in this order, as later steps rely on earlier ones.
 * Afterwards it splits faces that stay open from those that close off a space. The tag of the face
 * at work is shared by reference, so that a refusal can be reported with its face.
 */
#include <quill/marbel/Bridge.h>

#include <quill/marbel/bridge/GivenLoops.h>
#include <quill/marbel/model/Bodies.h>
#include <quill/marbel/model/Extents.h>
#include <quill/marbel/model/Inspection.h>
#include <quill/marbel/model/Session.h>
#include <quill/tarn/base/Units.h>
#include <quill/tarn/precise/JtBrep.h>

using namespace marbel;

namespace {

constexpr int joinsOwnEdges = 0x10;
// Parts of the size of the B-rep: what is one point, how far edges of one drawn exactly may lie apart, and
// the widest gap that is no opening.
constexpr double tiny = 1e-7, sewing = 1e-5, widestGap = 1e-3;

// Steps through the array by dimension, not by coordinates: a value beyond them is the weight and
// stays unscaled, else the weight is 1. With dimension 4 and 3 coordinates, p[3] is the weight;
// with 2 and 2, z is 0.
std::vector<Weighted> pointsOf(const double* values, std::size_t count, int dimension, int coordinates,
                               double scale) {
    std::vector<Weighted> points;
    for (const double* p = values; points.size() < count; p += dimension)
        points.emplace_back(p[0] * scale, p[1] * scale, coordinates > 2 ? p[2] * scale : 0.,
                            dimension > coordinates ? p[coordinates] : 1.);
    return points;
}

// Geometry that is missing, of another type or invalid is refused here, so callers may read what
// they get without a check.
template <class Nurbs, class Held> const Nurbs& nurbsIn(const Held& held) {
    const Nurbs* nurbs = Jt::as<Nurbs>(held.ulpGeometry().get());
    require(nurbs && nurbs->valid(), MB_BROKEN_BODY);
    return *nurbs;
}

template <int n> MBL_bcurve recordOf(const Jt::NurbsCurveData<double, n>& curve, double scale) {
    int degree, count, dimension;
    const double *knots, *values;
    curve.getInternals(degree, count, knots, values, dimension);
    return marbel::recordOf(
        Spline{degree, {knots, knots + count + degree + 1}, pointsOf(values, count, dimension, n, scale)}, n);
}

MBL_bsurf recordOf(const Jt::NURBSSurface<double>& surface, double scale) {
    int uDegree, vDegree, nu, nv, dimension;
    const double *uKnots, *vKnots, *values;
    surface.getInternals(uDegree, vDegree, nu, nv, uKnots, vKnots, values, dimension);
    const Spline alongV{vDegree,
                        {vKnots, vKnots + nv + vDegree + 1},
                        pointsOf(values, std::size_t(nu) * nv, dimension, 3, scale),
                        std::size_t(nu)};
    return marbel::recordOf(Patch{alongV, uDegree, {uKnots, uKnots + nu + uDegree + 1}}.transposed());
}

/// How far apart one point may come out where all surfaces were saved in single precision: far from the
/// origin more than a modeller would leave. 0 when they hold more.
double lastDigitOf(const JtBrep& brep) {
    double largest = 0;
    for (int f = 0; f < brep.numFaces(); ++f) {
        const JtBrepFace* face = brep.face(f);
        const JtBrepSurface* surface = face ? brep.surface(face->surfaceIndex()) : nullptr;
        const auto* nurbs =
            surface ? Jt::as<Jt::NURBSSurface<double>>(surface->ulpGeometry().get()) : nullptr;
        if (!nurbs || !nurbs->valid()) continue;
        int uDegree, vDegree, nu, nv, dimension;
        nurbs->getDegreeAndNumVertices(uDegree, vDegree, nu, nv);
        const double* values;
        nurbs->getControlPoints(values, dimension);
        for (const double x : std::span(values, std::size_t(nu) * nv * dimension)) {
            // One value that a float can't hold shows that more than single precision was saved,
            // and ends the search.
            if (double(float(x)) != x) return 0;
            int exponent;
            // frexp gives digits from 0.5 to below 1, so this is a whole number if 20 bits suffice
            // for x. 0.75 gives 786432 and tells nothing; 0.1 as a float leaves a fraction and
            // counts.
            const double digits = std::ldexp(std::frexp(x, &exponent), 20);
            if (digits != std::trunc(digits)) largest = std::max(largest, std::abs(x)); // else never rounded
        }
    }
    return 4 * std::numeric_limits<float>::epsilon() * largest;
}

/// One region as one body, or as two when some of its faces close off a space and others don't.
class Conversion {
  public:
    /// Edges of one that was drawn exactly lie no more than `finest` apart.
    Conversion(const JtBrep& brep, double scale, double size, double finest, bool sews, int& face)
        : _brep(brep), _scale(scale), _size(size), _finest(finest), _sews(sews), _face(face) {}

    /// The list has all that was made, also after a refusal. Answers why faces that may be meant as a solid
    /// are none.
    Jt::XtUtil::BrepProblem run(const JtBrepRegion* from, JtVec<int>& made) {
        // The tag goes into the list before anything can be refused, so that the caller can delete
        // a half-made body.
        Body& body = kernel().make<Body>();
        made.push_back(body.tag);
        body.partition = session().currentPartition;
        fill(body, from);
        if (_made.empty()) {
            made.pop_back();
            kernel().remove(body);
            return {};
        }
        Jt::XtUtil::BrepProblem problem = findTurned(body);
        const std::vector<const Face*> open = openFacesOf(body);
        if (_sews && !problem.code && !open.empty())
            if (const Face* apart = findAlmostClosed(_made, widestGap * _size))
                problem = {MB_EDGES_APART, jtTagOf(*apart)};
        Body* const sheet = splitOff(kernel(), body, open);
        // Solid if nothing is open or if the open faces went to a body of their own; otherwise the
        // body stays a sheet.
        setSolid(body, open.empty() || sheet);
        // What remains was marked solid first and is tested as such. If faces look the wrong way
        // for a solid, both parts become one sheet again and no second tag is listed.
        if (sheet && !findTurnedFaces(body).empty()) { // the cavities of something open
            setSolid(body, false);
            combine(kernel(), *body.regions[0], *sheet);
        } else if (sheet) {
            // Listed before finish, which may refuse: the caller then deletes both.
            made.push_back(sheet->tag);
            setSolid(*sheet, false);
            finish(*sheet);
        }
        finish(body);
        return problem;
    }

  private:
    void fill(Body& body, const JtBrepRegion* from) {
        Region& region = append(body, body.regions, kernel().make<Region>());
        for (int s = 0; s < _brep.numShellsOnRegion(from); ++s) {
            Shell& shell = append(region, region.shells, kernel().make<Shell>());
            for (int f = 0; f < _brep.numFacesOnShell(_brep.shell(from, s)); ++f) {
                Facade& facade = append(shell, shell.facades, kernel().make<Facade>());
                link(facade, facade.face, &kernel().make<Face>());
                fill(*facade.face, *_brep.face(_brep.shell(from, s), f));
            }
        }
        // Last digits tell no more than gaps do whether something thin was meant.
        const SideGaps gaps{tiny * _size, sewing * _size,
                            std::max(_finest, 4 * measureGaps(_made, widestGap * _size))};
        // With sewing, sides of different faces may join, and named edges too. Otherwise each face
        // is taken alone and just its unnamed edges are joined, so edges that the B-rep keeps
        // apart stay apart.
        if (_sews)
            joinSides(_made, gaps, true);
        else
            for (const GivenFace& made : _made) joinSides({made}, gaps, false);
        for (GivenFace& made : _made) {
            _face = jtTagOf(*made.face);
            settleLoops(made, {widestGap * _size, _finest, tiny * _size});
        }
        // Needs the areas that settleLoops has found and the edges that joinSides has shared.
        alignWithNeighbours(_made);
        // Counts which way fins run, so the loops must have their final direction by now.
        separateTouching(body);
        // Comes last, with the contents listed anew, because parting edges changes which ends
        // there are.
        placeVertices(Contents(body));
    }

    /// Those that keep the faces from closing off a space.
    static std::vector<const Face*> openFacesOf(Body& body) {
        std::vector<const Face*> open;
        const Contents all(body);
        for (const Edge* edge : all.edges)
            if (const std::vector<Fin*>& fins = all.fins.at(edge); !isPair(fins))
                open.push_back(faceOf(fins[0]));
        // A face without loops has no edge to show that it is open, so its surface decides: one
        // that closes in itself needs no border.
        for (const Face* face : all.faces)
            if (face->loops.empty() && !isWithoutBorder(face->surface.shape()->surface()))
                open.push_back(face);
        return open;
    }

    /// Of two faces that don't fit together, it is the one that fits nowhere.
    static Jt::XtUtil::BrepProblem findTurned(Body& body) {
        const Contents all(body);
        // An edge whose two fins run the same way counts against both faces. In a cube with one
        // face turned, that face gets 4 and its four neighbours 1 each, so it is the one named.
        std::unordered_map<const Face*, int> misfits;
        for (const auto& [edge, fins] : all.fins)
            if (fins.size() == 2 && fins[0]->sense == fins[1]->sense)
                for (const Fin* fin : fins) ++misfits[faceOf(fin)];
        if (misfits.empty()) return {};
        const auto most =
            std::ranges::max_element(all.faces, {}, [&](const Face* face) { return misfits[face]; });
        return {MB_TURNED_FACE, jtTagOf(**most)};
    }

    // Facades of a solid have sense false, those of a sheet true; both have to change together
    // with the region.
    static void setSolid(Body& body, bool solid) {
        body.regions[0]->solid = solid;
        for (const Face* face : facesOf(body)) holderOf<Facade>(face)->sense = !solid;
    }

    void finish(Body& body) {
        complete(kernel(), body);
        for (const Finding& gap : absorbGaps(body, widestGap * _size)) {
            if (gap.state == MB_EDGE_OFF_SURFACE) continue;
            refuse(gap.state, gap.second ? gap.second : gap.first);
        }
        setAttrib(body, ownDefinition(MB_ATT_scale), {MBL_FIELD_real, {}, {_scale}});
    }

    // Climbs from the entity through its first holder each time until it meets a face, for the
    // caller to name. Without one, the tag reported is -1.
    [[noreturn]] void refuse(int code, Entity* at) {
        while (at && !as<Face>(at)) at = at->holders.empty() ? nullptr : at->holders[0];
        _face = at ? jtTagOf(*at) : -1;
        throw Refusal{code};
    }

    /// Where a solid touches itself along an edge, each pair of faces gets one of its own.
    void separateTouching(Body& body) {
        bool touches = false;
        const Contents all(body);
        for (const Edge* edge : all.edges) {
            const std::vector<Fin*>& fins = all.fins.at(edge);
            // With more than two, as many must run one way as the other, or no pairs can be
            // formed: 4 fins need 2 and 2, and 3 are refused.
            if (fins.size() <= 2) continue;
            if (2 * std::ranges::count(fins, true, &Fin::sense) != std::ssize(fins))
                refuse(MB_BROKEN_BODY, fins.back());
            touches = true;
        }
        if (touches) makeManifold(kernel(), body);
    }

    static int jtTagOf(const Entity& entity) {
        return firstAttrib(entity, findAttDef(MB_ATT_jtTag))->fields[0].ints[0];
    }
    static void remember(Entity& entity, int tag) {
        setAttrib(entity, *findAttDef(MB_ATT_jtTag), {MBL_FIELD_integer, {tag}});
    }
    template <class T> static void setCurve(T& user, Geometry& curve) {
        link(user, user.curve.geometry, &curve);
        user.range[0] = curve.shape->curve().range().low;
        user.range[1] = curve.shape->curve().range().high;
    }

    void fill(Face& face, const JtBrepFace& from) {
        _face = from.tag();
        const JtBrepSurface* surface = _brep.surface(from.surfaceIndex());
        require(surface, MB_FACE_WITHOUT_SURFACE);
        link(face, face.surface.geometry,
             &kernel().makeGeometry(recordOf(nurbsIn<Jt::NURBSSurface<double>>(*surface), _scale)));
        face.surface.sense = !from.isNormalReversed();
        remember(face, from.tag());
        GivenFace& made = _made.emplace_back(GivenFace{&face, {}});
        for (int l = 0; l < _brep.numLoopsOnFace(&from); ++l) {
            const JtBrepLoop* original = _brep.loop(&from, l);
            Loop& loop = append(face, face.loops, kernel().make<Loop>());
            for (int c = 0; c < _brep.numCoedgesOnLoop(original); ++c)
                fill(append(loop, loop.fins, kernel().make<Fin>()), *_brep.coedge(original, c), face);
            // What the loop says of itself is just noted; settleLoops weighs it against the areas.
            made.loops.push_back({&loop, original->isAntiHoleLoop()});
        }
    }

    void fill(Fin& fin, const JtBrepCoedge& from, const Face& face) {
        fin.sense = !from.isXYZReversed();
        if (const JtBrepUVCurve* flat = _brep.uvCurve(from.uvCurveIndex())) {
            // Parameters are no lengths, so they keep the scale 1 while points of edges and
            // surfaces get _scale.
            Geometry& curve = kernel().makeGeometry(recordOf(nurbsIn<Jt::NURBSUVCurve<double>>(*flat), 1));
            setCurve(fin, kernel().makeGeometry(MBL_spcurve(), face.surface.geometry, &curve));
        }
        const JtBrepEdge* original = _brep.edge(&from);
        // An edge not met before gives tag 0, for none, and is made below. A second coedge on it
        // finds it by its tag and shares it.
        Edge* edge = original ? as<Edge>(kernel().find(_edges[original->tag()])) : nullptr;
        link(fin, fin.edge, edge ? edge : &kernel().make<Edge>());
        // The first coedge gives the edge its name and curve, later ones just use it. Without a
        // B-rep edge it stays unnamed, which lets joinSides join it even when not sewing.
        if (edge || !original) return;
        _edges[original->tag()] = fin.edge->tag;
        remember(*fin.edge, original->tag());
        if (const JtBrepXYZCurve* curve = _brep.xyzCurve(original->xyzCurveIndex()))
            setCurve(*fin.edge,
                     kernel().makeGeometry(recordOf(nurbsIn<Jt::NURBSXYZCurve<double>>(*curve), _scale)));
    }

    /// The ends that follow each other in a loop are one vertex, whatever the B-rep says of vertices.
    static void placeVertices(const Contents& all) {
        using End = std::pair<Edge*, int>;
        // Keyed by edge and end: 0 is where the edge starts, 1 where it stops. A fin with sense
        // true stops at 1, and the next one with sense true starts at 0. Each joint is entered
        // both ways, so it can be followed from either end.
        std::multimap<End, End> joints;
        for (const Face* face : all.faces)
            for (const Loop* loop : face->loops)
                for (std::size_t i = 0; i < loop->fins.size(); ++i) {
                    const Fin &fin = *loop->fins[i], &next = *loop->fins[(i + 1) % loop->fins.size()];
                    joints.emplace(End(fin.edge, fin.sense), End(next.edge, !next.sense));
                    joints.emplace(End(next.edge, !next.sense), End(fin.edge, fin.sense));
                }
        for (Edge* first : all.edges)
            for (int end = 0; end < 2; ++end) {
                Vertex* vertex = nullptr;
                // Spreads from one end to those joined to it, directly or over others, and gives
                // them one vertex. Ends that have a spoke are skipped, which also keeps it from
                // going round in circles.
                for (std::vector<End> open{{first, end}}; !open.empty();) {
                    const auto [edge, which] = open.back();
                    open.pop_back();
                    if (edge->ends[which]) continue;
                    link(*edge, edge->ends[which], &kernel().make<Spoke>());
                    link(*edge->ends[which], edge->ends[which]->vertex,
                         vertex ? vertex : vertex = &kernel().make<Vertex>());
                    if (!vertex->point)
                        link(*vertex, vertex->point,
                             &kernel().makeGeometry(MBL_point{vectorOf(stretchOf(*edge)->end(which))}));
                    for (auto [joint, last] = joints.equal_range({edge, which}); joint != last; ++joint)
                        open.push_back(joint->second);
                }
            }
    }

    const JtBrep& _brep;
    const double _scale, _size, _finest;
    const bool _sews;
    int& _face; // that is at work
    std::vector<GivenFace> _made;
    std::unordered_map<int, int> _edges; // by their JT tags
};

} // namespace

// Returns whether any body was made. A refusal in one region also discards the bodies of the
// regions before it.
int Jt::XtUtil::GetMarbelFromJtBrep(const JtBrep& brep, int units, int options, JtVec<int>& bodies,
                                    BrepProblem* problem) {
    JtVec<int> made;
    int face = -1;
    BrepProblem notSolid;
    const int code = kernelCall([&] {
        require(units >= 0 && units < std::ssize(lengthUnits));
        const double metres = lengthUnits[units].metres;
        // In a B-rep of size 10 with values up to 1000 in single precision, sewing gives 1e-4 but
        // the last digit about 4.8e-4, which is taken. It can't go beyond widestGap, here 0.01.
        const double size = brep.geometryBox().diagonal(),
                     finest = std::max(sewing * size, std::min(lastDigitOf(brep), widestGap * size));
        for (int r = 0; r < brep.numRegionsOnBrep(); ++r) {
            Conversion conversion(brep, metres, size * metres, finest * metres, options & joinsOwnEdges,
                                  face);
            const BrepProblem found = conversion.run(brep.region(r), made);
            if (!notSolid.code) notSolid = found;
        }
        session().changes.made += made.size();
    });
    if (code) MB_ENTITY_delete(made.length(), made.data()), made.clear();
    // Without a refusal this may still tell of a problem, next to bodies that were made.
    if (problem) *problem = code ? BrepProblem{code, face} : notSolid;
    bodies = std::move(made);
    return !bodies.empty();
}
