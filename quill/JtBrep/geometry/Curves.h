#pragma once

#include <quill/JtBrep/geometry/UVBox.h>
#include <quill/tarn/base/JtBase.h>

#include <cstdio>

template <class T> class JtParaXYZCurveTessellator;

namespace Jt {

/// A point of a curve with its derivatives.
template <class T, int n> struct CurveDerivs {
    JtFixedVec<T, n> point, first, second;
};
template <class T> using XYZCurveDerivs = CurveDerivs<T, 3>;
template <class T> using UVCurveDerivs = CurveDerivs<T, 2>;

/// What curves in space and in parameter planes share. Operations that are const only read and may run on
/// several threads; the others need the curve for themselves. A copy owns all it refers to, and has no
/// tolerance set.
template <class T, int n> class Curve : public JtBase {
  public:
    JT_TYPE(Curve, JtBase)
    using Point = JtFixedVec<T, n>;

    /// The distance below which points are the same. Unless one was set, it follows from the curve's box.
    virtual T tolerance() const = 0;
    void setTolerance(T value) { _tolerance = value; } ///< -1: none

    virtual void evaluate(T t, Point& p) const = 0;
    virtual void evaluateDerivatives(T t, CurveDerivs<T, n>& d) const = 0;
    virtual void getEndPoints(Point& start, Point& end) const;
    virtual void closestParameter(const Point& p, T& t) const = 0;
    virtual void distance(const Point& p, T& distance) const = 0;
    virtual void normalize() = 0; ///< makes directions unit vectors
    virtual void print(std::FILE* out) const = 0;
    virtual void getParamRange(T range[2]) const = 0;
    virtual void getBBox(Point& min, Point& max) const = 0;
    /// Parameter values tied to the defining points: where sampling starts.
    virtual void getGrevilleParams(JtVec<T>& params) const = 0;

  protected:
    Curve() = default;
    Curve(const Curve& other) : JtBase(other) {}
    Curve& operator=(const Curve&) = delete;

    T _tolerance = -1;
};

struct XYZCurveBase {};
struct UVCurveBase {};

/// A curve in space: the edges of a B-rep, and the profiles of swept and spun surfaces.
template <class T> class XYZCurve : public Curve<T, 3>, public XYZCurveBase {
  public:
    using Base = Curve<T, 3>;
    JT_TYPE(XYZCurve, Base)

    SharedPtr<XYZCurve> sharedFromThis() { return this; }
    SharedPtr<const XYZCurve> sharedFromThis() const { return this; }

    T tolerance() const override;
    virtual void setEndPoints(const JtVec3<T>& start, const JtVec3<T>& end) = 0;
    /// Every point q becomes (q + offset) * scale; parameters that are lengths grow with it.
    virtual void translateAndScale(const JtVec3<T>& offset, T scale) = 0;
    /// Lets the tessellator sample the curve; analytic curves do that by themselves.
    virtual void tessellate(JtParaXYZCurveTessellator<T>* tessellator) const;
    virtual bool isEqual(const SharedPtr<XYZCurve>& other, T tolerance) const = 0;
    /// Whether the curve shrinks to a point; `tolerance` is compared with squared lengths.
    virtual bool isDegenerate(T tolerance) const;
    virtual void getNormalBox(JtVec3<T>& min, JtVec3<T>& max) const; ///< of directions normal to the curve
};

/// A curve in the parameter plane of a surface.
template <class T> class UVCurve : public Curve<T, 2>, public UVCurveBase {
  public:
    using Base = Curve<T, 2>;
    JT_TYPE(UVCurve, Base)

    SharedPtr<UVCurve> sharedFromThis() { return this; }
    SharedPtr<const UVCurve> sharedFromThis() const { return this; }

    T tolerance() const override;
    virtual void reverse() = 0;
    virtual void scale(const JtVec2<T>& factors) = 0;
    virtual void translate(const JtVec2<T>& offset) = 0;
    virtual void getTangentBox(JtVec2<T>& min, JtVec2<T>& max) const = 0; ///< of first derivatives
};

extern template class Curve<float, 2>;
extern template class Curve<double, 2>;
extern template class Curve<float, 3>;
extern template class Curve<double, 3>;
extern template class XYZCurve<float>;
extern template class XYZCurve<double>;
extern template class UVCurve<float>;
extern template class UVCurve<double>;

} // namespace Jt
