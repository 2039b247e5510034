#pragma once

#include <quill/tarn/base/Vectors.h>

#include <span>
#include <vector>

class JtTopoMesh;

namespace Jt {

/// A tree of boxes over the atoms of a mesh: the triangles of its strips, its polygons, the segments of its
/// polylines or its points, numbered in the order of the primitives. It lives as long as the mesh stays
/// unchanged.
class BoxTree {
  public:
    explicit BoxTree(const JtTopoMesh& mesh);

    struct Node {
        JtBox3f box;
        unsigned first = 0; ///< an inner node: its first child, the other one follows
        unsigned count = 0; ///< a leaf: how many atoms it has, else 0
        bool leaf() const { return count != 0; }
    };
    bool empty() const { return _nodes.empty(); }
    const Node& root() const { return _nodes[0]; }
    const Node& child(const Node& parent, int i) const { return _nodes[parent.first + unsigned(i)]; }
    std::span<const unsigned> atoms(const Node& leaf) const {
        return {_atoms.data() + leaf.first, leaf.count};
    }

    unsigned numAtoms() const { return unsigned(_atoms.size()); }
    unsigned primOfAtom(unsigned atom) const; ///< 0xFFFFFFFF past the last atom
    void polygon(unsigned atom, std::vector<JtVec3f>& points) const;

  private:
    void order(const std::vector<JtBox3f>& boxes);

    const JtTopoMesh& _mesh;
    std::vector<Node> _nodes;
    std::vector<unsigned> _atoms;
    std::vector<unsigned> _atomEnds; // of each primitive, a leading 0
};

} // namespace Jt
