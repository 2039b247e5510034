#pragma once

#include <quill/attributes/VorTexImageDescription.h>
#include <quill/tarn/graph/attributes/Image.h>

class VorString;

class _VorTexImageDescription : public VorTexImageDescription {
  public:
    const JtImageDescriptor& descriptor() const { return _descriptor; }
    void setDescriptor(const JtImageDescriptor& descriptor); ///< the pixels stay where they are
    bool loadFromFile(const VorString& fileName);            ///< the description owns the pixels then
    /// False when it asks for more bytes than there are. Of a host's pixels only the host knows.
    bool fitsPixels() const;

  private:
    friend class VorTexImageDescription;
    JtImageDescriptor _descriptor;
    JtImageDescriptor _given; // as the pixels were when the library handed them over
    JtImage _image;           // whose pixels the descriptor points at after a file was loaded
};

namespace quill {
inline _VorTexImageDescription& impl(VorTexImageDescription& d) {
    return static_cast<_VorTexImageDescription&>(d);
}
inline const _VorTexImageDescription& impl(const VorTexImageDescription& d) {
    return static_cast<const _VorTexImageDescription&>(d);
}
} // namespace quill
