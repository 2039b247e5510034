// Builds a small assembly, writes it as JT files, reads them back and prints what they hold.

#include <quill/quill.h>

#include <iostream>

namespace {

/// A flat square as a strip of two triangles.
VorEntityPtr<VorTriStripSet> makePlate(float size) {
    // Held by a counted pointer from the start, so the plate lives on when it is returned and
    // handed to a part.
    VorEntityPtr<VorTriStripSet> plate = VorEntityFactory::createTriStripSet();
    float corners[] = {0, 0, 0, size, 0, 0, 0, size, 0, size, size, 0};
    // Four points make two triangles, 0 1 2 and 1 2 3. That is why the corners go in zigzag and
    // not round the rim, where the two would overlap.
    plate->addPrim(corners, 4);
    return plate;
}

VorEntityPtr<VorAssembly> makeTable() {
    VorEntityPtr<VorPart> top = VorEntityFactory::createPart("top", 1);
    top->addPolyShape(makePlate(800), 0);
    top->addProp(VorEntityFactory::createProperty("Wood", "oak"));

    VorEntityPtr<VorPart> leg = VorEntityFactory::createPart("leg", 1);
    leg->addPolyShape(makePlate(40), 0);

    VorEntityPtr<VorAssembly> table = VorEntityFactory::createAssembly("table", 1);
    table->setUnits(VorMILLIMETERS);
    table->addChild(top);
    table->addChild(leg);
    for (int i = 1; i < 4; ++i) { // the same leg at three more places
        VorTransform* place = VorEntityFactory::createTransform();
        // The integer operations come first, so i = 1, 2, 3 gives (760, 0), (0, 760) and (760,
        // 760). The leg itself stands at the fourth corner, (0, 0).
        place->translate(i % 2 * 760.0, i / 2 * 760.0, 0.0);
        VorInstance* another = VorEntityFactory::createInstance(leg);
        another->setTransform(place);
        table->addChild(another);
    }
    return table;
}

void print(VorHierarchy* node, const std::string& indent = "") {
    std::cout << indent << node->typeIDName() << " " << node->name() << "\n";
    // Only an assembly may be cast and walked below; a part or an instance ends the recursion
    // here.
    if (!node->isOfType(VorEntity::VorASSEMBLY)) return;
    auto* assembly = static_cast<VorAssembly*>(node);
    for (int i = 0; i < assembly->numChildren(); ++i) print(assembly->child(i), indent + "  ");
}

} // namespace

int main() {
    VorEntityFactory::init();
    bool ok = false;
    {
        VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
        exporter->setExportPath("example-out");
        if (exporter->exportJt(makeTable())) std::cout << "Wrote example-out/table.jt\n";

        VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
        VorEntityPtr<VorHierarchy> table = importer->import("example-out/table.jt");
        if (table) print(table);
        ok = table;
    }
    // The block above has ended, so its pointers have let go of the exporter, the importer and the
    // model before the library closes down.
    VorEntityFactory::fini();
    return ok ? 0 : 1;
}
