#pragma once

#include <quill/attributes/VorMaterial.h>
#include <quill/core/Faults.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorPMIReference.h>
#include <quill/hierarchy/nodes/LoadState.h>
#include <quill/import/_VorCADImporter.h>
#include <quill/import/content/ContentIndex.h>
#include <quill/import/content/TextureImport.h>
#include <quill/import/structure/NodeName.h>
#include <quill/import/structure/NodeTable.h>
#include <quill/import/structure/ReferenceSetImport.h>
#include <quill/import/structure/StableStack.h>
#include <quill/shapes/VorShape.h>
#include <quill/shapes/_VorPFGAConverter.h>
#include <quill/tarn/base/memory/PointerMap.h>
#include <quill/tarn/graph/JtNode.h>

#include <deque>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <utility>

class JtAttribute;
class JtPartition;
class JtWireSet;
namespace Jt {
class AecShape;
class Material;
class UlpShape;
} // namespace Jt
class _VorHierarchy;
class _VorPart;
class _VorULP;
class _VorUnitHierarchy;

namespace quill {

/// Whether a level of detail is read, and as which one of the part.
struct LevelChoice {
    bool read = false;
    int lod = 0;
    bool isLast = false;       ///< none of the others is
    bool isSubstitute = false; ///< the one that was asked for doesn't exist
};
LevelChoice chooseLevel(const ImportOptions& options, int level, int numLevels);

inline bool isAtLeast95(int major, int minor) { return major > 9 || (major == 9 && minor >= 5); }

template <class... Text> void warnOfImport(const Text&... text) {
    post(VorInfo::VorWARN, "VorCADImporter::import()", lineEnd, text..., lineEnd);
}

bool holdsCaeResults(const JtNode& level);
/// From files of older versions nobody reads them. A late load doesn't know the version.
inline bool hideCaeResults(int major) { return major >= 0 && major < 10; }
/// With its properties
VorEntityPtr<VorMaterial> convertMaterial(Jt::Material& core, VorEntityList* faults);

const JtString& placeOf(const JtPartition& file); ///< empty when it has none

/// One walk over the nodes of a file: an import, or the part of one that was left for later. Everything that
/// lives only that long is here, so that every way out cleans up alike.
///
/// The way from the root to the node in hand lies on a list, not on the stack: a file may lead on to the next
/// one for as long as it likes.
class ImportRun {
  public:
    ImportRun(_VorCADImporter& importer, const ImportOptions& options, TextureCache& textures,
              VorEntityList* faults, VorClientData* info = nullptr);
    ImportRun(const ImportOptions& options, TextureCache& textures); ///< for content that comes later
    ~ImportRun();
    ImportRun(const ImportRun&) = delete;

    /// Whether a node, or one below it, is yet to get some of its content from a run that has called the host
    /// back.
    static bool isFilling(const VorHierarchy& node);

    /// Builds the product structure of a file; null when it holds none.
    VorEntityPtr<VorHierarchy> build(const Jt::SharedPtr<JtNode>& root);
    /// Gives a node that only stands for a file what that holds. False when it can't be opened.
    bool readFileOf(_VorUnitHierarchy& node);
    /// Gives a part the levels of detail that an import left in their file.
    void loadLevels(const Jt::SharedPtr<JtNode>& levels, _VorPart& part);
    void assignProperties(JtNode& core, VorHierarchy& node, bool shared);
    /// Gives the parts that were built shapes of their light precise geometry, when the host wants that.
    void _applyULPTessellation();

  private:
    // A core node on the way from the root to the one in hand.
    struct Visit {
        Visit() {} // without one, it would be wiped first, which takes longer than filling it

        Jt::SharedPtr<JtNode> node;
        const JtType* type = nullptr;       // of that node, which is asked for all the time
        Visit* above = nullptr;             // null for the root
        VorEntityPtr<VorHierarchy> parent;  // takes what the node becomes:
        VorEntityPtr<VorHierarchy> made;    // an assembly, a part or an instance,
        VorEntityPtr<VorShape> shape;       // or a shape, or nothing
        VorEntityPtr<VorHierarchy> current; // takes what the node holds, and what the nodes below become
        NodeName name;
        int lod = 0;
        int levelInFile = 0;
        int major = -1, minor = -1;   // of the file
        JtString fileName;            // of a partition
        bool opened = false;          // the partition, for this visit
        bool keepsAttributes = false; // they stay with the core node, or go with it
        bool takesPMI = false;        // once the nodes stand that it refers to
        _VorPart* withXT = nullptr;   // whose bodies wait for its units and shapes
        std::size_t partMark = 0, assemblyMark = 0;

        int next = 0, end = 0; // the children to visit
        bool tellAfter = false, raised = false;
        bool isDone = false; // all that the node holds has been read
        bool isResized = false;

        void setNode(Jt::SharedPtr<JtNode> core) {
            node = std::move(core);
            type = node ? &node->type() : nullptr;
        }
        template <class T> T* as() const { return type && isA<T>() ? static_cast<T*>(node.get()) : nullptr; }
        template <class T> bool isA() const { return type->isA(T::classTypeID()); }
        template <class T> bool isExactly() const { return *type == T::classTypeID(); }
    };
    struct Kind; // of a node that is made
    static const Kind assembly, part, instance;
    struct Holder;

    // The walk
    void walk();
    void countPlace(const JtNode& node);
    void enter(Jt::SharedPtr<JtNode> node);
    void leave(Visit& visit);
    Jt::SharedPtr<JtNode> nextChild(Visit& visit);
    void prepareChildren(Visit& visit);
    bool leaveForLater(const Visit& visit);
    void noteLevels(const Visit& visit);
    bool leadsBack(const Visit& visit);
    void openFile(Visit& visit);
    void noteFile(const Visit& visit, _VorHierarchy& block);
    void noteReading(const JtPartition& file);
    void noteAllRead(VorHierarchy* node);
    void reportSavedMeanwhile(const _VorUnitHierarchy& top) const;
    void closeFile(const Visit& visit);
    void close(JtPartition& file);
    void reportSubstitute(const JtPartition& file);
    void reportUnread(const JtPartition& file) const;
    void noteUnread(const Visit& visit) const;
    void finish();
    void readName(Visit& visit);
    void nameLegacyPart(Visit& visit);
    void place(Visit& visit);
    void reportNewId(const Visit& visit) const;
    void copyBounds(const Visit& visit);
    void followSize(Visit& visit);
    void takeContent(Visit& visit);
    void takePMI(const Visit& visit);
    void tellBefore(Visit& visit);
    void tellAfter(const Visit& visit);
    void warnAboutLevel(const Visit& visit);
    void noteOverride(VorMaterial& material, VorHierarchy* node);
    void resolveOverrides();

    // What a node becomes. Those that answer say whether the nodes below are to be visited.
    bool construct(Visit& visit);
    bool standsForNode(Visit& visit);
    bool isRedundant(const Visit& visit) const;
    void make(Visit& visit, const Kind& kind, VorUnitHierarchy* original = nullptr);
    bool placeAgain(Visit& visit, VorHierarchy* original);
    void noteItemName(const Visit& visit) const;

    // What it holds
    bool convertContent(Visit& visit);
    void _constructAdvPrims(const Jt::AecShape& shape, _VorPart& part);
    void takePreciseGeometry(Visit& visit);
    void takeExactGeometry(Visit& visit, KivPartNode& node, _VorPart& owner);
    void takeXT(Visit& visit, KivPartNode& node, _VorPart& part);
    void finishXT(const Visit& visit);
    void _constructSTT(KivPartNode& node, _VorPart& part);
    void takeBrep(KivPartNode& node, _VorPart& part);
    void takeHarnesses(JtWireSet& set, _VorPart& part);
    void _constructULP(Jt::UlpShape& shape, _VorPart& part);
    void _constructFromLegacyULP(KivPartNode& node, _VorPart& part);
    void takeULP(_VorULP* ulp, _VorPart& part, const char* failure);
    void reportLost(_VorPart& part, VorFault::FaultCode code, const char* what);
    bool isWanted(const JtType& shape, const _VorPart& part) const;
    bool isOwn(const JtNode& shape) const;
    Jt::SharedPtr<JtNode> inPlainLayout(const Visit& visit, Jt::SharedPtr<JtNode> node);
    void convertAttributes(const Visit& visit, bool isPlacedAgain);
    bool convertAttribute(JtAttribute& core, Holder& holder);
    void keepAttribute(JtAttribute& core, Holder& holder);
    void importCaeGroup(const Visit& visit);
    void assignPlaceProperties(const Visit& visit);

    void fault(VorFault::FaultCode code, const std::string& message, VorEntity* entity = nullptr,
               const FaultContext& context = {}) const;

    static thread_local const ImportRun* running; // the innermost one
    const ImportRun* const _around = std::exchange(running, this);

    const VorEntityPtr<_VorCADImporter> _ownImporter;
    _VorCADImporter& _importer;
    const ImportOptions _options;
    const ImportCallbacks _callbacks;
    TextureCache& _textures;
    VorEntityList* const _faults;
    VorClientData* const _info;

    VorEntityPtr<VorHierarchy> _root;
    NodeName _rootName;
    JtString _lastName; // for its memory
    StableStack<Visit> _path;
    Jt::PointerSet _onPath;                                           // those with children
    std::unordered_map<const VorHierarchy*, JtNode::Bounds> _resized; // since the files above were saved
    std::size_t _places = 0;
    Jt::PointerSet _placedNodes; // counted once the places are many
    std::vector<const JtPartition*> _openFiles;
    std::unordered_multiset<JtString> _openPlaces; // what these are called
    Jt::SharedPtrVec<JtPartition> _keptFiles;
    struct FileRead {
        std::string path;
        FileStamp stamp;
    };
    std::vector<FileRead> _filesRead;
    bool _isSubstituteTold = false;
    std::size_t _import = 0; // that the nodes belong to
    bool _isGoingOn = false; // with one that has left out the file
    int _level = 0;          // for the callbacks of the host

    NodeTable _parts, _assemblies;
    void addMade(NodeTable& table, JtNode* original, VorHierarchy* made);
    void callLikeFirstCopy(VorHierarchy* copy, JtNode* original);
    /// Goes by its own name again at the end.
    struct Copy {
        explicit Copy(VorHierarchy* node);
        ~Copy();
        Copy(const Copy&) = delete;
        const VorEntityPtr<VorHierarchy> node, first;
        const JtString name;
    };
    std::deque<Copy> _copies; // of assemblies, but for the first of each
    VorHierarchy* findMade(const NodeTable& table, JtNode* original, VorHierarchy* parent);
    VorHierarchy* findMadeEarlier(const JtNode& original, bool isPart) const;
    ReferenceSetImport _sets;
    struct Source {
        Jt::SharedPtr<SourceFile> file;
        std::optional<ContentIndex> content; // once something waits there
    };
    Source& sourceOf(const JtPartition& file);
    int numberInFile(const JtNode& node); ///< by which late loading finds it; -1 when a host has put it there
    void leaveOut(VorHierarchy* node, unsigned kinds, const JtNode& core, bool hasFinest = false);
    std::unordered_map<const JtPartition*, Source> _sources; // those that are open
    std::vector<std::pair<VorEntityPtr<VorMaterial>, VorEntityPtr<VorHierarchy>>> _overrides;

    std::vector<VorEntityPtr<VorHierarchy>> _waitingPMI; // for nodes beside those that hold it
    struct FirstView {
        explicit FirstView(VorHierarchy* node) : node(node) {}
        VorEntityPtr<VorHierarchy> node;
        VorPMIReference view;
    };
    std::deque<FirstView> _firstViews; // of other nodes

    std::vector<VorEntityPtr<VorHierarchy>> _ulpParts;

    std::optional<_VorPFGAConverter> _splitter; // of one part
    const VorHierarchy* _splitPart = nullptr;
};

} // namespace quill
