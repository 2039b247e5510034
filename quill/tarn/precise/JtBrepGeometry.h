/*
 * Wraps shared curve and surface geometry for a B-rep to hold, ask and change. Questions go
 * through held(), which raises when there is no geometry; changes go through own(), which first
 * clones geometry that others also hold. The guarded operations run either inside guarded(), which
 * turns the library's exceptions into false. JtBrepNurbs narrows a wrapper to one class of data,
 * and its casts rely on setUlpGeometry letting in no other.
 */
#pragma once

#include <quill/JtBrep/geometry/NURBSSurface.h>

/// What a B-rep holds its curves and surfaces in. Copies share the geometry until one of them changes it.
///
/// An operation that answers a bool is that of the geometry, guarded: false, with the error state set, where
/// that one raises.
template <class Geometry> class JtBrepGeometry : public JtBase {
  public:
    // The pointer counts as a holder: while it is kept, a change through the wrapper goes to a
    // clone, and the pointer still shows the old state.
    Jt::SharedPtr<const Geometry> ulpGeometry() const { return _geometry; }
    // Takes the object itself, without a copy. Null is accepted, and held() raises from then on.
    virtual void setUlpGeometry(Jt::SharedPtr<Geometry> geometry) { _geometry = std::move(geometry); }

    // This and print are not guarded, so they raise without geometry.
    double tolerance() const { return held().tolerance(); }
    void print(std::FILE* out) const { held().print(out); }
    /// Raises for null.
    bool isEqual(const Jt::SharedPtr<JtBrepGeometry>& other, double tolerance) const
        requires(!std::derived_from<Geometry, Jt::UVCurveBase>)
    {
        if (!other) Jt::throwStdException(JtSTATE);
        return held().isEqual(other->_geometry, tolerance);
    }

// The object expression stands inside the lambda, so missing geometry also ends as false. Being
// templates, these members are instantiated only when called, and a geometry class need not have
// every operation. The last argument is empty for those that change something.
#define TARN_GUARDED(operation, object, constness)                                                           \
    template <class... A> bool operation(A&&... arguments) constness {                                       \
        return this->guarded([&] { object.operation(std::forward<A>(arguments)...); });                      \
    }
// Asking uses held(), so it never clones.
#define TARN_ASK(operation) TARN_GUARDED(operation, this->held(), const)
    TARN_ASK(getGrevilleParams)
    TARN_ASK(getParamRange)
    TARN_ASK(getBBox)
    TARN_ASK(evaluate)
    TARN_ASK(evaluateDerivatives)
    TARN_ASK(closestParameter)
    TARN_ASK(distance)

  protected:
    const Geometry& held() const {
        if (!_geometry) Jt::throwStdException(JtSTATE);
        return *_geometry;
    }
    // Call it anew for each change: a reference kept while the wrapper is copied would alter the
    // copy too.
    Geometry& own() { ///< for a change
        // held() comes first, so null raises before there is anything to clone. A count of 1 means
        // that this wrapper is the sole holder.
        if (held().refCount() > 1) _geometry = _geometry.clone();
        return *_geometry;
    }
    template <class F> static bool guarded(F&& work) {
        try {
            work();
            return true;
        } catch (const Jt::StdException& e) {
            // Passes code and place on to the error state. Exceptions of other kinds go through to
            // the caller.
            Jt::throwStdError(e.code(), e.where());
            return false;
        }
    }

  private:
    Jt::SharedPtr<Geometry> _geometry;
};

class JtBrepSurface : public JtBrepGeometry<Jt::Surface<double>> {
  public:
    JT_TYPE(JtBrepSurface, JtBase)
    TARN_ASK(getNormalBox)
    TARN_ASK(evaluateTangentsNormal)
    TARN_ASK(evaluateTangents)
    TARN_ASK(evaluateNormal)
    TARN_ASK(evaluateGrid)
    TARN_ASK(invert)
    TARN_ASK(initParamGrid)
    void translateAndScale(const JtVec3d& offset, double scale) { own().translateAndScale(offset, scale); }
};

// reverse and scale are not guarded: they raise without geometry, where the questions answer
// false.
class JtBrepUVCurve : public JtBrepGeometry<Jt::UVCurve<double>> {
  public:
    JT_TYPE(JtBrepUVCurve, JtBase)
    TARN_ASK(getTangentBox)
    TARN_ASK(getEndPoints)
    void reverse() { own().reverse(); }
    void scale(const JtVec2d& factors) { own().scale(factors); }
};

// setEndPoints asks own() first, so shared geometry is cloned even when the operation then fails.
class JtBrepXYZCurve : public JtBrepGeometry<Jt::XYZCurve<double>> {
  public:
    JT_TYPE(JtBrepXYZCurve, JtBase)
    TARN_ASK(getNormalBox)
    TARN_ASK(getEndPoints)
    TARN_ASK(tessellate)
    TARN_GUARDED(setEndPoints, own(), )
    void translateAndScale(const JtVec3d& offset, double scale) { own().translateAndScale(offset, scale); }
};

/// One that holds NURBS data and nothing else; it starts with empty ones.
template <class Base, class Nurbs> class JtBrepNurbs : public Base {
  public:
    using Data = Nurbs;
    using Geometry = std::remove_const_t<typename decltype(Base().ulpGeometry())::element_type>;

    // An empty object rather than null, so that the setters below have something to fill.
    JtBrepNurbs() { Base::setUlpGeometry(Jt::make<Nurbs>()); }
    explicit JtBrepNurbs(Jt::SharedPtr<Nurbs> nurbs) { Base::setUlpGeometry(std::move(nurbs)); }
    // Geometry of another class becomes null here instead of being refused; later questions then
    // fail.
    void setUlpGeometry(Jt::SharedPtr<Geometry> geometry) override {
        Base::setUlpGeometry(Jt::as<Nurbs>(geometry));
    }

    // The static cast holds because both constructors and the setter store this class or null.
    const Nurbs& nurbs() const { return static_cast<const Nurbs&>(this->held()); } ///< raises without
    TARN_GUARDED(getInternals, nurbs(), const)
    TARN_GUARDED(setDegreeAndNumVertices, ownNurbs(), )
    TARN_GUARDED(setKnots, ownNurbs(), )
    TARN_GUARDED(setControlPoints, ownNurbs(), )
    TARN_GUARDED(set, ownNurbs(), )

  protected:
    Nurbs& ownNurbs() { return static_cast<Nurbs&>(this->own()); }
};

class JtBrepNURBSSurface : public JtBrepNurbs<JtBrepSurface, Jt::NURBSSurface<double>> {
  public:
    JT_TYPE(JtBrepNURBSSurface, JtBrepSurface)
    using JtBrepNurbs::JtBrepNurbs;
    TARN_GUARDED(setSurfaceType, ownNurbs(), )
};

class JtBrepNURBSUVCurve : public JtBrepNurbs<JtBrepUVCurve, Jt::NURBSUVCurve<double>> {
  public:
    JT_TYPE(JtBrepNURBSUVCurve, JtBrepUVCurve)
    using JtBrepNurbs::JtBrepNurbs;
    TARN_GUARDED(setCurveType, ownNurbs(), )
};

class JtBrepNURBSXYZCurve : public JtBrepNurbs<JtBrepXYZCurve, Jt::NURBSXYZCurve<double>> {
  public:
    JT_TYPE(JtBrepNURBSXYZCurve, JtBrepXYZCurve)
    using JtBrepNurbs::JtBrepNurbs;
    TARN_GUARDED(setCurveType, ownNurbs(), )

    // `out` is null when the data give no curve.
    static void constructLinearSegment(const JtVec3d& start, const JtVec3d& end,
                                       Jt::SharedPtr<JtBrepNURBSXYZCurve>& out);
    /// Counter-clockwise about the normal, by up to a full turn.
    static void constructCircularArc(const JtVec3d& start, const JtVec3d& centre, const JtVec3d& normal,
                                     double sweep, Jt::SharedPtr<JtBrepNURBSXYZCurve>& out);
};

#undef TARN_ASK
#undef TARN_GUARDED

// Plain coordinates, at the origin until they are set.
struct JtBrepPoint {
    double x = 0, y = 0, z = 0;
    JtVec3d position() const { return {x, y, z}; }
};
