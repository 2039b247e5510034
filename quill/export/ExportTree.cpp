#include <quill/export/ExportTree.h>

#include <quill/hierarchy/_VorAssembly.h>
#include <quill/hierarchy/_VorInstance.h>

#include <algorithm>

namespace quill {
namespace {

constexpr int standsNowhereElse = -1, standsInTree = 0;

_VorHierarchy* originalOf(const _VorHierarchy& instance) {
    return _VorHierarchy::cast(static_cast<const _VorInstance&>(instance).originalNode());
}

template <class F> void forEachChild(const _VorHierarchy& block, F&& call) {
    if (block.type() != VorEntity::VorASSEMBLY) return;
    for (VorEntity* child : static_cast<const _VorAssembly&>(block).children())
        if (_VorHierarchy* node = _VorHierarchy::cast(static_cast<VorHierarchy*>(child))) call(*node);
}

bool hasInstances(const _VorHierarchy& block) { return block.units() && !block.units()->instances().empty(); }

} // namespace

ExportTree::ExportTree(VorHierarchy& root) {
    _VorHierarchy& block = *_VorHierarchy::cast(&root);
    Places originals = findOriginals(block);
    addNodes(block, originals);
    measureDepths();
}

// All nodes with instances that can be reached, and whether an assembly of the tree holds them.
ExportTree::Places ExportTree::findOriginals(_VorHierarchy& root) const {
    Places originals;
    std::vector<_VorHierarchy*> open{&root};
    if (hasInstances(root)) originals.emplace(&root, standsInTree);
    while (!open.empty()) {
        const _VorHierarchy& block = *open.back();
        open.pop_back();
        if (block.type() == VorEntity::VorINSTANCE) {
            _VorHierarchy* original = quill::originalOf(block);
            if (original && originals.emplace(original, standsNowhereElse).second) open.push_back(original);
        }
        forEachChild(block, [&](_VorHierarchy& child) {
            if (hasInstances(child)) {
                const auto [at, isNew] = originals.emplace(&child, standsInTree);
                at->second = standsInTree;
                if (!isNew) return;
            }
            open.push_back(&child);
        });
    }
    return originals;
}

void ExportTree::addNodes(_VorHierarchy& root, Places& originals) {
    struct Open {
        _VorHierarchy* block;
        int parent;
    };
    std::vector<Open> open{{&root, -1}};
    std::vector<int> way; // from the root to the last node
    Places numbers;
    const auto closeUpTo = [&](int parent) {
        for (; !way.empty() && way.back() != parent; way.pop_back()) (*this)[way.back()].end = size();
    };
    while (!open.empty()) {
        const auto [block, parent] = open.back();
        open.pop_back();
        closeUpTo(parent);
        const int number = size();
        _nodes.push_back({block, parent});
        way.push_back(number);
        _alive.emplace_back(&block->node());
        if (hasInstances(*block)) numbers.emplace(block, number);

        if (block->type() == VorEntity::VorINSTANCE) {
            const auto original = originals.find(quill::originalOf(*block));
            if (original == originals.end() || original->second == standsInTree) continue;
            original->second = standsInTree; // from here on
            open.push_back({const_cast<_VorHierarchy*>(original->first), number});
        }
        const std::size_t first = open.size();
        forEachChild(*block, [&](_VorHierarchy& child) { open.push_back({&child, number}); });
        std::reverse(open.begin() + std::ptrdiff_t(first), open.end());
    }
    closeUpTo(-1);
    for (Node& node : _nodes)
        if (node.block->type() == VorEntity::VorINSTANCE)
            if (const auto at = numbers.find(quill::originalOf(*node.block)); at != numbers.end())
                node.original = at->second;
}

// A node is settled after all that stand below it; no structure contains itself. So in the opposite order
// each depth is known before it is handed down.
void ExportTree::measureDepths() {
    enum State : char { unseen, open, settled };
    std::vector<State> states(_nodes.size(), unseen);
    std::vector<int> order, way{0};
    order.reserve(_nodes.size());
    const auto forEachBelow = [this](int number, auto&& call) {
        const Node& node = (*this)[number];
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
    std::for_each(order.rbegin(), order.rend(), [&](int number) {
        const int depth = (*this)[number].depth + 1;
        forEachBelow(number,
                     [&](int below) { (*this)[below].depth = std::max((*this)[below].depth, depth); });
    });
}

std::vector<int> ExportTree::all(VorEntity::TypeID type) const {
    std::vector<int> found;
    for (int i = 0; i < size(); ++i)
        if ((*this)[i].block->type() == type) found.push_back(i);
    return found;
}

int ExportTree::addFileName(const JtString& name) {
    const auto [at, isNew] = _nameNumbers.try_emplace(name, int(_fileNames.size()));
    if (isNew) _fileNames.push_back(&at->first);
    return at->second;
}

std::vector<int> ExportTree::divideIntoFiles() {
    std::vector<int> heads;
    std::vector<int> nameInForce(_nodes.size());
    for (int i = 0; i < size(); ++i) {
        Node& node = (*this)[i];
        const int above = node.parent < 0 ? -1 : nameInForce[std::size_t(node.parent)];
        const bool isHead = node.parent < 0 || (node.name >= 0 && node.name != above);
        nameInForce[std::size_t(i)] = isHead ? node.name : above;
        node.file = isHead ? int(heads.size()) : (*this)[node.parent].file;
        if (isHead) heads.push_back(i);
    }
    return heads;
}

ExportTree::FileContent ExportTree::contentOf(int head) {
    FileContent content;
    content.number = ++_contents;
    addContent(head, content);
    const std::size_t own = content.nodes.size();
    for (std::size_t i = 0; i < content.nodes.size(); ++i) {
        const int original = (*this)[content.nodes[i]].original;
        if (original >= 0 && !beginsFile(original) && !holds(content, original))
            addContent(original, content);
    }
    if (content.nodes.size() > own) std::sort(content.nodes.begin(), content.nodes.end());
    return content;
}

void ExportTree::addContent(int first, FileContent& content) {
    for (int i = first; i < (*this)[first].end;) {
        Node& node = (*this)[i];
        const bool isHere = holds(content, i), isReference = i != first && beginsFile(i);
        if (!isHere) content.nodes.push_back(i);
        if (!isHere && beginsFile(i)) content.heads.push_back(i);
        if (isHere || isReference) {
            i = node.end;
            continue;
        }
        node.inContent = content.number;
        if (node.block->type() == VorEntity::VorPART) content.parts.push_back(i);
        ++i;
    }
}

} // namespace quill
