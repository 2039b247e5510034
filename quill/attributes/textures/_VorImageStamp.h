#pragma once

#include <quill/attributes/VorImageStamp.h>
#include <quill/attributes/_VorAttrib.h>

namespace Jt {
class TexImage;
}

/// Files store a stamp as a texture that viewers pass over, with four properties that tell what it is.
class _VorImageStamp : public VorImageStamp, public _VorAttrib {
  public:
    _VorImageStamp();

    /// An empty name leaves the stamp as it is and succeeds.
    int loadFromFile(const VorString& fileName, VorScreenPosition position, int xDPI, int yDPI);
    int initFromCore(Jt::TexImage* core); ///< 0 when the texture is no stamp
    int applyStampProperties();

  private:
    friend class VorImageStamp;
    bool equals(const _VorAttrib&) const override { return false; }
    _VorAttrib* part() const override { return const_cast<_VorImageStamp*>(this); }

    int _xDPI = 0, _yDPI = 0;
    VorScreenPosition _position = VorSCREENPOSITION_MID_CENTER;
};

namespace quill {
bool isImageStampTexture(const JtAttribute* core);
} // namespace quill
