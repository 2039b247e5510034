/*
 * Writes a manager with PMI of several sorts into a partition in memory, opens the bytes again and
 * compares what comes back. filled() makes the content, fileWith() hangs it under a metadata node
 * and saves it, and pmiOf() goes the opposite way. Static members of the manager decide on CAD
 * tags and text conversion and hold the fonts of the whole library, so the fixture sets them up
 * and restores them around a test. The last test needs none of this and checks the property table
 * alone.
 */
#include "../storage/Repair.h"
#include "../storage/Samples.h"

#include <quill/tarn/base/JtLib.h>
#include <quill/tarn/base/text/UCS2Converter.h>
#include <quill/tarn/pmi/PMIDataManager.h>

#include <gtest/gtest.h>

#include <thread>

using namespace samples;

namespace {

// The corners are (0, 0), (1, 0) and (0, height), so the height alone tells two glyphs for the
// same character apart.
Jt::PolygonData triangle(float height) {
    return {.dimension = 2,
            .primTypes = {1, 1},
            .primIndices = {0, 3},
            .vertIndices = {0, 1, 2},
            .vertices = {0, 0, 1, 0, 0, height}};
}

Jt::PMIAttrGeneric note() {
    Jt::PMIAttrGeneric r{"Nöte 1", 256, "Note", 1, "PMI", 40, 5,
                         1,        1,   1,      2, 2.5f,  1,  {1, 2, 3, 4, 5, 6, 7, 8, 9}};
    r.texts = {{"A",
                {1, 2, 3, 4, 5, 6},
                -1,
                0.5f,
                2,
                0x10200,
                {1, 0, 0, 0.5f},
                3,
                77,
                {2, {0, 2}, {0, 0, 1, 1}, {-4}}}};
    r.polylines = {3, {0, 2}, {7}, {0, 0, 0, 1, 1, 1}, 0x10111, {2}, {-3}, {200}, {1, 1, 0}, {9}};
    r.polygon = triangle(2);
    return r;
}
const Jt::PMIAttrDesignGroup group{
    {3, 4}, "Group", {{1, "i", "an int", 7}, {2, "r", "", 0, 0.1}, {3, "t", "", 0, 0, "x"}}};
const Jt::PMIAttrModelView view{{1, 2, 3, 4}, {5, 6, 7}, {8, 9, 10}, {11, 12, 13}, 14, 15, 1, 1, 3, "Top"};

SharedPtr<PMIDataManager> filled() {
    const auto pmi = make<PMIDataManager>();
    Jt::PMIAttrGeneric record = note();
    // The key b comes twice. The second value replaces the first but keeps its place, so the table
    // reads b=2, a=1 and then late=2, which is added afterwards.
    record.properties = {{"b", "1", 1, 0x10000}, {"a", "1"}, {"b", "2", 1, 0x10000}};
    // A tag of 1 << 40 doesn't fit in 32 bits, so it comes back whole only if the full 64 bits are
    // stored.
    pmi->AddPMIDataGeneric(record, JtCADTag(std::int64_t(1) << 40), 5);
    pmi->pmiDataGenericArray().back().addProperty({"late", "2"});
    pmi->AddPMIDesignGroup(group, JtCADTag(31), 5);
    pmi->AddPMIModelView(view, JtCADTag(98), 5);
    const JtString path = "asm.part";
    // The source has no path and comes back with an empty owner, while the destination keeps
    // "asm.part". The type numbers 40 and 49 are read back as PMI_GENERIC and PMI_FACE.
    pmi->AddPMIAssociation({{40, 0, -1, JtCADTag(40)}, {49, 12, 6, JtCADTag(12)}, 10}, nullptr, &path);
    pmi->AddPMITextData("key", "value");
    pmi->AddModelViewSortOrder("CurrentExplicitOrder", "1,List");
    int font = 0;
    pmi->CreateNewFont("Font", font);
    // The glyph goes to the font number that CreateNewFont has just written, so these two calls
    // can't change places.
    pmi->AddGlyphToFont(font, 'A', triangle(1));
    return pmi;
}

std::vector<std::uint8_t> fileWith(const SharedPtr<PMIDataManager>& pmi) {
    const auto partition = make<JtPartition>();
    const auto node = make<KivMetaDataNode>();
    node->setPMI(pmi);
    partition->appendChild(node);
    return saved(*partition);
}

// Gives the manager of the first child, or null if the file doesn't open, has no such node or its
// PMI can't be loaded. With closeFirst the partition is closed before ensurePMI, so loading has to
// work without an open partition.
SharedPtr<PMIDataManager> pmiOf(const std::vector<std::uint8_t>& file, bool closeFirst = false) {
    const auto partition = opened(file);
    const auto* node =
        partition && partition->numChildren() ? Jt::as<KivMetaDataNode>(partition->child(0)) : nullptr;
    // Closing the partition lets go of its nodes. This reference keeps the node alive for the
    // calls after it.
    const SharedPtr<const KivMetaDataNode> held = node;
    if (node && closeFirst) partition->close();
    return node && node->ensurePMI() ? node->getPMI() : nullptr;
}

struct PMIData : testing::Test {
    PMIData() {
        JtLib::init();
        PMIDataManager::s_bPersistCADTags = true;
    }
    // These statics outlive the test, so without the reset the flag and a test's own converter
    // would reach the tests that follow.
    ~PMIData() override {
        PMIDataManager::s_bPersistCADTags = false;
        PMIDataManager::s_pUCS2Converter = new Jt::UCS2ConvUTF8;
        JtLib::fini();
    }
};

TEST_F(PMIData, ComesBackFromAFile) {
    const auto file = fileWith(filled());
    for (const bool closeFirst : {false, true}) {
        const auto pmi = pmiOf(file, closeFirst);
        ASSERT_TRUE(pmi && pmi->hasCADTags());
        const PMIDataGeneric& entity = pmi->pmiDataGenericArray().at(0);
        // This holds although the record was added with properties and note() has none: the
        // comparison leaves them out, and they are checked through the table below.
        EXPECT_TRUE(entity.record() == note());
        EXPECT_EQ(pmi->GetEntityCADTag(&entity), JtCADTag(std::int64_t(1) << 40));
        std::ostringstream properties;
        for (const auto& [key, value] : entity.propTableIterator())
            properties << key->text() << '=' << value->text() << ':' << value->hidden() << ':'
                       << value->flags() << ' ';
        EXPECT_EQ(properties.str(), "b=2:1:65536 a=1:0:0 late=2:0:0 ");
        EXPECT_TRUE(pmi->pmiDesignGroupArray().at(0).record() == group);
        EXPECT_TRUE(pmi->pmiModelViewArray().at(0).record() == view);

        const PMIAssociation& link = pmi->pmiAssociationArray().at(0);
        JtCADTag tag;
        EXPECT_TRUE(link.source.id.type == PMI_GENERIC && link.destination.id.type == PMI_FACE &&
                    link.reason == 10);
        EXPECT_TRUE(pmi->GetCADTagFromTypedID(link.destination.id, tag) && tag == JtCADTag(12));
        EXPECT_TRUE(link.srcOwningEntity().empty() && link.dstOwningEntity() == "asm.part");
        EXPECT_EQ(pmi->GetString(pmi->pmiTextData().at(0).value), "value");
        EXPECT_EQ(pmi->GetString(pmi->pmiModelViewSortOrders().at(0).value), "1,List");
        EXPECT_EQ(pmi->GetFontName(-1), "Font");
        // Saving what was loaded must give the same bytes, which also covers values that have no
        // check of their own above.
        EXPECT_TRUE(fileWith(pmi) == file);
    }
}

TEST_F(PMIData, WithoutCADTagsIdsArePlaces) {
    PMIDataManager::s_bPersistCADTags = false;
    const auto made = filled();
    // The flag is on again before saving and loading. The tags are still missing because it was
    // off while the manager was filled.
    PMIDataManager::s_bPersistCADTags = true;
    const auto pmi = pmiOf(fileWith(made));
    const PMIAssociation& link = pmi->pmiAssociationArray().at(0);
    EXPECT_FALSE(pmi->hasCADTags());
    // Without tags the 12 given for the face stays as a plain number. The source leads to place 0
    // of the generic entities, and place 1 is past the end and gives null.
    EXPECT_EQ(link.destination.id, (PMITypedID{PMI_FACE, 12, true}));
    EXPECT_EQ(pmi->pmiEntity(link.source.id), &pmi->pmiDataGenericArray()[0]);
    EXPECT_EQ(pmi->pmiEntity({PMI_GENERIC, 1}), nullptr);
}

TEST_F(PMIData, DamageIsFoundOrHarmless) {
    const auto good = fileWith(filled());
    const Repair repair(good);
    int refused = 0;
    for (std::size_t at = 0; at < good.size(); ++at) {
        auto bad = good;
        // Flips two bits of one byte. The repair that follows makes the checksums fit again, so
        // the damage gets through to the code that reads the PMI.
        bad[at] ^= 0x41;
        repair(bad);
        if (const auto pmi = pmiOf(bad)) {
            // The results don't matter. A damaged link must lead to an entity or to null, without
            // a crash.
            for (const PMIAssociation& link : pmi->pmiAssociationArray()) pmi->pmiEntity(link.source.id);
        } else if (JtErrorState::error() && JtErrorState::error()->code() == JtCORRUPT_FILE) {
            ++refused;
        }
    }
    // Many bytes can change and still give readable PMI, so just over a third of the files has to
    // be refused as corrupt.
    EXPECT_GT(refused, int(good.size()) / 3);
}

TEST_F(PMIData, TextsPassTheConverterOnTheCallersThreadAndAreNeverLost) {
    // Turns v into V on the way to bytes, so a text that passed through here can be told from one
    // that didn't. It remembers the thread that made it and expects each conversion to run there.
    struct Shouting : Jt::UCS2ConvUTF8 {
        bool UCS2toMBS(char* to, char* toEnd, const JtString::Unit* from, const JtString::Unit* fromEnd,
                       int& length) override {
            EXPECT_EQ(std::this_thread::get_id(), home);
            if (!UCS2ConvUTF8::UCS2toMBS(to, toEnd, from, fromEnd, length)) return false;
            std::replace(to, to + length, 'v', 'V');
            return true;
        }
        std::thread::id home = std::this_thread::get_id();
    };
    PMIDataManager::s_pUCS2Converter = new Shouting;
    // A lone 0xD800 is half of a surrogate pair and has no valid UTF-8 form, and the zero would
    // end a C string early. The text must still come back unit for unit, with its small v, so it
    // can't have been stored as the converter's output.
    const JtString::Unit units[] = {'v', 0xD800, 0, 'x'};
    const JtString broken(units, 4);
    const auto made = filled();
    made->AddPMITextData(broken, "");
    const auto pmi = pmiOf(fileWith(made));
    EXPECT_EQ(pmi->GetString(pmi->pmiTextData().at(0).value), "Value");
    EXPECT_TRUE(pmi->GetString(pmi->pmiTextData().at(1).key) == broken);
}

TEST_F(PMIData, FontsOutliveManagersAndClashesAreMarked) {
    const auto file = fileWith(filled());
    std::vector<std::uint16_t> codes;
    std::vector<PMIPolygonData> glyphs;
    // The manager ends with this call, but the glyph stays in the font list of the library.
    const auto define = [](std::uint16_t code, float height) {
        PMIDataManager pmi;
        int font = 0;
        return pmi.CreateNewFont("Font", font) && pmi.AddGlyphToFont(font, code, triangle(height));
    };
    ASSERT_TRUE(define('B', 3));
    // The file brings A with the shape that is known already, so there is no clash. B remains in
    // the font though the file doesn't have it.
    ASSERT_TRUE(pmiOf(file)->GetFont(-1, codes, glyphs));
    EXPECT_FALSE(glyphs.at(0).clash);
    PMIDataManager::s_listFontGlyphs("Font", codes);
    EXPECT_EQ(codes, (std::vector<std::uint16_t>{'A', 'B'}))
        << "the subset in a file doesn't shorten the font";

    // Ending the library empties the font list. Starting it again leaves an open init for the fini
    // of the fixture.
    JtLib::fini();
    JtLib::init();
    EXPECT_TRUE(PMIDataManager::s_listAllFonts().empty());
    ASSERT_TRUE(define('A', 0.5f));
    ASSERT_TRUE(pmiOf(file)->GetFont(-1, codes, glyphs));
    // A is now known with height 0.5 while the file has height 1. The loaded glyph keeps its own
    // shape and is marked, and the list keeps the shape that came first.
    EXPECT_TRUE(glyphs.at(0).clash && glyphs[0].polygon == triangle(1));
    Jt::PolygonData known;
    EXPECT_TRUE(PMIDataManager::s_GetFontGlyph("Font", 'A', known) && known == triangle(0.5f));
}

TEST(PMIPropHash, KeepsItsOrderThroughErasingAtAnySize) {
    for (const int size : {6, 600}) {
        PMIPropHash table;
        const auto text = [](int i) { return JtString(std::to_string(i)); };
        const auto put = [&](int key, int value) {
            return table.put(make<PMIPropAtom>(text(key)), make<PMIPropAtom>(text(value)));
        };
        // put gives true for a new key and false where it replaces a value. With size 6, erasing 0
        // and 3 leaves 1, 2, 4, 5. Key 1 then gets -1 in its old place and key 0 returns at the
        // end, so there are 6 / 3 * 2 + 1 = 5 entries and place 2 holds key 4.
        for (int i = 0; i < size; ++i) EXPECT_TRUE(put(i, i));
        for (int i = 0; i < size; i += 3) EXPECT_TRUE(table.erase(text(i)));
        EXPECT_FALSE(table.erase(text(0)) || table.find(text(3)) || put(1, -1));
        EXPECT_TRUE(put(0, 0));
        ASSERT_EQ(table.size(), size / 3 * 2 + 1);
        EXPECT_EQ(table.at(0).value->text(), "-1");
        EXPECT_EQ(table.at(2).key->text(), "4");
        EXPECT_EQ(table.at(table.size() - 1).key->text(), "0");
        EXPECT_EQ(table.find(text(size - 1))->text(), text(size - 1));
    }
}

} // namespace
