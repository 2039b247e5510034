/*
 * Carries out the host's calls on regions, shells, faces, loops, coedges, edges and vertices. Most
 * of them reach the inner object through impl and leave the work to shared helpers for children,
 * held entities and plain values. What is written out here is mainly the links that have two ends:
 * an edge lists the coedges that use it, and edges and vertices list each other, so both ends must
 * change together. Changes to the shape made directly here also raise brepEdits. Comparison stays
 * shallow, with children compared by their number.
 */
#include <quill/brep/topology/Topology.h>

#include <algorithm>

using namespace quill;

// The entities from regions down to vertices.

namespace {

template <class T> void eraseOne(std::vector<T*>& list, const T* entry) {
    // The entry must be in the list, since erasing at end() is undefined. Only the first match
    // goes, so an entry that was added twice needs two calls.
    list.erase(std::ranges::find(list, entry));
}

} // namespace

int VorTopology::index() const { return answer(this, "index", _index); }
int VorTopology::alreadySaved() const { return answer(this, "alreadySaved", _alreadySaved); }

void VorTopology::setIndex(int index) {
    Call call(this, className, "setIndex");
    if (call) call.in("index", index);
    // Unlike the edits to shape further down, a new index doesn't raise brepEdits.
    _index = index;
}

int VorTopology::operator==(const VorTopology& other) const {
    Call call(this, className, "operator==");
    if (call) call.in("otherTopology", other);
    // The type is compared too, so a face and an edge with equal index and saved mark still
    // differ.
    return call.status(_index == other._index && _alreadySaved == other._alreadySaved &&
                       typeID() == other.typeID());
}

// Region

int VorRegion::addChild(VorShell* shell) { return addChildTo(this, impl(*this).shells, "shell", shell); }
int VorRegion::getChild(VorShell*& s1, int index) const {
    return getChildOf(this, impl(*this).shells, "s1", s1, index);
}
int VorRegion::deleteChild(int index) { return deleteChildOf(this, impl(*this).shells, index); }
int VorRegion::numChildren() const { return answer(this, "numChildren", impl(*this).shells.size()); }
int VorRegion::operator==(const VorRegion& other) const {
    // Only the number of shells counts. Two regions with one shell each are equal here, whatever
    // those shells hold.
    return compare(this, "otherRegion", other, [&] { return numChildren() == other.numChildren(); });
}

// Shell

int VorShell::addChild(VorFace* face) { return addChildTo(this, impl(*this).faces, "face", face); }
int VorShell::getChild(VorFace*& face, int index) const {
    return getChildOf(this, impl(*this).faces, "face", face, index);
}
int VorShell::deleteChild(int index) { return deleteChildOf(this, impl(*this).faces, index); }
int VorShell::numChildren() const { return answer(this, "numChildren", impl(*this).faces.size()); }
int VorShell::operator==(const VorShell& other) const {
    // As with regions, the faces themselves are not looked at.
    return compare(this, "otherShell", other, [&] { return numChildren() == other.numChildren(); });
}

// Face

_VorFace::_VorFace(int id_) : id(id_) {}

int VorFace::addChild(VorLoop* loop) { return addChildTo(this, impl(*this).loops, "loop", loop); }
int VorFace::getChild(VorLoop*& l1, int index) const {
    return getChildOf(this, impl(*this).loops, "l1", l1, index);
}
int VorFace::deleteChild(int index) { return deleteChildOf(this, impl(*this).loops, index); }
int VorFace::numChildren() const { return answer(this, "numChildren", impl(*this).loops.size()); }

int VorFace::setMaterial(VorMaterial* material) {
    return setHeld(this, "setMaterial", "material", impl(*this).material, material);
}
int VorFace::getMaterial(VorMaterial*& material) const {
    return getValue(this, "getMaterial", "material", material, impl(*this).material);
}
int VorFace::setTexImage(VorTexImage* texImage) {
    return setHeld(this, "setTexImage", "texImage", impl(*this).texImage, texImage);
}
int VorFace::getTexImage(VorTexImage*& texImage) const {
    return getValue(this, "getTexImage", "texImage", texImage, impl(*this).texImage);
}
int VorFace::setLight(VorLight* light) {
    return setHeld(this, "setLight", "light", impl(*this).light, light);
}
int VorFace::getLight(VorLight*& light) const {
    return getValue(this, "getLight", "light", light, impl(*this).light);
}
int VorFace::setSurface(VorSurface* surf) {
    return setHeld(this, "setSurface", "surf", impl(*this).geometry, surf);
}
int VorFace::getSurface(VorSurface*& surf) const {
    return getValue(this, "getSurface", "surf", surf, impl(*this).geometry);
}
VorSurface* VorFace::surface() const { return answer(this, "surface", impl(*this).geometry.get()); }
int VorFace::getId(int& id) const {
    // The last argument tells whether there is an id at all: 0 and up count, -1 doesn't.
    return getValue(this, "getId", "id", id, impl(*this).id, impl(*this).id >= 0);
}
int VorFace::getReverseNormals(int& trueFalse) const {
    return getValue(this, "getReverseNormals", "trueFalse", trueFalse, impl(*this).reversed);
}

int VorFace::setReverseNormals(int trueFalse) {
    Call call(this, className, "setReverseNormals");
    if (call) call.in("trueFalse", trueFalse);
    // Checked before anything changes, so a refused value leaves both the flag and the count of
    // edits alone.
    if (trueFalse != 0 && trueFalse != 1) {
        post(VorInfo::VorWARN, "VorFace::setReverseNormals()\n",
             "Invalid parameter.  Only '0' and '1' are acceptable.\n");
        return call.status(0);
    }
    // Raised for every accepted call, even if the flag already had this value.
    ++brepEdits;
    impl(*this).reversed = trueFalse;
    return call.status(1);
}

int VorFace::reverseNormals() {
    Call call(this, className, "reverseNormals");
    // Sets the flag and doesn't flip it: after two calls in a row the face is still reversed. Only
    // setReverseNormals(0) takes it back. The range check and the count of edits come from there
    // as well.
    return call.status(setReverseNormals(1));
}

int VorFace::operator==(const VorFace& other) const {
    return compare(this, "otherFace", other, [&a = impl(*this), &b = impl(other)] {
        // Surface, material and light are compared through alike, but the loops by their number
        // only.
        return a.id == b.id && a.reversed == b.reversed && alike(a.geometry, b.geometry) &&
               alike(a.material, b.material) && alike(a.light, b.light) && a.loops.size() == b.loops.size();
    });
}

// Loop

int VorLoop::setHoleType(VorHoleType ht) { return setValue(this, "setHoleType", "ht", impl(*this).kind, ht); }
int VorLoop::getHoleType(VorHoleType& ht) const {
    return getValue(this, "getHoleType", "ht", ht, impl(*this).kind);
}
VorLoop::VorHoleType VorLoop::holeType() const { return answer(this, "holeType", impl(*this).kind); }
int VorLoop::addChild(VorCoedge* coedge) { return addChildTo(this, impl(*this).coedges, "coedge", coedge); }
int VorLoop::getChild(VorCoedge*& c1, int index) const {
    return getChildOf(this, impl(*this).coedges, "c1", c1, index);
}
int VorLoop::deleteChild(int index) { return deleteChildOf(this, impl(*this).coedges, index); }
int VorLoop::numChildren() const { return answer(this, "numChildren", impl(*this).coedges.size()); }
int VorLoop::operator==(const VorLoop& other) const {
    // Goes by the hole type and the number of coedges, not by the coedges themselves.
    return compare(this, "otherLoop", other,
                   [&] { return holeType() == other.holeType() && numChildren() == other.numChildren(); });
}

// Coedge

void _VorCoedge::use(VorEdge* edge) {
    // Setting the same edge again is no edit, so brepEdits stays put and the edge's list keeps its
    // order.
    if (edge == _edge) return;
    ++brepEdits;
    // The coedge enters itself in the new edge's list and leaves the old one's. Both steps come
    // before the assignment, because _edge is the only way from here to the old edge. Moving from
    // edge A to edge B thus takes one entry from A and adds one to B; null just leaves A.
    if (edge) impl(*edge).coedges.push_back(this);
    if (_edge) eraseOne(impl(*_edge).coedges, this);
    _edge = edge;
}

int VorCoedge::setEdge(VorEdge* edge) {
    Call call(this, className, "setEdge");
    if (call) call.in("edge", edge);
    // All the bookkeeping is in use(), which also serves when a B-rep is expanded. Null is a valid
    // argument and takes the edge away.
    impl(*this).use(edge);
    return call.status(1);
}

int VorCoedge::deleteEdge() {
    Call call(this, className, "deleteEdge");
    // The status is 1 even if there was no edge to remove.
    return call.status(setEdge(nullptr));
}

int VorCoedge::setEdgeDirection(int edgeDirection) {
    Call call(this, className, "setEdgeDirection");
    if (call) call.in("edgeDirection", edgeDirection);
    // The direction is a sign, so 0 is refused as well, and a refused value changes nothing.
    if (edgeDirection != 1 && edgeDirection != -1) {
        post(VorInfo::VorWARN, "_VorCoedge::setEdgeDirection()\n",
             "Attempt to assign an illegal value to edgeDirection.\n");
        return call.status(0);
    }
    ++brepEdits;
    impl(*this).direction = edgeDirection;
    return call.status(1);
}

int VorCoedge::getEdge(VorEdge*& edge) const {
    return getValue(this, "getEdge", "edge", edge, impl(*this).used());
}
VorEdge* VorCoedge::edge() const { return answer(this, "edge", impl(*this).used().get()); }
int VorCoedge::getEdgeDirection(int& edgeDirection) const {
    return getValue(this, "getEdgeDirection", "edgeDirection", edgeDirection, impl(*this).direction);
}
int VorCoedge::setCurve(VorUVCurve* curve) {
    return setHeld(this, "setCurve", "curve", impl(*this).geometry, curve);
}
int VorCoedge::getCurve(VorUVCurve*& curve) const {
    return getValue(this, "getCurve", "curve", curve, impl(*this).geometry);
}
int VorCoedge::deleteCurve() { return deleteHeld(this, "deleteCurve", impl(*this).geometry); }
VorUVCurve* VorCoedge::curve() const { return answer(this, "curve", impl(*this).geometry.get()); }
int VorCoedge::operator==(const VorCoedge& other) const {
    return compare(this, "otherCoedge", other, [&a = impl(*this), &b = impl(other)] {
        // The direction counts too: two coedges that run along the same edge in opposite
        // directions are not equal.
        return alike(a.geometry, b.geometry) && alike(a.used(), b.used()) && a.direction == b.direction;
    });
}

// Edge

_VorEdge::~_VorEdge() {
    // Vertices list edges by bare pointers, so the edge has to strike itself from each list before
    // it goes. listedBy has one entry for each time it was added: an edge added twice to a vertex
    // has that vertex here twice, and the two rounds remove both entries. The loop changes only
    // the vertices' lists, never the one it runs over.
    for (_VorVertex* vertex : listedBy) eraseOne(vertex->edges, this);
}

int VorEdge::setCurve(VorXYZCurve* xyzCurve) {
    return setHeld(this, "setCurve", "xyzCurve", impl(*this).geometry, xyzCurve);
}
int VorEdge::getCurve(VorXYZCurve*& xyzCurve) const {
    return getValue(this, "getCurve", "xyzCurve", xyzCurve, impl(*this).geometry);
}
int VorEdge::deleteCurve() { return deleteHeld(this, "deleteCurve", impl(*this).geometry); }
VorXYZCurve* VorEdge::curve() const { return answer(this, "curve", impl(*this).geometry.get()); }
int VorEdge::getId(int& id) const {
    return getValue(this, "getId", "id", id, impl(*this).id, impl(*this).id >= 0);
}
int VorEdge::setStartVertex(VorVertex* vertex) {
    return setHeld(this, "setStartVertex", "pStartVertex", impl(*this).start, vertex);
}
void VorEdge::getStartVertex(VorVertex*& vertex) const {
    // This call has no status to give back, hence tellValue and not getValue; the same goes for
    // the end vertex.
    tellValue(this, "getStartVertex", "vertex", vertex, impl(*this).start);
}
VorVertex* VorEdge::startVertex() const { return answer(this, "startVertex", impl(*this).start.get()); }
int VorEdge::setEndVertex(VorVertex* vertex) {
    return setHeld(this, "setEndVertex", "pEndVertex", impl(*this).end, vertex);
}
void VorEdge::getEndVertex(VorVertex*& vertex) const {
    tellValue(this, "getEndVertex", "vertex", vertex, impl(*this).end);
}
VorVertex* VorEdge::endVertex() const { return answer(this, "endVertex", impl(*this).end.get()); }
int VorEdge::operator==(const VorEdge& other) const {
    return compare(this, "otherEdge", other, [&a = impl(*this), &b = impl(other)] {
        // Coedges count by number only, while both vertices and the curve are compared through
        // alike.
        return a.id == b.id && a.coedges.size() == b.coedges.size() && alike(a.start, b.start) &&
               alike(a.end, b.end) && alike(a.geometry, b.geometry);
    });
}

// Vertex

_VorVertex::~_VorVertex() {
    // The mirror of the edge's destructor: each listed edge drops one entry for this vertex, so
    // that none is left pointing at it.
    for (_VorEdge* edge : edges) eraseOne(edge->listedBy, this);
}

int VorVertex::setPoint(VorPoint* xyzp) { return setHeld(this, "setPoint", "xyzp", impl(*this).point, xyzp); }
int VorVertex::getPoint(VorPoint*& xyzp) const {
    return getValue(this, "getPoint", "xyzp", xyzp, impl(*this).point);
}
int VorVertex::deletePoint() { return deleteHeld(this, "deletePoint", impl(*this).point); }

int VorVertex::addEdgeToList(VorEdge* edge) {
    Call call(this, className, "addEdgeToList");
    if (call) call.in("edge", edge);
    // Nothing checks whether the edge is already listed, so adding it twice makes two entries.
    // What matters is that both sides get one each time, as the destructors and deleteEdgeInList
    // count on finding a partner for every entry. The edge's start and end vertex stay as they
    // are.
    if (edge) {
        ++brepEdits;
        impl(*this).edges.push_back(&impl(*edge));
        impl(*edge).listedBy.push_back(&impl(*this));
    } else {
        post(VorInfo::VorWARN, "VorEntityList::add( VorEntity* )\n", "NULL pointer detected.\n");
    }
    // A null edge gets a warning and changes nothing, but the status is still 1.
    return call.status(1);
}

int VorVertex::getEdgeInList(VorEdge*& desiredEdge, int index) const {
    Call call(this, className, "getEdgeInList");
    if (call) {
        call.out("desiredEdge", desiredEdge);
        call.in("index", index);
    }
    const std::vector<_VorEdge*>& edges = impl(*this).edges;
    // An index below zero or past the end gives null and status 0. With two edges, 0 and 1 are
    // good and 2 is not.
    desiredEdge = index >= 0 && index < std::ssize(edges) ? edges[index] : nullptr;
    return call.status(desiredEdge != nullptr);
}

int VorVertex::deleteEdgeInList(int index) {
    Call call(this, className, "deleteEdgeInList");
    if (call) call.in("index", index);
    VorEdge* edge;
    // Serves as the range check and fetches the edge, which is needed for its own list once the
    // entry here is gone.
    if (!getEdgeInList(edge, index)) return call.status(0);
    ++brepEdits;
    // Here the exact position counts, while on the edge's side any one entry for this vertex will
    // do, as they are all alike. With the edges A, B, A, deleting index 2 leaves A, B, and A's
    // list goes from two entries for this vertex to one.
    impl(*this).edges.erase(impl(*this).edges.begin() + index);
    eraseOne(impl(*edge).listedBy, &impl(*this));
    return call.status(1);
}

int VorVertex::operator==(const VorVertex& other) const {
    return compare(this, "otherVertex", other, [&a = impl(*this), &b = impl(other)] {
        // The listed edges count by number only; the id and the point must match.
        return a.id == b.id && a.edges.size() == b.edges.size() && alike(a.point, b.point);
    });
}
