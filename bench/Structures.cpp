// Every step of building, naming, finding and releasing a structure must cost the same in a large one as in a
// small one, also when all nodes have one name and place one part.
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/hierarchy/VorReference.h>
#include <quill/hierarchy/VorReferenceMap.h>

#include <benchmark/benchmark.h>

#include <string>

namespace {

// SetUp and TearDown run outside the timed loop. The body of a benchmark has returned before
// TearDown, so its pointers have let go of their entities when the library ends.
class Library : public benchmark::Fixture {
  public:
    void SetUp(benchmark::State&) override { VorEntityFactory::init(); }
    void TearDown(benchmark::State&) override { VorEntityFactory::fini(); }
};

// All instances place the same part.
VorEntityPtr<VorAssembly> placeOften(VorPart* part, std::int64_t count) {
    VorEntityPtr<VorAssembly> top = VorEntityFactory::createAssembly("top", 0);
    for (std::int64_t i = 0; i < count; ++i) {
        VorInstance* instance = VorEntityFactory::createInstance(part);
        int id = 0;
        // Nobody uses the id; asking for it puts its cost into the time of building.
        instance->getId(id);
        top->addChild(instance);
    }
    return top;
}

BENCHMARK_DEFINE_F(Library, buildAndRelease)(benchmark::State& state) {
    for (auto _ : state) {
        VorEntityPtr<VorPart> part = VorEntityFactory::createPart("bolt", 0);
        // Releases the assembly and its instances within the turn, while the part still lives.
        placeOften(part, state.range(0)).reset();
    }
    // If each step costs the same at any size, the items per second agree for 1,000 and 100,000
    // instances.
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK_REGISTER_F(Library, buildAndRelease)->Arg(1'000)->Arg(100'000)->ArgName("instances");

// Downwards, so that every new child has a long way to the root above it.
BENCHMARK_DEFINE_F(Library, buildDeep)(benchmark::State& state) {
    for (auto _ : state) {
        VorEntityPtr<VorAssembly> root = VorEntityFactory::createAssembly("a", 0);
        // A plain pointer is enough, since each assembly is held by the one above it and the first
        // by root. The whole chain is released at the end of the turn, within the time.
        VorAssembly* lowest = root;
        for (std::int64_t i = 0; i < state.range(0); ++i) {
            VorAssembly* next = VorEntityFactory::createAssembly("a", 0);
            lowest->addChild(next);
            lowest = next;
        }
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK_REGISTER_F(Library, buildDeep)->Arg(1'000)->Arg(100'000)->ArgName("depth");

BENCHMARK_DEFINE_F(Library, resolveByMap)(benchmark::State& state) {
    VorEntityPtr<VorPart> part = VorEntityFactory::createPart("bolt", 0);
    VorEntityPtr<VorAssembly> top = placeOften(part, state.range(0));
    VorEntityPtr<VorReferenceMap> map = VorEntityFactory::createReferenceMap();
    // The key of a child is its index as text. Filling the map is not timed.
    for (int i = 0; i < top->numChildren(); ++i) map->add(std::to_string(i).c_str(), top->child(i));
    VorReference reference;
    VorReferenceLink* link = nullptr;
    reference.addLink(link);
    // Asks for the child added last, "999" among 1,000, which a search from the front would find
    // last.
    link->setReferenceId(VorHierarchy::VorINST_REFID_PDM, std::to_string(state.range(0) - 1).c_str());
    for (auto _ : state) {
        // Takes away the answer of the turn before, so that resolve has to look it up again.
        link->setNode(nullptr);
        benchmark::DoNotOptimize(reference.resolve(top, map));
    }
}
BENCHMARK_REGISTER_F(Library, resolveByMap)->Arg(1'000)->Arg(100'000)->ArgName("instances");

} // namespace

BENCHMARK_MAIN();
