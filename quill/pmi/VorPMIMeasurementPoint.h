#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A point at which a part is to be measured.
class QUILL_API VorPMIMeasurementPoint : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIMeasurementPoint, VorPMIMEASUREMENTPOINT)
};
