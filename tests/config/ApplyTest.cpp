/*
 * Checks what applying a configuration does to exporters, importers and the settings that the
 * whole process shares. The usual path is from an exporter into a configuration, through a saved
 * file into a new configuration, and from there into another exporter, after which both are
 * compared by a printed description. Other tests load short texts and look at the options that
 * result, the messages and the callbacks. The set of characters replaced in file names and the
 * search paths belong to the process, so tests that change the set have to put it back.
 */
#include "Configuring.h"

#include <quill/attributes/VorPropertyFilter.h>
#include <quill/config/VorConfigGroup.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/import/_VorCADImporter.h>
#include <quill/tarn/storage/JtStorageManager.h>

using X = VorCADExporter;
using I = VorCADImporter;
using P = VorTessParams;

namespace {

struct ApplyTest : ConfigTest {
    VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();

    /// Through a file into a configuration that knows nothing, and from there to `other`.
    template <class Target> void carry(Target* from, Target* to) {
        // An ASSERT leaves only this function, and the calling test goes on with its comparison.
        ASSERT_EQ(config->load(from), 1);
        saved();
        // The old configuration still knows the settings. With a new one, what reaches the target
        // can only have come out of the file.
        config = VorEntityFactory::createConfig();
        config->setFormat(1);
        // Listens from here on, so only loading the file and applying it have to be silent.
        const Messages warnings;
        EXPECT_EQ(config->load((folder / "saved").c_str()), 1);
        EXPECT_EQ(config->apply(to), 1);
        EXPECT_EQ(warnings.text(), "");
    }
};

/// All that a configuration can say of an exporter
std::string describe(VorCADExporter& exporter) {
    // The public interface doesn't give out all that is printed here, so the description reads the
    // implementation.
    auto& inner = static_cast<_VorCADExporter&>(exporter);
    std::ostringstream out;
    // Relies on the groups being numbered without gaps. A group added behind
    // VorEXPORT_GENERATE_STT is compared only once this upper end moves along.
    for (int group = X::VorEXPORT_TARGET_TYPE; group <= X::VorEXPORT_GENERATE_STT; ++group)
        if (group != X::VorEXPORT_PART_SIMPLIFY && group != X::VorEXPORT_DEGEN_OUTPUT_SKIP)
            out << group << ": " << inner.options().chosen(X::OptionsMask(group)) << "\n";
    out << inner.lods().compressionLevel << " " << inner.getSeamSewingTol() << " "
        << inner.lods().ulpPrecision << "\n"
        << inner.paths().exportPath << " " << inner.paths().commonParts.value_or("") << "\n";
    for (const auto& [find, replace] : inner.paths().macros) out << find << " for " << replace << "\n";
    for (int level = 0; level < inner.getNumLODs(); ++level) {
        // The stream prints six significant digits, so two exporters count as equal when they
        // differ only by the rounding of numbers on their way through the text of a file.
        for (auto option :
             {P::VorTESSELLATION_CHORDAL, P::VorTESSELLATION_ANGULAR, P::VorTESSELLATION_LENGTH,
              P::VorBREP_HOLE_REMOVAL_FRACTION, P::VorADV_COMPRESS_LEVEL, P::VorSIMPLIFIER_FRACTION})
            out << inner.lods().real(level, option) << " ";
        out << inner.determineChordalType(level) << " " << inner.lods().label(level) << "\n";
    }
    out << (inner.filter.exclude ? "without" : "only");
    for (const JtString& key : inner.filter.keys) out << " " << key;
    _VorEntityList parts, assemblies;
    // Fills the list with the properties that a configuration has added for parts, those for all
    // nodes included.
    inner.getPrtConfigPropList(parts);
    inner.getAsmConfigPropList(assemblies);
    for (const _VorEntityList* list : {&parts, &assemblies}) {
        out << "\nadded:";
        for (VorEntity* property : *list) {
            VorString key, text;
            static_cast<VorProperty*>(property)->getInternal(key, text);
            out << " " << key << "=" << text;
        }
    }
    JtString set;
    // This set belongs to the process and not to the exporter. It can differ only from that of a
    // description made earlier, as "fresh" is in the test below.
    quill::getCleanseString(set);
    out << "\n" << set;
    return out.str();
}

TEST_F(ApplyTest, carriesEverySettingOfAnExporterThroughAFile) {
    const VorEntityPtr<VorCADExporter> other = VorEntityFactory::createCADExporter();
    // Taken before the trip, so that it also shows whether carrying the defaults changes the
    // exporter itself or the shared set.
    const std::string fresh = describe(*exporter);
    carry<VorCADExporter>(exporter, other);
    EXPECT_EQ(describe(*other), fresh);

    JtString before;
    quill::getCleanseString(before);
    // Filter and added properties reach the exporter by way of a configuration. The Metadata lines
    // work in pairs, a name and then its value: parts get For=us, and all nodes get State=New.
    config->load(file(start() + "Filter {\n MetadataFilter = \"INCLUDE\"\n MetadataKey = \"Mass\"\n"
                                " MetadataKey = \"For\"\n FilenameSanitizeSet = \"#*\"\n}\n"
                                "Metadata {\n AddToParts = \"For\"\n AddToParts = \"us\"\n"
                                " AddToAllNodes = \"State\"\n AddToAllNodes = \"New\"\n}\n"));
    config->apply(exporter);
    // Each option must be accepted, or the comparison below would only look at defaults.
    for (auto option : {X::VorPARTS_ONLY,
                        X::VorCUSTOM,
                        X::VorBREP_ONLY,
                        X::VorJT_VERSION_95,
                        X::VorSINGLE,
                        X::VorUPDATE,
                        X::VorPER_LOD,
                        X::VorSEAM_SEWING_ON,
                        X::VorRETRISTRIP_OFF,
                        X::VorAUTO_REDUCE_ON,
                        X::VorAJT_WRITE_ON,
                        X::VorCLEANSE_FILENAMES_OFF,
                        X::VorSMART_LODS_ON,
                        X::VorAUTO_LOW_LODS_ON,
                        X::VorDELETE_ON,
                        X::VorPART_MONITOR_ON,
                        X::VorTESS_PER_REGION_ON,
                        X::VorAUTO_XTBREP_ON,
                        X::VorINCLUDE_ULP_ON,
                        X::VorGEOM_SHARING_ALL,
                        X::VorDEGEN_LOD_OUTPUT_SKIP_ON,
                        X::VorGENERATE_STT_OFF})
        ASSERT_EQ(exporter->setExportOption(option), 1) << option;
    exporter->setAdvancedCompressionLevel(0.3f);
    exporter->setSeamSewingTol(0.02f);
    exporter->setULPPrecision(0.05f);
    exporter->setExportPath("out/here");
    exporter->setCommonPartsPath("lib1*lib2");
    exporter->addCleanseMacro("bolt", "screw");
    // A single blank replaced by nothing. In the file a pair reads "find --> replace", so blanks
    // that belong to the pair must be told from those around the arrow.
    exporter->addCleanseMacro(" ", "");
    // Level 3 is the fourth, so there have to be more than the usual three before its parameters
    // count.
    exporter->setNumLOD(5);
    // The label starts with a blank and holds quotes, though the file itself puts labels in
    // quotes. Both have to survive.
    const VorEntityPtr<VorTessParams> level =
        VorEntityFactory::createTessParams(0.5f, 0.25f, 2, 0, 0, 0.75f, 0, 0, " fine \"one\"");
    // Makes the chordal value of 0.5 a length of its own instead of a part of the size. The file
    // has to carry that choice as well as the number.
    level->setParameter(P::VorTESSELLATION_RELATIVE_CHORDAL, 0);
    level->setParameter(P::VorADV_COMPRESS_LEVEL, 0.125);
    exporter->setLODParams(3, level);

    carry<VorCADExporter>(exporter, other);
    EXPECT_EQ(describe(*other), describe(*exporter));
    carry<VorCADExporter>(other, exporter); // where everything is already as it should be
    EXPECT_EQ(describe(*exporter), describe(*other));
    quill::setCleanseString(before);
}

TEST_F(ApplyTest, carriesTheCharactersThatFileNamesMustNotHold) {
    JtString usual;
    quill::getCleanseString(usual);
    // The four cases are the usual set, one character fewer, one more, and a wholly different set.
    JtString open = usual, more = usual + "Z";
    // Needs the usual set to hold a "-", which the test with the door names further down expects
    // as well.
    open.remove(open.find("-"), 1);
    for (const JtString& set : {usual, open, more, JtString("#*")}) {
        quill::setCleanseString(set);
        config = VorEntityFactory::createConfig();
        config->load(exporter);
        // Saving must not change the configuration, so the second text equals the first. The file
        // that is left is loaded below.
        EXPECT_EQ(saved(), saved());

        // Without this the set would already be in force, and the comparison would hold even if
        // applying did nothing.
        quill::setCleanseString(usual); // in another process
        config = VorEntityFactory::createConfig();
        config->load((folder / "saved").c_str());
        config->apply(exporter);
        JtString carried;
        quill::getCleanseString(carried);
        EXPECT_EQ(carried, set);
    }
    // The set would otherwise stay at "#*" for the tests that follow in this process.
    quill::setCleanseString(usual);
}

TEST_F(ApplyTest, carriesEverySettingOfAnImporterThroughAFile) {
    const auto describe = [](VorCADImporter& importer) {
        int lod = 0;
        std::ostringstream out;
        // The call fills lod, which is printed right after it. That works because << evaluates its
        // left side first.
        out << importer.shapeLoadOption(lod) << lod << " " << importer.brepLoadOption()
            << importer.pmiLoadOption() << importer.assemblyOption() << importer.ulpLoadOption()
            << importer.featureLoadOption() << importer.pmiRetristripOption() << importer.pathResolveOption()
            << importer.sttLoadOption();
        return out.str();
    };
    const VorEntityPtr<VorCADImporter> other = VorEntityFactory::createCADImporter();
    carry<VorCADImporter>(importer, other);
    EXPECT_EQ(describe(*other), describe(*importer));

    importer->setPMILoadOption(I::VorASM_ONLY);
    importer->setAssemblyOption(I::VorEXPLODE_ASSEMBLY);
    importer->setULPLoadOption(I::VorULP_LOAD_TESSELLATE);
    importer->setFeatureLoadOption(I::VorFEATURE_OFF);
    importer->setPMIRetristripOption(I::VorPMI_RETRISTRIP_ON);
    importer->setPathResolveOption(I::VorPATH_RESOLVE_OFF);
    importer->setSTTLoadOption(I::VorSTT_LOAD_PASSTHROUGH);
    // Steps through the options by number, so they have to follow each other without gaps.
    for (int brep = I::VorTESS_ONLY; brep <= I::VorNO_GEOM; ++brep) {
        importer->setBrepLoadOption(I::BrepLoadOption(brep));
        // Pairs each of these with one of the first four shape options and with a level of either
        // sign. A brep of 1 goes with shape option 1 and level -2, and a brep of 2 with shape
        // option 2 and level 2.
        importer->setShapeLoadOption(I::ShapeLoadOption(brep % 4), brep % 2 ? -2 : 2);
        carry<VorCADImporter>(importer, other);
        EXPECT_EQ(describe(*other), describe(*importer));
    }
}

// The configuration is new and has loaded nothing. The path of the exporter survives and gains its
// closing slash, while the JT version chosen here gives way to the automatic one.
TEST_F(ApplyTest, leavesToTheExporterWhatNoFileHasSaid) {
    exporter->setExportPath("mine");
    exporter->setExportOption(X::VorJT_VERSION_95);
    EXPECT_EQ(config->apply(exporter), 1);
    EXPECT_EQ(static_cast<_VorCADExporter&>(*exporter).paths().exportPath, JtString("mine/"));
    EXPECT_EQ(exporter->testOption(X::VorJT_VERSION_AUTO), 1);
    EXPECT_EQ(exporter->testOption(X::VorUPDATE), 1);
    EXPECT_EQ(exporter->getNumLOD(), 3);
}

// What a group of settings says together
TEST_F(ApplyTest, bringsSettingsThatContradictEachOtherIntoLine) {
    // Each row gives the lines of a file, the option that must stand afterwards, a part of the
    // expected message, and the value of compression that the configuration itself holds after
    // applying.
    const struct {
        const char* lines;
        X::Options expected;
        const char* message;
        const char* compression;
    } cases[] = {
        {"includeBrep = false\n includeGeom = false", X::VorTESS_ONLY, "Forcing 'includeGeom' to true",
         "true"},
        {"includeBrep = true\n includeGeom = false", X::VorBREP_ONLY, "", "true"},
        {"JtFileFormat = \"92\"\n compression = false", X::VorJT_VERSION_92, "Forcing Compression to True",
         "true"},
        {"advCompression = false", X::VorJT_VERSION_90, "FileFormat \"70\"", "true"},
        {"advCompression = false\n compression = false", X::VorJT_VERSION_90, "FileFormat \"64\"", "true"},
        {"compression = false", X::VorJT_VERSION_AUTO, "", "false"}};
    for (const auto& test : cases) {
        // A new configuration for each row, because settings of an earlier row would otherwise
        // still count.
        config = VorEntityFactory::createConfig();
        config->load(file(start() + "OrmTranslator {\n " + test.lines + "\n}\n"));
        const Messages warnings;
        EXPECT_EQ(config->apply(exporter), 1);
        EXPECT_EQ(exporter->testOption(test.expected), 1) << test.lines;
        // An empty message is found at position 0 in any text, so those rows say nothing about
        // messages.
        EXPECT_NE(warnings.text().find(test.message), std::string::npos) << test.lines << warnings.text();
        EXPECT_EQ(value("compression"), test.compression) << test.lines;
    }
    // The last row has left compression at false, so "true" can only come from this load.
    config->load(exporter); // which always compresses
    EXPECT_EQ(value("compression"), "true");

    config->setFormat(1);
    // Facets without levels of detail: the importer is told to take the highest level, and
    // tessellation without precise geometry.
    config->load(file(start() + "OrmJTRead {\n detectLODs = false\n detectFacets = true\n}\n"));
    config->apply(importer);
    EXPECT_EQ(importer->shapeLoadOption(), I::VorHIGH_LOD);
    EXPECT_EQ(importer->brepLoadOption(), I::VorTESS_ONLY);
}

TEST_F(ApplyTest, setsWhichPropertiesAreWritten) {
    JtString before;
    quill::getCleanseString(before);
    // The set ends as "cabcx". Each character to delete takes away one occurrence, so "abcabc"
    // loses its first a and its first b and becomes "cabc"; the "_" isn't there and changes
    // nothing, and x is added at the end.
    config->load(file(start() + "Filter {\n MetadataFilter = \"INCLUDE\"\n FilenameSanitizeSet = \"abcabc\"\n"
                                " FilenameSanitizeSetAdd = \"x\"\n FilenameSanitizeSetDelete = \"ab_\"\n}\n"
                                "Metadata {\n AddToAssemblies = \"Site\"\n AddToAssemblies = \"Here\"\n"
                                " AddToParts = \"Stray\"\n AddToAssemblies = \"Wrong\"\n"
                                " AddToAllNodes = \"State\"\n AddToAllNodes = \"New\"\n}\n"));
    config->apply(exporter);
    JtString set;
    quill::getCleanseString(set);
    // Put back as soon as it has been read, since nothing below needs the changed set.
    quill::setCleanseString(before);
    EXPECT_EQ(set, JtString("cabcx"));
    // Starts at the value that is expected, so the check fails only if the filter of the host now
    // says 0.
    int exclude = 1;
    VorEntityFactory::createPropertyFilter()->getFilterDirection(exclude); // which is the host's
    EXPECT_EQ(exclude, 1);
    EXPECT_FALSE(static_cast<_VorCADExporter&>(*exporter).filter.exclude);
    _VorEntityList parts, assemblies;
    static_cast<_VorCADExporter&>(*exporter).getPrtConfigPropList(parts);
    static_cast<_VorCADExporter&>(*exporter).getAsmConfigPropList(assemblies);
    // Parts get State=New alone, because "Stray" has no value to go with it. Assemblies get
    // Site=Here and State=New, and "Wrong" is left over in the same way.
    EXPECT_EQ(parts.size(), 1);
    EXPECT_EQ(assemblies.size(), 2);
    // A configuration without properties takes away those of the one before. The list still holds
    // one entry from above, so the 0 also needs the getter to empty it first.
    VorEntityFactory::createConfig()->apply(exporter);
    static_cast<_VorCADExporter&>(*exporter).getPrtConfigPropList(parts);
    EXPECT_EQ(parts.size(), 0);
}

// Each has an exporter of his own, and may get more settings later.
TEST_F(ApplyTest, leavesNothingOfOneCustomerToTheNext) {
    const VorEntityPtr<VorCADExporter> another = VorEntityFactory::createCADExporter();
    // The second row goes back to the first exporter with a setting that has nothing to do with
    // paths or characters, and what the first row gave it must still hold. The third uses an
    // exporter that never had any of it.
    const struct {
        VorCADExporter* exporter;
        const char *settings, *searchedFirst, *door;
    } rows[] = {
        {exporter,
         "OrmTranslator {\n CommonPartsPath = \"lib\"\n}\nFilter {\n FilenameSanitizeSetDelete = \"-\"\n"
         " FilenameSanitizeSetAdd = \"Z\"\n}\n",
         "lib/", "left-door_"},
        {exporter, "OrmTranslator {\n numLODs = 2\n}\n", "lib/", "left-door_"},
        {another, "", "%%RELATIVE_TO_PARENT%%", "left_doorZ"},
    };
    for (const auto& row : rows) {
        config = VorEntityFactory::createConfig();
        // Brings in what the exporter was given before, so that the file is laid over it and does
        // not replace it.
        config->load(row.exporter);
        config->load(file(start() + row.settings));
        config->apply(row.exporter);
        // Search paths and the set for file names are shared by the process, so applying has to
        // exchange both for those of the exporter at hand.
        EXPECT_EQ(JtFSStorageManager::searchPaths().front(), JtString(row.searchedFirst));
        // Holds one character for each change of the set. After the first row "-" may stay and Z
        // becomes "_"; with the usual set it is the other way round.
        JtString door = "left-doorZ";
        quill::kivAPI_cleanseFilename(door);
        EXPECT_EQ(door, JtString(row.door));
    }
}

// Stands outside the test so that a lambda without captures can count with it.
int calls = 0;

TEST_F(ApplyTest, takesReplacementsFromAFileWithLineEndsOfWindows) {
    // The line break within the quotes separates two replacements. Its carriage return must not
    // end up in the "b" of the first pair.
    config->load(file("version \"OrmTranslator\" 1.0.1 \"OrmTranslator\"\r\nOrmTranslator {\r\n"
                      " nameSanitizeMacro = \"a --> b\r\nc --> d\"\r\n}\r\n"));
    config->apply(exporter);
    const std::vector<std::pair<JtString, JtString>> expected = {{"a", "b"}, {"c", "d"}};
    EXPECT_TRUE(std::ranges::equal(static_cast<_VorCADExporter&>(*exporter).paths().macros, expected));
}

TEST_F(ApplyTest, stopsWhereACallbackOfTheHostSaysSo) {
    VorConfigItem* item = nullptr;
    config->formatGroup(0)->findItem(item, "structureOption");
    // Any result other than 0 stops the apply at this item.
    item->setUpdateCallback([](VorCADExporter*, VorCADImporter*, VorConfigData*) { return 7; });
    // Returns 1 from the first call and 2 from the second. Neither stops the apply or takes the
    // place of its result.
    const auto count = [](VorConfigGroup*, VorCADExporter*, VorCADImporter*) { return ++calls; };
    config->setPreApplyCallback(count);
    config->setPostApplyCallback(count);
    // These three differ from what a new configuration would set, so each shows whether its item
    // was reached.
    exporter->setExportOption(X::VorABSOLUTE);
    exporter->setExportOption(X::VorPARTS_ONLY);
    exporter->setExportOption(X::VorTESS_ONLY);
    EXPECT_EQ(config->apply(exporter), 7);
    // The callback for the end is called even though the apply was stopped in between.
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(exporter->testOption(X::VorRELATIVE), 1);      // stands before it
    EXPECT_EQ(exporter->testOption(X::VorPARTS_ONLY), 1);    // stands behind it
    EXPECT_EQ(exporter->testOption(X::VorTESS_AND_BREP), 1); // ends the group in any case
}

TEST_F(ApplyTest, sewsPreciseGeometryOnlyWhenAskedTo) {
    // Sewing shows as one bit in an option of the environment, which is shared by the process and
    // not kept in the exporter.
    const auto sews = [] {
        int conversion = 0;
        VorEnvironment::getOption(VorEnvironment::VorXT_BREP_AUTO_CONVERT_OPTION, conversion);
        return (conversion & 0x10) != 0;
    };
    VorEnvironment::setOption(VorEnvironment::VorXT_BREP_AUTO_CONV_SEW_LEGACY_ENABLED, 0);
    // Switched off twice, because a second "off" that merely flipped the bit would turn sewing on
    // again.
    for (const bool on : {true, false, false}) {
        config->load(file(start() + "OrmTranslator {\n seamSewing = " + (on ? "true" : "false") + "\n}\n"));
        config->apply(exporter);
        EXPECT_EQ(sews(), on);
    }
}

TEST_F(ApplyTest, refusesNothingness) {
    // The casts choose the overload, since a bare nullptr would fit more than one.
    EXPECT_EQ(config->load(static_cast<VorCADExporter*>(nullptr)), 0);
    EXPECT_EQ(config->load(static_cast<VorCADImporter*>(nullptr)), 0);
    EXPECT_EQ(config->apply(static_cast<VorCADExporter*>(nullptr)), 0);
    EXPECT_EQ(config->apply(static_cast<VorCADImporter*>(nullptr)), 0);
    // A format number that doesn't exist must not keep the settings from being applied.
    config->setFormat(5);
    EXPECT_EQ(config->apply(exporter), 1);
}

} // namespace
