/*
 * Keeps the positions of a centerline as indexed entries, each a point with a visibility, in the
 * table that Access opens. Adding journals its arguments and writes the entry itself, while the
 * other methods leave the whole call to Access.
 */
#include <quill/pmi/VorPMICenterline.h>

#include <quill/pmi/views/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMICenterline.inc>

int VorPMICenterline::addPosition(double x, double y, double z, VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(add, VorPMICenterline, Position);
    if (Call& call = access.call) {
        call.in("visibility", visibility);
        call.in("x,", x);
        call.in("y,", y);
        call.in("z,", z);
    }
    // The order matters: openNext must succeed before key() and table() are used, and the entry is
    // written to the place it has opened.
    return access.status(access.openNext() && access.table().setKeyValue(access.key(), x, y, z, visibility));
}

int VorPMICenterline::numPosition(int& number) const {
    return ACCESS(num, VorPMICenterline, Position).count(number);
}

int VorPMICenterline::getPosition(int index, double& x, double& y, double& z) const {
    return ACCESS(get, VorPMICenterline, Position, index).get(x, y, z);
}

int VorPMICenterline::setPosition(int index, double x, double y, double z,
                                  VorPMIPropertyVisibility visibility) {
    return ACCESS(set, VorPMICenterline, Position, index).set(x, y, z, visibility);
}

int VorPMICenterline::unsetPosition(int index) {
    return ACCESS(unset, VorPMICenterline, Position, index).unset();
}
