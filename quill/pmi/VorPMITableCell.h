#pragma once

#include <quill/pmi/VorPMITableMember.h>

class VorPMITableValue;

/// A cell of a table row.
class QUILL_API VorPMITableCell : public VorPMITableMember {
  public:
    VOR_CLASS_TYPE(VorPMITableCell, VorPMITABLECELL)

    VOR_PROPERTY(MergeAcross, unsigned)
    VOR_PROPERTY(MergeDown, unsigned)
    VOR_MEMBERS(CellValue, VorPMITableValue, unsigned)
};
