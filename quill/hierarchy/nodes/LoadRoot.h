#pragma once

#include <quill/core/VorString.h>
#include <quill/tarn/base/SharedPtr.h>

class JtPartition;
class _VorUnitHierarchy;

namespace quill {

/// Reads what the root of a file holds into an assembly or a part, beside what that holds already. False,
/// with a message where the file is at fault, when its root is no such node.
bool loadRoot(_VorUnitHierarchy& unit, const VorString& filename, const char* heading,
              const char* textForNoName);

/// Whether the node has PMI or features of its own.
bool hasAnnotations(_VorUnitHierarchy& unit);

/// Reads what an import has left out of the root of a file, into the node that has the rest. Answers why that
/// can't be done; null when all is there.
const char* readLeftOut(_VorUnitHierarchy& unit, const Jt::SharedPtr<JtPartition>& file);

/// Reads all of the file that a node only stands for, as an import does. False when it can't be opened.
bool readFileOf(_VorUnitHierarchy& unit);
/// The same for a node that has content already. Shapes are no meshes of precise geometry when that is its
/// own. The file was awaited when the node came with a reference to it.
bool readFileBeside(_VorUnitHierarchy& unit, bool isGeometryOwn);

/// The same for a node that a host has changed while its file wasn't there: the file joins that. False also
/// when the two don't fit together.
bool joinFileOf(_VorUnitHierarchy& unit);

} // namespace quill
