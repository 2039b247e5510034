/*
 * Checks how the multicad data of a generic PMI entity becomes property text and returns from it,
 * under values 1 and 2 of one environment option. getMulticadData hands out the data, MulticadKeys
 * turns it into keys and values, and merge lays those on the entity, where contentOf lists them.
 * The other tests feed text straight to the readers of draw styles and of custom property types,
 * damaged text included.
 */
#include "../Store.h"

#include <quill/attributes/VorProperty.h>
#include <quill/core/VorEnvironment.h>
#include <quill/pmi/views/PMIMulticadData.h>

#include <gmock/gmock.h>

using namespace quill::pmi;
using testing::ElementsAre;
using testing::Pair;
using testing::UnorderedElementsAre;

namespace {

struct MulticadData : StoreFixture {
    static void useForm(int form) {
        // The option is set through a static call, so it stays in force after the test body unless
        // something sets it again.
        VorEnvironment::setOption(VorEnvironment::VorPMI_SEMANTIC_MAPPING_FEATURES, form);
    }
};

TEST_F(MulticadData, BothFormsOfKeys) {
    _VorPMIGenericImpl& axis = generic(E::VorPMIREFERENCEAXIS);
    axis.setName("X");
    axis.setProperty("é", "1", visible);
    PMIMulticadData& data = *getMulticadData(axis);
    // 1e9 would turn into exponent notation under a default stream format; both forms expect its
    // digits written out.
    data.diffuseColour.set({1e9, 0.5, 0, 1});
    data.drawStyleType.set(VorPMI_LINE_RAILWAY);
    data.customWidth.set(2.5);
    data.visibility.set(0);
    data.layer.set(3);
    data.endArrow = "CONE";

    useForm(1);
    // The star marks hidden properties: "é" was set visible and has none. The name "X" is absent
    // from this form but present in the other.
    EXPECT_THAT(contentOf(MulticadKeys(axis)),
                ElementsAre("JT END ARROW TYPE=CONE*", "layer=3", "material.diffuse=1000000000 0.5 0 1*",
                            "type=58*", "visibility=0", "width.pixelWidth=2.5*", "é=1"));
    useForm(2);
    // The second round starts with the keys merged by the first, so it passes only if their text
    // reads back to the same data.
    for (int round = 0; round < 2; ++round) {
        getMulticadData(axis);
        EXPECT_THAT(contentOf(axis), ElementsAre("é=1"));
        // The keys must be taken before the reset, which drops the data they are built from.
        const MulticadKeys keys(axis);
        axis.multicad.reset(); // as an import leaves it
        axis.merge(keys);
        // The colour text has 17 numbers: four groups of four, then one. Only the second group was
        // set; the rest are defaults. Property types are length-prefixed: "é" takes 2 bytes and
        // "VorSTRING" 9.
        EXPECT_THAT(
            contentOf(axis),
            ElementsAre("JT END ARROW TYPE=CONE*",
                        "QUILL MULTICAD COLOR=0.200000,0.200000,0.200000,1.000000,1000000000.000000,0.500000,"
                        "0.000000,1.000000,0.000000,0.000000,0.000000,1.000000,0.000000,0.000000,0.000000,"
                        "1.000000,15.000000*",
                        "QUILL MULTICAD CUSTOM PROPERTY TYPES=2:é:9:VorSTRING:*",
                        "QUILL MULTICAD CUSTOM WIDTH=2.5*", "QUILL MULTICAD DRAW STYLE=15,4*",
                        "QUILL MULTICAD LAYER=3*", "QUILL MULTICAD NAME=X*",
                        "QUILL MULTICAD VISIBILITY=FALSE*", "é=1"));
    }
    EXPECT_EQ(getMulticadData(generic()), nullptr);
}

TEST_F(MulticadData, DrawStyles) {
    // Stands for "not set" in the table, so it must differ from the enum values used there.
    constexpr int none = -9;
    // The text is "style,thickness", and the kind of entity decides what a style number means:
    // "2,1" is a dotted line on an axis but a dot marker on a point. An unreadable style drops
    // both halves, while "-8,2" still yields its thickness.
    const struct {
        E::TypeID kind;
        const char* text;
        int style, thickness;
    } cases[] = {{E::VorPMIREFERENCEAXIS, "2,1", VorPMI_LINE_DOTTED, TextThicknessTHICK},
                 {E::VorPMIREFERENCEAXIS, "8,7", VorPMI_LINE_CENTERLINE, TextThicknessNORMAL},
                 {E::VorPMIREFERENCEAXIS, "9,4", VorPMI_LINE_LONG_DASHED_DOTTED, none},
                 {E::VorPMIREFERENCEAXIS, "16,2", VorPMI_LINE_SOLID, TextThicknessTHIN},
                 {E::VorPMIREFERENCEAXIS, "x,1", none, none},
                 {E::VorPMIREFERENCEPOINT, "2,1", VorPMI_POINT_DOT_MARKER, TextThicknessTHICK},
                 {E::VorPMIREFERENCEPOINT, "-8,0", none, none},
                 {E::VorPMIREFERENCEPOINT, "-8,2", none, TextThicknessTHIN}};
    for (const auto& c : cases) {
        _VorPMIGenericImpl& entity = generic(c.kind);
        entity.setProperty(multicad::drawStyleKey, c.text, hidden);
        entity.setProperty(multicad::colourKey, "1,2,3", hidden);
        const PMIMulticadData& data = *getMulticadData(entity);
        EXPECT_EQ(data.drawStyleType.isSet() ? int(data.drawStyleType.value()) : none, c.style) << c.text;
        EXPECT_EQ(data.drawStyleWidth.isSet() ? int(data.drawStyleWidth.value()) : none, c.thickness)
            << c.text;
        // The draw style key is taken off the entity even when its text gave nothing. The colour
        // stays a property, having 3 numbers instead of 17.
        EXPECT_THAT(contentOf(entity), ElementsAre("QUILL MULTICAD COLOR=1,2,3*"));
    }
}

TEST_F(MulticadData, PropertiesOfWiresKeepTheirTypes) {
    // This array owns the properties; the vector below holds bare pointers to them. "a:b" contains
    // the separator, so its name can be read back only by its length.
    const VorEntityPtr<VorProperty> held[] = {VorEntityFactory::createProperty("a:b", VorString("Steel")),
                                              VorEntityFactory::createProperty("n", 7),
                                              VorEntityFactory::createProperty(multicad::numberedLayerKey, 1),
                                              VorEntityFactory::createProperty("f", 1e10f)};
    const std::vector<VorProperty*> properties(std::begin(held), std::end(held));
    std::vector<PMIKeyValue> out;
    Messages warnings;
    exportMulticadProperties(properties, out);
    EXPECT_THAT(warnings.text(), testing::HasSubstr("key=\"QUILL MULTICAD LAYER\"\n"));
    // Three properties and the list of their types. The one with the layer key is left out with a
    // warning, which moves "f" to index 2.
    ASSERT_EQ(out.size(), 4u);
    EXPECT_EQ(out[2].value, "10000000000.000000");
    EXPECT_THAT(parseCustomPropertyTypes(out[3].value),
                UnorderedElementsAre(Pair("a:b", 0), Pair("n", 1), Pair("f", 2)));
    // The damage is a length beyond the end, a negative length, an entry cut short and a missing
    // last colon. The entry for "a" must survive in all four.
    for (const char* damaged :
         {"1:a:6:VorINT:2000000000:b", "1:a:6:VorINT:-1:", "1:a:6:VorINT:1:b:6", "1:a:6:VorINT"})
        EXPECT_THAT(parseCustomPropertyTypes(damaged), UnorderedElementsAre(Pair("a", 1)));
}

} // namespace
