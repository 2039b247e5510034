// A face must cost the same however many there are: "ratio" is its cost among 20,000 over that among 2,000.
// For `meshing` it is VorBrep::tessellate over the engine alone.
#include "../tests/roads/content/Brep.h"
#include "SideBySide.h"

#include <quill/JtBrep/conversion/TrimmedBody.h>
#include <quill/JtBrep/tessellation/JtParaBrepTessellator.h>
#include <quill/brep/topology/_VorBrep.h>

namespace {

using F = VorEntityFactory;

// Builds bodies of drilled blocks, and times building, writing, reading and expanding them at two
// sizes, and meshing one of them. A Model makes its input when it is first needed: read needs the
// bytes of write, write needs the part of build, and both are kept for later calls. perFace
// therefore runs each step once untimed, so that the timed calls find that input. A Model frees
// its bytes through the factory, so it has to go before fini.
class Model {
  public:
    explicit Model(int faces) : _blocks(faces / 7) {}
    ~Model() { F::deleteMemory(_bytes); }

    VorEntityPtr<VorPart> build() {
        const VorEntityPtr<VorPart> part = F::createPart("blocks", 1);
        VorBrep* brep = F::createBrep();
        // Fifty blocks stand in a row, 5 apart: block 120 has its place at (100, 10, 0).
        for (int i = 0; i < _blocks; ++i) {
            const content::DrilledBlock block({5. * (i % 50), 5. * (i / 50), 0});
            block.faces[6]->setMaterial(content::paint(float(i % 4) / 4));
            brep->addChild(block.region.get());
        }
        part->setUnits(VorMILLIMETERS);
        part->setBrep(brep);
        return part;
    }
    VorEntityPtr<VorPart> write() {
        if (!_part) _part = build();
        const VorEntityPtr<VorCADExporter> exporter = F::createCADExporter();
        exporter->setExportOption(VorCADExporter::VorTESS_AND_BREP);
        exporter->setNumLOD(1);
        // The export puts a new address into _bytes, so the old buffer is freed first, and the
        // pointer is cleared in the same step.
        F::deleteMemory(std::exchange(_bytes, nullptr));
        exporter->exportJt(_part, _bytes, _length);
        return _part;
    }
    VorEntityPtr<VorPart> read() {
        if (!_bytes) write();
        return static_cast<VorPart*>(
            VorEntityPtr<VorCADImporter>(F::createCADImporter())->import(_bytes, _length));
    }
    VorEntityPtr<VorPart> expand() {
        const VorEntityPtr<VorPart> part = read();
        // Counting the regions is all that expand adds to read.
        if (VorBrep* brep = nullptr; part->getBrep(brep)) brep->numChildren(VorEntity::VorREGION);
        return part;
    }

  private:
    const int _blocks;
    VorEntityPtr<VorPart> _part;
    unsigned char* _bytes = nullptr;
    int _length = 0;
};

void perFace(benchmark::State& state, VorEntityPtr<VorPart> (Model::*work)()) {
    F::init();
    {
        Model few(2000), many(20000);
        (few.*work)(), (many.*work)();
        const SideBySide times(state, [&] { return (few.*work)(); }, [&] { return (many.*work)(); });
        // The sizes are 2,857 and 285 blocks, which is close enough to ten times as many: 50 ms
        // over 10 times 5 ms gives 1.
        state.counters["ratio"] = times.second() / (10 * times.first());
    }
    F::fini();
}

void meshing(benchmark::State& state) {
    F::init();
    {
        const VorEntityPtr<VorPart> part = Model(2000).build();
        VorBrep* brep = nullptr;
        part->getBrep(brep);
        // The conversion has to come before the trimmed body is asked for. Neither it nor the
        // making of the engine is timed.
        quill::impl(*brep).convertToJtBrep(nullptr);
        JtParaBrepTessellator engine(Jt::toUlpBrep(quill::impl(*brep).jtBrep()->trimmedBody()));
        const VorEntityPtr<VorTessParams> params = F::createTessParams(0.35f, 0.0001f, 0, 0, 0, 0, 0, 0, "");
        const SideBySide times(
            state,
            [&] {
                const auto mesh = Jt::make<JtTriStripTopoMesh>(0x4A);
                // The same 0.35 and 0.0001 as in params, so that both sides mesh equally finely.
                engine.tessellateAll(JtBrepTessParams(0.35f, 0.0001f), mesh);
                return mesh;
            },
            [&] {
                VorEntityList* shapes = nullptr;
                brep->tessellate(params, shapes);
                return VorEntityPtr<VorEntityList>(shapes);
            });
        // Both sides mesh the same body, so there is no factor of 10 here: 12 ms over 10 ms gives
        // 1.2.
        state.counters["ratio"] = times.second() / times.first();
    }
    F::fini();
}

void thrice(benchmark::internal::Benchmark* b) { b->Iterations(3)->Unit(benchmark::kMillisecond); }
BENCHMARK_CAPTURE(perFace, build, &Model::build)->Apply(thrice);
BENCHMARK_CAPTURE(perFace, write, &Model::write)->Apply(thrice);
BENCHMARK_CAPTURE(perFace, read, &Model::read)->Apply(thrice);
BENCHMARK_CAPTURE(perFace, expand, &Model::expand)->Apply(thrice);
BENCHMARK(meshing)->Apply(thrice);

} // namespace

BENCHMARK_MAIN();
