#pragma once

#include <quill/pmi/VorPMIEntity.h>

class _VorPMIFolderImpl;

/// What design groups, view sets and containers share.
class QUILL_API VorPMIFolder : public VorPMIEntity {
  public:
    VOR_PMI_HANDLE(VorPMIFolder, VorPMIFOLDER)

    _VorPMIFolderImpl* getImpl() const;
};
