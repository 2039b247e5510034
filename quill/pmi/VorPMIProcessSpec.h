#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// The specification of a process.
class QUILL_API VorPMIProcessSpec : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIProcessSpec, VorPMIPROCESSSPEC)

    VOR_PROPERTY(Identifier, VorString)
    VOR_PROPERTY(Revision, VorString)
    VOR_MEMBER(Nomenclature, VorPMIText)
    VOR_MEMBER(OpenField, VorPMIText)
};
