#include <quill/pmi/VorPMIFitDesignation.h>

#include <quill/pmi/VorPMITextFormat.h>
#include <quill/pmi/views/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIFitDesignation.inc>
