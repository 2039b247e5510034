#include <quill/pmi/VorPMITable.h>

#include <quill/pmi/VorPMITableColumn.h>
#include <quill/pmi/VorPMITableRow.h>
#include <quill/pmi/views/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMITable.inc>
