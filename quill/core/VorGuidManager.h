#pragma once

#include <quill/core/VorGuid.h>

class _VorGuidManagerImpl;

/// All GUIDs of the process, each text once. It owns them; they live until the library stops.
class QUILL_API VorGuidManager : public VorEntity {
  public:
    VOR_CLASS_TYPE(VorGuidManager, VorGUIDMANAGER)

    VorGuidManager(const VorGuidManager&); ///< an empty manager without GUIDs
    VorGuidManager& operator=(const VorGuidManager&) { return *this; }

    /// The GUID with that text, of whatever kind, or a new one of the kind asked for: VorGUID takes any text,
    /// VorXTMONIKERGUID the form {01234567-89ab-cdef-0123-456789abcdef}. Null when neither is possible.
    VorGuid* createGuid(VorEntity::TypeID guidType, const VorString& uidString);
    int findGuid(const VorString& uidString, VorGuid*& guid) const;

    /// Counted over those of one kind; VorGUID takes all kinds together.
    VorGuid* guid(int index, VorEntity::TypeID guidType) const;
    int numGuids(VorEntity::TypeID guidType) const;

    _VorGuidManagerImpl* impl() const { return _impl.get(); }

  protected:
    VorGuidManager();
    ~VorGuidManager() override;

  private:
    std::unique_ptr<_VorGuidManagerImpl> _impl;
    friend class _VorGuidManagerImpl;
};
