/*
 * Exports parts and assemblies through the fixture's exporter, reads the files back and compares
 * them with what the host handed over. Two concerns run through the tests: an export must leave
 * the host's own model usable and unchanged, and repeating it must give the same result. Several
 * tests therefore write twice, into different directories, and compare the files as a whole.
 * Others follow a part that is placed in several files and count how often it is visited, or how
 * many distinct copies come back.
 */
#include <roads/Models.h>
#include <roads/Road.h>

#include <quill/export/_VorCADExporter.h>

#include <cmath>

namespace {

class PartsTest : public RoadTest {
  protected:
    static VorEntityPtr<VorProperty> propertyOf(VorHierarchy& node, const char* key) {
        // A missing property leaves the pointer null, so callers can test the result as a
        // condition.
        VorProperty* found = nullptr;
        node.getProp(key, found);
        return found;
    }
    /// A wavy sheet, so that there is something to simplify.
    static VorEntityPtr<VorPart> sheet(int n) {
        // Each of the n rows is one strip of 2 * (n + 1) points and so 2 * n triangles, which
        // makes 2 * n * n in all: 800 for the 20 used below.
        VorEntityPtr<VorPart> part = VorEntityFactory::createPart("sheet", 1);
        const VorEntityPtr<VorTriStripSet> set =
            VorEntityFactory::createTriStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE);
        for (int row = 0; row < n; ++row) {
            std::vector<float> strip;
            for (int column = 0; column <= n; ++column)
                for (int side : {0, 1}) {
                    const float x = float(column), y = float(row + side);
                    strip.insert(strip.end(), {x, y, std::sin(x) * std::cos(y)});
                }
            set->addPrim(strip.data(), int(strip.size() / 3));
        }
        part->addPolyShape(set, 0);
        return part;
    }
    static int triangles(VorPart& part, int lod) {
        VorShape* shape = nullptr;
        int count = 0;
        for (int i = 0; i < part.numPolyShapes(lod); ++i) {
            part.getPolyShape(shape, lod, i);
            unsigned prims = 0, indices = 0, *starts = nullptr, *all = nullptr;
            shape->getInternal(prims, starts, all, indices);
            // A strip of k points has k - 2 triangles. For the sheet of 20 that is 840 indices
            // less twice 20 strips, or 800. The sum stays right when restripping changes the
            // number of strips.
            count += int(indices) - 2 * int(prims);
            // getInternal hands out both arrays to the caller, who has to release them for each
            // shape.
            VorEntityFactory::deleteMemory(static_cast<void*>(starts));
            VorEntityFactory::deleteMemory(static_cast<void*>(all));
        }
        return count;
    }
};

TEST_F(PartsTest, GetTheLevelsOfDetailThatTheExporterMakes) {
    const auto part = sheet(20);
    exporter->setExportOption(X::VorPART_SIMPLIFY_ON);
    exporter->setExportOption(X::VorRETRISTRIP_ON);
    for (int lod : {1, 2}) {
        VorTessParams* level = nullptr;
        exporter->getLODParams(lod, level);
        const VorEntityPtr<VorTessParams> alive = level;
        level->setParameter(VorTessParams::VorSIMPLIFIER_FRACTION, lod == 1 ? 0.5 : 0.1);
        level->setParameter(VorTessParams::VorTESSELLATION_LOD_LABEL, VorString(lod == 1 ? "medium" : ""));
        // The parameters fetched above are a copy, so the fraction and label count only once they
        // are set again.
        exporter->setLODParams(lod, level);
    }
    ASSERT_TRUE(write(part));
    EXPECT_EQ(codes, Codes());
    EXPECT_EQ(part->numPolyLODs(), 1); // the host's part is as it was
    const auto back = read("out/sheet.jt");
    auto& sheet = static_cast<VorPart&>(*back);
    ASSERT_EQ(sheet.numPolyLODs(), 3);
    EXPECT_EQ(triangles(sheet, 0), 800);
    // The targets are 0.5 and 0.1 of 800 triangles. The coarse level gets the same allowance of
    // 40, although that is half its target.
    EXPECT_NEAR(triangles(sheet, 1), 400, 40);
    EXPECT_NEAR(triangles(sheet, 2), 80, 40);
    EXPECT_TRUE(propertyOf(sheet, "LODLabel1::"));
    EXPECT_FALSE(propertyOf(sheet, "LODLabel0::"));
    EXPECT_TRUE(propertyOf(sheet, "AdvCompressLODLevel::"));
}

TEST_F(PartsTest, AreToldWhenAndHowTheyWereMade) {
    const auto part = models::part("bolt");
    // The second export must replace the properties that the first one left on the part; if it
    // added to them, the count below would exceed 4.
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(write(part));
    int count = 0;
    part->numProps(count);
    EXPECT_EQ(count, 4); // date, compression, precise geometry, PMI: each once
    EXPECT_TRUE(propertyOf(*part, "Translation Date::"));
    EXPECT_TRUE(propertyOf(*part, "JT_PROP_ORIGINATING_BREPTYPE"));
}

// The host's own come back to their places, unless it has changed them since.
TEST_F(PartsTest, KeepNothingOfWhatTheLastExportHasTold) {
    const auto label = [](const char* text) { return VorEntityFactory::createProperty("LODLabel0", text); };
    const auto make = [&] {
        auto part = models::part("bolt");
        // Two of the keys are ones the exporter may write itself, and the third is purely the
        // host's. Comparing whole files then shows a lost value as well as a changed order.
        part->addProp(VorEntityFactory::createProperty("AdvCompressLevel", "high"));
        part->addProp(label("the host's"));
        part->addProp(VorEntityFactory::createProperty("Maker", "somebody"));
        return part;
    };
    const auto writeOtherwise = [&](VorPart& part) {
        // The other settings go to a fresh exporter that takes the fixture's place for one export.
        // The original is put back afterwards, so the final export has the same settings in both
        // directories.
        const VorEntityPtr<VorCADExporter> before =
            std::exchange(exporter, VorEntityFactory::createCADExporter());
        VorTessParams* level = nullptr;
        exporter->getLODParams(0, level);
        const VorEntityPtr<VorTessParams> alive = level;
        level->setParameter(VorTessParams::VorTESSELLATION_LOD_LABEL, VorString("fine"));
        exporter->setLODParams(0, level);
        exporter->setAdvancedCompressionLevel(0.5f);
        EXPECT_TRUE(write(&part, "otherwise"));
        exporter = before;
    };
    for (const bool isChanged : {false, true}) {
        const auto change = [&](VorPart& part) {
            if (!isChanged) return;
            // The label was created as LODLabel0 but is found under the key with two colons
            // appended.
            part.deleteProp("LODLabel0::");
            part.addProp(label("new"));
        };
        // Both directories get an equal, newly made part. The one for the second has been through
        // a different export first, with another label and compression, and no trace of that may
        // show. In the second round the host replaces its label in between, and the new one must
        // win over the one put back.
        for (const char* directory : {"once", "again"}) {
            const auto part = make();
            if (directory == std::string("again")) writeOtherwise(*part);
            change(*part);
            ASSERT_TRUE(write(part, directory));
        }
        EXPECT_TRUE(files("again") == files("once")) << isChanged;
    }
}

TEST_F(PartsTest, HaveConfiguredPropertiesOnlyInTheFile) {
    const auto car = models::car();
    auto* body = static_cast<VorPart*>(car->child(2));
    body->addProp(VorEntityFactory::createProperty("Maker", "the host"));
    const VorEntityPtr<VorEntityList> list = VorEntityFactory::createEntityList();
    list->append(VorEntityFactory::createProperty("Maker", "the configuration"));
    static_cast<_VorCADExporter&>(*exporter).cpPrtConfigPropList(quill::items(*list));
    // The description is taken before the export, so the comparison shows that the configured
    // value was removed from the host's part again.
    const std::string before = describe::node(*car);
    ASSERT_TRUE(write(car));
    EXPECT_EQ(describe::node(*car), before);
    const auto back = read("out/car.jt");
    // The configured property takes the place of the host's with the same key; the file doesn't
    // hold both.
    EXPECT_EQ(describe::properties(*static_cast<VorAssembly&>(*back).child(2)),
              " Maker/0='the configuration'");
}

// A part in two files is gone through for each of them, or once when memory is no concern.
TEST_F(PartsTest, StandInAllFilesThatPlaceThem) {
    const auto wheel = models::part("wheel");
    const VorEntityPtr<VorLineStripSet> edge = // of a style that only newer files know
        VorEntityFactory::createLineStripSet(VorShape::VorNONE, VorShape::VorNONE, VorShape::VorNONE);
    float line[] = {0, 0, 0, 1, 2, 3};
    edge->addPrim(line, 2);
    edge->setDrawStyle(VorLineStripSet::VorUNDULATING, 1);
    wheel->addPolyShape(edge, 0);
    // The wheel is placed four times, but in just two files, front.jt and rear.jt. The expected
    // calls follow the files, not the placements.
    const auto front = models::assembly("front", {wheel, models::placed(wheel, 1, 0, 0)});
    const auto rear =
        models::assembly("rear", {models::placed(wheel, 2, 0, 0), models::placed(wheel, 3, 0, 0)});
    const auto car = models::assembly("car", {front, rear});
    exporter->setExportOption(X::VorQX_SHATTER);
    // The callback is a plain function pointer, so its lambda can't capture and the counter has to
    // be static. It is reset before each export.
    static int calls;
    exporter->setPartExportPreCallback(
        [](X*, VorPart*, int, int) { return ++calls, X::VorRESPONSE_CONTINUE; });
    for (int once : {0, 1}) {
        VorEnvironment::setOption(VorEnvironment::VorUSE_ALT_EXPORT, once);
        const std::string below = once ? "once" : "each";
        // The second pass writes the same car again and must visit the wheel as often as the
        // first; nothing remembered from an earlier export may save or add a visit.
        for (int again : {0, 1}) {
            calls = 0;
            ASSERT_TRUE(write(car, below)) << again;
            EXPECT_EQ(calls, once ? 1 : 2) << again;
        }
        EXPECT_EQ(fileNames(below), (std::vector<std::string>{"car.jt", "front.jt", "rear.jt"}));
        const auto alone = read(below + "/rear.jt");
        ASSERT_TRUE(alone);
        auto* first = static_cast<VorPart*>(static_cast<VorAssembly&>(*alone).child(0));
        ASSERT_TRUE(first->isOfType(VorEntity::VorPART));
        // One shape is the wheel's own and the other is the added edge, so rear.jt is complete
        // when read alone.
        EXPECT_EQ(first->numPolyShapes(0), 2);
        int major = 0, minor = 0;
        importer->getJtFileVersion((directory / below / "rear.jt").c_str(), major, minor);
        // Major 10 and minor 6 make 106, the version that the edge's draw style calls for.
        EXPECT_EQ(major * 10 + minor, 106);
    }
    EXPECT_TRUE(files("once") == files("each"));
}

// Neither node has a file of its own, so both files hold it.
TEST_F(PartsTest, AreOneAgainWhateverFilesPlaceThem) {
    VorEntityFactory::createPropertyFilter()->removeFilter(
        0); // the copies are told by the time of the export
    const auto wheel = models::part("wheel");
    // The wheel is reached through the axle in both files and also directly in each, so reading
    // has to match copies at different depths.
    const auto axle = models::assembly("axle", {wheel, models::placed(wheel, 1, 0, 0)});
    const auto front = models::assembly("front", {models::placed(wheel, 2, 0, 0), axle});
    const auto rear =
        models::assembly("rear", {models::placed(axle, 3, 0, 0), models::placed(wheel, 4, 0, 0)});
    VorEntityPtr<VorHierarchy> car = models::assembly("car", {rear, front}).get();
    // These three nodes get files of their own; wheel and axle don't, and are therefore written
    // into both front.jt and rear.jt.
    for (VorHierarchy* node : {static_cast<VorHierarchy*>(car), static_cast<VorHierarchy*>(front),
                               static_cast<VorHierarchy*>(rear)})
        node->setJtFilename(node->name() + ".jt");
    const auto countParts = [&] {
        // Instances are followed to their original and parts are collected by address, so a wheel
        // placed many times counts once, while equal wheels read as separate objects count
        // separately.
        std::set<const VorHierarchy*> parts;
        const std::function<void(VorHierarchy&)> visit = [&](VorHierarchy& node) {
            if (node.isOfType(VorEntity::VorINSTANCE))
                return visit(*static_cast<VorInstance&>(node).original());
            if (node.isOfType(VorEntity::VorPART)) parts.insert(&node);
            for (int i = 0;
                 node.isOfType(VorEntity::VorASSEMBLY) && i < static_cast<VorAssembly&>(node).numChildren();
                 ++i)
                visit(*static_cast<VorAssembly&>(node).child(i));
        };
        visit(*car);
        return parts.size();
    };
    // Each round exports what the previous one read, so the wheel must stay a single part through
    // repeated reading and writing and through a change of format.
    for (const X::Options format : {X::VorCUSTOM, X::VorQX_SHATTER, X::VorCUSTOM}) {
        exporter->setExportOption(format);
        ASSERT_TRUE(write(car));
        car = read("out/car.jt");
        ASSERT_TRUE(car);
        EXPECT_EQ(codes, Codes{}) << messages;
        EXPECT_EQ(countParts(), 1u) << format;
    }
    // Child 0 is the rear assembly. It is exported alone and its file put beside the older
    // front.jt, so the two files now come from different exports and their wheels must not be
    // merged.
    ASSERT_TRUE(write(static_cast<VorAssembly&>(*car).child(0), "later"));
    fs::copy(directory / "later/rear.jt", directory / "out/rear.jt", fs::copy_options::overwrite_existing);
    car = read("out/car.jt");
    EXPECT_EQ(countParts(), 2u) << "another export may hold another wheel";
}

TEST_F(PartsTest, KeepWhatAnotherFileBroughtThem) {
    ASSERT_TRUE(write(models::part("bolt")));
    ASSERT_TRUE(write(models::car(), "car"));
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("copy", 1);
    // The part and the assembly get their content from files written earlier, not from the host,
    // and both are then written into one new file.
    ASSERT_TRUE(part->loadPart((directory / "out/bolt.jt").c_str()));
    const VorEntityPtr<VorAssembly> assembly = VorEntityFactory::createAssembly("all", 1);
    ASSERT_TRUE(assembly->loadAssembly((directory / "car/car.jt").c_str()));
    const auto both = models::assembly("both", {part, assembly});
    exporter->setExportOption(X::VorMONOLITHIC);
    // The second pass shows that the first export hasn't used up the loaded content: both files
    // must hold the bolt's shape and the car's three children, and be equal.
    for (const char* below : {"first", "again"}) {
        ASSERT_TRUE(write(both, below));
        const auto back = read(std::string(below) + "/both.jt");
        auto& root = static_cast<VorAssembly&>(*back);
        ASSERT_EQ(root.numChildren(), 2);
        EXPECT_EQ(static_cast<VorPart*>(root.child(0))->numPolyShapes(0), 1);
        EXPECT_EQ(static_cast<VorAssembly*>(root.child(1))->numChildren(), 3);
    }
    EXPECT_TRUE(files("again") == files("first"));
}

} // namespace
