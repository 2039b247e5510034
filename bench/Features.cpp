// A spot weld must cost the same, added, written or read, however many the node has. "ratio" is the cost of
// one among 50,000 over that among 5,000.
#include "SideBySide.h"

#include <quill/quill.h>

#include <filesystem>
#include <string>

namespace {

// Times adding, exporting and importing resistance welds on an assembly, with two bodies of
// different size. A Body builds its assembly with add and writes it once in the constructor, so
// that read has a file from the start; later writes go to the same path. The directory carries the
// number of welds, which keeps the two bodies apart, and the destructor removes it. perWeld lets
// both go before fini.
class Body {
  public:
    explicit Body(int welds) : _welds(welds), _root(add()) {
        _exporter->setExportPath(_directory.c_str());
        write();
    }
    ~Body() { std::filesystem::remove_all(_directory); }

    // Half of them in one group. Those have the ids that the others' positions would give them.
    VorEntityPtr<VorAssembly> add() const {
        VorEntityPtr<VorAssembly> body = VorEntityFactory::createAssembly("body", 1);
        auto* group = static_cast<VorFeatureGroup*>(VorEntityFactory::createFeature(VorFeature::Group));
        body->addFeature(group);
        for (int i = 0; i < _welds; ++i) {
            // The last row of the matrix is the place: weld 25 stands at (2.5, 10, 0).
            const double place[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0.1 * i, 10, 0, 1};
            auto* weld = static_cast<VorResistanceWeldFeature*>(
                VorEntityFactory::createFeature(VorFeature::ResistanceWeld));
            weld->setTransform(place);
            weld->setWeldSymbol(VorDiscreteJoinFeature::VorSYMBOLTYPE_PRISM, 3, 1, 6);
            weld->setWeldForce(3500);
            weld->addAssociatedGeometry(i, 49);
            // Weld 7 gets id 3 and goes into the group. Weld 6, at position 3 among those outside
            // the group when counted from 0, is given no id here.
            if (i % 2) weld->setId(i / 2);
            i % 2 ? group->addFeature(weld) : body->addFeature(weld);
        }
        return body;
    }
    int write() const { return _exporter->exportJt(_root); }
    VorEntityPtr<VorHierarchy> read() const { return _importer->import((_directory / "body.jt").c_str()); }

  private:
    // Has to stay the first member: _directory and add, which fills _root, read it, and members
    // are made in the order of their declaration.
    const int _welds;
    const std::filesystem::path _directory =
        std::filesystem::temp_directory_path() / ("quill-welds-" + std::to_string(_welds));
    const VorEntityPtr<VorAssembly> _root;
    const VorEntityPtr<VorCADExporter> _exporter = VorEntityFactory::createCADExporter();
    const VorEntityPtr<VorCADImporter> _importer = VorEntityFactory::createCADImporter();
};

template <class Work> void perWeld(benchmark::State& state, Work work) {
    VorEntityFactory::init();
    {
        const Body few(5000), many(50000);
        const SideBySide times(state, [&] { return (few.*work)(); }, [&] { return (many.*work)(); });
        // Ten times the welds in ten times the time gives 1: 400 ms over 10 times 40 ms.
        state.counters["ratio"] = times.second() / (10 * times.first());
    }
    VorEntityFactory::fini();
}

BENCHMARK_CAPTURE(perWeld, add, &Body::add)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(perWeld, write, &Body::write)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(perWeld, read, &Body::read)->Iterations(3)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
