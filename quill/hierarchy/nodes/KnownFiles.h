#pragma once

#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/storage/JtStorageLocation.h>

#include <cstddef>
#include <string>

class VorHierarchy;
class _VorHierarchy;

namespace quill {

/// An export, as all nodes remember it that it has written. Copies don't count.
struct LastSave : Jt::RefCounted {
    std::string directory;   ///< as FileOwners has it
    long product = 0;        ///< the number of the node above all others
    bool isOfMeshes = false; ///< alone
};

/// What an assembly or a part knows of files besides the one that it was read from.
struct KnownFiles {
    std::size_t import = 0; ///< that the node came with, when it has a file or copies in several; else 0
    std::size_t asOf = 0;   ///< the last change of any structure before the node was read or saved as a root
    Jt::SharedPtr<const LastSave> save;     ///< null when it has the file from its last edition
    Jt::SharedPtr<JtStorageLocation> saved; ///< the file that it went to
    bool beginsSaved = false;               ///< it is the first node there
};

/// The next edition of a node has that one's file, unless it came with its own or that is another product's.
void handFileOn(const VorHierarchy& old, const VorHierarchy& next);

/// The import that a node came from, or what it stands in; 0 when there was none. A host that imports a
/// product twice has two of each node, also where it hangs one product into the other.
std::size_t importOf(const _VorHierarchy& node);

} // namespace quill
