// Adding, exporting and importing must cost the same for each primitive, however many a set holds.
#include <quill/quill.h>

#include <benchmark/benchmark.h>

#include <unistd.h>

#include <filesystem>
#include <random>

namespace {

// Times three steps on a set of random cylinders: building it, exporting it and importing it
// again. `plant` makes the part, `write` leaves it as plant.jt in a folder of this process, and
// `read` opens that file. `primitives` writes once before the clock starts, because `read` and the
// size counter both need the file, and removes the folder at the end.
const std::filesystem::path folder =
    std::filesystem::temp_directory_path() / ("quill-prims-" + std::to_string(getpid()));

/// Cylinders anywhere; a material for each hundred, given from the last handle to the first
VorEntityPtr<VorPart> plant(unsigned count) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("plant", 1);
    VorAdvPrimSet* set = VorEntityFactory::createAdvPrimSet();
    part->setAdvPrim(set);
    std::mt19937 random(1);
    std::uniform_real_distribution<double> any(0.1, 1);
    VorAdvPrimHandle handle = 0;
    for (unsigned i = 0; i < count; ++i) {
        // Three groups of three numbers and two single ones make the 11 that a cylinder takes.
        double v[11];
        for (double& number : v) number = any(random);
        set->addPrimitive(VorEntityFactory::createAdvPrimCylinder(v, v + 3, v + 6, v[9], v[10], 1), handle);
    }
    VorMaterial* material = nullptr;
    for (unsigned i = 0; i < count; ++i) {
        // The first turn makes a material, so none is null below. With 20,000 cylinders, turns 0
        // to 99 give the first one to handles 19,999 down to 19,900.
        if (i % 100 == 0) material = VorEntityFactory::createMaterial();
        set->addAttrib(count - 1 - i, material);
    }
    return part;
}

void write(VorPart* part) {
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    exporter->setExportPath(folder.c_str());
    exporter->exportJt(part);
}

void read(VorPart*) {
    const VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
    const VorEntityPtr<VorHierarchy> part = importer->import((folder / "plant.jt").c_str());
}

void primitives(benchmark::State& state, void (*step)(VorPart*)) {
    const auto count = unsigned(state.range(0));
    // The part must be gone before fini, which is why it lives in a block of its own.
    VorEntityFactory::init();
    {
        const VorEntityPtr<VorPart> part = plant(count);
        write(part);
        // Without a step the part is planted anew and released again within the timed turn.
        for (auto _ : state) step ? step(part) : void(plant(count));
    }
    VorEntityFactory::fini();
    state.SetItemsProcessed(state.iterations() * count);
    state.counters["bytes_each"] = double(std::filesystem::file_size(folder / "plant.jt")) / count;
    std::filesystem::remove_all(folder);
}

void sizes(benchmark::internal::Benchmark* each) {
    each->Arg(20'000)->Arg(200'000)->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(primitives, add, nullptr)->Apply(sizes);
BENCHMARK_CAPTURE(primitives, write, write)->Apply(sizes);
BENCHMARK_CAPTURE(primitives, read, read)->Apply(sizes);

} // namespace

BENCHMARK_MAIN();
