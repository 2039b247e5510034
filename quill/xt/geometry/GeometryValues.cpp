/*
 * Moves the numbers of points, curves and surfaces between callers and the store by walking one
 * list of fields. A creator calls take, which keeps the single numbers, then build, which checks
 * and converts the rest before create makes the store entity. Reading runs the other way in
 * getXTInternals: ask fills the record, toUnits converts it and handOut passes it on. Arguments
 * and outputs meet their fields by position alone, so their order must be that of the list.
 * Lengths are in metres whenever the record meets the store.
 */
#include <quill/xt/geometry/GeometryValues.h>

#include <quill/core/HandOut.h>
#include <quill/xt/session/XTCall.h>

#include <algorithm>
#include <climits>
#include <cmath>

using namespace quill;

namespace {

// A variant that holds another type gives T{}, so with pointers the null result serves as a type
// test.
template <class T, class Variant> T as(const Variant& variant) {
    const T* value = std::get_if<T>(&variant);
    return value ? *value : T{};
}

VorXTGeometry* childOf(const XTArgument& argument) {
    if (VorXTCurve* curve = as<VorXTCurve*>(argument)) return curve;
    return as<VorXTSurface*>(argument);
}

template <class T> constexpr bool isArray = std::is_same_v<T, int*> || std::is_same_v<T, double*>;

/// Sets a field of one number; whole numbers and flags stand for each other.
template <class T> void setNumber(const XTField& field, T number) {
    if (int* whole = as<int*>(field.value)) *whole = int(number);
    if (bool* flag = as<bool*>(field.value)) *flag = bool(number);
    if (double* real = as<double*>(field.value)) *real = double(number);
}

// The field must hold a single int, bool or double: the last line reads the first real without
// checking that there is one.
template <class T> T numberOf(const XTField& field) {
    if (const int* whole = as<int*>(field.value)) return T(*whole);
    if (const bool* flag = as<bool*>(field.value)) return T(*flag);
    return T(field.reals()[0]);
}

/// Fills a field of several numbers; false when they can't serve.
bool setArray(const XTField& field, const XTArgument& argument) {
    // 0 means bad counts, and then the array is refused, as a null one is.
    const int size = field.size();
    if (auto* wholes = as<std::vector<int>*>(field.value)) {
        const int* from = as<const int*>(argument);
        if (from) wholes->assign(from, from + size);
        return from && size;
    }
    const double* from = as<const double*>(argument);
    if (!from || !size) return false;
    if (auto* reals = as<std::vector<double>*>(field.value)) reals->resize(std::size_t(size));
    std::copy_n(from, size, field.reals().begin());
    if (field.kind != XTField::direction) return true;
    // A direction is divided by its own length: (0, 3, 4) has length 5 and becomes (0, 0.6, 0.8).
    // A zero vector has no direction and is refused.
    const double length = std::hypot(from[0], from[1], from[2]);
    if (length == 0) return false;
    for (double& coordinate : field.reals()) coordinate /= length;
    return true;
}

} // namespace

// Null factors are skipped, so counts of 4 and 3 give 12. The product is tested after each step,
// which keeps it within 64 bits: both sides of a multiplication are at most INT_MAX.
int XTField::size() const {
    if (std::holds_alternative<MBL_vector*>(value)) return 3;
    std::int64_t product = 1;
    for (const int* factor : factors)
        if (factor && (*factor < 1 || (product *= *factor) > INT_MAX)) return 0;
    return int(product);
}

// The span looks into the record itself, so writing through it changes the field, and resizing the
// vector makes it stale.
std::span<double> XTField::reals() const {
    if (double* one = as<double*>(value)) return {one, 1};
    if (MBL_vector* three = as<MBL_vector*>(value)) return *three;
    if (auto* many = as<std::vector<double>*>(value)) return *many;
    return {};
}

// Calls change on each number that is a length. In a length field that is every number; in poles
// it depends on the dimension, the third factor, and on the rational flag, so both must be set
// there.
template <class F> void XTValues::forLengths(F&& change) {
    for (const XTField& field : fields) {
        std::size_t stride = 1, lengths = field.kind == XTField::length;
        if (field.kind == XTField::poles) {
            stride = std::size_t(*field.factors[2]);
            // Only poles in space count: dimension 3, or 4 with a weight. Two rational poles of
            // dimension 4 have numbers 0 to 7, of which 3 and 7, the weights, stay as they are.
            // For other dimensions lengths is 0, which also stops the loop before a stride of 0
            // could divide.
            lengths = stride == (*field.rational ? 4 : 3) ? 3 : 0;
        }
        const std::span<double> reals = field.reals();
        for (std::size_t i = 0; lengths && i < reals.size(); ++i)
            if (i % stride < lengths) change(reals[i]);
    }
}

void XTValues::take(XTArguments arguments, Call& call) {
    // Numbers are set as the walk goes on, so size() is already right when an array is journaled.
    // There must be no more arguments than fields.
    const XTField* field = fields.data(); // counts stand before the arrays that they measure
    for (const XTArgument& argument : arguments) {
        std::visit(
            [&]<class T>(T value) {
                if constexpr (std::is_arithmetic_v<T>) setNumber(*field, value);
                if constexpr (std::is_same_v<T, const int*> || std::is_same_v<T, const double*>)
                    given(field->creatorName, field->size(), value)(call);
                else
                    given(field->creatorName, value)(call);
            },
            argument);
        ++field;
    }
}

int XTValues::build(int store, VorXTGeometry& made, XTUnits units, XTArguments arguments) {
    XTGeometry& state = geometryOf(made);
    const XTClass& cls = xtClassOf(made.typeID());
    // Counts are checked before any array is read, since they decide how much is read from the
    // caller's pointers.
    for (const XTField& field : fields)
        if (field.kind == XTField::count && numberOf<int>(field) < 1) return xtBadArgument;

    int error = 0;
    const XTArgument* argument = arguments.begin();
    for (const XTField& field : fields) {
        if (field.kind == XTField::curve || field.kind == XTField::surface) {
            const VorXTGeometry* child = childOf(*argument);
            if (!child) return xtBadArgument;
            if (!(field.kind == XTField::curve ? xtBaseCurves : xtBaseSurfaces).has(child->typeID()))
                error = xtWrongClass;
            // A wrong class is only remembered here, so a null child or a bad array later in the
            // list still wins with xtBadArgument.
            setNumber(field, tagOf(child));
        } else if (std::holds_alternative<const double*>(*argument) ||
                   std::holds_alternative<const int*>(*argument)) {
            if (!setArray(field, *argument)) return xtBadArgument;
        }
        ++argument;
    }
    if (error) return error;

    const double scale = xtScale(units, cls.name, cls.name, error);
    // This must follow the copying of the arrays and come before create, which sees the record in
    // metres.
    forLengths([=](double& length) { length *= scale; });
    int tag = 0;
    if ((error = create(store, tag))) return error;
    state.setTag(&made, tag);
    state.xtType = cls.xtType;
    for (const XTArgument& child : arguments) { // only now: a failure must not end one that nobody holds yet
        if (VorXTCurve* curve = as<VorXTCurve*>(child)) state.curve = curve;
        if (VorXTSurface* surface = as<VorXTSurface*>(child)) state.surface = surface;
    }
    return 0;
}

// Goes by the kind alone: poles count even if their dimension later shows that they aren't
// lengths.
bool XTValues::hasLengths() const {
    return std::ranges::any_of(
        fields, [](const XTField& f) { return f.kind == XTField::length || f.kind == XTField::poles; });
}

// The inverse of the step in build: with a scale of 0.001, 0.0254 metres become 25.4.
void XTValues::toUnits(double scale) {
    forLengths([=](double& length) { length /= scale; });
}

// Runs before the values are known, so arrays are given with the address of their size, which
// handOut fills in later.
void XTValues::journal(XTOutputs outputs, Call& call) {
    for (std::size_t i = 0; call && i < outputs.size(); ++i)
        std::visit(
            [&]<class T>(T* output) {
                if constexpr (isArray<T>)
                    call.outArray(fields[i].name, &_sizes[i], output);
                else
                    call.out(fields[i].name, *output);
            },
            outputs.begin()[i]);
}

void XTValues::handOut(XTOutputs outputs, const XTGeometry& of) {
    for (std::size_t i = 0; i < outputs.size(); ++i) {
        const XTField& field = fields[i];
        // Stored for the journal entry too, which reads it through the address taken in journal.
        // _sizes has 17 places, the limit for outputs.
        _sizes[i] = field.size();
        std::visit(
            [&]<class T>(T* output) {
                if constexpr (std::is_arithmetic_v<T>)
                    *output = numberOf<T>(field);
                else if constexpr (std::is_same_v<T, double*>)
                    *output = quill::handOut(field.reals().data(), field.reals().size());
                else if constexpr (std::is_same_v<T, int*>)
                    *output =
                        quill::handOut(as<std::vector<int>*>(field.value)->data(), std::size_t(_sizes[i]));
                else if constexpr (std::is_same_v<T, VorXTCurve*>)
                    *output = of.curve;
                else
                    *output = of.surface;
            },
            outputs.begin()[i]);
    }
}

// Numbers become 0, flags false and pointers null; nothing that a pointer led to is freed.
void quill::clearOutputs(XTOutputs outputs) {
    for (const XTOutput& output : outputs) std::visit([](auto* value) { *value = {}; }, output);
}

int quill::getXTInternals(const VorXTGeometry& self, const char* owner, XTUnits units, XTOutputs outputs,
                          int& error) {
    std::unique_ptr<XTValues> values; // outlives the call, whose entry reads its sizes
    Call call(&self, owner, "getInternals");
    const XTClass& cls = xtClassOf(self.typeID());
    values = cls.values();
    given(units)(call);
    values->journal(outputs, call);
    reported(error)(call);

    // A polyline's outputs are emptied first, so the test for null pointers below can't refuse
    // them. For the other classes each pointer must come in null.
    if (cls.type == VorEntity::VorXTPOLYLINE) clearOutputs(outputs);
    for (const XTOutput& output : outputs)
        std::visit(
            [&]<class T>(T* value) {
                if constexpr (std::is_pointer_v<T>)
                    if (*value) error = xtBadArgument;
            },
            output);
    if (error) {
        // Pointers to entities are nulled on refusal, while array pointers keep what the caller
        // had in them.
        for (const XTOutput& output : outputs)
            if (as<VorXTCurve**>(output) || as<VorXTSurface**>(output)) clearOutputs({output});
        return call.status(0);
    }
    if ((error = values->ask(tagOf(&self)))) return call.status(0);
    // An error from the units doesn't stop the reading: the values still go out and the status is
    // 1.
    values->toUnits(xtScale(units, owner, "getInternals", error));
    values->handOut(outputs, geometryOf(self));
    // Hosts know the code for unknown units only from the classes of fixed size.
    if (std::ranges::any_of(values->fields,
                            [](const XTField& field) { return field.kind == XTField::count; }))
        error = 0;
    return call.status(1);
}
