// What a mesh of a million triangles costs, beside the plain copy of its arrays.
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/shapes/VorVertexPool.h>
#include <quill/tarn/mesh/JtTopoMesh.h>
#include <quill/tarn/mesh/search/BoxTree.h>
#include <quill/tarn/mesh/strips/JtTriStripperEngine.h>

#include <benchmark/benchmark.h>

#include <cstring>
#include <memory>

namespace {

// Times single steps in the life of a triangle mesh, all on one global Grid of shared vertices.
// copyArrays sets the floor; handOver, hostHandsOver and oneByOne fill a mesh through three
// interfaces; the others take a mesh made from the grid and time one operation on it. A side of
// 708 cells gives 709 * 709 = 502'681 vertices and 1'002'528 triangles.
constexpr unsigned side = 708, numVertices = (side + 1) * (side + 1), numTriangles = 2 * side * side;

struct Grid {
    std::vector<float> coords, normals;
    std::vector<unsigned> starts, indices;

    // The coordinates start as zeros, so the third one stays 0 and the grid is flat.
    Grid() : coords(3 * numVertices), normals(3 * numVertices, 1) {
        for (unsigned i = 0; i < numVertices; ++i) {
            // Vertex i stands in column i % 709 and row i / 709: vertex 710 is at (1, 1).
            coords[3 * i] = float(i % (side + 1));
            coords[3 * i + 1] = float(i / (side + 1));
        }
        for (unsigned y = 0; y < side; ++y)
            for (unsigned x = 0; x < side; ++x) {
                const unsigned a = y * (side + 1) + x, b = a + side + 1;
                // The two triangles share the edge from a + 1 to b and run the same way round: 0 1
                // 709 and 709 1 710 in the first cell.
                indices.insert(indices.end(), {a, a + 1, b, b, a + 1, b + 1});
            }
        // One entry more than there are triangles, as the last one closes the last strip.
        for (unsigned i = 0; i <= numTriangles; ++i) starts.push_back(3 * i);
    }
    Jt::SharedPtr<JtTopoMesh> mesh() const {
        const auto mesh = Jt::make<JtTopoMesh>(Jt::Bindings::tCoords | Jt::Bindings::tNormals);
        unsigned first;
        // The records go in before the primitives, whose indices refer to them.
        mesh->vtxRecPool()->addVtxRecords(numVertices, first, coords.data(), normals.data());
        mesh->addPrimitives(0, numTriangles, starts.data(), indices.data());
        return mesh;
    }
};
// Built before main runs, so no benchmark pays for it, and const because they all share it.
const Grid grid;

void copyArrays(benchmark::State& state) {
    const auto copy = [](const auto& array) {
        // Left uninitialised, since clearing the memory first would add a second pass to the cost
        // of a plain copy.
        auto bytes = std::make_unique_for_overwrite<char[]>(array.size() * sizeof array[0]);
        std::memcpy(bytes.get(), array.data(), array.size() * sizeof array[0]);
        return bytes;
    };
    for (auto _ : state) {
        // All four copies live until the round ends, so allocating and freeing them is part of the
        // time.
        std::unique_ptr<char[]> copies[] = {copy(grid.coords), copy(grid.normals), copy(grid.starts),
                                            copy(grid.indices)};
        benchmark::DoNotOptimize(copies);
    }
}
BENCHMARK(copyArrays)->Unit(benchmark::kMillisecond);

void handOver(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(grid.mesh());
}
BENCHMARK(handOver)->Unit(benchmark::kMillisecond);

// The same through the interface of a host, which gives each record an identifier too.
void hostHandsOver(benchmark::State& state) {
    // The copy provides arrays that aren't const for the host's calls, and is made outside the
    // timed loop.
    Grid arrays = grid;
    for (auto _ : state) {
        const VorEntityPtr<VorVertexPool> pool =
            VorEntityFactory::createVertexPool(VorVertexPool::VorVERTEX, VorVertexPool::VorNONE, nullptr);
        const VorEntityPtr<VorTriStripSet> set = VorEntityFactory::createTriStripSet(pool);
        int first, end;
        if (!pool->addVertices(arrays.coords.data(), numVertices, arrays.normals.data(), numVertices, nullptr,
                               0, nullptr, nullptr, first, end) ||
            !set->addPrims(numTriangles, arrays.starts.data(), arrays.indices.data(), 3 * numTriangles, 0))
            state.SkipWithError("refused");
    }
}
BENCHMARK(hostHandsOver)->Unit(benchmark::kMillisecond);

void oneByOne(benchmark::State& state) {
    for (auto _ : state) {
        const auto mesh = Jt::make<JtTopoMesh>();
        // With steps of 3, i % 7 runs through 0, 3, 6, 2, 5, 1, 4, so neighbouring primitives
        // differ in group and the sorting has work to do.
        for (unsigned i = 0; i < numVertices; i += 3)
            mesh->addPrimitive(i % 7, 3, grid.coords.data() + 3 * i);
        mesh->prims(); // sorts them by their groups
    }
}
BENCHMARK(oneByOne)->Unit(benchmark::kMillisecond);

void collocate(benchmark::State& state) {
    const auto mesh = grid.mesh();
    for (auto _ : state) mesh->vtxRecPool()->collocate(true);
}
BENCHMARK(collocate)->Unit(benchmark::kMillisecond);

void joinHalfEdges(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        // A new mesh each round, built with the clock stopped, so that no round finds the topology
        // of an earlier one.
        const auto mesh = grid.mesh();
        state.ResumeTiming();
        mesh->ensureTopology();
    }
}
BENCHMARK(joinHalfEdges)->Unit(benchmark::kMillisecond);

void buildBoxTree(benchmark::State& state) {
    const auto mesh = grid.mesh();
    for (auto _ : state) benchmark::DoNotOptimize(Jt::BoxTree(*mesh));
}
BENCHMARK(buildBoxTree)->Unit(benchmark::kMillisecond);

void strip(benchmark::State& state) {
    const auto mesh = grid.mesh(), strips = Jt::make<JtTopoMesh>();
    for (auto _ : state) JtTriStripperEngine().apply(*strips, *mesh);
    // A higher number means longer strips; one strip for each triangle would give 1.
    state.counters["triangles a strip"] = double(numTriangles) / strips->numPrims();
}
BENCHMARK(strip)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
