/*
 * Builds and edits a boundary representation whose parts refer to each other by number.
 * Topological entities live in deques, where appending doesn't move them, so pointers given to
 * callers stay good while the body grows. The new... functions create entities under a parent, and
 * the set... functions link them to geometry, edges, vertices and points that must already be in
 * this body. Removing a face or loop only unlinks it, so no number shifts. trimmedBody() turns the
 * result into the plain form used for measuring.
 */
#include <quill/tarn/precise/JtBrep.h>

#include <quill/JtBrep/conversion/TrimmedBody.h>
#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>

namespace {

// The number is the place in the list; -1 means there was nothing to add.
template <class T> int add(Jt::SharedPtrVec<T>& all, Jt::SharedPtr<T> geometry) {
    if (!geometry) return -1;
    all.push_back(std::move(geometry));
    return int(all.size()) - 1;
}

template <class T> bool addNew(Jt::SharedPtrVec<T>& all, const JtType& type, int& index) {
    index = add(all, Jt::as<T>(Jt::SharedPtr<JtBase>(type.createInstance())));
    return index >= 0;
}

// The parameter is already a copy of the list, but its pointers still lead to the original
// geometry until each is replaced by a clone.
template <class T> Jt::SharedPtrVec<T> copies(Jt::SharedPtrVec<T> all) {
    for (Jt::SharedPtr<T>& geometry : all) geometry = geometry.clone();
    return all;
}

/// Records the failure unless all is well.
bool accepted(bool sound) {
    if (!sound) Jt::throwStdError(JtARGUMENT);
    return sound;
}

template <class T> auto geometryOf(const T* holder) { return holder ? holder->ulpGeometry() : nullptr; }

} // namespace

// Links are numbers and not pointers, so the copied entities refer to each other correctly without
// any repair. Geometry is held by pointer and has to be cloned, or a change to one body would show
// in the other.
JtBrep::JtBrep(const JtBrep& other)
    : JtBase(other), _regions(other._regions), _shells(other._shells), _faces(other._faces),
      _loops(other._loops), _coedges(other._coedges), _edges(other._edges), _vertices(other._vertices),
      _points(other._points), _surfaces(copies(other._surfaces)), _uvCurves(copies(other._uvCurves)),
      _xyzCurves(copies(other._xyzCurves)), _hasCADTags(other._hasCADTags), _single(other._single) {}

// The tag alone proves nothing: a face with tag 2 from another body finds our own face 2, and only
// the differing address gives it away. A removed face or loop still passes, because it keeps its
// place in the deque. The tag is read from the entity, so the pointer must be null or point to a
// living one.
template <class T> bool JtBrep::owns(const std::deque<T>& all, const T* entity) {
    return accepted(entity && at(all, entity->_tag) == entity);
}

template <class T> T* JtBrep::append(std::deque<T>& all, JtBrepNested* parent) {
    T& entity = all.emplace_back();
    entity._tag = int(all.size()) - 1;
    if constexpr (std::derived_from<T, JtBrepNested>)
        if (parent) {
            entity._parent = parent->_tag;
            // Tags only grow, so the children of a parent are in ascending order. detach() relies
            // on that.
            parent->_children.push_back(entity._tag);
        }
    return &entity;
}

// In all these functions the out parameter becomes null on failure, and the result tells whether
// it was set.
bool JtBrep::newRegionOnBrep(JtBrepRegion*& region) { return (region = append(_regions)); }
bool JtBrep::newShellOnRegion(JtBrepRegion* region, JtBrepShell*& shell) {
    return (shell = owns(_regions, region) ? append(_shells, region) : nullptr);
}
bool JtBrep::newFaceOnShell(JtBrepShell* shell, JtBrepFace*& face) {
    return (face = owns(_shells, shell) ? append(_faces, shell) : nullptr);
}
bool JtBrep::newLoopOnFace(JtBrepFace* face, JtBrepLoop*& loop) {
    return (loop = owns(_faces, face) ? append(_loops, face) : nullptr);
}
bool JtBrep::newCoedgeOnLoop(JtBrepLoop* loop, JtBrepCoedge*& coedge) {
    return (coedge = owns(_loops, loop) ? append(_coedges, loop) : nullptr);
}
bool JtBrep::newEdge(JtBrepEdge*& edge) { return (edge = append(_edges)); }
bool JtBrep::newVertex(JtBrepVertex*& vertex) { return (vertex = append(_vertices)); }
// A point carries no tag, so its number is handed out along with it.
bool JtBrep::newPoint(JtBrepPoint*& point, int& index) {
    index = int(_points.size());
    return (point = &_points.emplace_back());
}

bool JtBrep::newSurface(const JtType& type, int& index) { return addNew(_surfaces, type, index); }
bool JtBrep::newUVCurve(const JtType& type, int& index) { return addNew(_uvCurves, type, index); }
bool JtBrep::newXYZCurve(const JtType& type, int& index) { return addNew(_xyzCurves, type, index); }
int JtBrep::addSurface(Jt::SharedPtr<JtBrepSurface> surface) { return add(_surfaces, std::move(surface)); }
int JtBrep::addUVCurve(Jt::SharedPtr<JtBrepUVCurve> curve) { return add(_uvCurves, std::move(curve)); }
int JtBrep::addXYZCurve(Jt::SharedPtr<JtBrepXYZCurve> curve) { return add(_xyzCurves, std::move(curve)); }

bool JtBrep::setSurfaceOnFace(JtBrepFace* face, int index) {
    // The checks run from left to right and stop at the first failure, so the link changes only
    // when the face is ours and the surface exists. The comma makes the whole expression true
    // after the assignment. The setters below work the same way.
    return owns(_faces, face) && accepted(surface(index)) && (face->setSurfaceIndex(index), true);
}
bool JtBrep::setUVCurveOnCoedge(JtBrepCoedge* coedge, int curve) {
    return owns(_coedges, coedge) && accepted(uvCurve(curve)) && (coedge->_curve = curve, true);
}
bool JtBrep::setXYZCurveOnEdge(JtBrepEdge* edge, int curve) {
    return owns(_edges, edge) && accepted(xyzCurve(curve)) && (edge->_curve = curve, true);
}
bool JtBrep::setEdgeOnCoedge(JtBrepCoedge* coedge, const JtBrepEdge* edge) {
    return owns(_coedges, coedge) && owns(_edges, edge) && (coedge->_edge = edge->_tag, true);
}
bool JtBrep::setStartVertexOnEdge(JtBrepEdge* edge, const JtBrepVertex* vertex) {
    return owns(_edges, edge) && owns(_vertices, vertex) && (edge->_vertices[0] = vertex->_tag, true);
}
bool JtBrep::setEndVertexOnEdge(JtBrepEdge* edge, const JtBrepVertex* vertex) {
    return owns(_edges, edge) && owns(_vertices, vertex) && (edge->_vertices[1] = vertex->_tag, true);
}
bool JtBrep::setPointOnVertex(JtBrepVertex* vertex, int index) {
    return owns(_vertices, vertex) && accepted(point(index)) && (vertex->_point = index, true);
}

// Unlinks the entity from its parent but leaves it in its deque with its tag and children.
// Detaching it twice gives false without recording an error, unlike an entity of another body.
template <class P, class T> bool JtBrep::detach(std::deque<P>& parents, const std::deque<T>& all, T* entity) {
    if (!owns(all, entity) || entity->_parent < 0) return false;
    std::vector<int>& siblings = parents[std::exchange(entity->_parent, -1)]._children;
    // The binary search needs the ascending order that append() keeps: taking 5 out of 2, 5, 9
    // leaves 2, 9.
    siblings.erase(std::ranges::lower_bound(siblings, entity->_tag));
    return true;
}
bool JtBrep::removeFace(JtBrepFace* face) { return detach(_shells, _faces, face); }
bool JtBrep::removeLoop(JtBrepLoop* loop) { return detach(_faces, _loops, loop); }

// A removed face has no parent and is answered as null, though its number stays taken.
JtBrepFace* JtBrep::face(int i) const {
    JtBrepFace* const face = at(_faces, i);
    return face && face->_parent >= 0 ? face : nullptr;
}

JtBox3d JtBrep::geometryBox() const {
    const JtBox3d box = Jt::boxOf(trimmedBody());
    // An error recorded while measuring doesn't reach the caller, who sees only the box.
    JtErrorState::clearError();
    return box;
}

// Points, edges and faces keep the numbers they have here, so links can be copied as they are.
// With `only` given, the other faces are left empty but still hold their places.
Jt::TrimmedBody JtBrep::trimmedBody(const JtBrepFace* only) const {
    using Body = Jt::TrimmedBody;
    Body body;
    body.points.reserve(_vertices.size());
    body.edges.reserve(_edges.size());
    // A vertex without a point gets a position that is not a number. Leaving it out would shift
    // all later vertices and make the edges refer to the wrong ones.
    constexpr double missing = std::numeric_limits<double>::quiet_NaN();
    for (const JtBrepVertex& each : _vertices)
        body.points.push_back(point(each._point) ? point(each._point)->position() : JtVec3d(missing, 0, 0));
    for (const JtBrepEdge& each : _edges)
        body.edges.push_back({geometryOf(xyzCurve(each._curve)),
                              {},
                              Body::Index(each._vertices[0]),
                              Body::Index(each._vertices[1])});
    // The faces get their full count before the threads start. Each call then writes to its own
    // element alone, and the vector never grows under the others.
    body.faces.resize(_faces.size());
    quill::onMeshThreads(_faces.size(), [&](std::uint32_t f) {
        const JtBrepFace& each = _faces[f];
        // A removed or unwanted face stays as resize() made it, without surface or loops.
        if (!face(each.tag()) || (only && only != &each)) return;
        Body::Face& to = body.faces[f];
        to.surface = geometryOf(surface(each.surfaceIndex()));
        to.reversed = each.isNormalReversed();
        to.loops.reserve(each._children.size());
        for (int l : each._children) {
            Body::Loop& loop = to.loops.emplace_back();
            loop.kind = _loops[l].isAntiHoleLoop() ? Body::LoopKind::Outer : Body::LoopKind::Hole;
            loop.coedges.reserve(_loops[l]._children.size());
            // Coedges follow in the order in which they were added to the loop, and their edge
            // numbers fit body.edges because that was filled in tag order.
            for (int c : _loops[l]._children) {
                const JtBrepCoedge& from = _coedges[c];
                loop.coedges.push_back(
                    {Body::Index(from._edge), from._reversed, geometryOf(uvCurve(from._curve)), {}});
            }
        }
    });
    return body;
}
