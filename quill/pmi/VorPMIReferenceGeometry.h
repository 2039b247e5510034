#pragma once

#include <quill/pmi/VorPMIGenericEntity.h>

/// What reference points, axes, planes and their like share.
class QUILL_API VorPMIReferenceGeometry : public VorPMIGenericEntity {
  public:
    VOR_PMI_HANDLE(VorPMIReferenceGeometry, VorPMIREFERENCEGEOMETRY)
};
