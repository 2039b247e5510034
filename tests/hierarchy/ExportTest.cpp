/*
 * Checks what parts, instances and assemblies write onto the core nodes behind them: properties,
 * attributes, groups for levels of detail, and marks. The tests set values through the public
 * interface, then call the apply and generate methods of the internal classes, reached by a cast,
 * and read the core node back. Those methods report problems by adding to a list of faults that
 * the caller passes in, so several tests look at the list as well as at the node.
 */
#include <hierarchy/Nodes.h>
#include <quill/attributes/VorTransform.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/VorFault.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorPMIReference.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Shapes.h>

namespace {

// What nodes write onto their core nodes.
class NodeExport : public LibraryTest {
  protected:
    // The key has to be given just as it stands on the node, including a closing "::" where there
    // is one. A missing property and one that is no text give different answers.
    static std::string text(const JtPropBase& node, const char* key) {
        const auto value = node.propValue(JtString(key));
        const auto* atom = Jt::as<JtStringPropAtom>(value.get());
        return atom ? atom->value().utf8() : value ? "no text" : "none";
    }
    // Neither the cast nor the core node is checked for null, so the node passed in must have
    // both.
    static KivMetaDataNode& coreOf(VorHierarchy* node) { return *_VorUnitHierarchy::cast(node)->Jtmember(); }
    static void addProperty(VorHierarchy* node, const char* key, VorProperty::Visibility visibility) {
        VorEntityPtr<VorProperty> property = VorEntityFactory::createProperty(key, VorString("value"), 1, 0);
        property->setVisibility(visibility);
        node->addProp(property);
    }
    // A unit square in the plane z = 0, of two triangles.
    static VorEntityPtr<VorTriStripSet> makeSquare() {
        VorEntityPtr<VorTriStripSet> set =
            VorEntityFactory::createTriStripSet(VorShape::VorVERTEX, VorShape::VorNONE, VorShape::VorNONE);
        // In a strip, each point after the second closes a triangle with the two before it: points
        // 0, 1, 2 and points 1, 2, 3. The counts of triangles tested below rest on this.
        float points[] = {0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0},
              normals[] = {0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1};
        EXPECT_TRUE(set->addPrim(points, 4, normals, 4, nullptr, 0, nullptr, 0, 0));
        return set;
    }

    VorEntityPtr<VorPart> part = makePart("part");
    VorEntityPtr<VorInstance> instance = makeInstance(part);
    VorEntityPtr<VorEntityList> faults = VorEntityFactory::createEntityList();
};

TEST_F(NodeExport, PropertiesGoWhereTheyBelong) {
    // The visibility decides where a property ends up: the shared one on the part's own node with
    // "::" added to its key, the one for instances on the instance's node with its key unchanged.
    addProperty(part, "shared", VorProperty::VorPUBLIC_SHARED);
    addProperty(part, "occurrence", VorProperty::VorHIDDEN_INSTANCE);
    part->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, "bv");
    part->setUnits(VorINCHES);
    part->setMass(2, VorUnitHierarchy::VorDETERMINATION_CAD);
    _VorHierarchy::cast(part)->applyProperties(faults);
    EXPECT_EQ(text(coreOf(part), "shared::"), "value");
    EXPECT_EQ(text(coreOf(part), "occurrence"), "none");
    EXPECT_EQ(text(coreOf(part), "__PLM_BV_UID"), "bv");
    EXPECT_EQ(text(coreOf(part), "JT_PROP_MEASUREMENT_UNITS"), "inches");
    EXPECT_EQ(text(coreOf(part), "CAD_MASS::"), "2");

    // The part itself writes the properties meant for an occurrence, onto whichever core instance
    // it is handed.
    const auto coreInstance = Jt::make<JtInstance>();
    _VorHierarchy::cast(part)->applyInstProperties(coreInstance.get(), faults);
    EXPECT_EQ(text(*coreInstance, "occurrence"), "value");
    EXPECT_EQ(text(*coreInstance, "shared::"), "none");
    EXPECT_EQ(faults->length(), 0);

    // Three different numbers that are no known units, so each fault can be traced to its setting.
    // The contexts "26", "27" and "28" also fix the order: length units, mass units, force units.
    part->setUnits(VorUnits(26));
    part->setMassUnits(VorUnitHierarchy::VorMassUnits(27));
    part->setForceUnits(VorUnitHierarchy::VorForceUnits(28));
    _VorHierarchy::cast(part)->applyProperties(faults);
    ASSERT_EQ(faults->length(), 3);
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(static_cast<VorFault*>((*faults)[i])->getContextString(), std::to_string(26 + i).c_str());
}

TEST_F(NodeExport, AnInstanceShowsWhatItsOriginalHandsDown) {
    VorEntityPtr<VorMaterial> material = VorEntityFactory::createMaterial();
    part->addAttrib(material);
    const auto core = Jt::make<JtInstance>();
    _VorHierarchy::cast(instance)->applyAttributes(core.get(), faults);
    // The instance has no material of its own, so the one attribute is the part's.
    EXPECT_EQ(core->numAttributes(), 1);
    instance->addAttrib(VorEntityFactory::createMaterial());
    const auto other = Jt::make<JtInstance>();
    _VorHierarchy::cast(instance)->applyAttributes(other.get(), faults);
    EXPECT_EQ(other->numAttributes(), 1);
    // A material of the instance's own takes the place of the inherited one instead of joining it:
    // the count stays 1 and the part's material is not found, which a negative index says.
    EXPECT_LT(other->findAttribute(quill::impl(*material).getJtAttribute()), 0);

    // What counts for every occurrence of an assembly stands on the assembly's node.
    auto assembly = makeAssembly("a");
    material->setScope(VorAttrib::VorSHARED);
    assembly->addAttrib(material);
    _VorHierarchy::cast(assembly)->applySharedAttributes(faults);
    EXPECT_EQ(coreOf(assembly).numAttributes(), 1);
}

TEST_F(NodeExport, TheViewOfPMIIsWritten) {
    using Unit = VorUnitHierarchy;
    // Method and direction are written into one text, while each grouping gets a key with its
    // number. Only the first grouping is set, so the second key must be absent.
    part->setPMISortMethod(Unit::VorPMI_SORT_ALPHABETIC, Unit::VorPMI_SORT_DESCENDING);
    part->addPMISortGrouping(Unit::VorPMI_SORT_FIRST, Unit::VorPMI_SORT_PART_NAME, "");
    int types[] = {130, 773};
    part->setPMISortExcludes(2, types);
    VorPMIReference view;
    view.setEntityType(98);
    view.setEntityId(5);
    EXPECT_TRUE(part->setDefaultModelView(view));
    _VorHierarchy::cast(part)->applyProperties(faults);
    EXPECT_EQ(text(coreOf(part), "PMISortMethod"), "Alphabetic Descending");
    EXPECT_EQ(text(coreOf(part), "PMISortGrouping1"), "PartName");
    EXPECT_EQ(text(coreOf(part), "PMISortGrouping2"), "none");
    EXPECT_EQ(text(coreOf(part), "PMIToExclude"), "130 773");

    // Setting an empty reference is accepted and takes the default view away, after which the
    // getter fails.
    view.clear();
    EXPECT_TRUE(part->setDefaultModelView(view));
    EXPECT_FALSE(part->getDefaultModelView(view));
}

TEST_F(NodeExport, LevelsOfDetailBecomeGroups) {
    _VorPart& block = *_VorPart::cast(part);
    // Level 0 gets two squares, one of them temporary, level 1 gets nothing, and level 2 gets a
    // square and a core shape that exists already.
    part->addPolyShape(makeSquare(), 0);
    part->addPolyShape(makeSquare(), 2);
    block.addTempShape(makeSquare(), 0);
    const auto imported = Jt::make<JtTriStripSet>();
    block.lodGroup(imported.get(), 2);
    // Generating twice must not hang a second set of levels below the part, hence the single child
    // expected next.
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(block._generatePolyLODs(faults, false));
    ASSERT_EQ(coreOf(part).numChildren(), 1);
    const JtNode& levels = *coreOf(part).firstChild();
    ASSERT_EQ(levels.numChildren(), 3);
    EXPECT_EQ(levels.child(0)->numChildren(), 2);
    // A level without shapes still gets its group. Without it, level 2 would move up to index 1.
    EXPECT_EQ(levels.child(1)->numChildren(), 0);
    EXPECT_EQ(levels.child(2)->firstChild(), imported.get());

    block.applyLODStatistics();
    // The number of levels comes first, then the triangles of each: two squares of two triangles
    // make 4, the empty level 0, and at level 2 the square gives 2 while the imported set is
    // empty.
    EXPECT_EQ(text(coreOf(part), "_nTrisLODs"), "3::4::0::2");
    // Clears the children and properties of the core node but not the part's own shapes. Of the
    // two at level 0, only the one that was not temporary is counted afterwards.
    block.cleanupGeom();
    EXPECT_EQ(coreOf(part).numChildren() + coreOf(part).numProps(), 0);
    EXPECT_EQ(part->numPolyShapes(0), 1);
}

TEST_F(NodeExport, CoverageIsThatOfTheBestSide) {
    _VorPart& block = *_VorPart::cast(part);
    // Without geometry there is nothing to measure, and the result is 0.
    EXPECT_EQ(block._coverageMax(), 0.0f);
    part->addPolyShape(makeSquare(), 0);
    block._generatePolyLODs(faults, false);
    EXPECT_NEAR(block._coverageMax(), 0.6055f, 1e-3f);

    auto point = makePart("point"); // all points in one place
    VorEntityPtr<VorTriStripSet> set =
        VorEntityFactory::createTriStripSet(VorShape::VorVERTEX, VorShape::VorNONE, VorShape::VorNONE);
    // The empty braces set the nine coordinates to 0. A shape without extent must give exactly 0;
    // a NaN from a division by its size would fail the comparison too.
    float points[9] = {}, normals[] = {0, 0, 1, 0, 0, 1, 0, 0, 1};
    set->addPrim(points, 3, normals, 3, nullptr, 0, nullptr, 0, 0);
    point->addPolyShape(set, 0);
    _VorPart::cast(point)->_generatePolyLODs(faults, false);
    EXPECT_EQ(_VorPart::cast(point)->_coverageMax(), 0.0f);
}

TEST_F(NodeExport, ComponentsAndHintsAreMarked) {
    VorEnvironment::setOption(VorEnvironment::VorIS_COMPONENT_ENABLED, 1);
    _VorUnitHierarchy& block = *_VorUnitHierarchy::cast(part);
    // A part that is no component has nothing to mark, so a null node is accepted. Once it is a
    // component, the same call fails and adds a fault.
    EXPECT_TRUE(block.markIsComponent(nullptr, faults));
    part->setIsComponent(1);
    EXPECT_FALSE(block.markIsComponent(nullptr, faults));
    EXPECT_EQ(faults->length(), 1);
    EXPECT_TRUE(block.markIsComponent(&coreOf(part), faults));
    EXPECT_EQ(text(coreOf(part), "SUBNODE"), "1");
    EXPECT_TRUE(block.applyCAE(true));
    EXPECT_EQ(text(coreOf(part), "JT_CAE"), "<JT_CAE version=\"1.0\"/>");
    VorProperty* hint = nullptr;
    block.applyPMIContentHint();
    // The hint is looked up on the part and not on its core node, unlike the marks before it.
    EXPECT_TRUE(part->getProp("JT_PMI_CONTENT_HINT", hint));
}

} // namespace
