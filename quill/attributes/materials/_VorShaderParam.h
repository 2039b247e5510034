/*
 * Keeps a shader parameter as a type, a value class and a value, where the first two tell which
 * bytes of the third count.
 */
#pragma once

#include <quill/attributes/VorShaderParam.h>
#include <quill/journal/Journal.h>

class _VorShaderParam : public VorShaderParam {
  public:
    _VorShaderParam() = default;
    _VorShaderParam(VorShaderParamType type, VorShaderValueClass valueClass, const VorShaderValue& value);

  private:
    // Lets getValue, a method of the base, read the private members.
    friend class VorShaderParam;
    VorShaderParamType _type = VorPARAMTYPE_UNKNOWN;
    VorShaderValueClass _class = VorVALUECLASS_UNKNOWN;
    // Clearing the 4x4 matrix, the largest member, zeroes the bytes that a smaller one leaves
    // unused.
    VorShaderValue _value{.float4x4Value = {}};
};

namespace quill {
/// The member that counts, by name and value.
JournalValue describeShaderValue(VorShaderParam::VorShaderParamType type,
                                 VorShaderParam::VorShaderValueClass valueClass,
                                 const VorShaderParam::VorShaderValue& value);
} // namespace quill
