/*
 * Tests the attributes that faces of a body carry: colours and materials, the cache that holds
 * attributes by kernel face, and the integer attributes for tags, ids, face groups and scale. The
 * fixture builds one prism and works on its kernel faces, so most tests write to a face through
 * one interface and read it back through another. The cache is a single shared instance, while the
 * body and its faces are new for each test.
 */
#include "XT.h"

#include <quill/marbel/Bridge.h>
#include <quill/xt/attributes/FaceAttribsCache.h>

using namespace quill;

namespace {

using Rgba = JtFixedVec<double, 4>;

class Attributes : public XTTest {
  protected:
    static Rgba colorOf(int face) {
        Rgba rgba;
        EXPECT_TRUE(VorXT::getXTFaceColor(face, rgba));
        return rgba;
    }

    static void give(int entity, const char* definition, std::vector<int> values) {
        int attrib = 0;
        // A failed ASSERT leaves only this helper, and the calling test runs on. An empty list
        // still creates the attribute, just without values.
        ASSERT_EQ(MB_ATTRIB_create_empty(entity, findKernelAttribDef(definition), attrib), 0);
        if (!values.empty()) MB_ATTRIB_set_ints(attrib, 0, int(values.size()), values.data());
    }

    static std::vector<int> valuesOn(int entity, const char* definition) {
        std::vector<int> all, values;
        for (const int attrib : kernelAttribs(entity, definition)) {
            MB_ATTRIB_ask_ints(attrib, 0, values);
            // Only the first value counts, and -1 stands for an attribute without values, so the
            // result has one entry for each attribute.
            all.push_back(values.empty() ? -1 : values[0]);
        }
        return all;
    }

    xtFaceAttribsCache& cache = *xtFaceAttribsCache::instance();
    // Members are initialised in the order of their declaration, and each of these three needs the
    // one before it.
    const Ptr<VorXTBody> built = prism();
    const int body = prepare(built).at(0);
    const std::vector<int> faces = kernelFacesOf(body);
};

TEST_F(Attributes, AnXTMaterialIsAColourAndNothingElse) {
    const Ptr<VorXTMaterial> material = F::createXTMaterial();
    const Messages warnings;
    const float tooMuch[] = {0, 0, 0, 1.5f};
    // One component above 1 refuses the whole colour, so the default is still there when it is
    // read back.
    EXPECT_FALSE(material->setColor(tooMuch));
    float* rgba = nullptr;
    material->getColor(rgba);
    EXPECT_THAT(taken(rgba, 4), ElementsAre(0.8f, 0.8f, 0.8f, 1));
    VorAttrib::Scope scope = VorAttrib::VorSHARED;
    // The call reports failure and yet sets the scope, here from VorSHARED to VorINSTANCE.
    EXPECT_FALSE(static_cast<VorAttrib*>(material)->getScope(scope));
    EXPECT_EQ(scope, VorAttrib::VorINSTANCE);
    material->setName("red");
    EXPECT_EQ(material->name(), "");
    EXPECT_THAT(warnings.text(), HasSubstr("detected in (0,0,0,1.5).\n"));
    EXPECT_THAT(
        warnings.text(),
        HasSubstr("VorXTMaterial::getScope()\nThis functionality is not supported for VorXTMaterial.\n"));
    EXPECT_TRUE(static_cast<VorAttrib&>(*material) != *color(1, 1, 1));
}

TEST_F(Attributes, TheMaterialOfAKernelFaceFollowsItsColour) {
    const Messages warnings;
    VorXTMaterial *given = color(0.1f, 0.2f, 0.3f, 0.1f).handOut(), *held = nullptr;
    ASSERT_TRUE(VorXTFace::setXTMaterial(faces[0], given, error));
    VorXTFace::getXTMaterial(faces[0], held, error);
    EXPECT_EQ(held, given);
    EXPECT_EQ(warnings.text(), "");

    const float green[] = {0, 1, 0, 1};
    // Changing the material does not by itself count as changing the face; it is set again to
    // carry the new colour to the kernel. Doing so must not add a reference.
    held->setColor(green);
    EXPECT_TRUE(VorXTFace::setXTMaterial(faces[0], held, error));
    EXPECT_EQ(colorOf(faces[0]), Rgba(0, 1, 0, 1));
    EXPECT_EQ(held->refCount(), 1);

    // This colours the kernel face behind the material's back. The next request must notice, warn,
    // and give a material of the face's own colour.
    JtXTBrepUtil::addXtFaceColor(faces[0], 0, 0, 1);
    VorXTFace::getXTMaterial(faces[0], held, error);
    EXPECT_TRUE(*held == *color(0, 0, 1));
    EXPECT_THAT(warnings.text(), HasSubstr("XTMaterial was out of sync for MB_FACE_t: "));

    EXPECT_TRUE(VorXTFace::setXTMaterial(faces[0], nullptr, error));
    // A face without a colour is still answered with success, and an alpha of -1 tells it apart.
    EXPECT_EQ(colorOf(faces[0])[3], -1);
    EXPECT_FALSE(cache.isFaceCached(faces[0]) || VorXT::checkEntityForAttribute(faces[0], MB_ATT_cached));
}

TEST_F(Attributes, TheCacheKeepsEachLookOnceUntilItsFaceDies) {
    const auto material = [](const char* key) {
        Ptr<VorMaterial> made = VorEntityFactory::createMaterial();
        made->addProp(VorEntityFactory::createProperty(key, "1"));
        return made;
    };
    // Each call makes a new material, so the two with key "a" can only be matched by content. That
    // leaves two attributes, and adding a third "a" puts the newest object in place 0 instead of
    // growing the list.
    for (const char* key : {"a", "a", "b"}) EXPECT_TRUE(VorXTFace::addAttrib(faces[0], material(key), error));
    EXPECT_EQ(VorXTFace::numAttribs(faces[0], error), 2);
    const auto latest = material("a"); // the one that its host may go on changing
    VorAttrib* found = nullptr;
    EXPECT_TRUE(VorXTFace::addAttrib(faces[0], latest, error) &&
                VorXTFace::getAttrib(faces[0], 0, found, error) && found == latest);

    const Messages warnings;
    EXPECT_FALSE(VorXTFace::getAttrib(faces[0], 2, found, error));
    EXPECT_FALSE(VorXTFace::addAttrib(body, material("c"), error));
    EXPECT_EQ(warnings.text(), "WARNING: VorXTFace::getAttrib()\nInvalid index : 2 not in range of [0,1]\n"
                               "WARNING: VorXTFace::addAttrib()\nXT face provided is not valid.\n");

    const Ptr<VorXTBody> copy = load(body);
    copy->setBodyId(1, error);
    // The mark that a face is cached must not travel with the copy, whose faces have no entry in
    // the cache.
    EXPECT_FALSE(VorXT::checkEntityForAttribute(kernelFacesOf(prepare(copy).at(0))[0], MB_ATT_cached));
    MB_ENTITY_delete(1, &body);
    // Deleting the body has to clear the entry as well. The face number is used only as a key
    // here, since the face itself is gone.
    EXPECT_FALSE(cache.isFaceCached(faces[0]));
}

TEST_F(Attributes, FacesOfOneColourShareAMaterial) {
    for (const int i : {0, 2}) JtXTBrepUtil::addXtFaceColor(faces[i], 1, 0, 0);
    EXPECT_TRUE(cache.addXTMaterialsFromBodies(&body, 1));
    // Compares addresses, not colours: both red faces must hold the same object. Face 1 was given
    // no colour and so gets no entry.
    EXPECT_EQ(cache.getFaceAttribs(faces[0]).at(0).get(), cache.getFaceAttribs(faces[2]).at(0).get());
    EXPECT_FALSE(cache.isFaceCached(faces[1]));
}

TEST_F(Attributes, AFaceTakesTheMaterialOfTheNearestShape) {
    F::setUnits(VorMILLIMETERS, error);
    const Ptr<VorEntityList> shapes = VorEntityFactory::createEntityList(0);
    std::vector<VorAttrib*> materials;
    // The far shape comes first, so materials[0] belongs to z = 2000 and materials[1] to z = 0.
    // The two faces must pick different ones, which taking the first or last shape for all would
    // not give.
    for (const float z : {2000.f, 0.f}) {
        float strip[] = {-1000, -1000, z, 1000, -1000, z, -1000, 1000, z, 1000, 1000, z};
        VorTriStripSet* shape = VorEntityFactory::createTriStripSet();
        shape->addPrim(strip, 4);
        materials.push_back(VorEntityFactory::createMaterial());
        shape->addAttrib(materials.back());
        shapes->append(shape);
    }
    EXPECT_TRUE(cache.addAttribsFromShapes(&body, 1, shapes));
    EXPECT_EQ(cache.getFaceAttribs(faces[0]).at(0).get(), materials[1]);
    EXPECT_EQ(cache.getFaceAttribs(faces[1]).at(0).get(), materials[0]);
}

TEST_F(Attributes, JtTagsBecomeIdsUnlessTheyDisagree) {
    const struct {
        std::vector<std::vector<int>> tags, ids;
        std::vector<int> tagsLeft, idsLeft;
    } cases[] = {{{{7}}, {}, {}, {7}},
                 {{{7}}, {{7}}, {}, {7}},
                 {{{7}}, {{8}}, {7}, {8}},
                 {{{}, {7}, {7}}, {}, {}, {7}},
                 {{{7}, {}, {8}}, {}, {7, -1, 8}, {}}};
    std::vector<int> entities = faces;
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        for (const auto& values : cases[i].tags) give(faces[i], MB_ATT_jtTag, values);
        for (const auto& values : cases[i].ids) give(faces[i], MB_ATT_entityId, values);
    }
    int conflicts = 0;
    VorXT::processEntitiesForAttributes(entities.data(), 1, findKernelAttribDef(MB_ATT_jtTag), 0, "face",
                                        conflicts);
    EXPECT_THAT(valuesOn(faces[0], MB_ATT_jtTag), ElementsAre(7)); // it stays while no id can be written

    testing::internal::CaptureStdout();
    // Six faces are processed but only five have a case; the last has nothing to convert. Cases 2
    // and 4 are the two conflicts, and they make the call return false although the other faces
    // are done.
    EXPECT_FALSE(VorXT::processEntitiesForAttributes(entities.data(), 6, findKernelAttribDef(MB_ATT_jtTag),
                                                     findKernelAttribDef(MB_ATT_entityId), "face",
                                                     conflicts));
    EXPECT_THAT(testing::internal::GetCapturedStdout(),
                HasSubstr("and hence this face will not be processed"));
    EXPECT_EQ(conflicts, 2);
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        EXPECT_EQ(valuesOn(faces[i], MB_ATT_jtTag), cases[i].tagsLeft) << i;
        EXPECT_EQ(valuesOn(faces[i], MB_ATT_entityId), cases[i].idsLeft) << i;
    }
}

TEST_F(Attributes, FaceGroupsAndTheScale) {
    const auto brep = Jt::make<JtXTBrep>();
    brep->appendXtPart({body});
    // Numbering twice must leave one attribute on each face, not two, with the face's place in the
    // body as its value.
    EXPECT_TRUE(VorXT::assignXtFaceGroupIds(brep, error) && VorXT::assignXtFaceGroupIds(brep, error));
    EXPECT_THAT(valuesOn(faces[4], MB_ATT_faceGroup), ElementsAre(4));
    const Ptr<VorXTBody> loaded = load(body);
    int group = 0;
    EXPECT_TRUE(VorXT::getFaceGroupID(facesOf(loaded)[3], group, error));
    EXPECT_EQ(group, 3);
    EXPECT_TRUE(VorXT::clearXtFaceGroupIds(brep, error));
    // The body was loaded before the groups were cleared, and its face must have lost its group
    // too.
    EXPECT_FALSE(VorXT::getFaceGroupID(facesOf(loaded)[3], group, error));

    double old = 1, scale = 0;
    // old starts at 1 so that the 0, meaning no earlier scale, is seen to be written. The scale
    // belongs to the whole body: it is set through one face, replaced through the body, and put
    // back through another face, which must bring back the 0.001 of millimetres.
    EXPECT_TRUE(VorXT::processEntityForXTScaling(faces[0], VorMILLIMETERS, old));
    EXPECT_EQ(old, 0);
    EXPECT_TRUE(VorXT::processEntityForXTScaling(body, VorINCHES, old));
    EXPECT_TRUE(VorXT::resetOriginalXTScale(faces[1], old) && VorXT::getXTScale(brep.get(), scale));
    EXPECT_EQ(scale, 0.001);
}

} // namespace
