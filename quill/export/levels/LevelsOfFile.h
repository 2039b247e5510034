#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/shapes/_VorShape.h>

#include <vector>

class _VorPart;

namespace quill {

// An import reads the finest level of detail of a part. An export that isn't asked for others takes the
// coarser ones from the file, where the import has left them: a host may have simplified them.

/// Adds them to a part without precise geometry. False when there are none that still go with the finest one.
bool addLevelsOfFile(_VorPart& part);
/// The meshes of precise geometry in these levels, by their numbers. None where they are those of the finest
/// one.
std::vector<std::vector<VorEntityPtr<VorShape>>> coarserMeshesOfFile(_VorPart& part, Shown ofWhat);

} // namespace quill
