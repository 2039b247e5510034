#include <quill/import/structure/FilesOfModel.h>

#include <quill/hierarchy/nodes/KnownFiles.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/hierarchy/references/NodeIndex.h>
#include <quill/import/structure/NodeTable.h>
#include <quill/tarn/storage/JtPartition.h>

#include <unordered_set>

namespace quill {

FilesOfModel& FilesOfModel::of(VorHierarchy& root) {
    static FilesOfModel last;
    if (last._root != &root || last._numMoves != numFileMoves) {
        last._nodes.clear();
        last._copies.clear();
        std::unordered_set<const VorHierarchy*> seen;
        for (VorHierarchy* model = &root; model && seen.insert(model).second; model = modelLeftBy(*model))
            last.add(*model);
        if (VorHierarchy* const node = joiningNode()) last.add(*node);
        last._root = &root;
        last._numMoves = numFileMoves;
    }
    return last;
}

// What only instances place now, since its first place has gone, belongs to the model too.
void FilesOfModel::add(VorHierarchy& top) {
    const VorHierarchy* const root = _VorHierarchy::cast(&top)->getRoot();
    std::unordered_set<const VorHierarchy*> outside;
    for (std::vector<VorHierarchy*> open{&top}; !open.empty();) {
        VorHierarchy* const node = open.back();
        open.pop_back();
        if (const _VorInstance* instance = _VorInstance::cast(node)) {
            VorHierarchy* const original = instance->originalNode();
            if (original && _VorHierarchy::cast(original)->getRoot() != root &&
                outside.insert(original).second)
                open.push_back(original);
            continue;
        }
        if (const _VorAssembly* assembly = _VorAssembly::cast(node))
            for (VorEntity* child : assembly->children()) open.push_back(static_cast<VorHierarchy*>(child));
        const _VorHierarchy& block = *_VorHierarchy::cast(node);
        if (const auto* file = Jt::as<JtFSStorageLocation>(block.source().get()))
            _nodes[file->place()].push_back(node);
        if (const JtString& mark = block.units()->loadState().copyMark(); !mark.empty())
            _copies[mark].push_back(node);
    }
}

void FilesOfModel::addBelow(VorHierarchy& node, int firstNew) {
    const Entities& children = _VorAssembly::cast(&node)->children();
    for (int i = firstNew; i < children.size(); ++i) add(*static_cast<VorHierarchy*>(children.begin()[i]));
    _numMoves = numFileMoves;
}

VorHierarchy* FilesOfModel::find(const JtNode& reference, bool isPart, std::size_t import) const {
    const auto findIn = [import](const auto& nodes, const auto& key, const auto& isWanted) -> VorHierarchy* {
        const auto known = nodes.find(key);
        if (known == nodes.end()) return nullptr;
        for (VorHierarchy* node : known->second)
            if (isWanted(node) && shareNodes(import, importOf(*_VorHierarchy::cast(node)))) return node;
        return nullptr;
    };
    const auto isAny = [](const VorHierarchy*) { return true; };
    const auto isOfKind = [isPart](VorHierarchy* node) { return bool(_VorPart::cast(node)) == isPart; };
    VorHierarchy* const copy = _copies.empty() ? nullptr : findIn(_copies, copyMarkOf(reference), isAny);
    return copy ? copy : findIn(_nodes, placeOfReference(reference), isOfKind);
}

} // namespace quill
