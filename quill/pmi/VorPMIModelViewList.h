#pragma once

#include <quill/pmi/VorPMIEntity.h>

class VorPMIModelView;
class VorPMIViewSet;
class _VorPMIModelViewListImpl;

/// Model views and view sets in the order in which a viewer offers them. A list comes back from a file only
/// when it reaches every view of its node.
class QUILL_API VorPMIModelViewList : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorPMIModelViewList, VorPMIMODELVIEWLIST)

    VorPMIModelViewList(const VorPMIModelViewList& other) : VorRefCounted(other) {}
    VorPMIModelViewList& operator=(const VorPMIModelViewList&) { return *this; }

    _VorPMIModelViewListImpl* getImpl() const { return _impl; }
    void setImpl(_VorPMIModelViewListImpl* impl); ///< takes over one that no list has; else changes nothing

    /// Of the list's own node. The list holds its members.
    int addMember(VorPMIModelView* pModelView);
    int addMember(VorPMIViewSet* pViewSet);
    int numMembers(int& nMembers) const;
    int getMember(int nIndex, VorPMIEntity*& pEntity) const;

    int getName(VorString& sOrderListName) const;
    int setName(const VorString& sOrderListName); ///< not empty
    int getCurrent(int& isCurrent) const;
    int setCurrent(int nCurrent); ///< 0 or 1

  protected:
    VorPMIModelViewList() = default;
    ~VorPMIModelViewList() override;

  private:
    _VorPMIModelViewListImpl* _impl = nullptr; // owned
};
