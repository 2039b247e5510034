#include <quill/JtBrep/conversion/BodyConversion.h>

#include <quill/JtBrep/conversion/Tolerances.h>
#include <quill/JtBrep/geometry/AnalyticCurves.h>

#include <map>
#include <ranges>

// A face that runs around its surface, or through a pole, is cut open. All coedges are brought into one
// period of the parameter plane, the sheet; there the loops fall into chains that end on the sheet's border.
// Walking along the border from each end to the next start closes them again: with seams, which come in pairs
// on opposite sides, and with coedges that stand for poles.

namespace quill {

using namespace Jt;

class BodyConversion::Seams {
  public:
    Seams(BodyConversion& run, Index face) : _run(run), _face(face), _chart(run.chartOf(face)) {}

    void cut() {
        for (Index l : loops())
            std::erase_if(_run._loops[l].coedges, [&](Index c) { return _run.isAtPole(c); });
        std::erase_if(loops(), [&](Index l) { return _run._loops[l].coedges.empty(); });
        for (Index l : loops()) _run.shareSeams(l);
        _run.takeOutSeams(_face);
        std::vector<Outline> outlines;
        for (Index l : loops()) outlines.push_back(_run.outlineOf(_run._loops[l].coedges));
        for (int d = 0; d < 2; ++d) beginAcross(d, outlines);
        for (int d = 0; d < 2; ++d) placeSheet(d, outlines);
        for (int d = 0; d < 2; ++d)
            if (period(d) > 0) splitAtBorder(d);
        findWays();
        replaceLoops();
        _run.tellKinds(_face);
        for (int d = 0; d < 2; ++d)
            if (period(d) > 0) _run.joinSeam(_face, d, _sheet.min[d]);
    }

  private:
    /// A coedge, or else a stretch of the border. Its sides are numbered counter-clockwise from the bottom.
    struct Step {
        Index coedge = none;
        int side = 0;
        JtVec2d from = {}, to = {};
    };
    struct Chain {
        std::vector<Step> steps;
        JtVec2d start, end;
        bool taken = false;
    };
    static int directionAcross(int side) { return side % 2 == 0; }
    static int endOf(int side) { return side == 1 || side == 2; }

    std::vector<Index>& loops() const { return _run._faces[_face].loops; }
    double period(int d) const { return _chart.axes[d].period; }
    double width(int d) const { return _sheet.max[d] - _sheet.min[d]; }
    /// What lies on the border: edges stray from a seam that they follow.
    double nearness(int d) const { return within::onCut * width(d); }
    bool isOnBorder(int d, const JtVec2d& uv) const {
        return std::abs(offCut(d, uv[d], _sheet.min[d])) <= nearness(d);
    }
    double offCut(int d, double t, double cut) const { return std::remainder(t - cut, period(d)); }
    double closeToCut(int d) const { return 2 * within::visible * period(d); }
    double turnOf(int d, double t) const { return std::floor((t - _sheet.min[d]) / period(d)); }

    void beginAcross(int d, const std::vector<Outline>& outlines);
    void placeSheet(int d, const std::vector<Outline>& outlines);
    double costOfCut(int d, double cut, const Outline& outline) const;
    void splitAtBorder(int d);
    std::optional<double> firstCrossing(int d, Index coedge) const;
    bool runsAlongCut(int d, Index coedge) const;
    void bringOntoSheet(Index coedge);
    bool breaks(Index before, Index after, JtVec2d& end, JtVec2d& start);
    void makeChains(const Loop& loop);
    double around(const JtVec2d& p) const;
    double angleAt(const Chain& chain, bool end, double reach) const;
    double wayBetween(const Chain& from, const Chain& to) const;
    void alongBorder(JtVec2d from, const JtVec2d& to, double way, std::vector<Step>& steps) const;
    void findWays();
    /// None: the loops contradict each other. Loose: a hole lies outside.
    enum class Fit { None, Loose, Sound };
    Fit walk();
    Fit fitOfRegions() const;
    Outline outlineOf(const std::vector<Step>& steps) const;
    JtVec2d onSheet(JtVec2d uv) const;
    std::optional<double> areaWithin(Index loop) const;
    void replaceLoops();

    BodyConversion& _run;
    const Index _face;
    const SurfaceChart& _chart;
    UVBox<double> _sheet;
    std::vector<Chain> _chains;
    std::vector<std::vector<Step>> _regions; // around which the walk led
    std::vector<std::vector<Step>> _closed;  // loops that never come to the border
};

/// Where all loops lie in a narrow stretch, nobody could tell on which side of a cut within it each edge
/// lies. The surface begins on the other side instead. Any other keeps its parameters, which textures follow.
void BodyConversion::Seams::beginAcross(int d, const std::vector<Outline>& outlines) {
    if (period(d) == 0) return;
    double low = SurfaceChart::Axis::endless, high = -low;
    for (const Outline& outline : outlines) {
        const auto [first, last] = std::ranges::minmax(outline, {}, [d](const JtVec2d& p) { return p[d]; });
        const double middle = (first[d] + last[d]) / 2;
        const double turns = low < high ? offCut(d, middle, (low + high) / 2) + (low + high) / 2 - middle : 0;
        low = std::min(low, first[d] + turns);
        high = std::max(high, last[d] + turns);
    }
    if (high - low >= within::visible * period(d) || !_chart.closesSmoothly(d)) return;
    const double begin = _chart.axes[d].low, across = (low + high - period(d)) / 2;
    _run.beginAt(_face, d, across - period(d) * std::floor((across - begin) / period(d)));
}

void BodyConversion::Seams::placeSheet(int d, const std::vector<Outline>& outlines) {
    const SurfaceChart::Axis& axis = _chart.axes[d];
    double &low = _sheet.min[d], &high = _sheet.max[d];
    if (axis.period > 0 && !axis.bounded()) { // the cut may lie anywhere: at a vertex, it splits nothing
        std::vector<double> cuts;
        for (Index l : loops())
            for (Index c : _run._loops[l].coedges)
                if (cuts.size() < 16) cuts.push_back(_run._coedges[c].uv(0)[d]);
        for (int i = 0; i < 17; ++i) cuts.push_back(axis.period * i / 17);
        std::vector<std::pair<double, double>> spans;
        for (const Outline& outline : outlines) {
            const auto along = [d](const JtVec2d& p) { return p[d]; };
            const auto [first, last] = std::ranges::minmax(outline, {}, along);
            spans.emplace_back(first[d], last[d]);
        }
        low = std::ranges::min(cuts, {}, [&](double cut) {
            double cost = 0;
            for (std::size_t i = 0; i < outlines.size(); ++i)
                if (const auto& [first, last] = spans[i];
                    std::abs(offCut(d, (first + last) / 2, cut)) <= (last - first) / 2 + 2 * closeToCut(d))
                    cost += costOfCut(d, cut, outlines[i]);
            return cost;
        });
        high = low + axis.period;
        return;
    }
    UVBox<double> box;
    for (const Outline& outline : outlines)
        for (const JtVec2d& p : outline) box.extend(p);
    if (!axis.bounded() && !box.valid()) throwStdException(JtSTATE);
    const double room = box.max[d] - box.min[d] + _run._faces[_face].size;
    low = std::isfinite(axis.low) ? axis.low : box.min[d] - room;
    high = std::isfinite(axis.high) ? axis.high : box.max[d] + room;
    if (!(low < high)) throwStdException(JtSTATE);
}

/// Each crossing splits an edge. Worse are slivers: a loop that turns back close to the cut, or a vertex
/// beside it.
double BodyConversion::Seams::costOfCut(int d, double cut, const Outline& outline) const {
    const double on = within::drawn * period(d);
    double cost = 0;
    const std::size_t n = outline.size() - 1;
    const auto off = [&](std::size_t k) { return offCut(d, outline[k % n][d], cut); };
    const auto isBeside = [&](double t) { return std::abs(t) > on && std::abs(t) <= closeToCut(d); };
    std::vector<double> course; // without what runs along the cut
    for (std::size_t i = 0; i < n; ++i) {
        const double here = off(i), after = off(i + 1);
        if (std::abs(here) > on && here * after < 0 && std::abs(here - after) < period(d) / 2 &&
            std::abs(after) > on)
            cost += 1;
        const bool vertex = i == 0 || length(outline[i] - outline[i - 1]) < on;
        if (vertex && isBeside(here)) cost += 5;
        if (course.empty() || std::abs(here - course.back()) > on) course.push_back(here);
    }
    for (std::size_t i = 0, m = course.size(); i < m; ++i)
        if (isBeside(course[i]) &&
            (course[(i + m - 1) % m] - course[i]) * (course[(i + 1) % m] - course[i]) > 0)
            cost += 20;
    return cost;
}

/// What lies on the border has no side, and an edge may well end there.
std::optional<double> BodyConversion::Seams::firstCrossing(int d, Index c) const {
    const Coedge& coedge = _run._coedges[c];
    const auto turnAt = [&](double part) { return turnOf(d, coedge.uv(part)[d]); };
    std::optional<double> last; // sample that lies clear of the border
    for (int i = 0, n = _run.samplesOf(c); i <= n; ++i) {
        double part = double(i) / n;
        if (isOnBorder(d, coedge.uv(part)) || _run.poleAt(c, part)) continue;
        if (last && turnAt(*last) != turnAt(part)) {
            for (int halvings = 0; halvings < 50; ++halvings) {
                const double middle = (*last + part) / 2;
                (turnAt(middle) == turnAt(*last) ? *last : part) = middle;
            }
            return part;
        }
        last = part;
    }
    return {};
}

void BodyConversion::Seams::splitAtBorder(int d) {
    std::size_t splitsLeft = 2000; // the turns of a long thread; a curve from a file may wind without end
    for (Index l : loops()) splitsLeft += 4 * _run._loops[l].coedges.size();
    for (Index l : loops())
        for (std::size_t i = 0; i < _run._loops[l].coedges.size(); ++i) {
            const Index c = _run._loops[l].coedges[i];
            const std::optional<double> part = firstCrossing(d, c);
            if (part && --splitsLeft == 0) throwStdException(JtSTATE);
            if (part) _run.splitEdge(c, *part);
        }
}

/// Of coedges that lie that near: a tiny one may just end there, or belong to a tiny hole beside it.
bool BodyConversion::Seams::runsAlongCut(int d, Index c) const {
    const Coedge& coedge = _run._coedges[c];
    double off = 0, way = 0;
    JtVec3d before = _chart.point(coedge.uv(0));
    for (const double part : {0.1, 0.5, 0.9}) {
        JtVec2d foot = coedge.uv(part);
        const JtVec3d here = _chart.point(foot);
        foot[d] -= offCut(d, foot[d], _sheet.min[d]);
        off = std::max(off, length(here - _chart.point(foot)));
        way += length(here - std::exchange(before, here));
    }
    return off <= 0.1 * way;
}

/// One that runs along the cut goes to the side where it has the sheet on its left.
void BodyConversion::Seams::bringOntoSheet(Index c) {
    Coedge& coedge = _run._coedges[c];
    for (int d = 0; d < 2; ++d) {
        if (period(d) == 0) continue;
        const std::array places{coedge.uv(0.5), coedge.uv(0.1), coedge.uv(0.9)};
        const auto clearance = [&](const JtVec2d& uv) { return std::abs(offCut(d, uv[d], _sheet.min[d])); };
        const auto isOn = [&](const JtVec2d& uv) { return isOnBorder(d, uv); };
        double t = std::ranges::max(places, {}, clearance)[d];
        if (std::ranges::all_of(places, isOn) && runsAlongCut(d, c)) {
            const bool rises = coedge.uv(1)[1 - d] > coedge.uv(0)[1 - d];
            t += (rises == (d == 0) ? -0.5 : 0.5) * period(d);
        }
        coedge.shift[d] -= turnOf(d, t) * period(d);
    }
}

/// Whether the loop leaves the sheet between two coedges; if so, where on the border it leaves and comes
/// back.
bool BodyConversion::Seams::breaks(Index before, Index after, JtVec2d& end, JtVec2d& start) {
    end = _sheet.clamp(_run._coedges[before].uv(1));
    start = _sheet.clamp(_run._coedges[after].uv(0));
    for (JtVec2d* p : {&end, &start})
        for (int d = 0; d < 2; ++d) {
            const double border = 2 * (*p)[d] < _sheet.min[d] + _sheet.max[d] ? _sheet.min[d] : _sheet.max[d];
            if (period(d) > 0 ? isOnBorder(d, *p) : std::abs((*p)[d] - border) <= within::rounding * width(d))
                (*p)[d] = border; // rounding must not take a corner apart
        }
    if (const SurfaceChart::Pole* pole = _run.poleAt(before, 1)) {
        const int d = pole->direction;
        end[d] = start[d] = _chart.axes[d].end(pole->side);
        return true;
    }
    bool jumps = false;
    for (int d = 0; d < 2; ++d) {
        const double jump = start[d] - end[d];
        start[d] = end[d];
        if (period(d) == 0 || std::abs(jump) < period(d) / 2) continue;
        jumps = true;
        end[d] = jump < 0 ? _sheet.max[d] : _sheet.min[d];
        start[d] = jump < 0 ? _sheet.min[d] : _sheet.max[d];
    }
    return jumps;
}

void BodyConversion::Seams::makeChains(const Loop& loop) {
    for (Index c : loop.coedges) bringOntoSheet(c);
    const std::size_t first = _chains.size();
    _chains.emplace_back();
    for (std::size_t i = 0; i < loop.coedges.size(); ++i) {
        _chains.back().steps.push_back({loop.coedges[i]});
        JtVec2d start;
        if (breaks(loop.coedges[i], loop.coedges[(i + 1) % loop.coedges.size()], _chains.back().end, start))
            _chains.emplace_back().start = start;
    }
    Chain last = std::move(_chains.back());
    _chains.pop_back();
    if (_chains.size() == first) return _closed.push_back(std::move(last.steps));
    _chains[first].start = last.start; // the loop's end runs on into its start
    _chains[first].steps.insert(_chains[first].steps.begin(), last.steps.begin(), last.steps.end());
}

/// How far along the border a point of it lies; each side counts 1.
double BodyConversion::Seams::around(const JtVec2d& p) const {
    const double u = (p[0] - _sheet.min[0]) / width(0), v = (p[1] - _sheet.min[1]) / width(1);
    return p[1] == _sheet.min[1] ? u : p[0] == _sheet.max[0] ? 1 + v : p[1] == _sheet.max[1] ? 3 - u : 4 - v;
}

/// At which angle a chain leaves its start, or looks back from its end, `reach` away: 0 is the border
/// counter-clockwise, and pi the other way.
double BodyConversion::Seams::angleAt(const Chain& chain, bool end, double reach) const {
    const Coedge& coedge = _run._coedges[end ? chain.steps.back().coedge : chain.steps.front().coedge];
    const JtVec2d& place = end ? chain.end : chain.start;
    const JtVec2d at = coedge.uv(end);
    const auto towards = [&](double part) {
        const JtVec2d way = coedge.uv(end ? 1 - part : part) - at;
        return JtVec2d(way[0] / width(0), way[1] / width(1));
    };
    double near = 0, far = 1;
    for (int halvings = 0; halvings < 30; ++halvings) {
        const double middle = (near + far) / 2;
        (length(towards(middle)) < reach ? near : far) = middle;
    }
    const JtVec2d way = towards(far);
    constexpr JtVec2d sides[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    const JtVec2d& along = sides[int(around(place)) % 4];
    return std::atan2(std::abs(along[0] * way[1] - along[1] * way[0]), dot(along, way));
}

/// How far it is along the border from the end of one chain to the start of another. Where loops touch on the
/// border, one may go on at once, which is less than 0, or only after a whole round, which is 4 and more: the
/// face lies on the left of both.
double BodyConversion::Seams::wayBetween(const Chain& from, const Chain& to) const {
    const double way = std::fmod(around(to.start) - around(from.end) + 4, 4);
    if (std::min(way, 4 - way) >= within::rounding) return way;
    constexpr double reach = 1e-3;
    const double back = angleAt(from, true, reach), on = angleAt(to, false, reach);
    return on < back ? -on : 8 - on; // of several, the one closest to where this one came from
}

void BodyConversion::Seams::alongBorder(JtVec2d from, const JtVec2d& to, double way,
                                        std::vector<Step>& steps) const {
    const JtVec2d corners[] = {
        {_sheet.max[0], _sheet.min[1]}, _sheet.max, {_sheet.min[0], _sheet.max[1]}, _sheet.min};
    const double goal = around(from) + way - within::rounding;
    for (int side = int(around(from)); side < goal; ++side) {
        const JtVec2d next = side + 1 < goal ? corners[side % 4] : to;
        if (length(next - from) > within::rounding * width(1 - directionAcross(side)))
            steps.push_back({none, side % 4, from, next});
        from = next;
    }
}

BodyConversion::Outline BodyConversion::Seams::outlineOf(const std::vector<Step>& steps) const {
    Outline outline;
    for (const Step& step : steps) {
        const Outline side =
            step.coedge == none ? Outline{step.from, step.to} : _run.outlineOf({step.coedge});
        outline.insert(outline.end(), side.begin(), side.end());
    }
    return outline;
}

JtVec2d BodyConversion::Seams::onSheet(JtVec2d uv) const {
    for (int d = 0; d < 2; ++d)
        if (period(d) > 0) uv[d] -= turnOf(d, uv[d]) * period(d);
    return uv;
}

/// Nothing when the loop runs around the surface or through a pole.
std::optional<double> BodyConversion::Seams::areaWithin(Index l) const {
    Outline path; // which goes on without jumps
    for (Index c : _run._loops[l].coedges) {
        if (_run.poleAt(c, 1)) return {};
        const Outline side = _run.outlineOf({c});
        const JtVec2d jump = path.empty() ? JtVec2d() : path.back() - side.front();
        for (const JtVec2d& p : side) path.push_back(p + jump);
    }
    const JtVec2d way = path.back() - path.front();
    for (int d = 0; d < 2; ++d)
        if (period(d) > 0 && std::abs(way[d]) > period(d) / 2) return {};
    return areaOf(path);
}

/// The face lies on the left of its loops. But some or all may have been given the wrong way round, and would
/// enclose what it leaves out: often the others tell.
void BodyConversion::Seams::findWays() {
    using Turns = std::vector<Index>;
    Turns winding, backwards; // other loops that don't run as holes do
    for (Index l : loops())
        if (const std::optional<double> area = areaWithin(l); !area)
            winding.push_back(l);
        else if (*area > 0)
            backwards.push_back(l);
    std::vector<Turns> ways{{}, winding.empty() ? loops() : backwards};
    const auto add = [&](const Turns& some) {
        ways.push_back(backwards);
        ways.back().insert(ways.back().end(), some.begin(), some.end());
    };
    add(winding);
    if (winding.size() == 2) add({winding[0]}), add({winding[1]}); // which run alike
    for (const Fit wanted : {Fit::Sound, Fit::Loose})
        for (const Turns& some : ways) {
            for (Index l : some) _run.turn(l);
            if (walk() >= wanted) return;
            for (Index l : some) _run.turn(l);
        }
    throwStdException(JtSTATE);
}

/// Leads along the border from the end of each chain to the start of another one.
BodyConversion::Seams::Fit BodyConversion::Seams::walk() {
    _chains.clear();
    _closed.clear();
    _regions.clear();
    bool onlyHoles = true;
    double largest = 0;
    for (Index l : loops()) {
        makeChains(_run._loops[l]);
        onlyHoles = onlyHoles && _run._loops[l].kind == LoopKind::Hole;
        const double area = areaOf(_run.outlineOf(_run._loops[l].coedges));
        if (std::abs(area) > std::abs(largest)) largest = area;
    }
    if (_chains.empty() && largest <= 0) alongBorder(_sheet.min, _sheet.min, 4, _regions.emplace_back());
    for (Chain& first : _chains) {
        if (first.taken) continue;
        std::vector<Step>& steps = _regions.emplace_back();
        Chain* chain = &first;
        do {
            if (std::exchange(chain->taken, true)) return Fit::None;
            steps.insert(steps.end(), chain->steps.begin(), chain->steps.end());
            const JtVec2d end = chain->end;
            const auto wayTo = [&from = *chain, this](const Chain& next) { return wayBetween(from, next); };
            Chain& next = *std::ranges::min_element(_chains, {}, wayTo);
            if (const double way = wayTo(next); way > 0)
                alongBorder(end, next.start, std::min(way, 4.), steps);
            chain = &next;
        } while (chain != &first);
    }
    for (const Step& step : std::views::join(_regions)) {
        const SurfaceChart::Axis& axis = _chart.axes[directionAcross(step.side)];
        if (step.coedge == none && axis.period == 0 && !axis.pole[endOf(step.side)] &&
            !(onlyHoles && axis.bounded()))
            return Fit::None; // the surface just ends there, and a loop should have bounded the face
    }
    return fitOfRegions();
}

BodyConversion::Seams::Fit BodyConversion::Seams::fitOfRegions() const {
    std::vector<Outline> around;
    for (const std::vector<Step>& steps : _regions) around.push_back(outlineOf(steps));
    const auto isInside = [&](const JtVec2d& uv) {
        return std::ranges::any_of(around,
                                   [&](const Outline& outline) { return encloses(outline, onSheet(uv)); });
    };
    for (const std::vector<Step>& steps : _closed) {
        const Outline outline = outlineOf(steps);
        int inside = 0; // single places may lie on the border
        for (std::size_t k = 0; k < 5; ++k) inside += isInside(outline[k * outline.size() / 5]);
        if (!_regions.empty() && inside <= 2 && areaOf(outline) < 0) return Fit::Loose;
    }
    return Fit::Sound;
}

void BodyConversion::Seams::replaceLoops() {
    for (Index l : std::exchange(loops(), {})) _run._loops[l].coedges.clear();
    const auto borderCoedge = [&](const Step& step) {
        const int d = directionAcross(step.side);
        Coedge coedge;
        coedge.curve = make<UVLine<double>>(step.from, step.to);
        coedge.to = length(step.to - step.from);
        coedge.reversed = step.from[1 - d] > step.to[1 - d];
        coedge.along = !coedge.reversed;
        const Index start = _run.addVertex();
        coedge.edge = _run.addEdge(start, _chart.axes[d].pole[endOf(step.side)] ? start : _run.addVertex());
        return _run.addCoedge(coedge);
    };
    const auto addLoop = [&](const std::vector<Step>& steps, LoopKind kind) {
        Loop loop{_face, kind, {}};
        for (const Step& step : steps) {
            loop.coedges.push_back(step.coedge != none ? step.coedge : borderCoedge(step));
            _run._coedges[loop.coedges.back()].loop = Index(_run._loops.size());
        }
        loops().push_back(Index(_run._loops.size()));
        _run._loops.push_back(std::move(loop));
    };
    for (const std::vector<Step>& steps : _regions) // rounding may leave one that is all border
        addLoop(steps, areaOf(outlineOf(steps)) > 0 ? LoopKind::Outer : LoopKind::Hole);
    for (const std::vector<Step>& steps : _closed) addLoop(steps, LoopKind::Unknown);
}

/// A seam only holds the loops together that it runs between. The face gets a new one where it is cut,
/// however far beside that the old one was drawn.
void BodyConversion::takeOutSeams(Index f) {
    std::vector<Index>& loops = _faces[f].loops;
    std::map<Index, Index> next, before;
    const auto link = [&](Index c, Index follower) { next[c] = follower, before[follower] = c; };
    for (Index l : loops) {
        const std::vector<Index>& coedges = _loops[l].coedges;
        for (std::size_t i = 0; i < coedges.size(); ++i) link(coedges[i], coedges[(i + 1) % coedges.size()]);
    }
    const std::size_t given = next.size();
    const auto isLeft = [&](Index c) { return next.contains(c); };
    for (const Index side : std::views::keys(std::map(next))) {
        std::vector<Index>& sides = _edges[_coedges[side].edge].coedges;
        if (!isOfSeam(side) || !std::ranges::all_of(sides, isLeft)) continue;
        const Index a = sides[0], b = sides[1], beforeA = before[a], beforeB = before[b], afterA = next[a];
        link(beforeA, next[b]);
        link(beforeB, afterA);
        next.erase(a);
        next.erase(b);
        sides.clear();
    }
    if (next.size() == given) return;
    for (Index l : std::exchange(loops, {})) _loops[l].coedges.clear();
    while (!next.empty()) {
        loops.push_back(Index(_loops.size()));
        Loop& loop = _loops.emplace_back(Loop{f, LoopKind::Unknown, {}});
        for (auto at = next.begin(); at != next.end();) {
            loop.coedges.push_back(at->first);
            _coedges[at->first].loop = loops.back();
            const Index follower = at->second;
            next.erase(at);
            at = next.find(follower);
        }
        measure(loops.back());
    }
}

void BodyConversion::cutOpen(Index f) { Seams(*this, f).cut(); }

} // namespace quill
