#include "Walk.h"

#include <quill/pmi/annotations/SharedRows.h>

using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMIAnnotation.inc>
#include <quill/pmi/annotations/VorPMIAnnotationLeaders.inc>
#include <quill/pmi/annotations/VorPMIBalloon.inc>
#include <quill/pmi/annotations/VorPMICircleCentre.inc>
#include <quill/pmi/annotations/VorPMICrosshatchPattern.inc>
#include <quill/pmi/annotations/VorPMIDatumFeatureSymbol.inc>
#include <quill/pmi/annotations/VorPMIDatumTarget.inc>
#include <quill/pmi/annotations/VorPMIDimension.inc>
#include <quill/pmi/annotations/VorPMIFastener.inc>
#include <quill/pmi/annotations/VorPMIFeatureControlFrame.inc>
#include <quill/pmi/annotations/VorPMIFeatureControlFrameCompartments.inc>
#include <quill/pmi/annotations/VorPMILineWeld.inc>
#include <quill/pmi/annotations/VorPMILocator.inc>
#include <quill/pmi/annotations/VorPMIMaterialSpec.inc>
#include <quill/pmi/annotations/VorPMIMeasurementPoint.inc>
#include <quill/pmi/annotations/VorPMINote.inc>
#include <quill/pmi/annotations/VorPMIOrganisation.inc>
#include <quill/pmi/annotations/VorPMIPartSpec.inc>
#include <quill/pmi/annotations/VorPMIProcessSpec.inc>
#include <quill/pmi/annotations/VorPMISpotWeld.inc>
#include <quill/pmi/annotations/VorPMISurfaceFinish.inc>
#include <quill/pmi/annotations/VorPMIUserDefinedSymbol.inc>
