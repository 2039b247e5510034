#pragma once

#include <quill/core/VorEntity.h>

class _VorPMIMemberImpl;

/// One structured value inside a PMI entity: a text, an outline, a table cell. It holds nothing itself; its
/// properties lie in its entity's table, under its path.
///
/// The entity or member that hands a member out owns it, and the pointer is good until that child is unset or
/// the entity is gone. A member made with its constructor belongs to nothing, and its accessors fail.
class QUILL_API VorPMIMember : public VorEntity {
  public:
    VOR_CLASS_TYPE(VorPMIMember, VorPMIMEMBER)

    VorPMIMember();
    ~VorPMIMember() override;

    _VorPMIMemberImpl* getImpl() const { return _impl; }

  private:
    _VorPMIMemberImpl* _impl = nullptr;
};
