#include <quill/hierarchy/references/NodesAbove.h>

#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>

#include <unordered_set>

namespace quill {

NodesAbove::NodesAbove(VorHierarchy& node) : _nodes{&node} {
    std::unordered_set<const VorHierarchy*> seen;
    const auto addPlace = [&](VorHierarchy& place) {
        if (VorHierarchy* parent = _VorHierarchy::cast(&place)->parentNode(); !parent)
            _roots.push_back(&place);
        else if (seen.insert(parent).second)
            _nodes.push_back(parent);
    };
    const auto addNames = [&](std::size_t i, VorHierarchy& place) {
        _VorHierarchy& block = *_VorHierarchy::cast(&place);
        const JtString &own = block._getReferenceId(VorHierarchy::VorITEM_REFID_NAME),
                       &inFile = block.getJtNameProperty();
        _names.emplace_back(std::hash<JtString>()(own), i, &place);
        if (!inFile.empty() && !(inFile == own))
            _names.emplace_back(std::hash<JtString>()(inFile), i, &place);
    };
    for (std::size_t i = 0; i < _nodes.size(); ++i) {
        VorHierarchy& at = *_nodes[i];
        const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(&at);
        addNames(i, at);
        if (!unit || unit->instances().empty() || _VorHierarchy::cast(&at)->parentNode()) addPlace(at);
        if (!unit) continue;
        for (_VorInstance* instance : unit->instances()) {
            addNames(i, instance->node());
            addPlace(instance->node());
        }
    }
    std::ranges::stable_sort(_names, {}, &Name::hash);
    std::ranges::sort(_roots);
    _numChanges = _VorHierarchy::numChanges; // nodes may have got their ids here
}

bool NodesAbove::isRight() const { return _numChanges == _VorHierarchy::numChanges; }

} // namespace quill

const quill::NodesAbove& _VorHierarchy::nodesAbove() {
    std::unique_ptr<quill::NodesAbove>& nodes = makeRare().nodesAbove;
    if (!nodes || !nodes->isRight()) nodes = std::make_unique<quill::NodesAbove>(_node);
    return *nodes;
}
