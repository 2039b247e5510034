/*
 * Hashes and compares atoms and attributes by content, so that a set of pointers keeps one for
 * each distinct value.
 */
#pragma once

#include <quill/tarn/graph/attributes/JtAttribute.h>

#include <cstddef>
#include <unordered_set>

namespace Jt {

/// Atoms or attributes by what they say
struct ByValue {
    std::size_t operator()(const JtPropAtom* atom) const { return atom->hash(); }
    std::size_t operator()(const JtAttribute* attribute) const;
    bool operator()(const JtPropAtom* a, const JtPropAtom* b) const { return *a == *b; }
    bool operator()(const JtAttribute* a, const JtAttribute* b) const { return a->isEqualHook(b); }
};
// The set owns nothing: an element must outlive its stay and keep its hashed values unchanged
// meanwhile.
template <class T> using SetByValue = std::unordered_set<const T*, ByValue, ByValue>;

} // namespace Jt
