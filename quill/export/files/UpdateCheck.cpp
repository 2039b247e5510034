#include <quill/export/files/UpdateCheck.h>

#include <quill/core/CoreCalls.h>
#include <quill/core/VorDebug.h>
#include <quill/export/files/FileOwners.h>
#include <quill/hierarchy/nodes/SceneGraphTools.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/tarn/graph/Shapes.h>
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

} // namespace

bool UpdateCheck::isOutOfDate(const ExportRun::File& file) {
    traceFiles(file.head);
    Jt::SharedPtr<JtPartition> onDisk;
    if (!openPartitionFromStorage(_run.locationOf(file), nullptr, onDisk)) {
        traceModel("VERDICT: NOT FOUND ON DISK!!\n", dashes);
        return true;
    }
    traceModel("found jt file (datastore = ", file.name, " @ ", _run._directory, ")\n", dashes);
    expect(file);
    traceModel("On Disk:\n");
    if (tracesModel()) PrintJt(onDisk.get());
    const bool isCurrent = matches(*onDisk, true) && _expected.empty();
    traceModel("VERDICT: ", isCurrent ? "NO UPDATE NEEDED!!" : "NEEDS UPDATE!!", "\n", dashes);
    onDisk->close();
    return !isCurrent;
}

void UpdateCheck::expect(const ExportRun::File& file) {
    const ExportTree& tree = _run._tree;
    _expected.clear();
    for (int i = file.head; i < tree[file.head].end;) {
        const ExportTree::Node& node = tree[i];
        const int placed = node.original >= 0 ? node.original : i;
        const bool isElsewhere = placed != file.head && tree.beginsFile(placed);
        JtString text;
        node.block->composeJtName(text, 0, i == file.head);
        const JtString name = nameWithKind(NodeName(text));
        std::vector<Candidate>& known = _expected[name];
        known.push_back(
            {node.block->node().version(), isElsewhere ? _run.placeOf(tree[placed].file) : std::string()});
        if (tracesModel()) {
            const auto count = std::ranges::count(known, known.back().version, &Candidate::version);
            traceModel(count > 1 ? "incremented node count:" : "added to list to check:", "\n\tName: ", name,
                       "\n\tVersion: ", known.back().version, "\n\tRef Count: ", count, "\n", dashes);
        }
        i = isElsewhere ? node.end : i + 1; // below an instance stands what it alone places
    }
}

// What an instance places stands elsewhere too, and further files are checked by themselves.
bool UpdateCheck::matches(const JtNode& node, bool isRoot) {
    const NodeName name(nameProperty(node));
    if (name.known && !take(node, name, isRoot)) return false;
    if (node.isA(JtInstance::classTypeID()) || (!isRoot && node.isA(JtPartition::classTypeID()))) return true;
    return std::ranges::all_of(node.children(), [&](const auto& child) {
        return child->isA(JtShape::classTypeID()) || child->isA(JtRangeLOD::classTypeID()) ||
               matches(*child, false);
    });
}

bool UpdateCheck::take(const JtNode& node, const NodeName& name, bool isRoot) {
    traceFile("Found in file:", "\n\tName: ", nameWithKind(name), "\n\tVersion: ", name.version, "\n");
    const auto found = _expected.find(nameWithKind(name));
    if (found == _expected.end()) {
        traceFile("VERDICT: NOT PART OF EXPORT CANDIDATE!!\n", dashes);
        return false;
    }
    const bool isPlace = node.isA(JtInstance::classTypeID()) && node.numChildren();
    const auto* reference = isRoot ? nullptr : Jt::as<const JtPartition>(isPlace ? node.firstChild() : &node);
    const std::string file = reference && reference->storageLocation()
                                 ? _run._owners->placeOf(reference->storageLocation()->name().utf8())
                                 : std::string();
    std::vector<Candidate>& candidates = found->second;
    const auto same = std::find_if(candidates.rbegin(), candidates.rend(), [&](const Candidate& each) {
        return each.version == name.version && each.file == file;
    });
    const bool isThere = same != candidates.rend();
    traceFile(isThere ? "VERDICT: EXISTING VERSION OK!!\n"
                      : "VERDICT: EXPORT CANDIDATE HAS NEWER VERSION!!\n",
              dashes);
    if (!isThere) return false;
    candidates.erase(std::next(same).base());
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
