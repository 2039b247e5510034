#pragma once

#include <quill/JtBrep/tessellation/JtParaTessCntxThread.h>

/// Triangulates one simple polygon with regard to the surface that its vertices lie on, and flushes the
/// strips to the context. Flat polygons that want no such care are served quicker by pvMonotoneTriangulate().
///
/// `context.edgeInfo` holds all edges of the polygon. `mode` 1 leaves out vertices on straight stretches. The
/// params should fill about the unit square: points nearer than 1e-6 count as one, lines nearer than 0.01 as
/// the same. False when the triangles don't fill the polygon, which happens when it crosses itself.
template <class T>
bool pvpolygonTriangulate(const PVPolygon<T>& polygon, JtParaTessCntxThread& context, int mode);

/// Joins the holes, which run clockwise, to the first contour, which runs counter-clockwise, by bridges that
/// cross nothing, and triangulates the result. A hole that no bridge reaches is left out.
template <class T>
bool pvTriangulateContours(const std::vector<Jt::SharedPtr<PVPolygon<T>>>& contours,
                           JtParaTessCntxThread& context, const PVPgonEdgeErrFtor<T>* edgeError = nullptr);

/// Gives every marked vertex of a closed polygon its distance to the nearest unmarked one, in the low seven
/// bits of its mark. Returns the longest.
int pvFindFlagRun(std::uint8_t* marks, int count);
