/*
 * Builds line and spot welds from their .inc files, gives each a setPMIType with its own type
 * codes, and implements the surface finish of a line weld. The finish is a sub-entity of the weld,
 * so adding, getting and unsetting it all work on the weld's list of sub-entities. The three calls
 * share the row declared with ROW.
 */
#include <quill/pmi/VorPMIDimensionText.h>
#include <quill/pmi/VorPMILineWeld.h>
#include <quill/pmi/VorPMISpotWeld.h>
#include <quill/pmi/VorPMISurfaceFinish.h>
#include <quill/pmi/VorPMITextFormat.h>
#include <quill/pmi/annotations/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMILineWeld.inc>
#include <quill/pmi/annotations/VorPMISpotWeld.inc>

int VorPMISpotWeld::setPMIType(int type, const VorString& name) {
    return pmi::setPMIType(*this, className, type, name, {4, 24, 32, 40, 64});
}

int VorPMILineWeld::setPMIType(int type, const VorString& name) {
    return pmi::setPMIType(*this, className, type, name, {8, 16, 17, 18, 20, 33, 34, 36});
}

ROW(VorPMILineWeld, SurfaceFinish, .key = "SurfaceFinish",
    .fails = {.get = "{name}( )Lineweld does not have an incorporated SurfaceFinish\n"})

int VorPMILineWeld::addSurfaceFinish(VorPMISurfaceFinish*& finish) {
    Access access = ACCESS(add, VorPMILineWeld, SurfaceFinish);
    if (access.call) access.call.out("SurfaceFinish", finish);
    finish = nullptr;
    if (!access.open()) return access.status(0);
    // Keeps a weld to one finish: a second add fails, returns a null pointer and leaves the first
    // in place. Getting and unsetting rely on this when they use place 0.
    if (getImpl()->numSubEntities() > 0)
        return access.fail("{name}( )Lineweld already has an incorporated SurfaceFinish\n");
    VorPMIEntity* made = nullptr;
    const int ok = getImpl()->addSubEntity(made);
    finish = static_cast<VorPMISurfaceFinish*>(made);
    return access.status(ok);
}

int VorPMILineWeld::getSurfaceFinish(VorPMISurfaceFinish*& finish) const {
    Access access = ACCESS(get, VorPMILineWeld, SurfaceFinish);
    if (access.call) access.call.out("SurfaceFinish", finish);
    finish = nullptr;
    // A weld without an implementation and one without a finish fail alike, with the pointer
    // already cleared.
    if (!getImpl() || getImpl()->numSubEntities() == 0) return access.fail();
    VorPMIEntity* found = nullptr;
    const int ok = getImpl()->getSubEntity(0, found);
    finish = static_cast<VorPMISurfaceFinish*>(found);
    return access.status(ok);
}

int VorPMILineWeld::unsetSurfaceFinish() {
    Access access = ACCESS(unset, VorPMILineWeld, SurfaceFinish);
    return access.status(access.open() && getImpl()->unsetSubEntity(0));
}
