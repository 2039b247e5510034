#pragma once

#include <quill/xt/VorXTTopology.h>

class VorXTVertex;

/// The use of a vertex by one end of an edge.
class QUILL_API VorXTSpoke : public VorXTTopology {
    VOR_CLASS(VorXTSpoke, VorXTSPOKE)
    VOR_XT_EQUALITY(VorXTSpoke)

    int addChild(VorXTVertex* vertex, int& error);
    int getChild(VorXTVertex*& vertex, int& error) const;
    int deleteChild(int& error);

    int setSense(int sense, int& error);
    int getSense(int& sense, int& error) const;
};
