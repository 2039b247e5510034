#pragma once

#include <quill/tarn/graph/Shapes.h>

/// Makes triangles of planar polygons. They are wound as the polygons are.
class JtPolygonTessellator : public Jt::RefCounted {
  public:
    /// A strip set over the vertex records of the polygons; null when there is nothing to show.
    Jt::SharedPtr<JtTriStripSet> tessellate(const JtPolygonSet& polygons) const;

    /// Adds one polygon, the first contour, without the holes that the others cut into it. Each contour has
    /// its own arrays: 3 floats a vertex, normal and colour, 2 a texture coordinate. What the mesh doesn't
    /// store may be null.
    bool tessellate(JtTopoMesh& mesh, unsigned faceGroup, int contours, const int* counts,
                    const float* const* vertices, const float* const* normals, const float* const* colors,
                    const float* const* textures, int = 0) const;
};
