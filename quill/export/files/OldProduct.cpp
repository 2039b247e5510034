#include <quill/export/files/OldProduct.h>

#include <quill/core/CoreCalls.h>
#include <quill/export/ExportTree.h>
#include <quill/export/files/FileOwners.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

#include <filesystem>
#include <utility>

namespace quill {
namespace {

struct Reference {
    NodeName name; ///< of the place
    std::string path;
};
struct Content {
    NodeName::Kind kind = NodeName::other;
    std::vector<Reference> references;
};

Content contentOf(const std::string& path) {
    Content content;
    Jt::SharedPtr<JtPartition> file;
    if (!openPartitionFromStorage(Jt::make<JtFSStorageLocation>(JtString(path)), nullptr, file))
        return content;
    content.kind = NodeName(nameProperty(*file)).kind;
    JtString place;
    const auto note = [&](const JtNode& node) {
        const auto* reference = Jt::as<const JtPartition>(&node);
        if (reference && reference != file.get())
            if (const auto* other = Jt::as<JtFSStorageLocation>(reference->storageLocation().get()))
                content.references.push_back(
                    {NodeName(place.empty() ? nameProperty(node) : place), other->path()});
        place = node.isA(JtInstance::classTypeID()) ? nameProperty(node) : JtString();
        return true;
    };
    Jt::forEachNode(*file, note, [&](const JtNode& node) {
        return &node == file.get() || !node.isA(JtPartition::classTypeID());
    });
    file->close();
    return content;
}

/// What namesakes have in common, whatever their versions and ids
JtString textOf(const NodeName& name) {
    return name.base + name.extension + (name.kind == NodeName::part ? ";" : ":");
}

using Places = std::unordered_map<JtString, std::vector<int>>; ///< by their names, each list from its end

Places placesIn(const ExportTree& tree, int assembly) {
    std::vector<int> places;
    for (int i = assembly + 1; i < tree[assembly].end; i = tree[i].end) places.push_back(i);
    Places byName;
    JtString name;
    for (auto place = places.rbegin(); place != places.rend(); ++place) {
        tree[*place].block->composeJtName(name, 0);
        byName[textOf(NodeName(name))].push_back(*place);
    }
    return byName;
}

} // namespace

// Assemblies that are gone may still lead to files of the product. They come last.
OldProduct::OldProduct(const ExportTree& tree, FileOwners& owners, const std::string& root, bool handsOn)
    : _tree(tree), _owners(owners), _files{{root, {NodeName::assembly, File::product}}} {
    std::vector<Assembly> known{{root, handsOn ? 0 : gone}}, left, below;
    while (!known.empty() || !left.empty()) {
        std::vector<Assembly>& next = known.empty() ? left : known;
        const Assembly old = std::move(next.back());
        next.pop_back();
        handOn(old, below);
        for (; !below.empty(); below.pop_back())
            (below.back().node == gone ? left : known).push_back(std::move(below.back()));
    }
}

void OldProduct::handOn(const Assembly& old, std::vector<Assembly>& below) {
    Places places = old.node == gone ? Places() : placesIn(_tree, old.node);
    for (const auto& [name, path] : contentOf(old.file).references) {
        const std::string file = _owners.placeOf(path);
        int node = gone;
        if (const auto same = places.find(textOf(name)); same != places.end() && !same->second.empty()) {
            const int place = same->second.back();
            same->second.pop_back();
            node = _tree[place].original < 0 ? place : _tree[place].original;
            if (_filesOfNodes.contains(node) || !_heirs.emplace(file, node).second)
                node = gone;
            else
                _filesOfNodes.emplace(node, file);
        }
        if (_files.try_emplace(file, File{name.kind, File::product}).second && name.kind != NodeName::part)
            below.push_back({file, node});
    }
}

const std::string& OldProduct::fileOf(int node) const {
    static const std::string none;
    const auto known = _filesOfNodes.find(node);
    return known == _filesOfNodes.end() ? none : known->second;
}

int OldProduct::heirOf(const std::string& file) const {
    const auto heir = _heirs.find(file);
    return heir == _heirs.end() ? gone : heir->second;
}

// What leads there may still expect an assembly, or a part.
bool OldProduct::isFreeFor(int node, const std::string& file) {
    auto known = _files.find(file);
    if (known == _files.end() && !_knowsOthers && stampOf(file)) {
        findOthers();
        known = _files.find(file);
    }
    const auto otherKind = _tree[node].type == VorEntity::VorASSEMBLY ? NodeName::part : NodeName::assembly;
    return known == _files.end() || (known->second.owner != File::others && known->second.kind != otherKind);
}

// This looks into all files of the directory, so it waits until one of them is in the way. What the export
// replaces leads nowhere any more.
void OldProduct::findOthers() {
    _knowsOthers = true;
    std::error_code error;
    for (std::filesystem::directory_iterator at(_owners.directory(), error), end; !error && at != end;
         at.increment(error)) {
        const std::string file = _owners.placeOf(at->path().native());
        const auto known = _files.find(file);
        if (!file.ends_with(".jt") || _owners.isTaken(file) ||
            (known != _files.end() && known->second.owner == File::product))
            continue;
        const Content content = contentOf(file);
        _files.try_emplace(file, File{content.kind, File::nobody});
        for (const auto& [name, path] : content.references)
            if (File& other =
                    _files.try_emplace(_owners.placeOf(path), File{name.kind, File::others}).first->second;
                other.owner == File::nobody)
                other.owner = File::others;
    }
}

} // namespace quill
