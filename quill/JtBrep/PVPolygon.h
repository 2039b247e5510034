#pragma once

#include <quill/JtBrep/PVVertex.h>
#include <quill/JtBrep/UVBox.h>
#include <quill/tarn/base/SharedPtr.h>

#include <utility>

template <class T> class PVPolygon;

/// How far an edge or diagonal between two vertices strays from what it stands for. The triangulator prefers
/// diagonals with small values.
template <class T> class PVPgonEdgeErrFtor {
  public:
    virtual ~PVPgonEdgeErrFtor() = default;
    /// first: the deviation, 1 is what is allowed; second: the length, 1 is what is allowed.
    virtual void operator()(std::pair<T, T>& result, const PVPolygon<T>& polygon, int i, int j) const = 0;
};

/// A polygon holds one of these as well; no diagonal depends on it so far.
template <class T> class PVPgonTriErrFtor {
  public:
    virtual ~PVPgonTriErrFtor() = default;
    virtual void operator()(std::pair<T, T>& result, const PVPolygon<T>&, int, int) const { result = {}; }
};

/// For flat regions: every diagonal is as good as another.
template <class T> class PVDefPgonEdgeErrFtor : public PVPgonEdgeErrFtor<T> {
  public:
    void operator()(std::pair<T, T>& result, const PVPolygon<T>&, int, int) const override { result = {}; }
};
template <class T> class PVDefPgonTriErrFtor : public PVPgonTriErrFtor<T> {};

/// A closed polygon in a parameter plane. `reversed` tells that its vertices run clockwise, as those of holes
/// do.
template <class T> class PVPolygon : public Jt::RefCounted {
  public:
    bool reversed;
    std::vector<PVVertex<T>> vertices;
    Jt::UVBox<T> paramRange;               ///< of the params
    JtBox3<T> box;                         ///< of the positions
    const PVPgonEdgeErrFtor<T>* edgeError; ///< not owned
    const PVPgonTriErrFtor<T>* triError;   ///< not owned

    explicit PVPolygon(bool reversed = false, const PVPgonEdgeErrFtor<T>* edgeError = nullptr,
                       const PVPgonTriErrFtor<T>* triError = nullptr);

    int count() const { return int(vertices.size()); }
    void addVertex(const PVVertex<T>& vertex);
    bool addVertices(const PVVertex<T>* vertices, int count);
    void clear();
    void recomputeRanges();

    T signedArea() const;  ///< in the parameter plane, positive for clockwise order
    void fixOrientation(); ///< makes the order agree with `reversed`
    void reverseVertices();

    /// Maps the params of a surface range onto the unit square, with derivatives and texture coordinates to
    /// match. False, with nothing changed, for a range without width.
    bool normalize(const Jt::UVBox<T>& range);

    // Crossings are proper ones: touching, or lying on each other, doesn't count.
    bool segmentCrossesBoundary(const PVVertex<T>& a, const PVVertex<T>& b) const;
    bool boundariesCross(const PVPolygon& other) const;
    /// The edges that the segment crosses, each with the indices of its ends.
    bool segmentCrossingEdges(const PVVertex<T>& a, const PVVertex<T>& b,
                              std::vector<std::pair<int, int>>& edges) const;
    /// The vertices of both polygons whose edges cross those of the other one; sorted, each once.
    bool boundaryCrossingVertices(const PVPolygon& other, std::vector<int>& mine,
                                  std::vector<int>& others) const;
};

/// Even-odd test. A point up to `tolerance` beyond an edge in v still counts it.
template <class T>
bool pvPointInsidePolygon(const PVPolygon<T>& polygon, const JtVec2<T>& point, T tolerance);

/// The same test with a ray along u (axis 0) or v (axis 1), which also tells how near along that ray the
/// boundary comes. Records an error for another axis.
template <class T>
bool pvPointInPolygon(const PVPolygon<T>& polygon, const JtVec2<T>& point, int axis, T& distance);

/// Whether the point lies within `distance` of an edge.
template <class T> bool pvPointNearBoundary(const PVPolygon<T>& polygon, const JtVec2<T>& point, T distance);

/// Whether `inner` lies inside `outer` as a whole.
template <class T> bool pvLoopContainsLoop(const PVPolygon<T>& outer, const PVPolygon<T>& inner);

/// The same, but vertices on the boundary, within 1e-6, decide nothing; nor do crossings. False, with an
/// error recorded, when a loop is missing.
template <class T> bool pvLoopInsideLoop(const PVPolygon<T>* outer, const PVPolygon<T>* loop, bool& inside);

extern template class PVPolygon<float>;
extern template class PVPolygon<double>;
