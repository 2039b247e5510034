/*
 * Checks attributes both through their public interface and through the core Jt attribute behind
 * it, where names, properties, field scopes and light values end up. The fixture gives each test a
 * fresh material, transform and two lights. Lists are tested for numbering by type, and a long one
 * is compared with a plain vector that undergoes the same changes. Tests that ask which file
 * features an attribute needs share quill::versionContent, so they reset it before the apply step
 * and read it after.
 */
#include <attributes/AttributesTest.h>

#include <quill/attributes/CoreAttributes.h>
#include <quill/attributes/VorInfiniteLight.h>
#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorPointLight.h>
#include <quill/attributes/VorShaderEffects.h>
#include <quill/attributes/VorTransform.h>
#include <quill/attributes/_VorAttribList.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/environment/_VorJtVersionContent.h>
#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/hierarchy/VorReference.h>
#include <quill/tarn/graph/attributes/Lights.h>
#include <quill/tarn/graph/attributes/Material.h>

#include <algorithm>
#include <memory>

namespace {

class AttribTest : public AttributesTest {
  protected:
    VorEntityPtr<VorMaterial> material = VorEntityFactory::createMaterial();
    VorEntityPtr<VorTransform> transform = VorEntityFactory::createTransform();
    VorEntityPtr<VorPointLight> point = VorEntityFactory::createPointLight();
    VorEntityPtr<VorInfiniteLight> sun = VorEntityFactory::createInfiniteLight();
};

// Arrays handed out by the getters go back through the library's own deleteMemory, not through
// delete[].
struct Release {
    void operator()(void* memory) const { VorEntityFactory::deleteMemory(memory); }
};
using Floats = std::unique_ptr<float[], Release>;

TEST_F(AttribTest, ScopesFitTheKind) {
    VorAttrib::Scope scope;
    EXPECT_EQ(material->getScope(scope), 1);
    EXPECT_EQ(scope, VorAttrib::VorINHERITED);
    EXPECT_EQ(material->setScope(VorAttrib::VorSHARED), 1);
    // The valid scopes are 0 to 2, so 3 is refused.
    EXPECT_EQ(material->setScope(VorAttrib::Scope(3)), 0);

    transform->getScope(scope);
    EXPECT_EQ(scope, VorAttrib::VorINSTANCE);
    EXPECT_EQ(transform->setScope(VorAttrib::VorSHARED), 0);
    EXPECT_TRUE(said("Cannot modify scope for VorTransform"));
    // The inner object has a second form of setScope that also takes a node type. It accepts the
    // scope that the public call has just refused for a transform.
    EXPECT_EQ(_VorAttrib::cast(transform)->setScope(VorAttrib::VorSHARED, VorEntity::VorSHAPE), 1);
}

// A long list finds its attributes in other ways than a short one, whatever happens to them meanwhile.
void checkLongList(bool withTwins) {
    constexpr int many = 700;
    // The vector expected is the model for list. Every change is made to both in the same order,
    // so any difference in a lookup is an error of the list.
    _VorAttribList list;
    std::vector<VorEntityPtr<VorAttrib>> expected;
    // Of every five entries the first two are lights and the rest materials. With twins, some
    // materials are replaced by an entry that is already there: for i = 7 the list holds 7
    // entries, so entry 3 is added a second time. Its new scope then applies to both places.
    const auto add = [&](int i) {
        expected.emplace_back(i % 5 == 0   ? VorEntityFactory::createPointLight()
                              : i % 5 == 1 ? VorEntityFactory::createInfiniteLight()
                              : withTwins && i % 7 == 0
                                  ? expected[expected.size() / 2].get()
                                  : static_cast<VorAttrib*>(VorEntityFactory::createMaterial()));
        expected.back()->setScope(VorAttrib::Scope(i % 3));
        list.add(expected.back());
    };
    const auto check = [&](int i) {
        // Switches the type every 64 values of i, and the order of the search every 128, so each
        // combination lasts a while before the next one.
        const VorEntity::TypeID type = i / 64 % 2 ? VorEntity::VorMATERIAL : VorEntity::VorLIGHT;
        std::vector<VorAttrib*> ofType;
        // Builds the answer the slow way, by filtering the model for the type itself and the types
        // derived from it.
        std::ranges::copy_if(expected, std::back_inserter(ofType), [=](const VorAttrib* attrib) {
            return attrib->isOfType(type) || attrib->isOfSubType(type);
        });
        ASSERT_EQ(list.num(type), std::ssize(ofType));
        // The factor 31 spreads the positions asked for: with i = 7 and 4 lights, 217 % 4 gives
        // index 1. The filtered vector must not be empty here.
        const int at = int(std::size_t(i * 31) % ofType.size());
        const bool isSharedFirst = i / 128 % 2; // for a while, so that a search goes on from the last one
        // Shared attributes move to the front, and both groups keep their order in the list. A
        // partition that was not stable would give another sequence.
        if (isSharedFirst)
            std::ranges::stable_partition(ofType, [](const VorAttrib* attrib) {
                VorAttrib::Scope scope{};
                return attrib->getScope(scope) && scope == VorAttrib::VorSHARED;
            });
        const auto get = [&](int index) {
            return isSharedFirst ? list.getSharedFirst(index, type) : list.get(index, type);
        };
        EXPECT_EQ(get(at), ofType[std::size_t(at)]);
        // An index just past the end gives null.
        EXPECT_EQ(get(int(ofType.size())), nullptr);
    };
    // Five entries without a check make sure that both types are present, with two lights and
    // three materials, before check divides by their number.
    for (int i = 0; i < 5; ++i) add(i);
    for (int i = 5; i < many; ++i) add(i), check(i);
    // Of these 700 steps, 350 change scopes, 175 add and 175 remove, so the list stays long and
    // ends with 700 entries again.
    for (int i = 0; i < many; ++i) {
        const auto at = std::size_t(i * 31) % expected.size();
        if (i % 2) {
            const std::size_t count = i % 9 ? 1 : 100; // more at once than a list follows one by one
            for (std::size_t k = 0; k < count; ++k)
                expected[(at + k) % expected.size()]->setScope(VorAttrib::Scope(i / 2 % 3));
        } else if (i % 4) {
            add(i);
        } else {
            // Holds the attribute while the model drops it, since removeAttrib still needs it.
            const VorEntityPtr<VorAttrib> gone = expected[at];
            // Looks for the first occurrence instead of erasing at the position itself. With twins
            // the same pointer may stand further ahead, and that is the one the list removes.
            expected.erase(std::ranges::find(expected, gone.get(), &VorEntityPtr<VorAttrib>::get));
            EXPECT_TRUE(list.removeAttrib(gone));
            // A second removal must fail when there are no twins. With twins it is not even tried,
            // because it could succeed and leave the list one entry short of the model.
            EXPECT_TRUE(withTwins || !list.removeAttrib(gone));
        }
        // With steps of 7 the type changes about every 9 rounds, so lookups of both kinds fall
        // between the changes.
        check(i * 7);
    }
    list.removeAll(VorEntity::VorLIGHT);
    std::erase_if(expected, [](const VorAttrib* attrib) { return attrib->isOfSubType(VorEntity::VorLIGHT); });
    // 64 selects materials in plain list order; a check for lights would have nothing left to
    // index.
    check(64);
}

TEST_F(AttribTest, ComeFromALongListAsFromAShortOne) {
    checkLongList(false);
    checkLongList(true);
}

TEST_F(AttribTest, KeepsNameAndPropertiesAndPutsThemOntoTheCoreAttribute) {
    material->setName("steel");
    // An empty name is ignored and does not erase the old one.
    material->setName("");
    EXPECT_EQ(material->name(), "steel");
    material->addProp(VorEntityFactory::createProperty("Color", "grey", 0, 1));
    material->addProp(VorEntityFactory::createProperty("Secret", 5, 0, 0));
    EXPECT_EQ(material->addProp(nullptr), 0);

    _VorAttrib& part = *_VorAttrib::cast(material);
    // The record of features is shared, so it is emptied to see only what this attribute adds.
    quill::versionContent.reset();
    part.applyName();
    part.applyProperties(material, nullptr);
    const JtAttribute& core = *part.getJtAttribute();
    // The name and the two properties. The property created with 1 as its last argument gets "::"
    // after its key in the core attribute, the one with 0 keeps the bare key.
    EXPECT_EQ(core.numProps(), 3);
    EXPECT_TRUE(core.propValue(JtString("Color::")));
    EXPECT_TRUE(core.propValue(JtString("Secret")));
    EXPECT_EQ(quill::versionContent.features(), quill::attributeProperties);
    part.unapplyName();
    part.unapplyProperties();
    // Taking back the name and the properties leaves nothing on the core attribute.
    EXPECT_EQ(core.numProps(), 0);

    // The entity knows the property by its plain key, without the "::" of the core attribute.
    EXPECT_EQ(material->deleteProp("Color"), 1);
    EXPECT_EQ(material->deleteProp("Color::"), 0);
    EXPECT_EQ(part.deleteProp("Secret", true), 1);
}

TEST_F(AttribTest, ListNumbersEachTypeByItself) {
    _VorAttribList list;
    for (VorAttrib* attrib : std::initializer_list<VorAttrib*>{point, material, sun})
        EXPECT_EQ(list.add(attrib), 1);
    EXPECT_EQ(list.num(VorEntity::VorLIGHT), 2);
    EXPECT_EQ(list.num(VorEntity::VorPOINTLIGHT), 1);
    EXPECT_EQ(list.num(VorEntity::VorATTRIB), 3);
    EXPECT_EQ(list.get(0, VorEntity::VorINFINITELIGHT), sun);
    // Positions count within the type asked for: sun is third in the list but second among the
    // lights.
    EXPECT_EQ(list.get(1, VorEntity::VorLIGHT), sun);
    EXPECT_EQ(list.get(2, VorEntity::VorLIGHT), nullptr);
    // The 1 reports success and is not a count, as two lights are removed.
    EXPECT_EQ(list.removeAll(VorEntity::VorLIGHT), 1);
    // VorNONE works as no filter at all.
    EXPECT_EQ(list.get(0, VorEntity::VorNONE), material);
    EXPECT_EQ(list.num(VorEntity::VorNONE), 1);
}

TEST_F(AttribTest, ComparesValues) {
    const VorEntityPtr<VorMaterial> other = VorEntityFactory::createMaterial();
    EXPECT_TRUE(*material == *other);
    // Properties on the core attribute alone do not make two materials differ.
    _VorAttrib::cast(material)->getJtAttribute()->addProp(Jt::make<JtStringPropAtom>("left by"),
                                                          Jt::make<JtStringPropAtom>("an export"));
    EXPECT_TRUE(*material == *other);
    // The cast selects the comparison of the base class, which accepts attributes of different
    // types.
    EXPECT_FALSE(static_cast<VorAttrib&>(*material) == *transform);
    other->setShininess(3);
    EXPECT_FALSE(static_cast<VorAttrib&>(*material) == *other);
    const VorEntityPtr<VorShaderEffects> effects = VorEntityFactory::createShaderEffects(1);
    // Shader effects do not even count as equal to themselves.
    EXPECT_FALSE(static_cast<VorAttrib&>(*effects) == *effects);
    EXPECT_TRUE(*sun == *VorEntityPtr<VorInfiniteLight>(VorEntityFactory::createInfiniteLight()));
}

TEST_F(AttribTest, MaterialKeepsColorsWithTheirInheritance) {
    constexpr auto unset = VorAttrib::VorFIELD_INHERITANCE_UNSET,
                   final = VorAttrib::VorFIELD_INHERITANCE_FINALIZE,
                   same = VorAttrib::VorFIELD_INHERITANCE_NOCHANGE;
    const struct {
        int (VorMaterial::*set)(const float*, VorAttrib::VorFieldInheritanceType);
        int (VorMaterial::*get)(float*&, VorAttrib::VorFieldInheritanceType&) const;
    } colors[] = {{&VorMaterial::setAmbientColor, &VorMaterial::getAmbientColor},
                  {&VorMaterial::setSpecularColor, &VorMaterial::getSpecularColor},
                  {&VorMaterial::setEmissionColor, &VorMaterial::getEmissionColor}};
    float value = 0;
    for (const auto& color : colors) {
        // The first component differs for each color, so a setter that wrote to the wrong field
        // would be noticed. The second values start with 0.02, 0.04 and 0.06, which is what the
        // loop below reads.
        const float first[] = {value += 0.01f, 0.2f, 0.3f, 0.4f},
                    second[] = {value += 0.01f, 0.6f, 0.7f, 0.8f};
        EXPECT_EQ((material->*color.set)(first, final), 1);
        // NOCHANGE replaces the color but keeps the inheritance set one line earlier, so final is
        // read back below.
        EXPECT_EQ((material->*color.set)(second, same), 1);
        EXPECT_EQ((material->*color.set)(nullptr, unset), 0);
    }
    value = 0;
    for (const auto& color : colors) {
        float* read = nullptr;
        VorAttrib::VorFieldInheritanceType inheritance;
        EXPECT_EQ((material->*color.get)(read, inheritance), 1);
        const Floats owner(read);
        EXPECT_FLOAT_EQ(read[0], value += 0.02f);
        EXPECT_FLOAT_EQ(read[3], 0.8f);
        EXPECT_EQ(inheritance, final);
    }

    const float diffuse[] = {1, 0, 0, 0.5f};
    // Color and alpha carry separate inheritances. Alpha is given NOCHANGE and therefore stays
    // unset.
    material->setDiffuseColor(diffuse, final, same);
    VorAttrib::VorFieldInheritanceType color, alpha;
    material->getDiffuseColor(color, alpha);
    EXPECT_EQ(color, final);
    EXPECT_EQ(alpha, unset);
}

TEST_F(AttribTest, MaterialBelongsToTheLastNodeThatTookIt) {
    const VorEntityPtr<VorPart> first = VorEntityFactory::createPart("first", 0);
    VorEntityPtr<VorPart> second = VorEntityFactory::createPart("second", 0);
    const _VorMaterial& owned = quill::impl(*material);
    second->addAttrib(material);
    first->addAttrib(material);
    // The earlier node goes away after the material has moved on, and this must not disturb the
    // new owner.
    second.reset();
    EXPECT_EQ(owned.ownerNode(), first);
    first->deleteAttrib(material);
    EXPECT_EQ(owned.ownerNode(), nullptr);
}

TEST_F(AttribTest, MaterialKeepsTheWayToTheNodeThatItGivesWayTo) {
    const VorEntityPtr<VorAssembly> root = VorEntityFactory::createAssembly("root", 0);
    VorPart* part = VorEntityFactory::createPart("part", 0);
    root->addChild(part);
    root->addAttrib(material);
    VorReference path, wrong, read;
    VorReferenceLink* link = nullptr;
    path.addLink(link);
    link->setNode(part);
    // This path ends at root, the node that carries the material itself, and is refused. The
    // accepted one leads to a child below it.
    wrong.addLink(link);
    link->setNode(root);

    EXPECT_EQ(material->getOverride(read, 1), 0);
    EXPECT_EQ(material->setOverride(wrong), 0);
    EXPECT_EQ(material->setOverride(path), 1);
    EXPECT_EQ(material->getOverride(read, 1), 1);
    VorHierarchy* node = nullptr;
    EXPECT_EQ(read.getLastLinkNode(node), 1);
    EXPECT_EQ(node, part);

    JtString text;
    // The path is turned into text relative to root, and a second material must be able to read
    // it.
    EXPECT_TRUE(quill::impl(*material).getOverridePath(text, *root));
    const VorEntityPtr<_VorMaterial> copy = new _VorMaterial;
    EXPECT_TRUE(copy->setOverridePath(text));
    EXPECT_TRUE(copy->hasOverride());
    // Text that cannot be read also drops the override that was there before.
    EXPECT_FALSE(copy->setOverridePath("$$NGID<chain>\"unknown\""));
    EXPECT_FALSE(copy->hasOverride());

    bool ignored;
    quill::impl(*material).setIgnoreFlag(true); // as it is written with an override
    // An empty reference removes the override, and the ignore flag goes with it.
    EXPECT_EQ(material->setOverride(VorReference()), 1);
    EXPECT_FALSE(quill::impl(*material).getIgnoreFlag(ignored));
}

TEST_F(AttribTest, MaterialWritesWhatItsFieldsMeanBelow) {
    using M = Jt::Material;
    // Returns the features needed by this one call, as the shared record is reset first.
    const auto features = [](_VorMaterial& m) {
        quill::versionContent.reset();
        m.applyFieldScopes();
        return quill::versionContent.features();
    };
    VorEntityPtr<_VorMaterial> plain = new _VorMaterial(VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
    EXPECT_EQ(features(*plain), 0u);
    // A value alone needs no newer feature; only a field's inheritance does.
    plain->setBumpiness(1, VorAttrib::VorFIELD_INHERITANCE_NOCHANGE);
    EXPECT_EQ(features(*plain), 0u);
    plain->setFieldInheritance(M::DIFFUSE_ALPHA, VorAttrib::VorFIELD_INHERITANCE_SUPPRESS);
    EXPECT_EQ(features(*plain), quill::attributes95);
    EXPECT_TRUE(plain->material()->isInhibited(M::DIFFUSE_ALPHA));
    plain->setBumpiness(0.5f, VorAttrib::VorFIELD_INHERITANCE_FINALIZE);
    EXPECT_EQ(features(*plain), quill::attributes95 | quill::attributes100);
    EXPECT_TRUE(plain->material()->isFieldFinal(M::BUMPINESS));

    // A material that is final as a whole, and the same read from a file, until one field is free again.
    VorEntityPtr<_VorMaterial> whole = new _VorMaterial(VorAttrib::VorFIELD_INHERITANCE_FINALIZE);
    // A material final as a whole gets by with the older feature, unlike the single final field
    // above.
    EXPECT_EQ(features(*whole), quill::attributes95);
    EXPECT_TRUE(whole->material()->isFieldFinal(3) && whole->material()->isFieldFinal(4));
    VorEntityPtr<_VorMaterial> read = new _VorMaterial;
    quill::convertJtMaterial(whole->material(), read);
    for (const auto& material : {whole, read}) {
        // Once one field is free, the rest can no longer be written as final as a whole. The
        // feature changes from attributes95 to attributes100, and fields 3 and 4 are no longer
        // final.
        material->setInheritance(_VorMaterial::specular, VorAttrib::VorFIELD_INHERITANCE_UNSET);
        EXPECT_EQ(features(*material), quill::attributes100);
        EXPECT_FALSE(material->material()->isFieldFinal(3) || material->material()->isFieldFinal(4));
    }
}

TEST_F(AttribTest, MaterialKeepsItsStandardText) {
    VorString text;
    EXPECT_FALSE(hasSvm(material));
    EXPECT_EQ(setSvm(material, ""), 0);
    // The letter outside ASCII must come back unchanged.
    EXPECT_EQ(setSvm(material, "{\"näme\":1}"), 1);
    EXPECT_TRUE(hasSvm(material));
    EXPECT_EQ(getSvm(material, text), 1);
    EXPECT_EQ(text, "{\"näme\":1}");
}

TEST_F(AttribTest, LightsKeepTheirValuesInOneCoreLight) {
    const float place[] = {1, 2, 3, 1}, way[] = {0, 1, 0}, color[] = {0.1f, 0.2f, 0.3f, 1};
    EXPECT_EQ(point->setPosition(place), 1);
    EXPECT_EQ(point->setSpotDirection(way), 1);
    EXPECT_EQ(point->setAttenuation(nullptr), 0);
    EXPECT_EQ(point->setSpecularColor(color), 1);
    EXPECT_EQ(sun->setDirection(way), 1);

    float *position = nullptr, *direction = nullptr, *specular = nullptr;
    point->getPosition(position);
    sun->getDirection(direction);
    point->getSpecularColor(specular);
    // Each array needs its own release, so all three are given owners before the first check.
    const Floats owners[] = {Floats(position), Floats(direction), Floats(specular)};
    EXPECT_EQ(position[2], 3);
    EXPECT_EQ(direction[1], 1);
    EXPECT_EQ(specular[1], 0.2f);

    const _VorAttrib& part = *_VorAttrib::cast(point);
    // A single light is still wrapped in a light set in the core attribute.
    const auto* set = Jt::as<const JtLightSet>(part.getJtAttribute());
    ASSERT_TRUE(set);
    ASSERT_EQ(set->numLights(), 1);
    EXPECT_EQ(static_cast<JtPointLight*>(set->light(0))->position()[0], 1);

    point->setCoordSys(VorLight::VorLIGHTCOORDS_MCS);
    EXPECT_FALSE(part.needsJt81());
    point->setCoordSys(VorLight::VorLIGHTCOORDS_WCS);
    point->setCoordSys(VorLight::VorLIGHTCOORDS_MCS);
    // The coordinate system is the same as at the check before, but the answer has changed: having
    // once been set to another system is enough.
    EXPECT_TRUE(part.needsJt81());
}

TEST_F(AttribTest, ShaderEffectsKeepTheNormalSpaceForAnUnknownOne) {
    EXPECT_FALSE(VorEntityFactory::createShaderEffects(2));
    EXPECT_TRUE(said("Not a valid input"));
    const VorEntityPtr<VorShaderEffects> effects = VorEntityFactory::createShaderEffects(0);
    int channel;
    float bumpiness;
    VorShaderEffects::VorBumpMapNormalInterp normal;
    EXPECT_EQ(effects->setBumpMap(1, VorShaderEffects::VorTANGENT_SPACE, 0.5f), 1);
    // The unknown value 7 does not make the call fail. Channel and bumpiness are taken over, and
    // only the normal space stays as it was.
    EXPECT_EQ(effects->setBumpMap(2, VorShaderEffects::VorBumpMapNormalInterp(7), 0.25f), 1);
    effects->getBumpMap(channel, normal, bumpiness);
    EXPECT_EQ(channel, 2);
    EXPECT_EQ(normal, VorShaderEffects::VorTANGENT_SPACE);
    EXPECT_EQ(bumpiness, 0.25f);
}

} // namespace
