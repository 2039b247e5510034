#pragma once

#include <quill/JtBrep/geometry/Curves.h>
#include <quill/JtBrep/geometry/Surface.h>

namespace Jt {

/// A curve in space given by one in the parameter plane of a surface, whose range it never leaves. It shares
/// both; a copy has its own.
template <class T> class SPXYZCurve : public XYZCurve<T> {
  public:
    JT_TYPE(SPXYZCurve, XYZCurve<T>)
    explicit SPXYZCurve(SharedPtr<Surface<T>> surface = {}, SharedPtr<UVCurve<T>> uvCurve = {})
        : _surface(std::move(surface)), _uvCurve(std::move(uvCurve)) {}
    SPXYZCurve(const SPXYZCurve& other);

    const SharedPtr<Surface<T>>& surface() const { return _surface; }
    const SharedPtr<UVCurve<T>>& uvCurve() const { return _uvCurve; }

    void setEndPoints(const JtVec3<T>&, const JtVec3<T>&) override {} ///< its ends lie on the surface
    void evaluate(T t, JtVec3<T>& p) const override;
    void evaluateDerivatives(T t, XYZCurveDerivs<T>& d) const override;
    void closestParameter(const JtVec3<T>& p, T& t) const override; ///< the nearest of eleven samples
    void distance(const JtVec3<T>& p, T& distance) const override;
    void translateAndScale(const JtVec3<T>& offset,
                           T scale) override; ///< what it shared before stays as it was
    bool isEqual(const SharedPtr<XYZCurve<T>>&, T) const override { return false; }
    void normalize() override {}
    void print(std::FILE* out) const override;
    void getParamRange(T range[2]) const override;
    void getBBox(JtVec3<T>& min, JtVec3<T>& max) const override; ///< of samples
    void getGrevilleParams(JtVec<T>& params) const override;

  private:
    void require() const; ///< raises unless both are there

    SharedPtr<Surface<T>> _surface;
    SharedPtr<UVCurve<T>> _uvCurve;
};

/// How the parameters of a surface grow when it is scaled: those that are lengths do, angles don't.
template <class T> JtVec2<T> parameterGrowth(const Surface<T>& surface, T scale);

} // namespace Jt
