#pragma once

#include <quill/JtBrep/geometry/Curves.h>
#include <quill/JtBrep/primitives/AecPrimitive.h>

#include <span>
#include <vector>

namespace Jt {

using PrimCurve = SharedPtr<UVCurve<double>>;
using PrimCurveList = std::vector<PrimCurve>; ///< each starts where the one before it ends

/// The cross-section of a primitive. Its curves are numbered through all lists.
struct PrimLoopList {
    std::vector<PrimCurveList> curveLists; ///< the boundary and then the holes, or one open profile
    bool isArea = false;
    PrimFrame planeFrame; ///< inside the placement of the primitive

    unsigned numCurves() const;
    struct Place {
        unsigned list, index;
    };
    // Both raise for a curve that isn't there.
    Place locateCurve(unsigned number) const;
    unsigned curveGlobalIndex(unsigned list, unsigned index) const;
    const PrimCurve& curve(unsigned number) const;

    bool operator==(const PrimLoopList&) const = default;
};

/// How far points may lie apart and still be one, for a chain in that box: the rounding of its coordinates.
double boxTolerance(const JtBox3d& box);
bool pointsCoincide(const JtVec2d& a, const JtVec2d& b, double tolerance);
JtBox3d uvCurveBox3(const UVCurve<double>& curve); ///< in the plane z = 0; of an arc that of its circle

bool isConnectedCurveList(const PrimCurveList& curves, bool closed);
bool isValidLoopList(const PrimLoopList& loops); ///< closed loops, or one profile that isn't closed

/// The samples of a list. Each curve has both its ends, so that the points between two come twice.
struct SampledLoop {
    std::vector<JtVec2d> points, tangents;
    std::vector<unsigned> curveStarts; ///< and the end of the last one
};
SampledLoop sampleLoop(double chordTol, double angleTol, PrimTessWorkspace& workspace,
                       const PrimCurveList& curves);
std::vector<SampledLoop> sampleLoops(const PrimLoopList& loops, double chordTol, double angleTol,
                                     PrimTessWorkspace& workspace);
double polygonSignedArea(std::span<const JtVec2d> points); ///< positive when they run clockwise

// The section as part of a B-rep, laid into a plane

SharedPtr<Surface<double>> capPlane(const PrimLoopList& loops, const PrimFrame& plane, bool reverse);
SharedPtr<XYZCurve<double>> profileEdgeCurve(const UVCurve<double>& curve, const PrimFrame& plane);
/// A copy that runs backwards, for the plane when it is turned over.
PrimCurve reversedCapCurve(const PrimCurve& curve);

} // namespace Jt
