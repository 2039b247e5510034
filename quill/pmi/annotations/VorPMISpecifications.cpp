#include <quill/pmi/VorOrganisation.h>
#include <quill/pmi/VorPMIMaterialSpec.h>
#include <quill/pmi/VorPMIOrganisation.h>
#include <quill/pmi/VorPMIPartSpec.h>
#include <quill/pmi/VorPMIProcessSpec.h>
#include <quill/pmi/VorSite.h>
#include <quill/pmi/annotations/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIMaterialSpec.inc>
#include <quill/pmi/annotations/VorPMIOrganisation.inc>
#include <quill/pmi/annotations/VorPMIPartSpec.inc>
#include <quill/pmi/annotations/VorPMIProcessSpec.inc>
