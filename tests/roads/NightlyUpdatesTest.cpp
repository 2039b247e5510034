/*
 * Saves small products, given as texts such as "car(bolt 1, nut 1)", several times into one
 * directory, then checks what a reader sees there and which files a save has touched. The fixture
 * turns on update mode. A typical test picks a file layout, fills the directory on a first night,
 * saves again over it and compares the product read back with the text. Exporter, directory and
 * messages are shared through the fixture, so an option set in one round carries over into the
 * next, and independent cases have the output directory removed between them.
 */
#include "Road.h"
#include "Sketch.h"

// A translator builds a product anew each night, and writes only the files that have changed. Some parts
// differ from others in nothing but their place.

namespace {

using X = VorCADExporter;

class NightlyUpdates : public RoadTest {
  protected:
    // GoogleTest makes a new fixture for each test, so update mode is on again even after a test
    // that has set other options.
    NightlyUpdates() { exporter->setExportOption(X::VorUPDATE); }

    void save(const char* text, const std::string& below = "out") {
        SCOPED_TRACE(text);
        // A failed save is reported with its messages but doesn't end the test, so the checks
        // after it still run.
        EXPECT_TRUE(write(sketch::built(text), below)) << messages;
    }
    std::string shown(const std::string& file = "out/car.jt") {
        const auto root = read(file);
        // A file that can't be read gives the messages in place of a text, so the caller's
        // comparison fails and shows the reason.
        return root ? sketch::shown(*root) : messages;
    }
    /// The names of the files that a save writes
    std::set<std::string> writtenBy(const std::function<void()>& save) {
        // Folders are stripped from the keys, so a test can expect "bolt.jt" wherever the layout
        // puts that file.
        const auto times = [this] {
            std::map<std::string, fs::file_time_type> found;
            for (const std::string& name : fileNames(""))
                found[fs::path(name).filename()] = fs::last_write_time(directory / name);
            return found;
        };
        // The first snapshot has to be taken before the save runs, as the result is nothing but
        // the difference between the two.
        const auto before = times();
        save();
        std::set<std::string> written;
        // A name counts if it is new or its time has changed. A file that the save deletes is
        // missing from the second snapshot and isn't reported.
        for (const auto& [name, time] : times())
            if (!before.contains(name) || before.at(name) != time) written.insert(name);
        return written;
    }
    using Names = std::set<std::string>;
};

TEST_F(NightlyUpdates, showEachPartInItsPlace) {
    // Each row is a run of nights in one directory, and each text is both what is saved and what
    // must be read back. In the first row the axle goes away with bracket 1, and the body must
    // still show bracket 2, not its namesake. In the row with four nights the plate is absent for
    // two of them and returns as plate 2, so a file left from the first night must not be taken
    // for it.
    const std::vector<const char*> products[] = {
        {"car(axle(bracket 1), body(bracket 2))", "car(body(bracket 2))"},
        {"car(body(bracket 2))", "car(axle(bracket 1), body(bracket 2))"},
        {"car(axle(bracket 1), body(bracket 2))", "car(axle(bracket 2), body(bracket 1))"},
        {"car(axle(bracket 1, nut 1), body(bracket 2))", "car(axle(nut 1), body(bracket 2, bracket 1))"},
        {"car(axle(bracket 1, bracket 2))", "car(axle(bracket 2))"},
        {"car(axle(bracket 2))", "car(axle(bracket 1, bracket 2))"},
        {"car(axle(bracket 1, bracket 2))", "car(axle(bracket 2, bracket 1))"},
        {"car(left(hub(bolt 1)), right(hub(bolt 2)))", "car(right(hub(bolt 2)))"},
        {"car(axle(bolt 1, nut 1), body(pin 1))", "car(axle(nut 1), body(pin 1, bolt 1))"},
        {"car(axle(bolt 1, nut 1), body(pin 1))", "car(axle(nut 1), body(pin 1, bolt 2))"},
        {"car(plate 1, nut 1)", "car(nut 1)", "car(nut 1)", "car(plate 2, nut 1)"},
        {"car(bracket:1 1, bracket:2 2)", "car(bracket:2 2)", "car(bracket:1 1, bracket:2 2)"},
        {"car(bracket:1 1, bracket:2 2)", "car(bracket:1 2, bracket:2 1)"},
        {"car(bracket:1 1)", "car(bracket:2 2)"},
        {"car(hub:1(bracket:1 1), hub:2(bracket:1 2))", "car(hub:2(bracket:1 2))", "car(hub:1(bracket:1 1))"},
        {"car(hub:1(bracket 1), hub:2(bracket 2))", "car(hub:1(bracket 2), hub:2(bracket 1))"},
    };
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER})
        for (const auto& nights : products) {
            exporter->setExportOption(format);
            for (const char* night : nights) {
                save(night);
                EXPECT_EQ(shown(), night) << format;
            }
            // Without this the next row would start on the files of this one, and its first night
            // would already be an update.
            fs::remove_all(directory / "out");
        }
}

// At the same version, in the same assembly
TEST_F(NightlyUpdates, tellPartsApartByTheirIds) {
    using H = VorHierarchy;
    // Each way puts the id in another spot: the part's own number, a PDM or CAD reference id on
    // the part, or a CAD reference id on its place. setId takes a number, hence the atoi.
    const std::pair<const char*, std::function<void(VorPart&, VorInstance&, const char*)>> ways[] = {
        {"own", [](VorPart& part, VorInstance&, const char* id) { part.setId(std::atoi(id)); }},
        {"PDM",
         [](VorPart& part, VorInstance&, const char* id) { part.setReferenceId(H::VorITEM_REFID_PDM, id); }},
        {"CAD",
         [](VorPart& part, VorInstance&, const char* id) { part.setReferenceId(H::VorITEM_REFID_CAD, id); }},
        {"place", [](VorPart&, VorInstance& place,
                     const char* id) { place.setReferenceId(H::VorINST_REFID_CAD, id); }},
    };
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER})
        for (const auto& [name, give] : ways) {
            exporter->setExportOption(format);
            for (const int edition : {1, 2}) {
                const auto ring = sketch::part("O-ring", edition);
                const auto place = models::placed(ring, 1, 0, 0);
                // Name, assembly and position stay the same over both rounds while the id goes
                // from 111 to 222, so the second save must not keep O-ring 1.
                give(*ring, *place, edition == 1 ? "111" : "222");
                ASSERT_TRUE(write(models::assembly("car", {place}))) << messages;
                EXPECT_EQ(shown(), "car(O-ring " + std::to_string(edition) + ")") << name;
            }
            fs::remove_all(directory / "out");
        }
}

TEST_F(NightlyUpdates, showWhatIsNewAtPlacesAndAssemblies) {
    // These changes touch only the assembly or the place of the bolt. The parts stay as they were,
    // so an update that looked at parts alone would miss them.
    const std::pair<const char*, std::function<void(VorAssembly & axle, VorInstance & place)>> changes[] = {
        {"moved",
         [](VorAssembly&, VorInstance& place) {
             VorTransform* const transform = VorEntityFactory::createTransform();
             transform->translate(9., 0., 0.);
             place.setTransform(transform);
         }},
        {"property",
         [](VorAssembly& axle, VorInstance&) { axle.addProp(VorEntityFactory::createProperty("Load", 7)); }},
        {"colour", [](VorAssembly& axle,
                      VorInstance&) { axle.setMaterial(models::material(0.5F, VorAttrib::VorSHARED)); }},
        {"note",
         [](VorAssembly& axle, VorInstance&) { VorEntityFactory::createPMI(VorEntity::VorPMINOTE, &axle); }},
    };
    const VorEntityPtr<VorConfig> standard = VorEntityFactory::createConfig();
    // Applied once before the loops, so that the layout of a round is set on top of the
    // configuration.
    standard->apply(exporter);
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER, X::VorMONOLITHIC})
        for (const auto& [name, change] : changes) {
            exporter->setExportOption(format);
            // Builds the product from new objects at each call, so the second night shares nothing
            // in memory with the first.
            const auto build = [&](const char* below, bool isChanged) {
                const auto place = models::placed(sketch::part("bolt", 1), 1, 0, 0);
                const auto axle = models::assembly("axle", {place, sketch::part("nut", 1)});
                if (isChanged) change(*axle, *place);
                EXPECT_TRUE(write(models::assembly("car", {axle}), below)) << messages;
            };
            build("out", false);
            build("out", true);
            // The changed product also goes into an empty directory. This gives the yardstick: an
            // update over old files must read the same as an export that had none.
            build("whole", true);
            EXPECT_EQ(describe::node(*read("out/car.jt")), describe::node(*read("whole/car.jt"))) << name;
            for (const char* below : {"out", "whole"}) fs::remove_all(directory / below);
        }
}

TEST_F(NightlyUpdates, writeOneOfTwoNamesakesThatGetsAHigherVersion) {
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER}) {
        exporter->setExportOption(format);
        save("car(axle(bracket 1), body(bracket 2))");
        // Built by hand to set the second argument of createPart. The property and the square both
        // carry 3, and the product read back must show bracket 3.
        const VorEntityPtr<VorPart> next = VorEntityFactory::createPart("bracket", 2);
        next->addProp(VorEntityFactory::createProperty("Edition", 3));
        next->addPolyShape(models::square(3), 0);
        ASSERT_TRUE(write(models::assembly("car", {models::assembly("axle", {sketch::part("bracket", 1)}),
                                                   models::assembly("body", {next})})));
        // Only the bracket in the body has changed. The one in the axle has the same name and must
        // still be 1.
        EXPECT_EQ(shown(), "car(axle(bracket 1), body(bracket 3))");
        fs::remove_all(directory / "out");
    }
}

TEST_F(NightlyUpdates, seeANewPartOfAnOldNameInOneProcess) {
    for (const bool isSavedWithout : {true, false})
        for (const bool isFirstSaved : {true, false}) { // else its files come from an earlier process
            const char* text = "car(nut 1, plate 1)";
            if (!isFirstSaved) save(text);
            // This one root is edited and written two or three times, unlike in the other tests,
            // where a night usually builds its product anew.
            const auto root = sketch::built(text);
            auto& car = static_cast<VorAssembly&>(*root);
            ASSERT_TRUE(write(root));
            // Children count from 0, so this removes the plate. The new plate is then appended
            // behind the nut, which keeps the order that the expected text has.
            car.removeChild(1);
            if (isSavedWithout) {
                ASSERT_TRUE(write(root));
            }
            car.addChild(sketch::part("plate", 2));
            ASSERT_TRUE(write(root));
            EXPECT_EQ(shown(), "car(nut 1, plate 2)");
            fs::remove_all(directory / "out");
        }
}

TEST_F(NightlyUpdates, writeAssembliesAndNamesakesAloneWhenAllIsAsItWas) {
    // The sets name what a save may write when nothing has changed. For the last row in the layout
    // by part, the two brackets and the car are written again but nut.jt isn't, because no other
    // part shares its name. A part saved alone, as in "bolt 1", writes nothing.
    const struct {
        const char* product;
        Names perPart, perNode;
    } rows[] = {
        {"car(axle(wheel 1, nut 1), bolt 1)", {"car.jt"}, {"axle.jt", "car.jt"}},
        {"car(axle:1(wheel:1 1, nut:1 1), bolt:1 1)", {"car.jt"}, {"axle.jt", "car.jt"}},
        {"car(bolt 1)", {"car.jt"}, {"car.jt"}},
        {"bolt 1", {}, {}},
        {"car(axle(bracket 1), body(bracket 2), hub(nut 1))",
         {"bracket.jt", "bracket_0.jt", "car.jt"},
         {"axle.jt", "body.jt", "bracket.jt", "bracket_0.jt", "car.jt", "hub.jt"}},
    };
    const VorEntityPtr<VorConfig> standard = VorEntityFactory::createConfig();
    standard->apply(exporter);
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER})
        for (const auto& [product, perPart, perNode] : rows) {
            exporter->setExportOption(format);
            save(product);
            // The first night fills the directory and isn't measured. The third shows that an
            // update leaves files behind that the next update can rely on just as well.
            for (int night = 2; night <= 3; ++night)
                EXPECT_EQ(writtenBy([&] { save(product); }), format == X::VorPER_PART ? perPart : perNode)
                    << product;
            fs::remove_all(directory / "out");
        }
}

TEST_F(NightlyUpdates, leavePartsThatHaveSeveralPlacesOrOnlyInstances) {
    const auto build = [&](bool onlyInstances) {
        const auto wheel = sketch::part("wheel", 1);
        // The wheel has a place here and another in the spare, and the axle has two in the car, so
        // one part is reached by several ways.
        const auto axle = models::assembly("axle", {models::placed(wheel, 1, 0, 0), sketch::part("nut", 1)});
        const auto car =
            models::assembly("car", {models::placed(axle, 1, 0, 0), models::placed(axle, 2, 0, 0)});
        // In this case the axle itself is a child too, beside its two instances.
        if (!onlyInstances) car->addChild(axle);
        car->addChild(models::assembly("spare", {models::placed(wheel, 9, 0, 0)}));
        EXPECT_TRUE(write(car)) << messages;
    };
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER})
        for (const bool onlyInstances : {false, true}) {
            exporter->setExportOption(format);
            build(onlyInstances);
            const Names written = writtenBy([&] { build(onlyInstances); });
            // Only the two parts are checked, since files of assemblies may be written again on an
            // unchanged night.
            EXPECT_FALSE(written.contains("wheel.jt") || written.contains("nut.jt"))
                << format << onlyInstances;
            fs::remove_all(directory / "out");
        }
}

TEST_F(NightlyUpdates, keepProductsInOneDirectoryApartOrWarn) {
    exporter->setExportOption(X::VorFULL_SHATTER);
    for (int night = 1; night <= 3; ++night) {
        save("car(bolt 1)");
        EXPECT_EQ(shown(), "car(bolt 1)");
        save("van(bolt 2)");
        EXPECT_EQ(shown("out/van.jt"), "van(bolt 2)");
        // Saving the van directly after itself must raise no codes, because the files it finds are
        // its own. The car saved before it in the next round finds those of the van.
        save("van(bolt 2)");
        EXPECT_EQ(codes, Codes());
    }
}

// The parts come from other jobs, and the structure only names them.
TEST_F(NightlyUpdates, leavePartsThatAreExportedAlone) {
    for (const auto format : {X::VorPER_PART, X::VorFULL_SHATTER}) {
        exporter->setExportOption(format);
        // The part files must lie where the layout of the product looks for them: in a folder
        // named after the car, or right beside it.
        const std::string place = format == X::VorPER_PART ? "out/car" : "out";
        for (const char* part : {"bolt 1", "nut 1", "pin 1"}) save(part, place);
        for (int night = 1; night <= 2; ++night) {
            // The parts carry 0 here and 1 in their own files. A 1 in the text read back thus
            // proves that the separate file was left as it was.
            save("car(axle(bolt 0), nut 0)");
            EXPECT_EQ(shown(), "car(axle(bolt 1), nut 1)");
        }
        save("car(axle(pin 0), bolt 0, nut 0)"); // one has joined, and one has moved
        EXPECT_EQ(shown(), "car(axle(pin 1), bolt 1, nut 1)");
        fs::remove_all(directory / "out");
    }
}

// Its own file tells its place, too.
TEST_F(NightlyUpdates, placeAPartOnceThatIsExportedAlone) {
    // Adds the upper x of the bounding box to the description, as a place applied twice would show
    // there: the bolt moved by 100 would end up 200 away.
    const auto show = [this](const std::string& file) {
        const auto car = read(file);
        VorPoint *low = nullptr, *high = nullptr;
        double x = 0, y = 0, z = 0;
        if (car->getBBox(low, high)) high->get(x, y, z);
        return describe::node(*car) + "up to " + std::to_string(x);
    };
    const auto bolt = models::part("bolt");
    VorTransform* const place = VorEntityFactory::createTransform();
    place->translate(100., 0., 0.);
    // The transform sits on the part itself, not on an instance, so it can be stored both in the
    // part's file and in the assembly.
    bolt->setTransform(place);
    const auto car = models::assembly("car", {bolt});
    ASSERT_TRUE(write(car, "whole"));
    for (const auto option : {X::VorUPDATE, X::VorASSEMBLY_ONLY}) {
        // The bolt is exported alone with its own option. The option under test must be set after
        // that and before the car is written.
        exporter->setExportOption(X::VorASSEMBLY_AND_PARTS);
        ASSERT_TRUE(write(bolt, "out/car"));
        exporter->setExportOption(option);
        ASSERT_TRUE(write(car)) << messages;
        EXPECT_EQ(show("out/car.jt"), show("whole/car.jt")) << option;
        fs::remove_all(directory / "out");
    }
}

TEST_F(NightlyUpdates, writeAPartAnewWhoseFileWasCutOff) {
    save("car(bolt 1, nut 1)");
    const fs::path bolt = directory / "out/car/bolt.jt";
    const auto size = fs::file_size(bolt);
    // The file keeps its name and most of its content, so finding it there isn't enough to leave
    // it alone.
    fs::resize_file(bolt, size - 100);
    // The nut is whole and must not be written, while the bolt is replaced and the assembly is
    // written in any case.
    EXPECT_EQ(writtenBy([this] { save("car(bolt 1, nut 1)"); }), (Names{"bolt.jt", "car.jt"}));
    EXPECT_EQ(fs::file_size(bolt), size);
    EXPECT_EQ(shown(), "car(bolt 1, nut 1)");
}

// Either job may know ids that the other doesn't.
TEST_F(NightlyUpdates, leaveAPartThatIsExportedAloneUnlessAnIdDiffers) {
    const auto bolt = [](int edition, const char* id) {
        const VorEntityPtr<VorPart> made = sketch::part("bolt", edition);
        // An empty id sets none, which stands for a job that doesn't know it.
        if (*id) made->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, id);
        return made;
    };
    const struct {
        const char *alone, *placed;
        bool stays;
    } rows[] = {{"111", "111", true}, {"111", "", true}, {"", "111", true}, {"111", "222", false}};
    // The separate bolt is edition 1 and the one in the car edition 2, so the number read back
    // tells which file won. Equal ids, or one missing, keep bolt 1; 111 against 222 gives bolt 2.
    for (const auto& [alone, placed, stays] : rows) {
        ASSERT_TRUE(write(bolt(1, alone), "out/car"));
        ASSERT_TRUE(write(models::assembly("car", {bolt(2, placed), sketch::part("nut", 1)})));
        EXPECT_EQ(shown(), stays ? "car(bolt 1, nut 1)" : "car(bolt 2, nut 1)") << alone << placed;
        fs::remove_all(directory / "out");
    }
}

TEST_F(NightlyUpdates, writeAStandardPartOfTwoProductsOnce) {
    exporter->setExportOption(X::VorCUSTOM);
    for (int night = 1; night <= 3; ++night)
        for (const char* text : {"car(bolt 1, nut 1)", "van(bolt 1, nut 1)"}) {
            const auto root = sketch::built(text);
            auto& product = static_cast<VorAssembly&>(*root);
            const std::string name = describe::text(root->name());
            product.setJtFilename((name + ".jt").c_str());
            // Both products point to the same file outside their own names, while the nuts get a
            // file per product.
            product.child(0)->setJtFilename("../common/bolt.jt");
            product.child(1)->setJtFilename((name + "_nut.jt").c_str());
            const Names written = writtenBy([&] { EXPECT_TRUE(write(root)) << messages; });
            // Of the six saves only the very first may write the bolt: the van of the same night
            // already finds it there.
            EXPECT_EQ(written.contains("bolt.jt"), night == 1 && name == "car") << night << name;
            EXPECT_EQ(written.contains(name + "_nut.jt"), night == 1);
        }
}

} // namespace
