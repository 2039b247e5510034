#pragma once

#include <quill/JtBrep/geometry/NurbsCurves.h>
#include <quill/JtBrep/geometry/Surface.h>

namespace Jt {

/// A tensor-product B-spline surface. Control points run along u first.
template <class T> class NURBSSurface : public Surface<T>, public NurbsBase {
  public:
    JT_TYPE(NURBSSurface, Surface<T>)

    // Each setter refuses data that don't fit together. Call them in this order.
    void setDegreeAndNumVertices(int uDegree, int vDegree, int uNumVertices, int vNumVertices);
    void setControlPoints(const T* values, int dimension); ///< 3 values a point, or 4 with weights
    void setKnots(const T* uKnots, const T* vKnots);
    void set(int uDegree, int vDegree, int uNumVertices, int vNumVertices, const T* uKnots, const T* vKnots,
             const T* controlPoints, int dimension);

    void getDegreeAndNumVertices(int& uDegree, int& vDegree, int& uNumVertices, int& vNumVertices) const;
    void getKnots(const T*& uKnots, const T*& vKnots) const;
    void getControlPoints(const T*& values, int& dimension) const;
    void getInternals(int& uDegree, int& vDegree, int& uNumVertices, int& vNumVertices, const T*& uKnots,
                      const T*& vKnots, const T*& controlPoints, int& dimension) const;

    int surfaceType() const { return _surfaceType; } ///< kept for whoever made the surface
    void setSurfaceType(int type) { _surfaceType = type; }
    bool valid() const; ///< degrees, knots and control points are there and fit together

    void evaluateDerivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const override;
    void evaluateTangents(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv) const override;
    /// Where the surface is pinched, the normal is taken a little towards its middle.
    void evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                JtVec3<T>& normal) const override;
    void evaluate(const JtVec2<T>& uv, JtVec3<T>& p) const override;
    void evaluateGrid(const JtVec<T>& us, const JtVec<T>& vs, JtVec<JtVec3<T>>& points) const override;
    void translateAndScale(const JtVec3<T>& offset, T scale) override;
    bool isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const override;
    void normalize() override {}
    void print(std::FILE* out) const override;
    void getParamRange(JtVec2<T>& low, JtVec2<T>& high) const override;
    void getBBox(JtVec3<T>& min, JtVec3<T>& max) const override; ///< of the control points
    void getNormalBox(JtVec3<T>& min,
                      JtVec3<T>& max) const override; ///< of normals as long as the tangents make them
    void getGrevilleParams(JtVec<T>& us, JtVec<T>& vs) const override;

  private:
    struct Direction {
        int degree = 0;
        int numVertices = 0;
        std::vector<T> knots;
        bool valid() const;
    };
    bool havePoints() const;
    void requireDegrees() const; ///< raises, like require(), when the data aren't there
    void require() const;
    static bool inRange(const Direction& direction, T t);
    void findBox();
    template <int order> void derivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const;

    Direction _u, _v;
    int _vertexDim = -1;
    int _surfaceType = 0;
    std::vector<T> _controlPoints;
    JtBox3<T> _box;
};

extern template class NURBSSurface<float>;
extern template class NURBSSurface<double>;

} // namespace Jt
