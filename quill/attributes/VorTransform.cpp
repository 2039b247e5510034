/*
 * Reads, changes and compares the 4x4 matrix that a transform keeps in its JtXform core. The
 * public methods are thin. Their float and double overloads meet in templates that open a Call,
 * note the arguments, work on a local copy of the matrix and write it back with setMatrix. Sums,
 * differences, products and the inverse are worked out in double only. No state is kept here
 * beyond the core's matrix, so each operation starts from what the last one stored.
 */
#include <quill/attributes/_VorTransform.h>

#include <quill/attributes/FloatArrays.h>
#include <quill/attributes/Matrices.h>
#include <quill/tarn/graph/attributes/Attributes.h>

#include <cmath>

using namespace quill;

namespace {

// The matrix changes in the precision of the call, and stays in that of the core.
template <class T, class F> int change(const _VorTransform& transform, F&& next) {
    JtSquareMatrix<T, 4> matrix;
    transform.xform()->getMatrix(matrix);
    // The matrix that next returns is a temporary. It lives until the end of this statement, so
    // its data() stays valid while setMatrix reads it.
    return transform.xform()->setMatrix(next(matrix).data());
}

template <class T> int setElements(VorTransform& transform, const T* elements, const char* heading) {
    Call call(&transform, VorTransform::className, "setTElements");
    if (call) call.array("valarray", 16, elements);
    // The order matters: setMatrix only sees a pointer that isArray has accepted, and otherwise
    // the matrix stays as it was.
    return call.status(isArray(elements, heading) && impl(transform).xform()->setMatrix(elements));
}

// Whatever elements pointed to on entry is neither filled nor freed. A pointer that isn't null
// only brings a warning and is then replaced by the array from handOut, so callers should pass in
// a null pointer.
template <class T> int getElements(const VorTransform& transform, T*& elements, const char* heading) {
    static constexpr int size = 16;
    Call call(&transform, VorTransform::className, "getTElements");
    if (call) call.outArray("valarray", &size, &elements);
    if (elements) post(VorInfo::VorWARN, heading, "Non-NULL pointer detected.\n");
    JtSquareMatrix<T, 4> matrix;
    impl(transform).xform()->getMatrix(matrix);
    elements = handOut(std::as_const(matrix).data(), size);
    return call.status(1);
}

// The circle is a full turn in radians, in the precision of T. An amount of 3.1415927 in radians
// becomes 3.1415927 * 360 / 6.2831854 = 180 degrees.
template <class T>
int rotateBy(VorTransform& transform, VorTransform::AxisID axis, VorTransform::AngleType angle, T amount,
             T circle) {
    Call call(&transform, VorTransform::className, "rotate");
    if (call) {
        call.in("axis", axis);
        call.in("angle", angle);
        call.in("amount", amount);
    }
    // As unsigned, a negative axis becomes a huge number, so this one test refuses values on both
    // sides of the range before the matrix is touched.
    if (unsigned(axis) > VorTransform::VorZ) {
        post(VorInfo::VorERROR, "_VorAttrib::rotate() ERROR\n");
        return call.status(0);
    }
    // Any angle type other than VorRADIANS is taken as degrees.
    const T degrees = angle == VorTransform::VorRADIANS ? amount * 360 / circle : amount;
    // The rotation stands on the right of the current matrix, as scaling and translation do in
    // their functions. Matrix products depend on the order, so swapping the operands would change
    // the result.
    return call.status(change<T>(impl(transform), [&](auto& m) { return m * rotation<T>(axis, degrees); }));
}

// The same factor goes to all three axes. After a size of 0 the matrix is singular, and
// createInverse answers null.
template <class T> int scaleBy(VorTransform& transform, T size) {
    Call call(&transform, VorTransform::className, "scale");
    if (call) call.in("size", size);
    return call.status(change<T>(impl(transform), [&](auto& m) { return m * scaling(size, size, size); }));
}

template <class T> int translateBy(VorTransform& transform, T x, T y, T z) {
    Call call(&transform, VorTransform::className, "translate");
    if (call) call.in("x", x), call.in("y", y), call.in("z", z);
    return call.status(change<T>(impl(transform), [&](auto& m) { return m * translation(x, y, z); }));
}

// Along the first row, each minor again along its first row.
template <class T> int computeDeterminant(const VorTransform& transform, T& result) {
    Call call(&transform, VorTransform::className, "determinant");
    if (call) call.out("result", result);
    JtSquareMatrix<T, 4> m;
    impl(transform).xform()->getMatrix(m);
    result = 0;
    for (int i = 0; i < 4; ++i) {
        // For i = 1 this gives a, b, c = 0, 2, 3, and for i = 3 it gives 0, 1, 2. They must
        // ascend, or the minor's sign would flip.
        const int a = i == 0, b = i < 2 ? 2 : 1, c = i < 3 ? 3 : 2; // the other columns
        const T minor = m[1][a] * (m[2][b] * m[3][c] - m[2][c] * m[3][b]) -
                        m[1][b] * (m[2][a] * m[3][c] - m[2][c] * m[3][a]) +
                        m[1][c] * (m[2][a] * m[3][b] - m[2][b] * m[3][a]);
        // The signs alternate, starting with plus. Skipping zero elements also keeps an infinite
        // minor from turning the sum into NaN, since 0 times infinity is NaN.
        if (m[0][i] != 0) result += (i % 2 ? -m[0][i] : m[0][i]) * minor;
    }
    return call.status(1);
}

// Gauss-Jordan elimination with the largest pivot left each time. False for a singular matrix.
bool invert(JtMatrix4d& matrix) {
    // The elimination needs inverse to start as the identity, because it repeats on it each row
    // step done on left.
    JtMatrix4d left = matrix, inverse;
    // Only rows need a mark. A solved column holds exact zeros in the rows still open, so the
    // search for a largest value above 0 can't pick it again.
    bool used[4] = {};
    int rowOf[4]; // the row that each column was solved in
    for (int step = 0; step < 4; ++step) {
        int row = -1, column = -1;
        double largest = 0;
        for (int i = 0; i < 4; ++i)
            for (int j = 0; j < 4 && !used[i]; ++j) {
                // Comparisons with NaN are false, so without this test the search would silently
                // pass over a NaN.
                if (!std::isfinite(left[i][j])) return false;
                if (std::abs(left[i][j]) > largest) largest = std::abs(left[i][j]), row = i, column = j;
            }
        // The open rows hold nothing but zeros. There is no tolerance: a tiny pivot still counts
        // as one.
        if (row < 0) return false;
        used[row] = true;
        rowOf[column] = row;
        // Copied first, because the loop below overwrites this element with 1 while later columns
        // still need the old value. The same holds for factor.
        const double pivot = left[row][column];
        for (int j = 0; j < 4; ++j) left[row][j] /= pivot, inverse[row][j] /= pivot;
        for (int i = 0; i < 4; ++i) {
            const double factor = left[i][column];
            if (i == row || factor == 0) continue;
            for (int j = 0; j < 4; ++j) {
                left[i][j] -= factor * left[row][j];
                inverse[i][j] -= factor * inverse[row][j];
            }
        }
    }
    // Rows were never swapped, so they are put in order here. If column 0 was solved in row 2, row
    // 2 of inverse becomes row 0 of the result. The caller's matrix is written only here and is
    // unchanged after a failure.
    for (int i = 0; i < 4; ++i) std::copy_n(inverse[rowOf[i]], 4, matrix[i]);
    return true;
}

template <class F>
VorTransform& combine(VorTransform& self, const VorTransform& other, const char* name, F&& with) {
    Call call(&self, VorTransform::className, name);
    if (call) call.in("otherXform", other);
    const JtMatrix4d& a = impl(self).xform()->matrix();
    // The result is complete before setMatrix runs, so self and other may be the same transform.
    const JtMatrix4d result = with(a, impl(other).xform()->matrix());
    impl(self).xform()->setMatrix(result.data());
    return call.result<VorTransform&>(self);
}

JtMatrix4d sum(const JtMatrix4d& a, const JtMatrix4d& b, double sign) {
    JtMatrix4d c;
    // All sixteen elements take part, the last row and column too: two corner elements of 1 add up
    // to 2.
    for (int i = 0; i < 16; ++i) c.data()[i] = a.data()[i] + sign * b.data()[i];
    return c;
}
constexpr auto product = [](const JtMatrix4d& a, const JtMatrix4d& b) { return a * b; };
constexpr auto plus = [](const JtMatrix4d& a, const JtMatrix4d& b) { return sum(a, b, 1); };
constexpr auto minus = [](const JtMatrix4d& a, const JtMatrix4d& b) { return sum(a, b, -1); };

} // namespace

_VorTransform::_VorTransform() : _VorTransform(Jt::make<JtXform>()) {}
_VorTransform::_VorTransform(Jt::SharedPtr<JtXform> core) : _VorAttrib(std::move(core), VorINSTANCE) {}

// The cast is unchecked. It relies on both constructors handing a JtXform to the base.
JtXform* _VorTransform::xform() const { return static_cast<JtXform*>(getJtAttribute()); }

// VorINSTANCE is accepted on any holder, another scope only when the holder is a shape.
bool _VorTransform::acceptsScope(Scope scope, TypeID holderType) const {
    if (scope == VorINSTANCE || holderType == VorSHAPE) return true;
    post(VorInfo::VorWARN, "VorAttrib::setScope()\n", "Cannot modify scope for VorTransform\n");
    return false;
}

int VorTransform::setTElements(const double* valarray) {
    return setElements(*this, valarray, "VorTransform::setTElements(double *)\n");
}
int VorTransform::setTElements(const float* valarray) {
    return setElements(*this, valarray, "VorTransform::setTElements(float *)\n");
}
int VorTransform::getTElements(double*& valarray) const {
    return getElements(*this, valarray, "VorTransform::getTElements(double*)\n");
}
int VorTransform::getTElements(float*& valarray) const {
    return getElements(*this, valarray, "VorTransform::getTElements(float*)\n");
}

int VorTransform::rotate(AxisID axis, AngleType angle, double amount) {
    return rotateBy(*this, axis, angle, amount, 6.2831854);
}
int VorTransform::rotate(AxisID axis, AngleType angle, float amount) {
    return rotateBy(*this, axis, angle, amount, 6.2831855f);
}
int VorTransform::scale(double size) { return scaleBy(*this, size); }
int VorTransform::scale(float size) { return scaleBy(*this, size); }
int VorTransform::translate(double x, double y, double z) { return translateBy(*this, x, y, z); }
int VorTransform::translate(float x, float y, float z) { return translateBy(*this, x, y, z); }
int VorTransform::determinant(double& result) const { return computeDeterminant(*this, result); }
int VorTransform::determinant(float& result) const { return computeDeterminant(*this, result); }

VorTransform* VorTransform::createInverse() const {
    Call call(this, "VorTransform*", "createInverse"); // the star belongs to its name in journals
    // A copy, since invert works in place and this transform must keep its own matrix.
    JtMatrix4d matrix = impl(*this).xform()->matrix();
    if (!invert(matrix)) {
        post(VorInfo::VorWARN, "VorTransform::createInverse( ).\n",
             "Unable to create inverse of transform.\n");
        return call.result<VorTransform*>(nullptr);
    }
    auto* inverse = new _VorTransform;
    inverse->xform()->setMatrix(matrix.data());
    return call.result<VorTransform*>(inverse);
}

VorTransform& VorTransform::operator*=(const VorTransform& other) {
    return combine(*this, other, "operator*=", product);
}
// Changes the left operand just as operator*= does and returns it; only the name given to Call
// differs. After a * b, a holds the product. The plain + and - below work the same way.
VorTransform& VorTransform::operator*(const VorTransform& other) {
    return combine(*this, other, "operator*", product);
}
VorTransform& VorTransform::operator+=(const VorTransform& other) {
    return combine(*this, other, "operator+=", plus);
}
VorTransform& VorTransform::operator+(const VorTransform& other) {
    return combine(*this, other, "operator+", plus);
}
VorTransform& VorTransform::operator-=(const VorTransform& other) {
    return combine(*this, other, "operator-=", minus);
}
VorTransform& VorTransform::operator-(const VorTransform& other) {
    return combine(*this, other, "operator-", minus);
}

int VorTransform::operator==(const VorTransform& otherXform) const {
    return equalAttribs(*this, "otherXform", otherXform);
}
