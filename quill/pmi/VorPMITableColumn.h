#pragma once

#include <quill/pmi/VorPMITableMember.h>

class VorPMITableValue;

/// A column of a table.
class QUILL_API VorPMITableColumn : public VorPMITableMember {
  public:
    VOR_CLASS_TYPE(VorPMITableColumn, VorPMITABLECOLUMN)

    VOR_PROPERTY(Width, double)
    VOR_MEMBERS(ColumnValue, VorPMITableValue, unsigned)
};
