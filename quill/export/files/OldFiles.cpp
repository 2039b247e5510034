#include <quill/export/ExportRun.h>
#include <quill/export/files/FileOwners.h>
#include <quill/export/files/InfoSegment.h>
#include <quill/export/files/UnreadFiles.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/storage/JtPartition.h>
#include <quill/tarn/storage/JtStorageManager.h>

#include <algorithm>

// What lies where an export goes, and where its model came from.

namespace quill {

std::string ExportRun::placeOf(int file) const {
    return _owners->placeOf(locationOf(_files[std::size_t(file)])->name().utf8());
}

std::unordered_set<std::string> ExportRun::placesDue() const {
    std::unordered_set<std::string> places;
    for (int number : _due) places.insert(placeOf(number));
    return places;
}

bool ExportRun::hasLeftItsFile(int node) const {
    const std::string& before = _owners->placeBefore(node);
    return !before.empty() && before != placeOf(_tree[node].file);
}

std::size_t ExportRun::lastChangeInFiles() const {
    std::size_t last = 0;
    for (const VorHierarchy* at = &node(0); at; at = at->parent())
        if (const _VorUnitHierarchy* units = _VorUnitHierarchy::cast(at))
            last = std::max(last, units->files().asOf);
    return last;
}

bool ExportRun::isNamedByHost(const File& file) const {
    return _options.is(X::VorCUSTOM) && !_tree[file.head].block->isFilenameImported();
}

// Standard parts are shared on purpose, by names that the host has given.
void ExportRun::takeOver(const File& file, JtPartition& partition) {
    const Jt::CInfoSegment old = takeOldInfo(file);
    const int number = int(&file - _files.data());
    if (_owners->firstNodeIn(placeOf(number)) == file.head) keepInfoSegment(partition, old);
    if (_owners->save() == FileOwners::ofNewModel && _ofOtherRoot < 0 && !isNamedByHost(file) &&
        !(FileOwners::markIn(old) == _owners->mark()))
        _ofOtherRoot = number;
}

// Those of the next files are read side by side.
Jt::CInfoSegment ExportRun::takeOldInfo(const File& file) {
    const int wanted = int(&file - _files.data());
    if (const auto next = std::ranges::find(_unopened, wanted); next != _unopened.end()) {
        constexpr std::ptrdiff_t atOnce = 256;
        const FileList some(next - std::min(next - _unopened.begin(), atOnce), next + 1);
        _unopened.erase(next + 1 - std::ssize(some), _unopened.end());
        std::vector<Jt::CInfoSegment> infos(some.size());
        Jt::parallel(some.size(), some.size(), [&](std::size_t i) {
            if (const File& each = _files[std::size_t(some[i])]; each.replaces)
                infos[i] = infoSegmentOf(locationOf(each));
        });
        _oldInfos.clear();
        for (std::size_t i = 0; i < some.size(); ++i) _oldInfos.emplace(some[i], std::move(infos[i]));
    }
    auto known = _oldInfos.extract(wanted);
    return known ? std::move(known.mapped()) : infoSegmentOf(locationOf(file));
}

void ExportRun::warnOfOtherRoot() const {
    if (_ofOtherRoot < 0) return;
    const File& file = _files[std::size_t(_ofOtherRoot)];
    warn(VorFault::VorLATE_LOAD_FAULT, file.head, file.name,
         "The file was written last for another product. What leads there shows this one now.");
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

} // namespace quill
