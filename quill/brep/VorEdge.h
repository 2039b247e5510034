#pragma once

#include <quill/brep/VorTopology.h>

class VorLineStripSet;
class VorTessParams;
class VorVertex;
class VorXYZCurve;

/// Where faces meet: their coedges share it, and their meshes its points. One at a pole needs no curve.
class QUILL_API VorEdge : public VorTopology {
    VOR_CLASS(VorEdge, VorEDGE)

    int setCurve(VorXYZCurve* xyzCurve);
    int getCurve(VorXYZCurve*& xyzCurve) const;
    int deleteCurve();
    VorXYZCurve* curve() const;
    int getId(int& id) const; ///< 0 when it has none

    /// Vertices may be left out. Edges that were read from a file have none.
    int setStartVertex(VorVertex* pStartVertex);
    void getStartVertex(VorVertex*& vertex) const;
    VorVertex* startVertex() const;
    int setEndVertex(VorVertex* pEndVertex);
    void getEndVertex(VorVertex*& vertex) const;
    VorVertex* endVertex() const;

    /// A new set, the caller's. The chordal tolerance counts as absolute.
    int tessellate(VorTessParams* params, VorLineStripSet*& tessResult) const;

    /// By id, vertices, curve and number of coedges.
    int operator==(const VorEdge& otherEdge) const;
    int operator!=(const VorEdge& other) const { return !(*this == other); }
};
