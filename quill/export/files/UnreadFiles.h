#pragma once

#include <quill/export/ExportRun.h>

#include <optional>
#include <string>
#include <unordered_set>
#include <vector>

class VorHierarchy;
class _VorUnitHierarchy;

namespace quill {

class LoadState;

/// The files of nodes that were not read stay where they are, and new files go on naming them. They are read
/// now where those couldn't lead there, because they go into another directory or, without one, into memory,
/// and where they belong to another import, which may have changed some of them.
void readUnreachableFiles(VorHierarchy& root, const std::optional<JtString>& directory);

/// Whether an export goes back to where the model came from
bool goesBack(const VorHierarchy& root, const std::string& directory);

/// Whether new files lead to the file of such a node as well as the old ones did.
bool isReachable(const _VorUnitHierarchy& unit, const VorHierarchy& root,
                 const std::optional<JtString>& directory);

/// How new files in a directory are told where it is.
JtString pathOfUnread(const LoadState& state, const JtString& directory);

/// Nodes of an export that only stand for a file, and nodes elsewhere that wait for files which it replaces.
class UnreadFiles {
  public:
    explicit UnreadFiles(ExportRun& run)
        : _run(run), _tree(run._tree), _files(run._files), _owners(run._owners), _toBuffer(run._toBuffer) {}

    /// Reads what would go on showing nodes as they were, or what a copy would share with its original. True
    /// when there was any: then the tree has more nodes.
    bool readWhatChanges() const;
    /// False, with faults, when the new files lead to less than the old ones.
    bool areInReach() const;
    /// Reads what other nodes lose with old files that are about to be replaced. False, with a fault, when
    /// one belongs to a node that was not read.
    bool readForOthers(const std::vector<int>& files) const;

  private:
    std::vector<std::string> filesOfChanged() const; ///< for places in others
    bool readWhatLeadsTo() const;
    bool readForCopy() const;
    void reportUnwritten(const ExportRun::File& file, const char* why) const;

    const ExportRun& _run;
    const ExportTree& _tree;
    const std::vector<ExportRun::File>& _files;
    const std::unique_ptr<FileOwners>& _owners;
    const bool _toBuffer;
};

} // namespace quill
