/*
 * Checks a model for faults, and widens stated precisions where small gaps can be put up with. The
 * first check goes from vertices to edges to faces, since the joints of a loop are judged by end
 * points that the edges left behind. The search for turned faces compares the sides shown to a
 * solid, then the loops in the parameters, and measures the volume within whole walls if neither
 * found anything. Absorbing gaps runs the first check at its finest tolerance, and relies on a
 * finding with a gap naming the edge or vertex whose precision has to grow.
 */
#include <quill/marbel/model/Inspection.h>

#include <quill/marbel/bridge/Tessellation.h>
#include <quill/marbel/model/Bodies.h>
#include <quill/marbel/model/Extents.h>
#include <quill/marbel/model/Walls.h>

#include <unordered_set>

namespace marbel {
namespace {

class Inspector {
  public:
    // All the work is done here. The tolerance has a floor, so a caller who passes 0 still hears
    // nothing of gaps up to twice MB_PRECISION.
    Inspector(Entity& root, double tolerance)
        : _all(root), _tolerance(std::max(tolerance, 2 * MB_PRECISION)) {
        _solid.insert(_all.faces.begin(), _all.faces.begin() + _all.numSolidFaces);
        for (Vertex* vertex : _all.vertices)
            if (!vertex->point) add(MB_BAD_VALUE, vertex);
        // Numbers that an evaluator refuses are one more fault.
        for (Edge* edge : _all.edges)
            if (answerOf([&] { inspect(*edge); })) add(MB_BAD_VALUE, edge);
        // Has to follow the edges, which fill _ends. What was found in a face or edge before an
        // evaluator refused stays in the list.
        for (Face* face : _all.faces)
            if (answerOf([&] { inspect(*face); })) add(MB_BAD_VALUE, face);
    }
    std::vector<Finding> findings;

  private:
    void add(MB_state state, Entity* first, Entity* second = nullptr, const Point& point = {},
             double gap = 0) {
        findings.push_back({state, first, second, point, gap});
    }
    void addGap(MB_state state, Entity* first, Entity* second, const Point& point, double gap,
                double precision) {
        // Negated so that a gap that is not a number fails the comparison and gets reported too.
        if (!(gap <= std::max(precision, _tolerance))) add(state, first, second, point, gap);
    }

    // The stretch has to run in the direction of the edge, since its end 0 is held against vertex
    // 0.
    void inspectEnds(const Stretch& stretch, Edge& edge, Entity& owner) {
        const Range& range = stretch.curve().range();
        const auto [low, high] = std::minmax(stretch.from, stretch.to);
        const double slack = 1e-6 * (range.high - range.low);
        // A stretch may cross the seam of a periodic curve but not cover more than one turn: with
        // a period of 6.28, from 5 to 7 passes and from 0 to 7 doesn't. On an open curve both ends
        // have to lie within the range.
        if (low == high ||
            (range.kind == Range::OPEN && (low < range.low - slack || high > range.high + slack)) ||
            (range.period() && high - low > range.period() + slack))
            add(MB_BAD_VALUE, &owner, nullptr, stretch.end(0));
        for (int end = 0; end < 2; ++end)
            if (const auto p = positionOf(edge.vertex(end)))
                addGap(MB_VERTEX_OFF_CURVE, edge.vertex(end), &owner, *p, length(*p - stretch.end(end)),
                       std::max(edge.vertex(end)->precision, edge.precision));
    }

    /// The widest gap between the stretch and what `nearest` finds, at a few places.
    template <class Nearest>
    void inspectCourse(const Stretch& stretch, Edge& edge, Entity& other, Nearest nearest) {
        Point worst;
        double widest = 0;
        for (double t : stretch.curve().checkpoints(stretch.from, stretch.to)) {
            const Point p = stretch.curve().at(t);
            if (const double gap = length(nearest(p) - p); gap > widest) widest = gap, worst = p;
        }
        // One finding for the whole course, at its worst place. The edge comes first because its
        // precision is the one to widen.
        addGap(MB_EDGE_OFF_SURFACE, &edge, &other, worst, widest, edge.precision);
    }

    void inspect(Edge& edge) {
        const std::vector<Fin*>& fins = _all.fins.at(&edge);
        const auto stretch = stretchOf(edge);
        const auto along = std::ranges::count(fins, true, &Fin::sense);
        const bool bounding =
            std::ranges::any_of(fins, [&](Fin* fin) { return _solid.contains(faceOf(fin)); });
        // Half of the fins have to run with the edge. Around a solid, 4 fins need 2 each way, and
        // a single fin or 3 can't balance. The free edge of a sheet, with one fin, is let through,
        // and so is one where three sheets meet.
        if ((bounding || fins.size() == 2) && std::size_t(2 * along) != fins.size())
            add(MB_WRONG_FINS, &edge, nullptr, stretch ? stretch->end(0) : Point());
        // Leaves no entry in _ends, so the joints at this edge are passed over later instead of
        // being reported again.
        if (!stretch) return add(MB_MISSING_CURVE, &edge);
        _ends[&edge] = {stretch->end(0), stretch->end(1)};
        inspectEnds(*stretch, edge, edge);
        for (Fin* fin : fins) {
            Face& face = *faceOf(fin);
            if (fin->curve.geometry && fin->curve.shape() != stretch->shape.get()) {
                // The stretch of a fin runs along the fin. One against its edge, say from 5 to 2,
                // is turned to run from 2 to 5, so that its ends meet the right vertices.
                const Stretch own = stretchOf(*fin)->along(fin->sense);
                inspectEnds(own, edge, *fin);
                // The parameter found for one point is handed to the search for the next; the
                // first search gets none.
                std::optional<double> place;
                inspectCourse(*stretch, edge, *fin, [&](const Point& p) {
                    return own.curve().at(*(place = own.curve().nearest(p, place ? &*place : nullptr)));
                });
                // The fin's curve is based on this very surface, so the distance to the curve has
                // already answered for the face.
                if (own.shape->baseSurface.get() == face.surface.shape()) continue;
            }
            if (!face.surface.geometry || face.mesh() ||
                stretch->shape->baseSurface.get() == face.surface.shape())
                continue;
            const Surface& surface = face.surface.shape()->surface();
            std::optional<UV> place;
            inspectCourse(*stretch, edge, face, [&](const Point& p) {
                return surface.at(*(place = surface.nearest(p, place ? &*place : nullptr)));
            });
        }
    }

    void inspectJoint(Loop& loop, Fin& fin, Fin& next) {
        // A missing edge on the next fin is not reported here, as that fin gets its own turn.
        if (!fin.edge) return add(MB_MISSING_CURVE, &fin);
        const auto before = _ends.find(fin.edge), after = _ends.find(next.edge);
        if (before == _ends.end() || after == _ends.end()) return;
        // _ends holds points in the direction of the edge. A fin with it ends at index 1, one
        // against it at 0; for the start of the next fin it is the other way round.
        const Point end = before->second[fin.sense], start = after->second[!next.sense];
        const Vertex *last = fin.vertex(1), *first = next.vertex(0);
        // With vertices on both sides it counts whether they are the same one. Their distance from
        // the curves was measured with the edges.
        if (last && first) {
            if (last != first) add(MB_OPEN_LOOP, &loop, &fin, end);
        } else {
            addGap(MB_OPEN_LOOP, fin.edge, &loop, end, length(end - start),
                   std::max(fin.edge->precision, next.edge->precision));
        }
    }

    void inspect(Face& face) {
        if (!face.surface.geometry)
            add(MB_FACE_WITHOUT_SURFACE, &face);
        else if (face.mesh() ? !face.mesh()->complete
                             : face.loops.empty() && isEndless(face.surface.shape()->surface()))
            add(MB_BAD_VALUE, &face);
        for (Loop* loop : face.loops) {
            if (loop->fins.empty() && !loop->vertex) add(MB_OPEN_LOOP, loop);
            // The last fin is joined to the first, and a lone fin to itself, which tests whether
            // its edge closes.
            for (std::size_t i = 0; i < loop->fins.size(); ++i)
                inspectJoint(*loop, *loop->fins[i], *loop->fins[(i + 1) % loop->fins.size()]);
        }
    }

    static bool isEndless(const Surface& s) {
        return s.range(0).kind == Range::ENDLESS || s.range(1).kind == Range::ENDLESS;
    }

    const Contents _all;
    const double _tolerance;
    std::unordered_set<const Face*> _solid;
    // Start and end of the edges that have a stretch, whatever direction their fins take.
    std::unordered_map<const Edge*, std::array<Point, 2>> _ends;
};

} // namespace

std::vector<Finding> inspect(Entity& root, double tolerance) { return Inspector(root, tolerance).findings; }

namespace {

/// The faces that show a solid their other side than most do. One that hangs inside it shows both.
void addOddSides(const Shell& shell, std::unordered_set<const Face*>& odd) {
    std::unordered_map<const Face*, std::vector<bool>> sides;
    for (const Facade* facade : shell.facades)
        if (facade->face) sides[facade->face].push_back(facade->sense);
    std::erase_if(sides, [](const auto& face) { return face.second.size() > 1; });
    const auto fronts =
        std::size_t(std::ranges::count_if(sides, [](const auto& face) { return face.second[0]; }));
    // The sense that fewer faces show. With 5 of 6 true, 10 < 6 fails and the one false face is
    // odd; with 1 of 6 true, that one is. At a tie the false ones are named, and where all agree,
    // none.
    const bool rarer = 2 * fronts < sides.size();
    for (const auto& [face, shown] : sides)
        if (shown[0] == rarer) odd.insert(face);
}

Point firstPointOf(const Face& face) {
    for (const Loop* loop : face.loops)
        for (const Fin* fin : loop->fins)
            if (const Vertex* vertex = fin->vertex(0)) return positionOf(vertex).value_or(Point());
    return {};
}

/// What triangles enclose, whose sides turn left seen from outside.
struct Volume {
    explicit Volume(const std::vector<Point>& corners) {
        JtBox3d box;
        for (const Point& p : corners) box.extend(p);
        size = box.diagonal();
        // Measuring from the middle keeps the terms small for a body far from the origin, where
        // large ones would cancel badly.
        const Point middle = (box.min + box.max) * 0.5;
        for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
            const Point across = cross(corners[i + 1] - corners[i], corners[i + 2] - corners[i]) * 0.5;
            // A pyramid from the middle to the triangle, negative if the triangle looks inwards. A
            // cube of side 2 has 12 triangles of area 2 at distance 1, so 12 * 2/3 = 8.
            value += dot(corners[i] - middle, across) / 3;
            area += length(across);
            open += across;
        }
    }
    double value = 0, area = 0, size = 0;
    Point open; ///< nothing where they close up
};

/// Over the boxes of the outlines: wrong for thin walls, but soon done.
Volume roughVolume(const std::vector<Face*>& faces) {
    std::vector<Point> corners;
    for (const Face* face : faces) {
        const Jt::UVBox<double> box = outlineOf(*face).box;
        const Surface& surface = face->surface.shape()->surface();
        const int steps = face->surface.shape()->as<MBL_plane>() ? 1 : 4;
        std::vector<Point> grid;
        for (const double v : evenly(box.min[1], box.max[1], steps))
            for (const double u : evenly(box.min[0], box.max[0], steps)) grid.push_back(surface.at({u, v}));
        // The grid has steps + 1 points to a row. With 4 steps, the first cell has the corners 0,
        // 1, 6 and 5.
        for (int row = 0; row < steps; ++row)
            for (int i = row * (steps + 1); i < row * (steps + 1) + steps; ++i) {
                const Point &a = grid[i], &b = grid[i + 1], &c = grid[i + steps + 2],
                            &d = grid[i + steps + 1];
                if (face->surface.sense)
                    corners.insert(corners.end(), {a, b, c, a, c, d});
                else
                    corners.insert(corners.end(), {c, b, a, d, c, a});
            }
    }
    return Volume(corners);
}

/// Whether they clearly look into the space that they close off, or out of it.
bool look(bool inwards, const std::vector<Face*>& faces) {
    // Spares the triangulation where the boxes already look clearly outwards. The cube of side 2
    // has 8 against 0.02 * 24 * 3.46 = 1.7.
    if (inwards && std::ranges::none_of(faces, &Face::mesh))
        if (const Volume rough = roughVolume(faces); rough.value > 0.02 * rough.area * rough.size)
            return false;
    // Chords that cut through a thin wall may turn it, so these have to be much shorter.
    for (const double chord : {2e-3, 1e-4, 1e-5}) {
        const Volume volume(roughTriangles(faces, chord));
        const double value = inwards ? -volume.value : volume.value;
        if (!(value > 0) || length(volume.open) > 1e-3 * volume.area) return false;
        // The volume has to exceed what moving the whole area by the chord, taken relative to the
        // size, could change. A plate of 1 by 1 by 0.001 has 0.001 against about 0.0057 at the
        // first chord, and 0.00028 at the second, which settles it.
        if (value > chord * volume.size * volume.area) return true;
    }
    // Still in doubt at the finest chord counts as no, so such a wall is not reported.
    return false;
}

/// The outside of a solid looks out of the space that it closes off, the wall of a cavity into it. Answers a
/// face of each that doesn't.
std::vector<Face*> facesOfTurnedWalls(Body& body) {
    std::vector<Wall> walls = wallsOf(body);
    std::vector<Wall*> turned;
    for (Wall& wall : walls)
        answerOf([&] {
            // An even depth is an outside, wrong if it looks inwards; an odd one is a cavity,
            // wrong if it looks outwards.
            if (look(wall.depth % 2 == 0, wall.faces) && isDepthCertain(wall, walls)) turned.push_back(&wall);
        });
    std::vector<Face*> found;
    for (const Wall* wall : turned) {
        // What fills a cavity exactly may as well lie around it: only the two together can tell.
        std::vector<Face*> faces = wall->faces;
        for (const Wall* other : turned)
            if (other != wall && fillTheSameSpace(*other, *wall))
                faces.insert(faces.end(), other->faces.begin(), other->faces.end());
        if (faces.size() == wall->faces.size() || look(true, faces)) found.push_back(wall->faces[0]);
    }
    return found;
}

} // namespace

std::vector<Finding> findTurnedFaces(Entity& root) {
    std::vector<Finding> found;
    std::unordered_set<const Face*> odd;
    if (const Body* body = as<Body>(&root))
        for (const Region* region : body->regions)
            if (region->solid)
                for (const Shell* shell : region->shells) addOddSides(*shell, odd);
    for (Face* face : facesIn(root)) {
        bool turned = odd.contains(face);
        // Numbers that an evaluator refuses are reported by the other checks.
        answerOf([&] {
            turned = turned || (face->surface.geometry && !face->mesh() &&
                                (isInsideOut(*face) || runsBeneathNeighbours(*face)));
        });
        if (!turned) continue;
        found.push_back({MB_TURNED_FACE, face, nullptr, firstPointOf(*face)});
    }
    // Volumes tell something only once the faces of a wall agree, so this waits until no single
    // face is turned.
    if (Body* body = as<Body>(&root); body && found.empty())
        answerOf([&] {
            for (Face* face : facesOfTurnedWalls(*body))
                found.push_back({MB_INSIDE_OUT, face, nullptr, firstPointOf(*face)});
        });
    return found;
}

std::vector<Finding> absorbGaps(Body& body, double tolerance) {
    std::vector<Finding> left;
    for (const Finding& finding : inspect(body, 0)) {
        if (finding.gap > 0 && finding.gap <= tolerance) {
            double& precision = as<Edge>(finding.first) ? as<Edge>(finding.first)->precision
                                                        : as<Vertex>(finding.first)->precision;
            // The margin keeps rounding from bringing the same gap up again: 0.02 becomes 0.02002.
            // Of several gaps at one edge or vertex the largest stays.
            precision = std::max(precision, finding.gap * 1.001);
        } else if (finding.gap > 0 || finding.state == MB_OPEN_LOOP ||
                   finding.state == MB_FACE_WITHOUT_SURFACE) {
            // Gaps beyond the tolerance are handed back, as are loops with different vertices at a
            // joint, which carry no gap. Other findings without a gap, such as bad values or wrong
            // fins, are dropped here.
            left.push_back(finding);
        }
    }
    return left;
}

} // namespace marbel
