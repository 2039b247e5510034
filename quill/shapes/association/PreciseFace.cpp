/*
 * Answers the same questions about a face, on its box, edges, corners and distances to its curves,
 * from two sources: the objects of a B-rep, or the modelling kernel asked by tag. An edge that
 * edges() lists carries the coedge or the fin by which distanceToCurve finds the curve again, so
 * it must go back to the face that listed it. The kernel's lengths are in metres and are converted
 * on the way in and out.
 */
#include <quill/shapes/association/PreciseFace.h>

#include <quill/brep/geometry/Nurbs.h>
#include <quill/brep/topology/Topology.h>
#include <quill/marbel/Kernel.h>

using namespace quill;

namespace {

// Holds a reference only, so the VorFace must outlive it.
class BrepFace final : public PreciseFace {
  public:
    explicit BrepFace(const VorFace& face) : _face(face) {}

    std::optional<JtBox3f> box() const override {
        // The box is the one of the surface and isn't drawn round the loops.
        const Jt::SharedPtr<JtBrepNURBSSurface> surface = coreOf(_face.surface());
        JtVec3d low, high;
        if (!surface || !surface->getBBox(low, high)) return {};
        return JtBox3f{JtVec3f(low), JtVec3f(high)};
    }

    // An edge whose curve or end points can't be had is left out. The precisions stay 0, so for a
    // B-rep the tolerances in Matcher rest on the diagonal alone.
    bool edges(std::vector<Edge>& out) const override {
        forCoedges([&](int loop, VorCoedge& coedge) {
            JtVec3d start, end;
            if (const auto curve = coreOf(coedge.edge()->curve()); curve && curve->getEndPoints(start, end))
                out.push_back({.ends = {JtVec3f(start), JtVec3f(end)}, .loop = loop, .coedge = &coedge});
        });
        return true;
    }

    // Needs no test for a missing curve, because edges() lists no edge without one.
    std::optional<float> distanceToCurve(const Edge& edge, const JtVec3f& point) const override {
        double distance = 0;
        if (!coreOf(static_cast<VorCoedge*>(edge.coedge)->edge()->curve())
                 ->distance(JtVec3d(point), distance))
            return {};
        return float(distance);
    }

    // Gathers the vertices and then the ends of the curves, so a corner that edges share comes
    // several times.
    bool corners(std::vector<JtVec3f>& out) const override {
        forCoedges([&](int, VorCoedge& coedge) {
            for (const VorVertex* vertex : {coedge.edge()->startVertex(), coedge.edge()->endVertex()})
                if (VorPoint* point = nullptr; vertex && vertex->getPoint(point) && point)
                    out.emplace_back(positionOf(*point));
        });
        std::vector<Edge> curves;
        edges(curves);
        for (const Edge& edge : curves) out.insert(out.end(), edge.ends, edge.ends + 2);
        return true;
    }

  private:
    /// Those that have an edge.
    template <class F> void forCoedges(F&& visit) const {
        for (int l = 0; l < _face.numChildren(); ++l) {
            VorLoop* loop = nullptr;
            // getChild must come first in the condition: when it fails, `loop` isn't looked into
            // and the next one follows. The number passed on remains the loop's place in the face.
            for (int c = 0; _face.getChild(loop, l) && c < loop->numChildren(); ++c)
                if (VorCoedge* coedge = nullptr; loop->getChild(coedge, c) && coedge->edge())
                    visit(l, *coedge);
        }
    }

    const VorFace& _face;
};

class KernelFace final : public PreciseFace {
  public:
    KernelFace(int face, double scale) : _face(face), _scale(scale) {}

    std::optional<JtBox3f> box() const override {
        double corners[6];
        // A kernel call that answers anything but 0 has failed. The six numbers are the low corner
        // and then the high one.
        if (MB_TOPOL_find_box(_face, corners)) return {};
        return JtBox3f{inUnits(corners), inUnits(corners + 3)};
    }

    bool edges(std::vector<Edge>& out) const override {
        std::vector<int> loops;
        // A face without loops answers false here, whereas a B-rep face without edges answers true
        // with nothing added.
        if (MB_FACE_ask_loops(_face, loops) || loops.empty()) return false;
        for (int number = 0; const int loop : loops) {
            std::vector<int> tags;
            MB_LOOP_ask_edges(loop, tags);
            for (const int tag : tags)
                if (Edge edge; describe(tag, edge)) edge.loop = number, out.push_back(edge);
            ++number;
        }
        return true;
    }

    std::optional<float> distanceToCurve(const Edge& edge, const JtVec3f& at) const override {
        int curve = 0, tag = 0, point = 0, found = 0;
        bool sense = true;
        // The fin's own curve comes first; the edge's serves when the fin has none.
        if (MB_FIN_ask_oriented_curve(edge.fin, curve, sense) || !curve)
            if (MB_FIN_ask_edge(edge.fin, tag) || MB_EDGE_ask_oriented_curve(tag, curve, sense)) return {};
        if (MB_POINT_create({at[0] * _scale, at[1] * _scale, at[2] * _scale}, point)) return {};
        double distance = 0;
        const bool known = !MB_GEOM_range(curve, point, found, distance) && found == MB_RANGE_found;
        // The point was made in the kernel for this one question. It has to be deleted whether or
        // not a distance was found, hence before the return.
        MB_ENTITY_delete(1, &point);
        return known ? std::optional(float(distance / _scale)) : std::nullopt;
    }

    // A vertex whose place can't be had is skipped, and only a failed query for the vertices
    // answers false.
    bool corners(std::vector<JtVec3f>& out) const override {
        std::vector<int> vertices;
        if (MB_FACE_ask_vertices(_face, vertices)) return false;
        for (const int vertex : vertices)
            if (JtVec3f at; placeOf(vertex, at)) out.push_back(at);
        return true;
    }

  private:
    // With a scale of 0.001 metres a unit, 0.025 metres become 25 units. The scale must not be 0.
    JtVec3f inUnits(const double* metres) const { return JtVec3f(JtVec3d::from(metres) * (1 / _scale)); }

    bool placeOf(int vertex, JtVec3f& at) const {
        int point = 0;
        double xyz[3];
        if (MB_VERTEX_ask_point(vertex, point) || MB_POINT_ask(point, xyz)) return false;
        at = inUnits(xyz);
        return true;
    }

    // Goes round the edge from fin to fin until one belongs to this face. Answers 0 when it is
    // back at the first or a query fails, and describe then drops the edge.
    int finOn(int edge) const {
        int first = 0, face = 0;
        if (MB_EDGE_ask_first_fin(edge, first)) return 0;
        for (int fin = first; !MB_FIN_ask_face(fin, face);) {
            if (face == _face) return fin;
            if (MB_FIN_ask_next_of_edge(fin, fin) || fin == first) break;
        }
        return 0;
    }

    bool describe(int tag, Edge& edge) const {
        int vertices[2];
        double precision = 0, ends[2][3], range[2];
        if (!(edge.fin = finOn(tag)) || MB_EDGE_ask_precision(tag, precision) ||
            MB_EDGE_ask_vertices(tag, vertices))
            return false;
        // Must be stored before the loop below, which uses `precision` again for the vertices.
        edge.curvePrecision = float(precision / _scale);
        // An edge without vertices closes on itself. Its ends come from the geometry of the fin,
        // and their precision stays 0.
        const bool isRing = !vertices[0] && !vertices[1];
        if (isRing && MB_FIN_ask_geometry(edge.fin, true, ends, range)) return false;
        for (const int i : {0, 1})
            if (isRing)
                edge.ends[i] = inUnits(ends[i]);
            else if (placeOf(vertices[i], edge.ends[i]) && !MB_VERTEX_ask_precision(vertices[i], precision))
                edge.precision[i] = float(precision / _scale);
            else
                return false;
        return true;
    }

    int _face;
    double _scale;
};

} // namespace

std::unique_ptr<PreciseFace> PreciseFace::of(const VorFace& face) { return std::make_unique<BrepFace>(face); }

std::unique_ptr<PreciseFace> PreciseFace::ofKernel(int face, double metresAUnit) {
    return std::make_unique<KernelFace>(face, metresAUnit);
}
