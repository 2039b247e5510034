// Puts a row of spot welds and a threaded hole on an assembly, writes it, and lists them from the file.

#include <quill/quill.h>

#include <iostream>

namespace {

// The cast isn't checked, so T has to be the class that belongs to the type passed in.
template <class T> T* create(VorFeature::SubType type) {
    return static_cast<T*>(VorEntityFactory::createFeature(type));
}

VorFeature* rowOfWelds() {
    auto* row = create<VorFeatureGroup>(VorFeature::Group);
    row->setName("flange");
    for (int i = 0; i < 5; ++i) {
        // An identity matrix with the translation in elements 12 to 14: the welds stand at x = 0,
        // 40, 80, 120 and 160, with y = 10.
        const double place[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 40.0 * i, 10, 0, 1};
        auto* weld = create<VorResistanceWeldFeature>(VorFeature::ResistanceWeld);
        weld->setTransform(place);
        weld->setWeldSymbol(VorDiscreteJoinFeature::VorSYMBOLTYPE_SPHERE, 3, 0);
        weld->setNumberOfSheetsJoined(2);
        weld->setWeldForce(3500);
        // The welds go into the group and not straight onto the assembly, so the door has two
        // features, not six.
        row->addFeature(weld);
    }
    return row;
}

VorFeature* threadedHole() {
    auto* hole = create<VorHoleFeature>(VorFeature::Hole);
    hole->setName("mount");
    // Position, component and thread are each made by their parent, which hands back a pointer.
    // They are filled in after they have been added.
    VorHolePosition* position = nullptr;
    hole->addHolePosition(position);
    position->setPosition(80, 40, 0);
    position->setDirection(0, 0, -1);

    VorHoleComponent* bore = nullptr;
    hole->addHoleComponent(bore);
    bore->setExtent(VorHoleComponent::VorTHROUGH_ALL);
    // This is the core hole for the thread below: 8 mm less the pitch of 1.25 gives 6.75, drilled
    // as 6.8.
    bore->setDiameter(6.8);

    VorThread* thread = nullptr;
    bore->addThread(thread);
    thread->setType("metric coarse");
    thread->setDesignateDiameter("M8");
    thread->setPitch(1.25);
    thread->setExtent(VorThread::VorTO_EXTENT);
    return hole;
}

bool writeAndList() {
    const VorEntityPtr<VorAssembly> door = VorEntityFactory::createAssembly("door", 1);
    // The places and diameters of the features are plain numbers, meant as millimetres.
    door->setUnits(VorMILLIMETERS);
    door->addFeature(rowOfWelds());
    door->addFeature(threadedHole());

    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    exporter->setExportPath("example-out");
    if (!exporter->exportJt(door)) return false;

    const VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
    const VorEntityPtr<VorHierarchy> root = importer->import("example-out/door.jt");
    // The type is checked first because the cast below isn't. Null is caught before it is asked
    // for its type.
    if (!root || !root->isOfType(VorEntity::VorASSEMBLY)) return false;
    auto& read = static_cast<VorAssembly&>(*root);
    for (int i = 0; i < read.numFeatures(); ++i) {
        VorFeature* feature = nullptr;
        VorString name;
        read.getFeature(i, feature);
        feature->getName(name);
        std::cout << name << ": " << feature->typeIDName();
        // A group alone can say how many features it holds: the row is listed with "of 5", the
        // hole with just its type.
        if (feature->isOfType(VorEntity::VorFEATUREGROUP))
            std::cout << " of " << static_cast<VorFeatureGroup*>(feature)->numFeatures();
        std::cout << '\n';
    }
    // The row counts as one, together with the hole. The loop above prints the number of welds but
    // doesn't check it.
    return read.numFeatures() == 2;
}

} // namespace

int main() {
    VorEntityFactory::init();
    // All smart pointers of writeAndList are released on its return, before fini.
    const bool ok = writeAndList();
    VorEntityFactory::fini();
    return ok ? 0 : 1;
}
