#pragma once

#include <quill/brep/VorTopology.h>

class VorLight;
class VorLoop;
class VorMaterial;
class VorSurface;
class VorTessParams;
class VorTexImage;
class VorTriStripSet;

/// The part of a surface that its loops enclose; all of it without any.
class QUILL_API VorFace : public VorTopology {
    VOR_CLASS(VorFace, VorFACE)

    int addChild(VorLoop* loop);
    int getChild(VorLoop*& l1, int index) const;
    int deleteChild(int index);
    int numChildren() const;

    int setMaterial(VorMaterial* material);
    int getMaterial(VorMaterial*& material) const;
    int setTexImage(VorTexImage* texImage);
    int getTexImage(VorTexImage*& texImage) const;
    int setLight(VorLight* light); ///< no file keeps it
    int getLight(VorLight*& light) const;

    int setReverseNormals(int trueFalse); ///< 1: the face looks against the normal of its surface
    int getReverseNormals(int& trueFalse) const;
    int reverseNormals();     ///< sets that flag
    int getId(int& id) const; ///< 0 when it has none

    int setSurface(VorSurface* surf);
    int getSurface(VorSurface*& surf) const;
    VorSurface* surface() const;

    /// A new set, the caller's. Tolerances count as absolute, also a relative chord.
    int tessellate(VorTessParams* tessParams, VorTriStripSet*& tessResult) const;

    /// By id, flag, material, light and number of loops; geometry doesn't count.
    int operator==(const VorFace& otherFace) const;
    int operator!=(const VorFace& other) const { return !(*this == other); }
};
