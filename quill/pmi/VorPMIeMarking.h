#pragma once

#include <quill/pmi/VorPMINote.h>

/// A note on export control, ownership or secrecy.
class QUILL_API VorPMIeMarking : public VorPMINote {
  public:
    VOR_PMI_HANDLE(VorPMIeMarking, VorPMIEMARKING)

    VOR_PROPERTY(Type, VorPMIEMarkingType) ///< validate() asks for it
};
