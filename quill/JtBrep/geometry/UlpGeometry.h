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

/// The box of all faces, cut to the neighbourhood of the edges: surfaces may reach far beyond their faces.
JtBox3f ulpBrepBox(const Jt::UlpBrep<float>* brep);

/// The box of faces, cut to within a hundred sizes of the box of their edges.
template <class T> JtBox3<T> cutToEdges(const JtBox3<T>& faces, const JtBox3<T>& edges);

/// Empty boxes stay empty.
JtBox3f toFloatBox(const JtBox3d& box);
