/*
 * Holds the colours and factors of a surface, together with an optional JSON text that is stored
 * beside them and not read here. Field numbers serve the final and inhibit marks of JtAttribute,
 * while fields() lists the stored values for comparison. The two don't match one to one:
 * shininess, for example, is a value without a field number.
 */
#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/graph/attributes/JtAttribute.h>

#include <string>

namespace Jt {

/// How a surface looks.
class Material : public JtAttribute {
  public:
    JT_TYPE(Material, JtAttribute)

    /// Numbers of the fields that can be marked final or inhibited.
    enum Field {
        // The numbers are bit positions in the mark words, and 3 and 4 have no name but still
        // count. With FIELDS at 9, allFields() is 511, whereas marking just the seven named fields
        // gives 487, which isn't final as a whole.
        AMBIENT = 0,
        SPECULAR = 1,
        EMISSION = 2,
        REFLECTIVITY = 5,
        DIFFUSE_COLOR = 6,
        DIFFUSE_ALPHA = 7,
        BUMPINESS = 8,
        FIELDS = 9
    };
    int numFields() const override { return FIELDS; }

    /// Bits of the state word.
    static constexpr std::uint32_t _IS_MIXED_ACCUM = 0x01, _MIXED_ACCUM_MODIFIED = 0x02,
                                   s_uOverrideVtxClrsMask = 0x10;
    void _accumDynState() const {}

    bool setAmbientColor(const float* rgba) { return set(_ambient, rgba); }
    bool setDiffuseColor(const float* rgba) { return set(_diffuse, rgba); }
    bool setSpecularColor(const float* rgba) { return set(_specular, rgba); }
    bool setEmissionColor(const float* rgba) { return set(_emission, rgba); }
    bool setShininess(float value) { return _shininess = value, true; }
    bool setBumpiness(float value) { return _bumpiness = value, true; }
    bool setReflectivity(float value) { return _reflectivity = value, true; }
    bool setOverrideVertexColors(bool on) { return _overrideVertexColors = on, true; }

    const JtVec4f& ambientColor() const { return _ambient; }
    const JtVec4f& diffuseColor() const { return _diffuse; }
    const JtVec4f& specularColor() const { return _specular; }
    const JtVec4f& emissionColor() const { return _emission; }
    float shininess() const { return _shininess; }
    float bumpiness() const { return _bumpiness; }
    float reflectivity() const { return _reflectivity; }
    bool overrideVertexColors() const { return _overrideVertexColors; }

    /// A description in a standard notation (JSON), kept as it came.
    bool isStdMaterial() const { return !_stdMaterial.empty(); }
    const std::string& stdMaterial() const { return _stdMaterial; }
    // An empty text takes the description away again, since isStdMaterial() only asks whether
    // there is one.
    bool setStdMaterial(std::string json) { return _stdMaterial = std::move(json), true; }

    // Equality is exact: the JSON is compared as text, so a different spacing makes two materials
    // unequal.
    auto fields() const {
        return std::tie(_ambient, _diffuse, _specular, _emission, _shininess, _bumpiness, _reflectivity,
                        _overrideVertexColors, _stdMaterial);
    }

  protected:
    JT_EQUAL_BY_FIELDS(Material)

  private:
    static bool set(JtVec4f& color, const float* rgba);

    JtVec4f _ambient{0.2f, 0.2f, 0.2f, 1.0f}, _diffuse{0.8f, 0.8f, 0.8f, 1.0f},
        _specular{0.0f, 0.0f, 0.0f, 1.0f}, _emission{0.0f, 0.0f, 0.0f, 1.0f};
    float _shininess = 0, _bumpiness = 1, _reflectivity = 0;
    bool _overrideVertexColors = false;
    std::string _stdMaterial;
};

} // namespace Jt
