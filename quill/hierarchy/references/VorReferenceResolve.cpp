#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorReferenceMap.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/NodeIndex.h>
#include <quill/hierarchy/references/_VorReference.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <unordered_set>

namespace {

using Type = VorHierarchy::VorRefIdType;

// The identifiers that a link is looked up by, the surest first.
constexpr Type searchOrder[] = {VorHierarchy::VorITEM_REFID_PDM,   VorHierarchy::VorINST_REFID_PDM,
                                VorHierarchy::VorITEM_REFID_CAD,   VorHierarchy::VorINST_REFID_CAD,
                                VorHierarchy::VorINST_CSID_SUBSET, VorHierarchy::VorINST_CSID_MEMBER,
                                VorHierarchy::VorITEM_REFID_NAME};

// The first node at or below `start`, depth first and through instances, that is the wanted one.
template <class IsWanted> VorHierarchy* walk(VorHierarchy* start, IsWanted isWanted) {
    std::vector<VorHierarchy*> open{start};
    std::unordered_set<const _VorAssembly*> seen; // what stands at many places is searched once
    while (!open.empty()) {
        VorHierarchy* node = open.back();
        open.pop_back();
        if (isWanted(node)) return node;
        const _VorInstance* instance = _VorInstance::cast(node);
        const _VorAssembly* assembly = _VorAssembly::cast(instance ? instance->originalNode() : node);
        if (!assembly || !seen.insert(assembly).second) continue;
        const quill::Entities& children = assembly->children();
        for (int i = children.size() - 1; i >= 0; --i)
            open.push_back(static_cast<VorHierarchy*>(children.begin()[i]));
    }
    return nullptr;
}

// The node of the link before doesn't count.
VorHierarchy* search(VorHierarchy* start, const VorHierarchy* previous, Type type, const JtString& id) {
    return walk(start, [&](VorHierarchy* node) {
        return node != previous && _VorHierarchy::cast(node)->_getReferenceId(type) == id;
    });
}

// Many references are looked for below the same context.
VorHierarchy* search(VorHierarchy& context, VorHierarchy* start, const VorHierarchy* previous, Type type,
                     const JtString& id) {
    if (start == &context)
        if (VorHierarchy* found = _VorHierarchy::cast(start)->nodesBelow().find(type, id);
            !found || found != previous)
            return found;
    return search(start, previous, type, id);
}

VorHierarchy* lookUp(const _VorReferenceLink& link, const VorReferenceMap& map) {
    VorHierarchy* node = nullptr;
    for (Type type : searchOrder)
        if (const JtString& id = link.referenceId(type);
            !id.empty() && map.find(quill::toVorString(id), node))
            return node;
    return nullptr;
}

} // namespace

VorHierarchy* quill::NodeIndex::find(Type type, const JtString& id) {
    constexpr int few = 8; // for which a table costs more than it saves
    if (_numChanges != _VorHierarchy::numChanges) {
        for (Table& table : _tables) table = {};
        _numChanges = _VorHierarchy::numChanges;
    }
    Table& table = _tables[type - 1];
    if (table.searches < few) {
        ++table.searches;
        return search(&_top, nullptr, type, id);
    }
    if (table.searches == few) {
        walk(&_top, [&](VorHierarchy* node) {
            const JtString& own = _VorHierarchy::cast(node)->_getReferenceId(type);
            if (!own.empty()) table.nodes.try_emplace(own, node);
            return false;
        });
        ++table.searches;
    }
    const auto found = table.nodes.find(id);
    return found == table.nodes.end() ? nullptr : found->second;
}

quill::NodeIndex& _VorHierarchy::nodesBelow() {
    std::unique_ptr<quill::NodeIndex>& nodes = makeRare().nodesBelow;
    if (!nodes) nodes = std::make_unique<quill::NodeIndex>(_node);
    return *nodes;
}

int _VorReference::resolve(VorHierarchy* context, VorReferenceMap* map) {
    if (!context) return 0;
    bindCloneStable(*context);
    if (numLinks() == 1 && map) {
        _VorReferenceLink& only = link(0);
        if (!only.node()) only.setNode(lookUp(only, *map));
        if (only.node()) return 1;
    }
    VorHierarchy *from = context, *previous = nullptr;
    for (int i = 0; i < numLinks(); ++i) {
        _VorReferenceLink& step = link(i);
        for (Type type : searchOrder) {
            if (step.node()) break;
            if (const JtString& id = step.referenceId(type); !id.empty())
                step.setNode(search(*context, from, previous, type, id));
        }
        if (!step.node()) return 0;
        from = previous = step.node();
    }
    return 1;
}

// Identifiers that survive a clone of the structure lead from the context straight down; only the first link
// may go without, and is then the context itself. When one of them is found nowhere, the links that were
// bound here are free again.
void _VorReference::bindCloneStable(VorHierarchy& context) {
    VorHierarchy *from = &context, *previous = nullptr;
    std::vector<_VorReferenceLink*> bound;
    for (int i = 0; i < numLinks(); ++i) {
        _VorReferenceLink& step = link(i);
        if (step.node()) continue;
        const JtString& id = step.referenceId(VorHierarchy::VorINST_CLONE_PDM);
        if (id.empty()) {
            if (i > 0) return;
            continue;
        }
        constexpr Type type = VorHierarchy::VorINST_CLONE_PDM;
        VorHierarchy* found = search(context, from, previous, type, id);
        if (!found) {
            for (_VorReferenceLink* link : bound) link->setNode(nullptr);
            return;
        }
        step.setNode(found);
        bound.push_back(&step);
        if (i == 1 && !link(0).node()) {
            link(0).setNode(&context);
            bound.push_back(&link(0));
        }
        from = previous = found;
    }
}
