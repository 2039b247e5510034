#pragma once

#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIProperty.h>

class VorAddress;

/// A site of an organisation.
class QUILL_API VorSite : public VorPMIMember {
  public:
    VOR_CLASS_TYPE(VorSite, VorSITE)

    VOR_PROPERTY(Name, VorString)
    VOR_PROPERTY(SiteId, VorString)
    VOR_MEMBER(Address, VorAddress)
};
