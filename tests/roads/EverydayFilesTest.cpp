/*
 * Runs a table of small file-handling stories against the exporter and importer, once for each
 * file layout listed with a story. A job builds or opens a product, changes an edition, saves,
 * opens the files again and compares the tree as text such as "car(axle(wheel 1, nut 1), bolt 2)".
 * Many jobs also compare bytes or names of files with an earlier snapshot, to show that a save
 * left others alone or did not pile up new files. The helpers `open` and `save` check the fault
 * codes of the last read or write, so an unexpected fault fails the job even when the tree looks
 * right.
 */
#include "Road.h"
#include "Sketch.h"

#include <set>

// What hosts do with files every day. Each night is a session of its own, and nothing of it stays in memory.

namespace {

using X = VorCADExporter;
using I = VorCADImporter;

using sketch::part, sketch::shown;

// The old value goes before the new one comes, so that repeated calls leave one edition on the
// node. Note that the key for deleting ends in two colons and the one for creating does not.
void setEdition(VorHierarchy& node, int edition) {
    node.deleteProp("Edition::");
    node.addProp(VorEntityFactory::createProperty("Edition", edition));
}

// An instance is replaced by its original, so a change made through the result reaches the shared
// node and not just one place of it. The index must exist and the node must be an assembly.
VorHierarchy& child(VorHierarchy& assembly, int index) {
    VorHierarchy& node = *static_cast<VorAssembly&>(assembly).child(index);
    return node.isOfType(VorEntity::VorINSTANCE) ? *static_cast<VorInstance&>(node).original() : node;
}

// Declared ahead because `Job` points to its member functions, while the class itself takes a
// `Job` as its parameter.
class EverydayFiles;

// One row of the table. The name becomes part of the test name, so it may hold only letters,
// digits and underscores.
struct Job {
    const char* name;
    std::vector<X::Options> formats;
    void (EverydayFiles::*run)();
};

// GoogleTest makes a new fixture for each pair of job and format, so the constructor sets the
// format again before a job that may change it.
class EverydayFiles : public RoadTest, public testing::WithParamInterface<std::pair<const Job*, X::Options>> {
  public:
    EverydayFiles() {
        VorEntityFactory::createPropertyFilter()->removeFilter(0); // files say when they were written
        exporter->setExportOption(format());
    }

    // Nothing is read before the save: the model is new each night and must land on the files of
    // the night before. The names found after the first night are the measure for the later ones.
    void builtEachNight() {
        std::vector<std::string> names;
        for (int night = 1; night <= 3; ++night) {
            save(*car(night));
            expect("car.jt", "car(axle(wheel N, nut N), bolt N)", night);
            if (names.empty()) names = fileNames();
            EXPECT_EQ(fileNames(), names);
        }
    }
    void partsAndThenAssembliesEachNight() {
        for (int night = 1; night <= 3; ++night)
            for (const X::Options some : {X::VorPARTS_ONLY, X::VorASSEMBLY_ONLY}) {
                // The tree is compared after the second save of a night, when the assembly files
                // and the part files should both tell of that night.
                exporter->setExportOption(some);
                save(*car(night));
                if (some == X::VorASSEMBLY_ONLY) expect("car.jt", "car(axle(wheel N, nut N), bolt N)", night);
            }
    }
    // The source is made once, on the first night, so its wheel and nut keep edition 1.
    void lightCopyUnderAnotherName() { copyEachNight({"car.jt", "car.jt", "car.jt"}); }
    // None of these sources exists when its turn comes, so `copyEachNight` makes a new one with
    // the edition of that night.
    void lightCopyOfAnotherFileEachTime() { copyEachNight({"car_0701.jt", "car_0702.jt", "car_0703.jt"}); }
    void copyOfWhatWasHardlyRead() {
        save(*car(1));
        const Files before = files();
        // `read` stands here in place of `open`, because `open` would reject the faults of this
        // way of loading.
        importer->setFileImportOption(I::VorLOAD_FIRST);
        for (int night = 2; night <= 4; ++night) {
            const auto copy = read("out/car.jt"); // with a fault for each file that it leaves
            call(*copy, "car_light");
            setEdition(child(*copy, 1), night);
            save(*copy);
            // The snapshot was taken before the first copy, so it guards the files of the source;
            // those of the copy may change each night.
            expectUntouched(before);
        }
        // The closing checks go through `open`, which accepts no faults, so everything has to be
        // loaded again. The source still shows bolt 1, and the copy shows bolt 4 from the last
        // night.
        importer->setFileImportOption(I::VorLOAD_ALL);
        expect("car.jt", "car(axle(wheel 1, nut 1), bolt 1)");
        expect("car_light.jt", "car_light(axle(wheel 1, nut 1), bolt 4)");
    }
    void oneOfTwoNamesakesAlone() {
        const auto second = part("bolt", 2);
        // The id tells the two bolts apart in the file names: the second one goes to bolt_7.jt.
        second->setId(7);
        save(*models::assembly("car", {part("bolt", 1), second}));
        const std::string file = format() == X::VorPER_PART ? "car/bolt_7.jt" : "bolt_7.jt";
        const Files before = files();
        ASSERT_TRUE(before.contains(file));
        const auto bolt = open(file);
        setEdition(*bolt, 3);
        // The part goes back to the directory it came from: out/car for car/bolt_7.jt, and out
        // itself for bolt_7.jt, whose parent path is empty.
        save(*bolt, fs::path("out") / fs::path(file).parent_path());
        expectUntouched(before, {file});
        expect("car.jt", "car(bolt 1, bolt 3)");
    }
    void renamedPart() {
        save(*car(1));
        const std::size_t before = fileNames().size();
        const auto back = open("car.jt");
        child(*back, 1).setName("screw");
        save(*back);
        expect("car.jt", "car(axle(wheel 1, nut 1), screw 1)");
        // The file under the old name stays and one under the new name joins it, but just where a
        // part's file is named after the part. A bool adds 0 or 1 to the count.
        const bool hasOwnFile = format() == X::VorPER_PART || format() == X::VorFULL_SHATTER;
        EXPECT_EQ(fileNames().size(), before + hasOwnFile);
    }
    // The product is not open while its axle gains bolts, so the save cannot see that a bolt
    // exists one level up. The product's own bolt must stay at edition 1 all the same.
    void subAssemblyWithANamesakeOfASister() {
        save(*car(1));
        for (int night = 2; night <= 3; ++night) {
            const auto axle = open("axle.jt");
            static_cast<VorAssembly&>(*axle).addChild(named(part("bolt", night)));
            save(*axle);
        }
        expect("car.jt", "car(axle(wheel 1, nut 1, bolt 2, bolt 3), bolt 1)");
    }
    void subAssemblyCalledLikeItsProduct() {
        save(*models::assembly("car", {models::assembly("car", {part("wheel", 1)}), part("bolt", 1)}));
        const auto all = open("car.jt");
        auto& inner = static_cast<VorAssembly&>(child(*all, 0));
        inner.addChild(part("bolt", 2));
        // Just the inner assembly is saved, and it is named like the root. Had it gone to car.jt,
        // the outer bolt would be missing from the tree below.
        save(inner);
        expect("car.jt", "car(car(wheel 1, bolt 2), bolt 1)");
    }
    void twoSavesInOneSession() {
        // The first pass saves a model made in memory and the second one read from the files of
        // the first. Both must write twice without adding a file.
        for (const bool isRead : {false, true}) {
            const VorEntityPtr<VorHierarchy> root = isRead ? open("car.jt") : car(1);
            setEdition(child(*root, 1), 2);
            save(*root);
            const auto names = fileNames();
            setEdition(child(child(*root, 0), 0), 3);
            save(*root);
            expect("car.jt", "car(axle(wheel 3, nut 1), bolt 2)");
            EXPECT_EQ(fileNames(), names);
        }
    }
    void standardPartsFromAnotherDirectory() {
        const auto bolt = named(part("bolt", 1));
        // The bolt is saved on its own first, into a directory beside out. The product then refers
        // to it by a path relative to its own directory.
        save(*bolt, "common");
        const auto bought = models::assembly("car", {bolt, part("nut", 1)});
        bought->setJtFilename("car.jt");
        bolt->setJtFilename("../common/bolt.jt");
        child(*bought, 1).setJtFilename("nut.jt");
        save(*bought);
        // The bolt is absent from this list: the save of the product followed the name given and
        // put no second bolt beside car.jt.
        EXPECT_EQ(fileNames(), (std::vector<std::string>{"car.jt", "nut.jt"}));

        // The order counts. With the name given again the bolt goes back to its place and out
        // keeps two files; without it the save reports a duplicate name and adds a third. The
        // other way round, the third file would already be there for the count of two.
        for (const bool isNamedOnceMore : {true, false}) {
            const auto back = open("car.jt");
            setEdition(child(*back, 0), 2);
            if (isNamedOnceMore) child(*back, 0).setJtFilename("../common/bolt.jt");
            save(*back, "out", isNamedOnceMore ? Codes() : Codes{VorFault::VorEXPORT_DUPLICATE_FILENAME});
            expect("car.jt", "car(bolt 2, nut 1)");
            EXPECT_EQ(fileNames().size(), isNamedOnceMore ? 2U : 3U);
        }
    }
    void loadedByNodesOfTheHost() {
        save(*car(1));
        const Files before = files();
        for (int night = 2; night <= 3; ++night) {
            const auto truck = models::assembly("truck", {});
            const VorEntityPtr<VorAssembly> axle = VorEntityFactory::createAssembly("axle", 1);
            const VorEntityPtr<VorPart> bolt = VorEntityFactory::createPart("bolt", 1);
            for (VorHierarchy* node : {static_cast<VorHierarchy*>(axle), static_cast<VorHierarchy*>(bolt)})
                truck->addChild(node);
            // The nodes already hang in the truck when their files are loaded into them, as a host
            // does that builds its own tree first.
            ASSERT_TRUE(axle->loadAssembly((directory / "out/axle.jt").c_str()));
            ASSERT_TRUE(bolt->loadPart((directory / "out/bolt.jt").c_str()));
            setEdition(*bolt, night);
            setEdition(child(*axle, 0), night);
            named(truck);
            save(*truck);
            // The truck uses the axle and the bolt of the car but has changes of its own, so none
            // of the car's files may be written over.
            expectUntouched(before);
        }
        expect("truck.jt", "truck(axle(wheel 3, nut 1), bolt 3)");
    }
    void newRootAroundAProduct() {
        save(*car(1));
        const Files before = files();
        std::vector<std::string> names;
        for (int night = 2; night <= 4; ++night) {
            // The car is opened afresh and never saved itself, so each night starts from bolt 1
            // and the change lives on in the files of the train alone.
            const auto inside = open("car.jt");
            setEdition(child(*inside, 1), night);
            const auto train = models::assembly("train", {inside});
            call(*train, "train");
            save(*train);
            expectUntouched(before);
            expect("train.jt", "train(car(axle(wheel 1, nut 1), bolt N))", night);
            if (names.empty()) names = fileNames();
            EXPECT_EQ(fileNames(), names);
        }
    }
    // Both products hold an axle, a wheel, a nut and a bolt of the same names but different
    // editions. A mix-up by name would show in the text at the end.
    void twoProductsBecomeOne() {
        const auto other = car(2);
        call(*other, "van");
        save(*car(1));
        save(*other);
        const Files before = files();
        save(*models::assembly("fleet", {open("car.jt"), open("van.jt")}));
        expectUntouched(before);
        expect("fleet.jt", "fleet(car(axle(wheel 1, nut 1), bolt 1), van(axle(wheel 2, nut 2), bolt 2))");
    }
    void anotherFormatAndBack() {
        save(*car(1));
        int night = 1;
        for (const X::Options other :
             {X::VorPER_PART, X::VorQX_SHATTER, X::VorFULL_SHATTER, X::VorMONOLITHIC})
            for (const X::Options next : {other, format()}) {
                const auto back = open("car.jt");
                setEdition(child(*back, 1), ++night);
                exporter->setExportOption(next);
                save(*back);
                expect("car.jt", "car(axle(wheel 1, nut 1), bolt N)", night);
            }
    }
    void twoProductsInOneDirectory() {
        for (int night = 1; night <= 3; ++night)
            for (const char* name : {"car", "van"}) {
                const bool isVan = name[0] == 'v';
                // Cars get even editions and vans odd ones: 2 and 3 on the first night, 6 and 7 on
                // the third. No edition comes twice, so the text tells which save a file is from.
                const auto product =
                    models::assembly(name, {part("bolt", 2 * night + isVan), part("nut", 2 * night + isVan)});
                const bool isFirst = night == 1 && !isVan;
                // A count and a value: no fault for the first save into the empty directory, and
                // exactly one for each later save.
                save(*product, "out", Codes(!isFirst, VorFault::VorLATE_LOAD_FAULT));
                expect(name + std::string(".jt"), name + std::string("(bolt N, nut N)"), 2 * night + isVan);
            }
        // Both products share the files bolt.jt and nut.jt in this layout. The van was saved last
        // with edition 7, so the car now shows the parts of the van.
        expect("car.jt", "car(bolt 7, nut 7)");
    }
    void partOfTwoProducts() {
        const auto bolt = part("bolt", 1);
        // The van holds no bolt of its own, just an instance of the one in the car.
        const auto car = models::assembly("car", {bolt, part("nut", 1)}),
                   van = models::assembly("van", {models::placed(bolt, 1, 0, 0)});
        const auto saveAll = [&](std::initializer_list<VorHierarchy*> products) {
            for (VorHierarchy* product : products) EXPECT_TRUE(write(product)) << messages;
        };
        // The last van is a new model with a bolt of its own, saved over the van that shared the
        // bolt. The car must not notice.
        saveAll({car, van, car, models::assembly("van", {part("bolt", 2)})});
        expect("car.jt", "car(bolt 1, nut 1)");
        expect("van.jt", "van(bolt 2)");
        saveAll({car, van});
        // The old bolt leaves the car but is still what the van shows, so saving the car with
        // edition 3 must not reach the van.
        car->replaceChild(bolt, part("bolt", 3));
        saveAll({car});
        expect("van.jt", "van(bolt 1)");
        // The car has to stand without the directory of the van. Where the layout has made no such
        // directory, the call simply does nothing.
        fs::remove_all(directory / "out/van");
        expect("car.jt", "car(bolt 3, nut 1)");
    }
    void partMovesToAnotherProduct() {
        // The same move is made once with models from memory and once with models read back from
        // disk.
        for (const bool isRead : {false, true}) {
            VorEntityPtr<VorHierarchy> car = models::assembly("car", {part("bolt", 1), part("nut", 1)}).get(),
                                       van = models::assembly("van", {part("pin", 1)}).get();
            for (VorHierarchy* product : {car.get(), van.get()}) save(*product);
            if (isRead) car = open("car.jt"), van = open("van.jt");
            // A pointer of its own holds the bolt while it has left the car and not yet joined the
            // van.
            const VorEntityPtr<VorHierarchy> bolt = &child(*car, 0);
            static_cast<VorAssembly&>(*car).removeChild(bolt);
            static_cast<VorAssembly&>(*van).addChild(bolt);
            setEdition(*bolt, 2);
            save(*van);
            // The car has not been saved since the move, so its files must still show the old
            // bolt, although the same node was written with edition 2 for the van.
            expect("car.jt", "car(bolt 1, nut 1)");
            expect("van.jt", "van(pin 1, bolt 2)");
            save(*car);
            expect("car.jt", "car(nut 1)");
            expect("van.jt", "van(pin 1, bolt 2)");
            // The second pass starts from an empty directory, without the files of the first.
            fs::remove_all(directory / "out");
        }
    }
    void partAloneBetweenSavesOfItsProduct() {
        const auto product = car(1);
        save(*product);
        const auto names = fileNames();
        for (int night = 2; night <= 3; ++night) {
            setEdition(child(*product, 1), night);
            // The part is saved to where the product keeps it: out/car with a file per part, and
            // out itself in the flat layout. Elsewhere it would make a second file and the product
            // would not show the change.
            save(child(*product, 1), format() == X::VorPER_PART ? "out/car" : "out");
            expect("car.jt", "car(axle(wheel 1, nut 1), bolt N)", night);
            save(*product);
            EXPECT_EQ(fileNames(), names);
        }
    }
    void partThatIsMadeLargerAlone() {
        // This is the upper x of the box and not a difference, so a placement counts as well. A
        // node without a box gives 0.
        const auto widthOf = [](const VorHierarchy& node) {
            VorPoint *low = nullptr, *high = nullptr;
            double x = 0, y = 0, z = 0;
            if (node.getBBox(low, high) && high) high->get(x, y, z);
            return x;
        };
        for (const bool isToldByTheHost : {false, true}) {
            const auto bolt = part("bolt", 1);
            const auto axle = models::assembly("axle", {models::placed(bolt, 5, 0, 0)});
            const auto product = models::assembly("car", {bolt, axle});
            if (isToldByTheHost)
                product->setBBox(VorEntityFactory::createPoint(0, 0, 0),
                                 VorEntityFactory::createPoint(9, 9, 9));
            save(*product);
            const bool isBelow = format() == X::VorPER_PART;
            const auto alone = open(isBelow ? "car/bolt.jt" : "bolt.jt");
            // The bolt grows and is saved alone. The files of the product are not written again,
            // so the widths checked below have to come from the new file of the bolt.
            static_cast<VorPart&>(*alone).addPolyShape(models::square(7), 0);
            save(*alone, isBelow ? "out/car" : "out");
            const auto now = open("car.jt");
            EXPECT_EQ(widthOf(child(*now, 0)), 7);
            // The axle holds the bolt placed at x = 5, and 5 + 7 = 12.
            EXPECT_EQ(widthOf(child(*now, 1)), 12);
            // A box that the host has set is kept as told, at 9, even though the content now
            // reaches 12.
            EXPECT_EQ(widthOf(*now), isToldByTheHost ? 9 : 12);
        }
    }
    void copiedByHand() {
        save(*car(1));
        fs::copy(directory / "out/car.jt", directory / "out/delivery.jt");
        // Taken after the copy, so delivery.jt itself is also among the files that must not
        // change.
        const Files before = files();
        std::set<std::string> names;
        for (int night = 2; night <= 4; ++night) {
            const auto delivery = open("delivery.jt");
            setEdition(child(*delivery, 1), night);
            // The root inside delivery.jt is still called car, so its save meets the files of the
            // original product.
            save(*delivery, "out", {VorFault::VorEXPORT_DUPLICATE_FILENAME}); // which says where it is
            expectUntouched(before);
            for (const std::string& name : fileNames())
                if (!before.contains(name) && !fs::path(name).has_parent_path()) names.insert(name);
            // The save has chosen the name of the file, so it is looked up as the new one that
            // begins with "car".
            const std::string own = rootBeside(before);
            expect(own, "car(axle(wheel 1, nut 1), bolt N)", night);
        }
        // With a file per part or a single file, the one new file at the top is the root, and it
        // must be the same on each night. The other layouts put further nodes at the top, so their
        // number is not checked.
        const bool isOneFile = format() != X::VorFULL_SHATTER && format() != X::VorQX_SHATTER;
        EXPECT_TRUE(!isOneFile || names.size() == 1) << names.size();
    }
    void deletedPartAndItsNamesake() {
        save(*car(1));
        const std::size_t before = fileNames().size();
        for (int night = 2; night <= 4; ++night) {
            const auto back = open("car.jt");
            auto& assembly = static_cast<VorAssembly&>(*back);
            assembly.removeChild(1);
            assembly.addChild(named(part("bolt", night)));
            save(*back);
            expect("car.jt", "car(axle(wheel 1, nut 1), bolt N)", night);
            // The new bolt may take the file of the old one or get a second one, but over three
            // nights the directory may not grow by more than one.
            EXPECT_LE(fileNames().size(), before + 1);
        }
    }
    void filesOfDeletedPartsAreTidiedUp() {
        save(*car(1));
        {
            const auto back = open("car.jt");
            auto& assembly = static_cast<VorAssembly&>(*back);
            assembly.removeChild(1);
            assembly.addChild(part("bolt", 2));
            static_cast<VorAssembly&>(child(*back, 0)).removeChild(1);
            save(*back);
        }
        // The parts are asked for their files and not for their content here, so this read is done
        // without `open` and its check for faults.
        importer->setFileImportOption(I::VorLOAD_FIRST);
        std::set<fs::path> named;
        const auto saved = read("out/car.jt");
        for (VorHierarchy* part : {&child(child(*saved, 0), 0), &child(*saved, 1)}) {
            VorString file;
            ASSERT_TRUE(part->getJtFilename(file));
            // Only the last piece of the path is kept, to match the plain names that the listing
            // of out/car gives.
            named.insert(fs::path(describe::text(file)).filename());
        }
        for (const std::string& name : fileNames("out/car"))
            if (!named.contains(name)) fs::remove(directory / "out/car" / name);
        importer->setFileImportOption(I::VorLOAD_ALL);
        expect("car.jt", "car(axle(wheel 1), bolt 2)");
        // What is left is car.jt, the wheel and the second bolt; the files of the nut and the
        // first bolt are gone.
        EXPECT_EQ(fileNames().size(), 3U);
    }
    void flatCheckoutWithAPartOfALaterJob() {
        save(*car(1));
        save(*models::assembly("van", {part("bolt", 2)}), "later");
        fs::create_directory(directory / "flat");
        // The order decides: the files of "later" are copied last and overwrite those of the same
        // name, so bolt 2 replaces bolt 1. The subdirectories are dropped on the way, and the car
        // must find its parts beside it.
        for (const char* from : {"out", "later"})
            for (const std::string& name : fileNames(from))
                fs::copy(directory / from / name, directory / "flat" / fs::path(name).filename(),
                         fs::copy_options::overwrite_existing);
        expect("../flat/car.jt", "car(axle(wheel 1, nut 1), bolt 2)");
    }
    void defaultConfiguration() {
        exporter->setExportOption(X::VorUPDATE);
        save(*car(1));
        for (int night = 2; night <= 3; ++night) {
            const auto back = open("car.jt");
            child(*back, 1).setMaterial(models::material(0.25f * float(night), VorAttrib::VorSHARED));
            save(*back);
            // The whole description is compared, with the model still in memory as the measure.
            // The colour goes from 0.5 on night 2 to 0.75 on night 3.
            EXPECT_EQ(describe::node(*open("car.jt")), describe::node(*back));
        }
    }
    void assembliesOfAThousandParts() {
        exporter->setExportOption(X::VorASSEMBLY_ONLY);
        const auto car = models::assembly("car", {});
        for (int i = 0; i < 1000; ++i) car->addChild(named(part(("bolt" + std::to_string(i)).c_str(), 1)));
        // No part has been written, as just the assembly is exported. The list of codes must hold
        // this fault once, not a thousand times.
        save(*named(car), "out", {VorFault::VorFILE_OPEN_FAULT});
    }

  protected:
    static X::Options format() { return GetParam().second; }
    static bool isCustom() { return format() == X::VorCUSTOM; }

    /// A host that gives files names does so for all nodes.
    template <class Node> static VorEntityPtr<Node> named(const VorEntityPtr<Node>& node) {
        if (isCustom()) nameFiles(*node);
        return node;
    }
    // Gives a node and what lies below it a file named after the node, such as bolt.jt for bolt.
    // Names already given stay, so it can run again on a model that has grown. Instances are
    // passed over.
    static void nameFiles(VorHierarchy& node) {
        VorString known;
        if (node.isOfType(VorEntity::VorINSTANCE)) return;
        if (!node.getJtFilename(known)) node.setJtFilename(node.name() + ".jt");
        if (node.isOfType(VorEntity::VorASSEMBLY))
            for (int i = 0; i < static_cast<VorAssembly&>(node).numChildren(); ++i)
                nameFiles(*static_cast<VorAssembly&>(node).child(i));
    }
    // Unlike `nameFiles`, this replaces a file name given before, and it touches this node alone.
    // A copy under a new name needs that, or it would go on pointing at the file of its source.
    static void call(VorHierarchy& node, const char* name) {
        node.setName(name);
        if (isCustom()) node.setJtFilename(node.name() + ".jt");
    }
    // The jobs rely on the order here: child 0 is the axle, with the wheel at 0 and the nut at 1,
    // and child 1 is the bolt.
    static VorEntityPtr<VorAssembly> car(int edition) {
        return named(
            models::assembly("car", {models::assembly("axle", {part("wheel", edition), part("nut", edition)}),
                                     part("bolt", edition)}));
    }
    VorEntityPtr<VorHierarchy> open(const std::string& file) {
        VorEntityPtr<VorHierarchy> root = read("out/" + file);
        EXPECT_TRUE(root && codes.empty()) << file << ": " << messages;
        return root;
    }
    // The codes must match the expected list exactly, so with no list given a single fault fails
    // the job. `below` is the directory to write to.
    void save(VorHierarchy& root, const std::string& below = "out", const Codes& expected = {}) {
        EXPECT_TRUE(write(&root, below)) << messages;
        EXPECT_EQ(codes, expected) << messages;
    }
    void expect(const std::string& file, std::string text, int edition = 0) {
        // Puts the edition in place of each N that follows a blank: "bolt N" with 3 becomes "bolt
        // 3". The search goes on from the same spot, which no longer matches, so the loop ends. A
        // text without N stays as it is and needs no edition.
        for (std::size_t at = 0; (at = text.find(" N", at)) != std::string::npos;)
            text.replace(at + 1, 1, std::to_string(edition));
        EXPECT_EQ(shown(*open(file)), text) << file;
    }
    // Fails for a file of the snapshot that is gone or has other bytes, unless it is listed in
    // `but`. New files are allowed.
    void expectUntouched(const Files& before, const std::set<std::string>& but = {}) {
        const Files now = files();
        for (const auto& [name, bytes] : before)
            EXPECT_TRUE(but.contains(name) || (now.contains(name) && now.at(name) == bytes)) << name;
    }
    // Saves a light copy of a product under the name car_light once for each source. The copy must
    // carry the new bolt, leave the files of the source alone and use the same files each night.
    void copyEachNight(const std::vector<std::string>& sources) {
        std::vector<std::string> names;
        int night = 0;
        for (const std::string& source : sources) {
            ++night;
            // A source is made just when it is missing: once for a name that repeats, and each
            // night for names that differ.
            if (!fs::exists(directory / "out" / source)) {
                const auto original = car(night);
                call(*original, fs::path(source).stem().c_str());
                const bool isFlat =
                    format() == X::VorFULL_SHATTER || format() == X::VorQX_SHATTER || isCustom();
                write(original); // in a flat layout those of the last day go
                EXPECT_TRUE(codes.empty() || isFlat) << messages;
            }
            const Files before = files();
            const auto copy = open(source);
            call(*copy, "car_light");
            setEdition(child(*copy, 1), 10 * night);
            save(*copy);
            Files originals = before;
            // The files that the copy made on the first night are taken out, because the copy may
            // write over them. What remains must stay as it was.
            std::erase_if(originals, [&](const auto& file) {
                return std::find(names.begin(), names.end(), file.first) != names.end();
            });
            expectUntouched(originals);
            const std::string n = std::to_string(night);
            // On night 2 a copy of car.jt shows wheel 1 and bolt 20, as that source dates from
            // night 1. A copy of car_0702.jt shows wheel 2 and bolt 20.
            expect("car_light.jt", "car_light(axle(wheel " + (source == "car.jt" ? "1" : n) + ", nut " +
                                       (source == "car.jt" ? "1" : n) + "), bolt " +
                                       std::to_string(10 * night) + ")");
            // Counted against `originals`, so the files of the copy appear here each night and not
            // just on the first.
            std::vector<std::string> made;
            for (const std::string& name : fileNames())
                if (!originals.contains(name)) made.push_back(name);
            if (names.empty()) names = made;
            EXPECT_EQ(made, names);
        }
    }
    /// The root's file of a copy that lies there since
    std::string rootBeside(const Files& before) {
        for (const std::string& name : fileNames())
            if (!before.contains(name) && !fs::path(name).has_parent_path() && name.starts_with("car"))
                return name;
        // No such file exists, so the `open` that follows fails and shows this word.
        return "none";
    }
};

constexpr auto perPart = X::VorPER_PART, perAssembly = X::VorQX_SHATTER, perNode = X::VorFULL_SHATTER,
               inOne = X::VorMONOLITHIC, custom = X::VorCUSTOM;
// Has to stand before `jobs`, which copies it while it is being initialised; within one source
// file that happens in the order of definition.
const std::vector<X::Options> all{perPart, perAssembly, perNode, inOne, custom};

using E = EverydayFiles;
// A job is listed with the formats for which its expectations are written. A new member function
// runs only once it has a row here.
const Job jobs[] = {
    {"builtEachNight", all, &E::builtEachNight},
    {"partsAndThenAssembliesEachNight", {perPart, perNode}, &E::partsAndThenAssembliesEachNight},
    {"lightCopyUnderAnotherName", all, &E::lightCopyUnderAnotherName},
    {"lightCopyOfAnotherFileEachTime", all, &E::lightCopyOfAnotherFileEachTime},
    {"copyOfWhatWasHardlyRead", all, &E::copyOfWhatWasHardlyRead},
    {"oneOfTwoNamesakesAlone", {perPart, perNode}, &E::oneOfTwoNamesakesAlone},
    {"renamedPart", all, &E::renamedPart},
    {"subAssemblyWithANamesakeOfASister", {perNode}, &E::subAssemblyWithANamesakeOfASister},
    {"subAssemblyCalledLikeItsProduct", {perNode}, &E::subAssemblyCalledLikeItsProduct},
    {"twoSavesInOneSession", all, &E::twoSavesInOneSession},
    {"standardPartsFromAnotherDirectory", {custom}, &E::standardPartsFromAnotherDirectory},
    {"loadedByNodesOfTheHost", {perNode}, &E::loadedByNodesOfTheHost},
    {"newRootAroundAProduct", all, &E::newRootAroundAProduct},
    {"twoProductsBecomeOne", {perPart, inOne}, &E::twoProductsBecomeOne},
    {"anotherFormatAndBack", {perPart, perAssembly, perNode, inOne}, &E::anotherFormatAndBack},
    {"twoProductsInOneDirectory", {perNode}, &E::twoProductsInOneDirectory},
    {"partOfTwoProducts", {perPart, perNode}, &E::partOfTwoProducts},
    {"partMovesToAnotherProduct", {perPart, perNode}, &E::partMovesToAnotherProduct},
    {"partAloneBetweenSavesOfItsProduct", {perPart, perNode}, &E::partAloneBetweenSavesOfItsProduct},
    {"partThatIsMadeLargerAlone", {perPart, perNode}, &E::partThatIsMadeLargerAlone},
    {"copiedByHand", {perPart, perAssembly, perNode, inOne}, &E::copiedByHand},
    {"deletedPartAndItsNamesake", all, &E::deletedPartAndItsNamesake},
    {"filesOfDeletedPartsAreTidiedUp", {perPart}, &E::filesOfDeletedPartsAreTidiedUp},
    {"flatCheckoutWithAPartOfALaterJob", {perPart}, &E::flatCheckoutWithAPartOfALaterJob},
    {"defaultConfiguration", all, &E::defaultConfiguration},
    {"assembliesOfAThousandParts", {perPart, perNode, custom}, &E::assembliesOfAThousandParts},
};

std::vector<EverydayFiles::ParamType> rows() {
    std::vector<EverydayFiles::ParamType> found;
    // By reference, because the rows keep the address of the job. A copy would be gone by the time
    // the test runs.
    for (const Job& job : jobs)
        for (const X::Options format : job.formats) found.emplace_back(&job, format);
    return found;
}

TEST_P(EverydayFiles, areAsTheGuideSays) { (this->*GetParam().first->run)(); }

// Gives names such as builtEachNight_PerPart. A format that is missing from the map makes `at`
// throw, so a new one must be added here too.
std::string nameOf(const testing::TestParamInfo<EverydayFiles::ParamType>& row) {
    static const std::map<X::Options, const char*> names{{perPart, "PerPart"},
                                                         {perAssembly, "PerAssembly"},
                                                         {perNode, "PerNode"},
                                                         {inOne, "InOne"},
                                                         {custom, "Custom"}};
    return row.param.first->name + std::string("_") + names.at(row.param.second);
}
INSTANTIATE_TEST_SUITE_P(Jobs, EverydayFiles, testing::ValuesIn(rows()), nameOf);

} // namespace
