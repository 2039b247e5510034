/*
 * Finds the border of a triangulated glyph and hands it out as polylines. A usable record is first
 * reduced to its distinct triangles, then to the edges that found no partner, and these are used
 * up one by one while walking from point to point. Each step relies on the one before, above all
 * on each triangle being there once.
 */
#include <quill/pmi/glyphs/Polygons.h>

#include <quill/core/HandOut.h>
#include <quill/core/Message.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <set>

// The edges of all triangles cancel in pairs, and what is left is chained. Points are compared exactly, by
// their coordinates, and the order of the sets decides where a polyline starts.

namespace quill {
namespace {

using Jt::PolygonData;
using Triangle = std::array<int, 3>;
using Triangles = std::map<Triangle, Triangle>; // by their sorted corners; the first keeps its winding
using Point = std::array<float, 3>;
using Edges = std::set<std::pair<Point, Point>>;

// A NaN has to be kept out because points are ordered and compared by their coordinates, which a
// NaN would upset in the sets.
bool isUsable(const PolygonData& record) {
    return record.isSound() && record.primIndices.size() >= 2 && record.primTypes.size() >= 2 &&
           !record.vertices.empty() && !record.vertIndices.empty() &&
           std::ranges::none_of(record.vertices, [](float value) { return std::isnan(value); });
}

Triangles collectTriangles(const PolygonData& record) {
    Triangles triangles;
    const auto enter = [&](const Triangle& triangle) {
        Triangle sorted = triangle;
        std::ranges::sort(sorted);
        // Triangles with a repeated corner have no area and are dropped. One entered twice would
        // cancel its own edges, hence the map.
        if (sorted[0] != sorted[1] && sorted[1] != sorted[2]) triangles.try_emplace(sorted, triangle);
    };
    std::size_t run = 0;
    for (std::size_t p = 0; p + 1 < record.primIndices.size(); ++p) {
        // The types come in pairs of an end and a type. The last pair serves for all primitives
        // that remain, whatever its end.
        if (int(p) >= record.primTypes[run] && run + 3 < record.primTypes.size()) run += 2;
        const int type = record.primTypes[run + 1];
        const int* w = record.vertIndices.data() + record.primIndices[p];
        const int count = record.primIndices[p + 1] - record.primIndices[p];
        for (int k = 0; k + 2 < count; ++k) {
            if (type == PolygonData::STRIP)
                enter(k % 2 ? Triangle{w[k + 2], w[k + 1], w[k]} : Triangle{w[k], w[k + 1], w[k + 2]});
            else if (type == PolygonData::FAN)
                enter({w[0], w[k + 1], w[k + 2]});
            else if (k % 3 == 0)
                enter({w[k], w[k + 1], w[k + 2]});
        }
    }
    return triangles;
}

Edges cancelSharedEdges(const PolygonData& record, const Triangles& triangles) {
    const auto pointOf = [&](int index) {
        Point point{};
        std::copy_n(&record.vertices[std::size_t(index) * std::size_t(record.dimension)], record.dimension,
                    point.begin());
        return point;
    };
    Edges edges;
    for (const auto& [sorted, corners] : triangles)
        for (std::size_t i = 0; i < 3; ++i) {
            const Point from = pointOf(corners[i]), to = pointOf(corners[(i + 1) % 3]);
            // Neighbours that wind alike meet as opposite edges; the second try also cancels those
            // that don't. An edge met a third time goes in again, so an odd number of uses leaves
            // one. Different indices may lie at the same point, and such an edge is skipped.
            if (from != to && !edges.erase({to, from}) && !edges.erase({from, to})) edges.insert({from, to});
        }
    return edges;
}

Edges::const_iterator findNextEdge(const Edges& edges, const Point& point) {
    constexpr float lowest = -std::numeric_limits<float>::infinity();
    // Edges are sorted by their start first, so the lowest possible end leads to the first edge
    // that leaves this point, if there is one.
    const auto next = edges.lower_bound({point, {lowest, lowest, lowest}});
    return next != edges.end() && next->first == point ? next : edges.end();
}

/// False when a polyline stayed open.
bool chainBoundaryEdges(Edges edges, std::vector<int>& ends, std::vector<Point>& points) {
    bool closed = true;
    while (!edges.empty()) {
        const Point start = edges.begin()->first;
        points.push_back(start);
        for (auto edge = edges.cbegin(); edge != edges.end();) {
            // The end is copied before the edge is erased, as the next search needs it. A closed
            // polyline repeats its start: a square of two triangles gives 5 points.
            points.push_back(edge->second);
            edges.erase(edge);
            edge = points.back() == start ? edges.end() : findNextEdge(edges, points.back());
        }
        closed &= points.back() == start;
        ends.push_back(int(points.size()));
    }
    return closed;
}

} // namespace

int polygonDataOutline(const PolygonData& record, const char* context, int& polyDim, int& nLines,
                       int*& indices, float*& vertices) {
    // Set first, so that the failing returns below leave zero counts and null pointers.
    polyDim = nLines = 0;
    indices = nullptr;
    vertices = nullptr;
    const auto warn = [&](const char* text) { return post(VorInfo::VorWARN, context, "( ).\n", text), 0; };
    if (!isUsable(record))
        return warn("Unable to return outline as no valid polygon information currently.\n");

    // Polyline i runs from ends[i] up to, not including, ends[i + 1]; a lone square gives 0 and 5.
    std::vector<int> ends{0};
    std::vector<Point> points;
    // Only a warning: open polylines are still handed out and the answer is still 1.
    if (!chainBoundaryEdges(cancelSharedEdges(record, collectTriangles(record)), ends, points))
        warn("Unable to create closed polyline.\nFacets of the glyph may not be orientated consistently.\n");
    if (points.empty()) return warn("Unable to create polyline information.\n");

    polyDim = record.dimension;
    nLines = int(ends.size()) - 1;
    indices = handOut(ends.data(), ends.size());
    float* next = vertices = handOut<float>(points.size() * std::size_t(polyDim));
    for (const Point& point : points) next = std::copy_n(point.begin(), polyDim, next);
    return 1;
}

} // namespace quill
