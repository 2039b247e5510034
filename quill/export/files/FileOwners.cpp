#include <quill/export/files/FileOwners.h>

#include <quill/core/CoreCalls.h>
#include <quill/hierarchy/nodes/LoadState.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/import/structure/NodeName.h>
#include <quill/tarn/storage/JtPartition.h>

#include <algorithm>

namespace quill {
namespace {

namespace fs = std::filesystem;

/// What a file calls its first node; nothing when it can't be read.
std::optional<JtString> headOf(const std::string& path) {
    Jt::SharedPtr<JtPartition> file;
    if (!openPartitionFromStorage(Jt::make<JtFSStorageLocation>(JtString(path)), nullptr, file))
        return std::nullopt;
    const JtString head = nameProperty(*file);
    file->close();
    return head;
}

// Somebody else may have written the same node anew.
bool holds(const std::string& path, const FileStamp& stamp, const KnownFile& edition) {
    if (edition.stamp == stamp) return true;
    const std::optional<JtString> head = headOf(path);
    return !head || edition.head == *head;
}

} // namespace

bool isCalledAs(const JtString& head, const _VorHierarchy& node) {
    const NodeName name(head);
    return !name.known || name.base == node.itemName() || name.base == node.nameText();
}

// Nodes that were only written here say nothing, but for the root: a host may keep parts that go into each of
// its models.
FileOwners::FileOwners(const ExportTree& tree, const std::optional<fs::path>& directory) : _tree(tree) {
    if (!directory) return;
    _directory = placeOf((*directory / "").native());
    const auto liesHere = [&](const auto& file) { return isBelow(file->path); };
    const auto isFromHere = [&](const KnownFiles::Trip& trip) {
        return std::ranges::any_of(trip.own, liesHere) || std::ranges::any_of(trip.all, liesHere);
    };
    const auto isSavedHere = [&](const KnownFiles::Trip& trip) { // under its name
        return std::ranges::any_of(trip.own, [&](const auto& file) {
            return liesHere(file) && isCalledAs(file->head, *tree[0].block);
        });
    };
    const JtStorageLocation* last = nullptr;
    for (int i = 0; i < tree.size(); ++i) {
        const _VorHierarchy& block = *tree[i].block;
        if (!block.units()) continue;
        for (const KnownFiles::Trip& trip : block.files().trips()) {
            learn(trip.own, i, trip.copy);
            learn(trip.all, nowhere, trip.copy);
        }
        if (i == 0) _isNew = std::ranges::none_of(block.files().trips(), isFromHere);
        const _VorHierarchy* from = &block; // or a model that a new root is still part of
        while (i == 0 && !from->sourceOfAll() && from->parentNode())
            from = _VorHierarchy::cast(from->parentNode());
        const auto* source = Jt::as<JtFSStorageLocation>(from->sourceOfAll().get());
        if (i == 0) _isRootNew = std::ranges::none_of(block.files().trips(), isSavedHere);
        if ((_isNew || _isRootNew) && source && source != last && nameOf(source->path()))
            _isNew = _isRootNew = false;
        last = source;
    }
}

// A host may name files elsewhere too.
void FileOwners::learn(const KnownFiles::Files& files, int node, const std::string& copy) {
    for (const auto& file : files) _known[placeOf(file->path)].push_back({file, node, copy});
}

FileOwners::Owner FileOwners::ownerFor(int node, const JtString& file) {
    lookForBuffer(node, file);
    return ownerAt(node, _directory + file.utf8());
}

void FileOwners::lookForBuffer(int node, const JtString& name) {
    _VorHierarchy& block = *_tree[node].block;
    if (_directory.empty() || !block.files().buffer) return;
    const std::string path = _directory + name.utf8();
    const auto stamp = stampOf(path);
    const auto place = Jt::make<JtFSStorageLocation>(JtString(path));
    Jt::SharedPtr<JtPartition> file;
    if (!stamp || !openPartitionFromStorage(place, nullptr, file)) return;
    const std::uint64_t edition = file->edition();
    file->close();
    const auto& [head, editionOfBuffer, asOf] = *block.files().buffer;
    if (edition != editionOfBuffer) return;
    const Jt::SharedPtr<const KnownFile> found =
        Jt::make<KnownFile>(path, *stamp, head, KnownFile::own, edition);
    block.makeFiles().foundBuffer(found);
    _known[placeOf(path)].push_back({found, node, {}});
    _isNew = false;
    _buffers.emplace(block.sourceOfAll().get(), place);
    block.setSourceOfAll(place);
}

// A node that is called otherwise now keeps its old file all the same: what led there goes on doing so until
// the last file of an export is at its place, and files that the export doesn't write do so for ever.
FileOwners::Owner FileOwners::ownerAt(int node, const std::string& path) {
    const bool goesWithRoot =
        (node == 0 && _isRootNew) || (!_partsOfRoot.empty() && path.starts_with(_partsOfRoot));
    if (_isNew && !_old) {
        const bool isFree = !isPoorerCopy() || goesWithRoot || !stampOf(path);
        return isLeft(path)                      ? stranger
               : isFree                          ? nobody
               : isOwn(*_tree[node].block, path) ? itself
                                                 : stranger;
    }
    if (_isNew) {
        const std::string place = placeOf(path);
        if (_left.contains(place)) return stranger;
        const int heir = _old->heirOf(place);
        return heir == node                   ? itself
               : heir >= 0                    ? otherNode
               : _old->isFreeFor(node, place) ? nobody
                                              : stranger;
    }
    const auto stamp = stampOf(path);
    if (!stamp) return nobody;
    const auto known = _known.find(placeOf(path));
    const auto isOfThisCopy = [this](const Edition& each) { return each.copy == _copy; };
    if (known == _known.end() || (node != 0 && std::ranges::none_of(known->second, isOfThisCopy)))
        return goesWithRoot ? nobody : stranger;
    std::vector<Edition> there = known->second;
    const auto isThere = [&](const Edition& each) { return each.file->stamp == *stamp; };
    if (std::ranges::any_of(there, isThere)) {
        std::erase_if(there, [&](const Edition& each) { return !isThere(each); });
    } else if (const std::optional<JtString> head = headOf(path)) {
        std::erase_if(there, [&](const Edition& each) { return !(each.file->head == *head); });
        if (there.empty()) return stranger;
    }
    const auto isIn = [&](int one) { return std::ranges::find(there, one, &Edition::node) != there.end(); };
    // What leads there may still expect an assembly, or a part.
    const auto otherKind = _tree[node].type == VorEntity::VorASSEMBLY ? NodeName::part : NodeName::assembly;
    const auto isFree = [&](const Edition& each) {
        return each.node == nowhere && NodeName(each.file->head).kind != otherKind;
    };
    return isIn(node) ? itself : std::ranges::all_of(there, isFree) ? nobody : otherNode;
}

std::string FileOwners::rootBefore(const std::function<bool(const std::string& path)>& isNow) {
    const auto pathOf = [&](const Jt::SharedPtr<JtStorageLocation>& source) {
        const std::string path =
            Jt::as<JtFSStorageLocation>(source.get()) ? SourceFile::pathOf(*source) : std::string();
        return isBelow(path) ? path : std::string();
    };
    std::string last;
    for (const VorHierarchy* at = &_tree[0].block->node(); at && last.empty(); at = at->parent()) {
        const _VorHierarchy& block = *_VorHierarchy::cast(at);
        last = pathOf(block.source());
        if (!last.empty()) break;
        for (const KnownFiles::Trip& trip : block.files().trips())
            for (const auto& file : trip.own)
                if (isNow(file->path))
                    return {};
                else if (isBelow(file->path))
                    last = file->path;
        if (last.empty()) last = pathOf(block.sourceOfAll());
    }
    if (!last.empty()) return isNow(last) ? std::string() : last;
    for (int i = 1; i < _tree.size(); ++i)
        if (const auto& root = _tree[i].block->files().left;
            root && isBelow(root->path) && !isNow(root->path)) {
            for (int other = 1; other < _tree.size(); ++other)
                if (isOwn(*_tree[other].block, root->path)) return {}; // it is in the tree
            return root->path;
        }
    return {};
}

void FileOwners::leave(const std::vector<std::string>& files) {
    for (const std::string& file : files) _left.insert(placeOf(file));
    _isNew = true;
}

// Several models may have their parts in one directory, to which links lead.
void FileOwners::ownAllBelow(const JtString& directory) {
    const std::string path = _directory + directory.utf8();
    if (placeOf(path) == path) _partsOfRoot = path;
}

bool FileOwners::replaceProductOf(const JtString& root, bool handsOn) {
    const std::string path = _directory + root.utf8();
    if (_isNew && !_directory.empty() && stampOf(path)) _old.emplace(_tree, *this, placeOf(path), handsOn);
    return _old.has_value();
}

JtString FileOwners::fileFromBefore(int node) {
    if (!_isNew || !_old) return {};
    const std::string& file = _old->fileOf(node);
    return JtString(file.empty() || isLeft(file) ? std::string() : nameOf(file).value_or(std::string()));
}

bool FileOwners::take(const JtString& file) {
    if (_directory.empty()) return true;
    if (_taken.empty()) _copy = copyWith(_directory + file.utf8());
    const auto [taken, isFirst] = _taken.insert(targetOf(_directory + file.utf8()));
    if (isFirst && _old) _old->take(*taken);
    return isFirst;
}

std::string FileOwners::copyWith(const std::string& root) const {
    if (isPoorerCopy()) return root;
    for (const KnownFiles::Trip& trip : _tree[0].block->files().trips())
        if (trip.own.find(root) >= 0) return trip.copy;
    return {};
}

std::string FileOwners::targetOf(const std::string& path) {
    std::string place = placeOf(path);
    std::error_code none;
    const fs::path link = fs::read_symlink(place, none); // there may be nothing yet
    if (link.empty()) return place;
    const fs::path target = fs::weakly_canonical(fs::path(place).parent_path() / link, none);
    return target.empty() ? place : target.native();
}

JtString FileOwners::ownFile(const _VorHierarchy& node,
                             const std::function<bool(const JtString& file)>& isWanted) {
    const auto& trips = node.files().trips();
    for (auto trip = trips.rbegin(); trip != trips.rend(); ++trip)
        for (std::size_t i = isOfThis(*trip) || &node == _tree[0].block ? trip->own.size() : 0; i-- > 0;) {
            const std::string& path = trip->own[i]->path;
            const std::optional<std::string> name = nameOf(path);
            if (name && isWanted(JtString(*name)) && !_left.contains(placeOf(path)) && isOwn(node, path))
                return JtString(*name);
        }
    return {};
}

bool FileOwners::isOwn(const _VorHierarchy& node, const std::string& path) {
    const std::string place = placeOf(path);
    const auto stamp = stampOf(path);
    if (!stamp) return false;
    for (const KnownFiles::Trip& trip : node.files().trips())
        for (const auto& file : trip.own)
            if (placeOf(file->path) == place && isCalledAs(file->head, node) && holds(path, *stamp, *file))
                return true;
    return false;
}

bool FileOwners::isOfAnother(const _VorHierarchy& node, const std::string& path) {
    const auto known = _known.find(placeOf(path));
    if (known == _known.end()) return !_isNew;
    const auto stamp = stampOf(path);
    return stamp && !isOwn(node, path) && std::ranges::any_of(known->second, [&](const Edition& each) {
               return each.file->contents == KnownFile::own && each.file->stamp == *stamp;
           });
}

// A copy of the folder that somebody has put back has other stamps, but no news.
bool FileOwners::hasNewsOfOthers(const std::string& path) {
    const auto known = _known.find(placeOf(path));
    const auto stamp = stampOf(path);
    if (known == _known.end() || !stamp) return false;
    std::vector<Edition> own = known->second;
    std::erase_if(own, [](const Edition& each) { return each.file->contents != KnownFile::own; });
    if (own.empty() ||
        std::ranges::any_of(own, [&](const Edition& each) { return each.file->stamp == *stamp; }))
        return false;
    Jt::SharedPtr<JtPartition> file;
    if (!openPartitionFromStorage(Jt::make<JtFSStorageLocation>(JtString(path)), nullptr, file)) return false;
    const std::uint64_t edition = file->edition();
    file->close();
    return std::ranges::none_of(own, [&](const Edition& each) { return each.file->edition == edition; });
}

bool FileOwners::mayBeOfOthers(const _VorHierarchy& node, const std::string& path) {
    if (!_isNew || isOwn(node, path)) return false;
    if (&node != _tree[0].block) return !_old;
    const std::optional<JtString> root = headOf(path);
    return root && !isCalledAs(*root, node);
}

bool FileOwners::isOfNodeGone(const std::string& path) {
    const std::string place = placeOf(path);
    const auto known = _known.find(place);
    return !_isNew && known != _known.end() &&
           std::ranges::all_of(known->second, [](const Edition& each) { return each.node == nowhere; }) &&
           (_partsOfRoot.empty() || !place.starts_with(_partsOfRoot)) && areOthersHere();
}

// A product that lies alone was imported whole. What this export writes has been taken by now.
bool FileOwners::areOthersHere() {
    if (_areOthersHere) return *_areOthersHere;
    std::error_code error;
    bool isAny = false;
    for (fs::directory_iterator at(_directory, error), end; !isAny && !error && at != end;
         at.increment(error)) {
        const std::string place = _directory + at->path().filename().native();
        isAny = place.ends_with(".jt") && !_known.contains(place) && !_taken.contains(place);
    }
    return *(_areOthersHere = isAny);
}

// Directories may be reached in several ways.
std::string FileOwners::placeOf(const std::string& path) {
    const std::size_t name = path.find_last_of('/') + 1;
    const auto [known, isNew] = _directories.try_emplace(path.substr(0, name));
    if (isNew) {
        std::error_code error;
        const fs::path way = fs::absolute(known->first, error);
        known->second = (fs::weakly_canonical(way, error) / "").native();
    }
    return known->second + path.substr(name);
}

// A directory below that of the export may be a link to another place. So a way that leads through the
// export's counts before the place where it ends.
std::optional<std::string> FileOwners::nameOf(const std::string& path) {
    const std::size_t name = path.find_last_of('/') + 1;
    const auto [known, isNew] = _ways.try_emplace(path.substr(0, name));
    if (isNew) known->second = wayTo(known->first);
    return known->second ? std::optional(*known->second + path.substr(name)) : std::nullopt;
}

std::optional<std::string> FileOwners::wayTo(const std::string& directory) {
    for (std::size_t end = directory.size(); end; end = directory.find_last_of('/', end - 2) + 1) {
        if (placeOf(directory.substr(0, end)) == _directory) {
            const fs::path way = fs::path(directory.substr(end)).lexically_normal();
            if (way.empty() || *way.begin() != "..") return way.native();
        }
        if (end == 1) break;
    }
    const std::string place = placeOf(directory);
    return place.starts_with(_directory) ? std::optional(place.substr(_directory.size())) : std::nullopt;
}

} // namespace quill
