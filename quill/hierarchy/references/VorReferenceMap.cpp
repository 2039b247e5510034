/*
 * Looks up nodes by key and forgets those that are destroyed. One table leads from key to node,
 * the other back from node to its keys, and the map observes each node it holds.
 */
#include <quill/hierarchy/references/_VorReferenceMap.h>

#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>

_VorReferenceMap::~_VorReferenceMap() {
    // Steps from node to node, not from key to key, because a node was attached once however many
    // keys it has.
    for (auto each = _keys.begin(); each != _keys.end(); each = _keys.equal_range(each->first).second)
        _VorSubjectEntity::fromEntity(each->first)->detach(this);
}

int _VorReferenceMap::find(const VorString& key, VorHierarchy*& node) const {
    const auto found = _nodes.find(quill::core(key));
    node = found == _nodes.end() ? nullptr : found->second;
    return node != nullptr;
}

int _VorReferenceMap::add(const VorString& key, VorHierarchy* node) {
    // The first entry for a key stays, and a later one is dropped without an error. A null node is
    // entered but not observed.
    if (!_nodes.emplace(quill::core(key), node).second || !node) return 1;
    if (!_keys.contains(node)) _VorHierarchy::cast(node)->attach(this);
    _keys.emplace(node, quill::core(key));
    return 1;
}

void _VorReferenceMap::notify(VorEntity* subject, int event) {
    if (event != destroyed) return;
    const auto [first, last] = _keys.equal_range(subject);
    for (auto each = first; each != last; ++each) _nodes.erase(each->second);
    _keys.erase(first, last);
}
