#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

/// The symbol that names a datum feature.
class QUILL_API VorPMIDatumFeatureSymbol : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIDatumFeatureSymbol, VorPMIDATUMFEATURESYMBOL)
};
