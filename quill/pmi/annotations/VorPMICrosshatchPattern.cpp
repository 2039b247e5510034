#include <quill/pmi/VorPMICrosshatchPattern.h>
#include <quill/pmi/annotations/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMICrosshatchPattern.inc>
