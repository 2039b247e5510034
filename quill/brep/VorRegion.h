#pragma once

#include <quill/brep/VorTopology.h>

class VorShell;

/// One body of a B-rep: its outer shell and those of its voids.
class QUILL_API VorRegion : public VorTopology {
    VOR_CLASS(VorRegion, VorREGION)

    int addChild(VorShell* shell);
    int getChild(VorShell*& s1, int index) const;
    int deleteChild(int index);
    int numChildren() const;

    /// 1 when both have as many shells.
    int operator==(const VorRegion& otherRegion) const;
    int operator!=(const VorRegion& other) const { return !(*this == other); }
};
