#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorReferenceMap.h>
#include <quill/hierarchy/nodes/Containment.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/NodesById.h>

#include <algorithm>
#include <unordered_set>

// How the nodes of a path are found, from the node that has it:
//
// 1. Straight down, a child for each link: the one with its lasting id, else with its name, kind and id, else
//    the only one of its item. It starts with a child, the node itself, or the nearest assembly above of that
//    name.
// 2. The same, but each link may also lie further down.
// 3. By the lasting id of the last link, where one place of the product alone has that and the name.
//
// What led to a node that was deleted finds no other one.

namespace quill {
namespace {

/// Calls for the assembly that stands at a node and for those below, level by level and through instances,
/// until one answers with a node. What stands at many places counts once.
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

bool mayHaveName(const _VorReferenceLink& link, const VorHierarchy& node) {
    const JtString& said = link.referenceId(VorHierarchy::VorITEM_REFID_NAME);
    return said.empty() || _DecomposeCADID(said).name == _VorHierarchy::cast(&node)->nameText();
}

/// With its name, if the link says one: each assembly may number its places anew.
VorHierarchy* findBelow(const _VorReferenceLink& link, const VorHierarchy& top) {
    const auto findIn = [&](const _VorAssembly& assembly) -> VorHierarchy* {
        VorHierarchy* const child = assembly.childIndex().find(link);
        return child && mayHaveName(link, *child) ? child : nullptr;
    };
    for (const auto type : searchOrder) {
        const JtString& id = link.referenceId(type);
        if (id.empty()) continue;
        const auto nodes = NodesById::all().find(type, id, top);
        if (!nodes || nodes->size() > 1) return forEachAssembly(&top, findIn);
        if (!nodes->empty())
            if (VorHierarchy* const child = findIn(*assemblyAt(parentOf(nodes->front())))) return child;
    }
    return nullptr;
}

/// Whether the rest of a way lies in a file that was not read. What it has so far is sure.
bool endsUnread(const NodeWay& way) {
    const _VorUnitHierarchy* unit = way.empty() ? nullptr : _VorUnitHierarchy::cast(placedAt(way.back()));
    return unit && unit->loadState().isUnread();
}

enum Found { nothing, unread, whole };
/// The first link means the start itself, or something below.
Found follow(_VorReference& path, VorHierarchy& start, bool fromItself, bool further) {
    const _VorReferenceLink& first = path.link(0);
    const bool knowsStart = first.node() && first.context() != _VorReferenceLink::noNode;
    const bool isAbove = first.node() && parentOf(first.node()) != placedAt(&start);
    NodeWay way;
    for (int i = 0; i < path.numLinks(); ++i) {
        const _VorReferenceLink& link = path.link(i);
        const VorHierarchy& above = way.empty() ? start : *way.back();
        VorHierarchy* node = link.node();
        if (!node && link.isDead()) break;
        if (!node && i == 0 && fromItself) node = &start;
        if (const _VorAssembly* const parent = node ? nullptr : assemblyAt(&above))
            node = parent->childIndex().find(link);
        if (!node && further) node = findBelow(link, above);
        if (!node) break;
        way.push_back(node);
    }
    const bool isWhole = int(way.size()) == path.numLinks();
    if (!isWhole && !endsUnread(way)) return nothing;
    for (std::size_t i = 0; i < way.size(); ++i) path.link(int(i)).setNode(way[i]);
    if (isWhole && !knowsStart)
        path.link(0).setContext(fromItself || isAbove ? way.front() : placedAt(&start));
    return isWhole ? whole : unread;
}

/// Not into a copy of an assembly, which has the same ids, nor by a mere number: other systems may count the
/// places of each assembly from 1.
VorHierarchy* findByLastingId(const _VorReferenceLink& link, VorHierarchy& start) {
    constexpr auto name = VorHierarchy::VorITEM_REFID_NAME;
    const auto findIn = [top = _VorHierarchy::cast(&start)->getRoot()](VorHierarchy::VorRefIdType type,
                                                                       const JtString& id) {
        return NodesById::all().find(type, id, *top);
    };
    for (const auto type : lastingIds) {
        const JtString& id = link.referenceId(type);
        int number = 0;
        if (id.empty() || parseInt(id, number)) continue;
        const auto nodes = findIn(type, id);
        if (!nodes || nodes->size() != 1 || !mayHaveName(link, *nodes->front())) continue;
        const auto around = findIn(name, _VorHierarchy::cast(parentOf(nodes->front()))->_getJtFullName());
        if (around && std::ranges::count_if(*around, assemblyAt) < 2) return nodes->front();
    }
    return nullptr;
}

VorHierarchy* lookUp(const _VorReferenceLink& link, const VorReferenceMap& map) {
    VorHierarchy* node = nullptr;
    for (const auto type : searchOrder)
        if (const JtString& id = link.referenceId(type);
            type != VorHierarchy::VorINST_CLONE_PDM && !id.empty() && map.find(toVorString(id), node))
            return node;
    return nullptr;
}

} // namespace

bool find(_VorReference& path, VorHierarchy& start, Reach reach) {
    const int last = path.numLinks() - 1;
    if (last < 0 || (path.link(last).isDead() && isLost(path, start))) return false;
    if (reach == Reach::child) return follow(path, start, false, false) == whole;
    const JtString name = path.link(0).referenceId(VorHierarchy::VorITEM_REFID_NAME);
    for (const bool further : {false, true}) {
        if (further && (reach != Reach::all || LoadState::anyUnreadAround(start))) return false;
        if (const Found found = follow(path, start, false, further)) return found == whole;
        if (names(path.link(0), start))
            if (const Found found = follow(path, start, true, further)) return found == whole;
        if (name.empty()) continue;
        for (const NodeByName& above : findAbove(start, name))
            if (const Found found = follow(path, *above.place, true, further)) return found == whole;
    }
    VorHierarchy* const moved = path.link(last).isDead() ? nullptr : findByLastingId(path.link(last), start);
    if (!moved) return false;
    setNodes(path, wayDownTo(*moved));
    path.link(0).setContext(path.link(0).node());
    return true;
}

void bindPath(VorReference& path, VorHierarchy& start) {
    // While an import adds nodes, a child that has the name of the start may be yet to come.
    if (!path.impl() || find(*path._ensureImpl(), start, Reach::child)) return;
    if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(&start))
        pmi::noteReference(unit->unitNode(), *path.impl());
}

bool resolvePath(VorReference& path, VorHierarchy& start) {
    return path.impl() && find(*path._ensureImpl(), start);
}

void leadPastGone(VorReference& path, VorHierarchy& start) {
    if (path.impl() && isLost(*path.impl(), start)) path.setPath(toVorString(pathToNowhere()));
}

JtString textOfPath(const VorReference& path, VorHierarchy* start) {
    return path.impl() ? textFrom(start, *path.impl()) : JtString();
}

} // namespace quill

// The host's map comes before the names, but after an identifier that survives a clone of the structure.
int _VorReference::resolve(VorHierarchy* context, VorReferenceMap* map) {
    if (map && numLinks() == 1) {
        _VorReferenceLink& only = link(0);
        const bool survives = !only.referenceId(VorHierarchy::VorINST_CLONE_PDM).empty();
        if (survives && context && quill::find(*this, *context)) return 1;
        if (!only.node() && !only.isDead()) only.setNode(quill::lookUp(only, *map));
        if (only.node()) return 1;
    }
    return context && quill::find(*this, *context);
}
