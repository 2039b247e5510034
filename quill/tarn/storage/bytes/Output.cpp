#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/streams/MemoryByteStream.h>
#include <quill/tarn/base/threads/Parallel.h>
#include <quill/tarn/storage/JtStorageLocation.h>
#include <quill/tarn/storage/bytes/Output.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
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

/// The file that is really meant. A link stays a link, also when it leads nowhere yet.
fs::path targetOf(fs::path path) {
    std::error_code error;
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

/// A file beside the target that takes its place in one step. Until then, and after any failure, the old one
/// is whole. While it is written it has no name where the system allows that: so a process that is killed
/// leaves nothing behind.
class FileOutput : public Output {
  public:
    explicit FileOutput(const std::string& path) : _target(targetOf(path)) {
        struct stat old {};
        const bool exists = ::stat(_target.c_str(), &old) == 0;
        if (exists && !S_ISREG(old.st_mode)) throwStdException(JtBAD_FILE);
        if (exists && ::faccessat(AT_FDCWD, _target.c_str(), W_OK, AT_EACCESS) != 0) fail(JtUNWRITABLE);

        _file = ::open(directory().c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0666);
        if (_file < 0) _file = createNamed();
        if (exists) { // who may read and write it stays as it was, as far as we may say so
            if (::fchown(_file, old.st_uid, old.st_gid) != 0) errno = 0;
            if (::fchmod(_file, old.st_mode & 07777) != 0) errno = 0;
        }
    }
    ~FileOutput() override {
        if (_file >= 0) ::close(_file);
        if (!_done && !_path.empty()) ::unlink(_path.c_str());
    }

    void write(ByteSpan bytes) override { writeTo(_file, bytes); }

  private:
    void waitForDisk() override {
        if (::fsync(_file) != 0) fail(JtWRITE);
    }

    std::string takePlace() override {
        if (_path.empty() && !giveName()) {
            copyToNamed();
            waitForDisk();
        }
        if (::close(std::exchange(_file, -1)) != 0) fail(JtWRITE);
        if (::rename(_path.c_str(), _target.c_str()) != 0) fail(JtNO_FILE);
        _done = true;
        return directory();
    }

    fs::path directory() const { return _target.has_parent_path() ? _target.parent_path() : fs::path("."); }

    /// Tries names that nobody has until one isn't taken.
    template <class F> int withNewName(F&& create) {
        static std::atomic<unsigned> last{0};
        for (;;) {
            const fs::path path = directory() / (".saving-" + std::to_string(::getpid()) + "-" +
                                                 std::to_string(++last) + ".tmp");
            const int result = create(path.c_str());
            if (result >= 0) _path = path;
            if (result >= 0 || errno != EEXIST) return result;
        }
    }
    int createNamed() {
        const int file = withNewName(
            [](const char* path) { return ::open(path, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666); });
        if (file < 0) fail(JtBAD_FILE);
        return file;
    }
    bool giveName() {
        const std::string handle = "/proc/self/fd/" + std::to_string(_file);
        return withNewName([&](const char* path) {
                   return ::linkat(AT_FDCWD, handle.c_str(), AT_FDCWD, path, AT_SYMLINK_FOLLOW);
               }) == 0;
    }
    /// For systems that let a file have no name, but don't let it get one.
    void copyToNamed() {
        struct stat status {};
        if (::fstat(_file, &status) != 0) fail(JtWRITE);
        const int named = createNamed();
        const int nameless = std::exchange(_file, named);
        const std::unique_ptr<const int, void (*)(const int*)> closing(&nameless,
                                                                       [](const int* f) { ::close(*f); });
        if (::fchown(named, status.st_uid, status.st_gid) != 0) errno = 0;
        if (::fchmod(named, status.st_mode & 07777) != 0) errno = 0;
        Bytes part(std::size_t(1) << 20);
        for (off_t at = 0; at < status.st_size;) {
            const ssize_t n = ::pread(nameless, part.data(), part.size(), at);
            if (n < 0 && errno == EINTR) continue;
            if (n <= 0) fail(JtWRITE);
            writeTo(named, ByteSpan(part).first(std::size_t(n)));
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

    fs::path _target, _path; // the path is empty as long as the file has no name
    int _file = -1;
    bool _done = false;
};

class MemoryOutput : public Output {
  public:
    explicit MemoryOutput(const SharedPtr<MemoryByteStream>& stream) : _stream(stream) {}
    void write(ByteSpan bytes) override { _bytes.insert(_bytes.end(), bytes.begin(), bytes.end()); }

  private:
    std::string takePlace() override {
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
    waitForDisk();
    waitForDirectory(takePlace());
}

OutputBatch::~OutputBatch() {
    for (const std::string& directory : _directories) waitForDirectory(directory);
}

void OutputBatch::add(std::unique_ptr<Output> output, int number) {
    _waiting.emplace_back(std::move(output), number);
}

std::vector<OutputBatch::Failure> OutputBatch::commit() {
    const auto waiting = std::exchange(_waiting, {});
    std::vector<int> codes(waiting.size(), JtREPORT);
    const auto attempt = [&](std::size_t i, auto&& step) {
        try {
            if (codes[i] == JtREPORT) step(*waiting[i].first);
        } catch (const StdException& e) {
            codes[i] = e.code();
        }
    };
    parallel(waiting.size(), waiting.size(),
             [&](std::size_t i) { attempt(i, [](Output& output) { output.waitForDisk(); }); });
    std::vector<Failure> failures;
    for (std::size_t i = 0; i < waiting.size(); ++i) {
        attempt(i, [this](Output& output) { _directories.insert(output.takePlace()); });
        if (codes[i] != JtREPORT) failures.push_back({waiting[i].second, codes[i]});
    }
    return failures;
}

} // namespace Jt
