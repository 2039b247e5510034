/*
 * Writes small Jt files, imports them and checks what became of their shapes, attributes,
 * properties, layers and reference sets. Most tests follow one path: build nodes, write them to a
 * file, import it, then look at the resulting nodes and at the codes of the faults reported on the
 * way. Options and callbacks have to be set on the importer before the import that they affect. A
 * few tests also export the result, to see what survives another trip or what can no longer be
 * loaded. Two parameterized fixtures run the same steps over tables of cases.
 */
#include "Importing.h"

#include <quill/attributes/VorInfiniteLight.h>
#include <quill/attributes/VorLayer.h>
#include <quill/attributes/VorLayerFilter.h>
#include <quill/attributes/VorLayerManager.h>
#include <quill/attributes/VorPointLight.h>
#include <quill/attributes/VorTransform.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/brep/VorPoint.h>
#include <quill/core/VorEnvironment.h>
#include <quill/export/VorCADExporter.h>
#include <quill/hierarchy/VorPMIReference.h>
#include <quill/hierarchy/VorReferenceSet.h>
#include <quill/hierarchy/VorReferenceSetManager.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/shapes/VorBoxSet.h>
#include <quill/shapes/VorLineStripSet.h>
#include <quill/shapes/VorSphereSet.h>

namespace {

using ContentTest = ImportTest;

SharedPtr<JtStringPropAtom> text(const char* value) { return make<JtStringPropAtom>(value); }

// The cast isn't checked, so the node must be a part. The defaults pick the first shape of the
// first level.
VorShape* shapeOf(VorHierarchy* part, int lod = 0, int index = 0) {
    VorShape* shape = nullptr;
    static_cast<VorPart*>(part)->getPolyShape(shape, lod, index);
    return shape;
}

// Shapes

struct LevelCase {
    I::ShapeLoadOption option;
    int lod;
    std::vector<int> prims; // of the shape of each level that came
    int faults;
};
class LevelTest : public ImportTest, public testing::WithParamInterface<LevelCase> {};

// The three levels have 3, 2 and 1 sets, so the number of sets tells which level came. Several
// levels come in the order of the file, finest first.
TEST_P(LevelTest, comeAsAskedFor) {
    write("a.jt", {partNode("", 3)});
    importer->setShapeLoadOption(GetParam().option, GetParam().lod);
    auto* part = static_cast<VorPart*>(import("a.jt"));
    std::vector<int> prims;
    for (int i = 0; i < part->numPolyLODs(); ++i) prims.push_back(shapeOf(part, i)->numOfSets());
    EXPECT_EQ(prims, GetParam().prims);
    EXPECT_EQ(faultCodes(), std::vector(std::size_t(GetParam().faults), VorFault::VorLOD_FAULT));
}

// Index -1 means the last level and is no fault. Other indexes outside the range go to the nearest
// level and report one fault: 7 gives the last level, with 1 set, and -5 the first, with 3.
INSTANTIATE_TEST_SUITE_P(
    levels, LevelTest,
    testing::Values(LevelCase{I::VorALL_LODS, 0, {3, 2, 1}, 0}, LevelCase{I::VorHIGH_LOD, 0, {3}, 0},
                    LevelCase{I::VorLOW_LOD, 0, {1}, 0}, LevelCase{I::VorLOD_BY_INDEX, 1, {2}, 0},
                    LevelCase{I::VorLOD_BY_INDEX, -1, {1}, 0}, LevelCase{I::VorLOD_BY_INDEX, 7, {1}, 1},
                    LevelCase{I::VorLOD_BY_INDEX, -5, {3}, 1}));

TEST_F(ContentTest, solidsOfOneNodeBecomeASetForEachKind) {
    const auto solids = make<JtAggPrimSet>(0x12);
    const JtVec3f origin{1.0f, 2.0f, 3.0f}, x{1.0f, 0.0f, 0.0f}, y{0.0f, 1.0f, 0.0f}, z{0.0f, 0.0f, 1.0f};
    // The order of adding is sphere, box, sphere, but the shapes come out by kind: the box set at
    // index 0, then one sphere set with both spheres.
    solids->add(JtAggPrimSet::SPHERE, origin, 2.5f, x);
    solids->add(JtAggPrimSet::BOX, origin, x, y, z);
    solids->add(JtAggPrimSet::SPHERE, origin, 1.5f);
    write("a.jt", {with(named<KivPartNode>(""), with(make<JtRangeLOD>(), with(make<JtGroup>(), solids)))});
    auto* part = static_cast<VorPart*>(import("a.jt"));
    VorPrim *boxes = nullptr, *spheres = nullptr;
    ASSERT_EQ(part->numPrimShapes(0), 2);
    part->getPrimShape(boxes, 0, 0);
    part->getPrimShape(spheres, 0, 1);
    EXPECT_TRUE(boxes->isOfType(VorEntity::VorBOXSET));
    ASSERT_TRUE(spheres->isOfType(VorEntity::VorSPHERESET));
    EXPECT_EQ(spheres->numOfSets(), 2);
    float *at, *radius, *color;
    int atCount, radiusCount, colorCount;
    spheres->getInternal(at, atCount, radius, radiusCount, color, colorCount, 0);
    EXPECT_EQ(radius[0], 2.5f);
    EXPECT_EQ(colorCount, 3);
    // The arrays belong to the caller and have to go back through the factory's deleteMemory.
    for (float* array : {at, radius, color}) VorEntityFactory::deleteMemory(array);
}

// The map sends face group 0 to the material with palette index 0 and group 1 to that with index
// 1. The six sets are therefore split into two shapes of three, with shininess 1 and 2 showing
// that each got its own material.
TEST_F(ContentTest, attributesOfFaceGroupsBecomeShapesOfTheirOwn) {
    const auto shape = samples::surface(6, 2); // two face groups
    const auto map = make<Jt::PaletteMap>();
    map->setPaletteMap({0, 1});
    shape->appendAttribute(map);
    for (unsigned i = 0; i < 2; ++i) {
        const auto material = make<Jt::Material>();
        material->setShininess(float(i + 1));
        material->setPaletteIndex(i);
        shape->appendAttribute(material);
    }
    write("a.jt", {with(named<KivPartNode>(""), with(make<JtRangeLOD>(), with(make<JtGroup>(), shape)))});
    auto* part = static_cast<VorPart*>(import("a.jt"));
    ASSERT_EQ(part->numPolyShapes(0), 2);
    for (int i = 0; i < 2; ++i) {
        VorMaterial* material = nullptr;
        shapeOf(part, 0, i)->getMaterial(material);
        float shininess = 0;
        ASSERT_TRUE(material);
        material->getShininess(shininess);
        EXPECT_EQ(shininess, float(i + 1));
        EXPECT_EQ(shapeOf(part, 0, i)->numOfSets(), 3);
    }
}

// Both parts refer to the same shape node in the file. After import each must have its own shape
// with its own transform, otherwise the set added to one would turn up in the other.
TEST_F(ContentTest, aShapeThatTwoPartsHoldBelongsToEachOfThem) {
    const auto shape = samples::surface(1, 1);
    shape->appendAttribute(samples::moved(1, 2, 3));
    write("a.jt",
          {with(named<KivPartNode>("a.part;0;1:"), shape), with(named<KivPartNode>("b.part;0;2:"), shape)},
          "a.asm;0;0:");
    import("a.jt");
    VorShape *a = shapeOf(childOf(root, 0)), *b = shapeOf(childOf(root, 1));
    EXPECT_EQ(a->numAttribs(VorEntity::VorTRANSFORM), 1);
    EXPECT_EQ(b->numAttribs(VorEntity::VorTRANSFORM), 1);
    float points[] = {0, 0, 0, 1, 0, 0, 0, 1, 0}, normals[] = {0, 0, 1, 0, 0, 1, 0, 0, 1};
    a->addPrim(points, 3, normals, 3, nullptr, 0, nullptr, 0, 0);
    // Only the first shape grows, from one set to two.
    EXPECT_EQ(a->numOfSets(), 2);
    EXPECT_EQ(b->numOfSets(), 1);
}

// Attributes

TEST_F(ContentTest, attributesGoToWhatTheirNodeBecame) {
    // Material, lights and line style sit on the part, the transform on the place that refers to
    // it. The import brings both together in one node, where the material must still count as
    // shared because it comes from the part.
    const auto part = partNode("", 1);
    part->appendAttribute(make<Jt::Material>());
    const auto set = make<JtLightSet>();
    const auto lamp = make<JtPointLight>();
    lamp->setAngle(30);
    lamp->setBrightness(0.5f);
    set->addLight(make<JtInfiniteLight>());
    set->addLight(lamp);
    part->appendAttribute(set);
    part->appendAttribute(make<JtLineStyle>()); // no class of the interface
    const auto place = placed("bolt.part;0;1:", part);
    place->appendAttribute(samples::moved(1, 2, 3));
    write("a.jt", {place}, "a.asm;0;0:");
    import("a.jt");
    VorHierarchy* bolt = childOf(root, 0);

    VorTransform* transform = nullptr;
    bolt->getTransform(transform);
    ASSERT_TRUE(transform);
    double* elements = nullptr;
    transform->getTElements(elements);
    // The move was (1, 2, 3), and its y lies at index 13, in the fourth row of the 4x4 matrix.
    EXPECT_EQ(elements[13], 2.0);
    VorEntityFactory::deleteMemory(elements);

    VorAttrib::Scope scope{};
    VorMaterial* material = nullptr;
    bolt->getMaterial(material);
    ASSERT_TRUE(material && material->getScope(scope));
    EXPECT_EQ(scope, VorAttrib::VorSHARED);

    ASSERT_EQ(bolt->numAttribs(VorEntity::VorLIGHT), 2);
    VorAttrib* light = nullptr;
    // The index counts within the type asked for: the point light was added to the set second but
    // is number 0 among point lights.
    bolt->getAttrib(0, light, VorEntity::VorPOINTLIGHT);
    float angle = 0, brightness = 0;
    static_cast<VorPointLight*>(light)->getAngle(angle);
    static_cast<VorPointLight*>(light)->getBrightness(brightness);
    EXPECT_EQ(angle, 30);
    EXPECT_EQ(brightness, 0.5f);
    // The line style isn't lost for want of a matching class; the node keeps it as a core
    // attribute.
    EXPECT_EQ(_VorHierarchy::cast(bolt)->numCoreAttributes(1), 1);
}

TEST_F(ContentTest, aTextureThatShapesShareStaysOneAndKeepsItsPlacement) {
    const auto texture = samples::texture();
    // Points are multiplied as rows, so the steps apply in the order move, scale, turn. The origin
    // goes to (2, -2), scaled by 2 and 3 to (4, -6), and a quarter turn makes that (6, 4), the
    // last row.
    const float turned[] = {0, 2, 0, 0, -3, 0, 0, 0,
                            0, 0, 1, 0, 6,  4, 0, 1}; // moved by (2, -2), scaled, turned
    texture->setTransform(JtMatrix4f(turned));
    const auto part = named<KivPartNode>("");
    for (int i = 0; i < 2; ++i) {
        const auto shape = samples::surface(1, 1);
        shape->appendAttribute(texture);
        with(part, shape);
    }
    write("a.jt", {part});
    import("a.jt");
    VorTexImage *first = nullptr, *second = nullptr;
    shapeOf(root, 0, 0)->getTexImage(first);
    shapeOf(root, 0, 1)->getTexImage(second);
    ASSERT_TRUE(first);
    // Comparing pointers shows that the two shapes share one image instead of holding equal
    // copies.
    EXPECT_EQ(first, second);
    float *scale = nullptr, *translation = nullptr, *matrix = nullptr, rotation = 0;
    first->getScale(scale);
    first->getTranslation(translation);
    first->getRotation(rotation);
    first->getMatrix(matrix);
    EXPECT_FLOAT_EQ(rotation, 1.5707964f);
    EXPECT_FLOAT_EQ(scale[0], 2);
    EXPECT_FLOAT_EQ(scale[1], 3);
    EXPECT_FLOAT_EQ(translation[0], 2);
    EXPECT_FLOAT_EQ(translation[1], -2);
    // The matrix must come back exactly, beside the scale, translation and rotation taken from it.
    EXPECT_TRUE(std::equal(turned, turned + 16, matrix));
    for (float* array : {scale, translation, matrix}) VorEntityFactory::deleteMemory(array);
}

TEST_F(ContentTest, anOverrideThatLeadsNowhereIsReported) {
    const auto material = make<Jt::Material>();
    // The path names a part that isn't in the file, which holds only the assembly and b.part, so
    // the material has nothing to override.
    material->addProp(text("NGID"), text("\\0gone.part;0;9:"));
    const auto part = partNode("b.part;0;1:");
    part->appendAttribute(material);
    write("a.jt", {part}, "a.asm;0;0:");
    import("a.jt");
    EXPECT_EQ(faultCodes(), std::vector{VorFault::VorOVERRIDE_MATERIAL_FAULT});
}

// Properties

TEST_F(ContentTest, propertiesBelongToTheNodeOrToItsPlace) {
    const auto part = partNode("", 1);
    part->addProperty("Colour::", text("red"), true);
    part->addProperty("Weight", make<JtFloat32PropAtom>(1.5f), false);
    part->addProperty("PREFSETTINGS::", text("1"), false); // no set
    part->addProperty("REFSETTINGS", text("1"), false);
    part->addProperty("REFSET_CURRENT::", text("1"), false);
    part->addProperty("Material:::", text("steel"), true); // the key of a host that ends in a colon
    part->addProperty("__CAD_ITEM_UID::", make<JtInt32PropAtom>(7), true); // ids are texts
    part->addProperty("MULTILAYERFILTER", text("1"), false);
    part->addProperty("__PLM_BV_UID", text("item-7"), false);
    const auto place = placed("bolt.part;0;1:", part);
    place->addProp(text("Position::"), make<JtInt32PropAtom>(3));
    write("a.jt", {place}, "a.asm;0;0:");
    import("a.jt");
    VorHierarchy* bolt = childOf(root, 0);
    // The property put on the place is visible for the instance and those of the part are shared.
    // Whether a property is public or hidden follows from the key: those ending in two colons are
    // public, the others hidden, whatever flag was passed when they were added.
    const std::pair<const char*, VorProperty::Visibility> expected[] = {
        {"Position::", VorProperty::VorPUBLIC_INSTANCE},
        {"Colour::", VorProperty::VorPUBLIC_SHARED},
        {"Weight", VorProperty::VorHIDDEN_SHARED},
        {"PREFSETTINGS::", VorProperty::VorPUBLIC_SHARED},
        {"REFSETTINGS", VorProperty::VorHIDDEN_SHARED},
        {"REFSET_CURRENT::", VorProperty::VorPUBLIC_SHARED},
        {"Material:::", VorProperty::VorPUBLIC_SHARED},
        {"__CAD_ITEM_UID::", VorProperty::VorPUBLIC_SHARED},
        {"MULTILAYERFILTER", VorProperty::VorHIDDEN_SHARED}};
    int count = 0;
    bolt->numProps(count);
    // Nine properties were added to the part and one to the place, but __PLM_BV_UID becomes a
    // reference id and no longer counts as a property.
    EXPECT_EQ(count, 9);
    for (const auto& [key, visibility] : expected) {
        VorProperty* property = nullptr;
        VorProperty::Visibility found{};
        ASSERT_TRUE(bolt->getProp(VorString(key), property)) << key;
        property->getVisibility(found);
        EXPECT_EQ(found, visibility) << key;
    }
    VorString id;
    EXPECT_TRUE(bolt->getReferenceId(VorHierarchy::VorITEM_REFID_PDM, id));
    EXPECT_EQ(id, VorString("item-7"));
}

struct SpecialCase {
    const char* key;
    SharedPtr<JtPropAtom> value;
    std::vector<VorFault::FaultCode> faults;
};
class SpecialPropertyTest : public ImportTest, public testing::WithParamInterface<SpecialCase> {};

// Such keys are taken out of the property list whether their value could be used or not; a bad
// value shows up as a fault, so the count is 0 in both cases.
TEST_P(SpecialPropertyTest, isNoPropertyOfTheNode) {
    const auto part = partNode("");
    part->addProp(make<JtStringPropAtom>(GetParam().key), GetParam().value);
    write("a.jt", {part}, "a.part;0;0:");
    import("a.jt");
    int count = 0;
    root->numProps(count);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(faultCodes(), GetParam().faults);
}

// The pairs with the same key show where the limit lies: "Millimeters" is a known unit and "mm"
// isn't, and SUBNODE takes the text "1" but neither a float nor a huge negative number. One bad
// layer filter gives two faults.
INSTANTIATE_TEST_SUITE_P(
    keys, SpecialPropertyTest,
    testing::Values(
        SpecialCase{"JT_PROP_MEASUREMENT_UNITS", text("Millimeters"), {}},
        SpecialCase{"JT_PROP_MEASUREMENT_UNITS", text("mm"), {VorFault::VorUNITS_FAULT}},
        SpecialCase{"SUBNODE", text("1"), {}},
        SpecialCase{"SUBNODE", make<JtInt32PropAtom>(-2000000000), {VorFault::VorIS_COMPONENT_FAULT}},
        SpecialCase{"SUBNODE", make<JtFloat32PropAtom>(1.0f), {VorFault::VorIS_COMPONENT_FAULT}},
        SpecialCase{"Translation Date", make<KivDatePropAtom>(2024, 1, 2, 3, 4, 5), {}},
        SpecialCase{"Translation Date::", text("today"), {VorFault::VorPROPERTY_FAULT}},
        SpecialCase{"LAYER::", text("3,4"), {}},
        SpecialCase{"LAYERFILTERab::", text("A=3"), {VorFault::VorLAYER_FAULT, VorFault::VorLAYER_FAULT}},
        SpecialCase{"REFSET001", text("A"), {VorFault::VorREFSET_FAULT}}, // on a part
        SpecialCase{"PartitionType", text("Assembly"), {}}, SpecialCase{"CAD_MASS::", text("2.5"), {}}));

// The word LAYER is used here both by ordinary properties and by real membership in layer 3.
// Neither may turn into the other on the way through a file, and an empty value must survive as
// well.
TEST_F(ContentTest, aPropertyThatIsOnlyNamedLikeLayersStaysBesideThem) {
    const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("a", 0, 0);
    part->addProp(VorEntityFactory::createProperty("LAYER", "outside"));
    part->addProp(VorEntityFactory::createProperty("LAYER", ""));
    VorLayer* layer = VorEntityFactory::getLayerManager()->createLayer(3);
    layer->add(part);
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    exporter->setExportPath(name(""));
    ASSERT_TRUE(exporter->exportJt(part));
    // The first pass reads the file exported from the original part, the second the file that the
    // first pass wrote from the imported root, so changes that build up from trip to trip would
    // show too.
    for (int trip = 0; trip < 2; ++trip) {
        import("a.jt");
        VorString key, value;
        std::vector<std::string> values;
        VorProperty* property = nullptr;
        int count = 0, index = 0;
        root->numProps(count);
        for (int i = 0; i < count; ++i)
            if (root->getProp(i, key, property) && key == VorString("LAYER::") &&
                property->getInternal(key, value))
                values.push_back((std::ostringstream() << value).str());
        EXPECT_EQ(values, (std::vector<std::string>{"outside", ""}));
        EXPECT_TRUE(layer->find(root, index, 0));
        ASSERT_TRUE(exporter->exportJt(root));
    }
}

TEST_F(ContentTest, whatNoPropertyCanHoldTravelsWithTheNode) {
    const auto part = partNode("");
    // There is no month 77 or day 77, and the next entry has a number for a key. Neither fits a
    // property, so the node carries both along as unknown ones, which makes two.
    part->addProp(text("Date::"), make<KivDatePropAtom>(2024, 77, 77, 0, 0, 0));
    part->addProp(make<JtInt32PropAtom>(5), text("a key that is no text"));
    write("a.jt", {part});
    import("a.jt");
    EXPECT_EQ(_VorHierarchy::cast(root)->numUnknownProperties(true), 2);
}

TEST_F(ContentTest, aShapeWithoutAPartIsMissedWhenItsFileGoes) {
    // The shape stands directly under the assembly, with no part to belong to, so the import
    // reports it. The export that follows succeeds but reports that something could not be loaded
    // late from the file.
    write("a.jt", {samples::surface(1, 1), partNode("b.part;0;1:")}, "a.asm;0;0:");
    const VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    exporter->setExportPath(name(""));
    exporter->setExportOption(VorCADExporter::VorMONOLITHIC);
    import("a.jt");
    EXPECT_EQ(faultCodes(), std::vector{VorFault::VorCREATE_SHAPE_FAULT});
    EXPECT_TRUE(exporter->exportJt(root, faults));
    EXPECT_EQ(faultCodes(), std::vector{VorFault::VorLATE_LOAD_FAULT});
}

TEST_F(ContentTest, aNameThatIsAPropertyTooStaysOne) {
    // With this option the node's name also appears as a property, so the name and the "Name::"
    // from the file must merge into one instead of two.
    VorEnvironment::setOption(VorEnvironment::VorNAME_PROPERTY_ENABLED, 1);
    const auto part = partNode("");
    part->addProperty("Name::", text("given"), false);
    write("a.jt", {part}, "a.part;0;0:");
    import("a.jt");
    int count = 0;
    root->numProps(count);
    EXPECT_EQ(count, 1);
}

TEST_F(ContentTest, aCallbackDropsProperties) {
    const auto part = partNode("");
    part->addProperty("A::", text("1"), false);
    part->addProperty("B::", text("2"), false);
    write("a.jt", {part});
    // The callback answers 1 for the value "2" and 0 for "1", so exactly one of the two properties
    // must be left.
    importer->setPropertiesCB([](VorProperty* property, VorHierarchy*) {
        VorString key, value;
        property->getInternal(key, value);
        return int(value == VorString("2"));
    });
    import("a.jt");
    int count = 0;
    root->numProps(count);
    EXPECT_EQ(count, 1);
}

// One axle node is placed twice, and exploding the assembly makes a separate copy for each place.
// The settings must be read for both copies, not just for the first that meets the node.
TEST_F(ContentTest, theViewOfPMIIsReadForEachCopyOfAnAssembly) {
    const auto axle = with(named<KivMetaDataNode>("axle.asm;0;1:"), partNode("wheel.part;0;2:"));
    axle->addProp(text("PMISortMethod"), text("AlphaNumeric Descending"));
    axle->addProp(text("PMISortGrouping1"), text("PartName"));
    axle->addProp(text("PMISortGrouping2"), text("MyOrder"));
    axle->addProp(text("DefaultModelViewCADTag"), text("0x1F"));
    write("car.jt", {placed("axle.asm;0;1:", axle), placed("axle.asm;0;3:", axle)}, "car.asm;0;0:");
    importer->setAssemblyOption(I::VorEXPLODE_ASSEMBLY);
    import("car.jt");
    for (int i = 0; i < 2; ++i) {
        auto* node = childOf<VorUnitHierarchy>(root, i);
        VorUnitHierarchy::VorPMISortMethod method{};
        VorUnitHierarchy::VorPMISortDirection direction{};
        node->getPMISortMethod(method, direction);
        EXPECT_EQ(method, VorUnitHierarchy::VorPMI_SORT_ALPHANUMERIC);
        EXPECT_EQ(direction, VorUnitHierarchy::VorPMI_SORT_DESCENDING);
        VorUnitHierarchy::VorPMISortGrouping grouping{};
        VorString custom;
        node->getPMISortGrouping(VorUnitHierarchy::VorPMI_SORT_SECOND, grouping, custom);
        EXPECT_EQ(grouping, VorUnitHierarchy::VorPMI_SORT_CUSTOM);
        // "MyOrder" is no known grouping, so it becomes a custom one that keeps its text, whereas
        // "AlphaNumeric Descending" is split into method and direction.
        EXPECT_EQ(custom, VorString("MyOrder"));
        VorPMIReference view;
        int id = 0, count = 0;
        EXPECT_EQ(node->getDefaultModelView(view), 1);
        view.getEntityId(id);
        // The tag is hexadecimal: 0x1F is 1 * 16 + 15 = 31.
        EXPECT_EQ(id, 31);
        node->numProps(count);
        // The four settings have been used up and must not show as properties as well.
        EXPECT_EQ(count, 0);
    }
}

TEST_F(ContentTest, layersAndTheirFiltersAreRebuiltInOrder) {
    const auto part = partNode("");
    // The filters are stored in reverse, 002 before 001, so finding A at index 0 shows that the
    // number in the key sets the order.
    part->addProp(text("LAYERFILTER002::"), text("B=4"));
    part->addProp(text("LAYERFILTER001::"), text("A=3,5"));
    part->addProp(text("ACTIVELAYERFILTER::"), text("B"));
    write("a.jt", {part});
    import("a.jt");
    VorLayerManager* manager = VorEntityFactory::getLayerManager();
    ASSERT_EQ(manager->numLayerFilters(), 2);
    EXPECT_EQ(manager->layerFilter(0)->name(), VorString("A"));
    // Filter A names layers 3 and 5 and filter B names layer 4, so three layers exist although no
    // node was put on any.
    EXPECT_EQ(manager->numLayers(), 3);
}

TEST_F(ContentTest, referenceSetsFindTheirMembersOnceTheAssemblyStands) {
    const auto car = named<KivMetaDataNode>("");
    car->addProp(text("REFSET_META"), text("Model=A"));
    // Without the C++ escape the text is B\=C=bolt,nut. The backslash makes the first equals sign
    // part of the name, and the second ends it, which gives the set "B=C" with the members bolt
    // and nut.
    car->addProp(text("REFSET002"), text("B\\=C=bolt,nut"));
    car->addProp(text("REFSET001"), text("A"));
    car->addProp(text("REFSET003"), text("a"));
    // The bolt sits one group deeper than the nut and must still be found. The cap is named by no
    // set, so the second set has two members, not three.
    with(with(with(car, with(make<JtGroup>(), partNode("bolt.part;0;1:"))), partNode("nut.part;0;2:")),
         partNode("cap.part;0;3:"));
    write("car.jt", {car}, "car.asm;0;0:");
    import("car.jt");
    VorReferenceSetManager* manager = VorEntityFactory::getReferenceSetManager();
    auto* assembly = static_cast<VorAssembly*>(root.get());
    // Four entries make two sets: the META entry only marks A as the model set, and "a" is refused
    // because names are compared without regard to case.
    ASSERT_EQ(manager->numReferenceSets(assembly), 2);
    EXPECT_EQ(manager->getReferenceSet(0, assembly)->name(), VorString("A"));
    EXPECT_EQ(manager->getReferenceSet(0, assembly)->isModelSet(), 1);
    EXPECT_EQ(manager->getReferenceSet(1, assembly)->name(), VorString("B=C"));
    EXPECT_EQ(manager->getReferenceSet(1, assembly)->numMembers(), 2);
    EXPECT_EQ(faultCodes(), std::vector{VorFault::VorREFSET_FAULT}); // "a" is "A" again
}

} // namespace
