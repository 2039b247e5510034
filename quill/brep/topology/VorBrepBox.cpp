/*
 * Computes, stores and hands out the bounding box of a B-rep, and a length for its diagonal. The
 * box comes from the host, from an imported file or from calcBBox, which joins the box of the
 * faces with the control points of the wires. getBBox brings it up to date first and prefers _box
 * to the imported one. _boxedAt holds the edit count of the last check, so that work is repeated
 * only after edits; setBBox clears it, which sets a host's box apart.
 */
#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/BrepMeshing.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/Faults.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEnvironment.h>

#include <algorithm>

using namespace quill;

namespace {

bool isOn(VorEnvironment::Options option) { return VorEnvironment::testOption(option, 1); }

void extendByControlPoints(JtBox3d& box, const JtBrepNURBSXYZCurve& curve) {
    int degree, count, dimension;
    const double *knots, *points;
    curve.getInternals(degree, count, knots, points, dimension);
    // Older releases took the number of points for that of their values.
    const int seen =
        isOn(VorEnvironment::VorBREP_BBOX_WIRE_EXACT) ? count : (count + dimension - 1) / dimension;
    // Without the exact option, 10 points of 3 values give (10 + 2) / 3 = 4, so only the first
    // four reach the box. Points with four values are divided by their weight, and a weight of 0
    // is passed over, as it can't be divided by.
    for (int i = 0; i < seen; ++i, points += dimension)
        if (const double weight = dimension == 4 ? points[3] : 1; weight != 0)
            box.extend({points[0] / weight, points[1] / weight, points[2] / weight});
}

} // namespace

int VorBrep::setBBox(VorPoint* lowerPt, VorPoint* upperPt) {
    Call call(this, className, "setBBox");
    if (call) {
        call.in("lowerPt", lowerPt);
        call.in("upperPt", upperPt);
    }
    if (!lowerPt || !upperPt) return call.status(0);
    _VorBrep& self = impl(*this);
    // The corners are stored as they come, so the caller has to give the lower one first.
    self._box.emplace().min = positionOf(*lowerPt);
    self._box->max = positionOf(*upperPt);
    self._boxedAt.reset();
    return call.status(1);
}

int VorBrep::getBBox(VorPoint*& lowerPt, VorPoint*& upperPt) const {
    Call call(this, className, "getBBox");
    if (call) {
        call.out("lowerPt", lowerPt);
        call.out("upperPt", upperPt);
    }
    // The host sees a plain read, but refreshing may replace the stored box.
    _VorBrep& self = const_cast<_VorBrep&>(impl(*this));
    self.refreshBox();
    const std::optional<JtBox3d>& box = self._box ? self._box : self._importedBox;
    lowerPt = box ? newPoint(box->min) : nullptr;
    upperPt = box ? newPoint(box->max) : nullptr;
    return call.status(box.has_value());
}

void _VorBrep::setImportedBBox(const JtBox3f& box) {
    if (!box.valid()) return;
    _importedBox.emplace().extend(JtVec3d(box.min));
    _importedBox->extend(JtVec3d(box.max));
}

/// Lets a box follow edits of the faces, but for one that the host set.
void _VorBrep::refreshBox() {
    // An imported box is looked at again only after edits. With neither box there is nothing to
    // refresh, and getBBox gives null points until calcBBox has run.
    if (_box ? !isBoxOutdated() : !_importedBox || _boxedAt == brepEdits) return;
    // An imported box stands as long as the shape of the faces is that of the file; a change of
    // material alone doesn't replace it.
    if (_box || faceEdition().geometry != 0) calcBBox(nullptr);
    _boxedAt = brepEdits;
}

void VorBrep::calcBBox() {
    Call call(this, className, "calcBBox");
    impl(*this).calcBBox(nullptr);
}

void _VorBrep::calcBBox(VorEntityList* faults, bool isMeshedNext) {
    post(VorInfo::VorDEBUG, "_VorBrep::calcBBox", "entering..\n");
    if (_box && !isBoxOutdated()) return;
    // Must come before isCoreCurrent is asked, which is false while the core is still unread.
    loadJtBrep();
    JtBox3d box =
        isMeshedNext && isCoreCurrent() ? boxBeforeMeshes(_core.brep) : facesAsTheyAre()->geometryBox();
    // Without the exact option, a box made from edited faces takes in the origin too: x from 5 to
    // 8 becomes 0 to 8.
    if (!isOn(VorEnvironment::VorBREP_BBOX_EXACT) && !isCoreCurrent()) box.extend(JtVec3d());
    for (int i = 0; i < wires().size(); ++i) {
        VorXYZCurve* curve = nullptr;
        wires().at(i)->getCurve(curve);
        if (const auto core = coreOf(curve)) {
            extendByControlPoints(box, *core);
            continue;
        }
        const std::string text =
            "A VorWire does not have a valid VorXYZCurve (Index: " + std::to_string(i) + "). Skipping.";
        addFault(faults,
                 {VorFault::VorWIREFRAME_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
                 text.c_str(), this, i, wires().at(i));
        post(VorInfo::VorWARN, "VorBrep::calcBBox()", lineEnd, text, lineEnd);
    }
    // Nothing to enclose gives a box of size 0 at the origin, so _box has a value after each
    // calculation.
    if (!box.valid()) box.min = box.max = {};
    _box = box;
    _boxedAt = brepEdits;
}

int _VorBrep::BBoxDiagLength(double& diagonal) const {
    const char* const heading = "VorBrep::BBoxDiagLength()\n";
    if (!_box) {
        post(VorInfo::VorWARN, heading, "attempt to query uninitialized bounding box\n");
        return 0;
    }
    JtVec3d sides = _box->extent();
    if (isOn(VorEnvironment::VorBREP_BBOX_DIAG_EXACT)) {
        diagonal = length(sides);
        return 1;
    }
    const JtBox3d ofFaces = _core.brep ? _core.brep->geometryBox() : JtBox3d();
    if (_core.brep && !ofFaces.valid()) return 0;
    // A side is cut to that of the core's faces, if there is a core, so wires beyond them don't
    // lengthen the result.
    for (int i = 0; i < 3; ++i)
        sides[i] = _core.brep ? std::min(std::abs(sides[i]), ofFaces.extent()[i]) : std::abs(sides[i]);
    std::sort(sides.data(), sides.data() + 3);
    double least = sides[0], middle = sides[1];
    // Written as a negation so that a NaN is turned away too.
    if (!(sides[2] > 0)) {
        post(VorInfo::VorWARN, heading, "Invalid bounding box: (", sides[2], ", ", middle, ", ", least,
             ")\n");
        return 0;
    }
    // Flat boxes borrow the next longer side: 0, 3, 6 is treated as 3, 3, 6, and a line of length
    // 6 as 6, 6, 6.
    if (middle <= 0) middle = sides[2];
    if (least <= 0) least = middle;
    // A weighted mean, not the true diagonal. Sides of 1, 2 and 6 give (4 + 18 + 1) / 6 = 3.83,
    // where the exact option gives 6.40.
    diagonal = (2 * middle + 3 * sides[2] + least) / 6;
    return 1;
}
