#pragma once

#include <quill/JtBrep/polygons/PVMonotone.h>

/// Triangulates a plane region of about the size of the unit square, as pvMonotoneTriangulateModes does.
/// Loops that cross or touch get as good a result as there is, which may be none.
void pvTriangulateRegion(const PVLoops<double>& loops, std::vector<std::uint32_t>& ends,
                         std::vector<PVLoopPoint>& references);
