#include <quill/pmi/VorAddress.h>
#include <quill/pmi/VorOrganisation.h>
#include <quill/pmi/VorSite.h>
#include <quill/pmi/members/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/members/VorAddress.inc>
#include <quill/pmi/members/VorOrganisation.inc>
#include <quill/pmi/members/VorSite.inc>
