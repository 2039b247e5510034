/*
 * Lists the strings by which paths that end too early and the nodes that may lead them on are
 * matched. Paths are filed under what soughtIds or idsOnTheWay give, and idsAtAllPlaces gives what
 * to take out when a node turns up. One string in common is enough, so both sides list each form
 * that a name may have.
 */
#include <quill/hierarchy/references/SoughtNodes.h>

#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <algorithm>
#include <iterator>

namespace quill {

static std::vector<JtString> idsOf(const _VorReferenceLink& link) {
    std::vector<JtString> ids;
    for (const auto type : searchOrder) {
        const JtString& id = link.referenceId(type);
        if (id.empty()) continue;
        // A name "Bolt;12" goes in whole and as "Bolt", which also meets a node that has no number
        // yet.
        ids.push_back(id);
        // A node gets its number only once somebody asks for it.
        if (const int number = id.findLast(';'); type == VorHierarchy::VorITEM_REFID_NAME && number > 0)
            ids.push_back(id.part(0, number));
    }
    // Never an empty list: a link without identifiers is filed under the empty one, which
    // idsAtAllPlaces has first.
    if (ids.empty()) ids.emplace_back();
    return ids;
}

std::vector<JtString> soughtIds(const _VorReference& path) {
    return path.numLinks() ? idsOf(path.link(path.numLinks() - 1)) : std::vector<JtString>(1);
}

std::vector<JtString> idsOnTheWay(const _VorReference& path) {
    std::vector<JtString> ids;
    for (int i = 0; i < path.numLinks(); ++i) std::ranges::move(idsOf(path.link(i)), std::back_inserter(ids));
    return ids;
}

std::vector<JtString> idsAtAllPlaces(VorHierarchy& node) {
    std::vector<JtString> ids(1);
    const auto add = [&](VorHierarchy& place) {
        _VorHierarchy& block = *_VorHierarchy::cast(&place);
        // Without a known number the name is composed here, as asking for the identifier would
        // give the node one.
        for (const auto type : searchOrder)
            if (type == VorHierarchy::VorITEM_REFID_NAME && !block.knownNumber())
                block.composeJtName(ids.emplace_back());
            else if (const JtString& id = block._getReferenceId(type); !id.empty())
                ids.push_back(id);
        if (const JtString& inFile = block.getJtNameProperty(); !inFile.empty()) ids.push_back(inFile);
    };
    add(node);
    if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(&node))
        for (_VorInstance* place : unit->instances()) add(place->node());
    return ids;
}

} // namespace quill
