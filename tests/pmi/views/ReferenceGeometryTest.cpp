/*
 * Sets and reads the looks, widths, layers and shapes of reference geometry through its public
 * calls, which report success by their return value. The fixture creates the entities, and refused
 * calls are also checked for their message text. Where a public call can't show or make a state,
 * the test goes through getImpl, for instance to imitate an import or to store an arrow name that
 * has no enum value of its own.
 */
#include "Fixture.h"

#include <quill/pmi/views/PMIMulticadData.h>

#include <climits>
#include <cmath>

namespace {

using ReferenceGeometry = ViewsFixture;

TEST_F(ReferenceGeometry, LooksAreUnsetAtFirstAndCheckedForTheMultiCADForm) {
    auto& point = create<VorPMIReferencePoint>();
    // Filled with 9 so that the zeros written by the failing getter can be seen. The shininess
    // getter likewise fails but still writes its default, 15.
    std::array<double, 4> c{9, 9, 9, 9};
    double shine = 0;
    EXPECT_EQ(refusal([&] { return point.getMaterialAmbientColour(c[0], c[1], c[2], c[3]); }),
              "WARNING: Failed to get material.ambient\n");
    EXPECT_TRUE(c == (std::array<double, 4>{}) && !point.getMaterialShininess(shine) && shine == 15);

    // With form 2 the components must lie in 0 to 1. Both bad ones are reported by a single call,
    // and NAN counts as out of range.
    VorEnvironment::setOption(VorEnvironment::VorPMI_SEMANTIC_MAPPING_FEATURES, 2);
    EXPECT_EQ(
        refusal([&] { return point.setMaterialDiffuseColour(1.5, 0, NAN, 1); }),
        "ERROR: Failed to set material.diffuse\nSupplied value for red is not within range [0.0, 1.0].\n"
        "ERROR: Failed to set material.diffuse\nSupplied value for blue is not within range [0.0, 1.0].\n");
    EXPECT_REFUSED(point.setMaterialShininess(0.5), "Supported range is from [1.0,128.0]");
    // With form 1 the same 1.5 is accepted and comes back unchanged.
    VorEnvironment::setOption(VorEnvironment::VorPMI_SEMANTIC_MAPPING_FEATURES, 1);
    EXPECT_TRUE(point.setMaterialDiffuseColour(1.5, 0, 0, 1) &&
                point.getMaterialDiffuseColour(c[0], c[1], c[2], c[3]) && c[0] == 1.5);
    EXPECT_TRUE(point.unsetMaterialDiffuseColour() &&
                !point.getMaterialDiffuseColour(c[0], c[1], c[2], c[3]));
}

TEST_F(ReferenceGeometry, APixelWidthReachesThePolylineInEitherOrder) {
    auto& point = create<VorPMIReferencePoint>();
    EXPECT_TRUE(point.setPoint(1, 2, 3) && point.setWidth(WidthMeasurementPIXELS, 2.7));
    // The polyline takes whole pixels, so 2.7 is cut to 2, while getWidth further down still
    // returns 2.7.
    EXPECT_THAT(point.getImpl()->polylines.widths, ElementsAre(2));
    const quill::pmi::MulticadKeys keys(*point.getImpl());
    point.getImpl()->multicad.reset(); // as an import leaves it
    point.getImpl()->merge(keys);
    // This point is set after the width was merged back, and its polyline must still get the 2.
    // Widths in metres or by name don't touch the polyline.
    EXPECT_TRUE(point.setPoint(4, 5, 6) && point.setWidth(WidthMeasurementMETERS, 0.5) &&
                point.setWidth("thin"));
    EXPECT_THAT(point.getImpl()->polylines.widths, ElementsAre(2));
    // The pixel width is not among the properties here, although it can still be read.
    EXPECT_THAT(contentOf(*point.getImpl()), ElementsAre("width.meterWidth=0.5*", "width.name=thin*"));
    double width = 0;
    EXPECT_TRUE(point.getWidth(WidthMeasurementPIXELS, width) && width == 2.7);
    EXPECT_REFUSED(point.setWidth(WidthMeasurementPIXELS, 0), "setWidth( )\n width must be greater then 0\n");
    EXPECT_REFUSED(point.setWidth(""), "setWidth( ).\nnamedWidth must not be NULL\n");
    // One call clears the pixel, metre and named widths together.
    EXPECT_TRUE(point.unsetWidth() && point.numProperties() == 0 &&
                !point.getWidth(WidthMeasurementPIXELS, width));
}

TEST_F(ReferenceGeometry, OneLayerAtATime) {
    auto& axis = create<VorPMIReferenceAxis>();
    int layer = 0;
    // EXPECT_FALSE over "||" demands that both calls fail: the negative layer is refused and
    // nothing is stored.
    EXPECT_FALSE(axis.setLayer(-1) || axis.getLayer(layer));
    // A second layer is refused rather than replacing the first; it has to be unset before 5 can
    // be set.
    EXPECT_TRUE(axis.setLayer(3) && !axis.setLayer(5) && axis.getLayer(layer) && layer == 3);
    EXPECT_TRUE(axis.unsetLayer() && axis.setLayer(5));
}

TEST_F(ReferenceGeometry, Shapes) {
    // Four points of three numbers. The shape calls below share them, some starting at the second
    // point.
    const double corners[] = {0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0.1};
    double* out = nullptr;
    int count = 0;
    auto& plane = create<VorPMIReferencePlane>();
    EXPECT_FALSE(plane.setPlane(nullptr) || plane.getPlane(out));
    ASSERT_TRUE(plane.setPlane(corners) && plane.getPlane(out));
    // Five points come back for the four given, the first being repeated to close the outline.
    EXPECT_THAT(taken(out, 15), ElementsAre(0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0.1, 0, 0, 0));

    auto& cylinder = create<VorPMIReferenceCylinder>();
    EXPECT_FALSE(cylinder.setCylinderPoints(2, corners) || cylinder.setCylinderPoints(3, nullptr));
    // Three coordinates per point would overflow an int here, and the array holds just four
    // points, so the count must be refused before anything is read.
    EXPECT_FALSE(cylinder.setCylinderPoints(INT_MAX, corners) ||
                 create<VorPMIReferenceCircle>().setCirclePoints(INT_MAX, corners));
    ASSERT_TRUE(cylinder.setCylinderPoints(3, corners + 3) && cylinder.getCylinderPoints(count, out));
    // 0.1 comes back as 0.1f: cylinder points pass through float, whereas the plane above kept its
    // doubles.
    EXPECT_THAT(taken(out, 3 * count), ElementsAre(1, 0, 0, 1, 1, 0, 0, 1, 0.1f));

    auto& system = create<VorPMICoordinateSystem>();
    Point origin, x, y;
    EXPECT_FALSE(system.setCoordinateFrame(corners, nullptr, corners));
    // Without a frame the getter still succeeds and gives a default one, whose y axis is 0,0,1.
    EXPECT_TRUE(system.unsetCoordinateFrame() &&
                system.getCoordinateFrame(origin.data(), x.data(), y.data()));
    EXPECT_TRUE(x == (Point{1, 0, 0}) && y == (Point{0, 0, 1}));
    EXPECT_REFUSED(system.setEndArrows(VorPMIReferenceGeometryArrowType(2)),
                   "setEndArrows( )\nFailed to set arrow type\n");

    auto& axis = create<VorPMIReferenceAxis>();
    // Written as a raw property because the name has no arrow type to pass to the setter. The
    // getter succeeds and reports it as unsupported.
    axis.getImpl()->setProperty("JT END ARROW TYPE", "SPHERE", Hidden);
    VorPMIReferenceGeometryArrowType arrow{};
    EXPECT_TRUE(axis.getEndArrow(arrow) && arrow == RefGeomArrowTypeUnsupported);
    const VorEntityPtr<VorPMIReferenceAxis> copy = new VorPMIReferenceAxis(axis);
    // A copy made by the constructor refuses all of these changes, the unset calls included.
    EXPECT_FALSE(copy->setAxis(corners) || copy->unsetAxis() || copy->setVisibility(0) || copy->setLayer(1) ||
                 copy->unsetEndArrow());
}

} // namespace
