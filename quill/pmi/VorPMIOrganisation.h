/*
 * Gives an annotation one organisation and one site, which its add calls hand back and it owns.
 */
#pragma once

#include <quill/pmi/VorPMIAnnotation.h>

class VorOrganisation;
class VorSite;

/// Who is responsible for a product.
class QUILL_API VorPMIOrganisation : public VorPMIAnnotation {
  public:
    VOR_PMI_HANDLE(VorPMIOrganisation, VorPMIORGANISATION)

    VOR_MEMBER(Organisation, VorOrganisation)
    VOR_MEMBER(Site, VorSite)
};
