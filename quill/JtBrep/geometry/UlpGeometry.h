#pragma once

#include <quill/JtBrep/UlpBrep.h>

// Copies and conversions of light precise geometry.

/// A copy of its own with unit directions. Null, which is reported, for null.
Jt::SharedPtr<Jt::Surface<float>> cloneSurface(const Jt::SharedPtr<Jt::Surface<float>>& surface);
Jt::SharedPtr<Jt::UVCurve<float>> cloneUVCurve(const Jt::SharedPtr<Jt::UVCurve<float>>& curve);
Jt::SharedPtr<Jt::XYZCurve<float>> cloneXYZCurve(const Jt::SharedPtr<Jt::XYZCurve<float>>& curve);

/// The curve in space that a curve in the parameter plane of a surface stands for. A circle must lie on a
/// plane.
Jt::SharedPtr<Jt::XYZCurve<float>> uvCurveToXYZCurve(const Jt::SharedPtr<Jt::Surface<float>>& surface,
                                                     const Jt::SharedPtr<Jt::UVCurve<float>>& curve);

/// Half the sum of the cross products along the loop: positive for clockwise order.
float polygonArea(const JtVec<JtVec2f>& loop);

/// The box of all faces: of what they cover of their surfaces. Raises when one has no geometry.
JtBox3f ulpBrepBox(const Jt::UlpBrep<float>* brep);
/// Those it is made of. A face has none when it reaches no farther than its edges.
JtBox3f boxInsideFace(const Jt::UlpBrep<float>& brep, std::uint32_t face);
JtBox3f boxOfEdge(const Jt::UlpBrep<float>& brep, std::uint32_t edge);

/// The box of edges and of what lies between them. That is cut to within a hundred sizes of the edges: with
/// one control point astray, a surface goes anywhere.
template <class T> JtBox3<T> cutToEdges(const JtBox3<T>& faces, const JtBox3<T>& edges);

/// Empty boxes stay empty.
JtBox3f toFloatBox(const JtBox3d& box);
