/*
 * Stores, checks and evaluates B-spline curves in space and in a parameter plane. NurbsCurveData
 * takes the degree and vertex count first, then control points and knots, which are checked
 * against those counts. Evaluation goes through sums(), which adds up control points and their
 * derivatives in homogeneous form; pointAt() and derivativesAt() then divide by the weight where
 * there is one. The two curve classes build their searches, boxes and edits on that. Edits change
 * the stored w x, w y, w z directly, so an offset has to be multiplied by the weight first.
 */
#include <quill/JtBrep/geometry/NurbsCurves.h>

#include <quill/JtBrep/Messages.h>
#include <quill/JtBrep/geometry/Minimize.h>
#include <quill/JtBrep/geometry/NurbsBasis.h>

namespace Jt {

template <class T> void NurbsBase::printKnots(std::FILE* out, const char* name, const std::vector<T>& knots) {
    debugPrintf(out, "%s = ", name);
    for (T knot : knots) debugPrintf(out, "%5.10f ", double(knot));
    debugPrintf(out, "\n");
}
template void NurbsBase::printKnots(std::FILE*, const char*, const std::vector<float>&);
template void NurbsBase::printKnots(std::FILE*, const char*, const std::vector<double>&);

template <class T, int n> void NurbsCurveData<T, n>::setDegreeAndNumVertices(int degree, int numVertices) {
    // A curve of degree 3 needs at least 4 control points. Knots and points stored earlier stay,
    // so once the counts change, valid() is false until data that fit are set again.
    if (!validDegree(degree) || numVertices <= degree) throwStdException(JtARGUMENT);
    _degree = degree;
    _numVertices = numVertices;
}

template <class T, int n> void NurbsCurveData<T, n>::setControlPoints(const T* values, int dimension) {
    if (!values) throwStdException(JtARGUMENT);
    if (!validDegree(_degree) || dimension < n || dimension > n + 1) throwStdException(JtSTATE);
    _controlPoints.assign(values, values + std::size_t(_numVertices) * dimension);
    _vertexDim = dimension;
}

template <class T, int n> void NurbsCurveData<T, n>::setKnots(const T* knots) {
    if (!knots) throwStdException(JtARGUMENT);
    if (!validDegree(_degree)) throwStdException(JtSTATE);
    // Reads numVertices + degree + 1 knots, which the caller must supply. Degree 2 with 4 points
    // takes 7, such as 0 0 0 0.5 1 1 1.
    if (!clamped(knots, _degree, _numVertices)) throwStdException(JtARGUMENT);
    _knots.assign(knots, knots + _numVertices + _degree + 1);
}

template <class T, int n>
void NurbsCurveData<T, n>::set(int degree, int numVertices, const T* knots, const T* controlPoints,
                               int dimension) {
    // The counts go first because both other setters size their arrays by them. If a later setter
    // raises, what the earlier ones stored remains.
    setDegreeAndNumVertices(degree, numVertices);
    setControlPoints(controlPoints, dimension);
    setKnots(knots);
}

template <class T, int n>
void NurbsCurveData<T, n>::getDegreeAndNumVertices(int& degree, int& numVertices) const {
    if (!validDegree(_degree)) throwStdException(JtSTATE);
    degree = _degree;
    numVertices = _numVertices;
}

template <class T, int n> void NurbsCurveData<T, n>::getKnots(const T*& knots) const {
    if (!validDegree(_degree)) throwStdException(JtSTATE);
    // Points into the curve's own storage, so it holds until the knots are set again or the curve
    // goes away. Nothing is there to read before setKnots().
    knots = _knots.data();
}

template <class T, int n>
void NurbsCurveData<T, n>::getControlPoints(const T*& values, int& dimension) const {
    if (!validDegree(_degree)) throwStdException(JtSTATE);
    values = _controlPoints.data();
    dimension = _vertexDim;
}

template <class T, int n>
void NurbsCurveData<T, n>::getInternals(int& degree, int& numVertices, const T*& knots,
                                        const T*& controlPoints, int& dimension) const {
    getDegreeAndNumVertices(degree, numVertices);
    getKnots(knots);
    getControlPoints(controlPoints, dimension);
}

template <class T, int n> bool NurbsCurveData<T, n>::valid() const {
    return validDegree(_degree) && _numVertices > _degree &&
           _knots.size() == std::size_t(_numVertices) + _degree + 1 && havePoints();
}

template <class T, int n> bool NurbsCurveData<T, n>::havePoints() const {
    return _numVertices > 0 && _vertexDim >= n &&
           _controlPoints.size() == std::size_t(_numVertices) * _vertexDim;
}

template <class T, int n> void NurbsCurveData<T, n>::require() const {
    if (!valid()) throwStdException(JtSTATE);
}

// Row k of the results is the k-th derivative of the homogeneous sum. The points are added to what
// they already hold, which must be 0; the weights are cleared here.
template <class T, int n>
template <int order>
void NurbsCurveData<T, n>::sums(T t, Point (&points)[order + 1], T (&weights)[order + 1]) const {
    require();
    // Written as a negation so that a NaN raises too. The curve isn't continued beyond its knots.
    if (!(t >= first() && t <= last())) throwStdException(JtSTATE);
    quill::NurbsBasis<T, order> basis;
    basis.set(_knots.data(), _degree, _numVertices, t);
    std::fill_n(weights, order + 1, T(0));
    for (int j = 0; j <= _degree; ++j) {
        const T* p = values(basis.first + j);
        const T w = weight(basis.first + j);
        for (int k = 0; k <= order; ++k) {
            const T b = basis.values[k][j];
            // The stored coordinates already contain the weight, so it isn't multiplied in again.
            for (int i = 0; i < n; ++i) points[k][i] += b * p[i];
            weights[k] += b * w;
        }
    }
    // The callers divide by this sum.
    if (rational() && weights[0] == 0) throwStdException(JtSTATE);
}

template <class T, int n> JtFixedVec<T, n> NurbsCurveData<T, n>::pointAt(T t) const {
    Point p[1];
    T w[1];
    sums<0>(t, p, w);
    return rational() ? p[0] * (1 / w[0]) : p[0];
}

template <class T, int n> void NurbsCurveData<T, n>::derivativesAt(T t, CurveDerivs<T, n>& d) const {
    Point a[3];
    T w[3];
    sums<2>(t, a, w);
    if (!rational()) {
        d = {a[0], a[1], a[2]};
        return;
    }
    // The quotient rule, solved for one derivative after another, so the order matters: each line
    // uses the results above it. With a = 4, 6, 0 and w = 2, 1, 0 in one coordinate, the point is
    // 4 / 2 = 2, the first derivative (6 - 1 * 2) / 2 = 2 and the second (0 - 2 * 1 * 2 - 0) / 2 =
    // -2.
    d.point = a[0] * (1 / w[0]);
    d.first = (a[1] - w[1] * d.point) * (1 / w[0]);
    d.second = (a[2] - 2 * w[1] * d.first - w[2] * d.point) * (1 / w[0]);
}

/// Control points with the weight 0 lie nowhere; they only give a direction.
template <class T, int n> void NurbsCurveData<T, n>::controlBox(Point& min, Point& max) const {
    if (!validDegree(_degree) || !havePoints()) throwStdException(JtSTATE);
    for (int i = 0; i < n; ++i) {
        // Starts inside out so that the first point sets both sides. If all weights are 0, the box
        // stays that way, with min above max.
        min[i] = std::numeric_limits<T>::max();
        max[i] = -min[i];
    }
    for (int v = 0; v < _numVertices; ++v) {
        const T w = weight(v);
        if (w == 0) continue;
        for (int i = 0; i < n; ++i) {
            const T x = values(v)[i] / w;
            min[i] = std::min(min[i], x);
            max[i] = std::max(max[i], x);
        }
    }
}

template <class T, int n> void NurbsCurveData<T, n>::greville(JtVec<T>& params) const {
    require();
    // Knots 0 0 0 0.5 1 1 1 of degree 2 give 0, 0.25, 0.75 and 1, one parameter for each control
    // point.
    grevilleParams(_knots.data(), _degree, _numVertices, params);
}

// Compares the stored numbers, not the shapes: the same path with other knots or a higher degree
// counts as different. The curve type is left out.
template <class T, int n> bool NurbsCurveData<T, n>::sameData(const NurbsCurveData& o, T tolerance) const {
    return _degree == o._degree && _numVertices == o._numVertices && _vertexDim == o._vertexDim &&
           sameValues(_knots, o._knots, tolerance) && sameValues(_controlPoints, o._controlPoints, tolerance);
}

template <class T, int n> void NurbsCurveData<T, n>::printData(std::FILE* out) const {
    debugPrintf(out, "\n=============== Nurbs =============\n");
    debugPrintf(out, "degree = %d, n_vertices = %d, vertex_dim = %d \n", _degree, _numVertices, _vertexDim);
    printKnots(out, "Kn", _knots);
    debugPrintf(out, "======vertex array =========\n");
    // Doesn't raise for a curve that is still incomplete; without fitting points the list is just
    // empty.
    for (int v = 0; v < _numVertices && havePoints(); ++v) {
        debugPrintf(out, "(");
        for (int i = 0; i < _vertexDim; ++i) debugPrintf(out, "%5.10f ", double(values(v)[i]));
        debugPrintf(out, ")");
    }
    debugPrintf(out, "\n");
}

// In space

template <class T> void NURBSXYZCurve<T>::setEndPoints(const JtVec3<T>& start, const JtVec3<T>& end) {
    if (!this->havePoints()) throwStdException(JtSTATE);
    for (int i = 0; i < 3; ++i) {
        // Clamped knots make the curve begin and end at these two control points. They are stored
        // multiplied by their weight: with weight 2, a start of (1, 2, 3) becomes (2, 4, 6). The
        // other control points stay, so the curve bends near its ends.
        this->values(0)[i] = this->weight(0) * start[i];
        this->values(this->_numVertices - 1)[i] = this->weight(this->_numVertices - 1) * end[i];
    }
}

template <class T> void NURBSXYZCurve<T>::closestParameter(const JtVec3<T>& p, T& t) const {
    T range[2];
    getParamRange(range);
    // On entry t is where the search starts, so it must already lie in the range.
    if (!(t >= range[0] && t <= range[1])) throwStdException(JtSTATE);
    JtBox3<T> box;
    getBBox(box.min, box.max);
    const JtVec3<T> size = box.extent();
    closestOnCurve(range[0], range[1], dot(size, size), t, [&](T s) { return length(this->pointAt(s) - p); });
}

template <class T> void NURBSXYZCurve<T>::distance(const JtVec3<T>& p, T& distance) const {
    T range[2];
    getParamRange(range);
    T t = (range[0] + range[1]) / 2;
    closestParameter(p, t);
    distance = length(this->pointAt(t) - p);
}

template <class T> void NURBSXYZCurve<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    this->require();
    // Moves first, then scales, and leaves weights and knots alone, so parameters keep their
    // meaning. With x = 3, weight 2, offset 1 and scale 10, the stored 6 becomes (6 + 2) * 10 =
    // 80, which is 40 after division, or (3 + 1) * 10.
    for (int v = 0; v < this->_numVertices; ++v)
        for (int i = 0; i < 3; ++i)
            this->values(v)[i] = (this->values(v)[i] + this->weight(v) * offset[i]) * scale;
}

template <class T> bool NURBSXYZCurve<T>::isEqual(const SharedPtr<XYZCurve<T>>& other, T tolerance) const {
    const SharedPtr<NURBSXYZCurve> o = as<NURBSXYZCurve>(other);
    return o && this->sameData(*o, tolerance);
}

template <class T> void NURBSXYZCurve<T>::getParamRange(T range[2]) const {
    this->require();
    range[0] = this->first();
    range[1] = this->last();
}

template <class T> void NURBSXYZCurve<T>::getNormalBox(JtVec3<T>& min, JtVec3<T>& max) const {
    constexpr T small = T(1e-7);
    this->require();
    const T start = this->first(), width = this->last() - start;
    const auto none = [&](T a, T b) { return std::abs(a) < small && std::abs(b) < small; };
    // The normal of the curve's plane, as far as three of its points give one
    const JtVec3<T> a = this->pointAt(start);
    // The third point stops at 0.8 because on a closed curve the end would repeat the start and
    // the product would vanish.
    const JtVec3<T> plane =
        cross(this->pointAt(start + T(0.4) * width) - a, this->pointAt(start + T(0.8) * width) - a);
    // False when the three points lie on a line. A curve that twists out of its plane still counts
    // as planar here.
    const bool planar = !none(plane[0], plane[1]) || !none(plane[2], plane[2]);
    JtBox3<T> box;
    for (int i = 0; i <= 5; ++i) {
        const T s = T(i) / 5;
        XYZCurveDerivs<T> d;
        // This form hits both ends of the range exactly; sums() raises for a parameter outside it.
        this->derivativesAt((1 - s) * this->last() + s * start, d);
        const auto [x, y, z] = std::array{d.first[0], d.first[1], d.first[2]};
        box.extend(planar       ? cross(d.first, unit(plane))
                   : none(x, y) ? JtVec3<T>(-z, y, x)
                                : JtVec3<T>(-y, x, -z));
    }
    min = box.min;
    max = box.max;
}

// In a parameter plane

template <class T> void NURBSUVCurve<T>::reverse() {
    this->require();
    // Whole vertices change places, weights included. With an odd count the middle one stays.
    for (int v = 0, w = this->_numVertices - 1; v < w; ++v, --w)
        std::swap_ranges(this->values(v), this->values(v) + this->_vertexDim, this->values(w));
    std::vector<T>& knots = this->_knots;
    const std::vector<T> before = knots;
    // Lays the knot spacings out in reverse order from the same first knot, so the range is kept:
    // 0 0 1 4 4 becomes 0 0 3 4 4. The copy is needed because the old spacings are read while new
    // knots are written.
    for (std::size_t i = 1, n = knots.size(); i < n; ++i)
        knots[i] = knots[i - 1] + (before[n - i] - before[n - i - 1]);
}

template <class T> void NURBSUVCurve<T>::scale(const JtVec2<T>& factors) {
    this->require();
    for (int v = 0; v < this->_numVertices; ++v)
        for (int i = 0; i < 2; ++i) this->values(v)[i] *= factors[i];
}

template <class T> void NURBSUVCurve<T>::translate(const JtVec2<T>& offset) {
    this->require();
    // Unlike a factor in scale(), an offset needs the weight: w x + w o is w (x + o).
    for (int v = 0; v < this->_numVertices; ++v)
        for (int i = 0; i < 2; ++i) this->values(v)[i] += this->weight(v) * offset[i];
}

template <class T> void NURBSUVCurve<T>::getParamRange(T range[2]) const {
    this->require();
    range[0] = this->first();
    range[1] = this->last();
}

template <class T> void NURBSUVCurve<T>::getTangentBox(JtVec2<T>& min, JtVec2<T>& max) const {
    this->require();
    UVBox<T> box;
    // Six samples from end to start, with tangents at their full length. The box covers these
    // samples, not what lies between them.
    for (int i = 0; i <= 5; ++i) {
        const T s = T(i) / 5;
        UVCurveDerivs<T> d;
        this->derivativesAt((1 - s) * this->last() + s * this->first(), d);
        box.extend(d.first);
    }
    min = box.min;
    max = box.max;
}

// The member definitions are here and not in the header, so other sources can link just the types
// named below. The data classes are listed as well because instantiating a derived class doesn't
// instantiate the members of its base.
#define NURBS_CURVES(T)                                                                                      \
    template class NurbsCurveData<T, 2>;                                                                     \
    template class NurbsCurveData<T, 3>;                                                                     \
    template class NURBSUVCurve<T>;                                                                          \
    template class NURBSXYZCurve<T>;
NURBS_CURVES(float)
NURBS_CURVES(double)

} // namespace Jt
