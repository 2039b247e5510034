/*
 * Checks properties and attributes as values: how keys keep their place, when two atoms or
 * attributes are equal, and whether stored data is independent of its source. Atoms are compared
 * through their printed text or their equality operator, attributes through isEqualHook(), which
 * has to look into nested lights and marks. The last test writes hatch patterns to text and reads
 * them back, then cuts that text at each byte.
 */
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/attributes/CrossHatch.h>
#include <quill/tarn/graph/attributes/Lights.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/graph/attributes/TexImage.h>

#include <gtest/gtest.h>

#include <sstream>

namespace {

using Jt::make;
using Jt::SharedPtr;

std::string printed(const JtPropAtom& atom) {
    std::ostringstream out;
    atom.print(out);
    return out.str();
}

TEST(Property, ALaterValueTakesTheEarlierOnesPlace) {
    JtGroup node;
    for (const char* key : {"b", "a", "c", "a"})
        node.addProp(make<JtStringPropAtom>(key), make<JtInt32PropAtom>(node.numProps(true)), true);
    std::string keys;
    for (const auto& key : node.allPropKeys(true)) keys += printed(*key);
    // The second "a" overwrites in place: its value is now 3, but it still stands between b and c.
    EXPECT_EQ(keys, "bac");
    EXPECT_EQ(printed(*node.propValue(JtString("a"))), "3");
    EXPECT_TRUE(node.removeProp(JtString("missing"))) << "a missing key is no error";
    EXPECT_TRUE(node.removeProp(JtString("a")));
    EXPECT_EQ(node.propValue(JtString("a")), nullptr);
    EXPECT_FALSE(node.addProp(make<JtStringPropAtom>("d"), nullptr));
}

TEST(Property, AtomsAreEqualByKindAndValue) {
    // The first three all stand for one, as text, integer and float. The two dates differ in their
    // last argument alone.
    const SharedPtr<JtPropAtom> atoms[] = {
        make<JtStringPropAtom>("1"), make<JtInt32PropAtom>(1), make<JtFloat32PropAtom>(1.0f),
        make<KivDatePropAtom>(2024, 1, 29, 8, 5, 0, 1.5f), make<KivDatePropAtom>(2024, 1, 29, 8, 5, 0)};
    for (const auto& a : atoms)
        for (const auto& b : atoms) EXPECT_EQ(*a == *b, a == b);
    // Months count from 0: the 1 given above prints as 02. The offset appears only in this date,
    // which was given one.
    EXPECT_EQ(printed(*atoms[3]), "2024-02-29 08:05:00 +1.5");
}

TEST(Property, TheLateLoadMarkStandsInBothAtomsAndLeavesOtherPairsAlone) {
    KivMetaDataNode node;
    // One value atom serves both pairs. The late mark must therefore not be set on the shared
    // atom, or the plain pair would show it too.
    const SharedPtr<JtPropAtom> value = make<JtStringPropAtom>("text");
    node.addProperty("plain::", value, false);
    node.addProperty("late::", value, true);
    const auto& props = node.props();
    EXPECT_TRUE(props[0].key->isValid());
    EXPECT_EQ(props[0].value->state() & JtPropAtom::s_uLateLoad, 0u);
    // The key of the late pair reports itself as not valid, while its value carries the mark in
    // its state.
    EXPECT_FALSE(props[1].key->isValid());
    EXPECT_EQ(props[1].value->state() & JtPropAtom::s_uLateLoad, 1u);
}

TEST(Attribute, IsEqualOnlyWhenEveryMarkAndValueIs) {
    // Builds the light and its set anew on each call, so equality cannot come from shared objects.
    const auto make2 = [] {
        const auto light = make<JtPointLight>();
        const float position[] = {1, 2, 3, 1};
        light->setPosition(position);
        const auto set = make<JtLightSet>();
        set->addLight(light);
        return std::pair(set, light);
    };
    const auto [a, lightA] = make2();
    const auto [b, lightB] = make2();
    EXPECT_TRUE(a->isEqualHook(b.get()));
    lightB->setSpotIntensity(1);
    // The change sits in a light inside the set, so the comparison has to go down to it.
    EXPECT_FALSE(a->isEqualHook(b.get()));
    lightB->setSpotIntensity(0);
    b->setPaletteIndex(4);
    EXPECT_FALSE(a->isEqualHook(b.get()));

    const Jt::Material material;
    EXPECT_FALSE(material.isEqualHook(a.get()));
    Jt::Material marked;
    // FIELDS is not accepted as a field, and the call says so by returning false.
    EXPECT_FALSE(marked.setInhibit(Jt::Material::FIELDS, true));
    EXPECT_TRUE(marked.setFieldFinal(Jt::Material::BUMPINESS, true));
    // A final mark alone makes the materials differ, though their values are the same.
    EXPECT_FALSE(material.isEqualHook(&marked));
}

TEST(Attribute, ATextureKeepsPixelsOfItsOwn) {
    std::vector<unsigned char> pixels(3 * 5 * 2, 7);
    JtImageDescriptor image;
    image.format = 1;
    image.dataType = 3;
    image.dimensions = 2;
    image.rowAlignment = 4; // 9 bytes a row become 12
    image.xSize = 3;
    image.ySize = 2;
    image.levels[0] = pixels.data();
    // Two rows of 12 bytes, padding included. The 30 bytes provided are more than enough.
    EXPECT_EQ(image.levelBytes(0), 24u);

    Jt::TexImage texture(2);
    ASSERT_TRUE(texture.setImageData(image));
    // Overwrites the source after it was handed over. The 7 read below must come from the
    // texture's own bytes.
    pixels.assign(pixels.size(), 0);
    JtImageDescriptor back;
    const Jt::TexImage copy = texture;
    ASSERT_TRUE(copy.getImageData(back));
    // Index 23 is the last of the 24 bytes, so the copy has to cover the whole level.
    EXPECT_EQ(static_cast<unsigned char*>(back.levels[0])[23], 7);
    EXPECT_TRUE(copy.isEqualHook(&texture));
    EXPECT_FALSE(Jt::TexImage(5).setImageData(image)) << "a cube map takes six images";
}

TEST(CrossHatch, PatternsComeBackFromTheirText) {
    const auto pattern = make<Jt::CrossHatchPattern>();
    // Blanks, a digit and a letter outside ASCII in the name must not confuse the reader of the
    // text.
    pattern->name = "Stahl 1 ü";
    pattern->usedByMaterial = true;
    // Includes an empty entry in the first group and a second group with no entries.
    pattern->groups = {{45, 0.1f, {{{{1, 0.5f}, {3, 0}}, 2}, {}}}, {-90, 1, {}}};
    const JtString text = Jt::CrossHatchUtil::writeCrossHatchPatterns({pattern});
    const auto back = Jt::CrossHatchUtil::readCrossHatchPatterns(text);
    ASSERT_EQ(back.size(), 1u);
    EXPECT_EQ(back[0]->name, pattern->name);
    EXPECT_TRUE(back[0]->usedByMaterial);
    // Compared exactly, so floats such as 0.1f must be written with enough digits to come back the
    // same.
    EXPECT_EQ(back[0]->groups, pattern->groups);

    const std::string utf8 = text.utf8();
    // Begins with the empty text and also cuts between the two bytes of the ü. A shortened text
    // must throw and not yield a partial pattern.
    for (std::size_t cut = 0; cut < utf8.size(); ++cut)
        EXPECT_THROW(
            Jt::CrossHatchUtil::readCrossHatchPatterns(JtString(std::string_view(utf8).substr(0, cut))),
            Jt::StdException);
    // The number exceeds 32 bits and nothing follows it.
    EXPECT_THROW(Jt::CrossHatchUtil::readCrossHatchPatterns(JtString("999999999999 ")), Jt::StdException);
}

} // namespace
