#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/entities/Identifiers.h>

using namespace quill;

// From a core B-rep, as a file has it, to entities for the host. They come without vertices.

class _VorBrep::Expansion {
  public:
    explicit Expansion(const Core& core) : _brep(*core.brep), _looks(core.looks), _edges(_brep.numEdges()) {}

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
    int idOf(const JtBrepEntity& entity) const {
        int id = -1;
        if (_brep.hasCADTags() && entity.cadTag().kind() != JtCADTag::tNone) // a host need not give ids
            decodeGeometryIdentifier(entity.cadTag(), id, false);
        return id == -1 ? entity.tag() : id;
    }

    VorEntityPtr<_VorFace> faceOf(const JtBrepFace& from) {
        const VorEntityPtr<_VorFace> face = new _VorFace(idOf(from));
        if (std::size_t(from.tag()) < _looks.size()) {
            face->material = _looks[from.tag()].material;
            face->texImage = _looks[from.tag()].texImage;
        }
        face->reversed = from.isNormalReversed();
        face->geometry = surfaceFrom(_brep.surface(from.surfaceIndex()));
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
            VorEntityPtr<_VorEdge>& edge = _edges[used->tag()];
            if (!edge) {
                edge = new _VorEdge(idOf(*used));
                edge->geometry = curveFrom(_brep.xyzCurve(used->xyzCurveIndex()));
            }
            coedge->use(edge);
        }
        coedge->direction = from.isXYZReversed() ? -1 : 1;
        coedge->geometry = curveFrom(_brep.uvCurve(from.uvCurveIndex()));
        return coedge;
    }

    const JtBrep& _brep;
    const std::vector<Look>& _looks;
    std::vector<VorEntityPtr<_VorEdge>> _edges;
};

void _VorBrep::_expandJtBrep() {
    Expansion expansion(_core);
    for (int r = 0; r < _core.brep->numRegionsOnBrep(); ++r) {
        const VorEntityPtr<_VorRegion> region = new _VorRegion;
        _regions.add(region);
        expansion.fill(*region, _core.brep->region(r));
    }
    _digestInFile = digestOfFaces();
    _counts = {};
    _counted = false;
}
