#pragma once

#include <quill/JtBrep/geometry/Curves.h>

namespace Jt {

/// A curve in space with a formula. Its range is stored.
template <class T> class AnalyticXYZCurve : public XYZCurve<T> {
  public:
    JT_TYPE(AnalyticXYZCurve, XYZCurve<T>)
    T range[2] = {-1, -1};

    void getParamRange(T out[2]) const override { std::copy(range, range + 2, out); }
    void getGrevilleParams(JtVec<T>& params) const override { params.assign(range, range + 2); }
    virtual void rebaseParameter() = 0; ///< lets the range start at 0
    void print(std::FILE* out) const override;

  protected:
    virtual void printShape(std::FILE* out) const = 0;
};

/// location + t * dir
template <class T> class XYZLine : public AnalyticXYZCurve<T> {
  public:
    JT_TYPE(XYZLine, AnalyticXYZCurve<T>)
    JtVec3<T> dir;
    JtVec3<T> location;

    XYZLine() = default;
    XYZLine(const JtVec3<T>& location_, const JtVec3<T>& dir_, T start, T end)
        : dir(dir_), location(location_) {
        this->range[0] = start;
        this->range[1] = end;
    }
    XYZLine(const JtVec3<T>& start, const JtVec3<T>& end) { XYZLine::setEndPoints(start, end); }

    void setEndPoints(const JtVec3<T>& start, const JtVec3<T>& end) override;
    void evaluate(T t, JtVec3<T>& p) const override { p = location + t * dir; }
    void evaluateDerivatives(T t, XYZCurveDerivs<T>& d) const override { d = {location + t * dir, dir, {}}; }
    void closestParameter(const JtVec3<T>& p, T& t) const override; ///< also outside the range
    void distance(const JtVec3<T>& p, T& distance) const override;
    void translateAndScale(const JtVec3<T>& offset, T scale) override;
    void tessellate(JtParaXYZCurveTessellator<T>* tessellator) const override;
    bool isEqual(const SharedPtr<XYZCurve<T>>& other, T tolerance) const override;
    void normalize() override { dir = unit(dir); }
    void getBBox(JtVec3<T>& min, JtVec3<T>& max) const override;
    void rebaseParameter() override;

  protected:
    void printShape(std::FILE* out) const override;
};

/// What circle and ellipse share: a frame, with t the angle from `refDir` about `axis`.
template <class T> class RoundXYZCurve : public AnalyticXYZCurve<T> {
  public:
    JT_TYPE(RoundXYZCurve, AnalyticXYZCurve<T>)
    JtVec3<T> refDir{1, 0, 0};
    JtVec3<T> axis{0, 0, 1};
    JtVec3<T> location;

    JtVec3<T> yDir() const { return cross(axis, refDir); }

    void evaluate(T t, JtVec3<T>& p) const override;
    void evaluateDerivatives(T t, XYZCurveDerivs<T>& d) const override;
    /// The angle of a point on the curve; for others the one at the same place along refDir.
    void closestParameter(const JtVec3<T>& p, T& t) const override;
    void normalize() override;
    void getBBox(JtVec3<T>& min, JtVec3<T>& max) const override; ///< of a sphere around it

  protected:
    RoundXYZCurve() = default;
    RoundXYZCurve(const JtVec3<T>& refDir_, const JtVec3<T>& axis_, const JtVec3<T>& location_)
        : refDir(refDir_), axis(axis_), location(location_) {}
    virtual JtVec2<T> radii() const = 0; ///< along refDir and yDir
    void printFrame(std::FILE* out, const char* title) const;
};

template <class T> class XYZCircle : public RoundXYZCurve<T> {
  public:
    JT_TYPE(XYZCircle, RoundXYZCurve<T>)
    T radius = 0;

    XYZCircle() = default;
    XYZCircle(const JtVec3<T>& refDir, const JtVec3<T>& axis, const JtVec3<T>& location, T radius_,
              T start = -1, T end = -1)
        : RoundXYZCurve<T>(refDir, axis, location), radius(radius_) {
        this->range[0] = start;
        this->range[1] = end;
    }

    /// Keeps radius and plane as far as the points allow.
    void setEndPoints(const JtVec3<T>& start, const JtVec3<T>& end) override;
    void distance(const JtVec3<T>& p, T& distance) const override; ///< to the full circle
    void translateAndScale(const JtVec3<T>& offset, T scale) override;
    void tessellate(JtParaXYZCurveTessellator<T>* tessellator) const override;
    bool isEqual(const SharedPtr<XYZCurve<T>>& other, T tolerance) const override;
    void rebaseParameter() override;

  protected:
    JtVec2<T> radii() const override { return {radius, radius}; }
    void printShape(std::FILE* out) const override;
};

template <class T> class XYZEllipse : public RoundXYZCurve<T> {
  public:
    JT_TYPE(XYZEllipse, RoundXYZCurve<T>)
    T majRadius = 0;
    T minRadius = 0;

    XYZEllipse() = default;
    XYZEllipse(const JtVec3<T>& refDir, const JtVec3<T>& axis, const JtVec3<T>& location, T majRadius_,
               T minRadius_, T start = -1, T end = -1)
        : RoundXYZCurve<T>(refDir, axis, location), majRadius(majRadius_), minRadius(minRadius_) {
        this->range[0] = start;
        this->range[1] = end;
    }

    void setEndPoints(const JtVec3<T>&, const JtVec3<T>&) override {} ///< an ellipse stays as it is
    void distance(const JtVec3<T>& p, T& distance) const override;    ///< along the line to the centre
    void translateAndScale(const JtVec3<T>& offset, T scale) override;
    bool isEqual(const SharedPtr<XYZCurve<T>>& other, T tolerance) const override;
    void rebaseParameter() override;

  protected:
    JtVec2<T> radii() const override { return {majRadius, minRadius}; }
    void printShape(std::FILE* out) const override;
};

/// A curve in a parameter plane with a formula. Its range is stored.
template <class T> class AnalyticUVCurve : public UVCurve<T> {
  public:
    JT_TYPE(AnalyticUVCurve, UVCurve<T>)

    void getParamRange(T out[2]) const override { std::copy(range, range + 2, out); }
    void getGrevilleParams(JtVec<T>& params) const override { params.assign(range, range + 2); }
    virtual void setParamRange(const T values[2]) { std::copy(values, values + 2, range); }

  protected:
    T range[2] = {-1, -1};
};

/// Either start + t * dir, or, when made from two points, the blend between them over the range.
template <class T> class UVLine : public AnalyticUVCurve<T> {
  public:
    JT_TYPE(UVLine, AnalyticUVCurve<T>)

    UVLine();
    UVLine(const JtVec2<T>& start, const JtVec2<T>& end);

    const JtVec2<T>& start() const { return _start; }
    const JtVec2<T>& end() const { return _end; }
    const JtVec2<T>& dir() const { return _dir; }
    bool joinsTwoPoints() const { return _twoPointForm; }
    void setStart(const JtVec2<T>& start); ///< the end moves with it
    void setDirection(const JtVec2<T>& dir);
    void setParamRange(const T values[2]) override; ///< the end moves along the direction

    void evaluate(T t, JtVec2<T>& p) const override;
    void evaluateDerivatives(T t, UVCurveDerivs<T>& d) const override;
    void closestParameter(const JtVec2<T>& p, T& t) const override;
    void distance(const JtVec2<T>& p, T& distance) const override; ///< to the endless line
    void reverse() override;
    void scale(const JtVec2<T>& factors) override;
    void translate(const JtVec2<T>& offset) override;
    void normalize() override { _dir = unit(_dir); }
    void print(std::FILE*) const override {}
    void getBBox(JtVec2<T>& min, JtVec2<T>& max) const override;
    void getTangentBox(JtVec2<T>& min, JtVec2<T>& max) const override { min = max = _dir; }

  private:
    void updateEnd() { _end = _start + (this->range[1] - this->range[0]) * _dir; }

    JtVec2<T> _start, _end, _dir{0, 1};
    bool _twoPointForm = false;
};

template <class T> class UVCircle : public AnalyticUVCurve<T> {
  public:
    JT_TYPE(UVCircle, AnalyticUVCurve<T>)
    JtVec2<T> center;
    JtVec2<T> refDir; ///< towards the point at 0
    T radius = 0;
    bool winding = true; ///< counter-clockwise

    UVCircle() = default;
    UVCircle(const JtVec2<T>& center_, const JtVec2<T>& refDir_, T radius_, bool winding_, T start, T end)
        : center(center_), refDir(refDir_), radius(radius_), winding(winding_) {
        this->range[0] = start;
        this->range[1] = end;
    }

    void evaluate(T t, JtVec2<T>& p) const override;
    void evaluateDerivatives(T t, UVCurveDerivs<T>& d) const override;
    void closestParameter(const JtVec2<T>& p, T& t) const override;
    void distance(const JtVec2<T>& p, T& distance) const override; ///< to the full circle
    void reverse() override;
    void scale(const JtVec2<T>& factors) override; ///< stays a circle: the radius takes the first factor
    void translate(const JtVec2<T>& offset) override { center += offset; }
    void normalize() override { refDir = unit(refDir); }
    void print(std::FILE* out) const override;
    void getBBox(JtVec2<T>& min, JtVec2<T>& max) const override;
    void getTangentBox(JtVec2<T>& min, JtVec2<T>& max) const override;

  private:
    JtVec2<T> yDir() const { return {-refDir[1], refDir[0]}; }
};

} // namespace Jt
