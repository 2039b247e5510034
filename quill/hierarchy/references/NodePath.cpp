#include <quill/hierarchy/references/NodePath.h>

#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodesAbove.h>

#include <algorithm>

namespace quill {

bool isCalled(const _VorReferenceLink& link, VorHierarchy& node) {
    const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(&node);
    return names(link, node, false) ||
           (unit && std::ranges::any_of(unit->instances(), [&](const _VorInstance* place) {
                return names(link, place->node(), false);
            }));
}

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
    for (int i = path.numLinks(), j = now.numLinks(); i-- > 0 && j-- > 0;)
        if (path.link(i).node() == now.link(j).node()) now.link(j).keepWhatIsSaid(path.link(i));
    path = now;
}

void append(_VorReference& to, const _VorReferenceLink& from, bool withNode) {
    VorReferenceLink* link = nullptr;
    to.addLink(link);
    _VorReferenceLink& added = to.link(to.numLinks() - 1);
    if (withNode && from.node()) {
        added.setNode(from.node());
        return added.keepWhatIsSaid(from);
    }
    for (const auto type : searchOrder)
        if (const JtString& id = from.referenceId(type); !id.empty()) added.setReferenceId(type, id);
}

VorHierarchy* endOf(const _VorReference& path) {
    VorHierarchy* last = nullptr;
    return path.getLastLinkNode(last) ? placedAt(last) : nullptr;
}

namespace {

/// Whether the rest of a way lies in a file that was not read. What it has so far is sure.
bool endsUnread(const NodeWay& way) {
    const _VorUnitHierarchy* unit = way.empty() ? nullptr : _VorUnitHierarchy::cast(placedAt(way.back()));
    return unit && unit->loadState().isUnread();
}

enum Found { nothing, unread, whole };
/// The first link names the context, or a child of it.
Found resolveFrom(_VorReference& path, VorHierarchy& context, bool fromItself, Fit fit) {
    const bool knowsStart =
        path.numLinks() && path.link(0).node() && path.link(0).context() != _VorReferenceLink::noNode;
    NodeWay way;
    const VorHierarchy* above = &context;
    for (int i = 0; i < path.numLinks(); ++i) {
        const _VorReferenceLink& step = path.link(i);
        VorHierarchy* node = step.node();
        if (!node && step.isDead()) break;
        if (!node && i == 0 && fromItself) {
            node = &context;
        } else if (const _VorAssembly* parent = node ? nullptr : _VorAssembly::cast(placedAt(above))) {
            node = parent->childIndex().find(step);
            if (!node && fit == Fit::likely) node = parent->childIndex().findLikely(step);
        }
        if (!node) break;
        way.push_back(node);
        above = node;
    }
    const bool isWhole = int(way.size()) == path.numLinks();
    if (!isWhole && !endsUnread(way)) return nothing;
    for (std::size_t i = 0; i < way.size(); ++i) path.link(int(i)).setNode(way[i]);
    if (isWhole && path.numLinks() && !knowsStart) // its first node may stand above the context
        path.link(0).setContext(parentOf(way.front()) == placedAt(&context) ? placedAt(&context)
                                                                            : way.front());
    return isWhole ? whole : unread;
}

} // namespace

bool resolveStraight(_VorReference& path, VorHierarchy& context, Fit fit) {
    if (const Found found = resolveFrom(path, context, false, fit)) return found == whole;
    return (path.link(0).node() || names(path.link(0), context, false)) &&
           resolveFrom(path, context, true, fit) == whole;
}

bool resolveFromChild(_VorReference& path, VorHierarchy& context) {
    return resolveFrom(path, context, false, Fit::whole) == whole;
}

bool resolveFromContext(_VorReference& path, VorHierarchy& context) {
    return path.numLinks() && isCalled(path.link(0), context) &&
           resolveFrom(path, context, true, Fit::whole) == whole;
}

bool resolveFromAbove(_VorReference& path, VorHierarchy& context, Fit fit) {
    if (path.numLinks() == 0) return false;
    const JtString& name = path.link(0).referenceId(VorHierarchy::VorITEM_REFID_NAME);
    if (name.empty()) return false;
    const std::vector<NodeByName> above = findAbove(context, name);
    for (const bool isCalledSo : {true, false}) // or it was, in its file
        for (const NodeByName& each : above)
            if ((_VorHierarchy::cast(each.place)->_getReferenceId(VorHierarchy::VorITEM_REFID_NAME) ==
                 name) == isCalledSo &&
                resolveFrom(path, *each.place, true, fit) == whole)
                return true;
    return false;
}

bool resolveWhole(_VorReference& path, VorHierarchy& context) {
    return resolveStraight(path, context) || resolveFromAbove(path, context);
}

bool resolveSurely(_VorReference& path, VorHierarchy& context) {
    return LoadState::anyUnreadAround(context) ? resolveWhole(path, context)
                                               : path.resolve(&context, nullptr);
}

bool isOpen(const _VorReference& path) {
    const int last = path.numLinks() - 1;
    return last >= 0 && !path.link(last).node() && !path.link(last).isOrphan();
}

bool beginsKnown(const _VorReference& path) { return path.numLinks() && path.link(0).node(); }

const VorHierarchy* unreadEndOf(const _VorReference& path) {
    const VorHierarchy* last = nullptr;
    int known = 0;
    for (; known < path.numLinks() && path.link(known).node(); ++known)
        last = placedAt(path.link(known).node());
    const _VorUnitHierarchy* const unit =
        last && known < path.numLinks() ? _VorUnitHierarchy::cast(last) : nullptr;
    return unit && unit->loadState().isUnread() ? last : nullptr;
}

bool isSpelledNow(const JtString& text, const _VorReference& nodes) {
    _VorReference read;
    if (!read.setPath(text, false) || read.numLinks() != nodes.numLinks()) return false;
    for (int i = 0; i < read.numLinks(); ++i) {
        VorHierarchy* const node = nodes.link(i).node();
        if (node && !isCalled(read.link(i), *node)) return false;
        const auto isChanged = [&](auto type) {
            return !(nodes.link(i).idInText(type) == read.link(i).idInText(type));
        };
        if (!node && std::ranges::any_of(searchOrder, isChanged)) return false;
    }
    return true;
}

JtString pathToNowhere() {
    _VorReference path;
    VorReferenceLink* link = nullptr;
    path.addLink(link);
    path.link(0).setReferenceId(VorHierarchy::VorITEM_REFID_NAME, JtString(nameOfNone));
    JtString text;
    path.getPath(text, false);
    return text;
}

} // namespace quill
