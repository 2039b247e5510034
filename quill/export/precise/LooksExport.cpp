#include <quill/export/precise/PreciseJob.h>

#include <quill/attributes/LookNodes.h>
#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/VorEnvironment.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/marbel/Bridge.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/JtXTBrep.h>
#include <quill/xt/attributes/FaceAttribsCache.h>
#include <quill/xt/attributes/KernelAttributes.h>
#include <quill/xt/session/XTSession.h>

#include <algorithm>
#include <array>
#include <map>

// Faces and wires have their looks on their meshes. What those can't show stands in the file by itself.

namespace quill {

void PreciseJob::saveLooks(_VorBrep& brep) {
    std::vector<LookNodes::Look> faces, wires;
    if (_liveBrep)
        for (const _VorBrep::Look& look : brep.looks()) faces.push_back({look.material, look.texImage});
    std::map<std::array<float, 6>, LookNodes::Look> lookAtEnds; // by which a reader finds the strip of a wire
    bool areApart = true, areSeen = true;
    for (VorWire& each : brep.wires()) {
        VorXYZCurve* curve = nullptr;
        const auto core = each.getCurve(curve) ? coreOf(curve) : nullptr;
        if (!core) continue; // as the file has them
        const LookNodes::Look& look =
            wires.emplace_back(LookNodes::Look{impl(each).material, impl(each).texImage});
        areSeen &= impl(each).visible || (!impl(each).material && !impl(each).texImage);
        JtVec3d a, b;
        core->getEndPoints(a, b);
        const std::array ends{float(a[0]), float(a[1]), float(a[2]), float(b[0]), float(b[1]), float(b[2])};
        areApart &= lookAtEnds.try_emplace(ends, look).first->second == look;
    }
    if (!hidesLooks(_part.levelsInFile().hasLooksOfFaces) && areApart && areSeen &&
        LookNodes::areToldByMeshes(faces) && LookNodes::areToldByMeshes(wires))
        return;
    LookNodes::append(*_part.corePart(), LookNodes::faces, faces);
    LookNodes::append(*_part.corePart(), LookNodes::wires, wires);
}

// A mesh may lack a face, and when it was kept, only the last file tells. The host may have moved one, so
// that it lies on no face. Where a B-rep stands beside bodies, the faces of both have the same numbers in the
// meshes.
bool PreciseJob::hidesLooks(bool didBefore) const {
    const _VorBrep* const brep = _part.brep();
    return is(X::VorBREP_ONLY) || !_lostFaces.known.empty() || didBefore ||
           (brep && brep->hasFaces() && _part.hasXTBrepData()) ||
           std::ranges::any_of(_part.polyShapes(), [&](const _VorPart::Level& level) {
               return std::ranges::any_of(level, [&](VorEntity* shape) {
                   const _VorShape& mesh = *_VorShape::cast(static_cast<VorShape*>(shape));
                   return mesh.isMoved() && mesh.shown(_part) != Shown::own;
               });
           });
}

void PreciseJob::saveXTLooks(const JtXTBrep& bodies) {
    JtVec<int> faces;
    const bool canBeAsked = isXTInitialised() || !_xt.temporaryBodies.empty(); // which start the kernel
    if (!canBeAsked || !bodies.indexedFaceList(faces)) {
        for (const Jt::SharedPtr<JtNode>& look : bodies.looks) _part.corePart()->appendChild(look);
        return;
    }
    // Those of a B-rep that became bodies look as they did there.
    const _VorBrep* const source = _xt.temporaryBodies.empty() ? nullptr : _part.brep();
    const int definition = findKernelAttribDef(MB_ATT_jtTag);
    const auto isOfType = [](VorEntity::TypeID type) {
        return [type](const VorAttrib* attrib) { return attrib && attrib->isOfType(type); };
    };
    std::vector<LookNodes::Look> looks;
    bool isHidden = false;
    for (const int face : faces) {
        LookNodes::Look& look = looks.emplace_back(looksOfXTFace(face));
        const int tag = source && look.empty() ? JtXTBrepUtil::jtFaceTagFromXtFace(face, definition) : -1;
        if (tag >= 0 && tag < std::ssize(source->looks()))
            look = {source->looks()[std::size_t(tag)].material, source->looks()[std::size_t(tag)].texImage};
        isHidden |= std::ranges::any_of(look, isOfType(VorEntity::VorXTMATERIAL)) &&
                    std::ranges::any_of(look, isOfType(VorEntity::VorMATERIAL));
    }
    const bool showsColours = VorEnvironment::testOption(VorEnvironment::VorXT_BREP_TESS_PREFER_XT_COLOR, 1);
    if (hidesLooks(!bodies.looks.empty()) || (showsColours && isHidden) || !LookNodes::areToldByMeshes(looks))
        LookNodes::append(*_part.corePart(), LookNodes::xtFaces, looks);
}

} // namespace quill
