#include <quill/hierarchy/references/OpenPaths.h>

#include <unordered_set>

namespace quill {

// Never destroyed: a host's own static nodes may go later.
static std::unordered_set<const VorHierarchy*>& starts() {
    static auto* const nodes = new std::unordered_set<const VorHierarchy*>;
    return *nodes;
}

void noteOpenPathFrom(const VorHierarchy& start) { starts().insert(&start); }

bool takeOpenPathsFrom(const VorHierarchy& start) { return !starts().empty() && starts().erase(&start); }

} // namespace quill
