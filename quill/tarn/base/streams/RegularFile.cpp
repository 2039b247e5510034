/*
 * Opens a path first and then checks the open descriptor, so the file that was tested is the one
 * that is read.
 */
#include <quill/tarn/base/streams/RegularFile.h>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

std::FILE* Jt::openRegularFile(const std::string& path) {
    // O_NONBLOCK keeps open() from waiting for a pipe's writer.
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (file < 0) return nullptr;
    struct stat status{};
    std::FILE* const stream =
        ::fstat(file, &status) == 0 && S_ISREG(status.st_mode) ? ::fdopen(file, "rb") : nullptr;
    // fdopen() takes over the descriptor only when it succeeds.
    if (!stream) ::close(file);
    return stream;
}
