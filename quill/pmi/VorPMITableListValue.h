#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

/// One entry of a table value that is a list.
class QUILL_API VorPMITableListValue : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMITableListValue, VorPMITABLELISTVALUE)

    VOR_PROPERTY(Value, VorString)
    VOR_PROPERTY(Description, VorString)
};
