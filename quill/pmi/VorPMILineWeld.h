#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// The symbol of a weld along a joint.
class QUILL_API VorPMILineWeld : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMILineWeld, VorPMILINEWELD)
};
