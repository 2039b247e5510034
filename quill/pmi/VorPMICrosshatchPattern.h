#pragma once

#include <quill/pmi/VorPMIEntity.h>

class _VorPMIGenericImpl;

/// The hatching of a crosshatch or a region. It belongs to that annotation and lives no longer.
class QUILL_API VorPMICrosshatchPattern : public VorEntity {
  public:
    VOR_CLASS_TYPE(VorPMICrosshatchPattern, VorPMICROSSHATCHPATTERN)

    VOR_PROPERTY(Angle, double)
    VOR_PROPERTY(Pattern, VorPMICrossHatchPattern)
    VOR_PROPERTY(Rotate, int)
    VOR_PROPERTY(Spacing, double)

    _VorPMIGenericImpl* getImpl() const { return _owner; }

  protected:
    explicit VorPMICrosshatchPattern(_VorPMIGenericImpl& owner) : _owner(&owner) {}
    ~VorPMICrosshatchPattern() override = default;

  private:
    _VorPMIGenericImpl* _owner;
};
