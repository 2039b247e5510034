// An import above the core layer may take as long again as the core layer needs to open the file and to
// close it, and twice as long for structures of many instances. With late loading what it takes must not
// depend on the geometry.
#include "SideBySide.h"

#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/import/_VorCADImporter.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/storage/JtPartition.h>

#include <benchmark/benchmark.h>

#include <cmath>
#include <filesystem>

namespace {

using Jt::make;
using Jt::SharedPtr;

// Writes made-up models to the temporary directory and times reading them by two routes: import
// goes through the host's importer, open through the core layer alone. mesh, named and part build
// the graph, which triangles, instances and parts arrange into files of different character.
// importAgainstOpen runs both routes on one file, while heavyPartsAgainstLightOnes imports two
// files with late loading that differ in the size of their meshes. Both start the library before
// they build a graph.
SharedPtr<JtNode> mesh(unsigned rows, unsigned columns) {
    const auto set = make<JtTriStripSet>(0xA);
    std::vector<float> points, normals;
    for (unsigned r = 0; r <= rows; ++r)
        for (unsigned c = 0; c <= columns; ++c) {
            points.insert(points.end(), {float(r), float(c), std::sin(float(r + c) * 0.01f)});
            normals.insert(normals.end(), {0, 0, 1});
        }
    unsigned first = 0;
    set->topoMesh()->vtxRecPool()->addVtxRecords(unsigned(points.size() / 3), first, points.data(),
                                                 normals.data());
    std::vector<unsigned> strips, ends{0};
    for (unsigned r = 0; r < rows; ++r) {
        // Each row of cells is one strip that zigzags between two rows of points: with one column,
        // row 0 gives 0, 2, 1, 3. A strip has 2 * columns triangles, so 1000 rows of 500 columns
        // make a million.
        for (unsigned c = 0; c <= columns; ++c)
            for (unsigned side : {0u, 1u}) strips.push_back((r + side) * (columns + 1) + c);
        // With the leading 0, strip r runs from entry r up to entry r + 1.
        ends.push_back(unsigned(strips.size()));
    }
    set->topoMesh()->addPrimitives(0, rows, ends.data(), strips.data());
    return set;
}

template <class T> SharedPtr<T> named(const std::string& name) {
    const auto node = make<T>();
    node->addProp(Jt::jtPropName, make<JtStringPropAtom>(JtString(name)));
    return node;
}

// Nests part, range LOD, group and mesh, one child at each step, so that open can reach the mesh
// by following first children.
SharedPtr<KivPartNode> part(const std::string& name, unsigned rows, unsigned columns) {
    const auto node = named<KivPartNode>(name);
    const auto levels = make<JtRangeLOD>();
    const auto group = make<JtGroup>();
    group->appendChild(mesh(rows, columns));
    levels->appendChild(group);
    node->appendChild(levels);
    return node;
}

/// A file in the temporary directory, for as long as the benchmark runs.
class File {
  public:
    File(const std::string& name, const std::vector<SharedPtr<JtNode>>& nodes)
        : path((std::filesystem::temp_directory_path() / name).string()) {
        const auto root = make<JtPartition>(make<JtFSStorageLocation>(JtString(path)));
        root->addProp(Jt::jtPropName, make<JtStringPropAtom>("a.asm;0;0:"));
        for (const auto& node : nodes) root->appendChild(node);
        // The graph isn't kept after this; the timed readers have only the file to start from.
        root->save();
    }
    // A copy of a File would delete the file when it died. The makers return braced initialisers,
    // so the object is built directly in the caller's variable and no copy arises.
    ~File() { std::filesystem::remove(path); }
    const std::string path;
};

File triangles() { return {"quill-bench-triangles.jt", {part("b.part;0;1:", 1000, 500)}}; }

// Instance i places part i % count, so the 100'000 instances share their parts: one part has
// 100'000 parents with count 1, and each has 100 with count 1000.
template <int count> File instances() {
    std::vector<SharedPtr<JtNode>> nodes, parts;
    const auto name = [](int i) {
        return "Part_" + std::to_string(i % count) + ".part;0;" + std::to_string(i) + ":";
    };
    for (int i = 0; i < count; ++i) parts.push_back(part(name(i), 1, 1));
    for (int i = 0; i < 100'000; ++i) {
        const auto instance = named<JtInstance>(name(i));
        // The translation stands in the last row: instance i is moved by i along the first axis,
        // so no two have the same place.
        const double rows[] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, double(i), 0, 0, 1};
        const auto place = make<JtXform>();
        place->setMatrix(rows);
        instance->appendAttribute(place);
        instance->appendChild(parts[std::size_t(i % count)]);
        nodes.push_back(instance);
    }
    return {"quill-bench-instances.jt", nodes};
}

// Both sizes give 1000 parts and differ in geometry alone: size 50 has 5'000 triangles a part,
// size 2 has 8. The size is in the file name because both files exist at once.
template <unsigned size> File parts() {
    std::vector<SharedPtr<JtNode>> nodes;
    for (int i = 0; i < 1000; ++i) nodes.push_back(part("p" + std::to_string(i) + ".part;0;0:", size, size));
    return {"quill-bench-parts-" + std::to_string(size) + ".jt", nodes};
}

// Vertices stay packed until somebody asks for them. Both ways end with that, so that they can be compared.
void unpack(const JtShape& shape) { benchmark::DoNotOptimize(shape.topoMesh()); }

void unpack(VorHierarchy& node) {
    VorShape* shape = nullptr;
    // The casts are unchecked: the root must be an assembly and its first child a part.
    static_cast<VorPart*>(static_cast<VorAssembly&>(node).child(0))->getPolyShape(shape, 0, 0);
    unpack(*_VorShape::cast(shape)->getJtShape());
}

// What the core layer alone takes. The shapes outlive the file, as those of an import do.
Jt::SharedPtrVec<JtNode> open(const File& file, int parts) {
    SharedPtr<JtPartition> root;
    JtPartition::openPartition(make<JtFSStorageLocation>(JtString(file.path)), nullptr, root);
    Jt::SharedPtrVec<JtNode> shapes;
    // parts is the number of leading children that lead to different meshes. It is 1 if all
    // instances share a part, and 1000 if they cycle through a thousand, as children 0 to 999 then
    // cover them all.
    for (int i = 0; i < parts; ++i) {
        JtNode* shape = root->child(i);
        while (shape->numChildren()) shape = shape->firstChild();
        shapes.emplace_back(shape);
    }
    unpack(static_cast<JtShape&>(*shapes.front()));
    root->close();
    return shapes;
}

VorEntityPtr<VorHierarchy> import(const File& file, VorCADImporter::LateLoadOption lateLoad) {
    const VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
    importer->setLateLoadOption(lateLoad);
    VorEntityPtr<VorHierarchy> root = importer->import(VorString(file.path.c_str()));
    // With late loading on, asking for the mesh would bring geometry into the time, which is just
    // what that benchmark must keep out.
    if (lateLoad == VorCADImporter::VorLATE_LOAD_OFF) unpack(*root);
    return root;
}

// parts has to fit the model that makeFile writes, since open follows that many children of the
// root.
void importAgainstOpen(benchmark::State& state, File (*makeFile)(), int parts) {
    VorEntityFactory::init();
    Jt::Platform::instance()->setMaxTaskThreads(int(state.range(0)));
    const File file = makeFile();
    const SideBySide times(
        state, [&] { return import(file, VorCADImporter::VorLATE_LOAD_OFF); },
        [&] { return open(file, parts); });
    // "above" is what the import adds, in units of the opening: 30 ms against 20 ms gives 0.5.
    state.counters = {
        {"import", times.first()}, {"open", times.second()}, {"above", times.first() / times.second() - 1}};
    VorEntityFactory::fini();
}
BENCHMARK_CAPTURE(importAgainstOpen, aMillionTriangles, triangles, 1)->Apply(withOneThreadAndAll);
BENCHMARK_CAPTURE(importAgainstOpen, instancesOfOnePart, instances<1>, 1)->Apply(withOneThreadAndAll);
BENCHMARK_CAPTURE(importAgainstOpen, instancesOfManyParts, instances<1000>, 1000)->Apply(withOneThreadAndAll);

void heavyPartsAgainstLightOnes(benchmark::State& state) {
    VorEntityFactory::init();
    const File heavy = parts<50>(), light = parts<2>();
    constexpr auto late = VorCADImporter::VorLATE_LOAD_ON;
    const SideBySide times(state, [&] { return import(heavy, late); }, [&] { return import(light, late); });
    // The two times should be about equal, since the structures are alike and the meshes stay
    // unloaded.
    state.counters = {{"heavy", times.first()}, {"light", times.second()}};
    VorEntityFactory::fini();
}
BENCHMARK(heavyPartsAgainstLightOnes)->Iterations(21);

} // namespace

BENCHMARK_MAIN();
