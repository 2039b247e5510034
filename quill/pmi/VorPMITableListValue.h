#pragma once

#include <quill/pmi/VorPMIMember.h>

/// One entry of a table value that is a list.
class QUILL_API VorPMITableListValue : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMITableListValue, VorPMITABLELISTVALUE)
};
