#pragma once

#include <quill/pmi/VorPMIEntity.h>

class _VorPMIModelViewListImpl;

/// Model views and view sets in the order in which a viewer offers them.
class QUILL_API VorPMIModelViewList : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorPMIModelViewList, VorPMIMODELVIEWLIST)

    VorPMIModelViewList(const VorPMIModelViewList& other) : VorRefCounted(other) {}
    VorPMIModelViewList& operator=(const VorPMIModelViewList&) { return *this; }

    _VorPMIModelViewListImpl* getImpl() const { return _impl; }
    void setImpl(_VorPMIModelViewListImpl* impl); ///< takes it over; null changes nothing

  protected:
    VorPMIModelViewList() = default;
    ~VorPMIModelViewList() override;

  private:
    _VorPMIModelViewListImpl* _impl = nullptr; // owned
};
