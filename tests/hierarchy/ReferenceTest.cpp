/*
 * Tests references, which are chains of links that lead from a context node down to another node,
 * and the texts that describe them. A link can be bound to a node directly, or carry identifiers
 * of several types that resolve compares with the nodes below the context, with a reference map as
 * a last resort. The first half builds small structures and changes them between searches, so that
 * remembered answers must keep up. The second half turns references into text and back, checks
 * that the result is equal or leads to the same node, and feeds in text that must be refused.
 */
#include <hierarchy/Nodes.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorPMIReference.h>
#include <quill/hierarchy/VorReferenceMap.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <bit>

namespace {

using enum VorHierarchy::VorRefIdType;

// top -> (instance of sub) -> part, and a part beside the instance.
class References : public LibraryTest {
  protected:
    // The order counts: "beside" is added first, so a search from top meets it before anything
    // below the instance.
    References() {
        top->addChild(beside);
        top->addChild(instance);
        sub->addChild(part);
    }

    // Nobody here releases the link; it belongs to the reference and must not be used after that
    // is gone.
    static VorReferenceLink* addLink(VorReference& reference) {
        VorReferenceLink* link = nullptr;
        EXPECT_TRUE(reference.addLink(link));
        return link;
    }
    static VorReferenceLink* addLink(VorReference& reference, VorHierarchy::VorRefIdType type,
                                     const char* id) {
        VorReferenceLink* link = addLink(reference);
        EXPECT_TRUE(link->setReferenceId(type, id));
        return link;
    }
    // Gives null both for an index without a link and for a link that isn't bound to a node.
    static VorHierarchy* nodeOf(const VorReference& reference, int index) {
        VorReferenceLink* link = nullptr;
        VorHierarchy* node = nullptr;
        if (reference.getLink(index, link)) link->getNode(node);
        return node;
    }

    VorEntityPtr<VorAssembly> top = makeAssembly("top"), sub = makeAssembly("sub");
    VorEntityPtr<VorPart> part = makePart("part"), beside = makePart("beside");
    // Has to be declared after "sub", since members are initialised in the order of their
    // declaration and the instance is made from it.
    VorEntityPtr<VorInstance> instance = makeInstance(sub);
};

TEST_F(References, ANewReferenceIsEmpty) {
    VorReference reference;
    VorEntityList* list = nullptr;
    VorString text;
    VorHierarchy* node = top;
    EXPECT_TRUE(reference.isEmpty());
    // For an empty reference the list form succeeds and leaves the list null, while the text form
    // fails.
    EXPECT_TRUE(reference.getPath(list));
    EXPECT_EQ(list, nullptr);
    EXPECT_FALSE(reference.getPath(text));
    EXPECT_FALSE(reference.resolve(top, nullptr));
    EXPECT_FALSE(reference.getLastLinkNode(node));
    // A failed query leaves the caller's pointer as it was.
    EXPECT_EQ(node, top);
    EXPECT_TRUE(reference.setPath(""));
    EXPECT_TRUE(reference == VorReference());

    // A link without any identifier is enough to make a reference differ from an empty one.
    addLink(reference);
    EXPECT_FALSE(reference == VorReference());
    reference = VorReference();
    EXPECT_TRUE(reference.isEmpty());
}

TEST_F(References, APathOfNodesMustLeadDown) {
    VorReference reference;
    VorEntityPtr<VorEntityList> path = VorEntityFactory::createEntityList();
    path->append(top);
    path->append(instance);
    path->append(part);
    EXPECT_TRUE(reference.setPath(path));
    VorEntityList* copy = nullptr;
    EXPECT_TRUE(reference.getPath(copy));
    EXPECT_EQ((*copy)[2], part);
    // The list is handed out with a count of 0, and the caller gets rid of it with a single unref.
    EXPECT_EQ(copy->refCount(), 0);
    copy->unref();

    // Now the path reads top, beside, part, but the part doesn't lie below "beside". The refusal
    // also drops the links of the path set before.
    path->replace(1, beside);
    EXPECT_FALSE(reference.setPath(path));
    EXPECT_EQ(reference.numLinks(), 0);
}

// Once its node is destroyed the link has no node, but it still answers with the identifiers that
// the node had.
TEST_F(References, ALinkOutlivesItsNode) {
    VorReference reference;
    part->setReferenceId(VorITEM_REFID_PDM, "bv");
    addLink(reference)->setNode(part);
    sub->removeChild(part);
    part.reset();
    VorReferenceLink* link = nullptr;
    VorString id;
    reference.getLink(0, link);
    EXPECT_EQ(nodeOf(reference, 0), nullptr);
    EXPECT_TRUE(link->getReferenceId(VorITEM_REFID_PDM, id));
    EXPECT_EQ(id, VorString("bv"));
    EXPECT_TRUE(link->getReferenceId(VorITEM_REFID_NAME, id));
    EXPECT_EQ(id, VorString("part.part;0;0:"));
    // An empty identifier removes the one that was there, so the query after it fails.
    EXPECT_TRUE(link->setReferenceId(VorITEM_REFID_PDM, ""));
    EXPECT_FALSE(link->getReferenceId(VorITEM_REFID_PDM, id));
}

TEST_F(References, APathKeepsItsNamesWhenItsAssemblyIsGoneAndItsNodeStandsAlone) {
    VorReference reference;
    const VorEntityPtr<VorEntityList> path = VorEntityFactory::createEntityList();
    path->append(instance);
    path->append(part);
    EXPECT_TRUE(reference.setPath(path) && reference.resolve(top, nullptr));
    // Empties the list, which would otherwise keep the instance alive beyond the reset below.
    path->remove(0, -1);
    sub->removeChild(part);
    top->removeChild(instance);
    instance.reset();
    VorString text;
    EXPECT_TRUE(reference.getPath(text));
    // In these raw strings \0 is a backslash and the digit zero, not a zero character. The first
    // link is written with the name of the assembly behind the instance, even though the instance
    // no longer exists.
    EXPECT_EQ(text, R"($$NGID<chain>="JT_PROP_NAME"\0sub.asm;0;0:\0part.part;0;0:\0\0)");
}

TEST_F(References, ResolvingGoesDownThroughInstances) {
    instance->setReferenceId(VorINST_REFID_PDM, "th1");
    part->setReferenceId(VorITEM_REFID_CAD, "cad");
    VorReference reference;
    addLink(reference, VorINST_REFID_PDM, "th1");
    addLink(reference, VorITEM_REFID_CAD, "cad");
    // The first link matches the instance, and the second is then looked for below the assembly
    // that it places.
    EXPECT_TRUE(reference.resolve(top, nullptr));
    EXPECT_EQ(nodeOf(reference, 0), instance);
    EXPECT_EQ(nodeOf(reference, 1), part);

    VorReference lost;
    addLink(lost, VorITEM_REFID_CAD, "nowhere");
    EXPECT_FALSE(lost.resolve(top, nullptr));
    VorEntityPtr<VorReferenceMap> map = VorEntityFactory::createReferenceMap();
    map->add("nowhere", beside);
    // The key is there already, and the first entry wins: both references end at "beside".
    map->add("nowhere", part);
    VorReference alone;
    alone = lost;
    // Without a context there is nothing to search, so this fails until the map is given in the
    // loop below.
    EXPECT_FALSE(alone.resolve(nullptr, nullptr));
    for (VorReference* reference : {&lost, &alone}) {
        EXPECT_TRUE(reference->resolve(reference == &lost ? top.get() : nullptr, map));
        EXPECT_EQ(nodeOf(*reference, 0), beside);
    }

    VorHierarchy* found = nullptr;
    VorEntityPtr<VorPart> next = VorEntityFactory::createPart("next", 1);
    for (const char* key : {"a", "b"}) map->add(key, next);
    // The map doesn't keep its nodes alive. Once the part is gone its keys find nothing, and a
    // dead entry gives way to a new one under the same key.
    next.reset();
    EXPECT_FALSE(map->find("a", found));
    map->add("b", part);
    EXPECT_TRUE(map->find("b", found));
}

// After many searches the nodes are known by their identifiers, until one of them changes.
TEST_F(References, ResolvingManyNoticesEveryChange) {
    // Each round makes a new reference, so no link is still bound from the round before. Twenty
    // rounds are there to get past the plain search to the remembered identifiers.
    const auto found = [&](VorHierarchy::VorRefIdType type, const char* id) {
        VorHierarchy* last = nullptr;
        for (int i = 0; i < 20; ++i) {
            VorReference reference;
            addLink(reference, type, id);
            reference.resolve(top, nullptr);
            reference.getLastLinkNode(last);
        }
        return last;
    };
    EXPECT_EQ(found(VorITEM_REFID_CAD, "7"), nullptr);
    part->setReferenceId(VorITEM_REFID_CAD, "7");
    EXPECT_EQ(found(VorITEM_REFID_CAD, "7"), part);
    beside->setReferenceId(VorITEM_REFID_CAD, "7");
    EXPECT_EQ(found(VorITEM_REFID_CAD, "7"), beside); // it comes first
    top->removeChild(beside);
    EXPECT_EQ(found(VorITEM_REFID_CAD, "7"), part);
    // "beside" takes the place of the part in the assembly behind the instance, so the answer
    // moves although top itself didn't change.
    sub->replaceChild(part, beside);
    EXPECT_EQ(found(VorITEM_REFID_CAD, "7"), beside);
    // Without the instance nothing leads from top to that assembly any more, although the assembly
    // still has its child.
    top->removeChild(instance);
    EXPECT_EQ(found(VorITEM_REFID_CAD, "7"), nullptr);
    top->addChild(part);
    EXPECT_EQ(found(VorITEM_REFID_CAD, "7"), part);

    part->setId(5);
    // The last number in the name is the id of the node. A new id therefore makes the old text
    // useless, just as a new name does.
    EXPECT_EQ(found(VorITEM_REFID_NAME, "part.part;0;5:"), part);
    part->setId(6);
    EXPECT_EQ(found(VorITEM_REFID_NAME, "part.part;0;5:"), nullptr);
    part->setName("bolt");
    EXPECT_EQ(found(VorITEM_REFID_NAME, "bolt.part;0;6:"), part);
}

// Nobody has asked for names yet, so that the children get their ids meanwhile.
TEST_F(References, APathByOtherIdentifiersFindsChildrenWithoutIds) {
    const auto box = makeAssembly("box");
    for (const char* item : {"nut", "nut", "bolt"}) {
        const VorEntityPtr<VorPart> child = VorEntityFactory::createPart(item, 1);
        child->setReferenceId(VorITEM_REFID_PDM, item);
        box->addChild(child);
    }
    VorReference bolt, nut;
    // "former" fits no node, so both links must be found by the other identifier alone. That is
    // enough for the single bolt at index 2, but two children are called "nut", and neither may be
    // picked.
    addLink(bolt, VorITEM_REFID_PDM, "bolt")->setReferenceId(VorITEM_REFID_CAD, "former");
    addLink(nut, VorITEM_REFID_PDM, "nut")->setReferenceId(VorITEM_REFID_CAD, "former");
    EXPECT_TRUE(bolt.resolve(box, nullptr));
    EXPECT_EQ(nodeOf(bolt, 0), box->child(2));
    EXPECT_FALSE(nut.resolve(box, nullptr)); // there are two
}

// More often than it pays to go through the structure each time.
TEST_F(References, NodesAreFoundWhileTheStructureGrows) {
    const auto foundBy = [](VorHierarchy& context, VorHierarchy::VorRefIdType type, const std::string& id) {
        VorReference reference;
        addLink(reference, type, id.c_str());
        reference.resolve(&context, nullptr);
        return nodeOf(reference, 0);
    };
    const auto found = [&](VorHierarchy& context, const std::string& name) {
        // Completes a bare name to the form that parts of these tests have as their identifier:
        // kind, then two numbers, both 0.
        return foundBy(context, VorITEM_REFID_NAME, name + ".part;0;0:");
    };
    const auto other = makeAssembly("other");
    std::vector<VorEntityPtr<VorPart>> parts;
    for (int i = 0; i < 100; ++i) {
        const std::string name = "bolt" + std::to_string(i);
        // Asking before the part exists matters: the answer that there is none must not be kept
        // once the part has been added.
        EXPECT_EQ(found(*top, name), nullptr);
        const auto below = makeAssembly(("below" + std::to_string(i)).c_str());
        below->addChild(parts.emplace_back(makePart(name.c_str())));
        sub->addChild(below); // which stands below the top as an instance
        EXPECT_EQ(found(*top, name), parts.back());
        // Another context must not profit from what was found below top.
        EXPECT_EQ(found(*other, name), nullptr);
        EXPECT_EQ(foundBy(*top, VorITEM_REFID_CAD, name), nullptr);
        parts.back()->setReferenceId(VorITEM_REFID_CAD, name.c_str());
        EXPECT_EQ(foundBy(*top, VorITEM_REFID_CAD, name), parts.back());
    }
    // A changed identifier has to remove the old entry as well as add the new one; the same goes
    // for the name that follows.
    parts[0]->setReferenceId(VorITEM_REFID_CAD, "new");
    EXPECT_EQ(foundBy(*top, VorITEM_REFID_CAD, "bolt0"), nullptr);
    EXPECT_EQ(foundBy(*top, VorITEM_REFID_CAD, "new"), parts[0]);
    parts[1]->setName("nut");
    EXPECT_EQ(found(*top, "bolt1"), nullptr);
    EXPECT_EQ(found(*top, "nut"), parts[1]);

    // The part now has a second place, below "other". It must still be found from top, and must be
    // lost there once its own parent drops it, although the second place remains.
    const auto again = makeInstance(parts[2]);
    other->addChild(again);
    EXPECT_EQ(found(*top, "bolt2"), parts[2]);
    static_cast<VorAssembly*>(parts[2]->parent())->removeChild(parts[2]);
    EXPECT_EQ(found(*top, "bolt2"), nullptr);

    top->removeChild(instance);
    EXPECT_EQ(found(*top, "bolt4"), nullptr);
    // The instance is gone from top, but the assembly behind it still works as a context of its
    // own.
    EXPECT_EQ(found(*sub, "bolt4"), parts[4]);
    // The vector held the last pointer to this part outside the structure, so removing its
    // assembly destroys both. The index is 6 because the part of the fixture is child 0 and below0
    // is child 1. Neither the name nor the other identifier may lead to the destroyed node
    // afterwards.
    parts[5].reset();
    sub->removeChild(6); // below5
    EXPECT_EQ(found(*sub, "bolt5"), nullptr);
    EXPECT_EQ(foundBy(*sub, VorITEM_REFID_CAD, "bolt5"), nullptr);
}

// The path was written before one of its identifiers changed.
TEST_F(References, APathThatFitsNoNodeAnyMoreLeadsToTheLikeliestIfThatIsSure) {
    const auto twin = makePart("twin");
    top->addChild(twin);
    for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{beside, twin})
        node->setReferenceId(VorITEM_REFID_CAD, "same");
    twin->setReferenceId(VorINST_REFID_PDM, "th1");
    // No node has the name "former", so the best partial match counts. With "th1" the twin fits in
    // two identifiers and "beside" in one, so the twin wins. Without it both fit equally well, and
    // the reference must stay unresolved instead of taking either.
    for (const bool isSure : {true, false}) {
        VorReference reference;
        VorReferenceLink* link = addLink(reference, VorITEM_REFID_CAD, "same");
        link->setReferenceId(VorITEM_REFID_NAME, "former.part;0;0:");
        if (isSure) link->setReferenceId(VorINST_REFID_PDM, "th1");
        EXPECT_EQ(reference.resolve(top, nullptr), isSure);
        EXPECT_EQ(nodeOf(reference, 0), isSure ? twin.get() : nullptr);
    }
}

// The context itself may be the first link, and share its identifier with what is below it.
TEST_F(References, ANodeIsNotFoundBelowItselfAgain) {
    for (VorHierarchy* node : std::initializer_list<VorHierarchy*>{top, beside})
        node->setReferenceId(VorITEM_REFID_CAD, "same");
    // Both links carry the same identifier. The first takes the context, and the second has to go
    // on to "beside" instead of stopping at the context again. Twenty rounds check the remembered
    // identifiers as well as the plain search.
    for (int i = 0; i < 20; ++i) {
        VorReference reference;
        addLink(reference, VorITEM_REFID_CAD, "same");
        addLink(reference, VorITEM_REFID_CAD, "same");
        EXPECT_TRUE(reference.resolve(top, nullptr));
        EXPECT_EQ(nodeOf(reference, 0), top);
        EXPECT_EQ(nodeOf(reference, 1), beside);
    }
}

// The root has no clone-stable identifier; a link that the caller bound stays bound when the rest is not
// found.
TEST_F(References, CloneStableIdentifiersStartBelowTheContext) {
    instance->setReferenceId(VorINST_CLONE_PDM, "c1");
    part->setReferenceId(VorINST_CLONE_PDM, "c2");
    VorReference reference;
    // A link without identifiers in front stands for the context itself.
    addLink(reference);
    addLink(reference, VorINST_CLONE_PDM, "c1");
    addLink(reference, VorINST_CLONE_PDM, "c2");
    EXPECT_TRUE(reference.resolve(top, nullptr));
    EXPECT_EQ(nodeOf(reference, 0), top);
    EXPECT_EQ(nodeOf(reference, 2), part);

    VorReference renamed; // the root has another name by now
    addLink(renamed, VorITEM_REFID_NAME, "before.asm;1;0:");
    // The old name fits nothing, but this identifier is searched for below the context and so
    // makes up for it.
    addLink(renamed, VorINST_CLONE_PDM, "c1");
    EXPECT_TRUE(renamed.resolve(top, nullptr));
    EXPECT_EQ(nodeOf(renamed, 1), instance);

    VorReference half;
    addLink(half)->setNode(top);
    addLink(half, VorINST_CLONE_PDM, "c1");
    addLink(half, VorINST_CLONE_PDM, "gone");
    EXPECT_FALSE(half.resolve(top, nullptr));
    EXPECT_EQ(nodeOf(half, 0), top);
    // "c1" does exist, yet the link must not stay bound after the whole path has failed. Only the
    // binding made by the caller remains.
    EXPECT_EQ(nodeOf(half, 1), nullptr);
}

TEST_F(References, APMIReferenceAlsoNamesAnEntity) {
    VorPMIReference reference;
    int id = 0;
    EXPECT_TRUE(reference.isEmpty());
    EXPECT_TRUE(reference.getEntityId(id));
    EXPECT_EQ(id, -1);
    reference.setEntityId(7);
    // A value of -1 is ignored here, as the copy still gives 7 below.
    reference.setEntityId(-1);
    reference.setEntityType(98);
    VorPMIReference copy;
    copy = reference;
    copy.getEntityId(id);
    EXPECT_EQ(id, 7);
    // Assigning through the base class must reset the entity too. Otherwise the reference would
    // look empty while still naming entity 7.
    static_cast<VorReference&>(copy) = VorReference();
    EXPECT_TRUE(copy.isEmpty());
    EXPECT_TRUE(copy.getEntityId(id));
    EXPECT_EQ(id, -1);
}

// Each line: identifiers of the links ("type=id,..." with links apart by a blank), and the text they give.
struct PathText {
    const char* links;
    const char* text;
};
class ReferenceText : public testing::TestWithParam<PathText> {
  protected:
    // "6=c1,5=i1" becomes one link with "c1" under type 6 and "i1" under type 5; an 'A' in place
    // of the digit sets the absolute identifier. The type has to be a single character, as the
    // value starts at the third one. Values can't hold blanks or commas, which separate links and
    // identifiers.
    static void fill(_VorReference& reference, const std::string& links) {
        std::istringstream in(links);
        for (std::string link; in >> link;) {
            VorReferenceLink* added = nullptr;
            reference.addLink(added);
            std::istringstream ids(link);
            for (std::string id; std::getline(ids, id, ',');)
                if (id[0] == 'A')
                    added->setAbsoluteId(VorReferenceLink::VorOCC_ABS_CONTEXT, id.substr(2).c_str());
                else
                    added->setReferenceId(VorHierarchy::VorRefIdType(id[0] - '0'), id.substr(2).c_str());
        }
    }
};

// Sends each path through both forms, the text and the buffer, and compares what is read with the
// original, not only the number of links.
TEST_P(ReferenceText, IsWrittenAndReadBack) {
    _VorReference reference, read;
    fill(reference, GetParam().links);
    JtString text;
    EXPECT_TRUE(reference.getPath(text, false));
    EXPECT_EQ(text.utf8(), GetParam().text);
    EXPECT_TRUE(read.setPath(text, false));
    EXPECT_EQ(read.numLinks(), reference.numLinks());
    EXPECT_TRUE(read == reference);

    std::vector<JtString::Unit> buffer;
    reference.getPathAsNGIDBuffer(buffer);
    // The same object is filled again, so this also needs the path read before to be replaced and
    // not extended.
    EXPECT_TRUE(read.setPathFromNGIDBuffer(buffer.data(), buffer.size()));
    EXPECT_TRUE(read == reference);
    const std::vector<JtString::Unit> cut(buffer.begin(), buffer.end() - 2); // no zero behind the last piece
    EXPECT_FALSE(read.setPathFromNGIDBuffer(cut.data(), cut.size()));
}

// A macro, so that it joins with the raw strings on either side of it into one literal.
#define CLONE "__PLM_CLONE_STABLE_INST_UID"
// Each key opens a tier with one type of identifier. A "chain" starts anew, and a "concat" goes on
// behind the links of the tier before it. In the third case the root has no clone-stable
// identifier, so that chain holds only c1 and c2; bv0 follows as a chain of its own, continued by
// the names sub and prt, and last come all three names. A \0 within an identifier is written as
// &amp;#92, so that it can't be taken for a separator.
INSTANTIATE_TEST_SUITE_P(
    Paths, ReferenceText,
    testing::Values(
        PathText{"5=wheel 5=rim", R"($$NGID<chain>="JT_PROP_NAME"\0wheel\0rim\0\0)"},
        PathText{"6=c1,5=i1 6=c2,5=i2",
                 R"($$NGID<chain>=")" CLONE R"("\0c1\0c2\0$$NGID<chain>="JT_PROP_NAME"\0i1\0i2\0\0)"},
        PathText{
            "1=bv0,5=top 6=c1,5=sub 6=c2,5=prt",
            R"($$NGID<chain>=")" CLONE R"("\0c1\0c2\0$$NGID<chain>="__PLM_BV_UID"\0bv0\0)"
            R"($$NGID<concat>="JT_PROP_NAME"\0sub\0prt\0$$NGID<chain>="JT_PROP_NAME"\0top\0sub\0prt\0\0)"},
        PathText{"6=c1 6=c2,A=occurrence 6=c3",
                 R"($$NGID<absolute>="__PLM_CTXABSOCC_UID"\0occurrence\0$$NGID<concat>=")" CLONE
                 R"("\0c3\0$$NGID<chain>=")" CLONE R"("\0c1\0c2\0c3\0\0)"},
        PathText{R"(6=C:\0815.prt 6=c2,A=\0 6=\01)", // which hold what separates them
                 R"($$NGID<absolute>="__PLM_CTXABSOCC_UID"\0&amp;#92\0$$NGID<concat>=")" CLONE
                 R"("\0&amp;#921\0$$NGID<chain>=")" CLONE R"("\0C:&amp;#92815.prt\0c2\0&amp;#921\0\0)"},
        PathText{"6=c0,5=n0 6=c1,3=p1",
                 R"($$NGID<chain>=")" CLONE R"("\0c0\0c1\0$$NGID<chain>="JT_PROP_NAME"\0n0\0)"
                 R"($$NGID<concat>="__PLM_INST_TH_UID"\0p1\0\0)"},
        PathText{"7=set,5=n",
                 R"($$NGID<chain>="__PLM_SUBSET_CSID"\0set\0$$NGID<chain>="JT_PROP_NAME"\0n\0\0)"}));

// Every node has a name, and any others of these.
TEST_F(References, NodesWithAnyIdentifiersAreFoundAgainByTheTextOfTheirPath) {
    constexpr VorHierarchy::VorRefIdType types[] = {
        VorITEM_REFID_PDM, VorITEM_REFID_CAD,   VorINST_REFID_PDM,  VorINST_REFID_CAD,
        VorINST_CLONE_PDM, VorINST_CSID_SUBSET, VorINST_CSID_MEMBER};
    const Messages warnings; // of tiers that can't hold all of them
    // The lower seven bits choose the identifiers of the drawer, the upper seven those of the lid.
    // Allowing at most three and two of them leaves 64 * 29 = 1856 combinations out of 16384.
    for (unsigned both = 0; both < 1u << 2 * std::size(types); ++both) {
        const unsigned sets[] = {both & 127, both >> 7};
        if (std::popcount(sets[0]) > 3 || std::popcount(sets[1]) > 2) continue;
        const auto drawer = makeAssembly("drawer"), desk = makeAssembly("desk");
        const auto lid = makePart("lid");
        desk->addChild(drawer);
        drawer->addChild(lid);
        VorHierarchy* const nodes[] = {drawer, lid};
        for (int i : {0, 1})
            for (const auto& type : types)
                if (sets[i] >> (&type - types) & 1)
                    nodes[i]->setReferenceId(type, std::to_string(10 * i + type).c_str());
        // The path starts either at the context or one step below it, and both must be found from
        // the desk.
        for (const bool fromTop : {false, true}) {
            _VorReference path, read;
            quill::setNodes(path, fromTop ? quill::NodeWay{desk, drawer, lid} : quill::NodeWay{drawer, lid});
            JtString text;
            ASSERT_TRUE(path.getPath(text, false));
            ASSERT_TRUE(read.setPath(text, false)) << text;
            ASSERT_TRUE(read.resolve(desk, nullptr)) << text;
            VorHierarchy* last = nullptr;
            read.getLastLinkNode(last);
            ASSERT_EQ(last, lid) << text;
            // Reaching the lid isn't enough: a text that lost a link on the way could still lead
            // there.
            ASSERT_EQ(read.numLinks(), path.numLinks()) << text;
        }
    }
}

TEST_F(References, PlainTextIsNames) {
    struct {
        const char* text;
        std::vector<std::string> names;
    } const cases[] = {{"rim", {"rim"}},
                       {R"(wheel:\0rim:\0\0)", {"wheel:", "rim:"}},
                       {R"(a\0b)", {R"(a\0b)"}},
                       {R"(a:\0b)", {R"(a:\0b)"}}};
    // Text without the leading mark is split only if each piece ends in a colon and the whole ends
    // in a double \0. The last two cases each lack one of these and stay a single name, separators
    // included.
    for (const auto& c : cases) {
        _VorReference reference;
        EXPECT_TRUE(reference.setPath(c.text, true));
        ASSERT_EQ(reference.numLinks(), int(c.names.size()));
        JtString all;
        for (int i = 0; i < reference.numLinks(); ++i) {
            EXPECT_EQ(reference.link(i).referenceId(VorITEM_REFID_NAME).utf8(), c.names[std::size_t(i)]);
            all += reference.link(i).referenceId(VorITEM_REFID_NAME);
        }
        JtString text;
        EXPECT_TRUE(reference.getPath(text, true));
        // Written as plain text the names follow each other without separators, so the second case
        // gives "wheel:rim:".
        EXPECT_EQ(text, all);
    }
}

TEST_F(References, ATextMayBeginInTheMiddleOfATier) {
    // A "concat" with no tier before it starts at the first link. A "child" piece without a key
    // still makes a link, but one without a name.
    for (const auto& [text, name] : {std::pair(R"($$NGID<concat>="JT_PROP_NAME"\0a\0\0)", "a"),
                                     std::pair(R"($$NGID<child>\0a\0\0)", "")}) {
        _VorReference reference;
        EXPECT_TRUE(reference.setPath(JtString(text), false)) << text;
        ASSERT_EQ(reference.numLinks(), 1) << text;
        EXPECT_EQ(reference.link(0).referenceId(VorITEM_REFID_NAME).utf8(), name);
    }
}

TEST_F(References, BadTextIsRefused) {
    // Among the faults are an unknown key, a missing bracket or quote, an unknown word for the
    // tier, a missing end, and an absolute tier with two pieces or with the key of another tier.
    for (const char* text :
         {R"($$NGID<chain>="NO_SUCH_KEY"\0a\0\0)", R"($$NGID<chain="JT_PROP_NAME"\0a\0\0)",
          R"($$NGID<chain>="JT_PROP_NAME\0a\0\0)", R"($$NGID<ring>="JT_PROP_NAME"\0a\0\0)",
          R"($$NGID<chain>="JT_PROP_NAME"\0a)", "$$NGID<",
          R"($$NGID<absolute>="__PLM_CTXABSOCC_UID"\0a\0b\0\0)", R"($$NGID<absolute>="JT_PROP_NAME"\0a\0\0)",
          R"($$NGID<chain>="__PLM_MODELELEMENT_CSID"\0a\0\0)"}) {
        VorReference reference;
        // Declared before the call, so that both are there when setPath reports something.
        Messages errors(VorInfo::VorERROR), warnings;
        EXPECT_FALSE(reference.setPath(text)) << text;
    }
}

} // namespace
