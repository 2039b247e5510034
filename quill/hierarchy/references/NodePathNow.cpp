#include <quill/hierarchy/references/NodeWay.h>

#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/Heirs.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/PathStarts.h>

#include <algorithm>
#include <unordered_map>
#include <vector>

// What a path leads to after nodes have gone, and the text that says so.

namespace quill {
namespace {

const VorHierarchy* rootOfFiles = nullptr;

/// Whether what has left its own place still holds the context. An edition that only the host has doesn't,
/// where the context also stands elsewhere, or in a file of that.
bool isAround(VorHierarchy& node, VorHierarchy& context) {
    if (!standsAbove(node, context)) return false;
    if (rootOfFiles) return haveCommonRoot(node, *rootOfFiles);
    return isPlaced(node) || std::ranges::none_of(rootsAbove(context), [&](const VorHierarchy* root) {
               return root != &node && placedAt(root) == root && !isPlaced(*root);
           });
}

/// Whether the node of that link has left its place. A path may begin with a node that never had one.
bool hasLeft(const _VorReference& path, int link, const VorHierarchy& context) {
    VorHierarchy* const node = path.link(link).node();
    if (parentOf(node) ||
        (link == 0 && placedAt(node) == node && path.link(0).left() == _VorReferenceLink::noNode))
        return false;
    return placedAt(node) != node || (link > 0 && !isFirstOfWhole(*node)) ||
           !isAround(*node, _VorHierarchy::cast(&context)->node());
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

/// Whether the path leads through a place that was deleted, though what stood there still stands elsewhere.
bool isPlaceLost(const _VorReference& path, int known, const VorHierarchy& context) {
    const VorHierarchy* const end = path.link(known).node();
    const VorHierarchy* at = end;
    while (const VorHierarchy* above = parentOf(at)) {
        const int named = findPlace(path, *above, known);
        at = named < 0 ? above : path.link(named).node();
        if (!at || (named >= 0 && hasLeft(path, named, context))) return true;
        if (named >= 0) known = named;
    }
    if (haveCommonRoot(*at, context)) return false; // its end may stand elsewhere too
    VorHierarchy* around = parentOf(end); // within what holds both it leads on, wherever that stands
    while (around && !standsAbove(*around, *placedAt(&context))) around = parentOf(around);
    return !around;
}

bool isGone(const _VorReference& path, int link, VorHierarchy& context) {
    VorHierarchy* const node = path.link(link).node();
    return node ? hasLeft(path, link, context) || !haveCommonRoot(*node, context)
                : path.link(link).isOrphan();
}

/// Whether the node of that link is gone, or stands only at other places than the path names.
bool isCutOff(const _VorReference& path, int link, VorHierarchy& context) {
    return isGone(path, link, context) || isPlaceLost(path, link, context);
}

/// The same of its last node. Of a path into a file that was not read it is the last one known.
bool isCutOff(const _VorReference& path, VorHierarchy& context) {
    const int last = lastKnown(path);
    return last >= 0 && isCutOff(path, last, context);
}

/// Where a path begins around its owner, it goes on from the assembly itself once the place that it names has
/// gone: the host may still hold that.
bool findAssemblyAround(const _VorReference& path, VorHierarchy& context, _VorReference& now) {
    VorHierarchy* const first = path.link(0).node();
    if (!first || placedAt(first) == first || path.link(0).context() != first->allocIndex()) return false;
    now = path;
    now.link(0).setNode(placedAt(first));
    now.link(0).setContext(placedAt(first));
    return !isCutOff(now, context);
}

/// The same, or by their names what stands where nodes were that went without having been deleted.
bool findNext(const _VorReference& path, VorHierarchy& context, _VorReference& now) {
    if (findAssemblyAround(path, context, now)) return true;
    if (!path.link(path.numLinks() - 1).isOrphan() || wentFromElsewhere(path)) return false;
    now = path; // the other nodes that it knows are the way
    return (placedAt(path.link(0).node()) == &context ? resolveFromContext(now, context)
                                                      : resolveFromChild(now, context)) &&
           !isCutOff(now, context);
}

} // namespace

bool isLost(const _VorReference& path, VorHierarchy& context) {
    _VorReference now;
    return !isOpen(path) && isCutOff(path, context) && !findNext(path, context, now);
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
    return !way.empty() && (placedAt(way.front()) == &node || !liesBelow(way.front()));
}

namespace {

/// By the names and places that its nodes have now
JtString textNow(const _VorReference& path) {
    for (int i = 0; i < path.numLinks(); ++i) path.link(i).bringUpToDate();
    JtString text;
    path.getPath(text, false);
    return text;
}

/// Whether the path leads to the start itself, whose name would lead to a child, or to what is above one of
/// its places. It needs none there.
bool isHere(const _VorReference& path, VorHierarchy& start) {
    VorHierarchy* last = nullptr;
    return path.getLastLinkNode(last) && last == &start && sharesName(start);
}

/// A path into a file that was not read, as it begins from that node now. What it says of the rest stays.
_VorReference openPathFrom(VorHierarchy& start, const _VorReference& path) {
    _VorReference now;
    int known = 0;
    for (; path.link(known).node(); ++known) append(now, path.link(known));
    const NodeWay way = wayNow(start, now);
    if (way.empty() || leadsThrough(now, way)) return path;
    setNodes(now, way);
    for (; known < path.numLinks(); ++known) append(now, path.link(known));
    return now;
}

/// The place at which a reader of the files meets an assembly first, and the ranks on the way there
struct FirstPlace {
    std::vector<unsigned> order;
    VorHierarchy* place = nullptr; // none outside these files
};
std::unordered_map<const VorHierarchy*, FirstPlace> firstPlaces;

const FirstPlace& firstPlaceInFiles(VorHierarchy& assembly) {
    const auto [known, isNew] = firstPlaces.try_emplace(&assembly);
    if (!isNew) return known->second;
    FirstPlace first;
    if (&assembly == rootOfFiles) first.place = &assembly;
    const auto compare = [&](VorHierarchy& place) {
        VorHierarchy* const above = parentOf(&place);
        if (!above || first.place == rootOfFiles) return;
        const FirstPlace& around = firstPlaceInFiles(*above);
        if (!around.place) return;
        std::vector<unsigned> order = around.order;
        order.push_back(_VorHierarchy::cast(&place)->rank());
        if (!first.place || order < first.order) first = {std::move(order), &place};
    };
    compare(assembly);
    for (const _VorInstance* place : _VorUnitHierarchy::cast(&assembly)->instances()) compare(place->node());
    return firstPlaces[&assembly] = std::move(first);
}

} // namespace

TextsForFiles::TextsForFiles(const VorHierarchy& root) { rootOfFiles = &root; }

TextsForFiles::~TextsForFiles() {
    rootOfFiles = nullptr;
    firstPlaces.clear();
}

/// What files know an assembly around the start by, where that is not its own place; else null.
static VorHierarchy* placeInFiles(VorHierarchy* node, VorHierarchy& start) {
    const _VorUnitHierarchy* const unit = node ? _VorUnitHierarchy::cast(node) : nullptr;
    if (!rootOfFiles || !unit || node == rootOfFiles || unit->instances().empty()) return nullptr;
    const JtString& name = _VorHierarchy::cast(node)->_getReferenceId(VorHierarchy::VorITEM_REFID_NAME);
    if (std::ranges::none_of(findAbove(start, name),
                             [&](const NodeByName& each) { return each.node == node; }))
        return nullptr;
    if (VorHierarchy* const first = firstPlaceInFiles(*node).place) return first == node ? nullptr : first;
    _VorInstance* const place = parentOf(node) ? nullptr : unit->firstPlaced();
    return place ? &place->node() : nullptr;
}

/// Whether a path whose text begins with that node may mean what stands at its own place alone: it comes from
/// further up, or from half a model, where that place was the first.
static bool meansOwnPlace(const _VorReference& path, VorHierarchy& first, const VorHierarchy& start) {
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(&first);
    return parentOf(&first) && (path.link(0).node() != &first || LoadState::anyUnreadAround(start) ||
                                (unit && unit->loadState().isPlacedBefore()));
}

JtString textFrom(VorHierarchy* start, const _VorReference& path) {
    _VorReference now;
    return textFrom(start, path, now);
}

JtString textFrom(VorHierarchy* start, const _VorReference& path, _VorReference& now) {
    if (start && isCutOff(path, *start)) {
        if (_VorReference next; findNext(path, *start, next)) return textFrom(start, next, now);
        if (!isOpen(path)) return pathToNowhere();
    }
    if (start && isHere(path, *start)) return {};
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
        const long context = path.link(0).context();
        // Without a start: all nodes of the path, wherever it was resolved
        if (!start) path.link(0).setContext(_VorReferenceLink::noNode);
        text = textNow(path);
        path.link(0).setContext(context);
        if (start && !findMoved(path, now)) now = path;
    }
    VorHierarchy* const first = start && now.numLinks() ? now.link(0).node() : nullptr;
    if (VorHierarchy* const place =
            first && !meansOwnPlace(path, *first, *start) ? placeInFiles(first, *start) : nullptr) {
        now.link(0).setContext(_VorReferenceLink::noNode);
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

void leadFrom(VorHierarchy& start, _VorReference& path) {
    if (path.numLinks() == 0) return;
    leadPastGone(path, start);
    if (!path.link(path.numLinks() - 1).node()) return;
    if (isHere(path, start)) return void(path._VorReference::clear());
    const long context = path.link(0).context();
    const bool hasContext = context != _VorReferenceLink::noNode;
    VorHierarchy* const first = path.link(0).node();
    const bool isChild = first && parentOf(first) == &start;
    const VorHierarchy* above = &start;
    while (hasContext && above && above->allocIndex() != context) above = parentOf(above);
    while (!hasContext && !isChild && above && above != placedAt(first)) above = firstAbove(above);
    const bool isSure = isChild || (first && !hasNamesake(*first, start));
    if (above && isSure && !isMoved(path)) return;
    if (const NodeWay way = wayNow(start, path); !way.empty()) setNodes(path, way);
}

_VorReference pathFrom(VorHierarchy& start, const _VorReference& path) {
    _VorReference now = path;
    leadFrom(start, now);
    return now;
}

JtString textOfPath(const VorReference& path, VorHierarchy* start) {
    if (!path.impl()) return {};
    const JtString text = textFrom(start, *path.impl());
    return text.empty() ? textNow(*path.impl()) : text;
}

} // namespace quill
