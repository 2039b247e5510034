/*
 * Splits paths into their parts and wraps the system's file calls for JtString paths. The
 * splitting works on the text alone, while the calls first convert the path through systemPath.
 * Failures come back as false, null or an empty optional, and keptInside rewrites names so that
 * they stay relative.
 */
#include <quill/core/system/Files.h>

#include <quill/core/Message.h>
#include <quill/tarn/base/streams/RegularFile.h>

#include <algorithm>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace quill {
namespace {

// A colon counts as a separator as well, so the basename of C:part is part, while fileNameOf keeps
// C:part whole.
int lastSeparator(const JtString& path) {
    return std::max({path.findLast('/'), path.findLast('\\'), path.findLast(':')});
}

// Names go to the system as UTF-8, whatever the host's locale is. Empty when a name has no such form.
std::string systemPath(const JtString& path) {
    std::string name;
    path.stringToMbs(name);
    return name;
}

} // namespace

void basename(const JtString& path, JtString& out) { out = path.part(lastSeparator(path) + 1); }
// Works from a copy, because the source and the result are the same object.
void basename(JtString& path) { basename(JtString(path), path); }

void dirname(const JtString& path, JtString& out) {
    const int last = lastSeparator(path);
    // The separator stays at the end: a/b gives a/, and a bare name gives ./ instead.
    out = last < 0 ? JtString("./") : path.part(0, last + 1);
}
void dirname(JtString& path) { dirname(JtString(path), path); }

JtString fileNameOf(const JtString& path) {
    return path.part(std::max(path.findLast('/'), path.findLast('\\')) + 1);
}

void removeExtension(JtString& path) {
    if (const int dot = path.findLast('.'); dot >= 0) path.remove(dot);
}

// An empty path passes without a question to the system; mode is the mask that access takes.
bool fileExists(const JtString& path, int mode) {
    return path.empty() || ::access(systemPath(path).c_str(), mode) == 0;
}

bool changeDirectory(const JtString& path) { return ::chdir(systemPath(path).c_str()) == 0; }

bool getCurrentDirectory(JtString& out) {
    std::error_code error;
    const std::filesystem::path path = std::filesystem::current_path(error);
    return !error && out.setUtf8(path.string());
}

bool makeDirectory(const JtString& path) {
    std::error_code error;
    // Makes one level only, and gives false also when the directory is already there.
    return std::filesystem::create_directory(systemPath(path), error);
}

bool removeFile(const JtString& path) {
    if (path.empty()) return false;
    ::unlink(systemPath(path).c_str());
    // Tells only that there was a path to try, not that the file is gone.
    return true;
}

bool renameFile(const JtString& from, const JtString& to) {
    return !from.empty() && !to.empty() && std::rename(systemPath(from).c_str(), systemPath(to).c_str()) == 0;
}

// Device and inode are part of the stamp, so a file replaced by another one shows even when size
// and time agree.
std::optional<FileStamp> stampOf(const std::string& path) {
    struct stat status{};
    if (::stat(path.c_str(), &status) != 0) return std::nullopt;
    return FileStamp{status.st_dev, status.st_ino, status.st_size, status.st_mtim.tv_sec,
                     status.st_mtim.tv_nsec};
}

bool openFileStream(std::ofstream& stream, const JtString& path, std::ios_base::openmode mode) {
    if (path.empty()) return false;
    stream.open(systemPath(path), mode | std::ios_base::out);
    return stream.good();
}

std::FILE* openCFile(const JtString& path) {
    if (path.empty()) return nullptr;
    const std::string name = systemPath(path);
    if (name.empty()) post(VorInfo::VorERROR, "Filename not supported on current system.\n");
    return name.empty() ? nullptr : Jt::openRegularFile(name);
}

// A drive or a leading separator becomes an underscore: C:\x gives _\x and /x gives _x. Segments
// that are exactly two dots follow in the loop.
JtString keptInside(const JtString& name) {
    const auto isSeparator = [](JtString::Unit unit) { return unit == '/' || unit == '\\'; };
    const auto isLetter = [](JtString::Unit unit) { return (unit | 32) >= 'a' && (unit | 32) <= 'z'; };
    JtString kept = name;
    if (kept.size() > 1 && isLetter(kept[0]) && kept[1] == ':') kept = "_" + kept.part(2);
    if (kept.size() > 0 && isSeparator(kept[0])) kept = "_" + kept.part(1);
    for (int at = 0, next; at <= kept.size(); at = next + 1) {
        for (next = at; next < kept.size() && !isSeparator(kept[next]);) ++next;
        if (kept.part(at, next - at) == "..") {
            kept = kept.part(0, at) + "_" + kept.part(next);
            // Continues behind the underscore, as the text is now one unit shorter. In a/../b the
            // segment at 2 is replaced, giving a/_/b, and the next one starts at 4.
            next = at + 1;
        }
    }
    return kept;
}

} // namespace quill
