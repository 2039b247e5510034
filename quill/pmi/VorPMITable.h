#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// Values in rows and columns.
class QUILL_API VorPMITable : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMITable, VorPMITABLE)
};
