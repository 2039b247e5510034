#pragma once

#include <quill/pmi/VorPMIMember.h>

/// What a column, row or cell of a table shows.
class QUILL_API VorPMITableValue : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMITableValue, VorPMITABLEVALUE)
};
