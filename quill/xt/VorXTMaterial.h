#pragma once

#include <quill/xt/VorXTAttrib.h>

/// The plain colour of an XT face: red, green, blue and alpha, each from 0 to 1; light grey at first. It has
/// no name, scope or properties.
class QUILL_API VorXTMaterial : public VorXTAttrib {
    VOR_CLASS(VorXTMaterial, VorXTMATERIAL)

    int setColor(const float* fColor);
    int getColor(float*& fColor) const; ///< a new array: VorEntityFactory::deleteMemory

    int operator==(const VorXTMaterial& otherMaterial) const;
    int operator!=(const VorXTMaterial& otherMaterial) const { return !(*this == otherMaterial); }
};
