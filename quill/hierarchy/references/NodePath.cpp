/*
 * Compares links with nodes, builds paths link by link and tells how far one is known. A link may
 * hold a node, have only identifiers, or have lost its node (isOrphan), and callers depend on
 * these three being kept apart.
 */
#include <quill/hierarchy/references/NodePath.h>

#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>

#include <algorithm>

namespace quill {

bool names(const _VorReferenceLink& link, VorHierarchy& node) {
    // An identifier that the link lacks doesn't count against the node, so a link without any fits
    // whatever node is asked.
    return std::ranges::all_of(searchOrder, [&](_VorReferenceLink::RefIdType type) {
        const JtString& id = link.referenceId(type);
        return id.empty() || id == idInPath(node, type);
    });
}

void setNodes(_VorReference& path, const NodeWay& way) {
    _VorReference now;
    for (VorHierarchy* node : way) {
        VorReferenceLink* link = nullptr;
        now.addLink(link);
        now.link(now.numLinks() - 1).setNode(node);
    }
    // Paired from the end, as the beginnings may differ: links A, B, C against the way B, C match
    // C, then B, and A is dropped. The old links are still read here, so path is assigned last.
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

bool isOpen(const _VorReference& path) {
    const int last = path.numLinks() - 1;
    return last >= 0 && !path.link(last).node() && !path.link(last).isOrphan();
}

bool beginsKnown(const _VorReference& path) { return path.numLinks() && path.link(0).node(); }

const VorHierarchy* unreadEndOf(const _VorReference& path) {
    const VorHierarchy* last = nullptr;
    int known = 0;
    // Stops at the first link without a node. With nodes in two of three links, known is 2 and the
    // second one decides; a path known throughout, or not at all, gives null.
    for (; known < path.numLinks() && path.link(known).node(); ++known)
        last = placedAt(path.link(known).node());
    const _VorUnitHierarchy* const unit =
        last && known < path.numLinks() ? _VorUnitHierarchy::cast(last) : nullptr;
    return unit && (unit->loadState().isUnread() || isLayerPlaceholder(last)) ? last : nullptr;
}

// Written by getPath, so that leadsBeside can compare it with other texts.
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
