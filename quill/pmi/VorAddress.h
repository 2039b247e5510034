#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

/// The address of an organisation or a site.
class QUILL_API VorAddress : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorAddress, VorADDRESS)

    VOR_PROPERTY(InternalLocation, VorString)
    VOR_PROPERTY(StreetNumber, VorString)
    VOR_PROPERTY(Street, VorString)
    VOR_PROPERTY(Town, VorString)
    VOR_PROPERTY(Region, VorString)
    VOR_PROPERTY(PostalCode, VorString)
    VOR_PROPERTY(Country, VorString)
    VOR_PROPERTY(EmailAddress, VorString)
    VOR_PROPERTY(Telephone, VorString)
    VOR_PROPERTY(Web, VorString)
};
