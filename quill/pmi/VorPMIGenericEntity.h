#pragma once

#include <quill/pmi/VorPMIEntity.h>

class _VorPMIGenericImpl;

/// PMI whose properties are texts under keys.
class QUILL_API VorPMIGenericEntity : public VorPMIEntity {
  public:
    VOR_PMI_HANDLE(VorPMIGenericEntity, VorPMIGENERICENTITY)

    _VorPMIGenericImpl* getImpl() const;
};
