// An export above the core layer may take as long again as the core layer needs to save the same nodes, and
// twice as long for structures of many instances.
#include "SideBySide.h"

#include <quill/attributes/VorTransform.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/export/VorCADExporter.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorInstance.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/tarn/base/streams/MemoryByteStream.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

#include <benchmark/benchmark.h>

#include <cmath>
#include <memory>

namespace {

// Times an export through the upper layer against saveAs of the core layer. exportAgainstSave
// builds a model, exports it once untimed and opens those bytes as a partition, so that the save
// works on the nodes that the export made. `sheet` makes the meshes, and `model` returns either
// one large sheet or an assembly that places small ones many times. Everything made from the
// library lives in an inner block, so that it is gone before fini.
VorEntityPtr<VorPart> sheet(int rows, int columns) {
    VorEntityPtr<VorPart> part = VorEntityFactory::createPart("sheet", 0);
    const VorEntityPtr<VorTriStripSet> set =
        VorEntityFactory::createTriStripSet(VorShape::VorVERTEX, VorShape::VorNONE, VorShape::VorNONE);
    std::vector<float> points, normals;
    for (int row = 0; row < rows; ++row) {
        points.clear();
        // A row is one strip of columns + 1 pairs of points: 1,000 columns give 2,002 points and
        // 2,000 triangles, so 500 rows give a million.
        for (int column = 0; column <= columns; ++column)
            for (int side : {0, 1}) {
                const float x = float(column), y = float(row + side);
                points.insert(points.end(), {x, y, std::sin((x + y) * 0.01f)});
            }
        // 0.577 is about one over the root of three, so each normal has a length near 1. They do
        // not follow the wave of the sheet.
        normals.assign(points.size(), 0.577f);
        set->addPrim(points.data(), int(points.size() / 3), normals.data(), int(points.size() / 3));
    }
    part->addPolyShape(set, 0);
    return part;
}

/// So many places of so many small parts; without any, a million triangles.
VorEntityPtr<VorHierarchy> model(int instances, int parts) {
    if (!instances) return sheet(500, 1000).get();
    VorEntityPtr<VorAssembly> top = VorEntityFactory::createAssembly("top", 0);
    for (int i = 0; i < parts; ++i) {
        const VorEntityPtr<VorPart> part = sheet(1, 1);
        // `sheet` gives every part the same name, so each gets one of its own here.
        part->setName(("Part_" + std::to_string(i)).c_str());
        top->addChild(part);
    }
    // The parts are the first children and count as places themselves. With 1,000 parts, 99,000
    // instances follow, and number 1,234 refers to child 234. This lookup needs the parts to be
    // added before any instance.
    for (int i = parts; i < instances; ++i) {
        VorInstance* instance =
            VorEntityFactory::createInstance(static_cast<VorPart*>(top->child(i % parts)));
        VorTransform* transform = VorEntityFactory::createTransform();
        transform->translate(double(i), 0.1, 0.0);
        instance->setTransform(transform);
        top->addChild(instance);
    }
    return top.get();
}

using File = std::unique_ptr<unsigned char, void (*)(void*)>;

Jt::SharedPtr<JtPartition> unpacked(const unsigned char* file, int length) {
    const auto in = Jt::make<Jt::MemoryByteStream>();
    in->setData(file, std::size_t(length));
    Jt::SharedPtr<JtPartition> partition;
    JtPartition::openPartition(Jt::make<Jt::ProxyStorageLocation>(in), nullptr, partition);
    JtSearchTraverser shapes(JtVertexShape::classTypeID());
    shapes.traverse(partition.get());
    // Each shape is asked for its mesh here, so that the first request does not fall into the
    // timed save.
    for (JtNode* shape : shapes.hits()) static_cast<JtShape*>(shape)->topoMesh();
    return partition;
}

void exportAgainstSave(benchmark::State& state, int instances, int parts) {
    VorEntityFactory::init();
    Jt::Platform::instance()->setMaxTaskThreads(int(state.range(0)));
    {
        const VorEntityPtr<VorHierarchy> root = model(instances, parts);
        const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
        // Set before the first export, so that the untimed one and the timed ones work alike.
        exporter->setExportOption(VorCADExporter::VorRETRISTRIP_OFF);
        int length = 0;
        const auto exported = [&] {
            unsigned char* bytes = nullptr;
            if (!exporter->exportJt(root, bytes, length)) state.SkipWithError("not exported");
            return File(bytes, [](void* memory) { VorEntityFactory::deleteMemory(memory); });
        };
        // Declared before the partition, so that the bytes outlive what was opened from them.
        const File file = exported();
        const auto partition = unpacked(file.get(), length);
        const auto saved = [&] {
            const auto out = Jt::make<Jt::MemoryByteStream>();
            if (!partition->saveAs(Jt::make<Jt::ProxyStorageLocation>(out))) state.SkipWithError("not saved");
            return out;
        };
        const SideBySide times(state, exported, saved);
        // "above" is the extra share of the export: 30 ms against 20 ms gives 0.5.
        state.counters = {{"export", times.first()},
                          {"save", times.second()},
                          {"above", times.first() / times.second() - 1}};
    }
    VorEntityFactory::fini();
}
// With 0 instances the model is the single sheet, and the number of parts plays no role.
BENCHMARK_CAPTURE(exportAgainstSave, aMillionTriangles, 0, 1)->Apply(withOneThreadAndAll);
BENCHMARK_CAPTURE(exportAgainstSave, instancesOfOnePart, 100'000, 1)->Apply(withOneThreadAndAll);
BENCHMARK_CAPTURE(exportAgainstSave, instancesOfManyParts, 100'000, 1000)->Apply(withOneThreadAndAll);

} // namespace

BENCHMARK_MAIN();
