#pragma once

#include <quill/tarn/base/Vectors.h>

/// A point of one of the loops that went into a triangulation.
struct PVLoopPoint {
    std::uint32_t loop;
    std::uint32_t point;
    bool operator==(const PVLoopPoint&) const = default;
};

template <class T> using PVLoops = std::vector<std::vector<JtVec2<T>>>;

/// Triangulates a plane region, its boundary first and then its holes, in either direction each. No points
/// are added, and nothing is asked about a surface: this is the quick way for flat regions.
///
/// Strip k runs from ends[k] to ends[k + 1] in `references`. Triangles are counter-clockwise, clockwise with
/// `flip`. `mode` 0 sweeps along v, 1 along u, 2 tries both. False when the loops cross or fold back; the
/// output then holds whatever was done until then. A loop of fewer than 3 points raises.
template <class T>
bool pvMonotoneTriangulateModes(const PVLoops<T>& loops, int mode, bool flip,
                                std::vector<std::uint32_t>& ends, std::vector<PVLoopPoint>& references);

/// The same for modes 0 and 1, and at least one loop.
template <class T>
bool pvMonotoneTriangulate(const PVLoops<T>& loops, int mode, bool flip, std::vector<std::uint32_t>& ends,
                           std::vector<PVLoopPoint>& references);
