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

/// "bolt.part;2;7:", taken apart.
struct StoredName {
    JtString name;
    int version = -1, id = -1;

    explicit StoredName(const JtString& property) {
        const int second = property.findLast(';');
        const int first = second < 0 ? -1 : property.part(0, second).findLast(';');
        if (first < 0) return;
        name = property.part(0, first);
        version = std::atoi(property.part(first + 1, second - first - 1).utf8().c_str());
        id = std::atoi(property.part(second + 1).utf8().c_str());
    }
};

JtString nameWithKind(const _VorHierarchy& block, bool ofItem = false) {
    JtString text;
    block.composeJtName(text, {}, ofItem);
    return text.part(0, text.findLast(';'));
}

const JtString* namePropertyOf(const JtNode& node) {
    const auto* name = Jt::as<JtStringPropAtom>(node.propValue(Jt::jtPropName).get());
    return name ? &name->value() : nullptr;
}

const JtNode& placedBy(const JtNode& node) {
    return node.isA(JtInstance::classTypeID()) && node.numChildren() ? *node.firstChild() : node;
}

} // namespace

UpdateCheck::UpdateCheck(ExportRun& run) : _run(run) {
    Names seen;
    for (int i = 0; i < run._tree.size(); ++i)
        if (const _VorHierarchy& block = *run._tree[i].block;
            block.units() && !seen.insert(nameWithKind(block)).second)
            _namesakes.insert(nameWithKind(block));
}

bool UpdateCheck::isOutOfDate(const ExportRun::File& file) {
    traceFiles(file.head);
    if (_run._owners->isOfAnother(*_run._tree[file.head].block, _run.locationOf(file)->name().utf8())) {
        traceModel("VERDICT: FILE OF ANOTHER NODE!!\n", dashes);
        return true;
    }
    Jt::SharedPtr<JtPartition> onDisk;
    if (!openPartitionFromStorage(_run.locationOf(file), nullptr, onDisk)) {
        traceModel("VERDICT: NOT FOUND ON DISK!!\n", dashes);
        return true;
    }
    traceModel("found jt file (datastore = ", file.name, " @ ", _run._directory, ")\n", dashes);
    const int parent = _run._tree[file.head].parent;
    _namesakesAbove = parent < 0 ? nullptr : &namesakesIn(_run._tree[parent].file);
    expect(file);
    traceModel("On Disk:\n");
    if (tracesModel()) PrintJt(onDisk.get());
    const bool isCurrent = matches(*onDisk, {}, 0) && _expected.empty();
    traceModel("VERDICT: ", isCurrent ? "NO UPDATE NEEDED!!" : "NEEDS UPDATE!!", "\n", dashes);
    onDisk->close();
    return !isCurrent;
}

JtString UpdateCheck::placeOf(const Jt::SharedPtr<JtStorageLocation>& file) const {
    return JtString(_run._owners->placeOf(file->name().utf8()));
}

/// Its id tells it from namesakes.
JtString UpdateCheck::assemblyName(const JtString& name, int id) const {
    return _namesakes.contains(name) ? name + JtString(";" + std::to_string(id)) : name;
}

void UpdateCheck::expect(const ExportRun::File& file) {
    const ExportTree& tree = _run._tree;
    _expected.clear();
    std::unordered_map<int, JtString> assemblies;
    for (int i = file.head; i < tree[file.head].end;) {
        const ExportTree::Node& node = tree[i];
        const int placed = node.original >= 0 ? node.original : i;
        const bool isElsewhere = placed != file.head && tree.beginsFile(placed);
        Candidate candidate{node.block->node().version(), 0,
                            isElsewhere ? placeOf(_run.locationOf(_run.file(tree[placed].file))) : JtString(),
                            i == file.head ? JtString() : assemblies[node.parent]};
        const JtString name = nameWithKind(*node.block, i == file.head);
        node.block->node().getId(candidate.id);
        if (node.end > i + 1) assemblies.emplace(i, assemblyName(name, candidate.id));
        std::vector<Candidate>& known = _expected[name];
        known.push_back(candidate);
        if (tracesModel()) {
            const auto count = std::ranges::count(known, candidate.version, &Candidate::version);
            traceModel(count > 1 ? "incremented node count:" : "added to list to check:", "\n\tName: ", name,
                       "\n\tVersion: ", candidate.version, "\n\tRef Count: ", count, "\n", dashes);
        }
        i = isElsewhere ? node.end : i + 1; // below an instance stands what it alone places
    }
    // They are found in this order, and taken from the end.
    for (auto& [name, candidates] : _expected) std::ranges::reverse(candidates);
}

// What an instance places stands elsewhere too, and further files are checked by themselves.
bool UpdateCheck::matches(const JtNode& node, const JtString& assembly, int depth) {
    const JtString* const property = namePropertyOf(node);
    if (property && !take(node, *property, assembly, depth)) return false;
    if (node.isA(JtInstance::classTypeID()) || (depth > 0 && node.isA(JtPartition::classTypeID())))
        return true;
    const StoredName stored(property ? *property : JtString());
    const JtString around = property ? assemblyName(stored.name, stored.id) : assembly;
    return std::ranges::all_of(node.children(), [&](const auto& child) {
        return child->isA(JtShape::classTypeID()) || child->isA(JtRangeLOD::classTypeID()) ||
               matches(*child, around, depth + 1);
    });
}

bool UpdateCheck::take(const JtNode& node, const JtString& property, const JtString& assembly, int depth) {
    const StoredName stored(property);
    traceFile("Found in file:", "\n\tName: ", stored.name, "\n\tVersion: ", stored.version, "\n");
    const auto found = _expected.find(stored.name);
    if (found == _expected.end()) {
        traceFile("VERDICT: NOT PART OF EXPORT CANDIDATE!!\n", dashes);
        return false;
    }
    const auto* reference = depth > 0 ? Jt::as<const JtPartition>(&placedBy(node)) : nullptr;
    const JtString file =
        reference && reference->storageLocation() ? placeOf(reference->storageLocation()) : JtString();
    const bool byId =
        _namesakes.contains(stored.name) || (_namesakesAbove && _namesakesAbove->contains(stored.name));
    std::vector<Candidate>& candidates = found->second;
    const auto same = std::find_if(candidates.rbegin(), candidates.rend(), [&](const Candidate& each) {
        return each.version == stored.version && each.file == file && each.assembly == assembly &&
               (!byId || each.id == stored.id);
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

// The names that stand for several nodes in a file, or whose own file had to be numbered for a namesake
// elsewhere.
const UpdateCheck::Names& UpdateCheck::namesakesIn(int file) {
    const auto [known, isNew] = _oldNamesakes.try_emplace(file);
    Jt::SharedPtr<JtPartition> onDisk;
    if (!isNew || !openPartitionFromStorage(_run.locationOf(_run.file(file)), nullptr, onDisk))
        return known->second;
    std::unordered_map<JtString, const JtNode*> first;
    std::unordered_set<const JtNode*> seen;
    for (std::vector<const JtNode*> open{onDisk.get()}; !open.empty();) {
        const JtNode& node = *open.back();
        open.pop_back();
        if (const JtString* property = namePropertyOf(node)) {
            const StoredName stored(*property);
            const JtNode& placed = placedBy(node);
            const auto* own = Jt::as<const JtPartition>(&placed);
            const JtString numbered = JtString("_" + std::to_string(stored.id) + ".jt");
            if (first.try_emplace(stored.name, &placed).first->second != &placed ||
                (own && own->storageLocation() && own->storageLocation()->name().contains(numbered)))
                known->second.insert(stored.name);
        }
        for (const auto& child : node.children())
            if (child->numChildren() == 0 || seen.insert(child.get()).second) open.push_back(child.get());
    }
    onDisk->close();
    return known->second;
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
