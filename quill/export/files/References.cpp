#include <quill/core/CoreCalls.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/ExportRun.h>
#include <quill/export/files/FileOwners.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/import/structure/NodeName.h>
#include <quill/tarn/graph/Placement.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

// What files say of each other

namespace quill {

// Of what lies there from before, only the node's own file counts in a model that is saved in place. A new
// one may have been written in parts.
bool ExportRun::holds(const JtPartition& file, int number) const {
    if (_owners->save() == FileOwners::inPlace)
        return _owners->firstNodeIn(pathOf(*file.storageLocation())) == number;
    const _VorHierarchy& node = *_tree[number].block;
    const NodeName stored(nameProperty(file));
    return !stored.known || (stored.base == node.itemName() && stored.version == node.node().version());
}

// A file that this export doesn't write may still lie there from an earlier one, and tell its bounds.
JtPartition& ExportRun::referenceTo(int number) {
    File& file = _files[std::size_t(number)];
    if (!file.partition) {
        const bool isThere = file.isOld = openPartitionFromStorage(locationOf(file), nullptr, file.partition);
        if (isThere) {
            const JtNode* const root = file.partition->numChildren() ? file.partition->firstChild() : nullptr;
            if (JtMatrix4d room; root && Jt::placementOf(*root, room)) // which holds for the file alone
                file.partition->setBounds(root->bounds());
            file.partition->close();
        } else {
            file.partition = newPartition(file);
            _VorHierarchy& head = *_tree[file.head].block;
            JtString name; // by which the node is known wherever the file stands
            head.composeJtName(name, head.number(), true);
            file.partition->addProp(Jt::jtPropName, Jt::make<JtStringPropAtom>(name));
        }
        markLeadingBeside(file);
        useStoredBounds(file, !isThere);
        if (!file.isComing && !isUnread(file.head) && !(isThere && holds(*file.partition, file.head)))
            _unmet.insert(number);
    }
    return *file.partition;
}

void ExportRun::warnOfUnmet() const {
    for (int number : _unmet) {
        const File& file = _files[std::size_t(number)];
        warn(VorFault::VorFILE_OPEN_FAULT, file.head, file.name,
             "The file of the node isn't there, or holds another one. It has to be written too.");
    }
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

} // namespace quill
