#pragma once

#include <quill/core/VorEntity.h>

#include <memory>

class _VorGuidImpl;

/// A text that identifies something for good. The GUID manager makes and owns every one.
class QUILL_API VorGuid : public VorEntity {
  public:
    VOR_CLASS_TYPE(VorGuid, VorGUID)

    VorGuid(const VorGuid&); ///< without text: an identity is never copied
    VorGuid& operator=(const VorGuid&) { return *this; }

    int getUidString(VorString& uidString) const; ///< 0 when there is none

    const _VorGuidImpl* impl() const { return _impl.get(); }

  protected:
    explicit VorGuid(std::unique_ptr<_VorGuidImpl> impl);
    ~VorGuid() override;

    std::unique_ptr<_VorGuidImpl> _impl;
    friend class _VorGuidManagerImpl;
};
