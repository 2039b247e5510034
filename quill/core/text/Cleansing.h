#pragma once

#include <quill/core/VorPaths.h>
#include <quill/tarn/base/text/JtString.h>

// The characters that file names must not hold, and names without them. A set that the host gave goes before
// the library's own.

namespace quill {

const JtString& defaultCleanseString(); ///< the library's own
const JtString& hostsCleanseString();   ///< without what settings say
void getCleanseString(JtString& out);
void setCleanseString(const JtString& characters);
void setCleanseStringOfSettings(const JtString& characters); ///< until others, or the host, give one

/// Puts "_" in place of every such character.
void kivAPI_cleanseFilename(JtString& name);

} // namespace quill
