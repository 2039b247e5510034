/*
 * Turns the core B-rep in _core into the regions, shells, faces, loops and coedges that the host
 * walks. _expandJtBrep makes one Expansion for the whole B-rep and has it fill region after
 * region, going down through faceOf and coedgeOf. Ids are worked out up front for all tags, while
 * edges are made on first use and kept by tag, so that coedges of different faces meet at the same
 * edge.
 */
#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/entities/Identifiers.h>

#include <unordered_set>

using namespace quill;

namespace {

/// The host's ids, by tags. An entity without one goes by its tag, or where another has that for its id, by a
/// number that nothing else has.
template <class Entity>
std::vector<int> idsOf(const JtBrep& brep, int count, Entity* (JtBrep::*byTag)(int) const) {
    std::vector<int> ids(std::size_t(count), -1);
    std::unordered_set<int> taken;
    for (int tag = 0; brep.hasCADTags() && tag < count; ++tag) {
        const Entity* entity = (brep.*byTag)(tag);
        if (entity && entity->cadTag().kind() != JtCADTag::tNone &&
            decodeGeometryIdentifier(entity->cadTag(), ids[std::size_t(tag)], false))
            taken.insert(ids[std::size_t(tag)]);
    }
    // This needs a second pass, since a later entity may own the number that an earlier one would
    // take by its tag. With three entities and only tag 0 decoded, to id 1, tag 1 finds 1 taken
    // and gets 3, and tag 2 keeps 2. Spare numbers start at count, above every tag.
    for (int tag = 0, free = count; tag < count; ++tag) {
        int& id = ids[std::size_t(tag)];
        if (id != -1) continue;
        for (id = tag; taken.contains(id);) id = free++;
    }
    return ids;
}

} // namespace

// From a core B-rep, as a file has it, to entities for the host. They come without vertices.

class _VorBrep::Expansion {
  public:
    explicit Expansion(const Core& core)
        : _brep(*core.brep), _looks(core.looks), _edges(_brep.numEdges()),
          _faceIds(idsOf(_brep, _brep.numFaces(), &JtBrep::getFaceByTag)),
          _edgeIds(idsOf(_brep, _brep.numEdges(), &JtBrep::getEdgeByTag)) {}

    void fill(_VorRegion& region, const JtBrepRegion* from) {
        for (int s = 0; s < _brep.numShellsOnRegion(from); ++s) {
            const VorEntityPtr<_VorShell> shell = new _VorShell;
            region.shells.add(shell);
            const JtBrepShell* const faces = _brep.shell(from, s);
            for (int f = 0; f < _brep.numFacesOnShell(faces); ++f)
                shell->faces.add(faceOf(*_brep.face(faces, f)));
        }
    }

  private:
    VorEntityPtr<_VorFace> faceOf(const JtBrepFace& from) {
        const VorEntityPtr<_VorFace> face = new _VorFace(_faceIds[std::size_t(from.tag())]);
        // The looks may cover fewer faces than the B-rep has; a face past their end gets none.
        if (std::size_t(from.tag()) < _looks.size()) {
            face->material = _looks[from.tag()].material;
            face->texImage = _looks[from.tag()].texImage;
        }
        face->reversed = from.isNormalReversed();
        face->geometry = surfaceFrom(_brep.surface(from.surfaceIndex()));
        // A face without a converted surface stays in its shell, but gets no loops.
        for (int l = 0; l < _brep.numLoopsOnFace(&from) && face->geometry; ++l) {
            const JtBrepLoop* const coedges = _brep.loop(&from, l);
            const VorEntityPtr<_VorLoop> loop = new _VorLoop;
            face->loops.add(loop);
            loop->kind = coedges->isAntiHoleLoop() ? VorLoop::Vor_ANTIHOLE : VorLoop::Vor_HOLE;
            for (int c = 0; c < _brep.numCoedgesOnLoop(coedges); ++c)
                loop->coedges.add(coedgeOf(*_brep.coedge(coedges, c)));
        }
        return face;
    }

    VorEntityPtr<_VorCoedge> coedgeOf(const JtBrepCoedge& from) {
        const VorEntityPtr<_VorCoedge> coedge = new _VorCoedge;
        if (const JtBrepEdge* const used = _brep.edge(&from)) {
            // A reference into the table, so that an edge made below is there for the next coedge
            // with this tag.
            VorEntityPtr<_VorEdge>& edge = _edges[used->tag()];
            if (!edge) {
                edge = new _VorEdge(_edgeIds[std::size_t(used->tag())]);
                edge->geometry = curveFrom(_brep.xyzCurve(used->xyzCurveIndex()));
            }
            coedge->use(edge);
        }
        coedge->direction = from.isXYZReversed() ? -1 : 1;
        coedge->geometry = curveFrom(_brep.uvCurve(from.uvCurveIndex()));
        return coedge;
    }

    // Stays ahead of the tables below: members are initialized in this order, and their
    // initializers read _brep.
    const JtBrep& _brep;
    const std::vector<Look>& _looks;
    std::vector<VorEntityPtr<_VorEdge>> _edges;
    const std::vector<int> _faceIds, _edgeIds; // by tags
};

void _VorBrep::_expandJtBrep() {
    Expansion expansion(_core);
    for (int r = 0; r < _core.brep->numRegionsOnBrep(); ++r) {
        const VorEntityPtr<_VorRegion> region = new _VorRegion;
        _regions.add(region);
        expansion.fill(*region, _core.brep->region(r));
    }
    // The digest waits until the loop has filled all the regions with their faces.
    _facesInFile = digestOfFaces();
    _counts = {};
    _counted = false;
}
