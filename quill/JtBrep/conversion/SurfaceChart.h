#pragma once

#include <quill/JtBrep/geometry/Curves.h>
#include <quill/JtBrep/geometry/Surface.h>

#include <functional>
#include <optional>

namespace quill {

/// How the parameter plane lies on a surface: where it repeats, where it ends, and where a whole side is one
/// point. With that, points and curves in space can be taken into the plane.
class SurfaceChart {
  public:
    struct Axis {
        static constexpr double endless = std::numeric_limits<double>::infinity();
        double low = -endless, high = endless; ///< where the surface can be evaluated
        double period = 0;                     ///< 0: it doesn't repeat
        bool pole[2] = {false, false};         ///< at low, at high
        double ring[2] = {0, 0};               ///< how wide that is: many a modeller leaves a tiny ring

        bool bounded() const { return std::isfinite(high - low); }
        double end(int side) const { return side ? high : low; }
    };
    struct Pole {
        int direction, side;
        JtVec3d point;
        double ring; ///< how wide it is
    };
    /// Whether edges of the face run along a tiny side with such a box. Then it is a border, and no pole.
    using HasEdges = std::function<bool(const JtBox3d& side)>;

    explicit SurfaceChart(
        const Jt::Surface<double>& surface, ///< which must outlive it
        const HasEdges& hasEdges = [](const JtBox3d&) { return true; });

    Axis axes[2];
    std::vector<Pole> poles;

    /// Whether the surface is a NURBS that may as well begin anywhere in that direction.
    bool closesSmoothly(int direction) const;
    /// The same surface, which begins at `low`.
    void beginAt(int direction, double low, const Jt::Surface<double>& surface);

    bool closed() const; ///< it has no border, like a sphere or a torus
    JtVec3d point(const JtVec2d& uv) const;
    /// How near a pole the edges of a loop end at it, which may be drawn that loosely.
    static double nearPole(double size, double loopSize, double slack);
    /// Both ends of a profile may meet the axis at one point. Then it takes a place beside to tell the poles
    /// apart.
    const Pole* poleAt(const JtVec3d& x, double tolerance, const std::optional<JtVec2d>& beside = {}) const;
    /// The pole along whose side all these places were drawn, however loosely.
    const Pole* poleAlong(const std::vector<JtVec2d>& places) const;
    /// Whole periods that take a place nearest to another.
    JtVec2d turnsTowards(const JtVec2d& uv, const JtVec2d& target) const;

    /// The curve in the plane under a stretch of one in space, running the same way over its whole range. It
    /// goes on without a jump where the surface repeats. `size` is that of the face, in which a tiny loop
    /// keeps its shape. What ends within `slack` of a pole ends there.
    Jt::SharedPtr<Jt::UVCurve<double>> project(const Jt::XYZCurve<double>& curve, double from, double to,
                                               double size, double slack = 0,
                                               double loopSize = Axis::endless) const;
    /// The same for a path from 0 to 1.
    using Path = std::function<JtVec3d(double)>;
    Jt::SharedPtr<Jt::UVCurve<double>> project(const Path& path, int steps, double size, double slack,
                                               double loopSize) const;
    /// Only places under such a path, so many after its start. That lies in the turn of `near`.
    std::vector<JtVec2d> follow(const Path& path, int steps, const JtVec2d& near, double size,
                                double slack) const;

  private:
    class Fit;

    void chartProfile(const Jt::XYZCurve<double>& profile, const HasEdges& hasEdges);
    void chartSides(int direction, const HasEdges& hasEdges);
    JtVec2d inRange(JtVec2d uv) const;
    JtVec2d invert(const JtVec3d& x, double size, const std::optional<JtVec2d>& near = {}) const;
    double descend(const JtVec3d& x, JtVec2d& uv) const;
    std::vector<JtVec2d> starts(const JtVec3d& x) const;

    const Jt::Surface<double>* _surface;
    mutable std::vector<std::pair<JtVec2d, JtVec3d>> _net; // of a free-form surface, made on first use
};

/// The part of a path, between 0 and 1, at which it comes nearest to a point.
double nearestPart(const std::function<JtVec3d(double)>& path, const JtVec3d& x);

} // namespace quill
