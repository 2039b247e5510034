/*
 * Exercises string editing, conversion between UTF-8 and 16-bit units, and the text form of GUIDs,
 * mostly at the edges where memory handling goes wrong. The string tests pass bad ranges, let a
 * string serve as its own argument, and edit strings that borrow foreign units, checking contents
 * after each change. The converter tests measure first, then fill a buffer, then convert back.
 * Failures show as a false return with a code in the shared error state, or as an exception from
 * the GUID parser.
 */
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/base/JtGUID.h>
#include <quill/tarn/base/text/JtString.h>
#include <quill/tarn/base/text/UCS2Converter.h>

#include <gtest/gtest.h>

TEST(JtString, BadRangesChangeNothing) {
    JtString text("abcdef");
    // The length is 6, so {7, 0} fails for its start although it asks for nothing. In {2,
    // 2147483647} the sum of both numbers exceeds an int, so a check that adds them would
    // overflow.
    for (const auto& [start, count] : {std::pair{-1, 2}, {0, 7}, {7, 0}, {3, -2}, {2, 2147483647}}) {
        JtString part("kept");
        EXPECT_FALSE(text.part(start, count, part)) << start << ", " << count;
        EXPECT_EQ(part, JtString("kept"));
        EXPECT_FALSE(text.remove(start, count));
    }
    EXPECT_EQ(text, JtString("abcdef"));
    // Without a count, everything from the start index to the end goes.
    EXPECT_TRUE(text.remove(4));
    EXPECT_EQ(text, JtString("abcd"));
}

TEST(JtString, TakesItselfAsArgument) {
    JtString text("ab");
    // The argument's units lie in the very buffer that has to grow.
    text.append(text);
    EXPECT_EQ(text, JtString("abab"));
    EXPECT_TRUE(text.set(text.data() + 1, 2));
    EXPECT_EQ(text, JtString("ba"));
    // Text is "ba" here, so its "a" becomes "ba" and gives "bba". The replacement must be read as
    // it was before the change.
    text.replace(JtString("a"), text);
    EXPECT_EQ(text, JtString("bba"));
    JtString full("xyz");
    EXPECT_TRUE(full.set(full.data(), full.length())); // with its closing zero, for which there is no room
    EXPECT_EQ(full.part(0, 3), JtString("xyz"));
}

TEST(JtString, NeverWritesToUnitsThatItBorrowed) {
    // Each change starts from a fresh borrowing of "abc". The byte FF cannot occur in UTF-8, so
    // that append leaves the text as it was.
    const std::pair<void (*)(JtString&), const char*> changes[] = {
        {[](JtString& t) { t.append("d"); }, "abcd"},      {[](JtString& t) { t.append(t); }, "abcabc"},
        {[](JtString& t) { t.append("\xFF"); }, "abc"},    {[](JtString& t) { t.remove(0, 1); }, "bc"},
        {[](JtString& t) { t.replace('b', 'x'); }, "axc"}, {[](JtString& t) { t.clear(); }, ""},
        {[](JtString& t) { t.set(t.data() + 1, 1); }, "b"}};
    const JtString lender("abc");
    for (const auto& [change, expected] : changes) {
        JtString text = JtString::borrowing(lender.data(), lender.size());
        EXPECT_NE(JtString(text).data(), lender.data()) << "a copy may outlive the lender";
        change(text);
        EXPECT_EQ(text, JtString(expected));
        EXPECT_EQ(text[text.size()], 0);
        // Reads the lender's units up to their zero. A changed lender would spoil the cases that
        // follow, hence the assertion that stops the test.
        ASSERT_EQ(JtString(lender.data()), JtString("abc")) << expected;
    }
}

TEST(UCS2Converter, MeasuresThenFillsAndDoesNotCountTheClosingZero) {
    Jt::UCS2ConvUTF8 converter;
    const char source[] = "A\u00E9\U0001D11E"; // one, two and four bytes, and the zero
    int length = -1;
    // Null destinations ask for the length alone. The last character lies beyond 16 bits and takes
    // a surrogate pair, so the units are 1 + 1 + 2 = 4.
    ASSERT_TRUE(converter.MBStoUCS2(nullptr, nullptr, source, source + sizeof source, length));
    ASSERT_EQ(length, 4);
    // Filled with nines, so that a zero in the last place must come from the converter.
    JtString::Unit units[5] = {9, 9, 9, 9, 9};
    ASSERT_TRUE(converter.MBStoUCS2(units, units + 5, source, source + sizeof source, length));
    EXPECT_EQ(units[4], 0);

    char back[sizeof source];
    ASSERT_TRUE(converter.UCS2toMBS(back, back + sizeof back, units, units + 5, length));
    EXPECT_STREQ(back, source);
    EXPECT_EQ(length, int(sizeof source) - 1);
}

TEST(UCS2Converter, RefusesBadTextAndShortDestinations) {
    Jt::UCS2ConvUTF8 converter;
    // C0 80 is an overlong form of zero, which UTF-8 forbids. The good text needs four units where
    // three have room.
    const std::string good = "abcd", bad = "a\xC0\x80";
    JtString::Unit units[3];
    int length = 0;
    const auto codeOf = [&](const std::string& text) {
        // Clears what an earlier call left, so that the code read below belongs to this
        // conversion.
        JtErrorState::clearError();
        EXPECT_FALSE(converter.MBStoUCS2(units, units + 3, text.data(), text.data() + text.size(), length));
        return JtErrorState::error() ? JtErrorState::error()->code() : -1;
    };
    EXPECT_EQ(codeOf(bad), JtARGUMENT);
    EXPECT_EQ(codeOf(good), JtBUFFER_OVERFLOW);
}

TEST(JtGUID, TextLeadsBackToTheSameBytes) {
    JtGUID guid, other;
    ASSERT_TRUE(guid.createGUID() && other.createGUID());
    EXPECT_NE(guid, other);
    EXPECT_EQ(JtGUID::fromString(guid.toString()), guid);
    // Small hex digits are accepted, but the text comes back in capitals.
    EXPECT_EQ(JtGUID::fromString("{01234567-89ab-cdef-0123-456789ABCDEF}").toString(),
              JtString("{01234567-89AB-CDEF-0123-456789ABCDEF}"));
    for (const char* bad :
         {"", "{}", "01234567-89AB-CDEF-0123-456789ABCDEF", "{01234567-89AB-CDEF-0123-456789ABCDEG}",
          "{01234567-89AB-CDEF-0123-456789ABCDEF} "})
        EXPECT_THROW(JtGUID::fromString(bad), Jt::StdException) << bad;
}
