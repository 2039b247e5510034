#include <quill/core/CoreCalls.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/ExportRun.h>
#include <quill/export/files/FileOwners.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/import/structure/NodeName.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/tarn/storage/JtStorageManager.h>

#include <algorithm>
#include <filesystem>
#include <set>
#include <tuple>
#include <unordered_map>
#include <unordered_set>
#include <utility>

// The files that new ones name, though this export doesn't write them: the host left them out, or they are of
// the other type.

namespace quill {
namespace {

const JtNode& placedBy(const JtNode& node) {
    return node.isA(JtInstance::classTypeID()) && node.numChildren() ? *node.firstChild() : node;
}

bool isThere(const JtPartition& reference) {
    const auto* place = Jt::as<JtFSStorageLocation>(reference.storageLocation().get());
    std::error_code error;
    return place && std::filesystem::exists(place->path(), error);
}

/// All that stands in a file, with the references to others
template <class F> void forEachNodeOf(JtPartition& file, F&& visit) {
    const auto visitOthers = [&](JtNode& node) {
        if (&node != &file) visit(node);
        return true;
    };
    Jt::forEachNode(file, visitOthers, [&](const JtNode& node) {
        return &node == &file || !node.isA(JtPartition::classTypeID());
    });
}

} // namespace

// Ids that the library issued vary from run to run, so they don't count where the node knows no file. And
// what has a node's new name may be an old namesake.
bool ExportRun::holds(const JtPartition& file, const _VorHierarchy& node) const {
    const std::string path = file.storageLocation()->name().utf8();
    if (_owners->isOwn(node, path)) return true;
    if (node.getJtNameProperty().empty() && _owners->isOfAnother(node, path)) return false; // it is new
    const NodeName stored(nameProperty(file));
    int id = 0;
    node.getInitialId(id);
    return !stored.known || (stored.base == node.itemName() && stored.version == node.node().version() &&
                             (id == 0 || stored.id == id) && isCalledAs(node.getJtNameProperty(), node));
}

// What the export has named and left to another one is the model's too.
void ExportRun::noteFiles(bool all) const {
    const std::string directory = _directory.utf8();
    const std::unordered_set<int> due(_due.begin(), _due.end());
    KnownFiles::Files known;
    for (int number = 0; number < int(_files.size()); ++number) {
        const File& file = _files[std::size_t(number)];
        const bool isWritten = due.contains(number) && file.partition;
        if (isUnread(file.head) || (!all && (!isWritten || file.replaces))) continue;
        const std::string path = locationOf(file)->name().utf8();
        const auto stamp = stampOf(path);
        if (!stamp) continue;
        known.push_back(Jt::make<KnownFile>(path, *stamp,
                                            file.partition ? nameProperty(*file.partition) : JtString(),
                                            isWritten ? KnownFile::own : KnownFile::others));
        if (!isWritten) continue;
        const int head = _reducedFrom ? 0 : file.head; // the part only stands in the assembly's place
        KnownFiles::add(_tree[head].block->makeFiles().tripTo(directory).own, {known.back()});
    }
    if (known.empty()) return;
    KnownFiles::Trip& trip = _tree[0].block->makeFiles().tripTo(directory);
    KnownFiles::add(trip.all, known);
    if (all && _options.is(X::VorASSEMBLY_AND_PARTS)) trip.asOf = _VorHierarchy::numChanges;
}

// A file that this export doesn't write may still lie there from an earlier one, and tell its bounds.
JtPartition& ExportRun::referenceTo(int number) {
    File& file = _files[std::size_t(number)];
    if (!file.partition) {
        const bool isThere = openPartitionFromStorage(locationOf(file), nullptr, file.partition);
        if (isThere)
            file.partition->close();
        else
            file.partition = newPartition(file);
        markLeadingBeside(file);
        useStoredBounds(file, !isThere);
        if (!file.isComing && !isUnread(file.head)) checkReference(number, isThere);
    }
    return *file.partition;
}

// A file that isn't read may refer to nodes around it by their names, which somebody may change meanwhile. So
// the others that name it say so.
void ExportRun::findWhatLeadsBeside() {
    const auto saysSo = [](const JtPartition& unread) {
        return bool(unread.propValue(JtString(leadsBesideKey)));
    };
    for (int i = 0; i < _tree.size(); ++i)
        if (const _VorUnitHierarchy* unit = _tree[i].block->units();
            unit && (isUnread(i) ? saysSo(*unit->loadState().reference()) : leadsBeside(*unit, node(i))))
            _leadingBeside.insert(unit);
    std::set<std::pair<const _VorUnitHierarchy*, int>> seen; // in which file; what is above is the same
    for (int i = 0; i < _tree.size() && !_leadingBeside.empty(); ++i) {
        const int placed = _tree[i].original < 0 ? i : _tree[i].original;
        const _VorUnitHierarchy* const unit = _tree[placed].block->units();
        if (!_leadingBeside.contains(unit)) continue;
        for (int at = i; at >= 0 && seen.emplace(unit, _tree[at].file).second;) {
            File& around = _files[std::size_t(_tree[at].file)];
            if (!isUnread(placed) && !leadsBeside(*unit, node(around.head))) break;
            around.leadsBeside = true;
            at = _tree[around.head].parent;
        }
    }
}

void ExportRun::markLeadingBeside(const File& file) {
    if (file.leadsBeside && !file.partition->propValue(JtString(leadsBesideKey)))
        file.partition->addProp(Jt::make<JtStringPropAtom>(leadsBesideKey), Jt::make<JtStringPropAtom>("1"));
}

void ExportRun::checkReference(int number, bool isThere) {
    const File& file = _files[std::size_t(number)];
    const _VorHierarchy& head = *_tree[file.head].block;
    if (isThere && holds(*file.partition, head)) return;
    _unmet.push_back(number);
    const char* const why = isThere ? "The file of the node holds another one. It has to be written too."
                                    : "The file of the node isn't there. It has to be written too.";
    fault(VorFault::VorFILE_OPEN_FAULT, VorFault::VorWARNING_SEVERITY, why, &head.node(),
          toVorString(file.name));
    post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n", "'", file.name, "': ", why, "\n");
}

// Nodes that the host has moved to where this export writes nothing, and where they weren't before.
std::vector<int> ExportRun::movedIntoOldFiles() const {
    std::vector<bool> isOld(_files.size(), true);
    for (int number : _due) isOld[std::size_t(number)] = false;
    std::unordered_map<int, std::vector<int>> moved; // by files
    const std::size_t asOf = lastChangeInFiles();
    for (int i = 1; i < _tree.size(); ++i)
        if (const int around = _tree[_tree[i].parent].file;
            _tree[i].block->lastMove() > asOf && isOld[std::size_t(around)])
            moved[around].push_back(i);
    std::vector<int> nodes;
    for (const auto& [number, inFile] : moved) {
        std::unordered_set<JtString> names;
        Jt::SharedPtr<JtPartition> old;
        if (openPartitionFromStorage(locationOf(_files[std::size_t(number)]), nullptr, old)) {
            forEachNodeOf(*old, [&](const JtNode& node) { names.insert(nameProperty(node)); });
            old->close();
        }
        std::ranges::copy_if(inFile, std::back_inserter(nodes), [&](int node) {
            return !names.contains(_tree[node].block->getJtNameProperty());
        });
    }
    return nodes;
}

// As it was imported, and as the model has written it since
std::vector<JtString> ExportRun::namesInOldFiles(int number) const {
    _VorHierarchy& node = *_tree[number].block;
    std::vector<JtString> names;
    if (const JtString& imported = node.getJtNameProperty(); !imported.empty()) names.push_back(imported);
    int id = 0;
    if (!_owners->isNew() && node.node().getId(id))
        for (const bool ofItem : {false, true}) node.composeJtName(names.emplace_back(), id, ofItem);
    return names;
}

// An old file may be the last to hold what the new ones only name, or what they lack because the host has
// moved it into one that isn't written. Or it is the last to lead there, also through files that the new ones
// don't lead to any more.
bool ExportRun::keepsNodes(const FileList& written) const {
    struct Missing {
        int node;
        bool comesLater;
    };
    std::unordered_map<JtString, Missing> missing;
    const auto add = [&](int node, bool comesLater) {
        for (const JtString& name : namesInOldFiles(node)) missing.emplace(name, Missing{node, comesLater});
    };
    for (int number : _unmet) add(_files[std::size_t(number)].head, _files[std::size_t(number)].comesLater);
    if (!_toBuffer && !_owners->isNew())
        for (int node : movedIntoOldFiles()) add(node, false);
    if (missing.empty()) return true;
    struct Old {
        Jt::SharedPtr<JtStorageLocation> place;
        const File& replaced; ///< the file itself, or the one that leads there
        bool stays;
    };
    std::vector<Old> open;
    std::unordered_set<std::string> known;
    for (const File& file : _files) known.insert(SourceFile::pathOf(*locationOf(file)));
    for (int number : written)
        open.push_back({locationOf(_files[std::size_t(number)]), _files[std::size_t(number)], false});
    bool all = true;
    while (!open.empty() && !missing.empty()) {
        const Old at = open.back();
        open.pop_back();
        Jt::SharedPtr<JtPartition> old;
        if (!openPartitionFromStorage(at.place, nullptr, old)) continue;
        forEachNodeOf(*old, [&](const JtNode& node) {
            const auto* reference = Jt::as<const JtPartition>(&placedBy(node));
            const auto lost = missing.find(nameProperty(node));
            if (lost == missing.end()) {
                if (reference && NodeName(nameProperty(node)).kind != NodeName::part && isThere(*reference) &&
                    known.insert(SourceFile::pathOf(*reference->storageLocation())).second)
                    open.push_back({reference->storageLocation(), at.replaced, true});
                return;
            }
            const auto [number, comesLater] = lost->second;
            if ((reference || at.stays) && comesLater) return;
            if (reference && !isThere(*reference)) return;
            if (!at.stays && at.replaced.head == number) return; // its own file
            all = false;
            const char* const why =
                reference || at.stays
                    ? "The old file is the only one that leads to the node. It is not replaced."
                    : "The old file is the only one that holds the node. It is not replaced.";
            fault(VorFault::VorEXPORT_DEGENERATE_FAULT, VorFault::VorERROR_SEVERITY, why, &this->node(number),
                  toVorString(at.replaced.name));
            post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", "'", at.replaced.name, "': ", why, "\n");
            missing.erase(lost);
        });
        old->close();
    }
    return all;
}

// Where the files were divided in another way meanwhile, one that this export only names may be older than
// the one that held its node since. What the host has saved in between would be gone.
bool ExportRun::keepsNewest(const FileList& written) const {
    if (_toBuffer || _owners->isNew()) return true;
    const std::unordered_set<int> isWritten(written.begin(), written.end());
    std::unordered_map<JtString, int> named; // files, by what they begin with
    for (int number = 0; number < int(_files.size()); ++number) {
        const File& file = _files[std::size_t(number)];
        if (file.partition && !isWritten.contains(number) && !isUnread(file.head))
            for (const JtString& name : namesInOldFiles(file.head)) named.emplace(name, number);
    }
    for (int i = 0; i < _tree.size() && !named.empty(); ++i) // namesakes that are written now
        if (isWritten.contains(_tree[i].file))
            for (const JtString& name : namesInOldFiles(i)) named.erase(name);
    const auto isOlder = [](const FileStamp& a, const FileStamp& b) {
        return std::tie(a.seconds, a.nanoseconds) < std::tie(b.seconds, b.nanoseconds);
    };
    bool all = true;
    for (int number : written) {
        const File& file = _files[std::size_t(number)];
        const auto stamp = named.empty() ? std::nullopt : stampOf(locationOf(file)->name().utf8());
        Jt::SharedPtr<JtPartition> old;
        if (!stamp || !openPartitionFromStorage(locationOf(file), nullptr, old)) continue;
        forEachNodeOf(*old, [&](const JtNode& node) {
            if (placedBy(node).isA(JtPartition::classTypeID())) return;
            const auto found = named.find(nameProperty(node));
            if (found == named.end()) return;
            const File& other = _files[std::size_t(found->second)];
            const auto stampOfOther = stampOf(locationOf(other)->name().utf8());
            if (!stampOfOther || !isOlder(*stampOfOther, *stamp)) return;
            all = false;
            const char* const why = "The old file holds the node as it was saved last. It is not replaced.";
            fault(VorFault::VorEXPORT_DEGENERATE_FAULT, VorFault::VorERROR_SEVERITY, why,
                  &this->node(other.head), toVorString(file.name));
            post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", "'", file.name, "': ", why, "\n");
            named.erase(found);
        });
        old->close();
    }
    return all;
}

} // namespace quill
