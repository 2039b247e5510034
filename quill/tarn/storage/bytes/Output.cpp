#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/Platform.h>
#include <quill/tarn/base/streams/MemoryByteStream.h>
#include <quill/tarn/storage/JtStorageLocation.h>
#include <quill/tarn/storage/bytes/Output.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <set>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace Jt {
namespace {

namespace fs = std::filesystem;

/// What the system's reason means to a caller that saves; `otherwise` stands for all the rest.
int saveFailure(int error, int otherwise) {
    switch (error) {
    case ENOSPC:
    case EDQUOT:
        return JtDISK_FULL;
    case EACCES:
    case EPERM:
    case EROFS:
        return JtUNWRITABLE;
    default:
        return otherwise;
    }
}
[[noreturn]] void fail(int otherwise) { throwStdException(saveFailure(errno, otherwise)); }

/// The file that is really meant, wherever the process goes meanwhile. A link stays a link, also when it
/// leads nowhere yet.
fs::path targetOf(fs::path path) {
    std::error_code error;
    if (fs::path whole = fs::absolute(path, error); !error) path = std::move(whole);
    for (int links = 0; links < 40 && fs::is_symlink(path, error); ++links) {
        const fs::path next = fs::read_symlink(path, error);
        if (error) break;
        path = next.is_absolute() ? next : path.parent_path() / next;
    }
    return path;
}

/// A new name is on the disk when its directory is. The file is good either way.
void waitForDirectory(const std::string& directory) {
    const int handle = directory.empty() ? -1 : ::open(directory.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return;
    ::fsync(handle);
    ::close(handle);
}

/// A host may have closed its standard streams. What it writes there must not land in a file that got their
/// number.
int besideStreams(int file) {
    if (file < 0 || file > STDERR_FILENO) return file;
    const int moved = ::fcntl(file, F_DUPFD_CLOEXEC, STDERR_FILENO + 1);
    ::close(file);
    return moved;
}

/// Who may read and write a file stays as it was, as far as we may say so. Where even the group can't stay,
/// nobody else gets more rights than everybody.
template <class GetList> void keepAccess(int file, const struct stat& old, GetList&& getList) {
    const char* const name = "system.posix_acl_access";
    std::string list(std::size_t(std::max<ssize_t>(getList(name, nullptr, 0), 0)), 0);
    if (list.empty() || getList(name, list.data(), list.size()) < 0)
        ::fremovexattr(file, name); // that of the directory
    else
        ::fsetxattr(file, name, list.data(), list.size(), 0);
    if (::fchown(file, old.st_uid, old.st_gid) != 0 && ::fchown(file, uid_t(-1), old.st_gid) != 0) errno = 0;
    mode_t mode = old.st_mode & 07777;
    struct stat now{};
    if (::fstat(file, &now) != 0 || now.st_gid != old.st_gid) mode &= ~S_IRWXG | (mode & S_IRWXO) << 3;
    if (::fchmod(file, mode) != 0) errno = 0;
}

struct Handle {
    const int file;
    ~Handle() {
        if (file >= 0) ::close(file);
    }
};

/// A file beside the target that takes its place in one step. Until then, and after any failure, the old one
/// is whole. While it is written it has no name where the system allows that: so a process that is killed
/// leaves nothing behind.
class FileOutput : public Output {
  public:
    explicit FileOutput(const std::string& path) : _target(targetOf(path)) {
        struct stat old{};
        const bool exists = _replaces = ::stat(_target.c_str(), &old) == 0;
        if (exists && !S_ISREG(old.st_mode)) throwStdException(JtBAD_FILE);
        if (exists && ::faccessat(AT_FDCWD, _target.c_str(), W_OK, AT_EACCESS) != 0) fail(JtUNWRITABLE);
        if (exists && isKeptForOwner(old)) throwStdException(JtUNWRITABLE);

        _file = besideStreams(::open(directory().c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0666));
        if (_file < 0) std::tie(_path, _file) = createNamed();
        if (exists)
            keepAccess(_file, old, [this](auto... list) { return ::getxattr(_target.c_str(), list...); });
    }
    ~FileOutput() override {
        if (_file >= 0) ::close(_file);
        for (const fs::path& left : {_path, _old})
            if (!left.empty()) ::unlink(left.c_str());
    }

    void write(ByteSpan bytes) override { writeTo(_file, bytes); }

  private:
    void startToDisk() override {
        tellTime();
#ifdef SYNC_FILE_RANGE_WRITE
        if (::sync_file_range(_file, 0, 0, SYNC_FILE_RANGE_WRITE) != 0) errno = 0; // waiting will tell
#endif
    }
    void waitForDisk() override {
        if (::fsync(_file) != 0) fail(JtWRITE);
    }

    /// The system's own times are too coarse to tell which of two files was saved first.
    void tellTime() const {
        constexpr std::int64_t second = 1'000'000'000; // in nanoseconds
        const std::int64_t time = laterTime();
        const timespec times[] = {{0, UTIME_OMIT}, {time_t(time / second), long(time % second)}};
        if (::futimens(_file, times) != 0) errno = 0; // then those have to do
    }

    void rest() override {
        if (_file < 0) return;
        if (_path.empty() && !giveName()) {
            copyToNamed();
            startToDisk();
            waitForDisk();
        }
        if (::close(std::exchange(_file, -1)) != 0) fail(JtWRITE);
    }

    std::string takePlace(bool mayGoBack) override {
        rest();
        if (_mustBeNew && takeFreePlace()) {
            _isFirst = true;
            return directory();
        }
        if (mayGoBack && _replaces) keepOld();
        if (::rename(_path.c_str(), _target.c_str()) != 0) {
            const int error = errno;
            if (::access(_target.c_str(), F_OK) != 0)
                goBack();
            else // somebody holds it, and would do so when the old one came back
                ::unlink(std::exchange(_old, {}).c_str());
            errno = error;
            fail(JtNO_FILE);
        }
        _path.clear();
        _isFirst = !_replaces;
        return directory();
    }

    /// False where a file can't have a second name.
    bool takeFreePlace() const {
        if (::link(_path.c_str(), _target.c_str()) == 0) return true; // the other one goes with this object
        if (errno == EEXIST || _replaces) throwStdException(JtFILE_EXISTS);
        return false;
    }

    /// In some directories everybody may make files, but only their owners may take them away. What was begun
    /// there could neither be finished nor removed.
    bool isKeptForOwner(const struct stat& file) const {
        struct stat around{};
        const uid_t user = ::geteuid();
        return user != 0 && ::stat(directory().c_str(), &around) == 0 && (around.st_mode & S_ISVTX) &&
               user != file.st_uid && user != around.st_uid;
    }

    /// A second name where the system allows that, else a copy: so the place is never empty.
    void keepOld() {
        _old = withNewName([this](const char* path) { return ::link(_target.c_str(), path); }).first;
        if (!_old.empty() || errno == ENOENT) return;
        const auto [path, file] = createNamed();
        const Handle copy{file}, old{::open(_target.c_str(), O_RDONLY | O_CLOEXEC)};
        try {
            if (old.file < 0) fail(JtNO_FILE);
            copyAll(old.file, copy.file);
        } catch (...) {
            ::unlink(path.c_str());
            throw;
        }
        _old = path; // only now, as it is whole
    }
    void goBack() override {
        if (std::exchange(_isFirst, false)) ::unlink(_target.c_str());
        if (_old.empty()) return;
        if (const Handle old{::open(_old.c_str(), O_RDONLY | O_CLOEXEC)}; old.file >= 0) ::fsync(old.file);
        const fs::path old = std::exchange(_old, {}); // never deleted unless it is at its place
        if (::rename(old.c_str(), _target.c_str()) != 0) fail(JtNO_FILE);
        ::unlink(old.c_str()); // two names of one file stay when one is to become the other
    }

    fs::path directory() const { return _target.has_parent_path() ? _target.parent_path() : fs::path("."); }

    /// Tries names that nobody has until one isn't taken. Without success the name is empty.
    template <class F> std::pair<fs::path, int> withNewName(F&& create) const {
        static std::atomic<unsigned> last{0};
        for (;;) {
            const fs::path path = directory() / (".saving-" + std::to_string(::getpid()) + "-" +
                                                 std::to_string(++last) + ".tmp");
            const int result = create(path.c_str());
            if (result >= 0) return {path, result};
            if (errno != EEXIST) return {{}, result};
        }
    }
    std::pair<fs::path, int> createNamed() const {
        auto created = withNewName([](const char* path) {
            return besideStreams(::open(path, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666));
        });
        if (created.second < 0) fail(JtBAD_FILE);
        return created;
    }
    bool giveName() {
        const std::string handle = "/proc/self/fd/" + std::to_string(_file);
        _path = withNewName([&](const char* path) {
                    return ::linkat(AT_FDCWD, handle.c_str(), AT_FDCWD, path, AT_SYMLINK_FOLLOW);
                }).first;
        return !_path.empty();
    }
    /// For systems that let a file have no name, but don't let it get one.
    void copyToNamed() {
        const Handle nameless{std::exchange(_file, -1)};
        std::tie(_path, _file) = createNamed();
        copyAll(nameless.file, _file);
    }
    static void copyAll(int from, int to) {
        struct stat status{};
        if (::fstat(from, &status) != 0) fail(JtWRITE);
        keepAccess(to, status, [from](auto... list) { return ::fgetxattr(from, list...); });
        Bytes part(std::size_t(1) << 20);
        for (off_t at = 0; at < status.st_size;) {
            const ssize_t n = ::pread(from, part.data(), part.size(), at);
            if (n < 0 && errno == EINTR) continue;
            if (n <= 0) fail(JtWRITE);
            writeTo(to, ByteSpan(part).first(std::size_t(n)));
            at += n;
        }
    }
    static void writeTo(int file, ByteSpan bytes) {
        while (!bytes.empty()) {
            const ssize_t n = ::write(file, bytes.data(), bytes.size());
            if (n < 0 && errno == EINTR) continue;
            if (n <= 0) fail(JtWRITE);
            bytes = bytes.subspan(std::size_t(n));
        }
    }

    fs::path _target;
    fs::path _path; // empty while the file has no name of its own
    fs::path _old;  // where the replaced one is, as long as it may come back
    int _file = -1;
    bool _replaces = false;
    bool _isFirst = false; // at its place, where nothing was
};

class MemoryOutput : public Output {
  public:
    explicit MemoryOutput(const SharedPtr<MemoryByteStream>& stream) : _stream(stream) {}
    void write(ByteSpan bytes) override { _bytes.insert(_bytes.end(), bytes.begin(), bytes.end()); }

  private:
    std::string takePlace(bool) override {
        _stream->replace(std::move(_bytes));
        return {};
    }

    SharedPtr<MemoryByteStream> _stream;
    std::vector<std::uint8_t> _bytes;
};

} // namespace

std::unique_ptr<Output> Output::create(const JtStorageLocation* target) {
    if (const auto* proxy = as<ProxyStorageLocation>(target); proxy && proxy->stream())
        return std::make_unique<MemoryOutput>(proxy->stream());
    const auto* file = as<JtFSStorageLocation>(target);
    if (!file || file->path().empty()) throwStdException(JtBAD_FILE);
    return std::make_unique<FileOutput>(file->path());
}

void Output::commit() {
    startToDisk();
    waitForDisk();
    waitForDirectory(takePlace(false));
}

void OutputBatch::add(FileOfBatch file, int number, bool mustBeNew) {
    _bytes += file.bytes;
    _added.push_back({std::move(file), number, mustBeNew});
}

namespace {

/// The reason why a step failed, or none.
template <class F> int failureOf(F&& step) {
    try {
        guarded(step);
    } catch (const StdException& e) {
        return e.code();
    }
    return JtREPORT;
}

} // namespace

void OutputBatch::write(std::vector<Numbered>& files) {
    std::vector<int> codes(files.size(), JtREPORT);
    const auto forEach = [&](auto&& step) {
        parallel(files.size(), files.size(), [&](std::size_t i) {
            if (codes[i] == JtREPORT) codes[i] = failureOf([&] { step(files[i]); });
        });
    };
    forEach([](Numbered& each) {
        if (each.file.write) each.file.output = std::exchange(each.file.write, nullptr)();
        each.file.output->_mustBeNew = each.mustBeNew;
        each.file.output->startToDisk();
    });
    forEach([](Numbered& each) { each.file.output->waitForDisk(); });
    for (std::size_t i = 0; i < files.size(); ++i) {
        auto& [file, number, mustBeNew] = files[i];
        if (codes[i] == JtREPORT && _waiting.size() >= mostOpen)
            codes[i] = failureOf([&] { file.output->rest(); });
        if (codes[i] == JtREPORT) _waiting.emplace_back(std::move(file.output), number);
        if (codes[i] != JtREPORT) _failures.push_back({number, codes[i]});
    }
}

void OutputBatch::wait() {
    if (_writing) _writing->wait();
    _writing.reset();
}

void OutputBatch::begin() {
    wait();
    _writing.emplace([this, files = std::make_shared<std::vector<Numbered>>(std::exchange(_added, {}))] {
        write(*files);
    });
    _bytes = 0;
}

void OutputBatch::putLastFirst() {
    begin();
    wait();
    if (_failures.empty()) std::rotate(_waiting.begin(), _waiting.end() - 1, _waiting.end());
}

std::vector<OutputBatch::Failure> OutputBatch::replace() {
    begin();
    wait();
    std::vector<Failure> failures = std::exchange(_failures, {});
    auto waiting = std::exchange(_waiting, {});
    if (!failures.empty()) return failures;
    std::set<std::string> directories;
    std::size_t done = 0;
    for (int code = JtREPORT; done < waiting.size() && code == JtREPORT; ++done) {
        const auto& [output, number] = waiting[done];
        const bool isLast = done + 1 == waiting.size(); // nothing can fail behind it
        code = failureOf([&] { directories.insert(output->takePlace(!isLast)); });
        if (code != JtREPORT) failures.push_back({number, code});
    }
    if (!failures.empty())
        while (done-- > 0)
            if (const int code = failureOf([&] { waiting[done].first->goBack(); }); code != JtREPORT)
                failures.push_back({waiting[done].second, code});
    // Before the old files go, for each of which the disk may be waited for
    std::ranges::for_each(directories, waitForDirectory);
    parallel(waiting.size(), waiting.size(), [&](std::size_t i) { waiting[i].first.reset(); });
    return failures;
}

} // namespace Jt
