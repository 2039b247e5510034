#pragma once

#include <quill/pmi/VorPMITableMember.h>

/// A cell of a table row.
class QUILL_API VorPMITableCell : public VorPMITableMember {
  public:
    VOR_CLASS_TYPE(VorPMITableCell, VorPMITABLECELL)
};
