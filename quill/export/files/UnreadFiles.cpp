#include <quill/export/files/UnreadFiles.h>

#include <quill/attributes/_VorAttrib.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/ExportRun.h>
#include <quill/export/files/FileOwners.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/LateLoading.h>
#include <quill/import/structure/FileLinks.h>
#include <quill/import/structure/NodeName.h>
#include <quill/tarn/base/memory/PointerMap.h>
#include <quill/tarn/storage/JtPartition.h>

#include <filesystem>
#include <unordered_set>

namespace quill {
namespace {

namespace fs = std::filesystem;

std::vector<_VorUnitHierarchy*> unreadBelow(VorHierarchy& root) {
    std::vector<_VorUnitHierarchy*> unread;
    Jt::PointerSet seen;
    for (std::vector<VorHierarchy*> open{&root}; !open.empty();) {
        VorHierarchy* node = open.back();
        open.pop_back();
        if (const _VorInstance* instance = _VorInstance::cast(node)) node = instance->originalNode();
        _VorUnitHierarchy* const unit = _VorUnitHierarchy::cast(node);
        if (!unit || !seen.insert(unit)) continue;
        if (unit->loadState().isUnread()) unread.push_back(unit);
        if (const _VorAssembly* assembly = _VorAssembly::cast(node))
            for (VorEntity* child : assembly->children()) open.push_back(static_cast<VorHierarchy*>(child));
    }
    return unread;
}

bool liesBelow(const fs::path& file, const fs::path& directory) {
    std::error_code error;
    const fs::path way = fs::weakly_canonical(fs::absolute(file, error), error)
                             .lexically_relative(fs::weakly_canonical(fs::absolute(directory, error), error));
    return !way.empty() && *way.begin() != "..";
}

/// What the file of a place says of the node there, and the host has changed since the import
bool isOtherAtEachPlace(const _VorHierarchy& node) {
    const NodeName imported(node.getJtNameProperty());
    return (imported.known && !(imported.base == node.nameText())) ||
           std::any_of(node.attributes().begin(), node.attributes().end(), [](const VorEntity* entity) {
               return entity->typeID() != VorEntity::VorTRANSFORM &&
                      _VorAttrib::partOf(static_cast<const VorAttrib*>(entity))->scope() ==
                          VorAttrib::VorINHERITED;
           });
}

} // namespace

JtString pathOfUnread(const LoadState& state, const JtString& directory) {
    const auto* place = Jt::as<JtFSStorageLocation>(state.file()->place().get());
    return place ? JtString((fs::path(directory.utf8()) / place->path()).native()) : JtString();
}

bool goesBack(const VorHierarchy& root, const std::string& directory) {
    const auto* source = Jt::as<JtFSStorageLocation>(_VorHierarchy::cast(&root)->source().get());
    return source && liesBelow(source->path(), directory);
}

// What a buffer names lies nowhere yet. Any directory may have it, and further buffers can only go on naming
// it. A file elsewhere may be one for many products, which go on naming it when they are written back, also
// while it is away. A node of another import is no node of this product, though they may have one file.
bool isReachable(const _VorUnitHierarchy& unit, const VorHierarchy& root,
                 const std::optional<JtString>& directory) {
    const fs::path path = pathOfUnread(unit.loadState(), {}).utf8();
    if (!directory) return path.is_relative();
    if (importOf(*_VorHierarchy::cast(&unit.unitNode())) != importOf(*_VorHierarchy::cast(&root)))
        return false;
    const fs::path file = fs::path(directory->utf8()) / path;
    const auto isThere = [&file] {
        std::error_code error;
        return fs::exists(file, error);
    };
    if (liesBelow(file, directory->utf8())) return path.is_absolute() || isThere();
    return path.is_absolute() && goesBack(root, directory->utf8());
}

void readUnreachableFiles(VorHierarchy& root, const std::optional<JtString>& directory) {
    if (!LoadState::anyUnread()) return;
    for (bool goOn = true; goOn;) { // a file may name others
        goOn = false;
        for (_VorUnitHierarchy* unit : unreadBelow(root)) {
            const LoadState& state = unit->loadState();
            if (!state.isUnread()) continue;           // another file has needed it
            const bool isNeeded = state.isChanged() || // it may be back
                                  &unit->unitNode() == &root || !isReachable(*unit, root, directory);
            goOn |= isNeeded && readFileOf(*unit);
        }
    }
}

// Those of nodes that are to stand in others, or look different at all their places, and marks of copies.
// What was not read may lead there, and would go on showing the nodes as they were.
std::vector<std::string> UnreadFiles::filesOfChanged() const {
    std::vector<std::string> changed;
    for (int i = 0; i < _tree.size(); ++i) {
        const _VorHierarchy& block = *_tree[i].block;
        if (!block.units() || _run.isUnread(i)) continue;
        if (const JtString& mark = block.units()->loadState().copyMark(); !mark.empty())
            changed.push_back(mark.utf8());
        const KnownFiles& files = block.units()->files();
        if (files.saved && !files.save) changed.push_back(_run.pathOf(*files.saved)); // of its last edition
        if (!block.source()) continue;
        const ExportRun::File& file = _files[std::size_t(_tree[i].file)];
        const auto place = _run.locationOf(file);
        const bool staysThere = file.head == i && (place->name() == block.source()->name() ||
                                                   _run.pathOf(*place) == _run.pathOf(*block.source()));
        if (!staysThere || isOtherAtEachPlace(block)) changed.push_back(_run.pathOf(*block.source()));
    }
    return changed;
}

bool UnreadFiles::readWhatChanges() const {
    return LoadState::anyUnread() && !_toBuffer && (readForCopy() || readWhatLeadsTo());
}

// What was not read may lead to nodes that have changed since, and would go on showing them as they were.
bool UnreadFiles::readWhatLeadsTo() const {
    std::vector<_VorUnitHierarchy*> unread;
    FileLinks::Files files;
    for (int i = 0; i < _tree.size(); ++i)
        if (_tree[i].type == VorEntity::VorASSEMBLY && _run.isUnread(i)) {
            unread.push_back(_tree[i].block->units());
            files.push_back(unread.back()->loadState().file());
        }
    std::vector<std::string> changed;
    if (!unread.empty()) changed = filesOfChanged();
    if (changed.empty()) return false;
    const auto leading = FileLinks(std::move(files)).leadingTo(changed);
    bool isAny = false;
    for (_VorUnitHierarchy* unit : unread)
        if (const LoadState& state = unit->loadState();
            state.isUnread() && !state.isChanged() && leading.contains(state.file()->path()))
            isAny |= readFileOf(*unit);
    return isAny;
}

// A copy shares no file with the original, so that changes of one don't show in the other.
bool UnreadFiles::readForCopy() const {
    bool isAny = false;
    for (int i = 0; i < _tree.size() && _owners->save() == FileOwners::ofCopy; ++i)
        if (_run.isUnread(i) && !_owners->pathBefore(i).empty())
            isAny |= readFileOf(*_tree[i].block->units());
    return isAny;
}

bool UnreadFiles::areInReach() const {
    bool all = true;
    for (const ExportRun::File& each : _files) {
        if (!_run.isUnread(each.head)) continue;
        const _VorUnitHierarchy& unit = *_tree[each.head].block->units();
        const LoadState& state = unit.loadState();
        const bool isOfOriginal =
            _owners->save() == FileOwners::ofCopy && !_owners->pathBefore(each.head).empty();
        if (!state.isChanged() && !isOfOriginal &&
            isReachable(unit, _run.node(0), _toBuffer ? std::nullopt : std::optional(_run._directory))) {
            const JtString path = pathOfUnread(state, _run._directory);
            std::error_code error;
            if (!_toBuffer && !fs::exists(path.utf8(), error)) // it may come back
                _run.warn(VorFault::VorFILE_OPEN_FAULT, each.head, path,
                          "The file of the node isn't there. The new files go on naming it.");
            continue;
        }
        all = false;
        reportUnwritten(each,
                        state.isChanged()
                            ? "The file of the node can't be read. What was changed there is not written."
                            : "The file of the node can't be read, so that the new files lack it.");
    }
    return all;
}

/// Whether an import has left out what nobody can make anew, as one can coarser levels of detail.
static bool lacksContent(const _VorHierarchy& node) {
    const unsigned kinds = node.units() ? node.units()->loadState().leftOut().kinds : 0;
    const _VorPart* const part = _VorPart::cast(&node.node());
    return (kinds & ~LoadState::LEVELS) ||
           (kinds && part && !part->hasPreciseGeometry() && !node.units()->loadState().leftOut().hasFinest);
}

// They may be of any model, which a host may have read at any time. What only stands for the very node that
// is written goes on standing for it, unless it would find less there.
bool UnreadFiles::readForOthers(const std::vector<int>& files) const {
    bool isLess = false;
    for (int i = 0; i < _tree.size() && !isLess; ++i) isLess = lacksContent(*_tree[i].block);
    std::unordered_set<const VorHierarchy*> heads;
    for (const ExportRun::File& each : _files) heads.insert(&_run.node(each.head));
    for (bool goOn = true; goOn;) { // a file may name others
        goOn = false;
        for (const int number : files) {
            const ExportRun::File& file = _files[std::size_t(number)];
            const JtString& name = _tree[file.head].block->getJtNameProperty();
            for (_VorUnitHierarchy* waiting : SourceFile::nodesWaitingFor(*_run.locationOf(file))) {
                VorUnitHierarchy& other = waiting->unitNode();
                if (!waiting->loadState().isUnread()) {
                    VorLateLoad::load(&other, VorLateLoad::EVERYTHING);
                } else if (heads.contains(&other)) {
                    reportUnwritten(file, "The file belongs to another node, which was not read.");
                    return false;
                } else if (isLess || name.empty() ||
                           !(_VorHierarchy::cast(&other)->getJtNameProperty() == name)) {
                    goOn |= readFileOf(*waiting);
                }
            }
        }
    }
    return true;
}

void UnreadFiles::reportUnwritten(const ExportRun::File& file, const char* why) const {
    _run.fault(VorFault::VorLATE_LOAD_FAULT, VorFault::VorERROR_SEVERITY, why, &_run.node(file.head),
               toVorString(file.name));
    post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", why, lineEnd);
}

} // namespace quill
