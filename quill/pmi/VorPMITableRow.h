#pragma once

#include <quill/pmi/VorPMITableMember.h>

class VorPMITableCell;
class VorPMITableValue;

/// A row of a table, with its cells.
class QUILL_API VorPMITableRow : public VorPMITableMember {
  public:
    VOR_CLASS_TYPE(VorPMITableRow, VorPMITABLEROW)

    VOR_PROPERTY(Header, int)
    VOR_PROPERTY(Height, double)
    VOR_MEMBERS(RowValue, VorPMITableValue, unsigned)
    VOR_MEMBERS(Cell, VorPMITableCell, unsigned) ///< at most the table's column count
};
