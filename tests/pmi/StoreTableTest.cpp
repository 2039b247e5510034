/*
 * Pins down how the table behind a PMI turns values into texts and back, and how its keys are
 * counted, renumbered and removed. The table tests fill one from generic() and compare it with
 * literal "key=text" lists from contentOf(), where a closing star marks a hidden entry. Keys such
 * as L[2] or Cell[2].Value carry the list position in their name, so removing an item renames the
 * later ones, and child members must then answer with the new names.
 */
#include "Store.h"

#include <quill/core/VorDebug.h>
#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/store/ValueTexts.h>

#include <climits>
#include <limits>

using namespace quill::pmi;
using StoreTable = StoreFixture;

TEST_F(StoreTable, ValuesHaveTheTextsOfTheFileFormat) {
    auto& table = generic();
    table.setKeyValue("a", -12, visible);
    // Stored through its signed form: 4294967295 becomes "-1", and reading into an unsigned below
    // turns that back into 4294967295.
    table.setKeyValue("b", 4294967295u, hidden);
    table.setKeyValue("c", 1.0 / 3, visible);
    table.setKeyValue("d", 1e-5, 100.0, 0.1, visible);
    // This key gets commas while CLIP_NORMALS, which shares its beginning, gets spaces, so the
    // choice cannot rest on that common prefix alone.
    table.setKeyValue("CLIP_NORMAL[1]", 0.0, 0.0, 1.0, visible);
    table.setKeyValue("CLIP_NORMALS", 0.0, 0.0, 1.0, visible);
    table.setWidth("e", 1, 2.5, visible);
    // The path is passed third but written last, after the -1, so that its own space does not end
    // it when the text is read back.
    table.setKeyValue("f", 12, 3, "$$a b", -1, visible);
    // An empty key stores nothing, hence no entry for it in the list below.
    table.setKeyValue("", 1, visible);
    EXPECT_EQ(contentOf(table),
              (Texts{"CLIP_NORMALS=0 0 1", "CLIP_NORMAL[1]=0,0,1", "a=-12", "b=-1*", "c=0.3333333333333333",
                     "d=1e-05 100 0.1", "e.pixelWidth=2.5", "f=12 3 -1 $$a b"}));
    double most = 0;
    // At the 16 digits used for 1/3 above, this value rounds to -1.797693134862316e+308, which is
    // beyond the range of a double. Reading must still give the exact limit and not infinity.
    table.setKeyValue("c", -std::numeric_limits<double>::max(), visible);
    EXPECT_TRUE(table.getKeyValue("c", most));
    EXPECT_EQ(most, -std::numeric_limits<double>::max());
    unsigned large = 0;
    EXPECT_TRUE(table.getKeyValue("b", large));
    EXPECT_EQ(large, 4294967295u);
    int id = 0, type = 0, extra = 7;
    VorString path;
    EXPECT_TRUE(table.getKeyValue("f", id, type, path, extra));
    EXPECT_EQ(std::tuple(id, type, extra, path), std::tuple(12, 3, -1, VorString("$$a b")));
}

TEST_F(StoreTable, TextsFromElsewhereReadAsFarAsTheyMakeSense) {
    auto& table = generic();
    // The getter succeeds for each of these: hexadecimal is understood, a leading zero does not
    // mean octal, too large a number stops at INT_MAX, and a trailing space makes the whole text
    // count as 0.
    for (const auto& [text, expected] :
         {std::pair{"abc", 0}, {"0x1A", 26}, {"010", 10}, {"99999999999", INT_MAX}, {"7 ", 0}}) {
        int value = -5;
        table.setProperty("key", text, visible);
        EXPECT_TRUE(table.getKeyValue("key", value));
        EXPECT_EQ(value, expected) << text;
    }
    // Under an ordinary key both separators are accepted, but CLIP_POSITION refuses spaces. A
    // refused read sets z to 0 rather than leaving the 9.
    for (const auto& [key, text, reads] : {std::tuple{"p", "1 2 3", true},
                                           {"p", "1,2,3", true},
                                           {"p", "1 2", false},
                                           {"CLIP_POSITION", "1 2 3", false}}) {
        double x = 9, y = 9, z = 9;
        table.setProperty(key, text, visible);
        EXPECT_EQ(table.getKeyValue(key, x, y, z), reads) << text;
        EXPECT_EQ(z, reads ? 3 : 0);
    }
}

TEST_F(StoreTable, ADefaultIsStoredOnlyWhenTheEnvironmentAsks) {
    auto& table = generic();
    table.setKeyValueDefault("a", 1, 0, visible);
    // Setting the default again must also remove the 1 stored before, or a reader would still find
    // the old value.
    table.setKeyValueDefault("a", 0, 0, visible);
    EXPECT_EQ(table.numEntries(), 0);
    _VorDebug::setOption(_VorDebug::VorPMI_WRITE_DEFAULT_VALUES, 1);
    table.setKeyValueDefault("a", 0.5, 0.5, visible);
    EXPECT_EQ(contentOf(table), Texts{"a=0.5"});
}

TEST_F(StoreTable, ACountIsAlwaysThatOfTheItemsBeforeTheFirstGap) {
    auto& table = generic();
    for (int i : {0, 1, 2, 3, 4, 5, 7, 8}) table.setKeyValue(itemKey("L", i), i, visible);
    EXPECT_EQ(table.countItems("L"), 6);
    table.setKeyValue("L[6]", 6, visible);
    EXPECT_EQ(table.countItems("L"), 9);
    // removeKey leaves a gap, so the count drops from 9 to 2. Unsetting the same, now absent, key
    // closes the gap: items 3 to 8 become 2 to 7 and the count is 8.
    table.removeKey("L[2]");
    EXPECT_EQ(table.countItems("L"), 2);
    table.unsetKeyValue("L[2]");
    EXPECT_EQ(table.countItems("L"), 8);
    table.removePath("L[0]");
    EXPECT_EQ(table.countItems("L"), 7);
}

TEST_F(StoreTable, ALongListCanGoItemByItem) {
    auto& table = generic();
    std::vector<int> expected;
    for (int i = 0; i < 300; ++i) {
        table.setKeyValue(itemKey("L", i), i, visible);
        expected.push_back(i);
    }
    table.setKeyValue("later", 1, visible);
    for (int step = 0; !expected.empty(); ++step) {
        // The place cycles through middle, front and back while the removing call alternates, so
        // six steps try both calls at all three places.
        const int size = int(expected.size()), at = step % 3 ? step % 3 == 1 ? 0 : size - 1 : size / 2;
        step % 2 ? table.unsetKeyValue(itemKey("L", at)) : table.removePath(itemKey("L", at));
        expected.erase(expected.begin() + at);
        ASSERT_EQ(table.countItems("L"), size - 1);
        for (int i = 0, value = -1; i < size - 1; i += 7) {
            table.getKeyValue(itemKey("L", i), value);
            ASSERT_EQ(value, expected[std::size_t(i)]);
        }
    }
    EXPECT_EQ(contentOf(table), Texts{"later=1"});
}

TEST_F(StoreTable, ARemovalMovesTheLaterItemsOfThatListAndNoOtherKey) {
    auto& table = generic();
    const auto fill = [&] {
        // Each key holds its own name as text, which shows where an entry came from after it has
        // moved.
        for (const char* key : {"L[0]", "L[1]", "L[1].x", "L[2]", "L[2].Jog[1]", "LText[2]", "L[02]",
                                "L[2000000000]", "L[99999999999]", "L[-1]"})
            table.setProperty(key, key, visible);
    };
    fill();
    // -1 is no list position: the key goes, but L[0] must not slide down into its place.
    table.unsetKeyValue("L[-1]");
    // Takes L[1].x along and lowers just the first index of later items, so L[2].Jog[1] becomes
    // L[1].Jog[1]. L[02] and the index too large for an int are not items of the list and stay.
    table.removePath("L[1]");
    EXPECT_EQ(contentOf(table),
              (Texts{"LText[2]=LText[2]", "L[02]=L[02]", "L[0]=L[0]", "L[1999999999]=L[2000000000]",
                     "L[1].Jog[1]=L[2].Jog[1]", "L[1]=L[2]", "L[99999999999]=L[99999999999]"}));
}

TEST_F(StoreTable, AKeyIsNeverAFormatAndIsHeldOnce) {
    // Percent signs inside the arguments must come out as plain text and not be interpreted a
    // second time.
    EXPECT_EQ(formatKey("%s[%d].%s", "%s%n", 2, VorString("%d")), JtString("%s%n[2].%d"));
    auto &first = generic(), &second = generic();
    first.setKeyValue("colour", 1, visible);
    second.setKeyValue("colour", 2, visible);
    EXPECT_EQ(first.entries().at(0).key, second.entries().at(0).key);
}

TEST_F(StoreTable, AGeneralAttributeMayHoldAnyText) {
    const GeneralAttribute written{"a;3;", "two\nlines; \xC3\xA4", "", "c", 2, 3, 1};
    GeneralAttribute read;
    ASSERT_TRUE(decodeGeneralAttribute("C", encodeGeneralAttribute(written), read));
    EXPECT_EQ(std::tie(read.name, read.value, read.unit, read.category, read.dimensionality, read.type),
              std::tie(written.name, written.value, written.unit, written.category, written.dimensionality,
                       written.type));

    // 0xD83D is the first half of a surrogate pair without its second. The record has to survive
    // the trip through UTF-8 unchanged, which a lone half need not do.
    const VorUTF16 halfACharacter[] = {'a', 0xD83D, 0};
    const JtString record = quill::core(encodeGeneralAttribute({halfACharacter, "b", "", "", 0, 0, 0}));
    EXPECT_EQ(record, JtString(record.utf8()));

    const Messages errors(VorInfo::VorERROR), warnings;
    // The huge number stands where the next record has 1, the length of "a"; a length beyond the
    // end of the text must fail the decoding. Extra text at the end merely causes a warning.
    EXPECT_FALSE(decodeGeneralAttribute("C", "1;2000000000;a;1;b;0;0;0;0;;0;;", read));
    EXPECT_NE(errors.text().find("Unable to decode"), std::string::npos);
    EXPECT_TRUE(decodeGeneralAttribute("C", "2;1;a;1;b;0;0;0;0;;0;;more;", read));
    EXPECT_NE(warnings.text().find("additional information"), std::string::npos);
}

TEST_F(StoreTable, MembersFollowTheirKeysAtEveryDepth) {
    auto& table = generic(E::VorPMITABLE);
    _VorPMIMemberImpl* values[3];
    for (int i = 0; i < 3; ++i) {
        auto* cell = table.addChildMember(E::VorPMITABLECELL, "Cell", i)->getImpl();
        values[i] = cell->addChildMember(E::VorPMITABLEVALUE, "Value")->getImpl();
        table.setKeyValue(values[i]->key("n"), i, visible);
    }
    // No member owns this key, yet it must vanish with Cell[0] because it lies under that path.
    table.setKeyValue("Cell[0].unknown", 1, visible);
    // Added from the table by its full path instead of through the cell, and still renamed with
    // it; the pointer stays the same.
    VorPMIMember* text = table.addChildMember(E::VorPMITEXT, "Cell[2].Text");

    EXPECT_TRUE(table.unsetChildMember(E::VorPMITABLECELL, "Cell", 0));
    EXPECT_EQ(contentOf(table), (Texts{"Cell[0].Value.n=1", "Cell[0].Value=*", "Cell[0]=*", "Cell[1].Text=*",
                                       "Cell[1].Value.n=2", "Cell[1].Value=*", "Cell[1]=*"}));
    EXPECT_EQ(values[2]->key("n"), JtString("Cell[1].Value.n"));
    EXPECT_EQ(table.getChildMember(E::VorPMITEXT, "Cell[1].Text"), text);
    EXPECT_FALSE(table.getChildMember(E::VorPMITEXT, "Cell[2].Text"));
}

TEST_F(StoreTable, AnOlderOutlineIsKnownByItsFlatKeys) {
    auto& note = generic();
    note.setKeyValue("outlineWidth.pixelWidth", 2.0, visible);
    EXPECT_FALSE(note.getChildMember(E::VorPMIANNOTATIONOUTLINE, "Outline"));
    // The last argument admits the flat spelling. "colour" then maps to outlineColour, while
    // fillColour keeps the Outline. prefix, and unsetting with the same flag removes the flat
    // width key too.
    const VorPMIMember* outline = note.getChildMember(E::VorPMIANNOTATIONOUTLINE, "Outline", -1, true);
    ASSERT_TRUE(outline);
    EXPECT_EQ(outline->getImpl()->key("colour", true), JtString("outlineColour"));
    EXPECT_EQ(outline->getImpl()->key("fillColour"), JtString("Outline.fillColour"));
    note.unsetChildMember(E::VorPMIANNOTATIONOUTLINE, "Outline", -1, true);
    EXPECT_EQ(note.numEntries(), 0);
}
