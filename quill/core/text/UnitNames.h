#pragma once

#include <quill/core/VorUnits.h>
#include <quill/tarn/base/text/JtString.h>

namespace quill {

/// "millimeters", or "Millimeters" with `capitalise` unless the environment asks for ISO labels. Anything
/// that is no unit gives "unknown" and false.
bool unitName(int unit, JtString& out, bool capitalise);
/// Takes a word in any letter case; VorUNKNOWN and false when it is none.
bool parseUnitName(const JtString& name, int& unit, bool allowAbbreviation);

} // namespace quill
