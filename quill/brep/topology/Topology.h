/*
 * Defines what each public B-rep class stores: regions own shells, then come faces, loops and
 * coedges, and a coedge refers to an edge, which refers to its vertices and they to their points.
 * Edges and vertices also list their users by plain pointer, so links have to be undone on both
 * sides when an entity goes.
 */
#pragma once

#include <quill/attributes/VorLight.h>
#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorTexImage.h>
#include <quill/brep/Members.h>
#include <quill/brep/VorCoedge.h>
#include <quill/brep/VorEdge.h>
#include <quill/brep/VorFace.h>
#include <quill/brep/VorLoop.h>
#include <quill/brep/VorPoint.h>
#include <quill/brep/VorRegion.h>
#include <quill/brep/VorShell.h>
#include <quill/brep/VorSurface.h>
#include <quill/brep/VorUVCurve.h>
#include <quill/brep/VorVertex.h>
#include <quill/brep/VorXYZCurve.h>

#include <vector>

// What the entities of a B-rep hold. References lead down only, from regions to points; what leads back up is
// a plain pointer that the other side takes out when it goes.

class _VorCoedge;
class _VorEdge;
class _VorVertex;

class _VorRegion : public VorRegion {
  public:
    quill::Children<VorShell> shells;
};

class _VorShell : public VorShell {
  public:
    quill::Children<VorFace> faces;
};

class _VorFace : public VorFace {
  public:
    explicit _VorFace(int id_);

    const int id;
    bool reversed = false;
    VorEntityPtr<VorSurface> geometry;
    VorEntityPtr<VorMaterial> material;
    VorEntityPtr<VorTexImage> texImage;
    VorEntityPtr<VorLight> light;
    quill::Children<VorLoop> loops;
};

class _VorLoop : public VorLoop {
  public:
    VorHoleType kind = Vor_NOT_SET;
    quill::Children<VorCoedge> coedges;
};

class _VorCoedge : public VorCoedge {
  public:
    // Lets go of the edge, whose plain pointer to this coedge would otherwise dangle.
    ~_VorCoedge() override { use(nullptr); }
    // The edge is private and used() returns it as const, so changing it goes through here.
    void use(VorEdge* edge);
    const VorEntityPtr<VorEdge>& used() const { return _edge; }

    VorEntityPtr<VorUVCurve> geometry;
    int direction = 1;

  private:
    VorEntityPtr<VorEdge> _edge;
};

class _VorEdge : public VorEdge {
  public:
    explicit _VorEdge(int id_) : id(id_) {}
    ~_VorEdge() override;
    void markSaved() { _alreadySaved = 1; }

    const int id;
    VorEntityPtr<VorVertex> start, end;
    VorEntityPtr<VorXYZCurve> geometry;
    // These don't keep the coedges alive.
    std::vector<_VorCoedge*> coedges;
    // A vertex that has this edge in its list twice stands here twice.
    std::vector<_VorVertex*> listedBy; ///< once for each entry there
};

class _VorVertex : public VorVertex {
  public:
    explicit _VorVertex(int id_) : id(id_) {}
    ~_VorVertex() override;

    const int id;
    VorEntityPtr<VorPoint> point;
    // Plain pointers again: an edge keeps its vertices alive, not the other way round.
    std::vector<_VorEdge*> edges;
};

QUILL_IMPL(VorRegion)
QUILL_IMPL(VorShell)
QUILL_IMPL(VorFace)
QUILL_IMPL(VorLoop)
QUILL_IMPL(VorCoedge)
QUILL_IMPL(VorEdge)
QUILL_IMPL(VorVertex)
