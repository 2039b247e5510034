#pragma once

#include <quill/tarn/base/JtCADTag.h>
#include <quill/tarn/precise/JtBrepGeometry.h>

#include <deque>

class JtTriStripSet;
class KivPartNode;
namespace Jt {
class GeometryReader;
class GeometryWriter;
struct TrimmedBody;
} // namespace Jt

/// An entity's tag is its index in its B-rep's array of that kind. Indices are -1 for none.
class JtBrepEntity {
  public:
    int tag() const { return _tag; }
    const JtCADTag& cadTag() const { return _cadTag; }
    void setCADTag(const JtCADTag& tag) { _cadTag = tag; }

  protected:
    friend class JtBrep;
    int _tag = -1;
    JtCADTag _cadTag;
};

/// One that stands in a parent, or has children, or both.
class JtBrepNested : public JtBrepEntity {
    friend class JtBrep;
    int _parent = -1;
    std::vector<int> _children;
};

class JtBrepRegion : public JtBrepNested {};
class JtBrepShell : public JtBrepNested {};

class JtBrepFace : public JtBrepNested {
  public:
    bool isNormalReversed() const { return _reversed; }
    void setNormalReverseFlag(bool on) { _reversed = on; }
    int surfaceIndex() const { return _surface; }
    void setSurfaceIndex(int index) { _surface = index; }

  private:
    friend class JtBrep;
    int _surface = -1;
    bool _reversed = false;
};

class JtBrepLoop : public JtBrepNested {
  public:
    bool isAntiHoleLoop() const { return _outer; } ///< an outer one; a face may have several
    void setAntiHoleLoopFlag(bool on) { _outer = on; }

  private:
    friend class JtBrep;
    bool _outer = false;
};

class JtBrepCoedge : public JtBrepNested {
  public:
    bool isXYZReversed(bool = false) const { return _reversed; } ///< against its edge
    void setXYZReversed(bool on) { _reversed = on; }
    int uvCurveIndex() const { return _curve; } ///< the curve runs along the coedge
    int edgeIndex() const { return _edge; }

  private:
    friend class JtBrep;
    int _edge = -1, _curve = -1;
    bool _reversed = false;
};

class JtBrepEdge : public JtBrepEntity {
  public:
    int xyzCurveIndex() const { return _curve; }

  private:
    friend class JtBrep;
    int _curve = -1, _vertices[2] = {-1, -1};
};

class JtBrepVertex : public JtBrepEntity {
    friend class JtBrep;
    int _point = -1;
};

using JtParaFace = JtBrepFace;
using JtParaLoop = JtBrepLoop;
using JtParaCoedge = JtBrepCoedge;
using JtParaEdge = JtBrepEdge;

/// Boundary representation of a part. It owns its entities, which stay where they are while it grows. Asking
/// for one that isn't there gives null; a setter answers false for a null or foreign entity and a bad index.
class JtBrep : public JtBase {
  public:
    JT_TYPE(JtBrep, JtBase)
    static Jt::SharedPtr<JtBrep> partBrep(const KivPartNode* node); ///< null when the node has none

    JtBrep() = default;
    JtBrep(const JtBrep& other); ///< a change of one never shows in the other

    // Building
    bool newRegionOnBrep(JtBrepRegion*& region);
    bool newShellOnRegion(JtBrepRegion* region, JtBrepShell*& shell);
    bool newFaceOnShell(JtBrepShell* shell, JtBrepFace*& face);
    bool newLoopOnFace(JtBrepFace* face, JtBrepLoop*& loop);
    bool newCoedgeOnLoop(JtBrepLoop* loop, JtBrepCoedge*& coedge);
    bool newEdge(JtBrepEdge*& edge);
    bool newVertex(JtBrepVertex*& vertex);
    bool newPoint(JtBrepPoint*& point, int& index);
    /// An empty one of that class; false for a class of another family.
    bool newSurface(const JtType& type, int& index);
    bool newUVCurve(const JtType& type, int& index);
    bool newXYZCurve(const JtType& type, int& index);
    /// One that was made before; they answer its index, -1 for null.
    int addSurface(Jt::SharedPtr<JtBrepSurface> surface);
    int addUVCurve(Jt::SharedPtr<JtBrepUVCurve> curve);
    int addXYZCurve(Jt::SharedPtr<JtBrepXYZCurve> curve);

    bool setSurfaceOnFace(JtBrepFace* face, int surface);
    bool setUVCurveOnCoedge(JtBrepCoedge* coedge, int curve);
    bool setXYZCurveOnEdge(JtBrepEdge* edge, int curve);
    bool setEdgeOnCoedge(JtBrepCoedge* coedge, const JtBrepEdge* edge);
    bool setStartVertexOnEdge(JtBrepEdge* edge, const JtBrepVertex* vertex);
    bool setEndVertexOnEdge(JtBrepEdge* edge, const JtBrepVertex* vertex);
    bool setPointOnVertex(JtBrepVertex* vertex, int point);

    // They leave their parents and keep their places in the arrays, so that all tags stay.
    bool removeFace(JtBrepFace* face);
    bool removeLoop(JtBrepLoop* loop);

    // Walking
    int numRegionsOnBrep() const { return int(_regions.size()); }
    int numShellsOnRegion(const JtBrepRegion* region) const { return numChildren(region); }
    int numFacesOnShell(const JtBrepShell* shell) const { return numChildren(shell); }
    int numLoopsOnFace(const JtBrepFace* face) const { return numChildren(face); }
    int numCoedgesOnLoop(const JtBrepLoop* loop) const { return numChildren(loop); }
    int numFaces() const { return int(_faces.size()); }
    int numEdges() const { return int(_edges.size()); }
    int numVertices() const { return int(_vertices.size()); }

    JtBrepRegion* region(int i) const { return at(_regions, i); }
    JtBrepShell* shell(const JtBrepRegion* region, int i) const { return at(_shells, child(region, i)); }
    JtBrepFace* face(const JtBrepShell* shell, int i) const { return at(_faces, child(shell, i)); }
    JtBrepLoop* loop(const JtBrepFace* face, int i) const { return at(_loops, child(face, i)); }
    JtBrepCoedge* coedge(const JtBrepLoop* loop, int i) const { return at(_coedges, child(loop, i)); }
    JtBrepEdge* edge(const JtBrepCoedge* coedge) const { return coedge ? edge(coedge->_edge) : nullptr; }
    JtBrepFace* face(int i) const; ///< null also for one that was removed
    JtBrepEdge* edge(int i) const { return at(_edges, i); }
    JtBrepVertex* vertex(int i) const { return at(_vertices, i); }
    JtBrepFace* getFaceByTag(int tag) const { return face(tag); }
    JtBrepEdge* getEdgeByTag(int tag) const { return edge(tag); }
    JtBrepVertex* getVertexByTag(int tag) const { return vertex(tag); }

    JtBrepPoint* point(int i) const { return at(_points, i); }
    JtBrepSurface* surface(int i) const { return held(_surfaces, i); }
    JtBrepUVCurve* uvCurve(int i) const { return held(_uvCurves, i); }
    JtBrepXYZCurve* xyzCurve(int i) const { return held(_xyzCurves, i); }

    bool hasCADTags() const { return _hasCADTags; }
    void setHasCADTags(bool on) { _hasCADTags = on; }
    bool isSavedAsSingle() const { return _single; } ///< a file then keeps its numbers as floats
    bool setSaveAsSingle(bool on) { return _single = on, true; }

    /// The box of the faces: what they cover of their surfaces. What has no geometry is left out.
    JtBox3d geometryBox() const;
    /// Where two edges of one coedge each lie within the tolerance of each other, both coedges get the first.
    bool sewEdges(double tolerance);
    /// For each face the set whose triangles lie on it; below 0 for none.
    bool computeBrepColorFromShape(const Jt::SharedPtrVec<const JtTriStripSet>& sets,
                                   JtVec<int>& setOfFace) const;
    /// A point of the face, well away from its loops if it can be; false when it has none.
    bool innerPoint(const JtBrepFace* face, JtVec3d& point) const;
    /// Faces, edges and points under their tags. With `only`, the other faces stand there without anything.
    Jt::TrimmedBody trimmedBody(const JtBrepFace* only = nullptr) const;

    void write(Jt::GeometryWriter& out) const;
    void read(Jt::GeometryReader& in); ///< into an empty one; raises unless all is sound
    std::size_t plainBytes() const;    ///< roughly what writing it takes

  private:
    template <class T> static T* at(const std::deque<T>& all, int i) {
        return i >= 0 && std::size_t(i) < all.size() ? const_cast<T*>(&all[i]) : nullptr;
    }
    template <class T> static T* held(const Jt::SharedPtrVec<T>& all, int i) {
        return i >= 0 && std::size_t(i) < all.size() ? all[i].get() : nullptr;
    }
    static int numChildren(const JtBrepNested* parent) { return parent ? int(parent->_children.size()) : 0; }
    static int child(const JtBrepNested* parent, int i) {
        return i >= 0 && i < numChildren(parent) ? parent->_children[i] : -1;
    }
    template <class T> static bool owns(const std::deque<T>& all, const T* entity);
    template <class T> static T* append(std::deque<T>& all, JtBrepNested* parent = nullptr);
    template <class P, class T>
    static bool detach(std::deque<P>& parents, const std::deque<T>& all, T* entity);
    template <class IO, class Brep> static void transfer(IO& io, Brep& brep);

    std::deque<JtBrepRegion> _regions;
    std::deque<JtBrepShell> _shells;
    std::deque<JtBrepFace> _faces;
    std::deque<JtBrepLoop> _loops;
    std::deque<JtBrepCoedge> _coedges;
    std::deque<JtBrepEdge> _edges;
    std::deque<JtBrepVertex> _vertices;
    std::deque<JtBrepPoint> _points;
    Jt::SharedPtrVec<JtBrepSurface> _surfaces;
    Jt::SharedPtrVec<JtBrepUVCurve> _uvCurves;
    Jt::SharedPtrVec<JtBrepXYZCurve> _xyzCurves;
    bool _hasCADTags = false, _single = false;
};

/// Curves in space without faces: a B-rep of edges alone.
class JtWFRep : public JtBrep {
  public:
    JT_TYPE(JtWFRep, JtBrep)
    static Jt::SharedPtr<JtWFRep> partWFRep(const KivPartNode* node);
};
