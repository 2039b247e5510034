#include <quill/tarn/base/MemoryByteStream.h>
#include <quill/tarn/storage/PackedFile.h>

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

/// A file beside the target that takes its place in one step. Until then, and after any failure, the old one
/// is whole.
class FileOutput : public Output {
  public:
    explicit FileOutput(const std::string& path) : _target(targetOf(path)) {
        struct stat old {};
        const bool exists = ::stat(_target.c_str(), &old) == 0;
        if (exists && !S_ISREG(old.st_mode)) throwStdException(JtBAD_FILE);
        if (exists && ::faccessat(AT_FDCWD, _target.c_str(), W_OK, AT_EACCESS) != 0) fail(JtUNWRITABLE);

        static std::atomic<unsigned> last{0};
        do {
            const std::string name =
                ".saving-" + std::to_string(::getpid()) + "-" + std::to_string(++last) + ".tmp";
            _path = _target.parent_path() / name;
            _file = ::open(_path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        } while (_file < 0 && errno == EEXIST);
        if (_file < 0) fail(JtBAD_FILE);
        if (exists) { // who may read and write it stays as it was, as far as we may say so
            if (::fchown(_file, old.st_uid, old.st_gid) != 0) errno = 0;
            if (::fchmod(_file, old.st_mode & 07777) != 0) errno = 0;
        }
    }
    ~FileOutput() override {
        if (_file >= 0) ::close(_file);
        if (!_done) ::unlink(_path.c_str());
    }

    void write(ByteSpan bytes) override {
        while (!bytes.empty()) {
            const ssize_t n = ::write(_file, bytes.data(), bytes.size());
            if (n < 0 && errno == EINTR) continue;
            if (n <= 0) fail(JtWRITE);
            bytes = bytes.subspan(std::size_t(n));
        }
    }

    void commit() override {
        if (::fsync(_file) != 0) fail(JtWRITE);
        if (::close(std::exchange(_file, -1)) != 0) fail(JtWRITE);
        if (::rename(_path.c_str(), _target.c_str()) != 0) fail(JtNO_FILE);
        _done = true;
        // The new name is on the disk when the directory is. The file is good either way.
        const fs::path directory = _target.has_parent_path() ? _target.parent_path() : fs::path(".");
        if (const int handle = ::open(directory.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC); handle >= 0) {
            ::fsync(handle);
            ::close(handle);
        }
    }

  private:
    fs::path _target, _path;
    int _file = -1;
    bool _done = false;
};

class MemoryOutput : public Output {
  public:
    explicit MemoryOutput(const SharedPtr<MemoryByteStream>& stream) : _stream(stream) {}
    void write(ByteSpan bytes) override { _bytes.insert(_bytes.end(), bytes.begin(), bytes.end()); }
    void commit() override { _stream->replace(std::move(_bytes)); }

  private:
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

} // namespace Jt
