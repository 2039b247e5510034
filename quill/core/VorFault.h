/*
 * Describes one problem by code, severity, category, message and the entities concerned. The
 * details sit behind a pointer to an implementation object that is only declared here, so its
 * layout can change without touching code that includes this header. An implementation comes in
 * through create or setImpl, which take it over, and impl() lends it out read-only. Copying never
 * passes it on, so it keeps a single owner.
 */
#pragma once

#include <quill/core/VorClientData.h>
#include <quill/core/VorString.h>

class VorEntityList;
class _VorFault;

/// One problem that a long operation met and went on past. Import, export and their kin hand lists of them
/// out.
class QUILL_API VorFault : public VorClientData {
  public:
    // In FaultCode the numbers run from 0 to 13, then VorXT_FAULT is set to 15, so 14 has no name
    // and VorPMI_FAULT is 16. A code added after that, other than at the end, shifts those that
    // follow.
    VOR_CLASS_TYPE(VorFault, VorFAULT)

    VOR_ENUM(FaultCode, VorUNSET_FAULT, VorFILE_OPEN_FAULT, VorBUFFER_OPEN_FAULT, VorCREATE_ASSEMBLY_FAULT,
             VorCREATE_INSTANCE_FAULT, VorCREATE_PART_FAULT, VorCREATE_SHAPE_FAULT, VorCREATE_PRIM_FAULT,
             VorWIREFRAME_FAULT, VorATTRIB_CREATE_FAULT, VorHIERARCHY_NAME_FAULT, VorTEXTURE_IMAGE_FAULT,
             VorOVERRIDE_MATERIAL_FAULT, VorULP_TESSELLATE_FAULT, VorXT_FAULT = 15, VorPMI_FAULT,
             VorLAYER_FAULT, VorUNITS_FAULT, VorIS_COMPONENT_FAULT, VorXT_MONIKER_FAULT,
             VorXT_TESSELLATION_FAULT, VorXT_GEOMSHARE_FAULT, VorJtBREP_FAULT, VorJtBREP_TESSELLATION_FAULT,
             VorULP_FAULT, VorEXPORT_PATH_FAULT, VorNOT_IMPLEMENTED, VorLOD_FAULT, VorMATERIAL_PATTERN_FAULT,
             VorIMAGE_STAMP_FAULT, VorINVALID_ROOT, VorEXPORT_CUSTOM_FAULT, VorEXPORT_CB_FAULT,
             VorDIRECTORY_FAULT, VorPLAINCAST_FAULT, VorPOST_TRANS_SCRIPT_FAULT, VorPROPERTY_FAULT,
             VorCAE_FAULT, VorID_FAULT, VorCAD_PROPERTIES_FAULT, VorPMI_GLYPHSET_FAULT, VorPMI_SORT_FAULT,
             VorPMI_CONTAINER_FAULT, VorFILE_CREATE_FAULT, VorFILE_PERMISSIONS_FAULT, VorFILE_WRITE_FAULT,
             VorFILE_DISKFULL_FAULT, VorFILE_GENERAL_FAULT, VorBUFFER_WRITE_FAULT, VorREFSET_FAULT,
             VorEXPORT_DEGENERATE_FAULT, VorEXPORT_DEGENERATE_LOD_FAULT, VorVERTEX_POOL_MERGE_FAULT,
             VorEXPORT_DUPLICATE_FILENAME, VorFEATURE_INVALID, VorCAE_CREATE_ID_FAULT,
             VorCAE_CREATE_ID_EXISTS_FAULT, VorCAE_INVALID_DATA, VorCAE_INVALID_LEGEND_DATA,
             VorCAE_INVALID_RESULT_ARRAY_DATA, VorINVALID_PARAM_FAULT, VorLATE_LOAD_FAULT,
             VorLATE_LOAD_FILE_VERSION_FAULT, VorLATE_LOAD_BUFFER_FAULT, VorINDEXING_FAULT,
             VorFLOATING_POINT_FAULT, VorXT_MESH_CONVERSION_FAULT, VorPFGA_CONVERSION_FAULT, VorSTT_FAULT,
             VorUNKNOWN_FAULT)
    VOR_ENUM(FaultCategory, VorUNSET_CATEGORY, VorIMPORT_CATEGORY, VorEXPORT_CATEGORY, VorPMI_CATEGORY,
             VorXT_CATEGORY, VorVERTEXPOOL_CATEGORY, VorCAE_CATEGORY)
    VOR_ENUM(FaultSeverity, VorUNSET_SEVERITY, VorERROR_SEVERITY, VorWARNING_SEVERITY, VorMESSAGE_SEVERITY,
             VorEXCEPTION_SEVERITY)

    VorFault(const VorFault&) : VorClientData() {} ///< an empty fault: nothing is copied
    // Leaves the target's own implementation in place; copying the pointer would give one object
    // two owners.
    VorFault& operator=(const VorFault&) { return *this; }

    FaultCode getCode() const;
    FaultSeverity getSeverity() const;
    FaultCategory getCategory() const;
    VorString getMessage() const;
    VorString getContextString() const;
    VorEntity* getContextEntity() const;
    /// A new list that the caller owns; 0 when the fault concerns no entity.
    int getContextEntities(VorEntityList*& entities) const;

    const _VorFault* impl() const { return _impl; }
    static VorFault* create(_VorFault* impl); ///< takes the implementation over

  protected:
    VorFault() = default;
    ~VorFault() override;
    // A plain store: an earlier implementation would be overwritten, not released, hence once.
    void setImpl(_VorFault* impl) { _impl = impl; } ///< once; takes it over

  private:
    // Private, so code outside the class that compares two faults doesn't compile.
    int operator==(const VorFault& otherFault) const;

    // Null in a default-made or copied fault, so impl() can answer null.
    _VorFault* _impl = nullptr;
};
