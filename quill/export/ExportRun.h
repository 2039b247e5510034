#pragma once

#include <quill/brep/VorBrep.h>
#include <quill/core/Faults.h>
#include <quill/export/ExportTree.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/export/content/Restripper.h>
#include <quill/hierarchy/nodes/LoadState.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/pmi/exchange/Exchange.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/storage/bytes/Output.h>

#include <functional>
#include <memory>
#include <set>
#include <unordered_set>

class JtPartition;
class JtStorageLocation;
class _VorPart;
namespace Jt {
class MemoryByteStream;
}

namespace quill {

class FileExport;
class FileOwners;
class PreparedPart;
class UpdateCheck;

bool holdsPMI(const _VorUnitHierarchy& unit); ///< or anything else that goes into its PMI segment
bool anyPath(const _VorUnitHierarchy& unit,
             const PathTest& test); ///< of its content, for which the test holds
/// Whether any of that refers to something that doesn't lie below the node, or its default view does.
bool leadsBeside(const _VorUnitHierarchy& unit, const VorHierarchy& node);

/// One export. All that lives only that long is here, so that every way out cleans up alike.
///
/// It goes through the model once from above and once from below: all content is read, each node gets its
/// file (FileOwners), the files are written beside their targets, those that others refer to first, and at
/// the end they take their places together.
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
    friend class UpdateCheck;

    struct File {
        int head; ///< the node that it begins with
        JtString name, directory;
        Jt::SharedPtr<JtStorageLocation> place; ///< once its name doesn't change any more
        Jt::SharedPtr<JtPartition> partition;   ///< by which other files refer to it; made when it is needed
        bool isComing = false;                  ///< or would be there, had it not failed
        bool replaces = false;                  ///< an older one
        bool mustBeNew = false;                 ///< what somebody else puts there meanwhile stays
        bool isOld = false;                     ///< new ones name it as it is
        bool leadsBeside = false;               ///< its content refers to nodes around it
    };
    using FileList = std::vector<int>;

    // ExportRun.cpp
    void useLabels();
    void chooseLowerLevels();
    void readContent();
    void askAboutFiles(FileList& files);
    bool writeFiles(const FileList& files);
    bool replaceOldFiles(); ///< all of them, or none when anything would be lost
    bool report(const std::vector<Jt::OutputBatch::Failure>& failures); ///< true when there are none
    void reportUnsaved(const File& file, const JtString& name, int errorCode) const;
    void countFilesOfParts(const FileList& files);
    void markCopies(const FileList& files);
    void noteFiles() const; ///< that the nodes of the model lie in by now
    void startPrograms();

    // FileChoice.cpp
    bool divideIntoFiles(); ///< false when the host was to name them and didn't
    FileList chooseFiles();
    bool leavesOut(int node, const JtString& file) const;
    void leaveOutOtherTypes(FileList& files);
    void reduce(FileList& files);
    bool isRootEmpty() const;
    std::unordered_set<int> filesDue(const FileList& files);

    // References.cpp
    JtPartition& referenceTo(int file);
    void findWhatLeadsBeside();
    static void markLeadingBeside(const File& file);
    bool holds(const JtPartition& file, int node) const;
    void warnOfUnmet() const;
    bool keepsNodes() const;
    bool refuse(const File& file, int node) const;
    using Nodes = std::vector<VorEntityPtr<VorHierarchy>>;
    Nodes movedOut() const; ///< of what is exported, while only the old files hold them

    // OldFiles.cpp
    void takeOver(const File& file, JtPartition& partition); ///< what the old one says of itself
    Jt::CInfoSegment takeOldInfo(const File& file);
    void warnOfOtherRoot() const;
    void warnOfPartsFromElsewhere() const;
    std::string placeOf(int file) const; ///< as FileOwners has it
    std::unordered_set<std::string> placesDue() const;
    bool hasLeftItsFile(int node) const; ///< for another one, since the model was read or saved
    bool isNamedByHost(const File& file) const;
    std::size_t lastChangeInFiles() const; ///< of any structure, in the old ones

    // UnreadFiles.cpp
    bool isUnread(int node) const;                   ///< it only stands for a file, which stays as it is
    std::vector<std::string> filesOfChanged() const; ///< for places in others
    std::unordered_set<std::string> filesAroundMoved(int node) const;
    bool readWhatLeadsTo(); ///< true when some of it belongs to the tree
    bool readForCopy();     ///< what it would share with the original; true when there was any
    void warnOfMissing(const File& unread, const JtString& path) const;
    bool reportUnread() const; ///< false when the new files lead to less than the old ones
    void readForOthers(const FileList& files);
    bool readForWaiting(const File& file); ///< what other nodes still need of the old one
    void reportUnwritten(const File& file, const char* why) const;

    // LostContent.cpp
    struct Less { ///< of a node whose old file has more than the new one, or may have had
        int node;
        unsigned kinds; ///< that are lost
        LoadState::LeftOut now;
    };
    std::vector<Less> findLess() const; ///< as long as the old files are there
    void tellOfLess(const std::vector<Less>& found) const;
    void warnOfMeshesAlone() const;

    // PassingRoot.cpp
    bool writePassingRoot(); ///< false when the host breaks it off
    bool hasMoved() const;   ///< any node, since the old files
    bool hasCopies() const;  ///< of one node, in several files

    // MeshingAhead.cpp
    void planAhead(const FileList& files);
    void meshAheadOf(const _VorPart& part);
    void stripLevels();
    void forgetMeshesAhead();

    File& file(int number) { return _files[std::size_t(number)]; }
    Jt::SharedPtr<JtStorageLocation> locationOf(const File& file) const;
    std::string pathOf(const JtStorageLocation& place) const; ///< as SourceFile has it
    Jt::SharedPtr<JtPartition> newPartition(const File& file) const;
    void useStoredBounds(File& file, bool importedToo);
    VorEntityPtr<_VorEntityList> nodesOf(const std::vector<int>& numbers) const;
    VorHierarchy& node(int number) const;

    X::Response tell(X::statusType type, int done, int total, const char* message = "") const;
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
    std::vector<int> _due;     // files that are written
    bool _replacesAny = false; // so that all wait for each other
    int _ofOtherRoot = -1;     // the first file that a new model takes from one

    std::unordered_map<const _VorPart*, std::unique_ptr<PreparedPart>> _prepared;
    std::unordered_map<const _VorPart*, int> _filesOfParts;      // while parts are kept for all their files
    std::unordered_map<int, JtString> _copyMarks;                // of nodes that stand in several files
    std::unordered_set<const _VorUnitHierarchy*> _leadingBeside; // nodes whose content refers to others
    Restripper _stripper;
    std::vector<Jt::SharedPtr<JtNode>> _unstripped; // levels of parts that are prepared
    std::vector<_VorPart*> _unmeshed;               // the next one last
    std::unordered_set<const _VorPart*> _meshedAhead;
    std::vector<VorEntityPtr<VorBrep>> _brepsMeshedAhead;
    FileList _unopened; // of which nothing is known yet; the next one to be written last
    std::unordered_map<int, Jt::CInfoSegment> _oldInfos;
    std::unordered_set<JtString> _directories; // that are there
    Jt::OutputBatch _saved;                    // files that wait for the disk
    std::set<int> _unmet;                      // files that others name, and that don't hold their node
    std::unique_ptr<FileOwners> _owners;
    pmi::IContainerInfo _containers;
    bool _caeSeen = false; // visuals, on any node so far
    bool _isRootPassing = false;
    bool _hasToldOfOldMeshes = false; // of the first part that has them beside new geometry
    bool _beginsAgain = false;
    int _partsDone = 0, _partsTotal = 0;
    Jt::SharedPtr<Jt::MemoryByteStream> _buffer;
};

} // namespace quill
