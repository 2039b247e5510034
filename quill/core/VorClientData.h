#pragma once

#include <quill/core/VorRefCounted.h>

/// Data that travels with the model without being part of it. A host derives its own classes from it.
class QUILL_API VorClientData : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorClientData, VorCLIENTDATA)

    VorClientData(const VorClientData&) : VorRefCounted() {}
    VorClientData& operator=(const VorClientData&) { return *this; }

    int operator==(const VorClientData& otherClientData) const; ///< 1 when both are of one class
    int operator!=(const VorClientData& other) const { return !(*this == other); }

  protected:
    VorClientData();
    ~VorClientData() override;
};
