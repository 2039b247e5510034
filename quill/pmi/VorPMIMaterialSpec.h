#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// The specification of a material.
class QUILL_API VorPMIMaterialSpec : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIMaterialSpec, VorPMIMATERIALSPEC)

    VOR_PROPERTY(Identifier, VorString)
    VOR_PROPERTY(Revision, VorString)
    VOR_MEMBER(Nomenclature, VorPMIText)
    VOR_MEMBER(OpenField, VorPMIText)
};
