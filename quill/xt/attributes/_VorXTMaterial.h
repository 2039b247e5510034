#pragma once

#include <quill/attributes/_VorAttrib.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/tarn/base/Vectors.h>
#include <quill/xt/VorXTMaterial.h>

namespace Jt {
class Material;
}

class _VorXTMaterial : public VorXTMaterial, public _VorAttrib {
  public:
    using Color = JtFixedVec<double, 4>;

    _VorXTMaterial();
    /// The colour of a kernel face; false when it has none that a material could take.
    static bool colorOf(int kernelFace, Color& rgba);

    const Color& color() const { return _color; }
    int setColorValues(const Color& rgba);
    /// Compares as hosts see colours, in single precision.
    bool hasColor(const Color& rgba) const { return JtVec4f(rgba) == JtVec4f(_color); }
    bool paint(int kernelFace) const; ///< a face that has this colour stays untouched
    Jt::SharedPtr<Jt::Material> toCoreMaterial() const;

    bool equals(const _VorAttrib& other) const override;
    std::array<double, 3> tint() const override { return {_color[0], _color[1], _color[2]}; }
    const char* bareKind() const override { return className; }

  private:
    _VorAttrib* part() const override { return const_cast<_VorXTMaterial*>(this); }

    Color _color{0.8, 0.8, 0.8, 1.0};
};

namespace quill {
inline const _VorXTMaterial& impl(const VorXTMaterial& material) {
    return static_cast<const _VorXTMaterial&>(material);
}
} // namespace quill
