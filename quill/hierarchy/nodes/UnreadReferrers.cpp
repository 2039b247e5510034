#include <quill/hierarchy/nodes/UnreadReferrers.h>

#include <quill/core/VorEntityFactory.h>
#include <quill/hierarchy/nodes/LoadRoot.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/tarn/storage/JtPartition.h>

#include <map>

namespace quill {
namespace {

// By the numbers of the nodes, so that they are read in one order. Never destroyed: a host's own static nodes
// may go later.
std::map<long, _VorUnitHierarchy*>& all() {
    static auto* const units = new std::map<long, _VorUnitHierarchy*>;
    return *units;
}

template <class F> void readThose(const F& areMeant) {
    if (all().empty() || !VorEntityFactory::initCount()) return;
    for (long next = 0;;) { // a file may name others, whose nodes are newer
        const auto unit = all().lower_bound(next);
        if (unit == all().end()) return;
        next = unit->first + 1;
        if (areMeant(unit->second->unitNode())) readFileOf(*unit->second);
    }
}

} // namespace

void noteUnread(_VorUnitHierarchy& unit, const JtPartition& reference) {
    if (reference.propValue(JtString(leadsBesideKey))) all().emplace(unit.unitNode().allocIndex(), &unit);
}

void forgetUnread(_VorUnitHierarchy& unit) {
    if (!all().empty()) all().erase(unit.unitNode().allocIndex());
}

void readUnreadReferrers(VorHierarchy& node) {
    readThose([&](const VorHierarchy& unread) { return haveCommonRoot(unread, node); });
    readWhatLeadsBackTo(node);
}

void readUnreadReferrersBelow(VorHierarchy& node) {
    readThose([&](const VorHierarchy& unread) {
        const VorHierarchy* at = &unread;
        while (at && at != &node) at = _VorHierarchy::cast(at)->parentNode();
        return at != nullptr;
    });
}

} // namespace quill
