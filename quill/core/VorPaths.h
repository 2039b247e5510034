#pragma once

#include <quill/core/VorString.h>

#include <vector>

// Paths, file names and other programs, as the library treats them. Slash, backslash and colon all separate,
// since names come from files of any system. The forms with one text change it in place.

namespace quill { // the C library has these two names

QUILL_API void basename(const VorString& path, VorString& out); ///< what follows the last separator
QUILL_API void basename(VorString& path);
QUILL_API void dirname(const VorString& path,
                       VorString& out); ///< with the last separator; "./" when there is none
QUILL_API void dirname(VorString& path);

} // namespace quill

QUILL_API void removeExtension(VorString& path); ///< cuts at the last full stop; give it a base name

/// The program's full path, looked up in the directories of PATH; empty when none has it.
QUILL_API VorString which(const VorString& name);
/// Starts a program without waiting for it; false, with a warning, when it could not be started. No shell
/// ever sees the texts.
QUILL_API bool run(const VorString& program, const std::vector<VorString>& arguments);
QUILL_API bool run(const VorString& program, const VorString& arguments); ///< split at blanks

/// The characters that file names must not hold. A set that the host gave goes before the library's own.
QUILL_API void getCleanseString(VorString& out);
QUILL_API void setCleanseString(const VorString& characters);
/// Puts "_" in place of every such character.
QUILL_API void kivAPI_cleanseFilename(VorString& name);
QUILL_API void kivAPI_cleanseFilenameASCII(VorString& name);
