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
        if (mayRefer(node)) _referring.insert(source.path());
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

void FileLinks::noteNew(const Jt::SharedPtr<JtStorageLocation>& place) {
    if (_known.empty()) return;
    const auto file = Jt::make<SourceFile>(place);
    if (_known.erase(file->path())) _new.push_back(file);
}

void FileLinks::followNew() {
    if (!_new.empty()) follow(std::exchange(_new, {}));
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
