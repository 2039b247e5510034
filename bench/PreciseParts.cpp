// Parts of precise geometry, exported by default. Many small ones may take no longer on all cores than on one
// even when others use the machine, and a fourth of it when it is free.
#include "../tests/XTBodies.h"
#include "../tests/roads/content/Brep.h"

#include <benchmark/benchmark.h>

#include <sys/resource.h>
#include <thread>

namespace {

using F = VorEntityFactory;
using Root = VorEntityPtr<VorHierarchy>;

// Block i sits at x = 5 * i, so three blocks start at 0, 5 and 10. The temporary block lives until
// the end of the statement, so its region is still there when addChild takes the pointer.
VorEntityPtr<VorBrep> blocks(int count) {
    VorEntityPtr<VorBrep> brep = F::createBrep();
    for (int i = 0; i < count; ++i) brep->addChild(content::DrilledBlock({5. * i, 0, 0}).region.get());
    return brep;
}

// The parts get the ids 1 to `parts`, as 0 belongs to the top. Each part is filled before it joins
// the assembly. The returned Root takes hold of the assembly before the local pointer lets go.
template <class Fill> Root assemblyOf(int parts, Fill&& fill) {
    const VorEntityPtr<VorAssembly> top = F::createAssembly("top", 0);
    for (int i = 0; i < parts; ++i) {
        const VorEntityPtr<VorPart> part = F::createPart(("part" + std::to_string(i)).c_str(), i + 1);
        part->setUnits(VorMILLIMETERS);
        fill(*part);
        top->addChild(part);
    }
    return top.get();
}

Root partsWithBlocks() {
    return assemblyOf(2000, [](VorPart& part) { part.setBrep(blocks(1).get()); });
}
// The units of the XT side are set before the first prism is made and are the same as those
// assemblyOf gives each part.
Root partsWithXTBodies() {
    xt::F::setUnits(VorMILLIMETERS, xt::Checked());
    return assemblyOf(2000, [](VorPart& part) { part.addBody(xt::prism(4, 10, 20), xt::Checked()); });
}
// Integer division gives 1428 blocks in one B-rep, the last at x = 7135. With a single part,
// threads can only share work inside that part.
Root partOfManyFaces() {
    return assemblyOf(1, [](VorPart& part) { part.setBrep(blocks(10'000 / 7).get()); });
}

double seconds(const timeval& time) { return double(time.tv_sec) + 1e-6 * double(time.tv_usec); }

/// Others that use every core.
class BusyMachine {
  public:
    explicit BusyMachine(int loops) {
        for (int i = 0; i < loops; ++i)
            _loops.emplace_back([](const std::stop_token& end) {
                while (!end.stop_requested()) benchmark::DoNotOptimize(&end);
            });
    }

  private:
    // Needs no destructor of its own: a jthread asks its loop to stop and joins it when the vector
    // goes. With no loops the vector stays empty and the machine is left alone.
    std::vector<std::jthread> _loops;
};

void exported(benchmark::State& state, Root (*model)()) {
    F::init(F::VorMARBEL_ON);
    VorEnvironment::setOption(VorEnvironment::VorMAX_TASK_THREADS, int(state.range(0)));
    const VorEntityPtr<VorCADExporter> exporter = F::createCADExporter();
    double system = 0, all = 0;
    for (auto _ : state) {
        state.PauseTiming();
        Root root = model();
        const BusyMachine others(int(state.range(1)));
        unsigned char* bytes = nullptr;
        int length = 0;
        rusage before, after;
        // RUSAGE_SELF adds up all threads of the process, the busy loops included, so user times
        // compare only between runs with the same number of others.
        getrusage(RUSAGE_SELF, &before);
        state.ResumeTiming();
        if (!exporter->exportJt(root, bytes, length)) state.SkipWithError("not exported");
        state.PauseTiming();
        getrusage(RUSAGE_SELF, &after);
        system += seconds(after.ru_stime) - seconds(before.ru_stime);
        all += seconds(after.ru_utime) - seconds(before.ru_utime);
        F::deleteMemory(bytes);
        root = nullptr;
        state.ResumeTiming();
    }
    // kAvgIterations divides the sums by the number of turns.
    state.counters = {{"user", benchmark::Counter(all, benchmark::Counter::kAvgIterations)},
                      {"system", benchmark::Counter(system, benchmark::Counter::kAvgIterations)}};
    F::fini();
}
// Compare {8, 0} with {1, 0} for a free machine and {8, 8} with {1, 8} for a busy one. Real time
// counts, because the processor time of the calling thread would leave out what the other threads
// do.
void withThreads(benchmark::internal::Benchmark* b) {
    b->ArgNames({"threads", "others"})->Args({1, 0})->Args({8, 0})->Args({1, 8})->Args({8, 8});
    b->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(exported, partsWithBlocks, partsWithBlocks)->Apply(withThreads);
BENCHMARK_CAPTURE(exported, partsWithXTBodies, partsWithXTBodies)->Apply(withThreads);
BENCHMARK_CAPTURE(exported, partOfManyFaces, partOfManyFaces)->Apply(withThreads);

} // namespace

BENCHMARK_MAIN();
