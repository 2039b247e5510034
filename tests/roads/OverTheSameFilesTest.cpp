#include "Models.h"
#include "Road.h"
#include "content/Brep.h"
#include "content/Cae.h"

#include <quill/pmi/store/Codes.h>
#include <quill/tarn/graph/JtAggPrimSet.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

#include <chrono>

namespace {

/// One that refers to a face of the last node
void addNote(VorUnitHierarchy& owner, std::initializer_list<VorHierarchy*> nodes) {
    const VorEntityPtr<VorEntityList> way = VorEntityFactory::createEntityList();
    for (VorHierarchy* node : nodes) way->append(node);
    VorPMIReference face;
    EXPECT_TRUE(face.setPath(way));
    face.setEntityId(7);
    face.setEntityType(quill::pmi::endFace);
    auto* const note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, &owner));
    EXPECT_TRUE(note->addReference(face, 1, 1));
}
/// The name of the node that the first note of another one refers to
std::string endOfNote(VorHierarchy& owner) {
    VorPMIEntity* note = nullptr;
    VorPMIReference face;
    int reason = 0, origin = 0;
    VorHierarchy* last = nullptr;
    const bool isThere = static_cast<VorUnitHierarchy&>(owner).getPMI(0, note, VorEntity::VorPMINOTE) &&
                         static_cast<VorPMINote*>(note)->getReference(0, face, reason, origin) &&
                         face.getLastLinkNode(last);
    return isThere ? describe::text(last->name()) : "nothing";
}

class OverTheSameFiles : public RoadTest, public testing::WithParamInterface<VorCADExporter::Options> {};

// The model is read part by part while its files are replaced.
TEST_P(OverTheSameFiles, oneChangeLeavesTheRestWhole) {
    const auto car = models::decoratedCar();
    exporter->setExportOption(GetParam());
    for (VorHierarchy* node : {static_cast<VorHierarchy*>(car), car->child(2)})
        node->setJtFilename(node->name() + ".jt");
    ASSERT_TRUE(write(car));
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    for (const char* round : {"first", "second"}) {
        const auto back = read("out/car.jt");
        ASSERT_TRUE(back);
        auto* body = static_cast<VorPart*>(static_cast<VorAssembly&>(*back).child(2));
        body->addProp(VorEntityFactory::createProperty(round, 1));
        car->child(2)->addProp(VorEntityFactory::createProperty(round, 1));
        ASSERT_TRUE(write(back));
        EXPECT_EQ(codes, Codes());
        EXPECT_EQ(describe::node(*back), describe::node(*car));
    }
    importer->setLateLoadOption(I::VorLATE_LOAD_OFF);
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
}

INSTANTIATE_TEST_SUITE_P(Formats, OverTheSameFiles,
                         testing::Values(VorCADExporter::VorPER_PART, VorCADExporter::VorQX_SHATTER,
                                         VorCADExporter::VorFULL_SHATTER, VorCADExporter::VorMONOLITHIC,
                                         VorCADExporter::VorCUSTOM),
                         [](const auto& info) { return "format" + std::to_string(info.param); });

using WhatIsGone = RoadTest;

TEST_F(WhatIsGone, isNotWrittenAsIfItWereEmpty) {
    ASSERT_TRUE(write(models::car()));
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const auto back = read("out/car.jt");
    std::ofstream(directory / "out/car/wheel.jt", std::ios::trunc) << "gone";
    EXPECT_FALSE(write(back, "saved"));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
    EXPECT_EQ(fileNames("saved"), (std::vector<std::string>{"car.jt", "car/body.jt"}));
}

TEST_F(WhatIsGone, isNamedThoughNothingOfItWasRead) {
    ASSERT_TRUE(write(models::car()));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const auto car = read("out/car.jt");
    fs::remove(directory / "out/car/wheel.jt");
    EXPECT_TRUE(write(car));
    EXPECT_EQ(codes, Codes{VorFault::VorFILE_OPEN_FAULT});
}

TEST_F(WhatIsGone, isReadOnceItIsBack) {
    const auto car = models::car();
    ASSERT_TRUE(write(car));
    importer->setLateLoadOption(I::VorLATE_LOAD_ON);
    const auto back = read("out/car.jt");
    fs::rename(directory / "out", directory / "away");
    EXPECT_FALSE(write(back, "saved"));
    auto& body = static_cast<VorPart&>(*static_cast<VorAssembly&>(*back).child(2));
    body.addPolyShape(models::square(9), 0);
    fs::rename(directory / "away", directory / "out");
    EXPECT_TRUE(write(back));
    const auto whole = read("out/car.jt");
    EXPECT_EQ(static_cast<VorPart&>(*static_cast<VorAssembly&>(*whole).child(2)).numPolyShapes(0), 2);
}

TEST_F(WhatIsGone, isNoShapeOfAPartThatGetsABrep) {
    ASSERT_TRUE(write(models::part("plate"), "early"));
    for (const char* other : {"late", "away"}) fs::copy(directory / "early", directory / other);
    std::string wanted;
    for (const std::string when : {"early", "late", "away"}) {
        SCOPED_TRACE(when);
        importer->setLateLoadOption(when == "early" ? I::VorLATE_LOAD_OFF : I::VorLATE_LOAD_ON);
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        const auto plate = read(when + "/plate.jt");
        if (when == "away") fs::rename(directory / "away", directory / "hidden");
        content::addBrep(static_cast<VorPart&>(*plate));
        if (when == "away") fs::rename(directory / "hidden", directory / "away");
        EXPECT_TRUE(write(plate, when));
        const std::string now = describe::node(*read(when + "/plate.jt"));
        if (wanted.empty()) wanted = now;
        EXPECT_EQ(now, wanted);
    }
}

TEST_F(WhatIsGone, joinsWhatItsNodeGotMeanwhile) {
    ASSERT_TRUE(write(models::decoratedCar()));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const auto back = read("out/car.jt");
    auto& body = static_cast<VorPart&>(*static_cast<VorAssembly&>(*back).child(2));
    fs::rename(directory / "out/car", directory / "away");
    body.addPolyShape(models::square(9), 0);
    VorEntityFactory::createPMI(VorEntity::VorPMINOTE, &body);
    body.setMaterial(models::material(0.25f, VorAttrib::VorSHARED));
    fs::rename(directory / "away", directory / "out/car");
    EXPECT_TRUE(write(back)) << messages;
    importer->setFileImportOption(I::VorLOAD_ALL);
    const auto whole = read("out/car.jt");
    auto& joined = static_cast<VorPart&>(*static_cast<VorAssembly&>(*whole).child(2));
    EXPECT_EQ(joined.numPolyShapes(0), 3);
    EXPECT_EQ(joined.numPMI(VorEntity::VorPMINOTE), 1);
    EXPECT_EQ(joined.numAttribs(VorEntity::VorMATERIAL), 1);
}

// A host says the same of a node whether its file is there or comes back before the next save.
TEST_F(WhatIsGone, leavesWhatWasSaidOfItsNodeAsIfItHadBeenThere) {
    using U = VorUnitHierarchy;
    constexpr auto shared = VorAttrib::VorSHARED;
    constexpr struct {
        const char* name;
        int (*make)(U& node);
    } edits[] = {
        {"property", [](U& node) { return node.addProp(VorEntityFactory::createProperty("Checked", 1)); }},
        {"one more material", [](U& node) { return node.addAttrib(models::material(0.375f, shared)); }},
        {"another material", [](U& node) { return node.setMaterial(models::material(0.375f, shared)); }},
        {"no material", [](U& node) { return node.setMaterial(nullptr); }},
        {"another texture", [](U& node) { return node.setTexImage(models::texture()); }},
        {"another light", [](U& node) { return node.setLight(VorEntityFactory::createPointLight()); }},
        {"mass", [](U& node) { return node.setMass(7, U::VorDETERMINATION_CAD); }},
        {"component", [](U& node) { return node.setIsComponent(!node.isComponent()); }},
        {"sorting",
         [](U& node) { return node.setPMISortMethod(U::VorPMI_SORT_ALPHABETIC, U::VorPMI_SORT_ASCENDING); }},
    };
    const auto find = [](VorHierarchy& root, const std::string& name) {
        auto& car = static_cast<VorAssembly&>(root);
        int i = 0;
        while (car.child(i)->isOfType(VorEntity::VorINSTANCE) || describe::text(car.child(i)->name()) != name)
            ++i;
        return static_cast<U*>(car.child(i));
    };
    const auto car = models::decoratedCar();
    for (const char* name : {"axle", "body"}) {
        U& node = *find(*car, name);
        models::light(node);
        node.setTexImage(models::texture());
        node.addAttrib(models::material(0.625f, VorAttrib::VorINSTANCE));
        node.setMass(1, U::VorDETERMINATION_CAD);
        node.setPMISortMethod(U::VorPMI_SORT_ALPHANUMERIC, U::VorPMI_SORT_ASCENDING);
    }
    find(*car, "body")->setIsComponent(1);
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(car, "before"));
    for (const std::string name : {"axle", "body"})
        for (const auto& edit : edits) {
            SCOPED_TRACE(name + ", " + edit.name);
            std::string wanted;
            for (bool isAway : {false, true}) {
                fs::remove_all(directory / "out");
                fs::copy(directory / "before", directory / "out", fs::copy_options::recursive);
                const fs::path file = directory / "out" / (name + ".jt");
                if (isAway) fs::rename(file, directory / "away.jt");
                const auto back = read("out/car.jt");
                EXPECT_TRUE(edit.make(*find(*back, name)));
                if (isAway) fs::rename(directory / "away.jt", file);
                EXPECT_TRUE(write(back)) << messages;
                const auto whole = read("out/car.jt"), alone = read("out/" + name + ".jt");
                U::VorPMISortMethod sorting{};
                U::VorPMISortDirection direction{};
                find(*whole, name)->getPMISortMethod(sorting, direction);
                const std::string now =
                    describe::node(*whole) + describe::node(*alone) + "sorted by " + std::to_string(sorting);
                if (!isAway) wanted = now;
                EXPECT_EQ(now, wanted);
            }
        }
}

class WhatWasNotRead : public RoadTest {
  protected:
    /// Each node has its own file, and one wheel stands in both axles.
    void writeAxlesWithOneWheel() {
        exporter->setExportOption(X::VorFULL_SHATTER);
        const auto wheel = models::part("wheel");
        const auto front = models::assembly("front", {wheel}),
                   rear = models::assembly("rear", {models::placed(wheel, 1, 0, 0)});
        ASSERT_TRUE(write(models::assembly("car", {front, rear})));
    }
};

TEST_F(WhatWasNotRead, staysInItsFileAndJoinsWhatIsSetOnIt) {
    ASSERT_TRUE(write(models::decoratedCar()));
    const std::string whole = describe::node(*read("out/car.jt"));
    const Files old = files();
    importer->setFileImportOption(I::VorLOAD_FIRST);
    {
        const auto top = read("out/car.jt");
        ASSERT_TRUE(write(top));
        EXPECT_EQ(files().at("car/body.jt"), old.at("car/body.jt"));
        ASSERT_TRUE(write(top, "elsewhere"));
        EXPECT_EQ(codes, Codes());
    }
    {
        const auto top = read("out/car.jt");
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
    for (const bool asInstance : {false, true}) {
        importer->setFileImportOption(I::VorLOAD_FIRST);
        VorEntityPtr<VorHierarchy> car = read("out/car.jt");
        auto& top = static_cast<VorAssembly&>(*car);
        const VorEntityPtr<VorAssembly> front = static_cast<VorAssembly*>(top.child(0));
        front->addChild(models::part("pin"));
        static_cast<VorPart&>(*front->child(0)).addPolyShape(models::square(9), 0);
        top.removeChild(0);
        VorEntityPtr<VorHierarchy> newcomer = front.get();
        if (asInstance) newcomer = VorEntityFactory::createInstance(front);
        ASSERT_TRUE(static_cast<VorAssembly*>(top.child(0))->addChild(newcomer));
        ASSERT_TRUE(write(car, "next"));
        importer->setFileImportOption(I::VorLOAD_ALL);
        car = read("next/car.jt");
        const auto& rear = static_cast<VorAssembly&>(*static_cast<VorAssembly&>(*car).child(0));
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
    front.addChild(models::part("pin"));
    const VorEntityPtr<VorAssembly> rear = static_cast<VorAssembly*>(top.child(1));
    top.removeChild(1);
    rear->addChild(models::part("nut"));
    top.addChild(rear);
    auto* const place = dynamic_cast<VorInstance*>(rear->child(0));
    ASSERT_TRUE(place);
    EXPECT_EQ(place->original(), front.child(0));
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
    top.removeChild(0); // the first place of the bolt
    auto& rear = static_cast<VorAssembly&>(*top.child(1));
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
    front.addChild(models::part("nut"));
    const VorEntityPtr<VorHierarchy> wheel = front.child(0);
    front.removeChild(0);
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
        const auto frame = models::assembly("frame", {axle, models::placed(wheel, 1, 0, 0)});
        const auto store = models::assembly("store", {frame, models::placed(axle, 2, 0, 0)});
        ASSERT_TRUE(write(models::assembly("car", {store, models::placed(frame, 3, 0, 0)})));
    }
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const VorEntityPtr<VorHierarchy> car = read("out/car.jt");
    auto& top = static_cast<VorAssembly&>(*car);
    auto& frame = static_cast<VorAssembly&>(*top.child(1));
    for (VorHierarchy* node : {top.child(0), top.child(1)})
        static_cast<VorAssembly*>(node)->addChild(models::part("new")); // which reads it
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
    const auto childOf = [](VorHierarchy* node, int i) {
        auto* const place = dynamic_cast<VorInstance*>(node);
        return static_cast<VorAssembly*>(place ? place->original() : node)->child(i);
    };
    struct Case {
        const char* newcomer;
        int depth; // of the part in it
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
                importer->setFileImportOption(isOriginalChanged ? I::VorLOAD_ALL : option);
                const auto car = read("out/car.jt");
                importer->setFileImportOption(isOriginalChanged ? option : I::VorLOAD_ALL);
                const auto second = read(newcomer);
                VorHierarchy* changed = isOriginalChanged ? car.get() : second.get();
                for (int i = 0; i < depth; ++i) changed = childOf(changed, 0);
                ASSERT_TRUE(static_cast<VorPart*>(changed)->addPolyShape(models::square(9), 0));
                second->setName("second");
                ASSERT_TRUE(static_cast<VorAssembly&>(*car).addChild(second));
                for (int save = 0; save < 2; ++save) ASSERT_TRUE(write(car));
                importer->setFileImportOption(I::VorLOAD_ALL);
                const std::string now = describe::node(*read("out/car.jt"));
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
                ASSERT_TRUE(variant->loadAssembly((directory / "out/box.jt").c_str()));
                ASSERT_TRUE(static_cast<VorAssembly&>(*car).addChild(variant));
                static_cast<VorAssembly*>(variant->child(0))->addChild(models::part("pin"));
                partOf(variant)->addPolyShape(models::square(9), 0);
            }
            ASSERT_TRUE(write(car));
            importer->setFileImportOption(I::VorLOAD_ALL);
            car = read("out/car.jt");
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
    for (const bool late : {true, false}) {
        fs::remove_all(directory / "out");
        ASSERT_TRUE(write(whole));
        importer->setLateLoadOption(late ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
        importer->setFileImportOption(late ? I::VorLOAD_ALL : I::VorLOAD_FIRST);
        const auto car = read("out/car.jt");
        const auto child = [&](int i) {
            return static_cast<VorPart*>(static_cast<VorAssembly&>(*car).child(i));
        };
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
    for (const char* place : {"elsewhere", "out"}) {
        importer->setFileImportOption(I::VorLOAD_ALL);
        const auto car = read("out/car.jt");
        importer->setFileImportOption(I::VorLOAD_FIRST);
        const auto again = read("out/car.jt");
        const VorEntityPtr<VorHierarchy> row = childOf(again);
        static_cast<VorAssembly&>(*again).removeChild(row);
        ASSERT_TRUE(static_cast<VorAssembly*>(childOf(childOf(car)))->addChild(row));
        ASSERT_TRUE(write(car, place));
        importer->setFileImportOption(I::VorLOAD_ALL);
        const auto back = read(place + std::string("/car.jt"));
        EXPECT_EQ(codes, Codes());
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
        EXPECT_FALSE(inner.addChild(place));
        EXPECT_FALSE(inner.replaceChild(inner.child(0), place));
        EXPECT_EQ(inner.numChildren(), 1);
        ASSERT_TRUE(write(house));
    }
    importer->setFileImportOption(I::VorLOAD_ALL);
    EXPECT_EQ(describe::node(*read("out/house.jt")), whole);
}

// The file of the second assembly leads to that of the first by a third one.
TEST_F(WhatWasNotRead, mayLeadBackToWhereItStands) {
    const auto childOf = [](VorHierarchy* node, int i) { return static_cast<VorAssembly*>(node)->child(i); };
    const auto seat = models::assembly("seat", {models::part("pin", 7)}),
               row = models::assembly("row", {seat}), hall = models::assembly("hall", {row});
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("house", {hall, models::placed(seat, 1, 0, 0)})));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    {
        const auto house = read("out/house.jt");
        const VorEntityPtr<VorHierarchy> moved = childOf(house, 0);
        ASSERT_TRUE(static_cast<VorAssembly&>(*house).removeChild(moved));
        ASSERT_TRUE(static_cast<VorAssembly*>(childOf(house, 0))->addChild(moved));
        ASSERT_TRUE(write(house));
    }
    importer->setFileImportOption(I::VorLOAD_ALL);
    const auto house = read("out/house.jt");
    EXPECT_EQ(codes, Codes()) << messages;
    VorHierarchy* const inner = childOf(childOf(childOf(childOf(house, 0), 1), 0), 0); // hall, row, seat
    EXPECT_EQ(describe::text(inner->name()), "seat");
    EXPECT_EQ(static_cast<VorAssembly*>(inner)->numChildren(), 1);
}

// The part of the first file stands on two layers: its own, and that of this place.
// What the first of two exports names, the second one writes.
TEST_F(WhatWasNotRead, leavesAllExportsTheSameNames) {
    const auto inner = models::assembly("bolt", {models::part("pin", 2)});
    const auto top = models::assembly("top", {models::part("bolt", 7), models::assembly("nut", {inner})});
    exporter->setExportOption(X::VorQX_SHATTER);
    ASSERT_TRUE(write(top));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const auto back = read("out/top.jt");
    exporter->setExportOption(X::VorPER_PART);
    ASSERT_TRUE(write(back));
    exporter->setExportOption(X::VorFULL_SHATTER);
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
    const auto back = read("out/car.jt");
    auto* const inner = static_cast<VorAssembly*>(static_cast<VorAssembly&>(*back).child(0));
    for (VorHierarchy* alone : {static_cast<VorHierarchy*>(inner), inner->child(0)}) {
        ASSERT_TRUE(write(alone));
        EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
    }
}

// Only one part of the product is imported, or one sub-assembly, and saved where it lies.
TEST_F(WhatWasNotRead, keepsTheFileOfItsNamesake) {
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
            if (format != X::VorFULL_SHATTER && !file.starts_with("bolt")) continue;
            SCOPED_TRACE(file);
            exporter->setExportOption(format);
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
    for (int trip = 0; trip < 2; ++trip) ASSERT_TRUE(write(bolt));
    EXPECT_EQ(fileNames("out"), (std::vector<std::string>{"bolt.jt", "car.jt", "nut.jt", "nut_0.jt"}));
    EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
}

TEST_F(WhatWasNotRead, keepsItsLayersApartFromThoseOfItsPlace) {
    {
        const auto bolt = models::part("bolt"), nut = models::part("nut");
        const auto first = models::placed(bolt, 1, 0, 0), second = models::placed(bolt, 2, 0, 0);
        VorLayerManager* const manager = VorEntityFactory::getLayerManager();
        manager->createLayer(5)->add(first);
        manager->createLayer(7)->add(bolt);
        exporter->setExportOption(X::VorFULL_SHATTER);
        ASSERT_TRUE(write(models::assembly("car", {models::assembly("sub", {bolt, nut}), first, second})));
    }
    const std::string whole = describe::node(*read("out/car.jt"));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    ASSERT_TRUE(write(read("out/car.jt"), "elsewhere"));
    importer->setFileImportOption(I::VorLOAD_ALL);
    EXPECT_EQ(describe::node(*read("elsewhere/car.jt")), whole);
}

TEST_F(WhatWasNotRead, keepsItsLayersToAFirstPlaceThatIsReadLater) {
    {
        const auto bolt = models::part("bolt");
        VorEntityFactory::getLayerManager()->createLayer(7)->add(bolt);
        exporter->setExportOption(X::VorFULL_SHATTER);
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
        exporter->setExportOption(X::VorFULL_SHATTER);
        ASSERT_TRUE(write(read("out/car.jt")));
        importer->setFileImportOption(I::VorLOAD_ALL);
        const auto car = read("out/car.jt");
        VorHierarchy* const bolt =
            static_cast<VorAssembly*>(static_cast<VorAssembly&>(*car).child(0))->child(0);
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
    const auto shapesOf = [&](const char* file, int child) {
        const auto car = read(file);
        const auto& sub = static_cast<VorAssembly&>(*static_cast<VorAssembly&>(*car).child(child));
        return describe::geometry(static_cast<VorPart&>(*sub.child(0)), "");
    };
    const auto old = models::part("bolt", 1);
    const std::string shapes = describe::geometry(*old, "");
    ASSERT_TRUE(write(models::assembly("car", {models::assembly("sub", {old})})));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const auto car = read("out/car.jt"), other = read("out/car.jt");
    importer->setFileImportOption(I::VorLOAD_ALL);

    static_cast<VorAssembly&>(*car).addChild(models::assembly("second", {models::part("bolt", 2)}));
    ASSERT_TRUE(write(car));
    EXPECT_EQ(shapesOf("out/car.jt", 0), shapes);
    EXPECT_NE(shapesOf("out/car.jt", 1), shapes);
    ASSERT_TRUE(write(models::part("bolt", 3)));
    ASSERT_TRUE(write(other, "elsewhere"));
    EXPECT_EQ(shapesOf("elsewhere/car.jt", 0), shapes);
}

// The same calls on a part that is whole, that waits for its shapes, and whose file was not read
TEST_F(WhatWasNotRead, changesLikeWhatWas) {
    const auto block = models::part("block"), plate = models::part("plate");
    block->setBrep(content::DrilledBlock().brep().get());
    block->setValidationVersion(1, 0);
    VorEntityFactory::createPMI(VorEntity::VorPMINOTE, block);
    ASSERT_TRUE(write(models::assembly("car", {block, plate}), "original"));
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);

    using Change = int (*)(VorPart & block, VorPart & plate);
    const Change changes[] = {
        [](VorPart& block, VorPart&) { return block.setBrep(static_cast<VorBrep*>(nullptr)); },
        [](VorPart&, VorPart& plate) { return plate.setBrep(content::DrilledBlock().brep().get()); },
        [](VorPart&, VorPart& plate) { return plate.deletePolyShape(0, 0); },
        [](VorPart& block, VorPart&) { return block.deletePMI(0, VorEntity::VorPMINOTE); },
        [](VorPart& block, VorPart&) { return block.addValidationCount(VorUnitHierarchy::Note, 1); },
    };
    for (const Change change : changes) {
        std::string wanted;
        for (const auto& [late, files] :
             {std::pair(I::VorLATE_LOAD_OFF, I::VorLOAD_ALL), std::pair(I::VorLATE_LOAD_ON, I::VorLOAD_ALL),
              std::pair(I::VorLATE_LOAD_OFF, I::VorLOAD_FIRST)}) {
            SCOPED_TRACE(std::to_string(&change - changes) + " " + std::to_string(late) +
                         std::to_string(files));
            fs::remove_all(directory / "out");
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
    VorLayer& layer = *VorEntityFactory::getLayerManager()->createLayer(9);
    importer->setFileImportOption(I::VorLOAD_FIRST);
    for (const bool isThere : {true, false}) {
        const auto car = read("out/car.jt");
        auto& root = static_cast<VorAssembly&>(*car);
        EXPECT_EQ(layer.remove(root.child(0)), isThere);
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
    addNote(*car, {car, row, seat, pin});
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(car, "original"));

    using Change = int (*)(VorAssembly & car, VorAssembly & row);
    const Change changes[] = {[](VorAssembly&, VorAssembly& row) { return row.child(0)->setName("bench"); },
                              [](VorAssembly& car, VorAssembly& row) -> int {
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
            ASSERT_TRUE(inner.loadAssembly((directory / "out/row.jt").c_str()));
            ASSERT_TRUE(change(top, inner));
            ASSERT_TRUE(write(root));
        }
        importer->setFileImportOption(I::VorLOAD_ALL);
        const auto root = read("out/car.jt");
        EXPECT_EQ(endOfNote(*root), "pin") << messages;
    }
}

// A second edition of the product has a note that leads to a part in another assembly, when the library knows
// already which files of the first one lead where.
TEST_F(WhatWasNotRead, isLookedAtAgainWhenOthersHaveWrittenItAnew) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    const auto product = [](bool hasNote) {
        const auto bolt = models::part("bolt");
        const auto left = models::assembly("left", {bolt}),
                   right = models::assembly("right", {models::part("nut")});
        if (!hasNote) return models::assembly("car", {left, right});
        right->addChild(models::placed(left, 1, 0, 0));
        addNote(*right, {right->child(1), bolt});
        return models::assembly("car", {left, right});
    };
    ASSERT_TRUE(write(product(false), "kept"));
    ASSERT_TRUE(write(product(false)));
    ASSERT_TRUE(write(product(true), "second"));
    importer->setFileImportOption(I::VorLOAD_FIRST);
    const auto kept = read("kept/car.jt");
    for (const bool isSecond : {false, true}) {
        if (isSecond) {
            fs::remove_all(directory / "out");
            fs::rename(directory / "second", directory / "out");
        }
        const auto car = read("out/car.jt");
        auto* const left = static_cast<VorAssembly*>(static_cast<VorAssembly&>(*car).child(0));
        VorEntityFactory::createPMI(VorEntity::VorPMINOTE, left); // so it is read
        ASSERT_TRUE(left->child(0)->setName("screw"));
        ASSERT_TRUE(!isSecond || write(car));
    }
    importer->setFileImportOption(I::VorLOAD_ALL);
    const auto car = read("out/car.jt");
    EXPECT_EQ(endOfNote(*static_cast<VorAssembly&>(*car).child(1)), "screw") << messages;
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
    using Change = int (*)(VorPart & bolt);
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
                    ASSERT_TRUE(open->loadAssembly((directory / "out/left.jt").c_str()));
                    ASSERT_TRUE(change(static_cast<VorPart&>(*open->child(0))));
                    exporter->setExportOption(format);
                    ASSERT_TRUE(write(car));
                    if (option == I::VorLOAD_FIRST) { // nobody needs the third one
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

using WhatAHostRefuses = RoadTest;

TEST_F(WhatAHostRefuses, isNamedOnceWhenItsFileGoes) {
    const auto bolt = models::part("bolt");
    bolt->addProp(VorEntityFactory::createProperty("Author", "me"));
    ASSERT_TRUE(write(models::assembly("car", {bolt, models::part("nut")})));
    importer->setPropertiesCB([](VorProperty*, VorHierarchy*) { return 0; });
    const auto car = read("out/car.jt");
    ASSERT_TRUE(write(car, "elsewhere"));
    EXPECT_EQ(codes, Codes());
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
    EXPECT_NE(messages.find("properties"), std::string::npos);
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
}

using WhatAnExportLeavesOut = RoadTest;

TEST_F(WhatAnExportLeavesOut, isNamedOnceWhenItGoes) {
    const auto block = models::part("block");
    block->setBrep(content::DrilledBlock({0, 0, 0}).brep());
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    const struct {
        X::Options option;
        Codes codes;
    } saves[] = {{X::VorTESS_ONLY, {VorFault::VorLATE_LOAD_FAULT}},
                 {X::VorTESS_ONLY, {}},
                 {X::VorTESS_AND_BREP, {}},
                 {X::VorTESS_ONLY, {VorFault::VorLATE_LOAD_FAULT}}};
    for (const bool isRead : {false, true}) {
        exporter->setExportOption(X::VorTESS_AND_BREP);
        ASSERT_TRUE(write(block));
        const auto part = isRead ? read("out/block.jt") : VorEntityPtr<VorHierarchy>(block.get());
        for (const auto& save : saves) {
            exporter->setExportOption(save.option);
            ASSERT_TRUE(write(part));
            EXPECT_EQ(codes, save.codes) << messages;
        }
    }
}

using WhatAFileSaysOfItself = RoadTest;

TEST_F(WhatAFileSaysOfItself, staysWhenItIsReplaced) {
    const auto newExporter = [this](const char* key, const char* value) {
        exporter = VorEntityFactory::createCADExporter();
        const VorEntityPtr<VorProperty> property = VorEntityFactory::createProperty(key, VorString(value));
        ASSERT_TRUE(exporter->addInfoSegmentProp(property));
    };
    const auto heads = [this](const std::string& file) {
        VorEntityList* list = nullptr;
        EXPECT_TRUE(importer->getInfoSegmentProps((directory / file).c_str(), list));
        const VorEntityPtr<VorEntityList> properties = list;
        std::string text;
        for (int i = 0; i < properties->length(); ++i)
            if (const std::string each = describe::property(*static_cast<VorProperty*>((*properties)[i]));
                each.find("JT_PROP") == std::string::npos)
                text += each;
        return text;
    };
    newExporter("Order", "17");
    ASSERT_TRUE(write(models::part("bolt")));
    const std::string order = heads("out/bolt.jt");
    ASSERT_NE(order.find("17"), std::string::npos);
    const auto bolt = read("out/bolt.jt");
    newExporter("Plant", "North");
    ASSERT_TRUE(write(bolt));
    ASSERT_TRUE(write(bolt, "elsewhere"));
    EXPECT_EQ(heads("out/bolt.jt"), order + heads("elsewhere/bolt.jt"));
    newExporter("Order", "18");
    ASSERT_TRUE(write(bolt));
    EXPECT_EQ(heads("out/bolt.jt").find("17"), std::string::npos);
    newExporter("Plant", "South");
    exporter->setExportOption(X::VorCUSTOM); // a new name of the node leaves the file its own
    const auto renamed = read("out/bolt.jt");
    renamed->setName("nut");
    ASSERT_TRUE(write(renamed));
    EXPECT_NE(heads("out/bolt.jt").find("18"), std::string::npos);
}

using WhatOthersNote = RoadTest;

TEST_F(WhatOthersNote, onNodesThatKeepNoNotesIsNamedOnceWhenItGoes) {
    exporter->setExportOption(X::VorMONOLITHIC);
    const auto place = Jt::make<JtFSStorageLocation>(JtString((directory / "out/car.jt").native()));
    for (const bool isSolid : {false, true}) {
        ASSERT_TRUE(write(models::decoratedCar()));
        Jt::SharedPtr<JtPartition> file;
        ASSERT_TRUE(JtPartition::openPartition(place, nullptr, file));
        Jt::SharedPtr<JtNode> note = Jt::make<JtNode>();
        if (isSolid) {
            JtSearchTraverser solids(JtAggPrimSet::classTypeID());
            solids.traverse(file.get());
            ASSERT_FALSE(solids.hits().empty());
            note = Jt::SharedPtr<JtNode>(solids.hits().front());
        } else {
            static_cast<JtGroup&>(*file->child(0)).appendChild(note);
        }
        note->addProp(Jt::make<JtStringPropAtom>("Remark"), Jt::make<JtStringPropAtom>("check the bolts"));
        ASSERT_TRUE(file->save());
        const auto car = read("out/car.jt");
        ASSERT_TRUE(write(car));
        EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
        EXPECT_NE(messages.find("loses now: properties"), std::string::npos) << messages;
        ASSERT_TRUE(write(car));
        EXPECT_EQ(codes, Codes());
    }
}

using WhatAnotherModelNeeds = RoadTest;

TEST_F(WhatAnotherModelNeeds, isReadBeforeItGoes) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::decoratedCar()));
    const std::string whole = describe::node(*read("out/car.jt"));
    for (const bool isAboutProperties : {true, false}) {
        importer->setFileImportOption(I::VorLOAD_FIRST);
        const auto later = read("out/car.jt");
        importer->setFileImportOption(I::VorLOAD_ALL);
        if (isAboutProperties)
            importer->setPropertiesCB([](VorProperty*, VorHierarchy*) { return 0; });
        else
            importer->setBrepLoadOption(I::VorBREP_ONLY); // without the meshes, which are all there is
        ASSERT_TRUE(write(read("out/car.jt")));
        importer->setPropertiesCB(nullptr);
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        EXPECT_NE(describe::node(*read("out/car.jt")), whole);
        EXPECT_EQ(describe::node(*later), whole);
        ASSERT_TRUE(write(later));
        EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
    }
}

using AssembliesAlone = RoadTest;

TEST_F(AssembliesAlone, keepTheFileThatAPartHasLeftForOneThatIsNotWritten) {
    for (const bool isRead : {false, true}) {
        SCOPED_TRACE(isRead);
        exporter->setExportOption(X::VorQX_SHATTER);
        exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
        const auto left = models::assembly("left", {models::part("bolt")});
        VorEntityPtr<VorHierarchy> car = models::assembly("car", {left, models::part("nut")}).get();
        ASSERT_TRUE(write(car));
        const Files old = files("out");
        if (isRead) car = read("out/car.jt");
        auto& root = static_cast<VorAssembly&>(*car);
        auto& from = static_cast<VorAssembly&>(*root.child(0));
        const VorEntityPtr<VorHierarchy> bolt = from.child(0);
        from.removeChild(bolt);
        root.addChild(bolt);
        exporter->setExportOption(X::VorASSEMBLY_ONLY);
        EXPECT_FALSE(write(car));
        EXPECT_NE(messages.find("the only one that holds the node"), std::string::npos) << messages;
        EXPECT_EQ(files("out"), old);
        exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
        ASSERT_TRUE(write(car)) << messages;
        exporter->setExportOption(X::VorASSEMBLY_ONLY);
        EXPECT_TRUE(write(car)) << messages;
        fs::remove_all(directory / "out");
    }
}

// A refused export leaves new files that lead to parts which were never written.
TEST_F(AssembliesAlone, areNotTakenForWholeWhenTheyWereRefused) {
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(models::car()));
    const auto car = read("out/car.jt");
    const std::string old = files("out").at("car.jt");
    exporter->setExportOption(X::VorFULL_SHATTER);
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    EXPECT_FALSE(write(car));
    EXPECT_TRUE(files("out").contains("axle.jt"));
    exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
    exporter->setExportOption(X::VorUPDATE);
    exporter->setPartExportPreCallback(
        [](VorCADExporter*, VorPart*, int, int) { return X::VorRESPONSE_SKIP; });
    EXPECT_FALSE(write(car));
    EXPECT_EQ(files("out").at("car.jt"), old);
    exporter->setPartExportPreCallback(nullptr);
    EXPECT_TRUE(write(car)) << messages;
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
}

TEST_F(AssembliesAlone, keepWhatLeadsToPartsWithoutFilesOfTheirOwn) {
    exporter->setExportOption(X::VorQX_SHATTER);
    ASSERT_TRUE(write(models::car()));
    const auto car = read("out/car.jt");
    const auto body = static_cast<VorAssembly&>(*car).child(2);
    static_cast<VorAssembly&>(*car).removeChild(body); // which the root's file holds itself
    ASSERT_TRUE(write(car));
    const Files old = files("out");
    exporter->setExportOption(X::VorPER_PART);
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    EXPECT_FALSE(write(car));
    EXPECT_NE(messages.find("the only one that leads to the node"), std::string::npos) << messages;
    EXPECT_EQ(files("out"), old);
    exporter->setExportOption(X::VorPARTS_ONLY);
    ASSERT_TRUE(write(car)) << messages;
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    EXPECT_TRUE(write(car)) << messages;
}

/// A model whose parts have had files of their own, and were saved in others since.
class SavedInAnotherDivision : public RoadTest {
  protected:
    /// Answers the model: as it was built, or imported before the last change.
    VorEntityPtr<VorHierarchy> save(X::Options format, bool isImported) {
        fs::remove_all(directory / "out");
        exporter->setExportOption(X::VorPER_PART);
        exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
        const auto wheel = models::part("wheel"), cap = models::part("cap");
        VorEntityPtr<VorHierarchy> car =
            models::assembly("car", {models::assembly("axle", {wheel}), models::assembly("hub", {cap})})
                .get();
        EXPECT_TRUE(write(car));
        if (isImported) car = read("out/car.jt");
        partOf(*car).addProp(VorEntityFactory::createProperty("edited", "yes"));
        exporter->setExportOption(format);
        EXPECT_TRUE(write(car));
        exporter->setExportOption(X::VorPER_PART);
        return car;
    }
    static VorHierarchy& partOf(VorHierarchy& car) {
        return *static_cast<VorAssembly&>(*static_cast<VorAssembly&>(car).child(0)).child(0);
    }
    bool isEditInFiles() {
        VorProperty* edit = nullptr;
        return partOf(*read("out/car.jt")).getProp("edited::", edit);
    }
};

TEST_F(SavedInAnotherDivision, isNotReplacedByWhatLeadsToOlderFiles) {
    for (const X::Options format : {X::VorMONOLITHIC, X::VorQX_SHATTER})
        for (const bool isImported : {false, true}) {
            SCOPED_TRACE(testing::Message() << format << " " << isImported);
            const auto car = save(format, isImported);
            const Files saved = files("out");
            const auto expectRefusal = [&] {
                for (const auto& each : {car, read("out/car.jt")}) {
                    EXPECT_FALSE(write(each));
                    EXPECT_NE(messages.find("as it was saved last"), std::string::npos) << messages;
                    EXPECT_EQ(files("out"), saved);
                }
            };
            exporter->setExportOption(X::VorASSEMBLY_ONLY);
            expectRefusal();
            exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
            exporter->setPartExportPreCallback(
                [](VorCADExporter*, VorPart*, int, int) { return X::VorRESPONSE_SKIP; });
            expectRefusal();
            exporter->setPartExportPreCallback(nullptr);

            exporter->setExportOption(X::VorPARTS_ONLY);
            ASSERT_TRUE(write(car)) << messages;
            exporter->setExportOption(X::VorASSEMBLY_ONLY);
            EXPECT_TRUE(write(car)) << messages;
            EXPECT_TRUE(isEditInFiles());
        }
}

TEST_F(SavedInAnotherDivision, isWrittenWithWhatAnUpdateReplaces) {
    for (const X::Options format : {X::VorMONOLITHIC, X::VorQX_SHATTER}) {
        exporter->setExportOption(X::VorALL);
        const auto car = save(format, true);
        exporter->setExportOption(X::VorUPDATE);
        EXPECT_TRUE(write(car)) << messages;
        EXPECT_TRUE(isEditInFiles());
        const Files updated = files("out");
        EXPECT_TRUE(write(car)) << messages;
        EXPECT_EQ(files("out"), updated);
    }
}

TEST_F(SavedInAnotherDivision, isKnownWhateverTimesACopyOfTheFilesHas) {
    VorEntityFactory::createPropertyFilter()->removeFilter(0); // files may tell when they were written
    save(X::VorMONOLITHIC, true);
    for (const char* part : {"wheel", "cap"}) {
        const fs::path file = directory / "out/car" / (std::string(part) + ".jt");
        fs::last_write_time(file, fs::last_write_time(file) + std::chrono::hours(1));
    }
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    EXPECT_FALSE(write(read("out/car.jt")));
    EXPECT_TRUE(isEditInFiles());

    VorEntityList* list = nullptr;
    ASSERT_TRUE(importer->getInfoSegmentProps((directory / "out/car.jt").c_str(), list));
    const VorEntityPtr<VorEntityList> told = list;
    for (int i = 0; i < told->length(); ++i) {
        VorString key, text;
        static_cast<VorProperty*>((*told)[i])->getInternal(key, text);
        EXPECT_FALSE(key == VorString("JT_PROP_SAVE_TIME")); // which is the library's own
    }
}

using Update = RoadTest;

// Their names and versions are the same.
TEST_F(Update, writesWhatTakesTheFileOfANodeThatIsGone) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    for (const bool isNew : {false, true}) {
        exporter->setExportOption(X::VorALL);
        ASSERT_TRUE(write(models::assembly("car", {models::part("bolt", 1), models::part("nut", 2)})));
        const auto root = read("out/car.jt");
        auto& car = static_cast<VorAssembly&>(*root);
        if (isNew) {
            car.replaceChild(car.child(0), models::part("bolt", 3));
        } else {
            car.removeChild(car.child(0));
            car.child(0)->setName("bolt");
        }
        exporter->setExportOption(X::VorUPDATE);
        ASSERT_TRUE(write(root)) << messages;
        EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*root));
    }
}

TEST_F(Update, writesPartsThatHaveExchangedNamesSinceTheyHadFiles) {
    ASSERT_TRUE(write(models::assembly("car", {models::part("bolt", 1), models::part("nut", 2)})));
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(read("out/car.jt")));
    const auto root = read("out/car.jt");
    auto& car = static_cast<VorAssembly&>(*root);
    car.child(0)->setName("pin");
    car.child(1)->setName("bolt");
    car.child(0)->setName("nut");
    ASSERT_TRUE(write(root));
    exporter->setExportOption(X::VorPER_PART);
    exporter->setExportOption(X::VorUPDATE);
    ASSERT_TRUE(write(root)) << messages;
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*root));
}

// The file of the car has a copy of the hub, or is the only one that has it.
TEST_F(Update, writesAllFilesThatHoldWhatHasChanged) {
    VorEntityFactory::createPropertyFilter()->removeFilter(0); // so that copies are known
    for (const auto format : {X::VorQX_SHATTER, X::VorMONOLITHIC})
        for (const auto change : {+[](VorPart& hub) { hub.setName("nave"); },
                                  +[](VorPart& hub) {
                                      static_cast<VorAssembly*>(hub.parent())->addChild(models::part("bolt"));
                                  }}) {
            fs::remove_all(directory / "out");
            exporter->setExportOption(format);
            exporter->setExportOption(X::VorALL);
            const auto hub = models::part("hub");
            const auto axle = models::assembly("axle", {hub});
            VorEntityPtr<VorHierarchy> place = axle.get();
            if (format == X::VorMONOLITHIC) place = models::placed(axle, 2, 0, 0).get();
            const auto car = models::assembly("car", {place, models::placed(hub, 1, 0, 0)});
            ASSERT_TRUE(write(car));
            change(*hub);
            exporter->setExportOption(X::VorUPDATE);
            ASSERT_TRUE(write(car));
            exporter->setExportOption(X::VorALL);
            ASSERT_TRUE(write(car, "whole"));
            EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*read("whole/car.jt")));
        }
}

TEST_F(Update, writesANodeWhereItStandsNow) {
    using Change = void (*)(VorAssembly & car, VorAssembly & left, VorAssembly & right);
    const Change changes[] = {
        [](VorAssembly&, VorAssembly& left, VorAssembly& right) {
            const VorEntityPtr<VorHierarchy> bolt = left.child(0);
            left.removeChild(bolt);
            right.addChild(bolt);
        },
        [](VorAssembly& car, VorAssembly& left, VorAssembly&) { car.removeChild(&left); }};
    for (const auto format : {X::VorMONOLITHIC, X::VorPER_PART, X::VorFULL_SHATTER})
        for (const Change change : changes) {
            fs::remove_all(directory / "out");
            exporter->setExportOption(format);
            const auto bolt = models::part("bolt");
            const auto left = models::assembly("left", {bolt, models::part("nut")}),
                       right = models::assembly("right", {models::placed(bolt, 1, 0, 0)});
            ASSERT_TRUE(write(models::assembly("car", {left, right})));
            const auto root = read("out/car.jt");
            auto& car = static_cast<VorAssembly&>(*root);
            change(car, static_cast<VorAssembly&>(*car.child(0)), static_cast<VorAssembly&>(*car.child(1)));
            exporter->setExportOption(X::VorUPDATE);
            ASSERT_TRUE(write(root)) << messages;
            exporter->setExportOption(X::VorALL);
            ASSERT_TRUE(write(root, "whole"));
            EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*read("whole/car.jt")));
        }
}

TEST_F(Update, writesPreciseGeometryAfterADeliveryWithout) {
    const auto block = models::part("block");
    block->setBrep(content::DrilledBlock({0, 0, 0}).brep());
    exporter->setExportOption(X::VorTESS_ONLY);
    ASSERT_TRUE(write(block));
    exporter->setExportOption(X::VorTESS_AND_BREP);
    exporter->setExportOption(X::VorUPDATE);
    ASSERT_TRUE(write(block));
    importer->setBrepLoadOption(I::VorBREP_AND_TESS);
    VorBrep* brep = nullptr;
    EXPECT_TRUE(static_cast<VorPart&>(*read("out/block.jt")).getBrep(brep));
}

TEST_F(Update, writesWhatRefersToARenamedPart) {
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER}) {
        const auto pin = models::part("pin");
        const auto row = models::assembly("row", {models::assembly("seat", {pin})}),
                   car = models::assembly("car", {row});
        addNote(*car, {car, row, pin->parent(), pin});
        exporter->setExportOption(format);
        exporter->setExportOption(X::VorALL);
        ASSERT_TRUE(write(car));
        pin->setName("bolt");
        exporter->setExportOption(X::VorUPDATE);
        ASSERT_TRUE(write(car));
        EXPECT_TRUE(read("out/car.jt"));
        EXPECT_EQ(codes, Codes()) << messages;
    }
}

// Who reads only the first file has to know that, to read the note before the pin gets another name.
TEST_F(Update, saysAboveThatANoteLeadsIntoAnotherFile) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    {
        const auto pin = models::part("pin");
        const auto left = models::assembly("left", {models::part("bolt")}),
                   right = models::assembly("right", {pin}),
                   car = models::assembly("car", {models::assembly("middle", {left}), right});
        ASSERT_TRUE(write(car));
        addNote(*left, {car, right, pin});
        left->addChild(models::part("nut"));
        exporter->setExportOption(X::VorUPDATE);
        ASSERT_TRUE(write(car));
    }
    importer->setFileImportOption(I::VorLOAD_FIRST);
    {
        const auto car = read("out/car.jt");
        auto& right = static_cast<VorAssembly&>(*static_cast<VorAssembly&>(*car).child(1));
        VorEntityFactory::createPMI(VorEntity::VorPMINOTE, &right); // so it is read
        right.child(0)->setName("screw");
        ASSERT_TRUE(write(car));
    }
    importer->setFileImportOption(I::VorLOAD_ALL);
    const auto car = read("out/car.jt");
    auto& middle = static_cast<VorAssembly&>(*static_cast<VorAssembly&>(*car).child(0));
    EXPECT_EQ(endOfNote(*middle.child(0)), "screw") << messages;
}

// Only the parts are written, and then only the assemblies.
TEST_F(AssembliesAlone, leadToNoPartInTheFileOfAnAssembly) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("car", {models::assembly("seat", {models::part("rail")})})));
    const auto root = read("out/car.jt");
    auto& car = static_cast<VorAssembly&>(*root);
    exporter->setExportOption(X::VorPARTS_ONLY);
    ASSERT_TRUE(write(root));
    const std::string seat = files().at("seat.jt");
    car.replaceChild(car.child(0), models::part("seat", 7));
    ASSERT_TRUE(write(root));
    EXPECT_EQ(files().at("seat.jt"), seat);
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    ASSERT_TRUE(write(root)) << messages;
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*root));
}

// The old file has been left there by a part that has another one now.
TEST_F(AssembliesAlone, tellThatAPartHasNoFileOfItsNameYet) {
    for (const bool isNew : {false, true}) {
        fs::remove_all(directory / "out");
        exporter->setExportOption(X::VorALL);
        ASSERT_TRUE(write(models::assembly("car", {models::part("bolt", 1), models::part("nut", 2)})));
        const auto old = read("out/car.jt");
        static_cast<VorAssembly&>(*old).child(1)->setName("pin");
        ASSERT_TRUE(write(old));
        const auto root = read("out/car.jt");
        auto& car = static_cast<VorAssembly&>(*root);
        if (isNew)
            car.replaceChild(car.child(0), models::part("nut", 3));
        else
            car.child(0)->setName("nut");
        exporter->setExportOption(X::VorASSEMBLY_ONLY);
        for (int time = 0; time < 2; ++time) {
            ASSERT_TRUE(write(root));
            EXPECT_EQ(codes, Codes{VorFault::VorFILE_OPEN_FAULT});
        }
        exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
        exporter->setExportOption(X::VorUPDATE);
        ASSERT_TRUE(write(root));
        EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*root));
    }
}

using WhatOthersSave = RoadTest;

TEST_F(WhatOthersSave, isNamedOnceWhenItGoes) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("car", {models::part("bolt"), models::part("nut")})));
    const auto car = read("out/car.jt");
    const auto changeBolt = [this] {
        const auto bolt = read("out/bolt.jt");
        VorEntityFactory::createPMI(VorEntity::VorPMINOTE, static_cast<VorPart*>(bolt.get()));
        ASSERT_TRUE(write(bolt));
        EXPECT_EQ(codes, Codes());
    };
    changeBolt();
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
    exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
    EXPECT_NE(messages.find("written anew"), std::string::npos);
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
}

TEST_F(WhatOthersSave, isNamedWhenItsNodeLeavesTheFile) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("car", {models::part("bolt"), models::part("nut")})));
    const auto car = read("out/car.jt"), bolt = read("out/bolt.jt");
    VorEntityFactory::createPMI(VorEntity::VorPMINOTE, static_cast<VorPart*>(bolt.get()));
    ASSERT_TRUE(write(bolt));
    exporter->setExportOption(X::VorMONOLITHIC);
    for (const Codes& expected : {Codes{VorFault::VorLATE_LOAD_FAULT}, Codes()}) {
        ASSERT_TRUE(write(car));
        EXPECT_EQ(codes, expected) << messages;
    }
}

TEST_F(WhatOthersSave, isNoNewsWhenTheyPutACopyBack) {
    ASSERT_TRUE(write(models::car()));
    const auto car = read("out/car.jt");
    fs::copy(directory / "out", directory / "copy", fs::copy_options::recursive);
    fs::remove_all(directory / "out");
    fs::rename(directory / "copy", directory / "out");
    ASSERT_TRUE(write(car));
    EXPECT_EQ(codes, Codes());
}

using WhatAnOldVersionHides = RoadTest;

TEST_F(WhatAnOldVersionHides, isNamedBeforeItGoes) {
    const auto plate = models::part("plate");
    content::addCae(*plate);
    exporter->setExportOption(X::VorJT_VERSION_95);
    ASSERT_TRUE(write(plate));
    EXPECT_EQ(codes, Codes{VorFault::VorCAE_FAULT});
    VorEntityFactory::getCaeManager()->destroyAll();
    exporter->setExportOption(X::VorJT_VERSION_AUTO);
    ASSERT_TRUE(write(read("out/plate.jt")));
    EXPECT_EQ(codes, Codes{VorFault::VorLATE_LOAD_FAULT});
}

using WhatIsLoaded = RoadTest;

TEST_F(WhatIsLoaded, comesOnceWhereverTheNodeIsFrom) {
    ASSERT_TRUE(write(models::decoratedCar()));
    const std::string whole = describe::node(*read("out/car.jt")), body = directory / "out/car/body.jt";
    for (const auto option : {I::VorLOAD_FIRST, I::VorLOAD_ALL}) {
        importer->setFileImportOption(option);
        const auto car = read("out/car.jt");
        auto* part = static_cast<VorPart*>(static_cast<VorAssembly&>(*car).child(2));
        for (int i = 0; i < 2; ++i) EXPECT_TRUE(part->loadPart(body.c_str()));
        ASSERT_TRUE(write(car));
        importer->setFileImportOption(I::VorLOAD_ALL);
        EXPECT_EQ(describe::node(*read("out/car.jt")), whole);
    }
}

} // namespace
