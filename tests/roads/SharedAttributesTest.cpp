#include "Models.h"
#include "Road.h"

#include <quill/attributes/materials/_VorMaterial.h>

// One attribute on several holders of one file: each gets all that belongs to the attribute, and nothing of
// what belongs to another holder.

namespace {

using F = VorEntityFactory;

class SharedAttributes : public RoadTest {
  protected:
    static void add(VorAttrib& to, const char* key) {
        VorProperty* property = F::createProperty(key, "x");
        property->setVisibility(VorProperty::VorPUBLIC_SHARED);
        to.addProp(property);
    }
    static VorShape* shapeOf(VorHierarchy* part) {
        VorShape* shape = nullptr;
        static_cast<VorPart*>(part)->getPolyShape(shape, 0, 0);
        return shape;
    }
    template <class Holder> static std::string firstOf(const Holder& holder, VorEntity::TypeID type) {
        VorAttrib* found = nullptr;
        return holder.getAttrib(0, found, type) ? describe::attribute(*found) : "none";
    }
};

TEST_F(SharedAttributes, AreWrittenAsTheyAreNow) {
    const VorEntityPtr<VorAttrib> kinds[] = {models::material(0.5f, VorAttrib::VorSHARED).get(),
                                             models::texture().get(), F::createTransform()};
    for (const auto layout : {X::VorMONOLITHIC, X::VorPER_PART})
        for (const auto& kind : kinds) {
            SCOPED_TRACE(describe::text(kind->typeIDName()) + " " + std::to_string(layout));
            exporter->setExportOption(layout);
            const auto pin = models::part("pin"), bolt = models::part("bolt");
            const auto top = models::assembly("top", {pin, bolt});
            top->addAttrib(kind);
            shapeOf(pin)->addAttrib(kind);
            shapeOf(bolt)->addAttrib(kind);
            for (const char* key : {"first", "second", "third"}) {
                kind->setName(key);
                for (int i = 0; i < 2; ++i) add(*kind, key); // a key may occur again
                ASSERT_TRUE(write(top));
                const VorEntityPtr<VorHierarchy> read = this->read("out/top.jt");
                auto& found = static_cast<VorAssembly&>(*read);
                const std::string expected = describe::attribute(*kind);
                EXPECT_EQ(firstOf(found, kind->typeID()), expected);
                for (int i : {0, 1}) EXPECT_EQ(firstOf(*shapeOf(found.child(i)), kind->typeID()), expected);
                kind->deleteProp(0);
            }
        }
}

TEST_F(SharedAttributes, LeadElsewhereOnlyFromWhereTheyLead) {
    exporter->setExportOption(X::VorMONOLITHIC);
    const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
    const auto bolt = models::part("bolt");
    VorEntityPtr<VorAssembly> top =
        models::assembly("top", {models::assembly("box", {bolt}), models::part("pin")});
    top->child(0)->addAttrib(paint);
    VorReference path;
    VorReferenceLink* link = nullptr;
    path.addLink(link);
    link->setNode(bolt);
    ASSERT_TRUE(paint->setOverride(path));
    for (int trip = 0; trip < 3; ++trip) {
        VorMaterial* material = nullptr;
        ASSERT_TRUE(top->child(0)->getMaterial(material) && material->getOverride(path, 1)) << trip;
        top->child(1)->setMaterial(material);
        shapeOf(top->child(1))->setMaterial(material);
        ASSERT_TRUE(write(top));
        top = static_cast<VorAssembly*>(read("out/top.jt").get());
        EXPECT_EQ(codes, Codes{}) << trip;
        VorMaterial *ofPart = nullptr, *ofShape = nullptr;
        ASSERT_TRUE(top->child(1)->getMaterial(ofPart) && shapeOf(top->child(1))->getMaterial(ofShape));
        for (VorMaterial* each : {ofPart, ofShape}) {
            bool isIgnored = false;
            quill::impl(*each).getIgnoreFlag(isIgnored);
            EXPECT_FALSE(isIgnored || each->getOverride(path, 0)) << trip;
        }
    }
}

// Each assembly has a child of that name and id.
TEST_F(SharedAttributes, LeadToNoNamesakeBesideTheirEnd) {
    exporter->setExportOption(X::VorMONOLITHIC);
    const auto paint = models::material(0.5f, VorAttrib::VorSHARED);
    const auto cell = [](const char* name, int id) {
        const auto made = models::assembly(name, {models::part("fence")});
        made->setId(id);
        made->child(0)->setId(0);
        return made;
    };
    const auto first = cell("first", 1), second = cell("second", 2);
    VorEntityPtr<VorAssembly> top = models::assembly("top", {first, second});
    second->addAttrib(paint);
    first->addAttrib(paint);
    VorReference path;
    VorReferenceLink* link = nullptr;
    path.addLink(link);
    link->setNode(first->child(0));
    ASSERT_TRUE(paint->setOverride(path));
    for (int trip = 0; trip < 2; ++trip) {
        ASSERT_TRUE(write(top));
        top = static_cast<VorAssembly*>(read("out/top.jt").get());
        VorHierarchy* ends[2] = {};
        for (int i : {0, 1}) {
            VorMaterial* material = nullptr;
            ASSERT_TRUE(top->child(i)->getMaterial(material));
            if (material->getOverride(path, 1)) path.getLastLinkNode(ends[i]);
        }
        EXPECT_EQ(ends[0], static_cast<VorAssembly*>(top->child(0))->child(0)) << trip;
        EXPECT_NE(ends[1], static_cast<VorAssembly*>(top->child(1))->child(0)) << trip;
    }
}

} // namespace
