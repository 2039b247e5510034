/*
 * Works out where edges, fins and faces lie: the stretch of a curve that each covers, the outline
 * of a face in the parameters of its surface, the signed areas of loops, and boxes in space. Trace
 * turns the fins of a loop into a chain of parameter places without jumps. trackOf() takes area,
 * box and turns from that chain, and outlineOf(), isInsideOut() and areaOf() judge by these
 * tracks. boxOf() needs both the stretches of the edges and the outlines of the faces.
 */
#include <quill/marbel/model/Extents.h>

#include <quill/JtBrep/conversion/SurfaceChart.h>
#include <quill/marbel/model/Bodies.h>

#include <numbers>

namespace marbel {
namespace {

// The result runs in the direction of the use. Equal ends of the range mean that it has to be
// found from the vertices; these are given in the direction of the use, so with a reversed sense
// the end vertex belongs to the lower parameter.
Stretch stretchOn(const Use& use, const double (&range)[2], const Vertex* start, const Vertex* end) {
    Stretch stretch{use.geometry->shape, std::min(range[0], range[1]), std::max(range[0], range[1])};
    if (range[0] != range[1]) return stretch.along(use.sense);
    const Curve& curve = stretch.curve();
    const Range& whole = curve.range();
    const auto low = positionOf(use.sense ? start : end), high = positionOf(use.sense ? end : start);
    stretch.from = low ? curve.nearest(*low) : whole.low;
    stretch.to = high ? curve.nearest(*high) : whole.period() ? stretch.from : whole.high;
    if (const double period = whole.period()) {
        if (stretch.from > whole.high - 1e-9 * period) stretch.from -= period;
        // Lifts the end into the first turn above the start. With a period of 360, 350 to 10
        // becomes 350 to 370, 10 to 350 stays, and 90 to 90 becomes 90 to 450, a full turn. Thanks
        // to the 1e-9, an end that rounding put just above the start gives a full turn too, not an
        // empty stretch.
        stretch.to += period * (std::floor((stretch.from - stretch.to) / period + 1e-9) + 1);
    } else if (whole.kind == Range::OPEN) {
        // A curve that comes back to its start, or nearly so, has both ends at one vertex.
        const auto nearEnd = [&](double t, double bound, const Point& p) {
            return length(curve.at(bound) - p) <= length(curve.at(t) - p) + 1e-9 ? bound : t;
        };
        if (low) stretch.from = nearEnd(stretch.from, whole.low, *low);
        if (high) stretch.to = nearEnd(stretch.to, whole.high, *high);
        if (start && start == end) stretch.from = whole.low, stretch.to = whole.high;
    }
    return stretch.along(use.sense);
}

struct Track {
    Loop* loop;
    Jt::UVBox<double> box;
    UV middle;
    double area = 0; // positive with the face inside
    int turns[2] = {0,
                    0}; // around a closed surface, with the face on the left seen from the surface's normal
    bool isClosed = false; // in the parameters: neither around the surface nor through a pole
};

/// As many steps in place of each.
std::vector<double> divided(const std::vector<double>& ts, int steps) {
    std::vector<double> finer{ts[0]};
    for (std::size_t i = 1; i < ts.size(); ++i)
        for (int k = 1; k <= steps; ++k) finer.push_back(std::lerp(ts[i - 1], ts[i], double(k) / steps));
    return finer;
}

/// Follows a loop in the parameters.
class Trace {
  public:
    Trace(const Loop& loop, const Face& face)
        : _loop(loop), _face(face), _surface(face.surface.shape()->surface()), _chart(_surface.underlying()) {
        JtBox3d box;
        for (const Fin* fin : loop.fins) {
            if (fin->edge && fin->edge->precision > MB_PRECISION)
                _slack = std::max(_slack, fin->edge->precision);
            if (const auto way = stretchOf(*fin))
                for (const double t : evenly(way->from, way->to, 4)) box.extend(way->curve().at(t));
        }
        _size = box.diagonal();
    }

    /// Without jumps, but for a last one to where it began in another turn.
    std::vector<UV> run(int finer) {
        _places.clear();
        for (const Fin* fin : _loop.fins)
            if (const auto flat = uvStretchOf(*fin, _face)) {
                std::vector<UV> places;
                // The places come from the flat curve at the parameters of the curve in space, so
                // nothing has to be projected.
                const std::vector<double> ts = // as they bend in space
                    fin->curve.shape()->curve().samples(flat->from, flat->to);
                for (const double t : divided(ts, finer)) {
                    const Point p = flat->curve().at(t);
                    places.emplace_back(p[0], p[1]);
                }
                add(std::move(places));
            } else if (const auto way = stretchOf(*fin)) {
                follow(*way, finer);
            }
        // Repeats the first place in the turn where the loop arrives. A loop once around a period
        // of 360 that begins at 10 ends at 370, or at -350 the other way; trackAlong() reads the
        // turns from this difference.
        if (!_places.empty()) join({_places[0]}, _beganAlong);
        return std::move(_places);
    }
    bool passesPole = false;

  private:
    void follow(const Stretch& way, int finer) {
        const std::vector<double> ts = divided(way.samples(), finer);
        const auto at = [&](double part) {
            const double place = part * double(ts.size() - 1);
            // The cap puts part 1 at the end of the last interval instead of beyond it. With 5
            // samples, part 0.6 gives place 2.4, which is 0.4 of the way from the third to the
            // fourth.
            const std::size_t i = std::min(std::size_t(place), ts.size() - 2);
            return way.curve().at(std::lerp(ts[i], ts[i + 1], place - double(i)));
        };
        std::vector<double> stops{0, 1}; // a curve that runs over a pole jumps in the parameters
        for (const quill::SurfaceChart::Pole& pole : _chart.poles) {
            const auto meets = [&](double part) { return length(at(part) - pole.point) <= nearPole(); };
            // Only a pole in the middle splits the path. One at either end already lies between
            // two pieces, where join() deals with it.
            if (const double part = quill::nearestPart(at, pole.point); meets(part) && !meets(0) && !meets(1))
                stops.push_back(part);
        }
        std::ranges::sort(stops);
        for (std::size_t i = 1; i < stops.size(); ++i) {
            const auto path = [&](double part) { return at(std::lerp(stops[i - 1], stops[i], part)); };
            add(_chart.follow(path, int(ts.size()) - 1, _surface.nearest(path(0)), _size, _slack));
        }
    }
    double nearPole() const { return quill::SurfaceChart::nearPole(_size, _size, _slack); }

    const quill::SurfaceChart::Pole* poleAt(const UV& uv) const {
        return _chart.poleAt(_chart.point(uv), nearPole(), uv);
    }
    void add(const std::vector<UV>& places) {
        // A piece whose middle is at a pole counts as running along it. Its own places then tell
        // how far it goes around, and join() adds no turn.
        const bool runsAlong = poleAt(places[places.size() / 2]);
        if (_places.empty()) _beganAlong = runsAlong;
        join(places, runsAlong);
    }
    /// At a pole the parameters don't tell how far around a loop goes on, unless it runs along there; the
    /// side on which its face lies does.
    void join(const std::vector<UV>& places, bool runsAlong) {
        const UV last = _places.empty() ? places[0] : _places.back();
        UV shift = _chart.turnsTowards(places[0], last);
        const auto* pole = _places.empty() || runsAlong || _ranAlong ? nullptr : poleAt(last);
        if (const int around = pole ? 1 - pole->direction : 0; pole) {
            passesPole = true;
            const double period = _chart.axes[around].period,
                         way = ((pole->side == 1) == (around == 1)) == _face.surface.sense ? 1 : -1;
            // The step around the pole has to go forward in the direction of the way. With a
            // period of 360, a last place at 90 and a next piece from 30, a way of 1 lifts that
            // piece to 390, while a way of -1 leaves it at 30.
            if ((places[0][around] + shift[around] - last[around]) * way < 1e-6 * period)
                shift[around] += way * period;
        }
        for (const UV& uv : places) _places.push_back(uv + shift);
        _ranAlong = runsAlong;
    }

    const Loop& _loop;
    const Face& _face;
    const Surface& _surface;
    const quill::SurfaceChart _chart;
    double _size = 0, _slack = 0; // how loosely it was drawn
    std::vector<UV> _places;
    bool _beganAlong = false, _ranAlong = false; // a pole
};

Track trackAlong(Loop& loop, const std::vector<UV>& places, const Face& face, const Surface& surface) {
    Track track{&loop};
    const int side = face.surface.sense ? 1 : -1;
    for (std::size_t i = 0; i < places.size(); ++i) {
        // The shoelace formula, with each place taken relative to the first, so that a small loop
        // far from the origin doesn't lose its digits.
        const UV a = places[i] - places[0], b = places[(i + 1) % places.size()] - places[0];
        track.area += side * (a[0] * b[1] - a[1] * b[0]) / 2;
        track.box.extend(places[i]);
    }
    track.middle = (track.box.min + track.box.max) * 0.5;
    // The last place is the first one again, whole periods away. More than one turn is cut to one,
    // and the sign is reversed for a face against its surface.
    for (int i = 0; i < 2; ++i)
        if (const double period = surface.range(i).period())
            track.turns[i] =
                side * int(std::clamp(std::round((places.back()[i] - places[0][i]) / period), -1., 1.));
    return track;
}

std::optional<Track> trackOf(Loop& loop, const Face& face, const Surface& surface) {
    Trace trace(loop, face);
    double before = 0;
    for (int finer = 1;; finer *= 2) {
        const std::vector<UV> places = trace.run(finer);
        if (places.empty()) return {};
        Track track = trackAlong(loop, places, face, surface);
        track.isClosed = !trace.passesPole && !track.turns[0] && !track.turns[1];
        // The chords of a thin loop may cut off more than it has. Twice as many leave a quarter of that.
        const UV size = track.box.max - track.box.min;
        const double growth = track.area - std::exchange(before, track.area);
        // The area of a loop that isn't closed in the parameters is not refined, and one that
        // fills more than a fiftieth of its box is good enough at once.
        if (!track.isClosed || (finer == 1 && std::abs(track.area) > 0.02 * size[0] * size[1])) return track;
        if (finer > 1 && (std::abs(track.area) > 2 * std::abs(growth) || finer == 16)) {
            // If each doubling leaves a quarter of the error, a third of the last growth is still
            // to come: 0.6 and then 0.9 give 0.9 + 0.1 = 1. The sixteenfold division ends the
            // search in any case.
            track.area += growth / 3;
            return track;
        }
    }
}

std::vector<Track> tracksOf(const Face& face, const Surface& surface) {
    std::vector<Track> tracks;
    for (Loop* loop : face.loops)
        if (const std::optional<Track> track = trackOf(*loop, face, surface)) tracks.push_back(*track);
    return tracks;
}

const Track& largestOf(const std::vector<Track>& tracks) {
    return *std::ranges::max_element(tracks, {}, [](const Track& t) { return std::abs(t.area); });
}

/// Of a loop around the surface: the face goes on from it towards higher parameters.
bool isLower(const Track& track, int around) { return (track.turns[around] > 0) == (around == 0); }

/// In which direction a fin goes from its start, or back from its end.
Point wayFrom(int end, const Fin& fin) {
    const auto stretch = stretchOf(fin);
    require(stretch.has_value(), MB_BROKEN_BODY);
    // For end 1 the stretch is turned around, so that it starts at the fin's end and the small
    // step leads back into the fin.
    const Stretch way = stretch->along(!end);
    return unit(way.curve().at(way.from + 1e-6 * (way.to - way.from)) - way.end(0));
}

/// The face lies on both sides of an edge that its loop passes twice, as of a seam. So where such an edge
/// leaves the others, it goes into the face.
bool hasSeamOutside(const Loop& loop, const Face& face) {
    constexpr double slack = 0.05;
    const std::size_t n = loop.fins.size();
    std::unordered_map<const Edge*, std::size_t> firsts;
    // By index, both ways: in a loop of border, seam, rim and seam again, 1 and 3 name each other.
    std::unordered_map<std::size_t, std::size_t> backs;
    for (std::size_t i = 0; i < n; ++i)
        if (const auto [first, isNew] = firsts.try_emplace(loop.fins[i]->edge, i); !isNew && first->first)
            backs[i] = first->second, backs[first->second] = i;
    for (const auto& [there, back] : backs) {
        const std::size_t before = (there + n - 1) % n, after = (back + 1) % n;
        if (backs.contains(before) || backs.contains(after)) continue;
        const Surface& surface = face.surface.shape()->surface();
        const Fin& seam = *loop.fins[there];
        const Point inside = wayFrom(0, seam), border = wayFrom(0, *loop.fins[after]);
        const Stretch way = *stretchOf(seam);
        const Point normal = surface.normal(surface.nearest(way.end(0))) * (face.surface.sense ? 1. : -1.);
        // Nothing is concluded from a seam too short to have a clear direction, or where seam or
        // border leaves the tangent plane by more than the slack.
        const bool isClear =
            length(way.curve().at((way.from + way.to) / 2) - way.end(0)) > 100 * MB_PRECISION &&
            std::abs(dot(normal, inside)) < slack && std::abs(dot(normal, border)) < slack;
        const auto angleTo = [&](const Point& way) { // the face begins at 0
            const double angle = std::atan2(dot(normal, cross(border, way)), dot(border, way));
            return angle < 0 ? angle + 2 * std::numbers::pi : angle;
        };
        // The face fills the angles from 0, along the fin after the seam, to this one, back along
        // the fin before it. At a square corner that is about 1.57: a seam at 0.8 runs into the
        // face, while one at 3.1 lies outside.
        const double end = angleTo(wayFrom(1, *loop.fins[before]));
        if (isClear && end > slack && angleTo(inside) > end + slack &&
            angleTo(inside) < 2 * std::numbers::pi - slack)
            return true;
    }
    return false;
}

bool isClosed(const Surface& surface) {
    return (surface.range(0).period() || surface.range(1).period()) &&
           surface.range(0).kind != Range::ENDLESS && surface.range(1).kind != Range::ENDLESS;
}

/// The face runs once around direction `around`; its loops, or the surface, bound the other one.
void boundBand(Jt::UVBox<double>& box, const std::vector<Track>& tracks, int around, const Surface& surface) {
    const int across = 1 - around;
    const Track *lower = nullptr, *upper = nullptr;
    for (const Track& track : tracks)
        if (track.turns[around]) (isLower(track, around) ? lower : upper) = &track;
    box.min[around] = surface.range(around).low;
    box.max[around] = surface.range(around).high;
    const double period = surface.range(across).period();
    if (lower && upper && !period) return;
    // outlineOf() may have moved these loops by whole turns, so their own places are taken again.
    // With a period of 360, a lower loop at 300 and an upper one at 40, the upper bound is then
    // raised by 360 to lie above the lower.
    if (lower) box.min[across] = lower->box.min[across];
    if (upper) box.max[across] = upper->box.max[across];
    if (lower && upper)
        box.max[across] +=
            period * (std::floor((lower->middle[across] - upper->middle[across]) / period + 1e-9) + 1);
    else if (lower)
        box.max[across] = surface.reach(across, lower->middle[across], true);
    else
        box.min[across] = surface.reach(across, upper->middle[across], false);
}

/// Takes in the points of a line on a curve or surface, and what may bulge out between them.
template <class At>
void enclose(JtBox3d& box, const std::vector<double>& ts, At at, const Point& margin = {},
             Point* widest = nullptr) {
    // Between two samples the box takes in the chord, and the chord moved by 1.25 times the offset
    // of the curve's middle. A parabola is farthest from its chord right there, so for it a
    // quarter is to spare. A single parameter adds nothing.
    Point a = at(ts[0]);
    for (std::size_t i = 1; i < ts.size(); ++i) {
        const Point b = at(ts[i]), off = at((ts[i - 1] + ts[i]) / 2) - (a + b) * 0.5;
        for (const Point& end : {a, b})
            for (const Point& p : {end, end + off * 1.25}) box.extend(p - margin), box.extend(p + margin);
        for (int k = 0; widest && k < 3; ++k) (*widest)[k] = std::max((*widest)[k], 1.25 * std::abs(off[k]));
        a = b;
    }
}

void encloseInside(JtBox3d& box, const Face& face) {
    if (const Mesh* mesh = face.mesh()) {
        for (int corner : mesh->corners) box.extend(mesh->point(corner));
        return;
    }
    const Shape* shape = face.surface.shape();
    // On a plane or a cylinder, a straight line through an inner point ends at the edges, so the
    // box that boxOf() takes of these holds the inside too. Without loops there are no edges to
    // rely on.
    if (!shape ||
        (!face.loops.empty() && (shape->as<MBL_plane>() || shape->as<MBL_cyl>() || shape->as<MBL_swept>())))
        return;
    const Surface& surface = shape->surface();
    const Jt::UVBox<double> range = outlineOf(face).box;
    if (!range.valid()) return;
    const std::vector<double> us = surface.samples(0, range.min[0], range.max[0]),
                              vs = surface.samples(1, range.min[1], range.max[1]);
    // Lines in one direction miss what bulges out between them. The first pass notes how far the
    // surface rises between two samples of v, and the second lays that as a margin around the
    // lines that cross.
    Point bulge;
    for (double u : us) enclose(box, vs, [&](double v) { return surface.at({u, v}); }, {}, &bulge);
    for (double v : vs) enclose(box, us, [&](double u) { return surface.at({u, v}); }, bulge);
}

} // namespace

std::optional<Point> positionOf(const Vertex* vertex) {
    if (!vertex || !vertex->point) return {};
    return pointOf(vertex->point->shape->as<MBL_point>()->position);
}

std::optional<Stretch> stretchOf(const Edge& edge) {
    if (edge.curve.geometry) return stretchOn(edge.curve, edge.range, edge.vertex(0), edge.vertex(1));
    // An edge without a curve takes that of a fin, turned from the fin's direction to its own.
    // Only a fin that has a curve is asked, and such a fin doesn't ask its edge, so the two
    // functions never call each other in a circle.
    bool planar = true;
    for (const Fin* fin : finsOf(edge)) {
        if (fin->curve.geometry) return stretchOf(*fin)->along(fin->sense);
        const Face* face = faceOf(fin);
        planar = planar && (!face || (face->surface.geometry && face->surface.shape()->as<MBL_plane>()));
    }
    const auto start = positionOf(edge.vertex(0)), end = positionOf(edge.vertex(1));
    if (!planar || !start || !end || !(length(*end - *start) > 0)) return {};
    // The direction has length 1, so the parameter is the distance: from (0, 0, 0) to (3, 4, 0) it
    // runs from 0 to 5.
    return Stretch{std::make_shared<Shape>(MBL_line{vectorOf(*start), vectorOf(unit(*end - *start))}), 0,
                   length(*end - *start)};
}

std::optional<Stretch> stretchOf(const Fin& fin) {
    if (fin.curve.geometry) return stretchOn(fin.curve, fin.range, fin.vertex(0), fin.vertex(1));
    const auto stretch = fin.edge ? stretchOf(*fin.edge) : std::nullopt;
    return stretch ? stretch->along(fin.sense) : stretch;
}

std::optional<Stretch> uvStretchOf(const Fin& fin, const Face& face) {
    // The flat curve counts only if it lies on the very shape that the face has and can be
    // evaluated. Otherwise Trace follows the curve in space.
    const Shape* shape = fin.curve.shape();
    if (!shape || !shape->as<MBL_spcurve>() || shape->baseSurface.get() != face.surface.shape() ||
        !shape->baseCurve->curve().evaluator())
        return {};
    const Stretch stretch = *stretchOf(fin);
    return Stretch{shape->baseCurve, stretch.from, stretch.to};
}

Outline outlineOf(const Face& face) {
    require(face.surface.geometry, MB_BROKEN_BODY);
    const Surface& surface = face.surface.shape()->surface();
    const std::vector<Track> tracks = tracksOf(face, surface);
    if (tracks.empty()) return {surface.domain()};

    const Track& largest = largestOf(tracks);
    Outline outline{{}, largest.loop};
    for (const Track& track : tracks) {
        // Loops may be found in different turns of a periodic surface. Each is brought by whole
        // periods next to the largest, or the joined box would be too wide.
        UV shift;
        for (int i = 0; i < 2; ++i)
            shift[i] = surface.range(i).near(track.middle[i], largest.middle[i]) - track.middle[i];
        outline.box.extend({track.box.min + shift, track.box.max + shift});
    }
    for (int around = 0; around < 2; ++around)
        if (std::ranges::any_of(tracks, [&](const Track& t) { return t.turns[around]; })) {
            boundBand(outline.box, tracks, around, surface);
            if (tracks.size() > 1) outline.outer = nullptr;
            return outline;
        }
    // Here a negative area means that the face is what lies around the loop, as on a sphere with a
    // round hole, so the whole domain is answered and no loop is the outer one.
    if (isClosed(surface) && largest.area < 0) return {surface.domain()};
    return outline;
}

bool isInsideOut(const Face& face) {
    const Surface& surface = face.surface.shape()->surface();
    const std::vector<Track> tracks = tracksOf(face, surface);
    if (tracks.empty()) return false;
    if (std::ranges::any_of(tracks, [&](const Track& t) { return hasSeamOutside(*t.loop, face); }))
        return true;
    for (int around = 0; around < 2; ++around) {
        // Two loops that both bound the face from below, or both from above, contradict each
        // other; exchange() answers the earlier one, if there was any.
        const Track *lower = nullptr, *upper = nullptr;
        for (const Track& track : tracks)
            if (track.turns[around])
                if (std::exchange(isLower(track, around) ? lower : upper, &track)) return true;
        if (!lower && !upper) continue;
        const int across = 1 - around;
        const Range& range = surface.range(across);
        // With a period across, an upper loop below the lower one just belongs to the next turn,
        // so their order tells something only without a period.
        if (lower && upper) return !range.period() && lower->middle[across] > upper->middle[across];
        // With a single loop the face goes on to where reach() ends. It is inside out if that is
        // the far end of an endless range, or if the loop already lies at the end and leaves no
        // room for the face.
        const double start = (lower ? lower : upper)->middle[across],
                     end = surface.reach(across, start, lower);
        return range.kind == Range::ENDLESS ? end == (lower ? range.high : range.low)
                                            : std::abs(end - start) < 1e-6 * (range.high - range.low);
    }
    // On a closed surface a negative loop may be a hole, so it proves nothing there. The millionth
    // of the box passes over loops so flat that their sign is chance.
    const Track& largest = largestOf(tracks);
    const UV size = largest.box.max - largest.box.min;
    return !isClosed(surface) && largest.area < -1e-6 * size[0] * size[1];
}

bool runsBeneathNeighbours(const Face& face) {
    const Surface& surface = face.surface.shape()->surface();
    if (face.loops.empty() || !isClosed(surface)) return false;
    const Jt::UVBox<double> box = outlineOf(face).box, whole = surface.domain();
    if (box.width() * box.height() < 0.55 * whole.width() * whole.height()) return false;

    const auto placeOn = [](const Face& f, const Point& p, Point& normal) {
        const Surface& s = f.surface.shape()->surface();
        const UV uv = s.nearest(p);
        normal = s.normal(uv) * (f.surface.sense ? 1. : -1.);
        return s.at(uv);
    };
    constexpr double parallel = 0.999;
    bool beneath = false;
    for (const Loop* loop : face.loops)
        for (const Fin* fin : loop->fins) {
            const auto way = stretchOf(*fin);
            const std::vector<Fin*> fins = fin->edge ? finsOf(*fin->edge) : std::vector<Fin*>();
            // The comparison is the index: it gives 1 if this fin is the first of the pair and 0
            // if it is the second, so the other fin is taken.
            const Face* other = isPair(fins) ? faceOf(fins[fins[0] == fin]) : nullptr;
            if (!way || !other || other == &face || !other->surface.geometry || other->mesh()) continue;
            const auto at = [&](double share) {
                return way->curve().at(way->from + share * (way->to - way->from));
            };
            const std::array places{0.25, 0.5, 0.75};
            std::size_t sharp = 0;
            for (const double share : places) {
                const Point p = at(share), along = at(share + 1e-4) - at(share - 1e-4);
                Point normal, otherNormal, ignored;
                placeOn(face, p, normal), placeOn(*other, p, otherNormal);
                const double turn = dot(normal, otherNormal);
                // Normals that agree mean a smooth passage, and one such place settles the answer
                // for the whole face. Only where they are opposite, below -0.999, is the place
                // looked at further.
                if (turn > parallel) return false;
                if (turn > -parallel) continue;
                const double step = 0.1 * length(at(share) - at(share - 0.25));
                // A loop has its face on the left, so the cross product of normal and direction
                // points into the face. A short step that way, both surfaces are compared along
                // the normal, and a neighbour that lies above ends the search.
                const Point inside = p + unit(cross(normal, along)) * step;
                const Point off = placeOn(*other, inside, ignored) - placeOn(face, inside, ignored);
                if (dot(off, normal) > 1e-6 * step) return false;
                ++sharp;
            }
            beneath = beneath || sharp == places.size(); // a slanted hole has a sharp edge at one side only
        }
    return beneath;
}

Jt::UVBox<double> uvBoxOf(const Face& face) {
    Jt::UVBox<double> box = outlineOf(face).box;
    for (int i = 0; i < 2; ++i) {
        const Range& range = face.surface.shape()->surface().range(i);
        const double period = range.period(), middle = (box.min[i] + box.max[i]) / 2;
        if (!period) continue;
        // Brings the middle of the box into the range by whole periods. With a period of 360 from
        // 0, a box from 350 to 410 has its middle at 380 and becomes -10 to 50, so a bound may
        // still stick out.
        const double shift = period * std::floor((middle - range.low) / period + 1e-9);
        const bool whole = box.max[i] - box.min[i] > period * (1 - 1e-9);
        box.min[i] = whole ? range.low : box.min[i] - shift;
        box.max[i] = whole ? range.high : box.max[i] - shift;
    }
    return box;
}

double areaOf(Loop& loop, const Face& face) {
    const std::optional<Track> track = trackOf(loop, face, face.surface.shape()->surface());
    // A loop around the surface or through a pole encloses no area in the parameters alone, so it
    // answers 0, as does one without curves.
    return track && track->isClosed ? track->area : 0;
}

JtBox3d boxOf(Entity& root) {
    const Contents all(root);
    JtBox3d box;
    // Vertices are taken by themselves, as a lone one has no edge and some edges have no stretch.
    for (const Vertex* vertex : all.vertices)
        if (const auto p = positionOf(vertex)) box.extend(*p);
    for (const Edge* edge : all.edges)
        if (const auto stretch = stretchOf(*edge))
            enclose(box, stretch->samples(), [&](double t) { return stretch->curve().at(t); });
    for (const Face* face : all.faces) encloseInside(box, *face);
    return box;
}

} // namespace marbel
