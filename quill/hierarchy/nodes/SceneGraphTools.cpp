/*
 * Prints node trees as indented text, and splits scene graphs by the kind of shape they hold. Both
 * separating functions go through takeShapes, which copies the root without its children and lets
 * moveShapes carry the wanted shapes over. This changes the source tree: it keeps its groups but
 * loses the shapes, and each move is added to the caller's list with the parent it came from. The
 * getters at the end hand out plain pointers into what a node holds.
 */
#include <quill/hierarchy/nodes/SceneGraphTools.h>

#include <quill/core/Message.h>
#include <quill/hierarchy/VorPrintGraph.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/precise/JtLibra.h>
#include <quill/tarn/precise/JtXTBrep.h>

#include <functional>

using quill::post;

namespace {

constexpr VorInfo::Streams out = VorInfo::VorMESSAGE;

// The product must not be negative, since the cast would turn it into an enormous length. The
// callers count depths from 0 or 1 upwards.
std::string indent(int depth, int width) { return std::string(std::size_t(depth * width), ' '); }

// Moves the shapes that are wanted below a node into `target`. Groups that say something of their own, by
// attributes or properties, go along as copies; the others are passed over.
bool moveShapes(JtNode& node, JtNode& target, std::vector<MovedShape>& moved,
                const std::function<bool(const JtNode&)>& isWanted) {
    bool any = false;
    for (int i = 0; i < node.numChildren();) {
        // Held here, so that the child outlives its removal from the node until the target has it.
        const Jt::SharedPtr<JtNode> child = node.child(i);
        if (isWanted(*child)) {
            // The parent noted is the group in the source tree, not the target, so that a caller
            // can find where the shape stood.
            moved.push_back({&node, child});
            node.removeChild(i);
            target.appendChild(child);
            any = true;
            continue; // the next child has moved up
        }
        ++i;
        if (!child->isA(JtGroup::classTypeID())) continue;
        if (child->numAttributes() == 0 && child->numProps() == 0) {
            // The shapes of a plain group land directly in the current target: root, plain group,
            // shape becomes root copy, shape. With |= the call is made even when something was
            // found before; a short-circuiting || would skip the later groups.
            any |= moveShapes(*child, target, moved, isWanted);
            continue;
        }
        const Jt::SharedPtr<JtNode> copy = Jt::clone(child, false);
        copy->removeAllChildren();
        // A copy below which nothing was put is dropped here, so the result has no empty groups.
        if (!moveShapes(*child, *copy, moved, isWanted)) continue;
        target.appendChild(copy);
        any = true;
    }
    return any;
}

// An empty copy of the root with the wanted shapes below it; null when there are none.
Jt::SharedPtr<JtNode> takeShapes(JtNode* root, std::vector<MovedShape>& moved,
                                 const std::function<bool(const JtNode&)>& isWanted) {
    if (!root) return nullptr;
    const Jt::SharedPtr<JtNode> tree = Jt::clone(Jt::SharedPtr<JtNode>(root), false);
    tree->removeAllChildren();
    // A root that is itself a shape gives null, since the test for wanted shapes is put to
    // children alone.
    return root->isA(JtGroup::classTypeID()) && moveShapes(*root, *tree, moved, isWanted) ? tree : nullptr;
}

} // namespace

// Both keep the nodes that are still to be printed on a list: a structure may be deeper than the stack.

void PrintGraph(VorHierarchy* node) {
    std::vector<std::pair<VorHierarchy*, int>> open{{node, 1}};
    while (!open.empty() && !VorInfo::isFiltered(out)) {
        const auto [next, depth] = open.back();
        open.pop_back();
        const _VorHierarchy* block = _VorHierarchy::cast(next);
        if (!block || !block->units()) {
            post(out, "Unknown Node3(?)\n");
            continue;
        }
        const _VorAssembly* assembly = _VorAssembly::cast(next);
        post(out, depth, ":", indent(depth, 2), assembly ? "Asm (" : "Prt (", block->nameText(), ")\n");
        if (!assembly) continue;
        post(out, indent(depth, 2));
        // Pushed from last to first, because the list is taken from its end: children A, B, C go
        // on as C, B, A and are printed as A, B, C.
        for (int i = assembly->children().size(); --i >= 0;)
            open.emplace_back(static_cast<VorHierarchy*>(assembly->children().begin()[i]), depth + 1);
    }
}

void PrintJt(JtNode* node) {
    struct Place {
        const JtNode* node;
        int depth, index;
    };
    std::vector<Place> open{{node, 0, 0}};
    while (!open.empty() && !VorInfo::isFiltered(out)) {
        const Place next = open.back();
        open.pop_back();
        if (next.depth == 0)
            post(out, 0, ":", "Root : ");
        else
            post(out, next.depth, ":", indent(next.depth, 3), "Child#", next.index, " : ");
        post(out, next.node->type().name(), " (#attrs = ", next.node->numAttributes(), ")\n");
        for (int i = next.node->numChildren(); --i >= 0;)
            open.push_back({next.node->child(i), next.depth + 1, i});
    }
}

bool seperateNonTSSFromTree(JtNode* root, Jt::SharedPtr<JtNode>& outTree, std::vector<MovedShape>& moved) {
    outTree = takeShapes(root, moved, [](const JtNode& node) {
        return node.isA(JtShape::classTypeID()) && !node.isA(JtTriStripSet::classTypeID());
    });
    return bool(outTree);
}

void seperateTriStripSetsByBindings(JtNode* root, std::vector<Jt::SharedPtr<JtNode>>& trees,
                                    std::vector<MovedShape>& moved) {
    // The marker can't be mistaken for real bindings, as these are cut to their low 40 bits before
    // they are compared. Sets that differ only above those bits share a tree.
    constexpr std::uint64_t none = ~0ull, significant = (1ull << 40) - 1;
    // Each round takes the sets that match the first one it meets, so it ends when none is left.
    // Sets with bindings A, B, A give two trees: one with both A sets, then one with B.
    for (;;) {
        std::uint64_t bindings = none; // of this tree: those of the first shape met
        const Jt::SharedPtr<JtNode> tree = takeShapes(root, moved, [&](const JtNode& node) {
            const auto* shape = Jt::as<JtTriStripSet>(&node);
            if (!shape) return false;
            if (bindings == none) bindings = shape->bindings() & significant;
            return bindings == (shape->bindings() & significant);
        });
        if (!tree) return;
        trees.push_back(tree);
    }
}

// This pointer keeps nothing alive, here and in the getters below: it is good as long as the node
// holds the object.
JtBrep* getPartNodeBrep(KivPartNode* node) {
    return node && node->haveBrep() ? JtBrep::partBrep(node).get() : nullptr;
}
JtLibra* getPartNodeLibra(KivPartNode* node) {
    return node && node->haveLibra() ? JtLibra::partLibra(node).get() : nullptr;
}
JtWFRep* getPartNodeWFRep(KivPartNode* node) {
    return node && node->haveWFRep() ? JtWFRep::partWFRep(node).get() : nullptr;
}
JtXTBrep* getPartNodeXTBrep(KivPartNode* node) {
    return node && node->haveXTBrep() ? JtXTBrep::partXTBrep(node).get() : nullptr;
}
JtTopoMesh* getShapeVertexMesh(JtShape* shape) { return shape ? shape->vertexMesh().get() : nullptr; }
JtTopoMesh* getShapeTopoMesh(JtShape* shape) { return shape ? shape->topoMesh().get() : nullptr; }
