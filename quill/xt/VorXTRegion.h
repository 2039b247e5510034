#pragma once

#include <quill/xt/VorXTTopology.h>

class VorXTShell;

/// A connected piece of space, filled or void, bounded by shells. A new one is void.
class QUILL_API VorXTRegion : public VorXTTopology {
    VOR_CLASS(VorXTRegion, VorXTREGION)
    VOR_XT_EQUALITY(VorXTRegion)

    int addChild(VorXTShell* shell, int& error);
    int insertChild(VorXTShell* shell, VorXTShell* previous, int& error); ///< first when previous is null
    int insertChild(VorXTShell* shell, int position, int& error);
    int getChild(VorXTShell*& shell, int index, int& error) const;
    int deleteChild(int index, int& error);
    int numChildren(int& error) const;

    int setSolid(bool trueOrFalse, int& error);
    int getSolid(bool& trueOrFalse, int& error) const;
};
