#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/features/VorFeatureValues.h>

class VorHolePositionImpl;

/// One of the places at which a hole is drilled. The hole makes and holds it.
class QUILL_API VorHolePosition : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorHolePosition, VorHOLEPOSITION)
    VorHolePosition(const VorHolePosition&) = delete;
    VorHolePosition& operator=(const VorHolePosition&) = delete;

    VOR_FEATURE_VECTOR(Position) ///< the origin by default
    VOR_FEATURE_VECTOR(Direction)

    VorHolePositionImpl* getImpl() const { return _impl; }

  protected:
    VorHolePosition() = default;
    ~VorHolePosition() override;

    VorHolePositionImpl* _impl = nullptr;
};
