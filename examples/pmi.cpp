// Ties PMI to a face of a part and to other PMI, writes it, and edits it in the model that is read back.

#include <quill/quill.h>

#include <iostream>

namespace {

constexpr int face = 49, usualReason = -1;

template <class T> T* create(VorUnitHierarchy* node) {
    return static_cast<T*>(VorEntityFactory::createPMI(T::classTypeID(), node));
}

/// The text by which a reference of the assembly leads to that child.
VorString pathTo(VorHierarchy* child) {
    const VorEntityPtr<VorEntityList> nodes = VorEntityFactory::createEntityList();
    nodes->append(child);
    VorReference occurrence;
    occurrence.setPath(nodes);
    VorString path;
    occurrence.getPath(path);
    return path;
}

VorEntityPtr<VorAssembly> makePump() {
    VorEntityPtr<VorAssembly> pump = VorEntityFactory::createAssembly("pump", 1);
    VorPart* housing = VorEntityFactory::createPart("housing", 1);
    pump->addChild(housing);

    auto* bore = create<VorPMIDimension>(pump);
    bore->setName("bore");
    bore->setValue(42.0, Visible);
    bore->addReference(7, face, pathTo(housing), usualReason);

    auto* note = create<VorPMINote>(pump);
    note->setName("hone after assembly");
    note->addReference(bore->getId(), bore->getCadType(), "", usualReason);
    return pump;
}

void print(VorUnitHierarchy* node) {
    for (int i = 0; i < node->numPMI(VorEntity::VorPMIENTITY); ++i) {
        VorPMIEntity* entity = nullptr;
        node->getPMI(i, entity, VorEntity::VorPMIENTITY);
        VorString name;
        entity->getName(name);
        std::cout << "  " << entity->typeIDName() << " " << entity->getId() << ": " << name << "\n";
    }
    std::cout << "  " << node->numPMIAssociation() << " associations\n";
}

bool run() {
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    exporter->setExportPath("example-out");
    exporter->setExportOption(VorCADExporter::VorJT_VERSION_95); // the first that can be read late
    if (!exporter->exportJt(makePump())) return false;

    const VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
    importer->setLateLoadOption(VorCADImporter::VorLATE_LOAD_ON);
    const VorEntityPtr<VorAssembly> pump = static_cast<VorAssembly*>(importer->import("example-out/pump.jt"));
    if (!pump) return false;
    std::cout << "As it was read:\n";
    print(pump); // the PMI is unpacked here

    pump->deletePMI(0, VorEntity::VorPMINOTE); // its reference goes with it
    std::cout << "Without the note:\n";
    print(pump);
    return pump->numPMIAssociation() == 1 && exporter->exportJt(pump);
}

} // namespace

int main() {
    VorEntityFactory::init();
    const bool ok = run();
    VorEntityFactory::fini();
    return ok ? 0 : 1;
}
