/*
 * Gives storage tests a temporary folder that is removed with its contents, and short ways to
 * name, read and open files in it.
 */
#pragma once

#include "Samples.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace samples {

namespace fs = std::filesystem;

/// A folder for the length of a test.
class Folder {
  public:
    Folder() {
        std::string name = (fs::temp_directory_path() / "quill-XXXXXX").string();
        // mkdtemp writes the chosen letters over the X's, so it needs a writable string.
        _path = ::mkdtemp(name.data());
    }
    ~Folder() { fs::remove_all(_path); }
    fs::path operator/(const char* name) const { return _path / name; }
    const fs::path& path() const { return _path; }
    // Counts direct entries, folders included, without going deeper.
    int files() const { return int(std::distance(fs::directory_iterator(_path), fs::directory_iterator())); }

  private:
    fs::path _path;
};

inline SharedPtr<JtFSStorageLocation> at(const fs::path& path) {
    return make<JtFSStorageLocation>(JtString(path.c_str()));
}
inline std::string contents(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
inline SharedPtr<JtPartition> open(const fs::path& path) {
    SharedPtr<JtPartition> partition;
    // Clears older errors first, so an error found after a null result belongs to this opening.
    JtErrorState::clearError();
    JtPartition::openPartition(at(path), nullptr, partition);
    return partition;
}

} // namespace samples
