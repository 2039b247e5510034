/*
 * Converts both ways between a definition and a core primitive. toCorePrimitive() chooses what to
 * build by _kind.coreKind and first converts the loops or profile where the kind has them;
 * fromCorePrimitive() finds the kind, makes a definition and fills it. Both rely on the same
 * places in _values, so they must change together, and both answer null when they can't convert.
 */
#include <quill/advprim/_VorAdvPrimDef.h>

#include <quill/JtBrep/primitives/LoopPrimitives.h>
#include <quill/JtBrep/primitives/NullPrimitive.h>
#include <quill/advprim/VorAdvPrimAreaBaseDef.h>
#include <quill/advprim/VorAdvPrimProfileBaseDef.h>
#include <quill/advprim/_VorAdvPrimCurveList.h>

// From a definition to the primitive that a set stores, and back.

using namespace quill;
using Jt::PrimKind;

// On false, section may be partly filled, because a curve list is appended before it is converted;
// the caller has to drop it.
bool _VorAdvPrimDef::toCoreSection(Jt::PrimLoopList& section) const {
    section.isArea = _kind.section == DefKind::loops;
    const auto add = [&](const VorAdvPrimCurveList* list) {
        return list && _VorAdvPrimCurveList::of(*list).toCoreCurves(section.curveLists.emplace_back());
    };
    // all_of is true for an empty range, hence the separate test: an area needs at least one loop.
    return section.isArea ? !_loops.empty() && std::all_of(_loops.begin(), _loops.end(), add) : add(_profile);
}

Jt::PrimitivePtr _VorAdvPrimDef::toCorePrimitive() const {
    const bool capped = _capped != 0;
    if (const Jt::AnalyticKind* analytic = findAnalyticKind(_kind.coreKind))
        return analytic->make(_frame, _values, capped);
    if (_kind.coreKind == PrimKind::null)
        return Jt::make<Jt::NullPrimitive<double>>(unsigned(numNullFaces()));

    Jt::PrimLoopList section;
    if (!toCoreSection(section)) return nullptr;
    // Read for each kind that gets this far, though an area uses neither. For a revolved one, 0 to
    // 2 are the point, 3 to 5 the direction and 6 the angle.
    const JtVec3d first = JtVec3d::from(&_values[0]), second = JtVec3d::from(&_values[3]);
    if (_kind.coreKind == PrimKind::area) return Jt::make<Jt::AreaPrimitive<double>>(section, _frame);
    if (_kind.coreKind == PrimKind::extruded)
        return Jt::make<Jt::ExtrudedPrimitive<double>>(section, _frame, first, capped);
    return Jt::make<Jt::RevolvedPrimitive<double>>(section, _frame, first, second, _values[6], capped);
}

// Without one of its loops it would be another area: the first hole might become the boundary.
bool _VorAdvPrimDef::takeSectionFromCore(const Jt::PrimLoopList& section) {
    for (const Jt::PrimCurveList& curves : section.curveLists) {
        if (section.isArea) {
            const VorEntityPtr<_VorAdvPrimLoop> loop = new _VorAdvPrimLoop;
            // addChild() tests again that the loop is closed. The cast requires _kind to be an
            // area kind whenever isArea is set.
            if (!loop->fromCoreCurves(curves) || !static_cast<VorAdvPrimAreaBaseDef&>(_self).addChild(loop))
                return false;
        } else {
            const VorEntityPtr<_VorAdvPrimProfile> profile = new _VorAdvPrimProfile;
            if (!profile->fromCoreCurves(curves) ||
                !static_cast<VorAdvPrimProfileBaseDef&>(_self).setProfile(profile))
                return false;
        }
    }
    return true;
}

VorEntityPtr<VorAdvPrimDef> _VorAdvPrimDef::fromCorePrimitive(const Jt::AecPrimitive<double>& primitive) {
    const DefKind* kind = findDefKind(primitive);
    if (!kind) return nullptr;
    // Held by a smart pointer, so the early return below doesn't leak it.
    const VorEntityPtr<VorAdvPrimDef> made = kind->make(*kind);
    _VorAdvPrimDef& def = of(*made);
    if (kind->coreKind == PrimKind::null) {
        // The face count is kept as a double like the other values: 6 faces become 6.0.
        def._values = {double(primitive.numFaces())};
    } else if (kind->section == DefKind::plain) {
        const auto& analytic = static_cast<const Jt::AnalyticPrimitive&>(primitive);
        def._frame = analytic.frame;
        def._values = analytic.values();
        def._capped = analytic.capped;
    } else {
        const auto& section = static_cast<const Jt::LoopPrimitive&>(primitive);
        def._frame = section.placementFrame;
        if (!def.takeSectionFromCore(section.loops)) return nullptr;
    }
    // Runs in addition to the branch above, which has already taken the frame and the section.
    if (kind->coreKind == PrimKind::extruded) {
        const auto& extruded = static_cast<const Jt::ExtrudedPrimitive<double>&>(primitive);
        def._values = {extruded.path[0], extruded.path[1], extruded.path[2]};
        def._capped = extruded.capped;
    } else if (kind->coreKind == PrimKind::revolved) {
        const auto& revolved = static_cast<const Jt::RevolvedPrimitive<double>&>(primitive);
        const JtVec3d &point = revolved.revPoint, &dir = revolved.revDir;
        def._values = {point[0], point[1], point[2], dir[0], dir[1], dir[2], revolved.angle};
        def._capped = revolved.capped;
    }
    // Brings the core's axes into the form that setAxes() stores.
    orthonormalizeFrame(def._frame);
    return made;
}
