#include <quill/pmi/VorPMIDimension.h>
#include <quill/pmi/VorPMIDimensionGeneralToleranceISO.h>
#include <quill/pmi/VorPMITextFormat.h>
#include <quill/pmi/annotations/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIDimension.inc>
