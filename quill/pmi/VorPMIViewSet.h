#pragma once

#include <quill/pmi/VorPMIFolder.h>

/// A group of model views.
class QUILL_API VorPMIViewSet : public VorPMIFolder {
  public:
    VOR_PMI_HANDLE(VorPMIViewSet, VorPMIVIEWSET)

    // By getId() and getCadType(). A reason of -1 takes the usual one.
    int addModelView(int dstId, int dstType, int reason = -1);
    int numModelViews(int& count) const;
    int getModelView(int index, int& dstId, int& dstType, int& reason) const;
    int getModelView(int index, int& dstId, int& dstType) const;
    int unsetModelView(int index);
};
