/*
 * Gives the analytic curve classes their type and their data. An Arc carries a host's arguments as
 * plain pointers; _VorArc turns them into references on the points and a copy of the normal, and
 * circles and ellipses share it as a second base. Parabolas and hyperbolas get nothing but a type.
 */
#pragma once

#include <quill/brep/VorCircleCurve.h>
#include <quill/brep/VorEllipseCurve.h>
#include <quill/brep/VorHyperbolaCurve.h>
#include <quill/brep/VorLineCurve.h>
#include <quill/brep/VorParabolaCurve.h>
#include <quill/brep/geometry/Nurbs.h>

namespace quill {

/// A curve starts with the type of its class.
template <class Public, VorCurve::VorCurveType own> class AnalyticCurveOf : public Public {
  public:
    // Set in the body because _type belongs to a base class, and through this-> because that base
    // is a template parameter.
    AnalyticCurveOf() { this->_type = own; }
};

/// What a host gives for a circle or an ellipse; any of it may be missing.
struct Arc {
    // Borrowed: an Arc holds no references, so the points and the normal must live until a curve
    // has been made from them.
    VorPoint *start, *end, *centre;
    const double* normal;

    bool isCircle() const;
    bool isEllipse(double majorRadius, double minorRadius, const double* majorAxis) const;
};

} // namespace quill

class _VorLineCurve : public quill::AnalyticCurveOf<VorLineCurve, VorCurve::STRAIGHT> {
  public:
    _VorLineCurve(VorPoint* start_, VorPoint* end_) : start(start_), end(end_) {}
    const VorEntityPtr<VorPoint> start, end;
};

struct _VorArc {
    explicit _VorArc(const quill::Arc& arc)
        : start(arc.start), end(arc.end), centre(arc.centre), normal(JtVec3d::from(arc.normal)) {}
    const VorEntityPtr<VorPoint> start, end, centre;
    JtVec3d normal;
};

class _VorCircleCurve : public quill::AnalyticCurveOf<VorCircleCurve, VorCurve::CIRCULAR_ARC>,
                        public _VorArc {
  public:
    using _VorArc::_VorArc;
};

class _VorEllipseCurve : public quill::AnalyticCurveOf<VorEllipseCurve, VorCurve::ELLIPTIC_ARC>,
                         public _VorArc {
  public:
    _VorEllipseCurve(const quill::Arc& arc, double major, double minor, const double* axis)
        : _VorArc(arc), majorRadius(major), minorRadius(minor), majorAxis(JtVec3d::from(axis)) {}
    // Like the points, the radii are fixed once the curve is made; the two direction vectors stay
    // writable.
    const double majorRadius, minorRadius;
    JtVec3d majorAxis;
};

using _VorParabolaCurve = quill::AnalyticCurveOf<VorParabolaCurve, VorCurve::PARABOLIC_ARC>;
using _VorHyperbolaCurve = quill::AnalyticCurveOf<VorHyperbolaCurve, VorCurve::HYPERBOLIC_ARC>;

QUILL_IMPL(VorLineCurve)
QUILL_IMPL(VorCircleCurve)
QUILL_IMPL(VorEllipseCurve)
