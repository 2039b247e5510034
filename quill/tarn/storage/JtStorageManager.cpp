#include <quill/tarn/storage/JtStorageManager.h>

#include <quill/tarn/base/JtLib.h>

#include <algorithm>
#include <filesystem>
#include <limits>
#include <mutex>
#include <unordered_set>
#include <utility>

namespace {

namespace fs = std::filesystem;

struct Settings {
    std::mutex mutex;
    Jt::SharedPtr<JtStorageManager> manager = new JtFSStorageManager;
    std::vector<JtString> paths{JtFSStorageManager::relativeToParent, ""};
    JtString start; // of relative ones
    std::unordered_set<std::string> coming;

    Settings() { JtLib::atStart(JtFSStorageManager::reset); }
};
Settings& settings() {
    static Settings all;
    return all;
}

fs::path startOfSearch() {
    const std::lock_guard lock(settings().mutex);
    std::error_code error;
    return settings().start.empty() ? fs::current_path(error) : fs::path(settings().start.utf8());
}

fs::path pathOf(const JtStorageLocation* location) {
    const auto* file = Jt::as<JtFSStorageLocation>(location);
    return file ? fs::path(file->path()) : fs::path();
}
JtString withSlashes(JtString path) {
    path.replace('\\', '/');
    return path;
}
/// Without "." and "..", and still the same file: behind a link, ".." is where the link leads out of.
fs::path straightened(const fs::path& path) {
    fs::path way;
    for (const fs::path& part : path) {
        if (part == "..") {
            way = way.lexically_normal();
            if (!way.has_filename()) way = way.parent_path();
            std::error_code leadsNowhere;
            if (fs::is_symlink(way, leadsNowhere))
                if (fs::path place = fs::canonical(way, leadsNowhere); !leadsNowhere) way = std::move(place);
        }
        way /= part;
    }
    return way.lexically_normal();
}

/// A directory as its files are named, and where it is, whatever the current directory will be.
struct Directory {
    fs::path name, path;
    Jt::SharedPtr<JtFSStorageLocation> fileAt(const fs::path& file) const {
        const fs::path place = straightened(path / file);
        const bool isSoNamed = path.empty() || place == (path / file).lexically_normal();
        const auto named = Jt::make<JtFSStorageLocation>(
            JtString((isSoNamed ? (name / file).lexically_normal() : place).native().c_str()));
        return path.empty() ? named : named->anchored(place);
    }
};

/// Not on different volumes, as far as their names tell.
bool areRelated(const fs::path& a, const fs::path& b) {
    return a.has_relative_path() && b.has_relative_path() && *std::next(a.begin()) == *std::next(b.begin());
}
bool leadsDown(const fs::path& way) { return !way.empty() && *way.begin() != ".."; }

/// How a file is named from a directory. Links may lead elsewhere tomorrow, so the way down goes before all
/// others. And who follows ".." leaves the directory itself, not the link that led there.
fs::path wayBetween(const fs::path& from, const fs::path& to) {
    const auto wayFrom = [](const fs::path& start, const fs::path& file) {
        return areRelated(start, file) ? file.lexically_relative(start) : fs::path();
    };
    const auto placeOf = [](const fs::path& directory) {
        std::error_code unknown;
        return fs::weakly_canonical(directory, unknown);
    };
    fs::path named = wayFrom(from, to);
    if (leadsDown(named)) return named;
    const fs::path start = placeOf(from), around = placeOf(to.parent_path());
    const fs::path real = wayFrom(start, around / to.filename());
    if (leadsDown(real)) return real;
    if (start == from) return named.empty() ? to : named;

    if (placeOf(from / named.parent_path()) != around) named.clear();
    const fs::path ways[] = {named, wayFrom(start, to), real};
    const fs::path& shortest = *std::ranges::min_element(ways, {}, [](const fs::path& way) {
        return way.empty() ? std::numeric_limits<std::ptrdiff_t>::max()
                           : std::distance(way.begin(), way.end());
    });
    return shortest.empty() ? to : shortest;
}

} // namespace

Jt::SharedPtr<JtStorageManager> JtStorageManager::instance() {
    const std::lock_guard lock(settings().mutex);
    return settings().manager;
}
void JtStorageManager::setInstance(const Jt::SharedPtr<JtStorageManager>& manager) {
    const std::lock_guard lock(settings().mutex);
    settings().manager = manager ? manager : Jt::make<JtFSStorageManager>();
}

void JtFSStorageManager::removeAllSearchPaths() {
    const std::lock_guard lock(settings().mutex);
    settings().paths.clear();
}
void JtFSStorageManager::appendSearchPath(const JtString& path) {
    const std::lock_guard lock(settings().mutex);
    settings().paths.push_back(path);
}
std::vector<JtString> JtFSStorageManager::searchPaths() {
    const std::lock_guard lock(settings().mutex);
    return settings().paths;
}
JtString JtFSStorageManager::searchFrom(const JtString& directory) {
    const std::lock_guard lock(settings().mutex);
    return std::exchange(settings().start, directory);
}
void JtFSStorageManager::reset() {
    removeAllSearchPaths();
    searchFrom({});
    appendSearchPath(relativeToParent);
    appendSearchPath("");
}

Jt::SharedPtr<JtStorageLocation> JtFSStorageManager::find(const JtString& path) {
    std::error_code error;
    return Jt::make<JtFSStorageLocation>(fs::exists(path.utf8(), error) ? path : withSlashes(path));
}

// What a buffer names lies nowhere unless it is found. Files that were all copied into one directory are
// found by their bare names, and other files may have these too. Where the directory that a name tells is
// there, a namesake is another one, such as an earlier save has left.
Jt::SharedPtr<JtStorageLocation> JtFSStorageManager::resolve(const JtString& reference,
                                                             const JtStorageLocation* parent,
                                                             const Jt::FileId& id) {
    const fs::path wanted = reference.utf8(), slashed = withSlashes(reference).utf8(),
                   parentFile = pathOf(parent);
    std::error_code error;
    Directory around;
    if (!parentFile.empty())
        around = {fs::path(parent->name().utf8()).parent_path(),
                  fs::absolute(parentFile, error).parent_path()};
    const bool hasNamesake = !slashed.empty() && *slashed.begin() == ".";
    const bool mayBeMoved =
        slashed.has_parent_path() &&
        (around.path.empty() || !fs::is_directory(around.path / slashed.parent_path(), error));
    const fs::path start = startOfSearch();
    for (const JtString& search : searchPaths()) {
        const bool isAround = search == JtString(relativeToParent), isChosen = !isAround && !search.empty();
        const bool isCurrent = search.empty() && !around.path.empty();
        if (isAround && around.path.empty()) continue;
        const Directory directory = isAround ? around : Directory{search.utf8(), start / search.utf8()};
        for (const fs::path& name : {wanted, wanted.filename(), slashed, slashed.filename()}) {
            const bool isWhole = name == wanted || name == slashed;
            if (!(isChosen || mayBeMoved || isWhole) || !fs::is_regular_file(directory.path / name, error))
                continue;
            const auto found = directory.fileAt(name);
            if (!isCurrent && (isChosen || isWhole || around.path.empty())) return found;
            const Jt::FileId::Match match = id.match(Jt::FileId::ofFile(found));
            if (match == Jt::FileId::other || (match == Jt::FileId::unknown && hasNamesake) ||
                (match == Jt::FileId::otherEdition && isCurrent))
                continue;
            if (isCurrent)
                found->setSubstitute(JtFSStorageLocation::inCurrentDirectory);
            else if (match != Jt::FileId::same && !id.number.empty())
                found->setSubstitute(JtFSStorageLocation::besideParent);
            return found;
        }
    }
    return around.fileAt(wanted);
}

JtString JtFSStorageManager::reference(const JtStorageLocation* file, const JtStorageLocation* parent) {
    if (!file) return {};
    const fs::path path = pathOf(file), parentFile = pathOf(parent);
    if (path.empty() || parentFile.empty()) return file->name();
    const fs::path way =
        wayBetween(straightened(fs::absolute(parentFile)).parent_path(), straightened(fs::absolute(path)));
    JtString text;
    if (!text.setUtf8(way.native())) return file->name(); // by its directory
    return text;
}

JtString JtFSStorageManager::textInFile(const JtStorageLocation* file, const JtStorageLocation* parent) {
    const JtString way = reference(file, parent);
    const fs::path path = way.utf8(), parentFile = pathOf(parent);
    if (parentFile.empty() || path.is_absolute() || !path.has_parent_path()) return way;
    std::error_code error;
    const fs::path namesake = straightened(fs::absolute(parentFile, error)).parent_path() / path.filename();
    const std::lock_guard lock(settings().mutex);
    return settings().coming.contains(namesake.native()) || fs::is_regular_file(namesake, error) ? "./" + way
                                                                                                 : way;
}

JtFSStorageManager::ComingFiles::ComingFiles(std::unordered_set<std::string> paths) {
    const std::lock_guard lock(settings().mutex);
    settings().coming = std::move(paths);
}
JtFSStorageManager::ComingFiles::~ComingFiles() {
    const std::lock_guard lock(settings().mutex);
    settings().coming.clear();
}
