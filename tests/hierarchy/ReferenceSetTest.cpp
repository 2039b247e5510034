/*
 * Tests named sets of parts that belong to an assembly: their names, members, the one model set,
 * and their way into the text of a file and back. The fixture switches the needed options on and
 * supplies a manager and an assembly called top. Tests create sets through the manager, add parts
 * that lie below top, and ask either the set or the manager what is in them. Sets are plain
 * pointers here, and they vanish with their assembly or by destroy.
 */
#include <hierarchy/Nodes.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/shapes/VorPointSet.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/tarn/graph/KivPartNode.h>

namespace {

class ReferenceSets : public LibraryTest {
  protected:
    ReferenceSets() {
        // Must come before any set is created: with this option at 0 createReferenceSet returns
        // null, as the end of the first test shows.
        VorEnvironment::setOption(VorEnvironment::VorREFSET_MANAGER_ENABLE, 1);
        VorEnvironment::setOption(VorEnvironment::VorIS_COMPONENT_ENABLED, 1);
    }

    // The kind of the shape decides which hints a set accepts for this part. Only parts added
    // below top can become members of its sets.
    VorEntityPtr<VorPart> addPart(const char* name, VorShape* shape) {
        VorEntityPtr<VorPart> part = makePart(name);
        part->setIsComponent(1);
        part->addPolyShape(shape, 0);
        top->addChild(part);
        return part;
    }
    // Reads what the export left on the Jt node of top, or "" if the key is missing. The cast is
    // unchecked, so only keys with string values may be asked for.
    std::string property(const char* key) {
        const auto value = _VorUnitHierarchy::cast(top)->Jtmember()->propValue(JtString(key));
        return value ? static_cast<JtStringPropAtom*>(value.get())->value().utf8() : "";
    }

    VorReferenceSetManager& manager = *VorEntityFactory::getReferenceSetManager();
    VorEntityPtr<VorAssembly> top = makeAssembly("top");
};

TEST_F(ReferenceSets, NamesAreUniqueInTheirAssembly) {
    auto other = makeAssembly("other");
    VorReferenceSet* body = manager.createReferenceSet(top, "Body");
    ASSERT_TRUE(body);
    // Names are compared without regard to case, but only within one assembly, so "other" may use
    // the same name.
    EXPECT_EQ(manager.createReferenceSet(top, "BODY"), nullptr);
    EXPECT_TRUE(manager.createReferenceSet(other, "BODY"));
    EXPECT_EQ(manager.createReferenceSet(top, ""), nullptr);
    EXPECT_EQ(manager.createReferenceSet(top, "a\\b"), nullptr);
    // 128 characters are the longest name accepted, 129 are refused.
    EXPECT_TRUE(manager.createReferenceSet(top, std::string(128, 'x').c_str()));
    EXPECT_EQ(manager.createReferenceSet(top, std::string(129, 'x').c_str()), nullptr);
    // "Body" and the long name belong to top. A null assembly counts the sets of all assemblies,
    // here also the one of "other".
    EXPECT_EQ(manager.numReferenceSets(top), 2);
    EXPECT_EQ(manager.numReferenceSets(nullptr), 3);

    VorEntityList* found = nullptr;
    EXPECT_TRUE(manager.findReferenceSets("body", found, top));
    EXPECT_EQ((*found)[0], body);
    found->unref();
    other.reset(); // takes its set along
    EXPECT_EQ(manager.numReferenceSets(nullptr), 2);
    EXPECT_TRUE(manager.destroy(body));
    // The set is already gone, so the manager must refuse the pointer.
    EXPECT_FALSE(manager.destroy(body));
    EXPECT_FALSE(manager.findReferenceSets("Body", found, top));
    EXPECT_TRUE(manager.createReferenceSet(top, "BODY")); // its name is free again

    VorEnvironment::setOption(VorEnvironment::VorREFSET_MANAGER_ENABLE, 0);
    EXPECT_EQ(manager.createReferenceSet(top, "late"), nullptr);
}

TEST_F(ReferenceSets, AMemberHoldsWhatItsHintSays) {
    VorReferenceSet* set = manager.createReferenceSet(top, "set");
    auto mesh = addPart("mesh", VorEntityFactory::createTriStripSet());
    auto points = addPart("points", VorEntityFactory::createPointSet());
    auto stranger = makePart("stranger");
    EXPECT_TRUE(set->add(mesh));
    // The mesh has no point set, so this hint doesn't fit it. Without a hint it went in as
    // lightweight, as the check below shows.
    EXPECT_FALSE(set->add(mesh, VorReferenceSet::VorPOINTSET));
    EXPECT_TRUE(set->add(points, VorReferenceSet::VorPOINTSET));
    // Neither a part outside the assembly nor the assembly itself can be a member.
    EXPECT_FALSE(set->add(stranger));
    EXPECT_FALSE(set->add(top));
    VorPart* part = nullptr;
    VorReferenceSet::DataHint hint{};
    EXPECT_TRUE(set->member(0, part, hint));
    EXPECT_EQ(hint, VorReferenceSet::VorLIGHTWEIGHT);

    EXPECT_TRUE(set->remove(0, 0));
    // With two members a count of 3 from index 0 reaches too far and is refused. A count of 0 is
    // fine and removes nothing, and -1 means up to the end.
    EXPECT_FALSE(set->remove(0, 3));
    EXPECT_TRUE(set->add(mesh));
    top->removeChild(mesh);
    mesh.reset(); // a member twice, gone at once
    EXPECT_EQ(set->numMembers(), 1);
    EXPECT_TRUE(set->remove(0, -1));
    EXPECT_EQ(set->numMembers(), 0);
}

TEST_F(ReferenceSets, AMemberFindsItsSetsTheOldestFirst) {
    VorReferenceSet *first = manager.createReferenceSet(top, "a"),
                    *second = manager.createReferenceSet(top, "b");
    auto mesh = addPart("mesh", VorEntityFactory::createTriStripSet());
    // The mesh enters "b" twice and before "a". The manager still lists each set once, in the
    // order of their creation.
    for (VorReferenceSet* set : {second, first, second}) EXPECT_TRUE(set->add(mesh));
    VorEntityList* found = nullptr;
    ASSERT_TRUE(manager.findMember(mesh, found));
    EXPECT_EQ(found->length(), 2);
    EXPECT_EQ((*found)[0], first);
    EXPECT_EQ((*found)[1], second);
    found->unref();
    EXPECT_TRUE(first->remove(mesh));
    // One call takes out both entries of the mesh, or findMember would still name this set.
    EXPECT_TRUE(second->remove(mesh));
    EXPECT_FALSE(manager.findMember(mesh, found));
}

TEST_F(ReferenceSets, OneSetStandsForTheModel) {
    VorReferenceSet *first = manager.createReferenceSet(top, "a"),
                    *second = manager.createReferenceSet(top, "b");
    EXPECT_TRUE(second->setIsModelSet(true));
    Messages warnings;
    // The call returns true although it changes nothing but the messages: "b" keeps the role until
    // it gives it up, and only then can "a" take it.
    EXPECT_TRUE(first->setIsModelSet(true));
    EXPECT_NE(warnings.text().find("already has a 'Model' set"), std::string::npos);
    EXPECT_FALSE(first->isModelSet());
    second->setIsModelSet(false);
    first->setIsModelSet(true);
    EXPECT_TRUE(first->isModelSet());
}

// Names may hold the characters that separate them, and a part may be placed under another name.
TEST_F(ReferenceSets, MembersAreFoundAgainByTheTextOfAFile) {
    auto door = addPart("door,\\", VorEntityFactory::createTriStripSet());
    auto cloud = addPart("cloud", VorEntityFactory::createPointSet());
    auto bolt = makePart("bolt");
    bolt->setIsComponent(1);
    bolt->addPolyShape(VorEntityFactory::createTriStripSet(), 0);
    auto placed = makeInstance(bolt);
    placed->setName("left=bolt");
    top->addChild(placed);
    VorReferenceSet* set = manager.createReferenceSet(top, "a=b,c");
    set->setIsModelSet(true);
    set->add(door);
    set->add(cloud);
    set->add(bolt);
    static_cast<_VorReferenceSetManager&>(manager).exportReferenceSets(top);
    // Commas, equals signs and backslashes within names get a backslash in front, so "a=b,c"
    // becomes a\=b\,c. The bolt is written under the name of its instance, not its own.
    EXPECT_EQ(property("REFSET001"), R"(a\=b\,c=[LW]door\,\\,[PT]cloud,[LW]left\=bolt)");
    EXPECT_EQ(property("REFSET_META"), R"(Model=a\=b\,c)");

    auto* read = static_cast<_VorReferenceSet*>(manager.createReferenceSet(top, "read"));
    read->setImportedMembers(R"([PMI],[LW]door\,\\,[PT]cloud,[LW]left\=bolt,gone)");
    VorEntityPtr<VorEntityList> faults = VorEntityFactory::createEntityList();
    // Of the five entries three become members and one fault is reported in all. The renamed
    // instance leads back to the bolt itself.
    _VorReferenceSet::resolveImportedMembers({&read, 1}, faults);
    EXPECT_EQ(faults->length(), 1);
    ASSERT_EQ(read->numMembers(), 3);
    EXPECT_EQ(read->member(0), door);
    EXPECT_EQ(read->member(2), bolt);
}

} // namespace
