/*
 * Checks how nodes are told apart: by name and id together, and by reference ids kept per type. An
 * id can be given by the caller or handed out when it is first asked for, and a register of the
 * ids in use for a name decides what is free. Renaming, deleting and restarting the library change
 * that register, so most tests run such a step and then ask for ids again.
 */
#include <hierarchy/Nodes.h>
#include <quill/core/LateLoad.h>
#include <quill/core/VorEnvironment.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>

namespace {

class Identity : public LibraryTest {
  protected:
    // Turns duplicates off, since the refusals tested here depend on it. One test switches them on
    // again for its last check.
    Identity() { VorEnvironment::setOption(VorEnvironment::VorHIERARCHY_DUPLICATE_IDS, 0); }
};

TEST_F(Identity, NodesOfOneNameGetIdsOfTheirOwn) {
    auto first = makePart("bolt"), second = makePart("bolt"), other = makePart("nut");
    EXPECT_EQ(idOf(first), 0);
    // Numbers are counted per name from 0, and asking again gives the same one. When the first
    // bolt goes, its 0 is free and the next bolt gets it, although 1 is still in use.
    EXPECT_EQ(idOf(second), 1);
    EXPECT_EQ(idOf(second), 1);
    EXPECT_EQ(idOf(other), 0);
    first.reset();
    EXPECT_EQ(idOf(makePart("bolt")), 0);

    Messages errors(VorInfo::VorERROR);
    // The second bolt still has id 1, so a part created with that very pair is refused with null.
    EXPECT_EQ(VorEntityFactory::createPart("bolt", 0, 1), nullptr);
    EXPECT_NE(errors.text().find("node (bolt, 1) exists."), std::string::npos);
}

TEST_F(Identity, ANewNameOrIdIsRefusedWhenItIsTaken) {
    auto bolt = makePart("bolt");
    // Both nodes may have id 4 as long as their names differ. Renaming the nut would make the pair
    // (bolt, 4) twice, so it fails and leaves the old name; with id 5 the new name is free.
    EXPECT_TRUE(bolt->setId(4));
    VorEntityPtr<VorPart> nut = VorEntityFactory::createPart("nut", 0, 4);
    Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(nut->setName("bolt"));
    EXPECT_EQ(nut->name(), VorString("nut"));
    EXPECT_TRUE(nut->setId(5));
    EXPECT_TRUE(nut->setName("bolt"));
    EXPECT_FALSE(nut->setId(4));
    EXPECT_EQ(idOf(nut), 5);
    EXPECT_FALSE(nut->setName(""));

    VorEnvironment::setOption(VorEnvironment::VorHIERARCHY_DUPLICATE_IDS, 1);
    // The pair refused a moment ago is accepted with the option on.
    EXPECT_TRUE(nut->setId(4));
}

// A node that has no id yet holds none: not even 0.
TEST_F(Identity, ANodeWithoutIdTakesNothingFromOthers) {
    auto first = makePart("bolt"), second = makePart("bolt"), third = makePart("bolt");
    EXPECT_TRUE(first->setId(0));
    EXPECT_EQ(idOf(first), 0);
    EXPECT_TRUE(second->setId(7));
    // The third node gets the lowest free number: 0 is taken by the first, and the 7 of the second
    // does not push the count up to 8.
    EXPECT_EQ(idOf(third), 1);
    Messages errors(VorInfo::VorERROR);
    EXPECT_FALSE(third->setId(0));
}

// The new register knows the ids of the nodes that a host kept, so that it hands out none of them again.
TEST_F(Identity, NodesThatOutliveAStopKeepTheirIds) {
    auto held = makePart("bolt");
    // Asking matters here: it gives the node its id before the library is stopped.
    EXPECT_EQ(idOf(held), 0);
    VorEntityFactory::fini();
    VorEntityFactory::init();
    auto later = makePart("bolt");
    EXPECT_EQ(idOf(later), 1);
    held->setName("nut"); // gives back its own id only
    // Renaming the held node frees the pair (bolt, 0) for a new part, while the later bolt keeps
    // its 1.
    EXPECT_EQ(idOf(makePart("bolt")), 0);
    EXPECT_EQ(idOf(later), 1);
}

TEST_F(Identity, FullNameSaysKindVersionAndId) {
    VorEntityPtr<VorPart> part = VorEntityFactory::createPart("p", 2, 5);
    VorEntityPtr<VorInstance> instance = VorEntityFactory::createInstance(part, 6);
    VorEntityPtr<VorAssembly> assembly = VorEntityFactory::createAssembly("a:b", 0, 1);
    const auto fullName = [](VorHierarchy* node) {
        VorString name;
        EXPECT_TRUE(node->getReferenceId(VorHierarchy::VorITEM_REFID_NAME, name));
        return name;
    };
    // The parts of the text are name, kind, version and id. An instance shows name, kind and
    // version of its original but its own id, 6 instead of 5. A colon inside a name is left as it
    // is.
    EXPECT_EQ(fullName(part), VorString("p.part;2;5:"));
    EXPECT_EQ(fullName(instance), VorString("p.part;2;6:"));
    EXPECT_EQ(fullName(assembly), VorString("a:b.asm;0;1:"));
    assembly->setName("top");
    // The text follows the current name and is not fixed when the node is created.
    EXPECT_EQ(fullName(assembly), VorString("top.asm;0;1:"));
}

TEST_F(Identity, ReferenceIdsAreKeptByType) {
    auto part = makePart("p");
    auto instance = makeInstance(part);
    VorString id;
    EXPECT_FALSE(part->getReferenceId(VorHierarchy::VorITEM_REFID_PDM, id));
    EXPECT_TRUE(part->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, "bv1"));
    EXPECT_TRUE(part->setReferenceId(VorHierarchy::VorINST_CSID_MEMBER, "m"));
    Messages warnings(VorInfo::VorWARN);
    // Replacing an id succeeds, but with a warning that names the new value.
    EXPECT_TRUE(part->setReferenceId(VorHierarchy::VorITEM_REFID_PDM, "bv2"));
    EXPECT_NE(warnings.text().find("Replacing an existing id value with bv2!"), std::string::npos);
    EXPECT_TRUE(part->getReferenceId(VorHierarchy::VorITEM_REFID_PDM, id));
    EXPECT_EQ(id, VorString("bv2"));
    // The full name is composed from the node and cannot be set, and an empty id is refused. An
    // instance takes the types for instances but not those for items, whereas the part above
    // accepted both kinds.
    EXPECT_FALSE(part->setReferenceId(VorHierarchy::VorITEM_REFID_NAME, "x"));
    EXPECT_FALSE(part->setReferenceId(VorHierarchy::VorITEM_REFID_CAD, ""));
    EXPECT_FALSE(instance->setReferenceId(VorHierarchy::VorITEM_REFID_CAD, "x"));
    EXPECT_TRUE(instance->setReferenceId(VorHierarchy::VorINST_REFID_CAD, "x"));
    // The total of 2 includes the one id for instances: replacing the PDM id added none, and the
    // refused calls left nothing.
    EXPECT_EQ(_VorHierarchy::cast(part)->numRefIdProps(), 2);
    EXPECT_EQ(_VorHierarchy::cast(part)->numInstanceRefIdProps(), 1);
}

// The file that still holds a node's content knows it by the old name.
TEST_F(Identity, ContentIsReadBeforeANodeIsRenamed) {
    // Static, so that the handler can write to it without a capture.
    static VorString nameWhenAsked;
    VorLateLoad::install([](VorHierarchy& node, int content) {
        if (content == VorLateLoad::EVERYTHING) nameWhenAsked = node.name();
    });
    auto part = makePart("old");
    part->setName("new");
    // The handler is taken out before the checks, so that it is not called for nodes of later
    // tests.
    VorLateLoad::install(nullptr);
    EXPECT_EQ(nameWhenAsked, VorString("old"));
    EXPECT_EQ(part->name(), VorString("new"));
}

} // namespace
