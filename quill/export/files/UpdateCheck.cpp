#include <quill/export/files/UpdateCheck.h>

#include <quill/core/CoreCalls.h>
#include <quill/core/VorDebug.h>
#include <quill/export/files/FileOwners.h>
#include <quill/hierarchy/nodes/SceneGraphTools.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <cstdlib>

namespace quill {
namespace {

const char* const dashes = "----------------------\n";

bool tracesModel() { return std::getenv("ORM_XLATR_DEBUG_UPDATE") != nullptr; }

template <class... T> void traceModel(const T&... text) {
    if (tracesModel()) post(VorInfo::VorMESSAGE, text...);
}
template <class... T> void traceFile(const T&... text) {
    if (_VorDebug::testOption(_VorDebug::VorEXPORT_UPDATE, 1)) post(VorInfo::VorMESSAGE, text...);
}

JtString nameWithKind(const NodeName& name) {
    return name.kind == NodeName::other
               ? JtString()
               : name.base + JtString(name.kind == NodeName::part ? ".part" : ".asm");
}

JtString keyOf(const JtString& name, const JtString& above) { return above + "/" + name; }

/// The further file that a node stands for, if any
const JtPartition* referenceIn(const JtNode& place) {
    const bool isInstance = place.isA(JtInstance::classTypeID()) && place.numChildren();
    const auto* const file = Jt::as<const JtPartition>(isInstance ? place.firstChild() : &place);
    return file && file->numParents() && file->storageLocation() ? file : nullptr;
}

JtString nameAbove(const JtNode& node) {
    const JtNode* above = &node;
    do above = above->numParents() ? above->parent(0) : nullptr;
    while (above && nameProperty(*above).empty());
    return above ? nameWithKind(NodeName(nameProperty(*above))) : JtString();
}

/// Calls for each node that a file names, until a call answers false. Further files are looked at by
/// themselves.
template <class F> bool forEachNamed(JtPartition& file, const F& call) {
    return Jt::forEachNode(
        file,
        [&](const JtNode& node) {
            const NodeName name(nameProperty(node));
            return !name.known || call(node, name);
        },
        [](const JtNode& node) {
            return !referenceIn(node) && !node.isA(JtShape::classTypeID()) &&
                   !node.isA(JtRangeLOD::classTypeID());
        });
}

} // namespace

UpdateCheck::UpdateCheck(ExportRun& run) : _run(run) {
    for (const ExportRun::File& file : run._files) _files[nameOf(file.head)].insert(run.pathOf(file));
    std::vector<Jt::SharedPtr<JtStorageLocation>> open{run.locationOf(run._files.front())};
    while (!open.empty()) {
        const Jt::SharedPtr<JtStorageLocation> location = std::move(open.back());
        open.pop_back();
        Jt::SharedPtr<JtPartition> file;
        if (!openPartitionFromStorage(location, nullptr, file)) continue;
        if (_lastSave.empty()) _lastSave.insert(keyOf(pathOf(*file), {}));
        forEachNamed(*file, [&](const JtNode& node, const NodeName& name) {
            const JtPartition* const reference = referenceIn(node);
            if (!reference) return true;
            const JtString path = pathOf(*reference);
            _files[nameWithKind(name)].insert(path.utf8());
            if (_lastSave.insert(keyOf(path, nameAbove(node))).second && name.kind != NodeName::part)
                open.push_back(reference->storageLocation());
            return true;
        });
        file->close();
    }
}

bool UpdateCheck::isOutOfDate(const ExportRun::File& file) {
    traceFiles(file.head);
    Jt::SharedPtr<JtPartition> onDisk;
    if (!openPartitionFromStorage(_run.locationOf(file), nullptr, onDisk)) {
        traceModel("VERDICT: NOT FOUND ON DISK!!\n", dashes);
        return true;
    }
    traceModel("found jt file (datastore = ", file.name, " @ ", _run._directory, ")\n", dashes);
    const bool isToldApart = expect(file);
    traceModel("On Disk:\n");
    if (tracesModel()) PrintJt(onDisk.get());
    const bool isCurrent = isToldApart && isOurs(file, *onDisk) &&
                           forEachNamed(*onDisk, [this](const auto&... found) { return take(found...); }) &&
                           _expected.empty();
    traceModel("VERDICT: ", isCurrent ? "NO UPDATE NEEDED!!" : "NEEDS UPDATE!!", "\n", dashes);
    onDisk->close();
    return !isCurrent;
}

// What was exported alone is left to whoever did so. What a host has named may be another product's too.
bool UpdateCheck::isOurs(const ExportRun::File& file, const JtPartition& onDisk) const {
    const JtString mark = FileOwners::markIn(onDisk.infoSegment());
    if (mark == FileOwners::markOfProduct(_run._tree[file.head].block->itemName())) return true;
    return (mark == _run._owners->mark() || _run.isNamedByHost(file)) &&
           (_lastSave.empty() || _lastSave.contains(keyOf(pathOf(onDisk), nameOfParent(file.head))));
}

JtString UpdateCheck::pathOf(const JtPartition& file) const {
    return JtString(_run.pathOf(*file.storageLocation()));
}

JtString UpdateCheck::nameOf(int node) const {
    JtString text;
    _run._tree[node].block->composeJtName(text, 0);
    return nameWithKind(NodeName(text));
}

JtString UpdateCheck::nameOfParent(int node) const {
    const ExportTree& tree = _run._tree;
    int above = node == _run._root ? -1 : tree[node].parent;
    while (above >= 0 && !tree[above].block->units()) above = tree[above].parent; // which has only instances
    return above < 0 ? JtString() : nameOf(above);
}

bool UpdateCheck::expect(const ExportRun::File& file) {
    ExportTree& tree = _run._tree;
    const ExportTree::FileContent content = tree.contentOf(file.head);
    bool isToldApart = true;
    _expected.clear();
    for (int i : content.nodes) {
        const ExportTree::Node& node = tree[i];
        const int placed = node.original >= 0 ? node.original : i;
        const bool isHead = i == file.head, isElsewhere = placed != file.head && tree.beginsFile(placed);
        if (!isHead && placed == i && !(tree.holds(content, node.parent) && tree[node.parent].block->units()))
            continue; // it has only instances there
        const JtString name = nameOf(i);
        isToldApart &= _files[name].size() < 2;
        std::vector<Candidate>& known = _expected[keyOf(name, isHead ? JtString() : nameOfParent(i))];
        known.push_back({node.block->node().version(), isElsewhere});
        if (tracesModel()) {
            const auto count = std::ranges::count(known, known.back());
            traceModel(count > 1 ? "incremented node count:" : "added to list to check:", "\n\tName: ", name,
                       "\n\tVersion: ", known.back().first, "\n\tRef Count: ", count, "\n", dashes);
        }
    }
    return isToldApart;
}

bool UpdateCheck::take(const JtNode& node, const NodeName& name) {
    traceFile("Found in file:", "\n\tName: ", nameWithKind(name), "\n\tVersion: ", name.version, "\n");
    const auto found = _expected.find(keyOf(nameWithKind(name), nameAbove(node)));
    if (found == _expected.end()) {
        traceFile("VERDICT: NOT PART OF EXPORT CANDIDATE!!\n", dashes);
        return false;
    }
    std::vector<Candidate>& candidates = found->second;
    const auto same = std::ranges::find(candidates, Candidate(name.version, referenceIn(node)));
    const bool isThere = same != candidates.end();
    traceFile(isThere ? "VERDICT: EXISTING VERSION OK!!\n"
                      : "VERDICT: EXPORT CANDIDATE HAS NEWER VERSION!!\n",
              dashes);
    if (!isThere) return false;
    *same = candidates.back();
    candidates.pop_back();
    if (candidates.empty()) _expected.erase(found);
    return true;
}

void UpdateCheck::traceFiles(int head) const {
    if (!tracesModel()) return;
    const char* const pluses = "++++++++++++++++++++++\n";
    const ExportTree& tree = _run._tree;
    traceModel(pluses, tree[head].block->nameText(), "\n", pluses);
    for (int i = head; i < tree[head].end; i = tree[i].block->units() ? i + 1 : tree[i].end) {
        std::string indent;
        for (int above = i; above != head; above = tree[above].parent) indent += "   ";
        traceModel(indent, "node: ", tree[i].block->nameText(), "\n");
        if (tree[i].name >= 0)
            traceModel(indent, "--> ", tree.fileName(tree[i].name).name, "(",
                       tree.beginsFile(i) ? "No" : "Yes", ")\n");
    }
    traceModel(dashes);
}

} // namespace quill
