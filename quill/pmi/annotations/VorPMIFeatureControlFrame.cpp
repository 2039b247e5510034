#include <quill/pmi/VorPMIFeatureControlFrame.h>
#include <quill/pmi/VorPMIFeatureControlFrameDatumGroup.h>
#include <quill/pmi/annotations/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIFeatureControlFrame.inc>
