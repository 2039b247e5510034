#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A centerline or centre mark.
class QUILL_API VorPMICenterline : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMICenterline, VorPMICENTERLINE)
};
