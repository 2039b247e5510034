#pragma once

#include <quill/xt/VorXTTopology.h>

class VorXTFin;
class VorXTVertex;

/// A closed chain of fins with its face on the left, or a single vertex, as at the tip of a cone.
class QUILL_API VorXTLoop : public VorXTTopology {
    VOR_CLASS(VorXTLoop, VorXTLOOP)
    VOR_XT_EQUALITY(VorXTLoop)

    int addChild(VorXTFin* fin, int& error);
    int insertChild(VorXTFin* fin, VorXTFin* previous, int& error); ///< first when previous is null
    int insertChild(VorXTFin* fin, int position, int& error);
    int getChild(VorXTFin*& fin, int index, int& error) const;
    int deleteChild(int index, int& error);
    int numChildren(int& error) const;

    int addChild(VorXTVertex* vertex, int& error);
    int getChild(VorXTVertex*& vertex, int& error) const;
    int deleteChild(int& error); ///< the vertex
};
