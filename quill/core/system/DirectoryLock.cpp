/*
 * Locks a directory through flock on its descriptor, which binds only those who ask for the lock
 * too.
 */
#include <quill/core/system/DirectoryLock.h>

#include <cerrno>
#include <chrono>
#include <fcntl.h>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

namespace quill {

DirectoryLock::DirectoryLock(const std::string& directory, User user)
    : _directory(::open(directory.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
    using namespace std::chrono_literals;
    const int kind = user == writer ? LOCK_EX : LOCK_SH;
    const auto end = std::chrono::steady_clock::now() + 10s;
    // Tries again every 10 ms while another holder is in the way, for about 10 s; other errors end
    // the wait at once, and a directory that didn't open is never locked.
    while (_directory >= 0 && ::flock(_directory, kind | LOCK_NB) != 0 && errno == EWOULDBLOCK &&
           std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(10ms);
}

// A process that was started meanwhile may still have the directory open.
DirectoryLock::~DirectoryLock() {
    if (_directory < 0) return;
    ::flock(_directory, LOCK_UN);
    ::close(_directory);
}

} // namespace quill
