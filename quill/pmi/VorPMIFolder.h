#pragma once

#include <quill/pmi/VorPMIEntity.h>

class _VorPMIFolderImpl;

/// What design groups, view sets and containers share.
class QUILL_API VorPMIFolder : public VorPMIEntity {
  public:
    VOR_PMI_HANDLE(VorPMIFolder, VorPMIFOLDER)

    _VorPMIFolderImpl* getImpl() const;

    /// Texts that describe the folder; numProperties() counts them. A container has none.
    int addDGProperty(const VorString& key, const VorString& value, const VorString& description);
    int getDGProperty(int index, VorString& key, VorString& value, VorString& description) const;
};
