// Imports whatever bytes come as a host would, reads all that they give, meshes the precise geometry, and
// exports it again.
#include <roads/WholeModel.h>

namespace {

using F = VorEntityFactory;

void mesh(VorHierarchy& node) {
    if (node.isOfType(VorEntity::VorASSEMBLY)) {
        auto& assembly = static_cast<VorAssembly&>(node);
        for (int i = 0; i < assembly.numChildren(); ++i) mesh(*assembly.child(i));
    }
    if (!node.isOfType(VorEntity::VorPART)) return;
    using Mesher = int (VorPart::*)(const VorTessParams*, VorEntityList*&);
    const VorEntityPtr<VorTessParams> coarse = F::createTessParams(0.8f, 0.1f, 0, 0, 0, 0, 0, 0, "");
    for (const Mesher mesher : std::initializer_list<Mesher>{
             &VorPart::tessellateVorBrep, &VorPart::tessellateXTBrep, &VorPart::tessellateULP}) {
        VorEntityList* shapes = nullptr;
        (static_cast<VorPart&>(node).*mesher)(coarse, shapes);
        const VorEntityPtr<VorEntityList> released = shapes;
    }
}

void use(std::vector<unsigned char> file) {
    const VorEntityPtr<VorCADImporter> importer = F::createCADImporter();
    importer->setShapeLoadOption(VorCADImporter::VorALL_LODS, 0);
    importer->setBrepLoadOption(VorCADImporter::VorBREP_AND_TESS);
    importer->setXTBrepEditOption(VorCADImporter::VorXTBREP_FOR_EDIT_ON);
    importer->setFileImportOption(VorCADImporter::VorLOAD_FIRST); // the bytes may name any file
    const VorEntityPtr<VorHierarchy> root = importer->import(file.data(), int(file.size()));
    if (!root) return;
    whole::describe(*root);
    mesh(*root);
    unsigned char* bytes = nullptr;
    int length = 0;
    VorEntityPtr<VorCADExporter>(F::createCADExporter())->exportJt(root, bytes, length);
    if (bytes) F::deleteMemory(bytes);
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    F::init(F::VorMARBEL_ON); // each input meets a fresh library, so that a finding can be run by itself
    VorInfo::setFilter(VorInfo::VorERROR);
    for (const auto threads : {VorEnvironment::VorMAX_TASK_THREADS, VorEnvironment::VorULP_TESS_N_THREADS})
        VorEnvironment::setOption(threads, 1);
    use({data, data + size});
    F::fini();
    return 0;
}
