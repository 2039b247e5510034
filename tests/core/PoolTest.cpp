#include <quill/core/entities/Pooled.h>

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <random>
#include <set>

TEST(Pool, PlacesComeAndGoInAnyOrderAndServeAgain) {
    using Thing = std::array<std::size_t, 500>; // so that some thousand fill several pages
    quill::Pool pool(sizeof(Thing));
    std::vector<std::pair<Thing*, std::size_t>> things;
    std::set<Thing*> places;
    std::mt19937 random(3);
    std::size_t made = 0;
    for (const std::size_t left : {1500u, 2999u, 700u, 0u}) {
        while (things.size() < 3000) {
            things.emplace_back(new (pool.take()) Thing, ++made).first->fill(made);
            places.insert(things.back().first);
        }
        std::ranges::shuffle(things, random);
        for (; things.size() > left; things.pop_back()) {
            const auto& [thing, number] = things.back();
            ASSERT_EQ(std::size_t(std::ranges::count(*thing, number)), thing->size());
            pool.giveBack(thing);
        }
    }
    EXPECT_LT(places.size(), 3600u) << "what was given back lay idle";
}
