#include <quill/pmi/VorPMIAnnotationOutline.h>
#include <quill/pmi/VorPMIAnnotationOutlineStyle.h>
#include <quill/pmi/members/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/members/VorPMIAnnotationOutline.inc>
#include <quill/pmi/members/VorPMIAnnotationOutlineStyle.inc>
