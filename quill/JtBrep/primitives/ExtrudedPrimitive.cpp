/*
 * Sweeps a section of curve loops along a straight path, with each wall, track and mesh row
 * running from the section's plane to its copy at the path's end.
 */
#include <quill/JtBrep/primitives/LoopPrimitives.h>

#include <quill/JtBrep/geometry/AnalyticCurves.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>
#include <quill/JtBrep/primitives/MeshBuilders.h>

namespace Jt {

using Extruded = ExtrudedPrimitive<double>;

bool Extruded::isEqual(const AecPrimitive& other) const {
    // Raises for another kind, so the cast below is reached only with an extrusion.
    if (!hasSameSection(other)) return false;
    const auto& twin = static_cast<const Extruded&>(other);
    return path == twin.path && capped == twin.capped;
}

JtBox3d Extruded::boundingBox() const {
    JtBox3d box;
    for (const JtVec3d& corner : outlineCorners()) {
        box.extend(placementFrame.point(corner));
        box.extend(placementFrame.point(corner + path));
    }
    return box;
}

PrimFrame Extruded::endPlane() const {
    const PrimFrame& plane = loops.planeFrame;
    return {plane.xAxis, plane.zAxis, plane.origin + path};
}

SharedPtr<Surface<double>> Extruded::wallSurface(SharedPtr<XYZCurve<double>> curve) const {
    return make<SweptSurface<double>>(std::move(curve), unit(path), extent());
}

SharedPtr<XYZCurve<double>> Extruded::track(const JtVec3d& point) const {
    return make<XYZLine<double>>(point, unit(path), 0.0, extent());
}

SweptPrimitive::Course Extruded::planCourse(const std::vector<SampledLoop>&, double, double) const {
    Course course;
    // A plane normal of (0, 0, 1) and a path of (0, 0, -2) give -2, hence backwards.
    course.backwards = dot(loops.planeFrame.zAxis, path) < 0;
    return course;
}

void Extruded::addRow(const Course&, const Sample& sample, PrimTessWorkspace& workspace) const {
    // Tangent (1, 0, 0) and path (0, 0, 2) give (0, -1, 0); the opposite path flips the normal.
    const JtVec3d normal = unit(cross(sample.tangent, path));
    workspace.add(sample.point, normal);
    workspace.add(sample.point + path, normal);
}

} // namespace Jt
