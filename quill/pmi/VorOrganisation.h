#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorAddress;

/// An organisation that an annotation names.
class QUILL_API VorOrganisation : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorOrganisation, VorORGANISATION)

    VOR_PROPERTY(Name, VorString)
    VOR_PROPERTY(CageCode, VorString)
    VOR_MEMBER(Address, VorAddress)
};
