#pragma once

#include <quill/core/Faults.h>
#include <quill/export/ExportTree.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/export/content/MeshingAhead.h>
#include <quill/hierarchy/nodes/LoadState.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/storage/JtStorageLocation.h>
#include <quill/tarn/storage/bytes/Output.h>
#include <quill/tarn/storage/segments/CInfoSegment.h>

#include <functional>
#include <memory>
#include <set>
#include <unordered_set>

class JtPartition;
class _VorPart;
namespace Jt {
class MemoryByteStream;
}

namespace quill {

class FileExport;
class FileOwners;
class OldFiles;
class PreparedPart;
class UnreadFiles;

bool holdsPMI(const _VorUnitHierarchy& unit); ///< or anything else that goes into its PMI segment
bool anyPath(const _VorUnitHierarchy& unit,
             const PathTest& test); ///< of its content, for which the test holds
/// Whether any of that refers to something that doesn't lie below the node, or its default view does.
bool leadsBeside(const _VorUnitHierarchy& unit, const VorHierarchy& node);

/// One export. All that lives only that long is here, so that every way out cleans up alike.
///
/// Which file a node gets, and which others an export may replace, is for FileOwners to say. UnreadFiles
/// keeps what is not in memory, FileExport writes one file, and OldFiles knows what goes with those that are
/// replaced.
class ExportRun {
  public:
    using X = VorCADExporter;

    ExportRun(_VorCADExporter& exporter, VorHierarchy& root, bool toBuffer, VorEntityList* faults);
    ~ExportRun();

    bool run(); ///< true when every file was written
    /// More of the model is in memory than this run knows of: it has written nothing, and the next one will.
    bool beginsAgain() const { return _beginsAgain; }
    const Jt::SharedPtr<Jt::MemoryByteStream>& buffer() const { return _buffer; }

  private:
    friend class FileExport;
    friend class OldFiles;
    friend class UnreadFiles;

    struct File {
        int head; ///< the node that it begins with
        JtString name, directory;
        Jt::SharedPtr<JtStorageLocation> location; ///< once its name doesn't change any more
        Jt::SharedPtr<JtPartition> partition; ///< by which other files refer to it; made when it is needed
        bool isComing = false;                ///< this export writes it
        bool replaces = false;                ///< an older one
        Jt::CInfoSegment old;                 ///< what that says of itself
        std::string part;                     ///< what the new one says of the part that it begins with
        bool mustBeNew = false;               ///< what somebody else puts there meanwhile stays
        bool isOld = false;                   ///< new ones name it as it is
        bool isCurrent = false;               ///< an update has nothing to write there
        bool leadsBeside = false;             ///< its content refers to nodes around it
    };
    using FileList = std::vector<int>;

    // The steps, in their order

    void readContent();                     ///< nothing that is to be written waits in a file any more
    bool divideIntoFiles();                 ///< each node has its file; false when the host has named none
    FileList chooseFiles();                 ///< those that are wanted, the root's first and the deepest last
    void askAboutFiles(FileList& files);    ///< the host may leave some out
    bool writeFiles(const FileList& files); ///< beside their targets, those that others refer to first
    bool replaceOldFiles();                 ///< all of them together, or none when anything would be lost
    void noteFiles() const;                 ///< the nodes know where they lie now
    void startPrograms();                   ///< which wait for the file of the root

    // ExportRun.cpp
    void useLabels();
    void chooseLowerLevels();
    void countFilesOfParts(const FileList& files);
    void planMeshes(const FileList& files);
    void markCopies(const FileList& files);
    void findOldFiles(const FileList& files);
    static bool isOverOld(const File& file); ///< whether one is there that it replaces
    void readOldInfos(const std::unordered_set<int>& due);
    void reportUnsaved(const File& file, const JtString& name, int errorCode) const;

    // FileChoice.cpp
    bool leavesOut(int node, const JtString& file) const;
    void leaveOutOtherTypes(FileList& files);
    void reduce(FileList& files);
    bool isRootEmpty() const;
    bool isUnread(int node) const; ///< it only stands for a file, which stays as it is
    bool isNamedByHost(const File& file) const;

    // UpdateCheck.cpp
    void describeParts();
    std::unordered_set<int> filesDue(const FileList& files);

    // OldFiles.cpp
    JtString chooseMark() const;

    // References.cpp
    JtPartition& referenceTo(int file);
    void findWhatLeadsBeside();
    static void markLeadingBeside(const File& file);
    bool holds(const JtPartition& file, int node) const;
    void warnOfUnmet() const;

    // PassingRoot.cpp
    bool writePassingRoot();               ///< false when the host breaks it off
    std::size_t lastChangeInFiles() const; ///< of any structure, in the old ones
    bool hasMoved() const;                 ///< any node, since then
    bool hasCopies() const;                ///< of one node, in several files

    File& file(int number) { return _files[std::size_t(number)]; }
    Jt::SharedPtr<JtStorageLocation> locationOf(const File& file) const;
    std::string pathOf(const JtStorageLocation& location) const; ///< as FileOwners has it
    std::string pathOf(const File& file) const { return pathOf(*locationOf(file)); }
    Jt::SharedPtr<JtPartition> newPartition(const File& file) const;
    void useStoredBounds(File& file, bool importedToo);
    VorEntityPtr<_VorEntityList> nodesOf(const std::vector<int>& numbers) const;
    VorHierarchy& node(int number) const;

    X::Response tell(X::statusType type, int done, int total, const char* message = "") const;
    /// One fault names all nodes that the same befalls.
    void warn(VorFault::FaultCode code, int node, const JtString& file, const std::string& why) const;
    void fault(VorFault::FaultCode code, VorFault::FaultSeverity severity, const std::string& message,
               VorEntity* entity = nullptr, const FaultContext& context = {}) const;

    _VorCADExporter& _exporter;
    VorEntityList* _faults;
    const bool _toBuffer;
    ExportOptions _options; // what the host chose, as far as it holds for this model
    ExportTree _tree;
    std::vector<File> _files;
    int _root = 0;                               // the part that stands for all, when there is but one
    const _VorHierarchy* _reducedFrom = nullptr; // the assembly around that
    JtString _directory;
    std::vector<int> _due; // files that are written

    std::unordered_map<const _VorPart*, std::unique_ptr<PreparedPart>> _prepared;
    std::unordered_map<const _VorPart*, int> _filesOfParts;      // while parts are kept for all their files
    std::unordered_map<int, JtString> _copyMarks;                // of nodes that stand in several files
    std::unordered_set<const _VorUnitHierarchy*> _leadingBeside; // nodes whose content refers to others
    MeshingAhead _ahead;
    std::unordered_set<JtString> _directories; // that are there
    Jt::OutputBatch _saved;                    // files that wait for the disk
    std::set<int> _unmet;                      // files that others name, and that don't hold their node
    std::unique_ptr<FileOwners> _owners;
    JtString _mark; // what each new file says of the product that it belongs to
    pmi::IContainerInfo _containers;
    bool _caeSeen = false; // visuals, on any node so far
    bool _isRootPassing = false;
    bool _hasToldOfOldMeshes = false; // of the first part that has them beside new geometry
    bool _beginsAgain = false;
    int _partsDone = 0, _partsTotal = 0;
    Jt::SharedPtr<Jt::MemoryByteStream> _buffer;
};

} // namespace quill
