/*
 * Stores a shader parameter's value, hands it back and describes it as text. The type and the
 * value class together decide how many bytes of the value count, and valueSize gives that number
 * to both the constructor and getValue, so they copy the same range. The description finds the
 * member's name, kind and count in the same table.
 */
#include <quill/attributes/materials/_VorShaderParam.h>

#include <cstring>
#include <sstream>

using namespace quill;

namespace {

using Param = VorShaderParam;

// What a value of each type is, in the order of the types.
struct Member {
    // The name of the value's member as describeShaderValue prints it.
    const char* name;
    enum Kind { none, boolean, integer, real } kind;
    // How many numbers the member holds, so 9 for a 3x3 matrix.
    int count;
};
// Indexed by the type itself, so a new type needs its row at the same position. A type past the
// end is treated as the first row.
constexpr Member members[] = {{"UNKNOWN", Member::none, 0},          {"boolValue", Member::boolean, 1},
                              {"intValue", Member::integer, 1},      {"floatValue", Member::real, 1},
                              {"intArrayValue", Member::integer, 2}, {"intArrayValue", Member::integer, 3},
                              {"intArrayValue", Member::integer, 4}, {"floatArrayValue", Member::real, 2},
                              {"floatArrayValue", Member::real, 3},  {"floatArrayValue", Member::real, 4},
                              {"float2x2Value", Member::real, 4},    {"float3x3Value", Member::real, 9},
                              {"float4x4Value", Member::real, 16},   {"intValue", Member::integer, 1},
                              {"intValue", Member::integer, 1},      {"intValue", Member::integer, 1},
                              {"intValue", Member::integer, 1},      {"intValue", Member::integer, 1}};

const Member& memberOf(Param::VorShaderParamType type) {
    // As an unsigned number a negative type is beyond the table too, and so falls back to the
    // unknown row.
    return members[unsigned(type) < std::size(members) ? type : Param::VorPARAMTYPE_UNKNOWN];
}

// Bytes that count, from the start of the value. Three floats give 3 * 4 = 12, a bool gives 1 and
// an unknown type 0; floats and ints are taken to be equally wide.
std::size_t valueSize(Param::VorShaderParamType type, Param::VorShaderValueClass valueClass) {
    // A semantic is stored as an int whatever the type says, so this comes before the table.
    if (valueClass == Param::VorVALUECLASS_SEMANTIC) return sizeof(int);
    const Member& member = memberOf(type);
    return member.kind == Member::boolean ? 1 : member.count * sizeof(int);
}

template <class T> void writeNumber(std::ostream& out, const char* from) {
    T value;
    // Copying the bytes avoids reading the value through a pointer of another type.
    std::memcpy(&value, from, sizeof value);
    out << +value;
}

} // namespace

_VorShaderParam::_VorShaderParam(VorShaderParamType type, VorShaderValueClass valueClass,
                                 const VorShaderValue& value)
    : _type(type), _class(valueClass) {
    // Copies no more than counts, as the host may have filled only that much. The rest stays zero
    // from the member's initialiser.
    std::memcpy(&_value, &value, valueSize(type, valueClass));
    // Only for an immediate bool. With a semantic the same bytes are part of an int and must stay
    // as they are.
    if (valueClass == VorVALUECLASS_IMMEDIATE && type == VorPARAMTYPE_BOOL) {
        unsigned char byte; // a host may have left any value in it
        std::memcpy(&byte, &value, 1);
        _value.boolValue = byte != 0;
    }
}

int VorShaderParam::getValue(VorShaderParamType& paramType, VorShaderValueClass& valueClass,
                             VorShaderValue& value) const {
    const auto& impl = static_cast<const _VorShaderParam&>(*this);
    paramType = impl._type;
    valueClass = impl._class;
    // Bytes beyond the size keep what the caller had in them; for an unknown type with no semantic
    // nothing is written.
    std::memcpy(&value, &impl._value, valueSize(impl._type, impl._class));
    return 1;
}

JournalValue quill::describeShaderValue(Param::VorShaderParamType type, Param::VorShaderValueClass valueClass,
                                        const Param::VorShaderValue& value) {
    const std::string prefix = "VorShaderParam::VorShaderValue::";
    if (valueClass == Param::VorVALUECLASS_SEMANTIC) return {prefix + "semanticValue", ""};
    if (valueClass != Param::VorVALUECLASS_IMMEDIATE) return {prefix, ""};
    const Member& member = memberOf(type);
    const char* from = reinterpret_cast<const char*>(&value);
    std::ostringstream out;
    // The classic locale keeps the decimal point a point and adds no grouping, whatever the global
    // locale is.
    out.imbue(std::locale::classic());
    // Steps from number to number, so two floats 0.5 and 2 become "0.5 2". The unknown row has a
    // count of 0 and gives an empty text.
    for (int i = 0; i < member.count; ++i, from += sizeof(int)) {
        if (i) out << ' ';
        if (member.kind == Member::boolean) out << (*from != 0);
        if (member.kind == Member::integer) writeNumber<int>(out, from);
        if (member.kind == Member::real) writeNumber<float>(out, from);
    }
    return {prefix + member.name, out.str()};
}
