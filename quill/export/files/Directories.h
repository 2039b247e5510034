#pragma once

#include <quill/tarn/base/text/JtString.h>

class VorEntityList;

namespace quill {

/// Makes the directories of a path, up to its last separator, as far as they are missing.
bool ensureDirectory(const JtString& path, VorEntityList* faults);

/// The current directory is another one while this lives. Files that others refer to are found as before.
class DirectoryScope {
  public:
    explicit DirectoryScope(VorEntityList* faults) : _faults(faults) {}
    ~DirectoryScope();
    DirectoryScope(const DirectoryScope&) = delete;
    DirectoryScope& operator=(const DirectoryScope&) = delete;

    bool enter(const JtString& path); ///< false, with a fault, when that can't be done
    const JtString& current() const { return _current; }

  private:
    VorEntityList* const _faults;
    JtString _before, _current, _searchedFrom;
    bool _isSearchedFrom = false;
};

} // namespace quill
