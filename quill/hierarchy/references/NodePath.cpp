#include <quill/hierarchy/references/NodeWay.h>

#include <quill/core/entities/_IDCache.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/PathStarts.h>

#include <algorithm>
#include <optional>

namespace quill {

bool isCalled(const _VorReferenceLink& link, VorHierarchy& node) {
    const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(&node);
    return names(link, node, false) ||
           (unit && std::ranges::any_of(unit->instances(), [&](const _VorInstance* place) {
                return names(link, place->node(), false);
            }));
}

bool isFirstOfWhole(const VorHierarchy& place) {
    const _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(placedAt(&place));
    if (!unit || !unit->loadState().isPlacedBefore()) return placedAt(&place) == &place;
    const _VorInstance* const first = unit->loadState().placeBefore();
    return first && &first->node() == &place;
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
        else if (const _VorAssembly* parent = node ? nullptr : _VorAssembly::cast(placedAt(above))) {
            ChildIndex& children = parent->childIndex();
            node = children.find(step);
            if (!node && fit == Fit::likely && !step.isOrphan()) node = children.findLikely(step);
        }
        if (!node) break;
        way.push_back(node);
        above = node;
    }
    const bool isWhole = int(way.size()) == path.numLinks();
    if (!isWhole && !endsUnread(way)) return {};
    for (std::size_t i = 0; i < way.size(); ++i) path.link(int(i)).setNode(way[i]);
    if (isWhole && path.numLinks()) // one that is known may stand above the context
        path.link(0).setContext(standsAbove(*way.front(), context) ? way.front() : placedAt(&context));
    return isWhole;
}

} // namespace

bool resolveStraight(_VorReference& path, VorHierarchy& context, Fit fit) {
    if (const auto isResolved = resolveFrom(path, context, false, fit)) return *isResolved;
    return (path.link(0).node() || names(path.link(0), context)) &&
           resolveFrom(path, context, true, fit).value_or(false);
}

std::optional<bool> resolveFromFirst(_VorReference& path, Fit fit) {
    return resolveFrom(path, *path.link(0).node(), true, fit);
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
            return cache && !cache->isShared(block.nameText(), *block.knownNumber()) ? above : nullptr;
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
    enum KnownBy { itsName, itsNameInFile, anyOfItsPlaces, itsNameInOwnFile };
    if (VorHierarchy* only = findOnlyOneAbove(context, name);
        only && names(first, *only, false) && resolveFrom(path, *only, true, fit).value_or(false))
        return true;
    const std::vector<NodeByName> starts = findAbove(context, name);
    const auto isMeant = [&](VorHierarchy& place, KnownBy known) {
        return known == itsNameInOwnFile ? _VorHierarchy::cast(&place)->nameInOwnFile() == name
                                         : names(first, place, known != itsName);
    };
    for (const KnownBy known : {itsName, itsNameInFile, anyOfItsPlaces, itsNameInOwnFile})
        for (const auto& [start, place, distance] : starts)
            if ((start != &context || (orFromContext && known >= anyOfItsPlaces)) &&
                (place == start || known == anyOfItsPlaces) && isMeant(*place, known) &&
                resolveFrom(path, *place, true, fit).value_or(false))
                return true;
    return false;
}

bool resolveByNames(_VorReference& path, VorHierarchy& context) {
    return resolveStraight(path, context) || resolveFromAbove(path, context, true);
}

bool resolveWhole(_VorReference& path, VorHierarchy& context) {
    const std::optional<bool> isResolved = resolveFromNoted(path, context);
    return isResolved ? *isResolved : resolveByNames(path, context);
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

} // namespace quill
