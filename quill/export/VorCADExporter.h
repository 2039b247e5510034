#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

class VorEntityList;
class VorHierarchy;
class VorPart;
class VorProperty;
class VorTessParams;

/// Writes a product structure as JT files. Choose where to and how, then export as often as you like.
///
/// An export answers 1 when every file was written, else 0. It never throws, and it leaves the model as it
/// was, but for properties that tell of what was written, such as "Translation Date". All files take their
/// places at the end, or none: when one can't be written, the disk stays as it was.
/// What went wrong is posted on the streams of VorInfo; with `faults` it also stands in that list, which is
/// made when the pointer is null and emptied otherwise.
///
/// Only one import or export runs at a time in a process. While one writes files, the current directory of
/// the process is the export path.
class QUILL_API VorCADExporter : public VorRefCounted {
    VOR_CLASS(VorCADExporter, VorCADEXPORTER)

    /// Every choice is one value. Those of a group exclude each other; what a new exporter has chosen is
    /// marked with a star.
    VOR_ENUM_AND(VorGEOM_SHARING_PASSTHROUGH = 73, Options, VorNULL_OPTION,
                 /* which files: those of assemblies, those of parts, all * */
                 VorASSEMBLY_ONLY, VorPARTS_ONLY, VorASSEMBLY_AND_PARTS,
                 /* what gets a file of its own: each part *, each assembly with the parts right below it,
                    every node, only the root, every node that has a JT file name */
                 VorPER_PART, VorQX_SHATTER, VorFULL_SHATTER, VorMONOLITHIC, VorCUSTOM,
                 /* geometry: tessellation, precise geometry, both * */
                 VorTESS_ONLY, VorBREP_ONLY, VorTESS_AND_BREP,
                 /* version of the files: the lowest that can hold the content *, or the one named. Versions
                    below 9.0 are no longer written. */
                 VorJT_VERSION_64, VorJT_VERSION_70, VorJT_VERSION_80, VorJT_VERSION_81, VorJT_VERSION_82,
                 VorJT_VERSION_83, VorJT_VERSION_AUTO, VorJT_VERSION_90, VorJT_VERSION_91, VorJT_VERSION_92,
                 VorJT_VERSION_93, VorJT_VERSION_94, VorJT_VERSION_95, VorJT_VERSION_100, VorJT_VERSION_101,
                 VorJT_VERSION_102, VorJT_VERSION_103, VorJT_VERSION_104, VorJT_VERSION_105,
                 VorJT_VERSION_106, VorJT_VERSION_107, VorJT_VERSION_RESERVED,
                 /* numbers of precise geometry: float, double * */
                 VorSINGLE, VorDOUBLE,
                 /* existing files: written anew *, or left when they hold a part that is called and placed
                    as in the last save */
                 VorALL, VorUPDATE,
                 /* chordal tolerances: relative to the size of the part *, lengths, each level says itself */
                 VorRELATIVE, VorABSOLUTE, VorPER_LOD,
                 /* switches. On: re-stripping, cleansed file names, simplified lower levels, and leaving out
                    assemblies without children. */
                 VorSEAM_SEWING_OFF, VorSEAM_SEWING_ON, VorRETRISTRIP_OFF, VorRETRISTRIP_ON,
                 VorAUTO_REDUCE_OFF, VorAUTO_REDUCE_ON, VorAJT_WRITE_OFF, VorAJT_WRITE_ON,
                 VorCLEANSE_FILENAMES_OFF, VorCLEANSE_FILENAMES_ON, VorPART_SIMPLIFY_OFF, VorPART_SIMPLIFY_ON,
                 VorSMART_LODS_OFF, VorSMART_LODS_ON, VorAUTO_LOW_LODS_OFF, VorAUTO_LOW_LODS_ON,
                 VorDEGEN_OUTPUT_SKIP_OFF, VorDEGEN_OUTPUT_SKIP_ON, VorDELETE_OFF, VorDELETE_ON,
                 VorPART_MONITOR_OFF, VorPART_MONITOR_ON, VorTESS_PER_REGION_OFF, VorTESS_PER_REGION_ON,
                 VorAUTO_XTBREP_OFF, VorAUTO_XTBREP_ON,
                 /* light precise geometry: none, made anew, as the model has it * */
                 VorINCLUDE_ULP_OFF, VorINCLUDE_ULP_ON, VorINCLUDE_ULP_PASSTHROUGH,
                 /* geometry that parts share: as the model has it * */
                 VorGEOM_SHARING_OFF, VorGEOM_SHARING_ALL, VorGEOM_SHARING_CUSTOM,
                 /* levels of detail without content: written *, left out */
                 VorDEGEN_LOD_OUTPUT_SKIP_OFF = 74, VorDEGEN_LOD_OUTPUT_SKIP_ON, VorGENERATE_STT_ON,
                 VorGENERATE_STT_OFF, VorGENERATE_STT_REGENERATE, VorGENERATE_STT_PASSTHROUGH)

    /// The groups that the options fall into.
    VOR_ENUM(OptionsMask, VorEXPORT_TARGET_TYPE = 1, VorEXPORT_FILE_FORMAT, VorEXPORT_GEOMETRY_TYPE,
             VorEXPORT_COMPRESSION, VorEXPORT_PRECISION, VorEXPORT_JT_OVERWRITE, VorEXPORT_CHORDAL_TYPE,
             VorEXPORT_SEAM_SEWING, VorEXPORT_RETRISTRIPPING, VorEXPORT_AUTO_REDUCE, VorEXPORT_AJT_WRITE,
             VorEXPORT_CLEANSE_FILENAMES, VorEXPORT_PART_SIMPLIFY, VorEXPORT_SMART_LODS,
             VorEXPORT_AUTO_LOW_LODS, VorEXPORT_DEGEN_OUTPUT_SKIP, VorEXPORT_DELETE, VorEXPORT_PART_MONITOR,
             VorEXPORT_TESS_PER_REGION, VorEXPORT_AUTO_XTBREP, VorEXPORT_INCLUDE_ULP,
             VorEXPORT_XT_GEOM_SHARING, VorEXPORT_DEGEN_LOD_OUTPUT_SKIP, VorEXPORT_GENERATE_STT)

    /// How the export goes on. SKIP leaves the current part as it is, and a file of its own unwritten. ABORT
    /// gives the current file up: the files on the disk stay as they were, and the export answers 0.
    enum Response : int { VorRESPONSE_ABORT, VorRESPONSE_SKIP, VorRESPONSE_CONTINUE };
    /// What a status callback hears: parts done and their number, levels of detail done and their number, or
    /// a text.
    enum statusType : int { VorSTATUS_PROGRESS, VorSTATUS_LOD_COUNT, VorSTATUS_MESSAGE = 3 };

    using PartExportCB = Response (*)(VorCADExporter* exporter, VorPart* part, int done, int total);
    using JtFileCB = int (*)(VorCADExporter* exporter, VorEntityList* nodes); ///< its answer has no meaning
    using StatusCB = Response (*)(void* clientData, statusType type, int done, int total,
                                  const VorString& message);
    using XTWriteCB = unsigned int (*)();

    // What to write

    virtual int setExportOption(Options option) = 0; ///< VorDELETE_* and VorPART_MONITOR_* have no effect
    virtual int getExportOption(OptionsMask mask, Options& option) = 0;
    virtual int testOption(Options option) = 0; ///< 1 when that is what its group has chosen

    // Levels of detail. A part is written with so many levels, or with all of its own when it has more. Each
    // level has its own parameters, finest first.

    virtual int setNumLOD(int size) = 0; ///< new levels begin as copies of the last one
    virtual int getNumLOD() = 0;
    virtual int getLODParams(VorEntityPtr<VorEntityList>& tessParamsList) = 0; ///< copies
    virtual int getLODParams(int lodIndex, VorTessParams*& tessParams) = 0;    ///< a copy, the caller's
    virtual int setLODParams(VorEntityList* tessParamsList) = 0;               ///< sets their number too
    virtual int setLODParams(int lodIndex, VorTessParams* tessParams) = 0;

    virtual int setSeamSewingTol(float tol) = 0;
    virtual void setAdvancedCompressionLevel(float level) = 0; ///< only noted, as a property of each part
    virtual void getAdvancedCompressionLevel(float& level) = 0;
    virtual int setULPPrecision(float precision) = 0; ///< as of VorPart::generateULP
    virtual int getULPPrecision(float& precision) = 0;

    // Where to. Files are named after their nodes, with "_" for characters that file systems don't like.

    /// Replaces a text in every file name, after the characters and after the macros added before.
    virtual void addCleanseMacro(const VorString& find, const VorString& replace) = 0;
    virtual int setExportPath(const VorString& path) = 0; ///< a directory, made when it is missing
    /// Directories, separated by "*", in which all imports of the process first look for files that others
    /// name, even where a product has one of that name itself.
    virtual int setCommonPartsPath(const VorString& path) = 0;
    virtual int getCommonPartsPath(VorString& path) = 0;

    // Writing. A buffer holds one whole file; give it back with VorEntityFactory::deleteMemory.

    virtual int exportJt(VorHierarchy* root, unsigned char*& buffer, int& length, VorEntityList*& faults) = 0;
    virtual int exportJt(VorHierarchy* root, unsigned char*& buffer, int& length) = 0;
    virtual int exportJt(VorHierarchy* root, VorEntityList*& faults) = 0;
    virtual int exportJt(VorHierarchy* root) = 0;

    // What stands at the head of every file. A key can be given once, and none that begins with "JT_PROP".

    virtual int addInfoSegmentPropTranslator(const VorString& name, const VorString& version) = 0;
    virtual int addInfoSegmentProp(VorProperty* prop) = 0;

    // Callbacks; null takes one away. No new file is at its place before the export ends.

    void setPartExportPreCallback(PartExportCB callback);  ///< before the geometry of each part
    void setPartExportPostCallback(PartExportCB callback); ///< for each part of a file that was written
    /// Once an export with the nodes that get files of their own. Take some out of the list, or change their
    /// order: the last one is written first.
    void setJtFileRootNodeCallback(JtFileCB callback);
    void setJtFileWriteCallback(JtFileCB callback); ///< with the nodes that a file holds or refers to
    void setJtFileSkipCallback(JtFileCB callback);  ///< the same for a file that needn't be written
    void setStatusCallback(StatusCB callback, void* clientData);

    /// Called just before the solid-modelling kernel is started for an export, and just after it is stopped.
    static void setXTPreWriteCallback(XTWriteCB callback);
    static void setXTPostWriteCallback(XTWriteCB callback);

  protected:
    PartExportCB _partPreCB = nullptr, _partPostCB = nullptr;
    JtFileCB _rootNodeCB = nullptr, _writeCB = nullptr, _skipCB = nullptr;
    StatusCB _statusCB = nullptr;
    void* _statusData = nullptr;
    static XTWriteCB _xtPreWriteCB, _xtPostWriteCB;
};
