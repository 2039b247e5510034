/*
 * Checks the conversion that folds the shapes of one level into a single shape with a palette map,
 * and the way back. The fixture builds a range node whose children are the levels; merge() and
 * split() rewrite that graph in place, and shapesOf() reduces a level to values that can be
 * compared before and after. Levels that can't be folded stay as they are, and the list of faults
 * tells whether that was reported.
 */
#include "Shapes.h"

#include <quill/core/containers/_VorEntityList.h>
#include <quill/shapes/_VorPFGAConverter.h>
#include <quill/shapes/_VorShape.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/graph/attributes/Attributes.h>
#include <quill/tarn/graph/attributes/Material.h>
#include <quill/tarn/mesh/JtTopoMesh.h>

namespace {

constexpr std::uint32_t noPalette = JtAttribute::noPalette;

class FaceGroupTest : public LibraryTest {
  protected:
    Jt::SharedPtr<JtRangeLOD> root = new JtRangeLOD;
    VorEntityPtr<VorEntityList> faults = new _VorEntityList;

    // Makes one primitive for each group, at x equal to its group number, so {0, 2} gives squares
    // at 0 and 2. An empty list gives a mesh without primitives.
    static Jt::SharedPtr<JtTriStripSet> strips(std::vector<unsigned> groups,
                                               JtAttribute* attribute = nullptr) {
        const Jt::SharedPtr set = new JtTriStripSet;
        for (unsigned group : groups) set->topoMesh()->addPrimitive(group, 4, square(float(group)).data());
        if (attribute) set->appendAttribute(attribute);
        return set;
    }
    // The returned pointer doesn't own the level; root keeps it alive.
    JtGroup* addLevel(const Jt::SharedPtrVec<JtNode>& shapes) {
        const Jt::SharedPtr level = new JtGroup;
        for (const auto& shape : shapes) level->appendChild(shape);
        root->appendChild(level);
        return level.get();
    }
    static Jt::SharedPtr<Jt::Material> material(float shininess) {
        const Jt::SharedPtr made = new Jt::Material;
        made->setShininess(shininess);
        return made;
    }
    // Each call has a new converter, so split() has only the graph to work from.
    bool merge() { return _VorPFGAConverter().convertToPFGA(root.get(), faults.get()); }
    bool split() { return _VorPFGAConverter().convertFromPFGA(root.get(), faults.get()); }

    // Each shape of a level as its face groups and the shininess of its material, -1 without one.
    static std::vector<std::pair<Indices, float>> shapesOf(const JtNode* level) {
        std::vector<std::pair<Indices, float>> shapes;
        for (const auto& child : level->children()) {
            shapes.push_back({{}, -1});
            for (const auto& group : Jt::as<JtShape>(child)->topoMesh()->faceGroups())
                shapes.back().first.push_back(group.number);
            for (const auto& attribute : child->attributes())
                if (const auto* own = Jt::as<Jt::Material>(attribute.get()))
                    shapes.back().second = own->shininess();
        }
        return shapes;
    }
};

TEST_F(FaceGroupTest, MergesTheShapesOfALevelAndSplitsThemAgainWithTheirMaterials) {
    const auto dull = material(1), shiny = material(9);
    // Both levels and two shapes of one share a material.
    JtNode* fine = addLevel(
        {strips({0, 1}, shiny.get()), strips({2}, dull.get()), strips({4}, shiny.get()), strips({5})});
    JtNode* coarse = addLevel({strips({0}, dull.get()), strips({1}, shiny.get())});
    const auto before = shapesOf(fine), coarseBefore = shapesOf(coarse);

    ASSERT_TRUE(merge());
    ASSERT_EQ(fine->numChildren(), 1);
    const auto* map = Jt::as<Jt::PaletteMap>(fine->child(0)->attribute(0));
    ASSERT_TRUE(map);
    // There is one entry for each group number up to the highest. Groups 0 and 1 were one shape
    // and share palette 0. Group 4 gets palette 2 although its material is the same as theirs, or
    // split() would join the two shapes. No shape uses group 3, and group 5 had no material.
    EXPECT_THAT(map->paletteMap(), ElementsAre(0, 0, 1, 0, 2, noPalette));
    EXPECT_EQ(shiny->paletteIndex(), noPalette) << "the host's material isn't touched";

    ASSERT_TRUE(split());
    EXPECT_THAT(shapesOf(fine), testing::UnorderedElementsAreArray(before));
    EXPECT_EQ(shapesOf(coarse), coarseBefore);
    EXPECT_EQ(faults->length(), 0);
}

TEST_F(FaceGroupTest, HandsDownWhatStandsBetweenLevelAndShape) {
    const Jt::SharedPtr between = new JtGroup;
    between->appendAttribute(material(3));
    for (const char* value : {"one", "two"}) // of one key
        between->appendProp({Jt::make<JtStringPropAtom>("note"), Jt::make<JtStringPropAtom>(value)});
    between->appendChild(strips({0}));
    JtNode* level = addLevel({between, strips({1}, material(4).get())});
    ASSERT_TRUE(merge() && split());
    // shapesOf() reads each child as a shape, so the group in between must be gone by now, with
    // its material 3 and both properties passed on to the shape.
    EXPECT_EQ(shapesOf(level), (std::vector<std::pair<Indices, float>>{{{0}, 3}, {{1}, 4}}));
    EXPECT_EQ(level->child(0)->numProps(), 2);
}

TEST_F(FaceGroupTest, KeepsShapesApartThatUseAFaceGroupTwice) {
    JtNode* level = addLevel({strips({0}, material(1).get()), strips({0}, material(2).get())});
    const auto before = shapesOf(level);
    // One map entry for group 0 can't name two materials. The call still succeeds, and only the
    // fault tells that the level was skipped.
    EXPECT_TRUE(merge());
    EXPECT_EQ(shapesOf(level), before);
    EXPECT_EQ(faults->length(), 1);
}

TEST_F(FaceGroupTest, LeavesALevelWithAMovedShapeAsItIs) {
    const Jt::SharedPtr place = new JtXform;
    JtNode* level = addLevel({strips({0}), strips({1}, place.get()), strips({2}, material(1).get())});
    const auto before = shapesOf(level);
    // One shape with a transform of its own holds back the whole level, but unlike a doubled group
    // this counts as no fault.
    EXPECT_TRUE(merge());
    EXPECT_EQ(shapesOf(level), before);
    EXPECT_EQ(faults->length(), 0);
}

TEST_F(FaceGroupTest, LosesNothingThatCantBeMerged) {
    const Jt::SharedPtr null = new JtNullShape;
    // A map with an entry for each group number up to this one would need over four billion of
    // them.
    const unsigned far = 0xFFFFFFF0;
    JtNode* level = addLevel({null, strips({}), strips({far}), strips({1}, material(1).get())});
    EXPECT_TRUE(merge());
    EXPECT_EQ(level->numChildren(), 4);
    EXPECT_GE(level->findChild(null.get()), 0);
}

TEST_F(FaceGroupTest, ReadsPalettesThatDontFitTheMesh) {
    const auto set = strips({0, 1, 2});
    const Jt::SharedPtr map = new Jt::PaletteMap;
    map->setPaletteMap({0xFFFFFFFE, 4000000000u}); // group 0 isn't shown, and there is no entry for group 2
    set->appendAttribute(map);
    const auto shiny = material(5);
    // This has to be matched by value with the map's entry for group 1; as an index into a list of
    // materials it would be far out of range.
    shiny->setPaletteIndex(4000000000u);
    set->appendAttribute(shiny);
    JtNode* level = addLevel({set});
    ASSERT_TRUE(split());
    EXPECT_EQ(shapesOf(level), (std::vector<std::pair<Indices, float>>{{{2}, -1}, {{1}, 5}}));
    EXPECT_FALSE(split()) << "nothing is left to split";
}

} // namespace
