/*
 * Keeps a core image descriptor behind the public texture description, and lets library code reach
 * it through impl().
 */
#pragma once

#include <quill/attributes/VorTexImageDescription.h>

#include <memory>

class JtImageDescriptor;
class VorString;

class _VorTexImageDescription : public VorTexImageDescription {
  public:
    _VorTexImageDescription();
    ~_VorTexImageDescription() override;

    const JtImageDescriptor& descriptor() const { return *_descriptor; }
    void setDescriptor(const JtImageDescriptor& descriptor); ///< the pixels stay where they are
    bool loadFromFile(const VorString& fileName);            ///< the description owns the pixels then

  private:
    friend class VorTexImageDescription;
    // The type is only declared here, so the destructor has to be defined where JtImageDescriptor
    // is complete.
    std::unique_ptr<JtImageDescriptor> _descriptor;
};

namespace quill {
// Unchecked: it holds only for objects that were created as _VorTexImageDescription.
inline _VorTexImageDescription& impl(VorTexImageDescription& d) {
    return static_cast<_VorTexImageDescription&>(d);
}
inline const _VorTexImageDescription& impl(const VorTexImageDescription& d) {
    return static_cast<const _VorTexImageDescription&>(d);
}
} // namespace quill
