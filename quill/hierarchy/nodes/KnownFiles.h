#pragma once

#include <quill/core/containers/FindableList.h>
#include <quill/core/system/Files.h>
#include <quill/tarn/base/SharedPtr.h>

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class _VorHierarchy;

namespace quill {

inline std::string_view fileNameIn(std::string_view path) { return path.substr(path.find_last_of('/') + 1); }

/// A file that a node was read from or written to, as it was then.
struct KnownFile : Jt::RefCounted {
    /// Whose contents the model has: those that it read or wrote, or others that it only refers to
    enum Contents { own, others };
    KnownFile(std::string place, const FileStamp& as, JtString first, Contents whose, std::uint64_t read = 0)
        : path(std::move(place)), stamp(as), head(std::move(first)), contents(whose), edition(read) {}

    const std::string path;
    const FileStamp stamp;
    const JtString head; ///< what the file calls its first node
    const Contents contents;
    const std::uint64_t edition; ///< as JtPartition::edition answers it; 0 unless it was read
};

/// The files that a model has read or written. An export into their directory replaces these, and no others.
class KnownFiles {
  public:
    struct ByPath {
        std::string_view operator()(const Jt::SharedPtr<const KnownFile>& file) const {
            return file ? std::string_view(file->path) : std::string_view();
        }
    };
    using Files = FindableList<Jt::SharedPtr<const KnownFile>, ByPath>; ///< each path once, the last one last

    /// What came from one directory, or went there.
    struct Trip {
        std::string directory;
        std::string copy; ///< the root's file of a copy beside the product that has files of its own
        Files own;        ///< those that began with the node itself
        Files all; ///< of a node that was imported or exported by itself: with those of nodes that are gone
        std::size_t asOf = 0;      ///< the last change of any structure before these
        bool lacksPrecise = false; ///< the last export has written meshes alone
    };
    const std::vector<Trip>& trips() const { return _trips; }

    /// What the node began, when that was no file. It lies nowhere until somebody finds a file with the same
    /// bytes: then the node has come from there.
    struct Buffer {
        JtString head;
        std::uint64_t edition;
        std::size_t asOf = 0;
    };
    std::optional<Buffer> buffer;
    bool isFromBuffer = false; ///< also once such a file was found; the files that it names lie elsewhere
    std::size_t import = 0;    ///< that has made the node for a file; 0 when a host has made it
    std::size_t ledFrom = 0;   ///< the import whose files name that of the node, which was read later; else 0
    bool isNextEdition = false; ///< of a node that it has replaced: who names the old one's file wants this
    Jt::SharedPtr<const KnownFile> left; ///< the root's file of the model that the node was taken out of
    void foundBuffer(const Jt::SharedPtr<const KnownFile>& file);

    Trip& tripTo(const std::string& directory, const std::string& copy = {});
    static void add(Files& files, const Jt::SharedPtr<const KnownFile>& newer);
    static void add(Files& files, const Files& newer);

  private:
    std::vector<Trip> _trips;
};

/// The import that a node came from, or what it stands in; 0 when there was none.
std::size_t importOf(const _VorHierarchy& node);
/// Whether nodes of both imports that have one file are one node. A host that imports a product twice has two
/// of each, also where it hangs one product into the other.
inline bool shareNodes(std::size_t import, std::size_t other) { return !import || !other || import == other; }

} // namespace quill
