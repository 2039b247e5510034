// A million triangles go into a shape with one call for the vertices and one for the triangles. That may take
// twice as long as copying the same arrays into new memory.
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/shapes/sets/_VorTriStripSet.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

#include <benchmark/benchmark.h>

#include <cstring>
#include <malloc.h>
#include <memory>
#include <tuple>

namespace {

// Gives 709 * 709 = 502,681 vertices and 2 * 708 * 708 = 1,002,528 triangles.
constexpr unsigned side = 708; // a grid of quads, two triangles each
constexpr unsigned vertices = (side + 1) * (side + 1), triangles = 2 * side * side;

// Flat arrays as the shape calls take them. Triangle t has the indices from starts[t] up to, but
// not including, starts[t + 1], so starts holds one entry more than there are triangles.
struct Grid {
    std::vector<float> coords, normals;
    std::vector<unsigned> starts{0}, indices;
    Grid() {
        for (unsigned y = 0; y <= side; ++y)
            for (unsigned x = 0; x <= side; ++x) {
                coords.insert(coords.end(), {float(x), float(y), 0});
                normals.insert(normals.end(), {0, 0, 1});
            }
        for (unsigned y = 0; y < side; ++y)
            for (unsigned x = 0; x < side; ++x) {
                // The corner a is at (x, y) and b one row further. The first quad has a = 0 and b
                // = 709 and gives the triangles 0, 1, 709 and 709, 1, 710.
                const unsigned a = y * (side + 1) + x, b = a + side + 1;
                indices.insert(indices.end(), {a, a + 1, b, b, a + 1, b + 1});
                // Comes after the indices, as it reads their new size: after the first quad that
                // is 6, and 3 and 6 are added.
                starts.insert(starts.end(), {unsigned(indices.size()) - 3, unsigned(indices.size())});
            }
    }
};

// new T[] leaves numbers uninitialised, so the memory is written once, by the copy; make_unique
// would fill it with zeros first. T must be trivially copyable.
template <class T> std::unique_ptr<T[]> copy(const std::vector<T>& from) {
    std::unique_ptr<T[]> to(new T[from.size()]);
    std::memcpy(to.get(), from.data(), from.size() * sizeof(T));
    return to;
}

void copyArrays(benchmark::State& state) {
    const Grid grid;
    for (auto _ : state) {
        const auto all =
            std::tuple(copy(grid.coords), copy(grid.normals), copy(grid.starts), copy(grid.indices));
        // Lets the addresses escape, so that the compiler can't drop copies nobody reads. The
        // arrays are freed at the end of the turn, and that counts as well.
        benchmark::DoNotOptimize(&all);
        benchmark::ClobberMemory();
    }
}

VorEntityPtr<VorTriStripSet> fill(Grid& grid) {
    const VorEntityPtr pool =
        VorEntityFactory::createVertexPool(VorVertexPool::VorVERTEX, VorVertexPool::VorNONE, nullptr);
    int first, end;
    pool->addVertices(grid.coords.data(), vertices, grid.normals.data(), vertices, nullptr, 0, nullptr,
                      nullptr, first, end);
    const VorEntityPtr set = VorEntityFactory::createTriStripSet(pool.get());
    // Each strip is a single triangle of three indices.
    set->addPrims(triangles, grid.starts.data(), grid.indices.data(), unsigned(grid.indices.size()), 0);
    return set;
}

void fillShape(benchmark::State& state) {
    VorEntityFactory::init();
    Grid grid;
    // The set is a temporary, so each turn also pays for releasing it.
    for (auto _ : state) benchmark::DoNotOptimize(fill(grid)->numOfSets());
    VorEntityFactory::fini();
}

// Looks at the mesh in place.
void viewShape(benchmark::State& state) {
    VorEntityFactory::init();
    Grid grid;
    const auto set = fill(grid);
    const auto mesh = _VorShape::cast(set.get())->topoMesh();
    for (auto _ : state) {
        Jt::TopoMeshConstInternals view;
        mesh->_acquireInternals(view);
        benchmark::DoNotOptimize(view.coords);
    }
    VorEntityFactory::fini();
}

// As a host reads it: triangle after triangle.
void readShape(benchmark::State& state) {
    VorEntityFactory::init();
    Grid grid;
    const auto set = fill(grid);
    for (auto _ : state)
        for (int i = 0; i < set->numOfSets(); ++i) {
            // One call for each triangle, over a million in a turn. The arrays handed out belong
            // to the caller. The pool was filled without colours and textures, so vertices and
            // normals are what goes back.
            float *verts, *norms, *colors, *textures;
            int counts[4];
            set->getInternal(verts, counts[0], norms, counts[1], colors, counts[2], textures, counts[3], i);
            VorEntityFactory::deleteMemory(verts);
            VorEntityFactory::deleteMemory(norms);
        }
    VorEntityFactory::fini();
}

BENCHMARK(copyArrays)->Unit(benchmark::kMillisecond);
BENCHMARK(fillShape)->Unit(benchmark::kMillisecond);
BENCHMARK(viewShape);
BENCHMARK(readShape)->Unit(benchmark::kMillisecond);

} // namespace

int main(int argc, char** argv) {
    // One mebibyte, while the smallest array of the grid takes about four. Setting it also stops
    // glibc from raising the threshold by itself after a large block was freed; later turns would
    // then get used memory. It has to come before the first benchmark, hence a main of its own.
    mallopt(M_MMAP_THRESHOLD, 1 << 20); // large arrays are new memory every time, for both sides
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
