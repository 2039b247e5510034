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
#include <quill/tarn/storage/FileId.h>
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
        bool comesLater = false;                ///< with an export of the other type
        bool replaces = false;                  ///< an older one
        bool waits = false;                     ///< for all the others before it takes its place
        bool leadsBeside = false;               ///< its content refers to nodes around it
        bool isNamedAnew = false;               ///< by the file above, which is written too
    };
    using FileList = std::vector<int>;

    // ExportRun.cpp
    void useLabels();
    void chooseLowerLevels();
    void askAboutFiles(FileList& files);
    bool writeFiles(const FileList& files);
    bool report(const std::vector<Jt::OutputBatch::Failure>& failures); ///< true when there are none
    void reportUnsaved(const File& file, const JtString& name, int errorCode) const;
    void countFilesOfParts(const FileList& files);
    void markCopies(const FileList& files);
    void startPrograms();

    // FileChoice.cpp
    bool divideIntoFiles();
    FileList chooseFiles();
    bool leavesOut(int node, const JtString& file) const;
    void leaveOutOtherTypes(FileList& files);
    void reduce(FileList& files);
    bool isRootEmpty() const;
    std::unordered_set<int> filesDue(const FileList& files);
    void addWhatGoesWith(std::unordered_set<int>& due, const FileList& files);
    bool lacksPreciseGeometry(const File& file);
    std::set<int> filesReferringToOthers() const;

    // References.cpp
    JtPartition& referenceTo(int file);
    Jt::CInfoSegment takeOldInfo(const File& file); ///< what the file says of itself that this one replaces
    void tellSaveTime(const File& file, const Jt::CInfoSegment& old);
    Jt::FileId idOf(const File& file, const Jt::CInfoSegment& old) const;
    void checkReference(int file, bool isThere);
    void findAwaited();
    bool isAwaited(const File& file) const;
    void findWhatLeadsBeside();
    static void markLeadingBeside(const File& file);
    struct OldFile {
        Jt::SharedPtr<JtStorageLocation> place;
        int replaced; ///< the file that goes: this one, or the one that leads here
        bool stays;
    };
    using OldNodeVisitor = std::function<bool(const JtNode& node, const OldFile& file)>; ///< false ends it
    void forEachOldNode(const FileList& written, const OldNodeVisitor& visit) const;
    FileList assembliesAmong(FileList files) const; ///< those that were read
    struct Outdated {
        int node;         ///< in a file that stays
        int replaced;     ///< by which the node is found as it was saved last
        bool isHeldThere; ///< or in another file, to which that leads
    };
    /// By the name of a written node, an old file may mean another one. With `orNamesakes`, that counts too.
    std::vector<Outdated> findOutdated(const FileList& written, bool orNamesakes = false);
    bool isNamedByHost(const File& file) const;
    bool sparesOthers() const;   ///< who may have files in the directory
    bool keepsNewcomers() const; ///< files that they have written since the new ones got their names
    bool keepsNodes(const FileList& written) const;
    bool keepsNewest(const FileList& written);
    void refuse(const File& file, int node, const char* why) const;
    std::vector<int> movedIntoOldFiles() const;
    using Nodes = std::vector<VorEntityPtr<VorHierarchy>>;
    Nodes movedOut() const; ///< of what is exported, while only the old files hold them
    std::vector<JtString> namesInOldFiles(_VorHierarchy& node) const;
    bool holds(const JtPartition& file, const _VorHierarchy& node) const;
    void noteFiles(bool all) const; ///< that the model knows by now: all that are due, or only the new ones

    // UnreadFiles.cpp
    bool isUnread(int node) const;                   ///< it only stands for a file, which stays as it is
    std::vector<std::string> filesOfChanged() const; ///< for places in others
    std::unordered_set<std::string> filesAroundMoved(int node) const;
    bool readWhatLeadsTo(); ///< true when some of it belongs to the tree
    void warnOfMissing(const File& unread, const JtString& path) const;
    bool reportUnread() const; ///< false when the new files lead to less than the old ones
    void readForOthers(const FileList& files);
    bool takeOver(int file); ///< reads what others still need of the old one
    struct News {            ///< in a file that others have written since
        int node;
        JtString file;
        const char* why;
    };
    std::vector<News> findNews() const;
    void warnOfRootElsewhere() const;
    void warnOfPartsFromElsewhere() const;
    void reportUnwritten(const File& file, const char* why) const;

    // LostContent.cpp
    void leaveFilesToRicherModel();
    void findFilesOfBuffers(); ///< of which an import has left something out
    struct Less {              ///< of a node whose old file has more than the new one, or may have had
        int node;
        LoadState::LeftOut now;
        std::string why; ///< empty when nothing is lost
    };
    std::vector<Less> findLess() const; ///< as long as the old files are there
    void tellOfLess(const std::vector<Less>& found) const;
    std::optional<bool> isPreciseInFiles(int node) const; ///< nothing when it has none here
    void warnOfMeshesAlone();
    void warnOfCopiesElsewhere();

    // PassingRoot.cpp
    bool writePassingRoot(const FileList& written); ///< false when the host breaks it off
    bool hasMoved() const;                          ///< any node, since the old files
    bool hasCopies() const;                         ///< of one node, in several files
    std::size_t lastChangeInFiles() const;          ///< of any structure, in the old ones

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
    std::string _rootFile; // that the root was read from
    const std::int64_t _begunAt;
    std::int64_t _savedAt = 0;                // as the new files say
    std::vector<int> _due;                    // files that are written
    std::unordered_set<std::string> _awaited; // places where nothing is, though old files lead there

    std::unordered_map<const _VorPart*, std::unique_ptr<PreparedPart>> _prepared;
    std::unordered_map<const _VorPart*, int> _filesOfParts;      // while parts are kept for all their files
    std::unordered_map<int, JtString> _copyMarks;                // of nodes that stand in several files
    std::set<std::pair<int, int>> _filesWithCopies;              // of one node, the first with each other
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
    std::unordered_set<int> _unsaved;          // files that couldn't take their places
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
