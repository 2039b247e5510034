#include <quill/core/Message.h>
#include <quill/pmi/glyphs/_VorPMIGlyphImpl.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/mesh/strips/JtTriStripperEngine.h>
#include <quill/tarn/precise/JtPolygonTessellator.h>

#include <algorithm>
#include <cmath>
#include <optional>

// From the outlines of a glyph to triangles: the curves become chords, each hole goes to the innermost outer
// loop around it, and each outer loop is filled on its own.

using namespace quill;

namespace {

using OutlineLoop = _VorPMIGlyphImpl::OutlineLoop;
enum CurveType { STRAIGHT = 1, QUADRATIC = 2, CUBIC = 3 };

constexpr double chordalTolerance = 0.0025; // of the size of the glyph

struct Contour {
    std::vector<JtVec2d> points;
    bool outer = true;

    double area() const {
        double twice = 0;
        for (std::size_t i = 0, j = points.size() - 1; i < points.size(); j = i++)
            twice += points[j][0] * points[i][1] - points[i][0] * points[j][1];
        return twice / 2;
    }
    bool contains(const JtVec2d& p) const {
        bool inside = false;
        for (std::size_t i = 0, j = points.size() - 1; i < points.size(); j = i++) {
            const JtVec2d &a = points[j], &b = points[i];
            if ((a[1] > p[1]) != (b[1] > p[1]) && p[0] < a[0] + (p[1] - a[1]) / (b[1] - a[1]) * (b[0] - a[0]))
                inside = !inside;
        }
        return inside;
    }
    /// By most of a few of its points, since a hole may touch the loop around it.
    bool surrounds(const Contour& hole) const {
        constexpr std::size_t probes = 3;
        std::size_t inside = 0;
        for (std::size_t i = 0; i < probes; ++i)
            inside += contains(hole.points[i * hole.points.size() / probes]);
        return inside > probes / 2;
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

/// Each outer contour, counter-clockwise, followed by its holes.
std::vector<std::vector<const Contour*>> facesOf(std::vector<Contour>& contours) {
    std::vector<std::vector<const Contour*>> faces;
    std::vector<double> areas;
    for (Contour& contour : contours) {
        if (!contour.outer) continue;
        const double area = contour.area();
        if (area < 0) std::ranges::reverse(contour.points);
        faces.push_back({&contour});
        areas.push_back(std::abs(area));
    }
    for (const Contour& hole : contours) {
        if (hole.outer) continue;
        const double area = std::abs(hole.area());
        std::size_t innermost = faces.size();
        for (std::size_t i = 0; i < faces.size(); ++i)
            if (areas[i] > area && (innermost == faces.size() || areas[i] < areas[innermost]) &&
                faces[i][0]->surrounds(hole))
                innermost = i;
        if (innermost < faces.size()) faces[innermost].push_back(&hole);
    }
    return faces;
}

void fill(JtTopoMesh& mesh, const std::vector<const Contour*>& face) {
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
    for (const auto& face : facesOf(contours)) fill(*mesh, face);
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
