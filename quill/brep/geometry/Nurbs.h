#pragma once

#include <quill/brep/Members.h>
#include <quill/brep/VorNURBSSurface.h>
#include <quill/brep/VorPoint.h>
#include <quill/brep/VorUVCurve.h>
#include <quill/brep/VorXYZCurve.h>
#include <quill/tarn/precise/JtBrepGeometry.h>

#include <string>
#include <vector>

// The host's curves and surfaces hold their data in core objects. One that was made with a bad count has
// none.

class _VorUVCurve : public VorUVCurve {
  public:
    _VorUVCurve(int degree, int numCtlPoints);
    explicit _VorUVCurve(const JtBrepNURBSUVCurve& from);

    Jt::SharedPtr<JtBrepNURBSUVCurve> core;
    VorCurveType kind = SPLINE;
};

class _VorXYZCurve : public VorXYZCurve {
  public:
    _VorXYZCurve(int degree, int numCtlPoints);
    explicit _VorXYZCurve(const JtBrepNURBSXYZCurve& from);

    Jt::SharedPtr<JtBrepNURBSXYZCurve> core;
    VorCurveType kind = SPLINE;
    int sense = 1;
};

class _VorNURBSSurface : public VorNURBSSurface {
  public:
    _VorNURBSSurface(int uDegree, int vDegree, int uNumPoints, int vNumPoints);
    explicit _VorNURBSSurface(const JtBrepNURBSSurface& from);

    Jt::SharedPtr<JtBrepNURBSSurface> core;
    VorSurfaceType kind = SCULPTURED;
    std::vector<double> pendingKnots[2]; ///< that came before the control points
    bool controlPointsSet = false;
};

QUILL_IMPL(VorUVCurve)
QUILL_IMPL(VorXYZCurve)
QUILL_IMPL(VorNURBSSurface)

namespace quill {

constexpr int highestDegree = 15;

/// A view of what was set so far; all 0 without a core object or a good degree.
struct CurveData {
    int degree = 0, count = 0, dimension = 0;
    const double *knots = nullptr, *points = nullptr;

    int numKnots() const { return degree + count + 1; }
    bool operator==(const CurveData&) const = default;
};
struct SurfaceData {
    int degree[2] = {0, 0}, count[2] = {0, 0}, dimension = 0;
    const double *knots[2] = {nullptr, nullptr}, *points = nullptr;

    int numKnots(int d) const { return degree[d] + count[d] + 1; }
    std::size_t numPoints() const { return std::size_t(count[0]) * std::size_t(count[1]); }
};
template <class Core> CurveData dataOf(const Jt::SharedPtr<Core>& core) {
    CurveData d;
    if (core) core->getInternals(d.degree, d.count, d.knots, d.points, d.dimension);
    return d;
}
SurfaceData dataOf(const Jt::SharedPtr<JtBrepNURBSSurface>& core);

// A core object of its own, for a B-rep: it runs as the curve's sense says. Null for null, and for data that
// are incomplete or not finite.
Jt::SharedPtr<JtBrepNURBSUVCurve> coreOf(const VorUVCurve* curve);
Jt::SharedPtr<JtBrepNURBSXYZCurve> coreOf(const VorXYZCurve* curve);
Jt::SharedPtr<JtBrepNURBSSurface> coreOf(const VorSurface* surface);

// The other way: a new object that nobody references. Null for null and for what the factory would refuse.
VorUVCurve* curveFrom(const JtBrepUVCurve* core);
VorXYZCurve* curveFrom(const JtBrepXYZCurve* core);
VorNURBSSurface* surfaceFrom(const JtBrepSurface* core);

/// The journal names the type UNKNOWN where it is a result, and only there.
template <class Type> struct TypeResult {
    Type type;
    friend JournalValue describeReturn(const TypeResult& result) {
        JournalValue value = describeEnumResult(enumText(result.type), result.type);
        if (result.type == Type::UNKNOWN) value.text = enumText(result.type).owner + std::string("::UNKNOWN");
        return value;
    }
};
template <class Self, class Type> Type answerType(const Self* self, Type type) {
    return answer(self, "type", TypeResult<Type>{type}).type;
}

JtVec3d positionOf(const VorPoint& point);
VorPoint* newPoint(const JtVec3d& position);

} // namespace quill
