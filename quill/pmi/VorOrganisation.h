#pragma once

#include <quill/pmi/VorPMIMember.h>

/// An organisation that an annotation names.
class QUILL_API VorOrganisation : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorOrganisation, VorORGANISATION)
};
