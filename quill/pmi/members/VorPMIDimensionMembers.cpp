#include <quill/pmi/VorPMIDimensionGeneralToleranceISO.h>
#include <quill/pmi/VorPMIDimensionText.h>
#include <quill/pmi/VorPMIEdgeConditionDirection.h>
#include <quill/pmi/VorPMIText.h>
#include <quill/pmi/members/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/members/VorPMIDimensionGeneralToleranceISO.inc>
#include <quill/pmi/members/VorPMIDimensionText.inc>
#include <quill/pmi/members/VorPMIEdgeConditionDirection.inc>
