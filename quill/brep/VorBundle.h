#pragma once

#include <quill/brep/VorTopology.h>

class VorPoint;
class VorXYZCurve;

/// The way that wires take between two points. It needs its curve and both points; null is refused.
class QUILL_API VorBundle : public VorTopology {
    VOR_CLASS(VorBundle, VorBUNDLE)

    int getTag(int& tag) const;
    int setTag(int tag);
    int tag() const; ///< below 0 for none

    int setCurve(VorXYZCurve* curve);
    int getCurve(VorXYZCurve*& curve) const;
    int setStartPoint(VorPoint* startPoint);
    int getStartPoint(VorPoint*& startPoint) const;
    int setEndPoint(VorPoint* endPoint);
    int getEndPoint(VorPoint*& endPoint) const;
};
