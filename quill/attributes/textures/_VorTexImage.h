#pragma once

#include <quill/attributes/VorTexImage.h>
#include <quill/attributes/_VorAttrib.h>

namespace Jt {
class TexImage;
}

class _VorTexImage : public VorTexImage, public _VorAttrib {
  public:
    explicit _VorTexImage(VorTexType type);
    Jt::TexImage* texture() const; ///< null for a type that doesn't exist
    bool isCubeMap() const;
    std::array<double, 3> tint() const override; ///< numbers by which pictures differ, whatever they show

  private:
    friend class VorTexImage;
    _VorAttrib* part() const override { return const_cast<_VorTexImage*>(this); }
    int numLevels() const;
    void rebuildMatrix();

    const VorTexType _type;
    // Raw pixels and the placement of the image, as their setters got them.
    int _xSize = 0, _ySize = 0;
    int _imageFormat = 1, _imageDataType = 3;
    bool _mipmap = false;
    float _translation[2] = {0, 0}, _scale[2] = {1, 1}, _center[2] = {0, 0};
    float _rotation = 0; // in degrees
};

namespace quill {

inline _VorTexImage& impl(VorTexImage& texture) { return static_cast<_VorTexImage&>(texture); }
inline const _VorTexImage& impl(const VorTexImage& texture) {
    return static_cast<const _VorTexImage&>(texture);
}

} // namespace quill
