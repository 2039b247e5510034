#pragma once

#include <quill/JtBrep/geometry/Curves.h>
#include <quill/JtBrep/geometry/Surface.h>

// Boxes of the pieces of curves and surfaces that a body uses, which may be a small part of them.

namespace quill {

template <class T> Jt::UVBox<T> boxOf(const Jt::UVCurve<T>& curve, T from, T to);
template <class T> JtBox3<T> boxOf(const Jt::XYZCurve<T>& curve, T from, T to);
template <class T> JtBox3<T> boxOf(const Jt::XYZCurve<T>& curve); ///< over its whole range
template <class T> JtBox3<T> boxOf(const Jt::Surface<T>& surface, const Jt::UVBox<T>& part);

/// Whether straight lines side by side make up the surface. A face of it reaches no farther than its edges.
template <class T> bool isRuled(const Jt::Surface<T>& surface);

} // namespace quill
