#pragma once

#include <quill/export/ExportRun.h>
#include <quill/tarn/base/memory/ObjectBlocks.h>

class JtNode;
class JtPropAtom;
class JtVertexRecordPool;
class KivMetaDataNode;
namespace Jt {
class AuxVertexField;
}

namespace quill {

/// Whether the product around a node leads to that file.
bool isPlacedFrom(const _VorHierarchy& node, const std::string& path);

/// Gives nodes fresh core nodes to write a file on. When this goes, they have their own back as they were.
class CoreNodes {
  public:
    CoreNodes() = default;
    CoreNodes(const CoreNodes&) = delete;
    ~CoreNodes();
    void renew(_VorUnitHierarchy& node);

  private:
    std::vector<std::pair<_VorUnitHierarchy*, Jt::SharedPtr<KivMetaDataNode>>> _units;
};

/// A part with its geometry on its core node, for as many files as are to hold it.
class PreparedPart {
  public:
    PreparedPart(_VorPart& part, int files);
    ~PreparedPart();

    int filesLeft;
    std::uint64_t features = 0; ///< that every file with the part needs
    std::optional<XTForExport> xt;

  private:
    _VorPart& _part;
    CoreNodes _core;
};

/// Ids lie on primitives and vertex records, so the shapes of such a part are written as they are.
bool hasCaeIds(_VorPart& part);

/// One file of an export, from its parts to the disk.
class FileExport {
  public:
    FileExport(ExportRun& run, int file);
    ~FileExport();

    bool write();

  private:
    using X = VorCADExporter;

    // PartPreparation.cpp
    void prepareParts();
    void preparePart(_VorPart& part);
    bool makeLowerLevels(_VorPart& part);
    void addPrimitiveLevels(_VorPart& part);
    void addAdvPrims(_VorPart& part); // AdvPrimExport.cpp

    // GraphConnection.cpp
    void connect();
    void fillUnit(_VorHierarchy& block);
    void keepConfigured(_VorHierarchy& block);
    void applyCae(_VorUnitHierarchy& unit); // CaeExport.cpp
    void refuseResults(_VorPart& part);
    void standFor(const _VorHierarchy& assembly, _VorHierarchy& part);
    void placeUnit(int number);
    void placeInstance(int number);
    void append(int parent, Jt::SharedPtr<JtNode> node, const _VorHierarchy& placed);
    Jt::SharedPtr<JtNode> coreOf(int number); // the node's own, or its file's
    void addName(JtNode& core, _VorHierarchy& block, bool ofItem = false);
    void addItemName(_VorHierarchy& block);

    // PMIContent.cpp
    void handOverPMIData(_VorUnitHierarchy& unit);
    bool hasView(const VorPMIReference& view, VorUnitHierarchy& owner) const;
    void addDefaultView(const _VorUnitHierarchy& unit);

    bool isWhole() const;
    bool replacesOldFiles() const;
    bool breakOff() const;
    void shareXT();
    bool save();
    void traceBounds() const;
    bool lackDirectory() const;
    void reportFailure(const JtString& name);
    void hideRecordIdentifiers();
    void release(bool written);
    _VorPart& part(int number) const;

    ExportRun& _run;
    ExportRun::File& _file;
    ExportTree::FileContent _content;
    CoreNodes _core;
    Jt::ObjectBlocks _blocks; // for places and names, which go with the file
    Jt::References<JtPropAtom> _nameKeys;
    JtString _name;                           // the last one
    std::unordered_map<int, int> _components; // how many an assembly has so far
    std::vector<std::pair<Jt::SharedPtr<JtVertexRecordPool>, Jt::SharedPtr<Jt::AuxVertexField>>> _hidden;

    X::Response _response = X::VorRESPONSE_CONTINUE;
    bool _anyProcessed = false;
    bool _leavesOutGeometry = false; ///< of parts that the host skips
    bool _lacksResults = false;      ///< that an old file has
};

} // namespace quill
