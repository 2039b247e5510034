#include <quill/core/text/Numbers.h>

#include <gtest/gtest.h>

#include <clocale>
#include <cstdio>
#include <locale>

using namespace quill;

namespace {

TEST(Numbers, IntegersTakeUpTheWholeText) {
    const struct {
        const char* text;
        int value;
        bool ok;
        int base = 0;
    } cases[] = {
        {"0x1A", 26, true},
        {"010", 10, true},
        {"-010", -8, true},
        {"0", 0, true},
        {"  7", 7, true},
        {"ff", 255, true, 16},
        {"12 ", -1, false},
        {"12abc", -1, false},
        {"x", -1, false},
        {"", 0, false},
        {"2147483647", 2147483647, true},
        {"3000000000", -1, false},
        {"-2147483648", -2147483647 - 1, true},
        {"-2147483649", -1, false},
        {"99999999999999999999", -1, false},
    };
    for (const auto& c : cases) {
        int value = 77;
        EXPECT_EQ(parseInt(c.text, value, c.base), c.ok) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
    }
    std::int64_t wide = 0;
    EXPECT_TRUE(parseInt64("3000000000", wide));
    EXPECT_EQ(wide, 3000000000);
    EXPECT_FALSE(parseInt64("9223372036854775808", wide));
}

TEST(Numbers, UnsignedNumbersWrapOnlyForAMinusSign) {
    const struct {
        const char* text;
        unsigned value;
        bool ok;
    } cases[] = {{"4294967295", 4294967295u, true}, {"4294967296", 0, false}, {"0x10", 16, true},
                 {"-1", 4294967295u, true},         {"12abc", 0, false},      {"", 0, false}};
    for (const auto& c : cases) {
        unsigned value = 77;
        EXPECT_EQ(parseUnsigned(c.text, value), c.ok) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
    }
}

TEST(Numbers, RealNumbersMayBeTooSmallButNotTooLarge) {
    double d = 7;
    float f = 7;
    EXPECT_TRUE(parseDouble("1.5e3", d));
    EXPECT_EQ(d, 1500);
    EXPECT_TRUE(parseDouble("1e40", d));
    EXPECT_FALSE(parseFloat("1e40", f));
    EXPECT_EQ(f, 0);
    EXPECT_TRUE(parseDouble("1e-400", d));
    EXPECT_FALSE(parseDouble("1e400", d));
    EXPECT_FALSE(parseDouble("1.5,", d));
    EXPECT_EQ(d, 0);
}

TEST(Numbers, ListsKeepWhatIsANumber) {
    std::vector<int> integers = {9};
    EXPECT_TRUE(parseIntList("1,-2,x,3", ",", integers));
    EXPECT_EQ(integers, (std::vector<int>{1, 3}));
    std::vector<double> reals;
    EXPECT_TRUE(parseDoubleList("1,-2,x", ",", reals));
    EXPECT_EQ(reals, (std::vector<double>{1, -2}));
    EXPECT_FALSE(parseDoubleList("x,,", ",", reals));
    EXPECT_TRUE(reals.empty());
}

// A host's locale with a decimal comma must neither change what is read and written nor be changed.
TEST(Numbers, HostsLocaleDoesNotMatter) {
    struct Comma : std::numpunct<char> {
        char do_decimal_point() const override { return ','; }
        char do_thousands_sep() const override { return '.'; }
        std::string do_grouping() const override { return "\3"; }
    };
    const std::locale before = std::locale::global(std::locale(std::locale(), new Comma));
    const bool german = std::setlocale(LC_NUMERIC, "de_DE.UTF-8") != nullptr;
    vorencodingstream stream;
    stream << 1234567 << ' ' << 0.5;
    EXPECT_EQ(stream.str(), "1234567 0.5");
    double value;
    EXPECT_TRUE(parseDouble("0.5", value));
    char text[8];
    std::snprintf(text, sizeof text, "%.1f", value);
    EXPECT_STREQ(text, german ? "0,5" : "0.5");
    std::locale::global(before);
}

TEST(Numbers, BytesOfEachElementAreReversed) {
    unsigned char bytes[] = {1, 2, 3, 4, 5, 6, 7, 8};
    byteSwapElements(bytes, 4, 2);
    const unsigned char swapped[] = {4, 3, 2, 1, 8, 7, 6, 5};
    EXPECT_TRUE(std::equal(bytes, bytes + 8, swapped));
}

} // namespace
