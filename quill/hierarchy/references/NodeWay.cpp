/*
 * Works out where the nodes of a path stand now, and makes paths and texts from that. wayDown
 * climbs from the last known node to the root; wayNow, wayFrom, wayThrough and findMoved each cut
 * the part they need out of its result. wayNow also reads its own text back, to be sure that it
 * leads to the same end. leadFrom puts that way into a path, and textFrom writes out a copy led
 * like this. An empty way means that the end is unknown, gone or not reached from there.
 */
#include <quill/hierarchy/references/NodePath.h>

#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>

#include <algorithm>

// Where the nodes of paths lie now, and the texts that say so.

namespace quill {

VorHierarchy* firstPlace(VorHierarchy& node) {
    const _VorUnitHierarchy* const unit = parentOf(&node) ? nullptr : _VorUnitHierarchy::cast(&node);
    _VorInstance* const first = unit ? unit->firstPlaced() : nullptr;
    return first ? &first->node() : &node;
}

int lastKnown(const _VorReference& path) {
    // A link that has lost its node stops the search too. Of a link with a node, an orphan and one
    // with only names the result is 1, so callers still have to expect a null node there.
    int last = path.numLinks() - 1;
    while (last >= 0 && !path.link(last).node() && !path.link(last).isOrphan()) --last;
    return last;
}

NodeWay wayDownTo(VorHierarchy& node) {
    NodeWay way{firstPlace(node)};
    while (VorHierarchy* const above = parentOf(way.back())) way.push_back(firstPlace(*above));
    std::ranges::reverse(way);
    return way;
}

namespace {

/// The link before that one which names a place of the assembly; -1 when none does
int findPlace(const _VorReference& path, const VorHierarchy& assembly, int before) {
    // The condition does the stepping: with before at 3 it asks links 2, 1 and 0, never link 3
    // itself.
    while (--before >= 0 && path.link(before).placed() != assembly.allocIndex()) {
    }
    return before;
}

/// Whether the path begins at an assembly around its start. It means whatever place that has then.
bool beginsAround(const _VorReference& path, int link) {
    const VorHierarchy* const node = path.link(link).node();
    return link == 0 && node && placedAt(node) == node && path.link(0).context() == node->allocIndex();
}

/// The whole way to the last node of the path that is known: through the places that it names, else through
/// those around the start, else through the first ones. Empty when one of them was deleted.
NodeWay wayDown(const _VorReference& path, const NodeWay& toStart) {
    const auto placeAround = [&](VorHierarchy& assembly) {
        // The way to the start may hold an instance, so it is the assembly placed there that is
        // compared, and the instance that is returned.
        const auto around =
            std::ranges::find(toStart, &assembly, [](VorHierarchy* node) { return placedAt(node); });
        return around == toStart.end() ? firstPlace(assembly) : *around;
    };
    int known = lastKnown(path);
    VorHierarchy* at = known < 0 ? nullptr : path.link(known).node();
    if (at && beginsAround(path, known)) at = placeAround(*at);
    NodeWay way;
    while (at) {
        way.push_back(at);
        VorHierarchy* const above = parentOf(at);
        if (!above) {
            std::ranges::reverse(way);
            return way;
        }
        // Say link 0 is P, a place of assembly A in root R, and link 1 is Q, a child of A. From Q
        // the parent is A, which link 0 names, so P comes next; no link is left for R, which
        // stands for itself if it has no place. Reversed, the way is R, P, Q. As known only moves
        // up, links are used in their order, and one that names no parent on the way is passed
        // over.
        const int named = findPlace(path, *above, known);
        if (named >= 0) known = named;
        // A named link may have no node any more; the null ends the loop and the way is empty.
        at = named < 0 || beginsAround(path, named) ? placeAround(*above) : path.link(named).node();
    }
    return {};
}

/// What a reader finds from the context by the names along the way
VorHierarchy* findByText(const NodeWay& way, VorHierarchy& context) {
    _VorReference path, read;
    setNodes(path, way);
    JtString text;
    VorHierarchy* last = nullptr;
    // A text that can't be written, read or followed leaves last null, which wayNow takes as no
    // match.
    if (path.getPath(text, false) && read.setPath(text, false) && find(read, context))
        read.getLastLinkNode(last);
    return last;
}

} // namespace

NodeWay wayNow(VorHierarchy& context, const _VorReference& path) {
    const NodeWay toStart = wayDownTo(context), toEnd = wayDown(path, toStart);
    auto [start, first] = std::ranges::mismatch(toStart, toEnd);
    // The context lies on the way itself, so the text begins with its child: to R, A, S and R, A,
    // S, C the answer is C alone.
    if (start == toStart.end() && first != toEnd.end()) return {first, toEnd.end()};
    // Where the ways part, as R, A, S and R, A, B, C do, the first try is A, B, C, from the last
    // node they share. If the names lead elsewhere from S, R, A, B, C is tried. Ways without a
    // common root give nothing, as first is then at the beginning already.
    while (first != toEnd.begin()) { // up to where no namesake is taken for the first
        const NodeWay way(--first, toEnd.end());
        if (findByText(way, context) == way.back()) return way;
    }
    return {};
}

NodeWay wayFrom(const VorHierarchy& context, const _VorReference& path) {
    if (path.numLinks() == 0 || !path.link(path.numLinks() - 1).node()) return {};
    VorHierarchy& start = _VorHierarchy::cast(&context)->node();
    NodeWay way = wayDown(path, wayDownTo(start));
    const auto at = std::ranges::find_if(
        way, [&](const VorHierarchy* node) { return node == &start || placedAt(node) == &start; });
    // The way may hold an instance of the context; callers get the context itself in front, and
    // what lies above it is cut off.
    if (at == way.end()) return {};
    *at = &start;
    way.erase(way.begin(), at);
    return way;
}

NodeWay wayThrough(const VorHierarchy& place, const _VorReference& path) {
    const NodeWay way = wayDown(path, {});
    // If the place isn't on the way, find gives its end and the result is empty.
    return {std::ranges::find(way, &place), way.end()};
}

bool findMoved(const _VorReference& path, _VorReference& now) {
    constexpr long none = _VorReferenceLink::noNode;
    VorHierarchy *last = nullptr, *const first = path.numLinks() ? path.link(0).node() : nullptr;
    if (!path.getLastLinkNode(last)) return false;
    long start = path.link(0).context();
    if (start == none && first) start = (parentOf(first) ? parentOf(first) : first)->allocIndex();
    bool isMoved =
        !first || (first->allocIndex() != start && parentOf(first) && parentOf(first)->allocIndex() != start);
    // Each further link has to lie in what the link before it places. If C went from A into B,
    // which stands in A, the path A, C is found here and becomes A, B, C below.
    for (int i = 1; i < path.numLinks(); ++i) {
        const VorHierarchy* const node = path.link(i).node();
        isMoved |= !node || _VorReferenceLink::numberOf(parentOf(node)) != path.link(i - 1).placed();
    }
    if (!isMoved) return false;
    const NodeWay whole = wayDown(path, {});
    auto begin = std::ranges::find_if(whole, [&](const VorHierarchy* node) {
        return node->allocIndex() == start || placedAt(node)->allocIndex() == start;
    });
    // The way begins with a child of the start, unless the path began with the start itself or
    // nothing follows it.
    if (begin != whole.end() && begin + 1 != whole.end() && !(first && first->allocIndex() == start)) ++begin;
    for (const VorHierarchy* at = first; begin == whole.end() && at;
         at = parentOf(at)) // then from further up
        begin = std::ranges::find(whole, at);
    if (begin == whole.end()) return false;
    now = path;
    setNodes(now, {begin, whole.end()});
    return true;
}

void leadFrom(VorHierarchy& start, _VorReference& path) {
    const int known = lastKnown(path);
    if (known < 0) return;
    const NodeWay way = wayNow(start, path);
    if (way.empty()) return void(path.setPath(pathToNowhere(), false));
    _VorReference now;
    for (int i = 0; i <= known; ++i) append(now, path.link(i));
    setNodes(now, way);
    // setNodes has just rebuilt the links from the way alone, so those behind the last known node,
    // which have only names, have to be added after it.
    for (int i = known + 1; i < path.numLinks(); ++i) append(now, path.link(i));
    path._VorReference::operator=(now);
}

_VorReference pathFrom(VorHierarchy& start, const _VorReference& path) {
    _VorReference now = path;
    leadFrom(start, now);
    return now;
}

JtString textFrom(VorHierarchy* start, const _VorReference& path) {
    _VorReference now = start ? pathFrom(*start, path) : path;
    for (int i = 0; i < now.numLinks(); ++i) now.link(i).bringUpToDate();
    // Cleared in the copy only, as beginsAround and findMoved still need the context of the path
    // itself.
    if (now.numLinks()) now.link(0).setContext(_VorReferenceLink::noNode);
    JtString text;
    now.getPath(text, false);
    return text;
}

bool leadsBeside(const _VorReference& path, VorHierarchy& owner, const VorHierarchy& node) {
    if (path.numLinks() == 0) return false;
    if (lastKnown(path) < 0) {
        JtString text;
        return path.getPath(text, false) && !(text == pathToNowhere());
    }
    const NodeWay way = wayNow(owner, path);
    // Climbing begins at the parent of the first node, so a way that begins with the node itself
    // leads beside it, and one that begins with its child doesn't. An empty way starts at the node
    // and gives false.
    const VorHierarchy* at = way.empty() ? &node : parentOf(way.front());
    while (at && at != &node) at = parentOf(at);
    return !at;
}

} // namespace quill
