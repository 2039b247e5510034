/*
 * Makes the directories an export writes to and moves the process there and back.
 * DirectoryScope::enter remembers the current directory, changes to the new one and has the
 * storage manager search from the old one; the destructor undoes both. Failures are posted and
 * added to the list of faults.
 */
#include <quill/export/files/Directories.h>

#include <quill/core/Faults.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/storage/JtStorageManager.h>

#include <filesystem>

namespace quill {
namespace {

void directoryFault(VorEntityList* faults, VorFault::FaultSeverity severity, const JtString& message,
                    const JtString& context = {}) {
    addFault(faults, {VorFault::VorDIRECTORY_FAULT, severity, VorFault::VorEXPORT_CATEGORY},
             message.utf8().c_str(), nullptr, toVorString(context));
}

bool isDirectory(const JtString& path) {
    // With an error code the call doesn't throw, and a path that can't be looked at counts as no
    // directory.
    std::error_code ignored;
    return std::filesystem::is_directory(path.utf8(), ignored);
}

} // namespace

bool ensureDirectory(const JtString& path, VorEntityList* faults) {
    JtString directory;
    dirname(path, directory);
    directory.replace('\\', '/');
    // Makes one level for each slash: "/a/b/" gives "/a", then "/a/b". The search starts at 1, so
    // a leading slash doesn't give an empty level. Levels made before a failure stay.
    for (int end = directory.find('/', 1); end >= 0; end = directory.find('/', end + 1)) {
        const JtString level = directory.part(0, end);
        // Somebody else may make it at the same time.
        if (isDirectory(level) || makeDirectory(level) || isDirectory(level)) continue;
        post(VorInfo::VorERROR, "Directory does not exist and cannot be created\n");
        directoryFault(faults, VorFault::VorERROR_SEVERITY, "Directory does not exist and cannot be created.",
                       path);
        return false;
    }
    return true;
}

// To be called once for a scope, since a second call would overwrite the directory to go back to.
bool DirectoryScope::enter(const JtString& path) {
    const char* const heading = "VorCADExporter::exportJt()\n";
    if (!getCurrentDirectory(_before)) {
        post(VorInfo::VorWARN, heading, "Error getting current directory name\n");
        directoryFault(_faults, VorFault::VorERROR_SEVERITY, "Error getting current directory name.");
        return false;
    }
    JtString directory = path;
    directory.replace('\\', '/');
    if (!ensureDirectory(directory, _faults)) return false;
    if (!changeDirectory(directory) || !getCurrentDirectory(_current)) {
        post(VorInfo::VorERROR, heading, "Unable to chdir to ", path, " for export.  Aborting\n");
        directoryFault(_faults, VorFault::VorERROR_SEVERITY,
                       "Unable to chdir to " + path + " for export. Aborting", path);
        return false;
    }
    _searchedFrom = JtFSStorageManager::searchFrom(_before); // where the host has named its directories
    // Tells the destructor that there is a search directory to restore; after an earlier failure
    // there is none.
    _isSearchedFrom = true;
    return true;
}

DirectoryScope::~DirectoryScope() {
    if (_isSearchedFrom) JtFSStorageManager::searchFrom(_searchedFrom);
    // An empty _before means there is nowhere to return to. A failure here is just a warning.
    if (_before.empty() || changeDirectory(_before)) return;
    post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n", "Unable to chdir back to ", _before, "\n");
    directoryFault(_faults, VorFault::VorWARNING_SEVERITY, "Unable to chdir back to " + _before, _before);
}

} // namespace quill
