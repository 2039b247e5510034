#include "Walk.h"

#include <quill/pmi/members/SharedRows.h>

using namespace quill::pmi;
using quill::Word;

#include <quill/pmi/members/VorAddress.inc>
#include <quill/pmi/members/VorOrganisation.inc>
#include <quill/pmi/members/VorPMIAnnotationOutline.inc>
#include <quill/pmi/members/VorPMIAnnotationOutlineStyle.inc>
#include <quill/pmi/members/VorPMIDimensionGeneralToleranceISO.inc>
#include <quill/pmi/members/VorPMIDimensionText.inc>
#include <quill/pmi/members/VorPMIDisplayAreaGeometryGroup.inc>
#include <quill/pmi/members/VorPMIEdgeConditionDirection.inc>
#include <quill/pmi/members/VorPMIFeatureControlFrameDatumGroup.inc>
#include <quill/pmi/members/VorPMIFeatureControlFrameDatumReference.inc>
#include <quill/pmi/members/VorPMIFeatureControlFrameIndicator.inc>
#include <quill/pmi/members/VorPMITableCell.inc>
#include <quill/pmi/members/VorPMITableColumn.inc>
#include <quill/pmi/members/VorPMITableListValue.inc>
#include <quill/pmi/members/VorPMITableMember.inc>
#include <quill/pmi/members/VorPMITableRow.inc>
#include <quill/pmi/members/VorPMITableValue.inc>
#include <quill/pmi/members/VorPMIText.inc>
#include <quill/pmi/members/VorPMITextFormat.inc>
#include <quill/pmi/members/VorPMITextItem.inc>
#include <quill/pmi/members/VorSite.inc>
