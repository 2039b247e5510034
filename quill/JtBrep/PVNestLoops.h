#pragma once

#include <quill/JtBrep/PVPolygon.h>

template <class T> using PVLoopGroup = std::vector<Jt::SharedPtr<PVPolygon<T>>>;

/// Sorts loops that came up inside a region into it. `groups` holds the region alone, its boundary first;
/// loops become holes of it, and islands within those holes become new groups, with the holes of the region
/// that lie in them.
template <class T> bool pvNestLoops(const PVLoopGroup<T>& loops, std::vector<PVLoopGroup<T>>& groups);

/// Whether one loop lies inside the other. Vertices on the boundary, within 1e-6, decide nothing.
template <class T> bool pvLoopInsideLoop(const PVPolygon<T>* outer, const PVPolygon<T>* loop, bool& inside);
