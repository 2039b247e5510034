/*
 * Writes small JT files into a folder, loads them into part and assembly nodes, and checks what
 * each node took from the root of the file. The save helper wraps a root in a partition, stores it
 * and returns the path that loadPart or loadAssembly then reads. A root made by named carries one
 * property, so the property count of the host tells whether a load took effect.
 */
#include <Folder.h>
#include <hierarchy/Nodes.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/storage/JtPartition.h>

namespace {

// Nodes that take what the root of a file holds.
class LoadFile : public LibraryTest {
  protected:
    Folder folder;

    // A null root leaves the partition without a child, which is how the file "empty" comes about.
    // The path depends on the name alone, so tests that need two files must give two names.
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
    static int numProps(const VorHierarchy& node) {
        int count = 0;
        node.numProps(count);
        return count;
    }
};

// Each loop leaves out the one file that its node accepts. A refused load must also leave no
// property behind.
TEST_F(LoadFile, OnlyARootOfTheRightKindIsTaken) {
    const std::string partFile = save("part", named(Jt::make<KivPartNode>())),
                      assemblyFile = save("assembly", named(Jt::make<KivMetaDataNode>())),
                      groupFile = save("group", named(Jt::make<JtGroup>())),
                      emptyFile = save("empty", nullptr);
    auto part = makePart("part");
    auto assembly = makeAssembly("assembly");
    Messages warnings;
    for (const std::string& file :
         {assemblyFile, groupFile, emptyFile, std::string("/no/such.jt"), std::string()}) {
        EXPECT_FALSE(part->loadPart(file.c_str())) << file;
        EXPECT_EQ(numProps(*part), 0);
    }
    for (const std::string& file :
         {partFile, groupFile, emptyFile, std::string("/no/such.jt"), std::string()}) {
        EXPECT_FALSE(assembly->loadAssembly(file.c_str())) << file;
        EXPECT_EQ(numProps(*assembly), 0);
    }
    EXPECT_NE(warnings.text().find("could not open file"), std::string::npos);

    for (int i = 0; i < 2; ++i) { // a file comes once
        // The second round loads the same path into the same node: it still succeeds, but the
        // count stays 1.
        EXPECT_TRUE(part->loadPart(partFile.c_str()));
        EXPECT_TRUE(assembly->loadAssembly(assemblyFile.c_str()));
        EXPECT_EQ(numProps(*part), 1);
        EXPECT_EQ(numProps(*assembly), 1);
    }
}

TEST_F(LoadFile, WhatEveryExportWritesAnewComesOnce) {
    const VorString originKey = "JT_PROP_ORIGINATING_BREPTYPE";
    const auto part = makePart("part");
    for (const char* origin : {"None", "XTBrep", "None"}) {
        const auto root = named(Jt::make<KivPartNode>());
        for (const char* key : {"JT_PROP_ORIGINATING_BREPTYPE", "Chordal::"})
            root->addProp(Jt::make<JtStringPropAtom>(key), Jt::make<JtStringPropAtom>(origin));
        // The count makes the path new each time. Without it the second "None" would overwrite the
        // first and count as a file already loaded.
        const std::string file = origin + std::to_string(numProps(*part));
        ASSERT_TRUE(part->loadPart(save(file.c_str(), root).c_str()));
    }
    // "key" stays once for each of the three files; the origin and the tolerance stay once each,
    // though every root brings them.
    EXPECT_EQ(numProps(*part), 3 + 2); // those of the host all stay
    VorProperty* origin = nullptr;
    VorString key, value;
    ASSERT_TRUE(part->getProp(originKey, origin) && origin->getInternal(key, value));
    // The value comes from the middle file: "XTBrep" replaced the first "None", and the later
    // "None" did not replace it.
    EXPECT_EQ(value, VorString("XTBrep"));
}

TEST_F(LoadFile, UnitsAreTheSameInWhateverLetters) {
    for (const char* units : {"Millimeters", "MILLIMETERS", "inches"}) {
        const auto root = Jt::make<KivPartNode>();
        root->addProp(Jt::jtPropMeasurementUnits, Jt::make<JtStringPropAtom>(JtString(units)));
        const VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
        part->setUnits(VorMILLIMETERS);
        VorEntityFactory::createPMI(VorEntity::VorPMINOTE, part);
        // Only "inches" begins with 'i', so only that load into the millimetre part with a PMI
        // must fail.
        EXPECT_EQ(part->loadPart(save(units, root).c_str()), *units != 'i') << units;
    }
}

TEST_F(LoadFile, ANodeThatNobodyHoldsYetIsFilledToo) {
    // Plain pointers on purpose: no VorEntityPtr holds the nodes while they load, so loading must
    // not destroy them by taking and dropping a reference. The array below takes them over.
    VorPart* const part = VorEntityFactory::createPart("part", 1);
    VorAssembly* const assembly = VorEntityFactory::createAssembly("assembly", 2);
    EXPECT_TRUE(part->loadPart(save("part", named(Jt::make<KivPartNode>())).c_str()));
    EXPECT_TRUE(assembly->loadAssembly(save("assembly", named(Jt::make<KivMetaDataNode>())).c_str()));
    const VorEntityPtr<VorHierarchy> held[] = {part, assembly};
    for (const auto& node : held) EXPECT_EQ(numProps(*node), 1);
}

} // namespace
