/*
 * Tells whether faces or wires have changed since they were read from a file, by boiling their
 * content down to two numbers, one for geometry and one for looks. Digest mixes in value after
 * value in the order of the tree, so a change of order counts as well. The result is compared with
 * the one noted at reading, and since turns each part that is equal into 0. That lets callers such
 * as refreshBox react to new shapes and ignore new materials.
 */
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/brep/wires/_VorWire.h>
#include <quill/core/Digest.h>

#include <bit>
#include <unordered_map>
#include <unordered_set>

using namespace quill;

// Entities can be edited by whoever holds them, and don't know the B-reps that they stand in. So a B-rep
// looks at all that its faces consist of.

namespace {

class Digest {
  public:
    // Both parts start at 1, as 0 is what since gives for no change.
    _VorBrep::Edition edition{1, 1};

    void add(const _VorFace& face) {
        look(face.material, face.texImage);
        number(face.reversed);
        // The cast relies on each surface being a _VorNURBSSurface. A face without one adds the
        // values of an empty SurfaceData.
        const SurfaceData s =
            face.geometry ? dataOf(static_cast<const _VorNURBSSurface&>(*face.geometry).core) : SurfaceData();
        for (int d = 0; d < 2; ++d) number(s.degree[d]), numbers(s.knots[d], s.numKnots(d));
        numbers(s.points, s.numPoints() * std::size_t(s.dimension));
        number(face.loops.size());
        for (const VorLoop& loop : face.loops) {
            // The number of coedges goes in ahead of them, so that loops of 2 and 3 coedges differ
            // from loops of 3 and 2 with the same coedges in a row.
            number(impl(loop).kind), number(impl(loop).coedges.size());
            for (const VorCoedge& coedge : impl(loop).coedges) add(impl(coedge));
        }
    }
    void add(const _VorWire& wire) {
        look(wire.material, wire.texImage);
        mix(edition.looks, wire.visible), mix(edition.looks, wire.type), mix(edition.looks, wire.width);
        mix(edition.looks, std::bit_cast<std::int32_t>(wire.customWidth));
        // A form marked as derived is left out, so that filling it in doesn't pass for an edit.
        // The analytic one counts again once the wire has moved.
        if (wire.derived != _VorWire::Derived::analytic || wire.hasMoved()) object(wire.analytic);
        if (wire.nurbs && wire.derived != _VorWire::Derived::nurbs) curve(dataOf(impl(*wire.nurbs).core));
    }
    void number(std::int64_t n) { mix(edition.geometry, n); }

  private:
    // The values count, not which object has them.
    void look(const VorMaterial* material, const VorTexImage* texture) {
        mix(edition.looks, material ? std::int64_t(valueOf(*material)) : -1);
        mix(edition.looks, texture ? std::int64_t(valueOf(*texture)) : -1);
    }
    std::uint64_t valueOf(const VorAttrib& attrib) {
        // Many faces may share a material, so its digest is worked out at the first meeting and
        // kept. The 1 only holds the place until then.
        const auto [known, isNew] = _digests.try_emplace(&attrib, 1);
        return isNew ? known->second = digestOf(attrib) : known->second;
    }

    void add(const _VorCoedge& coedge) {
        number(coedge.direction);
        if (coedge.geometry) curve(dataOf(impl(*coedge.geometry).core));
        const VorEdge* const edge = coedge.used();
        // Goes in at each coedge, so a coedge that is moved to another edge shows up even if both
        // edges look alike.
        object(edge);
        // The content of an edge goes in only once, at the first coedge that leads to it.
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
        // Takes the bits of the values, so the smallest change counts, and 0.0 differs from -0.0.
        // A null array adds nothing.
        for (std::size_t i = 0; all && i < count; ++i) number(std::bit_cast<std::int64_t>(all[i]));
    }
    // Stands for which object it is, not for what it contains.
    void object(const VorEntity* entity) { number(entity ? entity->allocIndex() : -1); }

    std::unordered_set<const VorEdge*> _edges;
    std::unordered_map<const VorAttrib*, std::uint64_t> _digests;
};

} // namespace

_VorBrep::Edition _VorBrep::digestOfFaces() const {
    Digest digest;
    for (const VorRegion& region : _regions) {
        digest.number(impl(region).shells.size());
        for (const VorShell& shell : impl(region).shells) {
            digest.number(impl(shell).faces.size());
            for (const VorFace& face : impl(shell).faces) digest.add(impl(face));
        }
    }
    return digest.edition;
}

_VorBrep::Edition _VorBrep::Edition::since(const Edition& before) const {
    // If only a material has changed, geometry comes out as 0 and looks as the new digest.
    return {geometry == before.geometry ? 0 : geometry, looks == before.looks ? 0 : looks};
}

_VorBrep::Edition _VorBrep::faceEdition() const {
    // Walks the whole tree at each call, which is why refreshBox first compares edit counts.
    return _regions.size() > 0 ? digestOfFaces().since(_facesInFile) : Edition();
}

_VorBrep::Edition _VorBrep::digestOfWires() const {
    Digest digest;
    // Reads _wires as it stands. wireEdition has ruled out a waiting read by then, and loadWires
    // has just filled the list.
    for (const VorWire& wire : _wires) digest.add(impl(wire));
    return digest.edition;
}

_VorBrep::Edition _VorBrep::wireEdition() const {
    // Wires that are still unread can't have been edited, so they are not loaded to find out.
    return _pendingWires ? Edition() : digestOfWires().since(_wiresInFile);
}

// Belongs right after the read. Called later, it would take edits for the content of the file, and
// wireEdition would no longer see them.
void _VorBrep::noteWiresInFile() const { _wiresInFile = digestOfWires(); }
