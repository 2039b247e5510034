// Writes the files that fuzzing starts from: small models, each with something else in it.
#include <quill/marbel/Kernel.h>
#include <quill/tarn/precise/AecShape.h>

#include <JtBrep/Primitives.h>
#include <roads/Models.h>
#include <roads/content/Motion.h>
#include <roads/content/PMI.h>
#include <roads/content/Views.h>
#include <roads/content/XT.h>
#include <tarn/storage/Samples.h>

#include <cstdio>
#include <filesystem>

namespace {

namespace fs = std::filesystem;

bool writePartitions(const fs::path& folder) {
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
        const fs::path name = folder / (std::to_string(number++) + ".jt");
        if (!model->saveAs(make<JtFSStorageLocation>(JtString(name.c_str())))) return false;
    }
    return true;
}

bool writePMI(const fs::path& folder) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("pmi", 1);
    const VorEntityPtr<VorPart> presented = VorEntityFactory::createPart("views", 1);
    content::addPMI(*part);
    content::addViews(*presented);
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    exporter->setExportPath(folder.c_str());
    return exporter->exportJt(part) && exporter->exportJt(presented);
}

// One of each format and matrix type
bool writeMotions(const fs::path& folder) {
    for (int seed = 0; seed < 8; ++seed) {
        const auto car = models::car();
        if (VorEntityFactory::getMotionManager()->exportMotionGroup(
                content::addMotions(*car, VorMotionGroup::MatrixType(seed / 4)), folder.c_str(),
                VorMotionManager::MotionFormat(seed % 4), std::to_string(seed).c_str()) != 1)
            return false;
    }
    return true;
}

// The bodies by themselves, and a file around them
bool writeBodies(const fs::path& folder, const fs::path& files) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("bodies", 1);
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    content::addXT(*part);
    if (!exporter->setExportPath(files.c_str()) || !exporter->exportJt(part)) return false;
    part->addBody(xt::prism(3), xt::Checked());
    for (int i = 0, body = 0; part->getBrep(i, body); ++i)
        if (MB_PART_transmit(1, &body, (folder / std::to_string(i)).c_str(), {})) return false;
    return true;
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 2) return std::puts("usage: fuzz_seeds FOLDER"), 1;
    const auto folderOf = [&](const char* target) {
        fs::create_directories(fs::path(argv[1]) / target);
        return fs::path(argv[1]) / target;
    };
    VorEntityFactory::init(VorEntityFactory::VorMARBEL_ON);
    const bool written = writePartitions(folderOf("open")) && writePMI(folderOf("open")) &&
                         writeMotions(folderOf("motion")) &&
                         writeBodies(folderOf("bodies"), folderOf("open"));
    VorEntityFactory::fini();
    return !written;
}
