/*
 * Checks the tessellation parameters that VorCADExporter keeps for each level of detail, and two
 * helpers that act on a part's levels and properties. Parameters go in and out as copies, singly
 * or as a list, so a change to a fetched object has no effect until it is set again. Levels count
 * from 0, and the number of levels decides which indices are valid. Refused calls return 0, and
 * the tests then read the old values back to see that they survived.
 */
#include "Library.h"

#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorFault.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/tarn/graph/JtAggPrimSet.h>
#include <quill/tarn/graph/KivPartNode.h>

namespace {

using P = VorTessParams;

class LodParametersTest : public LibraryTest {
  protected:
    VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    double real(int level, P::TessParamOption option) {
        // The raw pointer is put into a VorEntityPtr at once, so that the object is held while it
        // is read and let go on return. A result of -1 means that no value was obtained.
        VorTessParams* raw = nullptr;
        EXPECT_EQ(exporter->getLODParams(level, raw), 1);
        const VorEntityPtr<VorTessParams> parameters = raw;
        double value = -1;
        if (raw) raw->getParameter(option, value);
        return value;
    }
    int isRelative(int level) {
        VorTessParams* raw = nullptr;
        exporter->getLODParams(level, raw);
        const VorEntityPtr<VorTessParams> parameters = raw;
        int relative = -1;
        raw->getParameter(P::VorTESSELLATION_RELATIVE_CHORDAL, relative);
        return relative;
    }
};

TEST_F(LodParametersTest, BeginWithThreeLevelsEachCoarser) {
    EXPECT_EQ(exporter->getNumLOD(), 3);
    EXPECT_DOUBLE_EQ(real(1, P::VorTESSELLATION_CHORDAL), 0.01);
    EXPECT_DOUBLE_EQ(real(1, P::VorTESSELLATION_ANGULAR), 0.3490658503988659);
    EXPECT_DOUBLE_EQ(real(2, P::VorTESSELLATION_CHORDAL), 0.05);
    EXPECT_DOUBLE_EQ(real(2, P::VorSIMPLIFIER_FRACTION), 1);
}

TEST_F(LodParametersTest, GrowFromTheLastLevelAndKeepWhatIsOutOfUse) {
    EXPECT_EQ(exporter->setNumLOD(5), 1);
    // The two new levels take over the values of level 2, the last of the three that were there.
    EXPECT_DOUBLE_EQ(real(4, P::VorTESSELLATION_CHORDAL), 0.05);
    const VorEntityPtr<VorTessParams> own =
        VorEntityFactory::createTessParams(0.1f, 0.2f, 0, 0, 0, 0, 0, 0, "own");
    EXPECT_EQ(exporter->setLODParams(4, own), 1);
    // This change comes after the exporter has taken the parameters and must not reach it; the
    // check at the end expects 0.2, not 0.9.
    own->setParameter(P::VorTESSELLATION_CHORDAL, 0.9);
    // Level 4 is now out of range and can be neither read nor set, but its parameters are kept for
    // a later increase.
    exporter->setNumLOD(2);
    Messages errors(VorInfo::VorERROR), warnings;
    VorTessParams* none = nullptr;
    EXPECT_EQ(exporter->getLODParams(4, none), 0);
    EXPECT_EQ(exporter->setLODParams(4, own), 0);
    // Index 0 is valid here, so it is the null parameters that are refused.
    EXPECT_EQ(exporter->setLODParams(0, nullptr), 0);
    EXPECT_EQ(exporter->setNumLOD(0), 0);
    EXPECT_EQ(warnings.text(),
              "WARNING: VorCADExporter::setNumLOD()\ninvalid input, number of lods less than 1\n");
    EXPECT_NE(errors.text().find("Invalid LOD index."), std::string::npos);
    // Growing again brings back the level's former 0.2 instead of filling it from the last level
    // in use, which would give 0.05.
    exporter->setNumLOD(5);
    EXPECT_FLOAT_EQ(float(real(4, P::VorTESSELLATION_CHORDAL)), 0.2f) << "the exporter has a copy";
}

TEST_F(LodParametersTest, ComeAndGoAsAList) {
    VorEntityPtr<VorEntityList> list;
    ASSERT_EQ(exporter->getLODParams(list), 1);
    ASSERT_EQ(list->length(), 3);
    // The list holds copies, so the exporter's own level 2 still has a fraction of 1 afterwards.
    static_cast<VorTessParams*>((*list)[2])->setParameter(P::VorSIMPLIFIER_FRACTION, 0.25);
    EXPECT_DOUBLE_EQ(real(2, P::VorSIMPLIFIER_FRACTION), 1);
    // With the first entry gone, the former level 2 moves to index 1 and takes its 0.25 along.
    // Setting the list also sets the number of levels to its length.
    list->remove(0, 1);
    EXPECT_EQ(exporter->setLODParams(list), 1);
    EXPECT_EQ(exporter->getNumLOD(), 2);
    EXPECT_DOUBLE_EQ(real(1, P::VorSIMPLIFIER_FRACTION), 0.25);

    const Messages warnings;
    // One entry of another type makes the whole list invalid. The exporter names its index and
    // keeps the levels it had.
    list->replace(1, VorEntityFactory::createPart("no level", 1));
    EXPECT_EQ(exporter->setLODParams(list), 0);
    EXPECT_EQ(exporter->setLODParams(nullptr), 0);
    EXPECT_NE(warnings.text().find("Invalid list entry in TessParamsList at index 1\n"), std::string::npos);
    EXPECT_DOUBLE_EQ(real(1, P::VorSIMPLIFIER_FRACTION), 0.25);
}

TEST_F(LodParametersTest, MeasureChordsAsTheExporterSays) {
    const VorEntityPtr<VorTessParams> absolute =
        VorEntityFactory::createTessParams(0, -0.2f, 0, 0, 0, 0, 0, 0, "");
    exporter->setLODParams(1, absolute);
    // The exporter's setting overrides the level's own: relative at first, then absolute for all
    // levels. Under VorPER_LOD level 1 is absolute by its own parameters while level 0 is relative
    // again, so the override hasn't altered either.
    EXPECT_EQ(isRelative(1), 1);
    exporter->setExportOption(VorCADExporter::VorABSOLUTE);
    EXPECT_EQ(isRelative(0), 0);
    exporter->setExportOption(VorCADExporter::VorPER_LOD);
    EXPECT_EQ(isRelative(0), 1);
    EXPECT_EQ(isRelative(1), 0);
}

TEST_F(LodParametersTest, KeepPrecisionInItsRange) {
    EXPECT_EQ(exporter->setULPPrecision(0.1f), 1);
    // NaN fails every comparison, so a check that merely looks for values below or above the
    // limits would let it through.
    for (const float wrong : {0.2f, 0.0f, -1.0f, std::numeric_limits<float>::quiet_NaN()})
        EXPECT_EQ(exporter->setULPPrecision(wrong), 0);
    float precision = 0;
    exporter->getULPPrecision(precision);
    EXPECT_EQ(precision, 0.1f);
}

TEST_F(LodParametersTest, AreWrittenOntoPartsAsText) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("bolt", 1);
    const double degrees[] = {15, 20.5, -0.0};
    EXPECT_TRUE(quill::writeTessProperty("Angular", degrees, *part, nullptr));
    VorProperty* property = nullptr;
    ASSERT_EQ(part->getProp("Angular", property), 1);
    VorString key, text;
    property->getInternal(key, text);
    // Values are written with six decimals and single spaces between them. Plain printf formatting
    // would give -0.000000 for the last one, so the sign of a negative zero has to be dropped
    // first.
    EXPECT_EQ(text, VorString("15.000000 20.500000 0.000000"));
}

TEST_F(LodParametersTest, LeaveOutLevelsWithNothingInThem) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("bolt", 1);
    const auto addLevel = [&](int level, const Jt::SharedPtr<JtNode>& node) {
        _VorPart::cast(part)->lodGroup(node.get(), level);
    };
    const auto triangle = Jt::make<JtTriStripSet>();
    const float coords[] = {0, 0, 0, 1, 0, 0, 0, 1, 0};
    triangle->topoMesh()->addPrimitive(0, 3, coords);
    const auto nested = Jt::make<JtGroup>();
    nested->appendChild(triangle);
    const auto solid = Jt::make<JtAggPrimSet>();
    solid->add(JtAggPrimSet::SPHERE, {}, 1);
    // Levels 1 and 4 are empty, one as a strip set without strips and one as a group without
    // children. The triangle in level 2 is found only by looking inside the group, and the sphere
    // in level 3 counts although it has no strips.
    addLevel(0, triangle);
    addLevel(1, Jt::make<JtTriStripSet>());
    addLevel(2, nested);
    addLevel(3, solid);
    addLevel(4, Jt::make<JtGroup>());
    _VorPart::cast(part)->_generatePolyLODs(nullptr, false);

    const Messages warnings;
    const VorEntityPtr<VorEntityList> faults = VorEntityFactory::createEntityList(0);
    quill::pruneDegenerateLODs(*part, faults);
    JtNode& levels = *_VorPart::cast(part)->rangeLOD();
    ASSERT_EQ(levels.numChildren(), 3);
    // The remaining levels close up: old level 2 is now child 1 and old level 3 is child 2. Each
    // removed level has left one fault.
    EXPECT_EQ(levels.child(1)->child(0), nested.get());
    EXPECT_EQ(levels.child(2)->child(0), solid.get());
    ASSERT_EQ(faults->length(), 2);
    EXPECT_EQ(static_cast<VorFault*>((*faults)[1])->getCode(), VorFault::VorEXPORT_DEGENERATE_LOD_FAULT);
    EXPECT_NE(warnings.text().find("The part: bolt has a degenerate LOD."), std::string::npos);
}

} // namespace
