/*
 * Keeps references alive when another node takes the place of a child. referencesThrough gathers
 * them while the old node still stands there, as it looks for that place on their ways; lead then
 * puts the new node into each and follows the remaining names down from it. The list holds bare
 * pointers, so the paths have to outlive the time between the two calls.
 */
#include <quill/hierarchy/references/Heirs.h>

#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/NodePath.h>

#include <algorithm>
#include <unordered_set>

namespace quill {

// The context is a number that may belong to an instance or to the assembly placed there, so both
// are compared.
static bool beginsInside(const _VorReference& path, const NodeWay& wayFromPlace) {
    const long start = path.link(0).context();
    return start != _VorReferenceLink::noNode &&
           std::ranges::any_of(wayFromPlace, [&](const VorHierarchy* node) {
               return node->allocIndex() == start || placedAt(node)->allocIndex() == start;
           });
}

std::vector<_VorReference*> referencesThrough(VorHierarchy& place) {
    std::vector<_VorReference*> references;
    std::unordered_set<const void*> seen;
    for (std::vector<VorHierarchy*> open{&place}; !open.empty();) {
        VorHierarchy* const node = open.back();
        open.pop_back();
        for (_VorReference* path : _VorReferenceLink::referencesBy(*node)) {
            // One set of addresses serves paths and assemblies. An assembly placed twice is opened
            // once, yet each of its places is still asked for references.
            if (!seen.insert(path).second) continue;
            if (_VorReference now; findMoved(*path, now)) path->lead(now);
            if (const NodeWay way = wayThrough(place, *path); !way.empty() && !beginsInside(*path, way))
                references.push_back(path);
        }
        const _VorAssembly* const assembly = _VorAssembly::cast(placedAt(node));
        if (assembly && seen.insert(assembly).second)
            for (VorEntity* child : assembly->children()) open.push_back(static_cast<VorHierarchy*>(child));
    }
    return references;
}

void lead(const std::vector<_VorReference*>& references, const VorHierarchy& old, VorHierarchy& next) {
    for (_VorReference* path : references) {
        int i = 0;
        while (i < path->numLinks() && path->link(i).node() != &old) ++i;
        if (i == path->numLinks()) continue;
        path->link(i).setNode(&next);
        path->link(i).bringUpToDate();
        // With links A, old, B, C, link 1 gets the new node, B is sought among its children and C
        // among those of the B found. Without a B, links 2 and 3 keep only names and the null
        // child ends the loop.
        for (const VorHierarchy* at = &next; at && ++i < path->numLinks();) {
            _VorReferenceLink& link = path->link(i);
            const _VorAssembly* const assembly = _VorAssembly::cast(placedAt(at));
            VorHierarchy* const child = assembly ? assembly->childIndex().find(link) : nullptr;
            if (child)
                link.setNode(child), link.bringUpToDate();
            else
                for (int rest = i; rest < path->numLinks(); ++rest) path->link(rest).keepOnlyNames();
            at = child;
        }
    }
}

} // namespace quill
