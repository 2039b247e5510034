/*
 * Builds the members of four PMI classes from their .inc files and adds setPMIType for locators
 * and measurement points, each of which hands the shared pmi::setPMIType its own list of type
 * codes.
 */
#include <quill/pmi/VorPMICircleCentre.h>
#include <quill/pmi/VorPMIFastener.h>
#include <quill/pmi/VorPMILocator.h>
#include <quill/pmi/VorPMIMeasurementPoint.h>
#include <quill/pmi/annotations/SharedRows.h>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMICircleCentre.inc>
#include <quill/pmi/annotations/VorPMIFastener.inc>
#include <quill/pmi/annotations/VorPMILocator.inc>
#include <quill/pmi/annotations/VorPMIMeasurementPoint.inc>

int VorPMILocator::setPMIType(int type, const VorString& name) {
    return pmi::setPMIType(*this, className, type, name, {68, 280});
}

int VorPMIMeasurementPoint::setPMIType(int type, const VorString& name) {
    return pmi::setPMIType(*this, className, type, name, {66, 288, 289, 290, 292, 296});
}
