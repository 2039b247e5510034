#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// The mark at the centre of a circle.
class QUILL_API VorPMICircleCentre : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMICircleCentre, VorPMICIRCLECENTRE)
};
