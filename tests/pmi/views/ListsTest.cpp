/*
 * Removes and adds items in the indexed lists of several entities and checks that later items move
 * down without gaps, taking references, properties and text pointers along. It also checks
 * additions refused because of what already exists or a limit. Many expectations chain calls with
 * &&, so the calls run left to right and each relies on the state left by the one before.
 */
#include "Fixture.h"

// What happens to the rest when an item of a list goes, and what may be added beside what.

namespace {

using Lists = ViewsFixture;

TEST_F(Lists, AnAreaTakesItsCurvesAlong) {
    auto& region = create<VorPMIRegion>();
    for (int area = 0; area < 3; ++area) {
        region.addArea();
        region.setAreaWidth(area, area, Visible);
        // The ids 0, 1, 10, 11, 20 and 21 record the area and position of each addition, so the
        // lists expected below show which curve moved.
        for (int curve = 0; curve < 2; ++curve)
            EXPECT_TRUE(region.addAreaCurveReference(area, 10 * area + curve, 48));
    }
    EXPECT_REFUSED(region.addAreaCurveReference(3, 1, 49), "( ).\nSupplied index out of bounds\n");
    EXPECT_REFUSED(region.addAreaCurveReference(0, 1, 49), "Reference is not to a curve");
    // Area 1 goes with curves 10 and 11, making the old area 2 the new area 1. Then curve 0 goes
    // and curve 1 takes position 0, so nothing is left at position 1.
    EXPECT_TRUE(region.unsetArea(1) && region.unsetAreaCurveReference(0, 0) &&
                !region.unsetAreaCurveReference(0, 1));
    EXPECT_THAT(referencesOf(*region.getImpl(), 1),
                ElementsAre("1/48/18@0.0", "20/48/18@1.0", "21/48/18@1.1"));
    EXPECT_THAT(contentOf(*region.getImpl()),
                ElementsAre("Area[0].width=0", "Area[0]=*", "Area[1].width=2", "Area[1]=*"));
    double size = 0;
    EXPECT_REFUSED(region.getAreaHeight(1, size), "Failed to get the height of Area with index 1\n");

    int id = 0, type = 0;
    VorString path;
    EXPECT_TRUE(region.addFace(5, 49) && region.addFace(6, 49) && !region.addFace(7, 48) &&
                region.unsetFace(0));
    EXPECT_TRUE(region.getFace(0, id, type, path) && id == 6 && !region.getFace(1, id, type, path));
    // Three curves and face 6 make up the four associations.
    EXPECT_TRUE(region.getAreaCurveReference(1, 1, id, type, path) && id == 21 &&
                part->numPMIAssociation() == 4);
}

TEST_F(Lists, ARegionHasNoGapsWhenItsNodeDeletesAssociations) {
    auto& region = create<VorPMIRegion>();
    ASSERT_TRUE(region.addArea() && region.addArea() && region.addFace(5, 49));
    for (const int curve : {10, 0, 1, 11}) ASSERT_TRUE(region.addAreaCurveReference(curve / 10, curve, 48));
    // The part deletes its two oldest associations, face 5 and curve 10, without going through the
    // region's unset methods. Curve 11 must still move to position 0 of area 1, and face 7 must
    // follow face 6.
    ASSERT_TRUE(region.addFace(6, 49) && part->DeletePMIAssociation(0, 2) && region.addFace(7, 49));
    EXPECT_THAT(referencesOf(*region.getImpl(), 1),
                ElementsAre("0/48/18@0.0", "1/48/18@0.1", "11/48/18@1.0"));
    EXPECT_THAT(referencesOf(*region.getImpl(), 2), ElementsAre("6/49/18@0", "7/49/18@1"));
}

TEST_F(Lists, ANewPatternStartsAfresh) {
    auto& hatch = create<VorPMICrosshatch>();
    VorPMICrosshatchPattern *pattern = nullptr, *second = nullptr;
    EXPECT_FALSE(hatch.unsetPattern());
    EXPECT_REFUSED(hatch.getPattern(pattern), "CrosshatchPattern does not exist\n");
    ASSERT_TRUE(hatch.addPattern(pattern) && pattern->setAngle(1, Visible));
    EXPECT_REFUSED(hatch.addPattern(second), "CrosshatchPattern already exists\n");
    double angle = 0;
    // The angle was set on the first pattern, so reading it from the new one must fail.
    EXPECT_TRUE(!second && hatch.unsetPattern() && hatch.addPattern(pattern) && !pattern->getAngle(angle));
}

TEST_F(Lists, TheHostsPointerFollowsTheTextOfAFit) {
    auto& fit = create<VorPMIFitDesignation>();
    VorPMIText *texts[4], *found = nullptr;
    for (int i = 0; i < 4; ++i)
        ASSERT_TRUE(fit.addFitDesignationText() && fit.addFitDesignationTextText(i, texts[i]));
    EXPECT_REFUSED(fit.addFitDesignationText(), "already has 4 FitDesignationTexts");
    // Index 3 becomes 2. The font is set afterwards through the old pointer, so it must be stored
    // under the new index.
    ASSERT_TRUE(fit.unsetFitDesignationText(1) && texts[3]->setFont("last", Visible));
    EXPECT_TRUE(fit.getFitDesignationTextText(2, found) && found == texts[3]);
    EXPECT_TRUE(fit.getImpl()->hasKey("FitDesignationText[2].Text.font"));
    // The new entry reuses index 3 but must not inherit the text that once stood there.
    EXPECT_TRUE(fit.addFitDesignationText() && !fit.getFitDesignationTextText(3, found));
}

TEST_F(Lists, WhatExcludesWhat) {
    auto& edge = create<VorPMIEdgeCondition>();
    VorPMIEdgeConditionDirection* direction = nullptr;
    EXPECT_TRUE(edge.addVertical(direction));
    EXPECT_REFUSED(edge.addVerticalHorizontal(direction), "( )\nVertical already exists\n");
    EXPECT_TRUE(edge.unsetVertical() && edge.addVerticalHorizontal(direction));
    EXPECT_REFUSED(edge.addHorizontal(direction), "( )\nVerticalHorizontal already exists\n");

    auto& table = create<VorPMITable>();
    VorPMITableRow* row = nullptr;
    EXPECT_REFUSED(table.addRow(row), "setRowCount needs to be called");
    EXPECT_TRUE(table.setRowCount(1, Visible) && table.addRow(row));
    EXPECT_REFUSED(table.addRow(row), "permited by row count");
}

TEST_F(Lists, ParametersAndPositionsMoveDown) {
    auto& callout = create<VorPMICalloutDimension>();
    VorPMIParameterDimension *first = nullptr, *second = nullptr;
    ASSERT_TRUE(callout.addParameterDimension(first) && callout.addParameterDimension(second));
    // The getter overwrites first before the comparison, so equality shows that the second
    // parameter moved to index 0.
    EXPECT_TRUE(callout.unsetParameterDimension(0) && callout.getParameterDimension(0, first) &&
                first == second);
    EXPECT_EQ(refusal([&] { return callout.getParameterDimension(1, first); }),
              "ERROR: Failed to get Supplied index out of bounds\n\n");
    // It held the second parameter until the failed call, which therefore has to reset its output.
    EXPECT_EQ(first, nullptr);

    auto& line = create<VorPMICenterline>();
    for (const double x : {1, 2, 3}) line.addPosition(x, 0, 0, Visible);
    // With x = 1 gone, index 1 holds x = 3 and is overwritten, while index 2 no longer exists. The
    // trailing asterisk expected below marks the hidden position.
    EXPECT_TRUE(line.unsetPosition(0) && line.setPosition(1, 4, 5, 6, Hidden) &&
                !line.setPosition(2, 0, 0, 0, Hidden));
    EXPECT_THAT(contentOf(*line.getImpl()), ElementsAre("Position[0]=2 0 0", "Position[1]=4 5 6*"));
}

} // namespace
