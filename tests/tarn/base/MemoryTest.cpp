/*
 * Exercises the memory helpers by filling them with recognisable values and looking for changes
 * later. Large pages are taken and returned in random order, Scratch and Array grow across page
 * sizes, an arena keeps thousands of lists, and PointerMap runs side by side with std::map. The
 * random generators have fixed seeds, so a failure can be repeated.
 */
#include <quill/tarn/base/memory/Arena.h>
#include <quill/tarn/base/memory/LargePages.h>
#include <quill/tarn/base/memory/PointerMap.h>
#include <quill/tarn/base/memory/Scratch.h>

#include <gtest/gtest.h>

#include <map>
#include <numeric>
#include <random>

using Jt::LargePages::pageBytes;

// More comes and goes than is kept as it is, so that pages take every way back to the next taker.
TEST(LargePages, NoTwoTakersGetTheSameMemory) {
    struct Taken {
        unsigned char* memory;
        std::size_t bytes;
        unsigned char mark;
    };
    std::vector<Taken> taken;
    std::mt19937 random(1);
    for (int round = 0; round < 3; ++round) {
        while (taken.size() < 60) {
            // About three in four requests are for exactly one page, the rest for anything from
            // one byte to three pages.
            const std::size_t bytes = random() % 4 ? pageBytes : 1 + random() % (3 * pageBytes);
            auto* memory = static_cast<unsigned char*>(Jt::LargePages::take(bytes));
            ASSERT_EQ(reinterpret_cast<std::uintptr_t>(memory) % pageBytes, 0u);
            // Marks stay unique and fit in a byte: round 0 uses 1 to 60, round 1 starts with ten
            // blocks left and uses 71 to 120, round 2 uses 131 to 180.
            taken.push_back({memory, bytes, static_cast<unsigned char>(1 + 60 * round + taken.size())});
            memory[0] = memory[bytes / 2] = memory[bytes - 1] = taken.back().mark;
        }
        // Shrinking happens while sixty blocks are in use, and their marks must survive it.
        if (round == 1) Jt::LargePages::shrink();
        std::ranges::shuffle(taken, random);
        // Ten blocks stay taken into the next round, so new memory is handed out beside old; the
        // last round returns everything.
        for (; taken.size() > (round < 2 ? 10u : 0u); taken.pop_back()) {
            const auto& [memory, bytes, mark] = taken.back();
            EXPECT_TRUE(memory[0] == mark && memory[bytes / 2] == mark && memory[bytes - 1] == mark);
            Jt::LargePages::giveBack(memory, bytes);
        }
    }
}

TEST(Scratch, KeepsItsValuesOnTheWayIntoLargePagesAndOnInThem) {
    std::vector<unsigned> expected(pageBytes);
    std::iota(expected.begin(), expected.end(), 0u);
    Jt::Scratch<unsigned> scratch;
    for (std::size_t i = 0; i < expected.size() / 2; ++i) scratch.push_back(expected[i]);
    scratch.append(&expected[scratch.size()], expected.size() / 2);

    Jt::Array<unsigned> array = std::move(scratch);
    // The source is the array's own storage, which may move as it grows, so append has to read the
    // values before the old memory goes.
    array.append(array.data(), array.size());
    EXPECT_TRUE(std::equal(expected.begin(), expected.end(), array.begin()));
    EXPECT_TRUE(std::equal(expected.begin(), expected.end(), &array[expected.size()], array.end()));
}

TEST(Arena, ListsOfEverySizeStayAsTheyWere) {
    Jt::Arena arena;
    std::vector<std::span<const short>> lists;
    // Lengths run from 0 to 1000 and start over, so empty lists occur too; list 1500 alone is
    // larger than a page.
    const auto length = [](std::size_t i) { return i == 1500 ? 2 * pageBytes : i % 1001; };
    // The vector dies at the end of the statement, so the arena must copy it. Checking waits until
    // the 4000 lists are in, to catch a later one written over an earlier one.
    for (std::size_t i = 0; i < 4000; ++i) lists.push_back(arena.keep(std::vector(length(i), short(i))));
    for (std::size_t i = 0; i < lists.size(); ++i)
        ASSERT_EQ(std::size_t(std::ranges::count(lists[i], short(i))), length(i)) << i;
}

TEST(PointerMap, AnswersAsAMapWhileObjectsComeAndGo) {
    const std::vector<int> objects(500);
    Jt::PointerMap<std::string> map;
    std::map<const int*, std::string> expected;
    std::mt19937 random(2);
    for (int step = 0; step < 50000; ++step) {
        const int* object = &objects[random() % objects.size()];
        const std::string* found = map.find(object);
        ASSERT_EQ(found ? *found : "none", expected.contains(object) ? expected[object] : "none");
        if (random() % 3 == 0) {
            map.erase(object);
            expected.erase(object);
        } else {
            const std::string value = std::to_string(step);
            // As with emplace, adding a known key keeps the old value and returns false; the
            // lookup at the start of a later step would show a replaced one.
            ASSERT_EQ(map.add(object, value).second, expected.emplace(object, value).second);
        }
        ASSERT_EQ(map.size(), expected.size());
    }
}
