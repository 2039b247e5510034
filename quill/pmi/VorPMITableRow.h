#pragma once

#include <quill/pmi/VorPMITableMember.h>

/// A row of a table, with its cells.
class QUILL_API VorPMITableRow : public VorPMITableMember {
  public:
    VOR_CLASS_TYPE(VorPMITableRow, VorPMITABLEROW)
};
