/*
 * Turns the text by which one JT file refers to another into a location, and a location back into
 * such text. resolve() goes through the search paths in order and tries several spellings of the
 * name in each; reference() weighs several ways through links and takes one that leads to the
 * file. Search paths and starting directory are shared by the whole process behind one mutex. It
 * is held only to copy or change them, so a search runs on its own copies and never touches the
 * disk for candidates under the lock.
 */
#include <quill/tarn/storage/JtStorageManager.h>

#include <quill/tarn/base/JtLib.h>

#include <algorithm>
#include <filesystem>
#include <limits>
#include <mutex>
#include <utility>

namespace {

namespace fs = std::filesystem;

struct Settings {
    std::mutex mutex;
    std::vector<JtString> paths{JtFSStorageManager::relativeToParent, ""};
    JtString start; // of relative ones

    // Calling reset() directly here would enter settings() again while `all` is still being made,
    // so the first values stand above.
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

// Empty for a location that is no file, such as a stream in memory. Callers test for that.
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
    // Only a link right before ".." is replaced; others keep their names. With /a/link leading to
    // /b/c, /a/link/../x becomes /b/c/../x and so /b/x, where plain text handling would give /a/x.
    fs::path way;
    for (const fs::path& part : path) {
        if (part == "..") {
            way = way.lexically_normal();
            // After an earlier ".." the normal form ends in a slash, as "/b/". Without it the
            // directory itself is asked whether it is a link.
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
        // The short name is right only if no link changed the way. For the name "sub" at /w/sub,
        // "../a.jt" gives the name "a.jt"; if sub is a link to /x/y, the file is /x/a.jt and is
        // named by that whole path.
        const bool isSoNamed = path.empty() || place == (path / file).lexically_normal();
        const auto named = Jt::make<JtFSStorageLocation>(
            JtString((isSoNamed ? (name / file).lexically_normal() : place).native().c_str()));
        return path.empty() ? named : named->anchored(place);
    }
};

/// Not on different volumes, as far as their names tell.
bool areRelated(const fs::path& a, const fs::path& b) {
    // In absolute paths the root comes first, so the second part is compared: /home/a and /home/b
    // are related, /home/a and /mnt/b are not. A bare root has no second part and must be sorted
    // out before it is read.
    return a.has_relative_path() && b.has_relative_path() && *std::next(a.begin()) == *std::next(b.begin());
}
bool leadsDown(const fs::path& way) { return !way.empty() && *way.begin() != ".."; }

/// How a file is named from a directory. Links may lead elsewhere tomorrow, so the way down goes before all
/// others. And who follows ".." leaves the directory itself, not the link that led there.
fs::path wayBetween(const fs::path& from, const fs::path& to) {
    const auto wayFrom = [](const fs::path& start, const fs::path& file) {
        return areRelated(start, file) ? file.lexically_relative(start) : fs::path();
    };
    // The directory need not exist: links are followed as far as the path does, and the rest is
    // kept.
    const auto placeOf = [](const fs::path& directory) {
        std::error_code unknown;
        return fs::weakly_canonical(directory, unknown);
    };
    fs::path named = wayFrom(from, to);
    if (leadsDown(named)) return named;
    const fs::path start = placeOf(from), around = placeOf(to.parent_path());
    // Only the directory is resolved. A file that is itself a link keeps the name by which it was
    // asked for.
    const fs::path real = wayFrom(start, around / to.filename());
    if (leadsDown(real)) return real;
    // No link lies in the start, so ".." in `named` leaves it where the text says.
    if (start == from) return named.empty() ? to : named;

    // With /w/link leading to /w/x/y, the text from there to /w/a.jt is "../a.jt", but ".."
    // arrives in /w/x. It is dropped, and "../../a.jt" from the real start wins.
    if (placeOf(from / named.parent_path()) != around) named.clear();
    const fs::path ways[] = {named, wayFrom(start, to), real};
    // Counts the parts of each way. An empty one counts as longest, and among equals the first in
    // the list is taken.
    const fs::path& shortest = *std::ranges::min_element(ways, {}, [](const fs::path& way) {
        return way.empty() ? std::numeric_limits<std::ptrdiff_t>::max()
                           : std::distance(way.begin(), way.end());
    });
    return shortest.empty() ? to : shortest;
}

} // namespace

Jt::SharedPtr<JtStorageManager> JtStorageManager::instance() {
    static const auto standard = Jt::make<JtFSStorageManager>();
    return standard;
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
    // The caller gets the old directory and can put it back afterwards.
    return std::exchange(settings().start, directory);
}
void JtFSStorageManager::reset() {
    // The mutex isn't recursive, so it can't be held around these calls, which lock it themselves.
    removeAllSearchPaths();
    searchFrom({});
    appendSearchPath(relativeToParent);
    appendSearchPath("");
}

Jt::SharedPtr<JtStorageLocation> JtFSStorageManager::find(const JtString& path) {
    std::error_code error;
    // A backslash may belong to a file name on some systems, so an existing file under the exact
    // name goes first.
    return Jt::make<JtFSStorageLocation>(fs::exists(path.utf8(), error) ? path : withSlashes(path));
}

Jt::SharedPtr<JtStorageLocation> JtFSStorageManager::resolve(const JtString& reference,
                                                             const JtStorageLocation* parent) {
    const fs::path wanted = reference.utf8(), slashed = withSlashes(reference).utf8(),
                   parentFile = pathOf(parent);
    std::error_code error;
    Directory around; // what a buffer names lies nowhere unless it is found
    if (!parentFile.empty())
        around = {fs::path(parent->name().utf8()).parent_path(),
                  fs::absolute(parentFile, error).parent_path()};
    const fs::path start = startOfSearch();
    for (const JtString& search : searchPaths()) {
        const bool isAround = search == JtString(relativeToParent);
        if (isAround && around.path.empty()) continue;
        // An absolute search path replaces `start` in this join, and "" leaves it as it is. The
        // name stays as the search path was written: "lib" from /w gives "lib/a.jt", anchored at
        // /w/lib/a.jt.
        const Directory directory = isAround ? around : Directory{search.utf8(), start / search.utf8()};
        for (const fs::path& name : {wanted, slashed, wanted.filename(), slashed.filename()}) {
            const fs::path path = directory.path / name;
            // A bare name may hit the parent itself: "old/a.jt", referred to from a.jt, would find
            // that same a.jt and make the file its own child. A whole reference is taken at its
            // word.
            const bool isBare = name != wanted && name != slashed;
            if (!fs::is_regular_file(path, error) || (isBare && fs::equivalent(path, parentFile, error)))
                continue;
            const auto found = directory.fileAt(name);
            if (search.empty() && !around.path.empty()) found->setFoundByChance();
            return found;
        }
    }
    // For a parent in memory `around` is empty, and the result is the bare reference, not anchored
    // anywhere.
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
