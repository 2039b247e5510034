/*
 * Gives notes and markings their methods, of which the coordinate system of a coordinate note is
 * written out by hand. It is stored as three points under one key with the suffixes .origin,
 * .xaxis and .zaxis, which set, get and unset must spell alike.
 */
#include <quill/pmi/VorPMIAttributeNote.h>
#include <quill/pmi/VorPMIBundleDressingNote.h>
#include <quill/pmi/VorPMICoordinateNote.h>
#include <quill/pmi/VorPMIeMarking.h>
#include <quill/pmi/views/SharedRows.h>

// Notes whose text a viewer composes from values, and markings.

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIAttributeNote.inc>
#include <quill/pmi/annotations/VorPMIBundleDressingNote.inc>
#include <quill/pmi/annotations/VorPMICoordinateNote.inc>
#include <quill/pmi/annotations/VorPMIeMarking.inc>

int VorPMICoordinateNote::getCoordinateSystem(double origin[3], double xAxis[3], double zAxis[3]) const {
    Access access = ACCESS(get, VorPMICoordinateNote, CoordinateSystem);
    const PointOutputs points(access.call, {{"origin", origin}, {"xAxis", xAxis}, {"zAxis", zAxis}});
    // A null array is refused before the table is opened, so no point is read into any of the
    // three.
    if (!points.complete) return access.fail(nullArray);
    if (!access.open()) return access.status(0);
    // Reading stops at the first point that is missing, and the system counts as found only when
    // all three are there.
    const bool found = readPoint(access.table(), access.key(".origin"), origin) &&
                       readPoint(access.table(), access.key(".xaxis"), xAxis) &&
                       readPoint(access.table(), access.key(".zaxis"), zAxis);
    return found ? access.status(1) : access.fail();
}

int VorPMICoordinateNote::setCoordinateSystem(const double origin[3], const double xAxis[3],
                                              const double zAxis[3], VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMICoordinateNote, CoordinateSystem);
    // The arrays are checked together before the first write, so a null zAxis can't leave a new
    // origin behind.
    if (!beginInputs(access.call, {{"origin", origin}, {"xAxis", xAxis}, {"zAxis", zAxis}}))
        return access.fail(nullArray);
    return access.status(access.open() &&
                         writePoint(access.table(), access.key(".origin"), origin, visibility) &&
                         writePoint(access.table(), access.key(".xaxis"), xAxis, visibility) &&
                         writePoint(access.table(), access.key(".zaxis"), zAxis, visibility));
}

int VorPMICoordinateNote::unsetCoordinateSystem() {
    return ACCESS(unset, VorPMICoordinateNote, CoordinateSystem).unsetParts({".origin", ".xaxis", ".zaxis"});
}
