/*
 * Checks that names and property keys chosen by a host survive export and import, even where the
 * file uses the same characters or keys itself. NamesRoad sends a list of awkward names through
 * five export options and compares descriptions of the trees. The KeysRoad tests use keys and
 * grouping names that the library uses too, and expect a property fault only where the file keeps
 * just one of two values.
 */
#include "Models.h"
#include "Road.h"

namespace {

class NamesRoad : public RoadTest, public testing::WithParamInterface<VorCADExporter::Options> {};

// Files hold "name.part;version;id:" and are named after the nodes, so dots, semicolons, colons and
// separators in a name must not be taken for those of the format.
TEST_P(NamesRoad, comeBackAsTheHostGaveThem) {
    // 252 letters and ".jt" make 255, the longest file name that common file systems take. With
    // 5000 no file can be named after the node in full.
    const std::string longestForAFile(252, 'n'), tooLongForAFile(5000, 'n');
    const std::string names[] = {"M8.5",
                                 "x.prt",
                                 "a.part;1;2:",
                                 "a.asm:3",
                                 "a;7",
                                 "a:",
                                 ";",
                                 ":",
                                 "..",
                                 " ",
                                 "",
                                 "C:\\up\\bolt",
                                 "../bolt",
                                 "Schraube Ö 中文",
                                 "\"a\"\n\t'b'",
                                 "a::b",
                                 longestForAFile,
                                 tooLongForAFile};
    exporter->setExportOption(GetParam());
    int number = 0;
    for (const std::string& name : names) {
        // Cut short, so that a failure does not print 5000 letters.
        SCOPED_TRACE(name.substr(0, 20));
        const auto bolt = models::part(name.c_str());
        const auto pair = models::assembly(name.c_str(), {bolt, models::placed(bolt, 1, 2, 3)});
        const auto second = models::placed(pair, 4, 5, 6);
        second->setName((name + ".2").c_str());
        // Three nodes share the name: the part, the assembly and another part of size 2. They must
        // come back as three, each in its place.
        const auto root = models::assembly("root", {pair, second, models::part(name.c_str(), 2)});
        // Fixed, as the node names may not do for files. The path given to read() below depends on
        // it.
        root->setJtFilename("root.jt");
        bolt->setJtFilename("bolt.jt");
        // A directory for each name keeps its files from mixing with those of the names before it.
        const std::string directory = std::to_string(number++);
        ASSERT_TRUE(write(root, directory));
        EXPECT_EQ(codes, Codes());
        for (const auto late : {I::VorLATE_LOAD_OFF, I::VorLATE_LOAD_ON}) {
            importer->setLateLoadOption(late);
            const auto back = read(directory + "/root.jt");
            EXPECT_EQ(codes, Codes());
            EXPECT_EQ(describe::node(*back), describe::node(*root));
        }
    }
}

using KeysRoad = RoadTest;
using U = VorUnitHierarchy;

// Files have what the library says of nodes under such keys.
TEST_F(KeysRoad, OfTheLibraryAreFreeForOtherValues) {
    constexpr const char* keys[] = {"PMISortMethod",
                                    "PMIToExclude",
                                    "DefaultModelViewCADTag",
                                    "MATERIAL_HATCH_PATTERN_TABLE",
                                    "PartitionType",
                                    "JT_CAE",
                                    "SUBNODE"};
    const auto part = models::part("plate");
    for (const char* key : keys) part->addProp(VorEntityFactory::createProperty(key, "mine", 1, 0));
    VorEntityPtr<VorHierarchy> root = part.get();
    // The second trip writes what the first one read, so a key that changed on import would show.
    for (int trip = 0; trip < 2; ++trip) {
        ASSERT_TRUE(write(root));
        EXPECT_EQ(messages, "");
        root = read("out/plate.jt");
        for (const char* key : keys) {
            VorProperty* property = nullptr;
            VorString found, value;
            // The chain stops at a missing key, so property is used only after getProp() has found
            // it.
            EXPECT_TRUE(root->getProp(key, property) && property->getInternal(found, value) &&
                        value == "mine")
                << key;
        }
    }
    // Here the file can't hold both.
    const auto plate = static_cast<VorPart*>(root.get());
    // The library's sort method now needs the key that already has "mine". The write still
    // succeeds, and one fault tells that a value was not kept.
    plate->setPMISortMethod(U::VorPMI_SORT_ALPHABETIC, U::VorPMI_SORT_ASCENDING);
    ASSERT_TRUE(write(root));
    EXPECT_EQ(codes, Codes{VorFault::VorPROPERTY_FAULT}) << messages;
}

// An import makes it the part's mass, which every export writes from then on.
TEST_F(KeysRoad, OfCadValuesAreToldWhenTheFileKeepsAnotherValue) {
    const auto plate = models::part("plate");
    plate->addProp(VorEntityFactory::createProperty("CAD_MASS", "12.50"));
    ASSERT_TRUE(write(plate));
    // Each round reads the file of the round before. 12.50 agrees with the mass in it and raises
    // nothing; 13 differs and "heavy" is no number, so both raise the fault.
    for (const char* weight : {"12.50", "13", "heavy"}) {
        const auto part = read("out/plate.jt");
        part->addProp(VorEntityFactory::createProperty("CAD_MASS", weight));
        ASSERT_TRUE(write(part));
        // The std::string makes this a comparison of letters, where two plain pointers would be
        // compared by address.
        EXPECT_EQ(codes, weight == std::string("12.50") ? Codes() : Codes{VorFault::VorPROPERTY_FAULT});
    }
}

TEST_F(KeysRoad, OfPMIGroupingsMayBeThoseOfTheLibraryBehindTheFirst) {
    const auto part = models::part("plate");
    // The host's own name comes first; the second and third rank then share the library's name,
    // which must raise no fault.
    part->addPMISortGrouping(U::VorPMI_SORT_FIRST, U::VorPMI_SORT_CUSTOM, "mine");
    for (const auto rank : {U::VorPMI_SORT_SECOND, U::VorPMI_SORT_THIRD})
        part->addPMISortGrouping(rank, U::VorPMI_SORT_CUSTOM, "AssemblyStructure");
    ASSERT_TRUE(write(part));
    EXPECT_EQ(codes, Codes());
    const VorEntityPtr<VorHierarchy> root = read("out/plate.jt");
    auto& plate = static_cast<U&>(*root);
    U::VorPMISortGrouping grouping{};
    VorString name;
    EXPECT_TRUE(plate.getPMISortGrouping(U::VorPMI_SORT_THIRD, grouping, name));
    EXPECT_TRUE(grouping == U::VorPMI_SORT_CUSTOM && name == "AssemblyStructure");
}

// GoogleTest takes only letters, digits and underscores in these names, so each is "format" and
// the number of the option.
INSTANTIATE_TEST_SUITE_P(Formats, NamesRoad,
                         testing::Values(VorCADExporter::VorPER_PART, VorCADExporter::VorQX_SHATTER,
                                         VorCADExporter::VorFULL_SHATTER, VorCADExporter::VorMONOLITHIC,
                                         VorCADExporter::VorCUSTOM),
                         [](const auto& info) { return "format" + std::to_string(info.param); });

} // namespace
