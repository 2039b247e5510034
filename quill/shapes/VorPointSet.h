#pragma once

#include <quill/shapes/VorShape.h>

/// Groups of points. The draw style stays in memory; JT files don't hold it.
class QUILL_API VorPointSet : public VorShape {
    VOR_CLASS(VorPointSet, VorPOINTSET)

    VOR_ENUM(pointType, VorSQUARE, VorCIRCLE)
    VOR_ENUM(pointWidth, VorNORMAL, VorTHICK, VorTHIN)

    /// The style of a new set, VorSQUARE with VorNORMAL, can't be set again.
    virtual int setDrawStyle(pointType type, pointWidth width) = 0;
    virtual void getDrawStyle(pointType& type, pointWidth& width) const = 0;
};
