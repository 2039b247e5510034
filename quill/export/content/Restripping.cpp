/*
 * Gives the sets below a node longer strips, one after the other. retristrip treats all strip and
 * polygon sets, joinSingleTriangles just strip sets whose triangles stand alone. Both make a
 * Stripper for the one call, so meshes are shared within a call and not between calls.
 */
#include <quill/export/levels/LodOptimiser.h>
#include <quill/tarn/graph/Rebuild.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>

namespace quill {
namespace {

using Node = Jt::SharedPtr<JtNode>;

/// Makes long strips. Sets over one mesh, as equal levels of detail have, go on sharing one.
class Stripper {
  public:
    Node operator()(const Node& shape) {
        const auto* set = Jt::as<JtTriStripSet>(shape.get());
        const Jt::SharedPtr<JtTopoMesh> mesh = set ? set->topoMesh() : nullptr;
        // The null check matters: sets without a mesh must not share a result.
        if (const auto done = _done.find(mesh); mesh && done != _done.end())
            return Jt::withMesh(*set, done->second);
        Node result;
        if (JtTriStripper().simplify(shape, result) && mesh)
            _done[mesh] = static_cast<const JtTriStripSet&>(*result).topoMesh();
        return result;
    }

  private:
    std::unordered_map<Jt::SharedPtr<JtTopoMesh>, Jt::SharedPtr<JtTopoMesh>> _done;
};

// A set that can't be stripped stays. Replacing keeps the number and order of children, so the
// index remains right.
void restripAll(JtNode& node, Stripper& strip) {
    for (int i = 0; i < node.numChildren(); ++i) {
        const Node child = node.child(i);
        if (!child->isA(JtTriStripSet::classTypeID()) && !child->isA(JtPolygonSet::classTypeID()))
            restripAll(*child, strip);
        else if (const Node strips = strip(child))
            node.replaceChild_(i, strips);
    }
}

// Stops at the first failure, and what was replaced before stays replaced. A set with fewer strips
// than triangles, say 4 for 10, counts as done.
bool joinSingleTriangles(const Node& node, Stripper& strip) {
    const auto* set = Jt::as<JtTriStripSet>(node.get());
    if (!set) {
        for (int i = 0; i < node->numChildren(); ++i)
            if (!joinSingleTriangles(node->child(i), strip)) return false;
        return true;
    }
    if (set->numPrims() == 0) return false;
    if (set->numPrims() != set->numTriangles()) return true;
    const Node strips = strip(node);
    if (!strips) return false;
    std::vector<Node> parents;
    // The parents are copied first, since replacing the node in one of them changes the list that
    // is being read.
    for (int i = 0; i < node->numParents(); ++i) parents.push_back(node->parent(i));
    for (const Node& parent : parents) parent->replaceChild_(parent->findChild(node.get()), strips);
    return true;
}

} // namespace

void retristrip(JtNode* node) {
    Stripper strip;
    if (node) restripAll(*node, strip);
}

bool joinSingleTriangles(JtNode& node) {
    Stripper strip;
    return joinSingleTriangles(&node, strip);
}

} // namespace quill
