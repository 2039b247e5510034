#pragma once

#include <quill/JtBrep/tessellation/JtParaLaceEngine.h>

namespace quill {

/// A chord of the region's loops or a side of a grid cell beside it, by where its ends came from. With both
/// ends the same it stands for the longer one of the two chords that meet there.
struct BorderChord {
    PVSourceRef ends[2];
    float share = 0.5f; ///< how far along it more samples are wanted
};

/// Strips that are Untidy, laid by somebody who never saw the surface, first get the diagonals that suit it.
/// Those that stand Alone, without a grid beside them, are all that shows how it runs.
enum class StripsKind { Laced, Untidy, Alone };

/// Splits edges between triangles of a region where the surface strays too far from them. Edges of the region
/// itself stay, since others share them. `range` is the part of the parameter plane that stands as the unit
/// square in the strips.
///
/// Answers the width of the widest triangle that faces the wrong way in the end, 0 when none does. It happens
/// where an edge of the region cuts corners so coarsely that it passes points inside on the wrong side.
/// `coarse` then gets the longest chord at each of them.
float refineStrips(PVStrips& strips, const Jt::Surface<float>& surface, const Jt::UVBox<float>& range,
                   const Creases& creases, const JtBrepTessParams& params,
                   const JtParaTessCntxThread& context, StripsKind kind, std::vector<BorderChord>& coarse);

} // namespace quill
