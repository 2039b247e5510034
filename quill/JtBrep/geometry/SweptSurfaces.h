#pragma once

#include <quill/JtBrep/geometry/Curves.h>
#include <quill/JtBrep/geometry/Surface.h>

namespace Jt {

/// A profile curve that is moved: u is the curve's parameter. The surface shares the profile; a copy has its
/// own.
template <class T> class ProfileSurface : public Surface<T> {
  public:
    JT_TYPE(ProfileSurface, Surface<T>)

    const SharedPtr<XYZCurve<T>>& profile() const { return _profile; }

    void getParamRange(JtVec2<T>& low, JtVec2<T>& high) const override;
    void getGrevilleParams(JtVec<T>& us, JtVec<T>& vs) const override;

  protected:
    explicit ProfileSurface(SharedPtr<XYZCurve<T>> profile) : _profile(std::move(profile)) {}
    ProfileSurface(const ProfileSurface& other);
    virtual T extent() const = 0; ///< v runs from 0 to this
    void getSearchLines(JtVec<T>& us, JtVec<T>& vs) const override;
    bool sameProfile(const ProfileSurface& other, T tolerance) const;

    SharedPtr<XYZCurve<T>> _profile;
};

/// The profile turned about an axis; v is the angle. Without a profile it can't be evaluated: that raises.
template <class T> class SpunSurface : public ProfileSurface<T> {
  public:
    JT_TYPE(SpunSurface, ProfileSurface<T>)
    explicit SpunSurface(SharedPtr<XYZCurve<T>> profile = {}, const JtVec3<T>& origin = {},
                         const JtVec3<T>& axis = {0, 0, 1}, T angle = 0)
        : ProfileSurface<T>(std::move(profile)), _origin(origin), _axis(axis), _angle(angle) {}

    const JtVec3<T>& origin() const { return _origin; }
    const JtVec3<T>& axis() const { return _axis; }
    T angle() const { return _angle; }

    void evaluateDerivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const override;
    void evaluateTangents(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv) const override;
    void evaluate(const JtVec2<T>& uv, JtVec3<T>& p) const override;
    void evaluateGrid(const JtVec<T>& us, const JtVec<T>& vs, JtVec<JtVec3<T>>& points) const override;
    void translateAndScale(const JtVec3<T>& offset, T scale) override;
    bool isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const override;
    void normalize() override;
    void print(std::FILE* out) const override;
    void getBBox(JtVec3<T>& min, JtVec3<T>& max) const override; ///< of samples
    // On the axis, the normal is that of a place a little further along the profile.
    void evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                JtVec3<T>& normal) const override;
    void evaluateNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& normal) const override;

  protected:
    T extent() const override { return _angle; }
    void getSearchLines(JtVec<T>& us, JtVec<T>& vs) const override;

  private:
    const XYZCurve<T>& curve() const; ///< raises without one
    JtVec3<T> turned(const JtVec3<T>& radial, T cosine, T sine) const;

    JtVec3<T> _origin, _axis;
    T _angle;
};

/// The profile moved along a straight path; v is the distance. Without a profile every point is the origin,
/// and each question is reported.
template <class T> class SweptSurface : public ProfileSurface<T> {
  public:
    JT_TYPE(SweptSurface, ProfileSurface<T>)
    explicit SweptSurface(SharedPtr<XYZCurve<T>> profile = {}, const JtVec3<T>& pathDir = {0, 0, 1},
                          T pathExtent = 0)
        : ProfileSurface<T>(std::move(profile)), _pathDir(pathDir), _pathExtent(pathExtent) {}

    const JtVec3<T>& pathDir() const { return _pathDir; }
    T pathExtent() const { return _pathExtent; }

    void evaluateDerivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const override;
    void evaluateTangents(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv) const override;
    void evaluate(const JtVec2<T>& uv, JtVec3<T>& p) const override;
    void evaluateGrid(const JtVec<T>& us, const JtVec<T>& vs, JtVec<JtVec3<T>>& points) const override;
    void initParamGrid(JtParaSurfTessellator<T>* tessellator) const override;
    void translateAndScale(const JtVec3<T>& offset, T scale) override;
    bool isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const override;
    void normalize() override;
    void print(std::FILE* out) const override;
    void getBBox(JtVec3<T>& min, JtVec3<T>& max) const override;

  protected:
    T extent() const override { return _pathExtent; }

  private:
    JtVec3<T> _pathDir;
    T _pathExtent;
};

} // namespace Jt
