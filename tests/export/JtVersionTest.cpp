/*
 * Checks which JT version gets chosen for a file, given the option asked for and the features its
 * content needs. Features are marked in the global quill::versionContent, directly or by running
 * the steps that prepare properties and shapes; writtenWith then makes the choice and reads the
 * result back from JtLib. Since the marks outlive a single call, they are reset around each test
 * and wherever a test starts on new content. Limits of the library itself are changed between
 * VorEntityFactory::fini and init.
 */
#include "Library.h"

#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/VorPreReleaseEntityFactory.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/export/files/JtVersionContent.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/base/JtLib.h>
#include <quill/tarn/graph/Shapes.h>

namespace {

using quill::JtVersion;
using X = VorCADExporter;

class JtVersionTest : public LibraryTest {
  protected:
    // Also switches the ISO option off, because a test below turns it on and the destructor resets
    // just the marks.
    JtVersionTest() {
        quill::versionContent.reset();
        VorEnvironment::setOption(VorEnvironment::VorEXPORT_ISO_AUTO_JT_VERSION, 0);
    }
    ~JtVersionTest() override { quill::versionContent.reset(); }

    // The choice isn't returned by setJtPartitionVersion but left in JtLib, so it is fetched from
    // there.
    static JtVersion writtenWith(X::Options option) {
        quill::ExportOptions options;
        options.choose(option);
        quill::setJtPartitionVersion(options, nullptr, false);
        unsigned major, minor;
        JtLib::getVersion(major, minor);
        return {int(major), int(minor)};
    }
};

// With several marks the most demanding one decides: attributes95 alone needs 9.5, but together
// with utcDates the result is 10.1. No marks at all give 9.0.
TEST_F(JtVersionTest, IsTheLowestThatHoldsEverything) {
    const struct {
        std::uint64_t features;
        JtVersion version;
    } rows[] = {{0, {9, 0}},
                {quill::xtBrep | quill::attributeProperties, {9, 0}},
                {quill::textureTypes91, {9, 1}},
                {quill::attributes95 | quill::lwpa, {9, 5}},
                {quill::pmi100, {10, 0}},
                {quill::utcDates | quill::attributes95, {10, 1}},
                {quill::pmiContainer, {10, 2}},
                {quill::ulp, {10, 4}},
                {quill::advancedPrimitives | quill::facetXt, {10, 6}},
                {quill::standardMaterials, {10, 8}}};
    for (const auto& [features, version] : rows) {
        // Drops the marks of the previous row, so that each version follows from its own features
        // alone.
        quill::versionContent.reset();
        if (features) quill::markFeatures(features);
        EXPECT_EQ(writtenWith(X::VorJT_VERSION_AUTO), version) << std::hex << features;
    }
    quill::versionContent.reset();
    VorEnvironment::setOption(VorEnvironment::VorEXPORT_ISO_AUTO_JT_VERSION, 1);
    // Without any marks the ISO option raises the result from 9.0 to 9.5.
    EXPECT_EQ(writtenWith(X::VorJT_VERSION_AUTO), (JtVersion{9, 5}));
}

TEST_F(JtVersionTest, IsTheOneAskedForAndTellsWhatThatCantHold) {
    quill::markFeatures(quill::attributes94 | quill::stt);
    const Messages warnings;
    EXPECT_EQ(writtenWith(X::VorJT_VERSION_95), (JtVersion{9, 5}));
    // Just stt is reported, since 9.5 can hold attributes94. The version asked for is kept in
    // spite of the warning.
    EXPECT_EQ(warnings.text(), "WARNING: Has STT data!  Should write to Jt 10.5 and above files \n");
    EXPECT_EQ(writtenWith(X::VorJT_VERSION_106), (JtVersion{10, 6}));
    EXPECT_EQ(writtenWith(X::VorJT_VERSION_83), (JtVersion{9, 0})) << "older ones aren't written";
}

TEST_F(JtVersionTest, NeedsThePreviewForTheNewest) {
    const Messages warnings;
    EXPECT_EQ(writtenWith(X::VorJT_VERSION_RESERVED), (JtVersion{10, 7}));
    EXPECT_NE(warnings.text().find("VorJT_VERSION_108"), std::string::npos);
    VorEntityFactory::fini();
    // Enabled between fini and init; the same request gives 10.7 before this and 10.8 after it.
    _VorPreReleaseEntityFactory::enable(_VorPreReleaseEntityFactory::VorJT_VERSION_108);
    VorEntityFactory::init();
    EXPECT_EQ(writtenWith(X::VorJT_VERSION_RESERVED), (JtVersion{10, 8}));
}

TEST_F(JtVersionTest, FallsBackToWhatTheCoreLayerWrites) {
    VorEntityFactory::fini();
    JtLib::setMaxJtVersion(10, 5);
    VorEntityFactory::init();
    quill::markFeatures(quill::lineStyles106 | quill::standardMaterials);
    const Messages warnings;
    EXPECT_EQ(writtenWith(X::VorJT_VERSION_106), (JtVersion{10, 5}));
    // Marks are checked against the version fallen back to, 10.5, not the 10.6 asked for, hence
    // the line style warning. standardMaterials adds no line of its own.
    EXPECT_EQ(warnings.text(),
              "WARNING: VorCADExporter::exportJt()\n\n\tJT V106 is not supported, reverting to V105\n"
              "WARNING: Has v10.6 linestyle data!  Should write to Jt 10.6 and above files \n");
}

// Writing a file clears the marks; the next one with the same properties needs them again.
TEST_F(JtVersionTest, IsFoundForEachFileAnew) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("bolt", 1);
    part->addProp(VorEntityFactory::createProperty("Checked", 2024, 1, 2, 3, 4, 5, 1, 1, 1));
    quill::setJtPartitionVersion({}, nullptr, true);
    EXPECT_EQ(quill::versionContent.features(), 0u);
    // Applying the properties marks the features they need; here the date raises the version to
    // 10.1.
    _VorHierarchy::cast(part)->applyProperties(nullptr);
    EXPECT_EQ(writtenWith(X::VorJT_VERSION_AUTO), (JtVersion{10, 1}));

    // Has to succeed, as a remaining "Checked" would raise the version again. "Translation Date"
    // carries the same values but leaves it at 9.0, so the key matters and not just the kind of
    // value.
    ASSERT_EQ(part->deleteProp("Checked::"), 1);
    part->addProp(VorEntityFactory::createProperty("Translation Date", 2024, 1, 2, 3, 4, 5, 1, 1, 1));
    quill::versionContent.reset();
    _VorHierarchy::cast(part)->applyProperties(nullptr);
    EXPECT_EQ(writtenWith(X::VorJT_VERSION_AUTO), (JtVersion{9, 0}));
}

TEST_F(JtVersionTest, CountsTextureChannelsOfEachFile) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("bolt", 1);
    const VorEntityPtr<VorTriStripSet> set = VorEntityFactory::createTriStripSet();
    part->addPolyShape(set, 0);
    ASSERT_TRUE(_VorShape::cast(set)->getJtShape()->setBindings(0x2202));
    // Reset after the shape is set up, so that 9.5 can come only from what _generatePolyLODs
    // marks.
    quill::versionContent.reset();
    _VorPart::cast(part)->_generatePolyLODs(nullptr, false);
    EXPECT_EQ(writtenWith(X::VorJT_VERSION_AUTO), (JtVersion{9, 5}));
}

} // namespace
