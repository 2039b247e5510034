#include <quill/core/text/VorStringImpl.h>

#include <Library.h>

#include <cstring>

namespace {

TEST(String, TakesOnlyUtf8) {
    Messages warnings;
    EXPECT_TRUE(VorString(nullptr).isEmpty());
    EXPECT_TRUE(VorString("").isEmpty());
    EXPECT_EQ(warnings.text(), "");

    for (const char* bad : {"caf\xE9", "\xC3", "\xC0\x80", "\xED\xA0\x80", "\xF5\x80\x80\x80"}) {
        VorString text = "before";
        EXPECT_FALSE(text.setString(bad));
        EXPECT_EQ(text, VorString("before"));
        EXPECT_FALSE(VorString::isUTF8Encoded(bad));
        EXPECT_TRUE(VorString(bad).isEmpty());
    }
    EXPECT_NE(warnings.text().find("VorString::VorString( const VorUTF8* )\n"), std::string::npos);
    EXPECT_NE(warnings.text().find("VorString::setString( const VorUTF8* )\n"), std::string::npos);
    EXPECT_TRUE(VorString::isUTF8Encoded(nullptr));

    VorString text = "before";
    EXPECT_FALSE(text.setString(static_cast<const VorUTF16*>(nullptr)));
    EXPECT_EQ(text, VorString("before"));
    EXPECT_TRUE(text.setString(static_cast<const VorUTF8*>(nullptr)));
    EXPECT_TRUE(text.isEmpty());
}

TEST(String, ComesOutAsItWentIn) {
    const char* const texts[] = {"plain", "\u00e4\u6f22", "\U0001F600"}; // the last has two code units
    const int lengths[] = {5, 2, 2};
    for (int i = 0; i < 3; ++i) {
        const VorString text = texts[i];
        EXPECT_EQ(text.length(), lengths[i]);
        char* narrow = nullptr;
        VorUTF16* wide = nullptr;
        int bytes = 0, units = 0;
        EXPECT_TRUE(text.getString(narrow, bytes));
        EXPECT_STREQ(narrow, texts[i]);
        EXPECT_EQ(bytes, int(std::strlen(texts[i])));
        EXPECT_TRUE(text.getString(wide, units));
        EXPECT_EQ(units, lengths[i]);
        EXPECT_EQ(VorString(wide), text);
        VorEntityFactory::deleteMemory(narrow);
        VorEntityFactory::deleteMemory(wide);
    }

    char* narrow = nullptr; // an empty text has a block in one form only
    VorUTF16* wide = nullptr;
    int length = 7;
    EXPECT_TRUE(VorString().getString(narrow, length));
    EXPECT_STREQ(narrow, "");
    EXPECT_TRUE(VorString().getString(wide, length));
    EXPECT_EQ(wide, nullptr);
    EXPECT_EQ(length, 0);
    VorEntityFactory::deleteMemory(narrow);

    const VorUTF16 lone[] = {'a', 0xD800, 0};
    EXPECT_FALSE(VorString(lone).getString(narrow, length));
    EXPECT_EQ(narrow, nullptr);
}

TEST(String, CutsOnlyRangesThatItHas) {
    const VorString text = "abcde";
    const struct {
        int start, count;
        const char* part;
        const char* rest;
    } cases[] = {{2, -1, "cde", "ab"},     {0, -1, "abcde", ""},      {1, 2, "bc", "ade"},
                 {5, 1, nullptr, nullptr}, {-1, 1, nullptr, nullptr}, {3, 3, nullptr, nullptr}};
    for (const auto& c : cases) {
        VorString part = "old", rest = text;
        EXPECT_EQ(text.subString(c.start, part, c.count), c.part != nullptr);
        EXPECT_EQ(part, VorString(c.part));
        EXPECT_EQ(rest.remove(c.start, c.count), c.part != nullptr);
        EXPECT_EQ(rest, c.part ? VorString(c.rest) : text);
    }
    EXPECT_EQ(text.find("d", 1), 3);
    EXPECT_EQ(text.find("d", 4), -1);
    EXPECT_TRUE(text.contains("bcd"));
    EXPECT_FALSE(text.contains("BCD"));
}

TEST(String, MayBeItsOwnArgument) {
    VorString text = "ab";
    text += text;
    EXPECT_EQ(text, VorString("abab"));
    EXPECT_TRUE(text.subString(1, text, 2));
    EXPECT_EQ(text, VorString("ba"));
    const VorString& same = text;
    text = same;
    EXPECT_EQ(text + text, VorString("baba"));
}

} // namespace
