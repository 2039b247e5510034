#pragma once

#include <quill/JtBrep/conversion/SurfaceChart.h>
#include <quill/JtBrep/conversion/TrimmedBody.h>
#include <quill/JtBrep/geometry/AnalyticSurfaces.h>

#include <memory>

namespace quill {

/// One run of the converter, from faces as a modeller has them to the tables of the tessellator. What raises
/// on the way costs one face.
///
/// 1. Take surfaces, loops and curves (the constructor).
/// 2. Give each face of a ball poles far from its edges (Balls.cpp).
/// 3. Find the curves that are missing in the parameter planes (findCurves, SurfaceChart.cpp).
/// 4. Bring each loop into one turn of its surface (unroll), and tell boundaries from holes (Nesting.cpp).
/// 5. Cut open what runs around the surface or through a pole (Seams.cpp).
/// 6. Let both sides of a seam share one edge (SeamSides.cpp).
/// 7. Make the tables, in single precision (UlpTables.cpp).
///
/// Most faces come closed, and go from 2 to 6 at once. What counts as small stands in Tolerances.h.
class BodyConversion {
  public:
    /// The body must outlive it. Textures follow the parameters of its surfaces; without them, balls get
    /// poles where no edge is.
    explicit BodyConversion(const Jt::TrimmedBody& body, bool keepsParameters = false);
    JtBox3d box(); ///< before the run, or instead of it
    Jt::SharedPtr<Jt::UlpBrep<float>> run(double scale, double tolerance);
    bool keepsParameters() const {
        return std::ranges::none_of(_faces, [](const Face& f) { return bool(f.ball); });
    }

  private:
    using Index = std::uint32_t;
    using LoopKind = Jt::TrimmedBody::LoopKind;
    static constexpr Index none = Jt::TrimmedBody::none;

    template <class Curve> struct Stretch {
        Jt::SharedPtr<const Curve> curve; // may be missing
        double from = 0, to = 0;

        double parameter(double part) const { return std::lerp(from, to, part); }
        typename Curve::Point at(double part) const {
            typename Curve::Point p;
            curve->evaluate(parameter(part), p);
            return p;
        }
    };
    struct Vertex {
        Index same; // the one that it was joined to, or itself
        std::optional<JtVec3d> point;
    };
    struct Edge : Stretch<Jt::XYZCurve<double>> {
        Index ends[2] = {none, none};
        std::vector<Index> coedges;
    };
    struct Coedge : Stretch<Jt::UVCurve<double>> {
        Index edge = none, loop = none;
        bool reversed = false;
        bool along = true; // its edge, seen from outside the body: partners differ in it
        JtVec2d shift;     // whole periods, but for slivers

        JtVec2d uv(double part) const { return at(part) + shift; }
    };
    struct Loop {
        Index face;
        LoopKind kind;
        std::vector<Index> coedges;
        double size = 0, slack = 0;
        double gap = 0; // between its edges in space, before those at poles were taken out
    };
    struct Face {
        Jt::SharedPtr<const Jt::Surface<double>> surface;
        std::vector<Index> loops;
        std::unique_ptr<SurfaceChart> chart;    // made on first use
        Jt::SharedPtr<Jt::Sphere<double>> ball; // with a frame that is to replace the surface's
        double size = 0;
        JtVec2d begin; // of the surface, as seen from where the body's begins
        bool reversed = false, failed = false;
    };
    using Outline = std::vector<JtVec2d>;
    class Nesting;
    class Seams;
    class SeamSides;
    class Tables;

    Index addVertex(const std::optional<JtVec3d>& point = {});
    Index addEdge(Index start, Index end);
    Index addCoedge(const Coedge& coedge);
    void takeSurface(Index f, Jt::UVReparam<double>& map);
    void takeLoops(Index f);
    void takeCurves(Index f, const Jt::UVReparam<double>& map);
    Index rootOf(Index vertex);
    void join(Index a, Index b);

    const SurfaceChart& chartOf(Index f);
    bool hasEdgesAlong(Index f, const JtBox3d& side) const;
    JtVec3d pointOf(Index coedge, double part);
    const SurfaceChart::Pole* poleAt(Index coedge, double part);
    bool isAtPole(Index coedge);
    bool isOfSeam(Index coedge) const;
    Outline outlineOf(const std::vector<Index>& coedges, int finer = 1) const;
    double areaWithin(const std::vector<Index>& coedges, Outline outline) const;
    int samplesOf(Index coedge) const;
    void measure(Index loop);
    double gapInSpace(Index loop) const;
    double usualGap();
    void preferEdges(Index f);
    void splitEdge(Index coedge, double part);
    void turn(Index loop);

    void closeFaces();
    bool runsPastSeam(Index l) const;
    bool isClosedAsGiven(Index f) const;
    void dropDeadEnds(Index loop);
    void alignToPoles(Index f);
    void closeLoops(Index f);
    void beginAt(Index f, int direction, double low);
    void joinSeams(Index f);
    void findCurves(Index f);
    bool unroll(Index loop);
    Jt::UVBox<double> cutToSurface(Index f, Jt::UVBox<double> box);

    const Jt::TrimmedBody& _body;
    const bool _keepsParameters;
    std::vector<Vertex> _vertices;
    std::vector<Edge> _edges;
    std::vector<Coedge> _coedges;
    std::vector<Loop> _loops;
    std::vector<Face> _faces;
    std::optional<double> _usualGap; // once it was needed
    bool _areFacesClosed = false;

    template <class F> void forFace(Index f, F&& work) { ///< what raises costs the face
        try {
            if (!_faces[f].failed) work();
        } catch (const Jt::StdException&) {
            _faces[f].failed = true;
        }
    }

    Jt::SharedPtr<Jt::Sphere<double>> findFrame(Index f); // in Balls.cpp
    void turnBall(Index f);
    bool isPoint(Index coedge, double size);
    JtBox3d boxOfEdge(Index coedge); // in BodyBox.cpp
    Jt::UVBox<double> partOf(Index f);
    bool nest(Index f); // in Nesting.cpp
    void tellKinds(Index f);
    void takeOutSeams(Index f); // in Seams.cpp
    void cutOpen(Index f);
    void joinSeam(Index f, int direction, double cut); // in SeamSides.cpp
    bool isOnCut(Index coedge, int direction, double cut);
    void shareSeams(Index loop);
    std::optional<double> missOfSides(Index a, Index b, double tolerance);
    void shareEdge(Index kept, Index other);
    Jt::SharedPtr<Jt::UlpBrep<float>> makeTables(double scale, double tolerance); // in UlpTables.cpp
};

double areaOf(const std::vector<JtVec2d>& outline); ///< positive when it runs counter-clockwise
bool encloses(const std::vector<JtVec2d>& outline, const JtVec2d& p);

} // namespace quill
