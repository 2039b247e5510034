/*
 * Keeps the CAD properties of one owner in tables by type of value, each looked up by the number
 * that propertyId gives a key. Mass units, force units and moments of inertia have fields of their
 * own, and their methods refuse any other number. The table setters take any number as it comes,
 * so a value is found again only through the getter of the same type. Getters clear their output
 * when nothing is stored.
 */
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>

using Store = _VorCADPropertyStore;

// Looks through the tables in turn, since a number alone does not say which type of value was
// stored under it.
bool Store::hasProperty(const JtString& key) const {
    const unsigned id = propertyId(key);
    switch (id) {
    case massUnits:
        // 0 stands for units that were never set, so setting 0 takes them away again.
        return _massUnits != 0;
    case forceUnits:
        return _forceUnits != 0;
    case momentOfInertia:
        // The list has six values once setMomentOfInertia has run, so moments that are all zero
        // still count as set.
        return _inertia.size() == 6;
    case childInstanceCount:
    case notionalSolidCentroid:
        return false; // only an assembly itself says whether it has them
    default:
        return _counts.find(id) || _doubles.find(id) || _points.find(id) || _texts.find(id) ||
               _pointLists.find(id);
    }
}

bool Store::setCount(unsigned id, unsigned count) {
    _counts[id] = count;
    return true;
}

// The answer tells a stored 0 from a missing count, as count is 0 in both cases.
bool Store::getCount(unsigned id, unsigned& count) const {
    const unsigned* stored = _counts.find(id);
    count = stored ? *stored : 0;
    return stored;
}

bool Store::setDouble(unsigned id, double value) {
    _doubles[id] = value;
    return true;
}

bool Store::getDouble(unsigned id, double& value) const {
    const double* stored = _doubles.find(id);
    value = stored ? *stored : 0.0;
    return stored;
}

bool Store::setPoint(unsigned id, double x, double y, double z) {
    _points[id] = {x, y, z};
    return true;
}

bool Store::getPoint(unsigned id, double& x, double& y, double& z) const {
    const Point* stored = _points.find(id);
    const Point point = stored ? *stored : Point{};
    x = point[0];
    y = point[1];
    z = point[2];
    return stored;
}

bool Store::setUnits(unsigned id, unsigned unit) {
    _units[id] = unit;
    return true;
}

bool Store::getUnits(unsigned id, unsigned& unit) const {
    const unsigned* stored = _units.find(id);
    unit = stored ? *stored : 0;
    return stored;
}

bool Store::setString(unsigned id, const JtString& text) {
    _texts[id] = text;
    return true;
}

bool Store::setString(unsigned id, const VorString& text) { return setString(id, quill::core(text)); }

const JtString& Store::getString(unsigned id) const {
    // Gives the returned reference something lasting to refer to when no text is stored.
    static const JtString none;
    const JtString* stored = _texts.find(id);
    return stored ? *stored : none;
}

bool Store::getString(unsigned id, VorString& text) const {
    text = quill::toVorString(getString(id));
    // Asks the table again, because a stored text may itself be empty.
    return _texts.find(id);
}

// Appends, where setPoint replaces: two calls with one number leave two points, at the indexes 0
// and 1.
bool Store::addPoint(unsigned id, double x, double y, double z) {
    _pointLists[id].push_back({x, y, z});
    return true;
}

// True even without a list; the count is then 0.
bool Store::numPoints(unsigned id, unsigned& count) const {
    const std::vector<Point>* list = _pointLists.find(id);
    count = list ? unsigned(list->size()) : 0;
    return true;
}

bool Store::getPoint(unsigned id, int index, double& x, double& y, double& z) const {
    const std::vector<Point>* list = _pointLists.find(id);
    // The list is tested before its size is read. With two points, the indexes -1 and 2 both give
    // zeros and false.
    const bool found = list && index >= 0 && std::size_t(index) < list->size();
    const Point point = found ? (*list)[index] : Point{};
    x = point[0];
    y = point[1];
    z = point[2];
    return found;
}

bool Store::setMassUnits(unsigned id, unsigned unit) {
    if (id != massUnits) return false;
    _massUnits = unit;
    return true;
}

bool Store::getMassUnits(unsigned id, unsigned& unit) const {
    unit = id == massUnits ? _massUnits : 0;
    return unit != 0;
}

bool Store::setForceUnits(unsigned id, unsigned unit) {
    if (id != forceUnits) return false;
    _forceUnits = unit;
    return true;
}

bool Store::getForceUnits(unsigned id, unsigned& unit) const {
    unit = id == forceUnits ? _forceUnits : 0;
    return unit != 0;
}

bool Store::setMomentOfInertia(unsigned id, double xx, double yy, double zz, double xy, double xz,
                               double yz) {
    if (id != momentOfInertia) return false;
    _inertia = {xx, yy, zz, xy, xz, yz};
    return true;
}

bool Store::getMomentOfInertia(unsigned id, double& xx, double& yy, double& zz, double& xy, double& xz,
                               double& yz) const {
    const bool found = id == momentOfInertia && _inertia.size() == 6;
    // The same order as in setMomentOfInertia; the two have to change together.
    double* const out[] = {&xx, &yy, &zz, &xy, &xz, &yz};
    for (int i = 0; i < 6; ++i) *out[i] = found ? _inertia[i] : 0.0;
    return found;
}

bool Store::setValidationVersion(int major, int minor) {
    setCount(versionMajor, unsigned(major));
    // A minor number below 1 is not written: after 8 and 0 on a new store, only the major key is
    // present, and getValidationVersion gives 8 and 0.
    if (minor >= 1) setCount(versionMinor, unsigned(minor));
    return true;
}

bool Store::getValidationVersion(int& major, int& minor) const {
    const unsigned* storedMajor = _counts.find(versionMajor);
    const unsigned* storedMinor = _counts.find(versionMinor);
    major = storedMajor ? int(*storedMajor) : 0;
    // A minor number counts only beside a major one; without it both come back as 0 and the answer
    // is false.
    minor = storedMajor && storedMinor ? int(*storedMinor) : 0;
    return storedMajor;
}
