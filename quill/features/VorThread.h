#pragma once

#include <quill/core/VorEnum.h>
#include <quill/core/VorRefCounted.h>
#include <quill/features/VorFeatureValues.h>

class VorThreadImpl;

/// A screw thread. A threaded feature, a counterbore or a hole component makes and holds it. An export leaves
/// out a feature whose threads are incomplete or contradict themselves (docs/features.md). Angles are
/// radians.
class QUILL_API VorThread : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorThread, VorTHREAD)
    VorThread(const VorThread&) = delete;
    VorThread& operator=(const VorThread&) = delete;

    VOR_ENUM(VorThreadExtentType, VorUNSET, VorFINITE, VorTO_EXTENT)

    VOR_FEATURE_TEXT(Type)
    VOR_FEATURE_TEXT(DesignateDiameter) ///< "M8"
    VOR_FEATURE_TEXT(Method)
    VOR_FEATURE_VALUE(Extent, VorThreadExtentType) ///< not VorUNSET
    VOR_FEATURE_VALUE(Length, double)
    VOR_FEATURE_VALUE(EffectiveLength, double)
    VOR_FEATURE_VALUE(Offset, double)
    VOR_FEATURE_VALUE(Pitch, double)
    VOR_FEATURE_VALUE(Height, double)
    VOR_FEATURE_VALUE(NominalDiameter, double)
    VOR_FEATURE_VALUE(InternalDiameter, double)
    VOR_FEATURE_VALUE(ExternalDiameter, double)
    VOR_FEATURE_VALUE(MinorDiameter, double)
    VOR_FEATURE_VALUE(MajorDiameter, double)
    VOR_FEATURE_VALUE(TapDrillDiameter, double) ///< of inner threads only
    VOR_FEATURE_VALUE(ShaftDiameter, double)    ///< of outer threads only
    VOR_FEATURE_VALUE(Angle, double)            ///< strictly between 0 and pi
    VOR_FEATURE_VALUE(TaperAngle, double)       ///< 0 to pi/2
    VOR_FEATURE_VALUE(RadialEngagement, double) ///< 0 to 1
    VOR_FEATURE_VALUE(Starts, int)              ///< 1, the default, or more
    VOR_FEATURE_VALUE(LeftHanded, int)          ///< 0 by default
    VOR_FEATURE_VALUE(ExtendStart, int)         ///< 0 by default

    VorThreadImpl* getImpl() const { return _impl; }

  protected:
    VorThread() = default;
    ~VorThread() override;

    VorThreadImpl* _impl = nullptr;
};
