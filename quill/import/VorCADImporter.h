#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>
#include <quill/core/VorUnits.h>

class VorClientData;
class VorEntityList;
class VorHierarchy;
class VorProperty;

/// Reads JT files into a product structure. Set what to read, then import as often as you like.
///
/// An import answers the root of a new tree, which nobody references yet, or null when nothing could be read.
/// It never throws. What went wrong is posted on the streams of VorInfo; with `faults` it also stands in that
/// list, which is made when the pointer is null and emptied otherwise. A node that can't be read is left out,
/// and the import goes on.
///
/// Only one import or export runs at a time in a process.
class QUILL_API VorCADImporter : public VorRefCounted {
    VOR_CLASS(VorCADImporter, VorCADIMPORTER)

    VOR_ENUM(AssemblyOption, VorINSTANCE_ASSEMBLY, VorEXPLODE_ASSEMBLY)
    VOR_ENUM(BrepLoadOption, VorTESS_ONLY, VorBREP_ONLY, VorBREP_AND_TESS, VorBREP_ELSE_TESS,
             VorBREP_AND_TESS_BY_TYPE, VorNO_GEOM)
    VOR_ENUM(FeatureLoadOption, VorFEATURE_OFF, VorFEATURE_ON)
    VOR_ENUM(FileImportOption, VorLOAD_ALL, VorLOAD_FIRST)
    VOR_ENUM(LateLoadOption, VorLATE_LOAD_OFF, VorLATE_LOAD_ON)
    VOR_ENUM(PartStorageOption, VorUSE_PTR_VEC, VorUSE_HASH_TABLE)
    VOR_ENUM(PathResolveOption, VorPATH_RESOLVE_OFF, VorPATH_RESOLVE_ON)
    VOR_ENUM(PmiLoadOption, VorNONE, VorPART_ONLY, VorASM_ONLY, VorPART_AND_ASM)
    VOR_ENUM(PmiRetristripOption, VorPMI_RETRISTRIP_OFF, VorPMI_RETRISTRIP_ON)
    VOR_ENUM(STTLoadOption, VorSTT_LOAD_DETECT, VorSTT_LOAD_PASSTHROUGH)
    VOR_ENUM(ShapeLoadOption, VorALL_LODS, VorHIGH_LOD)
    VOR_ENUM(UlpLoadOption, VorULP_LOAD_OFF, VorULP_LOAD_ON, VorULP_LOAD_TESSELLATE)
    VOR_ENUM(XTBrepEditOption, VorXTBREP_FOR_EDIT_OFF, VorXTBREP_FOR_EDIT_ON)

    static constexpr ShapeLoadOption VorLOW_LOD = ShapeLoadOption(2);
    static constexpr ShapeLoadOption VorLOD_BY_INDEX = ShapeLoadOption(3);

    /// How the import goes on after a node.
    enum Response : int { VorRESPONSE_ABORT, VorRESPONSE_SKIP, VorRESPONSE_CONTINUE };

    /// Called with each new property and its node; 0 leaves the property out.
    using PropertiesCB = int (*)(VorProperty* property, VorHierarchy* node);
    /// Called before and after what is below each node; the root has the level 0. `info` is what import was
    /// given. The answers have no effect. Nodes may get other names and ids: what refers to them finds them
    /// nevertheless.
    using ActionImportCB = int (*)(VorHierarchy* node, int level, VorClientData* info);
    using XTReadCB = unsigned int (*)();

    // What to read. Each setter names what a new importer has chosen.

    virtual void setDeleteDegenAssem(int deleteDegenAssem) = 0; ///< 0. Kept and answered; it has no effect.
    virtual int getDeleteDegenAssem() = 0;
    /// VorHIGH_LOD: only the finest level of detail. The index counts only with VorLOD_BY_INDEX; -1 is the
    /// lowest level.
    virtual void setShapeLoadOption(ShapeLoadOption option, int lod) = 0;
    virtual ShapeLoadOption shapeLoadOption(int& lod) = 0;
    virtual ShapeLoadOption shapeLoadOption() = 0;
    /// VorBREP_ELSE_TESS: a part with precise geometry comes without its shapes.
    virtual void setBrepLoadOption(BrepLoadOption option) = 0;
    virtual BrepLoadOption brepLoadOption() = 0;
    /// VorINSTANCE_ASSEMBLY: an assembly that stands in several places is built once and placed, not built
    /// for each place.
    virtual void setAssemblyOption(AssemblyOption option) = 0;
    virtual AssemblyOption assemblyOption() = 0;
    virtual void setPMILoadOption(PmiLoadOption option) = 0; ///< VorPART_AND_ASM
    virtual PmiLoadOption pmiLoadOption() = 0;
    /// VorXTBREP_FOR_EDIT_OFF: XT data come as kernel bodies, without objects to walk and change.
    virtual void setXTBrepEditOption(XTBrepEditOption option) = 0;
    virtual XTBrepEditOption getXTBrepEditOption() = 0;
    virtual void setULPLoadOption(UlpLoadOption option) = 0; ///< VorULP_LOAD_ON: read, but not meshed
    virtual UlpLoadOption ulpLoadOption() = 0;
    /// VorUSE_HASH_TABLE. Kept and answered; it has no effect.
    virtual void setPartStorageOption(PartStorageOption option) = 0;
    virtual PartStorageOption partStorageOption() = 0;
    virtual void setPropertiesCB(PropertiesCB callback) = 0; ///< none
    /// VorLOAD_ALL: also the files that a file names.
    virtual void setFileImportOption(FileImportOption option) = 0;
    virtual FileImportOption fileImportOption() = 0;
    virtual void setFeatureLoadOption(FeatureLoadOption option) = 0; ///< VorFEATURE_ON
    virtual FeatureLoadOption featureLoadOption() = 0;
    /// VorLATE_LOAD_OFF. With late loading an import reads the structure only. The file must stay where it
    /// is: shapes, precise geometry and PMI of a node are read when they are first asked for.
    virtual void setLateLoadOption(LateLoadOption option) = 0;
    virtual LateLoadOption lateLoadOption() = 0;
    /// VorPMI_RETRISTRIP_OFF: the triangles of PMI and glyphs come as the file has them.
    virtual void setPMIRetristripOption(PmiRetristripOption option) = 0;
    virtual PmiRetristripOption pmiRetristripOption() = 0;
    /// VorPATH_RESOLVE_ON: references find their nodes during the import.
    virtual void setPathResolveOption(PathResolveOption option) = 0;
    virtual PathResolveOption pathResolveOption() = 0;
    virtual void setSTTLoadOption(STTLoadOption option) = 0; ///< VorSTT_LOAD_DETECT
    virtual STTLoadOption sttLoadOption() = 0;

    // Reading. A buffer must stay readable until the call returns.

    virtual VorHierarchy* import(unsigned char* buffer, int length, VorEntityList*& faults,
                                 VorClientData* info) = 0;
    virtual VorHierarchy* import(unsigned char* buffer, int length, VorEntityList*& faults) = 0;
    virtual VorHierarchy* import(unsigned char* buffer, int length) = 0;
    virtual VorHierarchy* import(const VorString& filename, VorEntityList*& faults, VorClientData* info) = 0;
    virtual VorHierarchy* import(const VorString& filename, VorEntityList*& faults) = 0;
    virtual VorHierarchy* import(const VorString& filename) = 0;

    // What a file tells without being imported. Each answers 1 for success and 0 for failure.

    virtual int getJtFileVersion(const VorString& filename, int& major, int& minor) = 0;
    /// The properties at the head of the file, as hidden texts. The list is the caller's.
    virtual int getInfoSegmentProps(const unsigned char* buffer, int length, VorEntityList*& props) const = 0;
    virtual int getInfoSegmentProps(const VorString& filename, VorEntityList*& props) const = 0;

    /// Layer filters that the new tree is to be cut down to, separated by commas; an empty text takes them
    /// away. At first those of VorEnvironment::VorLAYER_FILTERS.
    virtual int setLayerFilterOption(const VorString& layerFilters) = 0;
    virtual VorString layerFilterOption() = 0;

    /// Reads a motion file onto the nodes below `motionRoot`.
    virtual int loadMotion(const VorString& motionFileName, const VorHierarchy* motionRoot,
                           VorUnits& units) = 0;
    virtual int loadMotion(const VorString& motionFileName, const VorHierarchy* motionRoot) = 0;

    virtual int setPreActionImportCallback(ActionImportCB callback) = 0;
    virtual int setPostActionImportCallback(ActionImportCB callback) = 0;

    /// Called just before and just after an import builds the tree; null takes a callback away.
    static void setXTPreReadCallback(XTReadCB callback);
    static void setXTPostReadCallback(XTReadCB callback);

  protected:
    static XTReadCB _xtPreReadCB, _xtPostReadCB;
};
