#pragma once

#include <quill/brep/VorTopology.h>

class VorEdge;
class VorUVCurve;

/// The use of an edge by a loop. Its curve runs along the loop, in the parameter plane of the face.
class QUILL_API VorCoedge : public VorTopology {
    VOR_CLASS(VorCoedge, VorCOEDGE)

    int setEdge(VorEdge* edge);
    int getEdge(VorEdge*& edge) const;
    int deleteEdge();
    VorEdge* edge() const;

    int setEdgeDirection(int edgeDirection); ///< 1 along the edge, -1 against it
    int getEdgeDirection(int& edgeDirection) const;

    int setCurve(VorUVCurve* curve);
    int getCurve(VorUVCurve*& curve) const;
    int deleteCurve();
    VorUVCurve* curve() const;

    /// By curve, edge and direction.
    int operator==(const VorCoedge& otherCoedge) const;
    int operator!=(const VorCoedge& other) const { return !(*this == other); }
};
