#pragma once

#include <quill/brep/VorTopology.h>

class VorEdge;
class VorPoint;

/// The end of edges.
class QUILL_API VorVertex : public VorTopology {
    VOR_CLASS(VorVertex, VorVERTEX)

    int setPoint(VorPoint* xyzp);
    int getPoint(VorPoint*& xyzp) const;
    int deletePoint();

    /// The edges that meet here. The list holds no references: an edge leaves it when it is destroyed.
    int addEdgeToList(VorEdge* edge);
    int getEdgeInList(VorEdge*& desiredEdge, int index) const;
    int deleteEdgeInList(int index);

    /// By id, point and number of edges.
    int operator==(const VorVertex& otherVertex) const;
    int operator!=(const VorVertex& other) const { return !(*this == other); }
};
