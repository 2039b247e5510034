#pragma once

#include <quill/core/VorRefCounted.h>

/// One parameter of a shader: a value of its type, or a code for a value that the viewer knows.
class QUILL_API VorShaderParam : public VorRefCounted {
    VOR_CLASS(VorShaderParam, VorSHADERPARAM)
    VorShaderParam(const VorShaderParam&) = delete;

    VOR_ENUM(VorShaderParamType, VorPARAMTYPE_UNKNOWN, VorPARAMTYPE_BOOL, VorPARAMTYPE_INT,
             VorPARAMTYPE_FLOAT, VorPARAMTYPE_V2I, VorPARAMTYPE_V3I, VorPARAMTYPE_V4I, VorPARAMTYPE_V2F,
             VorPARAMTYPE_V3F, VorPARAMTYPE_V4F, VorPARAMTYPE_MATRIX_2X2, VorPARAMTYPE_MATRIX_3X3,
             VorPARAMTYPE_MATRIX_4X4, VorPARAMTYPE_SAMPLER1D, VorPARAMTYPE_SAMPLER2D, VorPARAMTYPE_SAMPLER3D,
             VorPARAMTYPE_SAMPLERRECT, VorPARAMTYPE_SAMPLERCUBE)
    VOR_ENUM(VorShaderValueClass, VorVALUECLASS_UNKNOWN, VorVALUECLASS_IMMEDIATE, VorVALUECLASS_SEMANTIC)

    /// The member that the type names counts, or semanticValue. Matrices stand row after row.
    union VorShaderValue {
        bool boolValue;
        int intValue;
        float floatValue;
        int intArrayValue[4];
        float floatArrayValue[4];
        float float2x2Value[2][2];
        float float3x3Value[3][3];
        float float4x4Value[4][4];
        int semanticValue;
    };

    /// Members of `value` that the type doesn't use stay as they were.
    int getValue(VorShaderParamType& paramType, VorShaderValueClass& valueClass, VorShaderValue& value) const;
};
