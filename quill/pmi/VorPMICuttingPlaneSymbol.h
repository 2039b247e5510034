#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// The symbol that marks where a part is cut.
class QUILL_API VorPMICuttingPlaneSymbol : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMICuttingPlaneSymbol, VorPMICUTTINGPLANESYMBOL)
};
