#pragma once

#include <quill/JtBrep/geometry/Surface.h>
#include <quill/JtBrep/tessellation/ChordTests.h>
#include <quill/JtBrep/tessellation/MeshGrid.h>

/// Covers a rectangle of a surface's parameters with a grid. Set surface, box and tolerances, then call the
/// surface's initParamGrid(). A tolerance of 0 switches its test off.
template <class T> class JtParaSurfTessellator {
  public:
    explicit JtParaSurfTessellator(Jt::SharedPtr<Jt::Surface<T>> surface_ = {})
        : surface(std::move(surface_)) {}
    virtual ~JtParaSurfTessellator() = default;

    virtual void reset(); ///< raises without a surface
    virtual void tessellate() = 0;

    Jt::SharedPtr<Jt::Surface<T>> surface;
    Jt::UVBox<T> paramBox{{-1, -1}, {-1, -1}};
    T angularTol = 0;           ///< between neighbouring chords, in radians
    T chordalTol = 0;           ///< from a chord to the surface
    T lengthTol = 0;            ///< of a grid edge
    MeshGrid<PVVertex<T>> grid; ///< the result: rows by rising u, columns by rising v
};

/// Starts from the surface's own parameter lines and adds lines where a span fails a test.
template <class T> class JtParaBrepSurfaceTessellator : public JtParaSurfTessellator<T> {
  public:
    using JtParaSurfTessellator<T>::JtParaSurfTessellator;
    void reset() override;
    void tessellate() override;

    std::size_t nodeLimit = 0; ///< raises when the tolerances need more nodes; 0 for no limit

  private:
    void startLines(JtVec<T>& us, JtVec<T>& vs) const;
    struct Span { // between neighbouring breaks
        int direction, number;
        int first, last; // the places of its lines among all
    };
    using SpanTest = bool (JtParaBrepSurfaceTessellator::*)(const Span&);
    void refineSpans(SpanTest test);
    Span spanAt(std::uint32_t slotOfStart, int direction) const;
    bool runsStraight(const Span& span);
    bool isFlat(const Span& span);
    bool isNarrow(const Span& span) const;
    T leastStep(int direction) const;
    void halve(const Span& span);
    T paramOf(int direction, int line) const;
    void smoothAngles(int direction);
    void evaluateLines(int direction, std::initializer_list<T> at);
    const JtVec3<T>& linePoint(int direction, int line, int m) const;
    const std::vector<PVVertex<T>>& newLine(int direction, int line);

    quill::ChordTests<T> _tests;
    T _leastStep[2] = {0, 0};             // as a part of the grid
    std::vector<std::uint32_t> _spans[2]; // between neighbouring breaks, by the slot of the first
    std::vector<PVVertex<T>> _newLine;
    JtVec<T> _at, _across; // the lines in hand, and those that they cross
    JtVec<JtVec3<T>> _points;
};

/// The same spacing everywhere, as fine as the worst place needs. Leaves the samples in arrays, not in the
/// grid.
template <class T> class JtParaBrepSurfUniTessellator : public JtParaSurfTessellator<T> {
  public:
    using JtParaSurfTessellator<T>::JtParaSurfTessellator;
    void reset() override;
    void tessellate() override;

    // Sample (i, j) stands at i * vValues.size() + j.
    JtVec<T> uValues, vValues;
    JtVec<JtVec2<T>> uvSamples;
    JtVec<JtVec3<T>> points;
    JtVec<JtVec3<T>> normals;

  private:
    void sampleGrid(int nu, int nv);
    bool checkGrid(int& nu, int& nv) const;
    T growth(int n, int stride, int lines, int lineStride) const;
    bool segmentChordTest(const JtVec3<T>& p0, const JtVec3<T>& q, const JtVec3<T>& p1) const;

    quill::ChordTests<T> _tests;
};
