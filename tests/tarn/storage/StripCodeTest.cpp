/*
 * Checks StripCode by round trips: strips are packed with of(), unpacked into arrays that hold
 * only the strip ends, and compared index by index. The inputs are an orderly sheet, random
 * strips, and codes with a damaged byte, which may be refused but must yield no index outside the
 * pool.
 */
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/storage/segments/StripCode.h>

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr unsigned side = 40, records = side * side;

/// A sheet, one strip a row, with its records numbered in the order of their first use.
Jt::PrimArrays sheet() {
    Jt::PrimArrays strips;
    std::vector<unsigned> numbers(records, ~0u);
    unsigned next = 0;
    strips.primEnds.push_back(0);
    for (unsigned row = 0; row + 1 < side; ++row) {
        for (unsigned i = 0; i < 2 * side; ++i) {
            unsigned& number = numbers[(row + i % 2) * side + i / 2];
            // ~0u marks a point not used yet. Row 0 takes 0 to 79 in order; row 1 then starts 1,
            // 80, 3, 81, as its even places were numbered by the row above.
            strips.indices.push_back(number == ~0u ? number = next++ : number);
        }
        strips.primEnds.push_back(unsigned(strips.indices.size()));
    }
    return strips;
}

bool comesBack(const Jt::PrimArrays& strips, const Jt::StripCode& code) {
    Jt::PrimArrays back;
    back.primEnds = strips.primEnds;
    code.unpack(back, records);
    return std::ranges::equal(back.indices, strips.indices);
}

TEST(StripCode, ASurfaceNeedsAtMostOneJumpAStrip) {
    const Jt::PrimArrays strips = sheet();
    const auto code = Jt::StripCode::of(strips, records);
    EXPECT_LE(code.jumps.size(), side);
    EXPECT_TRUE(comesBack(strips, code));
}

TEST(StripCode, AnyIndicesComeBack) {
    std::mt19937 random(1);
    for (unsigned range : {3u, 30u, records}) {
        Jt::PrimArrays strips;
        strips.primEnds.push_back(0);
        while (strips.indices.size() < 3000) {
            // Lengths run from 0 to 6, so empty strips occur too and show as two equal ends in a
            // row.
            for (auto length = random() % 7; length > 0; --length)
                strips.indices.push_back(unsigned(random() % range));
            strips.primEnds.push_back(unsigned(strips.indices.size()));
        }
        EXPECT_TRUE(comesBack(strips, Jt::StripCode::of(strips, records))) << range;
    }
}

TEST(StripCode, DamageLeadsToNoRecordOutsideThePool) {
    const Jt::PrimArrays strips = sheet();
    std::mt19937 random(2);
    for (int i = 0; i < 200; ++i) {
        auto code = Jt::StripCode::of(strips, records);
        // The code is packed afresh each round, so damage does not add up: one sign byte is
        // overwritten with a value from 0 to 79.
        code.signs[random() % code.signs.size()] = std::uint8_t(random() % 80);
        Jt::PrimArrays back;
        back.primEnds = strips.primEnds;
        try {
            code.unpack(back, records);
            EXPECT_LT(std::ranges::max(back.indices), records);
        } catch (const Jt::StdException& e) {
            EXPECT_EQ(e.code(), JtCORRUPT_FILE);
        }
    }
}

} // namespace
