/*
 * Checks crosshatch patterns and shader parameters. A pattern has groups, and a group has one
 * angle and lines made of segments; the tests follow them through copying, the conversion to the
 * core layer and back, and their use in a material, which takes only a pattern with lines. Shader
 * parameters are checked for keeping just as much of the value union as their type needs.
 */
#include <attributes/AttributesTest.h>

#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorShaderParam.h>
#include <quill/attributes/materials/_VorCrosshatchPattern.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>

#include <cmath>
#include <cstring>

namespace {

class PatternTest : public AttributesTest {
  protected:
    // Starts without groups, so a test that needs lines has to add a group first.
    VorEntityPtr<VorCrosshatchPattern> pattern = VorEntityFactory::createCrosshatchPattern("ANSI31");
    VorCrosshatchLineSegment segments[2] = {{1, 0.5f}, {2, 0.25f}};
};

// A name with ';' or ',' is refused when the pattern is created, so none exists that would break
// its text form later.
TEST_F(PatternTest, RefusesNamesThatItsTextFormCannotHold) {
    for (const char* name : {"", "Steel;Cast", "Cast,Iron"})
        EXPECT_FALSE(VorEntityFactory::createCrosshatchPattern(name)) << name;
}

// Fractions are cut off towards zero, and whole turns are then taken away until the angle is
// between -180 and 180, both of which stay as given. 540 - 360 gives 180, and -190 + 360 gives
// 170. For 1e9 the remainder by 360 is 280, which becomes -80.
TEST_F(PatternTest, BringsAnglesIntoOneTurn) {
    VorCrosshatchGroup* group = nullptr;
    pattern->addGroup(group);
    const struct {
        float given, kept;
    } angles[] = {{45.9f, 45}, {-30.7f, -30}, {540, 180}, {-190, 170}, {-180, -180}, {720, 0}, {1e9f, -80}};
    float angle;
    for (const auto& a : angles) {
        EXPECT_EQ(group->setAngle(a.given), 1);
        group->getAngle(angle);
        EXPECT_EQ(angle, a.kept) << a.given;
    }
    // A refused angle leaves the last good one in place.
    for (float bad : {NAN, INFINITY}) EXPECT_EQ(group->setAngle(bad), 0);
    group->getAngle(angle);
    EXPECT_EQ(angle, -80);
}

TEST_F(PatternTest, CopiesAndGoesThroughTheCoreLayerWhole) {
    VorCrosshatchGroup* group = nullptr;
    pattern->addGroup(group);
    // A group alone doesn't count as lines. The two refused calls below must add nothing either,
    // so that later index 1 is out of range.
    EXPECT_FALSE(pattern->impl()->hasLines());
    EXPECT_EQ(group->addLine(0, segments, 0), 0);
    EXPECT_EQ(group->addLine(2, nullptr, 0), 0);
    EXPECT_EQ(group->addLine(2, segments, 0.5f), 1);
    group->setAngle(45);
    const VorEntityPtr<VorCrosshatchPattern> copy = new VorCrosshatchPattern(*pattern);
    const VorEntityPtr<VorCrosshatchPattern> back =
        _VorCrosshatchPattern::fromJtCrossHatchPattern(*pattern->impl()->toJtCrossHatchPattern());
    // Changed after both copies are made, so a copy that shared its groups with the original would
    // now read 0 and not 45.
    group->setAngle(0); // theirs stays

    for (VorCrosshatchPattern* other : {copy.get(), back.get()}) {
        VorString name;
        other->getName(name);
        EXPECT_EQ(name, "ANSI31");
        ASSERT_EQ(other->getGroup(0, group), 1);
        float angle, offset;
        group->getAngle(angle);
        EXPECT_EQ(angle, 45);
        int count;
        VorCrosshatchLineSegment* read = nullptr;
        ASSERT_EQ(group->getLine(0, count, read, offset), 1);
        EXPECT_TRUE(count == 2 && read[1].phantom == 0.25f && offset == 0.5f);
        // getLine hands out memory that the caller has to give back this way.
        VorEntityFactory::deleteMemory(read);
        EXPECT_EQ(group->getLine(1, count, read, offset), 0);
        EXPECT_EQ(other->getGroup(1, group), 0);
    }
}

TEST_F(PatternTest, MaterialTakesAPatternWithLinesAndIsSharedThen) {
    const VorEntityPtr<VorMaterial> material = VorEntityFactory::createMaterial();
    VorCrosshatchPattern* held = nullptr;
    VorAttrib::Scope scope;
    // The pattern has no lines yet, and the material refuses it.
    EXPECT_EQ(material->setPattern(pattern), 0);
    VorCrosshatchGroup* group = nullptr;
    pattern->addGroup(group);
    group->addLine(2, segments, 0);
    EXPECT_EQ(material->setPattern(pattern), 1);
    material->getPattern(held);
    EXPECT_EQ(held, pattern);
    // While a pattern is held the scope can't be made INSTANCE. Taking the pattern off with null
    // leaves the scope SHARED but lets it be changed again.
    EXPECT_EQ(material->setScope(VorAttrib::VorINSTANCE), 0);
    EXPECT_EQ(material->setPattern(nullptr), 1);
    material->getScope(scope);
    EXPECT_EQ(scope, VorAttrib::VorSHARED);
    EXPECT_EQ(material->setScope(VorAttrib::VorINSTANCE), 1);
}

TEST_F(PatternTest, ShaderParameterKeepsWhatItsTypeHolds) {
    using P = VorShaderParam;
    // The sevens show what a read leaves alone: three floats are written for a V3F, so the fourth
    // is still 7 and the given 9 doesn't come through.
    P::VorShaderValue given{.float4x4Value = {{1, 2, 3, 9}}}, read{.float4x4Value = {{7, 7, 7, 7}}};
    P::VorShaderParamType type;
    P::VorShaderValueClass valueClass;
    const VorEntityPtr<P> vector =
        VorEntityFactory::createShaderParam(P::VorPARAMTYPE_V3F, P::VorVALUECLASS_IMMEDIATE, given);
    EXPECT_EQ(vector->getValue(type, valueClass, read), 1);
    EXPECT_EQ(type, P::VorPARAMTYPE_V3F);
    EXPECT_TRUE(read.floatArrayValue[2] == 3 && read.floatArrayValue[3] == 7);

    // The first byte is 0 and the second 1. Read as a bool this is false, while a read of all four
    // bytes would find something other than zero.
    const unsigned char second[4] = {0, 1};
    std::memcpy(&given, second, 4);
    const VorEntityPtr<P> flag =
        VorEntityFactory::createShaderParam(P::VorPARAMTYPE_BOOL, P::VorVALUECLASS_IMMEDIATE, given);
    flag->getValue(type, valueClass, read);
    EXPECT_FALSE(read.boolValue);

    // These lie just outside the known types, as 3 does for the value class below, and no
    // parameter is made.
    for (int bad : {0, 18})
        EXPECT_FALSE(VorEntityFactory::createShaderParam(P::VorShaderParamType(bad),
                                                         P::VorVALUECLASS_IMMEDIATE, given));
    EXPECT_FALSE(VorEntityFactory::createShaderParam(P::VorPARAMTYPE_INT, P::VorShaderValueClass(3), given));
}

} // namespace
