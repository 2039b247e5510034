#pragma once

#include <quill/brep/VorTopology.h>

class VorFace;

/// Faces that hang together.
class QUILL_API VorShell : public VorTopology {
    VOR_CLASS(VorShell, VorSHELL)

    int addChild(VorFace* face);
    int getChild(VorFace*& face, int index) const;
    int deleteChild(int index);
    int numChildren() const;

    /// 1 when both have as many faces.
    int operator==(const VorShell& otherShell) const;
    int operator!=(const VorShell& other) const { return !(*this == other); }
};
