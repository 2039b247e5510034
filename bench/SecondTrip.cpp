// Import and export of a large assembly of B-reps, one face of which was painted anew: what nobody touched
// costs no meshing. `bodies` has them as XT bodies, and `plain` is the same model without its B-reps.
#include "../tests/roads/content/Brep.h"

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {

using F = VorEntityFactory;
using I = VorCADImporter;
using X = VorCADExporter;
namespace fs = std::filesystem;

constexpr int parts = 2000;

// The form decides how the library starts, whether parts are converted, what is exported and
// whether a face is painted.
enum Form { breps, bodies, plain };

// The plain form gets its B-reps here too; they stay behind when secondTrip exports with
// VorTESS_ONLY.
VorEntityPtr<VorHierarchy> assemblyOfBlocks(Form form) {
    const VorEntityPtr<VorAssembly> top = F::createAssembly("top", 1);
    for (int i = 0; i < parts; ++i) {
        const VorEntityPtr<VorPart> part = F::createPart(("part" + std::to_string(i)).c_str(), i + 1);
        part->setUnits(VorMILLIMETERS);
        part->setBrep(content::DrilledBlock().brep());
        if (form == bodies) part->convertBrep();
        top->addChild(part);
    }
    return top.get();
}

// Goes down to the first face of the part in the middle, child 1000 of 2000. A missing level ends
// the chain, and then nothing is painted. The casts need an assembly whose children are parts.
void paintOneFace(VorHierarchy& top) {
    VorBrep* brep = nullptr;
    VorRegion* region = nullptr;
    VorShell* shell = nullptr;
    VorFace* face = nullptr;
    auto* part = static_cast<VorPart*>(static_cast<VorAssembly&>(top).child(parts / 2));
    if (part->getBrep(brep) && brep->getChild(region, 0) && region->getChild(shell, 0) &&
        shell->getChild(face, 0))
        face->setMaterial(content::paint(1));
}

void secondTrip(benchmark::State& state, Form form) {
    F::init(form == bodies ? F::VorMARBEL_ON : F::VorMARBEL_OFF);
    const fs::path folder = fs::temp_directory_path() / "quill-bench-second-trip";
    const VorEntityPtr<VorCADExporter> exporter = F::createCADExporter();
    exporter->setExportPath(folder.c_str());
    exporter->setExportOption(X::VorMONOLITHIC);
    exporter->setExportOption(form == plain ? X::VorTESS_ONLY : X::VorTESS_AND_BREP);
    // This first export is not timed and writes the file that the loop imports. The file has its
    // name from the assembly, "top".
    if (!exporter->exportJt(assemblyOfBlocks(form))) state.SkipWithError("not exported");
    const VorEntityPtr<VorCADImporter> importer = F::createCADImporter();
    importer->setShapeLoadOption(I::VorALL_LODS, 0);
    // The tessellation comes in along with the B-reps, so there is one to reuse for the faces that
    // stay unpainted.
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    for (auto _ : state) {
        // The imported tree goes at the end of each turn, so its release is part of the time.
        const VorEntityPtr<VorHierarchy> top = importer->import((folder / "top.jt").c_str());
        // The bodies and the plain model go out just as they came in.
        if (form == breps) paintOneFace(*top);
        if (!exporter->exportJt(top)) state.SkipWithError("not exported");
    }
    fs::remove_all(folder);
    F::fini();
}
BENCHMARK_CAPTURE(secondTrip, breps, breps)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(secondTrip, bodies, bodies)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(secondTrip, plain, plain)->Iterations(5)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
