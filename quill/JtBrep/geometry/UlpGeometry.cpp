/*
 * Copies light geometry, lifts curves from a parameter plane into space and works out the box of a
 * whole brep. The box is made in two halves: ulpBrepBox gathers what the faces cover and what the
 * edges cover, and cutToEdges then joins the two. Nothing is kept between calls, and the box
 * functions raise when a face or an edge has no geometry.
 */
#include <quill/JtBrep/geometry/UlpGeometry.h>

#include <quill/JtBrep/geometry/AnalyticSurfaces.h>
#include <quill/JtBrep/geometry/Boxes.h>
#include <quill/JtBrep/geometry/SPXYZCurve.h>

using namespace Jt;

namespace {

template <class S> SharedPtr<S> copyOf(const SharedPtr<S>& source) {
    if (!source) makeStdException(JtREPORT);
    SharedPtr<S> copy = source.clone();
    if (copy) copy->normalize();
    return copy;
}

} // namespace

SharedPtr<Surface<float>> cloneSurface(const SharedPtr<Surface<float>>& surface) { return copyOf(surface); }
SharedPtr<UVCurve<float>> cloneUVCurve(const SharedPtr<UVCurve<float>>& curve) { return copyOf(curve); }
SharedPtr<XYZCurve<float>> cloneXYZCurve(const SharedPtr<XYZCurve<float>>& curve) { return copyOf(curve); }

SharedPtr<XYZCurve<float>> uvCurveToXYZCurve(const SharedPtr<Surface<float>>& surface,
                                             const SharedPtr<UVCurve<float>>& curve) {
    const SharedPtr<UVCircle<float>> circle = as<UVCircle<float>>(curve);
    if (!circle) return make<SPXYZCurve<float>>(surface, curve);

    const SharedPtr<Plane<float>> plane = as<Plane<float>>(surface);
    float range[2];
    circle->getParamRange(range);
    // The arc below takes its first direction from parameter 0, so a range that starts elsewhere
    // is refused, as is a circle on anything but a plane.
    if (!plane || range[0] != 0) throwStdException(JtSTATE);
    JtVec2f startUV;
    JtVec3f centre, start;
    circle->evaluate(0, startUV);
    plane->evaluate(circle->center, centre);
    plane->evaluate(startUV, start);
    // The sign of the axis carries the sense of turning, so the end is the bare size of the range:
    // 0 to -2 gives an arc from 0 to 2.
    auto arc = make<XYZCircle<float>>(start - centre, circle->winding ? plane->axis : -plane->axis, centre,
                                      circle->radius, 0.f, std::abs(range[1]));
    arc->normalize();
    return arc;
}

float polygonArea(const JtVec<JtVec2f>& loop) {
    float sum = 0;
    for (std::size_t i = 0, n = loop.size(); i < n; ++i) {
        // The first step comes from the last point, which closes the loop. The clockwise square
        // (0,0), (0,1), (1,1), (1,0) adds 0, 0, 1 and 1 and has the area 1.
        const JtVec2f &from = loop[i > 0 ? i - 1 : n - 1], &to = loop[i];
        sum += from[1] * to[0] - from[0] * to[1];
    }
    return sum / 2;
}

JtBox3f boxInsideFace(const UlpBrep<float>& brep, std::uint32_t face) {
    const Surface<float>* const surface = brep.faceSurface(face);
    if (!surface) throwStdException(JtSTATE);
    const std::uint32_t first = brep.loopCoedges[brep.faceLoops[face]],
                        last = brep.loopCoedges[brep.faceLoops[face + 1]];
    const UVBox<float> range = surface->paramRange();
    if (first == last) return quill::boxOf(*surface, range);
    if (quill::isRuled(*surface)) return {};
    // Stays invalid when no coedge has a curve in the parameter plane; the whole range of the
    // surface is then used.
    UVBox<float> part;
    for (std::uint32_t c = first; c < last; ++c)
        if (const UVCurve<float>* const curve = brep.coedgeUVCurve(c)) {
            UVBox<float> box;
            curve->getBBox(box.min, box.max);
            part.extend(box);
        }
    return quill::boxOf(*surface,
                        part.valid() ? UVBox<float>(range.clamp(part.min), range.clamp(part.max)) : range);
}

JtBox3f boxOfEdge(const UlpBrep<float>& brep, std::uint32_t edge) {
    const XYZCurve<float>* const curve = brep.edgeXYZCurve(edge);
    if (!curve) throwStdException(JtSTATE);
    return quill::boxOf(*curve);
}

JtBox3f ulpBrepBox(const UlpBrep<float>* brep) {
    if (!brep) throwStdException(JtARGUMENT);
    JtBox3f faces, edges;
    for (std::uint32_t f = 0; f < brep->numFaces(); ++f) faces.extend(boxInsideFace(*brep, f));
    for (std::uint32_t e = 0; e < brep->numEdges(); ++e) edges.extend(boxOfEdge(*brep, e));
    return cutToEdges(faces, edges);
}

template <class T> JtBox3<T> cutToEdges(const JtBox3<T>& faces, const JtBox3<T>& edges) {
    const T reach = 100 * edges.diagonal();
    // Edges without extent give no measure for a cut. The negated test also catches a size that is
    // no number.
    if (!(reach > 0) || !faces.valid()) return faces.valid() ? faces : edges;
    JtBox3<T> all = edges;
    for (int k = 0; k < 3; ++k) {
        // With edges from 0 and a diagonal of 2, reach is 200: a face minimum of -1000 becomes
        // -200, and one of 0.5 becomes 0, so the edges stay inside.
        all.min[k] = std::clamp(faces.min[k], edges.min[k] - reach, edges.min[k]);
        all.max[k] = std::clamp(faces.max[k], edges.max[k], edges.max[k] + reach);
    }
    return all;
}
template JtBox3f cutToEdges(const JtBox3f&, const JtBox3f&);
template JtBox3d cutToEdges(const JtBox3d&, const JtBox3d&);

JtBox3f toFloatBox(const JtBox3d& box) {
    JtBox3f out;
    if (box.valid()) {
        out.min = JtVec3f(box.min);
        out.max = JtVec3f(box.max);
    }
    return out;
}
