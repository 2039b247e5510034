#include <quill/export/files/FileOwners.h>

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

const char *const ofProduct = "product ", *const ofCopies = "copy ";

bool isThere(const std::string& path) {
    std::error_code error;
    return fs::exists(path, error);
}

} // namespace

JtString FileOwners::markIn(const Jt::CInfoSegment& info) {
    const JtStringPropAtom key{JtString(savedForKey)};
    const auto* mark = Jt::as<const JtStringPropAtom>(info.find(&key));
    return mark ? mark->value() : JtString();
}

JtString FileOwners::markOfProduct(const JtString& rootName) { return JtString(ofProduct) + rootName; }

FileOwners::FileOwners(const ExportTree& tree, const std::optional<fs::path>& directory) : _tree(tree) {
    _before.resize(std::size_t(tree.size()));
    if (!directory) return;
    _directory = placeOf((*directory / "").native());
    const auto noteFirst = [this](const Before& file, int node) {
        if (file.place == nowhere || !file.isFirst) return;
        int& first = _files[std::size_t(file.place)].first;
        if (first == nowhere) first = node;
    };
    for (int i = 0; i < tree.size(); ++i)
        if (tree[i].block->units()) noteFirst(_before[std::size_t(i)] = findBefore(*tree[i].block), i);
    // Where the model came from, though it was saved in other files since
    for (int i = 0; i < tree.size(); ++i)
        if (const _VorHierarchy& node = *tree[i].block; node.units())
            noteFirst({numberOf(node.sourceOfAll().get()), bool(node.source())}, i);
}

FileOwners::Before FileOwners::findBefore(const _VorHierarchy& node) {
    const _VorUnitHierarchy& units = *node.units();
    if (const LoadState& state = units.loadState(); state.isUnread())
        return {numberOf(state.file()->place().get()), true};
    const KnownFiles& files = units.files(); // another save may have gone to a directory below this one
    if (const int place = numberOf(files.saved.get());
        place != nowhere && (!files.save || files.save->directory == _directory))
        return {place, files.beginsSaved};
    return {numberOf(node.sourceOfAll().get()), bool(node.source())};
}

// A directory below that of the export may be a link to another place.
int FileOwners::numberOf(const JtStorageLocation* location) {
    const auto* const file = Jt::as<const JtFSStorageLocation>(location);
    if (!file || _directory.empty()) return nowhere;
    const auto [known, isNew] = _numbers.try_emplace(location, nowhere);
    if (!isNew) return known->second;
    const std::string path = fs::path(file->path()).lexically_normal().native(), place = placeOf(path);
    const std::string& way = path.starts_with(_directory) ? path : place;
    if (!way.starts_with(_directory)) return nowhere;
    const auto [same, isFirst] = _byPlace.try_emplace(place, int(_files.size()));
    if (isFirst) _files.push_back({place, JtString(way.substr(_directory.size()))});
    return known->second = same->second;
}

// What was only written here says nothing: a host may keep parts that go into each of its models.
void FileOwners::begin(JtString rootName,
                       const std::function<bool(const JtString& file, const JtString& name)>& fits) {
    if (_directory.empty()) return;
    bool isFromHere = _before[0].place != nowhere;
    for (int i = 0; i < _tree.size(); ++i) {
        const _VorHierarchy& node = *_tree[i].block;
        if (!node.units()) continue;
        const LoadState& state = node.units()->loadState();
        isFromHere = isFromHere || numberOf(node.sourceOfAll().get()) != nowhere;
        _isWhole = _isWhole && !state.isUnread() && !(state.leftOut().kinds & LoadState::NODES);
    }
    if (!isFromHere) {
        _mark = markOfProduct(rootName);
        return;
    }
    const JtString file = fileOf(0);
    const std::string old = file.empty() ? std::string() : markAt(placeBefore(0)).utf8();
    _save = !file.empty() && fits(file, rootName) ? inPlace : ofCopy;
    // An assembly of one part lies in its file as that part alone.
    const _VorHierarchy& root = *_tree[0].block;
    const bool isAsRead = numberOf(root.source().get()) == _before[0].place &&
                          NodeName(root.getJtNameProperty()).base == root.itemName();
    const JtString writtenFor(old.substr(old.find(' ') + 1));
    if (_save == ofCopy && !old.empty() && isAsRead && fits(file, writtenFor)) {
        _save = inPlace;
        rootName = writtenFor;
    }
    _mark = JtString(_save == ofCopy || old.starts_with(ofCopies) ? ofCopies : ofProduct) + rootName;
}

JtString FileOwners::markAt(const std::string& path) {
    return markIn(infoSegmentOf(Jt::make<JtFSStorageLocation>(JtString(path))));
}

JtString FileOwners::fileOf(int node) const {
    const Before& before = _before[std::size_t(node)];
    return before.isFirst && before.place != nowhere ? _files[std::size_t(before.place)].name : JtString();
}

bool FileOwners::isFree(int node, const JtString& file) {
    if (_directory.empty()) return true;
    const std::string path = _directory + file.utf8(), place = placeOf(path);
    if (_taken.contains(targetOf(path))) return false;
    if (_save == ofNewModel) return true;
    if (const auto known = _byPlace.find(place); known != _byPlace.end())
        return _save == inPlace && _files[std::size_t(known->second)].first == node;
    if (!isThere(path)) {
        _mustBeNew.insert(place);
        return true;
    }
    if (_save == ofCopy) return markAt(path) == _mark;
    return _isWhole && ((!_partsOfRoot.empty() && place.starts_with(_partsOfRoot)) || markAt(path) == _mark);
}

bool FileOwners::take(const JtString& file) {
    return _directory.empty() || _taken.insert(targetOf(_directory + file.utf8())).second;
}

bool FileOwners::isSame(const JtString& a, const JtString& b) {
    return targetOf(_directory + a.utf8()) == targetOf(_directory + b.utf8());
}

const std::string& FileOwners::placeOf(const Before& before) const {
    static const std::string none;
    return before.place == nowhere ? none : _files[std::size_t(before.place)].place;
}
const std::string& FileOwners::placeBefore(int node) const { return placeOf(_before[std::size_t(node)]); }
const std::string& FileOwners::placeBefore(const _VorHierarchy& node) { return placeOf(findBefore(node)); }

int FileOwners::firstNodeIn(const std::string& place) const {
    const auto known = _byPlace.find(place);
    return known == _byPlace.end() ? nowhere : _files[std::size_t(known->second)].first;
}

// Thousands of files may lie in one directory, which is looked at once.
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

std::string FileOwners::targetOf(const std::string& path) {
    std::string place = placeOf(path);
    std::error_code none;
    const fs::path link = fs::read_symlink(place, none); // there may be nothing yet
    if (link.empty()) return place;
    const fs::path target = fs::weakly_canonical(fs::path(place).parent_path() / link, none);
    return target.empty() ? place : target.native();
}

} // namespace quill
