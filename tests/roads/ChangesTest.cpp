/*
 * Models are changed between exports, and the file that is read back must show the latest state
 * and nothing of an earlier one. The tests write through the fixture, read the result and compare
 * it either as text from describe::node or by single getters. Layers and filters belong to a
 * manager that outlives the models, so what one model leaves there can reach the next.
 */
#include "Models.h"
#include "Road.h"

namespace {

using A = VorAttrib;

template <class Holder> void takeAway(Holder& holder, VorEntity::TypeID type) {
    // A failed ASSERT returns from this helper alone; the caller goes on with its next step.
    VorAttrib* attrib = nullptr;
    ASSERT_TRUE(holder.getAttrib(0, attrib, type));
    EXPECT_TRUE(holder.deleteAttrib(attrib));
}

// Something of all that can go from a decorated car.
void strip(VorAssembly& car) {
    // Relies on the order of the children in the decorated car: 0 is an assembly that starts with
    // the wheel, 2 is the body. The casts are unchecked, so another order there must be followed
    // here.
    auto* axle = static_cast<VorAssembly*>(car.child(0));
    auto* body = static_cast<VorPart*>(car.child(2));
    auto* wheel = static_cast<VorPart*>(axle->child(0));
    VorMaterial* material = nullptr;
    body->getMaterial(material);
    EXPECT_TRUE(material->setPattern(nullptr));
    wheel->getMaterial(material);
    EXPECT_TRUE(material->deleteProp("Grip"));
    EXPECT_TRUE(wheel->deleteProp("Checked::"));
    takeAway(*car.child(1), VorEntity::VorMATERIAL);
    takeAway(*body, VorEntity::VorTEXIMAGE);
    VorShape* skin = nullptr;
    body->getPolyShape(skin, 0, 0);
    takeAway(*skin, VorEntity::VorMATERIAL);
    takeAway(*skin, VorEntity::VorTEXIMAGE);
    VorPrim* boxes = nullptr;
    body->getPrimShape(boxes, 0, 0);
    boxes->setMaterial(models::material(0.875f, A::VorINHERITED));
    VorLayerManager* layers = VorEntityFactory::getLayerManager();
    EXPECT_TRUE(layers->createLayer(7)->remove(body));
    // Counts down, so that destroying a filter cannot shift one that is still to be visited.
    for (int i = layers->numLayerFilters(); --i >= 0;)
        if (layers->layerFilter(i)->node() == &car) layers->destroy(layers->layerFilter(i));
}

using Changes = RoadTest;

TEST_F(Changes, leaveNothingOfTheLastFileBehind) {
    const auto made = models::decoratedCar();
    ASSERT_TRUE(write(made, "first"));
    const auto read = this->read("first/car.jt");
    // The model built in memory and the one that came from a file take the same changes, and both
    // are written to the same place.
    for (VorHierarchy* car : {static_cast<VorHierarchy*>(made), read.get()}) {
        strip(static_cast<VorAssembly&>(*car));
        ASSERT_TRUE(write(car, "second"));
        EXPECT_EQ(codes, Codes());
        EXPECT_EQ(describe::node(*this->read("second/car.jt")), describe::node(*car));
    }
}

TEST_F(Changes, letAMaterialGiveWayOrNot) {
    const auto car = models::car();
    const auto paint = models::material(0.5f, A::VorSHARED);
    car->addAttrib(paint);
    VorReference way, nowhere, found;
    VorReferenceLink* link = nullptr;
    way.addLink(link);
    link->setNode(car->child(2));
    for (const bool givesWay : {true, false}) {
        ASSERT_TRUE(paint->setOverride(givesWay ? way : nowhere));
        ASSERT_TRUE(write(car));
        const auto back = read("out/car.jt");
        VorMaterial* material = nullptr;
        VorHierarchy* node = nullptr;
        ASSERT_TRUE(back->getMaterial(material));
        // found lives through both passes. In the second the material has an empty reference, so
        // the node reached in the first must not turn up again.
        EXPECT_EQ(material->getOverride(found, 1), givesWay);
        found.getLastLinkNode(node);
        EXPECT_EQ(node, givesWay ? static_cast<VorAssembly&>(*back).child(2) : nullptr);
    }
}

// Also where several files have copies of the part
TEST_F(Changes, leaveAPartOnItsLayerWhoseFirstPlaceGoes) {
    VorEntityFactory::createPropertyFilter()->removeFilter(0); // copies know each other by their date
    VorLayer& layer = *VorEntityFactory::getLayerManager()->createLayer(7);
    for (const auto format : {X::VorPER_PART, X::VorQX_SHATTER}) {
        exporter->setExportOption(format);
        {
            // The inner blocks drop each model before the next is read, as the layer is expected
            // to end with one member.
            const auto bolt = models::part("bolt"), nut = models::part("nut");
            ASSERT_TRUE(layer.add(bolt));
            // The bolt stands twice: first under the car, then moved by 1 under "sub". Removing
            // child 0 leaves the second place, so the layer's member must have "sub" as its
            // parent.
            ASSERT_TRUE(write(models::assembly(
                "car", {bolt, models::assembly("sub", {nut, models::placed(bolt, 1, 0, 0)})})));
        }
        {
            const auto car = read("out/car.jt");
            static_cast<VorAssembly&>(*car).removeChild(0);
            ASSERT_TRUE(write(car));
        }
        const auto car = read("out/car.jt");
        ASSERT_EQ(layer.numMembers(), 1) << format;
        EXPECT_EQ(static_cast<VorHierarchy*>(layer.member(0))->parent()->name(), VorString("sub"));
    }
}

} // namespace
