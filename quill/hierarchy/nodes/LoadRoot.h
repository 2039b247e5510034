#pragma once

#include <quill/core/VorString.h>

class _VorUnitHierarchy;

namespace quill {

/// Reads what the root of a file holds into an assembly or a part, beside what that holds already. False,
/// with a message where the file is at fault, when its root is no such node.
bool loadRoot(_VorUnitHierarchy& unit, const VorString& filename, const char* heading,
              const char* textForNoName);

/// Reads all of the file that a node only stands for, as an import does. False when it can't be opened.
bool readFileOf(_VorUnitHierarchy& unit);

} // namespace quill
