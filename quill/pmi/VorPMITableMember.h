#pragma once

#include <quill/pmi/VorPMIMember.h>

/// What the columns, rows and cells of a table have in common.
class QUILL_API VorPMITableMember : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorPMITableMember, VorPMITABLEMEMBER)
};
