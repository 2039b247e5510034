/*
 * Checks small value types and library-wide settings at their limits: an array that appends from
 * itself, point codes at and beyond the box, table values at exact quarters, and the order of
 * version calls around start and end. The first three work on values of their own or on fixed
 * tables. The last one changes state of the whole process and leaves the highest version raised.
 */
#include <quill/tarn/base/JtLib.h>
#include <quill/tarn/base/JtPointQuantizer.h>
#include <quill/tarn/base/Tables.h>
#include <quill/tarn/base/memory/Array.h>

#include <gtest/gtest.h>

#include <numbers>

TEST(Array, AppendsPartsOfItself) {
    Jt::Array<int> values;
    for (int i = 0; i < 8; ++i) values.push_back(i);
    // The source lies in the array's own storage, which may move as it grows. The values 4 to 7
    // must arrive at 8 to 11.
    values.append(values.data() + 4, 4);
    ASSERT_EQ(values.size(), 12u);
    EXPECT_EQ(values[8], 4);
    EXPECT_EQ(values.back(), 7);
    // Times the size of an int, this is nearly the whole address range. The refusal must leave the
    // contents alone.
    EXPECT_THROW(values.reserve(std::size_t(-1) / 4), Jt::StdException);
    EXPECT_EQ(values.size(), 12u);
}

TEST(JtPointQuantizer, GivesEqualPointsEqualCodesWhateverTheBox) {
    JtPointQuantizer quantizer;
    JtBox3f box;
    box.extend({0, 0, 5});
    box.extend({10, 1, 5}); // flat in z
    quantizer.setBBox(box);
    EXPECT_EQ(quantizer.convertVecToCode({10, 0, 5}), (JtPointQuantizer::Code{0xFFFFFFFF, 0, 0}));
    // Points outside are clamped to the nearest side. The flat z gives 0 whatever the input, with
    // no division by its zero extent.
    EXPECT_EQ(quantizer.convertVecToCode({1e30f, -1e30f, 7}), (JtPointQuantizer::Code{0xFFFFFFFF, 0, 0}));
    EXPECT_NE(quantizer.convertVecToCode({5, 0, 5}), quantizer.convertVecToCode({5.00001f, 0, 5}));
}

TEST(SinTable, IsExactAtTheQuartersAndRightBetween) {
    // One step is pi / 36, or 5 degrees, so 72 steps make the circle.
    for (int k = 0; k < 72; ++k) {
        EXPECT_NEAR(Jt::SinTable<double>(k), std::sin(k * std::numbers::pi / 36), 1e-15) << k;
        EXPECT_NEAR(Jt::CosTable<double>(k), std::cos(k * std::numbers::pi / 36), 1e-15) << k;
    }
    // Index 36 is 180 degrees, where std::sin of the rounded pi gives a tiny nonzero value. The
    // table must hold a true zero.
    EXPECT_EQ(Jt::SinTable<double>(36), 0);
    EXPECT_EQ(Jt::CosTable<double>(54), 0);
    EXPECT_EQ(Jt::CosTable<double>(36), -1);
    // The index is not wrapped round to 0.
    EXPECT_THROW(Jt::SinTable<double>(72), Jt::StdException);
}

TEST(JtLib, HighestVersionIsSetBeforeTheStartAndOutlivesIt) {
    const auto highest = [] {
        unsigned major, minor;
        JtLib::getMaxJtVersion(major, minor);
        return std::pair(major, minor);
    };
    const auto written = [] {
        unsigned major, minor;
        JtLib::getVersion(major, minor);
        return std::pair(major, minor);
    };
    // Needs a process in which the highest version has not been raised yet.
    EXPECT_EQ(highest(), std::pair(10u, 7u));
    EXPECT_THROW(JtLib::setMaxJtVersion(10, 9), Jt::StdException);
    JtLib::init();
    // 10.8 is refused between init and fini, yet accepted below before the next init.
    EXPECT_THROW(JtLib::setMaxJtVersion(10, 8), Jt::StdException);
    JtLib::setVersion(9, 5);
    EXPECT_EQ(written(), std::pair(9u, 5u));
    JtLib::fini();

    // Static, so that the lambda can reach it without a capture.
    static int resets = 0;
    JtLib::atStart([] { ++resets; });
    JtLib::setMaxJtVersion(10, 8);
    JtLib::init();
    JtLib::init();
    // Two starts in a row run the registered function once. Each init has its fini below.
    EXPECT_EQ(resets, 1);
    JtLib::fini();
    EXPECT_EQ(highest(), std::pair(10u, 8u));
    EXPECT_EQ(written(), std::pair(10u, 8u));
    JtLib::fini();
}
