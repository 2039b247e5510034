/*
 * Gives curves their common answers, worked out from the range, points and box that each kind
 * supplies. A kind with a better way replaces them, as lines and circles do for tessellate.
 */
#include <quill/JtBrep/geometry/Curves.h>

#include <quill/JtBrep/tessellation/JtParaXYZCurveTessellator.h>

namespace Jt {

template <class T, int n> void Curve<T, n>::getEndPoints(Point& start, Point& end) const {
    T range[2];
    getParamRange(range);
    evaluate(range[0], start);
    evaluate(range[1], end);
}

template <class T> T XYZCurve<T>::tolerance() const {
    // A stored tolerance above -1, even 0, wins over the derived one.
    if (this->_tolerance > -1) return this->_tolerance;
    JtVec3<T> low, high;
    this->getBBox(low, high);
    const JtVec3f min(low), max(high);
    // A millionth of the distance from the origin to the box's centre plus its diagonal: 100 and
    // 50 give 0.00015. A small curve far out thus gets a larger tolerance.
    return (length((min + max) * 0.5f) + length(max - min)) * 1e-6f;
}

template <class T> void XYZCurve<T>::tessellate(JtParaXYZCurveTessellator<T>* tessellator) const {
    if (!tessellator) throwStdException(JtSTATE);
    tessellator->reset();
    this->getParamRange(tessellator->paramRange);
    tessellator->tessellate();
}

template <class T> bool XYZCurve<T>::isDegenerate(T tolerance) const {
    JtVec3<T> a, b;
    this->getEndPoints(a, b);
    // Ends that lie apart settle it without the box.
    if (!(dot(a - b, a - b) < tolerance)) return false;
    this->getBBox(a, b); // a closed curve comes back to its start as well
    return dot(a - b, a - b) < tolerance;
}

template <class T> void XYZCurve<T>::getNormalBox(JtVec3<T>& min, JtVec3<T>& max) const {
    // Holds any unit vector, so it is valid for every curve, if never tight.
    min = {-1, -1, -1};
    max = {1, 1, 1};
}

template <class T> T UVCurve<T>::tolerance() const {
    if (this->_tolerance > -1) return this->_tolerance;
    JtVec2<T> min, max;
    this->getBBox(min, max);
    return length(max - min) * T(1e-6f);
}

template class Curve<float, 2>;
template class Curve<double, 2>;
template class Curve<float, 3>;
template class Curve<double, 3>;
template class XYZCurve<float>;
template class XYZCurve<double>;
template class UVCurve<float>;
template class UVCurve<double>;

} // namespace Jt
