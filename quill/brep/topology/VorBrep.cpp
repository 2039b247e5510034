/*
 * Keeps a B-rep in up to two forms, the host's tree of regions, shells, faces, loops and coedges
 * and a single core JtBrep, and moves from one to the other on demand. A core from a file may wait
 * as a stored function until loadJtBrep runs it; _ensureTopology then expands it into the tree and
 * from there on treats the tree as the one that counts. Wires wait in a function of their own and
 * are kept apart from the faces. countEntities walks the tree to hand out indices and totals,
 * which the text dump and the comparison of B-reps read.
 */
#include <quill/brep/topology/_VorBrep.h>

#include <quill/brep/Dump.h>
#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/BrepMeshing.h>
#include <quill/brep/wires/_VorWire.h>

#include <algorithm>
#include <cmath>

using namespace quill;

namespace {

/// Gives the next number of its kind to what has none yet. False when it had one.
template <class T> bool number(T& entity, int& count, bool always = false) {
    // Without always, something reached twice, such as a vertex shared by two edges, keeps its
    // first number and is counted once.
    if (!always && entity.index() >= 0) return false;
    entity.setIndex(count++);
    return true;
}

} // namespace

// Carries five points of the uv curve, both ends included, over to the surface and looks at the
// box around them. The coedge is at a pole when that box has a diagonal of at most 1e-7 of that of
// the surface: for a surface of 200, no more than 2e-5. Absent or invalid geometry gives false, so
// that callers still warn about a missing curve.
bool quill::isAtPole(const _VorCoedge& coedge, const _VorFace& face) {
    const auto curve = coreOf(coedge.geometry.get());
    const auto surface = coreOf(face.geometry.get());
    if (!curve || !surface || !curve->nurbs().valid() || !surface->nurbs().valid()) return false;
    try {
        double range[2];
        curve->nurbs().getParamRange(range);
        const Jt::UVBox<double> inside =
            surface->nurbs().paramRange(); // which rounding may lead a curve out of
        JtBox3d course, whole;
        for (int i = 0; i <= 4; ++i) {
            JtVec2d uv;
            JtVec3d p;
            curve->nurbs().evaluate(std::lerp(range[0], range[1], i / 4.0), uv);
            surface->nurbs().evaluate(inside.clamp(uv), p);
            course.extend(p);
        }
        surface->nurbs().getBBox(whole.min, whole.max);
        return course.diagonal() <= 1e-7 * whole.diagonal();
    } catch (const Jt::StdException&) { // a point whose weights come to 0 is nowhere
        return false;
    }
}

void quill::warnOfMissing(const char* text) { post(VorInfo::VorWARN, "VorBrep::countEntities()\n", text); }

_VorBrep::~_VorBrep() { forgetMeshedBrep(_core.brep.get()); }

_VorBrep::Wires::~Wires() {
    // A wire can stand in several B-reps and so may outlive this one. It has to drop its pointer
    // back to here first, or that would dangle.
    for (VorWire& wire : *this) leave(wire);
}

int _VorBrep::Wires::add(VorWire* wire) {
    if (!Children::add(wire)) return 0;
    // Set only after the list has taken the wire, so that a refused one doesn't point to a B-rep
    // that it isn't in.
    impl(*wire).breps.push_back(&_brep);
    return 1;
}

int _VorBrep::Wires::remove(int index) {
    // Has to come before the removal, after which the index would mean another wire or none.
    if (holds(index)) leave(*at(index));
    return Children::remove(index);
}

void _VorBrep::Wires::leave(VorWire& wire) {
    auto& breps = impl(wire).breps;
    // Takes out a single entry, to match the single one that add makes.
    breps.remove(std::size_t(std::ranges::find(breps, &_brep) - breps.begin()));
}

int VorBrep::addChild(VorEdge* edge) { return addChildTo(this, impl(*this).edges, "edge", edge); }
int VorBrep::addChild(VorWire* wire) { return addChildTo(this, impl(*this).wires(), "wire", wire); }
int VorBrep::getChild(VorEdge*& edge, int index) const {
    return getChildOf(this, impl(*this).edges, "edge", edge, index);
}
int VorBrep::getChild(VorWire*& wire, int index) const {
    return getChildOf(this, impl(*this).wires(), "wire", wire, index);
}

int VorBrep::addChild(VorRegion* region) {
    Call call(this, className, "addChild");
    if (call) call.in("region", region);
    // An unexpanded core has to become regions first. Were the new region put into the empty tree,
    // the tree would no longer be empty, the core would not be expanded any more, and its faces
    // would be lost.
    return call.status(addChildTo(this, impl(*this)._ensureTopology(), "region", region));
}

int VorBrep::getChild(VorRegion*& region, int index) {
    Call call(this, className, "getChild");
    if (call) {
        call.out("region", region);
        call.in("index", index);
    }
    // Even this read makes the core count as out of date, as the caller can edit the region that
    // it gets. That is why the method isn't const.
    region = impl(*this)._ensureTopology().at(index);
    return call.status(region != nullptr);
}

int VorBrep::deleteChild(TypeID type, int index) {
    Call call(this, className, "deleteChild");
    if (call) {
        call.in("type", type);
        call.in("index", index);
    }
    _VorBrep& self = impl(*this);
    return call.status(type == VorREGION ? self._ensureTopology().remove(index)
                       : type == VorEDGE ? self.edges.remove(index)
                                         : type == VorWIRE && self.wires().remove(index));
}

int VorBrep::numChildren(TypeID type) {
    Call call(this, className, "numChildren");
    if (call) call.in("type", type);
    _VorBrep& self = impl(*this);
    return call.result(type == VorREGION ? self._ensureTopology().size()
                       : type == VorEDGE ? self.edges.size()
                       : type == VorWIRE ? self.wires().size()
                                         : 0);
}

void VorBrep::texCoordGenerationON() {
    Call call(this, className, "texCoordGenerationON");
    impl(*this).texCoordGeneration = true;
}

void VorBrep::texCoordGenerationFF() {
    Call call(this, className, "texCoordGenerationFF");
    impl(*this).texCoordGeneration = false;
}

int VorBrep::operator==(const VorBrep& other) const {
    return compare(this, "otherBrep", other, [&a = impl(*this), &b = impl(other)] {
        // Compares totals, box and numbers of children, not shapes. As _counted takes part, a
        // B-rep that has been counted differs from an equal one that hasn't.
        return a._counts == b._counts && a._counted == b._counted && a._box == b._box &&
               a._regions.size() == b._regions.size() && a.edges.size() == b.edges.size() &&
               a.wires().size() == b.wires().size();
    });
}

// The two forms

bool _VorBrep::hasFaces() const {
    // A read that is still to come counts as faces, so that asking doesn't set it off.
    if (_pending) return true;
    if (_regions.size() == 0) return _coreCurrent && _core.brep && _core.brep->numFaces() > 0;
    for (const VorRegion& region : _regions)
        for (const VorShell& shell : impl(region).shells)
            if (impl(shell).faces.size() > 0) return true;
    return false;
}

void _VorBrep::keepOnlyWires() {
    // The waiting read must go too, or the next loadJtBrep would bring the faces back.
    _pending = nullptr;
    _core = {};
    _coreCurrent = false;
    _regions.clear();
    edges.clear();
}

VorEntityPtr<_VorBrep> _VorBrep::withWiresAlone() const {
    const VorEntityPtr<_VorBrep> other = new _VorBrep;
    other->texCoordGeneration = texCoordGeneration;
    // Adds the same wire objects, not copies, so each of them then lists both B-reps.
    for (VorWire& wire : wires()) other->_wires.add(&wire);
    return other;
}

void _VorBrep::setJtBrep(Core core) {
    _core = std::move(core);
    _coreCurrent = bool(_core.brep);
}

void _VorBrep::setJtBrepLater(std::function<Core()> read) { _pending = std::move(read); }

bool _VorBrep::loadJtBrep() {
    if (_pending) {
        // The exchange empties _pending before the function runs, so it runs at most once, even if
        // it throws or leads back here.
        setJtBrep(std::exchange(_pending, nullptr)());
        // Stays set, so later calls report the failure without another try. A B-rep that had
        // nothing to read gives true.
        _lost = !_core.brep || !_core.isWhole;
    }
    return !_lost;
}

void _VorBrep::setWiresLater(std::function<bool(Wires&)> read) { _pendingWires = std::move(read); }

bool _VorBrep::loadWires() const {
    if (_pendingWires) {
        _wiresLost = !std::exchange(_pendingWires, nullptr)(_wires);
        // Must follow the read at once, as wireEdition measures later edits against what is noted
        // here.
        noteWiresInFile();
    }
    return !_wiresLost;
}

Children<VorRegion>& _VorBrep::_ensureTopology() {
    loadJtBrep();
    if (_regions.size() == 0 && _core.brep && _coreCurrent) _expandJtBrep();
    // Also keeps the old core from being expanded again once the caller has deleted all regions.
    // convertToJtBrep then drops it.
    _coreCurrent = false;
    return _regions;
}

// Numbering

int _VorBrep::countEntities() {
    for (VorWire& wire : wires())
        if (VorXYZCurve* curve = nullptr; wire.getCurve(curve) && curve)
            number(*curve, _counts.xyzCurves, true);
    for (VorRegion& region : _regions)
        for (VorShell& shell : impl(region).shells) {
            number(shell, _counts.shells, true);
            for (VorFace& face : impl(shell).faces) {
                number(face, _counts.faces, true);
                if (VorSurface* surface = impl(face).geometry)
                    number(*surface, _counts.surfaces);
                else
                    warnOfMissing("Face has no surface.\n");
                for (VorLoop& loop : impl(face).loops) {
                    number(loop, _counts.loops, true);
                    for (VorCoedge& coedge : impl(loop).coedges) countCoedge(impl(coedge), impl(face));
                }
            }
        }
    // Read after the walk, because countCoedge adds edges to the list that were known only to
    // their coedges.
    _counts.regions = _regions.size();
    _counts.edges = edges.size();
    _counts.wires = wires().size();
    _counted = true;
    return 1;
}

void _VorBrep::countCoedge(_VorCoedge& coedge, const _VorFace& face) {
    number(coedge, _counts.coedges, true);
    if (coedge.geometry)
        number(*coedge.geometry, _counts.uvCurves, true);
    else
        warnOfMissing("Coedge has no uv curve.\n");
    if (!coedge.used()) return warnOfMissing("Coedge has no edge.\n");
    _VorEdge& edge = impl(*coedge.used());
    // place is a copy, so only the index comes from it. With three edges listed, a new one gets
    // index 3, which is its position once added.
    if (int place = edges.size(); number(edge, place)) {
        // Were brepEdits to move on here, a core or box that is still right would count as
        // outdated.
        const std::uint64_t edits = brepEdits; // listing what is there changes nothing
        edges.add(&edge);
        brepEdits = edits;
    }
    // An edge that shrinks to one point, like the tip of a cone, needs no curve in space, so only
    // others are reported.
    if (edge.geometry)
        number(*edge.geometry, _counts.xyzCurves);
    else if (!isAtPole(coedge, face))
        warnOfMissing("edge has no xyz curve.\n");
    // On a closed edge both ends may be the same vertex. The second pass then finds it numbered
    // and doesn't count it again.
    for (VorVertex* vertex : {edge.start.get(), edge.end.get()}) {
        if (vertex) number(*vertex, _counts.vertices);
        if (vertex && impl(*vertex).point) number(*impl(*vertex).point, _counts.points);
    }
}
