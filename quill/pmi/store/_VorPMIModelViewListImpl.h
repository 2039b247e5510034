#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorString.h>
#include <quill/pmi/VorPMIEntity.h>

#include <vector>

class VorPMIModelView;
class VorPMIViewSet;
class VorUnitHierarchy;

/// An order in which a viewer lists the model views and view sets of one node. Operations answer 1, or 0 with
/// their message.
class _VorPMIModelViewListImpl {
  public:
    explicit _VorPMIModelViewListImpl(VorUnitHierarchy& owner) : _ownerNode(&owner) {}

    int addMember(VorPMIModelView* view);
    int addMember(VorPMIViewSet* set);
    void addMember(VorPMIEntity& member) { _members.emplace_back(&member); } ///< without a look at it
    int getMember(int index, VorPMIEntity*& member) const;
    int numMembers() const { return int(_members.size()); }
    const std::vector<VorEntityPtr<VorPMIEntity>>& members() const { return _members; }

    int getCurrent() const { return _current; }
    int setCurrent(int current);
    const VorString& getName() const { return _name; }
    int setName(const VorString& name);

    bool isTaken = false; ///< by a handle, which deletes it

  private:
    friend class _VorPMIDataManager;
    int add(VorPMIEntity* member, const char* ifNull);

    VorUnitHierarchy* _ownerNode; // null once it is gone
    int _current = 0;
    VorString _name;
    std::vector<VorEntityPtr<VorPMIEntity>> _members;
};
