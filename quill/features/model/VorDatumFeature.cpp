/*
 * Stores and returns the control directions and the section plane of a datum feature. Each is set
 * and replaced as a whole and is absent until then. The getters write their outputs even when
 * nothing is stored, and only then refuse, so a caller finds zeros or an empty section rather than
 * old contents.
 */
#include <quill/features/VorDatumFeature.h>

#include <quill/features/model/Calls.h>
#include <quill/features/model/VorFeatureImpl.h>

using namespace quill;
using namespace quill::features;

int VorDatumFeature::setControlDirections(int controlsX, int controlsY, int controlsZ) {
    Call call(this, className, "setControlDirections");
    if (call) {
        call.in("controlsX", controlsX);
        call.in("controlsY", controlsY);
        call.in("controlsZ", controlsZ);
    }
    // Any number but 0 counts as controlled, so 2, 0, -1 is read back as 1, 0, 1.
    stateOf<VorDatumFeatureImpl>(*this).controls = {controlsX != 0, controlsY != 0, controlsZ != 0};
    return call.status(1);
}

int VorDatumFeature::getControlDirections(int& controlsX, int& controlsY, int& controlsZ) const {
    Call call(this, className, "getControlDirections");
    if (call) {
        call.out("controlsX", controlsX);
        call.out("controlsY", controlsY);
        call.out("controlsZ", controlsZ);
    }
    const auto& controls = stateOf<VorDatumFeatureImpl>(*this).controls;
    // The test of the optional comes before the access, which makes all three 0 while nothing is
    // set.
    controlsX = controls && (*controls)[0];
    controlsY = controls && (*controls)[1];
    controlsZ = controls && (*controls)[2];
    if (!controls)
        return refuse(call, "VorDatumFeature::getControlDirections( )\n",
                      "Failed to get control directions\n");
    return call.status(1);
}

int VorDatumFeature::setSectionPlane(const VorString& name, const double origin[3], const double xAxis[3],
                                     const double zAxis[3]) {
    Call call(this, className, "setSectionPlane");
    if (call) {
        call.in("name", name);
        call.array("origin", 3, origin);
        call.array("xAxis", 3, xAxis);
        call.array("zAxis", 3, zAxis);
    }
    // The three arrays are required together. The test stands before the assignment, so a refused
    // call leaves an earlier section as it was.
    if (!origin || !xAxis || !zAxis)
        return refuse(call, "VorDatumFeature::setSectionPlane( )\n", "Failed to set section details\n");
    stateOf<VorDatumFeatureImpl>(*this).section = {name, tripleOf(origin), tripleOf(xAxis), tripleOf(zAxis)};
    return call.status(1);
}

int VorDatumFeature::getSectionPlane(VorString& name, double origin[3], double xAxis[3],
                                     double zAxis[3]) const {
    Call call(this, className, "getSectionPlane");
    if (call) {
        call.out("name", name);
        call.outArray("origin", 3, origin);
        call.outArray("xAxis", 3, xAxis);
        call.outArray("zAxis", 3, zAxis);
    }
    const auto& stored = stateOf<VorDatumFeatureImpl>(*this).section;
    // A default section stands in for a missing one, so that the copies below need no case of
    // their own. The stored optional is still what decides between success and refusal.
    const SectionPlane section = stored.value_or(SectionPlane());
    name = section.name;
    copyOut(section.origin, origin);
    copyOut(section.xAxis, xAxis);
    copyOut(section.zAxis, zAxis);
    if (!stored)
        return refuse(call, "VorDatumFeature::getSectionPlane( )\n", "Failed to get section details\n");
    return call.status(1);
}
