#pragma once

#include <quill/core/text/VorStringImpl.h>

// The fixed texts that many folders compare against or write: key separators, extensions, property names.

namespace quill {

enum class StringId : int {
#define QUILL_STRING(name, text) name,
#include <quill/core/text/StringConstants.inc>
#undef QUILL_STRING
};

/// An id outside the list gives the empty text. The texts outlive every entity, so that destructors may use
/// them.
const VorString& stringConstant(StringId id);
inline const JtString& stringConstantImpl(StringId id) { return core(stringConstant(id)); }

} // namespace quill
