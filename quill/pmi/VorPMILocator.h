#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A place by which a part is held in position.
class QUILL_API VorPMILocator : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMILocator, VorPMILOCATOR)
};
