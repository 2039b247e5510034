#pragma once

#include <quill/pmi/VorPMIEntity.h>

class _VorPMIGenericImpl;

/// PMI whose properties are texts under keys.
class QUILL_API VorPMIGenericEntity : public VorPMIEntity {
  public:
    VOR_PMI_HANDLE(VorPMIGenericEntity, VorPMIGENERICENTITY)

    /// Any property by its key, also those that have calls of their own. Adding replaces what is there.
    int addAttrProperty(const VorString& key, const VorString& value, int hidden);
    int getAttrProperty(const VorString& key, VorString& value, int& hidden) const;
    /// Up to numProperties(), in an order that holds while no property is set or unset.
    int getAttrProperty(int index, VorString& key, VorString& value, int& hidden) const;

    /// The kind that a file calls the entity, and the kind that this one belongs to.
    int getPMIType(int& type, VorString& name) const;
    int getParentPMIType(int& type, VorString& name) const;

    /// Whether what is drawn for the entity is up to date: 0 or 1.
    int getVisualValidity(int& valid) const;
    int setVisualValidity(int valid);

    _VorPMIGenericImpl* getImpl() const;
};
