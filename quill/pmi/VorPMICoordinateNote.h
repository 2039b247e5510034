#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A note that shows coordinates.
class QUILL_API VorPMICoordinateNote : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMICoordinateNote, VorPMICOORDINATENOTE)
};
