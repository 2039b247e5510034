/*
 * Implements the face: its loops, surface, attributes, id and monikers. Loops and surface go
 * through the links, so the store is changed before the mirror. Attributes and monikers live only
 * in the face object, and the attribute calls work directly on its list. The outer loop is found
 * by the kernel and translated back to a loop object, while the UV box comes from the store.
 */
#include <quill/xt/VorXTFace.h>

#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorTexImage.h>
#include <quill/xt/VorXTMaterial.h>
#include <quill/xt/topology/Links.h>

using namespace quill;

namespace {

using E = VorEntity;

ListLink<VorXTFace, VorXTLoop> loops(const VorXTFace& self) {
    return {self, impl(self).loops, "loop", MBL_FACE_attach_loop};
}
// The inner braces fill the ChildLink base, the rest the sense, the accepted classes and the store
// function, so the order must follow the declaration of GeometryLink.
GeometryLink<VorXTFace, VorXTSurface> surfaceOf(const VorXTFace& self) {
    return {{self, impl(self).surface, "surface"}, impl(self).sense, xtSurfaces, MBL_FACE_attach_surf};
}
MonikerLink<VorXTFace, VorXTEntityMoniker> monikers(const VorXTFace& self) {
    return {self, impl(self).monikers, "entityMoniker"};
}

// Compares for the exact type, so a class derived from a listed one is refused unless it is listed
// too. VorNONE and the two base types are let through because callers also pass the type as a
// filter. The heading must end its own line, as the warning follows directly.
bool isSupported(E::TypeID type, const char* heading) {
    for (const E::TypeID known :
         {E::VorNONE, E::VorATTRIB, E::VorMATERIAL, E::VorTEXIMAGE, E::VorXTATTRIB, E::VorXTMATERIAL})
        if (type == known) return true;
    post(VorInfo::VorWARN, heading,
         "VorXTFace supports only VorMaterial, VorXTMaterial and VorTexImage attribute types.\n");
    return false;
}

// Serves the three typed setters. What the face holds of T's type goes first, then attrib is
// added, so at most the new one remains. A null attrib stops after the removal and succeeds, which
// makes it the way to clear.
template <class T>
int replaceAll(VorXTFace& self, const char* method, const char* name, T* attrib, int& error) {
    XTCall call(self, method, given(name, attrib), reported(error));
    const VorEntityPtr<T> kept = attrib; // it may be the one that goes
    impl(self).attribs.removeAll(T::classTypeID());
    return call.status(!attrib || impl(self).attribs.add(attrib));
}

// Asks for the first attribute of T's type, which is what the static_cast relies on. The status is
// 1 whatever was found, so callers must test the pointer.
template <class T>
int getFirst(const VorXTFace& self, const char* method, const char* name, T*& attrib, int& error) {
    XTCall call(self, method, answered(name, attrib), reported(error));
    attrib = static_cast<T*>(impl(self).attribs.get(0, T::classTypeID()));
    return call.status(1);
}

} // namespace

// The delete and count names are also turned into strings by the macro, so the method name given
// to XTCall follows the name declared here. For the surface, deleting when none is held succeeds.
XT_LIST_CALLS(VorXTFace, VorXTLoop, loops, deleteChild, numChildren)
XT_GEOMETRY_CALLS(VorXTFace, Surface, surfaceOf, 1)

int VorXTFace::findOuterLoop(VorXTLoop*& loop, int& error) const {
    XTCall call(*this, "findOuterLoop", answered("loop", loop), reported(error));
    // Cleared first, so that each early return below leaves the caller with null.
    loop = nullptr;
    // This needs a face of the kernel, not just a store entity: a zero tag ends with MB_NO_ENTITY,
    // a tag of another class with MB_WRONG_CLASS.
    const int face = kernelTagOf(this);
    if (!face) return call.outcome(error, MB_NO_ENTITY);
    if (!isKernelEntityOfClass(face, MB_CLASS_face)) return call.outcome(error, MB_WRONG_CLASS);
    int outer = 0;
    // Two cases leave here. A kernel error gives status 0; a face for which the kernel names no
    // outer loop gives status 1 with a null loop.
    if ((error = MB_FACE_find_outer_loop(face, {}, outer)) || !outer) return call.status(!error);
    // The kernel answers with a tag, which helps the caller only if a loop object is known for it;
    // otherwise the call fails with MB_NO_ENTITY.
    loop = static_cast<VorXTLoop*>(findByKernelTag(outer));
    return call.outcome(error, loop ? 0 : MB_NO_ENTITY);
}

int VorXTFace::getUVBox(double& dU1, double& dV1, double& dU2, double& dV2, int& nError) const {
    XTCall call(*this, "getUVBox", answered("dU1", dU1), answered("dV1", dV1), answered("dU2", dU2),
                answered("dV2", dV2), reported(nError, "nError"));
    // The store fills a local array, so the caller's four values stay as they were on failure. The
    // order is low corner, then high corner: 0, 0, 1, 2 gives dU2 = 1 and dV2 = 2.
    double box[4] = {};
    if ((nError = MBL_FACE_find_uvbox(tagOf(this), {}, box))) return call.status(0);
    dU1 = box[0], dV1 = box[1], dU2 = box[2], dV2 = box[3];
    return call.status(1);
}

int VorXTFace::setMaterial(VorMaterial* material, int& error) {
    return replaceAll(*this, "setMaterial", "material", material, error);
}
int VorXTFace::getMaterial(VorMaterial*& material, int& error) const {
    return getFirst(*this, "getMaterial", "material", material, error);
}
int VorXTFace::setTexImage(VorTexImage* texImage, int& error) {
    return replaceAll(*this, "setTexImage", "texImage", texImage, error);
}
int VorXTFace::getTexImage(VorTexImage*& texImage, int& error) const {
    return getFirst(*this, "getTexImage", "texImage", texImage, error);
}
// Needs no test for an existing XT material, unlike addAttrib, since replaceAll removes the old
// one first.
int VorXTFace::setXTMaterial(VorXTMaterial* xtMaterial, int& error) {
    return replaceAll(*this, "setXTMaterial", "xtMaterial", xtMaterial, error);
}
int VorXTFace::getXTMaterial(VorXTMaterial*& xtMaterial, int& error) const {
    return getFirst(*this, "getXTMaterial", "xtMaterial", xtMaterial, error);
}

int VorXTFace::addAttrib(VorAttrib* attrib) {
    constexpr char heading[] = "VorXTFace::addAttrib( ).\n";
    XTCall call(*this, "addAttrib", given("attrib", attrib));
    if (!attrib || !isSupported(attrib->typeID(), heading)) return call.status(0);
    // Only XT materials are limited to one. A second VorMaterial or VorTexImage is not stopped
    // here; their setters are the calls that replace.
    if (attrib->isOfType(VorXTMATERIAL) && impl(*this).attribs.num(VorXTMATERIAL)) {
        post(VorInfo::VorWARN, heading, "Only one VorXTMaterial can be added to a VorXTFace.\n");
        return call.status(0);
    }
    return call.status(impl(*this).attribs.add(attrib));
}

// Needs no type test, since the attribute is named by its pointer and not by a type filter.
int VorXTFace::deleteAttrib(VorAttrib* theAttrib) {
    XTCall call(*this, "deleteAttrib", given("theAttrib", theAttrib));
    return call.status(impl(*this).attribs.removeAttrib(theAttrib));
}

int VorXTFace::deleteAttrib(int index, TypeID type) {
    XTCall call(*this, "deleteAttrib", given("index", index), given("type", type));
    // The type is tested first, so an unsupported one only posts the warning and the list is not
    // touched.
    return call.status(isSupported(type, "VorXTFace::deleteAttrib( ).\n") &&
                       impl(*this).attribs.remove(index, type));
}

int VorXTFace::getAttrib(int index, VorAttrib*& theAttrib, TypeID type) const {
    XTCall call(*this, "getAttrib", given("index", index), answered("theAttrib", theAttrib),
                given("type", type));
    // An unsupported type and an attribute that is not found both end as null with status 0; only
    // the posted warning tells them apart.
    theAttrib =
        isSupported(type, "VorXTFace::getAttrib( ).\n") ? impl(*this).attribs.get(index, type) : nullptr;
    return call.status(theAttrib != nullptr);
}

int VorXTFace::numAttribs(TypeID type) const {
    XTCall call(*this, "numAttribs", given("type", type));
    // An unsupported type counts as 0, the same answer as for a face without such attributes.
    return call.result(isSupported(type, "VorXTFace::numAttribs( ).\n") ? impl(*this).attribs.num(type) : 0);
}

int VorXTFace::setEntityId(int entityId, int& error) { return entityIdOf(*this).set(entityId, error); }
int VorXTFace::getEntityId(int& entityId, int& error) const { return entityIdOf(*this).get(entityId, error); }

// Moniker calls have no error argument, so the status is the only sign that null or a duplicate
// was refused.
int VorXTFace::addEntityMoniker(VorXTEntityMoniker* entityMoniker) {
    return monikers(*this).add("addEntityMoniker", entityMoniker);
}
int VorXTFace::numEntityMonikers() const { return monikers(*this).count("numEntityMonikers"); }
int VorXTFace::getEntityMoniker(VorXTEntityMoniker*& entityMoniker, int index) const {
    return monikers(*this).get("getEntityMoniker", entityMoniker, index);
}
int VorXTFace::deleteEntityMoniker(int index) { return monikers(*this).erase("deleteEntityMoniker", index); }
