#pragma once

#include <quill/JtBrep/geometry/Curves.h>

namespace Jt {

/// What all free-form geometry has in common: degrees from 1 to 16, clamped knots, control points in
/// homogeneous form (w x, w y, w z, w) when they carry weights. Asking for more than is stored raises.
class NurbsBase {
  public:
    static constexpr int maxDegree = 16;
    static bool validDegree(int degree) { return degree >= 1 && degree <= maxDegree; }

  protected:
    /// Whether knots never fall, and the first and last degree + 1 of them are equal.
    template <class T> static bool clamped(const T* knots, int degree, int numVertices) {
        const int last = degree + numVertices;
        for (int i = 0; i < last; ++i)
            if (!(i < degree || i >= numVertices ? knots[i + 1] == knots[i] : knots[i + 1] >= knots[i]))
                return false;
        return true;
    }
    /// The mean of the inner knots of each control point.
    template <class T>
    static void grevilleParams(const T* knots, int degree, int numVertices, JtVec<T>& params) {
        params.clear();
        for (int v = 0; v < numVertices; ++v) {
            T sum = 0;
            for (int i = 1; i <= degree; ++i) sum += knots[v + i];
            params.push_back(sum / T(degree));
        }
        params.front() = knots[0];
        params.back() = knots[numVertices + degree];
    }
    template <class T> static bool sameValues(const std::vector<T>& a, const std::vector<T>& b, T tolerance) {
        return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                          [&](T x, T y) { return std::abs(x - y) <= tolerance; });
    }
    template <class T> static void printKnots(std::FILE* out, const char* name, const std::vector<T>& knots);
};

/// The data of a B-spline curve in n dimensions, and what is computed from them alone.
template <class T, int n> class NurbsCurveData : public NurbsBase {
  public:
    // Each setter refuses data that don't fit together. set() calls them in this order.
    void setDegreeAndNumVertices(int degree, int numVertices);
    void setControlPoints(const T* values, int dimension); ///< n values a point, or n + 1 with weights
    void setKnots(const T* knots);
    void set(int degree, int numVertices, const T* knots, const T* controlPoints, int dimension);

    void getDegreeAndNumVertices(int& degree, int& numVertices) const;
    void getKnots(const T*& knots) const;
    void getControlPoints(const T*& values, int& dimension) const;
    void getInternals(int& degree, int& numVertices, const T*& knots, const T*& controlPoints,
                      int& dimension) const;

    int curveType() const { return _curveType; } ///< kept for whoever made the curve
    void setCurveType(int type) { _curveType = type; }
    bool valid() const; ///< degree, knots and control points are there and fit together

  protected:
    using Point = JtFixedVec<T, n>;

    T first() const { return _knots.front(); }
    T last() const { return _knots.back(); }
    bool rational() const { return _vertexDim > n; }
    T weight(int vertex) const { return rational() ? values(vertex)[n] : T(1); }
    const T* values(int vertex) const { return _controlPoints.data() + std::size_t(vertex) * _vertexDim; }
    T* values(int vertex) { return _controlPoints.data() + std::size_t(vertex) * _vertexDim; }

    bool havePoints() const;
    void require() const; ///< raises unless valid
    Point pointAt(T t) const;
    void derivativesAt(T t, CurveDerivs<T, n>& d) const;
    void controlBox(Point& min, Point& max) const;
    void greville(JtVec<T>& params) const;
    bool sameData(const NurbsCurveData& other, T tolerance) const;
    void printData(std::FILE* out) const;

    template <int order> void sums(T t, Point (&points)[order + 1], T (&weights)[order + 1]) const;

    int _degree = 0;
    int _numVertices = 0;
    int _vertexDim = 0;
    int _curveType = 0;
    std::vector<T> _knots;
    std::vector<T> _controlPoints;
};

template <class T> class NURBSXYZCurve : public XYZCurve<T>, public NurbsCurveData<T, 3> {
  public:
    JT_TYPE(NURBSXYZCurve, XYZCurve<T>)

    void setEndPoints(const JtVec3<T>& start,
                      const JtVec3<T>& end) override; ///< moves the end control points
    void evaluate(T t, JtVec3<T>& p) const override { p = this->pointAt(t); }
    void evaluateDerivatives(T t, XYZCurveDerivs<T>& d) const override { this->derivativesAt(t, d); }
    /// Searches from t. A start within 1e-6 of an end of the range is taken for that end.
    void closestParameter(const JtVec3<T>& p, T& t) const override;
    void distance(const JtVec3<T>& p, T& distance) const override;
    void translateAndScale(const JtVec3<T>& offset, T scale) override;
    bool isEqual(const SharedPtr<XYZCurve<T>>& other, T tolerance) const override;
    void normalize() override {}
    void print(std::FILE* out) const override { this->printData(out); }
    void getParamRange(T range[2]) const override;
    void getBBox(JtVec3<T>& min, JtVec3<T>& max) const override { this->controlBox(min, max); }
    void getNormalBox(JtVec3<T>& min, JtVec3<T>& max) const override;
    void getGrevilleParams(JtVec<T>& params) const override { this->greville(params); }
};

template <class T> class NURBSUVCurve : public UVCurve<T>, public NurbsCurveData<T, 2> {
  public:
    JT_TYPE(NURBSUVCurve, UVCurve<T>)

    void evaluate(T t, JtVec2<T>& p) const override { p = this->pointAt(t); }
    void evaluateDerivatives(T t, UVCurveDerivs<T>& d) const override { this->derivativesAt(t, d); }
    void closestParameter(const JtVec2<T>&, T&) const override {} ///< not for these curves: t stays
    void distance(const JtVec2<T>&, T&) const override {}         ///< nor this
    void reverse() override;
    void scale(const JtVec2<T>& factors) override;
    void translate(const JtVec2<T>& offset) override;
    void normalize() override {}
    void print(std::FILE* out) const override { this->printData(out); }
    void getParamRange(T range[2]) const override;
    void getBBox(JtVec2<T>& min, JtVec2<T>& max) const override { this->controlBox(min, max); }
    void getTangentBox(JtVec2<T>& min, JtVec2<T>& max) const override;
    void getGrevilleParams(JtVec<T>& params) const override { this->greville(params); }
};

} // namespace Jt
