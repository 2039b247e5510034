#pragma once

#include <quill/core/VorEntity.h>
#include <quill/tarn/base/text/JtString.h>

namespace quill::pmi {

/// Whether a property or a list of that entity's class lies under the name. A host's attribute of the same
/// name must not.
bool usesName(const VorEntity& entity, const JtString& name);

} // namespace quill::pmi
