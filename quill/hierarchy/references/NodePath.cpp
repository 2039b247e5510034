#include <quill/hierarchy/references/NodePath.h>

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>

#include <algorithm>
#include <optional>
#include <unordered_set>

namespace quill {
namespace {

VorHierarchy* parentOf(const VorHierarchy* node) { return _VorHierarchy::cast(node)->parentNode(); }

/// A file may have been put below other nodes since it was written, where its own top goes by another id. Or
/// a node above may have its former name by now.
enum class KnownBy { itsName, itsNameInFile, anyOfItsPlaces };

bool names(const _VorReferenceLink& link, VorHierarchy& node, KnownBy known = KnownBy::itsNameInFile) {
    _VorHierarchy& block = *_VorHierarchy::cast(&node);
    const JtString& inFile = block.getJtNameProperty();
    if (std::ranges::all_of(searchOrder, [&](_VorReferenceLink::RefIdType type) {
            const JtString& id = link.referenceId(type);
            return id.empty() || id == block._getReferenceId(type) ||
                   (known != KnownBy::itsName && type == VorHierarchy::VorITEM_REFID_NAME && id == inFile);
        }))
        return true;
    const _VorUnitHierarchy* unit =
        known == KnownBy::anyOfItsPlaces ? _VorUnitHierarchy::cast(&node) : nullptr;
    return unit && std::ranges::any_of(unit->instances(), [&](const _VorInstance* instance) {
               return names(link, instance->node());
           });
}

// Of all trees that a node stands in, through instances too
void collectRoots(const VorHierarchy& node, std::vector<const VorHierarchy*>& roots) {
    const VorHierarchy* root = _VorHierarchy::cast(&node)->getRoot();
    if (std::ranges::count(roots, root)) return;
    roots.push_back(root);
    if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(root))
        for (const _VorInstance* instance : unit->instances()) collectRoots(instance->node(), roots);
}

bool haveCommonRoot(const VorHierarchy& a, const VorHierarchy& b) {
    if (_VorHierarchy::cast(&a)->getRoot() == _VorHierarchy::cast(&b)->getRoot()) return true;
    std::vector<const VorHierarchy*> ofA, ofB;
    collectRoots(a, ofA);
    collectRoots(b, ofB);
    return std::ranges::find_first_of(ofA, ofB) != ofA.end();
}

/// The assemblies above a node at all its places, the nearest first
std::vector<VorHierarchy*> assembliesAbove(const VorHierarchy& node) {
    std::vector<VorHierarchy*> above;
    std::unordered_set<const VorHierarchy*> seen{nullptr};
    const auto add = [&](const VorHierarchy& child) {
        if (VorHierarchy* parent = parentOf(&child); seen.insert(parent).second) above.push_back(parent);
    };
    const VorHierarchy* at = &node;
    for (std::size_t next = 0;; at = above[next++]) {
        add(*at);
        if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(at))
            for (const _VorInstance* instance : unit->instances()) add(instance->node());
        if (next == above.size()) return above;
    }
}

/// Whether a path from the context that starts with the name of an assembly could mean a child of it, or one
/// of the others.
bool hasNamesake(VorHierarchy& assembly, const VorHierarchy& context,
                 const std::vector<VorHierarchy*>& others) {
    _VorReferenceLink link;
    link.setReferenceId(VorHierarchy::VorITEM_REFID_NAME,
                        _VorHierarchy::cast(&assembly)->_getReferenceId(VorHierarchy::VorITEM_REFID_NAME));
    const _VorAssembly* start = _VorAssembly::cast(&context);
    return (start && start->childIndex().find(link)) || std::ranges::any_of(others, [&](VorHierarchy* each) {
               return each != &assembly && names(link, *each);
           });
}

/// Whether the path names another place of that assembly, or of one above it. What it leads to there is not
/// what the assembly has at its own place.
bool leadsToAnotherPlace(const _VorReference& path, const VorHierarchy& assembly) {
    for (const VorHierarchy* at = &assembly; parentOf(at); at = parentOf(at))
        for (int i = 0; i < path.numLinks(); ++i)
            if (VorHierarchy* node = path.link(i).node(); node && node != at && placedAt(node) == at)
                return true;
    return false;
}

/// Down from the context or, where the last node of the path lies elsewhere, from an assembly above, which
/// then comes first.
NodeWay wayNow(VorHierarchy& context, const _VorReference& path, bool toNamedPlace = true) {
    const auto wayDown = [&](const VorHierarchy& start) {
        return toNamedPlace && leadsToAnotherPlace(path, start) ? NodeWay() : wayFrom(start, path);
    };
    NodeWay way = wayDown(context);
    if (way.size() > 1 && (path.link(0).node() != &context || hasNamesake(context, context, {})))
        way.erase(way.begin());
    if (!way.empty()) return way;
    std::vector<VorHierarchy*> others;
    for (VorHierarchy* above = parentOf(&context); above; above = parentOf(above)) {
        NodeWay found = wayDown(*above);
        if (found.empty()) continue;
        way = std::move(found);
        if (others.empty()) (others = assembliesAbove(context)).push_back(&context);
        if (!hasNamesake(*above, context, others)) break;
    }
    return way.empty() && toNamedPlace ? wayNow(context, path, false) : way; // the place may be gone
}

bool leadsThrough(const _VorReference& path, const NodeWay& way) {
    if (path.numLinks() != int(way.size())) return false;
    for (int i = 0; i < path.numLinks(); ++i)
        if (path.link(i).node() != way[std::size_t(i)]) return false;
    return true;
}

// Whether some link doesn't name a child of the node before any more, or never did. One on the way may even
// be gone.
bool isMoved(const _VorReference& path) {
    const VorHierarchy* const context = path.numLinks() ? path.link(0).context() : nullptr;
    const VorHierarchy* above = context;
    for (int i = 0; i < path.numLinks(); ++i) {
        const VorHierarchy* node = path.link(i).node();
        if (!node) return context && path.link(path.numLinks() - 1).node();
        if (above && node != context && parentOf(node) != above) return true;
        above = placedAt(node);
    }
    return false;
}

/// Whether the rest of a way lies in a file that was not read. What it has so far is sure.
bool endsUnread(const NodeWay& way) {
    const _VorUnitHierarchy* unit = way.empty() ? nullptr : _VorUnitHierarchy::cast(placedAt(way.back()));
    return unit && unit->loadState().isUnread();
}

} // namespace

void setNodes(_VorReference& path, const NodeWay& way) {
    _VorReference now;
    for (VorHierarchy* node : way) {
        VorReferenceLink* link = nullptr;
        now.addLink(link);
        now.link(now.numLinks() - 1).setNode(node);
    }
    for (int i = path.numLinks(), j = now.numLinks(); i-- > 0 && j-- > 0;) {
        VorReferenceLink::VorAbsIdType type{};
        if (JtString id; path.link(i).node() == now.link(j).node() && path.link(i).getAbsoluteId(type, id))
            now.link(j).setAbsoluteId(type, id);
    }
    path = now;
}

namespace {

/// Undecided where another start may lead on. The first link names a child of the context, or the context by
/// what that is known by.
std::optional<bool> resolveFrom(_VorReference& path, VorHierarchy& context, std::optional<KnownBy> known) {
    NodeWay way;
    const VorHierarchy* above = known ? nullptr : &context;
    for (int i = 0; i < path.numLinks(); ++i) {
        const _VorReferenceLink& step = path.link(i);
        VorHierarchy* node = step.node();
        if (!node && !above)
            node = names(step, context, *known) ? &context : nullptr;
        else if (const _VorAssembly* parent = node ? nullptr : _VorAssembly::cast(placedAt(above)))
            node = parent->childIndex().find(step);
        if (!node) break;
        way.push_back(node);
        above = node;
    }
    const bool isWhole = int(way.size()) == path.numLinks();
    if (!isWhole && !endsUnread(way)) return {};
    for (std::size_t i = 0; i < way.size(); ++i) path.link(int(i)).setNode(way[i]);
    if (isWhole && path.numLinks()) path.link(0).setContext(&context);
    return isWhole;
}

} // namespace

bool resolveStraight(_VorReference& path, VorHierarchy& context) {
    for (const auto known : {std::optional<KnownBy>(), std::optional(KnownBy::itsNameInFile)})
        if (const auto isResolved = resolveFrom(path, context, known)) return *isResolved;
    return false;
}

bool startsAbove(const _VorReference& path, const VorHierarchy& context) {
    if (path.numLinks() == 0 || path.link(0).referenceId(VorHierarchy::VorITEM_REFID_NAME).empty())
        return false;
    return std::ranges::any_of(assembliesAbove(context),
                               [&](VorHierarchy* above) { return names(path.link(0), *above); });
}

bool resolveFromAbove(_VorReference& path, VorHierarchy& context, bool orFromContext) {
    if (path.numLinks() == 0 || path.link(0).referenceId(VorHierarchy::VorITEM_REFID_NAME).empty())
        return false;
    const auto leadsFrom = [&](VorHierarchy& start, KnownBy known) {
        return names(path.link(0), start, known) && resolveFrom(path, start, known).value_or(false);
    };
    const std::vector<VorHierarchy*> all = assembliesAbove(context);
    for (const KnownBy known : {KnownBy::itsName, KnownBy::itsNameInFile, KnownBy::anyOfItsPlaces}) {
        if (orFromContext && known == KnownBy::anyOfItsPlaces && leadsFrom(context, known)) return true;
        for (VorHierarchy* above : all)
            if (leadsFrom(*above, known)) return true;
    }
    return false;
}

NodeWay wayFrom(const VorHierarchy& context, const _VorReference& path) {
    int known = path.numLinks() - 1;
    if (known < 0 || !path.link(known).node()) return {};
    NodeWay way{path.link(known).node()};
    while (way.back() != &context) {
        VorHierarchy* above = parentOf(way.back());
        if (!above) return {};
        VorHierarchy* place = above;
        if (above != &context) {
            const auto& instances = _VorUnitHierarchy::cast(above)->instances();
            if (!parentOf(above) && instances.size() == 1) place = &instances[0]->node();
            for (int i = known; i-- > 0;)
                if (VorHierarchy* named = path.link(i).node(); named && placedAt(named) == above) {
                    place = named;
                    known = i;
                    break;
                }
        }
        way.push_back(place);
    }
    std::ranges::reverse(way);
    return way;
}

_VorReference wayTo(VorHierarchy& node) {
    _VorReference way;
    for (VorHierarchy* at = &node; at && (at == &node || parentOf(at)); at = parentOf(at)) {
        VorReferenceLink* link = nullptr;
        way.numLinks() ? way.insertLink(0, link) : way.addLink(link);
        way.link(0).setNode(at);
    }
    return way;
}

_VorReference wayTo(VorHierarchy& node, VorHierarchy& start) {
    _VorReference path = wayTo(node);
    if (const NodeWay way = wayNow(start, path); !way.empty()) setNodes(path, way);
    return path;
}

bool isLost(const _VorReference& path, VorHierarchy& context) {
    if (path.numLinks() == 0) return false;
    const _VorReferenceLink& last = path.link(path.numLinks() - 1);
    if (last.node() ? haveCommonRoot(*last.node(), context) : !last.isOrphan()) return false;
    JtString text;
    _VorReference read;
    return path.getPath(text, false) && read.setPath(text, false) && !resolveStraight(read, context);
}

JtString textFrom(VorHierarchy* start, const _VorReference& path) {
    if (start && isLost(path, *start)) return pathToNowhere();
    JtString text;
    if (const NodeWay way = start ? wayNow(*start, path) : NodeWay();
        !way.empty() && !leadsThrough(path, way)) {
        _VorReference now = path;
        setNodes(now, way);
        now.getPath(text, false);
    } else {
        path.getPath(text, false);
    }
    return text;
}

bool findMoved(const _VorReference& path, _VorReference& now) {
    if (!isMoved(path)) return false;
    const VorHierarchy *context = path.link(0).context(), *first = path.link(0).node();
    if (!context) context = parentOf(first) ? parentOf(first) : first;
    NodeWay way = wayFrom(*context, path);
    if (way.size() < 2) return false;
    if (first != context) way.erase(way.begin());
    now = path;
    setNodes(now, way);
    return true;
}

} // namespace quill
