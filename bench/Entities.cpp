// Creating and releasing an object must not depend on how many others are alive.
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityList.h>

#include <benchmark/benchmark.h>

namespace {

void createAndRelease(benchmark::State& state) {
    VorEntityFactory::init();
    VorEntityList* alive = VorEntityFactory::createEntityList(int(state.range(0)));
    for (std::int64_t i = 0; i < state.range(0); ++i) alive->append(VorEntityFactory::createEntityList());
    for (auto _ : state) {
        const VorEntityList* list = VorEntityFactory::createEntityList();
        list->ref();
        list->unref();
    }
    alive->unref();
    VorEntityFactory::fini();
}
BENCHMARK(createAndRelease)->Arg(1'000)->Arg(10'000'000)->ArgName("alive");

} // namespace

BENCHMARK_MAIN();
