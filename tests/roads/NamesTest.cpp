#include "Models.h"
#include "Road.h"

namespace {

class NamesRoad : public RoadTest, public testing::WithParamInterface<VorCADExporter::Options> {};

// Files hold "name.part;version;id:" and are named after the nodes, so dots, semicolons, colons and
// separators in a name must not be taken for those of the format.
TEST_P(NamesRoad, comeBackAsTheHostGaveThem) {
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
        SCOPED_TRACE(name.substr(0, 20));
        const auto bolt = models::part(name.c_str());
        const auto pair = models::assembly(name.c_str(), {bolt, models::placed(bolt, 1, 2, 3)});
        const auto second = models::placed(pair, 4, 5, 6);
        second->setName((name + ".2").c_str());
        const auto root = models::assembly("root", {pair, second, models::part(name.c_str(), 2)});
        root->setJtFilename("root.jt");
        bolt->setJtFilename("bolt.jt");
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

INSTANTIATE_TEST_SUITE_P(Formats, NamesRoad,
                         testing::Values(VorCADExporter::VorPER_PART, VorCADExporter::VorQX_SHATTER,
                                         VorCADExporter::VorFULL_SHATTER, VorCADExporter::VorMONOLITHIC,
                                         VorCADExporter::VorCUSTOM),
                         [](const auto& info) { return "format" + std::to_string(info.param); });

} // namespace
