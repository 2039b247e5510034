/*
 * Fills the fields of materials, textures, lights, image stamps and shader effects, sends each
 * attribute through a file and compares it with the original. The fixture's back does the trip: it
 * puts the attribute on a new part, writes, reads and returns the attribute found on the part that
 * was read. What is compared depends on the kind: equality operators for textures and lights,
 * descriptions and getters for the others. The last test does without back and follows the order
 * of several materials on one node through repeated trips.
 */
#include "Models.h"
#include "Road.h"

namespace {

using A = VorAttrib;
using T = VorTexImage;

/// Attributes with every field set to something that a new one doesn't have, there and back through a file.
class AttributeFields : public RoadTest {
  protected:
    /// The attribute as it comes back on the part that it was put on
    template <class Kind> VorEntityPtr<Kind> back(Kind* attrib) {
        part = models::part("part");
        part->addAttrib(attrib);
        // A transform is sought on a part below an assembly; for the others the part itself is the
        // root of the file.
        if (attrib->isOfType(VorEntity::VorTRANSFORM)) {
            root = models::assembly("root", {part});
        } else {
            // This changes the caller's attribute too, so a later comparison with it expects the
            // same scope on both sides.
            attrib->setScope(A::VorSHARED);
            root = part;
        }
        EXPECT_TRUE(write(root));
        EXPECT_EQ(codes, Codes());
        // this-> is needed: the new variable is already in scope in its own initializer and would
        // hide the method.
        const auto read = this->read("out/" + std::string(root == part ? "part.jt" : "root.jt"));
        EXPECT_EQ(codes, Codes());
        VorHierarchy* holder = read;
        if (root != part) holder = static_cast<VorAssembly&>(*read).child(0);
        VorAttrib* found = nullptr;
        EXPECT_TRUE(holder->getAttrib(0, found, attrib->typeID()));
        return static_cast<Kind*>(found);
    }
    VorEntityPtr<VorPart> part;
    VorEntityPtr<VorHierarchy> root;
};

std::string inheritances(const VorMaterial& material) {
    // Two for the diffuse colour and one for each of the five other fields make seven.
    A::VorFieldInheritanceType of[7] = {};
    float reflectivity;
    material.getAmbientColor(of[0]);
    material.getDiffuseColor(of[1], of[2]);
    material.getSpecularColor(of[3]);
    material.getEmissionColor(of[4]);
    material.getBumpiness(of[5]);
    material.getReflectivity(reflectivity, of[6]);
    // As text, a mismatch shows the values of both sides.
    return testing::PrintToString(of);
}

TEST_F(AttributeFields, ofMaterials) {
    const VorEntityPtr<VorMaterial> material = VorEntityFactory::createMaterial();
    // final is a keyword just in certain places, so it can name a constant.
    constexpr auto hidden = A::VorFIELD_INHERITANCE_SUPPRESS, final = A::VorFIELD_INHERITANCE_FINALIZE;
    const float a[] = {0.1f, 0.2f, 0.3f, 0.4f}, b[] = {0.5f, 0.6f, 0.7f, 0.8f};
    material->setAmbientColor(a, final);
    material->setDiffuseColor(b, hidden, final);
    material->setSpecularColor(b, hidden);
    material->setEmissionColor(a, final);
    material->setShininess(7);
    material->setBumpiness(0.5f, hidden);
    material->setReflectivity(0.25f, final);
    setSvm(material, "{\"a\": 1}");
    const auto read = back(material.get());
    EXPECT_EQ(describe::material(*read), describe::material(*material));
    EXPECT_EQ(inheritances(*read), inheritances(*material));
    float bumpiness, reflectivity;
    A::VorFieldInheritanceType inheritance;
    VorString text;
    read->getBumpiness(bumpiness);
    read->getReflectivity(reflectivity, inheritance);
    getSvm(read, text);
    // A half and a quarter are exact in binary, so they can be compared with ==.
    EXPECT_TRUE(bumpiness == 0.5f && reflectivity == 0.25f && text == "{\"a\": 1}");
}

// The settings that a flat texture and a cube map have in common. Images and file names are left
// to the tests, as the two kinds take them through different calls.
void dress(VorTexImage& texture) {
    const float color[] = {0.1f, 0.2f, 0.3f, 0.4f};
    texture.setWrapMode(T::VorTEXWRAP_CLAMP, T::VorTEXWRAP_MIRRORED_REPEAT, T::VorTEXWRAP_CLAMP_TO_EDGE);
    texture.setBlending(T::VorTEXBLEND_MODULATE);
    texture.setBlendColor(color);
    texture.setFilterType(T::VorTEXFILTER_NEAREST, T::VorTEXFILTER_LINEAR_BTWN_MIP);
    texture.setTextureChannel(3);
    texture.setBorderMode(T::VorTEXBORDER_CONSTANT);
    texture.setBorderColor(color);
    texture.useEnvironmentMapping(true);
    texture.setTexCoordGenParams(T::VorTEXCOORDGENCOORD_T, T::VorTEXCOORDGENMODE_SPHERE_MAP, color);
}

TEST_F(AttributeFields, ofTextures) {
    const auto texture = models::texture();
    dress(*texture);
    texture->setImageFileName("images/wood.png", T::VorTEXIMAGENAME_VERBATIM);
    EXPECT_TRUE(*back(texture.get()) == *texture);
}

TEST_F(AttributeFields, ofCubeMaps) {
    const VorEntityPtr<VorTexImage> cube = VorEntityFactory::createTexImage(T::VorTEXTYPE_ENVMAP_CUBE);
    dress(*cube);
    const VorEntityPtr<VorTexImageDescription> image = VorEntityFactory::createTexImageDescription();
    const auto flat = models::texture();
    flat->getImageData(image);
    // The six sides share one image, so the names set below are what tells the sides apart.
    ASSERT_TRUE(cube->setCubeMapImageData(image, image, image, image, image, image));
    ASSERT_TRUE(cube->setCubeMapImageFileNames("1", "2", "3", "4", "5", "6", T::VorTEXIMAGENAME_VERBATIM));
    EXPECT_TRUE(*back(cube.get()) == *cube);
}

// Customers learn nothing of the folders of the sender, who still finds the picture.
TEST_F(AttributeFields, ofPicturesThatAreStoredByTheirNamesAlone) {
    // The first pair gives the type for the whole list. The cases are a relative path, an absolute
    // one, one with a drive and backslashes, and a colon that belongs to the name and must stay.
    for (const auto& [path, name] : {std::pair("images/wood.png", "wood.png"),
                                     {"/home/zoe/wood.png", "wood.png"},
                                     {"C:\\customers\\wood.png", "wood.png"},
                                     {"oak:2.png", "oak:2.png"}}) {
        VorString known, stored[6];
        const auto texture = models::texture();
        texture->setImageFileName(path, T::VorTEXIMAGENAME_NAME_ONLY);
        ASSERT_TRUE(back(texture.get())->getImageFileName(stored[0]));
        EXPECT_EQ(stored[0], name);
        ASSERT_TRUE(texture->getImageFileName(known));
        // The texture of the host keeps its full path; the shortened name is for the file alone.
        EXPECT_EQ(known, path);

        const VorEntityPtr<VorTexImage> cube = VorEntityFactory::createTexImage(T::VorTEXTYPE_ENVMAP_CUBE);
        // Just the sixth side has a path to shorten.
        cube->setCubeMapImageFileNames("1", "2", "3", "4", "5", path, T::VorTEXIMAGENAME_NAME_ONLY);
        ASSERT_TRUE(
            back(cube.get())
                ->getCubeMapImageFileNames(stored[0], stored[1], stored[2], stored[3], stored[4], stored[5]));
        EXPECT_EQ(stored[5], name);
    }
}

TEST_F(AttributeFields, ofLights) {
    const VorEntityPtr<VorPointLight> lamp = VorEntityFactory::createPointLight();
    const VorEntityPtr<VorInfiniteLight> sun = VorEntityFactory::createInfiniteLight();
    const float v[] = {0.1f, 0.2f, 0.3f, 0.4f};
    lamp->setPosition(v);
    lamp->setAngle(30);
    lamp->setAttenuation(v);
    lamp->setSpotIntensity(5);
    lamp->setSpotDirection(v);
    sun->setDirection(v);
    // The list names the base class because lamp and sun have different types.
    for (VorLight* light : std::initializer_list<VorLight*>{lamp, sun}) {
        light->setAmbientColor(v);
        light->setDiffuseColor(v);
        light->setSpecularColor(v);
        light->setBrightness(0.5f);
        light->setCoordSys(VorLight::VorLIGHTCOORDS_WCS);
    }
    EXPECT_TRUE(*back(lamp.get()) == *lamp);
    EXPECT_TRUE(*back(sun.get()) == *sun);
}

TEST_F(AttributeFields, ofStampsAndEffects) {
    const VorEntityPtr<VorImageStamp> stamp =
        VorEntityFactory::createImageStamp("", VorImageStamp::VorSCREENPOSITION_BOTTOM_LEFT, 0, 0);
    stamp->setDPI(72, 96);
    stamp->setScreenPosition(VorImageStamp::VorSCREENPOSITION_BOTTOM_LEFT);
    stamp->setName("mark");
    const auto read = back(stamp.get());
    ASSERT_TRUE(read);
    int x, y;
    VorImageStamp::VorScreenPosition position;
    read->getDPI(x, y);
    read->getScreenPosition(position);
    EXPECT_TRUE(x == 72 && y == 96 && position == VorImageStamp::VorSCREENPOSITION_BOTTOM_LEFT);
    EXPECT_EQ(read->name(), "mark");
    int count;
    read->numProps(count);
    // None was set, so nothing that the file needed for the stamp may turn up as a property.
    EXPECT_EQ(count, 0);

    const VorEntityPtr<VorShaderEffects> effects = VorEntityFactory::createShaderEffects(1);
    // Channels 2 and 3 and amounts 0.5 and 0.25 differ, so that values mixed up between the two
    // maps would show.
    effects->setEnvMap(2, 0.5f);
    effects->setBumpMap(3, VorShaderEffects::VorOBJECT_SPACE, 0.25f);
    effects->setPhongShading(1);
    const auto again = back(effects.get());
    ASSERT_TRUE(again);
    int channel, phong;
    float amount;
    VorShaderEffects::VorBumpMapNormalInterp space;
    again->getEnvMap(channel, amount);
    EXPECT_TRUE(channel == 2 && amount == 0.5f);
    again->getBumpMap(channel, space, amount);
    EXPECT_TRUE(channel == 3 && space == VorShaderEffects::VorOBJECT_SPACE && amount == 0.25f);
    again->getPhongShading(phong);
    EXPECT_EQ(phong, 1);
}

/// The materials of a node in their order, by their red.
std::string redsOf(VorHierarchy& node) {
    // Lists until getAttrib finds no more and marks with a star the material that getMaterial
    // returns: "*0.25 0.5 " is two materials, of which the first is that one.
    std::ostringstream out;
    VorMaterial* first = nullptr;
    node.getMaterial(first);
    VorAttrib* attrib = nullptr;
    for (int i = 0; node.getAttrib(i, attrib, VorEntity::VorMATERIAL); ++i) {
        float* color = nullptr;
        static_cast<VorMaterial*>(attrib)->getDiffuseColor(color);
        out << (attrib == first ? "*" : "") << color[0] << " ";
        // getDiffuseColor hands out memory that the caller has to free.
        VorEntityFactory::deleteMemory(color);
    }
    return out.str();
}

TEST_F(AttributeFields, ofSeveralMaterialsTheSameIsTheFirstAfterwards) {
    for (const bool sharedFirst : {true, false}) {
        const A::Scope scopes[] = {sharedFirst ? A::VorSHARED : A::VorINSTANCE,
                                   sharedFirst ? A::VorINSTANCE : A::VorSHARED};
        const VorEntityPtr<VorAssembly> inner = models::assembly("inner", {models::part("below")});
        const VorEntityPtr<VorPart> leaf = models::part("leaf");
        for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{inner, leaf}) {
            node->addAttrib(models::material(0.25f, scopes[0]));
            node->addAttrib(models::material(0.5f, scopes[1]));
        }
        VorEntityPtr<VorHierarchy> model = models::assembly("root", {inner, leaf}).get();
        // The shared one leads in either case: with an instance 0.25 added before a shared 0.5,
        // the list reads "*0.5 0.25 ".
        const std::string before = sharedFirst ? "*0.25 0.5 " : "*0.5 0.25 ";
        // The order is checked before the write, so "before" covers the model as built, "first"
        // the result of one trip and "second" that of two.
        for (const char* trip : {"before", "first", "second"}) {
            for (int i : {0, 1})
                EXPECT_EQ(redsOf(*static_cast<VorAssembly&>(*model).child(i)), before) << trip << i;
            ASSERT_TRUE(write(model, trip));
            model = read(trip + std::string("/root.jt"));
        }
    }
}

} // namespace
