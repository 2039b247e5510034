#pragma once

#include <quill/pmi/store/_VorPMIEntityImpl.h>
#include <quill/tarn/pmi/PMIRecords.h>

/// A design group, a view set or a container. What it holds are its references.
class _VorPMIFolderImpl final : public _VorPMIEntityImpl {
  public:
    explicit _VorPMIFolderImpl(Kind kind = folder) : _VorPMIEntityImpl(kind) {}

    Jt::PMIAttrDesignGroup designGroup;
    std::size_t knownTexts = 0; ///< so many of its attributes have been made texts

    int referenceType() const override;
    const JtString& name() const override { return designGroup.name; }
    void setName(const JtString& name) override { designGroup.name = name; }
    void initNameAndId(int id) override;
};
