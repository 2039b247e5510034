#pragma once

#include <quill/attributes/VorAttrib.h>

/// What all lights have. Colours are four floats: red, green, blue, alpha.
class QUILL_API VorLight : public VorAttrib {
    VOR_CLASS(VorLight, VorLIGHT)

    /// Where positions and directions count: in the view, in the model, or in the world.
    VOR_ENUM(VorLightCoordSys, VorLIGHTCOORDS_NONE, VorLIGHTCOORDS_VPCS, VorLIGHTCOORDS_MCS,
             VorLIGHTCOORDS_WCS)

    int setAmbientColor(const float* ambient);
    int getAmbientColor(float*& ambient) const;
    int setDiffuseColor(const float* diffuse);
    int getDiffuseColor(float*& diffuse) const;
    int setSpecularColor(const float* specular);
    int getSpecularColor(float*& specular) const;
    int setBrightness(float brightness);
    int getBrightness(float& brightness) const;
    int setCoordSys(VorLightCoordSys coord);
    int getCoordSys(VorLightCoordSys& coord) const;

    int operator==(const VorLight& otherLight) const;
    int operator!=(const VorLight& otherLight) const { return !(*this == otherLight); }
};
