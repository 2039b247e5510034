#include <quill/pmi/VorPMIEdgeCondition.h>

#include <quill/pmi/VorPMIEdgeConditionDirection.h>
#include <quill/pmi/views/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIEdgeCondition.inc>
