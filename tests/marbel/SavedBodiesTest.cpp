/*
 * Sends bodies through a saved file and checks what returns, with the kernel running and, between
 * MarbelSupt::fini() and start(), without it. Parts are written and read back by one helper, and a
 * second one loads their bodies and gives their tags. Tags don't survive a restart or a reload, so
 * bodies are compared by their saved bytes or face counts. Parts that were combined share one
 * block of bytes, of which a part saved alone takes only what it uses.
 */
#include "Solids.h"

#include <Folder.h>

#include <quill/marbel/kernel/SavedForm.h>
#include <quill/marbel/model/Session.h>
#include <quill/tarn/base/JtLib.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/precise/XtGate.h>
#include <quill/tarn/storage/JtPartition.h>

namespace {

class SavedBodies : public Solids {
  protected:
    using Parts = Jt::SharedPtrVec<KivPartNode>;

    SavedBodies() { JtLib::init(); }
    // Runs before the destructor of Solids, in the reverse order of the setup.
    ~SavedBodies() override { JtLib::fini(); }
    static Jt::SharedPtr<KivPartNode> partOf(const Jt::SharedPtr<JtXTBrep>& brep) {
        const auto part = Jt::make<KivPartNode>();
        part->setXTBrep(brep);
        return part;
    }
    bool save(const Parts& parts) {
        const auto file = Jt::make<JtPartition>();
        for (const auto& part : parts) file->appendChild(part);
        return file->saveAs(Jt::make<JtFSStorageLocation>(JtString(path.c_str())));
    }
    // The parts are taken out of the file before it is closed and stay usable after that. Their
    // bodies are asked for later, by bodiesOf().
    Parts throughFile(const Parts& parts) {
        EXPECT_TRUE(save(parts));
        const auto file = Jt::make<JtPartition>(Jt::make<JtFSStorageLocation>(JtString(path.c_str())));
        EXPECT_TRUE(file->ensurePartition());
        Parts read;
        for (int i = 0; i < file->numChildren(); ++i) read.push_back(Jt::as<KivPartNode>(file->child(i)));
        file->close();
        return read;
    }
    static JtVec<int> bodiesOf(const Jt::SharedPtr<KivPartNode>& part) {
        JtVec<int> tags;
        EXPECT_TRUE(part->ensureXTBrep() && part->xtBrep()->getPart(tags));
        return tags;
    }

    // Must stay before path, whose initialiser uses it.
    const Folder folder;
    const std::string path = folder / "bodies.jt";
};

} // namespace

TEST_F(SavedBodies, comeBackOnceWithTheirAttributesAndPassThroughWithoutAKernel) {
    const int made = prepared(body(can()));
    ASSERT_TRUE(JtXTBrepUtil::addXtFaceColor(facesOf(made)[1], 0.5, 0.25, 1));
    const auto bytes = marbel::saveBodies({&made, 1});
    Parts parts = throughFile({partOf(holding({made}))});
    const JtVec<int> first = bodiesOf(parts[0]);
    EXPECT_EQ(marbel::saveBodies(first), bytes);
    EXPECT_EQ(parts[0]->xtBrep()->geometrySharingKey(), nullptr);
    // Loading makes the brep hold its bodies in the kernel and unloading lets go of them. Asking
    // again loads new ones with the same bytes, while the old tag stays dead.
    EXPECT_TRUE(JtXTBrep::isHeld(first[0]));
    parts[0]->unloadXTBrep();
    EXPECT_FALSE(JtXTBrep::isHeld(first[0]));
    EXPECT_EQ(marbel::saveBodies(bodiesOf(parts[0])), bytes);
    EXPECT_EQ(marbel::kernel().find(first[0]), nullptr);

    // From here to start() no kernel runs, so the two trips through a file can only pass the saved
    // bytes on. The colour, read afterwards, shows that attributes travel with them.
    MarbelSupt::fini();
    EXPECT_TRUE(parts[0]->xtBrep()->hasContent());
    parts = throughFile(throughFile(parts));
    start();
    float rgba[4];
    ASSERT_TRUE(JtXTBrepUtil::xtFaceColorCB(facesOf(bodiesOf(parts[0])[0])[1], rgba));
    EXPECT_EQ(std::to_array(rgba), (std::array{0.5f, 0.25f, 1.f, 1.f}));
}

TEST_F(SavedBodies, ofCombinedPartsShareOneBlock) {
    const int common = prepared(body(can()));
    const Parts parts{partOf(holding({common})), partOf(holding({prepared(body({ball(1)})), common})),
                      partOf(holding({common}))};
    // The third part holds the same body but isn't combined with the others.
    ASSERT_TRUE(KivPartNode::combineXTBrep({parts[0], parts[1]}));
    const Parts read = throughFile(parts);
    EXPECT_NE(bodiesOf(read[0])[0], bodiesOf(read[1])[1]); // each part can change its own
    const int second = bodiesOf(read[1])[1];
    // Equal bytes under different tags: the parts share what is stored, not the loaded bodies.
    EXPECT_EQ(marbel::saveBodies(bodiesOf(read[0])), marbel::saveBodies({&second, 1}));
    EXPECT_NE(read[0]->xtBrep()->geometrySharingKey(), nullptr);
    EXPECT_EQ(read[0]->xtBrep()->geometrySharingKey(), read[1]->xtBrep()->geometrySharingKey());
}

TEST_F(SavedBodies, ofOnePartLeaveThoseOfTheOthersBehindWithoutAKernelToo) {
    const auto common = prepared(body(can()));
    // One body is in both parts, and twice in the first. The first part thus needs one record and
    // the second needs two.
    Parts parts{partOf(holding({common, common})), partOf(holding({prepared(body(cube(0, 1))), common}))};
    ASSERT_TRUE(KivPartNode::combineXTBrep(parts));
    parts = throughFile(parts);
    const auto bytesOf = [](const Jt::SharedPtr<KivPartNode>& part) {
        EXPECT_TRUE(part->ensureXTBrep());
        return part->xtBrep()->numStoredBytes();
    };
    const std::size_t both = bytesOf(parts[0]);
    MarbelSupt::fini();
    // Each part is saved alone. The first drops the cube it doesn't use and gets smaller, while
    // the second uses both bodies and keeps the full size.
    const auto first = throughFile({parts[0]})[0], second = throughFile({parts[1]})[0];
    EXPECT_LT(bytesOf(first), bytesOf(second));
    EXPECT_EQ(bytesOf(second), both);
    EXPECT_EQ(bytesOf(throughFile(parts)[1]), both);
    start();
    // A body listed twice is loaded once and comes back as the same tag.
    EXPECT_EQ(bodiesOf(first)[0], bodiesOf(first)[1]);
    EXPECT_EQ(facesOf(bodiesOf(first)[0]).size(), 3u);
    EXPECT_EQ(facesOf(bodiesOf(second)[0]).size(), 6u);
}

TEST_F(SavedBodies, inOneRecordAsOlderFilesHaveThemAreRead) {
    const std::vector<int> made{prepared(body(can())), prepared(body(cube(0, 1)))};
    const auto block = Jt::make<Jt::XtBlock>();
    block->bytes = marbel::saveBodies(made);
    // The slots say which bodies of the record belong to which part: the first has only the cube,
    // number 1, the second the can and then the cube.
    block->slots = {{1}, {0, 1}};
    MarbelSupt::fini();
    const Parts parts =
        throughFile({partOf(Jt::make<JtXTBrep>(block, 0)), partOf(Jt::make<JtXTBrep>(block, 1))});
    start();
    EXPECT_EQ(facesOf(bodiesOf(parts[0])[0]).size(), 6u);
    EXPECT_EQ(facesOf(bodiesOf(parts[1])[0]).size(), 3u);
}

TEST_F(SavedBodies, thatDoNotDecodeAreKeptAndDeadOnesFailTheSave) {
    const auto block = Jt::make<Jt::XtBlock>();
    block->bytes = {1, 2, 3};
    block->slots = {{0}};
    const auto part = throughFile({partOf(Jt::make<JtXTBrep>(block, 0))})[0];
    ASSERT_TRUE(part->ensureXTBrep());
    const int made = prepared(body(can()));
    // Nothing can be added to bytes that can't be decoded, but they are saved again unchanged.
    // Only after removing all parts does the brep accept new bodies.
    EXPECT_FALSE(part->xtBrep()->appendXtPart({made}));
    const auto again = throughFile({part})[0];
    ASSERT_TRUE(again->ensureXTBrep());
    EXPECT_EQ(again->xtBrep()->numStoredBytes(), 3u);
    part->xtBrep()->removeAllParts();
    EXPECT_TRUE(part->xtBrep()->appendXtPart({made}));
    // The body is deleted behind the brep's back, so there is nothing left to write and the save
    // must report it.
    OK(MB_ENTITY_delete(1, &made));
    EXPECT_FALSE(save({part}));
}

TEST_F(SavedBodies, damagedAnywhereAreRefusedOrSafeToUse) {
    const int made = prepared(body(can()));
    const auto bytes = marbel::saveBodies({&made, 1});
    int refused = 0;
    // Flips one of two bits in each byte in turn. The damage either makes loading fail or gives
    // bodies that can be checked and deleted without trouble; what faults they have doesn't
    // matter.
    for (std::size_t at = 0; at < bytes.size(); ++at)
        for (const int bit : {1, 4}) {
            auto damaged = bytes;
            damaged[at] ^= bit;
            std::vector<int> bodies;
            refused += marbel::answerOf([&] { bodies = marbel::loadBodies(damaged); }) != MB_OK;
            for (int tag : bodies) faultsOf(tag);
            OK(MB_ENTITY_delete(int(bodies.size()), bodies.data()));
        }
    EXPECT_GT(refused, 500);
}

TEST_F(SavedBodies, doNotSpoilTheLibrarysOwnAttributesForOtherBodies) {
    // Saves a body whose scale attribute has a foreign field name, and in the second round also
    // the wrong field type, for which loading must fail.
    for (const int type : {MB_FIELD_real, MB_FIELD_integer}) {
        int made = prepared(body(can())), def = 0, attrib = 0;
        OK(MB_ATTDEF_create_2({MB_ATT_scale, 5806, {MB_CLASS_face}, {type}, false, {"damaged"}}, def));
        OK(MB_ATTRIB_create_empty(facesOf(made)[0], def, attrib));
        const auto bytes = marbel::saveBodies({&made, 1});
        MarbelSupt::fini(), start();
        EXPECT_EQ(marbel::answerOf([&] { marbel::loadBodies(bytes); }) == MB_OK, type == MB_FIELD_real);

        const double scale = 0.001;
        // Whether the load worked or not, the definition as the library itself needs it must still
        // be possible, with its field found by name.
        OK(MB_ATTDEF_create_2(
            {MB_ATT_scale, 5806, {MB_CLASS_body}, {MB_FIELD_real}, false, {MB_ATT_scaleField}}, def));
        OK(MB_ATTRIB_create_empty(prepared(body(can())), def, attrib));
        OK(MB_ATTRIB_set_named_doubles(attrib, MB_ATT_scaleField, 1, &scale));
        MarbelSupt::fini(), start();
    }
}

TEST_F(SavedBodies, sttDataComeBackAsTheyWent) {
    const auto ferit = Jt::make<Jt::Ferit>();
    ferit->bytes = {9, 8};
    ferit->entries = 3;
    ferit->checksums[1] = {true, false};
    const auto part = Jt::make<KivPartNode>();
    part->setFerit(ferit);
    const auto read = throughFile({part})[0];
    // The part has no brep, so these data must be saved without one. The first checksum was left
    // at its default and must come back like that.
    ASSERT_TRUE(read->ensureFerit());
    const auto back = read->constFerit();
    EXPECT_EQ(std::tie(back->bytes, back->entries, back->checksums[0], back->checksums[1]),
              std::tie(ferit->bytes, ferit->entries, ferit->checksums[0], ferit->checksums[1]));
}

TEST_F(SavedBodies, inADebugFileCanBeReadWithTheFunctionsForHosts) {
    const int made = prepared(body(can())), none = 0, most = 1 << 16;
    EXPECT_EQ(MB_PART_transmit(1, &made, "/no/such/folder/key", {}), MB_CANNOT_WRITE);
    ASSERT_TRUE(Jt::XtUtil::SaveFile(1, &made, "../a part", false));
    // The dots, the slash and the space each become an underscore, so the file lands in the
    // working directory and not above it.
    const std::string name = "___a_part.x_b";
    const int length = int(name.size());
    std::vector<std::uint8_t> bytes(most);
    int handle = 0, read = 0, error = -1;
    openReadFrustrumFile(&none, &none, name.data(), &length, &none, &handle, &error);
    // The functions take all arguments by address. A single read of up to 65536 bytes has to fetch
    // the whole file, and the buffer is cut to the count read before comparing.
    readFromFrustrumFile(&none, &handle, &most, reinterpret_cast<char*>(bytes.data()), &read, &error);
    closeFrustrumFile(&none, &handle, &none, &error);
    EXPECT_EQ(error, 0);
    // The handle is already closed, so closing it again must give an error.
    closeFrustrumFile(&none, &handle, &none, &error);
    EXPECT_NE(error, 0);
    std::filesystem::remove(name);
    bytes.resize(read);
    EXPECT_EQ(bytes, marbel::saveBodies({&made, 1}));
}
