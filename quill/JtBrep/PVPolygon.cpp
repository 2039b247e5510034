/*
 * Stores closed polygons of surface vertices and answers questions about them in the parameter
 * plane: area and turning sense, crossings, and whether points or loops lie inside. The edge walks
 * go through anyEdge, and the even-odd tests share oddCrossings, which counts edges along a ray
 * from the point. The crossing tests reject by paramRange first, so it must match the vertices:
 * addVertex keeps it up to date, and code that writes to vertices directly has to call
 * recomputeRanges.
 */
#include <quill/JtBrep/PVPolygon.h>

#include <quill/JtBrep/PlaneTests.h>

using quill::segmentsCross;

namespace {

void keepOnce(std::vector<int>& indices) {
    std::sort(indices.begin(), indices.end());
    indices.erase(std::unique(indices.begin(), indices.end()), indices.end());
}

/// Calls `visit(previous, current)` for every edge, the closing one first, until it answers true.
template <class T, class F> bool anyEdge(const PVPolygon<T>& polygon, F&& visit) {
    const int n = polygon.count();
    // For three vertices the pairs are (2, 0), (0, 1), (1, 2); an empty polygon gets no visit.
    for (int i = 0, previous = n - 1; i < n; previous = i++)
        if (visit(previous, i)) return true;
    return false;
}

template <class T> Jt::UVBox<T> boxOf(const JtVec2<T>& a, const JtVec2<T>& b) {
    Jt::UVBox<T> box(a, a);
    box.extend(b);
    return box;
}

} // namespace

template <class T>
PVPolygon<T>::PVPolygon(bool reversed_, const PVPgonEdgeErrFtor<T>* edgeError_,
                        const PVPgonTriErrFtor<T>* triError_)
    : reversed(reversed_), edgeError(edgeError_), triError(triError_) {
    vertices.reserve(64);
}

template <class T> void PVPolygon<T>::addVertex(const PVVertex<T>& vertex) {
    vertices.push_back(vertex);
    paramRange.extend(vertex.param);
    box.extend(vertex.position);
}

// The source must not point into this polygon's own vertices, since adding may move them.
template <class T> bool PVPolygon<T>::addVertices(const PVVertex<T>* source, int count) {
    if (!source || count < 0) {
        Jt::throwStdError(JtSTATE);
        return false;
    }
    for (int i = 0; i < count; ++i) addVertex(source[i]);
    return true;
}

template <class T> void PVPolygon<T>::clear() {
    vertices.clear();
    paramRange.makeEmpty();
    box.makeEmpty();
}

template <class T> void PVPolygon<T>::recomputeRanges() {
    paramRange.makeEmpty();
    box.makeEmpty();
    for (const PVVertex<T>& v : vertices) {
        paramRange.extend(v.param);
        box.extend(v.position);
    }
}

template <class T> T PVPolygon<T>::signedArea() const {
    if (vertices.empty()) return 0;
    // Measured from the first vertex, so that a small polygon far from the origin keeps its digits.
    const JtVec2<T>& origin = vertices[0].param;
    double sum = 0;
    anyEdge(*this, [&](int i, int j) {
        // Edges at the first vertex add nothing; a counterclockwise unit square sums to -2, and so
        // has an area of -1.
        sum -= quill::crossOf(origin, vertices[i].param, vertices[j].param);
        return false;
    });
    return T(sum / 2);
}

template <class T> void PVPolygon<T>::reverseVertices() { std::reverse(vertices.begin(), vertices.end()); }

template <class T> void PVPolygon<T>::fixOrientation() {
    const T area = signedArea();
    // A polygon without area has no turning sense and stays as it is, whatever its flag says.
    if ((area > 0 && !reversed) || (area < 0 && reversed)) reverseVertices();
}

template <class T> bool PVPolygon<T>::normalize(const Jt::UVBox<T>& range) {
    const T width = range.width(), height = range.height();
    if (!(std::abs(width) > 0) || !(std::abs(height) > 0)) return false;
    for (PVVertex<T>& v : vertices) {
        // With a range of 2 to 6 in u, 3 becomes 0.25, and derivU grows fourfold because one unit
        // of the new parameter spans four old ones.
        v.param = {(v.param[0] - range.min[0]) / width, (v.param[1] - range.min[1]) / height};
        v.texCoord = v.param;
        v.derivU *= width;
        v.derivV *= height;
    }
    // A range that runs backwards in just one direction mirrors the polygon, so the order is
    // reversed to keep its turning sense.
    if (width * height < 0) reverseVertices();
    recomputeRanges();
    return true;
}

template <class T>
bool PVPolygon<T>::segmentCrossesBoundary(const PVVertex<T>& a, const PVVertex<T>& b) const {
    if (!paramRange.overlaps(boxOf(a.param, b.param))) return false;
    return anyEdge(*this, [&](int i, int j) {
        return segmentsCross(vertices[i].param, vertices[j].param, a.param, b.param);
    });
}

template <class T> bool PVPolygon<T>::boundariesCross(const PVPolygon& other) const {
    if (count() < 3 || other.vertices.empty()) {
        Jt::throwStdError(JtSTATE);
        return false;
    }
    return anyEdge(
        other, [&](int i, int j) { return segmentCrossesBoundary(other.vertices[i], other.vertices[j]); });
}

template <class T>
bool PVPolygon<T>::segmentCrossingEdges(const PVVertex<T>& a, const PVVertex<T>& b,
                                        std::vector<std::pair<int, int>>& edges) const {
    edges.clear();
    if (!paramRange.overlaps(boxOf(a.param, b.param))) return false;
    // Answering false throughout makes anyEdge visit all edges instead of stopping at the first
    // crossing.
    anyEdge(*this, [&](int i, int j) {
        if (segmentsCross(vertices[i].param, vertices[j].param, a.param, b.param)) edges.emplace_back(i, j);
        return false;
    });
    return !edges.empty();
}

template <class T>
bool PVPolygon<T>::boundaryCrossingVertices(const PVPolygon& other, std::vector<int>& mine,
                                            std::vector<int>& others) const {
    mine.clear();
    others.clear();
    if (count() < 3 || other.vertices.empty()) {
        Jt::makeStdException(JtREPORT);
        return false;
    }
    std::vector<std::pair<int, int>> edges;
    anyEdge(other, [&](int i, int j) {
        if (segmentCrossingEdges(other.vertices[i], other.vertices[j], edges)) {
            for (const auto& [from, to] : edges) mine.insert(mine.end(), {from, to});
            others.insert(others.end(), {i, j});
        }
        return false;
    });
    // Neighbouring crossed edges share a vertex: 2-3 and 3-4 leave 2, 3, 3, 4, of which 2, 3, 4
    // remain.
    keepOnce(mine);
    keepOnce(others);
    return !mine.empty();
}

namespace {

/// Counts the edges on the far side of the point along one axis: `beyond` gets how far along that axis each
/// edge lies that spans the point in the other one.
template <class T, class F>
bool oddCrossings(const PVPolygon<T>& polygon, const JtVec2<T>& point, int along, F&& beyond) {
    const int across = 1 - along;
    bool odd = false;
    anyEdge(polygon, [&](int i, int j) {
        const JtVec2<T>&a = polygon.vertices[i].param, &b = polygon.vertices[j].param;
        // A vertex level with the point counts as above it, so a boundary passing through that
        // vertex is counted once, not twice. Edges parallel to the ray are skipped here as well,
        // which keeps the divisor below from being zero.
        if ((a[across] >= point[across]) == (b[across] >= point[across])) return false;
        // For an edge from (0, 1) to (4, 3) and the point (1, 0) with the ray along v, fraction is
        // 0.25, the edge is met at 1.5, and beyond gets 1.5.
        const double fraction = (double(point[across]) - a[across]) / (double(b[across]) - a[across]);
        if (beyond(a[along] + fraction * (double(b[along]) - a[along]) - point[along])) odd = !odd;
        return false;
    });
    return odd;
}

} // namespace

template <class T>
bool pvPointInsidePolygon(const PVPolygon<T>& polygon, const JtVec2<T>& point, T tolerance) {
    // The tolerance shifts all edges alike: in a unit square with 0.1, a point at v = 1.05 is
    // inside, but one at 0.05 is outside, since both edges count there.
    return oddCrossings(polygon, point, 1, [&](double beyond) { return beyond >= -double(tolerance); });
}

template <class T>
bool pvPointInPolygon(const PVPolygon<T>& polygon, const JtVec2<T>& point, int axis, T& distance) {
    // Stays this large when no edge spans the point.
    distance = std::numeric_limits<float>::max();
    if (axis != 0 && axis != 1) {
        Jt::throwStdError(JtARGUMENT);
        return false;
    }
    return oddCrossings(polygon, point, axis, [&](double beyond) {
        // Edges behind the point count for the distance too: at (0.5, 0.3) in a unit square with
        // axis 1 it is 0.3, from the lower edge.
        distance = std::min(distance, T(std::abs(beyond)));
        return beyond >= 0;
    });
}

template <class T> bool pvPointNearBoundary(const PVPolygon<T>& polygon, const JtVec2<T>& point, T distance) {
    return anyEdge(polygon, [&](int i, int j) {
        const JtVec2<T>& from = polygon.vertices[i].param;
        const JtVec2<T> edge = polygon.vertices[j].param - from, d = point - from;
        const T along = dot(d, edge), squared = dot(edge, edge);
        // Only the start of the edge is tested, as its end is the start of the next one. An edge
        // without length is settled here too.
        if (dot(d, d) <= distance * distance) return true;
        if (!(squared > 0) || along < 0 || along > squared) return false;
        const T across = d[0] * edge[1] - d[1] * edge[0];
        // Compares squares to spare a root and a division: for the edge (0, 0) to (4, 0), the
        // point (1, 0.5) and distance 1, across is -2, and 4 <= 16 holds.
        return across * across <= distance * distance * squared;
    });
}

template <class T> bool pvLoopContainsLoop(const PVPolygon<T>& outer, const PVPolygon<T>& inner) {
    if (outer.count() < 3 || inner.vertices.empty()) {
        Jt::throwStdError(JtSTATE);
        return false;
    }
    for (const PVVertex<T>& v : inner.vertices)
        if (!pvPointInsidePolygon(outer, v.param, T(0))) return false;
    // Vertices inside are not enough: where outer has a notch, an edge of inner can cut across it.
    return !outer.boundariesCross(inner);
}

template <class T> bool pvLoopInsideLoop(const PVPolygon<T>* outer, const PVPolygon<T>* loop, bool& inside) {
    constexpr T margin = T(1e-6);
    inside = false;
    if (!outer || !loop) {
        Jt::throwStdError(JtARGUMENT);
        return false;
    }
    // A range that sticks out settles it: inside stays false, and the result true only says that
    // the test could be made.
    if (!outer->paramRange.holds(loop->paramRange.min, margin) ||
        !outer->paramRange.holds(loop->paramRange.max, margin))
        return true;
    for (const PVVertex<T>& vertex : loop->vertices) {
        T distance;
        const bool within = pvPointInPolygon(*outer, vertex.param, 1, distance);
        if (distance > margin) inside = within;
        if (inside) break;
    }
    return true;
}

#define PV_POLYGON(T)                                                                                        \
    template class PVPolygon<T>;                                                                             \
    template bool pvPointInsidePolygon(const PVPolygon<T>&, const JtVec2<T>&, T);                            \
    template bool pvPointInPolygon(const PVPolygon<T>&, const JtVec2<T>&, int, T&);                          \
    template bool pvPointNearBoundary(const PVPolygon<T>&, const JtVec2<T>&, T);                             \
    template bool pvLoopContainsLoop(const PVPolygon<T>&, const PVPolygon<T>&);                              \
    template bool pvLoopInsideLoop(const PVPolygon<T>*, const PVPolygon<T>*, bool&);
PV_POLYGON(float)
PV_POLYGON(double)
