/*
 * Helpers for tests: a temporary folder that removes itself, a reader for whole files, and a
 * function that runs the library around some calls and returns the journal it wrote.
 */
#pragma once

#include <quill/core/VorEntityFactory.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

namespace fs = std::filesystem;

/// A folder for the length of a test.
class Folder {
  public:
    // mkdtemp replaces the six X in place, so it needs a writable buffer and not a constant
    // string.
    Folder() {
        std::string name = (fs::temp_directory_path() / "quill-XXXXXX").string();
        _path = ::mkdtemp(name.data());
    }
    // A copy would remove the same folder a second time, while the other is still using it.
    Folder(const Folder&) = delete;
    ~Folder() {
        // The error_code form keeps remove_all from reporting failure by an exception, which must
        // not leave a destructor.
        std::error_code ignored;
        fs::remove_all(_path, ignored);
    }
    fs::path operator/(const fs::path& name) const { return _path / name; }
    const fs::path& path() const { return _path; }
    // Counts direct entries, subfolders included.
    int files() const { return int(std::distance(fs::directory_iterator(_path), fs::directory_iterator())); }

  private:
    fs::path _path;
};

inline std::string contents(const fs::path& path) {
    // Binary mode keeps line ends as written; a file that cannot be opened gives an empty string.
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

/// What the journal holds of a run of the library with these calls.
template <class Calls> std::string journalOf(Calls calls) {
    const Folder folder;
    const std::string path = folder / "journal.xml";
    VorEntityFactory::init(VorEntityFactory::VorMARBEL_OFF, VorEntityFactory::VorENVIRONMENT_CURRENT,
                           path.c_str());
    calls();
    VorEntityFactory::fini();
    // Read after fini and copied out before folder is destroyed.
    return contents(path);
}
