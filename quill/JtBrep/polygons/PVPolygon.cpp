/*
 * Keeps a closed polygon together with the bounds of its params and positions, and answers
 * questions of orientation, crossing and containment. One helper walks the edges: crossing tests
 * stop it at the first hit, sums let it run to the end. Crossing and loop tests first reject by
 * the stored bounds, so code that edits `vertices` directly must call recomputeRanges before them.
 */
#include <quill/JtBrep/polygons/PVPolygon.h>

#include <quill/JtBrep/polygons/PlaneTests.h>

using quill::segmentsCross;

namespace {

/// Calls `visit(previous, current)` for every edge, the closing one first, until it answers true.
template <class T, class F> bool anyEdge(const PVPolygon<T>& polygon, F&& visit) {
    // Without vertices the loop never runs, and the answer is false.
    const int n = polygon.count();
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
PVPolygon<T>::PVPolygon(bool reversed_, const PVPgonEdgeErrFtor<T>* edgeError_)
    : reversed(reversed_), edgeError(edgeError_) {
    vertices.reserve(64);
}

template <class T> void PVPolygon<T>::addVertex(const PVVertex<T>& vertex) {
    vertices.push_back(vertex);
    paramRange.extend(vertex.param);
    box.extend(vertex.position);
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
    // Summed in double even for float params, and narrowed once at the end. The visitor answers
    // false so that the walk takes in every edge.
    double sum = 0;
    anyEdge(*this, [&](int i, int j) {
        sum -= quill::crossOf(origin, vertices[i].param, vertices[j].param);
        return false;
    });
    return T(sum / 2);
}

template <class T> void PVPolygon<T>::reverseVertices() { std::reverse(vertices.begin(), vertices.end()); }

template <class T> void PVPolygon<T>::fixOrientation() {
    const T area = signedArea();
    // A hole with area -0.5 is turned round, one with 0.5 stays. An area of 0 tells no direction
    // and changes nothing.
    if ((area > 0 && !reversed) || (area < 0 && reversed)) reverseVertices();
}

template <class T> bool PVPolygon<T>::normalize(const Jt::UVBox<T>& range) {
    const T width = range.width(), height = range.height();
    if (!(std::abs(width) > 0) || !(std::abs(height) > 0)) return false;
    for (PVVertex<T>& v : vertices) {
        v.param = {(v.param[0] - range.min[0]) / width, (v.param[1] - range.min[1]) / height};
        v.texCoord = v.param;
        // By the chain rule: over a u range from 0 to 4, a param of 2 becomes 0.5, and a unit step
        // in the new u covers four old ones.
        v.derivU *= width;
        v.derivV *= height;
    }
    // A range that runs backwards along just one axis mirrors the polygon; reversing the order
    // restores its orientation.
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
bool pvPointInPolygon(const PVPolygon<T>& polygon, const JtVec2<T>& point, int axis, T& distance) {
    distance = std::numeric_limits<float>::max();
    if (axis != 0 && axis != 1) {
        Jt::throwStdError(JtARGUMENT);
        return false;
    }
    const int across = 1 - axis;
    bool inside = false;
    anyEdge(polygon, [&](int i, int j) {
        const JtVec2<T>&a = polygon.vertices[i].param, &b = polygon.vertices[j].param;
        // A corner level with the point counts as above it, so a ray through that corner isn't
        // counted twice. Edges parallel to the ray drop out here too, which keeps the divisor
        // below from being 0.
        if ((a[across] >= point[across]) == (b[across] >= point[across])) return false;
        const double fraction = (double(point[across]) - a[across]) / (double(b[across]) - a[across]);
        const double beyond = a[axis] + fraction * (double(b[axis]) - a[axis]) - point[axis];
        distance = std::min(distance, T(std::abs(beyond)));
        // In the unit square, from (0.25, 0.5) along u, one edge lies 0.75 ahead and one 0.25
        // behind. Only the one ahead flips `inside`, but `distance` becomes 0.25, as both sides
        // count there.
        if (beyond >= 0) inside = !inside;
        return false;
    });
    return inside;
}

template <class T> bool pvLoopInsideLoop(const PVPolygon<T>& outer, const PVPolygon<T>& loop) {
    constexpr T margin = T(1e-6);
    constexpr int enough = 8;
    if (!outer.paramRange.overlaps(loop.paramRange)) return false;
    int inside = 0, outside = 0;
    for (const PVVertex<T>& vertex : loop.vertices) {
        T distance;
        const bool within = pvPointInPolygon(outer, vertex.param, 1, distance);
        if (distance > margin) ++(within ? inside : outside);
        // A lead of 8 settles the vote without the remaining vertices. A tie, as when no vertex
        // was counted, answers false.
        if (std::abs(inside - outside) >= enough) break;
    }
    return inside > outside;
}

#define PV_POLYGON(T)                                                                                        \
    template class PVPolygon<T>;                                                                             \
    template bool pvPointInPolygon(const PVPolygon<T>&, const JtVec2<T>&, int, T&);                          \
    template bool pvLoopInsideLoop(const PVPolygon<T>&, const PVPolygon<T>&);
PV_POLYGON(float)
PV_POLYGON(double)
