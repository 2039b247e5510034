#include <quill/import/structure/FileLinks.h>

#include <quill/core/CoreCalls.h>
#include <quill/hierarchy/nodes/LoadState.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/import/structure/NodeName.h>
#include <quill/import/structure/NodeTable.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <utility>

namespace quill {

static bool hasPath(const JtPropBase& object) {
    return std::ranges::any_of(object.props(), [](const JtPropBase::Prop& prop) {
        const auto* text = Jt::as<const JtStringPropAtom>(prop.value.get());
        return text && text->value().contains(ngidStart);
    });
}

/// Whether content of the node refers to others, as far as the structure of its file tells. Of a file that it
/// names this one says so.
static bool mayRefer(const JtNode& node) {
    static const JtString beside = leadsBesideKey;
    const auto* const unit = Jt::as<const KivMetaDataNode>(&node);
    return (unit && unit->havePMI()) || node.propValue(beside) || hasPath(node) ||
           std::ranges::any_of(node.attributes(), [](const auto& attribute) { return hasPath(*attribute); });
}

void FileLinks::follow(const Jt::SharedPtr<JtPartition>& from) {
    for (std::vector<Jt::SharedPtr<JtPartition>> open{from}; !open.empty();) {
        const Jt::SharedPtr<JtPartition> reference = open.back();
        open.pop_back();
        const JtStorageLocation* place = reference->storageLocation().get();
        if (!place || !_known.insert(SourceFile::pathOf(*place)).second) continue;
        Jt::SharedPtr<JtPartition> file;
        if (!openPartitionFromStorage(reference->storageLocation(), nullptr, file)) continue;
        const std::string path = SourceFile::pathOf(*place);
        const auto note = [&](JtNode& node) {
            if (const JtString mark = copyMarkOf(node); !mark.empty()) _above[mark.utf8()].push_back(path);
            if (mayRefer(node)) _referring.insert(path);
            auto* const next = Jt::as<JtPartition>(&node);
            if (!next || next == file.get() || !next->storageLocation()) return true;
            _above[SourceFile::pathOf(*next->storageLocation())].push_back(path);
            if (NodeName(nameProperty(node)).kind != NodeName::part) open.emplace_back(next);
            return true;
        };
        Jt::forEachNode(*file, note, [&](const JtNode& node) {
            return &node == file.get() || !node.isA(JtPartition::classTypeID());
        });
        file->close();
    }
}

void FileLinks::noteNew(const Jt::SharedPtr<JtStorageLocation>& place) {
    if (!_known.empty() && _known.erase(SourceFile::pathOf(*place))) _new.push_back(place);
}

void FileLinks::followNew() {
    for (const auto& place : std::exchange(_new, {})) follow(Jt::make<JtPartition>(place));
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

std::unordered_set<std::string> FileLinks::referringTo(const std::vector<std::string>& files) const {
    std::vector<std::string> referring;
    for (const std::string& path : leadingTo(files))
        if (_referring.contains(path)) referring.push_back(path);
    std::unordered_set<std::string> all = leadingTo(referring);
    all.insert(referring.begin(), referring.end());
    return all;
}

} // namespace quill
