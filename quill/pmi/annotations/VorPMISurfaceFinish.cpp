#include <quill/pmi/VorPMISurfaceFinish.h>
#include <quill/pmi/annotations/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMISurfaceFinish.inc>
