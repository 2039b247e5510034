#pragma once

#include <quill/JtBrep/geometry/Surface.h>

namespace Jt {

/// A surface given by a frame: `refDir` is where u = 0 lies, `axis` the normal or the axis of revolution.
/// Both are unit vectors at a right angle once normalize() has run. Whoever makes the surface sets its range.
template <class T> class AnalyticSurface : public Surface<T> {
  public:
    JT_TYPE(AnalyticSurface, Surface<T>)

    UVBox<T> range{{-1, -1}, {-1, -1}};
    JtVec3<T> refDir{1, 0, 0};
    JtVec3<T> axis{0, 0, 1};
    JtVec3<T> location;

    JtVec3<T> yDir() const { return cross(axis, refDir); }

    void getParamRange(JtVec2<T>& low, JtVec2<T>& high) const override {
        low = range.min;
        high = range.max;
    }
    void getGrevilleParams(JtVec<T>& us, JtVec<T>& vs) const override; ///< the ends of the range
    void normalize() override;
    void print(std::FILE* out) const override;

    /// Moves the frame so that the range of the same patch starts at 0, and tells how parameters moved.
    virtual void rebaseParameters(UVReparam<T>& map) = 0;

  protected:
    AnalyticSurface() = default;
    AnalyticSurface(const JtVec3<T>& refDir_, const JtVec3<T>& axis_, const JtVec3<T>& location_)
        : refDir(refDir_), axis(axis_), location(location_) {}

    virtual const char* title() const = 0;
    virtual void printSizes(std::FILE*) const {}
    bool sameAxis(const AnalyticSurface& other, T tolerance) const;
    void moveRange(const JtVec2<T>& start, UVReparam<T>& map);
    void fillGrid(JtParaSurfTessellator<T>* tessellator, int nu,
                  int nv) const; ///< nu by nv steps over the range
};

/// location + u * refDir + v * yDir
template <class T> class Plane : public AnalyticSurface<T> {
  public:
    JT_TYPE(Plane, AnalyticSurface<T>)
    Plane() = default;
    Plane(const JtVec3<T>& refDir, const JtVec3<T>& axis, const JtVec3<T>& location)
        : AnalyticSurface<T>(refDir, axis, location) {}

    void evaluateDerivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const override;
    void evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                JtVec3<T>& normal) const override;
    void evaluateTangents(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv) const override;
    void evaluateNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& normal) const override;
    void evaluate(const JtVec2<T>& uv, JtVec3<T>& p) const override;
    void closestParameter(const JtVec3<T>& x, JtVec2<T>& uv, T& squaredDistance, T* t = nullptr,
                          const UVCurve<T>* curve = nullptr) const override;
    void invert(const JtVec3<T>& x, JtVec2<T>& uv) const override; ///< also outside the range
    void distance(const JtVec3<T>& x, T& distance) const override; ///< to the whole plane
    void initParamGrid(JtParaSurfTessellator<T>* tessellator) const override;
    void translateAndScale(const JtVec3<T>& offset, T scale) override;
    bool isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const override;
    void getBBox(JtVec3<T>& min, JtVec3<T>& max) const override;
    void getNormalBox(JtVec3<T>& min, JtVec3<T>& max) const override;
    void rebaseParameters(UVReparam<T>& map) override;

  protected:
    const char* title() const override { return "Plane"; }
};

/// A profile turned about the axis: location + radius(v) * (cos u * refDir + sin u * yDir) + height(v) *
/// axis.
template <class T> class RevolvedSurface : public AnalyticSurface<T> {
  public:
    JT_TYPE(RevolvedSurface, AnalyticSurface<T>)

    void evaluateDerivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const override;
    void evaluateTangents(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv) const override;
    void evaluate(const JtVec2<T>& uv, JtVec3<T>& p) const override;
    void evaluateGrid(const JtVec<T>& us, const JtVec<T>& vs, JtVec<JtVec3<T>>& points) const override;
    void closestParameter(const JtVec3<T>& x, JtVec2<T>& uv, T& squaredDistance, T* t = nullptr,
                          const UVCurve<T>* curve = nullptr) const override;
    void initParamGrid(JtParaSurfTessellator<T>* tessellator) const override;
    void rebaseParameters(UVReparam<T>& map) override;

  protected:
    using AnalyticSurface<T>::AnalyticSurface;

    struct Profile { // radius and height at v, each with its first and second derivative
        T radius[3], height[3];
    };
    virtual Profile profile(T v) const = 0;
    virtual bool closesInV() const { return false; }
    /// Radii of the circles that bound the chords of a grid along u and along v; 0 where v is a straight
    /// line.
    virtual JtVec2<T> gridRadii() const = 0;
    virtual T startOfV() const { return 0; } ///< where a rebased range starts
    virtual void moveAlongAxis(T) {}

    JtVec3<T> outward(T u) const { return this->refDir * std::cos(u) + this->yDir() * std::sin(u); }
    JtVec3<T> forward(T u) const { return this->yDir() * std::cos(u) - this->refDir * std::sin(u); }
    T angleAround(const JtVec3<T>& fromLocation) const; ///< in [0, 2 pi)
};

/// What cylinder and cone share: v is the height above `location`, where the radius is `radius`.
template <class T> class StraightRevolvedSurface : public RevolvedSurface<T> {
  public:
    JT_TYPE(StraightRevolvedSurface, RevolvedSurface<T>)
    T radius = 0;

    void invert(const JtVec3<T>& x,
                JtVec2<T>& uv) const override; ///< angle and height, also outside the range
    void translateAndScale(const JtVec3<T>& offset, T scale) override;
    void getBBox(JtVec3<T>& min, JtVec3<T>& max) const override;

  protected:
    StraightRevolvedSurface() = default;
    StraightRevolvedSurface(const JtVec3<T>& refDir, const JtVec3<T>& axis, const JtVec3<T>& location,
                            T radius_)
        : RevolvedSurface<T>(refDir, axis, location), radius(radius_) {}

    virtual T slope() const { return 0; } ///< how much the radius grows with v
    T radiusAt(T v) const { return radius + v * slope(); }
    typename RevolvedSurface<T>::Profile profile(T v) const override;
    JtVec2<T> gridRadii() const override;
    T startOfV() const override { return this->range.min[1]; }
    void moveAlongAxis(T v) override;
    bool onSameAxis(const StraightRevolvedSurface& other, T tolerance) const;
    void printSizes(std::FILE* out) const override;
};

template <class T> class Cylinder : public StraightRevolvedSurface<T> {
  public:
    JT_TYPE(Cylinder, StraightRevolvedSurface<T>)
    Cylinder() = default;
    Cylinder(const JtVec3<T>& refDir, const JtVec3<T>& axis, const JtVec3<T>& location, T radius)
        : StraightRevolvedSurface<T>(refDir, axis, location, radius) {}

    void distance(const JtVec3<T>& x, T& distance) const override; ///< to the endless cylinder
    bool isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const override;

  protected:
    const char* title() const override { return "Cylinder"; }
};

template <class T> class Cone : public StraightRevolvedSurface<T> {
  public:
    JT_TYPE(Cone, StraightRevolvedSurface<T>)
    Cone() = default;
    Cone(const JtVec3<T>& refDir, const JtVec3<T>& axis, const JtVec3<T>& location, T radius, T angle)
        : StraightRevolvedSurface<T>(refDir, axis, location, radius), _angle(angle), _slope(std::tan(angle)) {
    }

    T angle() const { return _angle; } ///< between axis and side

    void evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                JtVec3<T>& normal) const override; ///< has a normal at the apex too
    void distance(const JtVec3<T>& x,
                  T& distance) const override; ///< to the point at its angle and nearest height
    bool isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const override;

  protected:
    T slope() const override { return _slope; }
    const char* title() const override { return "Cone"; }
    void printSizes(std::FILE* out) const override;

  private:
    T _angle = 0, _slope = 0;
};

/// u is the longitude, v the latitude: the poles lie at -pi/2 and pi/2.
template <class T> class Sphere : public RevolvedSurface<T> {
  public:
    JT_TYPE(Sphere, RevolvedSurface<T>)
    T radius = 0;

    Sphere() = default;
    Sphere(const JtVec3<T>& refDir, const JtVec3<T>& axis, const JtVec3<T>& location, T radius_)
        : RevolvedSurface<T>(refDir, axis, location), radius(radius_) {}

    void evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                JtVec3<T>& normal) const override;
    void evaluateNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& normal) const override;
    void invert(const JtVec3<T>& x, JtVec2<T>& uv) const override;
    void distance(const JtVec3<T>& x, T& distance) const override; ///< to the whole sphere
    void translateAndScale(const JtVec3<T>& offset, T scale) override;
    bool isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const override;
    void getBBox(JtVec3<T>& min, JtVec3<T>& max) const override; ///< of the whole sphere

  protected:
    typename RevolvedSurface<T>::Profile profile(T v) const override;
    JtVec2<T> gridRadii() const override { return {radius, radius}; }
    const char* title() const override { return "Sphere"; }
    void printSizes(std::FILE* out) const override;
};

/// u turns about the axis, v about the middle of the tube, from 0 on the outside over the top.
template <class T> class Torus : public RevolvedSurface<T> {
  public:
    JT_TYPE(Torus, RevolvedSurface<T>)
    T majorRadius = 0;
    T minorRadius = 0;

    Torus() = default;
    Torus(const JtVec3<T>& refDir, const JtVec3<T>& axis, const JtVec3<T>& location, T majorRadius_,
          T minorRadius_)
        : RevolvedSurface<T>(refDir, axis, location), majorRadius(majorRadius_), minorRadius(minorRadius_) {}

    /// A tube that is wider than its ring crosses the axis. Whether the range lies on what comes out on the
    /// other side, inside the rest.
    bool isInnerPart() const;

    void invert(const JtVec3<T>& x, JtVec2<T>& uv) const override;
    void translateAndScale(const JtVec3<T>& offset, T scale) override;
    bool isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const override;
    void getBBox(JtVec3<T>& min, JtVec3<T>& max) const override; ///< of the whole torus

  protected:
    typename RevolvedSurface<T>::Profile profile(T v) const override;
    bool closesInV() const override { return true; }
    JtVec2<T> gridRadii() const override { return {majorRadius + minorRadius, minorRadius}; }
    const char* title() const override { return "Torus"; }
    void printSizes(std::FILE* out) const override;
};

} // namespace Jt
