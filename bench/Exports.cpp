// An export above the core layer may take as long again as the core layer needs to save the same nodes, and
// twice as long for structures of many instances.
#include <quill/attributes/VorTransform.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/export/VorCADExporter.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/tarn/base/MemoryByteStream.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

#include <benchmark/benchmark.h>

#include <cmath>

namespace {

VorEntityPtr<VorPart> sheet(int rows, int columns) {
    VorEntityPtr<VorPart> part = VorEntityFactory::createPart("sheet", 0);
    const VorEntityPtr<VorTriStripSet> set =
        VorEntityFactory::createTriStripSet(VorShape::VorVERTEX, VorShape::VorNONE, VorShape::VorNONE);
    std::vector<float> points, normals;
    for (int row = 0; row < rows; ++row) {
        points.clear();
        for (int column = 0; column <= columns; ++column)
            for (int side : {0, 1}) {
                const float x = float(column), y = float(row + side);
                points.insert(points.end(), {x, y, std::sin((x + y) * 0.01f)});
            }
        normals.assign(points.size(), 0.577f);
        set->addPrim(points.data(), int(points.size() / 3), normals.data(), int(points.size() / 3));
    }
    part->addPolyShape(set, 0);
    return part;
}

/// A million triangles, or so many places of a small part.
VorEntityPtr<VorHierarchy> model(std::int64_t instances) {
    if (!instances) return sheet(500, 1000).get();
    VorEntityPtr<VorAssembly> top = VorEntityFactory::createAssembly("top", 0);
    const VorEntityPtr<VorPart> part = sheet(1, 1);
    top->addChild(part);
    for (int i = 1; i < instances; ++i) {
        VorInstance* instance = VorEntityFactory::createInstance(part);
        VorTransform* transform = VorEntityFactory::createTransform();
        transform->translate(double(i), 0.1, 0.0);
        instance->setTransform(transform);
        top->addChild(instance);
    }
    return top.get();
}

class Exports : public benchmark::Fixture {
  public:
    void SetUp(benchmark::State& state) override {
        VorEntityFactory::init();
        root = model(state.range(0));
        exporter = VorEntityFactory::createCADExporter();
        exporter->setExportOption(VorCADExporter::VorRETRISTRIP_OFF);
    }
    void TearDown(benchmark::State&) override {
        root.reset();
        exporter.reset();
        VorEntityFactory::fini();
    }

  protected:
    int write() {
        unsigned char* bytes = nullptr;
        int length = 0;
        exporter->exportJt(root, bytes, length);
        file.assign(bytes, bytes + length);
        VorEntityFactory::deleteMemory(static_cast<void*>(bytes));
        return length;
    }
    VorEntityPtr<VorHierarchy> root;
    VorEntityPtr<VorCADExporter> exporter;
    std::vector<unsigned char> file;
};

BENCHMARK_DEFINE_F(Exports, exported)(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(write());
}

BENCHMARK_DEFINE_F(Exports, savedByTheCoreLayer)(benchmark::State& state) {
    write();
    const auto in = Jt::make<Jt::MemoryByteStream>();
    in->setData(file.data(), file.size());
    Jt::SharedPtr<JtPartition> partition;
    JtPartition::openPartition(Jt::make<Jt::ProxyStorageLocation>(in), nullptr, partition);
    JtSearchTraverser shapes(JtVertexShape::classTypeID());
    shapes.traverse(partition.get());
    for (JtNode* shape : shapes.hits()) static_cast<JtShape*>(shape)->topoMesh(); // no longer packed
    for (auto _ : state) {
        const auto out = Jt::make<Jt::MemoryByteStream>();
        if (!partition->saveAs(Jt::make<Jt::ProxyStorageLocation>(out))) state.SkipWithError("not saved");
    }
}

#define PAIR(name)                                                                                           \
    BENCHMARK_REGISTER_F(Exports, name)                                                                      \
        ->Arg(0)                                                                                             \
        ->Arg(100'000)                                                                                       \
        ->ArgName("instances")                                                                               \
        ->UseRealTime()                                                                                      \
        ->Unit(benchmark::kMillisecond)
PAIR(exported);
PAIR(savedByTheCoreLayer);

} // namespace

BENCHMARK_MAIN();
