// Adding a member to a view, and reading one after an import, must not depend on how many the view has.
#include <quill/quill.h>

#include <benchmark/benchmark.h>

#include <filesystem>

namespace {

// One model view and `count` notes. The results of createPMI are dropped, because the part holds
// what was made for it.
VorEntityPtr<VorPart> partWithNotes(int count) {
    VorEntityPtr<VorPart> part = VorEntityFactory::createPart("views", 1);
    VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, part);
    for (int i = 0; i < count; ++i) VorEntityFactory::createPMI(VorEntity::VorPMINOTE, part);
    return part;
}

// The index counts among the model views alone, so 0 is the first of them whatever else the node
// has. The node must have one, and the reference is good only as long as the node lives.
VorPMIModelView& viewOf(VorUnitHierarchy& node) {
    VorPMIEntity* view = nullptr;
    node.getPMI(0, view, VorEntity::VorPMIMODELVIEW);
    return static_cast<VorPMIModelView&>(*view);
}

// A view names its members by id and CAD type, not by pointer. The loop ends early if a note can't
// be had.
void showAllNotes(VorUnitHierarchy& node) {
    VorPMIModelView& view = viewOf(node);
    VorPMIEntity* note = nullptr;
    for (int i = 0, count = node.numPMI(VorEntity::VorPMINOTE);
         i < count && node.getPMI(i, note, VorEntity::VorPMINOTE); ++i)
        view.addMember(note->getId(), note->getCadType());
}

void addMembers(benchmark::State& state) {
    VorEntityFactory::init();
    for (auto _ : state) {
        state.PauseTiming();
        // A new part each turn, so that the view always starts empty.
        VorEntityPtr<VorPart> part = partWithNotes(int(state.range(0)));
        state.ResumeTiming();
        showAllNotes(*part);
        state.PauseTiming();
        // Released by hand while the clock stands still; otherwise the end of the turn would do it
        // within the time.
        part.reset();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
    VorEntityFactory::fini();
}

void readMembersAfterImport(benchmark::State& state) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "quill-bench-views";
    VorEntityFactory::init();
    {
        // The block around all this lets go of the entities before the library ends.
        const int count = int(state.range(0));
        const VorEntityPtr<VorPart> part = partWithNotes(count);
        // The members must be in the view before the export, or the file would have none to read.
        showAllNotes(*part);
        const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
        exporter->setExportPath(folder.c_str());
        exporter->exportJt(part);
        const VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
        // Views and notes are PMI, so the import has to be told to load them.
        importer->setPMILoadOption(VorCADImporter::VorPART_AND_ASM);
        const VorEntityPtr<VorHierarchy> read = importer->import((folder / "views.jt").c_str());
        const VorPMIModelView& view = viewOf(static_cast<VorUnitHierarchy&>(*read));
        int id = 0, type = 0;
        VorString path;
        // One turn reads all members in order, each by its index. Export and import are over by
        // then and not timed.
        for (auto _ : state)
            for (int i = 0; i < count; ++i)
                if (!view.getMember(i, id, type, path)) state.SkipWithError("a member is missing");
        state.SetItemsProcessed(state.iterations() * count);
    }
    VorEntityFactory::fini();
    std::filesystem::remove_all(folder);
}

// The sizes differ tenfold: at a constant cost for each member the times do so too, and the items
// per second agree.
BENCHMARK(addMembers)->Arg(5'000)->Arg(50'000)->Iterations(5)->Unit(benchmark::kMillisecond);
BENCHMARK(readMembersAfterImport)->Arg(5'000)->Arg(50'000)->Iterations(5)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
