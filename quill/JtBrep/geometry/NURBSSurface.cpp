/*
 * Stores a tensor-product NURBS surface as a knot vector for each direction and a net of control
 * points, and evaluates, compares, moves and prints it. Degrees and vertex counts have to come
 * first, because setControlPoints and setKnots take their array lengths from them; set calls the
 * three in that order. Evaluation blends the control points with the basis functions in Sums, then
 * divides by the weight if the surface is rational. Points with four coordinates are stored
 * already multiplied by their weight, so their first three numbers aren't a position until
 * divided. The box is found again whenever control points change.
 */
#include <quill/JtBrep/geometry/NURBSSurface.h>

#include <quill/JtBrep/Messages.h>
#include <quill/JtBrep/geometry/NurbsBasis.h>

namespace Jt {

namespace {

/// Sums of control points over the basis functions of both directions: sums[k][l] belongs to the k-th
/// derivative by u and the l-th by v. The last coordinate is the weight.
template <class T, int order> struct Sums {
    // Only entries with k + l <= order are filled: for order 2 these are six of the nine, and the
    // rest stay 0. Points with three coordinates leave the weight at 0 too, so weight() means
    // something only after add<4>.
    T of[order + 1][order + 1][4] = {};

    // Each row of the net is first summed along u, once for each derivative, and the row sums are
    // then blended along v. The two basis objects must have been set for the same net, since
    // `first` picks the block of points that count.
    template <int dimension>
    void add(const T* points, int rowLength, const quill::NurbsBasis<T, order>& u, int uDegree,
             const quill::NurbsBasis<T, order>& v, int vDegree) {
        for (int j = 0; j <= vDegree; ++j) {
            // u runs fastest in the net. With 5 points in a row and 4 coordinates, the point in
            // row 2 and column 1 starts at (2 * 5 + 1) * 4 = 44. The cast keeps large nets from
            // overflowing int.
            const T* p = points + (std::size_t(v.first + j) * rowLength + u.first) * dimension;
            T row[order + 1][dimension] = {};
            for (int i = 0; i <= uDegree; ++i, p += dimension)
                for (int k = 0; k <= order; ++k)
                    for (int c = 0; c < dimension; ++c) row[k][c] += u.values[k][i] * p[c];
            for (int k = 0; k <= order; ++k)
                for (int l = 0; l <= order - k; ++l)
                    for (int c = 0; c < dimension; ++c) of[k][l][c] += v.values[l][j] * row[k][c];
        }
    }

    JtVec3<T> point(int k, int l) const { return {of[k][l][0], of[k][l][1], of[k][l][2]}; }
    T weight(int k, int l) const { return of[k][l][3]; }
};

} // namespace

template <class T> bool NURBSSurface<T>::Direction::valid() const {
    // Degree 3 with 4 vertices, the fewest it can have, takes 3 + 4 + 1 = 8 knots.
    return validDegree(degree) && numVertices > degree &&
           knots.size() == std::size_t(degree) + numVertices + 1;
}

template <class T>
void NURBSSurface<T>::setDegreeAndNumVertices(int uDegree, int vDegree, int uNumVertices, int vNumVertices) {
    // These checks come before the first assignment, so a rejected call leaves the surface as it
    // was.
    if (!validDegree(uDegree) || !validDegree(vDegree) || uNumVertices <= uDegree || vNumVertices <= vDegree)
        throwStdException(JtARGUMENT);
    _u.degree = uDegree;
    _v.degree = vDegree;
    _u.numVertices = uNumVertices;
    _v.numVertices = vNumVertices;
    // The stored points belong to the old counts. With -1 here havePoints is false, and evaluation
    // throws until setControlPoints has run again.
    _vertexDim = -1;
}

template <class T> void NURBSSurface<T>::setControlPoints(const T* values, int dimension) {
    if (!values) throwStdException(JtARGUMENT);
    // Both degrees are assigned together, so testing one tells whether the counts are known. They
    // fix how many numbers are read from `values`.
    if (!validDegree(_u.degree) || (dimension != 3 && dimension != 4)) throwStdException(JtSTATE);
    _controlPoints.assign(values, values + std::size_t(_u.numVertices) * _v.numVertices * dimension);
    _vertexDim = dimension;
    findBox();
}

template <class T> void NURBSSurface<T>::setKnots(const T* uKnots, const T* vKnots) {
    if (!uKnots || !vKnots) throwStdException(JtARGUMENT);
    if (!validDegree(_u.degree) || !validDegree(_v.degree)) throwStdException(JtSTATE);
    // Both knot vectors are tested before either is replaced, so a rejected call keeps the old
    // pair.
    if (!clamped(uKnots, _u.degree, _u.numVertices) || !clamped(vKnots, _v.degree, _v.numVertices))
        throwStdException(JtARGUMENT);
    _u.knots.assign(uKnots, uKnots + _u.degree + _u.numVertices + 1);
    _v.knots.assign(vKnots, vKnots + _v.degree + _v.numVertices + 1);
}

template <class T>
void NURBSSurface<T>::set(int uDegree, int vDegree, int uNumVertices, int vNumVertices, const T* uKnots,
                          const T* vKnots, const T* controlPoints, int dimension) {
    // The order matters: the later calls read the degrees and counts set here. If one of them
    // throws, what was set before it stays in effect.
    setDegreeAndNumVertices(uDegree, vDegree, uNumVertices, vNumVertices);
    setControlPoints(controlPoints, dimension);
    setKnots(uKnots, vKnots);
}

template <class T>
void NURBSSurface<T>::getDegreeAndNumVertices(int& uDegree, int& vDegree, int& uNumVertices,
                                              int& vNumVertices) const {
    requireDegrees();
    uDegree = _u.degree;
    vDegree = _v.degree;
    uNumVertices = _u.numVertices;
    vNumVertices = _v.numVertices;
}

template <class T> void NURBSSurface<T>::getKnots(const T*& uKnots, const T*& vKnots) const {
    // Only the degrees are required, so the knots may still be empty. The pointers lead into this
    // surface's own arrays and don't outlast the next setKnots.
    requireDegrees();
    uKnots = _u.knots.data();
    vKnots = _v.knots.data();
}

template <class T> void NURBSSurface<T>::getControlPoints(const T*& values, int& dimension) const {
    requireDegrees();
    values = _controlPoints.data();
    dimension = _vertexDim;
}

template <class T>
void NURBSSurface<T>::getInternals(int& uDegree, int& vDegree, int& uNumVertices, int& vNumVertices,
                                   const T*& uKnots, const T*& vKnots, const T*& controlPoints,
                                   int& dimension) const {
    getDegreeAndNumVertices(uDegree, vDegree, uNumVertices, vNumVertices);
    getKnots(uKnots, vKnots);
    getControlPoints(controlPoints, dimension);
}

template <class T> void NURBSSurface<T>::requireDegrees() const {
    if (!validDegree(_u.degree) || !validDegree(_v.degree)) throwStdException(JtSTATE);
}

template <class T> bool NURBSSurface<T>::havePoints() const {
    // The sign is tested first because -1 would turn into a huge unsigned number in the product.
    return _vertexDim > 0 &&
           _controlPoints.size() == std::size_t(_u.numVertices) * _v.numVertices * _vertexDim;
}

template <class T> bool NURBSSurface<T>::valid() const { return _u.valid() && _v.valid() && havePoints(); }

template <class T> void NURBSSurface<T>::require() const {
    if (!valid()) throwStdException(JtSTATE);
}

template <class T> bool NURBSSurface<T>::inRange(const Direction& direction, T t) {
    // Both ends belong to the range, and NaN fails the comparisons and so lies outside. The knots
    // must not be empty, which is why callers run require() first.
    return t >= direction.knots.front() && t <= direction.knots.back();
}

// Fills `d` only up to the given order and leaves its higher derivatives alone, so evaluate
// doesn't pay for tangents it won't use.
template <class T>
template <int order>
void NURBSSurface<T>::derivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const {
    require();
    if (!inRange(_u, uv[0]) || !inRange(_v, uv[1])) throwStdException(JtSTATE);
    quill::NurbsBasis<T, order> u, v;
    u.set(_u.knots.data(), _u.degree, _u.numVertices, uv[0]);
    v.set(_v.knots.data(), _v.degree, _v.numVertices, uv[1]);
    Sums<T, order> s;
    if (_vertexDim == 3)
        s.template add<3>(_controlPoints.data(), _u.numVertices, u, _u.degree, v, _v.degree);
    else
        s.template add<4>(_controlPoints.data(), _u.numVertices, u, _u.degree, v, _v.degree);

    if (_vertexDim == 3) {
        d.point = s.point(0, 0);
        if constexpr (order >= 1) d.du = s.point(1, 0), d.dv = s.point(0, 1);
        if constexpr (order >= 2) d.duu = s.point(2, 0), d.duv = s.point(1, 1), d.dvv = s.point(0, 2);
        return;
    }
    // The weight at this place is the divisor for the point and its derivatives, so 0 has no
    // answer.
    if (s.weight(0, 0) == 0) throwStdException(JtSTATE);
    const T w = 1 / s.weight(0, 0);
    d.point = s.point(0, 0) * w;
    // The quotient rule, solved for the derivative of the point. With weight 2, weighted x 4, and
    // u derivatives 1 of the weight and 6 of the weighted x, the point has x = 2 and du has x = (6
    // - 1 * 2) / 2 = 2. The second derivatives reuse du and dv, so these must be found before
    // them.
    if constexpr (order >= 1) {
        d.du = (s.point(1, 0) - s.weight(1, 0) * d.point) * w;
        d.dv = (s.point(0, 1) - s.weight(0, 1) * d.point) * w;
    }
    if constexpr (order >= 2) {
        d.duu = (s.point(2, 0) - 2 * s.weight(1, 0) * d.du - s.weight(2, 0) * d.point) * w;
        d.dvv = (s.point(0, 2) - 2 * s.weight(0, 1) * d.dv - s.weight(0, 2) * d.point) * w;
        d.duv =
            (s.point(1, 1) - s.weight(1, 0) * d.dv - s.weight(0, 1) * d.du - s.weight(1, 1) * d.point) * w;
    }
}

template <class T> void NURBSSurface<T>::evaluate(const JtVec2<T>& uv, JtVec3<T>& p) const {
    SurfaceDerivs<T> d;
    derivatives<0>(uv, d);
    p = d.point;
}

template <class T>
void NURBSSurface<T>::evaluateTangents(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du,
                                       JtVec3<T>& dv) const {
    SurfaceDerivs<T> d;
    derivatives<1>(uv, d);
    p = d.point;
    du = d.du;
    dv = d.dv;
}

template <class T> void NURBSSurface<T>::evaluateDerivatives(const JtVec2<T>& uv, SurfaceDerivs<T>& d) const {
    derivatives<2>(uv, d);
}

template <class T>
void NURBSSurface<T>::evaluateTangentsNormal(const JtVec2<T>& uv, JtVec3<T>& p, JtVec3<T>& du, JtVec3<T>& dv,
                                             JtVec3<T>& normal) const {
    evaluateTangents(uv, p, du, dv);
    normal = cross(du, dv);
    // An infinite normal would pass the length test below; as a zero vector it fails and starts
    // the search for a better one.
    if (!std::isfinite(normal[0] + normal[1] + normal[2])) normal = {};
    const UVBox<T> range = this->paramRange();
    const JtVec2<T> params = range.max - range.min;
    const JtVec3<T> size = _box.extent();
    // Speed is a squared length per squared parameter, so its square can be compared with the
    // squared cross product at any scale. A flat 10 by 10 square over a unit range has speed 200 /
    // 2 = 100 and least 0.01, while its normal has the squared length 10000.
    const T speed = dot(size, size) / dot(params, params), least = T(1e-6) * speed * speed;
    // Where the tangents vanish or are parallel, as at a pole, the normal is borrowed from a place
    // nearer the middle of the range. Steps start at a thousandth of the way and grow by the
    // golden ratio: 13 of them cover about 0.84 of it, and the 14th goes past the middle. The
    // point and tangents remain those of `uv`.
    JtVec2<T> at = uv, step = ((range.min + range.max) * T(0.5) - uv) * T(0.001);
    bool sound = dot(normal, normal) > least;
    for (int moves = 0; moves < 14 && !sound; ++moves, step *= T(1.618034)) {
        JtVec3<T> there;
        at = range.clamp(at + step);
        this->evaluateNormal(at, there, normal);
        sound = dot(normal, normal) > T(0.5); // a unit vector, whatever the size of the surface
    }
    normal = unit(normal);
}

template <class T>
void NURBSSurface<T>::evaluateGrid(const JtVec<T>& us, const JtVec<T>& vs, JtVec<JtVec3<T>>& points) const {
    require();
    // An empty list is refused as well as a value outside the knots, before `points` is touched.
    const auto within = [](const Direction& direction, const JtVec<T>& values) {
        return !values.empty() &&
               std::all_of(values.begin(), values.end(), [&](T t) { return inRange(direction, t); });
    };
    if (!within(_u, us) || !within(_v, vs)) throwStdException(JtARGUMENT);
    points.resize(us.size() * vs.size());

    // Basis functions are found once a line, for a few columns at a time so that they fit on the stack.
    constexpr std::size_t batch = 32;
    quill::NurbsBasis<T, 0> u, v[batch];
    for (std::size_t begin = 0; begin < vs.size(); begin += batch) {
        const std::size_t n = std::min(batch, vs.size() - begin);
        for (std::size_t j = 0; j < n; ++j)
            v[j].set(_v.knots.data(), _v.degree, _v.numVertices, vs.data()[begin + j]);
        for (std::size_t i = 0; i < us.size(); ++i) {
            u.set(_u.knots.data(), _u.degree, _u.numVertices, us.data()[i]);
            // In the result v runs fastest, unlike in the control net: the point for us[i] and
            // vs[j] is at i * vs.size() + j. With 70 values in vs, the batches begin at 0, 32 and
            // 64, and each fills its own stretch of every row.
            JtVec3<T>* row = points.data() + i * vs.size() + begin;
            for (std::size_t j = 0; j < n; ++j) {
                Sums<T, 0> s;
                if (_vertexDim == 3) {
                    s.template add<3>(_controlPoints.data(), _u.numVertices, u, _u.degree, v[j], _v.degree);
                    row[j] = s.point(0, 0);
                } else {
                    s.template add<4>(_controlPoints.data(), _u.numVertices, u, _u.degree, v[j], _v.degree);
                    if (s.weight(0, 0) == 0) throwStdException(JtSTATE);
                    row[j] = s.point(0, 0) * (1 / s.weight(0, 0));
                }
            }
        }
    }
}

template <class T> void NURBSSurface<T>::translateAndScale(const JtVec3<T>& offset, T scale) {
    require();
    for (std::size_t p = 0; p < _controlPoints.size(); p += _vertexDim) {
        // A weighted point needs a weighted offset. With weight 2, a stored 6 stands for 3; offset
        // 1 and scale 10 give (6 + 2) * 10 = 80, which stands for 40 = (3 + 1) * 10. The weight
        // itself must not be scaled, or the point would stay in place.
        const T w = _vertexDim == 4 ? _controlPoints[p + 3] : T(1);
        for (int i = 0; i < 3; ++i) _controlPoints[p + i] = (_controlPoints[p + i] + w * offset[i]) * scale;
    }
    findBox();
}

template <class T> bool NURBSSurface<T>::isEqual(const SharedPtr<Surface<T>>& other, T tolerance) const {
    const SharedPtr<NURBSSurface> o = as<NURBSSurface>(other);
    const auto same = [&](const Direction& a, const Direction& b) {
        return a.degree == b.degree && a.numVertices == b.numVertices &&
               sameValues(a.knots, b.knots, tolerance);
    };
    // `o` is tested first, so a surface that isn't a NURBS surface is unequal and never
    // dereferenced. Rational points are compared in their weighted form, so the tolerance isn't a
    // plain distance there.
    return o && same(_u, o->_u) && same(_v, o->_v) && _vertexDim == o->_vertexDim &&
           sameValues(_controlPoints, o->_controlPoints, tolerance);
}

template <class T> void NURBSSurface<T>::getParamRange(JtVec2<T>& low, JtVec2<T>& high) const {
    require();
    low = {_u.knots.front(), _v.knots.front()};
    high = {_u.knots.back(), _v.knots.back()};
}

template <class T> void NURBSSurface<T>::getBBox(JtVec3<T>& min, JtVec3<T>& max) const {
    // Knots aren't needed, since the box is that of the control points. It can be larger than the
    // surface, which needn't touch its inner control points.
    requireDegrees();
    if (!havePoints()) throwStdException(JtSTATE);
    min = _box.min;
    max = _box.max;
}

/// Control points with the weight 0 lie nowhere; they only give a direction.
template <class T> void NURBSSurface<T>::findBox() {
    // Starting from empty lets the box shrink. If no point has a weight other than 0, it stays
    // empty.
    _box.makeEmpty();
    for (std::size_t p = 0; p < _controlPoints.size(); p += _vertexDim) {
        const T* c = &_controlPoints[p];
        const T w = _vertexDim == 4 ? c[3] : T(1);
        if (w != 0) _box.extend({c[0] / w, c[1] / w, c[2] / w});
    }
    this->changed();
}

template <class T> void NURBSSurface<T>::getNormalBox(JtVec3<T>& min, JtVec3<T>& max) const {
    const UVBox<T> range = this->paramRange();
    JtBox3<T> normals;
    for (T s : {T(0), T(0.5), T(1)})
        for (T t : {T(0), T(0.5), T(1)}) {
            // Nine samples, at the corners, edge middles and centre, so the result is an estimate
            // and not a bound. The cross products keep their lengths. Blending the two ends this
            // way hits them exactly for 0 and 1; a rounding error beyond the last knot would make
            // evaluateTangents throw.
            JtVec3<T> p, du, dv;
            evaluateTangents(
                {(1 - s) * range.max[0] + s * range.min[0], (1 - t) * range.max[1] + t * range.min[1]}, p, du,
                dv);
            normals.extend(cross(du, dv));
        }
    min = normals.min;
    max = normals.max;
}

template <class T> void NURBSSurface<T>::getGrevilleParams(JtVec<T>& us, JtVec<T>& vs) const {
    require();
    grevilleParams(_u.knots.data(), _u.degree, _u.numVertices, us);
    grevilleParams(_v.knots.data(), _v.degree, _v.numVertices, vs);
}

template <class T> void NURBSSurface<T>::print(std::FILE* out) const {
    debugPrintf(out, "\n=============== Nurbs =============\n");
    debugPrintf(out, "degree = (%d, %d), n_vertices = (%d, %d), vertex_dim = %d \n", _u.degree, _v.degree,
                _u.numVertices, _v.numVertices, _vertexDim);
    printKnots(out, "Knu", _u.knots);
    printKnots(out, "Knv", _v.knots);
    debugPrintf(out, "======vertex matrix (Jt convention) ==========\n");
    const T* value = _controlPoints.data();
    // An unfinished surface can be printed too: without a full set of points the matrix is left
    // out. The coordinates appear as stored, still multiplied by their weight.
    for (int v = 0; v < _v.numVertices && havePoints(); ++v) {
        debugPrintf(out, "\n");
        for (int u = 0; u < _u.numVertices; ++u) {
            debugPrintf(out, "(");
            for (int i = 0; i < _vertexDim; ++i) debugPrintf(out, "%5.10f\t", double(*value++));
            debugPrintf(out, ")");
        }
    }
    debugPrintf(out, "\n");
}

// The member templates are defined in this source file, so other sources can link only against the
// types instantiated here.
template class NURBSSurface<float>;
template class NURBSSurface<double>;

} // namespace Jt
