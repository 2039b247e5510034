#pragma once

#include <quill/pmi/VorPMIDimension.h>

/// The dimension of a chamfer.
class QUILL_API VorPMIChamfer : public VorPMIDimension {
  public:
    VOR_PMI_HANDLE(VorPMIChamfer, VorPMICHAMFER)
};
