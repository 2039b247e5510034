#pragma once

#include <quill/core/VorEntity.h>
#include <quill/pmi/store/_VorPMIPropTableUser.h>

class VorPMIMember;
class _VorPMIGenericImpl;

/// A member holds no values: it is a path in the table of its entity. A property of it is
/// `owner()->getKeyValue(key("bold"), ...)`.
class _VorPMIMemberImpl {
  public:
    _VorPMIGenericImpl* owner() const { return _owner; } ///< null for a member that no entity has made
    JtString keyPath() const;                            ///< which changes when an item before it goes
    int index() const;                                   ///< in its list; -1 for a single one
    bool hasFlatKeys() const { return _flatKeys; }
    /// With `flat`, for a property that an outline of the older form keeps beside its parent's.
    JtString key(const JtString& property, bool flat = false) const;
    /// The debug message of a read of that property that has failed.
    void reportFailedRead(const JtString& property) const;

    // Without an owner these answer 0 or null.

    int countItems(const JtString& list) const;
    VorPMIMember* addChildMember(VorEntity::TypeID type, const JtString& name, int index = -1,
                                 bool flat = false, int visibility = quill::pmi::hidden);
    VorPMIMember* getChildMember(VorEntity::TypeID type, const JtString& name, int index = -1,
                                 bool flat = false) const;
    int unsetChildMember(VorEntity::TypeID type, const JtString& name, int index = -1, bool flat = false);

  private:
    friend class _VorPMIGenericImpl;

    _VorPMIGenericImpl* _owner = nullptr;
    quill::pmi::KeyTree::Place _place{};
    bool _flatKeys = false;
};
