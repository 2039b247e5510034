#include <quill/core/text/StringConstants.h>

namespace quill {

const VorString& stringConstant(StringId id) {
    static const VorString* const constants = new VorString[]{
#define QUILL_STRING(name, text) text,
#include <quill/core/text/StringConstants.inc>
#undef QUILL_STRING
    };
    static_assert(int(StringId::CAD_FIDELITY_VERSION) == 91, "the ids stand in files of other programs");
    return constants[id < StringId::EMPTY || id > StringId::CAD_FIDELITY_VERSION ? 0 : int(id)];
}

} // namespace quill
