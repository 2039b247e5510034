/*
 * Joins the public curve classes to their data and their conversion to core curves. Each concrete
 * class derives from its public class and from _VorAdvPrimCurve, and its part() leads from the
 * first to the second, so that code with only a public reference reaches toCoreCurve through of.
 */
#pragma once

#include <quill/JtBrep/primitives/PrimLoopList.h>
#include <quill/advprim/VorAdvPrimCircle.h>
#include <quill/advprim/VorAdvPrimLine.h>
#include <quill/advprim/VorAdvPrimNURBSCurve.h>
#include <quill/core/VorEntityPtr.h>

#include <vector>

class _VorAdvPrimCurve {
  public:
    static const _VorAdvPrimCurve& of(const VorAdvPrimCurve& curve) { return *curve.part(); }

    /// A new one each time; null when the data describe no curve. One that isn't null has end points.
    virtual Jt::PrimCurve toCoreCurve() const = 0;
    static VorEntityPtr<VorAdvPrimCurve>
    fromCoreCurve(const Jt::UVCurve<double>& core); ///< null for other kinds

  protected:
    // Protected and not virtual: a curve can't be deleted through this base.
    ~_VorAdvPrimCurve() = default;
};

class _VorAdvPrimLine final : public VorAdvPrimLine, public _VorAdvPrimCurve {
  public:
    _VorAdvPrimLine(const JtVec2d& start, const JtVec2d& end) : startPt(start), endPt(end) {}
    Jt::PrimCurve toCoreCurve() const override;

    JtVec2d startPt, endPt;

  private:
    // Takes the const off because part() is a const method with a mutable result; of puts it back
    // on for its callers.
    _VorAdvPrimCurve* part() const override { return const_cast<_VorAdvPrimLine*>(this); }
};

class _VorAdvPrimCircle final : public VorAdvPrimCircle, public _VorAdvPrimCurve {
  public:
    _VorAdvPrimCircle(const JtVec2d& center_, const JtVec2d& start, double angle_)
        : center(center_), startPt(start), angle(angle_) {}
    Jt::PrimCurve toCoreCurve() const override;

    JtVec2d center, startPt;
    double angle;

  private:
    _VorAdvPrimCurve* part() const override { return const_cast<_VorAdvPrimCircle*>(this); }
};

class _VorAdvPrimNURBSCurve final : public VorAdvPrimNURBSCurve, public _VorAdvPrimCurve {
  public:
    _VorAdvPrimNURBSCurve(int degree, int numCtlPoints); ///< warns of bad ones, and takes 0 for both
    Jt::PrimCurve toCoreCurve() const override;
    // Degree 3 with 4 control points needs 3 + 4 + 1 = 8 knots. It follows from the two counts,
    // whether or not knots has been filled.
    int numKnots() const { return degree + numCtlPoints + 1; }

    int degree = 0, numCtlPoints = 0, nCoordsPerPoint = 0;
    std::vector<double> knots, ctlPoints; ///< empty until they are set

  private:
    _VorAdvPrimCurve* part() const override { return const_cast<_VorAdvPrimNURBSCurve*>(this); }
};
