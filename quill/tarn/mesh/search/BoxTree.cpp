/*
 * Sorts the atoms of a mesh along a curve through space and halves that list over and over into a
 * binary tree of boxes. The constructor needs its steps in order: boxes by atom number, then the
 * sorted _atoms, then nodes from the root down, then node boxes from the leaves up. A leaf names a
 * range of _atoms, not atom numbers themselves. _atomEnds leads from an atom back to its
 * primitive, and polygon() reads the points from the mesh at each call.
 */
#include <quill/tarn/mesh/search/BoxTree.h>

#include <quill/tarn/base/JtPointQuantizer.h>
#include <quill/tarn/mesh/HalfEdges.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <algorithm>

namespace Jt {
namespace {

constexpr unsigned mostInLeaf = 8;

// The vertices of one atom within its primitive.
template <class F> void eachCorner(JtTopoMesh::PrimType type, unsigned atom, unsigned vertices, F&& f) {
    // A polygon is one atom with all its vertices; in a polyline, atom i has the vertices i and i
    // + 1.
    const unsigned first = type == JtTopoMesh::tPolygons ? 0 : atom;
    const unsigned count = type == JtTopoMesh::tPolygons    ? vertices
                           : type == JtTopoMesh::tTriStrips ? 3
                           : type == JtTopoMesh::tPolylines ? 2
                                                            : 1;
    for (unsigned i = 0; i < count; ++i)
        f(type == JtTopoMesh::tTriStrips ? HalfEdges::corner(atom, i) : first + i);
}

// Weaves the bits of a place together: numbers in order lead through space without long ways.
std::uint64_t curveOrder(const JtPointQuantizer::Code& code) {
    // Each step parts the groups of bits further, until two free bits follow each one; the other
    // axes then fill these gaps. The code (1, 1, 0) gives 3 and (2, 0, 0) gives 8. Three axes of
    // 21 bits take 63, which still fits.
    std::uint64_t order = 0;
    for (int axis = 0; axis < 3; ++axis) {
        std::uint64_t bits = code[std::size_t(axis)];
        bits = (bits | bits << 32) & 0x1F00000000FFFFu;
        bits = (bits | bits << 16) & 0x1F0000FF0000FFu;
        bits = (bits | bits << 8) & 0x100F00F00F00F00Fu;
        bits = (bits | bits << 4) & 0x10C30C30C30C30C3u;
        bits = (bits | bits << 2) & 0x1249249249249249u;
        order |= bits << axis;
    }
    return order;
}

} // namespace

BoxTree::BoxTree(const JtTopoMesh& mesh) : _mesh(mesh), _atomEnds(1, 0) {
    const std::size_t count = mesh.numAtoms();
    // Keeps every atom number below ~0u, which primOfAtom returns for none.
    if (count > ~0u / 2) throwStdException(JtINDEX);
    if (count == 0) return;

    VertexRecordPoolConstInternals records;
    std::as_const(*mesh.vtxRecPool())._acquireInternals(records);
    std::vector<JtBox3f> boxes;
    boxes.reserve(count);
    for (unsigned prim = 0; prim < mesh.numPrims(); ++prim) {
        const std::span<const unsigned> indices = mesh.primIndices(prim);
        const unsigned atoms = unsigned(mesh.numAtoms(prim));
        for (unsigned atom = 0; atom < atoms; ++atom) {
            JtBox3f& box = boxes.emplace_back();
            eachCorner(mesh.primType(), atom, unsigned(indices.size()), [&](unsigned corner) {
                box.extend(JtVec3f::from(records.coords + 3 * std::size_t(indices[corner])));
            });
        }
        _atomEnds.push_back(_atomEnds.back() + atoms);
    }
    order(boxes);
    _nodes.push_back({{}, 0, unsigned(count)});
    for (std::size_t i = 0; i < _nodes.size(); ++i) { // which grows as long as something is split
        // Copied, since push_back below may move the nodes. With 20 atoms the root gets children
        // of 10 and 10 at nodes 1 and 2, and each of these gets two of 5; a count of 0 marks what
        // was split.
        const auto [box, first, atoms] = _nodes[i];
        if (atoms <= mostInLeaf) continue;
        _nodes[i].first = unsigned(_nodes.size());
        _nodes[i].count = 0;
        _nodes.push_back({{}, first, atoms / 2});
        _nodes.push_back({{}, first + atoms / 2, atoms - atoms / 2});
    }
    for (std::size_t i = _nodes.size(); i-- > 0;) { // children come after their parents
        Node& node = _nodes[i];
        if (node.leaf())
            for (const unsigned atom : atoms(node)) node.box.extend(boxes[atom]);
        else
            for (int c = 0; c < 2; ++c) node.box.extend(child(node, c).box);
    }
}

// Sorts the atoms so that those next to each other lie near each other.
void BoxTree::order(const std::vector<JtBox3f>& boxes) {
    JtBox3f all;
    for (const JtBox3f& box : boxes) all.extend(box);
    JtPointQuantizer quantizer;
    quantizer.setBBox(all);
    // As many bits for an axis as curveOrder can weave.
    quantizer.setNumBitsPrecision(21);
    std::vector<std::pair<std::uint64_t, unsigned>> places(boxes.size());
    for (unsigned atom = 0; atom < boxes.size(); ++atom)
        places[atom] = {curveOrder(quantizer.convertVecToCode(boxes[atom].centre())), atom};
    std::sort(places.begin(), places.end());
    for (const auto& [place, atom] : places) _atoms.push_back(atom);
}

unsigned BoxTree::primOfAtom(unsigned atom) const {
    if (atom >= _atoms.size()) return ~0u;
    // A primitive without atoms repeats the end before it and is passed over: with the ends 0, 3,
    // 3, 5, atom 3 finds the 5 at index 3 and so primitive 2.
    return unsigned(std::upper_bound(_atomEnds.begin(), _atomEnds.end(), atom) - _atomEnds.begin()) - 1;
}

void BoxTree::polygon(unsigned atom, std::vector<JtVec3f>& points) const {
    points.clear();
    const unsigned prim = primOfAtom(atom);
    const std::span<const unsigned> indices = _mesh.primIndices(prim);
    if (indices.empty()) return;
    VertexRecordPoolConstInternals records;
    std::as_const(*_mesh.vtxRecPool())._acquireInternals(records);
    eachCorner(_mesh.primType(), atom - _atomEnds[prim], unsigned(indices.size()), [&](unsigned corner) {
        points.push_back(JtVec3f::from(records.coords + 3 * std::size_t(indices[corner])));
    });
}

} // namespace Jt
