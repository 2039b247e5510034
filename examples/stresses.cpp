// Stores the stresses at the corners of a plate with a colour bar, and reads one of them from the file.

#include <quill/quill.h>

#include <iostream>

namespace {

using Array = VorCaeResultQuantityArray;

// The four points serve twice: as the strip of the mesh and as the places of the nodes, so results
// and geometry share their coordinates.
VorEntityPtr<VorPart> makeLoadedPlate(VorCaeManager& manager) {
    float corners[] = {0, 0, 0, 100, 0, 0, 0, 40, 0, 100, 40, 0};
    VorTriStripSet* mesh = VorEntityFactory::createTriStripSet();
    mesh->addPrim(corners, 4);
    VorEntityPtr<VorPart> plate = VorEntityFactory::createPart("plate", 1);
    plate->addPolyShape(mesh, 0);

    // Numbers and places go together by position: 103 is the third, at corners + 6, which is the
    // point (0, 40, 0).
    int nodes[] = {101, 102, 103, 104};
    float* locations[] = {corners, corners + 3, corners + 6, corners + 9};
    VorEntityList* made = nullptr;
    manager.createCaeIds(nodes, 4, locations, mesh, made);
    const VorEntityPtr<VorEntityList> ids = made;

    const double stresses[] = {235.5, 12, 228.25, 11};
    Array* array =
        manager.createCaeResultQuantityScalarArray("Stress", "Linear static", Array::VorCAE_LOCATION_NODAL,
                                                   VorCaeUnits::NewtonPerSquareMillimeter, "Equivalent");
    // Each value belongs to the id at the same position in the list, so node 103 gets 228.25, the
    // number that writeAndReadBack expects.
    array->addResultQuantityValues(ids, stresses);
    VorCaeResultStep* step = manager.createCaeResultStep("Full load", "1");
    step->addResultQuantityArray(array);
    manager.createCaeResult("Bending")->add(step);

    VorCaeColorbar* bar = VorEntityFactory::createCAEColorbar();
    bar->setTitle("Stress in MPa");
    // The levels run from blue at 0 to red at 240, so the greatest stress, 235.5, still lies
    // within the bar.
    bar->addLevel(0, 0, 0, 1);
    bar->addLevel(240, 1, 0, 0);
    VorCae* visuals = VorEntityFactory::createCAE();
    visuals->setColorbar(bar);
    plate->setCAE(visuals);
    return plate;
}

bool writeAndReadBack(VorCaeManager& manager) {
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    exporter->setExportPath("example-out");
    if (!exporter->exportJt(makeLoadedPlate(manager))) return false;

    // The searches below ask this same manager. Emptying it before the import makes sure that they
    // find what came from the file and not what makeLoadedPlate left there.
    manager.destroyAll(); // the results are the manager's, not the part's
    const VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
    const VorEntityPtr<VorHierarchy> plate = importer->import("example-out/plate.jt");
    VorCaeResultStep* step = nullptr;
    VorCaeId* node = nullptr;
    double* stress = nullptr;
    // The order matters: each search fills a pointer that the last call needs, and || stops at the
    // first that fails.
    if (!manager.findResultStep("Full load", "1", step) ||
        !manager.caeId(103, VorCaeId::VorCAE_TYPE_NODAL, node) ||
        !step->resultQuantityArray(0)->getResultQuantityValue(node, stress))
        return false;
    std::cout << "Node 103 bears " << *stress << " MPa\n";
    // Comparing doubles exactly works here because 228.25 is a sum of powers of two and has an
    // exact binary form, even as a float.
    const bool same = *stress == 228.25;
    // The caller has to free the value, so the comparison is done first.
    VorEntityFactory::deleteMemory(stress);
    return same;
}

} // namespace

int main() {
    VorEntityFactory::init();
    VorCaeManager* manager = VorEntityFactory::getCaeManager();
    // Without a manager nothing is tried and the program returns 1. The smart pointers of
    // writeAndReadBack are gone before fini runs.
    const bool ok = manager && writeAndReadBack(*manager);
    VorEntityFactory::fini();
    return ok ? 0 : 1;
}
