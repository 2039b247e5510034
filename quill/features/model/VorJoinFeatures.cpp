/*
 * Stores and returns the simple shapes that stand for welds: a triangle strip set for an arc weld
 * and a parametric symbol for a discrete join. The setters check their arguments first and touch
 * the state only when all is accepted, so a refused call leaves the earlier shape in place. The
 * getters write their outputs before they decide on success, so callers must look at the status
 * before they use the values.
 */
#include <quill/features/VorArcWeldFeature.h>
#include <quill/features/VorDiscreteJoinFeature.h>
#include <quill/features/model/Calls.h>
#include <quill/features/model/VorFeatureImpl.h>

#include <cmath>

// The shapes by which viewers show seams and spots.

using namespace quill;
using namespace quill::features;

int VorArcWeldFeature::setLightweightRepresentation(VorTriStripSet* triStripSet) {
    Call call(this, className, "setLightweightRepresentation");
    if (call) call.in("triStripSet", triStripSet);
    if (!triStripSet) {
        const char* const heading = "VorArcWeldFeature::setLightweightRepresentation( )\n";
        post(VorInfo::VorWARN, heading, "Invalid arguments passed to the function \n");
        return refuse(call, heading, "Failed to set 'TriStripSet'\n");
    }
    // The state holds the set through an entity pointer, and a later call replaces it.
    stateOf<VorArcWeldFeatureImpl>(*this).lightweight = triStripSet;
    return call.status(1);
}

int VorArcWeldFeature::getLightweightRepresentation(VorTriStripSet*& triStripSet) const {
    Call call(this, className, "getLightweightRepresentation");
    if (call) call.out("triStripSet", triStripSet);
    // Null here means that no set was ever stored, since the setter refuses null. The caller's
    // pointer is overwritten in that case too.
    triStripSet = stateOf<VorArcWeldFeatureImpl>(*this).lightweight;
    if (triStripSet) return call.status(1);
    const char* const heading = "VorArcWeldFeature::getLightweightRepresentation( )\n";
    post(VorInfo::VorWARN, heading, "Cannot get light weight representation for the Arc weld feature\n");
    return refuse(call, heading, "Failed to get 'TriStripSet'\n");
}

int VorDiscreteJoinFeature::setWeldSymbol(VorSymbolType type, double radius, double height,
                                          unsigned int numberPrismSides) {
    Call call(this, className, "setWeldSymbol");
    if (call) {
        call.in("type", type);
        call.in("radius", radius);
        call.in("height", height);
        call.in("numberPrismSides", numberPrismSides);
    }
    const char* const heading = "VorDiscreteJoinFeature::setWeldSymbol( )\n";
    if (type == VorSYMBOLTYPE_UNSET)
        return refuse(call, heading, "Cannot set symbol to VorSYMBOLTYPE_UNSET\n");
    if (std::abs(radius) < 1e-10) return refuse(call, heading, "Radius must be greater then 0\n");
    // A sphere is described by its radius alone, so its height isn't checked and may be 0. The
    // other types need one.
    if (type != VorSYMBOLTYPE_SPHERE && std::abs(height) < 1e-10)
        return refuse(call, heading, "Height must be greater then 0\n");
    // Too few sides are corrected, not refused: a prism asked for with 2 sides is stored with 3,
    // and the call still returns 1. For other types the count is stored as given.
    if (type == VorSYMBOLTYPE_PRISM && numberPrismSides < 3) {
        post(VorInfo::VorWARN, "VorDiscreteJoinFeature::setWeldSymbolBasePolyNumSides( )\n",
             "Cannot set NumberPrismSides less than 3, symbol will have 3 sides \n");
        numberPrismSides = 3;
    }
    stateOf<VorDiscreteJoinFeatureImpl>(*this).symbol = {type, radius, height, numberPrismSides};
    return call.status(1);
}

int VorDiscreteJoinFeature::getWeldSymbol(VorSymbolType& type, double& radius, double& height) const {
    Call call(this, className, "getWeldSymbol");
    if (call) {
        call.out("type", type);
        call.out("radius", radius);
        call.out("height", height);
    }
    // Takes the side count that this overload has no room for. The longer overload does the work
    // and supplies the status, so both fail alike.
    unsigned sides = 0;
    return call.status(getWeldSymbol(type, radius, height, sides));
}

int VorDiscreteJoinFeature::getWeldSymbol(VorSymbolType& type, double& radius, double& height,
                                          unsigned int& numberPrismSides) const {
    Call call(this, className, "getWeldSymbol");
    if (call) {
        call.out("type", type);
        call.out("radius", radius);
        call.out("height", height);
        call.out("numberPrismSides", numberPrismSides);
    }
    const WeldSymbol& symbol = stateOf<VorDiscreteJoinFeatureImpl>(*this).symbol;
    // If no symbol was set, these are the defaults of WeldSymbol: the unset type, radius 0, height
    // 0 and 3 sides.
    type = symbol.type;
    radius = symbol.radius;
    height = symbol.height;
    numberPrismSides = symbol.sides;
    if (type == VorSYMBOLTYPE_UNSET)
        return refuse(call, "VorDiscreteJoinFeature::getWeldSymbol( )\n", "Failed to get symbol\n");
    return call.status(1);
}
