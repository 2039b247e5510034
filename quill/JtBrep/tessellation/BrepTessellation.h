#pragma once

#include <quill/JtBrep/UlpBrep.h>
#include <quill/JtBrep/tessellation/JtParaSurfTessellator.h>
#include <quill/JtBrep/tessellation/JtParaXYZCurveTessellator.h>
#include <quill/JtBrep/tessellation/RefineStrips.h>
#include <quill/tarn/base/BoxIndex.h>
#include <quill/tarn/base/memory/Arena.h>
#include <quill/tarn/mesh/JtBrepTessParams.h>
#include <quill/tarn/mesh/TopoMeshScopes.h>

#include <memory>
#include <optional>
#include <set>

namespace quill {

/// One run of the parallel tessellator. Edges are sampled first, once for both their faces; faces are cut out
/// of their parameter planes along these samples.
///
/// A core error on the way makes a face bad; so does one of an edge, for the faces on both its sides. Bad
/// faces are left out.
class BrepTessellation {
  public:
    using Index = std::uint32_t;
    using Brep = Jt::UlpBrep<float>;

    /// Lengths among the parameters are absolute; `modelBox` is that of the whole body.
    BrepTessellation(const Brep& brep, const JtBrepTessParams& params, const JtBox3f& modelBox,
                     const std::vector<Index>& faces, Jt::SharedPtr<JtTopoMesh> mesh, std::size_t threads);

    ~BrepTessellation();

    /// The box of the body, from those of its faces and edges that have one.
    static JtBox3f modelBox(const Brep& brep, std::size_t threads);

    void run();
    /// By rising face number. `groups` has the group of each face, rising too; without it that is its number.
    void fillMesh(GuardedVertexInfoList& info, std::span<const Index> groups) const;
    std::vector<Index> badFaces() const;

  private:
    struct LoopPoint { // a sample of an edge, in the parameter plane of a face
        JtVec2f uv;
        float t; // on the coedge's curve
        Index coedge;
        Index sample; // of the edge
    };

    // Faces and edges have their lists in the arenas of the workers that made them.
    template <class T> using List = std::span<const T>;
    struct Loop {
        Index number;
        List<LoopPoint> points;
    };
    struct Counts {
        std::size_t vertices = 0, strips = 0, indices = 0;
        Counts operator+(const Counts& o) const {
            return {vertices + o.vertices, strips + o.strips, indices + o.indices};
        }
    };
    struct Strips { // as the triangulators give them
        List<JtVec3f> positions, normals;
        List<JtVec2f> texCoords; // if the mesh wants them
        List<bool> flags;
        List<PVSourceRef> sourceRefs;
        List<Index> indices, ends;
        Counts counts() const { return {positions.size(), ends.size() - 1, indices.size()}; }
    };
    struct Face {
        bool selected = false;
        bool needsGrid = false;
        bool complete = false;
        bool slantedBand = false; // which no grid suits
        std::atomic<bool> bad{false};
        float angularTol = 0;     // of its grid
        float edgeAngularTol = 0; // of its edges whose chords cross
        float rounding = 0;       // of places on its surface
        float chordalTol = 0;     // no less than that
        List<float> lines[2];     // of its grid, along u and v
        List<Loop> loops;
        std::vector<std::pair<Index, float>> splits; // edges, and where they need a sample for this face
        int splitRounds = 0, gridRounds = 0;
        std::size_t effort = 0; // of all tries to complete it, in points
        List<Strips> triangles;
        Counts counts; // of them all

        Jt::UVBox<float> box() const { // which its grid covers
            return {{lines[0].front(), lines[1].front()}, {lines[0].back(), lines[1].back()}};
        }
        JtVec2f inSquare(const JtVec2f& way) const { // as if the box were the unit square
            return {way[0] / box().width(), way[1] / box().height()};
        }
    };
    static constexpr int mostSplitRounds = 6, mostGridRounds = 8, mostSideRounds = 2;
    enum class EdgeKind { Unknown, Regular, Collapsed };
    struct Edge {
        EdgeKind kind = EdgeKind::Unknown;
        std::atomic<bool> dirty{false};  // has to be sampled
        std::atomic<bool> finer{false};  // then by half its angular tolerance
        std::atomic<bool> slim{false};   // its loop needs more samples than the tolerances do
        std::atomic<float> leastStep{0}; // from sample to sample, as the loops of its faces need it
        int sampledIn = -1;              // which pass
        float angularTol = 0;
        List<float> params;
        List<JtVec3f> points;
    };
    struct Segment { // a chord of a loop
        JtVec2f from, to;
        Index coedges[2];
        Index sample; // at which it begins
        Index loop;

        Jt::UVBox<float> box() const {
            Jt::UVBox<float> around;
            around.extend(from);
            around.extend(to);
            return around;
        }
    };
    enum class Contact { None, Corner, Fold };
    struct alignas(64) Worker { // of one thread, in cache lines of its own
        JtParaTessCntxThread context;
        Jt::Arena arena;
        JtParaBrepSurfaceTessellator<float> surfaces;
        JtParaXYZCurveTessellator<float> curves;
        // Lists while they grow
        std::vector<float> lines;
        std::vector<Index> coedges;
        std::vector<LoopPoint> points;
        std::vector<Loop> loops;
        std::vector<Strips> triangles;
        std::vector<Segment> segments;
        Jt::BoxIndex<Jt::UVBox<float>, 2> segmentBoxes;
        std::vector<std::size_t> near;
        bool spread = false; // samples, in the last search for crossings
    };

    Worker& worker(std::size_t thread);
    void forFaces(const std::function<void(Index, Worker&)>& work);                ///< those to be meshed
    void forEdges(EdgeKind kind, const std::function<void(Index, Worker&)>& work); ///< dirty ones
    void sampleEdges(int pass);
    bool hasNewSamples(Index f, int pass) const;

    // Edges
    void classifyEdge(Index e);
    void sampleEdge(Index e, Worker& worker);
    void sampleCollapsedEdge(Index e, Worker& worker);
    JtVec<float> crossingsWithGrids(Index e, const Jt::XYZCurve<float>& curve) const;
    bool bordersFreeForm(Index e) const;
    JtVec<float> crossings(Index coedge, int direction) const;

    // Faces
    void sampleFace(Index f, Worker& worker);
    bool runsBack(Index f, Index before, Index coedge) const;
    void buildLoops(Index f, Worker& worker);
    JtVec2f gapBehind(Index f, Index coedge) const;
    void placeSamples(Index f, Index coedge, std::vector<LoopPoint>& points) const;
    bool refineCrossings(Index f, Worker& worker);
    void listSegments(Index f, Worker& worker) const;
    bool settleMeetings(Index f, bool byAngle, Worker& worker);
    static Contact contactOf(const Face& face, const Segment& in, const Segment& out);
    void splitAtCorner(Index f, const Segment& corner, const Segment& s);
    bool spreadSamples(Index e, float leastStep);
    bool passOverCurl(const Segment& a, const Segment& b);
    void halveLonger(Index f, const Segment& a, const Segment& b);
    void splitBowedChords(Index f, const Worker& worker);
    void splitChord(Index f, Index coedge, Index sample, float share);
    bool splitChords(Index f, const std::vector<BorderChord>& chords);
    using Spans = std::array<std::set<std::size_t>, 2>; // between neighbouring lines of a grid, along u and v
    bool halveSpans(Index f, const Spans& spans, Worker& worker);
    Spans foldedSpans(Index f, const Creases& creases, const Worker& worker) const;
    Spans coarseSpans(Index f, const std::vector<BorderChord>& sides) const;
    bool refineSlimLoops(Index f);
    bool refineFlatFace(Index f);
    Jt::SharedPtr<PVPolygon<float>> polygonOf(Index f, const Loop& loop, Worker& worker) const;
    bool mayRetry(const Face& face) const;
    static bool isFinest(float angularTol);
    static void halve(float& angularTol);
    bool refineAngles(Index f);
    bool completeFace(Index f, Worker& worker);
    using Polygons = std::vector<Jt::SharedPtr<PVPolygon<float>>>;
    Polygons polygonsOf(Index f, Worker& worker) const;
    void layGrid(Index f, const Polygons& loops, Worker& worker) const;
    std::optional<float> fillRegions(Index f, const Polygons& loops, const Creases& creases, Worker& worker,
                                     std::vector<BorderChord>& coarse);
    bool refineLostFace(Index f);
    bool spreadDenseLoops(Index f);
    void keepOutput(Worker& worker) const;

    const Brep& _brep;
    const JtBrepTessParams _params;
    const JtBox3f _modelBox;
    const Jt::SharedPtr<JtTopoMesh> _mesh;
    const bool _textured;
    std::vector<Face> _faces;
    std::vector<Edge> _edges;
    std::vector<std::unique_ptr<Worker>> _workers; // those that had work
    static thread_local std::unique_ptr<Worker> _spare;
};

} // namespace quill
