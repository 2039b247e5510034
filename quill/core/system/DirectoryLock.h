#pragma once

#include <string>

namespace quill {

/// Whoever replaces several files of a directory has it for himself while this lives. Readers may be there
/// together. It doesn't wait for ever: somebody may have stopped in the middle, and some file systems know no
/// locks.
class DirectoryLock {
  public:
    enum User { writer, reader };
    DirectoryLock(const std::string& directory, User user);
    ~DirectoryLock();
    DirectoryLock(const DirectoryLock&) = delete;

  private:
    const int _directory;
};

} // namespace quill
