#pragma once

#include <quill/pmi/VorPMIMember.h>

/// The address of an organisation or a site.
class QUILL_API VorAddress : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorAddress, VorADDRESS)
};
