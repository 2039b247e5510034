/*
 * Attribute kinds that carry plain values: a placement, shader settings, a line style and a list
 * of palette indices. Each keeps its values in private members and hands them out through fields()
 * as one tuple of references. A new member has to join that tuple, or code that works on fields()
 * will miss it. Setters written inline store what they get without a check; those defined
 * elsewhere can refuse.
 */
#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/graph/attributes/JtAttribute.h>

/// Places what is below it. Points are row vectors, the translation stands in the last row.
class JtXform : public JtAttribute {
  public:
    JT_TYPE(JtXform, JtAttribute)
    JtXform() = default;
    explicit JtXform(const JtMatrix4d& matrix) : _matrix(matrix) {}

    bool setMatrix(const float* rows);
    bool setMatrix(const double* rows);
    // The matrix is held in doubles, so this narrows it and a value may come back rounded.
    bool getMatrix(JtMatrix4f& matrix) const { return matrix = JtMatrix4f(_matrix), true; }
    bool getMatrix(JtMatrix4d& matrix) const { return matrix = _matrix, true; }
    const JtMatrix4d& matrix() const { return _matrix; }
    bool isIdentity() const { return _matrix.isIdentity(); }

    // The tuple refers to the member and copies nothing, so it must not outlive this object.
    auto fields() const { return std::tie(_matrix); }

  protected:
    JT_EQUAL_BY_FIELDS(JtXform)

  private:
    JtMatrix4d _matrix;
};

// Settings for environment mapping, bump mapping and Phong shading. The effects start enabled, but
// both channels start at -1, so no map is named until a channel is set. Channels and strengths are
// taken as they come, with no range kept.
class JtShaderEffects : public JtAttribute {
  public:
    JT_TYPE(JtShaderEffects, JtAttribute)

    bool setEnable(bool on) { return _enable = on, true; }
    bool setEnvMapChannel(int channel) { return _envMapChannel = channel, true; }
    bool setEnvMapReflectivity(float value) { return _envMapReflectivity = value, true; }
    bool setBumpMapChannel(int channel) { return _bumpMapChannel = channel, true; }
    bool setBumpiness(float value) { return _bumpiness = value, true; }
    bool setTanSpaceBumpMap(bool on) { return _tanSpaceBumpMap = on, true; }
    bool setPhongShading(bool on) { return _phongShading = on, true; }

    bool enable() const { return _enable; }
    int envMapChannel() const { return _envMapChannel; } ///< -1: none
    float envMapReflectivity() const { return _envMapReflectivity; }
    int bumpMapChannel() const { return _bumpMapChannel; } ///< -1: none
    float bumpiness() const { return _bumpiness; }
    bool tanSpaceBumpMap() const { return _tanSpaceBumpMap; }
    bool phongShading() const { return _phongShading; }

    auto fields() const {
        // The tuple has its own order, which isn't that of the members below. Inserting a value in
        // the middle shifts the later ones for code that picks by position.
        return std::tie(_enable, _envMapChannel, _envMapReflectivity, _bumpMapChannel, _bumpiness,
                        _tanSpaceBumpMap, _phongShading);
    }

  protected:
    JT_EQUAL_BY_FIELDS(JtShaderEffects)

  private:
    int _envMapChannel = -1, _bumpMapChannel = -1;
    float _envMapReflectivity = 0, _bumpiness = 1;
    bool _enable = true, _tanSpaceBumpMap = false, _phongShading = false;
};

// The type number and width of lines, 0 and 1 at the start. The width isn't checked, so zero and
// negative values are stored too.
class JtLineStyle : public JtAttribute {
  public:
    JT_TYPE(JtLineStyle, JtAttribute)
    static constexpr std::uint8_t _uLineTypeMask = 15;

    bool setLineType(int type); ///< 0 to 15
    bool setLineWidth(float width) { return _width = width, true; }
    // The mask keeps the low four bits. setLineType lets in nothing above 15, so the stored number
    // comes back unchanged.
    int lineType() const { return _type & _uLineTypeMask; }
    float lineWidth() const { return _width; }

    auto fields() const { return std::tie(_type, _width); }

  protected:
    JT_EQUAL_BY_FIELDS(JtLineStyle)

  private:
    std::uint8_t _type = 0;
    float _width = 1;
};

namespace Jt {

/// For each face or face group, the palette index of the attributes that it takes; 0xFFFFFFFF for none.
class PaletteMap : public JtAttribute {
  public:
    JT_TYPE(PaletteMap, JtAttribute)
    int _contentVersion() const override { return 103; }

    // Replaces the whole list; the indices aren't checked against a palette here.
    void setPaletteMap(const JtVec<std::uint32_t>& map) { _map = map; }
    const JtVec<std::uint32_t>& paletteMap() const { return _map; }

    auto fields() const { return std::tie(_map); }

  protected:
    JT_EQUAL_BY_FIELDS(PaletteMap)

  private:
    JtVec<std::uint32_t> _map;
};

} // namespace Jt
