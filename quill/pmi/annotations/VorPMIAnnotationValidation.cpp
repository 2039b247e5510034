/*
 * Stores and reads back the validation properties of an annotation: lengths, areas, centroids,
 * origin points and a string. Each public method opens a Call, journals its arguments, and passes
 * add or get a lambda holding the one store access that sets it apart. The Kind constants carry
 * the texts and the mapping from a caller's type to a store id, so add and get need no case per
 * property. Adding demands a validation version on the owning node; reading needs only a store
 * that already exists. Results are 1 or 0 and leave through call.status.
 */
#include <quill/core/text/UnitNames.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIAnnotation.h>
#include <quill/pmi/accessors/Data.h>

#include <string>

using namespace quill;
using Store = _VorCADPropertyStore;

namespace {

// What distinguishes one sort of validation property from another in the shared templates. A new
// sort needs one more constant here and public methods that pass it on.
struct Kind {
    const char* stem; // of its methods
    const char* word; // in messages
    // Turns the caller's type into the id under which the store keeps the value. A false result
    // makes add and get fail without writing or reading a value.
    bool (*idOf)(int type, unsigned& id);
    // Defaults to word, which works because word is declared earlier and so is initialised first.
    // Only origins gives its own, so its version error says "origin" and its failure messages say
    // "Origin".
    const char* wordOnFailure = word;
};

constexpr Kind lengths = {"Length", "length", validationLengthPropertyId};
constexpr Kind areas = {"Area", "area", validationAreaPropertyId};
constexpr Kind centroids = {"Centroid", "centroid", validationCentroidPropertyId};
constexpr Kind origins = {"Origin", "origin", annotationOriginPropertyId, "Origin"};
// A string has no type, so the parameter is ignored. The comma operator makes the lambda return
// true whatever the numeric value of the id is.
constexpr Kind strings = {"String", "string", [](int, unsigned& id) { return id = Store::pmiString, true; }};

// Returns 0 so that a caller can post and fail in one expression. The heading is put together from
// the stem: with areas it begins "VorPMIAnnotation::addValidationArea( )".
template <class... Part> int refuse(const Kind& kind, const Part&... parts) {
    post(VorInfo::VorERROR, "VorPMIAnnotation::addValidation", kind.stem, "( )\n", parts...);
    return 0;
}

template <class Write> int add(const VorPMIAnnotation& annotation, const Kind& kind, int type, Write write) {
    const VorUnitHierarchy* node = pmi::pmiOwnerNode(&annotation);
    // Only the presence of a version counts; the number itself is dropped. This comes before any
    // work on the store, so a refused add leaves it as it was.
    if (int version = 0; !node || !node->getValidationVersion(version))
        return refuse(kind, "Unable to add ", kind.word,
                      " validation property as owning VorUnitHierarchy has no validation version set.\n");
    // The order of the operands matters: the type is mapped first, so a type without an id never
    // gets as far as getValidationStore(true).
    if (unsigned id = 0; kind.idOf(type, id) && write(*annotation.getImpl()->getValidationStore(true), id))
        return 1;
    return refuse(kind, "Failed to add ", kind.wordOnFailure, " validation property to annotation\n");
}

const Store* storeOf(const VorPMIAnnotation& annotation) {
    return annotation.getImpl() ? annotation.getImpl()->getValidationStore(false) : nullptr;
}

// A missing store, a type without an id and a value that can't be read all end in the same warning
// and 0. The caller can't tell them apart by the result.
template <class Read> int get(const VorPMIAnnotation& annotation, const Kind& kind, int type, Read read) {
    const Store* store = storeOf(annotation);
    if (unsigned id = 0; store && kind.idOf(type, id) && read(*store, id)) return 1;
    post(VorInfo::VorWARN, "VorPMIAnnotation::getValidation", kind.stem, "( )\n", "Failed to get ",
         kind.wordOnFailure, " validation property from annotation\n");
    return 0;
}

template <class Type>
int addMeasure(const VorPMIAnnotation& annotation, const char* method, const Kind& kind, Type type,
               double value, VorUnits unit) {
    Call call(&annotation, annotation.className, method);
    if (call) {
        call.in("type", type);
        call.in(kind.word, value);
        call.in("unit", unit);
    }
    // Written as a negation so that NaN is refused too: NaN >= 0 is false, whereas a test for
    // value < 0 would let it pass. Zero is accepted.
    if (!(value >= 0)) return call.status(refuse(kind, kind.stem, " should not be less than 0.\n"));
    // The name is discarded; unitName is asked only whether it knows the unit, so a value it
    // doesn't recognise is refused with the same message as VorUNKNOWN.
    if (JtString word; unit == VorUNKNOWN || !unitName(unit, word, false))
        return call.status(refuse(kind, "Unit should not be VorUNKNOWN.\n"));
    return call.status(add(annotation, kind, type, [&](Store& store, unsigned id) {
        return store.setDouble(id, value) && store.setUnits(id, unsigned(unit));
    }));
}

template <class Type>
int getMeasure(const VorPMIAnnotation& annotation, const char* method, const Kind& kind, Type type,
               double& value, VorUnits& unit) {
    // Cleared before anything can fail, so that a caller who ignores the status finds 0 and
    // VorUNKNOWN and not leftovers from an earlier call.
    value = 0;
    unit = VorUNKNOWN;
    Call call(&annotation, annotation.className, method);
    if (call) {
        call.in("type", type);
        call.out(kind.word, value);
        call.out("unit", unit);
    }
    return call.status(get(annotation, kind, type, [&](const Store& store, unsigned id) {
        if (!store.getDouble(id, value)) return false;
        // The unit is optional on reading: a value stored without one still counts as found, with
        // unit left at VorUNKNOWN and a result of 1.
        if (unsigned stored = 0; store.getUnits(id, stored)) unit = VorUnits(stored);
        return true;
    }));
}

void pointIn(Call& call, double x, double y, double z) {
    call.in("x", x);
    call.in("y", y);
    call.in("z", z);
}

void pointOut(Call& call, double& x, double& y, double& z) {
    call.out("x", x);
    call.out("y", y);
    call.out("z", z);
}

} // namespace

int VorPMIAnnotation::addValidationLength(VorValidationLengthType type, double length, VorUnits unit) {
    return addMeasure(*this, "addValidationLength", lengths, type, length, unit);
}

int VorPMIAnnotation::getValidationLength(VorValidationLengthType type, double& length,
                                          VorUnits& unit) const {
    return getMeasure(*this, "getValidationLength", lengths, type, length, unit);
}

int VorPMIAnnotation::addValidationArea(VorValidationAreaType type, double area, VorUnits unit) {
    return addMeasure(*this, "addValidationArea", areas, type, area, unit);
}

int VorPMIAnnotation::getValidationArea(VorValidationAreaType type, double& area, VorUnits& unit) const {
    return getMeasure(*this, "getValidationArea", areas, type, area, unit);
}

int VorPMIAnnotation::addValidationCentroid(VorValidationCentroidType type, double x, double y, double z) {
    Call call(this, className, "addValidationCentroid");
    if (call) {
        call.in("type", type);
        pointIn(call, x, y, z);
    }
    return call.status(
        add(*this, centroids, type, [&](Store& store, unsigned id) { return store.setPoint(id, x, y, z); }));
}

int VorPMIAnnotation::getValidationCentroid(VorValidationCentroidType type, double& x, double& y,
                                            double& z) const {
    x = y = z = 0;
    Call call(this, className, "getValidationCentroid");
    if (call) {
        call.in("type", type);
        pointOut(call, x, y, z);
    }
    return call.status(get(*this, centroids, type,
                           [&](const Store& store, unsigned id) { return store.getPoint(id, x, y, z); }));
}

int VorPMIAnnotation::addValidationOrigin(VorValidationOriginType type, double x, double y, double z) {
    Call call(this, className, "addValidationOrigin");
    if (call) {
        call.in("type", type);
        pointIn(call, x, y, z);
    }
    // Uses addPoint where the centroid uses setPoint, because one origin type can hold several
    // points, which are counted by numValidationOrigins and read by index.
    return call.status(
        add(*this, origins, type, [&](Store& store, unsigned id) { return store.addPoint(id, x, y, z); }));
}

int VorPMIAnnotation::numValidationOrigins(VorValidationOriginType type, int& number) const {
    number = 0;
    Call call(this, className, "numValidationOrigins");
    if (call) {
        call.in("type", type);
        call.out("number", number);
    }
    const Store* store = storeOf(*this);
    // Doesn't go through get, since having no origins is an answer and not a failure: without a
    // store, an id or points the number stays 0, no warning is posted and the result is still 1.
    if (unsigned id = 0, count = 0; store && origins.idOf(type, id) && store->numPoints(id, count))
        number = int(count);
    return call.status(1);
}

int VorPMIAnnotation::getValidationOrigin(VorValidationOriginType type, int index, double& x, double& y,
                                          double& z) const {
    x = y = z = 0;
    Call call(this, className, "getValidationOrigin");
    if (call) {
        call.in("type", type);
        call.in("index", index);
        pointOut(call, x, y, z);
    }
    return call.status(get(*this, origins, type, [&](const Store& store, unsigned id) {
        return store.getPoint(id, index, x, y, z);
    }));
}

int VorPMIAnnotation::addValidationString(const VorString& unicodeString) {
    Call call(this, className, "addValidationString");
    if (call) call.in("unicodeString", unicodeString);
    // Tested before add runs, so an empty string is reported as such even when the owning node has
    // no validation version either.
    if (unicodeString.isEmpty()) return call.status(refuse(strings, "UnicodeString should not be empty.\n"));
    // The 0 only fills the type parameter, which the idOf of strings ignores.
    return call.status(add(*this, strings, 0,
                           [&](Store& store, unsigned id) { return store.setString(id, unicodeString); }));
}

int VorPMIAnnotation::getValidationString(VorString& unicodeString) const {
    unicodeString = VorString();
    Call call(this, className, "getValidationString");
    if (call) call.out("unicodeString", unicodeString);
    return call.status(get(*this, strings, 0, [&](const Store& store, unsigned id) {
        return store.getString(id, unicodeString);
    }));
}
