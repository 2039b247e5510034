#include <quill/import/LateReferences.h>

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/hierarchy/nodes/LoadRoot.h>
#include <quill/hierarchy/nodes/NamesInFile.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NgidText.h>
#include <quill/hierarchy/references/NodeIndex.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/OpenPaths.h>
#include <quill/hierarchy/references/PathText.h>
#include <quill/import/structure/FileLinks.h>
#include <quill/motion/_VorMotionManager.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/store/Keys.h>
#include <quill/pmi/store/PathAtom.h>
#include <quill/pmi/store/ReferringNodes.h>
#include <quill/pmi/store/_VorPMIDataManager.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>
#include <quill/tarn/storage/JtStorageLocation.h>

#include <algorithm>
#include <iterator>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>

// References follow their nodes to other names and places. One that leads to a file that was not read knows
// the nodes only so far, and has to go on from there once the file is read.

namespace quill {
namespace {

/// Materials or features of one node whose paths end too early, by the last node that these know. While the
/// file of that is unread, nothing else can lead them on; the others may go on with any file.
template <class T> class OpenHolders {
  public:
    void add(T& holder, const _VorReference* path) {
        const VorHierarchy* last = nullptr;
        for (int i = 0; path && i < path->numLinks() && path->link(i).node(); ++i)
            last = placedAt(path->link(i).node());
        const _VorUnitHierarchy* unit = last ? _VorUnitHierarchy::cast(last) : nullptr;
        _after[unit && unit->loadState().isUnread() ? last : nullptr].insert(&holder);
    }
    std::unordered_set<T*> take(const VorHierarchy* last) {
        std::unordered_set<T*> taken;
        for (const VorHierarchy* each : {last, static_cast<const VorHierarchy*>(nullptr)})
            if (auto found = _after.extract(each)) taken.merge(found.mapped());
        return taken;
    }
    bool empty() const { return _after.empty(); }
    void clear() { _after.clear(); }

  private:
    std::unordered_map<const VorHierarchy*, std::unordered_set<T*>> _after;
};

/// How many of `_VorHierarchy::numChanges` came from files that were read late
std::size_t numReadNodes = 0;

/// The references of one node that end too early
class OpenEnds {
  public:
    void leadInto(VorUnitHierarchy& node, VorUnitHierarchy& owner) {
        leadOn(&node, owner, [&](pmi::End& end) { return resolveStraight(end, owner); });
    }
    /// Those of which not even the first node has been found
    void begin(VorUnitHierarchy& owner) {
        leadOn(nullptr, owner, [&](pmi::End& end) { return resolveWhole(end, owner); });
    }
    bool areAny(VorUnitHierarchy& owner) {
        if (const _VorPMIDataManager* manager = _VorUnitHierarchy::cast(&owner)->get_VorPMIDataManager())
            find(*manager);
        findHolders(owner);
        return _areInValues || !_after.empty() || !_materials.empty() || !_features.empty();
    }
    /// All of them, unless no node has come or gone since
    void leadAllOn(VorUnitHierarchy& owner) {
        const std::size_t now = _VorHierarchy::numChanges - quill::numRenamings, moves = numMoves();
        if (std::exchange(_asOf, now) == now) return;
        begin(owner);
        std::vector<const VorHierarchy*> known;
        for (const auto& [last, ends] : _after)
            if (last) known.push_back(last);
        if (std::exchange(_asOfMoves, moves) != moves)
            for (const auto& [last, ends] : _beforeFiles) known.push_back(last);
        for (const VorHierarchy* last : known)
            leadOn(
                last, owner, [&](pmi::End& end) { return resolveWhole(end, owner); }, false);
    }

  private:
    template <class F>
    void leadOn(const VorHierarchy* last, VorUnitHierarchy& owner, F&& resolve, bool withValues = true) {
        if (_VorPMIDataManager* manager = _VorUnitHierarchy::cast(&owner)->get_VorPMIDataManager())
            leadOn(last, owner, *manager, resolve, withValues);
        leadHoldersOn(last, owner);
        _VorUnitHierarchy::cast(&owner)->resolveDefaultModelView();
    }
    void leadHoldersOn(const VorHierarchy* last, VorUnitHierarchy& owner) {
        const bool hasOthers = takeOpenPathsFrom(owner);
        if (!std::exchange(_areHoldersKnown, true) || hasOthers) findHolders(owner);
        for (_VorMaterial* material : _materials.take(last)) {
            material->setOwnerNode(material->ownerNode());
            add(*material);
        }
        PathFinder paths(owner);
        for (const VorFeature* feature : _features.take(last)) {
            features::follow(*feature, paths);
            add(*feature);
        }
        if (!_features.empty()) pmi::noteOpenPath(owner);
        takeOpenPathsFrom(owner); // they are in the table
    }
    void findHolders(const VorUnitHierarchy& owner) {
        _materials.clear();
        _features.clear();
        const _VorAttribList& attributes = _VorHierarchy::cast(&owner)->attributes();
        for (int i = 0; VorAttrib* each = attributes.get(i, VorEntity::VorMATERIAL); ++i)
            add(impl(static_cast<VorMaterial&>(*each)));
        for (const VorFeature* feature : _VorUnitHierarchy::cast(&owner)->features())
            features::forEachFeature(*feature, [&](const VorFeature& each) { add(each); });
    }
    void add(_VorMaterial& material) {
        const VorReference* path = material.overridePath();
        if (path && path->impl() && isOpen(*path->impl())) _materials.add(material, path->impl());
    }
    void add(const VorFeature& feature) {
        features::forEachOpenPath(feature, [&](const _VorReference* path) { _features.add(feature, path); });
    }
    template <class F>
    void leadOn(const VorHierarchy* last, VorUnitHierarchy& owner, _VorPMIDataManager& manager, F&& resolve,
                bool withValues) {
        const auto& records = manager.associations();
        const std::pair now(records.size(), records.empty() ? 0 : records.back()->serial);
        if (std::exchange(_edition, now) != now) find(manager);
        if (_areInValues && withValues) {
            pmi::findNodesOfValues(manager);
            findInValues(manager);
        }
        std::vector<OpenEnd> ends;
        for (Ends* each : {&_after, &_beforeFiles})
            if (const auto found = each->extract(last))
                ends.insert(ends.end(), found.mapped().begin(), found.mapped().end());
        for (const auto& [end, record] : ends) {
            const bool isResolved = resolve(*end);
            manager.noteEnds(*record);
            if (isResolved) continue;
            pmi::noteReference(owner, *end);
            add(*end, *record);
        }
    }
    void find(const _VorPMIDataManager& manager) {
        _after.clear();
        _beforeFiles.clear();
        for (const auto& record : manager.associations())
            for (pmi::End* end : {&record->source, &record->destination}) add(*end, *record);
        findInValues(manager);
    }
    void findInValues(const _VorPMIDataManager& manager) {
        const auto isOpen = [](const auto& entry) {
            const pmi::Atom& value = entry.second;
            return pmi::PathAtom::mayGoOn(value.get()) && value->text().contains(ngidStart);
        };
        _areInValues = std::ranges::any_of(
            manager.entities(_VorPMIEntityImpl::generic), [&](const _VorPMIEntityImpl* entity) {
                return std::ranges::any_of(static_cast<const _VorPMIGenericImpl&>(*entity).references(),
                                           isOpen);
            });
    }
    void add(pmi::End& end, const VorPMIAttrAssociation& record) {
        VorHierarchy* last = nullptr;
        if (end.getLastLinkNode(last)) return;
        for (int i = 0; i < end.numLinks() && end.link(i).node(); ++i) last = end.link(i).node();
        if (!last && !end.numLinks()) return;
        const VorHierarchy* const node = placedAt(last);
        const _VorUnitHierarchy* const unit = node ? _VorUnitHierarchy::cast(node) : nullptr;
        (unit && unit->loadState().isUnread() ? _beforeFiles : _after)[node].emplace_back(&end, &record);
    }

    std::size_t _asOf = ~std::size_t(0), _asOfMoves = _asOf;
    std::pair<std::size_t, std::uint64_t> _edition{~std::size_t(0), 0}; // of the list of references
    using OpenEnd = std::pair<pmi::End*, const VorPMIAttrAssociation*>;
    using Ends = std::unordered_map<const VorHierarchy*, std::vector<OpenEnd>>;
    Ends _after;       // by the last nodes that they know
    Ends _beforeFiles; // the same where the file of that is unread: while no node moves, only that leads them
                       // on
    bool _areInValues = false;
    OpenHolders<_VorMaterial> _materials;
    OpenHolders<const VorFeature> _features;
    bool _areHoldersKnown = false;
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

std::size_t numMoves() { return _VorHierarchy::numChanges - numRenamings - numReadNodes; }
void noteOnlyRead(std::size_t movesBefore) { numReadNodes += numMoves() - movesBefore; }

void followReferencesInto(VorUnitHierarchy& node) {
    std::unordered_map<long, OpenEnds>& openEnds = openEndsAround(node);
    const auto followFrom = [&](VorUnitHierarchy& owner) {
        openEnds[owner.allocIndex()].leadInto(node, owner);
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
    followMotionsInto(*_VorUnitHierarchy::cast(&node));
}

void followReferencesFromNewPlaces(VorUnitHierarchy& node) {
    std::unordered_map<long, OpenEnds>& openEnds = openEndsAround(node);
    for (VorUnitHierarchy* owner : pmi::nodesWithOpenPaths())
        if (haveCommonRoot(*owner, node)) openEnds[owner->allocIndex()].begin(*owner);
}

void followReferencesGivenBefore(VorHierarchy& node) {
    for (VorUnitHierarchy* owner : pmi::nodesWithOpenPathsBy(node))
        if (haveCommonRoot(*owner, node)) openEndsAround(*owner)[owner->allocIndex()].leadAllOn(*owner);
}

void followReferencesOfRenamed(VorHierarchy& root) {
    if (!NamesInFile::differ()) return;
    std::vector<VorUnitHierarchy*> owners;
    std::unordered_set<const VorHierarchy*> seen{nullptr};
    for (std::vector<VorHierarchy*> open{&root}; !open.empty();) {
        VorHierarchy* const node = placedAt(open.back());
        open.pop_back();
        if (!seen.insert(node).second) continue;
        if (VorUnitHierarchy& unit = static_cast<VorUnitHierarchy&>(*node); OpenEnds().areAny(unit))
            owners.push_back(&unit);
        if (const _VorAssembly* assembly = _VorAssembly::cast(node))
            for (VorEntity* child : assembly->children()) open.push_back(static_cast<VorHierarchy*>(child));
    }
    if (owners.empty()) return; // a callback may save thousands of parts, each after it has renamed them
    const NamesInFile names;
    for (VorUnitHierarchy* owner : owners) openEndsAround(*owner)[owner->allocIndex()].leadAllOn(*owner);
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
        if (const auto* place = Jt::as<JtFSStorageLocation>(block.source().get()))
            files.push_back(place->place());
        if (const JtString& mark = unit.loadState().copyMark(); !mark.empty()) files.push_back(mark.utf8());
        open.push_back(block.parentNode());
        for (_VorInstance* place : unit.instances()) open.push_back(place->parentNode());
    }
    return files;
}

static std::optional<FileLinks>& knownLinks() {
    static auto& links = *new std::optional<FileLinks>; // nodes may outlive main()
    return links;
}

namespace {

/// The files that lead to some others, and the assemblies that stand for them and were not read
struct Holders {
    std::vector<std::string> files; // those others
    std::unordered_set<std::string> leading;
    std::vector<_VorUnitHierarchy*> referring, silent; // by whether their content may refer to nodes below
};

/// Holds until an assembly is read, another one isn't, or a file is replaced.
struct KnownHolders {
    std::unordered_multimap<std::string, _VorUnitHierarchy*> unread; // by file, once something leads to one
    Holders last; // many nodes of one assembly may change one after another
};

} // namespace

static std::optional<KnownHolders>& knownHolders() {
    static auto& holders = *new std::optional<KnownHolders>;
    return holders;
}

void forgetHolders() { knownHolders().reset(); }

void forgetFileLinks() { knownLinks().reset(); }

void noteNewFile(const Jt::SharedPtr<JtStorageLocation>& place) {
    forgetHolders();
    if (knownLinks()) knownLinks()->noteNew(place);
}

/// Which files lead where, of all assemblies that were not read. Each is opened once, however many nodes
/// change.
static const FileLinks& linksOfUnread() {
    std::optional<FileLinks>& links = knownLinks();
    std::vector<_VorUnitHierarchy*> unread = takeNewlyUnread();
    if (!links) {
        links.emplace();
        unread = LoadState::allUnread();
        std::erase_if(unread, [](_VorUnitHierarchy* unit) { return !_VorAssembly::cast(&unit->unitNode()); });
    }
    links->followNew();
    links->follow(unread);
    return *links;
}

/// Of the files around an assembly
static const Holders& holdersOf(VorHierarchy& assembly) {
    if (!knownHolders()) knownHolders().emplace();
    auto& [unread, last] = *knownHolders();
    Holders holders;
    holders.files = filesAround(&assembly);
    if (last.files == holders.files) return last;
    const FileLinks& links = linksOfUnread();
    holders.leading = links.leadingTo(holders.files);
    if (!holders.leading.empty() && unread.empty())
        for (_VorUnitHierarchy* unit : LoadState::allUnread())
            if (_VorAssembly::cast(&unit->unitNode())) unread.emplace(unit->loadState().file()->path(), unit);
    const auto referring = links.referringTo(holders.files);
    for (const std::string& path : holders.leading) {
        auto& units = referring.contains(path) ? holders.referring : holders.silent;
        const auto [first, end] = unread.equal_range(path);
        for (auto each = first; each != end; ++each) units.push_back(each->second);
    }
    return last = std::move(holders);
}

/// Reads those assemblies that stand in a tree with the node. False when there are none.
static bool readThoseAround(const VorHierarchy& node, std::vector<_VorUnitHierarchy*> unread) {
    std::erase_if(unread, [&](const _VorUnitHierarchy* unit) {
        return unit->loadState().isChanged() || !haveCommonRoot(unit->unitNode(), node);
    });
    std::ranges::sort(unread, {},
                      [](const _VorUnitHierarchy* unit) { return unit->unitNode().allocIndex(); });
    bool any = false;
    for (_VorUnitHierarchy* unit : unread)
        any |= unit->loadState().isUnread() && readFileOf(*unit) && !unit->loadState().isUnread();
    return any;
}

/// Whether a reference of what was read leads to the node or into its file.
static bool isReferredTo(const _VorUnitHierarchy& unit) {
    return _VorReferenceLink::leadsTo(unit.unitNode()) ||
           std::ranges::any_of(unit.instances(),
                               [](_VorInstance* place) { return _VorReferenceLink::leadsTo(place->node()); });
}

bool readWhatHoldsToo(VorHierarchy& node) {
    VorHierarchy* const above = _VorHierarchy::cast(&node)->parentNode();
    bool any = false;
    for (bool goOn = above != nullptr; goOn && LoadState::anyUnread(); any |= goOn) {
        const Holders& holders = holdersOf(*above);
        std::vector<_VorUnitHierarchy*> unread = holders.referring;
        std::ranges::copy_if(holders.silent, std::back_inserter(unread),
                             [](const _VorUnitHierarchy* unit) { return isReferredTo(*unit); });
        goOn = readThoseAround(node, std::move(unread));
    }
    return any;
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
        std::vector<_VorUnitHierarchy*> unread = unreadBelow();
        if (unread.empty()) return;
        const auto& leading = holdersOf(assembly).leading;
        std::erase_if(unread, [&](const _VorUnitHierarchy* unit) {
            return !leading.contains(unit->loadState().file()->path());
        });
        goOn = readThoseAround(assembly, std::move(unread));
    }
}

} // namespace quill
