/*
 * Lays a grid of points over a rectangle of surface parameters. tessellate() evaluates the
 * surface's own lines, keeps just the outermost ones as breaks, and halves the spans between
 * breaks while they fail a test, first for straightness, then for twist; sharp angles are smoothed
 * last. Lines are named by slot, which stays the same when others are inserted, or by place, their
 * rank in the grid's order, which shifts. evaluateLines() overwrites shared buffers that
 * linePoint() and newLine() read, so these go with the latest call.
 */
#include <quill/JtBrep/tessellation/JtParaSurfTessellator.h>

#include <quill/JtBrep/tessellation/ArcSteps.h>

template <class T> void JtParaSurfTessellator<T>::reset() {
    if (!surface) Jt::throwStdException(JtSTATE);
    grid.init(0, 0);
}

template <class T> void JtParaBrepSurfaceTessellator<T>::reset() {
    JtParaSurfTessellator<T>::reset();
    for (auto& spans : _spans) spans.clear();
}

/// The surface's own lines, cut to the box.
template <class T> void JtParaBrepSurfaceTessellator<T>::startLines(JtVec<T>& us, JtVec<T>& vs) const {
    this->surface->getGrevilleParams(us, vs);
    const Jt::UVBox<T> range = this->surface->paramRange(), &box = this->paramBox;
    const JtVec2<T> low(std::max(box.min[0], range.min[0]), std::max(box.min[1], range.min[1]));
    const JtVec2<T> high(std::min(box.max[0], range.max[0]), std::min(box.max[1], range.max[1]));
    // A box that covers no area of the surface's range, such as the default one from -1 to -1,
    // leaves the lines of the whole surface.
    if (!(high[0] > low[0]) || !(high[1] > low[1])) return;
    for (int i = 0; i < 2; ++i) {
        JtVec<T>& lines = i == 0 ? us : vs;
        if (low[i] == range.min[i] && high[i] == range.max[i]) continue;
        std::erase_if(lines, [&](T t) { return t > high[i] || t < low[i]; });
        if (lines.empty() || lines.front() != low[i]) lines.insert(lines.begin(), low[i]);
        if (lines.back() != high[i]) lines.push_back(high[i]);
    }
}

template <class T> void JtParaBrepSurfaceTessellator<T>::tessellate() {
    auto& grid = this->grid;
    _tests.angular = this->angularTol;
    _tests.chordal = this->chordalTol;
    _tests.longest = this->lengthTol;
    _tests.cosAngular = std::cos(this->angularTol);
    // A rim that turns within a thousandth of the tolerance is an edge to everybody.
    _tests.point = std::max(this->surface->tolerance(), T(1e-3) * this->chordalTol);

    JtVec<T> us, vs;
    startLines(us, vs);
    if (us.empty() || vs.empty()) Jt::throwStdException(JtSTATE);
    grid.init(int(us.size()), int(vs.size()));
    this->surface->evaluateGrid(us, vs, _points);
    // Taken from the starting lines and then kept, so lines added later do not change it.
    for (int d = 0; d < 2; ++d)
        _leastStep[d] = T(_tests.seeChords(_points) ? quill::leastStep(grid.count(d)) : quill::leastTurn);
    const JtVec3<T>* point = _points.data();
    for (std::size_t i = 0; i < us.size(); ++i)
        for (std::size_t j = 0; j < vs.size(); ++j) {
            grid.slot(i, j).param = {us[i], vs[j]};
            grid.slot(i, j).position = *point++;
        }

    // Slots equal places at this point. The surface's own inner lines remain candidates: halving
    // takes one of them before it makes a new line.
    for (int d = 0; d < 2; ++d) grid.breaks[d].assign({0u, std::uint32_t(grid.count(d)) - 1});
    refineSpans(&JtParaBrepSurfaceTessellator::runsStraight);
    // Only then: between lines that still cut corners, every cell is twisted, and each new line one way would
    // ask for one the other way.
    if (_tests.chordal > 0) refineSpans(&JtParaBrepSurfaceTessellator::isFlat);
    if (this->angularTol > 0)
        for (int d = 0; d < 2; ++d)
            if (grid.count(d) > 2) smoothAngles(d);
    // The breaks become the grid's order, which drops the lines that no span needed. This has to
    // come last, because newLine() relies on an order that names each slot.
    for (int d = 0; d < 2; ++d) {
        grid.index[d] = grid.breaks[d];
        grid.breaks[d].clear();
    }
}

/// Surface points on new lines of one direction, at the parameters of the lines across.
template <class T>
void JtParaBrepSurfaceTessellator<T>::evaluateLines(int direction, std::initializer_list<T> at) {
    const auto& grid = this->grid;
    if (nodeLimit && std::size_t(grid.count(0)) * grid.count(1) > nodeLimit) Jt::throwStdException(JtSTATE);
    _at.assign(at);
    _across.resize(grid.count(1 - direction));
    for (int m = 0; m < int(_across.size()); ++m)
        _across[m] = (direction == 0 ? grid.node(0, m) : grid.node(m, 0)).param[1 - direction];
    // evaluateGrid() takes u first, so the layout of _points depends on the direction, which
    // linePoint() allows for.
    if (direction == 0)
        this->surface->evaluateGrid(_at, _across, _points);
    else
        this->surface->evaluateGrid(_across, _at, _points);
    if (_points.size() != _at.size() * _across.size()) Jt::throwStdException(JtSTATE);
}

template <class T>
const JtVec3<T>& JtParaBrepSurfaceTessellator<T>::linePoint(int direction, int line, int m) const {
    return _points[direction == 0 ? line * _across.size() + m : m * _at.size() + line];
}

/// One of the lines just evaluated, as the grid stores them.
template <class T>
const std::vector<PVVertex<T>>& JtParaBrepSurfaceTessellator<T>::newLine(int direction, int line) {
    const auto& slots = this->grid.index[1 - direction];
    _newLine.resize(slots.size());
    for (int m = 0; m < int(slots.size()); ++m) {
        // Points come by place, but the grid stores them by slot. While lines are being added, the
        // order names each slot once, so no vertex is left unfilled.
        PVVertex<T>& vertex = _newLine[slots[m]];
        vertex.param[direction] = _at[line];
        vertex.param[1 - direction] = _across[m];
        vertex.position = linePoint(direction, line, m);
        vertex.sourceRef = PVSourceRef::inside(float(vertex.param[0]), float(vertex.param[1]));
    }
    return _newLine;
}

/// Halves spans until all pass the test: both directions in turn, each span at most once, since it may depend
/// on the lines of both.
template <class T> void JtParaBrepSurfaceTessellator<T>::refineSpans(SpanTest test) {
    // A span goes by the slot of its first break, because numbers and places shift when a line is
    // inserted before it. The last break starts no span.
    for (int d = 0; d < 2; ++d)
        _spans[d].assign(this->grid.breaks[d].begin(), this->grid.breaks[d].end() - 1);
    std::vector<std::uint32_t> spans;
    for (int d = 0; !_spans[0].empty() || !_spans[1].empty(); d = 1 - d) {
        // halve() puts both halves on _spans[d] while this round walks its own list, so they wait
        // until the other direction has had its turn.
        spans.swap(_spans[d]);
        _spans[d].clear();
        for (const std::uint32_t slotOfStart : spans) {
            const Span span = spanAt(slotOfStart, d);
            if (!(this->*test)(span)) halve(span);
        }
    }
}

/// The span that begins with the line in this slot.
template <class T>
typename JtParaBrepSurfaceTessellator<T>::Span
JtParaBrepSurfaceTessellator<T>::spanAt(std::uint32_t slotOfStart, int d) const {
    const auto& lines = this->grid.index[d];
    const auto& breaks = this->grid.breaks[d];
    const auto place = [&](std::uint32_t slot) {
        return int(std::find(lines.begin(), lines.end(), slot) - lines.begin());
    };
    const auto start = std::find(breaks.begin(), breaks.end(), slotOfStart);
    return {d, int(start - breaks.begin()), place(*start), place(*(start + 1))};
}

template <class T> T JtParaBrepSurfaceTessellator<T>::paramOf(int direction, int line) const {
    return (direction == 0 ? this->grid.node(line, 0) : this->grid.node(0, line)).param[direction];
}

template <class T> T JtParaBrepSurfaceTessellator<T>::leastStep(int d) const {
    // Once the grid holds more than mostCells nodes, leastTurn replaces the share found at the
    // start. The product is taken in double because an int could overflow.
    const bool isFull = double(this->grid.count(0)) * this->grid.count(1) > quill::mostCells;
    return (isFull ? T(quill::leastTurn) : _leastStep[d]) *
           (paramOf(d, this->grid.count(d) - 1) - paramOf(d, 0));
}

/// Too narrow a span isn't halved.
template <class T> bool JtParaBrepSurfaceTessellator<T>::isNarrow(const Span& s) const {
    const T start = paramOf(s.direction, s.first), end = paramOf(s.direction, s.last),
            middle = (start + end) / 2;
    // The second condition stops at neighbouring floating-point numbers, whose middle rounds to
    // one of them. The negations make a value that is not a number count as narrow.
    return !(middle - start > leastStep(s.direction)) || !(start < middle && middle < end);
}

/// Whether the chords between the lines at both ends pass the tests.
template <class T> bool JtParaBrepSurfaceTessellator<T>::runsStraight(const Span& s) {
    const auto [d, number, a, b] = s;
    const int across = this->grid.count(1 - d);
    const auto position = [&](int p, int m) -> const JtVec3<T>& {
        return (d == 0 ? this->grid.node(p, m) : this->grid.node(m, p)).position;
    };
    const T start = paramOf(d, a), end = paramOf(d, b);
    const bool known = b > a + 1; // lines lie between: they show whether the span is good
    if (!known) {
        // True here means that the span can't be halved further, not that it is straight.
        if (isNarrow(s)) return true;
        evaluateLines(d, {(start + end) / 2});
    }
    const T all = paramOf(d, this->grid.count(d) - 1) - paramOf(d, 0);
    // A trial whose halves are no wider than leastTurn of the grid is let off the angle test, or a
    // crease would be halved down to the least step.
    const bool mayTurn = !known && !((end - start) / 2 > T(quill::leastTurn) * all);
    for (int m = 0; m < across; ++m) {
        const JtVec3<T>&p0 = position(a, m), &p1 = position(b, m);
        JtVec3<T> previous = p0;
        T path = 0;
        // With no lines between, the bound a + 2 lets the loop run once, for the trial middle.
        for (int t = a + 1; t < std::max(b, a + 2); ++t) {
            const JtVec3<T>& q = known ? position(t, m) : linePoint(d, 0, m);
            if (!_tests.chord(p0, q, p1) || !(mayTurn || _tests.angle(p0, q, p1))) return false;
            if (_tests.longest > 0) path += length(q - previous);
            previous = q;
        }
        if (!_tests.path(path + length(p1 - previous))) return false;
    }
    if (!(_tests.chordal > 0) || b > a + 2) return true;
    // Overwrites the trial middle, which the loop above has finished with. Where two or more lines
    // lie between, that loop has already tested points off the middle.
    evaluateLines(d, {start + (end - start) / 4, end - (end - start) / 4}); // one in the middle shows no S
    for (int m = 0; m < across; ++m)
        for (int line : {0, 1})
            if (!_tests.chord(position(a, m), linePoint(d, line, m), position(b, m))) return false;
    return true;
}

/// Whether no cell between the lines at both ends is twisted.
template <class T> bool JtParaBrepSurfaceTessellator<T>::isFlat(const Span& s) {
    const auto& grid = this->grid;
    const int d = s.direction;
    const std::uint32_t a = grid.breaks[d][s.number], b = grid.breaks[d][s.number + 1];
    const auto at = [&](std::uint32_t line, std::uint32_t other) -> const JtVec3<T>& {
        return (d == 0 ? grid.slot(line, other) : grid.slot(other, line)).position;
    };
    const auto& across = grid.breaks[1 - d];
    // Looks at breaks only, since the other lines are dropped in the end. A twisted cell fails the
    // span, unless halving would need a new line and the span is too narrow for one.
    for (std::size_t m = 1; m < across.size(); ++m)
        if (!_tests.twist(at(a, across[m - 1]), at(b, across[m - 1]), at(a, across[m]), at(b, across[m])))
            return s.last == s.first + 1 && isNarrow(s);
    return true;
}

template <class T> void JtParaBrepSurfaceTessellator<T>::halve(const Span& s) {
    auto& grid = this->grid;
    const auto [d, number, a, b] = s;
    // Between places 3 and 6 this takes the line at 4. Between neighbours such as 3 and 4 there is
    // none, so a new one is evaluated and gets the highest slot.
    std::uint32_t slot = grid.index[d][(a + b) / 2];
    if (b == a + 1) {
        evaluateLines(d, {(paramOf(d, a) + paramOf(d, b)) / 2});
        if (!grid.insertLine(newLine(d, 0), b, d)) Jt::throwStdExceptionFromErrorState();
        slot = std::uint32_t(grid.count(d)) - 1;
    }
    _spans[d].push_back(grid.breaks[d][number]);
    _spans[d].push_back(slot);
    grid.breaks[d].insert(grid.breaks[d].begin() + number + 1, slot);
}

/// Replaces lines at which the chords of both sides meet at too sharp an angle by two lines beside them.
template <class T> void JtParaBrepSurfaceTessellator<T>::smoothAngles(int d) {
    auto& grid = this->grid;
    auto& breaks = grid.breaks[d];
    const auto& across = grid.index[1 - d];
    const auto at = [&](std::uint32_t slot, std::uint32_t other) -> const PVVertex<T>& {
        return d == 0 ? grid.slot(slot, other) : grid.slot(other, slot);
    };
    const auto param = [&](std::size_t line) { return at(breaks[line], 0).param[d]; };
    // Two spans that together are no wider than this count as good, which ends the cutting at
    // places that keep turning.
    const T narrow = T(quill::leastTurn) * (param(breaks.size() - 1) - param(0));
    // A rough surface turns too much everywhere.
    for (std::size_t i = 2;
         i < breaks.size() && double(breaks.size()) * grid.breaks[1 - d].size() < quill::mostCells;) {
        const T t0 = param(i - 2), t1 = param(i - 1), t2 = param(i);
        const bool good =
            !(t2 - t0 > narrow) || std::all_of(across.begin(), across.end(), [&](std::uint32_t m) {
                return _tests.angle(at(breaks[i - 2], m).position, at(breaks[i - 1], m).position,
                                    at(breaks[i], m).position);
            });
        if (good) {
            ++i;
            continue;
        }
        const auto place = [&](std::uint32_t slot) {
            return int(std::find(grid.index[d].begin(), grid.index[d].end(), slot) - grid.index[d].begin());
        };
        const auto isCrease = [&](auto&& flat) {
            for (int m = 0; m < int(across.size()); ++m)
                if (!flat(linePoint(d, 0, m), at(breaks[i - 1], across[m]).position, linePoint(d, 1, m)))
                    return true;
            return false;
        };
        // No lines beside a crease make it any flatter.
        evaluateLines(d, {t1 - (t1 - t0) / 200, t1 + (t2 - t1) / 200});
        // On a smooth surface, points a 200th of each span away are almost in line with the one
        // between them. If the angle still fails there, the line stays.
        bool crease = isCrease([&](const auto&... p) { return _tests.angle(p...); });
        if (!crease) { // nor may they cut one off
            // With lines at 0, 3 and 6, the new ones are at 2 and 4. If the old point at 3 strays
            // too far from the chord between them, the line stays as well.
            evaluateLines(d, {t0 + (t1 - t0) * 2 / 3, t1 + (t2 - t1) / 3});
            crease = isCrease([&](const auto&... p) { return _tests.chord(p...); });
        }
        if (crease) {
            ++i;
            continue;
        }
        // The first new line takes over the old one's slot, so breaks[i - 1] goes on naming it.
        if (!grid.replaceLine(newLine(d, 0), place(breaks[i - 1]), d) ||
            !grid.insertLine(newLine(d, 1), place(breaks[i]), d))
            Jt::throwStdExceptionFromErrorState();
        // i stays, so in that example the lines at 0, 2 and 4 are looked at next.
        breaks.insert(breaks.begin() + i, std::uint32_t(grid.count(d)) - 1);
    }
}

template class JtParaSurfTessellator<float>;
template class JtParaSurfTessellator<double>;
template class JtParaBrepSurfaceTessellator<float>;
template class JtParaBrepSurfaceTessellator<double>;
