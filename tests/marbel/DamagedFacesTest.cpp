/*
 * Meshes a sound can together with one face that can't be meshed, and checks that only this face
 * is given up. The tests differ just in how the face is damaged, by its rim or by its surface, and
 * hand it to one shared check. Both place it at z = 2, above the can.
 */
#include "Solids.h"

#include <vector>

namespace {

/// Geometry that passes every check of its numbers, but that no refinement could ever follow.
class DamagedFaces : public Solids {
  protected:
    void expectOnlyItFails(int damaged) {
        std::vector<int> faces = can();
        // The damaged face goes last, which is how the check below recognises it among the faces
        // of the kernel body.
        faces.push_back(damaged);
        const int made = prepared(body(faces, false));
        auto set = Jt::make<JtTriStripSet>();
        JtXTBrep::XtBrepTessError errors;
        // The call succeeds in spite of the failure, which is only listed in errors. The mesh has
        // no open side, so nothing half done is left of the damaged face.
        ASSERT_TRUE(holding({made})->getSingleShape({.chord = {true, 1e-3}}, set, errors));
        ASSERT_EQ(errors.size(), 1u);
        EXPECT_EQ(errors[0].entity, facesOf(made).back());
        EXPECT_EQ(errors[0].state, MB_NOT_TESSELLATED);
        EXPECT_EQ(Meshed(*set).open, 0);
    }
};

} // namespace

TEST_F(DamagedFaces, aRimThatWindsOverItselfIsGivenUp) {
    const int rim = edge(circle(2, 1));
    // The rim goes around its circle 2001 times instead of once.
    OK(MBL_EDGE_set_interval(rim, {0, 2001 * 2 * pi}));
    expectOnlyItFails(lid(2, rim, true));
}

TEST_F(DamagedFaces, aSurfaceWithControlPointsGoneAstrayIsGivenUp) {
    MBL_bsurf patch;
    patch.uDegree = patch.vDegree = patch.dimension = 3;
    patch.uNumCtlPts = patch.vNumCtlPts = 4;
    patch.uNumKnots = patch.vNumKnots = 2;
    patch.uKnots = patch.vKnots = {0, 1};
    patch.uKnotMult = patch.vKnotMult = {4, 4};
    for (double x : {0, 1, 2, 3})
        for (double y : {0, 1, 2, 3}) patch.ctlPts.insert(patch.ctlPts.end(), {x, y, 2});
    // Points are stored y first, so 5, 6 and 9 are inner points of the 4 by 4 net. One coordinate
    // of each goes to 1e7. The outer points stay, so the four edges still fit the patch exactly.
    for (int inner : {5 * 3, 6 * 3 + 1, 9 * 3 + 2}) patch.ctlPts[inner] = 1e7;
    const MBL_vector at[] = {{0, 0, 2}, {3, 0, 2}, {3, 3, 2}, {0, 3, 2}},
                     ways[] = {xAxis, yAxis, {-1, 0, 0}, {0, -1, 0}};
    std::vector<int> ends, loop;
    for (const MBL_vector& corner : at) ends.push_back(vertex(corner));
    for (int i = 0; i < 4; ++i)
        loop.push_back(edge(make(MBL_STORE_create_line, {at[i], ways[i]}), ends[i], ends[(i + 1) % 4]));
    expectOnlyItFails(face(make(MBL_STORE_create_bsurf, patch), true, {loop}));
}
