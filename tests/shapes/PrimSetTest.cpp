/*
 * Checks sets of simple solids, given as flat arrays of origins, parameters and colours. addSet()
 * appends a portion, and Solid reads one solid back by a number that runs on across portions. The
 * other tests cover counts that are refused, the conversion to strips, and the material that is
 * put on the core set and taken off again.
 */
#include "Shapes.h"

#include <quill/attributes/materials/_VorMaterial.h>
#include <quill/shapes/sets/_VorPrim.h>
#include <quill/tarn/graph/attributes/Material.h>

namespace {

using Factory = VorEntityFactory;
using PrimSetTest = LibraryTest;

struct Solid {
    Floats origin, parameters, color;
    int ok;
    // The counts start at 0, so a number out of range leaves the lists empty and ok at 0.
    Solid(const VorPrim& set, int number) {
        float *o, *p, *c;
        o = p = c = nullptr;
        int no = 0, np = 0, nc = 0;
        ok = set.getInternal(o, no, p, np, c, nc, number);
        origin = taken(o, no);
        parameters = taken(p, np);
        color = taken(c, nc);
    }
};

TEST_F(PrimSetTest, KeepsSolidsThatComeInSeveralPortions) {
    const auto set = hold(Factory::createCylinderSet(VorPrim::VorVERTEX, VorPrim::VorNONE));
    EXPECT_EQ(set->numOfSets(), -1);
    // A cylinder takes three origin values and five parameters, so these are two cylinders.
    Floats origins = {1, 2, 3, 4, 5, 6}, cylinders = {0, 0, 9, 2, 1, 0, 0, 8, 3, 3},
           colors = {0, 0, 0, 1, 0, 0};
    EXPECT_TRUE(set->addSet(origins.data(), 6, cylinders.data(), 10, colors.data(), 6));
    EXPECT_EQ(Solid(*set, 0).parameters, (Floats{0, 0, 9, 2, 1}));
    EXPECT_TRUE(set->addSet(origins.data(), 3, cylinders.data(), 5, nullptr, 0)) << "while it is being read";
    EXPECT_EQ(Solid(*set, 1).origin, (Floats{4, 5, 6}));
    EXPECT_EQ(Solid(*set, 1).color, (Floats{1, 0, 0}));
    // The first solid was given 0, 0, 0 and reads back without a colour, while the second keeps
    // its 1, 0, 0.
    EXPECT_THAT(Solid(*set, 0).color, IsEmpty());
    EXPECT_EQ(Solid(*set, 2).origin, (Floats{1, 2, 3}));
    EXPECT_FALSE(Solid(*set, 3).ok);
    EXPECT_FALSE(Solid(*set, -1).ok);
}

TEST_F(PrimSetTest, RefusesCountsThatDontAgree) {
    const auto set = hold(Factory::createBoxSet());
    Floats values(20);
    struct Case {
        const char* why;
        int origins, parameters, colors;
    };
    // A box takes 3 origin values and 9 parameters. In the last two cases whole-number division
    // would agree, 10 / 9 with 3 / 3 and 7 / 3 with 18 / 9, so the remainders matter too.
    for (const Case& c :
         {Case{"Zero or negative orgin count", 0, 9, 0}, Case{"Parameter/origin count mismatch", 6, 9, 0},
          Case{"Color count mismatch", 3, 9, 6}, Case{"Invalid parameter count", 3, 10, 0},
          Case{"Invalid origin count", 7, 18, 0}}) {
        Messages warnings;
        EXPECT_FALSE(
            set->addSet(values.data(), c.origins, values.data(), c.parameters, values.data(), c.colors));
        EXPECT_THAT(warnings.text(), HasSubstr(std::string("VorBoxSet::addSet()\n") + c.why));
    }
    EXPECT_EQ(set->numOfSets(), -1);
}

TEST_F(PrimSetTest, BecomesTriangles) {
    const auto set = hold(Factory::createBoxSet());
    VorTriStripSet* made = nullptr;
    EXPECT_FALSE(set->tessellate(made));
    Floats origin = {0, 0, 0}, edges = {1, 0, 0, 0, 2, 0, 0, 0, 3};
    set->addSet(origin.data(), 3, edges.data(), 9, nullptr, 0);
    ASSERT_TRUE(set->tessellate(made));
    // The set is handed out without a reference; this holder takes the first one, hence the count
    // of 1 below.
    const VorEntityPtr triangles = made;
    EXPECT_GT(triangles->numOfSets(), 0);
    EXPECT_EQ(triangles->refCount(), 1);
}

TEST_F(PrimSetTest, IsWrittenWithItsPresentMaterialAlone) {
    const auto set = hold(Factory::createSphereSet());
    const auto first = hold(Factory::createMaterial()), second = hold(Factory::createMaterial());
    _VorPrim& prim = *_VorPrim::cast(set.get());
    // Another material, or the same one again, has to replace what is on the core set, so the
    // count stays at 1.
    for (const auto& material : {first, second, second}) {
        EXPECT_TRUE(set->setMaterial(material.get()));
        EXPECT_TRUE(prim.applyMaterial());
        EXPECT_EQ(prim._getJtPrimSet()->numAttributes(), 1);
    }
    second->setName("steel");
    prim.applyMaterial();
    prim.unapplyMaterial();
    EXPECT_EQ(prim._getJtPrimSet()->numAttributes(), 0);
    EXPECT_EQ(quill::impl(*second).getJtAttribute()->numProps(), 0) << "they may be others by the next time";
}

} // namespace
