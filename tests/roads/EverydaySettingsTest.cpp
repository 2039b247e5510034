/*
 * Applies settings files to exporters, writes small models, and checks in the files read back
 * which properties, editions and triangle counts arrived. The fixture turns text into a
 * configuration, marks parts with an edition number to tell old contents from new, and counts
 * triangles per level of detail. Importer and exporter are members that tests and helpers replace,
 * so options set on one are gone once another takes its place. Saves compare their fault codes
 * with an exact list, and the files of earlier saves in the same folder are part of what is
 * tested.
 */
#include "Models.h"
#include "Road.h"
#include "content/Brep.h"

#include <Surfaces.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>

#include <fstream>

// What hosts do every day with settings files and levels of detail. Each step is a session of its own.

namespace {

class EverydaySettings : public RoadTest {
  protected:
    using F = VorEntityFactory;

    /// Those of a file; where it says nothing, those of the exporter, if one is given
    VorEntityPtr<VorConfig> settings(const std::string& text, VorCADExporter* before = nullptr) const {
        // One file serves all calls, written over each time; a configuration has to be loaded
        // before the next text is written.
        const std::string path = directory / "settings.txt";
        // The stream is a temporary that closes at the end of this statement, so the text is
        // complete on disk before it is loaded.
        std::ofstream(path) << "version \"OrmTranslator\" 1.0.1 \"OrmTranslator\"\n" << text;
        VorEntityPtr<VorConfig> config = F::createConfig();
        // The exporter's values come first, so that the file's can go over them.
        if (before) config->load(before);
        EXPECT_EQ(config->load(path.c_str()), 1);
        return config;
    }
    static VorEntityPtr<VorPart> part(const char* name, int edition) {
        const auto made = models::part(name);
        made->addProp(F::createProperty("Edition", edition));
        return made;
    }
    // Removes the old value first, so the node has a single edition. Lookups need the key with
    // "::" behind it, though it is created without.
    static void setEdition(VorHierarchy& node, int edition) {
        node.deleteProp("Edition::");
        node.addProp(F::createProperty("Edition", edition));
    }
    // Gives -1 for a node without the property, which no test uses as an edition.
    static int editionOf(VorHierarchy& node) {
        VorProperty* property = nullptr;
        VorString key;
        int edition = -1;
        if (node.getProp("Edition::", property)) property->getInternal(key, edition);
        return edition;
    }
    // The caller must keep the assembly alive as long as it uses the reference, and the node must
    // really be an assembly.
    static VorHierarchy& child(VorHierarchy& assembly, int index) {
        return *static_cast<VorAssembly&>(assembly).child(index);
    }
    // One sum per level, finest first; a level without shapes counts as 0 and still takes its
    // place.
    static std::vector<int> triangles(VorHierarchy& part) {
        std::vector<int> counts;
        auto& levels = static_cast<VorPart&>(part);
        for (int level = 0; level < levels.numPolyLODs(); ++level) {
            counts.push_back(0);
            for (int i = 0; i < levels.numPolyShapes(level); ++i) {
                VorShape* shape = nullptr;
                levels.getPolyShape(shape, level, i);
                counts.back() += _VorShape::cast(shape)->getJtShape()->numTriangles();
            }
        }
        return counts;
    }
    /// Which of these properties the first part of "car" has in its file
    std::string shown(std::initializer_list<const char*> known) {
        // Keys come in the order asked for, not that of the file, each followed by a space, as in
        // "Mass For ".
        std::string keys;
        const auto car = read("out/car.jt");
        VorProperty* property = nullptr;
        for (const char* key : known)
            if (child(*car, 0).getProp(VorString(key) + "::", property)) keys += std::string(key) + " ";
        return keys;
    }
    /// The triangles in all levels of the two parts of "car"
    std::array<std::vector<int>, 2> levels() {
        // Leaves this importer in the fixture, so later reads of the test load all levels as well
        // unless it sets another.
        importer = F::createCADImporter();
        importer->setShapeLoadOption(I::VorALL_LODS, 0);
        importer->setBrepLoadOption(I::VorBREP_AND_TESS);
        const auto car = read("out/car.jt");
        return {triangles(child(*car, 0)), triangles(child(*car, 1))};
    }
    void save(VorHierarchy& root, const Codes& expected = {}) {
        EXPECT_TRUE(write(&root)) << messages;
        EXPECT_EQ(codes, expected) << messages;
    }
};

// An assembly with one part is stored as a single file that reads back as a part. Saving that part
// must keep to this file, also after the assembly had two parts for a while.
TEST_F(EverydaySettings, keepAnAssemblyOfOnePartInItsFile) {
    VorEntityPtr<VorConfig>(F::createConfig())->apply(exporter);
    const auto edit = [&](const char* file, int edition, const Codes& expected = {}) {
        const auto back = read(std::string("out/") + file);
        // The assertion leaves only this lambda; the test itself goes on.
        ASSERT_TRUE(back && back->isOfType(VorEntity::VorPART));
        setEdition(*back, edition);
        save(*back, expected);
    };
    using Names = std::vector<std::string>;
    int edition = 1;
    save(*models::assembly("cover", {part("plate", edition)}));
    // Saves editions 2, 3 and 4 and ends with 5, which the two parts below then get.
    while (++edition < 5) {
        edit("cover.jt", edition);
        EXPECT_EQ(editionOf(*read("out/cover.jt")), edition);
        EXPECT_EQ(fileNames(), Names{"cover.jt"});
    }
    save(*models::assembly("cover", {part("plate", edition), part("lid", edition)}));
    const auto both = read("out/cover.jt");
    for (const int i : {0, 1}) EXPECT_EQ(editionOf(child(*both, i)), edition);
    // Back to one part, now with edition 6; the edit after it makes 7 and may add no file.
    save(*models::assembly("cover", {part("plate", ++edition)}));
    EXPECT_EQ(editionOf(*read("out/cover.jt")), edition);
    const Names before = fileNames();
    edit("cover.jt", ++edition);
    EXPECT_EQ(editionOf(*read("out/cover.jt")), edition);
    EXPECT_EQ(fileNames(), before);

    // Whoever renames one of them, or the part, wants another.
    fs::copy(directory / "out/cover.jt", directory / "out/delivery.jt");
    // Taken after the copy, so that the bytes of delivery.jt are compared, too.
    const Files originals = files();
    edit("delivery.jt", 10);
    const auto renamed = read("out/cover.jt");
    renamed->setName("cover_light");
    save(*renamed);
    const Files now = files();
    // The edited delivery and the renamed cover together add two files, and all earlier ones keep
    // their bytes.
    EXPECT_EQ(now.size(), originals.size() + 2);
    for (const auto& [name, bytes] : originals) EXPECT_EQ(now.at(name) == bytes, true) << name;
}

TEST_F(EverydaySettings, holdForTheirOwnProductAlone) {
    const std::string supplier = "Filter {\n\tMetadataKey = \"Cost\"\n}\n"
                                 "Metadata {\n\tAddToParts = \"For\"\n\tAddToParts = \"supplier\"\n}\n",
                      house = "OrmTranslator {\n\tnumLODs = 3\n}\n",
                      partner = "Filter {\n\tMetadataFilter = \"INCLUDE\"\n\tMetadataKey = \"For\"\n}\n"
                                "Metadata {\n\tAddToAllNodes = \"For\"\n\tAddToAllNodes = \"partner\"\n}\n";
    // The supplier's file drops Cost and adds For to parts, the house's changes no properties, and
    // the partner's lets only For through.
    const struct {
        std::string text, shown;
    } rows[] = {{supplier, "Mass For "}, {house, "Cost Mass "}, {partner, "For "}};
    const auto bolt = part("bolt", 1);
    for (const char* key : {"Cost", "Mass"}) bolt->addProp(F::createProperty(key, 5));
    const auto car = models::assembly("car", {bolt, part("nut", 1)});
    const auto shown = [&] { return EverydaySettings::shown({"Cost", "Mass", "For"}); };
    std::vector<VorEntityPtr<VorConfig>> configs;
    for (const auto& row : rows) configs.push_back(settings(row.text));
    // With one exporter for all, the settings applied last must hold entirely; with one each, none
    // may pass to another, in whatever order they were applied.
    for (const bool isOneExporter : {true, false})
        for (const std::vector<int>& order :
             {std::vector{0, 1, 2}, std::vector{2, 1, 0}, std::vector{1, 0, 2}}) {
            std::map<int, VorEntityPtr<VorCADExporter>> exporters;
            for (const int i : order) {
                exporters[i] = isOneExporter ? exporter.get() : F::createCADExporter();
                configs[std::size_t(i)]->apply(exporters[i]);
            }
            // Ends with the first again, to see whether the others have left something behind.
            for (const int i : {0, 1, 2, 0}) {
                exporter = exporters[i];
                // Separate exporters got their settings above and must still have them now.
                if (isOneExporter) configs[std::size_t(i)]->apply(exporter);
                exporter->setExportOption(X::VorALL);
                save(*car);
                EXPECT_EQ(shown(), rows[i].shown) << i;
            }
        }

    // One more setting leaves the others as they are. What was left out isn't all that is written then.
    for (const int more : {1, 2}) {
        exporter = F::createCADExporter();
        configs[0]->apply(exporter);
        // Loads the second file on top of what the exporter already has. With the house's, Cost
        // stays out and For stays in; with the partner's, only For is left.
        settings(rows[more].text, exporter)->apply(exporter);
        exporter->setExportOption(X::VorALL);
        save(*car);
        EXPECT_EQ(shown(), more == 1 ? "Mass For " : "For ");
    }

    // Those that a callback applies stay with its exporter.
    static VorConfig* another;
    // The callback can't capture, as it becomes a plain function pointer, so it reaches the
    // configuration through a static. The vector above keeps that alive.
    another = configs[2];
    exporter->setJtFileWriteCallback([](X* running, VorEntityList*) { return another->apply(running); });
    save(*car);
    // A new exporter has neither the callback nor its settings, so Cost and Mass are written and
    // For isn't added.
    exporter = F::createCADExporter();
    save(*car);
    EXPECT_EQ(shown(), "Cost Mass ");
}

// One host, and a file and an exporter for each customer
TEST_F(EverydaySettings, letNothingGoThatTheHostOrTheFileKeepsBack) {
    const std::string onlyWeight = "MetadataFilter = \"INCLUDE\"\n\tMetadataKey = \"Weight\"";
    // The host's key and direction meet a filter from the file. Keys left out on either side add
    // up: Cost and Size leave Weight. Two inclusions add up as well: Weight and Size are both
    // written. If the host includes Weight and the file excludes it, nothing remains. A filter
    // line that can't be read gives an error and holds nothing back.
    const struct {
        const char* hostsKey;
        bool hostExcludes;
        std::string filter, shown, error;
    } rows[] = {
        {"", true, onlyWeight, "Weight "},
        {"", true, "MetadataKey = \"Cost\"", "Size Weight "},
        {"Cost", true, onlyWeight, "Weight "},
        {"Cost", true, "MetadataKey = \"Size\"", "Weight "},
        {"Weight", false, "", "Weight "},
        {"Weight", false, "MetadataKey = \"Cost\"", "Weight "},
        {"Weight", false, "MetadataKey = \"Weight\"", ""},
        {"Weight", false, "MetadataFilter = \"INCLUDE\"\n\tMetadataKey = \"Size\"", "Size Weight "},
        {"", true, "MetadataKey = \"Cost::\"", "Size Weight "},
        {"", true, "MetadataFilter = INCLUDE", "Cost Size Weight ",
         "VorConfigMetadataFilterData: INCLUDE is not a correct MetadataFilter option."},
        {"", true, "MetadataKey = \"Cost\", \"Weight\"", "Cost Size Weight ",
         "VorConfigMetadataKeyData::read takes all of this for one key: \"Cost\", \"Weight\""},
    };
    const auto bolt = part("bolt", 1);
    for (const char* key : {"Cost", "Size", "Weight"}) bolt->addProp(F::createProperty(key, 5));
    const auto car = models::assembly("car", {bolt, part("nut", 1)});
    VorPropertyFilter& host = *F::createPropertyFilter();
    // The rows count on a filter without keys, and each row removes its own at the end.
    host.removeFilter(0);
    for (const auto& row : rows) {
        // A row with an empty key gives the host no filter of its own.
        if (*row.hostsKey) host.addFilter(row.hostsKey);
        host.setFilterDirection(row.hostExcludes);
        exporter = F::createCADExporter();
        // Has to exist before the settings are loaded, so that it hears errors from loading as
        // well as from applying.
        const Messages errors(VorInfo::VorERROR);
        settings("Filter {\n\t" + row.filter + "\n}\n", exporter)->apply(exporter);
        exporter->setExportOption(X::VorALL);
        save(*car);
        EXPECT_EQ(shown({"Cost", "Size", "Weight"}), row.shown) << row.filter;
        EXPECT_EQ(errors.text(), row.error.empty() ? "" : "ERROR: " + row.error + "\n");
        // The file's keys must not find their way into the host's own filter.
        EXPECT_EQ(host.numFilters(), *row.hostsKey ? 1 : 0);
        host.removeFilter(0);
    }
}

// What a host adds by itself goes into the finest level. The others show it too, whatever was read before.
TEST_F(EverydaySettings, showAnAddedMeshFromAfar) {
    const auto plate = models::part("plate"), block = VorEntityPtr(F::createPart("block", 1));
    // Gives the plate its coarser levels by hand, while the block has just a body.
    for (const int level : {1, 2}) plate->addPolyShape(models::square(float(level)), level);
    content::addBrep(*block);
    const auto car = models::assembly("car", {plate, block});
    for (const auto files : {I::VorLOAD_ALL, I::VorLOAD_FIRST}) {
        // In the second round this writes the car without the added squares again, so the counts
        // start afresh.
        save(*car);
        const auto before = levels();
        // Replaces the importer that levels() left, which would load all levels of detail.
        importer = F::createCADImporter();
        importer->setFileImportOption(files);
        const auto half = read("out/car.jt");
        for (const int i : {0, 1}) static_cast<VorPart&>(child(*half, i)).addPolyShape(models::square(9), 0);
        save(*half);
        const auto after = levels();
        for (const std::size_t i : {0, 1}) {
            std::vector<int> expected = before[i];
            ASSERT_EQ(expected.size(), 3U);
            // A square has two triangles. It is added to level 0 alone, yet each of the three
            // levels must grow by 2.
            for (int& count : expected) count += 2;
            EXPECT_EQ(after[i], expected) << i << " " << files;
        }
    }
}

TEST_F(EverydaySettings, leaveWhatWasNotReadToItsFileWhateverFiltersSay) {
    {
        // The braces let go of the model before it is read, so what follows has to come from the
        // files.
        const auto pin = part("pin", 1), nut = part("nut", 1);
        const auto car = models::assembly("car", {pin, nut, models::placed(nut, 1, 0, 0)});
        VorLayerManager& layers = *F::getLayerManager();
        layers.createLayer(1)->add(pin);
        layers.createLayer(2)->add(nut);
        layers.createLayerFilter(car, "pins")->add(layers.createLayer(1));
        save(*car);
    }
    const std::string before = describe::node(*read("out/car.jt"));
    // Only the layer of the pin passes this filter, so the nuts are missing from the car that is
    // edited and saved.
    importer->setLayerFilterOption("pins");
    importer->setFileImportOption(I::VorLOAD_FIRST);
    {
        const auto car = read("out/car.jt");
        setEdition(child(*car, 0), 2);
        save(*car);
        // Sets the edition back to 1, so that the whole description can be compared with the one
        // from before.
        setEdition(child(*car, 0), 1);
        save(*car);
    }
    // Both options are undone before the check, which would otherwise not see the nuts.
    importer->setLayerFilterOption("");
    importer->setFileImportOption(I::VorLOAD_ALL);
    EXPECT_EQ(describe::node(*read("out/car.jt")), before);
}

// Meshes whose triangles belong to face groups of the same numbers stay apart.
TEST_F(EverydaySettings, tellOnceWhatBefallsAllParts) {
    exporter->setExportOption(X::VorJT_VERSION_106);
    const auto car = models::assembly("car", {part("bolt", 1), part("nut", 1), part("pin", 1)});
    // The three parts run into the same fault, which must give one code and one message: the first
    // in full, the other two as a number.
    for (const int i : {0, 1, 2}) static_cast<VorPart&>(*car->child(i)).addPolyShape(models::square(2), 0);
    save(*car, {VorFault::VorPFGA_CONVERSION_FAULT});
    EXPECT_EQ(messages,
              "Unable to consolidate shapes into PFGA form due to non-unique TessGrpId. The same goes "
              "for 2 more.\n");
}

TEST_F(EverydaySettings, keepTheLevelsThatTheyHaveAskedForBefore) {
    const auto config = settings("OrmTranslator {\n\tnumLODs = 2\n}\nLOD \"2\" {\n\tLevel = 2\n\tSimplify = "
                                 "0.25\n}\n");
    // The ball has only a mesh and the block only a body, so the coarser levels come from two
    // kinds of source.
    exporter = F::createCADExporter();
    config->apply(exporter);
    const auto block = VorEntityPtr(F::createPart("block", 1)), ball = VorEntityPtr(F::createPart("ball", 1));
    content::addBrep(*block);
    const VorEntityPtr<VorTriStripSet> skin =
        F::createTriStripSet(VorShape::VorVERTEX, VorShape::VorNONE, VorShape::VorNONE);
    sphere(40, 2)->forEachTriangle([&](const JtVec3f* p, const JtVec3f*) {
        float points[9];
        // Nine numbers for three corners: k / 3 picks the corner and k % 3 the coordinate, so k =
        // 5 is p[1][2].
        for (int k = 0; k < 9; ++k) points[k] = p[k / 3][k % 3];
        skin->addPrim(points, 3, points, 3);
    });
    ball->addPolyShape(skin, 0);
    save(*models::assembly("car", {ball, block}));
    // Measured after the first save, when the coarser levels have been made.
    const auto before = levels();
    for (int edition = 1; edition <= 3; ++edition) {
        // Uses the importer that levels() has left behind. If a save simplified the levels again,
        // their counts would shrink from trip to trip.
        const auto back = read("out/car.jt"); // with all levels
        setEdition(child(*back, 0), edition);
        save(*back);
        EXPECT_EQ(levels(), before);
    }
}

} // namespace
