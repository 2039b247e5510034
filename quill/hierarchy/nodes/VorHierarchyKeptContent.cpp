/*
 * Holds a node's raw attributes and property atoms in a side record that is allocated when
 * something is first put into it. Queries go through rare(), which answers with one shared empty
 * record where a node has none, so they allocate nothing on the node; additions go through
 * makeRare(). Attributes and properties each lie in two lists, picked by kind 1 or 2 for the
 * former and by the shared flag for the latter.
 */
#include <quill/brep/VorPoint.h>
#include <quill/hierarchy/nodes/NodePatterns.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/tarn/graph/JtNode.h>
#include <quill/tarn/storage/JtStorageLocation.h>

// What a file had on a node and the interface has no class for. It goes back into the next file unchanged.

namespace {

// Later items move down by one: when index 1 of four goes, the former 2 and 3 become 1 and 2, and
// indices a caller kept are stale.
template <class T> bool erase(std::vector<T>& items, int index) {
    if (index < 0 || std::size_t(index) >= items.size()) return false;
    items.erase(items.begin() + index);
    return true;
}

template <class T> const T* at(const std::vector<T>& items, int index) {
    return index >= 0 && std::size_t(index) < items.size() ? &items[index] : nullptr;
}

} // namespace

const _VorHierarchy::Rare& _VorHierarchy::rare() const {
    static const Rare none;
    return _rare ? *_rare : none;
}

_VorHierarchy::Rare& _VorHierarchy::makeRare() {
    if (!_rare) _rare = std::make_unique<Rare>();
    return *_rare;
}

// The checks come before makeRare(), so a refused attribute doesn't leave an empty record behind.
int _VorHierarchy::addCoreAttribute(JtAttribute* attribute, int kind) {
    if (!attribute || (kind != 1 && kind != 2)) return 0;
    makeRare().coreAttributes[kind - 1].emplace_back(attribute);
    return 1;
}

int _VorHierarchy::getSharedCoreAttribute(int index, JtAttribute*& attribute) const {
    const auto* found = at(rare().coreAttributes[0], index);
    if (found) attribute = found->get();
    return found != nullptr;
}

// An index out of range gives 0 and leaves the caller's pointer as it was.
int _VorHierarchy::getNodeCoreAttribute(int index, JtAttribute*& attribute) const {
    const auto* found = at(rare().coreAttributes[1], index);
    if (found) attribute = found->get();
    return found != nullptr;
}

int _VorHierarchy::numCoreAttributes(int kind) const {
    return int(rare().coreAttributes[kind == 1 ? 0 : 1].size());
}

int _VorHierarchy::removeCoreAttribute(int index, int kind) {
    return (kind == 1 || kind == 2) && _rare && erase(_rare->coreAttributes[kind - 1], index);
}

int _VorHierarchy::addUnknownProperty(JtPropAtom* key, JtPropAtom* value, bool shared) {
    if (!key || !value) return 0;
    makeRare().unknownProperties[shared ? 0 : 1].push_back({key, value});
    return 1;
}

int _VorHierarchy::getUnknownProperty(int index, JtPropAtom*& key, JtPropAtom*& value, bool shared) const {
    const UnknownProperty* found = at(rare().unknownProperties[shared ? 0 : 1], index);
    if (!found) return 0;
    key = found->key.get();
    value = found->value.get();
    return 1;
}

int _VorHierarchy::numUnknownProperties(bool shared) const {
    return int(rare().unknownProperties[shared ? 0 : 1].size());
}

int _VorHierarchy::removeUnknownProperty(int index, bool shared) {
    if (_rare) erase(_rare->unknownProperties[shared ? 0 : 1], index);
    return 1;
}
