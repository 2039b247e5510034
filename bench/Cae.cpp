// A node with a vector in each of 10 steps must cost the same however many there are. Each counter is the
// cost of one among 200,000 over that among 20,000.
#include <quill/quill.h>

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <ctime>
#include <numeric>
#include <vector>

namespace {

// Measures what a node and its results cost in processor time and in memory, at two sizes.
// costsOfANode builds a mesh of strips, gives its nodes ids and ten vector arrays, exports the
// part, empties the manager and imports the file again. It fills its Costs in the order of these
// names, by which perNode labels the ratios. The manager is shared by all calls, so each call
// leaves it empty for the next.
constexpr const char* stages[] = {"ids", "values", "export", "import", "memory"};
using Costs = std::array<double, std::size(stages)>;

// Of all threads together: on a busy machine the clock on the wall favours short work.
template <class F> double seconds(F&& work) {
    const std::clock_t start = std::clock();
    work();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

double bytesInUse() {
    const auto heap = mallinfo2();
    // Large blocks are mapped on their own and counted in hblkhd, not in uordblks, so the sum
    // needs both.
    return double(heap.uordblks + heap.hblkhd);
}

Costs costsOfANode(int count) {
    constexpr int strip = 100;
    VorCaeManager& manager = *VorEntityFactory::getCaeManager();
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("mesh", 1);
    VorTriStripSet* mesh = VorEntityFactory::createTriStripSet();
    part->addPolyShape(mesh, 0);
    std::vector<float> points;
    // Integer division makes a zigzag between two lines: point 137 is in the second strip, at (18,
    // 3, 0).
    for (int i = 0; i < count; ++i)
        points.insert(points.end(), {float(i % strip / 2), float(i / strip * 2 + i % 2), 0});
    // These addresses point into `points`, which must not grow from here on, or they would dangle.
    std::vector<float*> locations;
    for (float* point = points.data(); point != points.data() + points.size(); point += 3)
        locations.push_back(point);
    // Each strip takes 100 points from its first address on, so count must be a multiple of 100.
    for (int i = 0; i < count; i += strip) mesh->addPrim(locations[std::size_t(i)], strip);
    std::vector<int> nodes(locations.size());
    std::iota(nodes.begin(), nodes.end(), 1);
    const std::vector<double> values(points.begin(), points.end());

    Costs costs;
    // Taken when the mesh and the input arrays exist already, so that the difference leaves them
    // out.
    const double before = bytesInUse();
    VorEntityList* made = nullptr;
    costs[0] = seconds([&] { manager.createCaeIds(nodes.data(), count, locations.data(), mesh, made); });
    const VorEntityPtr<VorEntityList> ids = made;
    costs[1] = seconds([&] {
        const VorString names[] = {"x", "y", "z"};
        for (const char* label : {"0", "1", "2", "3", "4", "5", "6", "7", "8", "9"}) {
            auto* array = manager.createCaeResultQuantityVectorArray(
                "shift", "transient", VorCaeResultQuantityArray::VorCAE_LOCATION_NODAL, VorCaeUnits::Meter,
                names);
            array->addResultQuantityValues(ids, values.data());
            VorCaeResultStep* step = manager.createCaeResultStep("time", label);
            step->addResultQuantityArray(array);
            manager.createCaeResult("load")->add(step);
        }
    });
    costs[4] = bytesInUse() - before;

    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    const VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
    unsigned char* file = nullptr;
    int length = 0;
    costs[2] = seconds([&] { exporter->exportJt(part, file, length); });
    // Without this, the check after the import could find the old arrays instead of those from the
    // file.
    manager.destroyAll();
    VorEntityPtr<VorHierarchy> read;
    costs[3] = seconds([&] { read = importer->import(file, length); });
    // Index 9 is the last of the ten arrays. An import that lost values must not pass for a fast
    // one.
    if (int found = 0; !manager.resultQuantityArray(9)->numResultQuantityValues(found) || found != count)
        std::abort();
    VorEntityFactory::deleteMemory(file);
    manager.destroyAll();
    for (double& cost : costs) cost /= count;
    return costs;
}

void perNode(benchmark::State& state) {
    VorEntityFactory::init();
    Costs few, many; // the least of all turns, which others disturbed least
    // Far above any real cost, so that the first turn replaces it.
    few.fill(1e300);
    many.fill(1e300);
    const auto least = [](double a, double b) { return std::min(a, b); };
    for (auto _ : state) {
        std::ranges::transform(few, costsOfANode(20'000), few.begin(), least);
        std::ranges::transform(many, costsOfANode(200'000), many.begin(), least);
    }
    // 1 means that a node costs the same at both sizes; 3 µs among many over 2 µs among few gives
    // 1.5.
    for (std::size_t i = 0; i < few.size(); ++i) state.counters[stages[i]] = many[i] / few[i];
    VorEntityFactory::fini();
}
BENCHMARK(perNode)->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
