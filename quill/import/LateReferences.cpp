#include <quill/import/LateReferences.h>

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/features/model/VorFeatureImpl.h>
#include <quill/hierarchy/nodes/LoadRoot.h>
#include <quill/hierarchy/nodes/NamesInFile.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/OpenPaths.h>
#include <quill/hierarchy/references/PathText.h>
#include <quill/hierarchy/references/SoughtNodes.h>
#include <quill/import/structure/FileLinks.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/pmi/store/ReferringNodes.h>
#include <quill/tarn/storage/JtStorageLocation.h>

#include <algorithm>
#include <iterator>
#include <memory>
#include <optional>
#include <ranges>
#include <set>
#include <unordered_map>
#include <unordered_set>
#include <utility>

// References follow their nodes to other names and places. One that leads to a file that was not read knows
// the nodes only so far, and has to go on from there once the file is read.

namespace quill {
namespace {

const _VorReference* openPathOf(const VorMaterial& material) {
    const VorReference* const path = impl(material).overridePath();
    return path && path->impl() && isOpen(*path->impl()) ? path->impl() : nullptr;
}

/// The paths of materials and features that lead from one node and end too early. Some of them may be gone.
class OpenPaths {
  public:
    explicit OpenPaths(const VorUnitHierarchy& owner) {
        const _VorAttribList& attributes = _VorHierarchy::cast(&owner)->attributes();
        for (int i = 0; VorAttrib* each = attributes.get(i, VorEntity::VorMATERIAL); ++i)
            if (auto& material = static_cast<VorMaterial&>(*each); openPathOf(material)) add(material);
        for (const VorFeature* feature : _VorUnitHierarchy::cast(&owner)->features())
            features::forEachFeature(*feature, [&](const VorFeature& each) {
                features::forEachOpenPath(each, [&](const PathText& path) { add(path); });
            });
    }
    bool empty() const { return _newMaterials.empty() && _newTexts.empty(); }
    void add(VorMaterial& holder) { _newMaterials.insert(&holder); }
    void add(const PathText& path) { _newTexts.insert(path.handle()); }
    void leadOn(VorUnitHierarchy& owner, const Arrivals& arrivals) {
        sortNew(owner);
        for (VorMaterial* material : take(_materials, arrivals)) {
            if (!holds(owner, material)) continue;
            impl(*material).followOverride();
            add(*material);
        }
        PathFinder paths(owner);
        for (const PathText::Handle& text : take(_texts, arrivals)) {
            PathText path(text);
            features::follow(path, owner.isOfType(VorEntity::VorPART) ? nullptr : &owner, paths);
            add(path);
        }
    }

  private:
    using Materials = std::unordered_set<VorMaterial*>;
    using Texts = std::set<PathText::Handle, std::owner_less<>>;

    static bool holds(const VorUnitHierarchy& owner, const VorMaterial* material) {
        return _VorHierarchy::cast(&owner)->attributes().holds(material);
    }
    template <class T> static T take(SoughtNodes<T>& from, const Arrivals& arrivals) {
        T taken;
        from.take(arrivals, [&](T&& found) { taken.merge(found); });
        return taken;
    }
    void sortNew(const VorUnitHierarchy& owner) {
        for (VorMaterial* material : std::exchange(_newMaterials, {}))
            if (const _VorReference* path = holds(owner, material) ? openPathOf(*material) : nullptr)
                _materials.note(*path, [&](Materials& materials) { materials.insert(material); });
        for (const PathText::Handle& text : std::exchange(_newTexts, {}))
            if (const PathText path(text); path.isOpen())
                _texts.note(path.links(), [&](Texts& texts) { texts.insert(text); });
    }

    Materials _newMaterials;
    Texts _newTexts;
    SoughtNodes<Materials> _materials;
    SoughtNodes<Texts> _texts;
};

/// Those of the model that was read last, by the number of the node whose they are
std::unordered_map<long, OpenPaths>& knownOpenPaths() {
    static auto& paths = *new std::unordered_map<long, OpenPaths>; // nodes may outlive main()
    return paths;
}

OpenPaths& openPathsFrom(const VorUnitHierarchy& node) {
    static long model = -1;
    if (const long root = _VorHierarchy::cast(&node)->getRoot()->allocIndex();
        std::exchange(model, root) != root)
        knownOpenPaths().clear();
    return knownOpenPaths().try_emplace(node.allocIndex(), node).first->second;
}

template <class T> void addIfKnown(const VorHierarchy& start, T& path) {
    const auto known = knownOpenPaths().find(start.allocIndex());
    if (known != knownOpenPaths().end()) known->second.add(path);
}

/// The references of that node that end too early
void leadOn(VorUnitHierarchy& owner, const Arrivals& arrivals) {
    _VorUnitHierarchy& unit = *_VorUnitHierarchy::cast(&owner);
    pmi::findNodesOfPMI(owner);
    openPathsFrom(owner).leadOn(owner, arrivals);
    unit.resolveDefaultModelView();
}

/// What the nodes go by that came with the file of that one. Others that it places have been there before.
std::vector<JtString> idsBelow(VorHierarchy& top, long lastBefore) {
    std::vector<JtString> ids;
    std::unordered_set<const VorHierarchy*> seen;
    for (std::vector<VorHierarchy*> open{&top}; !open.empty();) {
        VorHierarchy* const node = open.back();
        open.pop_back();
        if (!seen.insert(node).second) continue;
        std::ranges::move(idsAtAllPlaces(*node), std::back_inserter(ids));
        VorHierarchy* const placed = placedAt(node);
        if (placed != node && !_VorHierarchy::cast(placed)->parentNode()) open.push_back(placed);
        if (const _VorAssembly* assembly = _VorAssembly::cast(node))
            for (VorEntity* child : std::views::reverse(assembly->children())) {
                if (node == &top && child->allocIndex() == lastBefore) break;
                open.push_back(static_cast<VorHierarchy*>(child));
            }
    }
    return ids;
}

} // namespace

void noteOpenPath(const VorHierarchy& start, VorMaterial& holder) { addIfKnown(start, holder); }
void noteOpenPath(const VorHierarchy& start, const PathText& path) { addIfKnown(start, path); }

void followReferencesInto(VorUnitHierarchy& node, bool wasAwaited, long lastBefore) {
    const Arrivals some{&node, idsBelow(node, lastBefore)}, last{&node};
    const auto followFrom = [&](VorUnitHierarchy& owner) {
        leadOn(owner, !wasAwaited || LoadState::anyUnreadAround(owner) ? some : last);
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
    for (VorUnitHierarchy* beside : pmi::nodesWithOpenPaths())
        if (haveCommonRoot(*beside, node) && seen.insert(beside).second) followFrom(*beside);
}

void followReferencesFromNewPlaces(VorUnitHierarchy& node) {
    for (VorUnitHierarchy* owner : pmi::nodesWithOpenPaths())
        if (haveCommonRoot(*owner, node)) leadOn(*owner, {});
}

void followReferencesGivenBefore(VorHierarchy& node) {
    const std::vector<VorUnitHierarchy*> owners = pmi::nodesWithOpenPaths();
    if (owners.empty()) return;
    const Arrivals it{nullptr, idsAtAllPlaces(node)};
    for (VorUnitHierarchy* owner : owners)
        if (haveCommonRoot(*owner, node)) leadOn(*owner, it);
}

void readIfSought(VorHierarchy& node) {
    _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(placedAt(&node));
    if (!unit || !unit->loadState().isUnread()) return;
    const auto owners = pmi::nodesWithOpenPaths();
    if (std::ranges::any_of(owners, [&](VorUnitHierarchy* owner) { return haveCommonRoot(*owner, node); }))
        readFileOf(*unit);
}

static bool hasOpenPath(const VorUnitHierarchy& node) {
    const _VorPMIDataManager* const manager = _VorUnitHierarchy::cast(&node)->get_VorPMIDataManager();
    return (manager && pmi::hasOpenPath(*manager)) || !OpenPaths(node).empty();
}

void followReferencesOfRenamed(VorHierarchy& root) {
    if (!NamesInFile::differ()) return;
    std::vector<VorUnitHierarchy*> owners;
    std::unordered_set<const VorHierarchy*> seen{nullptr};
    for (std::vector<VorHierarchy*> open{&root}; !open.empty();) {
        VorHierarchy* const node = placedAt(open.back());
        open.pop_back();
        if (!seen.insert(node).second) continue;
        if (auto& unit = static_cast<VorUnitHierarchy&>(*node); hasOpenPath(unit)) owners.push_back(&unit);
        if (const _VorAssembly* assembly = _VorAssembly::cast(node))
            for (VorEntity* child : assembly->children()) open.push_back(static_cast<VorHierarchy*>(child));
    }
    if (owners.empty()) return; // a callback may save thousands of parts, each after it has renamed them
    const NamesInFile names;
    for (VorUnitHierarchy* owner : owners) leadOn(*owner, {});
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

FileLinks& linksOfUnread() {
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

void readWhatPlacesToo(VorHierarchy& assembly) {
    for (bool goOn = true; goOn && LoadState::anyUnread();) {
        const Holders& holders = holdersOf(assembly);
        std::vector<_VorUnitHierarchy*> unread = holders.referring;
        std::ranges::copy(holders.silent, std::back_inserter(unread));
        goOn = readThoseAround(assembly, std::move(unread));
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
