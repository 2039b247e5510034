// An annotation must cost the same on a node with 50,000 as on one with 5,000: compare the microseconds of
// each step.
#include <quill/quill.h>

#include <benchmark/benchmark.h>

#include <chrono>
#include <string>
#include <vector>

namespace {

// Takes a model full of notes through its whole life and times each step by itself.
// annotatedAssembly builds the model; lifeOfAnnotations exports it to memory, releases it, imports
// it from the bytes, then looks up and deletes the notes. Each step works on what an earlier one
// left, so their order is fixed.
constexpr int face = 49;

// 30 properties and 2 references each, one of them into the part below
VorEntityPtr<VorAssembly> annotatedAssembly(int count) {
    VorEntityPtr<VorAssembly> assembly = VorEntityFactory::createAssembly("assembly", 1);
    const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
    VorPart* part = VorEntityFactory::createPart("part", 1);
    assembly->addChild(part);
    nodes->append(part);
    VorReference occurrence;
    occurrence.setPath(nodes);
    VorString path;
    // The path to the part is turned into text once, ahead of the loop, because all notes refer to
    // the same part.
    occurrence.getPath(path);

    std::vector<VorString> keys;
    for (int i = 0; i < 30; ++i) keys.emplace_back(("property" + std::to_string(i)).c_str());
    for (int i = 0; i < count; ++i) {
        auto* note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, assembly));
        const VorString value = std::to_string(i).c_str();
        for (const VorString& key : keys) note->addAttrProperty(key, value, 0);
        note->addReference(i, face, "", -1);
        note->addReference(i, face, path, -1);
    }
    return assembly;
}

void lifeOfAnnotations(benchmark::State& state) {
    VorEntityFactory::init();
    const int count = int(state.range(0));
    const auto measure = [&](const char* step, auto&& work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        const std::chrono::duration<double, std::micro> time = std::chrono::steady_clock::now() - start;
        // The time adds up over the rounds and kAvgIterations divides the sum by their number.
        // Dividing by count gives microseconds for one annotation: 250 ms for 50'000 notes is 5.
        state.counters[step] = {state.counters[step] + time.count() / count,
                                benchmark::Counter::kAvgIterations};
    };
    for (auto _ : state) {
        const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
        const VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
        VorEntityPtr<VorAssembly> model, back;
        unsigned char* bytes = nullptr;
        int length = 0;
        measure("create", [&] { model = annotatedAssembly(count); });
        measure("export", [&] { exporter->exportJt(model, bytes, length); });
        measure("release", [&] { model.reset(); });
        measure("import", [&] { back = static_cast<VorAssembly*>(importer->import(bytes, length)); });
        // The exporter allotted the bytes, so they go back through the library, and only after the
        // import has read them.
        VorEntityFactory::deleteMemory(bytes);
        // Each note has two references and counts twice: 5'000 notes must give 10'000. The break
        // leaves the loop in the normal way, so the models are released and fini still runs.
        if (!back || back->numPMIAssociation() != 2 * count) {
            state.SkipWithError("the annotations didn't come back");
            break;
        }
        measure("find", [&] {
            VorPMIEntity* note = nullptr;
            // Each note is looked up twice, by its position from 0 and through findPMI with
            // numbers from 1.
            for (int i = 0; i < count; ++i)
                back->getPMI(i, note, VorEntity::VorPMINOTE),
                    back->findPMI(i + 1, VorEntity::VorPMINOTE, note);
        });
        measure("delete", [&] {
            // Index 0 is deleted each time, so the rest must move up; if that took longer with
            // more notes behind it, the time for each would grow with count.
            for (int i = 0; i < count; ++i) back->deletePMI(0, VorEntity::VorPMIANNOTATION);
        });
    }
    VorEntityFactory::fini();
}
BENCHMARK(lifeOfAnnotations)
    ->Arg(5'000)
    ->Arg(50'000)
    ->ArgName("annotations")
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
