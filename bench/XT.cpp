// Each step costs as much for each face of a large body as of a small one.
#include "../tests/XTBodies.h"

#include <benchmark/benchmark.h>

#include <chrono>

namespace {

/// Cylinders in a row, so that no face or loop grows with the body.
xt::Faces manyFaces(int count) {
    // Adds whole cylinders, so the last one may bring the number above `count`. The number of
    // faces so far, read before the new ones are added, is also the place of the next cylinder,
    // and no two share one.
    xt::Faces faces;
    while (int(faces.size()) < count)
        for (const auto& face : xt::cylinderFaces(1, 2, double(faces.size()))) faces.push_back(face);
    return faces;
}

void wholeRoad(benchmark::State& state, xt::Faces (*shape)(int)) {
    using namespace xt;
    VorEntityFactory::init(VorEntityFactory::VorMARBEL_ON);
    // Divides by the number asked for: 3 ms for 2,000 faces are 1.5 microseconds a face. Counters
    // are sorted by name, so the digits keep the steps in order.
    const auto timed = [&](const char* step, auto work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        state.counters[step] =
            std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count() /
            double(state.range(0));
    };
    for (auto _ : state) {
        const Ptr<VorPart> part = VorEntityFactory::createPart("part", 1);
        const Ptr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
        const Ptr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
        part->setUnits(VorMETERS);
        importer->setXTBrepEditOption(VorCADImporter::VorXTBREP_FOR_EDIT_ON);
        Ptr<VorXTBody> body;
        VorEntityList *faults = nullptr, *shapes = nullptr;
        VorTessParams* params = nullptr;
        unsigned char* bytes = nullptr;
        // Used twice: for the number of faults in the check, then for the length of the exported
        // bytes, which the import needs.
        int count = 0;
        exporter->getLODParams(0, params);
        exporter->setNumLOD(1);
        // From here each step works on what the ones before it left, so their order is fixed.
        timed("1 build", [&] { body = solid({shape(int(state.range(0)))}); });
        facesOf(body)[0]->setXTMaterial(color(1, 0, 0),
                                        Checked()); // so that an import looks for the shape of each face
        timed("2 prepare", [&] { part->addBody(body, Checked()); });
        timed("3 check", [&] { body->checkValidity(count, faults, Checked()); });
        timed("4 mesh", [&] { body->tessellate(Ptr<VorTessParams>(params), shapes); });
        timed("5 export", [&] { exporter->exportJt(part, bytes, count); });
        // The pointer is a temporary, so releasing what was imported belongs to this step.
        timed("6 import", [&] { Ptr<VorHierarchy>(importer->import(bytes, count)); });
        // Takes over both lists, so that they go at the end of the turn, outside the steps.
        const Ptr<VorEntityList> lists[] = {faults, shapes};
        VorEntityFactory::deleteMemory(bytes);
    }
    state.SetLabel("microseconds a face");
    VorEntityFactory::fini();
}
BENCHMARK_CAPTURE(wholeRoad, cylinders, manyFaces)
    ->Arg(2'000)
    ->Arg(20'000)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
// Here the two end faces have as many edges as the prism has sides, so their loops grow with the
// body, unlike those of the cylinders. A lambda without captures turns into the plain function
// pointer that wholeRoad takes.
BENCHMARK_CAPTURE(wholeRoad, prism, [](int sides) { return xt::prismFaces(sides, 1, 2); })
    ->Arg(2'000)
    ->Arg(20'000)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
