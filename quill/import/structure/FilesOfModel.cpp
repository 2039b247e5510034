/*
 * Finds the node that a model already has for a file reference or a marked copy. The constructor
 * gathers the tops of the model once, holds tests a node against them, and find puts that test to
 * candidates from the tables in NodesByFile, which aren't confined to one model. Tops that change
 * afterwards are not followed.
 */
#include <quill/import/structure/FilesOfModel.h>

#include <quill/hierarchy/nodes/KnownFiles.h>
#include <quill/hierarchy/nodes/NodesByFile.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/import/structure/NodeTable.h>

#include <algorithm>

namespace quill {

// Goes from a top to the model that it has left, and on from there. It stops at one that is in the
// set already, so a ring of such models ends too.
FilesOfModel::FilesOfModel(VorHierarchy& node) {
    const auto add = [this](const VorHierarchy* top) {
        while (top && _tops.insert(top).second) top = modelLeftBy(*top);
    };
    for (const VorHierarchy* root : rootsAbove(node)) add(root); // also where only instances place it
    for (const VorHierarchy* at = &node; at; at = _VorHierarchy::cast(at)->parentNode()) add(at);
    if (const VorHierarchy* const joining = joiningNode()) _tops.insert(joining);
}

/// What only instances place there, since its first place has gone, belongs to the model too.
bool FilesOfModel::holds(VorHierarchy& node) const {
    // The way up through the parents is tried first; the roots reached through instances are
    // gathered only when it finds nothing.
    for (const VorHierarchy* at = &node; at; at = _VorHierarchy::cast(at)->parentNode())
        if (_tops.contains(at)) return true;
    return std::ranges::any_of(rootsAbove(node),
                               [this](const VorHierarchy* root) { return _tops.contains(root); });
}

// A marked copy goes before the place of the file and may be of either kind, while a match by
// place must also agree in being a part or not. Either way the node has to share nodes with the
// given import and belong to this model.
VorHierarchy* FilesOfModel::find(const JtNode& reference, bool isPart, std::size_t import) const {
    const auto findIn = [&](const NodesByFile::Nodes& nodes, const auto& isWanted) -> VorHierarchy* {
        for (const auto& [number, node] : nodes)
            if (isWanted(node) && shareNodes(import, importOf(*_VorHierarchy::cast(node))) && holds(*node))
                return node;
        return nullptr;
    };
    const auto isAny = [](const VorHierarchy*) { return true; };
    const auto isOfKind = [isPart](const VorHierarchy* node) { return bool(_VorPart::cast(node)) == isPart; };
    const NodesByFile& all = NodesByFile::all();
    const JtString mark = copyMarkOf(reference);
    VorHierarchy* const copy = mark.empty() ? nullptr : findIn(all.copiesOf(mark), isAny);
    return copy ? copy : findIn(all.of(placeOfReference(reference)), isOfKind);
}

} // namespace quill
