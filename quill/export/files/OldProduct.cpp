/*
 * Finds out which file of an older product each node of the new tree inherits, and which files are
 * still needed by others. The constructor walks the old files from the root down, pairs their
 * references with the children in the tree by name, and fills the maps that fileOf and heirOf
 * read. isFreeFor tells whether a node may have a file; when it first meets a doubtful one, the
 * whole directory is searched and links from outside the product are counted. take withdraws the
 * links of a file that is given away, so later answers can differ.
 */
#include <quill/export/files/OldProduct.h>

#include <quill/core/CoreCalls.h>
#include <quill/export/ExportTree.h>
#include <quill/export/files/FileOwners.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

#include <filesystem>
#include <unordered_set>
#include <utility>

namespace quill {
namespace {

struct Reference {
    NodeName name; ///< of the place
    std::string path;
};
// A file that can't be opened keeps these defaults, and so looks like one that leads nowhere.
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
        // Set after the check above, so that a partition gets the name of the instance visited
        // just before it. Any other node in between clears the name, and the partition's own is
        // used.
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
    // The last character keeps a part and an assembly of the same name apart.
    return name.base + name.extension + (name.kind == NodeName::part ? ";" : ":");
}

/// What tells a node from its namesakes, as long as nobody has numbered them anew
JtString exactTextOf(const NodeName& name) {
    return textOf(name) + JtString(std::to_string(name.version) + ";" + std::to_string(name.id));
}

using Places = std::unordered_map<JtString, std::vector<int>>; ///< by their names, each list from its end

// Only direct children are listed: the end of one subtree is the start of the next sibling. If
// assembly 0 ends at 6 and its child 1 ends at 4, the places are 1 and 4.
Places placesIn(const ExportTree& tree, int assembly) {
    std::vector<int> places;
    for (int i = assembly + 1; i < tree[assembly].end; i = tree[i].end) places.push_back(i);
    Places byName;
    JtString name;
    for (auto place = places.rbegin(); place != places.rend(); ++place) {
        tree[*place].block->composeJtName(name, 0);
        NodeName parts(name);
        byName[textOf(parts)].push_back(*place);
        // A node with an id stands in two lists, and handOn has to see to it that it is used once.
        if (tree[*place].block->node().getId(parts.id)) byName[exactTextOf(parts)].push_back(*place);
    }
    return byName;
}

} // namespace

// Assemblies that are gone may still lead to files of the product. They come last.
OldProduct::OldProduct(const ExportTree& tree, FileOwners& owners, const std::string& root, bool handsOn)
    : _tree(tree), _owners(owners), _files{{root, {NodeName::assembly, true}}}, _handsOn(handsOn) {
    // Assemblies that are still in the tree go first. A file is followed only when it is first
    // reached, so if a gone assembly got there earlier, the nodes below would find no heirs. When
    // nothing is handed on, the root itself counts as gone, and the walk just collects the files
    // of the product.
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

// Namesakes that have kept their ids keep their files, however many have come or gone before them.
void OldProduct::handOn(const Assembly& old, std::vector<Assembly>& below) {
    Places places = old.node == gone ? Places() : placesIn(_tree, old.node);
    const std::vector<Reference> references = contentOf(old.file).references;
    std::vector<int> heirs(references.size(), gone);
    std::unordered_set<int> taken;
    // Exact names are matched for all references before plain ones. Say the old file has A with
    // ids 1 and 2, and the tree has A with ids 2 and 3, all of one version: the first pass gives
    // id 2 its old file, and the second leaves the file of id 1 to id 3.
    for (const auto& keyOf : {exactTextOf, textOf})
        for (std::size_t i = 0; i < heirs.size(); ++i)
            if (const auto same = places.find(keyOf(references[i].name)); same != places.end())
                for (std::vector<int>& left = same->second; heirs[i] == gone && !left.empty();
                     left.pop_back())
                    if (taken.insert(left.back()).second) heirs[i] = left.back();
    for (std::size_t i = 0; i < heirs.size(); ++i) {
        const std::string file = _owners.placeOf(references[i].path);
        int node = heirs[i];
        if (node != gone) {
            // Repeated nodes share the file of their original, so the original is what gets
            // recorded.
            if (_tree[node].original >= 0) node = _tree[node].original;
            // Keeps the pairing one to one: a node that has a file gets no second one, and a file
            // with an heir keeps it. Whoever comes late counts as gone.
            if (_filesOfNodes.contains(node) || !_heirs.emplace(file, node).second)
                node = gone;
            else
                _filesOfNodes.emplace(node, file);
        }
        const NodeName::Kind kind = references[i].name.kind;
        if (_files.try_emplace(file, File{kind, true}).second && kind != NodeName::part)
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
    // The search adds entries, so the file is looked up again after it. A file of the product
    // needs no search unless files are handed on, because countLinksOf leaves its count alone
    // otherwise.
    if (!_knowsOthers && (known == _files.end() || _handsOn) && stampOf(file)) {
        findOthers();
        known = _files.find(file);
    }
    const auto otherKind = _tree[node].type == VorEntity::VorASSEMBLY ? NodeName::part : NodeName::assembly;
    return known == _files.end() || (known->second.others == 0 && known->second.kind != otherKind);
}

// Does nothing for a file without known links. The links are counted down only if they were
// counted up before, which holds for files outside the product and for those of the product that
// others lead to.
void OldProduct::take(const std::string& file) {
    const auto links = _links.find(file);
    if (links == _links.end()) return;
    if (const File& taken = _files.at(file); !taken.isOfProduct || taken.others > 0) countLinksOf(file, -1);
    _links.erase(links);
}

// This looks into all files of the directory, so it waits until one of them is in the way. What others lead
// to is theirs, though the old product had it too.
void OldProduct::findOthers() {
    // Set at once, so that the search runs a single time even if the directory can't be read.
    _knowsOthers = true;
    std::unordered_map<std::string, std::vector<Reference>> references;
    std::error_code error;
    for (std::filesystem::directory_iterator at(_owners.directory(), error), end; !error && at != end;
         at.increment(error)) {
        const std::string file = _owners.placeOf(at->path().native());
        if (!file.ends_with(".jt") || _owners.isTaken(file) || _heirs.contains(file)) continue;
        Content content = contentOf(file);
        _files.try_emplace(file, File{content.kind});
        references.emplace(file, std::move(content.references));
    }
    // Waits until all files are entered, because the first entry stays: the kind that a file
    // states itself goes before the kind in the name of a reference to it.
    for (const auto& [file, below] : references)
        for (const auto& [name, path] : below) {
            const std::string& link = _links[file].emplace_back(_owners.placeOf(path));
            _files.try_emplace(link, File{name.kind});
        }
    // Needs the complete links, since counting goes on through files of the product.
    for (const auto& [file, links] : _links)
        if (!_files.at(file).isOfProduct) countLinksOf(file, 1);
}

/// With what they lead to through files of the product, which stay as long as others lead there.
void OldProduct::countLinksOf(const std::string& file, int by) {
    for (std::vector<std::string> open{file}; !open.empty();) {
        const auto links = _links.find(open.back());
        open.pop_back();
        if (links == _links.end()) continue;
        for (const std::string& link : links->second) {
            File& below = _files.at(link);
            if (below.isOfProduct && !_handsOn) continue;
            const bool wasFree = below.others == 0;
            below.others += by;
            // Passes the change on only when the file turns from free to needed or back. If X and
            // Y both lead to P, and P to Q, then P counts 2 but Q only 1, and Q is free again once
            // both X and Y are taken.
            if (below.isOfProduct && wasFree != (below.others == 0)) open.push_back(link);
        }
    }
}

} // namespace quill
