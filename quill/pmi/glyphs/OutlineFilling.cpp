#include <quill/core/Message.h>
#include <quill/pmi/glyphs/_VorPMIGlyphImpl.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/mesh/strips/JtTriStripperEngine.h>
#include <quill/tarn/precise/JtPolygonTessellator.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <utility>

// From the outlines of a glyph to triangles: the curves become chords, each hole goes to the innermost outer
// loop around it, and each outer loop is filled on its own, after loops that touch have been taken apart.

using namespace quill;

namespace {

using OutlineLoop = _VorPMIGlyphImpl::OutlineLoop;
enum CurveType { STRAIGHT = 1, QUADRATIC = 2, CUBIC = 3 };

constexpr double chordalTolerance = 0.0025; // of the size of the glyph

struct Contour {
    std::vector<JtVec2d> points;
    bool outer = true;

    double area() const { ///< above 0 when it runs counter-clockwise
        double twice = 0;
        for (std::size_t i = 0, j = points.size() - 1; i < points.size(); j = i++)
            twice += points[j][0] * points[i][1] - points[i][0] * points[j][1];
        return twice / 2;
    }
    /// Where the border crosses that height, from left to right.
    std::vector<double> crossings(double y) const {
        std::vector<double> found;
        for (std::size_t i = 0, j = points.size() - 1; i < points.size(); j = i++) {
            const JtVec2d &a = points[j], &b = points[i];
            if ((a[1] > y) != (b[1] > y)) found.push_back(a[0] + (y - a[1]) / (b[1] - a[1]) * (b[0] - a[0]));
        }
        std::ranges::sort(found);
        return found;
    }
    /// A point well inside: corners may lie on the contour around this one.
    JtVec2d innerPoint() const {
        constexpr double height = 0.4142; // seldom that of a corner
        const auto [low, high] = std::ranges::minmax(points, {}, [](const JtVec2d& p) { return p[1]; });
        const double y = low[1] + height * (high[1] - low[1]);
        const std::vector<double> x = crossings(y);
        std::size_t widest = 0;
        for (std::size_t i = 0; i + 1 < x.size(); i += 2)
            if (x[i + 1] - x[i] > x[widest + 1] - x[widest]) widest = i;
        return x.size() < 2 ? low : JtVec2d((x[widest] + x[widest + 1]) / 2, y);
    }
    bool surrounds(const Contour& other) const {
        const JtVec2d p = other.innerPoint();
        const std::vector<double> x = crossings(p[1]);
        return std::abs(area()) > std::abs(other.area()) &&
               std::ranges::count_if(x, [&](double at) { return at < p[0]; }) % 2 == 1;
    }

    /// Continues with a Bezier curve over these control points, in chords of equal parameter steps.
    void curveTo(std::initializer_list<JtVec2d> controls, double tolerance) {
        std::vector<JtVec2d> hull{points.back()};
        hull.insert(hull.end(), controls);
        const auto degree = double(controls.size());
        double bend = 0; // bounds the second derivative
        for (std::size_t i = 0; i + 2 < hull.size(); ++i)
            bend = std::max(bend, degree * (degree - 1) * length(hull[i] - 2.0 * hull[i + 1] + hull[i + 2]));
        const int chords = bend > 0 ? int(std::ceil(std::sqrt(bend / (8 * tolerance)))) : 1;
        for (int step = 1; step < chords; ++step) {
            const double t = double(step) / chords;
            std::vector<JtVec2d> level = hull; // de Casteljau
            for (std::size_t count = level.size() - 1; count > 0; --count)
                for (std::size_t i = 0; i < count; ++i) level[i] += t * (level[i + 1] - level[i]);
            points.push_back(level[0]);
        }
        points.push_back(hull.back());
    }
};

/// The longer side of the box around all loops; 0 when a coordinate is no number that a float can hold.
double sizeOf(const std::deque<OutlineLoop>& loops) {
    JtBox3d box;
    for (const OutlineLoop& loop : loops)
        for (std::size_t i = 0; i < loop.vertices.size(); i += 2) {
            if (!(std::abs(loop.vertices[i]) + std::abs(loop.vertices[i + 1]) < 1e30)) return 0;
            box.extend(JtVec3d(loop.vertices[i], loop.vertices[i + 1], 0.0));
        }
    return std::max(box.extent()[0], box.extent()[1]);
}

/// Nothing when a curve is of an unknown type or needs a vertex past the last.
std::optional<Contour> flattened(const OutlineLoop& loop, double tolerance) {
    const int count = int(loop.vertices.size() / 2);
    const auto vertex = [&](int i) { return JtVec2d::from(&loop.vertices[2 * std::size_t(i)]); };
    Contour contour{{vertex(0)}, loop.outer};
    int next = 1;
    for (std::size_t c = 0; c < loop.curveTypes.size(); ++c) {
        const int type = loop.curveTypes[c];
        const int end = c + 1 < loop.curveIndices.size() ? loop.curveIndices[c + 1] : count;
        if (type < STRAIGHT || type > CUBIC) {
            post(VorInfo::VorERROR, "Unsupported value in Outline line type", lineEnd);
            return {};
        }
        while (next < end) {
            if (next + type > count) return {}; // a piece looks at as many vertices as its degree
            const JtVec2d first = vertex(next++);
            if (type == STRAIGHT) {
                contour.points.push_back(first);
            } else if (type == QUADRATIC) {
                contour.curveTo({first, next == end - 1 ? vertex(next++) : 0.5 * (first + vertex(next))},
                                tolerance);
            } else {
                contour.curveTo({first, vertex(next), vertex(next + 1)}, tolerance);
                next += 2;
            }
        }
    }
    return contour;
}

/// Each outer contour, counter-clockwise, followed by its holes, clockwise.
using Face = std::vector<const Contour*>;
std::vector<Face> facesOf(std::vector<Contour>& contours) {
    std::vector<Face> faces;
    for (Contour& contour : contours) {
        if ((contour.area() < 0) == contour.outer) std::ranges::reverse(contour.points);
        if (contour.outer) faces.push_back({&contour});
    }
    for (const Contour& hole : contours) {
        if (hole.outer) continue;
        Face* innermost = nullptr;
        for (Face& face : faces)
            if (face[0]->surrounds(hole) && (!innermost || face[0]->area() < innermost->front()->area()))
                innermost = &face;
        if (innermost) innermost->push_back(&hole);
    }
    return faces;
}

using Corner = std::pair<float, float>; // as the triangles will have it
using Edges = std::multimap<Corner, Corner>;

/// The edges that have ink on their left and none on their right.
Edges edgesOf(const Face& face) {
    Edges edges;
    for (const Contour* contour : face) {
        Corner from(contour->points.back()[0], contour->points.back()[1]);
        for (const JtVec2d& p : contour->points) {
            const Corner to(p[0], p[1]);
            const auto [first, last] = edges.equal_range(to);
            const auto back = std::find(first, last, Edges::value_type(to, from));
            if (back != last)
                edges.erase(back);
            else if (from != to)
                edges.emplace(from, to);
            from = to;
        }
    }
    return edges;
}

/// The one that turns most to the left, for who comes from `from` to `to`.
Edges::iterator nextEdge(Edges& edges, const Corner& from, const Corner& to) {
    const auto direction = [](const Corner& a, const Corner& b) {
        return JtVec2d(double(b.first) - a.first, double(b.second) - a.second);
    };
    const auto turn = [&, ahead = direction(from, to)](const Edges::value_type& edge) {
        const JtVec2d d = direction(to, edge.second);
        return std::atan2(ahead[0] * d[1] - ahead[1] * d[0], dot(ahead, d));
    };
    const auto [first, last] = edges.equal_range(to);
    return std::max_element(first, last, [&](const auto& a, const auto& b) { return turn(a) < turn(b); });
}

/// The same area in contours that can be filled, since some may touch each other or themselves: what only
/// hangs together at a corner comes apart there.
std::vector<Contour> untangled(const Face& face) {
    std::vector<Contour> contours;
    for (Edges edges = edgesOf(face); !edges.empty();) {
        Contour& contour = contours.emplace_back();
        const auto start = edges.begin();
        auto edge = start;
        do {
            const auto [from, to] = *edge;
            contour.points.push_back({from.first, from.second});
            if (edge != start) edges.erase(edge);
            edge = nextEdge(edges, from, to);
        } while (edge != start);
        edges.erase(start);
    }
    for (Contour& contour : contours) // one that crosses itself may run either way
        contour.outer = contour.area() > 0 || std::ranges::none_of(contours, [&](const Contour& other) {
                            return other.area() > 0 && other.surrounds(contour);
                        });
    return contours;
}

void fill(JtTopoMesh& mesh, const Face& face) {
    std::vector<std::vector<float>> coordinates(face.size());
    std::vector<const float*> starts;
    std::vector<int> counts;
    for (std::size_t i = 0; i < face.size(); ++i) {
        for (const JtVec2d& p : face[i]->points)
            coordinates[i].insert(coordinates[i].end(), {float(p[0]), float(p[1]), 0.0f});
        starts.push_back(coordinates[i].data());
        counts.push_back(int(face[i]->points.size()));
    }
    // A loop without area draws nothing; the glyph fails only when all are like that.
    JtPolygonTessellator().tessellate(mesh, 0, int(face.size()), counts.data(), starts.data(), nullptr,
                                      nullptr, nullptr);
}

/// Null when there is nothing to fill.
Jt::SharedPtr<JtTopoMesh> filled(std::vector<Contour>& contours, bool optimise) try {
    const auto mesh = Jt::make<JtTopoMesh>();
    for (const Face& tangled : facesOf(contours)) {
        std::vector<Contour> parts = untangled(tangled);
        for (const Face& face : facesOf(parts)) fill(*mesh, face);
    }
    if (mesh->numPrims() == 0) return nullptr;
    const auto strips = Jt::make<JtTopoMesh>();
    return optimise && JtTriStripperEngine().apply(*strips, *mesh) ? strips : mesh;
} catch (const Jt::StdException&) {
    post(VorInfo::VorERROR, "Failed to tesselate outline", lineEnd);
    return nullptr;
}

} // namespace

bool _VorPMIGlyphImpl::_convertToPolygons(bool optimise) {
    _setPolygonData({});
    const double size = sizeOf(loops);
    std::vector<Contour> contours;
    for (const OutlineLoop& loop : loops) {
        if (!(size > 1e-30)) break;
        std::optional<Contour> contour = flattened(loop, chordalTolerance * size);
        if (!contour) {
            post(VorInfo::VorERROR, "Failed to convert outline loop of VorPMIOutlineGlyph\n");
            return false;
        }
        contours.push_back(std::move(*contour));
    }
    const Jt::SharedPtr<JtTopoMesh> mesh = filled(contours, optimise);
    if (!mesh) {
        post(VorInfo::VorWARN, "VorFace::tessellate - Could not tessellate face.\n");
        return false;
    }
    polygonData.dimension = 2;
    const float* coordinates = mesh->vtxRecPool()->arrays().coords.data();
    for (unsigned p = 0; p < mesh->numPrims(); ++p) {
        std::vector<float> strip;
        for (const std::size_t record : mesh->primIndices(p))
            strip.insert(strip.end(), coordinates + 3 * record, coordinates + 3 * record + 2);
        _addPrimitive(Jt::PolygonData::STRIP, int(strip.size() / 2), 2, strip.data());
    }
    return true;
}
