#pragma once

#include <quill/attributes/layers/LayerData.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/import/VorCADImporter.h>
#include <quill/import/content/TextureImport.h>
#include <quill/tarn/base/text/JtString.h>

#include <memory>
#include <vector>

class JtBrep;
class JtNode;
class JtWFRep;
class KivPartNode;
class VorBrep;
class VorPart;
class VorShape;
class VorTransform;
class _VorMotionImporter;

namespace quill {

class ImportRun;
class ReferenceSetImport;

/// What an import is to read. The content that a node left in its file is read later as the import would
/// have.
struct ImportOptions {
    using I = VorCADImporter;
    I::AssemblyOption assembly = I::VorINSTANCE_ASSEMBLY;
    I::BrepLoadOption brep = I::VorBREP_ELSE_TESS;
    I::XTBrepEditOption xtEdit = I::VorXTBREP_FOR_EDIT_OFF;
    I::ShapeLoadOption shapes = I::VorHIGH_LOD;
    int lod = 0; ///< with VorLOD_BY_INDEX
    I::PmiLoadOption pmi = I::VorPART_AND_ASM;
    I::FeatureLoadOption features = I::VorFEATURE_ON;
    I::PmiRetristripOption retristrip = I::VorPMI_RETRISTRIP_OFF;
    I::PathResolveOption resolvePaths = I::VorPATH_RESOLVE_ON;
    I::STTLoadOption stt = I::VorSTT_LOAD_DETECT;
    I::FileImportOption files = I::VorLOAD_ALL;
    I::LateLoadOption lateLoad = I::VorLATE_LOAD_OFF;
    bool ulp = true;
    bool ulpTessellate = false;
    bool single = false;         ///< only the node that the file is named after
    bool besideGeometry = false; ///< precise one that the part has, of which no shape in the file is a mesh
    bool keepsResults = false;   ///< those of CAE stay unread with the part, whatever the manager is

    /// The next export makes shapes again from precise geometry.
    static ImportOptions everything() {
        ImportOptions all;
        all.shapes = I::VorALL_LODS;
        all.files = I::VorLOAD_FIRST; // further files stay as they are
        return all;
    }
};

/// What a host is asked during an import.
struct ImportCallbacks {
    /// May exchange the core node. 0 leaves the node out with all below it, 1 only the node itself.
    using BeforeNode = int (*)(JtNode*& node);
    using AfterNode = void (*)(JtNode* node, VorHierarchy* parent, VorRefCounted*& made);

    BeforeNode beforeNode = nullptr;
    AfterNode afterNode = nullptr;
    VorCADImporter::PropertiesCB property = nullptr;
    VorCADImporter::ActionImportCB before = nullptr;
    VorCADImporter::ActionImportCB after = nullptr;
};

} // namespace quill

/// Holds what to read; each run lives in a quill::ImportRun of its own.
class _VorCADImporter : public VorCADImporter {
  public:
    _VorCADImporter();
    ~_VorCADImporter() override;

    void setDeleteDegenAssem(int deleteDegenAssem) override;
    int getDeleteDegenAssem() override;
    void setShapeLoadOption(ShapeLoadOption option, int lod) override;
    ShapeLoadOption shapeLoadOption(int& lod) override;
    ShapeLoadOption shapeLoadOption() override;
    void setBrepLoadOption(BrepLoadOption option) override;
    BrepLoadOption brepLoadOption() override;
    void setAssemblyOption(AssemblyOption option) override;
    AssemblyOption assemblyOption() override;
    void setPMILoadOption(PmiLoadOption option) override;
    PmiLoadOption pmiLoadOption() override;
    void setXTBrepEditOption(XTBrepEditOption option) override;
    XTBrepEditOption getXTBrepEditOption() override;
    void setULPLoadOption(UlpLoadOption option) override;
    UlpLoadOption ulpLoadOption() override;
    void setPartStorageOption(PartStorageOption option) override;
    PartStorageOption partStorageOption() override;
    void setPropertiesCB(PropertiesCB callback) override;
    void setFileImportOption(FileImportOption option) override;
    FileImportOption fileImportOption() override;
    void setFeatureLoadOption(FeatureLoadOption option) override;
    FeatureLoadOption featureLoadOption() override;
    void setLateLoadOption(LateLoadOption option) override;
    LateLoadOption lateLoadOption() override;
    void setPMIRetristripOption(PmiRetristripOption option) override;
    PmiRetristripOption pmiRetristripOption() override;
    void setPathResolveOption(PathResolveOption option) override;
    PathResolveOption pathResolveOption() override;
    void setSTTLoadOption(STTLoadOption option) override;
    STTLoadOption sttLoadOption() override;

    VorHierarchy* import(unsigned char* buffer, int length, VorEntityList*& faults,
                         VorClientData* info) override;
    VorHierarchy* import(unsigned char* buffer, int length, VorEntityList*& faults) override;
    VorHierarchy* import(unsigned char* buffer, int length) override;
    VorHierarchy* import(const VorString& filename, VorEntityList*& faults, VorClientData* info) override;
    VorHierarchy* import(const VorString& filename, VorEntityList*& faults) override;
    VorHierarchy* import(const VorString& filename) override;

    int getJtFileVersion(const VorString& filename, int& major, int& minor) override;
    int getInfoSegmentProps(const unsigned char* buffer, int length, VorEntityList*& props) const override;
    int getInfoSegmentProps(const VorString& filename, VorEntityList*& props) const override;
    int setLayerFilterOption(const VorString& layerFilters) override;
    VorString layerFilterOption() override;
    int loadMotion(const VorString& motionFileName, const VorHierarchy* motionRoot, VorUnits& units) override;
    int loadMotion(const VorString& motionFileName, const VorHierarchy* motionRoot) override;
    int setPreActionImportCallback(ActionImportCB callback) override;
    int setPostActionImportCallback(ActionImportCB callback) override;

    // What hosts don't see

    const quill::ImportOptions& options() const { return _options; }
    const quill::ImportCallbacks& callbacks() const { return _callbacks; }

    /// The two switches behind the ULP load option, which a configuration sets one by one.
    void _setULPLoadOption(bool on) { _options.ulp = on; }
    void _getULPLoadOption(bool& on) const { on = _options.ulp; }
    void _setULPAutoTess(bool on) { _options.ulpTessellate = on; }
    void _getULPAutoTess(bool& on) const { on = _options.ulpTessellate; }

    void setSingleImport(int single) { _options.single = single != 0; }
    int getSingleImport() const { return _options.single; }
    void setPreActionCB(quill::ImportCallbacks::BeforeNode callback) { _callbacks.beforeNode = callback; }
    void setPostActionCB(quill::ImportCallbacks::AfterNode callback) { _callbacks.afterNode = callback; }
    void setCommonPartsPath(const VorString& paths); ///< adds directories, separated by colons

    /// Leaves out of a tree what the layer filters don't select.
    int applyLayerFilters(VorHierarchy* root);

  protected:
    friend class quill::ImportRun;

    // A derived importer may convert core nodes its own way. New entities are referenced by nobody yet.
    virtual bool _ignoreNode(JtNode*) { return false; } ///< with all below it
    virtual VorShape* _buildShape(JtNode* node, VorEntityList* faults, VorEntity* parent);
    virtual int _buildPrims(JtNode* node, VorPart* part, int lod, VorEntityList* faults);
    virtual VorBrep* _buildBrep(KivPartNode* node, JtBrep* brep, JtWFRep* wires, VorEntity* parent,
                                VorEntityList* faults, quill::ReferenceSetImport& sets,
                                quill::TextureCache& textures);
    virtual VorTransform* _getTransform(JtNode* node); ///< with a reference for the caller; null without one

  private:
    struct Source;
    VorHierarchy* importFrom(const Source& source, VorEntityList* faults, VorClientData* info);
    VorEntityPtr<VorHierarchy> read(const Source& source, VorEntityList* faults, VorClientData* info);

    quill::ImportOptions _options;
    quill::ImportCallbacks _callbacks;
    PartStorageOption _partStorage = VorUSE_HASH_TABLE;
    bool _deleteDegenAssem = false;
    std::vector<JtString> _commonPartsPaths;
    VorEntityPtr<LayerData> _layerData;
    std::shared_ptr<_VorMotionImporter> _motionReader; // the last one
};
