#pragma once

#include <quill/pmi/store/ValidationStore.h>
#include <quill/pmi/store/_VorPMIEntityImpl.h>
#include <quill/pmi/store/_VorPMIPropTableUser.h>
#include <quill/tarn/pmi/PMIRecords.h>

/// A model view: a camera in single precision, and a table of attributes. What it shows are its references.
class _VorPMIModelViewImpl final : public _VorPMIEntityImpl,
                                   public _VorPMIPropTableUser,
                                   public _VorPMIValidationUser {
  public:
    _VorPMIModelViewImpl() : _VorPMIEntityImpl(modelView) {}

    Jt::PMIAttrModelView record; ///< its properties stay empty

    int referenceType() const override { return quill::pmi::endModelView; }
    const JtString& name() const override { return record.name; }
    void setName(const JtString& name) override { record.name = name; }
    void initNameAndId(int id) override;
};
