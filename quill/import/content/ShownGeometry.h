#pragma once

#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/_VorShape.h>

namespace quill {

// Which of the shapes in the file of a part are meshes of its precise geometry

/// Comes first, while the part has what the file has. Levels may be null.
void noteShownGeometry(_VorPart& part, JtNode* levels);
/// A mesh is no shape of the host's own, even if its geometry can't be read or lies in another file.
Shown shownInFile(const JtNode& shape, const _VorPart& part);
/// Whether two levels in the file are the same meshes in the same looks, as those of a part are that can't be
/// simplified; or only those that show one thing.
bool lookAlike(const JtNode& a, const JtNode& b, const _VorPart& part, std::optional<Shown> shown = {});

bool hasVisibleGeometry(const _VorPart& part); ///< precise one, other than harnesses
/// Whether it has such geometry, of which its file has meshes
bool hasMeshesOfGeometry(const _VorPart& part);
/// Of a part that has what the file has
_VorPart::MeshedLevels countMeshedLevels(const _VorPart& part, JtNode& levels);

} // namespace quill
