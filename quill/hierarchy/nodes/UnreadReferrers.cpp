#include <quill/hierarchy/nodes/UnreadReferrers.h>

#include <quill/core/VorEntityFactory.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/tarn/storage/JtPartition.h>

#include <map>
#include <vector>

namespace quill {
namespace {

// By the numbers of the nodes, so that they are read in one order. Never destroyed: a host's own static nodes
// may go later.
std::map<long, _VorUnitHierarchy*>& referrers() {
    static auto* const units = new std::map<long, _VorUnitHierarchy*>;
    return *units;
}
std::size_t numNoted = 0; // of them, those that are gone, too

template <class F> void readThose(const F& areMeant) {
    if (referrers().empty() || !VorEntityFactory::initCount()) return;
    for (long next = 0;;) { // a file may name others, whose nodes are newer
        const auto unit = referrers().lower_bound(next);
        if (unit == referrers().end()) return;
        next = unit->first + 1;
        if (areMeant(unit->second->unitNode()) && !readFileOf(*unit->second))
            referrers().erase(next - 1); // no other name will bring its file
    }
}

} // namespace

void noteUnread(_VorUnitHierarchy& unit, const JtPartition& reference) {
    if (reference.propValue(JtString(leadsBesideKey)))
        numNoted += referrers().emplace(unit.unitNode().allocIndex(), &unit).second;
}

void forgetUnread(_VorUnitHierarchy& unit) {
    if (!referrers().empty()) referrers().erase(unit.unitNode().allocIndex());
}

void readUnreadReferrers(VorHierarchy& node) {
    if (referrers().empty() || !VorEntityFactory::initCount()) return;
    struct Trees {
        std::vector<const VorHierarchy*> roots;
        std::size_t numMoves, numNoted;
        bool operator==(const Trees&) const = default;
    };
    static auto& without = *new Trees; // one product gets new names, while another is open
    Trees now{rootsAbove(node), _VorHierarchy::numChanges - _VorHierarchy::numRenamings, numNoted};
    if (now == without) return;
    readThose([&](const VorHierarchy& unread) { return haveCommonRoot(unread, node); });
    without = std::move(now); // those that were there are read, or can't be
}

void readUnreadReferrersBelow(VorHierarchy& node) {
    readThose([&](const VorHierarchy& unread) {
        const VorHierarchy* at = &unread;
        while (at && at != &node) at = _VorHierarchy::cast(at)->parentNode();
        return at != nullptr;
    });
}

bool readUnread(VorHierarchy* node) {
    _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(node);
    return !unit || !unit->loadState().isUnread() || (VorEntityFactory::initCount() && readFileOf(*unit));
}

void readAssembliesIn(VorHierarchy& top) {
    for (std::vector<VorHierarchy*> open{&top}; !open.empty() && LoadState::anyUnread();) {
        _VorAssembly* const assembly = _VorAssembly::cast(placedAt(open.back()));
        open.pop_back();
        if (!assembly) continue;
        if (assembly->loadState().isUnread()) readFileOf(*assembly);
        for (VorEntity* child : assembly->children()) open.push_back(static_cast<VorHierarchy*>(child));
    }
}

} // namespace quill
