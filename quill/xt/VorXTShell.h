#pragma once

#include <quill/xt/VorXTTopology.h>

class VorXTEdge;
class VorXTFacade;
class VorXTVertex;

/// A connected boundary of a region: sides of faces, wire edges, or a single vertex.
class QUILL_API VorXTShell : public VorXTTopology {
    VOR_CLASS(VorXTShell, VorXTSHELL)
    VOR_XT_EQUALITY(VorXTShell)

    int addChild(VorXTFacade* facade, int& error);
    int insertChild(VorXTFacade* facade, VorXTFacade* previous, int& error); ///< first when previous is null
    int insertChild(VorXTFacade* facade, int position, int& error);
    int getChild(VorXTFacade*& facade, int index, int& error) const;
    int deleteFacade(int index, int& error);
    int numFacades(int& error) const;

    int addChild(VorXTEdge* edge, int& error);
    int insertChild(VorXTEdge* edge, VorXTEdge* previous, int& error); ///< first when previous is null
    int insertChild(VorXTEdge* edge, int position, int& error);
    int getChild(VorXTEdge*& edge, int index, int& error) const;
    int deleteEdge(int index, int& error);
    int numEdges(int& error) const;

    int addChild(VorXTVertex* vertex, int& error);
    int getChild(VorXTVertex*& vertex, int& error) const;
    int deleteVertex(int& error);
};
