#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// Says which process is meant, by its identifier and revision.
class QUILL_API VorPMIProcessSpec : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIProcessSpec, VorPMIPROCESSSPEC)

    VOR_PROPERTY(Identifier, VorString)
    VOR_PROPERTY(Revision, VorString)
    VOR_MEMBER(Nomenclature, VorPMIText)
    VOR_MEMBER(OpenField, VorPMIText)
};
