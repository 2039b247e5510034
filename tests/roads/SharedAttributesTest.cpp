/*
 * Writes one attribute that an assembly and the shapes of its two parts hold together, reads the
 * product back and compares what each holder got with the attribute in memory. The attribute
 * changes between the writings, so a file made from an earlier state of it would show. A material,
 * a texture and a transform take turns, with all in one file and with a file per part.
 */
#include "Models.h"
#include "Road.h"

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
    // Answers "none" for a holder that has lost the attribute, so that the comparison fails with a
    // text and no null pointer is used.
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
                // Two come and one goes in each round, so the writings have 2, 3 and 4 of these
                // properties. The kinds outlive the loop over the layouts, so the second layout
                // goes on with 5, 6 and 7.
                for (int i = 0; i < 2; ++i) add(*kind, key); // a key may occur again
                ASSERT_TRUE(write(top));
                // Needs this->, as the new variable already hides the method in its own
                // initializer.
                const VorEntityPtr<VorHierarchy> read = this->read("out/top.jt");
                auto& found = static_cast<VorAssembly&>(*read);
                const std::string expected = describe::attribute(*kind);
                EXPECT_EQ(firstOf(found, kind->typeID()), expected);
                for (int i : {0, 1}) EXPECT_EQ(firstOf(*shapeOf(found.child(i)), kind->typeID()), expected);
                kind->deleteProp(0);
            }
        }
}

} // namespace
