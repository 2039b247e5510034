// Writes the files that fuzzing starts from: small models, each with something else in it.
#include <quill/tarn/precise/AecShape.h>

#include <JtBrep/Primitives.h>
#include <tarn/storage/Samples.h>

#include <cstdio>
#include <filesystem>

int main(int argc, char** argv) {
    if (argc != 2) return std::puts("usage: fuzz_seeds FOLDER"), 1;
    std::filesystem::create_directories(argv[1]);
    using namespace samples;
    const auto with = [](const SharedPtr<JtNode>& node) {
        const auto partition = make<JtPartition>();
        partition->appendChild(node);
        return partition;
    };
    const auto textured = make<JtGroup>();
    textured->appendAttribute(texture());
    const auto nested = with(make<JtGroup>());
    nested->setStorageLocation(make<JtFSStorageLocation>(JtString("nested.jt")));
    const auto primitives = make<Jt::AecShape>();
    for (const prims::Sample& sample : prims::allSamples({})) primitives->addPrimitives({sample.primitive});
    const SharedPtr<JtPartition> models[] = {with(primitives),      make<JtPartition>(), with(surface(3, 4)),
                                             with(surface(20, 20)), with(textured),      with(nested),
                                             everything()};
    int number = 0;
    for (const auto& model : models) {
        const std::string name = std::string(argv[1]) + "/" + std::to_string(number++) + ".jt";
        if (!model->saveAs(make<JtFSStorageLocation>(JtString(name.c_str())))) return 1;
    }
}
