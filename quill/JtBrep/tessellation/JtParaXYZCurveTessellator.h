#pragma once

#include <quill/JtBrep/geometry/Curves.h>
#include <quill/JtBrep/tessellation/ChordTests.h>

/// Samples a curve in space. Set curve and tolerances, then call the curve's tessellate(). A tolerance of 0
/// switches its test off.
template <class T> class JtPara3DCurveTessellator : public Jt::RefCounted {
  public:
    explicit JtPara3DCurveTessellator(Jt::SharedPtr<Jt::XYZCurve<T>> curve_ = {})
        : curve(std::move(curve_)) {}

    virtual void reset(); ///< raises without a curve
    virtual void tessellate() = 0;

    Jt::SharedPtr<Jt::XYZCurve<T>> curve;
    T angularTol = 0; ///< between neighbouring chords, in radians
    T chordalTol = 0; ///< from a chord to the curve
    T lengthTol = 0;  ///< of a chord
    T paramRange[2] = {-1, -1};
    JtVec<T> requiredParams; ///< parameters that must be among the samples; used up by each run

    // The samples, by rising parameter
    JtVec<JtVec3<T>> points;
    JtVec<T> params;
};

/// Starts from the curve's own parameters and splits intervals that fail a test.
template <class T> class JtParaXYZCurveTessellator : public JtPara3DCurveTessellator<T> {
  public:
    using JtPara3DCurveTessellator<T>::JtPara3DCurveTessellator;
    void reset() override;
    void tessellate() override;

  private:
    struct CurveSegment {
        T t0;
        JtVec3<T> p0;
        int i0; // the break at its start, -1 for a point in between
        T t1;
        JtVec3<T> p1;
        int i1;
    };

    void anchorRequired();
    void thinBreaks();
    void pushSegments();
    void refineSegment(const CurveSegment& segment);
    void smoothAngles();
    JtVec3<T> at(T t) const;
    T width() const { return _breakParams.back() - _breakParams.front(); }

    quill::ChordTests<T> _tests;
    T _leastStep = 0;            // parameters closer together count as one
    std::vector<T> _breakParams; // the curve's own parameters and the required ones
    std::vector<JtVec3<T>> _breakPoints;
    std::vector<CurveSegment> _segments;
    JtVec<T> _required;
};
