#include <quill/hierarchy/nodes/UnreadReferrers.h>

#include <quill/core/LateLoad.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/hierarchy/nodes/LoadRoot.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodeIndex.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>
#include <map>
#include <unordered_map>
#include <unordered_set>
#include <utility>

namespace quill {
namespace {

// By the numbers of the nodes, so that they are read in one order. Never destroyed: a host's own static nodes
// may go later.
std::map<long, _VorUnitHierarchy*>& all() {
    static auto* const units = new std::map<long, _VorUnitHierarchy*>;
    return *units;
}

std::map<long, _VorUnitHierarchy*>& newAssemblies() {
    static auto* const units = new std::map<long, _VorUnitHierarchy*>;
    return *units;
}

std::size_t numNoted = 0;

/// Whether one of them stands in a tree with the node. Many nodes of another model may change meanwhile.
bool mayReferTo(VorHierarchy& node) {
    static auto& roots = *new std::unordered_set<const VorHierarchy*>;
    static std::pair<std::size_t, std::size_t> asOf;
    const std::pair now(_VorHierarchy::numChanges - numRenamings, numNoted);
    if (asOf != now) {
        roots.clear();
        for (const auto& [number, unit] : all())
            for (const VorHierarchy* root : rootsAbove(unit->unitNode())) roots.insert(root);
        asOf = now;
    }
    return std::ranges::any_of(rootsAbove(node),
                               [&](const VorHierarchy* root) { return roots.contains(root); });
}

/// Also while the node is being destroyed
bool isAssembly(const _VorUnitHierarchy& unit) {
    return _VorHierarchy::cast(&unit.unitNode())->type() == VorEntity::VorASSEMBLY;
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
    if (isAssembly(unit)) {
        forgetHolders();
        newAssemblies().emplace(unit.unitNode().allocIndex(), &unit);
    }
    if (!reference.propValue(JtString(leadsBesideKey))) return;
    all().emplace(unit.unitNode().allocIndex(), &unit);
    ++numNoted;
}

void forgetUnread(_VorUnitHierarchy& unit) {
    if (isAssembly(unit)) forgetHolders();
    if (!all().empty()) all().erase(unit.unitNode().allocIndex());
    if (!newAssemblies().empty()) newAssemblies().erase(unit.unitNode().allocIndex());
    if (!LoadState::anyUnread()) forgetFileLinks();
}

std::vector<_VorUnitHierarchy*> takeNewlyUnread() {
    std::vector<_VorUnitHierarchy*> units;
    for (const auto& [number, unit] : std::exchange(newAssemblies(), {})) units.push_back(unit);
    return units;
}

void readUnreadReferrers(VorHierarchy& node) {
    do
        if (!all().empty() && mayReferTo(node))
            readThose([&](const VorHierarchy& unread) { return haveCommonRoot(unread, node); });
    while (readWhatHoldsToo(node)); // they may name further ones
}

static VorHierarchy* joining = nullptr;

VorHierarchy* joiningNode() { return joining; }

void readBeforeJoining(VorHierarchy& assembly, VorHierarchy* child) {
    const bool isUnread = _VorAssembly::cast(&assembly)->loadState().isUnread();
    if (isUnread && child && !_VorHierarchy::cast(child)->parentNode()) joining = placedAt(child);
    VorLateLoad::beforeChange(&assembly);
    joining = nullptr;
}

/// By the numbers of the nodes that have left. Links, as the models may go first.
static std::unordered_map<long, _VorReferenceLink>& modelsLeft() {
    static auto* const models = new std::unordered_map<long, _VorReferenceLink>;
    return *models;
}

void noteLeaving(VorHierarchy& node) {
    if (!LoadState::anyUnread()) modelsLeft().clear();
    if (LoadState::anyUnread() && _VorAssembly::cast(&node))
        modelsLeft()[node.allocIndex()].setNode(_VorHierarchy::cast(&node)->getRoot());
}

VorHierarchy* modelLeftBy(const VorHierarchy& root) {
    const auto left = modelsLeft().find(root.allocIndex());
    return left == modelsLeft().end() ? nullptr : left->second.node();
}

void readUnreadReferrersBelow(VorHierarchy& node) {
    readThose([&](const VorHierarchy& unread) {
        const VorHierarchy* at = &unread;
        while (at && at != &node) at = _VorHierarchy::cast(at)->parentNode();
        return at != nullptr;
    });
}

} // namespace quill
