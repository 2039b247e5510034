#pragma once

#include <quill/JtBrep/geometry/UVBox.h>
#include <quill/JtBrep/polygons/PVVertex.h>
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

/// For flat regions: every diagonal is as good as another.
template <class T> class PVDefPgonEdgeErrFtor : public PVPgonEdgeErrFtor<T> {
  public:
    void operator()(std::pair<T, T>& result, const PVPolygon<T>&, int, int) const override { result = {}; }
};

/// A closed polygon in a parameter plane. `reversed` tells that its vertices run clockwise, as those of holes
/// do.
template <class T> class PVPolygon : public Jt::RefCounted {
  public:
    bool reversed;
    std::vector<PVVertex<T>> vertices;
    Jt::UVBox<T> paramRange;               ///< of the params
    JtBox3<T> box;                         ///< of the positions
    const PVPgonEdgeErrFtor<T>* edgeError; ///< not owned

    explicit PVPolygon(bool reversed = false, const PVPgonEdgeErrFtor<T>* edgeError = nullptr);

    int count() const { return int(vertices.size()); }
    void addVertex(const PVVertex<T>& vertex);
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
};

/// Even-odd test with a ray along u (axis 0) or v (axis 1). `distance` tells how near along that ray the
/// boundary comes.
template <class T>
bool pvPointInPolygon(const PVPolygon<T>& polygon, const JtVec2<T>& point, int axis, T& distance);

/// Whether one loop lies inside the other, as most of its vertices do. Those on the boundary, within 1e-6,
/// decide nothing.
template <class T> bool pvLoopInsideLoop(const PVPolygon<T>& outer, const PVPolygon<T>& loop);

extern template class PVPolygon<float>;
extern template class PVPolygon<double>;
