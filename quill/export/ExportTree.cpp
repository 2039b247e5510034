/*
 * Flattens a product structure into one numbered list for an export, and later divides that list
 * into files. The constructor works in two steps: findOriginals() counts the nodes and notes where
 * each placed one stands, then addNodes() numbers them and ties instances to what they place.
 * Parents get lower numbers than the nodes below them and `end` closes each range, so the later
 * steps need only plain loops and jumps. Names must be on the nodes before divideIntoFiles(), and
 * that must run before contentOf(), which relies on beginsFile().
 */
#include <quill/export/ExportTree.h>

#include <quill/attributes/_VorTransform.h>
#include <quill/core/VorEnvironment.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/tarn/base/memory/Prefetch.h>
#include <quill/tarn/graph/JtNode.h>

#include <algorithm>

namespace quill {
namespace {

// What findOriginals() notes for a placed node. One that an instance leads to first begins as
// standsNowhereElse and turns into standsInTreeLater once the walk also meets it below an
// assembly.
constexpr int standsNowhereElse = -1, standsInTree = 0, standsInTreeLater = 1;

_VorHierarchy* originalOf(const _VorHierarchy& instance) {
    return _VorHierarchy::cast(static_cast<const _VorInstance&>(instance).originalNode());
}

bool hasInstances(const _VorHierarchy& block) { return block.units() && !block.units()->instances().empty(); }

constexpr int ahead = 8; // nodes that are fetched while one is in hand

bool isComponent(VorEntity* node) {
    const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(placedAt(static_cast<VorHierarchy*>(node)));
    return unit && unit->isMarkedAsComponent();
}

/// Goes through the nodes below assemblies, depth first and in their order, or that of a file.
class Walk {
  public:
    explicit Walk(bool isOfFile = false) : _isOfFile(isOfFile) {}
    /// What stands below this node comes next. `mark` comes back with each of them.
    void enter(const _VorHierarchy& block, int mark = 0) {
        if (block.type() != VorEntity::VorASSEMBLY) return;
        const Entities& children = static_cast<const _VorAssembly&>(block).children();
        Open& open = _open.emplace_back(children.begin(), children.end(), mark);
        if (!_isOfFile) return;
        open.sorted.assign(children.begin(), children.end());
        std::ranges::stable_partition(open.sorted, isComponent);
        open.next = open.sorted.data();
        open.end = open.next + open.sorted.size();
    }
    // Drops the lists that are used up, then takes one node from the deepest that is left. If the
    // caller enters that node before it asks again, its children come next, ahead of its siblings;
    // that makes the order depth first.
    _VorHierarchy* next(int& mark) { ///< null at the end
        while (!_open.empty() && _open.back().next == _open.back().end) _open.pop_back();
        if (_open.empty()) return nullptr;
        Open& top = _open.back();
        if (top.end - top.next > ahead) Jt::prefetch(top.next[ahead], sizeof(_VorInstance));
        mark = top.mark;
        return _VorHierarchy::cast(static_cast<VorHierarchy*>(*top.next++));
    }

  private:
    // One assembly on the way down. The pointers run through the assembly's own list, which must
    // not change meanwhile, or through `sorted` in the order of a file. They stay valid when
    // `_open` grows, because moving a vector keeps its buffer.
    struct Open {
        VorEntity *const *next, *const *end;
        int mark;
        std::vector<VorEntity*> sorted;
    };
    std::vector<Open> _open;
    const bool _isOfFile;
};

} // namespace

ExportTree::ExportTree(VorHierarchy& root) {
    _VorHierarchy& block = *_VorHierarchy::cast(&root);
    std::size_t nodes = 0;
    Places originals = findOriginals(block, nodes, false);
    _nodes.reserve(nodes);
    _alive.reserve(nodes);
    addNodes(block, originals);
}

ExportTree::~ExportTree() {
    // Each pointer moves into a local that ends with the round, so nodes are let go of one by one,
    // while the one eight places further on is being fetched.
    for (std::size_t i = 0; i < _alive.size(); ++i) {
        if (i + ahead < _alive.size()) Jt::prefetch(_alive[i + ahead].get());
        const VorEntityPtr<VorHierarchy> gone = std::move(_alive[i]);
    }
}

// Works in three stages, each reading what an earlier call has fetched. With i = 10, node 34
// itself is fetched, then the last attribute and the original of node 26, then what hangs on those
// of node 18. That pays off only when i rises one by one; the last 24 calls fetch nothing.
void ExportTree::prefetchAfter(int i) const {
    if (i + 3 * ahead >= size()) return;
    const auto lastAttribute = [this](int node) {
        const _VorAttribList& attributes = (*this)[node].block->attributes();
        return attributes.size() ? static_cast<const VorAttrib*>(attributes.end()[-1]) : nullptr;
    };
    Jt::prefetch(_alive[std::size_t(i + 3 * ahead)].get(), sizeof(_VorInstance));
    Jt::prefetch(lastAttribute(i + 2 * ahead), sizeof(_VorTransform));
    if (const int original = (*this)[i + 2 * ahead].original; original >= 0)
        Jt::prefetch((*this)[original].block, sizeof(_VorHierarchy) + sizeof(_VorUnitHierarchy));
    if (const int original = (*this)[i + ahead].original; original >= 0)
        Jt::prefetch<Jt::Access::write>((*this)[original].block->units()->Jtmember(), sizeof(JtNode));
    if (const VorAttrib* attribute = lastAttribute(i + ahead))
        Jt::prefetch<Jt::Access::write>(_VorAttrib::partOf(attribute)->getJtAttribute());
}

// All nodes with instances that can be reached, and whether an assembly of the tree holds them. In a file,
// components come before all others.
ExportTree::Places ExportTree::findOriginals(_VorHierarchy& root, std::size_t& nodes, bool asInFile) const {
    Places originals;
    Walk walk(asInFile);
    int unused = 0;
    bool hasComponents = false;
    // An instance leads straight on to its original, whose children are walked only the first time
    // it is met, by whichever way.
    for (const _VorHierarchy* block = &root; block; block = walk.next(unused), ++nodes) {
        if (block->type() == VorEntity::VorINSTANCE) {
            const _VorHierarchy* original = originalOf(*block);
            if (!original || !originals.add(original, standsNowhereElse).second) continue;
            block = original;
            // This counts an original that its instance leads to. If it turns up in the tree later
            // it is counted again, so the sum may be too high, which does no harm to reserve(). A
            // root with an instance and then the part it places gives 4 for 3 nodes.
            ++nodes;
        } else if (hasInstances(*block)) {
            // `place` refers to the entry in the map. An entry that is already there means that an
            // instance came first, and that the nodes below have been walked.
            const auto [place, isNew] = originals.add(block);
            place = isNew ? standsInTree : standsInTreeLater;
            if (!isNew) continue;
        }
        hasComponents = hasComponents || isComponent(&block->node());
        walk.enter(*block);
    }
    // Components change the order in which a reader meets the nodes, so the places are found anew
    // in that order and the count starts over. The second pass can't get here again, as `asInFile`
    // is set.
    if (hasComponents && !asInFile && VorEnvironment::testOption(VorEnvironment::VorIS_COMPONENT_ENABLED, 1))
        return findOriginals(root, nodes = 0, true);
    return originals;
}

// Needs the places that findOriginals() noted for the same, unchanged structure: each original met
// here is looked up there without a test for null. The numbers follow the order of the tree, even
// if the places were found in that of a file.
void ExportTree::addNodes(_VorHierarchy& root, Places& originals) {
    Walk walk;
    Places numbers;
    std::vector<std::pair<int, const _VorHierarchy*>> early; // instances that come before what they place
    std::vector<int> way;                                    // from the root to the last node
    // Leaves the nodes on the way that aren't above the next one. Their ranges end at size(), the
    // number the next node is about to get. With assembly 1 and its part 2 below root 0, adding
    // node 3 to the root sets both ends to 3.
    const auto closeUpTo = [&](int parent) {
        for (; !way.empty() && way.back() != parent; way.pop_back()) (*this)[way.back()].end = size();
    };
    const auto add = [&](_VorHierarchy& block, int parent) {
        const int number = size();
        closeUpTo(parent);
        _nodes.push_back({&block, block.type(), parent});
        way.push_back(number);
        _alive.emplace_back(&block.node());
        if (hasInstances(block)) {
            numbers.add(&block, number);
            const int* place = originals.find(&block);
            _nodes.back().comesLater = place && *place == standsInTreeLater;
        }
        // The number goes along as the mark, so that walk.next() hands it back as the parent of
        // each child.
        walk.enter(block, number);
        return number;
    };
    int parent = -1;
    for (_VorHierarchy* block = &root; block; block = walk.next(parent)) {
        const int number = add(*block, parent);
        _VorHierarchy* const original =
            block->type() == VorEntity::VorINSTANCE ? originalOf(*block) : nullptr;
        if (!original) continue;
        if (const int* known = numbers.find(original)) {
            (*this)[number].original = *known;
            continue;
        }
        early.emplace_back(number, original);
        // An original that stands in the tree is left for the walk to reach, else it would get two
        // numbers. One without such a place goes below this instance, and later instances find it
        // in `numbers`.
        if (*originals.find(original) == standsNowhereElse) add(*original, number);
    }
    closeUpTo(-1);
    // Only now does every original that the tree holds have its number.
    for (const auto& [instance, original] : early)
        if (const int* number = numbers.find(original)) (*this)[instance].original = *number;
}

// A node is settled after all that stand below it; no structure contains itself. So in the opposite order
// each depth is known before it is handed down.
void ExportTree::measureDepths() {
    // A node is open while those below it are being settled. It can lie on `way` several times,
    // pushed by different nodes while still unseen; the extra entries are dropped once it is
    // settled.
    enum State : char { unseen, open, settled };
    std::vector<State> states(_nodes.size(), unseen);
    std::vector<int> order, way{0};
    order.reserve(_nodes.size());
    const auto forEachBelow = [this](int number, auto&& call) {
        const Node& node = (*this)[number];
        // The end of one child is the number of its next sibling, so whole subtrees are skipped.
        for (int child = number + 1; child < node.end; child = (*this)[child].end) call(child);
        if (node.original >= 0) call(node.original);
    };
    while (!way.empty()) {
        const int number = way.back();
        State& state = states[std::size_t(number)];
        if (state == unseen) {
            state = open;
            forEachBelow(number, [&](int below) {
                if (states[std::size_t(below)] == unseen) way.push_back(below);
            });
        } else {
            if (state == open) order.push_back(number);
            state = settled;
            way.pop_back();
        }
    }
    // The longest way wins. A part right below the root gets 1 from there, but 3 if an instance at
    // depth 2 places it too.
    std::for_each(order.rbegin(), order.rend(), [&](int number) {
        const int depth = (*this)[number].depth + 1;
        forEachBelow(number,
                     [&](int below) { (*this)[below].depth = std::max((*this)[below].depth, depth); });
    });
}

std::vector<int> ExportTree::all(VorEntity::TypeID type) const {
    std::vector<int> found;
    for (int i = 0; i < size(); ++i)
        if ((*this)[i].type == type) found.push_back(i);
    return found;
}

int ExportTree::addFileName(const JtString& name, const JtString& directory) {
    // The map doesn't move its keys when it grows, so the pointers in `_fileNames` stay good. A
    // pair that is known already gets its old number.
    const auto [at, isNew] = _nameNumbers.try_emplace({name, directory}, int(_fileNames.size()));
    if (isNew) _fileNames.push_back(&at->first);
    return at->second;
}

std::vector<int> ExportTree::divideIntoFiles() {
    std::vector<int> heads;
    // The name of the file around each node, handed down from parent to child; parents come first,
    // so theirs is known in time.
    std::vector<int> nameInForce(_nodes.size());
    for (int i = 0; i < size(); ++i) {
        Node& node = (*this)[i];
        const int above = node.parent < 0 ? -1 : nameInForce[std::size_t(node.parent)];
        // A node without a name, or with the name already in force, stays in the file of its
        // parent. Below a root named 0, a part named 0 stays and one named 1 begins a file.
        const bool isHead = node.parent < 0 || (node.name >= 0 && node.name != above);
        nameInForce[std::size_t(i)] = isHead ? node.name : above;
        node.file = isHead ? int(heads.size()) : (*this)[node.parent].file;
        if (isHead) heads.push_back(i);
    }
    return heads;
}

ExportTree::FileContent ExportTree::contentOf(int head) {
    FileContent content;
    // A fresh number makes the marks of earlier contents void without clearing them.
    content.number = ++_contents;
    addContent(head, content);
    const std::size_t own = content.nodes.size();
    // The list grows during the loop, so originals of nodes that were just added are followed as
    // well. Those that begin a file are left to their own.
    for (std::size_t i = 0; i < content.nodes.size(); ++i) {
        const int original = (*this)[content.nodes[i]].original;
        if (original >= 0 && !beginsFile(original) && !holds(content, original))
            addContent(original, content);
    }
    // Added nodes stand at the end whatever their numbers; sorting puts parents first again.
    if (content.nodes.size() > own) std::sort(content.nodes.begin(), content.nodes.end());
    return content;
}

void ExportTree::addContent(int first, FileContent& content) {
    for (int i = first; i < (*this)[first].end;) {
        Node& node = (*this)[i];
        // The head of another file is listed but not entered or marked. A subtree that is already
        // here is skipped whole, which happens when an original is added that encloses an earlier
        // one.
        const bool isHere = holds(content, i), isReference = i != first && beginsFile(i);
        if (!isHere) content.nodes.push_back(i);
        if (!isHere && beginsFile(i)) content.heads.push_back(i);
        if (isHere || isReference) {
            i = node.end;
            continue;
        }
        node.inContent = content.number;
        if (node.type == VorEntity::VorPART) content.parts.push_back(i);
        ++i;
    }
}

} // namespace quill
