/*
 * Opens files one after another, beginning with a given list, and turns their references round:
 * for a path or a copy mark it keeps the paths of the files that hold it. The constructor works
 * off a stack that filesIn refills, and leadingTo later climbs the finished map without opening
 * anything. Paths and marks are keys of the same map, so either can be asked for.
 */
#include <quill/import/structure/FileLinks.h>

#include <quill/core/CoreCalls.h>
#include <quill/hierarchy/nodes/LoadState.h>
#include <quill/import/structure/NodeName.h>
#include <quill/import/structure/NodeTable.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <iterator>
#include <utility>

namespace quill {

FileLinks::FileLinks(Files from) {
    std::unordered_set<std::string> seen;
    while (!from.empty()) {
        const Jt::SharedPtr<SourceFile> file = std::move(from.back());
        from.pop_back();
        if (seen.insert(file->path()).second) std::ranges::move(filesIn(*file), std::back_inserter(from));
    }
}

FileLinks::Files FileLinks::filesIn(const SourceFile& source) {
    Files next;
    Jt::SharedPtr<JtPartition> file;
    if (!source.place() || !openPartitionFromStorage(source.place(), nullptr, file)) return next;
    const auto note = [&](JtNode& node) {
        if (const JtString mark = copyMarkOf(node); !mark.empty())
            _above[mark.utf8()].push_back(source.path());
        const auto* const reference = Jt::as<JtPartition>(&node);
        if (!reference || reference == file.get() || !reference->storageLocation()) return true;
        const auto named = Jt::make<SourceFile>(reference->storageLocation());
        _above[named->path()].push_back(source.path());
        // The link to a part's file is kept, but the file isn't queued, so what lies below it
        // stays out of the map.
        if (NodeName(nameProperty(node)).kind != NodeName::part) next.push_back(named);
        return true;
    };
    Jt::forEachNode(*file, note, [&](const JtNode& node) {
        return &node == file.get() || !node.isA(JtPartition::classTypeID());
    });
    file->close();
    return next;
}

std::unordered_set<std::string> FileLinks::leadingTo(std::vector<std::string> files) const {
    std::unordered_set<std::string> leading;
    while (!files.empty()) {
        const auto above = _above.find(files.back());
        files.pop_back();
        if (above == _above.end()) continue;
        // A path is stacked when it is new, so files that name each other in a ring still come to
        // an end. If A holds B and B holds C, asking for C gives B and then A; C itself is in the
        // result when something leads back to it.
        for (const std::string& path : above->second)
            if (leading.insert(path).second) files.push_back(path);
    }
    return leading;
}

} // namespace quill
