#pragma once

#include <quill/JtBrep/primitives/PrimLoopList.h>

#include <functional>

// Primitives that are made of a cross-section. Bounds and meshes are in the coordinates of the model;
// surfaces and curves, like paths and axes, are in those of the placement.

namespace Jt {

class LoopPrimitive : public AecPrimitive<double> {
  public:
    const PrimLoopList loops;
    const PrimFrame placementFrame;

  protected:
    /// Raises unless the loops are valid and the kind finds its own values sound.
    LoopPrimitive(PrimLoopList loops, const PrimFrame& placementFrame, bool sound);

    bool hasSameSection(const AecPrimitive& other) const; ///< raises for another kind
    /// Of the box of each curve of the first list, in the coordinates of the placement
    std::vector<JtVec3d> outlineCorners() const;
    /// What closed loops enclose; a hole counts against the boundary only when it runs the other way. Each
    /// chord of the curves goes to `chord` on the way.
    double enclosedArea(const std::function<void(const JtVec2d&, const JtVec2d&)>& chord = {}) const;
    void writeSection(JtBaseDataStream& stream) const;
};

/// Appends what the loops enclose as one face, whichever way each runs; an empty one when that is nothing.
void appendArea(const std::vector<SampledLoop>& sampled, const PrimFrame& plane, bool reverse,
                PrimTessMesh& mesh);

/// One flat face; each curve is an edge.
template <class T> class AreaPrimitive;
template <> class AreaPrimitive<double> final : public LoopPrimitive {
  public:
    AreaPrimitive(const PrimLoopList& loops, const PrimFrame& placementFrame)
        : LoopPrimitive(loops, placementFrame, loops.isArea) {}

    PrimKind kind() const override { return PrimKind::area; }
    bool isEqual(const AecPrimitive& other) const override { return hasSameSection(other); }
    JtBox3d boundingBox() const override;
    double area() const override { return enclosedArea(); }
    void tessellate(double chordTol, double angleTol, PrimTessWorkspace& workspace,
                    PrimTessMesh& mesh) const override;

    unsigned numFaces() const override { return 1; }
    unsigned numLoops() const override { return unsigned(loops.curveLists.size()); }
    unsigned numCoedges() const override { return loops.numCurves(); }
    unsigned numEdges() const override { return loops.numCurves(); }
    unsigned numFaceLoops(unsigned face) const override;
    unsigned numLoopCoedges(unsigned face, unsigned loop) const override;
    unsigned coedgeIndex(unsigned face, unsigned loop, unsigned coedge) const override;
    unsigned coedgeEdge(unsigned face, unsigned loop, unsigned coedge) const override;
    bool isCoedgeReversed(unsigned, unsigned, unsigned) const override { return false; }
    SharedPtr<Surface<double>> faceSurface(unsigned face) const override;
    SharedPtr<XYZCurve<double>> edgeCurve(unsigned edge) const override;
    SharedPtr<UVCurve<double>> coedgeUVCurve(unsigned face, unsigned loop, unsigned coedge) const override;

    void write(JtBaseDataStream& stream) const override { writeSection(stream); }
};

/// A section that is moved. Faces: a wall for each curve, then the caps at the start and at the end. Edges:
/// the curves at the start, the tracks of their ends, the curves at the end.
class SweptPrimitive : public LoopPrimitive {
  public:
    const bool capped; ///< never a profile

    double area() const final;
    void tessellate(double chordTol, double angleTol, PrimTessWorkspace& workspace,
                    PrimTessMesh& mesh) const final;

    unsigned numFaces() const final { return _curves + (capped ? 2 : 0); }
    unsigned numLoops() const final { return _curves + (capped ? 2 * unsigned(loops.curveLists.size()) : 0); }
    unsigned numCoedges() const final { return (capped ? 6 : 4) * _curves; }
    unsigned numEdges() const final { return 2 * _curves + numTracks(); }
    unsigned numFaceLoops(unsigned face) const final;
    unsigned numLoopCoedges(unsigned face, unsigned loop) const final;
    unsigned coedgeIndex(unsigned face, unsigned loop, unsigned coedge) const final;
    unsigned coedgeEdge(unsigned face, unsigned loop, unsigned coedge) const final;
    bool isCoedgeReversed(unsigned face, unsigned loop, unsigned coedge) const final;
    SharedPtr<Surface<double>> faceSurface(unsigned face) const final;
    SharedPtr<XYZCurve<double>> edgeCurve(unsigned edge) const final;
    SharedPtr<UVCurve<double>> coedgeUVCurve(unsigned face, unsigned loop, unsigned coedge) const final;

  protected:
    SweptPrimitive(const PrimLoopList& loops, const PrimFrame& placementFrame, bool capped, bool sound);

    /// The stations that the section passes in a mesh, the start and the end among them
    struct Course {
        std::vector<AxisTurn> turns; ///< of a revolution
        unsigned stations = 2;
        bool backwards = false; ///< it leaves against the section's normal
        double onAxis = 0;      ///< a point that is no further from the axis lies on it
    };
    struct Sample {
        JtVec3d point, tangent;
        JtVec3d neighbour; ///< on the same curve
    };

    // All in the coordinates of the placement
    virtual PrimFrame endPlane() const = 0;
    virtual double extent() const = 0; ///< of the second parameter of the walls
    virtual SharedPtr<Surface<double>> wallSurface(SharedPtr<XYZCurve<double>> curve) const = 0;
    virtual SharedPtr<XYZCurve<double>> track(const JtVec3d& point) const = 0;
    virtual double bandArea(const JtVec3d& a, const JtVec3d& b) const = 0; ///< that a chord sweeps
    virtual Course planCourse(const std::vector<SampledLoop>& sampled, double chordTol,
                              double angleTol) const = 0;
    /// Adds the sample at each station, with the normal to the right of a curve that moves upwards.
    virtual void addRow(const Course& course, const Sample& sample, PrimTessWorkspace& workspace) const = 0;

  private:
    unsigned numTracks() const { return _curves + !loops.isArea; }
    void appendWall(const Course& course, const SampledLoop& loop, std::size_t curve, bool turned,
                    PrimTessWorkspace& workspace, PrimTessMesh& mesh) const;
    unsigned _curves;
};

template <class T> class ExtrudedPrimitive;
template <> class ExtrudedPrimitive<double> final : public SweptPrimitive {
  public:
    const JtVec3d path;

    ExtrudedPrimitive(const PrimLoopList& loops, const PrimFrame& placementFrame, const JtVec3d& path_,
                      bool capped)
        : SweptPrimitive(loops, placementFrame, capped, dot(path_, path_) > 0), path(path_) {}

    PrimKind kind() const override { return PrimKind::extruded; }
    bool isEqual(const AecPrimitive& other) const override;
    JtBox3d boundingBox() const override;
    void write(JtBaseDataStream& stream) const override;

  private:
    PrimFrame endPlane() const override;
    double extent() const override { return length(path); }
    SharedPtr<Surface<double>> wallSurface(SharedPtr<XYZCurve<double>> curve) const override;
    SharedPtr<XYZCurve<double>> track(const JtVec3d& point) const override;
    double bandArea(const JtVec3d& a, const JtVec3d& b) const override { return length(cross(b - a, path)); }
    Course planCourse(const std::vector<SampledLoop>&, double, double) const override;
    void addRow(const Course&, const Sample& sample, PrimTessWorkspace& workspace) const override;
};

template <class T> class RevolvedPrimitive;
template <> class RevolvedPrimitive<double> final : public SweptPrimitive {
  public:
    const JtVec3d revPoint, revDir;
    const double angle; ///< counter-clockwise seen from the tip of revDir

    RevolvedPrimitive(const PrimLoopList& loops, const PrimFrame& placementFrame, const JtVec3d& point,
                      const JtVec3d& dir, double angle_, bool capped)
        : SweptPrimitive(loops, placementFrame, capped,
                         isUnitVector(dir) && angle_ > 0 && angle_ <= fullTurn),
          revPoint(point), revDir(dir), angle(angle_) {}

    PrimKind kind() const override { return PrimKind::revolved; }
    bool isEqual(const AecPrimitive& other) const override;
    JtBox3d boundingBox() const override { return circlesBox(placementFrame); }
    void write(JtBaseDataStream& stream) const override;

  private:
    AxisTurn turnBy(double by) const { return {revPoint, revDir, std::cos(by), std::sin(by)}; }
    JtVec3d foot(const JtVec3d& p) const { return AxisTurn{revPoint, revDir}.foot(p); }
    JtVec3d radial(const JtVec3d& p) const { return p - foot(p); }
    JtBox3d circlesBox(const PrimFrame& placement) const;

    PrimFrame endPlane() const override { return turnBy(angle).frame(loops.planeFrame); }
    double extent() const override { return angle; }
    SharedPtr<Surface<double>> wallSurface(SharedPtr<XYZCurve<double>> curve) const override;
    SharedPtr<XYZCurve<double>> track(const JtVec3d& point) const override;
    double bandArea(const JtVec3d& a, const JtVec3d& b) const override;
    Course planCourse(const std::vector<SampledLoop>& sampled, double chordTol,
                      double angleTol) const override;
    void addRow(const Course& course, const Sample& sample, PrimTessWorkspace& workspace) const override;
};

} // namespace Jt
