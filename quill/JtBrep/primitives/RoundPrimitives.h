#pragma once

#include <quill/JtBrep/primitives/AnalyticPrimitive.h>

// Primitives with a curved wall that has a seam and runs from one circle to another; a pipe has a second wall
// inside. Faces: the walls, then the caps at the start and at the end. Edges, wall by wall: the circle at the
// start, the seam, the circle at the end.

namespace Jt {

class RoundPrimitive : public AnalyticPrimitive {
  public:
    void tessellate(double chordTol, double angleTol, PrimTessWorkspace& workspace,
                    PrimTessMesh& mesh) const final;
    void intersectRay(const PrimRay& ray, PrimRayHit& hit) const final;
    bool isFaceReversed(unsigned face) const final { return isPipe() && face == 1; }
    SharedPtr<Surface<double>> faceSurface(unsigned face) const final;
    SharedPtr<XYZCurve<double>> edgeCurve(unsigned edge) const final;
    SharedPtr<UVCurve<double>> coedgeUVCurve(unsigned face, unsigned loop, unsigned coedge) const final;

  protected:
    using AnalyticPrimitive::AnalyticPrimitive;
    enum End : unsigned { start, end };

    bool isPipe() const { return kind() == PrimKind::cylinderPipe || kind() == PrimKind::torusPipe; }
    unsigned numWalls() const { return isPipe() ? 2 : 1; }
    double capsArea() const;

    /// Of the circles at one end: x leads to the seam, z onwards along the wall.
    virtual PrimFrame rimFrame(End at) const = 0;
    virtual double rimRadius(unsigned wall, End at) const = 0;
    virtual SharedPtr<Surface<double>> wallSurface(unsigned wall) const = 0;
    virtual SharedPtr<XYZCurve<double>> seam(unsigned wall) const = 0;
    /// The side of the wall's parameter range that the circle at the start runs along.
    virtual unsigned startSide() const { return 0; }
    virtual bool canPickCap(End) const { return true; }

    // Normals are those of the surface here, on an inner wall too.
    /// Adds rows that run from start to end, counter-clockwise about the rims. Answers the points of a row.
    virtual unsigned addWallGrid(unsigned wall, double chordTol, double angleTol,
                                 PrimTessWorkspace& workspace) const = 0;
    virtual void intersectWall(unsigned wall, const PrimRay& ray, PrimRayHit& hit) const = 0;

  private:
    PrimFrame capFrame(End at) const { return at == start ? rimFrame(at).turnedOver() : rimFrame(at); }
};

/// What cylinder, cone and cylinder pipe share: straight walls along z.
class StraightPrimitive : public RoundPrimitive {
  public:
    const double radius, innerRadius; ///< at the base; the inner one is 0 unless it is a pipe
    const double height;

    JtBox3d boundingBox() const final;
    double area() const final;

  protected:
    StraightPrimitive(PrimKind kind, const PrimFrame& frame, double outer, double inner, double slope,
                      double height_, bool capped, bool sound)
        : RoundPrimitive(kind, frame, capped, sound), radius(outer), innerRadius(inner), height(height_),
          _slope(slope) {}

    PrimFrame rimFrame(End at) const final { return at == start ? frame : frame.raised(height); }
    double rimRadius(unsigned wall, End at) const final;
    SharedPtr<Surface<double>> wallSurface(unsigned wall) const override;
    SharedPtr<XYZCurve<double>> seam(unsigned wall) const final;
    unsigned addWallGrid(unsigned wall, double chordTol, double angleTol,
                         PrimTessWorkspace& workspace) const final;
    void intersectWall(unsigned wall, const PrimRay& ray, PrimRayHit& hit) const final;

  private:
    JtVec3d normalTowards(const JtVec2d& out) const;
    double _slope; // of the radius over the height
};

template <class T> class CylinderPrimitive;
template <> class CylinderPrimitive<double> final : public StraightPrimitive {
  public:
    CylinderPrimitive(const PrimFrame& frame, double radius, double height, bool capped)
        : StraightPrimitive(PrimKind::cylinder, frame, radius, 0, 0, height, capped, radius > 0) {}
    PrimValues values() const override { return {radius, height}; }
};

template <class T> class CylinderPipePrimitive;
template <> class CylinderPipePrimitive<double> final : public StraightPrimitive {
  public:
    CylinderPipePrimitive(const PrimFrame& frame, double outer, double inner, double height, bool capped)
        : StraightPrimitive(PrimKind::cylinderPipe, frame, outer, inner, 0, height, capped,
                            outer > inner && inner > 0) {}
    PrimValues values() const override { return {radius, innerRadius, height}; }
};

/// It widens towards the top; with a radius of 0 it stands on its apex.
template <class T> class ConePrimitive;
template <> class ConePrimitive<double> final : public StraightPrimitive {
  public:
    const double semiAngle;

    ConePrimitive(const PrimFrame& frame, double radius, double semiAngle_, double height, bool capped)
        : StraightPrimitive(PrimKind::cone, frame, radius, 0, std::tan(semiAngle_), height, capped,
                            radius >= 0 && semiAngle_ > 0 && semiAngle_ < quarterTurn),
          semiAngle(semiAngle_) {}
    PrimValues values() const override { return {radius, semiAngle, height}; }

  private:
    SharedPtr<Surface<double>> wallSurface(unsigned) const override;
    bool canPickCap(End at) const override { return at == start ? radius >= 1e-6f : rimRadius(0, end) > 0; }
};

/// The zone between two latitudes.
template <class T> class SpherePrimitive;
template <> class SpherePrimitive<double> final : public RoundPrimitive {
  public:
    const double radius, startAngle, endAngle;

    SpherePrimitive(const PrimFrame& frame, double radius, double startAngle, double endAngle, bool capped);
    PrimValues values() const override { return {radius, startAngle, endAngle}; }
    JtBox3d boundingBox() const override { return blockBox(frame, radius, -radius, radius); }
    double area() const override;

  private:
    double latitude(End at) const { return at == start ? startAngle : endAngle; }
    double heightOf(End at) const { return radius * std::sin(latitude(at)); }
    bool reachesPole(End at) const { return quarterTurn - (at == start ? -startAngle : endAngle) <= 1e-15; }

    PrimFrame rimFrame(End at) const override { return frame.raised(heightOf(at)); }
    double rimRadius(unsigned, End at) const override { return radius * std::cos(latitude(at)); }
    SharedPtr<Surface<double>> wallSurface(unsigned) const override;
    SharedPtr<XYZCurve<double>> seam(unsigned) const override;
    bool canPickCap(End at) const override { return !reachesPole(at); }
    unsigned addWallGrid(unsigned, double chordTol, double angleTol,
                         PrimTessWorkspace& workspace) const override;
    void intersectWall(unsigned, const PrimRay& ray, PrimRayHit& hit) const override;
};

/// What torus and torus pipe share: a tube about z, from x towards y. Its seam lies nearest to the axis.
class BentPrimitive : public RoundPrimitive {
  public:
    const double majRadius;
    const double minRadius, minInnerRadius; ///< of the tube; the inner one is 0 unless it is a pipe
    const double angle;

    JtBox3d boundingBox() const final;
    double area() const final;

  protected:
    BentPrimitive(PrimKind kind, const PrimFrame& frame, double major, double outer, double inner,
                  double angle_, bool capped, bool sound)
        : RoundPrimitive(kind, frame, capped, sound), majRadius(major), minRadius(outer),
          minInnerRadius(inner), angle(angle_), _plane(angle_ < 0 ? frame.turnedOver() : frame),
          _sweep(std::abs(angle_)) {}

  private:
    PrimFrame rimFrame(End at) const final;
    double rimRadius(unsigned wall, End = start) const final { return wall ? minInnerRadius : minRadius; }
    SharedPtr<Surface<double>> wallSurface(unsigned wall) const final;
    SharedPtr<XYZCurve<double>> seam(unsigned wall) const final;
    unsigned startSide() const final { return 3; }
    unsigned addWallGrid(unsigned wall, double chordTol, double angleTol,
                         PrimTessWorkspace& workspace) const final;
    void intersectWall(unsigned wall, const PrimRay& ray, PrimRayHit& hit) const final;
    bool sweeps(const JtVec2d& out) const;

    // A negative angle is a positive one about the axis turned over.
    const PrimFrame _plane;
    const double _sweep;
};

template <class T> class TorusPrimitive;
template <> class TorusPrimitive<double> final : public BentPrimitive {
  public:
    TorusPrimitive(const PrimFrame& frame, double major, double minor, double angle, bool capped)
        : BentPrimitive(PrimKind::torus, frame, major, minor, 0, angle, capped, major > minor && minor > 0) {}
    PrimValues values() const override { return {majRadius, minRadius, angle}; }
};

/// Its tube may reach across the axis; picking such a one raises.
template <class T> class TorusPipePrimitive;
template <> class TorusPipePrimitive<double> final : public BentPrimitive {
  public:
    TorusPipePrimitive(const PrimFrame& frame, double major, double outer, double inner, double angle,
                       bool capped)
        : BentPrimitive(PrimKind::torusPipe, frame, major, outer, inner, angle, capped,
                        major > 0 && outer > inner && inner > 0) {}
    PrimValues values() const override { return {majRadius, minRadius, minInnerRadius, angle}; }
};

} // namespace Jt
