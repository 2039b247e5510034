#include <quill/JtBrep/tessellation/Creases.h>

#include <quill/JtBrep/geometry/NURBSSurface.h>
#include <quill/JtBrep/geometry/SweptSurfaces.h>

namespace quill {

namespace {

/// Control points, which show how the surface runs on both sides of a knot.
struct Points {
    const float* values;
    int dimension;

    JtVec3f operator[](std::size_t i) const {
        const float* const p = values + i * std::size_t(dimension);
        return JtVec3f::from(p) * (dimension == 4 && p[3] != 0 ? 1 / p[3] : 1.f);
    }
};

/// Splines are smooth at a knot unless it stands there as often as their degree. Then the control points on
/// both sides tell. `step` leads from one point to the next, `across` to the next of `rows` parallel curves.
std::vector<float> creasesOf(int degree, int count, const float* knots, const Points& points,
                             std::size_t step, int rows, std::size_t across) {
    constexpr float straight = 0.996f; // the cosine of five degrees: what turns less stands for a curve
    JtBox3f box;
    for (std::size_t i = 0; i < std::size_t(count) * std::size_t(rows); ++i) box.extend(points[i]);
    const float rounding = 1e-6f * (length(box.centre()) + box.diagonal()); // at a pole there is nothing else
    std::vector<float> found;
    for (int i = 1; i + 1 < count; ++i) {
        if (knots[i + 1] != knots[i + degree]) continue;
        const auto turns = [&](int row) {
            const std::size_t at = std::size_t(i) * step + std::size_t(row) * across;
            const JtVec3f in = points[at] - points[at - step], out = points[at + step] - points[at];
            return std::min(length(in), length(out)) > rounding &&
                   dot(in, out) < straight * length(in) * length(out);
        };
        for (int row = 0; row < rows; ++row)
            if (turns(row)) {
                found.push_back(knots[i + 1]);
                break;
            }
    }
    return found;
}

} // namespace

Creases::Creases(const Jt::Surface<float>& surface, const Jt::UVBox<float>& range) {
    if (const auto* nurbs = Jt::as<Jt::NURBSSurface<float>>(&surface)) {
        int degree[2], count[2], dimension;
        const float *knots[2], *points;
        nurbs->getInternals(degree[0], degree[1], count[0], count[1], knots[0], knots[1], points, dimension);
        const std::size_t steps[] = {1, std::size_t(count[0])};
        for (int d = 0; d < 2; ++d)
            _lines[d] = creasesOf(degree[d], count[d], knots[d], {points, dimension}, steps[d], count[1 - d],
                                  steps[1 - d]);
    } else if (const auto* moved = Jt::as<Jt::ProfileSurface<float>>(&surface)) {
        if (const auto curve = Jt::as<Jt::NURBSXYZCurve<float>>(moved->profile())) {
            int degree, count, dimension;
            const float *knots, *points;
            curve->getInternals(degree, count, knots, points, dimension);
            _lines[0] = creasesOf(degree, count, knots, {points, dimension}, 1, 1, 0);
        }
    }
    for (int d = 0; d < 2; ++d)
        for (float& line : _lines[d]) line = (line - range.min[d]) / (range.max[d] - range.min[d]);
}

std::optional<float> Creases::crossing(const JtVec2f& a, const JtVec2f& b) const {
    constexpr float end = 1e-3f; // what ends beside a crease doesn't cross it
    std::optional<float> nearest;
    float least = 0.5f - end;
    for (int d = 0; d < 2; ++d) {
        const std::vector<float>& lines = _lines[d];
        const float way = b[d] - a[d];
        if (lines.empty() || !(std::abs(way) > 1e-5f)) continue;
        const auto after = std::ranges::lower_bound(lines, (a[d] + b[d]) / 2);
        for (const auto& line : {after - (after != lines.begin()), after - (after == lines.end())}) {
            const float t = (*line - a[d]) / way;
            if (std::abs(t - 0.5f) >= least) continue;
            nearest = t;
            least = std::abs(t - 0.5f);
        }
    }
    return nearest;
}

bool Creases::passThrough(const JtVec2f& place) const {
    constexpr float rounding = 1e-5f;
    for (int d = 0; d < 2; ++d) {
        const auto line = std::ranges::lower_bound(_lines[d], place[d] - rounding);
        if (line != _lines[d].end() && *line <= place[d] + rounding) return true;
    }
    return false;
}

} // namespace quill
