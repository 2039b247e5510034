#pragma once

#include <quill/brep/VorTopology.h>

class VorCoedge;

/// A closed chain of coedges, each beginning where the one before ends.
class QUILL_API VorLoop : public VorTopology {
    VOR_CLASS(VorLoop, VorLOOP)

    /// Without a type, the first loop of a face is its boundary and the others are holes.
    VOR_ENUM(VorHoleType, Vor_NOT_SET, Vor_ANTIHOLE, Vor_HOLE)

    int setHoleType(VorHoleType ht);
    int getHoleType(VorHoleType& ht) const;
    VorHoleType holeType() const;

    int addChild(VorCoedge* coedge);
    int getChild(VorCoedge*& c1, int index) const;
    int deleteChild(int index);
    int numChildren() const;

    /// By type and number of coedges.
    int operator==(const VorLoop& otherLoop) const;
    int operator!=(const VorLoop& other) const { return !(*this == other); }
};
