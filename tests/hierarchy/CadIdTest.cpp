/*
 * Checks how the text of a CAD id is split into name, type, version and id, how a path is cut into
 * such ids, and how a path leads to a node. The first two tests call the parsers directly. The
 * others build a small tree below the fixture's top node and search it through find, which also
 * checks that the returned flag agrees with the node.
 */
#include <hierarchy/Nodes.h>
#include <quill/hierarchy/VorReference.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/references/CadIds.h>

namespace {

TEST(CadIds, AreTakenApart) {
    // A single number is the id, not the version: "bolt.prt;2:" gives version 0 and id 2. Empty
    // fields count as 0, and type 3 stands where no ending was recognised. A field that is no
    // number turns the whole text before the last colon into the name, while a missing last colon
    // is a failure.
    struct {
        const char* text;
        int ok;
        const char* name;
        int type, version, id;
    } const cases[] = {
        {"bracket.part;0;3:", 1, "bracket", 1, 0, 3},
        {"bolt.prt;2:", 1, "bolt", 1, 0, 2},
        {"bolt:", 1, "bolt", 3, 0, 0},
        {"bolt", 0, "", 3, 0, 0},
        {"x.asm;;:", 1, "x", 0, 0, 0},
        {"", 0, "", 3, 0, 0},
        {"a.prt;x;2:", 1, "a.prt;x;2", 3, 0, 0},
    };
    for (const auto& c : cases) {
        _DecomposeCADID id;
        EXPECT_EQ(id.create(c.text), c.ok) << c.text;
        EXPECT_EQ(id.name.utf8(), c.name);
        EXPECT_EQ(id.type, c.type) << c.text;
        EXPECT_EQ(id.version, c.version) << c.text;
        EXPECT_EQ(id.id, c.id) << c.text;
    }
    EXPECT_FALSE(_DecomposeCADID::isCADID("a.ASM;1;1:", _DecomposeCADID::ALL));
    // Names and versions differ here while type and id agree, so this mask leaves the first two
    // out.
    EXPECT_TRUE(_DecomposeCADID("a.prt;1;5:").compare(_DecomposeCADID("b.prt;9;5:"), 0x1010));
}

TEST(CadIds, APathIsCutWhereAnIdEnds) {
    std::vector<JtString> parts;
    // The colon after "a" does not cut, since the id it belongs to goes on to its numbers.
    EXPECT_TRUE(_DecomposeCADIDPath::DecomposePathString("top.asm;0;1:a:b.part;0;3:", parts));
    EXPECT_EQ(parts, (std::vector<JtString>{"top.asm;0;1:", "a:b.part;0;3:"}));
    // The vector still holds the first result, so this also shows that a call replaces the
    // contents.
    EXPECT_TRUE(_DecomposeCADIDPath::DecomposePathString("top;0;1:b;0;3:", parts));
    EXPECT_EQ(parts, (std::vector<JtString>{"top;0;1:", "b;0;3:"}));
    EXPECT_TRUE(_DecomposeCADIDPath::DecomposePathString("top:b:", parts));
    EXPECT_EQ(parts.size(), 2u);
    EXPECT_FALSE(_DecomposeCADIDPath::DecomposePathString("top", parts));
}

class FindByCadIds : public LibraryTest {
  protected:
    VorHierarchy* find(const char* path, VorReference* way = nullptr) {
        VorHierarchy* node = nullptr;
        const bool found = _VorHierarchy::_getVorNodeByCadIdPath2(top, path, node, way);
        EXPECT_EQ(found, node != nullptr);
        return node;
    }

    VorEntityPtr<VorAssembly> top = VorEntityFactory::createAssembly("top", 0, 1);
};

// The instance has id 2 and the assembly below it id 1; the paths use the 2. Ids that do not fit,
// such as 9, still lead to the node by name.
TEST_F(FindByCadIds, EveryFormOfAPathLeadsToTheNode) {
    VorEntityPtr<VorAssembly> sub = VorEntityFactory::createAssembly("sub", 0, 1);
    VorEntityPtr<VorInstance> instance = VorEntityFactory::createInstance(sub, 2);
    VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 0, 3);
    top->addChild(instance);
    sub->addChild(part);
    for (const char* path :
         {"top.asm;0;1:sub.asm;0;2:part.part;0;3:", "top.asm;0;1:sub.asm;0;2:part.part;0;3",
          R"(top.asm;0;1:\0sub.asm;0;2:\0part.part;0;3:\0\0)", R"(top.asm;0;1\0sub.asm;0;2\0part.part;0;3\0)",
          "top:sub:part:", "top.asm;0;1:sub.asm;0;9:part.part;0;9:"})
        EXPECT_EQ(find(path), part) << path;
    // A path has to start at top, skip no level and end where the tree does.
    for (const char* path :
         {"sub.asm;0;2:part.part;0;3:", "top.asm;0;1:part.part;0;3:", "", "top:sub:part:part:"})
        EXPECT_EQ(find(path), nullptr) << path;
}

// Two branches look alike at first; the way must not hold nodes of the one that led nowhere.
TEST_F(FindByCadIds, AFailedBranchLeavesNoTrace) {
    VorEntityPtr<VorAssembly> first = VorEntityFactory::createAssembly("sub", 0, 5);
    VorEntityPtr<VorAssembly> second = VorEntityFactory::createAssembly("sub", 0, 6);
    VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 0, 7);
    top->addChild(first);
    top->addChild(second);
    second->addChild(part);
    VorReference way;
    // Only the second "sub" holds the part. Nodes left over from the first would give a fourth
    // link or put the wrong assembly at index 1.
    EXPECT_EQ(find("top:sub:part:", &way), part);
    EXPECT_EQ(way.numLinks(), 3);
    VorReferenceLink* link = nullptr;
    VorHierarchy* node = nullptr;
    way.getLink(1, link);
    link->getNode(node);
    EXPECT_EQ(node, second);
}

} // namespace
