#include <quill/hierarchy/references/NodeWay.h>

#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodesAbove.h>

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace quill {

VorHierarchy* firstAbove(const VorHierarchy* node) {
    VorHierarchy* const parent = parentOf(node);
    const _VorUnitHierarchy* unit = parent ? nullptr : _VorUnitHierarchy::cast(node);
    return unit && !unit->instances().empty() ? parentOf(&unit->instances()[0]->node()) : parent;
}

bool isPlaced(const VorHierarchy& node) {
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(&node);
    return parentOf(&node) || (unit && unit->firstPlaced());
}

bool standsAbove(VorHierarchy& node, VorHierarchy& context) {
    if (&node == &context) return true;
    if (parentOf(&node) == placedAt(&context)) return false; // as most do that are on a way down
    bool hasForked = false;
    for (const VorHierarchy* at = &context; at; at = firstAbove(at)) {
        if (at == placedAt(&node)) return true;
        const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(at);
        hasForked |= unit && !unit->instances().empty();
    }
    if (!hasForked) return false;
    const JtString& name = _VorHierarchy::cast(&node)->_getReferenceId(VorHierarchy::VorITEM_REFID_NAME);
    return std::ranges::any_of(findAbove(context, name),
                               [&](const NodeByName& each) { return each.place == &node; });
}

bool hasNamesake(VorHierarchy& assembly, VorHierarchy& context) {
    const JtString& name = _VorHierarchy::cast(&assembly)->_getReferenceId(VorHierarchy::VorITEM_REFID_NAME);
    _VorReferenceLink link;
    link.setReferenceId(VorHierarchy::VorITEM_REFID_NAME, name);
    const _VorAssembly* start = _VorAssembly::cast(&context);
    if (start && start->childIndex().find(link)) return true;
    return &assembly != &context &&
           std::ranges::any_of(findAbove(context, name), [&](const NodeByName& each) {
               return each.place == each.node && each.node != &assembly && names(link, *each.node);
           });
}

bool sharesName(VorHierarchy& node) {
    const JtString& name = _VorHierarchy::cast(&node)->_getReferenceId(VorHierarchy::VorITEM_REFID_NAME);
    return hasNamesake(node, node) || std::ranges::any_of(findAbove(node, name), [&](const NodeByName& each) {
               return each.node != &node;
           });
}

int findPlace(const _VorReference& path, const VorHierarchy& assembly, int before) {
    while (--before >= 0 && path.link(before).placed() != assembly.allocIndex()) {
    }
    return before;
}

int lastKnown(const _VorReference& path) {
    int last = path.numLinks() - 1;
    while (last >= 0 && !path.link(last).node() && !path.link(last).isOrphan()) --last;
    return last;
}

VorHierarchy* firstPlace(VorHierarchy& node, const VorHierarchy* lost) {
    const _VorUnitHierarchy* const unit =
        parentOf(&node) || &node == lost ? nullptr : _VorUnitHierarchy::cast(&node);
    _VorInstance* const first = unit ? unit->firstPlaced(lost) : nullptr;
    return first ? &first->node() : &node;
}

namespace {

/// Where the path begins around the context, the place that it names if that is an instance; else null.
/// Others may have the same path, like the holders of one material.
const VorHierarchy* placeAround(const _VorReference& path, VorHierarchy& context) {
    VorHierarchy* const first = path.numLinks() ? path.link(0).node() : nullptr;
    return first && placedAt(first) != first && path.link(0).context() == first->allocIndex() &&
                   standsAbove(*first, context)
               ? first
               : nullptr;
}

/// The highest assembly, from the context up, that the path names at another place. What it leads to there is
/// not what the assembly has at its own place. To the context itself, every place counts that is one of
/// several: which of them a file places first may change. Where the path begins around the context, whichever
/// place that goes by means what stands there.
const VorHierarchy* highestNamedElsewhere(const _VorReference& path, VorHierarchy& context) {
    std::unordered_set<const VorHierarchy*> placed;
    const bool isHere = endOf(path) == &context;
    for (int i = placeAround(path, context) ? 1 : 0; i < path.numLinks(); ++i) {
        const VorHierarchy* const node = path.link(i).node();
        const _VorUnitHierarchy* const unit = isHere && i > 0 ? _VorUnitHierarchy::cast(node) : nullptr;
        if (const VorHierarchy* const original = placedAt(node);
            original != node || (unit && !unit->instances().empty()))
            placed.insert(original);
    }
    const VorHierarchy* highest = nullptr;
    if (!placed.empty())
        for (const VorHierarchy *at = &context, *above; (above = firstAbove(at)); at = above)
            if (placed.contains(at)) highest = at;
    return highest;
}

/// The nodes from a start, which comes first, to the last node of the path, through the places that it names.
/// The start is the first on the way up for which the call answers true.
template <class F> NodeWay wayFromFirst(const _VorReference& path, F&& isStart) {
    int known = path.numLinks() - 1;
    if (known < 0 || !path.link(known).node()) return {};
    NodeWay way{path.link(known).node()};
    bool isWhole = isStart(*way.back());
    while (!isWhole) {
        VorHierarchy* above = parentOf(way.back());
        if (!above) return {};
        isWhole = isStart(*above);
        VorHierarchy* place = above;
        if (!isWhole) {
            place = firstPlace(*above);
            if (const int named = findPlace(path, *above, known); named >= 0) {
                place = path.link(named).node();
                known = named;
                if (!place) return {}; // it was deleted, and other places are others
            }
            isWhole = place != above && isStart(*place);
        }
        way.push_back(place);
    }
    std::ranges::reverse(way);
    return way;
}

/// The same through whatever place leads there, where the path names none: its last node may have moved to an
/// assembly that stands below the start as well as elsewhere.
template <class F> NodeWay wayFromAnyPlace(const _VorReference& path, F&& isStart) {
    const int last = path.numLinks() - 1;
    if (last < 0 || !path.link(last).node()) return {};
    std::unordered_map<const VorHierarchy*, VorHierarchy*> down; // from each assembly above
    std::vector<VorHierarchy*> open{path.link(last).node()};
    for (std::size_t i = 0; i < open.size(); ++i) {
        VorHierarchy* const above = parentOf(open[i]);
        if (!above || !down.emplace(above, open[i]).second) continue;
        if (isStart(*above)) {
            NodeWay way{above};
            while (way.back() != path.link(last).node()) way.push_back(down.at(placedAt(way.back())));
            return way;
        }
        if (const int named = findPlace(path, *above, last); named >= 0) {
            if (VorHierarchy* const place = path.link(named).node()) open.push_back(place);
            continue;
        }
        open.push_back(above);
        for (_VorInstance* place : _VorUnitHierarchy::cast(above)->instances())
            open.push_back(&place->node());
    }
    return {};
}

/// Whether the names along the way lead there from the context, though others above it may share them.
bool isTold(const NodeWay& way, VorHierarchy& context) {
    _VorReference path, read;
    setNodes(path, way);
    JtString text;
    return path.getPath(text, false) && read.setPath(text, false) && resolveByNames(read, context) &&
           endOf(read) == placedAt(way.back());
}

/// Down from the context or, where the last node of the path lies elsewhere, from an assembly above, which
/// then comes first.
NodeWay wayFromStart(VorHierarchy& context, const _VorReference& path, bool toNamedPlace = true) {
    if (path.numLinks() == 0 || !path.link(path.numLinks() - 1).node()) return {};
    const VorHierarchy* elsewhere = toNamedPlace ? highestNamedElsewhere(path, context) : nullptr;
    NodeWay way = elsewhere ? NodeWay() : wayFrom(context, path);
    // Below a place lies what stands there, but not that itself, which has another place.
    if (way.empty() && !elsewhere && placedAt(&context) != &context && endOf(path) != placedAt(&context))
        way = wayFrom(*placedAt(&context), path);
    if (way.size() > 1 && (path.link(0).node() != &context || sharesName(context))) way.erase(way.begin());
    if (!way.empty()) return way;
    std::unordered_set<const VorHierarchy*> starts;
    for (VorHierarchy* above = firstAbove(elsewhere ? elsewhere : &context); above; above = firstAbove(above))
        starts.insert(above);
    std::vector<const VorHierarchy*> mistakable;
    const VorHierarchy* const around = path.numLinks() == 1 ? placeAround(path, context) : nullptr;
    way = wayFromFirst(path, [&](VorHierarchy& at) {
        if (&at == around) return true; // it leads to that itself
        if (!starts.contains(&at)) return false;
        mistakable.push_back(&at);
        return !hasNamesake(at, context);
    });
    for (const VorHierarchy* start : way.empty() ? mistakable : std::vector<const VorHierarchy*>())
        if (way = wayFrom(*start, path); isTold(way, context)) break; // else from the highest
    if (!way.empty()) return way;
    if (toNamedPlace) return wayFromStart(context, path, false); // the place may be gone
    // What holds it may have lost its own place, and stand around the context only through instances.
    return wayFromFirst(
        path, [&](VorHierarchy& at) { return standsAbove(at, context) && !hasNamesake(at, context); });
}

} // namespace

/// The same, but no further up than the path begins where that is around the context, or where what holds it
/// has several places: the path doesn't say which, and in half a model any of them comes first. Names have to
/// lead on from there.
NodeWay wayNow(VorHierarchy& context, const _VorReference& path) {
    NodeWay way = wayFromStart(context, path);
    VorHierarchy* const first = way.size() < 2 ? nullptr : path.link(0).node();
    if (!first) return way;
    NodeWay named = wayFromFirst(path, [&](const VorHierarchy& at) { return &at == first; });
    if (named.empty() || named.size() >= way.size()) return way;
    const bool isAround = placedAt(first) == first && first != &context && standsAbove(*first, context);
    const bool hasOtherPlaces =
        std::any_of(way.begin(), way.end() - std::ptrdiff_t(named.size()), [](VorHierarchy* at) {
            return !_VorUnitHierarchy::cast(placedAt(at))->instances().empty();
        });
    return (isAround || hasOtherPlaces) && !hasNamesake(*first, context) && isTold(named, context) ? named
                                                                                                   : way;
}

bool leadsThrough(const _VorReference& path, const NodeWay& way) {
    if (path.numLinks() != int(way.size())) return false;
    for (int i = 0; i < path.numLinks(); ++i)
        if (path.link(i).node() != way[std::size_t(i)]) return false;
    return true;
}

bool isMoved(const _VorReference& path) {
    constexpr long none = _VorReferenceLink::noNode;
    const long context = path.numLinks() ? path.link(0).context() : none;
    long above = context;
    for (int i = 0; i < path.numLinks(); ++i) {
        const VorHierarchy* node = path.link(i).node();
        if (!node) return context != none && path.link(path.numLinks() - 1).node();
        if (above != none && node->allocIndex() != context &&
            _VorReferenceLink::numberOf(parentOf(node)) != above)
            return true;
        above = path.link(i).placed();
    }
    return false;
}

bool endsUnread(const NodeWay& way) {
    const _VorUnitHierarchy* unit = way.empty() ? nullptr : _VorUnitHierarchy::cast(placedAt(way.back()));
    return unit && unit->loadState().isUnread();
}

NodeWay wayFrom(const VorHierarchy& context, const _VorReference& path) {
    const auto isContext = [&](const VorHierarchy& at) { return &at == &context; };
    const NodeWay way = wayFromFirst(path, isContext);
    return way.empty() && isMoved(path) ? wayFromAnyPlace(path, isContext) : way;
}

NodeWay wayThrough(const VorHierarchy& place, const _VorReference& path) {
    int known = lastKnown(path);
    if (known < 0 || !path.link(known).node()) return {};
    NodeWay way{path.link(known).node()};
    while (way.back() != &place) {
        VorHierarchy* at = parentOf(way.back());
        if (!at) return {};
        const int named = findPlace(path, *at, known);
        at = named < 0 ? firstPlace(*at, &place) : path.link(known = named).node();
        if (!at) return {};
        way.push_back(at);
    }
    std::ranges::reverse(way);
    return way;
}

_VorReference wayTo(VorHierarchy& node) {
    NodeWay way{firstPlace(node)};
    while (VorHierarchy* const above = parentOf(way.back())) {
        if (!parentOf(firstPlace(*above))) break;
        way.push_back(firstPlace(*above));
    }
    std::ranges::reverse(way);
    _VorReference path;
    setNodes(path, way);
    return path;
}

_VorReference wayTo(VorHierarchy& node, VorHierarchy& start, const _VorReference& before) {
    NodeWay around, way = wayNow(start, before);
    for (VorHierarchy* above = &start; (above = firstAbove(above));) around.push_back(above);
    way.insert(way.begin(), &start);
    // Where it began above the start, that one may be nearer.
    const auto isUseless = [&](VorHierarchy* last) {
        return placedAt(last) != &node &&
               (!_VorAssembly::cast(placedAt(last)) || (way.size() == 2 && std::ranges::count(around, last)));
    };
    while (way.size() > 1 && isUseless(way.back())) way.pop_back();

    std::unordered_map<const VorHierarchy*, VorHierarchy*> down{{&node, nullptr}}; // from each assembly above
    std::vector<VorHierarchy*> open{&node};
    const auto rise = [&](VorHierarchy& place) {
        VorHierarchy* const above = parentOf(&place);
        if (above && down.emplace(above, &place).second) open.push_back(above);
    };
    for (std::size_t i = 0; i < open.size() && !down.contains(placedAt(way.back())); ++i) {
        rise(*open[i]);
        for (const _VorInstance* place : _VorUnitHierarchy::cast(open[i])->instances()) {
            if (down.contains(placedAt(way.back()))) break; // there may be thousands
            rise(place->node());
        }
    }
    while (!down.contains(placedAt(way.back())) || (way.size() > 1 && isUseless(way.back()))) {
        way.pop_back();
        if (!way.empty()) continue;
        const auto nearest =
            std::ranges::find_if(around, [&](VorHierarchy* at) { return down.contains(at); });
        if (nearest == around.end()) return wayTo(node); // in another tree
        way = {&start, *nearest};
        break;
    }
    while (VorHierarchy* const next = down[placedAt(way.back())]) way.push_back(next);
    way.erase(way.begin());
    _VorReference path;
    setNodes(path, way);
    return path;
}

bool findMoved(const _VorReference& path, _VorReference& now) {
    if (!isMoved(path)) return false;
    const VorHierarchy* const first = path.link(0).node();
    long context = path.link(0).context();
    if (context == _VorReferenceLink::noNode)
        context = (parentOf(first) ? parentOf(first) : first)->allocIndex();
    const auto isContext = [&](const VorHierarchy& at) { return at.allocIndex() == context; };
    NodeWay way = wayFromFirst(path, isContext);
    if (way.empty()) way = wayFromAnyPlace(path, isContext);
    if (way.size() == 1)
        way.clear(); // to the context itself
    else if (!way.empty() && _VorReferenceLink::numberOf(first) != context)
        way.erase(way.begin());
    // From further up, the path begins with the assembly where it starts.
    const VorHierarchy* above = first; // which may be gone
    while (way.empty() && above && (above = parentOf(above))) way = wayFrom(*above, path);
    if (way.empty() && first) way = wayFrom(*first, path); // it did so from the root
    if (way.empty() || leadsThrough(path, way)) return false;
    now = path;
    setNodes(now, way);
    return true;
}

} // namespace quill
