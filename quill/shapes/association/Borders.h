#pragma once

#include <quill/shapes/association/PreciseFace.h>

#include <vector>

class JtTopoMesh;

namespace quill {

/// A piece of the border of a face group, as vertex records.
struct BorderPiece {
    std::vector<unsigned> records;
    PreciseFace::Edge edge; ///< that it follows, once it is matched
};

/// The border, cut at the flagged records. The group's triangles lie on its left.
std::vector<BorderPiece> traceBorders(JtTopoMesh& mesh, unsigned faceGroup);

/// The border, cut into the edges of the face; the pieces of a loop come from its last to its first. False
/// when a loop follows none of the face's.
bool matchBorders(JtTopoMesh& mesh, unsigned faceGroup, const PreciseFace& face,
                  std::vector<BorderPiece>& pieces);

} // namespace quill
