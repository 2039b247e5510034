#pragma once

#include <quill/pmi/VorPMIFolder.h>

/// A group of model views.
class QUILL_API VorPMIViewSet : public VorPMIFolder {
  public:
    VOR_PMI_HANDLE(VorPMIViewSet, VorPMIVIEWSET)
};
