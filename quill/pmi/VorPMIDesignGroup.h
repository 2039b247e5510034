#pragma once

#include <quill/pmi/VorPMIFolder.h>

/// A group of PMI and geometry that belong together.
class QUILL_API VorPMIDesignGroup : public VorPMIFolder {
  public:
    VOR_PMI_HANDLE(VorPMIDesignGroup, VorPMIDESIGNGROUP)

    // By getId() and getCadType(); no model views. A reason of -1 takes the usual one.
    int addEntity(int dstId, int dstType, const VorString& path = {}, int reason = -1);
    int numEntities(int& count) const;
    int getEntity(int index, int& dstId, int& dstType, VorString& path, int& reason) const;
    int getEntity(int index, int& dstId, int& dstType, VorString& path) const;
    int unsetEntity(int index);
};
