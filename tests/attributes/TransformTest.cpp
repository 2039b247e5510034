/*
 * Tests the 4 x 4 matrices behind VorTransform: building them step by step, inverting, adding and
 * subtracting them, and handing out their elements. The fixture's transform starts as the
 * identity, and move() sends a point through a matrix as a row vector. Translation therefore lies
 * in the last row, elements 12 to 14, and a step added later acts on the outcome of the earlier
 * ones.
 */
#include <attributes/AttributesTest.h>

#include <quill/attributes/VorTransform.h>
#include <quill/attributes/_VorTransform.h>
#include <quill/tarn/graph/attributes/Attributes.h>

namespace {

class TransformTest : public AttributesTest {
  protected:
    static const JtMatrix4d& matrixOf(const VorTransform& t) { return quill::impl(t).xform()->matrix(); }
    static JtVec4<double> move(const VorTransform& t, const JtVec4<double>& p) {
        return matrixOf(t).multVecLeft(p);
    }

    VorEntityPtr<VorTransform> transform = VorEntityFactory::createTransform();
};

TEST_F(TransformTest, AppliesEachStepAfterTheLast) {
    EXPECT_EQ(transform->rotate(VorTransform::VorZ, VorTransform::VorDEGREES, 90.0), 1);
    EXPECT_EQ(transform->scale(2.0), 1);
    EXPECT_EQ(transform->translate(1.0, 2.0, 3.0), 1);
    // (1, 0, 0) turns to (0, 1, 0), grows to (0, 2, 0) and moves to (1, 4, 3).
    const JtVec4<double> p = move(*transform, {1, 0, 0, 1});
    EXPECT_NEAR(p[0], 1, 1e-12);
    EXPECT_NEAR(p[1], 4, 1e-12);
    EXPECT_NEAR(p[2], 3, 1e-12);
    double determinant;
    EXPECT_EQ(transform->determinant(determinant), 1);
    // Doubling along three axes gives 2 * 2 * 2; turning and moving don't change the determinant.
    EXPECT_NEAR(determinant, 8, 1e-12);
}

TEST_F(TransformTest, TurnsAboutEveryAxisAndRefusesOthers) {
    const double next[][4] = {
        {0, 1, 0, 1}, {0, 0, 1, 1}, {1, 0, 0, 1}}; // from it a quarter turn leads to the one after
    for (int axis = 0; axis < 3; ++axis) {
        const VorEntityPtr<VorTransform> turn = VorEntityFactory::createTransform();
        turn->rotate(VorTransform::AxisID(axis), VorTransform::VorRADIANS, 1.5707964f);
        const JtVec4<double> p = move(*turn, JtVec4<double>::from(next[axis]));
        for (int i = 0; i < 4; ++i) EXPECT_NEAR(p[i], next[(axis + 1) % 3][i], 1e-6) << axis;
    }
    EXPECT_EQ(transform->rotate(VorTransform::AxisID(3), VorTransform::VorDEGREES, 90.0), 0);
    EXPECT_TRUE(said("_VorAttrib::rotate() ERROR"));
    EXPECT_TRUE(matrixOf(*transform).isIdentity());
}

TEST_F(TransformTest, InvertsWhatCanBeInverted) {
    // The determinant is 30, so an inverse exists, but with zeros on the diagonal an elimination
    // has to swap rows to find it.
    const double elements[] = {0, 2, 0, 0, 0, 0, 5, 0, 3, 1, 0, 0, 4, 5, 6, 1};
    EXPECT_EQ(transform->setTElements(elements), 1);
    VorEntityPtr<VorTransform> inverse = transform->createInverse();
    ASSERT_TRUE(inverse);
    *inverse *= *transform;
    for (int i = 0; i < 4; ++i)
        for (int j = 0; j < 4; ++j) EXPECT_NEAR(matrixOf(*inverse)[i][j], i == j, 1e-12);

    transform->scale(0.0);
    EXPECT_FALSE(transform->createInverse());
    EXPECT_TRUE(said("Unable to create inverse of transform."));
}

TEST_F(TransformTest, OperatorsChangeTheirLeftSide) {
    *transform + *transform;
    // The sum is not assigned to anything, so 1 + 1 shows up here only because the operator writes
    // into its left side.
    EXPECT_EQ(matrixOf(*transform)[0][0], 2);
    *transform - *VorEntityPtr<VorTransform>(VorEntityFactory::createTransform());
    EXPECT_TRUE(matrixOf(*transform).isIdentity());
}

TEST_F(TransformTest, HandsItsElementsOutRowByRow) {
    transform->translate(7.0f, 8.0f, 9.0f);
    double* wide = nullptr;
    float* narrow = nullptr;
    // Both overloads hand out an array of their own, which the caller gives back with
    // deleteMemory.
    EXPECT_EQ(transform->getTElements(wide), 1);
    EXPECT_EQ(transform->getTElements(narrow), 1);
    EXPECT_EQ(wide[12], 7);
    EXPECT_EQ(narrow[14], 9);
    const VorEntityPtr<VorTransform> copy = VorEntityFactory::createTransform(wide);
    EXPECT_TRUE(*copy == *transform);
    VorEntityFactory::deleteMemory(wide);
    VorEntityFactory::deleteMemory(narrow);
    EXPECT_EQ(transform->setTElements(static_cast<double*>(nullptr)), 0);
}

} // namespace
