#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A hatched area.
class QUILL_API VorPMICrosshatch : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMICrosshatch, VorPMICROSSHATCH)
};
