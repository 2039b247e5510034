#pragma once

#include <quill/tarn/base/text/JtString.h>

#include <vector>

// Starting other programs.

namespace quill {

/// The program's full path, looked up in the directories of PATH; empty when none has it.
JtString which(const JtString& name);

/// Starts a program without waiting for it; false, with a warning, when it could not be started. A `program`
/// that names an existing file is that file, blanks and all; otherwise its first word is the program and the
/// others come before the arguments. No shell ever sees the texts.
bool run(const JtString& program, const std::vector<JtString>& arguments);
bool run(const JtString& program, const JtString& arguments); ///< split at blanks

} // namespace quill
