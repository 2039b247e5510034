#pragma once

#include <quill/shapes/VorShape.h>

/// Polylines with one draw style for all of them.
class QUILL_API VorLineStripSet : public VorShape {
    VOR_CLASS(VorLineStripSet, VorLINESTRIPSET)

    VOR_ENUM(lineType, VorSOLID, VorDASHED, VorDOTTED, VorDASHED_DOTTED, VorDASHED_DOTTED_DOTTED,
             VorLONG_DASHED, VorCENTER_DASHED_DASHED, VorINVISIBLE, VorCENTER_DASHED, VorLONG_DASHED_DOTTED,
             VorLONG_DASHED_DOUBLE_DOTTED, VorLONG_DASHED_TRIPLE_DOTTED, VorLONG_DASHED_DOUBLE_SHORT_DASHED,
             VorUNDULATING, VorSOLID_WITH_ZIGZAGS, VorRAILWAY)

    /// A type or width that is no valid one is left out, with a warning; 0 when nothing of the call remains.
    virtual int setDrawStyle(lineType type, float width) = 0;
    virtual void getDrawStyle(lineType& type, float& width) const = 0; ///< a new set is solid, 1.0 wide
};
