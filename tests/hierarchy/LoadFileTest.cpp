#include <Folder.h>
#include <hierarchy/Nodes.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/storage/JtPartition.h>

namespace {

// Nodes that take the root of a file in place of their own core node.
class LoadFile : public LibraryTest {
  protected:
    Folder folder;

    std::string save(const char* name, const Jt::SharedPtr<JtNode>& root) {
        const std::string path = (folder / name).string() + ".jt";
        const auto partition = Jt::make<JtPartition>();
        if (root) partition->appendChild(root);
        EXPECT_TRUE(partition->saveAs(Jt::make<JtFSStorageLocation>(JtString(path))));
        return path;
    }
    static Jt::SharedPtr<JtNode> named(const Jt::SharedPtr<JtNode>& node) {
        node->addProp(Jt::make<JtStringPropAtom>("key"), Jt::make<JtStringPropAtom>("value"));
        return node;
    }
    template <class Node> static KivMetaDataNode* coreOf(const VorEntityPtr<Node>& node) {
        return _VorUnitHierarchy::cast(node)->Jtmember();
    }
};

TEST_F(LoadFile, OnlyARootOfTheRightKindIsTaken) {
    const std::string partFile = save("part", named(Jt::make<KivPartNode>())),
                      assemblyFile = save("assembly", named(Jt::make<KivMetaDataNode>())),
                      groupFile = save("group", named(Jt::make<JtGroup>())),
                      emptyFile = save("empty", nullptr);
    auto part = makePart("part");
    auto assembly = makeAssembly("assembly");
    KivMetaDataNode *const partNode = coreOf(part), *const assemblyNode = coreOf(assembly);
    Messages warnings;
    for (const std::string& file :
         {assemblyFile, groupFile, emptyFile, std::string("/no/such.jt"), std::string()}) {
        EXPECT_FALSE(part->loadPart(file.c_str())) << file;
        EXPECT_EQ(coreOf(part), partNode);
    }
    for (const std::string& file : {groupFile, emptyFile, std::string("/no/such.jt"), std::string()}) {
        EXPECT_FALSE(assembly->loadAssembly(file.c_str())) << file;
        EXPECT_EQ(coreOf(assembly), assemblyNode);
    }
    EXPECT_NE(warnings.text().find("could not open file"), std::string::npos);

    EXPECT_TRUE(part->loadPart(partFile.c_str()));
    EXPECT_TRUE(assembly->loadAssembly(assemblyFile.c_str()));
    EXPECT_TRUE(coreOf(part)->propValue(JtString("key")));
    EXPECT_TRUE(coreOf(assembly)->propValue(JtString("key")));
}

} // namespace
