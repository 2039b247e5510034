#include <quill/core/CoreCalls.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/ExportRun.h>
#include <quill/export/files/FileOwners.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/import/structure/NodeName.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

// What files say of each other, and what would be lost if an old one went: nodes that others only name.

namespace quill {
namespace {

bool isReference(const JtNode& node) {
    const bool isPlace = node.isA(JtInstance::classTypeID()) && node.numChildren();
    return (isPlace ? *node.firstChild() : node).isA(JtPartition::classTypeID());
}

} // namespace

// Of what lies there from before, only the node's own file counts in a model that is saved in place. A new
// one may have been written in parts.
bool ExportRun::holds(const JtPartition& file, int number) const {
    if (_owners->save() == FileOwners::inPlace)
        return _owners->firstNodeIn(_owners->placeOf(file.storageLocation()->name().utf8())) == number;
    const _VorHierarchy& node = *_tree[number].block;
    const NodeName stored(nameProperty(file));
    return !stored.known || (stored.base == node.itemName() && stored.version == node.node().version());
}

// A file that this export doesn't write may still lie there from an earlier one, and tell its bounds.
JtPartition& ExportRun::referenceTo(int number) {
    File& file = _files[std::size_t(number)];
    if (!file.partition) {
        const bool isThere = file.isOld = openPartitionFromStorage(locationOf(file), nullptr, file.partition);
        if (isThere)
            file.partition->close();
        else
            file.partition = newPartition(file);
        markLeadingBeside(file);
        useStoredBounds(file, !isThere);
        if (!file.isComing && !isUnread(file.head) && !(isThere && holds(*file.partition, file.head)))
            _unmet.insert(number);
    }
    return *file.partition;
}

void ExportRun::warnOfUnmet() const {
    if (_unmet.empty()) return;
    const File& first = _files[std::size_t(*_unmet.begin())];
    const std::string many = std::to_string(_unmet.size()) + " nodes have no files yet, or other nodes lie "
                                                             "there. They have to be written too.";
    warn(VorFault::VorFILE_OPEN_FAULT, first.head, first.name,
         _unmet.size() > 1 ? many : "The file of the node isn't there. It has to be written too.");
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
    if (_leadingBeside.empty()) return;
    std::unordered_map<int, std::vector<int>> instances;
    for (int i = 0; i < _tree.size(); ++i)
        if (_tree[i].original >= 0) instances[_tree[i].original].push_back(i);
    for (int i = 0; i < _tree.size(); ++i) {
        const _VorUnitHierarchy* const unit = _tree[i].block->units();
        if (!_leadingBeside.contains(unit)) continue;
        std::unordered_map<int, bool> files; // around its places, and whether it leads beside them
        std::unordered_set<int> seen{i};
        std::vector<int> open{i};
        const auto goUpFrom = [&](int place) {
            const auto [known, isFirst] = files.try_emplace(_tree[place].file);
            File& around = _files[std::size_t(known->first)];
            if (isFirst) known->second = isUnread(i) || leadsBeside(*unit, node(around.head));
            around.leadsBeside |= known->second;
            const int above = _tree[place].parent;
            if (above >= 0 && (known->second || place != around.head) && seen.insert(above).second)
                open.push_back(above);
        };
        while (!open.empty()) {
            const int at = open.back();
            open.pop_back();
            goUpFrom(at);
            if (const auto others = instances.find(at); others != instances.end())
                std::ranges::for_each(others->second, goUpFrom);
        }
    }
}

void ExportRun::markLeadingBeside(const File& file) {
    if (file.leadsBeside && !file.partition->propValue(JtString(leadsBesideKey)))
        file.partition->addProp(Jt::make<JtStringPropAtom>(leadsBesideKey), Jt::make<JtStringPropAtom>("1"));
}

// A file that alone holds a node isn't replaced by one that only names it, nor by one that leads to an older
// file.
bool ExportRun::keepsNodes() const {
    if (_due.size() == _files.size() || _toBuffer) return true;
    if (_owners->save() == FileOwners::inPlace) {
        const std::unordered_set<int> due(_due.begin(), _due.end());
        const std::unordered_set<std::string> replaced = placesDue();
        for (int i = 0; i < _tree.size(); ++i) {
            const int number = _tree[i].file;
            if (!hasLeftItsFile(i) || due.contains(number) || isUnread(i)) continue;
            const File& file = _files[std::size_t(number)];
            if (file.isOld || replaced.contains(_owners->placeBefore(i))) return refuse(file, i);
        }
        return true;
    }
    std::unordered_map<JtString, int> missing;
    for (int number : _unmet) {
        const int head = _files[std::size_t(number)].head;
        missing.emplace(_tree[head].block->itemName(), head);
    }
    for (int number : _due) {
        const File& file = _files[std::size_t(number)];
        Jt::SharedPtr<JtPartition> old;
        if (!file.replaces || !openPartitionFromStorage(locationOf(file), nullptr, old)) continue;
        int lost = -1;
        Jt::forEachNode(
            *old,
            [&](const JtNode& node) {
                const auto known = missing.find(NodeName(nameProperty(node)).base);
                if (&node != old.get() && known != missing.end() && !isReference(node)) lost = known->second;
                return lost < 0;
            },
            [&](const JtNode& node) { return &node == old.get() || !node.isA(JtPartition::classTypeID()); });
        old->close();
        if (lost >= 0) return refuse(file, lost);
    }
    return true;
}

bool ExportRun::refuse(const File& file, int head) const {
    const char* const why =
        "An old file holds the node as it was saved last, and the new ones would not lead "
        "there. Nothing is replaced.";
    fault(VorFault::VorEXPORT_DEGENERATE_FAULT, VorFault::VorERROR_SEVERITY, why, &node(head),
          toVorString(file.name));
    post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", "'", file.name, "': ", why, "\n");
    return false;
}

// A host may save one assembly of a product after it has moved nodes from there to another one.
ExportRun::Nodes ExportRun::movedOut() const {
    Nodes left;
    if (_toBuffer || _owners->save() == FileOwners::ofNewModel ||
        _VorHierarchy::lastMoveOfAny <= lastChangeInFiles())
        return left;
    const std::unordered_set<std::string> replaced = placesDue();
    std::unordered_set<const VorHierarchy*> seen;
    for (int i = 0; i < _tree.size(); ++i) seen.insert(&node(i));
    for (std::vector<const VorHierarchy*> open = rootsAbove(node(0)); !open.empty();) {
        const VorHierarchy* const at = open.back();
        open.pop_back();
        if (!seen.insert(at).second) continue;
        const _VorUnitHierarchy* const units = _VorUnitHierarchy::cast(at);
        if (units && !units->loadState().isUnread() &&
            replaced.contains(_owners->placeBefore(*_VorHierarchy::cast(at))))
            left.emplace_back(const_cast<VorHierarchy*>(at));
        if (const _VorAssembly* assembly = _VorAssembly::cast(at))
            for (const VorEntity* child : assembly->children())
                open.push_back(static_cast<const VorHierarchy*>(child));
    }
    return left;
}

} // namespace quill
