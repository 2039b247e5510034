/*
 * Manages the clipping planes of a section group and makes sure that they fit its geometry type.
 * The type comes first: addPlane asks objectionTo, which takes the rules for that type from
 * layouts and compares the new normal with those of earlier planes. Accepted planes are written as
 * a position and a normal under keys with the same index, and a reference axis can follow.
 * Changing or unsetting the type drops the planes, since they were accepted under its rules.
 * Groups that derive from a symbol refuse changes to planes and axes.
 */
#include <quill/pmi/VorPMISectionGroup.h>

#include <quill/pmi/views/Normals.h>

#include <span>

// Positions, normals and reference axes are three lists side by side; the positions say how many planes there
// are.

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/views/VorPMISectionGroup.inc>

namespace {

// Positions use the key from the Access; normals and axes build theirs here. The same index has to
// be used for all three, or a plane gets another's normal or axis.
JtString planeNormalKey(int plane) { return itemKey("CLIP_NORMAL", plane); }
JtString planeAxisKey(int plane) { return itemKey("CLIP_HATCH_REF_AXIS", plane); }

constexpr Message planesAreDerived = "{name}( ).\nUnable to alter plane information for derived section.\n";
constexpr Message axesAreDerived =
    "{head}Unable to alter reference axis information for derived section group.\n";

// A test on two normals, together with the text that objectionTo gives back when the test fails.
struct Relation {
    bool (*holds)(const double*, const double*);
    const char* otherwise;
};
constexpr Relation parallel = {sectionNormalsParallel, "Clipping planes are not parallel."};
constexpr Relation orthogonal = {sectionNormalsOrthogonal,
                                 "Clipping plane is not orthogonal to previous set."};
constexpr Relation intersecting = {clipNormalsIntersect, "Clipping planes are not intersecting."};

/// How a plane must lie to an earlier one.
struct Rule {
    // Reads as: when this plane is being added, its normal must stand in the relation to that of
    // the other. The other index has to be lower, as just the earlier planes are stored by then.
    int plane;
    const Relation& relation;
    int other;
    const char* ifUnreadable = "Unable to get previous clipping plane.";
};
constexpr Rule parallelRules[] = {{1, parallel, 0}};
// Planes come in opposite pairs 0-1, 2-3 and 4-5. Plane 4 is tested against both 3 and 0, which
// makes the third direction orthogonal to the first two; plane 5 then only has to be parallel to
// 4.
constexpr Rule boxRules[] = {{1, parallel, 0},
                             {2, orthogonal, 1},
                             {3, parallel, 2},
                             {4, orthogonal, 3},
                             {4, orthogonal, 0, "Unable to get a clipping plane."},
                             {5, parallel, 4}};
constexpr Rule intersectingRules[] = {{1, intersecting, 0}};
// Three planes, with each pair tested once, when the later of the two is added.
constexpr Rule cornerRules[] = {{1, intersecting, 0}, {2, intersecting, 0}, {2, intersecting, 1}};
/// By geometry type. The last rule is for the last plane.
constexpr std::span<const Rule> layouts[] = {parallelRules, boxRules, intersectingRules, cornerRules};

/// Why a plane with this normal can't be the group's next one; null when it can.
const char* objectionTo(const VorPMISectionGroup& group, const double* normal) {
    VorPMISectionGroupGeometryType type{};
    if (!group.getGeometryType(type)) return "geometryType must be set.";
    // Written as a negated comparison so that a length that is not a number is refused as well as
    // one that is too short.
    if (!(length(JtVec3d::from(normal)) >= planeTolerance)) return "Clipping plane normal has 0 magnitude.";
    int plane = 0;
    group.numPlanes(plane);
    // The last rule gives the highest index allowed. For a box that is 5, so a group with six
    // planes has plane at 6 and refuses another; a parallel pair stops after two.
    if (plane > layouts[type].back().plane) return "Clipping planes not consistent with geometryType.";
    for (const Rule& rule : layouts[type]) {
        // Plane 0 has no rules, so any normal long enough will do for it. The order of the
        // remaining rules decides which objection is reported first.
        if (rule.plane != plane) continue;
        double position[3], otherNormal[3];
        if (!group.getPlane(rule.other, position, otherNormal)) return rule.ifUnreadable;
        if (!rule.relation.holds(normal, otherNormal)) return rule.relation.otherwise;
    }
    return nullptr;
}

} // namespace

int VorPMISectionGroup::getGeometryType(VorPMISectionGroupGeometryType& type) const {
    return ACCESS(get, VorPMISectionGroup, GeometryType).get(type);
}

int VorPMISectionGroup::setGeometryType(VorPMISectionGroupGeometryType type,
                                        VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMISectionGroup, GeometryType);
    if (access.call) {
        access.call.in("type", type);
        access.call.in("visibility", visibility);
    }
    if (!access.open()) return access.status(0);
    // The type is an index into layouts, so with four layouts just 0 to 3 may be stored. Other
    // values return before anything is written.
    if (type < 0 || type >= std::ssize(layouts)) return access.status(1);
    // Setting the same type again keeps the planes; a different one clears them, as they were
    // checked by other rules. The key is tested first so that the old type is read only if there
    // is one.
    if (auto before = type; access.table().hasKey(access.key()) && getGeometryType(before) && before != type)
        unsetGeometryType();
    return access.status(ACCESS(set, VorPMISectionGroup, GeometryType).set(type, visibility));
}

int VorPMISectionGroup::unsetGeometryType() {
    Access access = ACCESS(unset, VorPMISectionGroup, GeometryType);
    if (!access.open()) return access.status(0);
    access.table().removeKey(access.key());
    int planes = 0;
    // Goes from the last plane to the first, so the indices still to come remain valid: six planes
    // are removed as 5, 4, 3, 2, 1, 0.
    for (numPlanes(planes); planes > 0;) unsetPlane(--planes);
    return access.status(1);
}

int VorPMISectionGroup::addPlane(const double position[3], const double normal[3],
                                 VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(add, VorPMISectionGroup, Plane);
    // Null arrays have to be turned away here, because objectionTo reads the normal.
    if (!beginInputs(access.call, {{"position", position}, {"normal", normal}}))
        return access.fail(nullArray);
    if (!isUnderived(access, planesAreDerived)) return access.status(0);
    if (const char* objection = objectionTo(*this, normal)) {
        post(VorInfo::VorERROR, "VorPMISectionGroup::addPlane( )\n", "Failed to set ", objection, "\n");
        return access.status(0);
    }
    // The count before adding is the new plane's index, so it must be taken before the position is
    // written. With two planes stored, the new normal goes under index 2.
    const int plane = access.numItems();
    return access.status(access.openNext() &&
                         writePoint(access.table(), access.key(), position, visibility) &&
                         writePoint(access.table(), planeNormalKey(plane), normal, visibility));
}

int VorPMISectionGroup::numPlanes(int& number) const {
    // Counts by the row of the plane property, so it is the position keys that decide the number.
    return Access(*this, "numPlanes", rowVorPMISectionGroupPlane).count(number);
}

int VorPMISectionGroup::getPlane(int index, double position[3], double normal[3]) const {
    Access access = ACCESS(get, VorPMISectionGroup, Plane, index);
    const PointOutputs points(access.call, {{"position", position}, {"normal", normal}});
    if (!points.complete) return access.fail(nullArray);
    if (!access.open()) return access.status(0);
    // The position is read before the normal, so it may already be filled in when a missing normal
    // makes the call fail.
    if (!readPoint(access.table(), access.key(), position)) return access.fail();
    if (!readPoint(access.table(), planeNormalKey(index), normal))
        return access.fail({"{head}Failed to get normal\n", VorInfo::VorERROR});
    return access.status(1);
}

// Both keys go together. The normal is removed only once removing the position has succeeded.
int VorPMISectionGroup::unsetPlane(int index) {
    Access access = ACCESS(unset, VorPMISectionGroup, Plane, index);
    return access.status(isUnderived(access, planesAreDerived) && access.open() &&
                         access.table().unsetKeyValue(access.key()) &&
                         access.table().unsetKeyValue(planeNormalKey(index)));
}

int VorPMISectionGroup::getPlaneReferenceAxis(int index, double axis[3]) const {
    Access access = ACCESS(get, VorPMISectionGroup, PlaneReferenceAxis, index);
    const PointOutputs points(access.call, {{"axis", axis}});
    if (!points.complete) return access.fail(nullArray);
    if (!access.open()) return access.status(0);
    return readPoint(access.table(), planeAxisKey(index), axis) ? access.status(1) : access.fail();
}

int VorPMISectionGroup::setPlaneReferenceAxis(int index, const double axis[3],
                                              VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMISectionGroup, PlaneReferenceAxis, index);
    // The null check is kept back until the visibility has been recorded, so a refused call is
    // noted with its inputs too.
    const bool complete = beginInputs(access.call, {{"axis", axis}});
    if (access.call) access.call.in("visibility", visibility);
    if (!complete) return access.fail(nullArray);
    // The check is given the key of the normal with the same index, so the plane should be added
    // before its axis is set.
    return access.status(isUnderived(access, axesAreDerived) && access.open() &&
                         isAxisOf(access, axis, planeNormalKey(index)) &&
                         writePoint(access.table(), planeAxisKey(index), axis, visibility));
}

int VorPMISectionGroup::unsetPlaneReferenceAxis(int index) {
    Access access = ACCESS(unset, VorPMISectionGroup, PlaneReferenceAxis, index);
    return access.status(isUnderived(access, axesAreDerived) && access.open() &&
                         access.table().unsetKeyValue(planeAxisKey(index)));
}
