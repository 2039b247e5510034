#pragma once

#include <quill/marbel/VorKernelTags.h>
#include <quill/xt/VorXTTopology.h>

class VorAttrib;
class VorMaterial;
class VorTessParams;
class VorTexImage;
class VorTriStripSet;
class VorXTEntityMoniker;
class VorXTLoop;
class VorXTMaterial;
class VorXTSurface;

/// A piece of a surface, bounded by loops. With sense 1 its normal is that of the surface.
class QUILL_API VorXTFace : public VorXTTopology {
    VOR_CLASS(VorXTFace, VorXTFACE)
    VOR_XT_EQUALITY(VorXTFace)

    int addChild(VorXTLoop* loop, int& error);
    int insertChild(VorXTLoop* loop, VorXTLoop* previous, int& error); ///< first when previous is null
    int insertChild(VorXTLoop* loop, int position, int& error);
    int getChild(VorXTLoop*& loop, int index, int& error) const;
    int deleteChild(int index, int& error);
    int numChildren(int& error) const;
    /// Needs a prepared body. A face without an outer loop answers 1 and null.
    int findOuterLoop(VorXTLoop*& loop, int& error) const;

    int setSurface(VorXTSurface* surface, int sense, int& error);
    int setSurface(VorXTSurface* surface, int& error); ///< with sense 1
    int getSurface(VorXTSurface*& surface, int& sense, int& error) const;
    int getSurface(VorXTSurface*& surface, int& error) const;
    int deleteSurface(int& error);
    int getUVBox(double& dU1, double& dV1, double& dU2, double& dV2, int& nError) const;

    /// A face carries materials, texture images and one XT material. A setter replaces all of its kind; null
    /// removes them. Type 0 and VorATTRIB mean all kinds.
    int setMaterial(VorMaterial* material, int& error);
    int getMaterial(VorMaterial*& material, int& error) const;
    int setTexImage(VorTexImage* texImage, int& error);
    int getTexImage(VorTexImage*& texImage, int& error) const;
    int setXTMaterial(VorXTMaterial* xtMaterial, int& error);
    int getXTMaterial(VorXTMaterial*& xtMaterial, int& error) const;
    int addAttrib(VorAttrib* attrib);
    int deleteAttrib(VorAttrib* theAttrib);
    int deleteAttrib(int index, TypeID type);
    int getAttrib(int index, VorAttrib*& theAttrib, TypeID type) const;
    int numAttribs(TypeID type) const;

    /// The same for a face of a kernel body. Its XT material is the colour that the kernel keeps for it.
    static int addAttrib(MB_FACE_t mbFace, VorAttrib* attrib, int& error);
    static int deleteAttrib(MB_FACE_t mbFace, int index, int& error, TypeID type = VorNONE);
    static int deleteAttrib(MB_FACE_t mbFace, VorAttrib* attrib, int& error);
    static int getAttrib(MB_FACE_t mbFace, int index, VorAttrib*& attrib, int& error, TypeID type = VorNONE);
    static int numAttribs(MB_FACE_t mbFace, int& error, TypeID type = VorNONE);
    static int getXTMaterial(MB_FACE_t mbFace, VorXTMaterial*& xtMaterial, int& error);
    static int setXTMaterial(MB_FACE_t mbFace, VorXTMaterial* xtMaterial, int& error);

    /// The host's number, 0 or more, which files keep and PMI refers to; -1 when there is none.
    int setEntityId(int entityId, int& error);
    int getEntityId(int& entityId, int& error) const;

    int addEntityMoniker(VorXTEntityMoniker* entityMoniker);
    int numEntityMonikers() const;
    int getEntityMoniker(VorXTEntityMoniker*& entityMoniker, int index) const;
    int deleteEntityMoniker(int index);

    /// Needs a prepared body. The angular tolerance is in degrees.
    int tessellate(VorUnits units, const VorTessParams* params, VorTriStripSet*& tessResult);
    int tessellate(const VorTessParams* params, VorTriStripSet*& tessResult);
    static int tessellate(VorUnits units, MB_FACE_t face, const VorTessParams* params,
                          VorTriStripSet*& tessResult);
    static int tessellate(MB_FACE_t face, const VorTessParams* params, VorTriStripSet*& tessResult);
};
