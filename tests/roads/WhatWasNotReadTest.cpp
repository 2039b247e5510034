/*
 * Checks what becomes of files that an import has named but not opened, while the product around
 * them is changed and saved. With VorLOAD_FIRST the top file is read, and the nodes below stand
 * there without content until a call needs it, such as adding a child. The usual test writes a
 * product, changes or saves a partly read model of it, reads the result with VorLOAD_ALL and
 * compares its description with one from a full import. Options stay on the importer and exporter
 * until they are set again, so the order of these calls matters.
 */
#include "Models.h"
#include "Notes.h"
#include "Road.h"
#include "content/Brep.h"

// Some files of a product are read, and others wait, while it changes and is saved.

namespace {

class WhatWasNotRead : public RoadTest {
  protected:
    /// Each node has its own file, and one wheel stands in both axles.
    void writeAxlesWithOneWheel() {
        // The option outlasts this helper, so later exports of the calling test are shattered too.
        exporter->setExportOption(X::VorFULL_SHATTER);
        const auto wheel = models::part("wheel");
        // The wheel itself stands in the front axle, and the rear one has an instance of it, moved
        // by 1. Either axle can be read without the other, which is what the tests make use of.
        const auto front = models::assembly("front", {wheel}),
                   rear = models::assembly("rear", {models::placed(wheel, 1, 0, 0)});
        // A failed assertion leaves this helper but not the test that called it.
        ASSERT_TRUE(write(models::assembly("car", {front, rear})));
    }
};

TEST_F(WhatWasNotRead, staysInItsFileAndJoinsWhatIsSetOnIt) {
    ASSERT_TRUE(write(models::decoratedCar()));
    // Described from the file and not from the model, so the measure has gone through the same
    // export and import as what is compared with it.
    const std::string whole = describe::node(*read("out/car.jt"));
    const Files old = files();
    importer->setFileImportOption(I::VorLOAD_FIRST);
    {
        const auto top = read("out/car.jt");
        ASSERT_TRUE(write(top));
        // The body was not opened, so saving the car in its old place must leave that file the
        // same to the byte.
        EXPECT_EQ(files().at("car/body.jt"), old.at("car/body.jt"));
        // In another folder the unread files have to come along, or elsewhere/car.jt would name
        // parts that aren't there.
        ASSERT_TRUE(write(top, "elsewhere"));
        EXPECT_EQ(codes, Codes());
    }
    {
        const auto top = read("out/car.jt");
        // The number of LODs shows whether the body has been read: 0 while it waits, 2 once the
        // new note has brought its content in. The note must join that content and not take its
        // place.
        auto* body = static_cast<VorPart*>(static_cast<VorAssembly&>(*top).child(2));
        EXPECT_EQ(body->numPolyLODs(), 0);
        VorEntityFactory::createPMI(VorEntity::VorPMINOTE, body);
        EXPECT_EQ(body->numPolyLODs(), 2);
        ASSERT_TRUE(write(top));
    }
    importer->setFileImportOption(I::VorLOAD_ALL);
    for (const char* file : {"out/car.jt", "elsewhere/car.jt"}) EXPECT_EQ(describe::node(*read(file)), whole);
}

TEST_F(WhatWasNotRead, isOneNodeWhereverItStands) {
    {
        const auto bolt = models::part("bolt");
        // One bolt has three places, two in the left assembly and one in the right. Neither
        // assembly is opened before the export, which must still write one bolt with two instances
        // and not several parts.
        const auto left = models::assembly("left", {bolt, models::placed(bolt, 1, 0, 0)});
        const auto right = models::assembly("right", {models::placed(bolt, 2, 0, 0)});
        exporter->setExportOption(X::VorFULL_SHATTER);
        ASSERT_TRUE(write(models::assembly("car", {left, right})));
    }
    const std::string whole = describe::node(*read("out/car.jt"));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    {
        const auto top = read("out/car.jt");
        ASSERT_TRUE(write(top, "elsewhere"));
        EXPECT_EQ(codes, Codes());
    }
    importer->setFileImportOption(I::VorLOAD_ALL);
    EXPECT_EQ(describe::node(*read("elsewhere/car.jt")), whole);
}

// An assembly goes, with its own last edit, into another one that is read only for that. A file holds one
// part for both.
TEST_F(WhatWasNotRead, isWhatTheNewcomerHoldsAlready) {
    writeAxlesWithOneWheel();
    // The newcomer comes once as the assembly itself and once as an instance of it. The wheel has
    // to be found inside it either way.
    for (const bool asInstance : {false, true}) {
        importer->setFileImportOption(I::VorLOAD_FIRST);
        VorEntityPtr<VorHierarchy> car = read("out/car.jt");
        auto& top = static_cast<VorAssembly&>(*car);
        // The handle keeps the axle alive when the car lets it go.
        const VorEntityPtr<VorAssembly> front = static_cast<VorAssembly*>(top.child(0));
        // Taking the pin makes the axle read its file, so afterwards child 0 is the wheel and
        // child 1 the pin. The shape added to the wheel is the edit that must not get lost.
        front->addChild(models::part("pin"));
        static_cast<VorPart&>(*front->child(0)).addPolyShape(models::square(9), 0);
        top.removeChild(0);
        VorEntityPtr<VorHierarchy> newcomer = front.get();
        if (asInstance) newcomer = VorEntityFactory::createInstance(front);
        // The car has lost its first child, so child 0 is now the rear axle, still unread. Its
        // file names the wheel that the newcomer brings along, already changed.
        ASSERT_TRUE(static_cast<VorAssembly*>(top.child(0))->addChild(newcomer));
        ASSERT_TRUE(write(car, "next"));
        importer->setFileImportOption(I::VorLOAD_ALL);
        car = read("next/car.jt");
        const auto& rear = static_cast<VorAssembly&>(*static_cast<VorAssembly&>(*car).child(0));
        // The rear axle has its wheel before the newcomer, so the part itself is found here and
        // the front axle has the instance. Two shapes are the old one and the added one. A wheel
        // read anew from the old file would have 1, and two separate wheels would show no
        // instance.
        auto* const wheel = dynamic_cast<VorPart*>(rear.child(0));
        ASSERT_TRUE(wheel);
        EXPECT_EQ(wheel->numPolyShapes(0), 2);
        EXPECT_EQ(wheel->numInstances(), 1);
    }
}

TEST_F(WhatWasNotRead, isWhatTheModelHoldsThatItHasLeft) {
    writeAxlesWithOneWheel();
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
    auto& top = static_cast<VorAssembly&>(*car);
    auto& front = static_cast<VorAssembly&>(*top.child(0));
    // Makes the front axle read its file, so the wheel is in memory before the rear one asks for
    // it.
    front.addChild(models::part("pin"));
    const VorEntityPtr<VorAssembly> rear = static_cast<VorAssembly*>(top.child(1));
    top.removeChild(1);
    // The rear axle reads its file while it stands outside the car. It still has to find the wheel
    // of the model it came from, or its return would bring a second wheel into the car.
    rear->addChild(models::part("nut"));
    top.addChild(rear);
    auto* const place = dynamic_cast<VorInstance*>(rear->child(0));
    ASSERT_TRUE(place);
    EXPECT_EQ(place->original(), front.child(0));
}

TEST_F(WhatWasNotRead, isWhatItsOldModelHoldsWhereverItStandsNow) {
    writeAxlesWithOneWheel();
    using Move = void (*)(VorAssembly& to, VorHierarchy* rear);
    // Four ways for the unread axle to get into another model: as a further child, in the place of
    // that model's own rear axle, by an instance, and inside a new assembly.
    const Move moves[] = {
        [](VorAssembly& to, VorHierarchy* rear) { EXPECT_TRUE(to.addChild(rear)); },
        [](VorAssembly& to, VorHierarchy* rear) { EXPECT_TRUE(to.replaceChild(to.child(1), rear)); },
        [](VorAssembly& to, VorHierarchy* rear) {
            EXPECT_TRUE(to.addChild(models::placed(static_cast<VorUnitHierarchy*>(rear), 1, 0, 0)));
        },
        [](VorAssembly& to, VorHierarchy* rear) {
            EXPECT_TRUE(to.addChild(models::assembly("hall", {rear})));
        },
    };
    for (const Move move : moves) {
        SCOPED_TRACE(&move - moves);
        fs::remove_all(directory / "second");
        // Gives the second model files of its own with the same content. Its wheel looks just like
        // the one the axle needs, but is the wrong one.
        fs::copy(directory / "out", directory / "second");
        importer->setFileImportOption(I::VorLOAD_FIRST);
        const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
        auto& top = static_cast<VorAssembly&>(*car);
        auto& front = static_cast<VorAssembly&>(*top.child(0));
        front.addChild(models::part("pin"));
        static_cast<VorPart&>(*front.child(0)).addPolyShape(models::square(9), 0);
        importer->setFileImportOption(I::VorLOAD_ALL);
        const VorEntityPtr<VorHierarchy> second = read("second/car.jt");
        // The handle keeps the axle alive between the two models, and lets the checks below look
        // at it after the move.
        const VorEntityPtr<VorHierarchy> rear = top.child(1);
        top.removeChild(1);
        move(static_cast<VorAssembly&>(*second), rear);
        ASSERT_TRUE(write(second, "second"));
        // By the end of the export the axle must have its content. Its wheel must be an instance
        // of the one in the first model, which was changed in memory, and not of the second
        // model's own.
        EXPECT_EQ(static_cast<VorAssembly&>(*rear).numChildren(), 1);
        auto* const place = dynamic_cast<VorInstance*>(static_cast<VorAssembly&>(*rear).child(0));
        ASSERT_TRUE(place);
        EXPECT_EQ(place->original(), front.child(0));
    }
}

TEST_F(WhatWasNotRead, isWhatStandsInTheModelOnlyByAnInstance) {
    {
        const auto bolt = models::part("bolt");
        const auto place = models::placed(bolt, 1, 0, 0), other = models::placed(bolt, 2, 0, 0);
        exporter->setExportOption(X::VorFULL_SHATTER);
        ASSERT_TRUE(write(models::assembly("car", {bolt, place, models::assembly("rear", {other})})));
    }
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
    auto& top = static_cast<VorAssembly&>(*car);
    // The other children move up: child 0 is now the instance and child 1 the rear assembly. The
    // bolt is in no list of children any more and can be reached through its instance alone.
    top.removeChild(0); // the first place of the bolt
    auto& rear = static_cast<VorAssembly&>(*top.child(1));
    // Makes the rear assembly read its file. Its bolt has to be found by way of the instance in
    // the car. A search that looked at the parts in the tree alone would miss it and make a second
    // bolt.
    rear.addChild(models::part("nut"));
    auto* const kept = dynamic_cast<VorInstance*>(top.child(0));
    auto* const place = dynamic_cast<VorInstance*>(rear.child(0));
    ASSERT_TRUE(kept && place);
    EXPECT_EQ(place->original(), kept->original());
}

TEST_F(WhatWasNotRead, isThePartOfWhichItsFileHasACopy) {
    VorEntityFactory::createPropertyFilter()->removeFilter(0); // copies need the date to be one part again
    exporter->setExportOption(X::VorQX_SHATTER);
    {
        const auto wheel = models::part("wheel");
        const auto front = models::assembly("front", {wheel, models::part("pin")}),
                   rear = models::assembly("rear", {models::placed(wheel, 1, 0, 0)});
        ASSERT_TRUE(write(models::assembly("car", {front, rear})));
    }
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
    auto& top = static_cast<VorAssembly&>(*car);
    auto &front = static_cast<VorAssembly&>(*top.child(0)), &rear = static_cast<VorAssembly&>(*top.child(1));
    // Makes the front assembly read its file, so the wheel exists in memory and can be taken out.
    front.addChild(models::part("nut"));
    const VorEntityPtr<VorHierarchy> wheel = front.child(0);
    front.removeChild(0);
    // The rear assembly has to read its file before it takes the wheel, which puts its own wheel
    // at index 0 and the newcomer at 1. What it reads is a copy of the part, and that has to be
    // recognised as the same wheel, so index 0 is an instance.
    rear.addChild(wheel);
    ASSERT_EQ(rear.numChildren(), 2);
    auto* const place = dynamic_cast<VorInstance*>(rear.child(0));
    ASSERT_TRUE(place);
    EXPECT_EQ(place->original(), wheel);
}

TEST_F(WhatWasNotRead, isInItsModelWhereOnlyAnInstancePlacesIt) {
    VorEntityFactory::createPropertyFilter()->removeFilter(0);
    exporter->setExportOption(X::VorQX_SHATTER);
    {
        const auto wheel = models::part("wheel");
        const auto axle = models::assembly("axle", {wheel});
        // The frame stands in the store and again in the car, the axle in the frame and again in
        // the store, the wheel in the axle and again in the frame. So each of them can be met
        // first at a place that isn't its first one.
        const auto frame = models::assembly("frame", {axle, models::placed(wheel, 1, 0, 0)});
        const auto store = models::assembly("store", {frame, models::placed(axle, 2, 0, 0)});
        ASSERT_TRUE(write(models::assembly("car", {store, models::placed(frame, 3, 0, 0)})));
    }
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
    auto& top = static_cast<VorAssembly&>(*car);
    // With the store unread, the frame is met here for the first time. It is therefore the
    // assembly itself and not an instance, and the cast holds.
    auto& frame = static_cast<VorAssembly&>(*top.child(1));
    // The order counts: the store is read before the frame, so the axle comes in with the store,
    // and the frame gets an instance of it.
    for (VorHierarchy* node : {top.child(0), top.child(1)})
        static_cast<VorAssembly*>(node)->addChild(models::part("new")); // which reads it
    // The store goes, and the axle can now be reached only through the instance in the frame. When
    // it is read further down, its wheel must still turn out to be the one in the frame.
    top.removeChild(0);
    auto* const place = dynamic_cast<VorInstance*>(frame.child(0));
    ASSERT_TRUE(place);
    auto& axle = static_cast<VorAssembly&>(*place->original());
    axle.addChild(models::part("new"));
    auto* const wheel = dynamic_cast<VorInstance*>(axle.child(0));
    ASSERT_TRUE(wheel);
    EXPECT_EQ(wheel->original(), frame.child(1));
}

// A host hangs another import of the product, or of something in it, into the first one. What changes in one
// of them stays as it was in the other.
TEST_F(WhatWasNotRead, isNotWhatASecondImportHolds) {
    // Steps through an instance to what it places, so the same child numbers work whether a node
    // came in as the original or as an instance.
    const auto childOf = [](VorHierarchy* node, int i) {
        auto* const place = dynamic_cast<VorInstance*>(node);
        return static_cast<VorAssembly*>(place ? place->original() : node)->child(i);
    };
    struct Case {
        const char* newcomer;
        int depth; // of the part in it
        // Says which import gets the new shape: the first one, or the one that is hung into it.
        bool isOriginalChanged;
    };
    for (const auto format : {X::VorFULL_SHATTER, X::VorQX_SHATTER})
        for (const auto& [newcomer, depth, isOriginalChanged] :
             {Case{"out/car.jt", 3, false}, Case{"out/car.jt", 3, true}, Case{"out/sub.jt", 1, false}}) {
            std::string wanted;
            for (const auto option : {I::VorLOAD_ALL, I::VorLOAD_FIRST}) {
                SCOPED_TRACE(std::to_string(format) + " " + newcomer + " " + std::to_string(option));
                fs::remove_all(directory / "out");
                exporter->setExportOption(format);
                const auto bolt = models::part("bolt");
                ASSERT_TRUE(write(
                    models::assembly("car", {models::assembly("hall", {models::assembly("sub", {bolt})}),
                                             models::assembly("other", {models::placed(bolt, 1, 0, 0)})})));
                // The option under test goes to the import that stays unchanged, because that one
                // could pick up the other's edit when it is read late. The import that gets the
                // shape is read in full.
                importer->setFileImportOption(isOriginalChanged ? I::VorLOAD_ALL : option);
                const auto car = read("out/car.jt");
                importer->setFileImportOption(isOriginalChanged ? option : I::VorLOAD_ALL);
                const auto second = read(newcomer);
                VorHierarchy* changed = isOriginalChanged ? car.get() : second.get();
                for (int i = 0; i < depth; ++i) changed = childOf(changed, 0);
                ASSERT_TRUE(static_cast<VorPart*>(changed)->addPolyShape(models::square(9), 0));
                second->setName("second");
                ASSERT_TRUE(static_cast<VorAssembly&>(*car).addChild(second));
                // The second export starts from nodes whose files the first one has just written,
                // and must not change the result.
                for (int save = 0; save < 2; ++save) ASSERT_TRUE(write(car));
                importer->setFileImportOption(I::VorLOAD_ALL);
                const std::string now = describe::node(*read("out/car.jt"));
                // The round with VorLOAD_ALL comes first and sets the measure, and the round with
                // VorLOAD_FIRST has to give the same text. Other tests below use the same order.
                if (wanted.empty()) wanted = now;
                EXPECT_EQ(now, wanted);
            }
        }
}

// A host makes a variant of an assembly from its file.
TEST_F(WhatWasNotRead, isNotWhatANewAssemblyHasLoaded) {
    const auto partOf = [](VorHierarchy* box) {
        return static_cast<VorPart*>(
            static_cast<VorAssembly*>(static_cast<VorAssembly*>(box)->child(0))->child(0));
    };
    for (const auto format : {X::VorFULL_SHATTER, X::VorQX_SHATTER})
        for (const auto files : {I::VorLOAD_ALL, I::VorLOAD_FIRST}) {
            fs::remove_all(directory / "out");
            exporter->setExportOption(format);
            ASSERT_TRUE(write(models::assembly(
                "car", {models::assembly("box", {models::assembly("inner", {models::part("nut")})})})));
            importer->setFileImportOption(files);
            VorEntityPtr<VorHierarchy> car = read("out/car.jt");
            {
                const VorEntityPtr<VorAssembly> variant = VorEntityFactory::createAssembly("variant", 1);
                // Fills the new assembly with the content of box.jt. The car then has two boxes
                // from one file, its own and the variant that is about to change.
                ASSERT_TRUE(variant->loadAssembly((directory / "out/box.jt").c_str()));
                ASSERT_TRUE(static_cast<VorAssembly&>(*car).addChild(variant));
                static_cast<VorAssembly*>(variant->child(0))->addChild(models::part("pin"));
                partOf(variant)->addPolyShape(models::square(9), 0);
            }
            ASSERT_TRUE(write(car));
            importer->setFileImportOption(I::VorLOAD_ALL);
            car = read("out/car.jt");
            // Child 0 is the old box and child 1 the variant. The old nut keeps 1 shape, and the
            // assembly around it 1 child. In the variant the added shape and the pin make that 2
            // and 2.
            for (const int isVariant : {0, 1}) {
                VorPart* const nut = partOf(static_cast<VorAssembly&>(*car).child(isVariant));
                EXPECT_EQ(nut->numPolyShapes(0), 1 + isVariant) << format << files;
                EXPECT_EQ(static_cast<VorAssembly*>(nut->parent())->numChildren(), 1 + isVariant);
            }
        }
}

TEST_F(WhatWasNotRead, isReadBeforeAnotherNodeTakesItsFile) {
    const auto first = models::part("bolt", 1), second = models::part("bolt", 2);
    first->setId(1);
    second->setId(2);
    exporter->setExportOption(X::VorFULL_SHATTER);
    const std::string shapes = describe::geometry(*first, "");
    const auto whole = models::assembly("car", {first, second});
    // Two kinds of waiting: first the shapes are left for later although the files are opened,
    // then the files themselves are not opened.
    for (const bool late : {true, false}) {
        fs::remove_all(directory / "out");
        ASSERT_TRUE(write(whole));
        importer->setLateLoadOption(late ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
        importer->setFileImportOption(late ? I::VorLOAD_ALL : I::VorLOAD_FIRST);
        const auto car = read("out/car.jt");
        const auto child = [&](int i) {
            return static_cast<VorPart*>(static_cast<VorAssembly&>(*car).child(i));
        };
        // A third part called bolt goes into the folder where the car's first bolt still has its
        // content. That content has to be fetched before the file is overwritten, or the check
        // below would see the shapes of the new part.
        ASSERT_TRUE(write(models::part("bolt", 3)));
        EXPECT_EQ(describe::geometry(*child(0), ""), shapes);
        ASSERT_TRUE(write(car));
    }
}

TEST_F(WhatWasNotRead, mayStandBelowACopyOfItself) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto seat = models::assembly("seat", {models::part("pin", 7)});
    ASSERT_TRUE(write(models::assembly("car", {models::assembly("row", {seat, models::part("rail", 3)})})));
    const auto childOf = [](VorHierarchy* node) { return static_cast<VorAssembly*>(node)->child(0); };
    // "elsewhere" comes first, because writing to "out" replaces the files from which both rounds
    // read.
    for (const char* place : {"elsewhere", "out"}) {
        importer->setFileImportOption(I::VorLOAD_ALL);
        const auto car = read("out/car.jt");
        importer->setFileImportOption(I::VorLOAD_FIRST);
        const auto again = read("out/car.jt");
        const VorEntityPtr<VorHierarchy> row = childOf(again);
        static_cast<VorAssembly&>(*again).removeChild(row);
        // Hangs the unread row of the second import into the seat of the first, which itself
        // stands in a row. The same file is thus named by a row and from below that row, though
        // the two now differ in content.
        ASSERT_TRUE(static_cast<VorAssembly*>(childOf(childOf(car)))->addChild(row));
        ASSERT_TRUE(write(car, place));
        importer->setFileImportOption(I::VorLOAD_ALL);
        const auto back = read(place + std::string("/car.jt"));
        EXPECT_EQ(codes, Codes());
        // Goes from the car over the row to the seat, and there past the pin to child 1, the inner
        // row. It must have the seat and the rail of the old file, and its seat the pin alone.
        // With a further row in that seat the product would go round in a circle.
        auto& inner = static_cast<VorAssembly&>(*static_cast<VorAssembly*>(childOf(childOf(back)))->child(1));
        ASSERT_EQ(inner.numChildren(), 2);
        EXPECT_EQ(static_cast<VorAssembly*>(inner.child(0))->numChildren(), 1);
    }
}

TEST_F(WhatWasNotRead, isNotPlacedInWhatItsFileHolds) {
    const auto seat = models::assembly("seat", {models::part("pin", 7)});
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly(
        "house",
        {seat, models::assembly("hall", {models::assembly("row", {models::placed(seat, 1, 0, 0)})})})));
    const std::string whole = describe::node(*read("out/house.jt"));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    {
        const auto house = read("out/house.jt");
        auto& inner = static_cast<VorAssembly&>(*static_cast<VorAssembly&>(*house).child(0));
        auto* hall = static_cast<VorUnitHierarchy*>(static_cast<VorAssembly&>(*house).child(1));
        const VorEntityPtr<VorHierarchy> place = VorEntityFactory::createInstance(hall);
        // The seat stands in the row and the row in the hall, so a hall placed in the seat would
        // contain itself. The hall has not been read, so the refusal has to rest on what its file
        // holds.
        EXPECT_FALSE(inner.addChild(place));
        EXPECT_FALSE(inner.replaceChild(inner.child(0), place));
        // A refused call must leave the seat with its pin, and the saved product as it was.
        EXPECT_EQ(inner.numChildren(), 1);
        ASSERT_TRUE(write(house));
    }
    importer->setFileImportOption(I::VorLOAD_ALL);
    EXPECT_EQ(describe::node(*read("out/house.jt")), whole);
}

// What the first of two exports names, the second one writes.
TEST_F(WhatWasNotRead, leavesAllExportsTheSameNames) {
    // The inner assembly is called bolt like the part beside it, so both want the same file name
    // and one has to give way.
    const auto inner = models::assembly("bolt", {models::part("pin", 2)});
    const auto top = models::assembly("top", {models::part("bolt", 7), models::assembly("nut", {inner})});
    exporter->setExportOption(X::VorQX_SHATTER);
    ASSERT_TRUE(write(top));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const auto back = read("out/top.jt");
    // Puts another layout into the folder first, so the names settled below have to get along with
    // files that are there already.
    exporter->setExportOption(X::VorPER_PART);
    ASSERT_TRUE(write(back));
    exporter->setExportOption(X::VorFULL_SHATTER);
    // The clash between the two bolts has to be settled the same way in both exports, although the
    // first is for the assemblies and the second for the parts. Otherwise an assembly would lead
    // to the wrong file or to none.
    for (const auto type : {X::VorASSEMBLY_ONLY, X::VorPARTS_ONLY}) {
        exporter->setExportOption(type);
        EXPECT_TRUE(write(back));
    }
    importer->setFileImportOption(I::VorLOAD_ALL);
    EXPECT_EQ(describe::node(*read("out/top.jt")), describe::node(*top));
}

// One part or sub-assembly of a product is saved where that lies, without the rest.
TEST_F(WhatWasNotRead, doesNotGetWhatHoldsForOnePlace) {
    const auto bolt = models::part("bolt", 1);
    const auto sub = models::assembly("sub", {bolt, models::placed(bolt, 7, 0, 0)});
    const auto car = models::assembly("car", {sub, models::placed(sub, 0, 9, 0)});
    // The property and the material are marked as holding for one instance, and the shift by 3
    // says where the node stands in its parent. None of them belongs in the file of the node
    // itself.
    for (VorHierarchy* node : {static_cast<VorHierarchy*>(bolt), static_cast<VorHierarchy*>(sub)}) {
        VorProperty* const side = VorEntityFactory::createProperty("Side", "left");
        side->setVisibility(VorProperty::VorPUBLIC_INSTANCE);
        node->addProp(side);
        node->setMaterial(models::material(0.5f, VorAttrib::VorINSTANCE));
        const VorEntityPtr<VorTransform> there = VorEntityFactory::createTransform();
        there->translate(0.0, 0.0, 3.0);
        node->setTransform(there);
    }
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(car));
    const std::string whole = describe::node(*read("out/car.jt"));
    for (const auto option : {I::VorLOAD_ALL, I::VorLOAD_FIRST}) {
        importer->setFileImportOption(option);
        const auto back = read("out/car.jt");
        importer->setFileImportOption(I::VorLOAD_ALL);
        auto* const inner = static_cast<VorAssembly*>(static_cast<VorAssembly&>(*back).child(0));
        // Saves the sub-assembly alone, over its own file. Were its shift written there as well,
        // the car, which has it for that place already, would apply it twice. The same goes for
        // the bolt further down.
        ASSERT_TRUE(write(inner));
        EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
        ASSERT_TRUE(write(inner->child(0)));
        EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
    }
}

TEST_F(WhatWasNotRead, keepsTheLooksOfItsFirstPlaceWhenThatHasGone) {
    const auto bolt = models::part("bolt");
    bolt->setMaterial(models::material(0.5f, VorAttrib::VorINSTANCE));
    ASSERT_TRUE(write(models::assembly("car", {bolt, models::placed(bolt, 1, 0, 0)})));
    const auto back = read("out/car.jt");
    // Leaves the instance as the sole place of the bolt. The material was set for the place that
    // goes here.
    static_cast<VorAssembly&>(*back).removeChild(0);
    ASSERT_TRUE(write(back));
    const std::string whole = describe::node(*read("out/car.jt"));
    auto* const place = static_cast<VorInstance*>(static_cast<VorAssembly&>(*back).child(0));
    // "out/car" is the folder in which this layout keeps the parts of car.jt, so the bolt is saved
    // over its own file. The car has to look the same afterwards.
    ASSERT_TRUE(write(place->original(), "out/car"));
    EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
}

// Only one part of the product is imported, or one sub-assembly, and saved where it lies.
TEST_F(WhatWasNotRead, keepsTheFileOfItsNamesake) {
    // The number goes into the part and into a property, so the description shows it if one bolt
    // takes the file of the other.
    const auto sub = [](const char* name, int id) {
        const auto bolt = models::part("bolt", id);
        bolt->addProp(VorEntityFactory::createProperty("id", id));
        return models::assembly(name, {bolt});
    };
    const auto car = models::assembly("car", {sub("left", 1), sub("right", 2)});
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(car));
    const std::string whole = describe::node(*read("out/car.jt"));
    for (const auto format : {X::VorFULL_SHATTER, X::VorPER_PART, X::VorQX_SHATTER, X::VorMONOLITHIC})
        for (const std::string& file : fileNames("out")) {
            // With full shatter the car and both sub-assemblies are saved on their own as well,
            // with the other formats just the two bolts.
            if (format != X::VorFULL_SHATTER && !file.starts_with("bolt")) continue;
            SCOPED_TRACE(file);
            exporter->setExportOption(format);
            // The part is read without the car, so nothing in memory tells of a second bolt. The
            // export has to go back to the file the part came from and not to whichever its name
            // suggests.
            ASSERT_TRUE(write(read("out/" + file)));
            EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
        }
}

TEST_F(WhatWasNotRead, keepsItsFileFromAPartThatGetsItsName) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("car", {models::part("bolt", 1), models::part("nut", 2)})));
    const std::string whole = describe::node(*read("out/car.jt"));
    const auto bolt = read("out/bolt.jt");
    ASSERT_TRUE(bolt->setName("nut"));
    // The renamed part can't have nut.jt, which belongs to another part, and goes to nut_0.jt. The
    // second trip has to come to that name again and not to a further one. bolt.jt stays, because
    // the car still names it.
    for (int trip = 0; trip < 2; ++trip) ASSERT_TRUE(write(bolt));
    EXPECT_EQ(fileNames("out"), (std::vector<std::string>{"bolt.jt", "car.jt", "nut.jt", "nut_0.jt"}));
    EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
}

TEST_F(WhatWasNotRead, keepsItsLayersApartFromThoseOfItsPlace) {
    {
        const auto bolt = models::part("bolt"), nut = models::part("nut");
        const auto first = models::placed(bolt, 1, 0, 0), second = models::placed(bolt, 2, 0, 0);
        VorLayerManager* const manager = VorEntityFactory::getLayerManager();
        // Layer 5 gets one place of the bolt and layer 7 the bolt itself. The second place is put
        // on neither, so a layer handed on to the wrong node shows in the description.
        manager->createLayer(5)->add(first);
        manager->createLayer(7)->add(bolt);
        exporter->setExportOption(X::VorFULL_SHATTER);
        ASSERT_TRUE(write(models::assembly("car", {models::assembly("sub", {bolt, nut}), first, second})));
    }
    const std::string whole = describe::node(*read("out/car.jt"));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    // The bolt itself stands in the unread sub-assembly. The export starts with the car's two
    // further places of it and must not mix up their layers with the bolt's.
    ASSERT_TRUE(write(read("out/car.jt"), "elsewhere"));
    importer->setFileImportOption(I::VorLOAD_ALL);
    EXPECT_EQ(describe::node(*read("elsewhere/car.jt")), whole);
}

TEST_F(WhatWasNotRead, keepsItsLayersToAFirstPlaceThatIsReadLater) {
    {
        const auto bolt = models::part("bolt");
        VorEntityFactory::getLayerManager()->createLayer(7)->add(bolt);
        exporter->setExportOption(X::VorFULL_SHATTER);
        // The first place of the bolt is in the sub-assembly and a further one in the car. With
        // VorLOAD_FIRST the order is turned round: the place in the car is there at once, and the
        // first one comes when sub.jt is read.
        ASSERT_TRUE(
            write(models::assembly("car", {models::assembly("sub", {bolt}), models::placed(bolt, 1, 0, 0)})));
    }
    const std::string whole = describe::node(*read("out/car.jt"));
    for (const auto format : {X::VorFULL_SHATTER, X::VorPER_PART, X::VorMONOLITHIC}) {
        exporter->setExportOption(format);
        importer->setFileImportOption(I::VorLOAD_FIRST);
        ASSERT_TRUE(write(read("out/car.jt"), "elsewhere"));
        importer->setFileImportOption(I::VorLOAD_ALL);
        EXPECT_EQ(describe::node(*read("elsewhere/car.jt")), whole) << format;
    }
}

TEST_F(WhatWasNotRead, keepsItsLayersToItsOldPlaceWhenANewOneComesBefore) {
    // Puts an instance of the bolt into the sub-assembly, which stands before the bolt in the car.
    // The first place in the product is now a new one, while the layer has to stay with the old
    // one.
    const auto addPlace = [](VorAssembly& car) {
        auto* const bolt = static_cast<VorPart*>(car.child(1));
        const auto place = models::placed(bolt, 1, 0, 0);
        place->setId(5);
        static_cast<VorAssembly*>(car.child(0))->addChild(place);
    };
    for (const bool isFilter : {false, true}) {
        std::string wanted;
        for (const auto files : {I::VorLOAD_ALL, I::VorLOAD_FIRST}) {
            {
                const auto bolt = models::part("bolt");
                VorLayerManager& layers = *VorEntityFactory::getLayerManager();
                // A filter belongs to a node and has layers in it, while a layer lists its
                // members. The link to the bolt thus runs in two different ways, and both are
                // tried.
                if (isFilter)
                    layers.createLayerFilter(bolt, "shown")->add(layers.createLayer(7));
                else
                    layers.createLayer(7)->add(bolt);
                ASSERT_TRUE(
                    write(models::assembly("car", {models::assembly("sub", {models::part("nut")}), bolt})));
            }
            importer->setFileImportOption(files);
            const auto car = read("out/car.jt");
            addPlace(static_cast<VorAssembly&>(*car));
            ASSERT_TRUE(write(car));
            importer->setFileImportOption(I::VorLOAD_ALL);
            const std::string now = describe::node(*read("out/car.jt"));
            if (wanted.empty()) wanted = now;
            EXPECT_EQ(now, wanted);
        }
    }
}

// The file that was read has a copy of the part for another place, which reads as the first one then.
TEST_F(WhatWasNotRead, keepsItsLayersWhereAnotherFileHasACopy) {
    VorEntityFactory::createPropertyFilter()->removeFilter(0); // so that copies are known
    VorLayerManager& layers = *VorEntityFactory::getLayerManager();
    for (const bool isFilter : {false, true}) {
        exporter->setExportOption(X::VorQX_SHATTER);
        {
            const auto bolt = models::part("bolt");
            if (isFilter)
                layers.createLayerFilter(bolt, "shown")->add(layers.createLayer(7));
            else
                layers.createLayer(7)->add(bolt);
            ASSERT_TRUE(write(
                models::assembly("car", {models::assembly("sub", {bolt}), models::placed(bolt, 1, 0, 0)})));
        }
        importer->setFileImportOption(I::VorLOAD_FIRST);
        // The import comes from files with copies in them, and this layout gives each node one
        // file, so the copies have to become one bolt on the way.
        exporter->setExportOption(X::VorFULL_SHATTER);
        ASSERT_TRUE(write(read("out/car.jt")));
        importer->setFileImportOption(I::VorLOAD_ALL);
        const auto car = read("out/car.jt");
        VorHierarchy* const bolt =
            static_cast<VorAssembly*>(static_cast<VorAssembly&>(*car).child(0))->child(0);
        // One entry may be left, and it must be on the bolt in the sub-assembly, which comes first
        // once all is read. createLayer() with a number in use hands out the layer that is there,
        // or its count would be 0.
        if (isFilter) {
            ASSERT_EQ(layers.numLayerFilters(), 1);
            EXPECT_EQ(layers.layerFilter(0)->node(), bolt);
        } else {
            ASSERT_EQ(layers.createLayer(7)->numMembers(), 1);
            EXPECT_EQ(layers.createLayer(7)->member(0), bolt);
        }
    }
}

// The file of the part is named by one that was not read either.
TEST_F(WhatWasNotRead, isKnownByTheFilesThatLeadThere) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    // Reads the product anew for each question, so the answer tells what the files hold and not
    // what a model in memory has.
    const auto shapesOf = [&](const char* file, int child) {
        const auto car = read(file);
        const auto& sub = static_cast<VorAssembly&>(*static_cast<VorAssembly&>(*car).child(child));
        return describe::geometry(static_cast<VorPart&>(*sub.child(0)), "");
    };
    const auto old = models::part("bolt", 1);
    const std::string shapes = describe::geometry(*old, "");
    ASSERT_TRUE(write(models::assembly("car", {models::assembly("sub", {old})})));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    // Two imports of one product, both without the content of the sub-assembly. The second is left
    // alone until the first has saved over the files it waits for.
    const auto car = read("out/car.jt"), other = read("out/car.jt");
    importer->setFileImportOption(I::VorLOAD_ALL);

    // The new part has the name of the old one, whose file is known to sub.jt alone. The export
    // has to look that far before it picks a file for the new bolt.
    static_cast<VorAssembly&>(*car).addChild(models::assembly("second", {models::part("bolt", 2)}));
    ASSERT_TRUE(write(car));
    EXPECT_EQ(shapesOf("out/car.jt", 0), shapes);
    EXPECT_NE(shapesOf("out/car.jt", 1), shapes);
    // This import still leads to sub.jt and on to the old bolt, so the earlier export must have
    // left both in place for it.
    ASSERT_TRUE(write(other, "elsewhere"));
    EXPECT_EQ(shapesOf("elsewhere/car.jt", 0), shapes);
}

// The same calls on a part that is whole, that waits for its shapes, and whose file was not read
TEST_F(WhatWasNotRead, changesLikeWhatWas) {
    const auto block = models::part("block"), plate = models::part("plate");
    // The block gets a brep, a note and a validation version, the plate none of them. The changes
    // below can thus take something from the one and give something to the other.
    block->setBrep(content::DrilledBlock().brep().get());
    block->setValidationVersion(1, 0);
    VorEntityFactory::createPMI(VorEntity::VorPMINOTE, block);
    ASSERT_TRUE(write(models::assembly("car", {block, plate}), "original"));
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);

    using Change = int (*)(VorPart& block, VorPart& plate);
    // Each change hands on the result of its call, which has to be 1 in whichever state the part
    // is.
    const Change changes[] = {
        [](VorPart& block, VorPart&) { return block.setBrep(static_cast<VorBrep*>(nullptr)); },
        [](VorPart&, VorPart& plate) { return plate.setBrep(content::DrilledBlock().brep().get()); },
        [](VorPart&, VorPart& plate) { return plate.deletePolyShape(0, 0); },
        [](VorPart& block, VorPart&) { return block.deletePMI(0, VorEntity::VorPMINOTE); },
        [](VorPart& block, VorPart&) { return block.addValidationCount(VorUnitHierarchy::Note, 1); },
    };
    for (const Change change : changes) {
        std::string wanted;
        // In this order: all in memory, the shapes left for later, the files unopened. The first
        // gives the text that the other two must match.
        for (const auto& [late, files] :
             {std::pair(I::VorLATE_LOAD_OFF, I::VorLOAD_ALL), std::pair(I::VorLATE_LOAD_ON, I::VorLOAD_ALL),
              std::pair(I::VorLATE_LOAD_OFF, I::VorLOAD_FIRST)}) {
            SCOPED_TRACE(std::to_string(&change - changes) + " " + std::to_string(late) +
                         std::to_string(files));
            fs::remove_all(directory / "out");
            // Each run saves over its files and so needs fresh ones. The copy is recursive because
            // this layout keeps the parts in a folder below.
            fs::copy(directory / "original", directory / "out", fs::copy_options::recursive);
            importer->setLateLoadOption(late);
            importer->setFileImportOption(files);
            {
                const auto car = read("out/car.jt");
                const auto& root = static_cast<VorAssembly&>(*car);
                EXPECT_EQ(
                    change(static_cast<VorPart&>(*root.child(0)), static_cast<VorPart&>(*root.child(1))), 1);
                ASSERT_TRUE(write(car));
                EXPECT_EQ(codes, Codes());
            }
            importer->setLateLoadOption(I::VorLATE_LOAD_OFF);
            importer->setFileImportOption(I::VorLOAD_ALL);
            const auto car = read("out/car.jt");
            auto& first = static_cast<VorPart&>(*static_cast<VorAssembly&>(*car).child(0));
            int notes = 0;
            first.getValidationCount(VorUnitHierarchy::Note, notes);
            // The counts of the notes are put behind the description, so the last two changes have
            // a part in the comparison too.
            const std::string now = describe::node(*car) + std::to_string(notes) +
                                    std::to_string(first.numPMI(VorEntity::VorPMINOTE));
            if (wanted.empty()) wanted = now;
            EXPECT_EQ(now, wanted);
        }
    }
}

TEST_F(WhatWasNotRead, isOnTheLayersAndHasTheSetsOfItsFile) {
    {
        const auto car =
            models::assembly("car", {models::part("bolt"), models::assembly("sub", {models::part("nut")})});
        VorEntityFactory::getLayerManager()->createLayer(9)->add(car->child(0));
        ASSERT_TRUE(VorEntityFactory::getReferenceSetManager()->createReferenceSet(
            static_cast<VorAssembly*>(car->child(1)), "front"));
        exporter->setExportOption(X::VorFULL_SHATTER);
        ASSERT_TRUE(write(car));
    }
    // One layer object serves the three imports that follow. In the first round the bolt is on it
    // although its file was not opened, so remove() succeeds. That is saved, and the second round
    // must find nothing to remove.
    VorLayer& layer = *VorEntityFactory::getLayerManager()->createLayer(9);
    importer->setFileImportOption(I::VorLOAD_FIRST);
    for (const bool isThere : {true, false}) {
        const auto car = read("out/car.jt");
        auto& root = static_cast<VorAssembly&>(*car);
        EXPECT_EQ(layer.remove(root.child(0)), isThere);
        // The set in the file is called "front", so names that differ in case alone count as the
        // same. It has to be known although the sub-assembly that has it was not opened.
        EXPECT_FALSE(VorEntityFactory::getReferenceSetManager()->createReferenceSet(
            static_cast<VorAssembly*>(root.child(1)), "Front"));
        ASSERT_TRUE(write(car));
        EXPECT_EQ(codes, Codes());
    }
    const auto car = read("out/car.jt");
    EXPECT_TRUE(layer.add(static_cast<VorAssembly&>(*car).child(0)));
    EXPECT_EQ(layer.numMembers(), 1);
}

TEST_F(WhatWasNotRead, isFollowedByReferencesFromAbove) {
    const auto pin = models::part("pin");
    const auto seat = models::assembly("seat", {pin}), row = models::assembly("row", {seat}),
               car = models::assembly("car", {row, models::part("body")});
    // The reference runs from the car over the row and the seat to the pin, so each file on the
    // way has a part in finding its end.
    notes::add(*car, {car, row, seat, pin});
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(car, "original"));

    using Change = int (*)(VorAssembly& car, VorAssembly& row);
    // One change renames a node in the middle of the path. The other takes it out of the row and
    // hangs it into the car, so the path loses a step.
    const Change changes[] = {[](VorAssembly&, VorAssembly& row) { return row.child(0)->setName("bench"); },
                              [](VorAssembly& car, VorAssembly& row) -> int {
                                  // The handle keeps the seat alive between its removal and its
                                  // new place.
                                  const VorEntityPtr<VorHierarchy> seat = row.child(0);
                                  return row.removeChild(seat) && car.addChild(seat);
                              }};
    for (const Change change : changes) {
        SCOPED_TRACE(&change - changes);
        fs::remove_all(directory / "out");
        fs::copy(directory / "original", directory / "out");
        importer->setFileImportOption(I::VorLOAD_FIRST);
        {
            const auto root = read("out/car.jt");
            auto& top = static_cast<VorAssembly&>(*root);
            auto& inner = static_cast<VorAssembly&>(*top.child(0));
            // Opens the row by hand, as the change below needs its child and a row that still
            // waits has none to give.
            ASSERT_TRUE(inner.loadAssembly((directory / "out/row.jt").c_str()));
            ASSERT_TRUE(change(top, inner));
            ASSERT_TRUE(write(root));
        }
        importer->setFileImportOption(I::VorLOAD_ALL);
        const auto root = read("out/car.jt");
        // Whatever the seat is called and wherever it stands, the reference must still end at the
        // pin.
        EXPECT_EQ(notes::endOf(*root), "pin") << messages;
    }
}

// It changes while only one of its two assemblies is in memory.
TEST_F(WhatWasNotRead, showsASharedPartAsItIsNow) {
    const auto bolt = models::part("bolt");
    const auto left = models::assembly("left", {bolt}),
               right = models::assembly("right", {models::placed(bolt, 1, 0, 0)}),
               other = models::assembly("other", {models::part("nut")});
    const auto product = models::assembly("car", {left, right, other});
    for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{product, left, right, other, bolt})
        node->setJtFilename(node->name() + ".jt");
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(product, "original"));
    const auto childOf = [](VorHierarchy* node, int i) { return static_cast<VorAssembly*>(node)->child(i); };
    using Change = int (*)(VorPart& bolt);
    const Change changes[] = {[](VorPart& bolt) { return bolt.addPolyShape(models::square(9), 0); },
                              [](VorPart& bolt) { return bolt.setName("screw"); },
                              [](VorPart& bolt) { return bolt.setTexImage(models::texture()); }};
    for (const auto format : {X::VorFULL_SHATTER, X::VorPER_PART, X::VorMONOLITHIC, X::VorCUSTOM})
        for (const Change change : changes) {
            std::string wanted;
            for (const auto option : {I::VorLOAD_ALL, I::VorLOAD_FIRST}) {
                SCOPED_TRACE(std::to_string(format) + " " + std::to_string(&change - changes));
                fs::remove_all(directory / "out");
                fs::copy(directory / "original", directory / "out");
                importer->setFileImportOption(option);
                {
                    const auto car = read("out/car.jt");
                    auto* const open = static_cast<VorAssembly*>(childOf(car, 0));
                    // Opens the left assembly by hand. The right one, with the other place of the
                    // bolt, stays shut while the bolt changes, and the saved product has to show
                    // the change there too.
                    ASSERT_TRUE(open->loadAssembly((directory / "out/left.jt").c_str()));
                    ASSERT_TRUE(change(static_cast<VorPart&>(*open->child(0))));
                    exporter->setExportOption(format);
                    ASSERT_TRUE(write(car));
                    if (option == I::VorLOAD_FIRST) { // nobody needs the third one
                        // The assembly that doesn't have the bolt is still without children after
                        // the export, so it wasn't opened for the change. With VorLOAD_ALL its nut
                        // would be there.
                        EXPECT_EQ(static_cast<VorAssembly*>(childOf(car, 2))->numChildren(), 0);
                    }
                }
                importer->setFileImportOption(I::VorLOAD_ALL);
                const std::string now = describe::node(*read("out/car.jt"));
                if (wanted.empty()) wanted = now;
                EXPECT_EQ(now, wanted);
            }
        }
}

// One of its two assemblies is away, and goes on leading to its file.
TEST_F(WhatWasNotRead, mayKeepAPartAsItWas) {
    writeAxlesWithOneWheel();
    // The car goes on naming rear.jt, which is no longer in the folder. The import has to give the
    // car and its front axle regardless.
    fs::rename(directory / "out/rear.jt", directory / "rear.jt");
    const auto car = read("out/car.jt");
    ASSERT_TRUE(car);
    auto& wheel =
        static_cast<VorPart&>(*static_cast<VorAssembly&>(*static_cast<VorAssembly&>(*car).child(0)).child(0));
    ASSERT_TRUE(wheel.addPolyShape(models::square(9), 0));
    // The changed wheel stands in the missing axle too, whose file can't be adapted. The export
    // reports this in a single message and still succeeds.
    EXPECT_TRUE(write(car));
    EXPECT_EQ(messages, "The file of the node isn't there. The new files go on naming it.\n");
}

// Only the file of an assembly names its part, and that is away while a namesake gets a file in the
// directory.
TEST_F(WhatWasNotRead, keepsThePartsOfAnAssemblyThatIsAway) {
    exporter->setExportOption(X::VorPER_PART);
    // Two different parts are called nut, one in each assembly, so their files have to get
    // different names.
    ASSERT_TRUE(write(models::assembly("car", {models::assembly("front", {models::part("nut", 3)}),
                                               models::assembly("rear", {models::part("nut", 5)})})));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    // Writes the assemblies into files of their own. From here on front.jt is what names the nut
    // of the front one.
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(read("out/car.jt")));
    importer->setFileImportOption(I::VorLOAD_ALL);
    const std::string whole = describe::node(*read("out/front.jt"));
    // With front.jt away, nothing that the car can read says that the front nut's file is in use.
    // The exports below must not give that file to the changed nut of the rear assembly.
    fs::rename(directory / "out/front.jt", directory / "front.jt");
    const auto edit = [](VorHierarchy& car) {
        auto& rear = static_cast<VorAssembly&>(*static_cast<VorAssembly&>(car).child(1));
        return static_cast<VorPart&>(*rear.child(0)).addPolyShape(models::square(9), 0);
    };
    for (const auto format : {X::VorFULL_SHATTER, X::VorPER_PART}) {
        const auto car = read("out/car.jt");
        ASSERT_TRUE(edit(*car));
        exporter->setExportOption(format);
        ASSERT_TRUE(write(car));
    }
    fs::rename(directory / "front.jt", directory / "out/front.jt");
    // Back in its folder, front.jt must still lead to its own nut, without the shape that the
    // other nut got in both rounds.
    EXPECT_EQ(describe::node(*read("out/front.jt")), whole);
}

} // namespace
