/*
 * Checks how boundary bodies become triangle and line sets: units, faults, grouping by look,
 * texture coordinates and refused input. The tests build a body, tessellate it through the body, a
 * face, an edge or a kernel tag, and measure what comes back. A face or edge by itself can be
 * tessellated only after prepare() has given it a kernel counterpart. Results arrive through raw
 * pointers, which the tests hand to a Ptr or unref themselves.
 */
#include "Meshes.h"

#include <quill/marbel/Bridge.h>
#include <quill/tarn/graph/Shapes.h>

using namespace quill;

namespace {

using Tessellation = XTTest;

// The cast is unchecked, so the entity must be a VorShape. Without a material rgba stays null, and
// the tests count on an empty vector then, which tells "no material" from black.
std::vector<float> diffuseOf(VorEntity* shape) {
    VorMaterial* material = nullptr;
    float* rgba = nullptr;
    static_cast<VorShape*>(shape)->getMaterial(material);
    if (material) material->getDiffuseColor(rgba);
    return taken(rgba, 4);
}

// A radius of 0.01 m and a height of 0.02 m are 10 and 20 mm, so the volume is pi * 10 * 10 * 20 =
// 2000 pi. The inch scale set beforehand must neither alter that result nor be overwritten by it.
TEST_F(Tessellation, ABodyComesInTheCallersUnitsAndKeepsItsOwnScale) {
    const Ptr<VorXTBody> body = cylinder(0.01, 0.02);
    const int kernelBody = prepare(body).at(0);
    double scale = 0;
    VorXT::processEntityForXTScaling(kernelBody, VorINCHES, scale);
    VorEntityList *shapes = nullptr, *faults = nullptr;
    ASSERT_TRUE(body->tessellate(VorMILLIMETERS, tolerances(0.001), shapes, faults));
    EXPECT_EQ(faults, nullptr);
    // The list comes with no reference counted, so the Ptr in the next statement becomes its sole
    // owner.
    EXPECT_EQ(shapes->refCount(), 0);
    EXPECT_NEAR(volumeOf(*Ptr<VorEntityList>(shapes)), std::numbers::pi * 2000, 2);
    VorXT::getXTScale(kernelBody, scale);
    EXPECT_EQ(scale, 0.0254);
}

TEST_F(Tessellation, AnEdgeThatRunsFarAwayFromItsFaceCostsThatFaceAndLittleTime) {
    const double radius = 1e7;
    const Ptr<VorXTBody> body = prism(4, 0.001, 0.002);
    // Centre and radius are both 1e7, so the circle passes through the origin and reaches x = 2e7,
    // while the prism measures millimetres.
    edgeOf(facesOf(body)[0])
        ->setCurve(F::createXTCircle(Vec{radius, 0, 0}.data(), alongX.data(), alongZ.data(), radius, error),
                   error);
    VorEntityList *shapes = nullptr, *faults = nullptr;
    ASSERT_TRUE(body->tessellate(VorMILLIMETERS, tolerances(0.3), shapes, faults));
    const Ptr<VorEntityList> meshes = shapes;
    ASSERT_TRUE(faults);
    EXPECT_EQ(faults->length(), 1);
    faults->unref();
}

// Faces that look alike share a shape, and the shapes are ordered by their lowest face: red 0 and
// 3, then 1, 4 and 5 without a material, then blue 2.
TEST_F(Tessellation, EachLookIsOneShapeWithTheNumbersOfItsFaces) {
    const Ptr<VorXTBody> body = prism();
    const std::vector<VorXTFace*> faces = facesOf(body);
    faces[0]->setXTMaterial(color(1, 0, 0), error);
    faces[3]->setXTMaterial(color(1, 0, 0), error);
    const Ptr<VorMaterial> blue = VorEntityFactory::createMaterial();
    blue->setDiffuseColor(std::array{0.f, 0.f, 1.f, 1.f}.data(), VorAttrib::VorFIELD_INHERITANCE_UNSET,
                          VorAttrib::VorFIELD_INHERITANCE_UNSET);
    faces[2]->setMaterial(blue, error);

    Ptr<VorEntityList> shapes = tessellated(body);
    ASSERT_EQ(shapes->length(), 3);
    EXPECT_THAT(faceGroupsOf((*shapes)[0]), ElementsAre(0, 3));
    EXPECT_THAT(diffuseOf((*shapes)[0]), ElementsAre(1, 0, 0, 1));
    EXPECT_THAT(faceGroupsOf((*shapes)[1]), ElementsAre(1, 4, 5));
    EXPECT_THAT(diffuseOf((*shapes)[1]), IsEmpty());
    EXPECT_THAT(diffuseOf((*shapes)[2]), ElementsAre(0, 0, 1, 1));
    EXPECT_NEAR(volumeOf(*shapes), 4, 1e-5);

    faces[0]->setXTMaterial(nullptr, error); // the colour goes with its material, also from the kernel
    VorEntityList* again = nullptr;
    tessellated(body);
    // This overload gets a kernel tag and no VorXTBody, so the colours must be found in the
    // kernel. Face 0 has lost its red and joins 1, 4 and 5 in the first shape; blue 2 comes second
    // and red 3 last.
    ASSERT_TRUE(VorXTBody::tessellate(prepare(body).at(0), tolerances(0.01), again));
    shapes = again;
    ASSERT_EQ(shapes->length(), 3);
    EXPECT_THAT(diffuseOf((*shapes)[1]), ElementsAre(0, 0, 1, 1));
    EXPECT_THAT(faceGroupsOf((*shapes)[2]), ElementsAre(3));

    VorXTFace::setXTMaterial(kernelTagOf(faces[0]), color(0, 1, 0),
                             error); // one that it gets by its tag stays
    EXPECT_THAT(diffuseOf((*tessellated(body))[0]), ElementsAre(0, 1, 0, 1));
}

TEST_F(Tessellation, ATextureBringsItsCoordinates) {
    const Ptr<VorXTBody> body = cylinder();
    EXPECT_EQ(Jt::Bindings(meshOf((*tessellated(body))[0])->bindings()).channel(0), 0);
    facesOf(body)[0]->setTexImage(VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST),
                                  error);
    EXPECT_EQ(Jt::Bindings(meshOf((*tessellated(body))[0])->bindings()).channel(0), 2);
}

TEST_F(Tessellation, FacesAndEdgesByThemselves) {
    const Ptr<VorXTBody> body = cylinder();
    VorXTFace* top = facesOf(body)[2];
    VorTriStripSet* strips = nullptr;
    VorLineStripSet* lines = nullptr;
    const Messages warnings;
    EXPECT_FALSE(top->tessellate(tolerances(1), strips));
    EXPECT_THAT(warnings.text(),
                HasSubstr("VorXTFace::tessellate()\nUnable to get XT face from VorXTFace...\n"));
    prepare(body);
    EXPECT_FALSE(VorXTEdge::tessellate(kernelTagOf(top), tolerances(1), lines));
    EXPECT_THAT(warnings.text(), HasSubstr("VorXTEdge::tessellate()\nInvalid MB_EDGE_t handle"));

    // The cylinder is 2 m high with a radius of 1 m, hence the 200 and 100 in centimetres.
    ASSERT_TRUE(top->tessellate(VorCENTIMETERS, tolerances(1, 3), strips));
    EXPECT_NEAR(placeOf(*meshOf(Ptr<VorTriStripSet>(strips)), 0)[2], 200, 1e-3);
    ASSERT_TRUE(edgeOf(top)->tessellate(VorCENTIMETERS, tolerances(1, 3), lines));
    // Steps of 3 degrees give 360 / 3 = 120 points. The Ptr is a temporary that ends with this
    // statement, so circle has to keep the mesh alive itself.
    const auto circle = meshOf(Ptr<VorLineStripSet>(lines));
    EXPECT_GE(circle->numAtoms(), 120u); // the angle counts degrees here
    EXPECT_NEAR(length(placeOf(*circle, 5) - JtVec3d(0, 0, 200)), 100, 1e-3);
}

TEST_F(Tessellation, AStoredScaleOfZeroAndOtherThingsThanBucketsAreRefused) {
    const auto brep = Jt::make<JtXTBrep>();
    brep->appendXtPart(prepare(cylinder()));
    VorXT::setJTXTScale(brep.get(), 0);
    const Ptr<VorEntityList> buckets = VorEntityFactory::createEntityList(),
                             held = VorEntityFactory::createEntityList();
    // Starting from an existing list instead of null lets both calls append to it: one fault after
    // the first, two after the second.
    VorEntityList* faults = held;
    std::vector<Jt::SharedPtr<JtTriStripSet>> sets;
    EXPECT_FALSE(VorXT::tessXTBrep(brep.get(), tolerances(0.01), false, 2, *buckets, sets, faults, VorUNKNOWN,
                                   nullptr));
    ASSERT_EQ(faults->length(), 1);
    EXPECT_EQ(static_cast<VorFault*>((*faults)[0])->getContextString(), "2");
    // The call below names its units, so the stored zero no longer decides and the point is what
    // gets refused.
    buckets->append(VorEntityFactory::createPoint()); // no bucket
    EXPECT_FALSE(VorXT::tessXTBrep(brep.get(), tolerances(0.01), false, 2, *buckets, sets, faults, VorMETERS,
                                   nullptr));
    EXPECT_EQ(faults->length(), 2);
}

} // namespace
