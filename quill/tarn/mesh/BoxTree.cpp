/*
 * Builds a tree of boxes over the atoms of a mesh, which are its triangles, polygons, segments or
 * points. The constructor takes one box for each atom and then splits the root's range of atoms
 * until the leaves are small. Atoms are numbered through all primitives in their order, and the
 * running ends kept beside the tree lead from such a number back to its primitive and its points.
 */
#include <quill/tarn/mesh/BoxTree.h>

#include <quill/tarn/mesh/HalfEdges.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <algorithm>
#include <numeric>

namespace Jt {
namespace {

constexpr unsigned mostInLeaf = 8;

// The vertices of one atom within its primitive.
template <class F> void eachCorner(JtTopoMesh::PrimType type, unsigned atom, unsigned vertices, F&& f) {
    // A polygon is one atom with all its vertices; elsewhere an atom starts at the vertex of its
    // own number. Atom 1 of a strip has the corners 2, 1, 3.
    const unsigned first = type == JtTopoMesh::tPolygons ? 0 : atom;
    const unsigned count = type == JtTopoMesh::tPolygons    ? vertices
                           : type == JtTopoMesh::tTriStrips ? 3
                           : type == JtTopoMesh::tPolylines ? 2
                                                            : 1;
    for (unsigned i = 0; i < count; ++i)
        f(type == JtTopoMesh::tTriStrips ? HalfEdges::corner(atom, i) : first + i);
}

} // namespace

BoxTree::BoxTree(const JtTopoMesh& mesh) : _mesh(mesh), _atomEnds(1, 0) {
    const std::size_t count = mesh.numAtoms();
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
    _atoms.resize(count);
    std::iota(_atoms.begin(), _atoms.end(), 0u);
    _nodes.push_back({{}, 0, unsigned(count)});
    // Children go to the back of the list, so the loop reaches them later and needs no recursion.
    for (std::size_t i = 0; i < _nodes.size(); ++i) split(i, boxes); // grows as long as something is split
}

// Gives a node its box and, when it holds many atoms, hands one half of them to each of two children.
void BoxTree::split(std::size_t index, const std::vector<JtBox3f>& boxes) {
    // A copy, because the push_back calls below may move the nodes.
    const auto [unset, first, count] = _nodes[index];
    JtBox3f box, centres;
    const auto centre = [&](unsigned atom, int axis) {
        // Halved before adding, so that two large coordinates can't overflow.
        const float c = 0.5f * boxes[atom].min[axis] + 0.5f * boxes[atom].max[axis];
        return c == c ? c : 0; // sorting needs an order
    };
    for (unsigned i = first; i < first + count; ++i) {
        box.extend(boxes[_atoms[i]]);
        centres.extend({centre(_atoms[i], 0), centre(_atoms[i], 1), centre(_atoms[i], 2)});
    }
    _nodes[index].box = box;
    if (count <= mostInLeaf) return;

    const JtVec3f extent = centres.extent();
    const int axis = int(std::max_element(extent.data(), extent.data() + 3) - extent.data());
    // Halves by number, not by place: 20 atoms give 10 and 10, then leaves of 5. The depth stays
    // small even when all centres coincide.
    const unsigned half = count / 2;
    std::nth_element(_atoms.begin() + first, _atoms.begin() + first + half, _atoms.begin() + first + count,
                     [&](unsigned a, unsigned b) { return centre(a, axis) < centre(b, axis); });
    // A count of 0 marks an inner node; first is then its first child, and the second stands right
    // behind.
    _nodes[index].first = unsigned(_nodes.size());
    _nodes[index].count = 0;
    _nodes.push_back({{}, first, half});
    _nodes.push_back({{}, first + half, count - half});
}

unsigned BoxTree::primOfAtom(unsigned atom) const {
    if (atom >= _atoms.size()) return ~0u;
    // Primitives of 3, 0 and 2 atoms have the ends 0, 3, 3, 5. For atom 3 the first larger end is
    // at 3, which gives primitive 2 and passes over the empty one.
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
