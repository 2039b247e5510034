#include <quill/tarn/graph/simplify/SeenTriangles.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>

#include <cmath>

namespace {

/// Parallel rays along one direction, a square of them over everything that lies in a box. Each remembers
/// where it goes in and where it comes out.
class RayBundle {
  public:
    struct Hits {
        float in = std::numeric_limits<float>::max(), out = -std::numeric_limits<float>::max();
        bool any() const { return in <= out; }
    };

    RayBundle(const JtVec3f& direction, int side, const JtBox3f& box) : _side(side), _centre(box.centre()) {
        const JtVec3f other = std::abs(direction[0]) < 0.5f ? JtVec3f(1, 0, 0) : JtVec3f(0, 1, 0);
        const JtVec3f u = unit(cross(other, direction)), v = cross(direction, u), half = box.extent() * 0.5f;
        const auto reach = [&](const JtVec3f& axis) {
            return std::abs(axis[0]) * half[0] + std::abs(axis[1]) * half[1] + std::abs(axis[2]) * half[2];
        };
        const auto spread = [&](const JtVec3f& axis) { // to numbers from 0 to the side, a ray at each half
            const float width = reach(axis);
            return width > 0 ? axis * (float(side) / (2 * width)) : JtVec3f();
        };
        _u = spread(u), _v = spread(v), _along = direction;
    }

    void shoot(const JtVec3f* triangle, std::vector<Hits>& hits) const {
        float u[3], v[3], depth[3];
        for (int k = 0; k < 3; ++k) {
            const JtVec3f p = triangle[k] - _centre;
            u[k] = dot(p, _u) + float(_side) / 2;
            v[k] = dot(p, _v) + float(_side) / 2;
            depth[k] = dot(p, _along);
        }
        if (isBetweenRays(u) || isBetweenRays(v)) return; // as most triangles of a fine mesh
        const float doubled = (u[1] - u[0]) * (v[2] - v[0]) - (u[2] - u[0]) * (v[1] - v[0]);
        if (doubled == 0 || !std::isfinite(doubled)) return; // seen from its edge, or nowhere
        const auto [uLow, uHigh] = range(u);
        const auto [vLow, vHigh] = range(v);
        for (int j = vLow; j <= vHigh; ++j)
            for (int i = uLow; i <= uHigh; ++i) {
                const float x = float(i) + 0.5f, y = float(j) + 0.5f;
                const float b = ((x - u[0]) * (v[2] - v[0]) - (u[2] - u[0]) * (y - v[0])) / doubled;
                const float c = ((u[1] - u[0]) * (y - v[0]) - (x - u[0]) * (v[1] - v[0])) / doubled;
                if (b < 0 || c < 0 || b + c > 1) continue;
                const float at = depth[0] + b * (depth[1] - depth[0]) + c * (depth[2] - depth[0]);
                Hits& ray = hits[std::size_t(j * _side + i)];
                ray.in = std::min(ray.in, at);
                ray.out = std::max(ray.out, at);
            }
    }

  private:
    /// A quick look whether three numbers surely have no ray between them. Rays lie at halves, so all three
    /// round to the same one then.
    static bool isBetweenRays(const float* at) {
        constexpr float rounding = 0x1.8p23f, doubt = 0.001f; // a sum as large as the first has no fraction
        return std::min({at[0], at[1], at[2]}) - doubt + rounding ==
               std::max({at[0], at[1], at[2]}) + doubt + rounding;
    }

    /// The rays between the lowest and the highest of three numbers.
    std::pair<int, int> range(const float* at) const {
        const auto [low, high] = std::minmax({at[0], at[1], at[2]});
        const float last = float(_side) - 1;
        return {int(std::clamp(std::ceil(low - 0.5f), 0.0f, last + 1)),
                int(std::clamp(std::floor(high - 0.5f), -1.0f, last))};
    }

    int _side;
    JtVec3f _centre, _u, _v, _along;
};

} // namespace

bool JtRaySimpEvaluator::evaluate(const Jt::SharedPtr<JtNode>& source,
                                  const Jt::SharedPtr<JtNode>& simplified, float& score) {
    if (!source || !simplified || _rays < 1) return false;
    return Jt::guarded([&] {
        JtBox3f box;
        for (const auto& node : {source, simplified})
            Jt::forEachSeenTriangle(*node, [&](const JtVec3f* points) {
                for (int k = 0; k < 3; ++k)
                    if (std::isfinite(points[k][0] + points[k][1] + points[k][2])) box.extend(points[k]);
            });
        if (!box.valid()) return false;

        // Along the edges and the diagonals of a cube: a shape has no side that none of them sees.
        const JtVec3f directions[] = {{1, 0, 0},  {0, 1, 0},  {0, 0, 1}, {1, 1, 1},
                                      {-1, 1, 1}, {1, -1, 1}, {1, 1, -1}};
        const int side =
            std::max(1, int(std::lround(std::sqrt(double(_rays) / double(std::size(directions))))));
        std::vector<RayBundle> bundles;
        for (const JtVec3f& direction : directions) bundles.emplace_back(unit(direction), side, box);
        std::vector<RayBundle::Hits> hits[2][std::size(directions)];
        for (int i = 0; i < 2; ++i) {
            for (auto& rays : hits[i]) rays.resize(std::size_t(side * side));
            Jt::forEachSeenTriangle(*(i == 0 ? source : simplified), [&](const JtVec3f* triangle) {
                for (std::size_t b = 0; b < bundles.size(); ++b) bundles[b].shoot(triangle, hits[i][b]);
            });
        }

        // A ray that both stop counts by how near the places are, one that only one stops counts as a miss.
        const double farOff = double(box.diagonal()) / 4;
        double sum = 0;
        int stopped = 0;
        for (std::size_t b = 0; b < bundles.size(); ++b)
            for (std::size_t ray = 0; ray < hits[0][b].size(); ++ray) {
                const RayBundle::Hits &one = hits[0][b][ray], &other = hits[1][b][ray];
                stopped += one.any() || other.any();
                if (!one.any() || !other.any()) continue;
                const double off = double(std::abs(one.in - other.in) + std::abs(one.out - other.out)) / 2;
                sum += std::max(0.0, 1 - off / farOff);
            }
        score = stopped ? float(sum / stopped) : 0;
        return true;
    });
}
