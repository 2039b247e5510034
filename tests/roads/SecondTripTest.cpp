/*
 * Each test writes a model to files, reads it back, and checks that an edit, a filter, a damaged
 * file or another export in between neither loses nor misplaces anything. The fixture's exporter
 * and importer keep their options from call to call, so a test sets an option before the write or
 * read it concerns and resets it where a later step needs the other behaviour. Models are mostly
 * compared as text from describe, taken before the model is let go. Reference sets and layers live
 * in managers got from the factory, outside the model, so several tests look up nodes again after
 * each trip.
 */
#include "Describe.h"
#include "Models.h"
#include "Notes.h"
#include "Road.h"

#include <quill/core/environment/_VorJtVersionContent.h>

#include <sys/resource.h>

// What goes wrong only when a model is edited between import and export, or written where it came from.

namespace {

using models::assembly;
using models::part;

class SecondTrip : public RoadTest {
  protected:
    // The working directory belongs to the whole process, and some tests change it, so it has to
    // be restored even when an assertion ends a test early.
    ~SecondTrip() override { fs::current_path(_start); }

    // The casts are unchecked: node has to be an assembly and the child a T, which is a part
    // unless stated otherwise. An instance has to be fetched as VorHierarchy.
    template <class T = VorPart> static T* childOf(VorHierarchy* node, int index) {
        return static_cast<T*>(static_cast<VorAssembly*>(node)->child(index));
    }
    // Gives the first shape of the level. The pointer stays null if getPolyShape sets nothing, and
    // callers use it without a check.
    static VorShape* shapeOf(VorHierarchy* node, int lod = 0) {
        VorShape* shape = nullptr;
        static_cast<VorPart*>(node)->getPolyShape(shape, lod, 0);
        return shape;
    }
    // Answers false for assemblies and instances too, because the cast to a part fails for them.
    // To ask about an instance, go to its original first.
    static bool isShown(VorHierarchy* node) {
        auto* const part = dynamic_cast<VorPart*>(node);
        return part && part->numPolyLODs() > 0;
    }
    /// As an occurrence, with what an instance places
    static VorEntityPtr<VorEntityList> wayTo(VorHierarchy* node, int index) {
        // The list holds one entry for a plain child and two for an instance: the instance, then
        // its original.
        VorEntityPtr<VorEntityList> way = VorEntityFactory::createEntityList(0);
        way->append(childOf<VorHierarchy>(node, index));
        if (auto* instance = dynamic_cast<VorInstance*>((*way)[0])) way->append(instance->original());
        return way;
    }
    static std::string geometry(VorHierarchy* node) {
        return describe::geometry(*static_cast<VorPart*>(node), "");
    }
    static VorEntityPtr<VorTransform> shift(double z) {
        VorEntityPtr<VorTransform> transform = VorEntityFactory::createTransform();
        transform->translate(0, 0, z);
        return transform;
    }
    /// Through a file and back; nothing of the model that went in is left.
    void travel(VorEntityPtr<VorHierarchy>& model) {
        // The name of the model decides the path, so a model whose file is called otherwise can't
        // travel.
        const std::string file = "out/" + describe::text(model->name()) + ".jt";
        // The ASSERT macros return from the function they stand in, which is why travel returns
        // nothing and changes its argument instead.
        ASSERT_TRUE(write(model));
        // Letting go before the read ensures that the new model comes from the files alone.
        // Pointers to nodes taken before a trip are of no use after it, so callers fetch children
        // again.
        model.reset();
        model = read(file);
        ASSERT_TRUE(model);
    }

  private:
    // Set while the fixture is constructed, hence before the body of a test can change directory.
    const fs::path _start = fs::current_path();
};

TEST_F(SecondTrip, NamesFromAnImportLeadIntoTheExportPathAndNotBackToTheSource) {
    ASSERT_TRUE(write(models::car(), "in"));
    const Files source = files("in");
    VorEntityPtr<VorHierarchy> car = read("in/car.jt");
    // The edit makes the export differ from the source, so that a write to the wrong directory
    // shows in the comparison of "in".
    shapeOf(childOf(car, 2))->applyTransform(shift(5));
    const std::string edited = describe::node(*car);
    // With this option the export goes by the file names that the nodes carry, here those that the
    // import left on them.
    exporter->setExportOption(X::VorCUSTOM);
    ASSERT_TRUE(write(car));
    EXPECT_EQ(files("in"), source);
    EXPECT_EQ(fileNames("out"), fileNames("in"));

    // Exported as a root, the part drops the directory it had under the car: "car/body.jt" becomes
    // "body.jt".
    ASSERT_TRUE(write(childOf(car, 2), "alone"));
    EXPECT_EQ(fileNames("alone"), std::vector<std::string>{"body.jt"});
    car.reset();
    EXPECT_EQ(describe::node(*read("out/car.jt")), edited);
}

TEST_F(SecondTrip, ANodeGivesItsFileToTheOneThatAHostNamesSoHoweverTheWayThereIsWritten) {
    // Three spellings of one place: a bare name, an absolute path, and a relative path that leaves
    // "out" and enters it again.
    for (const std::string& way : {std::string(), (directory / "out/").native(), std::string("../out/")}) {
        SCOPED_TRACE(way);
        exporter->setExportOption(X::VorFULL_SHATTER);
        ASSERT_TRUE(write(assembly("car", {part("bolt"), part("nut", 2)})));
        const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
        const std::string whole = describe::node(*car);
        // The nut now claims the file that the bolt was imported from. The name set by the host
        // wins, the bolt has to go elsewhere, and neither may be lost: the whole car still reads
        // the same, and no code is reported.
        childOf(car, 1)->setJtFilename((way + "bolt.jt").c_str());
        exporter->setExportOption(X::VorCUSTOM);
        ASSERT_TRUE(write(car));
        EXPECT_EQ(codes, Codes());
        EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
        EXPECT_EQ(describe::text(read("out/bolt.jt")->name()), "nut");
        // The next spelling has to start without the files of this one.
        fs::remove_all(directory / "out");
    }
}

TEST_F(SecondTrip, FilesThatDifferOnlyInCaseStayThoseOfTheirNodes) {
    exporter->setExportOption(X::VorCUSTOM);
    for (const auto option : {I::VorLOAD_ALL, I::VorLOAD_FIRST}) {
        const auto model = assembly("car", {part("bolt"), part("nut", 2)});
        model->setJtFilename("car.jt");
        childOf(model, 0)->setJtFilename("Car.jt");
        childOf(model, 1)->setJtFilename("CAR.jt");
        ASSERT_TRUE(write(model));
        // Taken from the first export instead of being spelled out, so the test demands that names
        // stay the same and not which ones they are.
        const auto names = fileNames();
        importer->setFileImportOption(option);
        const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
        // Set back before the check below, which has to read the whole car whichever option this
        // pass tries.
        importer->setFileImportOption(I::VorLOAD_ALL);
        car->addProp(VorEntityFactory::createProperty("edit", 1));
        ASSERT_TRUE(write(car));
        EXPECT_EQ(fileNames(), names);
        // The built model gets the same property as the imported one, so the two descriptions can
        // be compared.
        model->addProp(VorEntityFactory::createProperty("edit", 1));
        EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*model));
    }
}

TEST_F(SecondTrip, TheFileOfTheRootIsGivenToNoOtherNode) {
    exporter->setExportOption(X::VorCUSTOM);
    const auto model = assembly("car", {assembly("axle", {part("bolt")}), part("nut", 2)});
    model->setJtFilename("car.jt");
    model->child(0)->setJtFilename("axle.jt");
    // The second spelling leads to the same file, so comparing names as plain text would miss the
    // clash.
    for (const char* name : {"car.jt", "../out/car.jt"}) {
        ASSERT_TRUE(write(model));
        const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
        childOf(car, 1)->setJtFilename("./car.jt"); // where it is already
        childOf<VorAssembly>(car, 0)->child(0)->setJtFilename(name);
        ASSERT_TRUE(write(car));
        // The clash is reported, yet the write succeeds, and the car reads back complete. The code
        // appears once although the loop wrote before, since codes holds what the latest call
        // reported.
        EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_DUPLICATE_FILENAME});
        EXPECT_EQ(fileNames().size(), 3U);
        EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
        fs::remove_all(directory / "out");
    }
}

TEST_F(SecondTrip, AFileIsNotReplacedByOneWithoutWhatCouldNotBeRead) {
    ASSERT_TRUE(write(models::car(), "in"));
    fs::copy(directory / "in", directory / "out", fs::copy_options::recursive);
    const std::string good = files()["car/body.jt"];
    // With late loading the geometry is fetched when it is first needed. Removing body.jt after
    // the import therefore makes the export fail, not the import.
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const VorEntityPtr<VorHierarchy> car = read("in/car.jt");
    fs::remove(directory / "in/car/body.jt");
    const Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(write(car));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
    // The copy in "out" was complete before the export and has to survive its failure byte for
    // byte.
    EXPECT_EQ(files()["car/body.jt"], good);
}

TEST_F(SecondTrip, LateLoadingFindsARelativePathFromAnotherDirectory) {
    ASSERT_TRUE(write(models::car(), "in"));
    fs::current_path(directory);
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const VorEntityPtr<VorHierarchy> car = importer->import("in/car.jt");
    // From here "in/car/body.jt" would mean "in/in/car/body.jt", so the late load works only if
    // the directory of the import was remembered.
    fs::current_path(directory / "in");
    EXPECT_EQ(childOf(car, 2)->numPolyShapes(0), 1);
    VorString name;
    childOf(car, 2)->getJtFilename(name);
    // The name that the host sees stays as it was given, relative to the directory of the import.
    EXPECT_EQ(name, "in/car/body.jt");
}

TEST_F(SecondTrip, AnExplodedImportReadsMoreFilesThanMayBeOpen) {
    // Shattered, this makes 241 files: the top, 120 assemblies and 120 parts, far more than the 64
    // descriptors allowed below.
    constexpr int count = 120;
    exporter->setExportOption(X::VorFULL_SHATTER);
    {
        const auto top = assembly("top", {});
        for (int i = 0; i < count; ++i)
            top->addChild(
                assembly(("a" + std::to_string(i)).c_str(), {part(("p" + std::to_string(i)).c_str())}));
        ASSERT_TRUE(write(top));
    }
    rlimit before{};
    getrlimit(RLIMIT_NOFILE, &before);
    // Only the soft limit is lowered. The hard one stays, because a process without privileges
    // could not raise it again.
    const rlimit few{64, before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    importer->setAssemblyOption(I::VorEXPLODE_ASSEMBLY);
    const VorEntityPtr<VorHierarchy> top = read("out/top.jt");
    // The limit holds for the whole process, so it is restored before anything else is opened.
    setrlimit(RLIMIT_NOFILE, &before);
    EXPECT_EQ(codes, Codes{});
    // The last part is the one that a shortage of descriptors would hit. Its geometry doesn't
    // include the name, so any part made the same way serves for comparison.
    EXPECT_EQ(geometry(childOf(childOf<VorAssembly>(top, count - 1), 0)), geometry(part("any")));
}

TEST_F(SecondTrip, AMaterialThatBecomesSharedOnAnInstanceTravels) {
    VorEntityPtr<VorHierarchy> car = models::car().get();
    for (VorHierarchy* instance :
         {childOf<VorHierarchy>(car, 1), childOf<VorHierarchy>(childOf<VorHierarchy>(car, 0), 1)}) {
        const auto material = models::material(0.5f, VorAttrib::VorINSTANCE);
        instance->addAttrib(material);
        // The order matters: the material is hatched after the instance took it, so the export has
        // to judge it by its present state.
        models::hatch(*material);
    }
    // The first trip exports a built model, the second an imported one.
    for (int trip = 0; trip < 2; ++trip) {
        travel(car);
        // The first material was put on child 1 but is looked for on child 0; the second is looked
        // for where it was put.
        for (VorHierarchy* holder :
             {childOf<VorHierarchy>(car, 0), childOf<VorHierarchy>(childOf<VorHierarchy>(car, 0), 1)})
            EXPECT_NE(describe::attributes(*holder, "").find("hatched 'steel'"), std::string::npos) << trip;
    }
}

TEST_F(SecondTrip, OneTextureStaysOnAnInstanceAndOnAShape) {
    exporter->setExportOption(X::VorMONOLITHIC);
    VorEntityPtr<VorHierarchy> car = models::car().get();
    {
        const auto texture = models::texture();
        texture->setScope(VorAttrib::VorINSTANCE);
        childOf<VorHierarchy>(car, 1)->addAttrib(texture);
        // The same texture object now hangs on an instance and on a shape, two holders of
        // different kinds.
        shapeOf(childOf(car, 2))->setTexImage(texture);
    }
    // Repeated trips would add up a copy made by each one, or lose the texture from one holder.
    // Both counts have to stay at 1.
    for (int trip = 0; trip < 3; ++trip) travel(car);
    EXPECT_EQ(childOf<VorHierarchy>(car, 1)->numAttribs(VorEntity::VorTEXIMAGE), 1);
    EXPECT_EQ(shapeOf(childOf(car, 2))->numAttribs(VorEntity::VorTEXIMAGE), 1);
}

TEST_F(SecondTrip, OnlyWhatIsWrittenAsksForANewerVersion) {
    // The marks are set outside any model, so the export must not take its version from them but
    // from what it writes.
    quill::markFeatures(quill::pmi107 | quill::utcDates); // another model has that
    ASSERT_TRUE(write(part("bolt")));
    int major = 0, minor = 0;
    read("out/bolt.jt")->getJtFileVersion(major, minor);
    EXPECT_LT(major, 10);
}

TEST_F(SecondTrip, DatesAskForTheirVersionWhereverTheyStand) {
    // The parameter is generic because both a material and an assembly get the date.
    const auto dated = [](auto& holder) {
        holder.addProp(VorEntityFactory::createProperty("Checked", 2020, 6, 1, 12, 0, 0, 0, 1, 1));
    };
    const auto steel = models::material(1, VorAttrib::VorSHARED);
    dated(*steel);
    const auto bolt = part("bolt");
    bolt->setMaterial(steel);
    const auto box = assembly("box", {part("lid")}); // its only part stands for it
    dated(*box);
    // The reduction drops the box in favour of its lid, and the date on the box still has to raise
    // the version of the file.
    exporter->setExportOption(X::VorAUTO_REDUCE_ON);
    // The second round would show whether the first export used up what it knew about the dates.
    for (int time = 0; time < 2; ++time) {
        ASSERT_TRUE(write(bolt) && write(box));
        for (const char* file : {"out/bolt.jt", "out/box.jt"}) {
            int major = 0, minor = 0;
            importer->getJtFileVersion((directory / file).c_str(), major, minor);
            EXPECT_EQ(major, 10) << file;
        }
    }
}

TEST_F(SecondTrip, PropertiesOfAMaterialMayShareAKey) {
    VorEntityPtr<VorHierarchy> bolt = part("bolt").get();
    for (bool onShape : {false, true}) {
        const auto material = models::material(1, VorAttrib::VorSHARED);
        // Two properties with one key and different values: storage by key alone would keep just
        // one of them.
        for (int value : {1, 2}) material->addProp(VorEntityFactory::createProperty("k", value));
        // Each pass makes a material of its own, first for the part and then for its shape, so
        // both kinds of holder are covered.
        onShape ? shapeOf(bolt)->setMaterial(material) : bolt->setMaterial(material);
    }
    const std::string before = describe::node(*bolt);
    travel(bolt);
    travel(bolt);
    EXPECT_EQ(describe::node(*bolt), before);
}

TEST_F(SecondTrip, PropertiesOfTheRootsPlaceMayShareAKey) {
    using enum VorProperty::Visibility;
    VorEntityPtr<VorHierarchy> car = assembly("car", {part("body")}).get();
    // Four properties under one key, two for each visibility. All four have to come back in this
    // order, and the digit after the slash keeps the two visibilities apart.
    for (const auto visibility : {VorPUBLIC_INSTANCE, VorHIDDEN_INSTANCE})
        for (int value : {1, 2}) {
            VorProperty* property = VorEntityFactory::createProperty("k", value);
            property->setVisibility(visibility);
            car->addProp(property);
        }
    travel(car);
    travel(car);
    EXPECT_EQ(describe::properties(*car), " k/0=1 k/0=2 k/2=1 k/2=2"); // a root has no place of its own
}

TEST_F(SecondTrip, EqualLevelsOfDetailAreChangedOneByOne) {
    // A square can't be simplified further, so the levels come back equal, and equal levels are
    // what an import might keep as one.
    exporter->setExportOption(X::VorPART_SIMPLIFY_ON);
    VorEntityPtr<VorHierarchy> bolt = part("bolt").get();
    travel(bolt);
    const auto moved = models::square();
    moved->applyTransform(shift(1));
    for (int lod = 0; lod < 3; ++lod) shapeOf(bolt, lod)->applyTransform(shift(1));
    // A loop of its own, after all the shifts. If the levels shared their points, each shift would
    // move all three, and z would end at 3 instead of 1; checking level 0 right after its own
    // shift would miss that.
    for (int lod = 0; lod < 3; ++lod)
        EXPECT_EQ(describe::shape(*shapeOf(bolt, lod), ""), describe::shape(*moved, ""));

    travel(bolt);
    float points[] = {0, 0, 9, 1, 0, 9, 0, 1, 9}, normal[] = {0, 0, 1};
    // The same question for adding: level 0 gets a second set while level 1 has to stay at one.
    shapeOf(bolt, 0)->addPrim(points, 3, normal, 1);
    EXPECT_EQ(shapeOf(bolt, 1)->numOfSets(), 1);
}

TEST_F(SecondTrip, ANewLineComesLast) {
    VorEntityPtr<VorHierarchy> wire = VorEntityFactory::createPart("wire", 1);
    static_cast<VorPart*>(wire.get())->addPolyShape(VorEntityFactory::createLineStripSet(), 0);
    const auto add = [&](float z) {
        // One line from (0, 0, z) to (1, 0, z), so z tells which line it is.
        float line[] = {0, 0, z, 1, 0, z};
        shapeOf(wire)->addPrim(line, 2);
    };
    for (float z : {1.f, 2.f, 3.f}) add(z);
    travel(wire);
    add(4);
    // Indices count the points in the order they were added: 0 is (0 0 1), 1 is (1 0 1), 2 is (0 0
    // 2). The strip {2, 0} thus reads "0 0 2 0 0 1", which holds only if the file kept that order.
    unsigned indices[] = {2, 0};
    shapeOf(wire)->addPrim(2, indices, 0);
    // Only the end is compared: the last line from before the trip, then the two added after it in
    // the order of their calls.
    EXPECT_TRUE(geometry(wire).ends_with("(0 0 3 1 0 3; ; ; ) (0 0 4 1 0 4; ; ; ) (0 0 2 0 0 1; ; ; )\n"))
        << geometry(wire);
}

TEST_F(SecondTrip, AnAssemblyThatLostItsLastChildIsWrittenEmpty) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    VorEntityPtr<VorHierarchy> top = assembly("top", {assembly("sub", {part("gone")}), part("p")}).get();
    ASSERT_TRUE(write(top));
    // The first export left a file for "sub" that still leads to "gone". The next one has to
    // replace it, or the removed part would return.
    childOf<VorAssembly>(top, 0)->removeChild(0);
    travel(top);
    EXPECT_EQ(childOf<VorAssembly>(top, 0)->numChildren(), 0);
}

TEST_F(SecondTrip, AnUpdateTellsNamesakesApart) {
    exporter->setExportOption(X::VorUPDATE);
    for (X::Options format : {X::VorPER_PART, X::VorFULL_SHATTER}) {
        // An update looks at the files already there, so those of the other format have to go
        // first.
        fs::remove_all(directory / "out");
        exporter->setExportOption(format);
        const auto bolt = [](int id) {
            VorPart* made = VorEntityFactory::createPart("bolt", 1, id);
            // The size follows the id, so taking one bolt for the other shows in the geometry.
            made->addPolyShape(models::square(float(id)), 0);
            return made;
        };
        VorEntityPtr<VorHierarchy> top =
            assembly("top", {assembly("a", {bolt(3)}), assembly("b", {bolt(5)})}).get();
        ASSERT_TRUE(write(top));
        // Both bolts are in the files, and the one with id 5 is left in the model. By name alone,
        // the update could match it with the bolt of id 3.
        static_cast<VorAssembly*>(top.get())->removeChild(0);
        const std::string before = describe::node(*top);
        travel(top);
        EXPECT_EQ(describe::node(*top), before);
    }
}

TEST_F(SecondTrip, NamesakesInAReferenceSetAreToldApart) {
    VorReferenceSetManager& sets = *VorEntityFactory::getReferenceSetManager();
    VorEntityPtr<VorHierarchy> top = assembly("top", {part("body", 1), part("body", 2)}).get();
    // Asked anew each time, because travel replaces the model and a stored pointer would still
    // mean the old one.
    const auto context = [&] { return static_cast<VorAssembly*>(top.get()); };
    VorReferenceSet* both = sets.createReferenceSet(context(), "both");
    for (int i : {0, 1}) {
        childOf(top, i)->addProp(VorEntityFactory::createProperty("SUBNODE", "1", 0, 0));
        ASSERT_TRUE(both->add(childOf(top, i)));
    }
    // A write of its own, because travel reads afterwards and codes would then tell of the read.
    ASSERT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{});
    travel(top);
    for (int i : {0, 1}) {
        VorPart* member = nullptr;
        VorReferenceSet::DataHint hint{};
        sets.getReferenceSet(0, context())->member(i, member, hint);
        // Compared as pointers: the set has to lead to the very node in the new tree, and a
        // namesake with the same name won't do.
        EXPECT_EQ(member, childOf(top, i));
    }

    // The second set holds just one of the namesakes, so the order of members can't help to tell
    // them apart. It is set 1, after "both".
    ASSERT_TRUE(sets.createReferenceSet(context(), "first")->add(childOf(top, 0)));
    ASSERT_TRUE(write(top));
    EXPECT_EQ(codes, Codes{});
    travel(top);
    EXPECT_EQ(sets.getReferenceSet(1, context())->member(0), childOf(top, 0));
}

TEST_F(SecondTrip, TheBoxOfAFileFollowsItsContent) {
    VorEntityPtr<VorHierarchy> top = assembly("top", {part("p")}).get();
    // This trip gives the model a box that came from a file, which could then be out of date.
    travel(top);
    shapeOf(childOf(top, 0))->applyTransform(shift(100));
    travel(top);
    for (VorHierarchy* node : {top.get(), childOf<VorHierarchy>(top, 0)}) {
        VorPoint *low = nullptr, *high = nullptr;
        double corner[3] = {};
        node->getBBox(low, high);
        // The node gets its own corners back in exchanged order, so setBBox has to take hold of
        // both before it lets go of either.
        node->setBBox(high, low); // each of the two is held by the node alone
        high->get(corner);
        // The square is flat, so after the shift by 100 both corners have z = 100, and the
        // exchange doesn't matter here.
        EXPECT_EQ(corner[2], 100);
        // Read only to touch the point: it has to exist still after the exchange.
        low->get(corner);
    }
}

TEST_F(SecondTrip, ARootThatNobodyHoldsOutlivesItsExport) {
    VorPart* bolt = VorEntityFactory::createPart("bolt", 1);
    bolt->addPolyShape(models::square(), 0);
    // No pointer holds the bolt yet. If the export took a reference and dropped it in the usual
    // way, the count would reach zero and delete the bolt.
    ASSERT_TRUE(write(bolt));
    const VorEntityPtr<VorPart> held = bolt;
    // The one reference is that of held, so the export left none behind.
    EXPECT_EQ(held->refCount(), 1);

    VorMaterial* foreign = VorEntityFactory::createMaterial();
    // The material isn't on the bolt. The refusal must not delete it either, although nobody holds
    // it.
    EXPECT_FALSE(bolt->deleteAttrib(foreign));
    EXPECT_EQ(VorEntityPtr<VorMaterial>(foreign)->refCount(), 1);
}

TEST_F(SecondTrip, RootsThatGiveNoFileAreReported) {
    const Messages errors(VorInfo::VorERROR);
    const auto bolt = part("bolt");
    // An instance only places something else, so it can't be the root of a file.
    EXPECT_FALSE(write(models::placed(bolt, 0, 0, 0)));
    EXPECT_EQ(codes, Codes{VorFault::VorINVALID_ROOT});
    write(assembly("empty", {}));
    EXPECT_EQ(codes, Codes{VorFault::VorEXPORT_DEGENERATE_FAULT});
}

TEST_F(SecondTrip, BackslashesSeparateDirectories) {
    fs::current_path(directory);
    exporter->setExportOption(X::VorFULL_SHATTER);
    // The backslash has to act as a separator here too, where the file system takes it as part of
    // a name: the result is one/two/bolt.jt.
    exporter->setExportPath("one\\two\\");
    EXPECT_TRUE(exporter->exportJt(part("bolt")));
    EXPECT_EQ(fileNames("one"), std::vector<std::string>{"two/bolt.jt"});

    EXPECT_TRUE(exporter->exportJt(assembly("car", {part("nut")})));
    // bolt.jt is left from the export before and has nothing to do with the car, which brought
    // only its nut.
    const std::string others = files("one").at("two/bolt.jt");
    const VorEntityPtr<VorHierarchy> car = importer->import("one\\two\\car.jt");
    ASSERT_TRUE(car);
    // The new part would like the name bolt.jt, too. The export has to find it another file and
    // leave the present one untouched.
    static_cast<VorAssembly&>(*car).addChild(part("bolt", 2));
    EXPECT_TRUE(exporter->exportJt(car));
    EXPECT_EQ(files("one").at("two/bolt.jt"), others) << "it is not of this model";
    EXPECT_EQ(describe::node(*read("one/two/car.jt")), describe::node(*car));
}

TEST_F(SecondTrip, AFileMayBeNamedAfterATime) {
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(models::car()));
    // The file is now called otherwise than the model in it, and its name contains a blank and a
    // colon.
    fs::rename(directory / "out/car.jt", directory / "out/car 12:30.jt");
    const auto car = read("out/car 12:30.jt");
    ASSERT_TRUE(car);
    exporter->setExportOption(X::VorCUSTOM); // by the names that the import found
    ASSERT_TRUE(write(car));
    // A single file shows that the export wrote over the renamed one and made no car.jt beside it.
    EXPECT_EQ(fileNames(), std::vector<std::string>{"car 12:30.jt"});
}

TEST_F(SecondTrip, APartMayHaveTakenTheFileOfAnAssembly) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto axle = models::assembly("axle", {models::part("wheel", 4)});
    ASSERT_TRUE(write(models::assembly("car", {axle, models::part("body")})));
    // The file that should hold the assembly "axle" now holds the part "wheel". The car still
    // refers to it as the file of an assembly.
    fs::copy_file(directory / "out/wheel.jt", directory / "out/axle.jt",
                  fs::copy_options::overwrite_existing);
    // The second trip reads what the first one wrote in place of the mixed files.
    for (int trip = 0; trip < 2; ++trip) {
        const auto car = read("out/car.jt");
        EXPECT_EQ(codes, Codes());
        const std::string all = describe::node(*car);
        EXPECT_NE(all.find("VorAssembly 'axle'"), std::string::npos);
        // The wheel was made with size 4, so its corners are (0 0 0), (4 0 0), (0 4 0) and (4 4
        // 0).
        EXPECT_NE(all.find("(0 0 0 4 0 0 0 4 0 4 4 0"), std::string::npos) << all; // its wheel
        ASSERT_TRUE(write(car));
    }
}

TEST_F(SecondTrip, AFileInTheWayOfADirectoryIsNamed) {
    fs::create_directory(directory / "out");
    // The parts of the car go to the directory out/car, which can't be created while a plain file
    // has that name.
    std::ofstream(directory / "out/car") << "in the way";
    const Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(write(models::car()));
    // Only the first code is compared; others may follow from it.
    EXPECT_EQ(codes.at(0), VorFault::VorDIRECTORY_FAULT);
}

TEST_F(SecondTrip, AnotherWritersLayoutIsToldFromAnyOtherFile) {
    std::string bytes = "Version 9.5 JT";
    // The 14 characters are padded to 75, and the five added next bring the header to 80 bytes.
    // What follows is filler.
    bytes.resize(75, ' ');
    bytes += " \n\r\n " + std::string(64, '\1');
    std::ofstream(directory / "theirs.jt", std::ios::binary) << bytes;
    const Messages errors(VorInfo::VorERROR);
    // A file and a buffer are separate entries to the import, and both have to explain the
    // refusal.
    for (bool fromBuffer : {false, true}) {
        VorEntityList* faults = nullptr;
        EXPECT_FALSE(fromBuffer ? importer->import(reinterpret_cast<unsigned char*>(bytes.data()),
                                                   int(bytes.size()), faults)
                                : importer->import((directory / "theirs.jt").c_str(), faults));
        // Takes hold of the list that the import handed out, so that it is released at the end of
        // the pass.
        const VorEntityPtr<VorEntityList> list = faults;
        EXPECT_NE(describe::text(static_cast<VorFault*>((*list)[0])->getMessage())
                      .find("layout that Quill doesn't read"),
                  std::string::npos);
    }
    EXPECT_NE(errors.text().find("layout that Quill doesn't read"), std::string::npos);
}

TEST_F(SecondTrip, ATriangleAtAPoleDoesNotStopSimplification) {
    const auto sheet =
        VorEntityFactory::createTriStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorVERTEX);
    const auto add = [&](std::array<float, 9> points, std::array<float, 6> coords) {
        sheet->addPrim(points.data(), 3, nullptr, 0, nullptr, 0, coords.data(), 3, 0);
    };
    // 100 unit squares of two triangles each, flat, with texture coordinates equal to their
    // positions, so there is much to simplify.
    for (float x = 0; x < 10; ++x)
        for (float y = 0; y < 10; ++y) {
            add({x, y, 0, x + 1, y, 0, x, y + 1, 0}, {x, y, x + 1, y, x, y + 1});
            add({x + 1, y, 0, x + 1, y + 1, 0, x, y + 1, 0}, {x + 1, y, x + 1, y + 1, x, y + 1});
        }
    // The pole: two corners lie at the same point but have different texture coordinates, (0, 0)
    // and (0.5, 0.5), so the triangle has no area.
    add({0, 0, 0, 0, 0, 0, 1, 0, 0}, {0, 0, 0.5f, 0.5f, 1, 0});
    VorEntityPtr<VorHierarchy> plate = VorEntityFactory::createPart("plate", 1);
    static_cast<VorPart*>(plate.get())->addPolyShape(sheet, 0);
    exporter->setExportOption(X::VorPART_SIMPLIFY_ON);
    VorTessParams* coarse = nullptr;
    exporter->getLODParams(2, coarse);
    // Held before it is changed and handed back, so that it lives through both calls and is
    // released afterwards.
    const VorEntityPtr<VorTessParams> held = coarse;
    coarse->setParameter(VorTessParams::VorSIMPLIFIER_FRACTION, 0.1);
    exporter->setLODParams(2, coarse);
    travel(plate);
    // The length of the text stands for the amount of geometry. A tenth was asked for, and less
    // than a third is demanded; a simplification that gave up would leave the level near its full
    // size.
    EXPECT_LT(describe::shape(*shapeOf(plate, 2), "").size(),
              describe::shape(*shapeOf(plate, 0), "").size() / 3);
}

TEST_F(SecondTrip, LooksOfShapesThatWereLeftOutDontGoToTheirParts) {
    ASSERT_TRUE(write(models::decoratedCar()));
    importer->setBrepLoadOption(I::VorNO_GEOM);
    const auto bare = read("out/car.jt");
    importer->setBrepLoadOption(I::VorBREP_ELSE_TESS);
    const auto full = read("out/car.jt");
    // Without geometry the shapes are missing, and the part has to show its own attributes, the
    // same as in a full import.
    EXPECT_EQ(describe::attributes(*childOf(bare, 2), ""), describe::attributes(*childOf(full, 2), ""));
}

// Whichever byte is hit: the model is either whole, or no export takes it for whole.
TEST_F(SecondTrip, ADamagedFileIsNotReplacedByWhatIsLeftOfIt) {
    exporter->setExportOption(X::VorMONOLITHIC);
    const auto car = models::decoratedCar();
    const std::string made = describe::node(*car);
    ASSERT_TRUE(write(car));
    const std::string good = files()["car.jt"];
    const Messages warnings, errors(VorInfo::VorERROR);
    int refused = 0;
    // Starts at byte 100 and advances by a sixty-first of the file, which gives about sixty
    // damaged places spread over all of it.
    for (std::size_t at = 100; at < good.size(); at += good.size() / 61) {
        std::string bad = good;
        // Flips a single bit, so the length and all other bytes stay as they were.
        bad[at] ^= 0x10;
        std::ofstream(directory / "out/car.jt", std::ios::binary) << bad;
        // Late loading finds damage only when the data is asked for, so odd positions are tried
        // that way and even ones with an immediate load.
        importer->setLateLoadOption(at % 2 ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
        const auto got = read("out/car.jt");
        // Nothing to check if the import refused the file, or if the model came out whole in spite
        // of the damage.
        if (!got || describe::node(*got) == made) continue;
        EXPECT_FALSE(write(got)) << at;
        EXPECT_EQ(files()["car.jt"], bad) << at;
        ++refused;
    }
    // Without this the test would also pass if every position were skipped above.
    EXPECT_GT(refused, 2);
}

// Though the first one comes back as the part
TEST_F(SecondTrip, LayersOfAPlaceHoldNoOtherPlace) {
    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
    {
        const auto bolt = part("bolt");
        const auto first = models::placed(bolt, 1, 0, 0), last = models::placed(bolt, 3, 0, 0);
        const auto box = assembly("box", {first, models::placed(bolt, 2, 0, 0), last});
        layers.createLayer(1)->add(first);
        layers.createLayer(2)->add(last);
        // Asking for a number that is in use gives the layer that exists, so this is the one that
        // holds first.
        layers.createLayerFilter(box, "A")->add(layers.createLayer(1));
        ASSERT_TRUE(write(box));
    }
    VorEntityPtr<VorHierarchy> box = read("out/box.jt");
    // By places: the first is on layer 1, the second on none, the last on layer 2. The -1 is the
    // start value of id, which stays when no layer is found.
    const int wanted[] = {1, -1, 2};
    for (int i = 0; i < 3; ++i) {
        VorEntityList* found = nullptr;
        ASSERT_TRUE(layers.resolveLayers(wayTo(box, i), found));
        const VorEntityPtr<VorEntityList> list = found;
        int id = -1;
        if (list) static_cast<VorLayer*>((*list)[0])->getId(id);
        EXPECT_EQ(id, wanted[i]) << i;
    }
    importer->setLayerFilterOption("A");
    box = read("out/box.jt");
    // The filter lets layer 1 through, so the first place alone keeps its geometry.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(isShown(childOf<VorHierarchy>(box, i)), i == 0) << i;

    // A host that puts the part on the layer means all places.
    importer->setLayerFilterOption("");
    box = read("out/box.jt");
    layers.createLayer(1)->add(childOf(box, 0));
    // Takes away the place through which the part was put on the layer. The membership belongs to
    // the part, so it has to be found again on what is child 0 after the trip.
    static_cast<VorAssembly&>(*box).removeChild(0);
    travel(box);
    EXPECT_EQ(layers.createLayer(1)->member(0), childOf(box, 0));
}

TEST_F(SecondTrip, APlaceKeepsALayerThatItsPartIsOnToo) {
    {
        VorLayerManager& layers = *VorEntityFactory::getLayerManager();
        const auto bolt = part("bolt");
        const auto first = models::placed(bolt, 1, 0, 0);
        const auto box = assembly("box", {first, models::placed(bolt, 2, 0, 0)});
        layers.createLayer(3)->add(bolt);
        // The place is on layer 3 like its part, and on 5 by itself. Dropping 3 as a repetition
        // must not lose it for the place.
        for (const int number : {3, 5}) layers.createLayer(number)->add(first);
        layers.createLayerFilter(box, "A")->add(layers.createLayer(3));
        layers.createLayerFilter(box, "B")->add(layers.createLayer(7));
        ASSERT_TRUE(write(box));
    }
    // The second "A" reads what the first pass wrote. "B" lets layer 7 through, which is empty at
    // first and gets the part in the passes before.
    for (const char* filter : {"A", "A", "B"}) {
        importer->setLayerFilterOption(filter);
        VorEntityPtr<VorHierarchy> box = read("out/box.jt");
        EXPECT_GT(childOf(box, 0)->numPolyLODs(), 0) << filter;
        // Read again without the filter, so that the whole model is edited and written and not the
        // filtered one.
        importer->setLayerFilterOption("");
        box = read("out/box.jt");
        VorEntityFactory::getLayerManager()->createLayer(7)->add(childOf(box, 0)); // its place, too
        ASSERT_TRUE(write(box));
    }
}

// It comes back at the place of an instance, which is gone then: the save says so.
TEST_F(SecondTrip, AFilteredImportLeavesAPartOnItsOwnLayers) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
    {
        const auto wheel = part("wheel");
        const auto again = models::placed(wheel, 1, 0, 0);
        const auto car = assembly("car", {assembly("left", {wheel}), assembly("right", {again})});
        layers.createLayer(5)->add(wheel);
        // The same wheel has layer 5 as a part and layer 1 in its second place, and the filter
        // lets only the second place through.
        layers.createLayer(1)->add(again);
        layers.createLayerFilter(car, "A")->add(layers.createLayer(1));
        ASSERT_TRUE(write(car));
    }
    importer->setLayerFilterOption("A");
    {
        const auto car = read("out/car.jt");
        ASSERT_GT(childOf(childOf<VorHierarchy>(car, 1), 0)->numPolyLODs(), 0);
        ASSERT_TRUE(write(car));
        EXPECT_EQ(codes.size(), 1u);
    }
    importer->setLayerFilterOption("");
    // The file of the wheel on its own tells what the part itself is on: layer 5 as before, and
    // not layer 1, which belonged to the place.
    const auto wheel = read("out/wheel.jt");
    int index = -1;
    EXPECT_TRUE(layers.createLayer(5)->find(wheel, index, 0));
    EXPECT_FALSE(layers.createLayer(1)->find(wheel, index, 0));
}

TEST_F(SecondTrip, AFilteredImportCallsEachPlaceByItsOwnNames) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const char* const names[] = {"front", "rear", "top"};
    {
        VorLayerManager& layers = *VorEntityFactory::getLayerManager();
        const auto bolt = part("bolt");
        const auto car = assembly("car", {});
        bolt->addProp(VorEntityFactory::createProperty("Side", "any"));
        VorEntityFactory::createPMI(VorEntity::VorPMINOTE, bolt); // on no layer, and so never shown
        for (int i = 0; i < 3; ++i) {
            const auto place = models::placed(bolt, i, 0, 0);
            VorProperty* const side = VorEntityFactory::createProperty("Side", names[i]);
            // This visibility makes the property one of the place, while the bolt has its own
            // "Side" with the value "any".
            side->setVisibility(VorProperty::VorPUBLIC_INSTANCE);
            place->setName(names[i]);
            place->setId(i);
            place->setReferenceId(VorHierarchy::VorINST_REFID_CAD, names[i]);
            place->addProp(side);
            car->addChild(place);
            layers.createLayer(i)->add(place);
        }
        layers.createLayerFilter(car, "A")->add(layers.createLayer(1));
        ASSERT_TRUE(write(car));
    }
    // Gives an empty text if the property is missing or can't be read, so the comparisons fail
    // with a readable result.
    const auto textOf = [](VorHierarchy* node, const char* key) {
        VorProperty* property = nullptr;
        VorString name, text;
        return node->getProp(key, property) && property->getInternal(name, text) ? describe::text(text) : "";
    };
    importer->setLayerFilterOption("A");
    VorEntityPtr<VorHierarchy> car = read("out/car.jt");
    // The reads inside travel must not filter a second time.
    importer->setLayerFilterOption("");
    // The trip stands in the loop's step: the checks meet the filtered import first and then its
    // first round trip, and a second trip runs before the files are listed.
    for (int trip = 0; trip < 2; ++trip, travel(car))
        for (int i = 0; i < 3; ++i) {
            VorHierarchy* const place = childOf<VorHierarchy>(car, i);
            // Place 1 is shown and keeps the bolt's name. The hidden ones become parts of their
            // own and need names of their own: "bolt_Filtered" and "bolt_Filtered2". The property
            // and the lasting id of a place get no ending.
            const std::string ending = i == 0 ? "_Filtered" : i == 1 ? "" : "_Filtered2";
            VorString lastingId;
            EXPECT_EQ(describe::text(place->name()), names[i] + ending);
            EXPECT_EQ(textOf(place, "Name::"), "bolt" + ending);
            EXPECT_EQ(textOf(place, "Side::"), names[i]);
            EXPECT_TRUE(place->getReferenceId(VorHierarchy::VorINST_REFID_CAD, lastingId));
            EXPECT_EQ(describe::text(lastingId), names[i]);
            EXPECT_EQ(isShown(place), i == 1);
            EXPECT_EQ(childOf(car, i)->numPMI(VorEntity::VorPMINOTE), 0);
        }
    EXPECT_EQ(fileNames(),
              (std::vector<std::string>{"bolt.jt", "bolt_Filtered.jt", "bolt_Filtered2.jt", "car.jt"}));
}

TEST_F(SecondTrip, AFilteredImportShowsAnAssemblyWhereItIsWanted) {
    {
        VorLayerManager& layers = *VorEntityFactory::getLayerManager();
        const auto door = assembly("door", {part("handle"), part("pane")});
        const auto right = models::placed(door, 1, 0, 0);
        const auto car = assembly("car", {door, right});
        right->setName("right door");
        layers.createLayer(1)->add(door);
        layers.createLayer(2)->add(right);
        // Each filter is named after the one layer it lets through. Nothing is on layer 3.
        for (const char* number : {"1", "2", "3"})
            layers.createLayerFilter(car, number)->add(layers.createLayer(std::stoi(number)));
        ASSERT_TRUE(write(car));
    }
    // A place hidden beside a shown one gets the ending and is no assembly any more, so no number
    // follows its name. If neither is wanted, both keep their names and the assembly, with 0 parts
    // shown.
    const struct {
        const char* filters;
        std::string shown;
    } cases[] = {{"1", "door 2, right door_Filtered, "},
                 {"2", "door_Filtered, right door 2, "},
                 {"1,2", "door 2, right door 2, "},
                 {"3", "door 0, right door 0, "}}; // with how many of its parts
    for (const auto& c : cases) {
        importer->setLayerFilterOption(c.filters);
        const auto car = read("out/car.jt");
        std::string shown;
        for (const int i : {0, 1}) {
            auto* place = childOf<VorHierarchy>(car, i);
            shown += describe::text(place->name());
            // An instance has no children to count, so the count is taken from the assembly it
            // places.
            if (auto* instance = dynamic_cast<VorInstance*>(place)) place = instance->original();
            if (dynamic_cast<VorAssembly*>(place))
                shown += " " + std::to_string(isShown(childOf(place, 0)) + isShown(childOf(place, 1)));
            shown += ", ";
        }
        EXPECT_EQ(shown, c.shown) << c.filters;
    }
}

// Both doors are one assembly.
TEST_F(SecondTrip, WhatIsSaidOfAHiddenPlaceGoesToNoOther) {
    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
    {
        const auto handle = part("handle");
        const auto left = assembly("door", {handle});
        const auto right = models::placed(left, 1, 0, 0);
        const auto car = assembly("car", {left, right});
        handle->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "handle 7");
        right->setName("right door");
        for (const int i : {0, 1}) {
            // Each note refers to the one handle by a different way, through the left or the right
            // door.
            notes::add(*car, {car->child(i), handle});
            VorPMIEntity* note = nullptr;
            car->getPMI(i, note, VorEntity::VorPMINOTE);
            VorLayerFilter* const filter = layers.createLayerFilter(car, std::to_string(i).c_str());
            // Layer 9 holds both notes, so each filter lets both through but only one of the
            // doors.
            for (const int number : {i, 9}) filter->add(layers.createLayer(number));
            layers.createLayer(i)->add(car->child(i));
            layers.createLayer(9)->add(note);
        }
        ASSERT_TRUE(write(car));
    }
    for (const int shown : {0, 1}) {
        importer->setLayerFilterOption(std::to_string(shown).c_str());
        // The filtered model is written elsewhere, so the second pass filters the original again.
        ASSERT_TRUE(write(read("out/car.jt"), "copy"));
        importer->setLayerFilterOption("");
        const auto car = read("copy/car.jt");
        for (const int i : {0, 1}) {
            VorPMIEntity* note = nullptr;
            VorPMIReference face;
            VorReferenceLink* door = nullptr;
            VorHierarchy *place = nullptr, *last = nullptr;
            int reason = 0, origin = 0;
            ASSERT_TRUE(static_cast<VorAssembly&>(*car).getPMI(i, note, VorEntity::VorPMINOTE));
            ASSERT_TRUE(static_cast<VorPMINote*>(note)->getReference(0, face, reason, origin));
            // The place is filled in only if both ends of the way are found, the handle as well as
            // the door.
            if (face.getLastLinkNode(last) && last && face.getLink(0, door)) door->getNode(place);
            // The note about the hidden door has to lead nowhere. Leading to the door that is
            // shown would say of it what was meant for the other.
            EXPECT_EQ(place, i == shown ? childOf<VorHierarchy>(car, i) : nullptr);
        }
    }
}

// The first place of a node that a file leads to is the node itself, wherever it stands in the whole product.
TEST_F(SecondTrip, LayersOfAPlaceStayThereWhenItsFileIsEditedAlone) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto wheel = part("wheel");
    const auto again = models::placed(wheel, 1, 0, 0);
    const VorEntityPtr<VorHierarchy> car =
        assembly("car", {assembly("left", {wheel}), assembly("right", {again})}).get();
    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
    // The layer is given to the place under "right", not to the wheel, which also stands under
    // "left".
    layers.createLayer(5)->add(again);
    ASSERT_TRUE(write(car));
    const std::string before = describe::node(*car);
    // Shows that the files are right before anything is edited, so a difference at the end comes
    // from the trips of right.jt.
    EXPECT_EQ(describe::node(*read("out/car.jt")), before);
    for (int trip = 0; trip < 2; ++trip) {
        // Read alone, this file has the wheel's first place, so the wheel comes back as the part
        // itself. The export must still write layer 5 for the place, or the wheel under "left"
        // would get it, too.
        const auto right = read("out/right.jt");
        ASSERT_TRUE(write(right));
    }
    EXPECT_EQ(describe::node(*read("out/car.jt")), before);
}

} // namespace
