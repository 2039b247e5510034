/*
 * Checks the text of configuration files in both directions: what is accepted from files written
 * by hand, which values are refused, and what a save writes. The tests load a text, ask for the
 * values of single tokens or for the parameters of a level, and often save, load into a new
 * configuration and save again to compare. Levels are numbered from 1 in the files but from 0 in
 * the helpers. The later tests feed in failing saves and damaged texts and require that neither
 * the old file nor the next load suffers.
 */
#include "Configuring.h"

#include <quill/attributes/VorProperty.h>
#include <quill/config/VorConfigAddPropToData.h>
#include <quill/config/VorConfigBoolData.h>
#include <quill/config/VorConfigGroup.h>
#include <quill/config/VorConfigLODData.h>
#include <quill/config/VorConfigStringData.h>
#include <quill/export/VorCADExporter.h>
#include <quill/shapes/VorTessParams.h>

#include <numbers>

using P = VorTessParams;

namespace {

struct ConfigFileTest : ConfigTest {
    // Gives out the parameters that the configuration itself uses, not a copy. The index is not
    // checked and has to be below the number of levels. Ask again after config has been replaced.
    VorTessParams& level(int index) {
        VorConfigGroup* group = nullptr;
        VorConfigData* levels = nullptr;
        config->formatGroup(1)->findGroup(group, "LOD", "");
        group->getBeginData(levels);
        return static_cast<VorTessParams&>(*(*static_cast<VorConfigLODData*>(levels)->levels())[index]);
    }
    double real(int index, P::TessParamOption option) {
        // Stays -1 when the option can't be read, which no expected value here equals.
        double value = -1;
        level(index).getParameter(option, value);
        return value;
    }
};

// Gathers the liberties that a person takes with the format: a colon in place of the equals sign,
// a remark behind a value, TRUE in capitals, an exponent, a comma as decimal sign, words with and
// without quotes, and quotes within quotes. MetadataKey repeats once for each key, while the AddTo
// lines come in pairs of name and value.
const std::string byHand = R"(# Settings for the spring release

version "OrmTranslator" 1.0.1 "OrmTranslator"

OrmTranslator
{
   OutputDirectory : "out/spring 2024"   # made when it is missing
   structureOption = "MONOLITHIC"
   chordalOption = "PER_LOD"
   seamSewing = TRUE
   seamSewingTol = 1.5e-3
   numLODs = 2
   nameSanitizeMacro = "bolt --> screw"
}
OrmJTRead {
	detectPMI = "none"
	loadLODControl = "2"
}
Filter {
	MetadataKey = "Cost"
	MetadataKey = "Weight: kg"
	MetadataFilter = "INCLUDE"
}
Metadata {
	AddToParts = "Owner"
	AddToParts = "Plant "7", south"
	AddToAllNodes = "State"
	AddToAllNodes = "released"
}
LOD "1" {
	Level = 1
	ChordalOption = ABSOLUTE
	Chordal = 0,5
	Angular = 30
	Label = "the "finest" one"
}
LOD "2" {
	Level = 2
	ChordalOption = "RELATIVE"
	AdvCompressionLevel = 0.25
	ULP = true
}
)";

TEST_F(ConfigFileTest, takesAFileThatAUserWrote) {
    ASSERT_EQ(config->load(file(byHand)), 1);
    // Values as a save would write them: 1.5e-3 becomes 0.0015, and "none" comes out in capitals.
    // The last token isn't in the text at all and shows its default.
    const std::pair<const char*, const char*> values[] = {{"OutputDirectory", "\"out/spring 2024\""},
                                                          {"structureOption", "\"MONOLITHIC\""},
                                                          {"chordalOption", "\"PER_LOD\""},
                                                          {"seamSewing", "true"},
                                                          {"seamSewingTol", "0.0015"},
                                                          {"numLODs", "2"},
                                                          {"nameSanitizeMacro", "\"bolt --> screw\""},
                                                          {"detectPMI", "\"NONE\""},
                                                          {"loadLODControl", "\"2\""},
                                                          {"MetadataFilter", "\"INCLUDE\""},
                                                          {"writeWhichFiles", "\"ALL\""}};
    for (const auto& [token, text] : values) EXPECT_EQ(value(token), text) << token;
    // A token with several entries comes back as several lines, of which only the first lacks its
    // name. The colon within the quotes must not be taken for a separator.
    EXPECT_EQ(value("MetadataKey"), "\"Cost\"\n\tMetadataKey = \"Weight: kg\"");
    EXPECT_EQ(value("AddToParts"), "\"Owner\"\n\tAddToParts = \"Plant \"7\", south\"");
    EXPECT_EQ(value("AddToAllNodes"), "\"State\"\n\tAddToAllNodes = \"released\"");

    EXPECT_EQ(real(0, P::VorTESSELLATION_CHORDAL), 0.5);
    // Files give angles in degrees and the parameters hold radians, so 30 becomes pi / 6, about
    // 0.5236. The conversion may be off in the last digits.
    EXPECT_NEAR(real(0, P::VorTESSELLATION_ANGULAR), std::numbers::pi / 6, 1e-15);
    EXPECT_EQ(real(1, P::VorADV_COMPRESS_LEVEL), 0.25);
    // Starts at 1, so the 0 has to come from the ABSOLUTE of the file.
    int relative = 1;
    level(0).getParameter(P::VorTESSELLATION_RELATIVE_CHORDAL, relative);
    EXPECT_EQ(relative, 0);
    VorString label;
    level(0).getParameter(P::VorTESSELLATION_LOD_LABEL, label);
    EXPECT_EQ(label, VorString("the \"finest\" one"));
}

// First the same configuration takes its own file again, which would show lists that grow with
// each load. Then a new one takes it, which would show anything that the file leaves out.
TEST_F(ConfigFileTest, savesWhatTheNextLoadReadsUnchanged) {
    config->load(file(byHand));
    const std::string first = saved();
    // What the process shares is as it was, so that the same file adds nothing.
    config->load((folder / "saved").c_str());
    EXPECT_EQ(saved(), first);

    config = VorEntityFactory::createConfig();
    const Messages warnings;
    EXPECT_EQ(config->load((folder / "saved").c_str()), 1);
    EXPECT_EQ(warnings.text(), "");
    EXPECT_EQ(saved(), first);
}

TEST_F(ConfigFileTest, savesAGroupWithWhoseBraceTheFileEnds) {
    // No line end follows the last brace. The group still has to be closed and its key kept.
    config->load(file(start() + "Filter {\n MetadataKey = \"Cost\"\n}"));
    EXPECT_NE(saved().find("MetadataKey = \"Cost\""), std::string::npos);
}

// It would come back as a length of its own, and the meshes with thousands of times the triangles.
TEST_F(ConfigFileTest, savesNoLengthThatIsAPartOfTheModelsSize) {
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    // Given here, the length of 0.25 is a part of the model's size. The file has no way to say so,
    // and the save leaves it out with an error.
    const VorEntityPtr<P> relative = VorEntityFactory::createTessParams(0, 0, 0.25f, 0, 0, 0, 0, 0, "");
    exporter->setLODParams(0, relative);
    config->load(exporter);
    const Messages errors(VorInfo::VorERROR);
    EXPECT_EQ(saved().find("Length = 0.25"), std::string::npos);
    EXPECT_NE(errors.text().find("part of the model's size"), std::string::npos);
    // The same number set as a parameter is a length of its own, which may be written.
    relative->setParameter(P::VorTESSELLATION_LENGTH, 0.25);
    exporter->setLODParams(0, relative);
    config->load(exporter);
    EXPECT_NE(saved().find("Length = 0.25"), std::string::npos);
}

// As a settings dialog does. A new configuration writes none of these.
TEST_F(ConfigFileTest, savesWhatAHostHasChanged) {
    // The values are changed directly and not by a load, so the save has to notice by itself that
    // they now need a line.
    static_cast<VorConfigStringData*>(data("nameSanitizeMacro"))->setValue("a --> b");
    static_cast<VorConfigBoolData*>(data("deleteUnusedParts"))->setValue(0);
    static_cast<VorConfigStringData*>(data("FilenameSanitizeSet"))->setValue("#*");
    static_cast<VorConfigAddPropToData*>(data("AddToParts"))
        ->properties()
        .append(VorEntityFactory::createProperty("Owner", "ACME", 1, 1));
    // Called for the file that it leaves in the folder; the text isn't needed.
    saved();
    config = VorEntityFactory::createConfig();
    config->load((folder / "saved").c_str());
    for (const auto& [token, expected] : {std::pair{"nameSanitizeMacro", "\"a --> b\""},
                                          {"deleteUnusedParts", "false"},
                                          {"FilenameSanitizeSet", "\"#*\""},
                                          {"AddToParts", "\"Owner\"\n\tAddToParts = \"ACME\""}})
        EXPECT_EQ(value(token), expected) << token;
}

TEST_F(ConfigFileTest, savesAListOfKeysThatAnotherFileHasEmptied) {
    config->load(file(start() + "Filter {\n MetadataKey = \"Cost\"\n}\n"));
    // A Filter group without keys replaces the one before, so "Cost" is gone after this load.
    config->load(file(start() + "Filter {\n MetadataFilter = \"INCLUDE\"\n}\n"));
    const std::string text = saved();
    config = VorEntityFactory::createConfig();
    const Messages errors(VorInfo::VorERROR);
    config->load((folder / "saved").c_str());
    EXPECT_EQ(errors.text(), "");
    // The empty list is written as one empty key. Reading it must give an empty list again,
    // without an error and without a key that has no name.
    EXPECT_EQ(value("MetadataKey"), "\"\"");
    EXPECT_EQ(saved(), text);
}

// Users keep such files as templates, and older programs read them.
TEST_F(ConfigFileTest, writesANewConfigurationInTheFormOfOldFiles) {
    // The two formats differ in their groups: 0 knows nothing of reading JT files, and 1 has no
    // Filter.
    const std::string old = saved(0), text = saved(1);
    EXPECT_EQ(old.find("OrmJTRead"), std::string::npos);
    EXPECT_EQ(text.find("Filter"), std::string::npos);
    // Compared character by character, so the order of the lines, the tabs and the ".0" behind
    // whole numbers are part of the format. A level without a label gets no line for it.
    EXPECT_EQ(text.substr(0, text.find("structureOption")),
              start() + "OrmTranslator {\n\tOutputDirectory = \"./\"\n\tchordalOption = \"RELATIVE\"\n\t");
    EXPECT_EQ(text.substr(text.find("LOD \"2\"")),
              "LOD \"2\" {\n\tLevel = 2\n\tChordal = 0.002\n\tAngular = 0.0\n"
              "\tLength = 0.0\n\tFeatureSuppression = 0.0\n\tSimplify = 0.4\n"
              "\tAdvCompressionLevel = 0.5\n}\n"
              "LOD \"3\" {\n\tLevel = 3\n\tChordal = 0.009\n\tAngular = 0.0\n"
              "\tLength = 0.0\n\tFeatureSuppression = 0.0\n\tSimplify = 0.1\n"
              "\tAdvCompressionLevel = 1.0\n}\n\n");
}

// Each value, and what a save makes of it; null where it is refused and the default stays.
TEST_F(ConfigFileTest, reportsValuesThatItCantUseAndKeepsTheOldOnes) {
    // Numbers that are too large for their type are refused, and so are a path without quotes and
    // a byte that isn't valid UTF-8. Some odd forms pass without a report: "lots4" is read as 4, a
    // quoted text may start on the next line or run over several, and 0.123456789 is saved with
    // six digits.
    const struct {
        const char *token, *given, *kept;
        bool reported = true;
    } cases[] = {{"seamSewing", "yes", "false"},
                 {"numLODs", "many", "3"},
                 {"numLODs", "99999999999", "3"},
                 {"numLODs", "\n", "3"},
                 {"numLODs", "lots4", "4", false},
                 {"ulpPrecision", "1e999", "0.001"},
                 {"seamSewingTol", "0.123456789", "0.123457", false},
                 {"seamSewingTol", "-3", "-3.0", false},
                 {"OutputDirectory", "./nowhere", "\"./\""},
                 {"OutputDirectory", "\n\t\"below\"", "\"below\"", false},
                 {"OutputDirectory", "\"a\nb\"", "\"a\nb\"", false},
                 {"OutputDirectory", "\"caf\xE9\"", "\"./\""},
                 {"structureOption", "MONOLITHIC", "\"PER_PART\""},
                 {"structureOption", "\"mimic\"", "\"PER_PART\""},
                 {"JtFileFormat", "\"80\"", "\"90\""},
                 {"JtFileFormat", "\"107\"", "\"107\"", false},
                 {"pmiOption", "\"none\"", "\"NONE\""},
                 {"sttLoadOption", "\"NEVER\"", "\"DETECT\""},
                 {"loadLODControl", "\"1,2\"", "\"1\""},
                 {"loadLODControl", "\"-2\"", "\"-2\"", false},
                 {"loadLODControl", "\"SOME\"", "\"ALL\""}};
    for (const auto& test : cases) {
        config = VorEntityFactory::createConfig();
        // Tokens with "oad" in their name, such as sttLoadOption and loadLODControl, belong to the
        // group for reading; the others belong to the translator.
        const bool imports = std::string(test.token).find("oad") != std::string::npos;
        const Messages warnings;
        // Two good lines follow the value under test. The one that belongs to the group must still
        // be read, which shows that the reader finds its way back after a value that it refused.
        EXPECT_EQ(
            config->load(file(start() + (imports ? "OrmJTRead {\n\t" : "OrmTranslator {\n\t") + test.token +
                              " = " + test.given + "\n\tautoXtBrep = true\n\tresolvePaths = false\n}\n")),
            1);
        EXPECT_EQ(value(test.token), test.kept) << test.given;
        EXPECT_EQ(value(imports ? "resolvePaths" : "autoXtBrep"), imports ? "false" : "true") << test.given;
        // Counts only messages that name a VorConfig class, so other remarks about the file don't
        // disturb the comparison.
        EXPECT_EQ(warnings.text().find("VorConfig") != std::string::npos, test.reported)
            << test.given << warnings.text();
    }
}

TEST_F(ConfigFileTest, describesLevelsInAnyOrderAndOnlyThoseInUse) {
    const Messages errors(VorInfo::VorERROR);
    // Three levels are in use, so "0" and "4" lie outside and are reported. Both carry 0.7, a
    // number that appears nowhere else and can be searched for in the saved text.
    config->load(file(start() + "LOD \"3\" {\n\tSimplify = 0.3\n}\nLOD \"0\" {\n\tSimplify = 0.7\n}\n"
                                "LOD \"4\" {\n\tSimplify = 0.7\n}\nLOD \"1\" {\n\tSimplify = 0.9\n}\n"));
    EXPECT_NE(errors.text().find("incorrect index"), std::string::npos);
    EXPECT_EQ(real(0, P::VorSIMPLIFIER_FRACTION), 0.9);
    // The file doesn't mention level 2, so it keeps its default.
    EXPECT_EQ(real(1, P::VorSIMPLIFIER_FRACTION), 0.4);
    EXPECT_EQ(real(2, P::VorSIMPLIFIER_FRACTION), 0.3);
    const std::string text = saved();
    EXPECT_NE(text.find("LOD \"3\" {"), std::string::npos);
    EXPECT_EQ(text.find("0.7"), std::string::npos);
}

TEST_F(ConfigFileTest, keepsAnOldFileWhenASaveFails) {
    const std::string before = saved();
    const VorString path = (folder / "saved").c_str();
    const Messages errors(VorInfo::VorERROR);
    // Fails although the file is already there, and must leave its text alone, which is compared
    // below.
    EXPECT_EQ(config->save(path, 2), 0);
    // A text that can't be read back is not written.
    config->load(file(start() + "OrmTranslator {\n\tnumLODs = 2\n}\n"));
    // A path in quotes ends at the next quote, so this one would come back cut short.
    static_cast<VorConfigStringData*>(data("OutputDirectory"))->setValue("say \"hello\"");
    EXPECT_EQ(config->save(path, 1), 0);
    EXPECT_EQ(contents(folder / "saved"), before);

    EXPECT_EQ(config->save((folder / "none" / "saved").c_str(), 1), 0);
    EXPECT_EQ(config->save("", 1), 0);
    // This fails too because of its format number, but here no older file was at stake, and the
    // next line expects to find one made.
    EXPECT_EQ(config->save((folder / "new").c_str(), 7), 0);
    EXPECT_TRUE(fs::exists(folder / "new"));
    EXPECT_EQ(config->load((folder / "missing").c_str()), 0);
    // A folder opens on some systems as if it were a file, so it is tried as well as a missing
    // path.
    EXPECT_EQ(config->load(folder.path().c_str()), 0);
}

// Whatever a file holds, the next good one loads as if nothing had happened.
TEST_F(ConfigFileTest, savesAPropertyThatIsGivenForPartsAndForAssemblies) {
    // The same name and value stand in both lists. Each list has to keep its own lines in the
    // saved text.
    config->load(file(start() + "Metadata {\n AddToParts = \"K\"\n AddToParts = \"v\"\n" +
                      " AddToAssemblies = \"K\"\n AddToAssemblies = \"v\"\n}\n"));
    for (const std::string token : {"AddToParts", "AddToAssemblies"})
        EXPECT_NE(saved().find(token + " = \"K\""), std::string::npos) << token;
}

TEST_F(ConfigFileTest, recoversFromDamagedFiles) {
    const std::string good = start() +
                             "OrmTranslator {\n\tOutputDirectory = \"good\"\n\tnumLODs = 2\n}\n"
                             "OrmJTRead {\n\tautoULPTess = true\n}\nMetadata {\n\tAddToParts = \"Key\"\n"
                             "\tAddToParts = \"Value\"\n}\nLOD \"2\" {\n\tLabel = last\n}\n";
    std::string binary;
    // Bytes that look random but are the same in each run, so a failure can be repeated. The
    // unsigned product wraps around by rule, and the top eight bits are taken; the first byte is
    // 60.
    for (unsigned i = 0, x = 1; i < 200000; ++i) binary += char((x = x * 1664525 + 1013904223) >> 24);
    // Covers groups that never close or close too often, counts and level numbers that are huge or
    // negative, very long lines, and plain bytes. The zero byte is built with a count of 1,
    // because a literal "\0" would add nothing to the text.
    std::vector<std::string> damaged = {
        "",
        "\n\n\n",
        start("1.0.0"),
        "OrmTranslator {\n\tnumLODs = 5\n}\n",                         // without the first line
        start("1.0.0") + "OrmTranslator {\nLOD \"1\" {\n\tFilter {\n", // groups that never close
        start() + "}\n}\n}\n}\n",
        start() + "Metadata {\n\tAddToParts = \"half\"\n",
        start() + "Metadata {\n\tAddToParts = half\n",
        start() + "OrmTranslator {\n\tOutputDirectory = \"never closed\n",
        start() + "OrmTranslator {\n\tnumLODs = 2000000000\n}\nLOD \"2000000000\" {\n\tLabel = x\n",
        start() + "OrmTranslator {\n\tnumLODs = -5\n}\nLOD \"-5\" {\n\tLabel = x\n",
        start() + std::string(100000, 'x'),
        start() + "#" + std::string(100000, '#'),
        start() + "OrmTranslator {\n\tOutputDirectory = " + std::string(100000, '"'),
        start() + "LOD " + std::string(100000, '9') + "\n\tLabel = " + std::string(100000, ' '),
        std::string(100000, '{'),
        binary,
        start() + "OrmTranslator {\n" + binary,
        start() + "LOD \"1\" {\n\tLabel = " + std::string(1, '\0') + binary};
    // Also breaks off the good text after every third character, from nothing at all up to nearly
    // its end.
    for (std::size_t end = 0; end < good.size(); end += 3) damaged.push_back(good.substr(0, end));

    // Done once before any damage, to have a text to compare with.
    config->load(file(good));
    const std::string expected = saved();
    for (const std::string& text : damaged) {
        // The damaged and the good text go into the same configuration, so whatever the first
        // leaves behind would show after the second.
        config = VorEntityFactory::createConfig();
        config->load(file(text));
        // Set up after the damaged load, whose complaints are welcome. Only the good file has to
        // load in silence.
        const Messages warnings;
        EXPECT_EQ(config->load(file(good)), 1);
        EXPECT_EQ(warnings.text(), "") << text.substr(0, 200);
        // Looks for each line as it was saved at first. The line end belongs to the search, or a
        // value of 2 would also match the start of a longer number.
        for (const char* token : {"OutputDirectory", "numLODs", "autoULPTess", "AddToParts"})
            EXPECT_EQ(expected.find(std::string(token) + " = " + value(token) + "\n") != std::string::npos,
                      true)
                << token << " after " << text.substr(0, 200);
        VorString label;
        // Index 1 is LOD "2" of the good text. It exists whatever the damaged text said about the
        // number of levels, because the good one sets that to 2.
        level(1).getParameter(P::VorTESSELLATION_LOD_LABEL, label);
        EXPECT_EQ(label, VorString("last")) << text.substr(0, 200);
    }
}

} // namespace
