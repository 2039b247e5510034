#include <quill/import/structure/FileLinks.h>

#include <quill/core/CoreCalls.h>
#include <quill/hierarchy/nodes/LoadState.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/import/structure/NodeName.h>
#include <quill/import/structure/NodeTable.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <string_view>
#include <utility>

namespace quill {

void FileLinks::follow(const std::vector<_VorUnitHierarchy*>& unread) {
    Files files;
    for (const _VorUnitHierarchy* unit : unread) files.push_back(unit->loadState().file());
    follow(std::move(files));
}

void FileLinks::follow(Files from) {
    std::unordered_set<std::string_view> seen;
    while (!from.empty()) {
        const Jt::SharedPtr<SourceFile> file = std::move(from.back());
        from.pop_back();
        const auto [known, isNew] = _known.try_emplace(file->path());
        if (!seen.insert(known->first).second) continue;
        if (const auto stamp = stampOf(file->path()); isNew || known->second.stamp != stamp)
            known->second = {stamp, filesIn(*file)};
        from.insert(from.end(), known->second.next.begin(), known->second.next.end());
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
        for (const std::string& path : above->second)
            if (leading.insert(path).second) files.push_back(path);
    }
    return leading;
}

} // namespace quill
