/*
 * Builders and readers that the mesh tests share. A mesh starts as a pool of records, gets its
 * primitives as lists of indices into that pool, and is read back as indices, positions or
 * triangles in a normal form that can be compared. Failed builds are reported through gtest
 * expectations, so the caller still gets a mesh.
 */
#pragma once

#include <quill/tarn/mesh/JtTopoMesh.h>

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <vector>

namespace meshes {

using Indices = std::vector<unsigned>;
using Triangle = std::array<unsigned, 3>;
constexpr std::uint64_t coords = Jt::Bindings::tCoords, normals = Jt::Bindings::tNormals;

inline Jt::SharedPtr<JtTopoMesh> make(const std::vector<JtVec3f>& points, std::uint64_t bindings = coords) {
    const auto mesh = Jt::make<JtTopoMesh>(bindings);
    unsigned first;
    // The points are handed over as one run of floats, which needs JtVec3f to be three floats
    // without padding.
    EXPECT_TRUE(mesh->vtxRecPool()->addVtxRecords(unsigned(points.size()), first, points.data()->data()));
    return mesh;
}

inline bool add(JtTopoMesh& mesh, unsigned group, const Indices& indices) {
    // One primitive takes two starts: where it begins and where it ends.
    const unsigned starts[] = {0, unsigned(indices.size())};
    return mesh.addPrimitives(group, 1, starts, indices.data());
}

/// n by n squares in the plane, a strip a row; row r belongs to group r / rowsInGroup.
inline Jt::SharedPtr<JtTopoMesh> grid(unsigned n, unsigned rowsInGroup = 1) {
    std::vector<JtVec3f> points;
    for (unsigned y = 0; y <= n; ++y)
        for (unsigned x = 0; x <= n; ++x) points.push_back({x, y, 0});
    const auto mesh = make(points);
    for (unsigned y = 0; y < n; ++y) {
        Indices strip;
        // Record y * (n + 1) + x lies at (x, y). Taking the upper record first makes the triangles
        // face +z: for n = 1 the strip is 2, 0, 3, 1.
        for (unsigned x = 0; x <= n; ++x) strip.insert(strip.end(), {(y + 1) * (n + 1) + x, y * (n + 1) + x});
        EXPECT_TRUE(add(*mesh, y / rowsInGroup, strip));
    }
    return mesh;
}

inline Indices indicesOf(const JtTopoMesh& mesh, unsigned prim) {
    const auto indices = mesh.primIndices(prim);
    return {indices.begin(), indices.end()};
}

/// The triangles of a group, each from its lowest record on, in order.
inline std::vector<Triangle> triangles(const JtTopoMesh& mesh, unsigned group) {
    Jt::Array<unsigned> flat;
    mesh.appendTriangles(mesh.faceGroupStart(group), mesh.numPrims(group), flat);
    std::vector<Triangle> all;
    for (std::size_t i = 0; i < flat.size(); i += 3) {
        Triangle t{flat[i], flat[i + 1], flat[i + 2]};
        // Rotating keeps the winding: 5, 2, 3 becomes 2, 3, 5, while its mirror image 5, 3, 2
        // becomes 2, 5, 3 and stays different.
        std::rotate(t.begin(), std::min_element(t.begin(), t.end()), t.end());
        all.push_back(t);
    }
    std::sort(all.begin(), all.end());
    return all;
}

inline JtVec3f position(const JtTopoMesh& mesh, unsigned record) {
    return JtVec3f::from(mesh.vtxRecPool()->getVtxRecord(record).coords);
}

} // namespace meshes
