#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMITableColumn;
class VorPMITableRow;

/// Values in rows and columns.
class QUILL_API VorPMITable : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMITable, VorPMITABLE)

    VOR_PROPERTY(AllAround, int)

    // How many columns and rows may be added: set these first. Lowering them removes none.
    VOR_PROPERTY(ColumnCount, unsigned)
    VOR_PROPERTY(RowCount, unsigned)

    VOR_MEMBERS(Column, VorPMITableColumn, unsigned)
    VOR_MEMBERS(Row, VorPMITableRow, unsigned)
};
