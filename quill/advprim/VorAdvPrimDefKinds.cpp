/*
 * Forwards the public calls of the definition kinds to their shared _VorAdvPrimDef part. A setter
 * passes its own name, which set() looks up in the kind's table to learn where the value belongs,
 * so a renamed setter needs its table entry changed too. getInternals() lists its outputs as
 * origin, axes, then numbers in table order; two swapped scalars would still compile and give
 * wrong answers. capped, profile and loopList travel separately, by name. VorAdvPrimNullDef is the
 * exception and writes its single output itself.
 */
#include <quill/advprim/VorAdvPrimAreaDef.h>
#include <quill/advprim/VorAdvPrimBoxDef.h>
#include <quill/advprim/VorAdvPrimConeDef.h>
#include <quill/advprim/VorAdvPrimCylinderDef.h>
#include <quill/advprim/VorAdvPrimCylinderPipeDef.h>
#include <quill/advprim/VorAdvPrimDiskDef.h>
#include <quill/advprim/VorAdvPrimExtrudedAreaDef.h>
#include <quill/advprim/VorAdvPrimExtrudedProfileDef.h>
#include <quill/advprim/VorAdvPrimNullDef.h>
#include <quill/advprim/VorAdvPrimRevolvedAreaDef.h>
#include <quill/advprim/VorAdvPrimRevolvedProfileDef.h>
#include <quill/advprim/VorAdvPrimRingDef.h>
#include <quill/advprim/VorAdvPrimSphereDef.h>
#include <quill/advprim/VorAdvPrimTorusDef.h>
#include <quill/advprim/VorAdvPrimTorusPipeDef.h>
#include <quill/advprim/_VorAdvPrimDef.h>
#include <quill/journal/Call.h>

// The calls of each kind of definition. What they accept and how they are journaled stands in DefKinds.cpp.

namespace {

// Takes a const pointer yet answers a writable part, so the setters and the const getInternals()
// can share it.
_VorAdvPrimDef& def(const VorAdvPrimDef* self) { return _VorAdvPrimDef::of(*self); }

} // namespace

// A null vector is refused with 0. The top origin fills _values[0] to [2], ahead of the four
// sizes.
int VorAdvPrimBoxDef::setTopOrigin(const double topOrigin[3]) {
    return def(this).set("setTopOrigin", {topOrigin});
}
// The address of a parameter is never null, so a scalar can be refused only by its field's
// accepts().
int VorAdvPrimBoxDef::setXBaseSize(double xBaseSize) { return def(this).set("setXBaseSize", {&xBaseSize}); }
int VorAdvPrimBoxDef::setYBaseSize(double yBaseSize) { return def(this).set("setYBaseSize", {&yBaseSize}); }
int VorAdvPrimBoxDef::setXTopSize(double xTopSize) { return def(this).set("setXTopSize", {&xTopSize}); }
// Its offset is 3 + 1 + 1 + 1 = 6, past the top origin and three sizes.
int VorAdvPrimBoxDef::setYTopSize(double yTopSize) { return def(this).set("setYTopSize", {&yTopSize}); }
// Goes round set(), because the flag isn't one of the numbers in _values.
int VorAdvPrimBoxDef::setIsCapped(int capped) { return def(this).setIsCapped(capped); }
int VorAdvPrimBoxDef::getInternals(double origin[3], double xAxis[3], double zAxis[3], double topOrigin[3],
                                   double& xBaseSize, double& yBaseSize, double& xTopSize, double& yTopSize,
                                   int& capped) const {
    // Eight pointers for eight visits: three for the frame, the top origin and four sizes. With
    // one too few, the shared code would read past the end of the list.
    return def(this).getInternals(
        {origin, xAxis, zAxis, topOrigin, &xBaseSize, &yBaseSize, &xTopSize, &yTopSize}, {.capped = &capped});
}

// Radius, semi-angle and height have a field each, so set() checks a new value by itself and not
// against the other two.
int VorAdvPrimConeDef::setRadius(double radius) { return def(this).set("setRadius", {&radius}); }
int VorAdvPrimConeDef::setSemiAngle(double semiAngle) { return def(this).set("setSemiAngle", {&semiAngle}); }
int VorAdvPrimConeDef::setHeight(double height) { return def(this).set("setHeight", {&height}); }
int VorAdvPrimConeDef::setIsCapped(int capped) { return def(this).setIsCapped(capped); }
int VorAdvPrimConeDef::getInternals(double origin[3], double xAxis[3], double zAxis[3], double& radius,
                                    double& semiAngle, double& height, int& capped) const {
    return def(this).getInternals({origin, xAxis, zAxis, &radius, &semiAngle, &height}, {.capped = &capped});
}

int VorAdvPrimSphereDef::setRadius(double radius) { return def(this).set("setRadius", {&radius}); }
// Start and end angle are separate fields that set() doesn't compare, so they can be set in either
// order.
int VorAdvPrimSphereDef::setStartAngle(double startAngle) {
    return def(this).set("setStartAngle", {&startAngle});
}
int VorAdvPrimSphereDef::setEndAngle(double endAngle) { return def(this).set("setEndAngle", {&endAngle}); }
int VorAdvPrimSphereDef::setIsCapped(int capped) { return def(this).setIsCapped(capped); }
int VorAdvPrimSphereDef::getInternals(double origin[3], double xAxis[3], double zAxis[3], double& radius,
                                      double& startAngle, double& endAngle, int& capped) const {
    return def(this).getInternals({origin, xAxis, zAxis, &radius, &startAngle, &endAngle},
                                  {.capped = &capped});
}

// Stored at _values[0], with the height next to it at _values[1].
int VorAdvPrimCylinderDef::setRadius(double radius) { return def(this).set("setRadius", {&radius}); }
int VorAdvPrimCylinderDef::setHeight(double height) { return def(this).set("setHeight", {&height}); }
int VorAdvPrimCylinderDef::setIsCapped(int capped) { return def(this).setIsCapped(capped); }
int VorAdvPrimCylinderDef::getInternals(double origin[3], double xAxis[3], double zAxis[3], double& radius,
                                        double& height, int& capped) const {
    return def(this).getInternals({origin, xAxis, zAxis, &radius, &height}, {.capped = &capped});
}

// Both radii belong to one field and are accepted or refused as a pair: if the inner one is
// refused, the old outer one stays as well.
int VorAdvPrimCylinderPipeDef::setOuterRadius(double outerRadius, double innerRadius) {
    return def(this).set("setOuterRadius", {&outerRadius, &innerRadius});
}
// Shares its name with setters of other kinds, which is no clash: set() searches only the table of
// this object's own kind.
int VorAdvPrimCylinderPipeDef::setHeight(double height) { return def(this).set("setHeight", {&height}); }
int VorAdvPrimCylinderPipeDef::setIsCapped(int capped) { return def(this).setIsCapped(capped); }
int VorAdvPrimCylinderPipeDef::getInternals(double origin[3], double xAxis[3], double zAxis[3],
                                            double& outerRadius, double& innerRadius, double& height,
                                            int& capped) const {
    // The radii are one field but two outputs, because forEachParameter() visits each name of a
    // field by itself.
    return def(this).getInternals({origin, xAxis, zAxis, &outerRadius, &innerRadius, &height},
                                  {.capped = &capped});
}

// The two radii are checked together and stored at _values[0] and [1]; the angle follows at [2].
int VorAdvPrimTorusDef::setMajRadius(double majRadius, double minRadius) {
    return def(this).set("setMajRadius", {&majRadius, &minRadius});
}
int VorAdvPrimTorusDef::setAngle(double angle) { return def(this).set("setAngle", {&angle}); }
int VorAdvPrimTorusDef::setIsCapped(int capped) { return def(this).setIsCapped(capped); }
int VorAdvPrimTorusDef::getInternals(double origin[3], double xAxis[3], double zAxis[3], double& majRadius,
                                     double& minRadius, double& angle, int& capped) const {
    return def(this).getInternals({origin, xAxis, zAxis, &majRadius, &minRadius, &angle},
                                  {.capped = &capped});
}

// These three scalars fill the buffer in set() completely; a fourth would need a larger one.
int VorAdvPrimTorusPipeDef::setMajRadius(double majRadius, double minOuterRadius, double minInnerRadius) {
    return def(this).set("setMajRadius", {&majRadius, &minOuterRadius, &minInnerRadius});
}
// Its offset is 1 * 3 = 3, past the three radii.
int VorAdvPrimTorusPipeDef::setAngle(double angle) { return def(this).set("setAngle", {&angle}); }
int VorAdvPrimTorusPipeDef::setIsCapped(int capped) { return def(this).setIsCapped(capped); }
int VorAdvPrimTorusPipeDef::getInternals(double origin[3], double xAxis[3], double zAxis[3],
                                         double& majRadius, double& minOuterRadius, double& minInnerRadius,
                                         double& angle, int& capped) const {
    return def(this).getInternals(
        {origin, xAxis, zAxis, &majRadius, &minOuterRadius, &minInnerRadius, &angle}, {.capped = &capped});
}

int VorAdvPrimDiskDef::setRadius(double radius) { return def(this).set("setRadius", {&radius}); }
int VorAdvPrimDiskDef::getInternals(double origin[3], double xAxis[3], double zAxis[3],
                                    double& radius) const {
    // The empty braces leave the capped, profile and loopList pointers null, so the shared code
    // reports none of them.
    return def(this).getInternals({origin, xAxis, zAxis, &radius}, {});
}

// Laid out like the radii of the pipe: outer at _values[0], inner at [1], and refused as a pair.
int VorAdvPrimRingDef::setOuterRadius(double outerRadius, double innerRadius) {
    return def(this).set("setOuterRadius", {&outerRadius, &innerRadius});
}
int VorAdvPrimRingDef::getInternals(double origin[3], double xAxis[3], double zAxis[3], double& outerRadius,
                                    double& innerRadius) const {
    return def(this).getInternals({origin, xAxis, zAxis, &outerRadius, &innerRadius}, {});
}

int VorAdvPrimAreaDef::getInternals(double origin[3], double xAxis[3], double zAxis[3],
                                    VorEntityList*& loopList) const {
    // Beyond the frame there are no numbers to give, as the shape lies in the loops.
    return def(this).getInternals({origin, xAxis, zAxis}, {.loopList = &loopList});
}

// The path takes the first three numbers, which is where toCorePrimitive() reads it.
int VorAdvPrimExtrudedAreaDef::setPath(const double path[3]) { return def(this).set("setPath", {path}); }
int VorAdvPrimExtrudedAreaDef::setIsCapped(int capped) { return def(this).setIsCapped(capped); }
int VorAdvPrimExtrudedAreaDef::getInternals(double origin[3], double xAxis[3], double zAxis[3],
                                            double path[3], int& capped, VorEntityList*& loopList) const {
    // C++ requires designators in the order of declaration, so capped has to stay ahead of
    // loopList.
    return def(this).getInternals({origin, xAxis, zAxis, path}, {.capped = &capped, .loopList = &loopList});
}

// Point, direction and angle start at _values[0], [3] and [6]; the conversion to and from the core
// relies on these places.
int VorAdvPrimRevolvedAreaDef::setRevolvingPoint(const double revPoint[3]) {
    return def(this).set("setRevolvingPoint", {revPoint});
}
// Kept at the length given: set() copies the numbers and doesn't make them a unit vector.
int VorAdvPrimRevolvedAreaDef::setRevolvingDir(const double revDir[3]) {
    return def(this).set("setRevolvingDir", {revDir});
}
int VorAdvPrimRevolvedAreaDef::setAngle(double angle) { return def(this).set("setAngle", {&angle}); }
int VorAdvPrimRevolvedAreaDef::setIsCapped(int capped) { return def(this).setIsCapped(capped); }
int VorAdvPrimRevolvedAreaDef::getInternals(double origin[3], double xAxis[3], double zAxis[3],
                                            double revPoint[3], double revDir[3], double& angle, int& capped,
                                            VorEntityList*& loopList) const {
    return def(this).getInternals({origin, xAxis, zAxis, revPoint, revDir, &angle},
                                  {.capped = &capped, .loopList = &loopList});
}

// Lies in the same place as the path of the extruded area, so the conversion can treat both alike.
int VorAdvPrimExtrudedProfileDef::setPath(const double path[3]) { return def(this).set("setPath", {path}); }
int VorAdvPrimExtrudedProfileDef::getInternals(double origin[3], double xAxis[3], double zAxis[3],
                                               double path[3], VorAdvPrimProfile*& profile) const {
    // profile receives the pointer the definition holds, not a new object as loopList does, and it
    // is null if there is none.
    return def(this).getInternals({origin, xAxis, zAxis, path}, {.profile = &profile});
}

// The three fields are laid out as for the revolved area, which lets one branch of
// fromCorePrimitive() fill either kind.
int VorAdvPrimRevolvedProfileDef::setRevolvingPoint(const double revPoint[3]) {
    return def(this).set("setRevolvingPoint", {revPoint});
}
int VorAdvPrimRevolvedProfileDef::setRevolvingDir(const double revDir[3]) {
    return def(this).set("setRevolvingDir", {revDir});
}
// In radians, at _values[6], after two vectors of three numbers.
int VorAdvPrimRevolvedProfileDef::setAngle(double angle) { return def(this).set("setAngle", {&angle}); }
int VorAdvPrimRevolvedProfileDef::getInternals(double origin[3], double xAxis[3], double zAxis[3],
                                               double revPoint[3], double revDir[3], double& angle,
                                               VorAdvPrimProfile*& profile) const {
    // capped isn't passed on, so this call doesn't report the flag.
    return def(this).getInternals({origin, xAxis, zAxis, revPoint, revDir, &angle}, {.profile = &profile});
}

// The shared getInternals() would visit origin and axes first and writes its numbers as doubles,
// whereas this call has a single int to give.
int VorAdvPrimNullDef::getInternals(int& nFaces) const {
    quill::Call call(this, className, "getInternals");
    // Cleared before it is journaled, as the shared code does with scalars; the real count is
    // written afterwards.
    nFaces = 0;
    if (call) call.out("nFaces", nFaces);
    // The same count that toCorePrimitive() hands to the core primitive.
    nFaces = def(this).numNullFaces();
    return call.status(1);
}
