#pragma once

#include <quill/JtBrep/polygons/PVPolygon.h>

/// A quadtree over the edges of polygons in a parameter plane, asked whether a segment crosses any of them.
class PVEdgeInfo {
  public:
    /// Empties the tree and gives it a new region, which must hold every edge. False for a box without area.
    template <class T> bool reset(const Jt::UVBox<T>& box);

    template <class T> void insertPolygon(const PVPolygon<T>& polygon);
    template <class T> void insertSegment(const JtVec2<T>& a, const JtVec2<T>& b) {
        insert({JtVec2d(a), JtVec2d(b)});
    }
    /// Whether an edge crosses the segment properly, or ends strictly inside it.
    template <class T> bool querySegment(const JtVec2<T>& a, const JtVec2<T>& b) {
        return query({JtVec2d(a), JtVec2d(b)});
    }
    std::uint64_t tests() const { return _tests; } ///< of edges, in all queries so far

  private:
    struct Segment {
        JtVec2d a, b;
        std::uint64_t tested = 0; ///< the last query that looked at it
    };
    struct Node {
        int children = -1; ///< the first of four; -1 for a leaf
        int entries = -1;  ///< a list through _entries
        int count = 0;
    };
    struct Entry {
        int segment;
        int next;
    };
    using Box = Jt::UVBox<double>;

    static constexpr int maxDepth = 8;
    static constexpr int maxLeafEdges = 6;

    void insert(const Segment& segment);
    bool query(const Segment& segment);
    void add(int node, const Box& box, int depth, int segment);
    void split(int node, const Box& box, int depth);
    bool queryNode(int node, const Box& box, const Segment& segment);
    bool meetInOnePoint(int node, const Segment& segment) const;
    template <class F> void forChildren(int node, const Box& box, const Segment& segment, F&& visit);

    Box _box;
    std::vector<Segment> _segments;
    std::vector<Node> _nodes;
    std::vector<Entry> _entries;
    std::uint64_t _query = 0, _tests = 0;
};
