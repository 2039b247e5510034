#pragma once

#include <quill/pmi/VorPMIMember.h>

/// A site of an organisation.
class QUILL_API VorSite : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorSite, VorSITE)
};
