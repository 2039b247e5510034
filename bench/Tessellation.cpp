/*
 * Times the tessellation of a crowd of bodies and, apart from that, the evaluation of one NURBS
 * surface, for which it counts heap allocations. A Job holds the B-rep, the numbers of its faces
 * and one tessellator, all made before the clock starts; each run fills a new mesh. One benchmark
 * varies faces and threads, another lets one thread and eight take turns on the same Job. The
 * operators new and delete are replaced for the program, and evaluateNurbs reads their count
 * before and after its loop.
 */
#include "../tests/JtBrep/Bodies.h"
#include "SideBySide.h"

#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>
#include <numeric>

// How long a B-rep of trimmed faces takes, by the number of its faces and of threads. Chords may sag by 1/50
// of a body's height.

namespace {
thread_local long allocations = 0; // a common count would slow the threads down
}
// Replacements must stand at global scope, which is why the unnamed namespace is closed around
// them. The memory comes from malloc, so both forms of delete have to use free.
[[gnu::noinline]] void* operator new(std::size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

// Mixes flat and curved bodies, so that faces differ in the work they make. Job asks the B-rep for
// its number of faces and does not rely on the one wanted here.
Jt::SharedPtr<bodies::Brep> model(int faces) {
    const std::array<float, 16> heights{1, 1.2f, 1, 2, 1, 3, 2, 1, 2, 2, 4, 1, 1, 2, 1, 1.5f};
    return bodies::crowd(
        {bodies::plate(1, 4, 1, 2), bodies::hills(heights), bodies::cone(2, 3), bodies::plate(3, 1, .3f, 2)},
        bodies::Index(faces), 5);
}

class Job {
  public:
    explicit Job(int faces) : _brep(model(faces)), _faces(_brep->numFaces()), _tessellator(_brep) {
        std::iota(_faces.begin(), _faces.end(), 0u);
    }
    // Sets the thread count each time, so one Job can switch between one thread and eight.
    Jt::SharedPtr<JtTopoMesh> run(int threads) {
        GuardedVertexInfoList info;
        const auto mesh = Jt::make<JtTriStripTopoMesh>(Jt::Bindings::tCoords | Jt::Bindings::tNormals);
        _tessellator.setThreadCount(threads);
        _tessellator.tessellate(_faces, JtBrepTessParams(0.35f, -0.04f), mesh, info);
        return mesh;
    }
    std::size_t badFaces() const { return _tessellator.badFaces().size(); }

  private:
    // Stays first: members are initialised in the order of their declaration, and the other two
    // are made from it.
    const Jt::SharedPtr<bodies::Brep> _brep;
    std::vector<std::uint32_t> _faces;
    JtParaBrepTessellator _tessellator;
};

void tessellate(benchmark::State& state) {
    Job job(int(state.range(0)));
    for (auto _ : state) state.counters["records"] = job.run(int(state.range(1)))->numVtxRecs();
    state.counters["bad"] = double(job.badFaces());
    // The rate multiplies by the turns and divides by the time: 10,000 faces in 20 ms a turn are
    // 500,000 a second.
    state.counters["faces/s"] =
        benchmark::Counter(double(state.range(0)), benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(tessellate)
    ->ArgNames({"faces", "threads"})
    ->ArgsProduct({{10000}, {1, 2, 4, 8}})
    ->Args({1000, 8})
    ->Args({100000, 8})
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// Eight cores must be at least six times as fast as one.
void eightThreadsAgainstOne(benchmark::State& state) {
    Job job(10000);
    // The meshes are returned, so that SideBySide frees them after its clock has stopped. Medians
    // of 120 and 20 ms give 6, just enough.
    const SideBySide times(state, [&] { return job.run(1); }, [&] { return job.run(8); });
    state.counters = {
        {"one", times.first()}, {"eight", times.second()}, {"as fast", times.first() / times.second()}};
}
BENCHMARK(eightThreadsAgainstOne)->Iterations(21)->Unit(benchmark::kMillisecond);

void evaluateNurbs(benchmark::State& state) {
    // Five control points of degree 3 need 5 + 3 + 1 = 9 knots. The parameters run from 0 to 2.
    const float knots[] = {0, 0, 0, 0, 1, 2, 2, 2, 2};
    std::vector<float> points;
    // A net of five by five points, each with a weight in fourth place. The weights differ, so the
    // surface is truly rational; i = 7 gives 2, 1, 4 and 1.1.
    for (int i = 0; i < 25; ++i)
        points.insert(points.end(), {float(i % 5), float(i / 5), float(i * 7 % 5), 1 + .1f * float(i % 3)});
    Jt::NURBSSurface<float> surface;
    surface.set(3, 3, 5, 5, knots, knots, points.data(), 4);
    JtVec3f p, du, dv;
    float t = 0;
    const long before = allocations;
    for (auto _ : state) {
        // Walks along a diagonal and starts again near its end, so that t and 2 - t both stay
        // within the knots.
        t = t < 1.9f ? t + .01f : 0;
        surface.evaluateTangents({t, 2 - t}, p, du, dv);
        benchmark::DoNotOptimize(p);
    }
    // The sum over all turns, not an average, and of this thread only.
    state.counters["allocations"] = double(allocations - before);
}
BENCHMARK(evaluateNurbs);

} // namespace

BENCHMARK_MAIN();
