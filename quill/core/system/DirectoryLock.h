#pragma once

#include <quill/tarn/base/text/JtString.h>

namespace quill {

/// Whoever replaces several files of a directory has it for himself while this lives. It doesn't wait for
/// ever: somebody may have stopped in the middle, and some file systems know no locks.
class DirectoryLock {
  public:
    explicit DirectoryLock(const JtString& directory);
    ~DirectoryLock();
    DirectoryLock(const DirectoryLock&) = delete;

  private:
    const int _directory;
};

} // namespace quill
