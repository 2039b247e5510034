/*
 * Does its work at program start: the included rows enter themselves in walk::rows(), and the
 * initialiser at the end adds the preparations of two classes. hostFor() in Walk.cpp looks these
 * up by type for each object it makes.
 */
#include "Walk.h"

#include <quill/pmi/views/SharedRows.h>

using namespace quill::pmi;
using quill::Word;

#include <quill/pmi/annotations/VorPMIAttributeNote.inc>
#include <quill/pmi/annotations/VorPMIBundleDressingNote.inc>
#include <quill/pmi/annotations/VorPMICalloutDimension.inc>
#include <quill/pmi/annotations/VorPMICalloutFitDesignation.inc>
#include <quill/pmi/annotations/VorPMICenterline.inc>
#include <quill/pmi/annotations/VorPMIChamfer.inc>
#include <quill/pmi/annotations/VorPMICoordinateNote.inc>
#include <quill/pmi/annotations/VorPMIEdgeCondition.inc>
#include <quill/pmi/annotations/VorPMIFitDesignation.inc>
#include <quill/pmi/annotations/VorPMIParameterDimension.inc>
#include <quill/pmi/annotations/VorPMIParameterFitDesignation.inc>
#include <quill/pmi/annotations/VorPMIRegion.inc>
#include <quill/pmi/annotations/VorPMITable.inc>
#include <quill/pmi/annotations/VorPMIeMarking.inc>
#include <quill/pmi/views/VorPMICuttingPlaneSymbol.inc>
#include <quill/pmi/views/VorPMIModelView.inc>
#include <quill/pmi/views/VorPMIReferenceCircle.inc>
#include <quill/pmi/views/VorPMIReferenceCylinder.inc>
#include <quill/pmi/views/VorPMISection.inc>

// The initialiser is run for its effect on the shared map. The tests read that map later, so its
// order among the sources doesn't matter.
static const bool prepared = [] {
    walk::preparations()[VorEntity::VorPMICUTTINGPLANESYMBOL] = [](VorEntity& symbol) {
        static_cast<VorPMICuttingPlaneSymbol&>(symbol).setCuttingPlaneSymbol(CutterTypeCLOSED, Visible);
    };
    // The tests set index 1 of each list, so a table needs two columns and two rows.
    walk::preparations()[VorEntity::VorPMITABLE] = [](VorEntity& table) {
        static_cast<VorPMITable&>(table).setColumnCount(2, Visible);
        static_cast<VorPMITable&>(table).setRowCount(2, Visible);
    };
    return true;
}();
