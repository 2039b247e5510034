/*
 * Checks which attributes a strip set takes, how they get onto the core shape beneath it, and what
 * a transform does to its vertices. Each test gets a fresh set from the fixture. Attributes added
 * to the set reach a core shape when applyAttributes() runs, while applyTransform() changes
 * coordinates, which are read back. The last two tests form a pair: both put two shapes over one
 * pool, but only in the second did the caller make that pool.
 */
#include "Shapes.h"

#include <quill/attributes/VorInfiniteLight.h>
#include <quill/attributes/VorMaterial.h>
#include <quill/attributes/VorTransform.h>
#include <quill/shapes/sets/_VorTriStripSet.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

namespace {

using Factory = VorEntityFactory;

class ShapeAttributeTest : public LibraryTest {
  protected:
    VorEntityPtr<_VorTriStripSet> set = static_cast<_VorTriStripSet*>(Factory::createTriStripSet());
    // The shift stands in the last row, at index 12, so moved(5) carries square() to square(5).
    static VorTransform* moved(float x) {
        const float rows[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, 0, 0, 1};
        return Factory::createTransform(rows);
    }
};

TEST_F(ShapeAttributeTest, CarriesMaterialsTexturesAndTransformsOnly) {
    const auto light = hold(Factory::createInfiniteLight());
    Messages warnings;
    EXPECT_FALSE(set->addAttrib(light.get()));
    EXPECT_FALSE(set->numAttribs(VorEntity::VorLIGHT));
    EXPECT_THAT(warnings.text(),
                HasSubstr("VorShape supports only VorMaterial, VorTexImage and VorTransform"));
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(set->addAttrib(Factory::createMaterial()));
    EXPECT_TRUE(set->addAttrib(moved(1)));
    EXPECT_EQ(set->numAttribs(VorEntity::VorNONE), 3);

    VorMaterial* material = nullptr;
    ASSERT_TRUE(set->getMaterial(material));
    // The two materials become one here. The set is the only holder of the one passed in, so it
    // must secure it before letting its old materials go, or setShininess() below would touch a
    // dead object.
    EXPECT_TRUE(set->setMaterial(material)) << "held by nobody else";
    EXPECT_EQ(set->numAttribs(VorEntity::VorMATERIAL), 1);
    EXPECT_TRUE(material->setShininess(3));
}

TEST_F(ShapeAttributeTest, StandsOnTheCoreShapeOnlyWhileThatIsWritten) {
    // A core shape comes from its file with a material.
    const Jt::SharedPtr core = new JtTriStripSet;
    core->appendAttribute(new Jt::Material);
    ASSERT_TRUE(set->init(core.get()));
    set->addAttrib(moved(1));
    set->setMaterial(Factory::createMaterial());
    VorMaterial* material = nullptr;
    set->getMaterial(material);
    material->setShininess(42);

    for (int i = 0; i < 2; ++i) set->applyAttributes();
    // The transform comes first and the set's own material second; applying twice adds neither of
    // them again.
    ASSERT_EQ(core->numAttributes(), 2) << "in place of the one from the file";
    EXPECT_EQ(Jt::as<Jt::Material>(core->attribute(1))->shininess(), 42);
    set->unapplyAttributes();
    EXPECT_EQ(core->numAttributes(), 1) << "the transform stays";
    set->addAttrib(moved(1));
    set->applyAttributes();
    EXPECT_EQ(core->numAttributes(), 3) << "two equal ones move it twice";
    // Index 0 both times, since the second transform moves up once the first is gone.
    for (int i = 0; i < 2; ++i) set->deleteAttrib(0, VorEntity::VorTRANSFORM);
    set->applyAttributes();
    EXPECT_EQ(core->numAttributes(), 1) << "until the shape has lost it";
}

TEST_F(ShapeAttributeTest, MovesItsOwnVerticesOnce) {
    // Two shapes over one pool, as an import leaves them.
    addStrip(*set, square());
    const Jt::SharedPtr core = new JtTriStripSet;
    core->topoMesh()->setVtxRecPool(set->topoMesh()->vtxRecPool());
    core->topoMesh()->addPrimitives(0, *set->topoMesh(), 0, 1);
    const VorEntityPtr sibling = new _VorTriStripSet;
    sibling->init(core.get());
    const auto transform = hold(moved(5));
    EXPECT_TRUE(set->applyTransform(transform.get()));
    // Were the common pool moved in place, this second call would carry the same vertices to 10
    // instead of 5.
    EXPECT_TRUE(sibling->applyTransform(transform.get()));
    EXPECT_EQ(Prim(*set).verts, square(5));
    EXPECT_EQ(Prim(*sibling).verts, square(5));
    EXPECT_TRUE(set->applyTransform(nullptr));
}

TEST_F(ShapeAttributeTest, KeepsThePoolThatAHostShares) {
    const auto pool =
        hold(Factory::createVertexPool(VorVertexPool::VorNONE, VorVertexPool::VorNONE, nullptr));
    Floats verts = square();
    int first, end;
    pool->addVertices(verts.data(), 4, nullptr, 0, nullptr, 0, nullptr, nullptr, first, end);
    const auto a = hold(Factory::createTriStripSet(pool)), b = hold(Factory::createTriStripSet(pool));
    unsigned strip[] = {0, 1, 2, 3};
    for (const auto& shape : {a, b}) shape->addPrim(4, strip, 0);
    const auto transform = hold(moved(5));
    a->applyTransform(transform.get());
    // Only a was moved, yet b reads 5 as well: a pool made by the host is changed in place and
    // stays common to both.
    EXPECT_EQ(Prim(*b).verts, square(5));
}

} // namespace
