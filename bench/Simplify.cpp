// What it takes to make a mesh lighter that came triangle by triangle, beside the plain work of the library
// that does it: joining equal positions and simplifying.
#include "../tests/RecordNumbers.h"

#include <quill/export/levels/LodOptimiser.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/simplify/Simplifiers.h>

#include <benchmark/benchmark.h>
#include <meshoptimizer.h>

#include <cmath>
#include <cstdlib>

namespace {

// These are 1,002,528 triangles, which makes 3,007,584 corners in the soup.
constexpr unsigned side = 708, numTriangles = 2 * side * side;

// A wavy sheet in which each triangle has three corners of its own, so nine floats of coords and
// nine of normals. Nothing tells that neighbours touch except their equal positions.
struct Soup {
    std::vector<float> coords, normals;
    Soup() {
        // Position and normal depend on x and y alone. Corners that meet come out equal to the
        // last bit, and joining by exact comparison relies on that.
        const auto add = [&](unsigned x, unsigned y) {
            const float u = float(x) / side, v = float(y) / side;
            const JtVec3f normal = unit(JtVec3f(-std::cos(20 * u), std::sin(15 * v), 5));
            coords.insert(coords.end(), {u, v, 0.02f * std::sin(20 * u) * std::cos(15 * v)});
            normals.insert(normals.end(), {normal[0], normal[1], normal[2]});
        };
        for (unsigned y = 0; y < side; ++y)
            for (unsigned x = 0; x < side; ++x) {
                add(x, y), add(x + 1, y), add(x, y + 1);
                add(x, y + 1), add(x + 1, y), add(x + 1, y + 1);
            }
    }
    // As a host's mesh is: each record carries a number of its own.
    Jt::SharedPtr<JtTriStripSet> set(std::uint64_t bindings) const {
        const auto set = Jt::make<JtTriStripSet>(bindings);
        const auto mesh = set->topoMesh();
        // Nine floats are one triangle, and the same offset fits both arrays.
        for (std::size_t i = 0; i < coords.size(); i += 9)
            mesh->addPrimitive(0, 3, coords.data() + i, normals.data() + i);
        // Comes last, since it needs all records to be there.
        number(*set);
        return set;
    }
};
// Built once before main starts, so no benchmark pays for it, and const, so that all of them read
// the same mesh.
const Soup soup;

// The argument is the wanted part in percent.
void library(benchmark::State& state) {
    const std::size_t count = soup.coords.size() / 3;
    for (auto _ : state) {
        std::vector<unsigned> remap(count), corners(count), kept(count);
        // Compares 12 bytes, the three floats of a position. Without an index array each corner
        // counts as a vertex; 709 * 709 = 502,681 different ones remain.
        const std::size_t joined =
            meshopt_generateVertexRemap(remap.data(), nullptr, count, soup.coords.data(), count, 12);
        std::vector<float> points(3 * joined);
        meshopt_remapVertexBuffer(points.data(), soup.coords.data(), count, 12, remap.data());
        meshopt_remapIndexBuffer(corners.data(), nullptr, count, remap.data());
        // The target counts indices, not triangles: for 40 percent it is 30,075 * 40 = 1,203,000,
        // or 401,000 triangles. The error limit is so wide that the target decides where to stop.
        const std::size_t left =
            meshopt_simplify(kept.data(), corners.data(), count, points.data(), joined, 12,
                             count / 100 * std::size_t(state.range(0)), 10000, 0, nullptr);
        state.counters["left"] = double(left) / double(count);
    }
}
BENCHMARK(library)->Arg(40)->Arg(5)->Unit(benchmark::kMillisecond);

void simplify(benchmark::State& state, std::uint64_t bindings) {
    const Jt::SharedPtr<JtNode> set = soup.set(bindings);
    JtVtkDecimateProSimplifier simplifier;
    // The simplifier wants a fraction, so 40 becomes 0.4.
    simplifier.setComplexityTarget(float(state.range(0)) / 100);
    for (auto _ : state) {
        Jt::SharedPtr<JtNode> result;
        int low = 0, high = 0;
        // A turn counts as failed also when the simplifier reports success but leaves no result or
        // no polygons.
        if (!simplifier.simplify(set, result) || !result || !result->numPolygons(low, high))
            state.SkipWithError("not done");
        state.counters["left"] = double(high) / numTriangles;
    }
}
BENCHMARK_CAPTURE(simplify, positions, 0x2)->Arg(40)->Arg(5)->Unit(benchmark::kMillisecond);
// 0xA is 0x2 with one more bit, which brings in the normals.
BENCHMARK_CAPTURE(simplify, normals, 0xA)->Arg(40)->Arg(5)->Unit(benchmark::kMillisecond);

// As exporters do it: first a look whether the surface is closed, at last long strips.
void makeLevel(benchmark::State& state) {
    const auto set = soup.set(0xA);
    KivGESimpLODOptimizer optimizer;
    // With these three switched off, the single fraction below alone decides which levels are
    // made.
    optimizer.setSmartFractions(false);
    optimizer.setExtendLevels(false);
    optimizer.setAutoLowLevels(false);
    const float fraction = float(state.range(0)) / 100;
    optimizer.setFractions(&fraction, 1);
    for (auto _ : state) {
        // A new node for each turn, so that the optimiser starts from the full mesh and not from
        // levels of the turn before.
        const auto levels = Jt::make<JtRangeLOD>();
        levels->appendChild(set);
        if (!optimizer.optimize(levels.get())) state.SkipWithError("not done");
    }
}
BENCHMARK(makeLevel)->Arg(40)->Arg(5)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
