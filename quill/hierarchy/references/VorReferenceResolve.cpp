#include <quill/attributes/materials/_VorMaterial.h>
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
// 1. Straight down, a child for each link. It starts with a child, the node itself, or the nearest assembly
//    above of that name.
// 2. By the lasting id of the last link, where one place of the product alone has that and the name. Once an
//    assembly on the way there is gone, only where that stood.
//
// What led through a deleted node finds no other one. What a host gives may begin further down, and where it
// asks itself, each link may lie further down than the one before it.

namespace quill {
namespace {

/// The first one, depth first. What stands at many places counts once.
VorHierarchy* findBelow(const _VorReferenceLink& link, const VorHierarchy& top) {
    std::unordered_set<const _VorAssembly*> seen{nullptr};
    std::vector<std::pair<const _VorAssembly*, int>> open; // and the next child of each
    const auto enter = [&](const VorHierarchy* node) -> VorHierarchy* {
        const _VorAssembly* const assembly = assemblyAt(node);
        if (!seen.insert(assembly).second) return nullptr;
        open.emplace_back(assembly, 0);
        return assembly->childIndex().find(link);
    };
    for (const auto type : searchOrder) {
        const auto nodes = NodesById::all().find(type, link.referenceId(type), top);
        if (nodes && nodes->empty()) continue;
        VorHierarchy* found = enter(nodes && nodes->size() == 1 ? parentOf(nodes->front()) : &top);
        while (!found && !open.empty())
            if (auto& [assembly, next] = open.back(); next < assembly->children().size())
                found = enter(static_cast<VorHierarchy*>(assembly->children().begin()[next++]));
            else
                open.pop_back();
        if (found) return found;
    }
    return nullptr;
}

/// A renamed child goes by its number alone, where nothing in the product has the name and id any more.
VorHierarchy* findRenamed(const _VorReferenceLink& link, const _VorAssembly& parent) {
    constexpr auto byName = VorHierarchy::VorITEM_REFID_NAME;
    VorHierarchy* const child = parent.childIndex().findByNumber(link);
    if (!child || LoadState::anyUnreadAround(*child)) return nullptr;
    const JtString& said = link.referenceId(byName);
    const auto nodes = NodesById::all().find(byName, said, *_VorHierarchy::cast(child)->getRoot());
    const auto isMeant = [name = withoutVersion(said)](VorHierarchy* node) {
        return withoutVersion(idInPath(*node, byName)) == name;
    };
    return nodes && std::ranges::none_of(*nodes, isMeant) ? child : nullptr;
}

/// Whether the rest of a way lies in a file that was not read, or is hidden. What it has so far is sure.
bool endsUnread(const NodeWay& way) {
    const _VorUnitHierarchy* unit = way.empty() ? nullptr : _VorUnitHierarchy::cast(placedAt(way.back()));
    return unit && (unit->loadState().isUnread() || isLayerPlaceholder(placedAt(way.back())));
}

/// Where a path begins whose first node is no child of the start: at that when it stands around the start,
/// else at the last assembly around both. Another place of the start itself is a neighbour.
const VorHierarchy* beginOf(const _VorReference& path, VorHierarchy& start) {
    VorHierarchy& first = *path.link(0).node();
    const NodeWay toStart = wayDownTo(start), toFirst = wayDownTo(first);
    const bool isOtherPlace = path.numLinks() == 1 && &first != &start && placedAt(&first) == &start;
    if (!isOtherPlace && std::ranges::find(toStart, placedAt(&first), placedAt) != toStart.end())
        return &first;
    const auto end = std::ranges::mismatch(toStart, toFirst).in2;
    return end == toFirst.begin() || end == toFirst.end() ? &first : placedAt(*(end - 1));
}

enum Found { nothing, unread, whole };
/// The first link means the start itself, or a child of it. Others are found further down as far as the reach
/// goes. The furthest way of all tries is kept.
Found follow(_VorReference& path, VorHierarchy& start, Reach reach, bool fromItself,
             NodeWay* furthest = nullptr) {
    const _VorReferenceLink& first = path.link(0);
    const bool knowsStart = first.node() && first.context() != _VorReferenceLink::noNode;
    const bool isAbove = first.node() && parentOf(first.node()) != placedAt(&start);
    NodeWay way;
    for (int i = 0; i < path.numLinks(); ++i) {
        const _VorReferenceLink& link = path.link(i);
        const _VorAssembly* const parent = assemblyAt(way.empty() ? &start : way.back());
        VorHierarchy* node = link.node();
        if (!node && i == 0 && fromItself) node = &start;
        if (!node && parent) node = parent->childIndex().find(link);
        if (!node && parent && i > 0 && reach >= Reach::all) node = findRenamed(link, *parent);
        if (!node && parent && (reach == Reach::anywhere || (reach == Reach::below && i == 0)))
            node = findBelow(link, *parent);
        if (!node) break;
        way.push_back(node);
    }
    const bool isWhole = int(way.size()) == path.numLinks();
    if (furthest && way.size() > furthest->size()) *furthest = way;
    if (!isWhole && !endsUnread(way)) return nothing;
    for (std::size_t i = 0; i < way.size(); ++i) path.link(int(i)).setNode(way[i]);
    if (isWhole && !knowsStart)
        path.link(0).setContext(fromItself || reach == Reach::anywhere ? way.front()
                                : isAbove                              ? beginOf(path, start)
                                                                       : placedAt(&start));
    return isWhole ? whole : unread;
}

/// Whether no assembly above it stands at several places, or has a copy: those have the same ids. What is
/// around the start too doesn't count.
bool standsOnce(const VorHierarchy& node, const VorHierarchy& top, VorHierarchy& start) {
    const NodeWay toStart = wayDownTo(start);
    for (VorHierarchy* above = parentOf(&node); above && parentOf(above); above = parentOf(above)) {
        if (std::ranges::find(toStart, above, placedAt) != toStart.end()) break;
        const auto places = NodesById::all().find(VorHierarchy::VorITEM_REFID_NAME,
                                                  _VorHierarchy::cast(above)->_getJtFullName(), top);
        if (!places || std::ranges::count_if(*places, assemblyAt) > 1 ||
            !_VorUnitHierarchy::cast(above)->instances().empty())
            return false;
    }
    return true;
}

VorHierarchy* findByLastingId(const _VorReferenceLink& link, VorHierarchy& start, ChildIndex::Type& type) {
    const VorHierarchy& top = *_VorHierarchy::cast(&start)->getRoot();
    for (const auto each : lastingIds) {
        const JtString& id = link.referenceId(type = each);
        if (id.empty() || isMereNumber(id)) continue;
        const auto nodes = NodesById::all().find(type, id, top);
        if (nodes && nodes->size() == 1 && mayHaveName(link, *nodes->front()) &&
            standsOnce(*nodes->front(), top, start))
            return nodes->front();
    }
    return nullptr;
}

/// Whether an assembly that the path names is gone, and what has the id of its last link stands in another
/// one like it, not where that stood.
bool isInLikeAssembly(const _VorReference& path, VorHierarchy& found, ChildIndex::Type type, NodeWay known,
                      VorHierarchy& start) {
    while (!known.empty() && !mayHaveName(path.link(int(known.size()) - 1), *known.back())) known.pop_back();
    NodeWay way = wayDownTo(found);
    int last = path.numLinks() - 1;
    for (way.pop_back(); last > 0 && !way.empty() && names(path.link(last - 1), *way.back()); --last)
        way.pop_back(); // it came along
    const NodeWay toKnown = wayDownTo(known.empty() ? start : *known.back());
    if (way.empty() || std::ranges::find(toKnown, placedAt(way.back()), placedAt) != toKnown.end())
        return false;
    for (int i = int(known.size()); i < last; ++i) {
        const JtString& id = path.link(i).referenceId(type);
        const auto nodes = NodesById::all().find(type, id, *_VorHierarchy::cast(&start)->getRoot());
        if (!id.empty() && !isMereNumber(id) && nodes && nodes->empty()) return true;
    }
    return false;
}

/// Whether what survives a clone of the structure begins with the second link: then the first is the start.
bool beginsAtClone(const _VorReference& path) {
    constexpr auto clone = VorHierarchy::VorINST_CLONE_PDM;
    return path.numLinks() > 1 && path.link(0).referenceId(clone).empty() &&
           !path.link(1).referenceId(clone).empty();
}

bool leadsThroughDeleted(const _VorReference& path) {
    for (int i = 0; i < path.numLinks(); ++i)
        if (path.link(i).isDead()) return true;
    return false;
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
    if (path.numLinks() == 0 || leadsThroughDeleted(path)) return false;
    const Reach nearby = std::min(reach, Reach::all);
    NodeWay furthest;
    const Found below = follow(path, start, nearby, false, &furthest);
    if (below || reach == Reach::child) return below == whole;
    if (names(path.link(0), start))
        if (const Found found = follow(path, start, nearby, true, &furthest)) return found == whole;
    const JtString name = path.link(0).referenceId(VorHierarchy::VorITEM_REFID_NAME);
    for (VorHierarchy* above : findAbove(start, name))
        if (const Found found = follow(path, *above, nearby, true, &furthest)) return found == whole;
    if (reach == Reach::straight || LoadState::anyUnreadAround(start)) return false;
    ChildIndex::Type type{};
    if (VorHierarchy* const moved = findByLastingId(path.link(path.numLinks() - 1), start, type)) {
        if (isInLikeAssembly(path, *moved, type, furthest, start)) return false;
        setNodes(path, wayDownTo(*moved));
        path.link(0).setContext(path.link(0).node());
        return true;
    }
    if (nearby == reach || path.link(0).node()) return false;
    return (reach == Reach::anywhere && beginsAtClone(path) && follow(path, start, reach, true) == whole) ||
           follow(path, start, reach, false) == whole;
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
    if (path.impl()) leadFrom(start, *path._ensureImpl());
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
    return context && quill::find(*this, *context, quill::Reach::anywhere);
}
