/*
 * Turns the host's entities into the core B-rep and a separate representation of the wires, and
 * sorts the faces by material for export. Conversion lays out the whole topology first, noting
 * which geometry belongs where, then fetches the geometry on several threads and attaches it in
 * order. convertFaces stores the result with the edit count it was made at, by which isCoreCurrent
 * later decides whether it still serves. convertFace and facesAsTheyAre give theirs away without
 * storing it. Materials stay outside the core in a list that runs parallel to its faces.
 */
#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/BrepMeshing.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/Faults.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorHierarchy.h>

#include <algorithm>
#include <map>
#include <unordered_map>
#include <unordered_set>

using namespace quill;

// From the host's entities to the core B-rep.

class _VorBrep::Conversion {
  public:
    Core core{Jt::make<JtBrep>(), {}};
    std::vector<int> damaged; ///< faces that lost geometry which was incomplete or not finite

    void addRegions(const Children<VorRegion>& regions) {
        for (const VorRegion& from : regions) {
            JtBrepRegion* region;
            core.brep->newRegionOnBrep(region);
            for (const VorShell& faces : impl(from).shells) {
                JtBrepShell* const shell = newShell(region);
                for (const VorFace& face : impl(faces).faces) addFace(shell, impl(face));
            }
        }
        // Left until all regions are in, so that the geometry of the whole B-rep is shared out
        // among the threads at once.
        takeGeometry();
    }

    JtBrepShell* newShell(JtBrepRegion*& region) {
        JtBrepShell* shell;
        // A null region is made here and handed back through the reference, which convertFace
        // relies on.
        if (!region) core.brep->newRegionOnBrep(region);
        core.brep->newShellOnRegion(region, shell);
        return shell;
    }

    void addFace(JtBrepShell* shell, const _VorFace& from) {
        JtBrep& brep = *core.brep;
        JtBrepFace* face;
        brep.newFaceOnShell(shell, face);
        tag(*face, from.id);
        face->setNormalReverseFlag(from.reversed);
        note(from.geometry, *face, _surfaces);
        for (int l = 0; l < from.loops.size(); ++l) {
            const _VorLoop& given = impl(*from.loops.at(l));
            JtBrepLoop* loop;
            brep.newLoopOnFace(face, loop);
            // A stated kind decides. A loop with neither kind is the outer one if it comes first:
            // of three such loops, the first gets the flag and the other two become holes.
            loop->setAntiHoleLoopFlag(given.kind == VorLoop::Vor_ANTIHOLE ||
                                      (given.kind != VorLoop::Vor_HOLE && l == 0));
            for (VorCoedge& coedge : given.coedges) addCoedge(loop, impl(coedge));
        }
        // One entry for each face, in the order in which faces are made, because
        // prepareAttributeBuckets finds it by the tag of the face. Skipping one would shift the
        // materials of all later faces.
        core.looks.push_back({from.material, from.texImage});
    }

    /// Of all that was added. It is the most work, and can be done on all cores.
    void takeGeometry() {
        JtBrep& brep = *core.brep;
        take(_surfaces,
             [&](JtBrepFace& face, const auto& surface) { face.setSurfaceIndex(brep.addSurface(surface)); });
        take(_uvCurves, [&](JtBrepCoedge& coedge, const auto& curve) {
            brep.setUVCurveOnCoedge(&coedge, brep.addUVCurve(curve));
        });
        take(_xyzCurves, [&](JtBrepEdge& edge, const auto& curve) {
            brep.setXYZCurveOnEdge(&edge, brep.addXYZCurve(curve));
        });
        // A face with a bad surface and two bad curves is noted three times but should be reported
        // once. unique drops only neighbours, hence the sorting.
        std::ranges::sort(damaged);
        damaged.erase(std::ranges::unique(damaged).begin(), damaged.end());
    }

    // Kept apart from the building, so that facesAsTheyAre can convert without changing the host's
    // edges.
    void markSaved() {
        for (const auto& [edge, made] : _edges) edge->markSaved();
    }

  private:
    // Geometry that is still to be fetched, the core entity that waits for it, and the face to
    // report if it turns out to be unusable.
    template <class Geometry, class Entity> struct Use {
        const Geometry* geometry;
        Entity* entity;
        int face;
    };
    template <class Geometry, class Entity>
    void note(const VorEntityPtr<Geometry>& geometry, Entity& entity,
              std::vector<Use<Geometry, Entity>>& uses) {
        // The face being added is the newest, so with three faces made it is number 2. The curve
        // of a shared edge is put down to the first face that uses it. Geometry that is absent
        // altogether isn't noted and so doesn't count as damaged.
        if (geometry) uses.push_back({geometry.get(), &entity, core.brep->numFaces() - 1});
    }
    template <class Uses, class Put> void take(const Uses& uses, Put&& put) {
        // uses[0] stands only in a decltype and isn't evaluated, so an empty list is fine. Each
        // thread writes to a slot of its own, which needs no lock.
        std::vector<decltype(coreOf(uses[0].geometry))> taken(uses.size());
        onMeshThreads(uses.size(), [&](std::uint32_t i) { taken[i] = coreOf(uses[i].geometry); });
        // Attaching changes the B-rep, so it is done by one thread, in the order of the notes.
        // That also makes the numbering of the geometry independent of how the threads ran.
        for (std::size_t i = 0; i < uses.size(); ++i)
            if (taken[i])
                put(*uses[i].entity, taken[i]);
            else
                damaged.push_back(uses[i].face);
    }

    void tag(JtBrepEntity& entity, int id) {
        // A negative id means that the entity has none, and it must not switch on the tags for the
        // B-rep.
        if (id < 0) return;
        entity.setCADTag(id);
        core.brep->setHasCADTags(true);
    }

    void addCoedge(JtBrepLoop* loop, const _VorCoedge& from) {
        JtBrep& brep = *core.brep;
        JtBrepCoedge* coedge;
        brep.newCoedgeOnLoop(loop, coedge);
        note(from.geometry, *coedge, _uvCurves);
        // A coedge without an edge stays in its loop and keeps its uv curve.
        if (!from.used()) return;
        brep.setEdgeOnCoedge(coedge, edgeOf(impl(*from.used())));
        coedge->setXYZReversed(from.direction != 1);
    }

    JtBrepEdge* edgeOf(_VorEdge& from) {
        JtBrep& brep = *core.brep;
        // The first look-up puts a null into the map, which newEdge fills through the reference.
        // Later coedges on the same host edge find it there and so share one core edge.
        JtBrepEdge*& edge = _edges[&from];
        if (edge) return edge;
        brep.newEdge(edge);
        tag(*edge, from.id);
        note(from.geometry, *edge, _xyzCurves);
        if (from.start) brep.setStartVertexOnEdge(edge, vertexOf(impl(*from.start)));
        if (from.end) brep.setEndVertexOnEdge(edge, vertexOf(impl(*from.end)));
        return edge;
    }

    /// Edges share it only when it lists them.
    JtBrepVertex* vertexOf(const _VorVertex& from) {
        JtBrep& brep = *core.brep;
        JtBrepVertex* own = nullptr;
        // A vertex that lists one edge or none goes through own, which is null at each call, so
        // each use of it gets a new core vertex. The others are looked up in the map and shared.
        JtBrepVertex*& vertex = from.edges.size() > 1 ? _vertices[&from] : own;
        if (vertex) return vertex;
        brep.newVertex(vertex);
        if (from.id >= 0) vertex->setCADTag(from.id);
        JtBrepPoint* point;
        // A vertex without a point is still made, only with no position.
        if (int index; from.point && brep.newPoint(point, index)) {
            from.point->get(point->x, point->y, point->z);
            brep.setPointOnVertex(vertex, index);
        }
        return vertex;
    }

    std::unordered_map<_VorEdge*, JtBrepEdge*> _edges;
    std::unordered_map<const _VorVertex*, JtBrepVertex*> _vertices;
    std::vector<Use<VorSurface, JtBrepFace>> _surfaces;
    std::vector<Use<VorUVCurve, JtBrepCoedge>> _uvCurves;
    std::vector<Use<VorXYZCurve, JtBrepEdge>> _xyzCurves;
};

Jt::SharedPtr<JtBrep> _VorBrep::convertFace(const VorFace& face) {
    Conversion conversion;
    JtBrepRegion* region = nullptr;
    conversion.addFace(conversion.newShell(region), impl(face));
    conversion.takeGeometry();
    conversion.markSaved();
    return conversion.core.brep;
}

bool _VorBrep::isCoreCurrent() const {
    // Without regions the core is the sole form of the faces, so the edit count doesn't matter.
    // With regions, any edit since the conversion makes it outdated.
    return _core.brep && _coreCurrent && (_regions.size() == 0 || _convertedAt == brepEdits);
}

Jt::SharedPtr<JtBrep> _VorBrep::facesAsTheyAre() const {
    if (isCoreCurrent()) return _core.brep;
    // The result isn't stored, so asking for a box leaves the B-rep as it was, at the price of a
    // full conversion each time.
    Conversion conversion;
    conversion.addRegions(_regions);
    return conversion.core.brep;
}

namespace {

const char* const conversionHeading = "_VorBrep::convertToJtBrep\n";

} // namespace

void _VorBrep::convertToJtBrep(VorHierarchy* part, VorEntityList* faults) {
    post(VorInfo::VorDEBUG, conversionHeading, "entering..\n");
    loadJtBrep();
    if (!_counted) countEntities();
    // Wires are converted at each call, before the early returns below, which concern only the
    // faces.
    convertWires(part);
    if (_regions.size() == 0) {
        // With no regions left, a core that isn't current belongs to faces that were deleted.
        if (!_coreCurrent) _core = {};
        return;
    }
    if (isCoreCurrent()) return;

    post(VorInfo::VorDEBUG, conversionHeading, "Processing surface data..\n");
    for (int face : convertFaces()) {
        const std::string text = describeFace(*_core.brep, face) +
                                 " has geometry that is incomplete or not finite. That is left out.";
        post(VorInfo::VorWARN, conversionHeading, text, "\n");
        addFault(faults,
                 {VorFault::VorJtBREP_FAULT, VorFault::VorWARNING_SEVERITY, VorFault::VorEXPORT_CATEGORY},
                 text.c_str(), part, face, this);
        _convertedAt = 0; // so that the next export says it too
    }
}

bool _VorBrep::convertAhead() {
    // Nobody is told of damaged faces here. Resetting _convertedAt makes convertToJtBrep do the
    // work again, and that reports them.
    if (loadJtBrep() && _regions.size() > 0 && !isCoreCurrent() && !convertFaces().empty()) _convertedAt = 0;
    return isCoreCurrent();
}

std::vector<int> _VorBrep::convertFaces() {
    Conversion conversion;
    conversion.addRegions(_regions);
    conversion.markSaved();
    setJtBrep(std::move(conversion.core));
    _convertedAt = brepEdits;
    // A member isn't moved by a plain return, so this saves a copy.
    return std::move(conversion.damaged);
}

void _VorBrep::convertWires(VorHierarchy* part) {
    // Comes before the check, so that a B-rep whose wires are gone doesn't keep an old
    // representation.
    _jtWFRep.reset();
    if (!hasWires()) return;
    post(VorInfo::VorDEBUG, conversionHeading, "Processing wire data..\n");
    _jtWFRep = Jt::make<JtWFRep>();
    std::unordered_set<int> ids;
    // With no ids in use, the first new one is thus 0.
    int lastId = -1;
    for (VorWire& wire : wires()) {
        ids.insert(impl(wire).id);
        lastId = std::max(lastId, impl(wire).id);
    }
    const auto newId = [&] { // above all others; in a gap once the numbers are used up
        // Ids 4 and 7 make the next one 8. At the largest int the search starts over at 0 and
        // passes what insert finds taken. insert also reserves the id, so two wires can't get the
        // same.
        do lastId = lastId < std::numeric_limits<int>::max() ? lastId + 1 : 0;
        while (!ids.insert(lastId).second);
        return lastId;
    };
    for (int i = 0; i < wires().size(); ++i) {
        _VorWire& wire = impl(*wires().at(i));
        VorXYZCurve* given = nullptr;
        wire.getCurve(given);
        const auto curve = coreOf(given);
        if (!curve) {
            post(VorInfo::VorWARN, "VorBrep::convertToJtBrep", lineEnd,
                 "A VorWire does not have a valid VorXYZCurve (Part: ", "\"",
                 part ? part->name() : VorString(), "\"", ", Index: ", i, "). Skipping.", lineEnd);
            continue;
        }
        JtBrepEdge* edge;
        _jtWFRep->newEdge(edge);
        _jtWFRep->setXYZCurveOnEdge(edge, _jtWFRep->addXYZCurve(curve));
        if (wire.id < 0 && wire.hasMultiCADData()) {
            post(VorInfo::VorWARN, "VorBrep::convertToJtBrep\n",
                 "Located wire with multiCAD properties but no id.\n", "Assigning wire an id.\n");
            // Stored in the host's wire, so the next export finds the same id.
            wire.id = newId();
        }
        if (wire.id < 0) continue;
        edge->setCADTag(wire.id);
        _jtWFRep->setHasCADTags(true);
    }
}

// Materials may have changed since the conversion, so faces are sorted by them anew each time.
int _VorBrep::prepareAttributeBuckets(VorEntityList* out) const {
    // Without a list there is nowhere to put buckets, which is a failure. Without a core there is
    // merely nothing to sort.
    if (!out || !_core.brep) return out != nullptr;
    const JtBrep& brep = *_core.brep;
    BucketFinder finder(*out, out->length());
    std::map<std::pair<VorMaterial*, VorTexImage*>, AttributeBucket*> known;
    const auto bucketOf = [&](const Look& look) {
        // References into a std::map stay good while others are added, so the result can be stored
        // through this one at the end.
        AttributeBucket*& bucket = known[{look.material, look.texImage}];
        if (bucket) return bucket;
        const VorEntityPtr<AttributeBucket> fresh = new AttributeBucket;
        fresh->addAttrib(look.material);
        fresh->addAttrib(look.texImage);
        return bucket = &finder.at(finder.placeOf(fresh));
    };
    for (int r = 0; r < brep.numRegionsOnBrep(); ++r) {
        // Both steps hang on the condition, joined by the comma. Starting anew at the end of the
        // list and forgetting the known buckets keeps regions from sharing one.
        if (tessPerRegion) finder = BucketFinder(*out, out->length()), known.clear();
        for (int s = 0; s < brep.numShellsOnRegion(brep.region(r)); ++s) {
            const JtBrepShell* const shell = brep.shell(brep.region(r), s);
            for (int f = 0; f < brep.numFacesOnShell(shell); ++f) {
                const std::size_t tag = brep.face(shell, f)->tag();
                // The bound also turns away a negative tag, which becomes huge as a size_t. A face
                // with neither material nor texture goes into no bucket.
                if (tag < _core.looks.size() && (_core.looks[tag].material || _core.looks[tag].texImage))
                    bucketOf(_core.looks[tag])->addEntity(nullptr, unsigned(tag));
            }
        }
    }
    return 1;
}
