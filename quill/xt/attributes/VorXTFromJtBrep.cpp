/*
 * Turns a JtBrep into kernel bodies and carries ids and face colours over to them. makeXTBodies
 * makes the bodies after checking that the part can take them. addFaceColorToXT and xtPMIAssociate
 * then go from each kernel face or edge back to its JT counterpart by the jtTag attribute, so they
 * need that attribute still in place and the same B-rep that the bodies came from.
 */
#include <quill/xt/attributes/FromJtBrep.h>

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/brep/topology/BrepMeshing.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/entities/Identifiers.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/marbel/Bridge.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/precise/JtBrep.h>
#include <quill/tarn/precise/XtGate.h>
#include <quill/xt/VorXT.h>
#include <quill/xt/attributes/KernelAttributes.h>
#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/session/XTSession.h>
#include <quill/xt/session/_VorXTFault.h>

using namespace quill;

namespace {

/// Answers the number of failures.
template <class Entity>
int recordIds(const JtVec<int>& entities, int (*jtTagOf)(int, int), const JtBrep& brep,
              Entity* (JtBrep::*byTag)(int) const) {
    const int definition = findKernelAttribDef(MB_ATT_jtTag);
    int failures = 0;
    for (const int entity : entities) {
        // Without a counterpart in the B-rep the JT tag itself serves as id. A counterpart whose
        // CAD tag is absent or doesn't decode gives -1, and the entity is then passed over without
        // counting as a failure.
        int id = jtTagOf(entity, definition);
        if (const Entity* original = (brep.*byTag)(id);
            original && (original->cadTag().kind() == JtCADTag::tNone ||
                         !decodeGeometryIdentifier(original->cadTag(), id, false)))
            id = -1;
        if (id >= 0 && !JtXTBrepUtil::addXtIdenToXtIdx(entity, id)) ++failures;
    }
    return failures;
}

// Units outside the range from VorMICROMETERS to VorMILS go on as VorUNKNOWN. A nonzero answer
// means that bodies were made.
int convert(const JtBrep& brep, VorUnits units, JtVec<int>& bodies,
            Jt::XtUtil::BrepProblem* problem = nullptr) {
    int options = 0;
    VorEnvironment::getOption(VorEnvironment::VorXT_BREP_AUTO_CONVERT_OPTION, options);
    const int code = units >= VorMICROMETERS && units <= VorMILS ? units : VorUNKNOWN;
    return Jt::XtUtil::GetMarbelFromJtBrep(brep, code, options, bodies, problem);
}

} // namespace

// Neither clears bodies first nor applies the body filter, as makeXTBodies does; a null brep
// answers 0.
int VorXT::convertJTBrepToXTBrep(JtBrep* const brep, VorUnits units, JtVec<int>& bodies) {
    return brep && convert(*brep, units, bodies);
}

// An empty text means success. A text together with bodies is a warning, so a caller has to tell
// failure by the empty bodies.
std::string quill::makeXTBodies(JtBrep& brep, _VorPart& part, JtVec<int>& bodies) {
    bodies.clear();
    if (!XtGate::installed()) return "The kernel is off: it starts with VorMARBEL_ON.";
    // Appending no bodies only tests whether the data that the part holds can be read, before any
    // body is made.
    JtXTBrep* held = nullptr;
    if (part.getJtXTBrep(held) && !held->appendXtPart({}))
        return "The part holds XT data that can't be read, and new bodies would push them out.";
    if (held && held->hasContent() && !isXTInitialised()) // only their meshes tell how their faces look
        return "The part has XT bodies already, and the kernel is off: it starts with VorMARBEL_ON.";
    Jt::XtUtil::BrepProblem problem;
    const bool isMade = convert(brep, part.getUnitsValue(), bodies, &problem);
    if (!isMade && !problem.code) return "The B-rep has no faces.";
    std::string text;
    if (problem.face >= 0) text = describeFace(brep, problem.face) + ": ";
    if (problem.code) text += textOfXTState(problem.code);
    // One refused body is enough to give up all: of three bodies with one refused, all three are
    // deleted and any earlier text gives way to that of the filter.
    if (!isMade ||
        std::ranges::all_of(bodies, [](int body) { return passesXTBodyFilter(kernelBodyType(body)); }))
        return text;
    MB_ENTITY_delete(bodies.length(), bodies.data()); // one that is left out would be missing in the file
    bodies.clear();
    return "A body is of a type that VorXT_BREP_BODY_FILTER leaves out.";
}

// Whether the faces, counted through all bodies, have their own position as JT tag: 0, 1, 2 does,
// 0, 2, 1 fails at the second face.
bool quill::haveOrderOfJtBrep(const JtVec<int>& bodies) {
    JtVec<int> faces;
    if (!JtXTBrepUtil::getFaceFromBody(bodies, faces)) return false;
    const int definition = findKernelAttribDef(MB_ATT_jtTag);
    for (std::size_t i = 0; i < faces.size(); ++i)
        if (JtXTBrepUtil::jtFaceTagFromXtFace(faces[i], definition) != int(i)) return false;
    return true;
}

int VorXT::addFaceColorToXT(_VorBrep* brep, const JtVec<int>& bodies) {
    JtVec<int> faces;
    // Nothing to colour counts as success.
    if (!brep || !JtXTBrepUtil::getFaceFromBody(bodies, faces)) return 1;
    const std::vector<_VorBrep::Look>& looks = brep->looks();
    const int definition = findKernelAttribDef(MB_ATT_jtTag);
    bool all = true;
    for (const int face : faces) {
        // The cast turns a negative tag into a huge number, so the one comparison with the size
        // catches it too.
        const auto tag = std::size_t(JtXTBrepUtil::jtFaceTagFromXtFace(face, definition));
        if (tag >= looks.size() || !looks[tag].material) continue;
        const JtVec4f& rgba = impl(*looks[tag].material).material()->diffuseColor();
        // The kernel takes transparency, so an opacity of 0.25 goes in as 0.75. A failure is
        // remembered, and the other faces still get their colour.
        all &= JtXTBrepUtil::addXtFaceColor(face, rgba[0], rgba[1], rgba[2]) &&
               JtXTBrepUtil::addXtFaceTrans(face, 1.0 - rgba[3]);
    }
    return all;
}

// Answers the number of failures, so 0 is success, and also the answer when there is nothing to go
// through.
int VorXT::xtPMIAssociate(JtXTBrep* xtBrep, JtBrep* jtBrep) {
    JtVec<int> faces, edges;
    if (!JtXTBrepUtil::xtFace(xtBrep, faces) || !JtXTBrepUtil::xtEdge(xtBrep, edges) || !jtBrep) return 0;
    return recordIds(faces, JtXTBrepUtil::jtFaceTagFromXtFace, *jtBrep, &JtBrep::getFaceByTag) +
           recordIds(edges, JtXTBrepUtil::jtEdgeTagFromXtEdge, *jtBrep, &JtBrep::getEdgeByTag);
}
