/*
 * Keeps patterns in order of arrival in _all, which holds them, with an index of plain pointers by
 * name. Both must change together.
 */
#include <quill/hierarchy/nodes/NodePatterns.h>

using namespace quill;

void NodePatterns::add(Pattern& pattern) {
    if (_byName.try_emplace(pattern.impl()->name, &pattern).second) _all.push_back(&pattern);
}

NodePatterns::Pattern* NodePatterns::find(const JtString& name) const {
    const auto found = _byName.find(name);
    return found == _byName.end() ? nullptr : found->second;
}

bool NodePatterns::freeName(const JtString& name) {
    const auto named = _byName.find(name);
    if (named == _byName.end()) return true;
    if (named->second->refCount() > 1) return false; // the node isn't its only holder
    // Found before the erasure, which makes `named` invalid.
    const std::size_t place = std::size_t(_all.find(named->second));
    _byName.erase(named);
    _all.take(place);
    return true;
}
