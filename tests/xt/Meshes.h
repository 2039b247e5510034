/*
 * Helpers that tessellate XT bodies and measure the triangles. tessellated() turns a body into a
 * list of shapes, meshOf() reaches the mesh inside one of them, and volumeOf() and faceGroupsOf()
 * read from that mesh.
 */
#pragma once

#include "XT.h"

#include <quill/shapes/_VorShape.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

inline Ptr<VorTessParams> tolerances(double chord, double angle = 0.5) {
    // The zeros given here are placeholders for the values that are then set by name.
    Ptr<VorTessParams> params = VorEntityFactory::createTessParams(0, 0, 0, 0, 0, 0, 0, 0, "");
    params->setParameter(VorTessParams::VorTESSELLATION_RELATIVE_CHORDAL, 0);
    params->setParameter(VorTessParams::VorTESSELLATION_CHORDAL, chord);
    params->setParameter(VorTessParams::VorTESSELLATION_ANGULAR, angle);
    return params;
}

inline Jt::SharedPtr<JtTopoMesh> meshOf(VorEntity* shape) {
    // The cast is unchecked, so the entity must be a shape.
    return _VorShape::cast(static_cast<VorShape*>(shape))->topoMesh();
}

inline JtVec3d placeOf(const JtTopoMesh& mesh, unsigned record) {
    // Coordinates lie three to a record, so record 2 starts at number 6. Widening before the
    // multiplication keeps a large record number from wrapping.
    return JtVec3d(JtVec3f::from(&mesh.vtxRecPool()->arrays().coords[3 * std::size_t(record)]));
}

/// Of the triangles of all these shapes, which must close up.
inline double volumeOf(const VorEntityList& shapes) {
    // Sums the signed volumes of the tetrahedra between the origin and each triangle. The triangle
    // (1,0,0), (0,1,0), (0,0,1) adds 1/6. What lies outside cancels on a closed surface, wherever
    // the origin is.
    double volume = 0;
    for (int i = 0; i < shapes.length(); ++i) {
        const auto mesh = meshOf(shapes[i]);
        Jt::Array<unsigned> corners;
        mesh->appendTriangles(0, mesh->numPrims(), corners);
        for (std::size_t c = 0; c < corners.size(); c += 3)
            volume += dot(placeOf(*mesh, corners[c]),
                          cross(placeOf(*mesh, corners[c + 1]), placeOf(*mesh, corners[c + 2]))) /
                      6;
    }
    return volume;
}

inline std::vector<unsigned> faceGroupsOf(VorEntity* shape) {
    std::vector<unsigned> numbers;
    for (const Jt::FaceGroup& group : meshOf(shape)->faceGroups()) numbers.push_back(group.number);
    return numbers;
}

inline Ptr<VorEntityList> tessellated(VorXTBody* body, double chord = 0.01) {
    VorEntityList* shapes = nullptr;
    // A failure is recorded without ending the test, so the list may then be null.
    EXPECT_TRUE(body->tessellate(tolerances(chord), shapes));
    return shapes;
}

inline Ptr<VorPart> partWith(VorXTBody* body, VorUnits units = VorMETERS) {
    Ptr<VorPart> part = VorEntityFactory::createPart("part", 1);
    // The units come before the body, because addBody refuses one when the part's units differ
    // from the session's.
    part->setUnits(units);
    if (body) part->addBody(body, Checked());
    return part;
}
