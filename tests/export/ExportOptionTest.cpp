/*
 * Tests the option handling of the exporter without writing a file. Options fall into groups, and
 * setting one replaces whichever of its group was chosen before. The exporter is asked in two
 * ways, by testing a single option and by reading the choice of a group, and both have to agree.
 * Invalid values and old versions are checked for the warnings they cause as well as for what
 * stays chosen.
 */
#include "Library.h"

#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/export/_VorCADExporter.h>

namespace {

using X = VorCADExporter;

class ExporterTest : public LibraryTest {
  protected:
    VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    // Starts from a value that is no option, so a getter that reports success without writing
    // anything would be noticed.
    X::Options chosen(X::OptionsMask group) {
        X::Options option = X::Options(-1);
        EXPECT_EQ(exporter->getExportOption(group, option), 1);
        return option;
    }
};
class ExportOption : public ExporterTest {};

TEST_F(ExportOption, ExcludesTheOthersOfItsGroup) {
    for (int value = 1; value < 80; ++value) {
        // Versions from 64 to 82 can be asked for but are no longer written: setting them returns
        // 1 with a warning, and another version becomes the choice.
        const bool isWritten = value < X::VorJT_VERSION_64 || value > X::VorJT_VERSION_82;
        // Made anew in each pass so that it holds the warnings of this value only.
        const Messages warnings;
        ASSERT_EQ(exporter->setExportOption(X::Options(value)), 1) << value;
        EXPECT_EQ(exporter->testOption(X::Options(value)), isWritten) << value;
        EXPECT_EQ(warnings.text().empty(), isWritten) << value;
    }
    int count = 0;
    // After every value has been set in turn, one option of each group is left, which gives 24.
    for (int value = 1; value < 80; ++value) count += exporter->testOption(X::Options(value));
    EXPECT_EQ(count, 24) << "one a group";
    EXPECT_EQ(chosen(X::VorEXPORT_COMPRESSION), X::VorJT_VERSION_RESERVED);
}

TEST_F(ExportOption, BeginsWithWhatMostWant) {
    // The defaults of a new exporter. Hosts that set nothing depend on them.
    for (const X::Options option :
         {X::VorASSEMBLY_AND_PARTS, X::VorPER_PART, X::VorTESS_AND_BREP, X::VorJT_VERSION_AUTO,
          X::VorRELATIVE, X::VorRETRISTRIP_ON, X::VorPART_SIMPLIFY_ON, X::VorSMART_LODS_OFF,
          X::VorGENERATE_STT_REGENERATE})
        EXPECT_EQ(exporter->testOption(option), 1) << option;
    EXPECT_EQ(chosen(X::VorEXPORT_XT_GEOM_SHARING), X::VorGEOM_SHARING_PASSTHROUGH);
}

TEST_F(ExportOption, TurnsDownWhatIsNone) {
    const Messages warnings;
    // Chosen first, so that the invalid calls below have something they could wrongly replace.
    exporter->setExportOption(X::VorUPDATE);
    // 80 is the first value past the end; the loops above run up to 79.
    for (const int none : {-1, 80, 1000}) {
        EXPECT_EQ(exporter->setExportOption(X::Options(none)), 0);
        EXPECT_EQ(exporter->testOption(X::Options(none)), 0);
    }
    X::Options option = X::VorUPDATE;
    for (const int none : {-1, 25}) EXPECT_EQ(exporter->getExportOption(X::OptionsMask(none), option), 0);
    // A failed question still writes its output: the value from before the call is replaced by the
    // null option.
    EXPECT_EQ(option, X::VorNULL_OPTION);
    EXPECT_EQ(chosen(X::VorEXPORT_JT_OVERWRITE), X::VorUPDATE);
    EXPECT_NE(warnings.text().find("invalid option(s) specified\n"), std::string::npos);
    EXPECT_NE(warnings.text().find("invalid option group specified\n"), std::string::npos);
}

TEST_F(ExportOption, ReplacesVersionsThatAreNoLongerWritten) {
    const Messages warnings;
    EXPECT_EQ(exporter->setExportOption(X::VorJT_VERSION_81), 1);
    EXPECT_EQ(
        warnings.text(),
        "WARNING: VorCADExporter::setExportOption( )Support for authoring JT file format 8X is no longer "
        "supported\nSetting Option to VorJT_VERSION_90\n");
    // The replacement is really chosen and not just announced. 83 is the oldest version of the 8
    // series that stays as it was asked for.
    EXPECT_EQ(chosen(X::VorEXPORT_COMPRESSION), X::VorJT_VERSION_90);
    exporter->setExportOption(X::VorJT_VERSION_83);
    EXPECT_EQ(chosen(X::VorEXPORT_COMPRESSION), X::VorJT_VERSION_83);
}

TEST(ExportOptions, CompareVersionsByAge) {
    quill::ExportOptions options;
    // Nothing is chosen yet, and the automatic version lies between the two, at least 80 and below
    // 101.
    EXPECT_TRUE(options.atLeast(X::VorJT_VERSION_80) && options.below(X::VorJT_VERSION_101)) << "automatic";
    options.choose(X::VorJT_VERSION_101);
    EXPECT_TRUE(options.atLeast(X::VorJT_VERSION_101) && !options.atLeast(X::VorJT_VERSION_102));
}

} // namespace
