/*
 * Finds nodes by the file they came from or by their copy mark. Nothing is recorded until all() is
 * first called; that goes through all living entities once, and from then on add() and remove()
 * keep the lists up to date. Both work out the keys from the node's present state.
 */
#include <quill/hierarchy/nodes/NodesByFile.h>

#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/storage/JtStorageLocation.h>

namespace quill {

static NodesByFile* known = nullptr; // never destroyed: a host's own static nodes may go later

const NodesByFile& NodesByFile::all() {
    if (known) return *known;
    // Set before the loop, because add() does nothing while this is null.
    known = new NodesByFile;
    for (VorEntity* entity = VorEntity::headAllocation(); entity; entity = entity->nextAllocation())
        if (auto* node = dynamic_cast<VorHierarchy*>(entity)) add(*node);
    return *known;
}

/// Calls for the lists that the node belongs to.
template <class F> void NodesByFile::forEachList(VorHierarchy& node, F&& call) {
    const _VorHierarchy& block = *_VorHierarchy::cast(&node);
    if (!known || !block.units()) return;
    if (const auto* file = Jt::as<JtFSStorageLocation>(block.source().get()))
        call(known->_nodes, file->place());
    if (const JtString& mark = block.units()->loadState().copyMark(); !mark.empty())
        call(known->_copies, mark);
}

void NodesByFile::add(VorHierarchy& node) {
    forEachList(node, [&](auto& lists, const auto& key) { lists[key].emplace(node.allocIndex(), &node); });
}

// Must run before the file or mark changes, and add() afterwards: with the new key the old entry
// wouldn't be found. Lists that become empty go too.
void NodesByFile::remove(VorHierarchy& node) {
    forEachList(node, [&](auto& lists, const auto& key) {
        const auto list = lists.find(key);
        if (list == lists.end()) return;
        list->second.erase(node.allocIndex());
        if (list->second.empty()) lists.erase(list);
    });
}

template <class Lists, class Key>
static const NodesByFile::Nodes& listIn(const Lists& lists, const Key& key) {
    static const auto& none = *new NodesByFile::Nodes;
    const auto list = lists.find(key);
    return list == lists.end() ? none : list->second;
}

const NodesByFile::Nodes& NodesByFile::of(const std::string& place) const { return listIn(_nodes, place); }
const NodesByFile::Nodes& NodesByFile::copiesOf(const JtString& mark) const { return listIn(_copies, mark); }

} // namespace quill
