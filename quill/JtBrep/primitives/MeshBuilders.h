#pragma once

#include <quill/JtBrep/tessellation/JtParaXYZCurveTessellator.h>

#include <cstdint>
#include <span>
#include <vector>

// From the points of a primitive to triangle strips. Each builder appends its own copies of the points, and
// whole faces.

namespace Jt {

/// The faces of any number of primitives. Both lists of ends are running totals and never empty.
struct PrimTessMesh {
    std::vector<std::uint32_t> faceStripEnds{0};
    std::vector<std::uint32_t> stripIndexEnds{0};
    std::vector<std::uint32_t> indices;
    std::vector<JtVec3f> positions;
    std::vector<JtVec3f> normals;
    std::vector<std::uint8_t> vertexFlags; ///< 1 at the ends of edges

    std::uint32_t numVertices() const { return std::uint32_t(positions.size()); }
    void addVertex(const JtVec3d& position, const JtVec3d& normal, bool flag);
    void endStrip(std::size_t count) { stripIndexEnds.push_back(stripIndexEnds.back() + unsigned(count)); }
    void endFace(std::size_t strips) { faceStripEnds.push_back(faceStripEnds.back() + unsigned(strips)); }
};

/// Storage that one thread uses from primitive to primitive.
struct PrimTessWorkspace {
    JtParaXYZCurveTessellator<double> sampler;
    bool reverseFaces = false; ///< turns an area over
    std::vector<JtVec3d> scratchPoints, scratchNormals;

    void clear();
    void add(const JtVec3d& point, const JtVec3d& normal);
};

/// The segments that an arc needs, at most 4096; 0 for one without sweep.
unsigned rawArcSegmentCount(double chordTol, double angleTol, double radius, double sweep);
/// The same as 3, 6, 12 or 24, so that the circles of neighbouring primitives line up.
unsigned arcSegmentCount(double chordTol, double angleTol, double radius, double sweep);
/// Cosine and sine at the ends of the raw segments of an arc.
std::vector<JtVec2d> arcAngleTable(double start, double end, double chordTol, double angleTol, double radius);
/// Cosine and sine at the corners of a full circle, counter-clockwise from 0.
std::span<const JtVec2d> circleAngleTable(double chordTol, double angleTol, double radius);

// Points lie row by row. Flat faces take the last point of each row of `stride`; the reversed ones take the
// first, and are wound the other way.
using PrimPoints = std::span<const JtVec3d>;

/// A convex polygon.
void appendCapStrip(unsigned stride, PrimPoints points, const JtVec3d& normal, PrimTessMesh& mesh);
void appendCapStripReversed(unsigned stride, PrimPoints points, const JtVec3d& normal, PrimTessMesh& mesh);
/// What lies between two rings, the outer one first.
void appendAnnulusStrip(unsigned stride, PrimPoints points, const JtVec3d& normal, PrimTessMesh& mesh);
void appendAnnulusStripReversed(unsigned stride, PrimPoints points, const JtVec3d& normal,
                                PrimTessMesh& mesh);
/// A grid with a strip for each two columns. When it is closed, the last row meets the first.
void appendWallStrips(unsigned columns, PrimPoints points, PrimPoints normals, bool closed,
                      PrimTessMesh& mesh);
/// Two closed grids of one size; the second one faces inwards.
void appendPipeWallStrips(unsigned columns, PrimPoints points, PrimPoints normals, PrimTessMesh& mesh);

} // namespace Jt
