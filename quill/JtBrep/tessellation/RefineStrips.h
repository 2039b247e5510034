#pragma once

#include <quill/JtBrep/tessellation/JtParaLaceEngine.h>

namespace quill {

/// Splits edges between triangles of a region where the surface strays too far from them. Edges of the region
/// itself stay, since others share them. `range` is the part of the parameter plane that stands as the unit
/// square in the strips.
///
/// False when triangles face the wrong way in the end. It happens where an edge of the
/// region cuts corners so coarsely that it passes points inside on the wrong side.
bool refineStrips(PVStrips& strips, const Jt::Surface<float>& surface, const Jt::UVBox<float>& range,
                  const JtBrepTessParams& params, const JtParaTessCntxThread& context);

} // namespace quill
