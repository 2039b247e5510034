/*
 * Implements the create functions of VorEntityFactory for primitive definitions, sets, curves,
 * loops and profiles. The definitions share one path: a function passes pointers to its arguments
 * to createDef, which looks up the row for the type, opens the journal call and has makeDef build,
 * fill and check the object. Invalid data give null after a warning. Line and circle test their
 * pointers themselves, while the remaining objects are made without a test here. Results go
 * through created or refused together with the call they belong to.
 */
#include <quill/advprim/VorAdvPrimAreaDef.h>
#include <quill/advprim/VorAdvPrimBoxDef.h>
#include <quill/advprim/VorAdvPrimConeDef.h>
#include <quill/advprim/VorAdvPrimCylinderDef.h>
#include <quill/advprim/VorAdvPrimCylinderPipeDef.h>
#include <quill/advprim/VorAdvPrimDiskDef.h>
#include <quill/advprim/VorAdvPrimExtrudedAreaDef.h>
#include <quill/advprim/VorAdvPrimExtrudedProfileDef.h>
#include <quill/advprim/VorAdvPrimRevolvedAreaDef.h>
#include <quill/advprim/VorAdvPrimRevolvedProfileDef.h>
#include <quill/advprim/VorAdvPrimRingDef.h>
#include <quill/advprim/VorAdvPrimSphereDef.h>
#include <quill/advprim/VorAdvPrimTorusDef.h>
#include <quill/advprim/VorAdvPrimTorusPipeDef.h>
#include <quill/advprim/_VorAdvPrimCurve.h>
#include <quill/advprim/_VorAdvPrimCurveList.h>
#include <quill/advprim/_VorAdvPrimDef.h>
#include <quill/advprim/_VorAdvPrimSet.h>
#include <quill/core/Creating.h>

using namespace quill;

namespace {

// Null, after the messages, for one that isn't valid.
VorAdvPrimDef* makeDef(Call& call, const DefKind& kind, _VorAdvPrimDef::Inputs values, int capped) {
    // The smart pointer owns the object until handOut passes it to the caller; a refused
    // definition goes away with the pointer.
    VorEntityPtr<VorAdvPrimDef> made = kind.make(kind);
    _VorAdvPrimDef& def = _VorAdvPrimDef::of(*made);
    // The values go in before the check, because isValidPrimData judges what the object holds.
    def.init(call, values, capped);
    if (def.isValidPrimData()) return made.handOut();
    // The two profile rows have no word, so their message stops after the creator's name.
    if (kind.word)
        post(VorInfo::VorWARN, "VorEntityFactory::", kind.creator, "()\n", "      Failed to create ",
             kind.word, " primitive. \n ");
    else
        post(VorInfo::VorWARN, "VorEntityFactory::", kind.creator, "()\n");
    return nullptr;
}

// Def and type have to name the same row of the kinds table: the row's make decides what is really
// built, and the static_cast relies on that being a Def. A null from makeDef stays null through
// the cast. Creators of kinds that never have caps leave capped at 0.
template <class Def> Def* createDef(VorEntity::TypeID type, _VorAdvPrimDef::Inputs values, int capped = 0) {
    // Dereferenced at once, so a type passed here must have a row in the table.
    const DefKind& kind = *findDefKind(type);
    // Opened before the object is made, because makeDef passes the call on to init.
    Call call(VorEntityFactory::className, kind.creator);
    return created(call, static_cast<Def*>(makeDef(call, kind, values, capped)));
}

} // namespace

VorAdvPrimSet* VorEntityFactory::createAdvPrimSet() {
    Call call(className, "createAdvPrimSet");
    auto* set = new _VorAdvPrimSet(nullptr);
    // A second step after construction, done before the set reaches created.
    set->init();
    return created<VorAdvPrimSet>(call, set);
}

// Sizes arrive by value and go on as addresses of the parameters, which live until this function
// returns. After the three vectors of the placement, the list follows the order of the names in
// the box fields: topOrigin, xBaseSize, yBaseSize, xTopSize, yTopSize. Swapping two sizes would
// still compile and describe a different box.
VorAdvPrimBoxDef* VorEntityFactory::createAdvPrimBox(const double origin[3], const double xAxis[3],
                                                     const double zAxis[3], const double topOrigin[3],
                                                     double xBaseSize, double yBaseSize, double xTopSize,
                                                     double yTopSize, int capped) {
    return createDef<VorAdvPrimBoxDef>(
        VorEntity::VorADVPRIMBOXDEF,
        {origin, xAxis, zAxis, topOrigin, &xBaseSize, &yBaseSize, &xTopSize, &yTopSize}, capped);
}

// A radius of 0 passes the cone's rule and stands for an apex, unlike the radius of a sphere or a
// cylinder, which must be above 0. The semi-angle has to be above 0 as well, so a straight side
// isn't accepted as a cone.
VorAdvPrimConeDef* VorEntityFactory::createAdvPrimCone(const double origin[3], const double xAxis[3],
                                                       const double zAxis[3], double radius, double semiAngle,
                                                       double height, int capped) {
    return createDef<VorAdvPrimConeDef>(VorEntity::VorADVPRIMCONEDEF,
                                        {origin, xAxis, zAxis, &radius, &semiAngle, &height}, capped);
}

// The rules in the table put no limit on the two angles; the radius has to be above 0.
VorAdvPrimSphereDef* VorEntityFactory::createAdvPrimSphere(const double origin[3], const double xAxis[3],
                                                           const double zAxis[3], double radius,
                                                           double startAngle, double endAngle, int capped) {
    return createDef<VorAdvPrimSphereDef>(VorEntity::VorADVPRIMSPHEREDEF,
                                          {origin, xAxis, zAxis, &radius, &startAngle, &endAngle}, capped);
}

// Both numbers have to be above 0. A NaN fails too, since it compares false.
VorAdvPrimCylinderDef* VorEntityFactory::createAdvPrimCylinder(const double origin[3], const double xAxis[3],
                                                               const double zAxis[3], double radius,
                                                               double height, int capped) {
    return createDef<VorAdvPrimCylinderDef>(VorEntity::VorADVPRIMCYLINDERDEF,
                                            {origin, xAxis, zAxis, &radius, &height}, capped);
}

// The outer radius comes first, because the rule compares the pair in that order: 5 and 3 pass, 3
// and 5 or 5 and 0 don't.
VorAdvPrimCylinderPipeDef* VorEntityFactory::createAdvPrimCylinderPipe(const double origin[3],
                                                                       const double xAxis[3],
                                                                       const double zAxis[3],
                                                                       double outerRadius, double innerRadius,
                                                                       double height, int capped) {
    return createDef<VorAdvPrimCylinderPipeDef>(VorEntity::VorADVPRIMCYLINDERPIPEDEF,
                                                {origin, xAxis, zAxis, &outerRadius, &innerRadius, &height},
                                                capped);
}

// Both radii are judged as a pair, major above minor above 0, so a tube that would reach the axis
// is refused: 3 and 1 pass, 1 and 3 don't. The angle has no limit in the table.
VorAdvPrimTorusDef* VorEntityFactory::createAdvPrimTorus(const double origin[3], const double xAxis[3],
                                                         const double zAxis[3], double majRadius,
                                                         double minRadius, double angle, int capped) {
    return createDef<VorAdvPrimTorusDef>(VorEntity::VorADVPRIMTORUSDEF,
                                         {origin, xAxis, zAxis, &majRadius, &minRadius, &angle}, capped);
}

// Here the major radius is compared with 0 and not with the tube: 1, 3 and 2 pass, although a
// plain torus of 1 and 3 is refused. The outer radius of the tube still has to exceed the inner
// one.
VorAdvPrimTorusPipeDef* VorEntityFactory::createAdvPrimTorusPipe(const double origin[3],
                                                                 const double xAxis[3], const double zAxis[3],
                                                                 double majRadius, double minOuterRadius,
                                                                 double minInnerRadius, double angle,
                                                                 int capped) {
    return createDef<VorAdvPrimTorusPipeDef>(
        VorEntity::VorADVPRIMTORUSPIPEDEF,
        {origin, xAxis, zAxis, &majRadius, &minOuterRadius, &minInnerRadius, &angle}, capped);
}

// Takes no capped argument: the row says never, and createDef passes its default 0.
VorAdvPrimDiskDef* VorEntityFactory::createAdvPrimDisk(const double origin[3], const double xAxis[3],
                                                       const double zAxis[3], double radius) {
    return createDef<VorAdvPrimDiskDef>(VorEntity::VorADVPRIMDISKDEF, {origin, xAxis, zAxis, &radius});
}

// Follows the same pair rule as the cylinder pipe, so an inner radius of 0 is refused; a full disk
// needs createAdvPrimDisk.
VorAdvPrimRingDef* VorEntityFactory::createAdvPrimRing(const double origin[3], const double xAxis[3],
                                                       const double zAxis[3], double outerRadius,
                                                       double innerRadius) {
    return createDef<VorAdvPrimRingDef>(VorEntity::VorADVPRIMRINGDEF,
                                        {origin, xAxis, zAxis, &outerRadius, &innerRadius});
}

// Gets just a placement, since the area row has no fields. The loops follow through addChild, the
// boundary first and the holes after it.
VorAdvPrimAreaDef* VorEntityFactory::createAdvPrimArea(const double origin[3], const double xAxis[3],
                                                       const double zAxis[3]) {
    return createDef<VorAdvPrimAreaDef>(VorEntity::VorADVPRIMAREADEF, {origin, xAxis, zAxis});
}

// path already points to its three numbers and goes on as it is, where single numbers need their
// address taken. The rule refuses a path of length 0.
VorAdvPrimExtrudedAreaDef* VorEntityFactory::createAdvPrimExtrudedArea(const double origin[3],
                                                                       const double xAxis[3],
                                                                       const double zAxis[3],
                                                                       const double path[3], int capped) {
    return createDef<VorAdvPrimExtrudedAreaDef>(VorEntity::VorADVPRIMEXTRUDEDAREADEF,
                                                {origin, xAxis, zAxis, path}, capped);
}

// revDir has to come as a unit vector, because the rule tests it and doesn't scale it: 0, 0, 2 is
// refused. The angle may be anything above 0 up to and including a full turn.
VorAdvPrimRevolvedAreaDef*
VorEntityFactory::createAdvPrimRevolvedArea(const double origin[3], const double xAxis[3],
                                            const double zAxis[3], const double revPoint[3],
                                            const double revDir[3], double angle, int capped) {
    return createDef<VorAdvPrimRevolvedAreaDef>(VorEntity::VorADVPRIMREVOLVEDAREADEF,
                                                {origin, xAxis, zAxis, revPoint, revDir, &angle}, capped);
}

// Uses the same field as the extruded area. What differs is the row: its section is profile
// instead of loops, and it never has caps.
VorAdvPrimExtrudedProfileDef* VorEntityFactory::createAdvPrimExtrudedProfile(const double origin[3],
                                                                             const double xAxis[3],
                                                                             const double zAxis[3],
                                                                             const double path[3]) {
    return createDef<VorAdvPrimExtrudedProfileDef>(VorEntity::VorADVPRIMEXTRUDEDPROFILEDEF,
                                                   {origin, xAxis, zAxis, path});
}

// Same fields and limits as the revolved area, again without caps.
VorAdvPrimRevolvedProfileDef*
VorEntityFactory::createAdvPrimRevolvedProfile(const double origin[3], const double xAxis[3],
                                               const double zAxis[3], const double revPoint[3],
                                               const double revDir[3], double angle) {
    return createDef<VorAdvPrimRevolvedProfileDef>(VorEntity::VorADVPRIMREVOLVEDPROFILEDEF,
                                                   {origin, xAxis, zAxis, revPoint, revDir, &angle});
}

VorAdvPrimLine* VorEntityFactory::createAdvPrimLine(const double startPt[2], const double endPt[2]) {
    Call call(className, "createAdvPrimLine");
    if (call) {
        // Noted before the null test, so that a refused call still shows what it was given.
        call.array("startPt", 2, startPt);
        call.array("entPt", 2, endPt);
    }
    // Has to come before JtVec2d::from, which reads two numbers through the pointer.
    if (!startPt || !endPt)
        return refused<VorAdvPrimLine>(call, VorInfo::VorWARN, "VorEntityFactory::createAdvPrimLine()\n",
                                       "NULL pointer argument detected.\n");
    return created<VorAdvPrimLine>(call, new _VorAdvPrimLine(JtVec2d::from(startPt), JtVec2d::from(endPt)));
}

// There is no argument for the radius, as it is the distance from center to startPt. The angle
// isn't tested here: an infinite one or a NaN gives an object all the same, but its toCoreCurve
// returns null.
VorAdvPrimCircle* VorEntityFactory::createAdvPrimCircle(const double center[2], const double startPt[2],
                                                        double angle) {
    Call call(className, "createAdvPrimCircle");
    if (call) {
        call.array("center", 2, center);
        call.array("startPt", 2, startPt);
        call.in("angle", angle);
    }
    if (!center || !startPt)
        return refused<VorAdvPrimCircle>(call, VorInfo::VorWARN, "VorEntityFactory::createAdvPrimCircle()\n",
                                         "NULL pointer argument detected.\n");
    return created<VorAdvPrimCircle>(
        call, new _VorAdvPrimCircle(JtVec2d::from(center), JtVec2d::from(startPt), angle));
}

// Returns an object even for a bad degree or count; the constructor then posts a warning and keeps
// its default numbers. The curve describes nothing until setKnots and setControlPoints have both
// succeeded, since toCoreCurve gives null while either array is empty.
VorAdvPrimNURBSCurve* VorEntityFactory::createAdvPrimNURBSCurve(int degree, int numCtlPoints) {
    Call call(className, "createAdvPrimNURBSCurve");
    if (call) {
        call.in("degree", degree);
        call.in("numCtlPoints", numCtlPoints);
    }
    return created<VorAdvPrimNURBSCurve>(call, new _VorAdvPrimNURBSCurve(degree, numCtlPoints));
}

// There are no arguments to note or to test, so the new object goes straight to created; the same
// holds for the profile below.
VorAdvPrimLoop* VorEntityFactory::createAdvPrimLoop() {
    Call call(className, "createAdvPrimLoop");
    return created<VorAdvPrimLoop>(call, new _VorAdvPrimLoop);
}

VorAdvPrimProfile* VorEntityFactory::createAdvPrimProfile() {
    Call call(className, "createAdvPrimProfile");
    return created<VorAdvPrimProfile>(call, new _VorAdvPrimProfile);
}
