// Putting a node onto a layer, asking for its layers and letting it go must not depend on how many nodes
// share them.
#include <quill/attributes/VorLayer.h>
#include <quill/attributes/layers/_VorLayerManager.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/VorPart.h>

#include <benchmark/benchmark.h>

#include <vector>

namespace {

void layerWholeModel(benchmark::State& state) {
    VorEntityFactory::init();
    _VorLayerManager& manager = *_VorLayerManager::instance();
    std::vector<VorEntityPtr<VorPart>> parts(std::size_t(state.range(0)));
    for (auto _ : state) {
        state.PauseTiming();
        for (auto& part : parts) part = VorEntityFactory::createPart("part", 0);
        state.ResumeTiming();
        for (auto& part : parts) manager.createLayer(1)->add(part);
        for (auto& part : parts) benchmark::DoNotOptimize(manager.findLayersContainingEntity(part));
        for (auto& part : parts) part.reset();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
    parts.clear();
    VorEntityFactory::fini();
}
BENCHMARK(layerWholeModel)->Arg(1'000)->Arg(300'000)->ArgName("parts")->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
