/*
 * Generates the public getters and setters of the feature classes from the rows of Fields.inc.
 * Each one passes its object, its value store and its Field to a shared helper, which opens a
 * journal call, notes the arguments, works on the store and returns the status of the call.
 * Setters leave the refusal of values to Values::set. Getters fill their output even if nothing is
 * stored, and report that through the status.
 */
#include <quill/features/model/Fields.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/journal/Call.h>

#include <type_traits>

// The getters and setters of all rows of Fields.inc.

using namespace quill;
using namespace quill::features;

namespace {

// Flags cross the interface as int. As setField and getField deduce their type from that argument,
// flags are also stored as int, and limits and find<int> can treat them like integers.
template <class T> using Out = std::conditional_t<std::is_same_v<T, bool>, int, T>;
template <class T> using In = std::conditional_t<std::is_same_v<T, VorString>, const VorString&, Out<T>>;
// Enumerations are kept as int and cast back on reading. Setter and getter must agree on this
// type, as std::get throws if the variant holds another one.
template <class T> using Stored = std::conditional_t<std::is_enum_v<T>, int, T>;

const char* nameInJournal(const Field& field) { return field.journal ? field.journal : field.key; }

template <class T> int setField(const VorEntity* self, Values& values, const Field& field, const T& value) {
    Call call(self, field.owner, field.setter);
    if (call) call.in(nameInJournal(field), value);
    return call.status(values.set(field, Stored<T>(value)));
}

// The output is registered with the call before it is filled. If nothing is stored, a string is
// cleared and any other type gets the unset value of the row.
template <class T> int getField(const VorEntity* self, const Values& values, const Field& field, T& out) {
    Call call(self, field.owner, field.getter);
    if (call) call.out(nameInJournal(field), out);
    const Value* value = values.get(field);
    if (value)
        out = T(std::get<Stored<T>>(*value));
    else if constexpr (std::is_same_v<T, VorString>)
        out.clear();
    else
        out = T(field.unset);
    return call.status(value != nullptr);
}

int setVector(const VorEntity* self, Values& values, const Field& field, double x, double y, double z) {
    Call call(self, field.owner, field.setter);
    if (call) {
        call.in("x", x);
        call.in("y", y);
        call.in("z", z);
    }
    return call.status(values.set(field, Numbers{x, y, z}));
}

int getVector(const VorEntity* self, const Values& values, const Field& field, double& x, double& y,
              double& z) {
    Call call(self, field.owner, field.getter);
    if (call) {
        call.out("x", x);
        call.out("y", y);
        call.out("z", z);
    }
    x = y = z = 0;
    // get_if accepts the null pointer of a field that isn't set and returns null, so the zeros
    // from the line above stay.
    const Numbers* vector = std::get_if<Numbers>(values.get(field));
    if (vector) x = (*vector)[0], y = (*vector)[1], z = (*vector)[2];
    return call.status(vector != nullptr);
}

int setMatrix(const VorEntity* self, Values& values, const Field& field, const double* matrix) {
    Call call(self, field.owner, field.setter);
    if (call) call.array("matrix", 16, matrix);
    // A null matrix becomes an empty list and isn't read; a limit such as lacksAnAxis turns that
    // down by its size.
    return call.status(values.set(field, matrix ? Numbers(matrix, matrix + 16) : Numbers()));
}

int getMatrix(const VorEntity* self, const Values& values, const Field& field, double* matrix) {
    Call call(self, field.owner, field.getter);
    if (call) call.outArray("matrix", 16, matrix);
    if (!matrix) return call.status(0);
    const Numbers* stored = std::get_if<Numbers>(values.get(field));
    // If nothing is stored, the positions 0, 5, 10 and 15 get 1 and the rest 0, which is the
    // identity.
    for (int i = 0; i < 16; ++i) matrix[i] = stored ? (*stored)[i] : i % 5 == 0;
    return call.status(stored != nullptr);
}

} // namespace

// Class and Stem are joined to the name of the Field constant in Fields.h, so VorThread and Pitch
// give VorThreadPitch and the methods setPitch and getPitch. The rest of the row is dropped here,
// as the constant already holds it.
#define FIELD(Class, Stem, T, ...)                                                                           \
    int Class::set##Stem(In<T> value) { return setField(this, _impl->values, Class##Stem, value); }          \
    int Class::get##Stem(Out<T>& value) const { return getField(this, _impl->values, Class##Stem, value); }
#define VECTOR_FIELD(Class, Stem, ...)                                                                       \
    int Class::set##Stem(double x, double y, double z) {                                                     \
        return setVector(this, _impl->values, Class##Stem, x, y, z);                                         \
    }                                                                                                        \
    int Class::get##Stem(double& x, double& y, double& z) const {                                            \
        return getVector(this, _impl->values, Class##Stem, x, y, z);                                         \
    }
#define MATRIX_FIELD(Class, Stem, ...)                                                                       \
    int Class::set##Stem(const double matrix[16]) {                                                          \
        return setMatrix(this, _impl->values, Class##Stem, matrix);                                          \
    }                                                                                                        \
    int Class::get##Stem(double matrix[16]) const {                                                          \
        return getMatrix(this, _impl->values, Class##Stem, matrix);                                          \
    }
#include <quill/features/model/Fields.inc>
