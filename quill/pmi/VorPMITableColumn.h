#pragma once

#include <quill/pmi/VorPMITableMember.h>

/// A column of a table.
class QUILL_API VorPMITableColumn : public VorPMITableMember {
  public:
    VOR_CLASS_TYPE(VorPMITableColumn, VorPMITABLECOLUMN)
};
