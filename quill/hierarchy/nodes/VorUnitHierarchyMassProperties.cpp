/*
 * Gives typed access to the mass properties, units and CAD texts in a node's property store. The
 * public methods are thin: most pass a Measure or a store id to the shared helpers above them,
 * which journal the call, find the store and read or write one entry. Setters create the store on
 * demand, while getters leave a node without one as it is. Getters reset their outputs before they
 * look, so a failed call doesn't leave a caller's old numbers there.
 */
#include <quill/core/VorDebug.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/journal/Call.h>

#include <optional>

using quill::Call;
using Store = _VorCADPropertyStore;
using Method = VorUnitHierarchy::VorDeterminationMethod;

// Mass properties and CAD data of a node lie in its store, some of them twice: as the CAD system computed
// them and as somebody stated them. A node without any has no store.

namespace {

// The helpers are free functions, so they need the class name handed to the journal from here.
const char* const owner = VorUnitHierarchy::className;

// A property that is one number.
struct Measure {
    // These names go into the journal, so they must match the public method and its parameter.
    const char* setter;
    const char* getter;
    const char* parameter;
    // Both ids are the same where a property has a single value; the method then makes no
    // difference.
    Store::Id cad, asserted;
};
constexpr Measure surfaceArea{"setSurfaceArea", "getSurfaceArea", "area", Store::surfaceArea,
                              Store::assertedSurfaceArea};
constexpr Measure volumeMeasure{"setVolume", "getVolume", "volume", Store::volume, Store::assertedVolume};
constexpr Measure densityMeasure{"setDensity", "getDensity", "density", Store::density,
                                 Store::assertedDensity};
constexpr Measure massMeasure{"setMass", "getMass", "mass", Store::mass, Store::assertedMass};
constexpr Measure materialThickness{"setMaterialThickness", "getMaterialThickness", "thickness",
                                    Store::materialThickness, Store::materialThickness};
constexpr Measure youngsModulus{"setYoungsModulus", "getYoungsModulus", "YoungsModulus", Store::youngsModulus,
                                Store::youngsModulus};

Store::Id choose(std::optional<Method> method, Store::Id cad, Store::Id asserted) {
    // An empty optional equals no method, so a call without one gets the CAD entry, as does any
    // method other than the asserted one. For mass, asserted picks Store::assertedMass and the
    // rest Store::mass.
    return method == VorUnitHierarchy::VorDETERMINATION_ASSERTED ? asserted : cad;
}

// The store to write to; null, with a message, while the interface is switched off.
Store* storeOf(VorUnitHierarchy& node) {
    // The constness of the node picks between the two overloads. This one may read unread content
    // and create the store, so it must not be used for a mere query.
    _VorUnitHierarchy& units = *_VorUnitHierarchy::cast(&node);
    return units.ensureCADPropertyStore(true) ? units.cadPropertyStore() : nullptr;
}
const Store* storeOf(const VorUnitHierarchy& node) {
    // Null here simply means that nothing was ever stored, and no message is posted.
    return _VorUnitHierarchy::cast(&node)->cadPropertyStore();
}

int set(VorUnitHierarchy& node, const Measure& measure, double value, std::optional<Method> method = {}) {
    Call call(&node, owner, measure.setter);
    if (call) {
        call.in(measure.parameter, value);
        if (method) call.in("method", *method);
    }
    Store* store = storeOf(node);
    // Without a store the status is 0 and the value is dropped.
    return call.status(store && store->setDouble(choose(method, measure.cad, measure.asserted), value));
}

int get(const VorUnitHierarchy& node, const Measure& measure, double& value,
        std::optional<Method> method = {}) {
    Call call(&node, owner, measure.getter);
    if (call) {
        call.out(measure.parameter, value);
        if (method) call.in("method", *method);
    }
    // A node without a store thus gives 0.0 with status 0; the status is what tells this from a
    // stored zero.
    value = 0.0;
    const Store* store = storeOf(node);
    return call.status(store && store->getDouble(choose(method, measure.cad, measure.asserted), value));
}

int setText(VorUnitHierarchy& node, const char* setter, const char* parameter, Store::Id id,
            const VorString& text) {
    Call call(&node, owner, setter);
    if (call) call.in(parameter, text);
    // Checked before storeOf(), so an empty text neither creates a store nor clears an entry that
    // is there.
    if (text.isEmpty()) return call.status(0);
    Store* store = storeOf(node);
    return call.status(store && store->setString(id, text));
}

int getText(const VorUnitHierarchy& node, const char* getter, const char* parameter, Store::Id id,
            VorString& text) {
    Call call(&node, owner, getter);
    if (call) call.out(parameter, text);
    text.clear();
    const Store* store = storeOf(node);
    return call.status(store && store->getString(id, text));
}

// A unit that was never set is unit 0, which is an answer like any other unless the interface is switched
// off.
template <class Unit>
int getUnit(const VorUnitHierarchy& node, const char* getter, const char* parameter, Unit& unit,
            bool (Store::*get)(unsigned, unsigned&) const, Store::Id id) {
    Call call(&node, owner, getter);
    if (call) call.out(parameter, unit);
    // The code starts at 0 because it is also the answer for a node without a store.
    unsigned code = 0;
    const Store* store = storeOf(node);
    // With a store, its getter decides. Without one, the result is 1 and unit 0 as long as the
    // switch isn't 0, and 0 when it is, so these getters differ from get(), which fails whenever
    // the store is missing.
    const bool ok = store ? (store->*get)(id, code) : !_VorDebug::testOption(_VorDebug::VorCAD_PROPERTIES, 0);
    // Written even when the status is 0, so the caller's variable changes in any case.
    unit = Unit(code);
    return call.status(ok);
}

} // namespace

int VorUnitHierarchy::setSurfaceArea(double area, Method method) {
    // The CAD and the asserted value are separate entries: setting one leaves the other alone, and
    // a getter doesn't fall back from one to the other.
    return set(*this, surfaceArea, area, method);
}
int VorUnitHierarchy::getSurfaceArea(double& area, Method method) const {
    return get(*this, surfaceArea, area, method);
}
int VorUnitHierarchy::setVolume(double volume, Method method) {
    return set(*this, volumeMeasure, volume, method);
}
int VorUnitHierarchy::getVolume(double& volume, Method method) const {
    return get(*this, volumeMeasure, volume, method);
}
int VorUnitHierarchy::setDensity(double density, Method method) {
    return set(*this, densityMeasure, density, method);
}
int VorUnitHierarchy::getDensity(double& density, Method method) const {
    return get(*this, densityMeasure, density, method);
}
int VorUnitHierarchy::setMass(double mass, Method method) { return set(*this, massMeasure, mass, method); }
int VorUnitHierarchy::getMass(double& mass, Method method) const {
    return get(*this, massMeasure, mass, method);
}
int VorUnitHierarchy::setMaterialThickness(double thickness) {
    // No method is passed on, and both ids of this measure are equal in any case.
    return set(*this, materialThickness, thickness);
}
int VorUnitHierarchy::getMaterialThickness(double& thickness) const {
    return get(*this, materialThickness, thickness);
}
int VorUnitHierarchy::setYoungsModulus(double YoungsModulus) {
    return set(*this, youngsModulus, YoungsModulus);
}
int VorUnitHierarchy::getYoungsModulus(double& YoungsModulus) const {
    return get(*this, youngsModulus, YoungsModulus);
}

int VorUnitHierarchy::setCADPartName(const VorString& name) {
    return setText(*this, "setCADPartName", "name", Store::cadPartName, name);
}
int VorUnitHierarchy::getCADPartName(VorString& name) const {
    return getText(*this, "getCADPartName", "name", Store::cadPartName, name);
}
int VorUnitHierarchy::setCADSource(const VorString& source) {
    return setText(*this, "setCADSource", "source", Store::cadSource, source);
}
int VorUnitHierarchy::getCADSource(VorString& source) const {
    return getText(*this, "getCADSource", "source", Store::cadSource, source);
}

int VorUnitHierarchy::setMassUnits(VorMassUnits massUnit) {
    Call call(this, className, "setMassUnits");
    if (call) call.in("massUnit", massUnit);
    Store* store = storeOf(*this);
    // The enum is stored as its plain number, and getUnit() turns it back by a cast, so
    // renumbering the enum would change the meaning of stored values.
    return call.status(store && store->setMassUnits(Store::massUnits, unsigned(massUnit)));
}

int VorUnitHierarchy::getMassUnits(VorMassUnits& massUnit) const {
    // The store has a getter for each sort of unit, so the one to use is passed as a member
    // pointer; the type of unit settles the template.
    return getUnit(*this, "getMassUnits", "massUnit", massUnit, &Store::getMassUnits, Store::massUnits);
}

int VorUnitHierarchy::setForceUnits(VorForceUnits forceUnit) {
    Call call(this, className, "setForceUnits");
    if (call) call.in("forceUnit", forceUnit);
    Store* store = storeOf(*this);
    return call.status(store && store->setForceUnits(Store::forceUnits, unsigned(forceUnit)));
}

int VorUnitHierarchy::getForceUnits(VorForceUnits& forceUnit) const {
    return getUnit(*this, "getForceUnits", "forceUnit", forceUnit, &Store::getForceUnits, Store::forceUnits);
}

int VorUnitHierarchy::setCenterOfGravity(double x, double y, double z, Method method) {
    Call call(this, className, "setCenterOfGravity");
    if (call) {
        call.in("x", x);
        call.in("y", y);
        call.in("z", z);
        call.in("method", method);
    }
    Store* store = storeOf(*this);
    // A point doesn't fit into a Measure, which is for one number, so the choice between the two
    // entries is made here. The getter has to choose in the same way to find what was set.
    const Store::Id id = choose(method, Store::centerOfGravity, Store::assertedCenterOfGravity);
    return call.status(store && store->setPoint(id, x, y, z));
}

int VorUnitHierarchy::getCenterOfGravity(double& x, double& y, double& z, Method method) const {
    Call call(this, className, "getCenterOfGravity");
    if (call) {
        call.out("x", x);
        call.out("y", y);
        call.out("z", z);
        call.in("method", method);
    }
    // Cleared before the store is asked, so a node without one reports the origin with status 0.
    x = y = z = 0.0;
    const Store* store = storeOf(*this);
    const Store::Id id = choose(method, Store::centerOfGravity, Store::assertedCenterOfGravity);
    return call.status(store && store->getPoint(id, x, y, z));
}

// There is one entry for all six numbers and no asserted twin, hence no method parameter.
int VorUnitHierarchy::setMomentOfInertia(double xx, double yy, double zz, double xy, double xz, double yz) {
    Call call(this, className, "setMomentOfInertia");
    if (call) {
        call.in("xx", xx);
        call.in("yy", yy);
        call.in("zz", zz);
        call.in("xy", xy);
        call.in("xz", xz);
        call.in("yz", yz);
    }
    Store* store = storeOf(*this);
    // The order is the three diagonal terms, then xy, xz, yz. All six are doubles, so the compiler
    // won't notice a swap; the getter must use the same order.
    return call.status(store && store->setMomentOfInertia(Store::momentOfInertia, xx, yy, zz, xy, xz, yz));
}

int VorUnitHierarchy::getMomentsOfInertia(double& xx, double& yy, double& zz, double& xy, double& xz,
                                          double& yz) const {
    Call call(this, className, "getMomentsOfInertia");
    if (call) {
        call.out("xx", xx);
        call.out("yy", yy);
        call.out("zz", zz);
        call.out("xy", xy);
        call.out("xz", xz);
        call.out("yz", yz);
    }
    // As with the other getters, all outputs are zero unless the store fills them.
    xx = yy = zz = xy = xz = yz = 0.0;
    const Store* store = storeOf(*this);
    return call.status(store && store->getMomentOfInertia(Store::momentOfInertia, xx, yy, zz, xy, xz, yz));
}
