#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// A symbol of the host's own.
class QUILL_API VorPMIUserDefinedSymbol : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIUserDefinedSymbol, VorPMIUSERDEFINEDSYMBOL)
};
