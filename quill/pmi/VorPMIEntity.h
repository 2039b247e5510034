#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/pmi/VorPMIProperty.h>

class _VorPMIEntityImpl;

/// Root of all product manufacturing information. Entities come from VorEntityFactory::createPMI; the part or
/// assembly that they are made for holds them. A copy of an entity is a handle without data: its operations
/// fail.
///
/// Operations answer 1 for success and 0 for failure unless they answer a value.
class QUILL_API VorPMIEntity : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorPMIEntity, VorPMIENTITY)

    VorPMIEntity(const VorPMIEntity& other) : VorRefCounted(other) {}
    VorPMIEntity& operator=(const VorPMIEntity&) { return *this; }

    /// References name an entity by its id and this code of its kind. Both are -1 without data.
    int getCadType() const;
    int getId() const;
    int setId(int id);
    int getName(VorString& name) const;
    int setName(const VorString& name);
    int numProperties() const;
    /// 1 when the entity has the properties without which its kind means nothing.
    int validate() const;

    _VorPMIEntityImpl* getImpl() const { return _impl; }
    void setImpl(_VorPMIEntityImpl* impl); ///< takes over one that no entity has; else changes nothing

  protected:
    VorPMIEntity() = default;
    ~VorPMIEntity() override;

  private:
    _VorPMIEntityImpl* _impl = nullptr; // owned
};

/// What a class of PMI entities has besides its accessors.
#define VOR_PMI_HANDLE(Class, Type)                                                                          \
    VOR_CLASS(Class, Type)                                                                                   \
    Class(const Class&) = default;
