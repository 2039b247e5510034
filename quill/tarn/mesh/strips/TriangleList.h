#pragma once

#include <quill/tarn/mesh/JtTopoMesh.h>

namespace Jt {

/// The triangles of a strip mesh one by one, in the order of its face groups.
struct TriangleList {
    Array<unsigned> corners; ///< vertex records, three a triangle
    Array<FaceGroup> groups; ///< with the first triangle of each
    unsigned numFaceGroups = 0;

    TriangleList() = default;
    explicit TriangleList(const JtTopoMesh& mesh); ///< without triangles that have a record twice

    std::size_t size() const { return corners.size() / 3; }
    /// Triangles come sorted by group.
    void add(unsigned group, unsigned a, unsigned b, unsigned c);
    PrimArrays prims() const; ///< a strip for each triangle
};

} // namespace Jt
