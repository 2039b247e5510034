/*
 * Reads byte ranges from three kinds of storage: a regular file, an owned byte array and a shared
 * stream. open() prefers the stream of a proxy location and otherwise needs a location with a
 * path. Each constructor fixes _size, and a read that can't be filled in full ends in corrupt() or
 * another raise, so callers needn't check for short results.
 */
#include <quill/tarn/storage/bytes/ByteSource.h>

#include <quill/tarn/base/streams/MemoryByteStream.h>

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Jt {
namespace {

// A path that leads nowhere counts as no file, whichever way it fails; running out of handles
// (EMFILE), for one, ends as JtREAD.
int openFailure(int error) {
    switch (error) {
    case ENOENT:
    case ENOTDIR:
    case ENAMETOOLONG:
    case ELOOP:
        return JtNO_FILE;
    case EACCES:
    case EPERM:
        return JtUNREADABLE;
    default:
        return JtREAD;
    }
}

// It is read through the handle, never mapped: a file that somebody cuts meanwhile must give an error, not a
// signal.
class FileSource : public ByteSource {
  public:
    explicit FileSource(const std::string& path)
        : _file(::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK)) {
        if (_file < 0) throwStdException(openFailure(errno));
        // Directories and pipes can be opened too, so they are turned away here; O_NONBLOCK keeps
        // the open from hanging on a pipe without a writer. A constructor that throws runs no
        // destructor, hence the close by hand.
        if (::fstat(_file, &_status) != 0 || !S_ISREG(_status.st_mode)) {
            ::close(_file);
            throwStdException(JtBAD_FILE);
        }
        _size = std::uint64_t(_status.st_size);
    }
    ~FileSource() override { ::close(_file); }

    void read(std::uint64_t from, std::uint8_t* to, std::size_t count) const override {
        while (count > 0) {
            // pread may give less than asked: of 10 bytes 6 come, then the loop asks for 4 more at
            // from + 6. It leaves the handle's position alone, so threads don't disturb each
            // other.
            const ssize_t n = ::pread(_file, to, count, off_t(from));
            if (n < 0 && errno == EINTR) continue;
            if (n < 0) throwStdException(JtREAD);
            // Zero means the end of the file, as when it was cut after _size was taken.
            if (n == 0) corrupt();
            from += std::uint64_t(n);
            to += n;
            count -= std::size_t(n);
        }
    }
    bool isSame(const ByteSource& other) const override {
        const auto* file = dynamic_cast<const FileSource*>(&other);
        // Inode numbers are unique only within one device, so both must agree.
        return file && file->_status.st_dev == _status.st_dev && file->_status.st_ino == _status.st_ino;
    }
    std::uint64_t place() const override { return _status.st_ino; }

  private:
    int _file;
    struct stat _status{};
};

class MemorySource : public ByteSource {
  public:
    explicit MemorySource(Bytes&& bytes) : _bytes(std::move(bytes)) { _size = _bytes.size(); }
    void read(std::uint64_t from, std::uint8_t* to, std::size_t count) const override {
        // Written as a subtraction because from + count could wrap. With 10 bytes, from 8 and
        // count 3, 3 > 2 raises.
        if (from > _size || count > _size - from) corrupt();
        if (count) std::memcpy(to, _bytes.data() + from, count);
    }

  private:
    Bytes _bytes;
};

class StreamSource : public ByteSource {
  public:
    explicit StreamSource(const SharedPtr<MemoryByteStream>& stream) : _stream(stream) {
        _size = stream->size();
    }
    void read(std::uint64_t from, std::uint8_t* to, std::size_t count) const override {
        if (_stream->read(from, to, count) != count) corrupt();
    }
    bool isSame(const ByteSource& other) const override {
        const auto* stream = dynamic_cast<const StreamSource*>(&other);
        return stream && stream->_stream == _stream;
    }
    std::uint64_t place() const override { return reinterpret_cast<std::uintptr_t>(_stream.get()); }
    bool isBorrowed() const override { return true; }

  private:
    SharedPtr<MemoryByteStream> _stream;
};

} // namespace

SharedPtr<ByteSource> ByteSource::open(const JtStorageLocation* location) {
    if (const auto* proxy = as<ProxyStorageLocation>(location); proxy && proxy->stream())
        return make<StreamSource>(proxy->stream());
    const auto* file = as<JtFSStorageLocation>(location);
    if (!file || file->path().empty()) throwStdException(JtNO_FILE);
    return make<FileSource>(file->path());
}

SharedPtr<ByteSource> ByteSource::ofBytes(Bytes&& bytes) { return make<MemorySource>(std::move(bytes)); }

} // namespace Jt
