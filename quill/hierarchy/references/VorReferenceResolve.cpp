#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorReferenceMap.h>
#include <quill/hierarchy/nodes/Containment.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodeIndex.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/NodesById.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <span>
#include <unordered_set>

namespace {

using Type = VorHierarchy::VorRefIdType;

using quill::assemblyAt;
using quill::bitOf;
using quill::searchOrder;
using quill::Types;
constexpr std::span ordinary = std::span(searchOrder).subspan(1); // without those that survive a clone

// Calls for the assembly that stands at a node and for those below, level by level and through instances,
// until one answers with a node. What stands at many places counts once.
template <class F> VorHierarchy* forEachAssembly(const VorHierarchy* start, F&& call) {
    std::vector<const _VorAssembly*> open{assemblyAt(start)};
    std::unordered_set<const _VorAssembly*> seen{nullptr};
    for (std::size_t next = 0; next < open.size(); ++next) {
        const _VorAssembly* assembly = open[next];
        if (!seen.insert(assembly).second) continue;
        if (VorHierarchy* answer = call(*assembly)) return answer;
        for (const auto& [rank, child] : assembly->childIndex().childrenWithChildren())
            open.push_back(assemblyAt(child));
    }
    return nullptr;
}

/// The kinds of identifiers that a link has
Types typesOf(const _VorReferenceLink& link) {
    Types types = 0;
    for (Type type : searchOrder)
        if (!link.referenceId(type).empty()) types |= bitOf(type);
    return types;
}

const JtString& idOf(const _VorReferenceLink& link, Type type) { return link.referenceId(type); }
const JtString& idOf(VorHierarchy& node, Type type) {
    return _VorHierarchy::cast(&node)->_getReferenceId(type);
}

/// These identifiers of a link or a node, one behind the other; empty when one is missing
template <class Holder> JtString idsOf(Holder& holder, Types types) {
    JtString all;
    for (Type type : searchOrder) {
        if (!(types & bitOf(type))) continue;
        const JtString& id = idOf(holder, type);
        if (id.empty()) return {};
        all.append(id).append(JtString::Unit(1));
    }
    return all;
}

quill::NodeIndex& nodesBelow(const VorHierarchy* node) { return _VorHierarchy::cast(node)->nodesBelow(); }

VorHierarchy* lookUp(const _VorReferenceLink& link, const VorReferenceMap& map) {
    VorHierarchy* node = nullptr;
    for (Type type : ordinary)
        if (const JtString& id = link.referenceId(type);
            !id.empty() && map.find(quill::toVorString(id), node))
            return node;
    return nullptr;
}

} // namespace

quill::NodeIndex::Table& quill::NodeIndex::tableOf(Types types) {
    if (_numChanges != _VorHierarchy::numChanges) _tables.clear();
    _numChanges = _VorHierarchy::numChanges;
    return _tables[types];
}

const std::vector<VorHierarchy*>& quill::NodeIndex::search(Table& table, const _VorReferenceLink& link,
                                                           Types types) {
    static const std::vector<VorHierarchy*> none;
    if (!std::exchange(table.isMade, true)) {
        const auto add = [&](VorHierarchy* node) {
            if (const JtString ids = idsOf(*node, types); !ids.empty()) table.nodes[ids].push_back(node);
        };
        add(&_top);
        forEachAssembly(&_top, [&](const _VorAssembly& assembly) -> VorHierarchy* {
            for (VorEntity* child : assembly.children()) add(static_cast<VorHierarchy*>(child));
            return nullptr;
        });
    }
    const auto found = table.nodes.find(idsOf(link, types));
    return found == table.nodes.end() ? none : found->second;
}

/// Whether a search does without the table: for a few, that costs more than it saves.
bool quill::NodeIndex::Table::isSpared() {
    constexpr int few = 8;
    if (isMade || searches++ >= few) return false;
    NodesById::noteSearch();
    return true;
}

/// Those that have these identifiers of the link; nothing where it takes a search to tell.
std::optional<std::vector<VorHierarchy*>> quill::NodeIndex::findById(const _VorReferenceLink& link,
                                                                     Types types, bool orTop) {
    const NodesById* const all = NodesById::made();
    if (!all) return std::nullopt;
    auto nodes = all->find(link, types, _top);
    if (nodes)
        std::erase_if(*nodes, [&](VorHierarchy* node) {
            return (!orTop && node == &_top) || !(idsOf(*node, types) == idsOf(link, types));
        });
    return nodes;
}

VorHierarchy* quill::NodeIndex::find(const _VorReferenceLink& link, Types types, bool orTop) {
    if (const auto named = findById(link, types, orTop); named && named->size() < 2)
        return named->empty() ? nullptr : named->front();
    Table& table = tableOf(types);
    if (table.isSpared()) {
        if (orTop && idsOf(_top, types) == idsOf(link, types)) return &_top;
        return forEachAssembly(&_top, [&](auto& a) { return a.childIndex().find(link, types); });
    }
    for (VorHierarchy* node : search(table, link, types))
        if (orTop || node != &_top) return node;
    return nullptr;
}

VorHierarchy* quill::NodeIndex::findLikely(const _VorReferenceLink& link, ChildIndex::Type type, bool orTop) {
    Likeliest likeliest(link);
    if (const auto named = findById(link, bitOf(type), orTop)) {
        for (VorHierarchy* node : *named) likeliest.compare(*node);
        return likeliest.node();
    }
    Table& table = tableOf(bitOf(type));
    if (table.isSpared()) {
        if (orTop && idOf(_top, type) == link.referenceId(type)) likeliest.compare(_top);
        forEachAssembly(&_top, [&](const _VorAssembly& assembly) -> VorHierarchy* {
            assembly.childIndex().compare(likeliest, type);
            return nullptr;
        });
        return likeliest.node();
    }
    for (VorHierarchy* node : search(table, link, bitOf(type)))
        if (orTop || node != &_top) likeliest.compare(*node);
    return likeliest.node();
}

quill::NodeIndex& _VorHierarchy::nodesBelow() {
    std::unique_ptr<quill::NodeIndex>& nodes = makeRare().nodesBelow;
    if (!nodes) nodes = std::make_unique<quill::NodeIndex>(_node);
    return *nodes;
}

// What the library writes names every node on the way, and tells it from all others. Only where that leads
// nowhere, as when nodes have got other identifiers, levels have come or gone, or the text never had them
// all, each link is looked for by what it has, and further down.
int _VorReference::resolve(VorHierarchy* context, VorReferenceMap* map) {
    const bool mayBeInMap = map && numLinks() == 1;
    if (!context) { // the map alone can tell
        if (mayBeInMap && !link(0).node() && !link(0).isDead()) link(0).setNode(lookUp(link(0), *map));
        return mayBeInMap && link(0).node();
    }
    if (numLinks() && link(numLinks() - 1).isDead() && quill::isLost(*this, *context))
        return 0; // another node further down or above may have its name
    for (const quill::Fit fit : quill::allFits) {
        if ((mayBeInMap || !quill::resolveStraight(*this, *context, fit)) &&
            !quill::resolveFromAbove(*this, *context, fit))
            continue;
        return 1;
    }
    bindCloneStable(*context);
    if (mayBeInMap) {
        _VorReferenceLink& only = link(0);
        if (!only.node()) only.setNode(lookUp(only, *map));
        for (const quill::Fit fit : quill::allFits)
            if (only.node() || quill::resolveStraight(*this, *context, fit)) return 1;
    }
    VorHierarchy* from = context;
    for (int i = 0; i < numLinks(); ++i) {
        _VorReferenceLink& step = link(i);
        const Types known = typesOf(step) & ~bitOf(VorHierarchy::VorINST_CLONE_PDM); // which had their turn
        const _VorAssembly* const parent = assemblyAt(from);
        const bool isOpen = !step.node() && !step.isDead();
        if (known && isOpen) {
            VorHierarchy* node = parent ? parent->childIndex().find(step) : nullptr;
            // What has them all comes before a namesake, else the path would name that when the next link
            // fails.
            for (const Types types : {typesOf(step), known})
                if (!node && (node = nodesBelow(from).find(step, types, i == 0)) &&
                    quill::meansAnotherPlace(step, *node))
                    node = nullptr;
            for (const Type type : ordinary)
                if (!node && known & bitOf(type) &&
                    (node = nodesBelow(from).findLikely(step, type, i == 0)) &&
                    quill::parentOf(node) != quill::placedAt(from) && quill::sharesOnlyNumber(step, *node))
                    node = nullptr;
            step.setNode(node);
        }
        if (!step.node()) return 0;
        from = step.node();
    }
    link(0).setContext(link(0).node() == context ? context : quill::placedAt(context));
    return 1;
}

void quill::bindPath(VorReference& path, VorHierarchy& start) {
    // While an import adds nodes, a child that has the name of the start may be yet to come.
    if (!path.impl()) return;
    if (resolveFromChild(*path._ensureImpl(), start)) return;
    if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(&start))
        pmi::noteReference(unit->unitNode(), *path.impl());
}

bool quill::resolvePath(VorReference& path, VorHierarchy& start) {
    if (!path.impl()) return false;
    return resolveSurely(*path._ensureImpl(), start);
}

void quill::leadPastGone(VorReference& path, VorHierarchy& start) {
    if (path.impl() && isLost(*path.impl(), start)) path.setPath(toVorString(pathToNowhere()));
}

/// Whether the link names what stands in that assembly, or did.
static bool namesChild(const _VorReferenceLink& link, const VorHierarchy& context) {
    const _VorAssembly* const assembly = typesOf(link) ? assemblyAt(&context) : nullptr;
    return assembly && assembly->childIndex().findLikely(link);
}

// Identifiers that survive a clone of the structure lead from the context straight down; only the first link
// may go without, and is then the context itself, unless a child is called so: each assembly may count its
// children anew. When one of them is found nowhere, the links that were bound here are free again.
void _VorReference::bindCloneStable(VorHierarchy& context) {
    VorHierarchy* from = &context;
    std::vector<_VorReferenceLink*> bound;
    for (int i = 0; i < numLinks(); ++i) {
        _VorReferenceLink& step = link(i);
        if (step.node()) { // of an earlier search, which got no further
            from = step.node();
            continue;
        }
        const JtString& id = step.referenceId(VorHierarchy::VorINST_CLONE_PDM);
        if (id.empty()) {
            if (i > 0 || namesChild(step, context)) return;
            continue;
        }
        VorHierarchy* found = nullptr;
        const bool isOpen = !step.isDead();
        if (isOpen) found = nodesBelow(from).find(step, typesOf(step), from == &context);
        if (isOpen && !found)
            found = nodesBelow(from).findLikely(step, VorHierarchy::VorINST_CLONE_PDM, from == &context);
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
        from = found;
    }
}

JtString quill::textOfPath(const VorReference& path, VorHierarchy* start) {
    return path.impl() ? textFrom(start, *path.impl()) : JtString();
}
