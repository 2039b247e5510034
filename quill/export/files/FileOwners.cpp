/*
 * Keeps account of the files of one export: which older file held each node, which paths are taken
 * by now, and which files on disk may be replaced. The constructor traces nodes to their old
 * files, begin() then settles the kind of save and the mark for new files, and take() and
 * takeFree() hand out paths after that. The paths they get must come from pathOf(), since they are
 * compared as plain text.
 */
#include <quill/export/files/FileOwners.h>

#include <quill/core/text/TextTools.h>
#include <quill/export/files/InfoSegment.h>
#include <quill/hierarchy/nodes/KnownFiles.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/import/structure/NodeName.h>
#include <quill/tarn/graph/Atoms.h>
#include <quill/tarn/storage/JtStorageLocation.h>

namespace quill {
namespace {

namespace fs = std::filesystem;

// Both end with their only space, and begin() counts on that when it takes the root's name out of
// a mark.
const char *const ofProduct = "product ", *const ofCopies = "copy ";

// A path that can't be looked at counts as not there, as exists() then answers false.
bool isThere(const std::string& path) {
    std::error_code error;
    return fs::exists(path, error);
}

std::string inCapitals(const std::string& path) {
    const JtString text(path);
    return text.empty() ? path : upperCase(text).utf8(); // a directory may have bytes that are no text
}

} // namespace

// The entries of _before point to _elsewhere in this very object, so a copy of it would still
// point into the first one.
FileOwners::FileOwners(const ExportTree& tree, const std::optional<fs::path>& directory)
    : _tree(tree), _product(tree[0].block->getRoot()->allocIndex()), _import(importOf(*tree[0].block)),
      _before(std::size_t(tree.size()), {&_elsewhere}) {
    if (!directory) return;
    // The slash at the end matters to the tests with starts_with(): "/out/" doesn't match
    // "/outer/car.jt", as "/out" would.
    _directory = pathOf(*directory / "");
    // The first node noted stays. So earlier nodes go before later ones, and the last save goes
    // before the source that the second loop looks at.
    const auto noteFirst = [](const Before& before, int node) {
        if (before.isFirst && before.file->first < 0) before.file->first = node;
    };
    for (int i = 0; i < tree.size(); ++i)
        if (tree[i].block->units()) noteFirst(_before[std::size_t(i)] = findBefore(*tree[i].block), i);
    // Where the model came from, though it was saved in other files since
    for (int i = 0; i < tree.size(); ++i)
        if (tree[i].block->units()) noteFirst(findSource(*tree[i].block), i);
}

FileOwners::Before FileOwners::findBefore(const _VorHierarchy& node) {
    const _VorUnitHierarchy& units = *node.units();
    if (const LoadState& state = units.loadState(); state.isUnread())
        return {&oldFile(state.file()->place().get()), true};
    const KnownFiles& files = units.files(); // another save may have gone to a directory below this one
    if (const LastSave* const save = files.save.get();
        !save || (save->directory == _directory &&
                  (save->product == _product || save == _tree[0].block->units()->files().save.get())))
        if (OldFile& saved = oldFile(files.saved.get()); &saved != &_elsewhere)
            return {&saved, files.beginsSaved};
    // Reached when the last save was to another directory or for another product, or when its file
    // isn't known here.
    return findSource(node);
}

FileOwners::Before FileOwners::findSource(const _VorHierarchy& node) {
    const std::size_t import = node.sourceOfAll() ? importOf(node) : 0;
    // What was added from another import has no claim to the files that the root came with. 0
    // stands for no import and passes.
    if (import && import != _import) return {&_elsewhere};
    return {&oldFile(node.sourceOfAll().get()), bool(node.source())};
}

// Its name leads from the directory to the file, or to a link that does.
FileOwners::OldFile& FileOwners::oldFile(const JtStorageLocation* location) {
    const auto* const file = Jt::as<JtFSStorageLocation>(location);
    if (!file || _directory.empty()) return _elsewhere;
    // The entry starts as _elsewhere, so the early return below leaves the right answer for the
    // next time this location is asked for.
    const auto [known, isNew] = _located.try_emplace(location, &_elsewhere);
    if (!isNew) return *known->second;
    std::string way = fs::path(file->path()).lexically_normal().native();
    const std::string path = pathOf(way);
    if (!way.starts_with(_directory)) way = inRealDirectory(way);
    if (!way.starts_with(_directory)) return _elsewhere;
    // Locations that lead to one path share one OldFile, with the name by which it was found
    // first. Pointers to it stay good while the map grows, as std::unordered_map doesn't move its
    // elements.
    known->second = &_oldFiles.try_emplace(path, path, JtString(way.substr(_directory.size()))).first->second;
    return *known->second;
}

// What was only written here says nothing: a host may keep parts that go into each of its models.
void FileOwners::begin(JtString rootName,
                       const std::function<bool(const JtString& file, const JtString& name)>& fits) {
    if (_directory.empty()) return;
    const bool isRootFromHere = _before[0].file != &_elsewhere;
    bool isFromHere = isRootFromHere;
    for (int i = 0; i < _tree.size(); ++i) {
        const _VorHierarchy& node = *_tree[i].block;
        if (!node.units()) continue;
        const LoadState& state = node.units()->loadState();
        if (!isRootFromHere && &oldFile(node.sourceOfAll().get()) != &_elsewhere) isFromHere = true;
        _isWhole = _isWhole && !state.isUnread() && !(state.leftOut().kinds & LoadState::NODES);
    }
    if (!isFromHere) {
        _mark = JtString(ofProduct) + rootName;
        return;
    }
    const JtString file = nameBefore(0);
    // Read now, before the export can write over the file and its mark.
    const std::string old = file.empty() ? std::string() : markAt(pathBefore(0)).utf8();
    _save = !file.empty() && fits(file, rootName) ? inPlace : ofCopy;
    // An assembly of one part lies in its file as that part alone.
    const _VorHierarchy& root = *_tree[0].block;
    // True while the root is still in the file it was read from and still has the name it was read
    // with.
    const bool isAsRead = &oldFile(root.source().get()) == _before[0].file &&
                          NodeName(root.getJtNameProperty()).base == root.itemName();
    const JtString writtenFor(old.substr(old.find(' ') + 1));
    // The file may have been named for another root name than it holds. If "car_5.jt" says
    // "product car" but its root reads as "axle", "axle" doesn't fit the file and "car" does. That
    // is a save in place, and "car" stays in the mark.
    if (_save == ofCopy && !old.empty() && isAsRead && fits(file, writtenFor)) {
        _save = inPlace;
        rootName = writtenFor;
    }
    const std::string text = file.utf8();
    // "car_5.jt" without its number is "car.jt", which fits "car", so another model may have that
    // name and the same mark. "car.jt" has no "_" and becomes "car.jt.jt", which doesn't fit.
    _hasNamesake = fits(JtString(text.substr(0, text.rfind('_')) + ".jt"), rootName);
    // A copy that is later saved in place goes on calling itself a copy.
    _mark = JtString(_save == ofCopy || old.starts_with(ofCopies) ? ofCopies : ofProduct) + rootName;
}

JtString FileOwners::markAt(const std::string& path) {
    return textIn(infoSegmentOf(Jt::make<JtFSStorageLocation>(JtString(path))), savedForKey);
}

JtString FileOwners::nameBefore(int node) const {
    const Before& before = _before[std::size_t(node)];
    return before.isFirst ? before.file->name : JtString();
}

int FileOwners::take(const std::string& path, int node) {
    // Noted even if another node has the path already; takeFree() looks here first.
    _takenInAnyCase.insert(inCapitals(path));
    return _taken.try_emplace(path, node).first->second;
}

bool FileOwners::takeFree(const std::string& path, int node) {
    // The path is claimed only after the other tests pass. One that this node took before is
    // refused too, so ask once for each name.
    return !_takenInAnyCase.contains(inCapitals(path)) && isFree(path, node) && take(path, node) == node;
}

bool FileOwners::isFree(const std::string& path, int node) {
    if (_directory.empty() || _save == ofNewModel) return true;
    // A file that the model came from goes only to the node it began with, and to none when a copy
    // is made.
    if (const auto old = _oldFiles.find(path); old != _oldFiles.end())
        return _save == inPlace && old->second.first == node;
    if (!isThere(path)) {
        _mustBeNew.insert(path);
        return true;
    }
    if (_save == ofCopy) return markAt(path) == _mark;
    // A save in place replaces other files only if the whole model was read. They must lie in the
    // directory of the root's parts, or bear this model's mark with no namesake that could have
    // written it.
    return _isWhole && ((!_partsOfRoot.empty() && path.starts_with(_partsOfRoot)) ||
                        (!_hasNamesake && markAt(path) == _mark));
}

int FileOwners::firstNodeIn(const std::string& path) const {
    const auto old = _oldFiles.find(path);
    return old == _oldFiles.end() ? -1 : old->second.first;
}

std::string FileOwners::pathOf(const fs::path& file) {
    std::string path = inRealDirectory(file);
    std::error_code none;
    const fs::path link = fs::read_symlink(path, none); // there may be nothing yet
    if (link.empty()) return path;
    // A relative link starts from the directory it lies in; an absolute one replaces that. The
    // target needn't exist yet.
    const fs::path target = fs::weakly_canonical(fs::path(path).parent_path() / link, none);
    return target.empty() ? path : target.native();
}

// Thousands of files may lie in one directory, which is looked at once.
std::string FileOwners::inRealDirectory(const fs::path& file) {
    std::error_code none; // the current directory isn't always the same while an export runs
    const std::string path = fs::absolute(file, none).native();
    const std::size_t name = path.find_last_of('/') + 1;
    // Only the directory is resolved and remembered, with its slash; the last name is put back as
    // it was. A link that changes later isn't noticed.
    const auto [known, isNew] = _directories.try_emplace(path.substr(0, name));
    if (isNew) known->second = (fs::weakly_canonical(known->first, none) / "").native();
    return known->second + path.substr(name);
}

} // namespace quill
