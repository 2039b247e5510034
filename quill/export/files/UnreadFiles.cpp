#include <quill/export/files/UnreadFiles.h>

#include <quill/attributes/_VorAttrib.h>
#include <quill/brep/topology/_VorBrep.h>
#include <quill/core/CoreCalls.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/ExportRun.h>
#include <quill/export/files/FileOwners.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/import/LateLoading.h>
#include <quill/import/LateReferences.h>
#include <quill/import/structure/FileLinks.h>
#include <quill/import/structure/NodeName.h>
#include <quill/tarn/base/memory/PointerMap.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/tarn/storage/JtStorageManager.h>

#include <filesystem>
#include <unordered_map>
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

/// In a copy of its own file, which the new ones would make contain itself.
bool standsInItself(_VorUnitHierarchy& unit) {
    if (!_VorAssembly::cast(&unit.unitNode())) return false;
    const std::string& file = unit.loadState().file()->path();
    for (VorHierarchy* above = unit.unitNode().parent(); above; above = above->parent())
        if (const auto& source = _VorHierarchy::cast(above)->source();
            source && SourceFile::pathOf(*source) == file)
            return true;
    return false;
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

/// Files that nodes of the model keep, by the imports that these came from. A host may have hung one import
/// into another, and what it changes there isn't meant for nodes of the other one that were not read.
class FilesOfImports {
  public:
    void add(std::size_t import, const JtStorageLocation& place) {
        if (import) _files[import].push_back(SourceFile::pathOf(place));
    }
    /// Whether there are any of other imports.
    bool areBeside(std::size_t import) const {
        return std::ranges::any_of(_files, [&](const auto& each) { return !shareNodes(import, each.first); });
    }
    void findWhatLeadsThere(const FileLinks& links) {
        _leading.clear();
        for (const auto& [import, files] : _files)
            for (const std::string& path : links.leadingTo(files))
                if (std::size_t& known = _leading.try_emplace(path, import).first->second; known != import)
                    known = several;
    }
    /// Whether a file leads to any of other imports.
    bool areLedToBeside(std::size_t import, const std::string& path) const {
        const auto known = _leading.find(path);
        return known != _leading.end() && !shareNodes(import, known->second);
    }

  private:
    static constexpr std::size_t several = std::size_t(-1);
    std::unordered_map<std::size_t, std::vector<std::string>> _files;
    std::unordered_map<std::string, std::size_t> _leading; // to those of which import
};

} // namespace

JtString pathOfUnread(const LoadState& state, const JtString& directory) {
    const auto* place = Jt::as<JtFSStorageLocation>(state.file()->place().get());
    return place ? JtString((fs::path(directory.utf8()) / place->path()).native()) : JtString();
}

bool goesBack(const VorHierarchy& root, const std::string& directory) {
    const auto* source = Jt::as<JtFSStorageLocation>(_VorHierarchy::cast(&root)->source().get());
    return source && liesBelow(source->path(), directory);
}

bool cameTogether(const VorHierarchy& node, const VorHierarchy& root) {
    return _VorHierarchy::cast(&node)->files().import == _VorHierarchy::cast(&root)->files().import;
}

// What a buffer names lies nowhere yet. Any directory may have it, and further buffers can only go on naming
// it. A file elsewhere may be one for many products, which go on naming it when they are written back, also
// while it is away.
bool isReachable(const _VorUnitHierarchy& unit, const VorHierarchy& root,
                 const std::optional<JtString>& directory) {
    const fs::path path = pathOfUnread(unit.loadState(), {}).utf8();
    if (!directory) return path.is_relative();
    const fs::path file = fs::path(directory->utf8()) / path;
    const auto isThere = [&file] {
        std::error_code error;
        return fs::exists(file, error);
    };
    if (liesBelow(file, directory->utf8())) return path.is_absolute() || isThere();
    return path.is_absolute() && cameTogether(unit.unitNode(), root) && goesBack(root, directory->utf8()) &&
           (!_VorHierarchy::cast(&root)->files().isFromBuffer || isThere());
}

void readUnreachableFiles(VorHierarchy& root, const std::optional<JtString>& directory) {
    if (!LoadState::anyUnread()) return;
    for (bool goOn = true; goOn;) { // a file may name others
        goOn = false;
        for (_VorUnitHierarchy* unit : unreadBelow(root)) {
            const LoadState& state = unit->loadState();
            if (!state.isUnread()) continue; // another file has needed it
            if (state.isChanged())           // it may be back
                goOn |= joinFileOf(*unit);
            else if (&unit->unitNode() == &root || !isReachable(*unit, root, directory) ||
                     standsInItself(*unit))
                goOn |= readFileOf(*unit);
        }
    }
}

bool ExportRun::isUnread(int node) const {
    const _VorUnitHierarchy* unit = _tree[node].block->units();
    return unit && unit->loadState().isUnread();
}

// Those of nodes that are to stand in others, or look different at all their places, and marks of copies.
// What was not read may lead there, and would go on showing the nodes as they were.
std::vector<std::string> ExportRun::filesOfChanged() const {
    std::vector<std::string> changed;
    const auto isUnreadAssembly = [this](int i) {
        return _tree[i].type == VorEntity::VorASSEMBLY && isUnread(i);
    };
    int i = 0;
    while (i < _tree.size() && !isUnreadAssembly(i)) ++i;
    if (i == _tree.size()) return changed;
    for (i = 0; i < _tree.size(); ++i) {
        const _VorHierarchy& block = *_tree[i].block;
        if (!block.units() || isUnread(i)) continue;
        if (const JtString& mark = block.units()->loadState().copyMark(); !mark.empty())
            changed.push_back(mark.utf8());
        if (!block.source()) continue;
        const File& file = _files[std::size_t(_tree[i].file)];
        const auto place = locationOf(file);
        const bool staysThere = file.head == i && (place->name() == block.source()->name() ||
                                                   pathOf(*place) == pathOf(*block.source()));
        if (!staysThere || isOtherAtEachPlace(block)) changed.push_back(pathOf(*block.source()));
    }
    return changed;
}

// The files around an assembly that a host has hung elsewhere before it was read. If its old file leads back
// to one of them, the new ones would contain themselves.
std::unordered_set<std::string> ExportRun::filesAroundMoved(int node) const {
    std::unordered_set<std::string> around;
    bool isMoved = false;
    for (; node >= 0; node = _tree[node].parent) {
        const _VorUnitHierarchy* const unit = _tree[node].block->units();
        isMoved |= unit && unit->loadState().isMoved();
        if (isMoved && !isUnread(node))
            around.insert(pathOf(*locationOf(_files[std::size_t(_tree[node].file)])));
    }
    return around;
}

// A new file may have the name of one that the model needs, though only a file that was not read tells of it.
// With that in memory, the new one gets another name, or the old one is read before it goes. This goes for
// files that another export is to write too, which must give them the same names.
bool ExportRun::readWhatLeadsTo() {
    if (!LoadState::anyUnread() || _toBuffer) return false;
    std::vector<std::string> replaced;
    FilesOfImports kept;
    const std::vector<std::string> changed = filesOfChanged();
    for (const File& each : _files) {
        const _VorHierarchy& head = *_tree[each.head].block;
        const auto place = locationOf(each);
        std::error_code error;
        Jt::SharedPtr<JtPartition> old;
        if (isUnread(each.head)) continue;
        if (!_owners->isOwn(head, place->name().utf8())) {
            const bool isMissing = !_owners->isNew() && !fs::exists(place->name().utf8(), error);
            if (isMissing || openPartitionFromStorage(place, nullptr, old))
                replaced.push_back(pathOf(*place));
            continue;
        }
        kept.add(importOf(head), *place);
    }
    std::unordered_map<const _VorUnitHierarchy*, std::unordered_set<std::string>> here; // files around each
    bool isAnyMoved = false, isAnyBeside = false;
    for (int i = 0; i < _tree.size(); ++i)
        if (isUnread(i)) {
            isAnyMoved |= !(here[_tree[i].block->units()] = filesAroundMoved(i)).empty();
            isAnyBeside |=
                _tree[i].type == VorEntity::VorASSEMBLY && kept.areBeside(importOf(*_tree[i].block));
        }
    bool isInTree = false;
    for (bool goOn = isAnyMoved || !replaced.empty() || !changed.empty() || isAnyBeside; goOn;) {
        goOn = false;
        std::vector<_VorUnitHierarchy*> unread = LoadState::allUnread();
        std::erase_if(unread, [&](const _VorUnitHierarchy* unit) {
            return !_VorAssembly::cast(&unit->unitNode()) || unit->loadState().isChanged() ||
                   (replaced.empty() && !here.contains(unit));
        });
        FileLinks& links = linksOfUnread();
        links.follow(unread); // others may have written some anew
        const auto leading = links.leadingTo(replaced), leadingToChanged = links.leadingTo(changed);
        if (isAnyBeside) kept.findWhatLeadsThere(links);
        for (_VorUnitHierarchy* unit : unread) {
            if (!unit->loadState().isUnread()) continue; // another file has needed it
            const std::string& path = unit->loadState().file()->path();
            const auto place = here.find(unit);
            const bool isHere = place != here.end();
            const bool isNeeded =
                leading.contains(path) ||
                (isHere && (leadingToChanged.contains(path) || links.lead(path, place->second) ||
                            kept.areLedToBeside(importOf(*_VorHierarchy::cast(&unit->unitNode())), path)));
            if (!isNeeded || !readFileOf(*unit)) continue;
            goOn = true;
            isInTree |= isHere;
        }
    }
    return isInTree;
}

// The new files lead there all the same: it may come back. Nobody can look whether it leads to nodes that
// have changed.
void ExportRun::warnOfMissing(const File& unread, const JtString& path) const {
    std::error_code error;
    if (fs::exists(path.utf8(), error)) return;
    warn(VorFault::VorFILE_OPEN_FAULT, unread.head, path,
         "The file of the node isn't there. The new files go on naming it.");
    if (_tree[unread.head].type == VorEntity::VorASSEMBLY && !filesOfChanged().empty())
        warn(VorFault::VorFILE_OPEN_FAULT, unread.head, path,
             "Nodes of the model have left their old files, or look different there. If the missing file "
             "leads "
             "to them too, it will show them as they were.");
}

bool ExportRun::reportUnread() const {
    bool all = true;
    for (const File& each : _files) {
        if (!isUnread(each.head)) continue;
        const _VorUnitHierarchy& unit = *_tree[each.head].block->units();
        const LoadState& state = unit.loadState();
        if (!state.isChanged() &&
            isReachable(unit, node(0), _toBuffer ? std::nullopt : std::optional(_directory))) {
            if (!_toBuffer) warnOfMissing(each, pathOfUnread(state, _directory));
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

// Another model may stand for the same files without having read them. It would find less there from now on,
// so it reads them first.
void ExportRun::readForOthers(const FileList& files) {
    if (!LoadState::anyUnread() || _toBuffer) return;
    int i = 0;
    while (i < _tree.size() && !lacksContent(*_tree[i].block)) ++i;
    if (i == _tree.size()) return;
    std::unordered_set<const VorHierarchy*> heads;
    for (const File& each : _files) heads.insert(&node(each.head));
    for (bool goOn = true; goOn;) { // a file may name others
        goOn = false;
        for (int number : files)
            for (_VorUnitHierarchy* waiting : SourceFile::nodesWaitingFor(*locationOf(file(number))))
                if (waiting->loadState().isUnread() && !heads.contains(&waiting->unitNode()))
                    goOn |= readFileOf(*waiting);
    }
}

// Other nodes may still wait for what lies there: those of any model, which a host may have read at any time.
// What only stands for the very node that is written goes on standing for it.
bool ExportRun::takeOver(int number) {
    File& file = _files[std::size_t(number)];
    _due.push_back(number);
    std::error_code none; // what can't be looked at is told by the write
    file.replaces = !_toBuffer && fs::exists(locationOf(file)->name().utf8(), none);
    const JtString& name = _tree[file.head].block->getJtNameProperty();
    for (_VorUnitHierarchy* waiting : SourceFile::nodesWaitingFor(*locationOf(file))) {
        VorUnitHierarchy& other = waiting->unitNode();
        if (!waiting->loadState().isUnread()) {
            VorLateLoad::load(&other, VorLateLoad::EVERYTHING);
        } else if (std::ranges::any_of(_files,
                                       [&](const File& each) { return &node(each.head) == &other; })) {
            reportUnwritten(file, "The file belongs to another node, which was not read.");
            return false;
        } else if (name.empty() || !(_VorHierarchy::cast(&other)->getJtNameProperty() == name)) {
            readFileOf(*waiting);
        }
    }
    return true;
}

// Another process may have saved the same files since, or another model of this one. What a host has built
// itself is newer than any file.
std::vector<ExportRun::News> ExportRun::findNews() const {
    std::vector<News> news;
    const bool isShared = !_options.is(X::VorPER_PART) && !_options.is(X::VorMONOLITHIC); // the directory
    for (int number : _due) {
        const File& file = _files[std::size_t(number)];
        if (!file.replaces) continue;
        const _VorHierarchy& head = *_tree[file.head].block;
        const std::string path = locationOf(file)->name().utf8();
        if (head.sourceOfAll() && _owners->hasNewsOfOthers(path))
            news.push_back({file.head, file.name,
                            "The file has been written anew since the model read or wrote it. What others "
                            "have changed there is lost now."});
        else if (!head.files().isNextEdition && _owners->isOfNodeGone(path))
            news.push_back({file.head, file.name,
                            "The file was that of a node that has left the model, and holds another one of "
                            "its name now. Products that aren't open and lead there show that."});
        else if (!isNamedByHost(file) && (isShared || file.head == 0) && _owners->mayBeOfOthers(head, path))
            news.push_back({file.head, file.name,
                            "The file was there already, though this product is new. Others that lead there "
                            "show the new one now."});
    }

    // Nodes that leave their files take along what the model has of them. News from before the last save have
    // been told.
    const auto timeOf = [](const FileStamp& stamp) { return std::pair(stamp.seconds, stamp.nanoseconds); };
    auto lastTime = timeOf({});
    for (const KnownFiles::Trip& trip : _tree[0].block->files().trips())
        for (const auto& file : trip.all) lastTime = std::max(lastTime, timeOf(file->stamp));
    std::unordered_map<std::string, bool> hasNews; // by its path: thousands of nodes may have come from one
    const auto isNews = [&](const std::string& path) {
        const auto [known, isFirst] = hasNews.try_emplace(path);
        if (const auto stamp = isFirst && _owners->isBelow(path) ? stampOf(path) : std::nullopt)
            known->second = timeOf(*stamp) > lastTime && _owners->hasNewsOfOthers(path);
        return known->second;
    };
    const std::unordered_set<int> due(_due.begin(), _due.end());
    for (int i = 0; i < _tree.size(); ++i) {
        const _VorHierarchy& block = *_tree[i].block;
        if (!block.units() || isUnread(i) || !due.contains(_tree[i].file)) continue;
        for (const KnownFiles::Trip& trip : block.files().trips()) {
            if (trip.own.empty()) continue;
            const std::string& old = trip.own.back()->path;
            const File& file = _files[std::size_t(_tree[i].file)];
            const bool isReplaced = file.head == i && locationOf(file)->name().utf8() == old;
            if (!isReplaced && isNews(old))
                news.push_back({i, JtString(old),
                                "The old file of the node has been written anew since the model read or "
                                "wrote it. The new one lacks what others have changed there."});
        }
    }
    return news;
}

// The root's file may have another name than the one by which the model was here before. That one stays:
// somebody may look there for what has changed, or count on finding all as it was.
void ExportRun::warnOfRootElsewhere() const {
    const _VorHierarchy& root = *_tree[0].block;
    const std::string now = pathOf(*locationOf(_files.front()));
    const std::string old = _owners->rootBefore([&](const std::string& path) { return path == now; });
    std::error_code error;
    if (old.empty() || !fs::exists(old, error)) return;
    if (root.isFilenameImported() && _owners->isOwn(root, old)) {
        if (!_owners->isOwn(root, now)) // which is news once
            warn(VorFault::VorEXPORT_DUPLICATE_FILENAME, 0, _files.front().name,
                 "The model came from '" + old +
                     "', which stays as it is. Its new file has the name of the root.");
        return;
    }
    std::unordered_set<std::string> files; // also those that an update keeps until something changes
    for (const File& each : _files)
        if (each.replaces || !_options.is(X::VorALL)) files.insert(pathOf(*locationOf(each)));
    FileLinks links;
    if (!_due.empty()) links.follow({Jt::make<SourceFile>(Jt::make<JtFSStorageLocation>(JtString(old)))});
    if (links.lead(old, files))
        warn(
            VorFault::VorLATE_LOAD_FAULT, 0, _files.front().name,
            "The model has '" + old +
                "' too, which stays and leads to files that both share. What has changed in them shows there "
                "too.");
}

// A product that is written back leaves files elsewhere to others. And what it has found among the common
// parts is found there again, whatever its new file holds.
void ExportRun::warnOfPartsFromElsewhere() const {
    const std::vector<JtString> searched = JtFSStorageManager::searchPaths();
    const bool areAnyCommon =
        !searched.empty() && !(searched.front() == JtString(JtFSStorageManager::relativeToParent));
    const bool isBack = goesBack(node(0), _directory.utf8());
    if (!areAnyCommon && !isBack) return;
    const auto root = locationOf(_files.front());
    for (int number : _due) {
        const File& file = _files[std::size_t(number)];
        const auto& source = _tree[file.head].block->source();
        if (file.head == 0 || !source) continue;
        const auto place = locationOf(file);
        const std::string old = pathOf(*source);
        if (old == pathOf(*place)) continue;
        const auto isFoundAgain = [&] {
            const JtString name = JtFSStorageManager::reference(place.get(), root.get());
            return pathOf(*JtFSStorageManager::resolve(name, root.get())) == old;
        };
        if (areAnyCommon && isFoundAgain())
            warn(VorFault::VorEXPORT_DUPLICATE_FILENAME, file.head, file.name,
                 "The node came from the common parts, where it is looked for first. An import finds the old "
                 "file there, and not the new one.");
        else if (isBack && !old.starts_with(_owners->directory()) && cameTogether(node(file.head), node(0)))
            warn(VorFault::VorEXPORT_DUPLICATE_FILENAME, file.head, file.name,
                 "The node came from '" + old +
                     "', which lies outside of the export path and stays as it is. The product has a file of "
                     "its own now.");
    }
}

void ExportRun::reportUnwritten(const File& file, const char* why) const {
    fault(VorFault::VorLATE_LOAD_FAULT, VorFault::VorERROR_SEVERITY, why, &node(file.head),
          toVorString(file.name));
    post(VorInfo::VorERROR, "VorCADExporter::exportJt()\n", why, lineEnd);
}

} // namespace quill
