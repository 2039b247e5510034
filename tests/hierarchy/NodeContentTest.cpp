/*
 * Checks what parts and instances do with the content given to them: properties, materials,
 * transforms, shapes, tolerances and PMI. The fixture gives each test a new part and one instance
 * of it, since many rules concern which of the two ends up with the content. The tests add content
 * through one node and then read counts, owners and scopes from both. Several results depend on
 * earlier steps of the same test, so the order of the calls matters.
 */
#include <hierarchy/Nodes.h>
#include <quill/attributes/VorCrosshatchGroup.h>
#include <quill/attributes/VorCrosshatchPattern.h>
#include <quill/attributes/VorTransform.h>
#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/hierarchy/part/_VorPart.h>
#include <quill/shapes/VorBoxSet.h>
#include <quill/shapes/VorPointSet.h>
#include <quill/shapes/VorTessParams.h>
#include <quill/shapes/VorTriStripSet.h>

namespace {

class NodeContent : public LibraryTest {
  protected:
    // Starts at -1, so a call that leaves the count alone can't pass for a node without
    // properties.
    static int numProps(VorHierarchy* node) {
        int count = -1;
        node->numProps(count);
        return count;
    }
    // Every call builds a new pattern, so two patterns with the same name are still different
    // objects. The materials below rely on that to cause a clash.
    static VorEntityPtr<VorCrosshatchPattern> makePattern(const char* name) {
        VorEntityPtr<VorCrosshatchPattern> pattern = VorEntityFactory::createCrosshatchPattern(name);
        VorCrosshatchGroup* group = nullptr;
        pattern->addGroup(group);
        VorCrosshatchLineSegment segment{1, 0};
        group->addLine(1, &segment, 0);
        return pattern;
    }

    VorEntityPtr<VorPart> part = makePart("part");
    VorEntityPtr<VorInstance> instance = makeInstance(part);
};

// Content that is shared belongs to the part behind the instance and is counted there; content of
// the instance alone stays with the instance.
TEST_F(NodeContent, SharedContentOfAnInstanceGoesToItsOriginal) {
    const int before = numProps(part);
    VorEntityPtr<VorProperty> shared = VorEntityFactory::createProperty("a", "1", 1, 0);
    VorEntityPtr<VorProperty> own = VorEntityFactory::createProperty("b", "1", 1, 1);
    own->setVisibility(VorProperty::VorPUBLIC_INSTANCE);
    EXPECT_TRUE(instance->addProp(shared));
    EXPECT_TRUE(instance->addProp(own));
    EXPECT_EQ(numProps(instance), 1);
    EXPECT_EQ(numProps(part), before + 1);
    VorProperty* found = nullptr;
    // The instance finds its own property only with the "::" behind the key, and deletes it by
    // that same spelling.
    EXPECT_TRUE(instance->getProp("b::", found));
    EXPECT_FALSE(instance->getProp("b", found));
    EXPECT_TRUE(instance->deleteProp("b::"));
    for (const char* value : {"2", "1", "2"}) // as a walk over all places says it
        EXPECT_TRUE(instance->addProp(VorEntityFactory::createProperty("a", VorString(value), 1, 0)));
    // The part already had "a" with "1". Three more additions raise the count by only one, because
    // a value that is there already is accepted without being added again.
    EXPECT_EQ(numProps(part), before + 2);

    VorEntityPtr<VorMaterial> material = VorEntityFactory::createMaterial();
    material->setScope(VorAttrib::VorSHARED);
    EXPECT_TRUE(instance->addAttrib(material));
    EXPECT_EQ(instance->numAttribs(VorEntity::VorMATERIAL), 0);
    EXPECT_EQ(part->numAttribs(VorEntity::VorMATERIAL), 1);

    const VorEntityPtr<VorMaterial> ofPlace = VorEntityFactory::createMaterial(),
                                    repainted = VorEntityFactory::createMaterial(),
                                    refused = VorEntityFactory::createMaterial();
    part->addAttrib(ofPlace);
    for (VorMaterial* each : {repainted.get(), refused.get()}) {
        each->setScope(VorAttrib::VorSHARED);
        each->setPattern(makePattern("lines"));
        // Both materials bring a pattern called "lines", but not the same one. The first is taken
        // and becomes the part's material; the second is refused because of the clash and must not
        // displace the first. The count of 2 in both rounds shows that the accepted one took
        // another's place and the refused one removed nothing.
        EXPECT_EQ(instance->setMaterial(each), each == repainted);
        VorMaterial* now = nullptr;
        part->getMaterial(now);
        EXPECT_EQ(now, repainted);
        EXPECT_EQ(part->numAttribs(VorEntity::VorMATERIAL), 2);
    }
}

TEST_F(NodeContent, ATransformPlacesTheNodeThatItIsGivenTo) {
    for (const bool isOnlyOne : {true, false}) {
        const VorEntityPtr<VorTransform> fromShape = VorEntityFactory::createTransform();
        // The transform arrives with shared scope, which would send a material on to the part. A
        // transform stays on the instance instead, and its scope is changed to match.
        _VorAttrib::partOf(fromShape)->setScope(VorAttrib::VorSHARED, VorEntity::VorSHAPE); // as imports do
        EXPECT_TRUE(isOnlyOne ? instance->setTransform(fromShape) : instance->addAttrib(fromShape));
        EXPECT_EQ(instance->numAttribs(VorEntity::VorTRANSFORM), 1);
        EXPECT_EQ(part->numAttribs(VorEntity::VorTRANSFORM), 0);
        VorAttrib::Scope scope{};
        fromShape->getScope(scope);
        EXPECT_EQ(scope, VorAttrib::VorINSTANCE);
        // Clears the instance, so that the second round counts from none again.
        instance->setTransform(nullptr);
    }
}

TEST_F(NodeContent, ASingleAttributeMayBeSetAgain) {
    part->setTransform(VorEntityFactory::createTransform());
    VorTransform* transform = nullptr;
    part->getTransform(transform);
    transform->translate(1.0, 0.0, 0.0);
    // The part holds the only reference to this transform. Setting it again must not release that
    // reference before taking a new one, and must not leave two: the count stays 1.
    EXPECT_TRUE(part->setTransform(transform));
    EXPECT_EQ(transform->refCount(), 1);
    EXPECT_EQ(part->numAttribs(VorEntity::VorATTRIB), 1);
    EXPECT_TRUE(part->setTransform(nullptr));
    // Asking for a missing transform succeeds and gives null, so callers must test the pointer and
    // not only the result.
    EXPECT_TRUE(part->getTransform(transform));
    EXPECT_EQ(transform, nullptr);
    EXPECT_EQ(part->numAttribs(VorEntity::VorUNSUPPORTEDATTRIB), 0);
}

TEST_F(NodeContent, AMaterialKnowsItsNodeOnlyWhileItIsThere) {
    VorEntityPtr<VorMaterial> first = VorEntityFactory::createMaterial(),
                              second = VorEntityFactory::createMaterial();
    const auto ownerOf = [](VorMaterial* material) { return quill::impl(*material).ownerNode(); };
    first->setPattern(makePattern("lines"));
    second->setPattern(makePattern("lines"));
    EXPECT_TRUE(part->addAttrib(first));
    // A refused material must not remember the part either, which the null owner below confirms.
    EXPECT_FALSE(part->addAttrib(second)); // another pattern of that name
    EXPECT_EQ(ownerOf(first), part);
    EXPECT_EQ(ownerOf(second), nullptr);
    EXPECT_TRUE(part->deleteAttrib(0, VorEntity::VorMATERIAL));
    EXPECT_EQ(ownerOf(first), nullptr);
    part->setMaterial(first);
    // With both pointers dropped nothing here keeps the part alive, while "first" still holds the
    // material. Its owner must then read as null and not as the destroyed part.
    instance.reset();
    part.reset();
    EXPECT_EQ(ownerOf(first), nullptr);
}

TEST_F(NodeContent, ShapesLieInLevelsOfDetail) {
    Messages warnings;
    VorShape* shape = nullptr;
    // Adding at level 3 creates the levels 0 to 3, of which 0 to 2 are empty. An empty level has 0
    // shapes, a level that doesn't exist has -1.
    EXPECT_TRUE(part->addPolyShape(VorEntityFactory::createTriStripSet(), 3));
    EXPECT_EQ(part->numPolyLODs(), 4);
    EXPECT_EQ(part->numPolyShapes(0), 0);
    EXPECT_EQ(part->numPolyShapes(4), -1);
    EXPECT_FALSE(part->getPolyShape(shape, 0, 0));
    EXPECT_TRUE(part->getPolyShape(shape, 3, 0));
    EXPECT_FALSE(part->getPolyShape(shape, 3, 1));
    // The failed call also cleared the pointer that the successful one before it had set.
    EXPECT_EQ(shape, nullptr);
    VorEntityPtr<VorTriStripSet> more = VorEntityFactory::createTriStripSet();
    EXPECT_FALSE(part->addPolyShape(more, -1));
    EXPECT_NE(warnings.text().find("NULL VorShape LOD list found.\n"), std::string::npos);
    EXPECT_TRUE(part->addPrimShape(VorEntityFactory::createBoxSet(), 0));
    EXPECT_TRUE(part->deletePolyShape(3, 0));
    // Removing the last shape of a level keeps the level, so the indices of the others don't
    // shift.
    EXPECT_EQ(part->numPolyLODs(), 4);

    part->addPolyShape(more, 0);
    part->addPolyShape(VorEntityFactory::createPointSet(), 1);
    // The first flag alone removes the strip set and spares the point set. With all three flags
    // set no shape is left, and then the levels go as well.
    _VorPart::cast(part)->deletePolyShapesOfKinds(true, false, false);
    EXPECT_EQ(part->numPolyShapes(0), 0);
    EXPECT_EQ(part->numPolyShapes(1), 1);
    _VorPart::cast(part)->deletePolyShapesOfKinds(true, true, true);
    EXPECT_EQ(part->numPolyLODs(), 0);
}

// The properties are in metres and degrees; the host gets the part's unit and radians.
TEST_F(NodeContent, TolerancesComeInTheUnitOfThePart) {
    const auto add = [&](const char* key, const char* value) {
        part->addProp(VorEntityFactory::createProperty(key, VorString(value), 1, 1));
    };
    add("Chordal", "0.001 0.004");
    add("Angular", "20 30");
    add("JT_PROP_ORIGINATING_BREPTYPE", "XTBrep");
    add("LODLabel1", "coarse");
    part->setUnits(VorMILLIMETERS);
    // Each property lists one value per level. Level 1 takes the second ones: 0.004 m becomes 4
    // mm, and 30 degrees become pi/6, about 0.5235987. The label comes from the key that ends in
    // the number of the level.
    EXPECT_TRUE(_VorPart::cast(part)->loadTessParamsFromProperties([](int, int) { return true; }));
    VorTessParams* params = nullptr;
    ASSERT_TRUE(part->getTessParams(1, params));
    const VorEntityPtr<VorTessParams> owned = params;
    double chordal = 0, angular = 0;
    VorString label;
    params->getParameter(VorTessParams::VorTESSELLATION_CHORDAL, chordal);
    params->getParameter(VorTessParams::VorTESSELLATION_ANGULAR, angular);
    params->getParameter(VorTessParams::VorTESSELLATION_LOD_LABEL, label);
    EXPECT_NEAR(chordal, 4, 1e-5);
    EXPECT_NEAR(angular, 0.5235987, 1e-6);
    EXPECT_EQ(label, VorString("coarse"));
    params = nullptr;
    // The lists have two values, for levels 0 and 1, so there is nothing for level 2.
    EXPECT_FALSE(part->getTessParams(2, params));

    // An absolute tolerance may be longer than one unit.
    auto metres = makePart("metres");
    metres->addProp(VorEntityFactory::createProperty("Chordal", VorString("2.5"), 1, 1));
    metres->addProp(VorEntityFactory::createProperty("Angular", VorString("10"), 1, 1));
    EXPECT_TRUE(_VorPart::cast(metres)->loadTessParamsFromProperties([](int, int) { return true; }));
    ASSERT_TRUE(metres->getTessParams(0, params));
    const VorEntityPtr<VorTessParams> alsoOwned = params;
    params->getParameter(VorTessParams::VorTESSELLATION_CHORDAL, chordal);
    // No unit was set on this part and the value arrives unchanged. 2.5 has an exact binary form,
    // so plain equality will do.
    EXPECT_EQ(chordal, 2.5);
}

TEST_F(NodeContent, ANewPartHasNoPMIAndNoFrames) {
    EXPECT_FALSE(part->addPMI(nullptr));
    EXPECT_EQ(part->numPMI(VorEntity::VorPMIENTITY), 0);
    EXPECT_EQ(part->numFrames(), 0);
}

} // namespace
