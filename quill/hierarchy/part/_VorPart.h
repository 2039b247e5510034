#pragma once

#include <quill/core/containers/FindableList.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>

#include <cstdint>
#include <functional>
#include <map>
#include <memory>

class JtGroup;
class JtRangeLOD;
class JtShape;
class JtXTBrep;
class KivPartNode;
template <class T> class JtVec;

namespace quill {
void leaveXTSharingGroup(VorPart& part); ///< a group that is left empty goes too; defined with the groups
struct PackedLevels;
enum class Shown : std::int8_t;
} // namespace quill
class _VorBrep;
class _VorULP;
namespace Jt {
class Ferit;
}

class _VorPart : public VorPart, public _VorHierarchy, public _VorUnitHierarchy {
  public:
    _VorPart();
    ~_VorPart() override;

    static _VorPart* cast(const VorHierarchy* node) {
        _VorHierarchy* block = _VorHierarchy::cast(node);
        return block && block->type() == VorPART ? static_cast<_VorPart*>(block) : nullptr;
    }

    KivPartNode* corePart() const; ///< null when a file gave the part another kind of node

    using Level = quill::FindableList<VorEntityPtr<VorEntity>>;
    static constexpr int highestLevel = 1000; ///< all below one that is used take memory too
    using Levels = std::vector<Level>;        ///< the finest first

    // Precise geometry as the file holds it

    bool getJtXTBrep(JtXTBrep*& brep) const;
    void setJtXTBrep(JtXTBrep* brep);
    bool hasXTBrepData() const; ///< also while it is still in the file
    bool inXTSharingGroup() const { return _inXTSharingGroup; }
    int setInXTSharingGroup(bool in);

    _VorBrep* brep() const;
    _VorULP* ulp() const;
    void setUlp(_VorULP* ulp); ///< it is taken to fit the part's other geometry
    /// Whether the host has changed the faces of the B-rep or the XT bodies since the light form came.
    bool isUlpOutdated() const;
    void noteNewBodies() { _ulpSource.bodiesChanged = true; }
    using VorPart::generateULP;
    int generateULP(float precision, VorEntityList* faults);
    VorWrep* wrep(); ///< read now if it is still in its file; when that fails, content is lost
    /// `read` runs when the harnesses are first needed, and answers null when they can't be had.
    void setWrepLater(std::function<VorEntityPtr<VorWrep>()> read);
    void loadBrepAndUlp(); ///< what is still in the file, harnesses too; when that fails, content is lost
    bool hasPreciseGeometry() const { return _brep || _wrep || _pendingWrep || _ulp || hasXTBrepData(); }
    /// Before a host changes it, so that shapes in the file don't pass for meshes of the new. False when old
    /// bodies lie in a file that isn't there.
    bool prepareNewGeometry();

    // XT bodies, without a look into the file (quill/xt/bodies)

    JtVec<int> xtBodyTags() const;
    std::vector<VorEntityPtr<VorEntity>>& xtBodies() { return _xtBodies; } ///< the editable ones, if any
    int setXTBodyHandles(const JtVec<int>& tags);
    int addXTBodyHandles(const JtVec<int>& tags);
    int
    generateXTBodies(JtNode* partNode); ///< for editing; the node, if any, tells whether they are textured
    int applyXTMonikers(VorEntityList* faults); ///< onto the kernel bodies, for one file
    int deleteXTMonikers();                     ///< from them again
    int autoPopulateXTFaceColors(VorEntityList* faults);

    Jt::SharedPtr<Jt::Ferit>& stt() { return _stt; }
    int generateSTT(VorEntityList* faults);
    bool checkSTTChecksums(VorEntityList* faults, bool report);

    /// 2 when the part's shapes were made from attributes of single face groups.
    enum SceneGraphOrigin : int { originPlain = 0, originFaceGroups = 2 };
    SceneGraphOrigin getSceneGraphOrigin() const { return _sceneGraphOrigin; }
    void setSceneGraphOrigin(SceneGraphOrigin origin) { _sceneGraphOrigin = origin; }

    // Import

    // Without a look at what is still in the file
    void appendPolyShape(VorShape* shape, int lod);
    void appendPrimShape(VorPrim* prim, int lod);
    /// Files a core shape under a level of detail.
    int lodGroup(JtNode* node, int lod);
    /// A property that belongs on the first level's group. 0 when the key is there already or is no text.
    int addPendingProperty(JtPropAtom* key, JtPropAtom* value);
    using PendingProperties = std::vector<std::pair<Jt::SharedPtr<JtPropAtom>, Jt::SharedPtr<JtPropAtom>>>;
    const PendingProperties& pendingProperties() const { return _pendingProperties; }
    void forgetPendingProperties();
    /// Rebuilds the tolerances of the levels that the import keeps from the part's properties.
    int loadTessParamsFromProperties(const std::function<bool(int level, int levels)>& isKept);

    /// Whether the file says that its strips are meshes of precise geometry, which may lie elsewhere.
    bool isMeshed() const { return _originatingBrep == brepJt || _originatingBrep == brepXT; }
    /// What the lengths among those properties are divided by, to be in the part's units.
    double tessParamScale() const;

    /// How many levels of detail show the precise geometry
    struct MeshedLevels {
        int faces = 0, bodies = 0, wires = 0;
        bool operator==(const MeshedLevels&) const = default;
    };

    /// What the part's file said of the levels of detail, of all of them: those that the import has left out
    /// too.
    struct LevelsInFile {
        int count = 0;
        std::vector<VorEntityPtr<VorTessParams>>
            tolerances; ///< as the file has them; none when it says nothing
        long brep = -1; ///< the number of the B-rep that the meshes are made of
        bool ofFaces = false, ofBodies = false, ofWires = false; ///< what there was for them to show
        /// How many shapes were read, of each kind and level
        std::map<std::pair<quill::Shown, int>, std::size_t> shapesRead;
        std::size_t numRead(quill::Shown shown, int level) const {
            const auto found = shapesRead.find({shown, level});
            return found == shapesRead.end() ? 0 : found->second;
        }
        bool hasRead(quill::Shown shown) const { ///< any of them
            const auto found = shapesRead.lower_bound({shown, 0});
            return found != shapesRead.end() && found->first.first == shown;
        }
        std::vector<int> bodies;         ///< the XT bodies of which the meshes are, if any
        std::uint64_t looksOfBodies = 0; ///< a digest, as they came with the meshes
        MeshedLevels meshed, written;    ///< in the old file, and in the one that an export writes
        bool areKept = false;    ///< the host has taken the B-rep off the part, to keep its meshes instead
        bool isLossTold = false; ///< by that export
        /// Whether that export has written what the import left out
        struct {
            bool shapes = false, solids = false, results = false;
        } taken;
        bool hasLooksOfFaces = false;                      ///< apart from the meshes, which may show others
        ::VorUnits units = ::VorUNKNOWN;                   ///< of the meshes, since bodies are in metres
        std::shared_ptr<const quill::PackedLevels> packed; ///< what the import left out, for exports
        Jt::SharedPtr<JtNode> ofBuffer; ///< all of them, still packed: nobody finds a buffer again
    };
    LevelsInFile& levelsInFile() { return _levelsInFile; }
    const LevelsInFile& levelsInFile() const { return _levelsInFile; }

    // Export

    /// The properties in which the last export has told how it wrote the part, and those that gave way to
    /// them, each with the place that it had then
    struct PropertiesTold {
        std::vector<VorEntityPtr<VorProperty>> now;
        std::vector<std::pair<int, VorEntityPtr<VorProperty>>> before;
    } propertiesTold;

    /// Shapes that an import found to be meshes of such precise geometry are only written as temporary ones
    /// until cleanupGeom().
    void replaceMeshes(quill::Shown ofWhat) { _replacedMeshes.push_back(ofWhat); }
    bool isReplaced(const VorEntity& shape) const;
    /// An export that goes by the levels of the file adds no others.
    bool keepsLevelsOfFile = false;

    /// A shape that leaves the part again after the export.
    int addTempShape(VorShape* shape, int lodIndex);
    void putFirst(Levels shapes); ///< before all such shapes that are there
    /// Builds the levels of detail below the core node. 0 when that can't be done.
    int _generatePolyLODs(VorEntityList* faults, bool convertToPFGA);
    JtRangeLOD* rangeLOD() const { return _rangeLOD.get(); }
    JtRangeLOD& ensureRangeLOD(); ///< with the levels that there are, or none
    float _coverageMax() const;   ///< how much of its sphere the finest level covers, seen from its best side
    void applyLODStatistics();
    static long long countTriangles(JtNode* node);
    void applyPendingProperties();
    void exportAttributes(VorEntityList* faults);
    void exportKeptAttributes();
    int cleanupGeom();
    /// The core shapes of a level, or of all for -1. False when there is no such level.
    bool collectLODShapeNodes(int lod, std::vector<Jt::SharedPtr<JtShape>>& out);

    int deletePolyShapesOfKinds(bool triStripSets, bool lineStripSets, bool pointSets);
    int releaseShapeMeshInternals();

    /// In whatever form, without a look into the file
    bool hasShapes() const { return !_polyShapes.empty() || !_primShapes.empty() || !_importedLODs.empty(); }

    Levels& polyShapes() { return _polyShapes; } ///< without a look into the file
    Levels& primShapes() { return _primShapes; }
    const Levels& tempShapes() const { return _tempShapes; }
    VorAdvPrimSet* advPrims() const { return _advPrims; }

  private:
    friend class VorPart;
    void removeRangeLOD();
    bool isFromXT() const;

    Levels _polyShapes, _primShapes, _tempShapes;
    VorEntityPtr<VorAdvPrimSet> _advPrims;
    std::vector<VorEntityPtr<VorTessParams>> _tessParams; // one a level that was read
    LevelsInFile _levelsInFile;
    std::vector<quill::Shown> _replacedMeshes;
    Jt::SharedPtr<JtXTBrep> _xtBrep;
    Jt::SharedPtr<Jt::Ferit> _stt;
    std::vector<VorEntityPtr<VorEntity>> _xtBodies;

    VorEntityPtr<VorEntity> _brep, _wrep;
    std::function<VorEntityPtr<VorWrep>()> _pendingWrep;
    Jt::SharedPtr<Jt::RefCounted> _ulp;
    struct UlpSource {
        long brep = -1; // its number
        std::uint64_t faces = 0;
        bool bodiesChanged = false;
    } _ulpSource;

    Jt::SharedPtr<JtRangeLOD> _rangeLOD;
    std::vector<Jt::SharedPtr<JtGroup>> _importedLODs;
    PendingProperties _pendingProperties;

    enum BrepOrigin { brepUnknown, brepNone, brepJt, brepXT } _originatingBrep = brepUnknown;
    SceneGraphOrigin _sceneGraphOrigin = originPlain;
    bool _autoNormals = false;
    bool _inXTSharingGroup = false;
};
