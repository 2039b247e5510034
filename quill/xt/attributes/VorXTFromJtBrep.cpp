#include <quill/xt/VorXT.h>

#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/entities/Identifiers.h>
#include <quill/marbel/Bridge.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/precise/JtBrep.h>
#include <quill/xt/attributes/KernelAttributes.h>

#include <unordered_map>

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
            original && (original->cadTag().kind() == JtCADTag::tNone ||
                         !decodeGeometryIdentifier(original->cadTag(), id, false)))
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

int VorXT::addFaceColorToXT(_VorBrep* brep, const JtVec<int>& bodies) {
    JtVec<int> faces;
    if (!brep || !JtXTBrepUtil::getFaceFromBody(bodies, faces) || faces.empty()) return 1;
    _VorEntityList buckets;
    brep->prepareAttributeBuckets(&buckets);
    std::unordered_map<unsigned, const VorMaterial*> materials; // by the tags of the B-rep's faces
    for (const VorEntity* entity : buckets) {
        const auto& bucket = static_cast<const AttributeBucket&>(*entity);
        if (const VorEntity* material = bucket.findFirstOfType(VorEntity::VorMATERIAL))
            for (const unsigned tag : bucket.faceIds())
                materials.emplace(tag, static_cast<const VorMaterial*>(material));
    }
    if (materials.empty() && buckets.size() < 2) return 0;

    const int definition = findKernelAttribDef(MB_ATT_jtTag);
    bool all = true;
    for (const int face : faces)
        if (const auto found = materials.find(unsigned(JtXTBrepUtil::jtFaceTagFromXtFace(face, definition)));
            found != materials.end()) {
            const JtVec4f& rgba = impl(*found->second).material()->diffuseColor();
            all &= JtXTBrepUtil::addXtFaceColor(face, rgba[0], rgba[1], rgba[2]) &&
                   JtXTBrepUtil::addXtFaceTrans(face, 1.0 - rgba[3]);
        }
    return all;
}

int VorXT::xtPMIAssociate(JtXTBrep* xtBrep, JtBrep* jtBrep) {
    JtVec<int> faces, edges;
    if (!JtXTBrepUtil::xtFace(xtBrep, faces) || !JtXTBrepUtil::xtEdge(xtBrep, edges) || !jtBrep) return 0;
    return recordIds(faces, JtXTBrepUtil::jtFaceTagFromXtFace, *jtBrep, &JtBrep::getFaceByTag) +
           recordIds(edges, JtXTBrepUtil::jtEdgeTagFromXtEdge, *jtBrep, &JtBrep::getEdgeByTag);
}
