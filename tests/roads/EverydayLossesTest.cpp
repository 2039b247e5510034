/*
 * Saves, reads, changes and saves again small JT models, and checks that replaced or missing data
 * is reported by a fault code while ordinary repeats stay silent. The jobs are methods of one
 * fixture, and a table of names and member pointers feeds them to a single test body. They write
 * mostly through save(), which compares the codes of that one write with an exact list, and then
 * read the files back. The order of steps matters, since the expected codes depend on what already
 * stands in the folder.
 */
#include "Sketch.h"
#include "XTRoad.h"

#include <brep/Meshes.h>

// What everyday work must neither lose nor show in another place without a word.

namespace {

using sketch::part, sketch::shown;

// Declared ahead because the row type below points to its methods, while the class itself derives
// from a template over that row type.
class EverydayLosses;

struct EverydayLoss {
    const char* name;
    void (EverydayLosses::*run)();
};

class EverydayLosses : public XTRoad, public testing::WithParamInterface<EverydayLoss> {
  public:
    // Both names end in out/car_1.jt. The second round works on products that were read from that
    // file instead of those still in memory.
    void productsWhoseNamesBecomeOneFile() {
        exporter->setExportOption(X::VorPER_PART);
        for (const bool isRead : {false, true}) {
            std::map<std::string, VorEntityPtr<VorHierarchy>> products;
            const std::string names[] = {"car 1", "car-1"};
            for (const std::string& name : names) {
                products[name] = models::assembly(name.c_str(), {part("bolt", 1), part("nut", 1)}).get();
                // Codes takes a count and a value here: "car 1" finds no folder and gives no code,
                // "car-1" falls on the file of "car 1" and gives one.
                save(*products[name], Codes(!fs::exists(directory / "out") ? 0 : 1, replaced));
                if (isRead) products[name] = read("out/car_1.jt");
            }
            // The file holds "car-1" at first, so each of the three turns changes the product and
            // gives one code; the second save of the same product must give none.
            for (const std::string& name : {names[0], names[1], names[0]}) {
                save(*products[name], {replaced});
                save(*products[name]);
                EXPECT_EQ(shown(*read("out/car_1.jt")), name + "(bolt 1, nut 1)");
            }
            // Without this the second round would find the folder and expect a code from its very
            // first save.
            fs::remove_all(directory / "out");
        }
    }
    void partsAndAssembliesAloneOverTheirFiles() {
        for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER}) {
            exporter->setExportOption(format);
            const auto axle = models::assembly("axle", {part("wheel", 1), part("nut", 1)});
            const auto car = models::assembly("car", {axle, part("bolt", 1)});
            save(*car);
            // Where a part saved alone has to go to meet the file that the assembly refers to.
            const std::string ofParts = format == X::VorPER_PART ? "out/car" : "out";
            for (int night = 2; night <= 3; ++night) {
                save(*part("bolt", night), {}, ofParts);
                save(*axle->child(0), {}, ofParts);
                if (format == X::VorFULL_SHATTER) save(*axle);
                // The bolt saved alone shows up in the car, though the car's own file wasn't
                // written since.
                EXPECT_EQ(shown(*read("out/car.jt")),
                          "car(axle(wheel 1, nut 1), bolt " + std::to_string(night) + ")");
                // The car in memory still has bolt 1, unlike the file; saving it over the newer
                // bolt is expected to bring no code.
                save(*car);
            }
            fs::remove_all(directory / "out");
        }
    }
    // Shattered files of both products share one folder, so bolt 2 of the van replaces bolt 1 of
    // the car, and the car then replaces it in turn. Only the last save changes nothing and is
    // silent.
    void partOfTwoProducts() {
        exporter->setExportOption(X::VorFULL_SHATTER);
        const auto car = models::assembly("car", {part("bolt", 1), part("nut", 1)});
        save(*car);
        save(*models::assembly("van", {part("bolt", 2)}), {replaced});
        save(*car, {replaced});
        save(*car);
    }
    // One bolt stands in the car and again in its axle. Replacing the first must leave the other
    // at edition 1, even though the car was read with VorLOAD_FIRST.
    void nextEditionOfAPartThatWasNotRead() {
        exporter->setExportOption(X::VorFULL_SHATTER);
        const auto bolt = part("bolt", 1);
        save(*models::assembly("car", {bolt, models::assembly("axle", {models::placed(bolt, 1, 0, 0)})}));
        importer->setFileImportOption(I::VorLOAD_FIRST);
        const auto back = read("out/car.jt");
        auto& car = static_cast<VorAssembly&>(*back);
        for (int edition = 2; edition <= 3; ++edition) {
            ASSERT_TRUE(car.replaceChild(car.child(0), part("bolt", edition)));
            save(car);
            // Holds for the check alone; the car that is edited was read before the loop.
            importer->setFileImportOption(I::VorLOAD_ALL);
            EXPECT_EQ(shown(*read("out/car.jt")), "car(bolt " + std::to_string(edition) + ", axle(bolt 1))");
        }
    }
    void renamedPartOfAProductThatStandsInAnother() {
        exporter->setExportOption(X::VorPER_PART);
        save(*models::assembly("car", {part("bolt", 1), part("nut", 1)}));
        importer->setFileImportOption(I::VorLOAD_FIRST);
        const auto car = read("out/car.jt");
        static_cast<VorAssembly&>(*car).child(0)->setName("screw");
        save(*car);
        const auto names = fileNames();
        const auto truck = models::assembly("truck", {car});
        save(*car);
        EXPECT_EQ(fileNames(), names);
    }
    // The bolt's file is gone when the car is read. Writing the copy must fail as a whole, with no
    // file added or changed.
    void copyOfAProductWithoutOneOfItsFiles() {
        exporter->setExportOption(X::VorPER_PART);
        save(*models::assembly("car", {part("bolt", 1), part("nut", 1)}));
        fs::remove(directory / "out/car/bolt.jt");
        const auto before = files();
        const auto copy = read("out/car.jt");
        copy->setName("van");
        EXPECT_FALSE(write(copy));
        EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT}) << messages;
        EXPECT_TRUE(files() == before);
    }
    void viewThatGetsAnotherId() {
        const auto plate = part("plate", 1);
        const auto car = models::assembly("car", {models::assembly("axle", {plate})});
        VorEntityPtr<VorPMIEntity> views[2];
        for (auto& view : views) view = VorEntityFactory::createPMI(VorEntity::VorPMIMODELVIEW, plate);
        const auto setView = [&](VorUnitHierarchy& node, const char* path) {
            VorPMIReference view;
            view.setPath(path);
            // Takes the id that the view has now; both references are made before the ids change
            // below.
            view.setEntityId(views[1]->getId()), view.setEntityType(98);
            ASSERT_TRUE(node.setDefaultModelView(view));
        };
        // Gives 0 where there is no default view, which can't be taken for the expected 500.
        const auto idOf = [](VorHierarchy& node) {
            VorPMIReference view;
            int id = 0;
            return static_cast<VorUnitHierarchy&>(node).getDefaultModelView(view) && view.getEntityId(id) ? id
                                                                                                          : 0;
        };
        setView(*plate, "");
        // The doubled backslashes keep a backslash and a zero as text after each step of the path;
        // the plate itself needs no path.
        setView(*car, "axle.asm;1;0:\\0plate.part;1;0:\\0\\0");
        views[0]->setId(400), views[1]->setId(500);
        save(*car);
        const auto back = read("out/car.jt");
        EXPECT_EQ(idOf(*back), 500);
        EXPECT_EQ(idOf(*static_cast<VorAssembly&>(*static_cast<VorAssembly&>(*back).child(0)).child(0)), 500);
    }
    // The face has 0.375, the mesh gets 0.125 and then 0.25. After each of three trips the mesh
    // must show the last paint alone, so neither the face nor the earlier paint may come back.
    void paintOnTheMeshOfABody() {
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        VorEntityPtr<VorHierarchy> root = pin().get();
        VorXTBody* body = nullptr;
        partOf(root).getBody(0, body, xt::Checked()); // whose red wall gets a material, too
        xt::facesOf(body)[0]->setMaterial(models::material(0.375f, VorAttrib::VorSHARED), xt::Checked());
        save(*root);
        for (const float paint : {0.125f, 0.25f}) {
            root = read("out/pin.jt");
            VorShape* mesh = nullptr;
            for (int i = 0; i < partOf(root).numPolyShapes(0) && partOf(root).getPolyShape(mesh, 0, i); ++i)
                mesh->setMaterial(models::material(paint, VorAttrib::VorSHARED));
            for (int trip = 0; trip < 3; ++trip) {
                save(*root);
                root = read("out/pin.jt");
                const auto areas = meshes::Solid(partOf(root), 0).areas;
                EXPECT_TRUE(areas.size() == 1 && areas.contains(paint)) << paint << " " << trip;
            }
        }
    }

  private:
    static constexpr auto replaced = VorFault::VorLATE_LOAD_FAULT;

    // Compares the whole list, so the default means a write without any fault. Failures don't end
    // the job, and later steps still run.
    void save(VorHierarchy& root, const Codes& expected = {}, const std::string& below = "out") {
        EXPECT_TRUE(write(&root, below)) << messages;
        EXPECT_EQ(codes, expected) << messages;
    }
};

using L = EverydayLosses;
// A job runs only if it has a row here.
const EverydayLoss everydayLosses[] = {
    {"productsWhoseNamesBecomeOneFile", &L::productsWhoseNamesBecomeOneFile},
    {"partsAndAssembliesAloneOverTheirFiles", &L::partsAndAssembliesAloneOverTheirFiles},
    {"partOfTwoProducts", &L::partOfTwoProducts},
    {"nextEditionOfAPartThatWasNotRead", &L::nextEditionOfAPartThatWasNotRead},
    {"renamedPartOfAProductThatStandsInAnother", &L::renamedPartOfAProductThatStandsInAnother},
    {"copyOfAProductWithoutOneOfItsFiles", &L::copyOfAProductWithoutOneOfItsFiles},
    {"viewThatGetsAnotherId", &L::viewThatGetsAnotherId},
    {"paintOnTheMeshOfABody", &L::paintOnTheMeshOfABody},
};

TEST_P(EverydayLosses, doNotComeInSilence) { (this->*GetParam().run)(); }
// The row's name ends the test's name, so it must be unique and made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Jobs, EverydayLosses, testing::ValuesIn(everydayLosses),
                         [](const auto& row) { return row.param.name; });

} // namespace
