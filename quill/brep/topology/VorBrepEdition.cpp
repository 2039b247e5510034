#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/_VorBrep.h>

#include <bit>
#include <unordered_set>

using namespace quill;

// Entities can be edited by whoever holds them, and don't know the B-reps that they stand in. So a B-rep
// looks at all that its faces consist of.

namespace {

class Digest {
  public:
    std::uint64_t value = 1;

    void add(const _VorFace& face) {
        number(face.reversed), object(face.material), object(face.texImage);
        const SurfaceData s =
            face.geometry ? dataOf(static_cast<const _VorNURBSSurface&>(*face.geometry).core) : SurfaceData();
        for (int d = 0; d < 2; ++d) number(s.degree[d]), numbers(s.knots[d], s.numKnots(d));
        numbers(s.points, s.numPoints() * std::size_t(s.dimension));
        number(face.loops.size());
        for (const VorLoop& loop : face.loops) {
            number(impl(loop).kind), number(impl(loop).coedges.size());
            for (const VorCoedge& coedge : impl(loop).coedges) add(impl(coedge));
        }
    }
    void number(std::int64_t n) { value = (std::rotl(value, 29) ^ std::uint64_t(n)) * 0x9e3779b97f4a7c15; }

  private:
    void add(const _VorCoedge& coedge) {
        number(coedge.direction);
        if (coedge.geometry) curve(dataOf(impl(*coedge.geometry).core));
        const VorEdge* const edge = coedge.used();
        object(edge);
        if (!edge || !_edges.insert(edge).second) return;
        if (const VorXYZCurve* along = impl(*edge).geometry)
            number(impl(*along).sense), curve(dataOf(impl(*along).core));
        for (const VorVertex* end : {impl(*edge).start.get(), impl(*edge).end.get()})
            if (const VorPoint* point = end ? impl(*end).point.get() : nullptr) {
                const JtVec3d p = positionOf(*point);
                numbers(&p[0], 3);
            }
    }
    void curve(const CurveData& c) {
        number(c.degree), numbers(c.knots, c.numKnots());
        numbers(c.points, std::size_t(c.count) * std::size_t(c.dimension));
    }
    void numbers(const double* all, std::size_t count) {
        for (std::size_t i = 0; all && i < count; ++i) number(std::bit_cast<std::int64_t>(all[i]));
    }
    void object(const VorEntity* entity) { number(entity ? entity->allocIndex() : -1); }

    std::unordered_set<const VorEdge*> _edges;
};

} // namespace

std::uint64_t _VorBrep::digestOfFaces() const {
    Digest digest;
    for (const VorRegion& region : _regions) {
        digest.number(impl(region).shells.size());
        for (const VorShell& shell : impl(region).shells) {
            digest.number(impl(shell).faces.size());
            for (const VorFace& face : impl(shell).faces) digest.add(impl(face));
        }
    }
    return digest.value;
}

std::uint64_t _VorBrep::faceEdition() const {
    const std::uint64_t digest = _regions.size() > 0 ? digestOfFaces() : _digestInFile;
    return digest == _digestInFile ? 0 : digest;
}
