#pragma once

#include <quill/JtBrep/JtParaLaceEngine.h>

namespace quill {

/// Splits edges between triangles of a region where the surface strays too far from them. Edges of the region
/// itself stay, since others share them. `range` is the part of the parameter plane that stands as the unit
/// square in the strips.
void refineStrips(PVStrips& strips, const Jt::Surface<float>& surface, const Jt::UVBox<float>& range,
                  const JtBrepTessParams& params, const JtParaTessCntxThread& context);

} // namespace quill
