#include <quill/xt/VorXT.h>

#include <quill/core/VorEnvironment.h>
#include <quill/core/entities/Identifiers.h>
#include <quill/marbel/Bridge.h>
#include <quill/tarn/precise/JtBrep.h>
#include <quill/xt/attributes/KernelAttributes.h>

using namespace quill;

namespace {

/// Answers the number of failures.
template <class Entity>
int recordIds(const JtVec<int>& entities, int (*jtTagOf)(int, int), const JtBrep& brep,
              Entity* (JtBrep::*byTag)(int) const) {
    const int definition = findKernelAttribDef(MB_ATT_jtTag);
    int failures = 0;
    for (const int entity : entities) {
        int id = jtTagOf(entity, definition);
        if (const Entity* original = (brep.*byTag)(id);
            original && !decodeGeometryIdentifier(original->cadTag(), id, false))
            id = -1;
        if (id >= 0 && !JtXTBrepUtil::addXtIdenToXtIdx(entity, id)) ++failures;
    }
    return failures;
}

} // namespace

int VorXT::convertJTBrepToXTBrep(JtBrep* const brep, VorUnits units, JtVec<int>& bodies) {
    int options = 0;
    VorEnvironment::getOption(VorEnvironment::VorXT_BREP_AUTO_CONVERT_OPTION, options);
    const int code = units >= VorMICROMETERS && units <= VorMILS ? units : VorUNKNOWN;
    return brep && Jt::XtUtil::GetMarbelFromJtBrep(Jt::make<JtBrep>(*brep), code, options, bodies);
}

int VorXT::xtPMIAssociate(JtXTBrep* xtBrep, JtBrep* jtBrep) {
    JtVec<int> faces, edges;
    if (!JtXTBrepUtil::xtFace(xtBrep, faces) || !JtXTBrepUtil::xtEdge(xtBrep, edges) || !jtBrep) return 0;
    return recordIds(faces, JtXTBrepUtil::jtFaceTagFromXtFace, *jtBrep, &JtBrep::getFaceByTag) +
           recordIds(edges, JtXTBrepUtil::jtEdgeTagFromXtEdge, *jtBrep, &JtBrep::getEdgeByTag);
}
