#pragma once

#include <quill/shapes/VorGeometry.h>

class VorAdvPrimCurve;
class _VorAdvPrimCurveList;

/// A chain of curves, each starting where the one before it ends, to the last digits of their coordinates. It
/// holds a reference on each.
class QUILL_API VorAdvPrimCurveList : public VorGeometry {
    VOR_CLASS(VorAdvPrimCurveList, VorADVPRIMCURVELIST)

    int addChild(VorAdvPrimCurve* curve); ///< refuses one that doesn't continue the chain
    int getChild(VorAdvPrimCurve*& curve, int index) const;
    int truncateChildren(int index); ///< removes that curve and all after it
    int numChildren() const;

  private:
    friend class _VorAdvPrimCurveList;
    virtual _VorAdvPrimCurveList* part() const = 0;
};
