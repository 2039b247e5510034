#include <quill/hierarchy/references/NodePath.h>

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/entities/_IDCache.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/PathStarts.h>

#include <algorithm>
#include <optional>
#include <unordered_set>

namespace quill {
namespace {

VorHierarchy* parentOf(const VorHierarchy* node) { return _VorHierarchy::cast(node)->parentNode(); }

/// Above its first place, where it may only stand through instances.
VorHierarchy* firstAbove(const VorHierarchy* node) {
    VorHierarchy* const parent = parentOf(node);
    const _VorUnitHierarchy* unit = parent ? nullptr : _VorUnitHierarchy::cast(node);
    return unit && !unit->instances().empty() ? parentOf(&unit->instances()[0]->node()) : parent;
}

/// Whether the node has that name at any of its places.
bool isCalled(const _VorReferenceLink& link, VorHierarchy& node) {
    const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(&node);
    return names(link, node, false) ||
           (unit && std::ranges::any_of(unit->instances(), [&](const _VorInstance* place) {
                return names(link, place->node(), false);
            }));
}

/// Whether a path from the context that starts with the name of an assembly above could mean a child of the
/// context, the context itself, or another one above.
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

/// Whether a path that starts with the name of the node could begin with a child of it, or above it.
bool sharesName(VorHierarchy& node) {
    const JtString& name = _VorHierarchy::cast(&node)->_getReferenceId(VorHierarchy::VorITEM_REFID_NAME);
    return hasNamesake(node, node) || std::ranges::any_of(findAbove(node, name), [&](const NodeByName& each) {
               return each.node != &node;
           });
}

/// The highest assembly, from the context up, that the path names at another place. What it leads to there is
/// not what the assembly has at its own place. To the context itself, every place counts that is one of
/// several: which of them a file places first may change.
const VorHierarchy* highestNamedElsewhere(const _VorReference& path, const VorHierarchy& context) {
    std::unordered_set<const VorHierarchy*> placed;
    const bool isHere = endOf(path) == &context;
    for (int i = 0; i < path.numLinks(); ++i) {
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

/// The last link before that one which names a place of the assembly; -1 when none does.
int findPlace(const _VorReference& path, const VorHierarchy& assembly, int before) {
    while (--before >= 0 && path.link(before).placed() != assembly.allocIndex()) {
    }
    return before;
}

/// Whether the node of that link has left its place. A path may begin with a node that never had one.
bool hasLeft(const _VorReference& path, int link, const VorHierarchy& context) {
    const VorHierarchy* const node = path.link(link).node();
    if (parentOf(node) ||
        (link == 0 && placedAt(node) == node && path.link(0).left() == _VorReferenceLink::noNode))
        return false;
    const VorHierarchy* above = &context;
    while (above && above != node) above = parentOf(above);
    return !above;
}

/// Whether the last node went from another assembly than the path names. It may have had another name there.
bool wentFromElsewhere(const _VorReference& path) {
    const int last = path.numLinks() - 1;
    if (last == 0) return false;
    const VorHierarchy* const node = path.link(last).node();
    const long named = path.link(last - 1).placed();
    const long from = node && parentOf(node) ? parentOf(node)->allocIndex() : path.link(last).left();
    return named != _VorReferenceLink::noNode && from != _VorReferenceLink::noNode && from != named;
}

/// The last link of which the node is or was known; -1 when none is. What comes after it may still be found.
int lastKnown(const _VorReference& path) {
    int last = path.numLinks() - 1;
    while (last >= 0 && !path.link(last).node() && !path.link(last).isOrphan()) --last;
    return last;
}

/// Whether the path leads through a place that was deleted, though what stood there still stands elsewhere.
bool isPlaceLost(const _VorReference& path, int known, const VorHierarchy& context) {
    const VorHierarchy* at = path.link(known).node();
    while (const VorHierarchy* above = parentOf(at)) {
        const int named = findPlace(path, *above, known);
        at = named < 0 ? above : path.link(named).node();
        if (!at || (named >= 0 && hasLeft(path, named, context))) return true;
        if (named >= 0) known = named;
    }
    return false;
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
            const auto& instances = _VorUnitHierarchy::cast(above)->instances();
            const auto hasPlace = [](const _VorInstance* each) { return parentOf(&each->node()) != nullptr; };
            if (!parentOf(above))
                if (const auto at = std::ranges::find_if(instances, hasPlace); at != instances.end())
                    place = &(*at)->node();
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

bool resolveByNames(_VorReference& path, VorHierarchy& context);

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
    if (way.size() > 1 && (path.link(0).node() != &context || sharesName(context))) way.erase(way.begin());
    if (!way.empty()) return way;
    std::unordered_set<const VorHierarchy*> starts;
    for (VorHierarchy* above = firstAbove(elsewhere ? elsewhere : &context); above; above = firstAbove(above))
        starts.insert(above);
    std::vector<const VorHierarchy*> mistakable;
    way = wayFromFirst(path, [&](VorHierarchy& at) {
        if (!starts.contains(&at)) return false;
        mistakable.push_back(&at);
        return !hasNamesake(at, context);
    });
    for (const VorHierarchy* start : way.empty() ? mistakable : std::vector<const VorHierarchy*>())
        if (way = wayFrom(*start, path); isTold(way, context)) break;              // else from the highest
    return way.empty() && toNamedPlace ? wayFromStart(context, path, false) : way; // the place may be gone
}

/// The same, but no further up than the path begins where what holds that has several places: the path
/// doesn't say which, and in half a model any of them comes first. Names have to lead on from there.
NodeWay wayNow(VorHierarchy& context, const _VorReference& path) {
    NodeWay way = wayFromStart(context, path);
    VorHierarchy* const first = way.size() < 2 ? nullptr : path.link(0).node();
    if (!first) return way;
    NodeWay named = wayFromFirst(path, [&](const VorHierarchy& at) { return &at == first; });
    if (named.empty() || named.size() >= way.size()) return way;
    const bool hasOtherPlaces =
        std::any_of(way.begin(), way.end() - std::ptrdiff_t(named.size()), [](VorHierarchy* at) {
            return !_VorUnitHierarchy::cast(placedAt(at))->instances().empty();
        });
    return hasOtherPlaces && !hasNamesake(*first, context) && isTold(named, context) ? named : way;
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

bool names(const _VorReferenceLink& link, VorHierarchy& node, bool byNameInFile) {
    return std::ranges::all_of(searchOrder, [&](_VorReferenceLink::RefIdType type) {
        const JtString& id = link.referenceId(type);
        return id.empty() || id == idInPath(node, type) ||
               (byNameInFile && type == VorHierarchy::VorITEM_REFID_NAME &&
                id == _VorHierarchy::cast(&node)->getJtNameProperty());
    });
}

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

VorHierarchy* endOf(const _VorReference& path) {
    VorHierarchy* last = nullptr;
    return path.getLastLinkNode(last) ? placedAt(last) : nullptr;
}

namespace {

/// Undecided where another start may lead on. The first link names the context, or a child of it.
std::optional<bool> resolveFrom(_VorReference& path, VorHierarchy& context, bool fromItself, Fit fit) {
    NodeWay way;
    const VorHierarchy* above = &context;
    for (int i = 0; i < path.numLinks(); ++i) {
        const _VorReferenceLink& step = path.link(i);
        VorHierarchy* node = step.node();
        if (!node && step.isDead()) break;
        if (!node && i == 0 && fromItself)
            node = &context;
        else if (const _VorAssembly* parent = node ? nullptr : _VorAssembly::cast(placedAt(above)))
            node = fit == Fit::whole || step.isOrphan() ? parent->childIndex().find(step)
                                                        : parent->childIndex().findLikely(step);
        if (!node) break;
        way.push_back(node);
        above = node;
    }
    const bool isWhole = int(way.size()) == path.numLinks();
    if (!isWhole && !endsUnread(way)) return {};
    for (std::size_t i = 0; i < way.size(); ++i) path.link(int(i)).setNode(way[i]);
    if (isWhole && path.numLinks()) { // one that is known may stand above the context
        VorHierarchy* const first = way.front();
        const bool isHere = first == &context || parentOf(first) == placedAt(&context);
        path.link(0).setContext(isHere ? &context : first);
    }
    return isWhole;
}

} // namespace

bool resolveStraight(_VorReference& path, VorHierarchy& context, Fit fit) {
    if (const auto isResolved = resolveFrom(path, context, false, fit)) return *isResolved;
    return (path.link(0).node() || names(path.link(0), context)) &&
           resolveFrom(path, context, true, fit).value_or(false);
}

std::optional<bool> resolveFromFirst(_VorReference& path) {
    return resolveFrom(path, *path.link(0).node(), true, Fit::whole);
}

bool resolveFromChild(_VorReference& path, VorHierarchy& context) {
    return resolveFrom(path, context, false, Fit::whole).value_or(false);
}

bool resolveFromContext(_VorReference& path, VorHierarchy& context) {
    return path.numLinks() && isCalled(path.link(0), context) &&
           resolveFrom(path, context, true, Fit::whole).value_or(false);
}

bool startsAbove(const _VorReference& path, VorHierarchy& context) {
    if (path.numLinks() == 0) return false;
    const _VorReferenceLink& first = path.link(0);
    const JtString& name = first.referenceId(VorHierarchy::VorITEM_REFID_NAME);
    return !name.empty() && std::ranges::any_of(findAbove(context, name), [&](const NodeByName& each) {
        return each.place == each.node && each.node != &context && names(first, *each.node);
    });
}

namespace {

/// The assembly above the node that alone goes by the name, if it lies on the way through the first places.
/// Most paths begin at the root, which does: while a host builds a structure, that is all that is asked.
VorHierarchy* findOnlyOneAbove(const VorHierarchy& node, const JtString& name) {
    for (const VorHierarchy* at = &node;;) {
        VorHierarchy* const above = firstAbove(at);
        if (!above) return nullptr;
        _VorHierarchy& block = *_VorHierarchy::cast(above);
        if (block._getReferenceId(VorHierarchy::VorITEM_REFID_NAME) == name) {
            _IDCache* cache = _IDCache::instance();
            return cache && !cache->isShared(block.nameText(), *block.knownId()) ? above : nullptr;
        }
        at = above;
    }
}

} // namespace

bool resolveFromAbove(_VorReference& path, VorHierarchy& context, bool orFromContext, Fit fit) {
    if (path.numLinks() == 0) return false;
    const _VorReferenceLink& first = path.link(0);
    const JtString& name = first.referenceId(VorHierarchy::VorITEM_REFID_NAME);
    if (name.empty()) return false;
    // A file may have been put below other nodes since it was written, where its own top goes by another id.
    // Or a node above may have its former name by now. The path leads to the place that it names, which may
    // be another one of the context.
    enum KnownBy { itsName, itsNameInFile, anyOfItsPlaces };
    if (VorHierarchy* only = findOnlyOneAbove(context, name);
        only && names(first, *only, false) && resolveFrom(path, *only, true, fit).value_or(false))
        return true;
    const std::vector<NodeByName> starts = findAbove(context, name);
    for (const KnownBy known : {itsName, itsNameInFile, anyOfItsPlaces})
        for (const auto& [start, place, distance] : starts)
            if ((start != &context || (orFromContext && known == anyOfItsPlaces)) &&
                (place == start || known == anyOfItsPlaces) && names(first, *place, known != itsName) &&
                resolveFrom(path, *place, true, fit).value_or(false))
                return true;
    return false;
}

namespace {

bool resolveByNames(_VorReference& path, VorHierarchy& context) {
    return resolveStraight(path, context) || resolveFromAbove(path, context, true);
}

} // namespace

bool resolveWhole(_VorReference& path, VorHierarchy& context) {
    if (const std::optional<bool> isResolved = resolveFromNoted(path, context)) return *isResolved;
    return resolveByNames(path, context);
}

static bool resolveToItself(_VorReference& path, VorHierarchy& context) {
    if (path.numLinks() < 2 || beginsKnown(path) || !isNotedToItself(path, context) ||
        startsAbove(path, context))
        return false;
    setNodes(path, {&context});
    return true;
}

bool resolveSurely(_VorReference& path, VorHierarchy& context) {
    if (LoadState::anyUnreadAround(context)) return resolveWhole(path, context);
    return path.resolve(&context, nullptr) || resolveToItself(path, context);
}

NodeWay wayFrom(const VorHierarchy& context, const _VorReference& path) {
    return wayFromFirst(path, [&](const VorHierarchy& at) { return &at == &context; });
}

NodeWay wayThrough(const VorHierarchy& place, const _VorReference& path) {
    int known = lastKnown(path);
    if (known < 0 || !path.link(known).node()) return {};
    NodeWay way{path.link(known).node()};
    while (way.back() != &place) {
        VorHierarchy* at = parentOf(way.back());
        if (!at) return {};
        if (const int named = findPlace(path, *at, known); named >= 0) at = path.link(known = named).node();
        if (!at) return {};
        way.push_back(at);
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

/// Whether one of the nodes behind the last one known was destroyed.
static bool endsInGone(const _VorReference& path) {
    for (int i = path.numLinks(); i-- > 0 && !path.link(i).node();)
        if (path.link(i).isOrphan()) return true;
    return false;
}

bool leadsBeside(const _VorReference& path, VorHierarchy& owner, const VorHierarchy& node) {
    const auto liesBelow = [&](const VorHierarchy* at) {
        while (at && at != &node) at = parentOf(at);
        return at != nullptr;
    };
    if (_VorReference now; findNextEdition(path, owner, now)) return leadsBeside(now, owner, node);
    if (endsInGone(path)) {
        _VorReference now(path);
        leadPastGone(now, owner);
        return !endsInGone(now) && leadsBeside(now, owner, node);
    }
    int known = path.numLinks();
    while (known > 0 && !path.link(known - 1).node()) --known; // the rest may lie in a file that was not read
    if (known < path.numLinks()) {
        JtString text;
        return known ? !liesBelow(path.link(0).node())
                     : path.getPath(text, false) && !(text == pathToNowhere());
    }
    if (known == 0) return false;
    if (wayFrom(node, path).empty()) return true;
    const NodeWay way = wayNow(owner, path); // it begins above where a namesake could be meant
    return !way.empty() && !liesBelow(way.front());
}

bool isOpen(const _VorReference& path) {
    const int last = path.numLinks() - 1;
    return last >= 0 && !path.link(last).node() && !path.link(last).isOrphan();
}

bool beginsKnown(const _VorReference& path) { return path.numLinks() && path.link(0).node(); }

bool leadsIntoUnread(const _VorReference& path) {
    NodeWay known;
    for (int i = 0; isOpen(path) && path.link(i).node(); ++i) known.push_back(path.link(i).node());
    return endsUnread(known);
}

bool isSpelledNow(const JtString& text, const _VorReference& nodes) {
    _VorReference read;
    if (!read.setPath(text, false) || read.numLinks() != nodes.numLinks()) return false;
    for (int i = 0; i < read.numLinks(); ++i) {
        VorHierarchy* const node = nodes.link(i).node();
        if (node && !isCalled(read.link(i), *node)) return false; // of others the text is all that is known
    }
    return true;
}

static bool isGone(const _VorReference& path, int link, VorHierarchy& context) {
    VorHierarchy* const node = path.link(link).node();
    return node ? hasLeft(path, link, context) || !haveCommonRoot(*node, context)
                : path.link(link).isOrphan();
}

/// Whether its last node is gone, or stands only at other places than the path names. Of a path into a file
/// that was not read it is the last one known.
static bool isCutOff(const _VorReference& path, VorHierarchy& context) {
    const int last = lastKnown(path);
    return last >= 0 && (isGone(path, last, context) || isPlaceLost(path, last, context));
}

/// The path to what has been given the place that this one led to, or through.
static bool findHeir(const _VorReference& path, VorHierarchy& context, _VorReference& now) {
    for (const auto& heir : path.heirs()) {
        if (!isGone(path, heir->firstNew(), context)) continue; // it is back
        now = *heir;
        const VorHierarchy* const start = now.link(0).context();
        const bool isFound = !isOpen(now) || !beginsKnown(now) || resolveFromFirst(now).has_value();
        now.link(0).setContext(start);
        if ((isFound && !isCutOff(now, context)) || findHeir(*heir, context, now)) return true;
    }
    return false;
}

/// The same, or by their names what stands where nodes were that went without having been deleted.
static bool findNext(const _VorReference& path, VorHierarchy& context, _VorReference& now) {
    if (findHeir(path, context, now)) return true;
    if (!path.heirs().empty() || !path.link(path.numLinks() - 1).isOrphan() || wentFromElsewhere(path))
        return false;
    now = path; // the other nodes that it knows are the way
    return (placedAt(path.link(0).node()) == &context ? resolveFromContext(now, context)
                                                      : resolveFromChild(now, context)) &&
           !isCutOff(now, context);
}

bool isLost(const _VorReference& path, VorHierarchy& context) {
    _VorReference now;
    return !isOpen(path) && isCutOff(path, context) && !findNext(path, context, now);
}

/// By the names and places that its nodes have now
static JtString textNow(const _VorReference& path) {
    for (int i = 0; i < path.numLinks(); ++i) path.link(i).bringUpToDate();
    JtString text;
    path.getPath(text, false);
    return text;
}

/// Whether the path leads to the start itself, whose name would lead to a child, or to what is above one of
/// its places. It needs none there.
static bool isHere(const _VorReference& path, VorHierarchy& start) {
    VorHierarchy* last = nullptr;
    return path.getLastLinkNode(last) && last == &start && sharesName(start);
}

void append(_VorReference& to, const _VorReferenceLink& from, bool withNode) {
    VorReferenceLink* link = nullptr;
    to.addLink(link);
    _VorReferenceLink& added = to.link(to.numLinks() - 1);
    if (withNode && from.node()) return void(added.setNode(from.node()));
    for (const auto type : searchOrder)
        if (const JtString& id = from.referenceId(type); !id.empty()) added.setReferenceId(type, id);
}

/// A path into a file that was not read, as it begins from that node now. What it says of the rest stays.
static _VorReference openPathFrom(VorHierarchy& start, const _VorReference& path) {
    _VorReference now;
    int known = 0;
    for (; path.link(known).node(); ++known) append(now, path.link(known));
    const NodeWay way = wayNow(start, now);
    if (way.empty() || leadsThrough(now, way)) return path;
    setNodes(now, way);
    for (; known < path.numLinks(); ++known) append(now, path.link(known));
    return now;
}

static const VorHierarchy* rootOfFiles = nullptr;

TextsForFiles::TextsForFiles(const VorHierarchy& root) { rootOfFiles = &root; }
TextsForFiles::~TextsForFiles() { rootOfFiles = nullptr; }

/// What files know an assembly around the start by that has lost its own place; null for any other node.
static VorHierarchy* placeInFiles(VorHierarchy* node, VorHierarchy& start) {
    const _VorUnitHierarchy* const unit = node ? _VorUnitHierarchy::cast(node) : nullptr;
    if (!rootOfFiles || !unit || node == rootOfFiles || parentOf(node) || unit->instances().empty())
        return nullptr;
    const JtString& name = _VorHierarchy::cast(node)->_getReferenceId(VorHierarchy::VorITEM_REFID_NAME);
    if (std::ranges::none_of(findAbove(start, name),
                             [&](const NodeByName& each) { return each.node == node; }))
        return nullptr;
    VorHierarchy* any = nullptr;
    for (const _VorInstance* place : unit->instances()) {
        if (!place->parentNode()) continue;
        if (place->getRoot() == rootOfFiles) return &place->node();
        if (!any) any = &place->node();
    }
    return any;
}

JtString textFrom(VorHierarchy* start, const _VorReference& path) {
    if (start && isCutOff(path, *start)) {
        _VorReference now;
        if (findNext(path, *start, now)) return textFrom(start, now);
        if (!isOpen(path)) return pathToNowhere();
    }
    if (start && isHere(path, *start)) return {};
    _VorReference now;
    JtString text;
    if (start && isOpen(path) && beginsKnown(path)) {
        now = openPathFrom(*start, path);
        text = textNow(now);
    } else if (const NodeWay way = start ? wayNow(*start, path) : NodeWay();
               !way.empty() && !leadsThrough(path, way)) {
        now = path;
        setNodes(now, way);
        now.getPath(text, false);
    } else if (path.numLinks()) {
        const VorHierarchy* const context = path.link(0).context();
        if (!start) path.link(0).setContext(nullptr); // all nodes of the path, wherever it was resolved
        text = textNow(path);
        path.link(0).setContext(context);
        if (start && !findMoved(path, now)) now = path;
    }
    if (VorHierarchy* const place =
            start && now.numLinks() ? placeInFiles(now.link(0).node(), *start) : nullptr) {
        now.link(0).setContext(nullptr);
        now.link(0).setNode(place);
        text = textNow(now);
    }
    if (start) noteStart(*start, text, now);
    return text;
}

void leadPastGone(_VorReference& path, VorHierarchy& start) {
    if (!isCutOff(path, start)) return;
    _VorReference now;
    if (findNext(path, start, now))
        path._VorReference::operator=(now);
    else if (!isOpen(path))
        path.setPath(pathToNowhere(), false);
}

bool findNextEdition(const _VorReference& path, VorHierarchy& context, _VorReference& now) {
    return !path.heirs().empty() && isCutOff(path, context) && findHeir(path, context, now);
}

VorHierarchy* endFrom(VorHierarchy& start, const _VorReference& path) {
    _VorReference now;
    return endOf(findNextEdition(path, start, now) ? now : path);
}

bool followHeir(_VorReference& path, VorHierarchy& start) {
    _VorReference now;
    const bool hasHeir = findNextEdition(path, start, now);
    if (hasHeir) path.becomeHeir(now);
    return hasHeir;
}

bool followHeir(_VorReference& path) {
    return std::ranges::any_of(path.endsOfHeirs(), [&](VorHierarchy* end) {
        return parentOf(end) && followHeir(path, *_VorHierarchy::cast(end)->getRoot());
    });
}

void leadFrom(VorHierarchy& start, _VorReference& path) {
    if (path.numLinks() == 0) return;
    leadPastGone(path, start);
    if (!path.link(path.numLinks() - 1).node()) return;
    if (isHere(path, start)) return void(path._VorReference::clear());
    const VorHierarchy* const context = path.link(0).context();
    const VorHierarchy* above = &start;
    while (context && above && above != context) above = parentOf(above);
    VorHierarchy* const first = path.link(0).node();
    const bool isSure = first && (parentOf(first) == &start || !hasNamesake(*first, start));
    if (above && isSure && !isMoved(path)) return;
    if (const NodeWay way = wayNow(start, path); !way.empty()) setNodes(path, way);
}

JtString textOfPath(const VorReference& path, VorHierarchy* start) {
    if (!path.impl()) return {};
    const JtString text = textFrom(start, *path.impl());
    return text.empty() ? textNow(*path.impl()) : text;
}

bool findMoved(const _VorReference& path, _VorReference& now) {
    if (!isMoved(path)) return false;
    const VorHierarchy *context = path.link(0).context(), *first = path.link(0).node();
    if (!context) context = parentOf(first) ? parentOf(first) : first;
    NodeWay way = wayFrom(*context, path);
    if (way.size() == 1)
        way.clear(); // to the context itself
    else if (!way.empty() && first != context)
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
