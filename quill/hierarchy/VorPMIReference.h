#pragma once

#include <quill/hierarchy/VorReference.h>

/// A reference that also names something inside the node it leads to: a PMI entity, or another entity that
/// has an id of its own.
class QUILL_API VorPMIReference : public VorReference {
  public:
    VOR_CLASS_TYPE(VorPMIReference, VorPMIREFERENCE)

    VorPMIReference();
    ~VorPMIReference() override;
    VorPMIReference& operator=(const VorPMIReference& otherReference);

    int getEntityId(int& id) const; ///< -1 while none is set
    int setEntityId(int id);
    int getEntityType(int& iType) const;
    int setEntityType(int iType);
    int isEmpty() const override;
    int clear() override;

  private:
    VorPMIReference(const VorPMIReference& other);
};
