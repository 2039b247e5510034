#pragma once

#include <quill/core/VorString.h>
#include <quill/tarn/base/text/JtString.h>

// The characters that file names must not hold, and names without them. A set that the host gave goes before
// the library's own.

namespace quill {

const JtString& defaultCleanseString(); ///< the library's own
void getCleanseString(JtString& out);
void getCleanseString(VorString& out);
void setCleanseString(const JtString& characters);
void setCleanseString(const VorString& characters);

/// Puts "_" in place of every such character.
void kivAPI_cleanseFilename(JtString& name);
void kivAPI_cleanseFilenameASCII(VorString& name);

} // namespace quill
