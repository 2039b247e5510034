#pragma once

#include <quill/core/VorClientData.h>

/// The settings of a tessellation or level of detail. Asking or setting one as another type answers 0 with a
/// message. A refused value changes nothing. VorTESSELLATION_LENGTH holds for edges and for the grid inside a
/// face; triangles that join the two may be longer. XT bodies heed lengths if
/// VorXT_BREP_TESS_LENGTH_BEHAVIOR is 1.
class QUILL_API VorTessParams : public VorClientData {
    VOR_CLASS_TYPE(VorTessParams, VorTESSPARAMS)

    VOR_ENUM(
        TessParamOption,
        VorTESSELLATION_CHORDAL = 1, // real: how far a chord may leave the surface, at most 1.0 when relative
        VorTESSELLATION_ANGULAR,     // real: radians, up to pi
        VorTESSELLATION_LENGTH,      // real: longest edge; straight ones are split, too
        VorTESSELLATION_MAX_ASPECT,  // real
        VorTESSELLATION_MIN_ANGLE,   // real: radians, up to pi / 4
        VorBREP_HOLE_REMOVAL_FRACTION,   // real
        VorTESSELLATION_MIN_EDGE_LENGTH, // real
        VorTESSELLATION_TRIM_SUPPRESS,   // int: 0 or 1, kept and handed on; meshes stay trimmed
        VorTESSELLATION_LOD_LABEL,       // text
        VorADV_COMPRESS_LEVEL,           // real: 0 to 1
        VorSIMPLIFIER_FRACTION,          // real: 0 to 1
        VorTESSELLATION_RELATIVE_CHORDAL // int: 1 measures the chordal tolerance against the model's size
    )

    virtual int getParameter(TessParamOption theParam, int& theValue) const = 0;
    virtual int getParameter(TessParamOption theParam, VorString& theValue) const = 0;
    virtual int getParameter(TessParamOption theParam, float& theValue) const = 0;
    virtual int getParameter(TessParamOption theParam, double& theValue) const = 0;
    virtual int setParameter(TessParamOption theParam, int theValue) = 0;
    virtual int setParameter(TessParamOption theParam, const VorString& theValue) = 0;
    virtual int setParameter(TessParamOption theParam, float theValue) = 0;
    virtual int setParameter(TessParamOption theParam, double theValue) = 0;

    int operator==(const VorTessParams& otherTessParams) const; ///< 1 when all settings are equal
    int operator!=(const VorTessParams& other) const { return !(*this == other); }
    VorTessParams& operator=(const VorTessParams& otherTessParams); ///< takes over all settings

  protected:
    VorTessParams() = default;
    ~VorTessParams() override = default;
};
