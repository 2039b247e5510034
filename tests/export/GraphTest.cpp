/*
 * Writes small models to JT files and checks the graph that comes out, either through the node
 * names in the file's text or by reading the file back. A test builds a part or assembly, calls
 * write and then namesIn or read, both of which look at the file under "out". What is checked is
 * naming, child order, reference sets and bounds.
 */
#include <roads/FileText.h>
#include <roads/Models.h>
#include <roads/Road.h>

namespace {

class GraphTest : public RoadTest {
  protected:
    /// The names of the nodes below the first node of the file, which begins with the root.
    std::string namesIn(const std::string& file) const {
        // Lines with "  has" are skipped. The marker is 13 characters long, and the length keeps
        // the colon: "JT_PROP_NAME=Bolt.part;1;7:" yields "Bolt.part;1;7:".
        std::istringstream lines(fileText::of(directory / "out" / file));
        std::string names;
        for (std::string line; std::getline(lines, line);)
            if (const auto at = line.find("JT_PROP_NAME=");
                at != line.npos && line.find("  has") == line.npos)
                names += (names.empty() ? "" : " ") + line.substr(at + 13, line.find(':', at) - at - 12);
        return names;
    }
};

TEST_F(GraphTest, NamesTellKindVersionAndId) {
    const VorEntityPtr<VorPart> bolt = VorEntityFactory::createPart("Bolt", 1, 7);
    // The same bolt goes in directly and placed; the direct one keeps id 7, the placed one is
    // written with id 0.
    const auto top = models::assembly("top", {bolt, models::placed(bolt, 1, 0, 0)});
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(top));
    EXPECT_EQ(namesIn("top.jt"), "top.asm;1;0: Bolt.part;1;7: Bolt.part;1;0:");
}

TEST_F(GraphTest, ComponentsComeFirst) {
    VorEnvironment::setOption(VorEnvironment::VorIS_COMPONENT_ENABLED, 1);
    const auto top = models::assembly("top", {});
    for (const char* name : {"a", "B", "c", "D"}) {
        const auto part = models::part(name);
        // Capitals sort before 'a' in ASCII, so B and D become components. They move ahead of a
        // and c, and each group keeps its order.
        part->setIsComponent(name[0] < 'a');
        top->addChild(part);
    }
    exporter->setExportOption(X::VorMONOLITHIC);
    ASSERT_TRUE(write(top));
    EXPECT_EQ(namesIn("top.jt"), "top.asm;1;0: B.part;1;0: D.part;1;0: a.part;1;0: c.part;1;0:");
    const auto back = read("out/top.jt");
    EXPECT_TRUE(static_cast<VorPart*>(static_cast<VorAssembly&>(*back).child(1))->isComponent());
}

TEST_F(GraphTest, ReferenceSetsTravelWithTheirAssembly) {
    VorEnvironment::setOption(VorEnvironment::VorREFSET_MANAGER_ENABLE, 1);
    const auto car = models::car();
    VorReferenceSetManager* sets = VorEntityFactory::getReferenceSetManager();
    ASSERT_TRUE(sets);
    auto* body = static_cast<VorPart*>(car->child(2));
    body->addProp(VorEntityFactory::createProperty("SUBNODE", "1", 1, 0));
    ASSERT_TRUE(sets->createReferenceSet(car, "outside")->add(static_cast<VorEntity*>(body)));
    ASSERT_TRUE(write(car));
    const auto back = read("out/car.jt");
    auto& root = static_cast<VorAssembly&>(*back);
    ASSERT_EQ(sets->numReferenceSets(&root), 1);
    // Compares pointers: the set that was read must refer to the node in the new tree, not to a
    // copy.
    EXPECT_EQ(sets->getReferenceSet(0, &root)->member(0), root.child(2));
}

TEST_F(GraphTest, BoundsOfTheHostGoBeforeThoseOfTheContent) {
    const auto part = models::part("bolt");
    part->setBBox(VorEntityFactory::createPoint(-1, -2, -3), VorEntityFactory::createPoint(4, 5, 6));
    ASSERT_TRUE(write(part));
    const auto back = read("out/bolt.jt");
    VorPoint *low = nullptr, *high = nullptr;
    back->getBBox(low, high);
    ASSERT_TRUE(low && high);
    double x = 0, y = 0, z = 0;
    high->get(x, y, z);
    // 6 is the z of the upper corner set above; swapped corners would give -3.
    EXPECT_EQ(z, 6);
}

} // namespace
