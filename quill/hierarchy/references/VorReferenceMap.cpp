#include <quill/hierarchy/references/_VorReferenceMap.h>

#include <quill/core/text/VorStringImpl.h>

int _VorReferenceMap::find(const VorString& key, VorHierarchy*& node) const {
    const auto found = _nodes.find(quill::core(key));
    node = found == _nodes.end() ? nullptr : found->second;
    return node != nullptr;
}

int _VorReferenceMap::add(const VorString& key, VorHierarchy* node) {
    _nodes.emplace(quill::core(key), node);
    return 1;
}
