#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorPMIText;

/// Says which material is meant, by its identifier and revision.
class QUILL_API VorPMIMaterialSpec : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIMaterialSpec, VorPMIMATERIALSPEC)

    VOR_PROPERTY(Identifier, VorString)
    VOR_PROPERTY(Revision, VorString)
    VOR_MEMBER(Nomenclature, VorPMIText)
    VOR_MEMBER(OpenField, VorPMIText)
};
