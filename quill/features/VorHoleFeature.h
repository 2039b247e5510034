#pragma once

#include <quill/features/VorFeature.h>

class VorCounterBore;
class VorCounterSink;
class VorHoleComponent;
class VorHoleElement;
class VorHolePosition;

/// A hole: its elements in their order, and the positions at which it is drilled. To be exported it needs a
/// position, and a hole component as its last element. It holds what its adders make.
class QUILL_API VorHoleFeature : public VorFeature {
    VOR_CLASS(VorHoleFeature, VorHOLEFEATURE)

    VOR_ENUM(VorHoleOrientationType, VorUNSET, VorNORMAL_TO_PLACEMENT_PLANE, VorNORMAL_TO_ENTRY_SURFACE,
             VorCOAXIAL)

    int addCounterBore(VorCounterBore*& counterBore);
    int addCounterSink(VorCounterSink*& counterSink);
    int addHoleComponent(VorHoleComponent*& holeComponent);
    int numHoleElements() const;
    int getHoleElement(int index, VorHoleElement*& holeElement) const;

    int addHolePosition(VorHolePosition*& holePosition);
    int numHolePositions() const;
    int getHolePosition(int index, VorHolePosition*& holePosition) const;

    VOR_FEATURE_VALUE(Orientation, VorHoleOrientationType) ///< not VorUNSET
    VOR_FEATURE_VECTOR(Direction)
};
