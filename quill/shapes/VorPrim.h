#pragma once

#include <quill/shapes/VorGeometry.h>

class VorMaterial;
class VorTriStripSet;

/// Many simple solids of one kind, stored by a few numbers each instead of a mesh. The concrete sets say
/// which numbers. All counts are numbers of floats, 3 a primitive for origins and colours.
class QUILL_API VorPrim : public VorGeometry {
    VOR_CLASS(VorPrim, VorPRIM)

    VOR_ENUM(Binding, VorNONE, VorVERTEX)

    virtual int getBindings(Binding& cBind, Binding& tBind) const = 0;
    virtual int addSet(float* origins, int originCount, float* parameters, int parameterCount, float* colors,
                       int colorCount) = 0; ///< colours may be absent
    /// The arrays belong to the caller. A black primitive comes without a colour. Reading in increasing order
    /// is quickest.
    virtual int getInternal(float*& origins, int& originCount, float*& parameters, int& parameterCount,
                            float*& colors, int& colorCount, int setNum) const = 0;
    virtual int numOfSets() const = 0; ///< -1 when there is none
    virtual int setMaterial(VorMaterial* material) = 0;
    virtual int getMaterial(VorMaterial*& material) const = 0;
    virtual int tessellate(VorTriStripSet*& tessResult) = 0; ///< a new set with the mesh of all primitives
};
