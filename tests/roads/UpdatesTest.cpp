/*
 * Writes products over files that are already there: only the assemblies, only the parts, only
 * what has changed, or with another division into files. In the end the files must have the state
 * of the model or, after a refusal, be as they were. Options of different kinds add up and stay
 * set from one write to the next, so the order of the calls matters, and loops have to set them
 * back. Results are judged by reading the files again, in some tests against a full export to the
 * folder "whole".
 */
#include "Models.h"
#include "Road.h"
#include "Sketch.h"
#include "content/Brep.h"

#include <chrono>

// A product that has files gets them anew in part, or in another division.

namespace {

using AssembliesAlone = RoadTest;

TEST_F(AssembliesAlone, keepTheFileThatAPartHasLeftForOneThatIsNotWritten) {
    for (const bool isRead : {false, true}) {
        SCOPED_TRACE(isRead);
        // The round before ended with the assemblies alone, so both options are set again.
        exporter->setExportOption(X::VorQX_SHATTER);
        exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
        const auto left = models::assembly("left", {models::part("bolt")});
        VorEntityPtr<VorHierarchy> car = models::assembly("car", {left, models::part("nut")}).get();
        ASSERT_TRUE(write(car));
        const Files old = files("out");
        if (isRead) car = read("out/car.jt");
        auto& root = static_cast<VorAssembly&>(*car);
        auto& from = static_cast<VorAssembly&>(*root.child(0));
        // Holds the bolt while it has no parent, as the assembly may be the last that does.
        const VorEntityPtr<VorHierarchy> bolt = from.child(0);
        from.removeChild(bolt);
        root.addChild(bolt);
        exporter->setExportOption(X::VorASSEMBLY_ONLY);
        // The file that the bolt has left would lose it, while the one that takes it up is not
        // written.
        EXPECT_FALSE(write(car));
        EXPECT_NE(messages.find("as it was saved last"), std::string::npos) << messages;
        EXPECT_EQ(files("out"), old);
        exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
        // Once the parts are written too, the files are up to date, and the same assemblies alone
        // are accepted.
        ASSERT_TRUE(write(car)) << messages;
        exporter->setExportOption(X::VorASSEMBLY_ONLY);
        EXPECT_TRUE(write(car)) << messages;
        fs::remove_all(directory / "out");
    }
}

// The assemblies would lead to parts which were never written.
TEST_F(AssembliesAlone, areNotTakenForWholeWhenTheyWereRefused) {
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(models::car()));
    const auto car = read("out/car.jt");
    const std::string old = files("out").at("car.jt");
    exporter->setExportOption(X::VorFULL_SHATTER);
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    // The parts have only been in car.jt so far, so assemblies in files of their own would lead
    // nowhere.
    EXPECT_FALSE(write(car));
    exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
    // The refused attempt must not count as a save. An update that skips all parts has to be
    // refused as well, and car.jt, which has the whole product, has to stay.
    exporter->setExportOption(X::VorUPDATE);
    exporter->setPartExportPreCallback(
        [](VorCADExporter*, VorPart*, int, int) { return X::VorRESPONSE_SKIP; });
    EXPECT_FALSE(write(car));
    EXPECT_EQ(files("out").at("car.jt"), old);
    exporter->setPartExportPreCallback(nullptr);
    // Nobody has edited the car since it was read, yet the update has to write the parts, which
    // have no files of their own.
    EXPECT_TRUE(write(car)) << messages;
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
}

// Yesterday all was in one file.
TEST_F(AssembliesAlone, warnOfPartsThatHaveToFollow) {
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(models::car()));
    exporter->setExportOption(X::VorPER_PART);
    // This car is built anew. It is written with a fault code as a warning, while the car of the
    // test above, which was read from its file, was refused.
    const auto car = models::car();
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    EXPECT_TRUE(write(car));
    EXPECT_EQ(codes, Codes{VorFault::VorFILE_OPEN_FAULT});
    exporter->setExportOption(X::VorPARTS_ONLY);
    EXPECT_TRUE(write(car));
    // The codes are those of the last write alone, so the warning is gone once the parts have
    // followed.
    EXPECT_EQ(codes, Codes());
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*car));
}

// A bolt was saved alone before. The door calls that of the van otherwise.
TEST_F(AssembliesAlone, leadToThePartsThatFollow) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    // Leaves a file with edition 1 under the name that the bolt of the van wants later.
    ASSERT_TRUE(write(sketch::part("bolt", 1)));
    const auto bolt = sketch::part("bolt", 2);
    const auto left = models::placed(bolt, 0, 0, 0);
    left->setName("left");
    const auto van = models::assembly("van", {bolt, models::assembly("door", {left})});
    for (const auto type : {X::VorASSEMBLY_ONLY, X::VorPARTS_ONLY}) {
        exporter->setExportOption(type);
        ASSERT_TRUE(write(van)) << messages;
    }
    // The text looks through a place to its part, hence "bolt" and not "left" in the door. The
    // edition 2 shows that the older bolt is not in use any more.
    EXPECT_EQ(sketch::shown(*read("out/van.jt")), "van(bolt 2, door(bolt 2))");

    const auto door = read("out/door.jt");
    // The edit is made by way of the door alone. The van has to see it, as both lead to the same
    // file of the bolt.
    static_cast<VorAssembly&>(*door).child(0)->addProp(VorEntityFactory::createProperty("Metal", "zinc"));
    exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
    ASSERT_TRUE(write(door)) << messages;
    VorProperty* metal = nullptr;
    // A key is looked up with "::" after the name it was created with.
    EXPECT_TRUE(static_cast<VorAssembly&>(*read("out/van.jt")).child(0)->getProp("Metal::", metal));
}

/// A model whose parts have had files of their own, and were saved in others since.
class SavedInAnotherDivision : public RoadTest {
  protected:
    /// Answers the model: as it was built, or imported before the last change.
    VorEntityPtr<VorHierarchy> save(X::Options format, bool isImported) {
        // Starts from nothing and makes a file per part. The second write below puts the edit into
        // another division, so that part files without it are left over.
        fs::remove_all(directory / "out");
        exporter->setExportOption(X::VorPER_PART);
        exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
        const auto wheel = models::part("wheel"), cap = models::part("cap");
        VorEntityPtr<VorHierarchy> car =
            models::assembly("car", {models::assembly("axle", {wheel}), models::assembly("hub", {cap})})
                .get();
        EXPECT_TRUE(write(car));
        if (isImported) car = read("out/car.jt");
        // Edits the wheel alone, and after the import if there is one, so the files of the first
        // write cannot have it.
        partOf(*car).addProp(VorEntityFactory::createProperty("edited", "yes"));
        exporter->setExportOption(format);
        EXPECT_TRUE(write(car));
        // Callers go on with a file per part and with assemblies and parts. Whether all or an
        // update is written stays as they have set it.
        exporter->setExportOption(X::VorPER_PART);
        return car;
    }
    // Takes the first child of the first child, the wheel in the axle. The reference is good only
    // while somebody holds the car.
    static VorHierarchy& partOf(VorHierarchy& car) {
        return *static_cast<VorAssembly&>(*static_cast<VorAssembly&>(car).child(0)).child(0);
    }
    bool isEditInFiles() {
        VorProperty* edit = nullptr;
        // What read returns lives until the whole expression is done, so the part is still there
        // for getProp.
        return partOf(*read("out/car.jt")).getProp("edited::", edit);
    }
};

TEST_F(SavedInAnotherDivision, isNotReplacedByWhatLeadsToOlderFiles) {
    for (const X::Options format : {X::VorMONOLITHIC, X::VorQX_SHATTER})
        for (const bool isImported : {false, true}) {
            SCOPED_TRACE(testing::Message() << format << " " << isImported);
            const auto car = save(format, isImported);
            const Files saved = files("out");
            // Tries the model at hand and one that was just read: the files by themselves have to
            // tell that the parts are out of date.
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
            // To skip every part comes to the same as to write the assemblies alone.
            exporter->setPartExportPreCallback(
                [](VorCADExporter*, VorPart*, int, int) { return X::VorRESPONSE_SKIP; });
            expectRefusal();
            exporter->setPartExportPreCallback(nullptr);

            // This is the way out of the refusal: the parts get new files first, and then the
            // assemblies may lead to them.
            exporter->setExportOption(X::VorPARTS_ONLY);
            ASSERT_TRUE(write(car)) << messages;
            exporter->setExportOption(X::VorASSEMBLY_ONLY);
            EXPECT_TRUE(write(car)) << messages;
            EXPECT_TRUE(isEditInFiles());
        }
}

TEST_F(SavedInAnotherDivision, isWrittenWithWhatAnUpdateReplaces) {
    for (const X::Options format : {X::VorMONOLITHIC, X::VorQX_SHATTER}) {
        // The round before ended with an update, but the files that save makes have to be written
        // in full.
        exporter->setExportOption(X::VorALL);
        const auto car = save(format, true);
        exporter->setExportOption(X::VorUPDATE);
        // Nothing has changed since the last save, yet the files of the parts are older than that
        // and have to be replaced.
        EXPECT_TRUE(write(car)) << messages;
        EXPECT_TRUE(isEditInFiles());
        const Files updated = files("out");
        // A second update finds nothing to do and must leave the files as they are.
        EXPECT_TRUE(write(car)) << messages;
        EXPECT_EQ(files("out"), updated);
    }
}

TEST_F(SavedInAnotherDivision, isKnownWhateverTimesACopyOfTheFilesHas) {
    VorEntityFactory::createPropertyFilter()->removeFilter(0); // files may tell when they were written
    save(X::VorMONOLITHIC, true);
    for (const char* part : {"wheel", "cap"}) {
        // Makes the outdated files look newer than car.jt. Whoever went by these times would take
        // them for the current parts.
        const fs::path file = directory / "out/car" / (std::string(part) + ".jt");
        fs::last_write_time(file, fs::last_write_time(file) + std::chrono::hours(1));
    }
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    EXPECT_FALSE(write(read("out/car.jt")));
    // After the refusal car.jt still has the edited wheel in itself.
    EXPECT_TRUE(isEditInFiles());

    VorEntityList* list = nullptr;
    ASSERT_TRUE(importer->getInfoSegmentProps((directory / "out/car/wheel.jt").c_str(), list));
    // Takes hold of the list, which comes back as a bare pointer.
    const VorEntityPtr<VorEntityList> told = list;
    for (int i = 0; i < told->length(); ++i) {
        VorString key, text;
        static_cast<VorProperty*>((*told)[i])->getInternal(key, text);
        EXPECT_FALSE(describe::text(key).starts_with("JT_PROP_SAVE")); // which is the library's own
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
        // Both ways another part gets the name "bolt", and with it the file of the old one: a new
        // part, or the nut under another name.
        if (isNew) {
            car.replaceChild(car.child(0), models::part("bolt", 3));
        } else {
            car.removeChild(car.child(0));
            // The nut has moved up to index 0 by the removal.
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
    // Now car.jt holds everything, while the part files of the first write still lie beside it.
    ASSERT_TRUE(write(read("out/car.jt")));
    const auto root = read("out/car.jt");
    auto& car = static_cast<VorAssembly&>(*root);
    // The name "pin" keeps the two apart on the way: bolt and nut become pin and nut, then pin and
    // bolt, then nut and bolt.
    car.child(0)->setName("pin");
    car.child(1)->setName("bolt");
    car.child(0)->setName("nut");
    ASSERT_TRUE(write(root));
    exporter->setExportOption(X::VorPER_PART);
    exporter->setExportOption(X::VorUPDATE);
    // Both names have files already, but each with the other part. The update has to see that,
    // although the last write came after the renaming.
    ASSERT_TRUE(write(root)) << messages;
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*root));
}

// The file of the car has a copy of the hub, or is the only one that has it.
TEST_F(Update, writesAllFilesThatHoldWhatHasChanged) {
    VorEntityFactory::createPropertyFilter()->removeFilter(0); // so that copies are known
    for (const auto format : {X::VorQX_SHATTER, X::VorMONOLITHIC})
        for (const auto change : {+[](VorPart& hub) { hub.setName("nave"); },
                                  +[](VorPart& hub) {
                                      // The hub stands in the axle itself and in the car only by
                                      // an instance, so its parent is the axle. This change leaves
                                      // the hub as it is and alters what is around it.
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
            // The model is changed in memory after its first write, with no import between.
            change(*hub);
            exporter->setExportOption(X::VorUPDATE);
            ASSERT_TRUE(write(car));
            exporter->setExportOption(X::VorALL);
            // A full export of the same model shows what the update should have led to.
            ASSERT_TRUE(write(car, "whole"));
            EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*read("whole/car.jt")));
        }
}

TEST_F(Update, writesANodeWhereItStandsNow) {
    using Change = void (*)(VorAssembly& car, VorAssembly& left, VorAssembly& right);
    // The bolt is a child of left, and right has an instance of it. The first change moves the
    // bolt itself next to that instance. The second takes left away, after which the bolt is in
    // the car only by way of right.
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
            // Serves the comparison and also the next round, whose first write has to be a full
            // one.
            exporter->setExportOption(X::VorALL);
            ASSERT_TRUE(write(root, "whole"));
            EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*read("whole/car.jt")));
        }
}

// Only the parts are written, and then only the assemblies.
TEST_F(AssembliesAlone, leadToNoPartInTheFileOfAnAssembly) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    ASSERT_TRUE(write(models::assembly("car", {models::assembly("seat", {models::part("rail")})})));
    const auto root = read("out/car.jt");
    auto& car = static_cast<VorAssembly&>(*root);
    exporter->setExportOption(X::VorPARTS_ONLY);
    ASSERT_TRUE(write(root));
    // A part takes the name of an assembly that has had a file since the first write.
    car.replaceChild(car.child(0), models::part("seat", 7));
    ASSERT_TRUE(write(root));
    exporter->setExportOption(X::VorASSEMBLY_ONLY);
    // The car has to lead to the new part now, and not to the assembly that had its name before.
    ASSERT_TRUE(write(root)) << messages;
    EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*root));
}

} // namespace
