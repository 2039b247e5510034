#pragma once

#include <quill/tarn/base/text/JtString.h>

class VorProperty;
class _VorPart;

namespace quill {

// An export says in properties of a part how that was written. They stay there until the next one, which may
// have less to say, and takes them back first. What the host has given the part since stays.

/// Puts a property behind the host's own, always in the same order: so the next export writes the same file.
/// Those of its key give way.
void tell(_VorPart& part, VorProperty* property);
void tellNothingOf(_VorPart& part, const JtString& jtKey);
/// Those that gave way come back to their places, unless the host has changed what was told.
void takeBackTold(_VorPart& part);

} // namespace quill
