#include <quill/import/LateReferences.h>

#include <quill/features/exchange/Exchange.h>
#include <quill/hierarchy/nodes/LoadRoot.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/import/structure/FileLinks.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/store/Keys.h>
#include <quill/pmi/store/PathAtom.h>
#include <quill/pmi/store/ReferringNodes.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>

// References follow their nodes to other names and places. One that leads to a file that was not read knows
// the nodes only so far, and has to go on from there once the file is read.

namespace quill {
namespace {

/// The references of one node that end too early
class OpenEnds {
  public:
    void leadInto(VorUnitHierarchy& node, VorUnitHierarchy& owner, const _VorPMIDataManager& manager) {
        leadOn(&node, owner, manager, [&](pmi::End& end) { return resolveStraight(end, owner); });
    }
    /// Those of which not even the first node has been found
    void begin(VorUnitHierarchy& owner, const _VorPMIDataManager& manager) {
        leadOn(nullptr, owner, manager, [&](pmi::End& end) { return resolveWhole(end, owner); });
    }

  private:
    template <class F>
    void leadOn(const VorHierarchy* last, VorUnitHierarchy& owner, const _VorPMIDataManager& manager,
                F&& resolve) {
        const auto& records = manager.associations();
        const std::pair now(records.size(), records.empty() ? 0 : records.back()->serial);
        if (std::exchange(_edition, now) != now) find(manager);
        if (_areInValues) {
            pmi::findNodesOfValues(manager);
            findInValues(manager);
        }
        const auto ends = _after.extract(last);
        if (ends.empty()) return;
        for (pmi::End* end : ends.mapped()) {
            if (resolve(*end)) continue;
            pmi::noteReference(owner, *end);
            add(*end);
        }
    }
    void find(const _VorPMIDataManager& manager) {
        _after.clear();
        for (const auto& record : manager.associations())
            for (pmi::End* end : {&record->source, &record->destination}) add(*end);
        findInValues(manager);
    }
    void findInValues(const _VorPMIDataManager& manager) {
        const auto isOpen = [](const auto& entry) {
            const auto& [key, value] = entry;
            return pmi::mayHoldReference(key->text()) && pmi::PathAtom::mayGoOn(value.get()) &&
                   value->text().contains(ngidStart);
        };
        _areInValues = std::ranges::any_of(
            manager.entities(_VorPMIEntityImpl::generic), [&](const _VorPMIEntityImpl* entity) {
                return std::ranges::any_of(static_cast<const _VorPMIGenericImpl&>(*entity).entries(), isOpen);
            });
    }
    void add(pmi::End& end) {
        VorHierarchy* last = nullptr;
        if (end.getLastLinkNode(last)) return;
        for (int i = 0; i < end.numLinks() && end.link(i).node(); ++i) last = end.link(i).node();
        if (last || end.numLinks()) _after[placedAt(last)].push_back(&end);
    }

    std::pair<std::size_t, std::uint64_t> _edition{~std::size_t(0), 0}; // of the list of references
    std::unordered_map<const VorHierarchy*, std::vector<pmi::End*>> _after;
    bool _areInValues = false;
};

} // namespace

/// Those of the model that was read last, by the number of the node whose they are
static std::unordered_map<long, OpenEnds>& openEndsAround(const VorUnitHierarchy& node) {
    static std::unordered_map<long, OpenEnds> openEnds;
    static long model = -1;
    if (const long root = _VorHierarchy::cast(&node)->getRoot()->allocIndex();
        std::exchange(model, root) != root)
        openEnds.clear();
    return openEnds;
}

void followReferencesInto(VorUnitHierarchy& node) {
    std::unordered_map<long, OpenEnds>& openEnds = openEndsAround(node);
    const auto followFrom = [&](VorUnitHierarchy& owner) {
        const _VorUnitHierarchy& unit = *_VorUnitHierarchy::cast(&owner);
        if (const _VorPMIDataManager* manager = unit.get_VorPMIDataManager())
            openEnds[owner.allocIndex()].leadInto(node, owner, *manager);
        if (!unit.features().empty()) features::findNodesOfFeatures(owner);
    };
    std::unordered_set<const VorHierarchy*> seen;
    for (std::vector<VorHierarchy*> open{&node}; !open.empty();) {
        VorHierarchy* const inner = open.back();
        open.pop_back();
        if (const _VorUnitHierarchy* unit = _VorUnitHierarchy::cast(inner))
            open.insert(open.end(), unit->instances().begin(), unit->instances().end());
        VorHierarchy* const above = inner->parent();
        if (!above || !seen.insert(above).second) continue;
        open.push_back(above);
        followFrom(static_cast<VorUnitHierarchy&>(*above));
    }
    for (VorUnitHierarchy* beside : pmi::nodesLeadingTo(node))
        if (!seen.contains(beside)) followFrom(*beside);
}

void followReferencesFromNewPlaces(VorUnitHierarchy& node) {
    std::unordered_map<long, OpenEnds>& openEnds = openEndsAround(node);
    for (VorUnitHierarchy* owner : pmi::nodesWithOpenPaths()) {
        if (!haveCommonRoot(*owner, node)) continue;
        const _VorUnitHierarchy& unit = *_VorUnitHierarchy::cast(owner);
        if (const _VorPMIDataManager* manager = unit.get_VorPMIDataManager())
            openEnds[owner->allocIndex()].begin(*owner, *manager);
        if (!unit.features().empty()) features::findNodesOfFeatures(*owner);
    }
}

/// The files of an assembly and of all that hold it, but those of the roots; and their marks where files have
/// copies
static std::vector<std::string> filesAround(VorHierarchy* assembly) {
    std::vector<std::string> files;
    std::unordered_set<const VorHierarchy*> seen;
    for (std::vector<VorHierarchy*> open{assembly}; !open.empty();) {
        VorHierarchy* const above = open.back();
        open.pop_back();
        if (!above || !seen.insert(above).second) continue;
        const _VorHierarchy& block = *_VorHierarchy::cast(above);
        const _VorUnitHierarchy& unit = *_VorUnitHierarchy::cast(above);
        if (!block.parentNode() && unit.instances().empty()) continue;
        if (block.source()) files.push_back(SourceFile::pathOf(*block.source()));
        if (const JtString& mark = unit.loadState().copyMark(); !mark.empty()) files.push_back(mark.utf8());
        open.push_back(block.parentNode());
        for (_VorInstance* place : unit.instances()) open.push_back(place->parentNode());
    }
    return files;
}

/// Reads those of the unread assemblies whose files lead to one of these. False when there are none.
static bool readThoseThatLeadTo(const std::vector<std::string>& files,
                                const std::vector<_VorUnitHierarchy*>& unread) {
    static FileLinks links; // of the model that was asked for last, where many nodes may change
    static long model = -1;
    if (unread.empty()) return false;
    if (const long root = _VorHierarchy::cast(&unread.front()->unitNode())->getRoot()->allocIndex();
        std::exchange(model, root) != root)
        links = {};
    for (const _VorUnitHierarchy* unit : unread)
        if (!links.know(unit->loadState().file()->path())) links.follow(unit->loadState().reference());
    const auto leading = links.leadingTo(files);
    bool any = false;
    for (_VorUnitHierarchy* unit : unread)
        if (leading.contains(unit->loadState().file()->path()))
            any |= readFileOf(*unit) && !unit->loadState().isUnread();
    return any;
}

void readWhatLeadsBackTo(VorHierarchy& node) {
    if (!LoadState::anyUnread()) return;
    const auto unreadAround = [&] {
        std::vector<_VorUnitHierarchy*> unread;
        for (VorUnitHierarchy* each : pmi::nodesBeforeOpenEnds()) {
            _VorUnitHierarchy* const unit =
                _VorAssembly::cast(each) ? _VorUnitHierarchy::cast(each) : nullptr;
            if (unit && unit->loadState().isUnread() && !unit->loadState().isChanged() &&
                haveCommonRoot(*each, node))
                unread.push_back(unit);
        }
        return unread;
    };
    for (bool goOn = true; goOn;) {
        const auto unread = unreadAround();
        goOn = !unread.empty() &&
               readThoseThatLeadTo(filesAround(_VorHierarchy::cast(&node)->parentNode()), unread);
    }
}

void readWhatMayHold(VorHierarchy& assembly, VorHierarchy& child) {
    if (!LoadState::anyUnread() || !_VorAssembly::cast(placedAt(&child))) return;
    const auto unreadBelow = [&] {
        std::vector<_VorUnitHierarchy*> unread;
        std::unordered_set<const VorHierarchy*> seen;
        for (std::vector<VorHierarchy*> open{&child}; !open.empty();) {
            _VorAssembly* const placed = _VorAssembly::cast(placedAt(open.back()));
            open.pop_back();
            if (!placed || !seen.insert(&placed->node()).second) continue;
            if (placed->loadState().isUnread() && haveCommonRoot(placed->node(), assembly))
                unread.push_back(placed);
            for (VorEntity* each : placed->children()) open.push_back(static_cast<VorHierarchy*>(each));
        }
        return unread;
    };
    for (bool goOn = true; goOn;) {
        const auto unread = unreadBelow();
        goOn = !unread.empty() && readThoseThatLeadTo(filesAround(&assembly), unread);
    }
}

} // namespace quill
