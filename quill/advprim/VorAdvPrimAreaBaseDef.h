#pragma once

#include <quill/advprim/VorAdvPrimDef.h>

class VorAdvPrimLoop;

/// A definition with an area in the plane of x and y: its first loop is the boundary, the others are holes.
/// It holds the loops themselves, so that later changes to them count. A set takes it once it has a boundary.
///
/// The list that getInternals answers is new and belongs to nobody yet.
class QUILL_API VorAdvPrimAreaBaseDef : public VorAdvPrimDef {
    VOR_CLASS(VorAdvPrimAreaBaseDef, VorADVPRIMAREABASEDEF)

    int addChild(VorAdvPrimLoop* loop); ///< only a closed one
    int getChild(VorAdvPrimLoop*& loop, int index) const;
    int deleteChild(int index);
    int numChildren() const;
};
