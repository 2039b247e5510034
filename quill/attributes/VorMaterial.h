#pragma once

#include <quill/attributes/VorAttrib.h>

class VorCrosshatchPattern;
class VorEntityList;
class VorReference;

/// The look of a surface. Colours are four floats: red, green, blue, alpha. Each field also says what it
/// means for the nodes below; VorFIELD_INHERITANCE_NOCHANGE sets a value alone.
class QUILL_API VorMaterial : public VorAttrib {
    VOR_CLASS(VorMaterial, VorMATERIAL)

    int setAmbientColor(const float* ambient, VorFieldInheritanceType inheritanceType);
    int getAmbientColor(float*& ambient) const;
    int getAmbientColor(VorFieldInheritanceType& inheritanceType) const;
    int getAmbientColor(float*& ambient, VorFieldInheritanceType& inheritanceType) const;

    int setDiffuseColor(const float* diffuse, VorFieldInheritanceType colorInheritanceType,
                        VorFieldInheritanceType alphaInheritanceType);
    int getDiffuseColor(float*& diffuse) const;
    int getDiffuseColor(VorFieldInheritanceType& colorInheritanceType,
                        VorFieldInheritanceType& alphaInheritanceType) const;
    int getDiffuseColor(float*& diffuse, VorFieldInheritanceType& colorInheritanceType,
                        VorFieldInheritanceType& alphaInheritanceType) const;

    int setSpecularColor(const float* specular, VorFieldInheritanceType inheritanceType);
    int getSpecularColor(float*& specular) const;
    int getSpecularColor(VorFieldInheritanceType& inheritanceType) const;
    int getSpecularColor(float*& specular, VorFieldInheritanceType& inheritanceType) const;

    int setEmissionColor(const float* emission, VorFieldInheritanceType inheritanceType);
    int getEmissionColor(float*& emission) const;
    int getEmissionColor(VorFieldInheritanceType& inheritanceType) const;
    int getEmissionColor(float*& emission, VorFieldInheritanceType& inheritanceType) const;

    int setShininess(float shininess);
    int getShininess(float& shininess) const;

    int setBumpiness(float bumpiness, VorFieldInheritanceType inheritanceType);
    int getBumpiness(float& bumpiness) const;
    int getBumpiness(VorFieldInheritanceType& inheritanceType) const;
    int getBumpiness(float& bumpiness, VorFieldInheritanceType& inheritanceType) const;

    int setReflectivity(float reflectivity, VorFieldInheritanceType inheritanceType);
    int getReflectivity(float& reflectivity, VorFieldInheritanceType& inheritanceType) const;

    /// The occurrence below the material's node whose own material gives way to this one. The path doesn't
    /// name the material's node itself.
    int setOverride(const VorReference& reference);
    int getOverride(VorReference& pathToDestNode, int resolve) const;
    int setOverride(VorEntityList* pathToDestNode);        ///< deprecated
    int getOverride(VorEntityList*& pathToDestNode) const; ///< deprecated; a new list, the caller's

    /// How cut faces are hatched. The pattern needs lines, and its name must be free on the material's node.
    /// A material with a pattern becomes VorSHARED.
    int setPattern(VorCrosshatchPattern* pattern);
    int getPattern(VorCrosshatchPattern*& pattern) const;

    /// 1 when both core materials hold the same values.
    int operator==(const VorMaterial& otherMaterial) const;
    int operator!=(const VorMaterial& otherMaterial) const { return !(*this == otherMaterial); }
};

/// The standard-material text (JSON) of a material, which newest JT files carry.
QUILL_API int getSvm(VorMaterial* material, VorString& svmJson);
QUILL_API bool hasSvm(VorMaterial* material);
QUILL_API int setSvm(VorMaterial* material, const VorString& svmJson);
