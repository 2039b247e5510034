#include <quill/tarn/storage/JtStorageManager.h>

#include <quill/tarn/base/JtLib.h>

#include <filesystem>
#include <mutex>

namespace {

namespace fs = std::filesystem;

struct Settings {
    std::mutex mutex;
    Jt::SharedPtr<JtStorageManager> manager = new JtFSStorageManager;
    std::vector<JtString> paths{JtFSStorageManager::relativeToParent, ""};

    Settings() { JtLib::atStart(JtFSStorageManager::reset); }
};
Settings& settings() {
    static Settings all;
    return all;
}

fs::path pathOf(const JtStorageLocation* location) {
    const auto* file = Jt::as<JtFSStorageLocation>(location);
    return file ? fs::path(file->path()) : fs::path();
}
JtString withSlashes(JtString path) {
    path.replace('\\', '/');
    return path;
}
/// A directory as its files are named, and where it is, whatever the current directory will be.
struct Directory {
    fs::path name, path;
    Jt::SharedPtr<JtStorageLocation> fileAt(const fs::path& file) const {
        const auto named =
            Jt::make<JtFSStorageLocation>(JtString((name / file).lexically_normal().native().c_str()));
        return path.empty() ? named : named->anchored((path / file).lexically_normal());
    }
};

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
void JtFSStorageManager::reset() {
    removeAllSearchPaths();
    appendSearchPath(relativeToParent);
    appendSearchPath("");
}

Jt::SharedPtr<JtStorageLocation> JtFSStorageManager::find(const JtString& path) {
    std::error_code error;
    return Jt::make<JtFSStorageLocation>(fs::exists(path.utf8(), error) ? path : withSlashes(path));
}

// What a buffer names lies nowhere unless it is found.
Jt::SharedPtr<JtStorageLocation> JtFSStorageManager::resolve(const JtString& reference,
                                                             const JtStorageLocation* parent) {
    const fs::path wanted = reference.utf8(), slashed = withSlashes(reference).utf8(),
                   parentFile = pathOf(parent);
    std::error_code error;
    Directory around;
    if (!parentFile.empty())
        around = {fs::path(parent->name().utf8()).parent_path(),
                  fs::absolute(parentFile, error).parent_path()};
    const JtString relative = relativeToParent;
    for (const JtString& search : searchPaths()) {
        const Directory directory =
            search == relative ? around : Directory{search.utf8(), fs::current_path(error) / search.utf8()};
        if (directory.path.empty()) continue;
        for (const fs::path& name : {wanted, wanted.filename(), slashed, slashed.filename()})
            if (fs::is_regular_file(directory.path / name, error)) return directory.fileAt(name);
    }
    return around.fileAt(wanted);
}

/// The way when links to the directories are followed, which may lead elsewhere tomorrow. Empty unless the
/// file lies below.
static fs::path realWayDown(const fs::path& from, const fs::path& to) {
    std::error_code unknown;
    const fs::path start = fs::weakly_canonical(from, unknown),
                   directory = fs::weakly_canonical(to.parent_path(), unknown);
    if (start.empty() || directory.empty()) return {};
    const fs::path way = (directory / to.filename()).lexically_relative(start);
    return way.empty() || *way.begin() == ".." ? fs::path() : way;
}

JtString JtFSStorageManager::reference(const JtStorageLocation* file, const JtStorageLocation* parent) {
    if (!file) return {};
    const fs::path path = pathOf(file), parentFile = pathOf(parent);
    if (path.empty() || parentFile.empty()) return file->name();
    const fs::path from = fs::absolute(parentFile).lexically_normal().parent_path();
    const fs::path to = fs::absolute(path).lexically_normal();
    const bool related = from.has_relative_path() && to.has_relative_path() &&
                         *std::next(from.begin()) == *std::next(to.begin());
    fs::path way = related ? to.lexically_relative(from) : to;
    if (!related || way.empty() || *way.begin() == "..")
        if (const fs::path down = realWayDown(from, to); !down.empty()) way = down;
    JtString text;
    if (!text.setUtf8(way.native())) return file->name(); // by its directory
    return text;
}
