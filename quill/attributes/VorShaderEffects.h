#pragma once

#include <quill/attributes/VorAttrib.h>

/// Per-pixel effects of a surface: a map of its surroundings, a bump map, and Phong shading.
class QUILL_API VorShaderEffects : public VorAttrib {
    VOR_CLASS(VorShaderEffects, VorSHADEREFFECTS)

    /// The space in which the bump map's normals are interpolated.
    VOR_ENUM(VorBumpMapNormalInterp, VorTANGENT_SPACE, VorOBJECT_SPACE)

    int getEnvMap(int& channel, float& reflectivity) const;
    int setEnvMap(int channel, float reflectivity);
    int getBumpMap(int& channel, VorBumpMapNormalInterp& normal, float& bumpiness) const;
    int setBumpMap(int channel, VorBumpMapNormalInterp normal, float bumpiness);
    int getPhongShading(int& trueFalse) const;
    int setPhongShading(int trueFalse);
};
