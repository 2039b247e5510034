/*
 * Reads and writes what is stored as kernel attributes on XT entities: colour and translucency,
 * the group numbers of faces, and the scale of bodies. Each attribute needs its definition in the
 * kernel, so writers ensure it first, while readers treat an unknown definition as an attribute
 * that isn't there. Scales sit on bodies, and a face or edge is first traced to the body that owns
 * it. Most functions answer 1 or 0, and some give the kernel's code in a separate error argument.
 */
#include <quill/xt/VorXT.h>

#include <quill/core/Message.h>
#include <quill/marbel/Bridge.h>
#include <quill/tarn/base/Units.h>
#include <quill/xt/VorXTFace.h>
#include <quill/xt/attributes/KernelAttributes.h>
#include <quill/xt/session/XTCall.h>
#include <quill/xt/session/_VorXTEntity.h>

using namespace quill;

namespace {

/// The faces that are numbered; none after a message.
JtVec<int> facesToNumber(const JtXTBrep* brep, const char* heading) {
    JtVec<int> faces;
    if (!brep)
        post(VorInfo::VorERROR, heading, "XT Brep not specified.\n", "Aborting...\n");
    else if (JtXTBrepUtil::ensureAttdef(MB_ATT_faceGroup) && (!brep->indexedFaceList(faces) || faces.empty()))
        post(VorInfo::VorERROR, heading, "Failed creating indexed face list\n", "Aborting...\n");
    return faces;
}

/// 0 for an entity that is no body, face or edge.
int owningBody(int entity) {
    int body = isKernelEntityOfClass(entity, MB_CLASS_body) ? entity : 0;
    if (isKernelEntityOfClass(entity, MB_CLASS_face)) MB_FACE_ask_body(entity, body);
    if (isKernelEntityOfClass(entity, MB_CLASS_edge)) MB_EDGE_ask_body(entity, body);
    return body;
}

} // namespace

int VorXT::unitsToMeters(VorUnits units, double& factor) {
    // The range check guards the index into the table of units. Outside it, factor keeps the value
    // that the caller gave it.
    if (units < VorMICROMETERS || units > VorMILS) return 0;
    factor = Jt::lengthUnits[units].metres;
    return 1;
}

int VorXT::checkEntityForAttribute(int entity, const char* attdefName) {
    return attdefName && !kernelAttribs(entity, attdefName).empty();
}

int VorXT::removeXTEntityAttrib(int entity, const char* attdefName) {
    if (!isKernelEntityOfClass(entity, MB_CLASS_any))
        return fail(VorInfo::VorWARN, "VorXT::removeXTEntityAttrib( )", lineEnd, "Entity doesn't exist!",
                    lineEnd);
    // An unknown definition answers 0 without a message, but a known one that this entity doesn't
    // carry counts as removed.
    if (!attdefName || !findKernelAttribDef(attdefName)) return 0;
    return deleteKernelAttribs(entity, attdefName) ||
           fail(VorInfo::VorWARN, "VorXT::removeXTEntityAttrib()\n", "Failed to delete ", attdefName,
                " attributes\n");
}

int VorXT::checkEntityForColor(int entity) { return checkEntityForAttribute(entity, MB_ATT_colour); }

int VorXT::removeEntityXTColor(int entity) {
    // The translucency is touched only after the colour was removed or found absent, so a failure
    // at the colour leaves it in place.
    return removeXTEntityAttrib(entity, MB_ATT_colour) && removeXTEntityAttrib(entity, MB_ATT_translucency);
}

int VorXT::getXTFaceColor(int face, JtFixedVec<double, 4>& rgba) {
    // An alpha of -1 says that neither attribute was read. The function still answers 1 for a
    // plain face, so callers must look at the alpha and not just at the result.
    rgba = {0, 0, 0, -1};
    if (!isKernelEntityOfClass(face, MB_CLASS_any)) return 0;
    std::vector<double> rgb;
    if (const auto colours = kernelAttribs(face, MB_ATT_colour);
        !colours.empty() && !MB_ATTRIB_ask_doubles(colours[0], 0, rgb) && rgb.size() == 3)
        rgba = {rgb[0], rgb[1], rgb[2], 1};
    const std::vector<int> translucencies = kernelAttribs(face, MB_ATT_translucency);
    if (translucencies.empty()) return 1;
    double translucency = 0;
    if (MB_ATTRIB_ask_nth_double(translucencies[0], 0, 0, translucency)) return 0;
    // The kernel stores the opposite of alpha: a translucency of 0.25 gives 0.75. Without that
    // attribute a coloured face keeps the alpha of 1 set above.
    rgba[3] = 1 - translucency;
    return 1;
}

bool VorXT::ensureXTFaceCacheAttribDef() { return getFaceInCacheAttrDef(); }
int VorXT::getFaceInCacheAttrDef() { return JtXTBrepUtil::ensureAttdef(MB_ATT_cached); }

int VorXT::assignXtFaceGroupIds(const Jt::SharedPtr<JtXTBrep>& brep, int& error) {
    constexpr char heading[] = "VorXT::assignXtFaceGroupIds()\n";
    error = 0;
    // Old numbers go first, or a second run would add another attribute beside the one that
    // getFaceGroupID reads. A null brep skips this, since facesToNumber reports it.
    if (brep && !clearXtFaceGroupIds(brep, error))
        return fail(VorInfo::VorERROR, heading, "Failed clearing existing face group attributes\n");
    const JtVec<int> faces = facesToNumber(brep.get(), heading);
    // Groups follow the order of the indexed face list, from 0: three faces get 0, 1 and 2. The
    // first failure returns at once, and the faces before it keep their numbers.
    for (int group = 0; const int face : faces) {
        int attrib = 0;
        if ((error = MB_ATTRIB_create_empty(face, findKernelAttribDef(MB_ATT_faceGroup), attrib)))
            return fail(VorInfo::VorWARN, heading, "Failed creating face group attribute on ", "XT face\n",
                        "Skipping...\n");
        if ((error = MB_ATTRIB_set_ints(attrib, 0, 1, &group)))
            return fail(VorInfo::VorWARN, heading, "Failed setting face group value on XT face\n",
                        "Skipping...\n");
        ++group;
    }
    return !faces.empty();
}

int VorXT::clearXtFaceGroupIds(const Jt::SharedPtr<JtXTBrep>& brep, int& error) {
    constexpr char heading[] = "VorXT::clearXtFaceGroupIds()\n";
    error = 0;
    const JtVec<int> faces = facesToNumber(brep.get(), heading);
    int cleared = !faces.empty();
    // Unlike the numbering, this goes on after a failure, so that as many faces as possible are
    // cleared; one failure is enough to spoil the result.
    for (const int face : faces)
        if (int deleted = 0;
            (error = MB_ENTITY_delete_attribs(face, findKernelAttribDef(MB_ATT_faceGroup), deleted)))
            cleared = fail(VorInfo::VorWARN, heading, "Failed to delete XT attribute\n");
    return cleared;
}

int VorXT::getFaceGroupID(VorXTFace* face, int& groupId, int& error) {
    groupId = -1;
    error = 0;
    if (!face)
        return fail(VorInfo::VorERROR, "VorXT::getFaceGroupID()\n", "XT face not specified.\n",
                    "Aborting...\n");
    const std::vector<int> attribs = kernelAttribs(kernelTagOf(face), MB_ATT_faceGroup);
    std::vector<int> values;
    // A face without a number answers 0 with error 0 and a groupId of -1, whereas a kernel failure
    // also leaves its code in error.
    if (attribs.empty() || (error = MB_ATTRIB_ask_ints(attribs[0], 0, values)) || values.empty()) return 0;
    groupId = values[0];
    return 1;
}

int VorXT::getXTScale(MB_BODY_t body, double& scale) { return JtXTBrepUtil::obtainScaleToXt(body, scale); }
int VorXT::getXTScale(JtXTBrep* brep, double& scale) { return JtXTBrepUtil::obtainScaleToXt(brep, scale); }
int VorXT::ensureJTXTScaleAttrDef(int& attdef) {
    return (attdef = JtXTBrepUtil::ensureAttdef(MB_ATT_scale)) != 0;
}

int VorXT::setXTScale(int entity, int attdef, double scale) {
    int attrib = 0;
    // An entity that already has a scale attribute gets its value overwritten, so a repeated call
    // doesn't pile up attributes.
    if (MB_ENTITY_ask_first_attrib(entity, attdef, attrib))
        return fail(VorInfo::VorERROR, "Failed to query xt entity for scale attribute!\n");
    if (!attrib && MB_ATTRIB_create_empty(entity, attdef, attrib))
        post(VorInfo::VorERROR, "Failed to create scale attribute and associate it to the xt entity!\n");
    return MB_ATTRIB_set_named_doubles(attrib, MB_ATT_scaleField, 1, &scale) == 0 ||
           fail(VorInfo::VorERROR, "Failed in setting scale attribute values.\n");
}

int VorXT::setJTXTScale(JtXTBrep* brep, double scale) {
    if (!brep) return 0;
    int definition = 0;
    if (!ensureJTXTScaleAttrDef(definition))
        return fail(VorInfo::VorERROR, "Failed to ensure scale attribute definition!\n");
    JtVec<int> bodies;
    // The scale goes on each body of the part, because that is where processEntityForXTScaling
    // looks for it, even when it is given a face or edge.
    brep->getPart(bodies);
    for (const int body : bodies) setXTScale(body, definition, scale);
    return 1;
}

int VorXT::processEntityForXTScaling(int entity, VorUnits units, double& oldScale) {
    oldScale = 0;
    if (!isKernelEntityOfClass(entity, MB_CLASS_any)) return 0;
    const int body = owningBody(entity);
    if (!body)
        return fail(VorInfo::VorWARN, "Cannot check for scale attribute on unsupported entity type. ",
                    "Only edges, faces or body types are supported.\n ");
    // The old scale must be read before setXTScale overwrites it. It stays 0 when the body had
    // none.
    if (checkEntityForAttribute(body, MB_ATT_scale)) getXTScale(body, oldScale);
    // Units outside the table leave this at 1, so the body is then marked as being in metres.
    // Millimetres would give 0.001.
    double factor = 1;
    unitsToMeters(units, factor);
    int definition = 0;
    return ensureJTXTScaleAttrDef(definition) && setXTScale(body, definition, factor);
}

int VorXT::resetOriginalXTScale(int entity, double scale) {
    const int body = owningBody(entity);
    if (!body)
        return fail(VorInfo::VorWARN,
                    isKernelEntityOfClass(entity, MB_CLASS_any)
                        ? "Cannot set scale attribute on unsupported type. "
                        : "Cannot set scale attribute on invalid entity. ",
                    "Only edges, faces or body types are supported.\n");
    int definition = 0;
    // A scale of 0, which processEntityForXTScaling reports for a body that had none, is refused
    // here, and the present one stays.
    return ensureJTXTScaleAttrDef(definition) && scale > 0 && setXTScale(body, definition, scale);
}
