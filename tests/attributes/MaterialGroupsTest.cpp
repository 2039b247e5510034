/*
 * Checks when two looks count as the same and how looks are sorted into groups.
 * attributesEqualWithTolerance compares single attributes; AttributeBucket holds the attributes of
 * one look together with the faces that have it, and the find functions search a list of buckets
 * from a given position. BucketFinder gives the same answers while it adds a bucket for each look
 * that is new. The last tests carry materials, properties and dates over from the core layer. One
 * of them reads the global versionContent, which gathers features until it is reset.
 */
#include <attributes/AttributesTest.h>

#include <quill/attributes/CoreAttributes.h>
#include <quill/attributes/VorTexImage.h>
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/tarn/graph/attributes/Material.h>

namespace {

using MaterialGroupsTest = AttributesTest;

// Sets the ambient colour alone, so two such materials can differ in nothing else.
VorEntityPtr<VorMaterial> grey(float value) {
    VorEntityPtr<VorMaterial> material = VorEntityFactory::createMaterial();
    const float color[] = {value, value, value, 1};
    material->setAmbientColor(color, VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
    return material;
}

// The value is 1 for each key, which leaves the keys as the only difference.
void addProps(VorMaterial& material, std::initializer_list<const char*> keys) {
    for (const char* key : keys) material.addProp(VorEntityFactory::createProperty(key, 1));
}

// A step of 0.002 is taken for none and one of 0.01 is not. The sign counts, so 0.5 and -0.5 are
// different.
TEST_F(MaterialGroupsTest, TakesSmallDifferencesOfColorForNone) {
    EXPECT_TRUE(quill::attributesEqualWithTolerance(grey(0.5f), grey(0.502f)));
    EXPECT_FALSE(quill::attributesEqualWithTolerance(grey(0.5f), grey(0.51f)));
    EXPECT_FALSE(quill::attributesEqualWithTolerance(grey(0.5f), grey(-0.5f)));
}

TEST_F(MaterialGroupsTest, TellsWhatIsNoColourApart) {
    const auto a = grey(0.5f), b = grey(0.5f);
    // The order of properties doesn't matter, but their keys do: after the next additions both
    // have three, and one key differs.
    addProps(*a, {"x", "y"});
    addProps(*b, {"y", "x"});
    EXPECT_TRUE(quill::attributesEqualWithTolerance(a, b));
    addProps(*a, {"z"});
    addProps(*b, {"other"});
    EXPECT_FALSE(quill::attributesEqualWithTolerance(a, b));
    const auto named = grey(0.5f), standard = grey(0.5f);
    named->setName("steel");
    setSvm(standard, "{}");
    for (const auto& other : {named, standard})
        EXPECT_FALSE(quill::attributesEqualWithTolerance(grey(0.5f), other));

    // Each call makes a new texture, so the comparison can't succeed by pointer and has to look at
    // the content.
    const auto texture = [] {
        return VorEntityPtr(VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST));
    };
    const VorEntityPtr<AttributeBucket> bucket = new AttributeBucket;
    const auto wood = texture();
    bucket->addAttrib(texture());
    EXPECT_TRUE(bucket->hasEqualAttrib(wood));
    wood->setName("wood");
    EXPECT_FALSE(bucket->hasEqualAttrib(wood));
}

TEST_F(MaterialGroupsTest, FindsTheBucketOfAFace) {
    const VorEntityPtr<VorTexImage> texture =
        VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST);
    const VorEntityPtr<AttributeBucket> plain = new AttributeBucket, painted = new AttributeBucket,
                                        textured = new AttributeBucket;
    painted->addAttrib(grey(0.5f));
    textured->addAttrib(grey(0.5f));
    textured->addAttrib(texture);
    textured->addEntity(texture, 42);
    const VorEntityPtr<VorEntityList> buckets = VorEntityFactory::createEntityList();
    for (AttributeBucket* bucket : {textured.get(), painted.get(), plain.get()}) buckets->append(bucket);

    int index;
    // The textured bucket at 0 holds an equal grey as well, but also a texture, so it is passed
    // over for the painted one at 1. The bucket must have this attribute and no other, which is
    // also why the texture alone isn't found.
    EXPECT_EQ(quill::findBucketWithAttrib(*buckets, grey(0.501f), index), 1);
    EXPECT_EQ(index, 1);
    EXPECT_EQ(quill::findBucketWithAttrib(*buckets, texture, index), 0);
    // Null asks for the bucket without attributes.
    EXPECT_EQ(quill::findBucketWithAttrib(*buckets, nullptr, index), 1);
    EXPECT_EQ(index, 2);
    EXPECT_EQ(quill::findBucketByFace(*buckets, 42, index), 1);
    EXPECT_EQ(index, 0);
    // The last argument is where the search starts. The face is in bucket 0, so from 1 on there is
    // no hit, and the index becomes -1.
    EXPECT_EQ(quill::findBucketByFace(*buckets, 42, index, 1), 0);
    EXPECT_EQ(index, -1);
}

TEST_F(MaterialGroupsTest, SortsEachLookToTheFirstThatEqualsIt) {
    const VorEntityPtr<VorTexImage> texture =
        VorEntityFactory::createTexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST);
    const VorEntityPtr<VorEntityList> buckets = VorEntityFactory::createEntityList();
    quill::BucketFinder finder(*buckets);
    // Builds a fresh bucket for each call, so places are found by equal content. The order of the
    // attributes makes no difference.
    const auto place = [&](std::initializer_list<VorAttrib*> attribs) {
        const VorEntityPtr<AttributeBucket> look = new AttributeBucket;
        for (VorAttrib* attrib : attribs) look->addAttrib(attrib);
        return finder.placeOf(look);
    };
    EXPECT_EQ(place({grey(0.5f), texture}), 0);
    EXPECT_EQ(place({texture, grey(0.5f)}), 0);
    EXPECT_EQ(place({grey(0.5f)}), 1);
    EXPECT_EQ(place({}), 2);
    // The finder isn't told about this one. It is a second empty look, at position 3, and the
    // first at 2 must still be the answer.
    buckets->append(new AttributeBucket); // by another
    EXPECT_EQ(place({}), 2);

    // As a search through all of them would
    int index = -1;
    float value = 0.25f;
    // The value climbs from 0.25 to about 2.7 and then falls to about 0.11, in steps small enough
    // for neighbours to count as equal. On the way down it lies near buckets made on the way up,
    // where more than one may fit and the first has to win.
    for (int i = 0; i < 1600; ++i, value *= i < 800 ? 1.003f : 0.996f) {
        const VorEntityPtr<VorMaterial> material = grey(value);
        // Must be worked out before placeOf runs, since that may lengthen the list. A look that
        // isn't found is expected at the old length, the place of the next bucket.
        const int expected =
            quill::findBucketWithAttrib(*buckets, material, index) ? index : buckets->length();
        EXPECT_EQ(place({material}), expected);
    }
    // Makes sure that the loop filled a long list and didn't just compare a few buckets.
    EXPECT_GT(buckets->length(), 200);
}

TEST_F(MaterialGroupsTest, ConvertsCoreMaterialsWhole) {
    const auto core = Jt::make<Jt::Material>();
    const float color[] = {0.1f, 0.2f, 0.3f, 0.4f};
    core->setDiffuseColor(color);
    core->setReflectivity(0.5f);
    core->setOverrideVertexColors(true);
    core->setStdMaterial("{}");
    core->setIgnoreFlag(true);
    // Final and inhibited at once contradict each other. The conversion reports it and lets the
    // inhibition win, so the field is expected as SUPPRESS.
    core->setFieldFinal(Jt::Material::SPECULAR, true);
    core->setInhibit(Jt::Material::SPECULAR, true);
    core->setInhibit(3, true);
    core->addProp(Jt::jtPropName, Jt::make<JtStringPropAtom>("steel"));
    // The name and the hatch pattern have keys of their own and end up in the material's own
    // fields, while Mass and Secret stay ordinary properties under their full keys.
    core->addProp(Jt::make<JtStringPropAtom>("MATERIAL_HATCH_PATTERN_NAME"),
                  Jt::make<JtStringPropAtom>("ANSI31"));
    core->addProp(Jt::make<JtStringPropAtom>("Mass::"), Jt::make<JtInt32PropAtom>(3));
    core->addProp(Jt::make<JtStringPropAtom>("Secret"), Jt::make<JtFloat32PropAtom>(1.5f));

    const VorEntityPtr<_VorMaterial> material = new _VorMaterial;
    EXPECT_FALSE(quill::convertJtMaterial(nullptr, material));
    EXPECT_TRUE(quill::convertJtMaterial(core.get(), material));
    // Properties are copied by a call of their own; the conversion above deals with the material's
    // fields.
    EXPECT_TRUE(quill::copyCorePropertiesToAttrib(core.get(), material));

    EXPECT_EQ(material->material()->diffuseColor(), core->diffuseColor());
    EXPECT_TRUE(material->material()->overrideVertexColors());
    EXPECT_TRUE(hasSvm(material));
    bool ignored;
    EXPECT_TRUE(material->getIgnoreFlag(ignored));
    EXPECT_EQ(material->inheritance(_VorMaterial::specular), VorAttrib::VorFIELD_INHERITANCE_SUPPRESS);
    EXPECT_TRUE(said("Both inhibit and final flags"));
    EXPECT_TRUE(material->material()->isInhibited(3));
    EXPECT_EQ(static_cast<VorAttrib&>(*material).name(), "steel");
    EXPECT_EQ(material->getPatternName(), JtString("ANSI31"));
    VorProperty* property = nullptr;
    EXPECT_EQ(material->getProp("Mass::", property), 1);
    EXPECT_EQ(material->getProp("Secret", property), 1);
}

TEST_F(MaterialGroupsTest, OldTranslationDateAsksForNoNewVersion) {
    const auto date =
        Jt::make<KivDatePropAtom>(short(2020), short(0), short(1), short(0), short(0), short(0), 1.0f);
    // The features gather in a global, so without the reset those of earlier tests would show up
    // in the first check.
    quill::versionContent.reset();
    const VorEntityPtr<VorProperty> old =
        quill::createPropertyFromAtoms(Jt::make<JtStringPropAtom>("Translation Date::").get(), date.get());
    ASSERT_TRUE(old);
    EXPECT_EQ(quill::versionContent.features(), 0u);
    // The same date under another key does ask for the feature, so it is the key that makes the
    // exception.
    const VorEntityPtr<VorProperty> other =
        quill::createPropertyFromAtoms(Jt::make<JtStringPropAtom>("Checked").get(), date.get());
    EXPECT_EQ(quill::versionContent.features(), quill::utcDates);
}

} // namespace
