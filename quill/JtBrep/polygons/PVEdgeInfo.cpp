/*
 * Sorts segments into a quadtree, so that a query looks at just those in the cells that it
 * touches. A segment is stored once in _segments and listed in each leaf it touches; the lists are
 * chains of indexes through _entries. reset comes first: until then insertions are ignored and
 * queries find nothing.
 */
#include <quill/JtBrep/polygons/PVEdgeInfo.h>

#include <quill/JtBrep/polygons/PlaneTests.h>

template <class T> bool PVEdgeInfo::reset(const Jt::UVBox<T>& box) {
    _segments.clear();
    _entries.clear();
    _nodes.assign(1, Node());
    // The tree is empty by now, but _box still has its former value, so the caller must not go on
    // after false.
    if (!(box.width() > 0) || !(box.height() > 0)) return false;
    const double side = std::max(box.width(), box.height());
    _box.min = JtVec2d(box.min);
    _box.max = _box.min + JtVec2d(side, side);
    return true;
}

template <class T> void PVEdgeInfo::insertPolygon(const PVPolygon<T>& polygon) {
    const int n = polygon.count();
    for (int i = 0, previous = n - 1; i < n; previous = i++)
        insertSegment(polygon.vertices[previous].param, polygon.vertices[i].param);
}

// Bit 0 of the child's number means right and bit 1 up, so child 2 is the upper left. A visitor
// that returns true ends the round.
template <class F> void PVEdgeInfo::forChildren(int node, const Box& box, const Segment& s, F&& visit) {
    const JtVec2d middle = (box.min + box.max) * 0.5;
    for (int i = 0; i < 4; ++i) {
        const bool right = i & 1, up = i & 2;
        const Box child({right ? middle[0] : box.min[0], up ? middle[1] : box.min[1]},
                        {right ? box.max[0] : middle[0], up ? box.max[1] : middle[1]});
        if (quill::segmentTouches(s.a, s.b, child) && visit(_nodes[node].children + i, child)) return;
    }
}

void PVEdgeInfo::insert(const Segment& segment) {
    if (segment.a == segment.b || _nodes.empty()) return;
    _segments.push_back(segment);
    add(0, _box, 0, int(_segments.size()) - 1);
}

void PVEdgeInfo::add(int node, const Box& box, int depth, int segment) {
    // The seventh edge splits a leaf. At the greatest depth, or where all edges meet in one point,
    // the list just grows longer.
    if (_nodes[node].children < 0 && _nodes[node].count >= maxLeafEdges && depth < maxDepth &&
        !meetInOnePoint(node, _segments[segment]))
        split(node, box, depth);
    if (_nodes[node].children < 0) {
        _entries.push_back({segment, _nodes[node].entries});
        _nodes[node].entries = int(_entries.size()) - 1;
        ++_nodes[node].count;
        return;
    }
    forChildren(node, box, _segments[segment], [&](int child, const Box& childBox) {
        add(child, childBox, depth + 1, segment);
        return false;
    });
}

/// Splitting can't separate segments that share an end.
bool PVEdgeInfo::meetInOnePoint(int node, const Segment& segment) const {
    for (const JtVec2d& end : {segment.a, segment.b}) {
        bool all = true;
        for (int e = _nodes[node].entries; e >= 0 && all; e = _entries[e].next) {
            const Segment& s = _segments[_entries[e].segment];
            all = s.a == end || s.b == end;
        }
        if (all) return true;
    }
    return false;
}

void PVEdgeInfo::split(int node, const Box& box, int depth) {
    const int entries = _nodes[node].entries;
    const int children = int(_nodes.size());
    _nodes.resize(_nodes.size() + 4);
    // The node must have its children before the old entries are added again, since add then
    // passes them down. Their chain stays readable, as entries are appended and never removed
    // here.
    _nodes[node] = {children, -1, 0};
    for (int e = entries; e >= 0; e = _entries[e].next) add(node, box, depth, _entries[e].segment);
}

bool PVEdgeInfo::query(const Segment& segment) {
    if (segment.a == segment.b || _nodes.empty()) return false;
    ++_query;
    return queryNode(0, _box, segment);
}

bool PVEdgeInfo::queryNode(int node, const Box& box, const Segment& segment) {
    const auto& [a, b, unused] = segment;
    for (int e = _nodes[node].entries; e >= 0; e = _entries[e].next) {
        Segment& s = _segments[_entries[e].segment];
        // A segment may be listed in several leaves; the stamp has it tested once per query.
        // _query is at least 1 here, so a new segment with 0 counts as untested.
        if (s.tested == _query) continue;
        s.tested = _query;
        ++_tests;
        // Edges that merely share an end with the query are no hit, as a bridge starts and ends at
        // vertices of the polygons.
        if (quill::segmentsCross(s.a, s.b, a, b) ||
            quill::classifyTriangle2d(a, s.a, b) == quill::Turn::Straight ||
            quill::classifyTriangle2d(a, s.b, b) == quill::Turn::Straight)
            return true;
    }
    bool hit = false;
    if (_nodes[node].children >= 0)
        forChildren(node, box, segment, [&](int child, const Box& childBox) {
            return hit = queryNode(child, childBox, segment);
        });
    return hit;
}

template bool PVEdgeInfo::reset(const Jt::UVBox<float>&);
template bool PVEdgeInfo::reset(const Jt::UVBox<double>&);
template void PVEdgeInfo::insertPolygon(const PVPolygon<float>&);
template void PVEdgeInfo::insertPolygon(const PVPolygon<double>&);
