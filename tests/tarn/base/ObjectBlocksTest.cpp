/*
 * Checks that objects made in shared blocks live and die singly. They outlast the ObjectBlocks
 * that made them, and several threads release them at once. The counter alive, raised in the
 * constructor and lowered in the destructor, shows how many exist.
 */
#include <quill/tarn/base/memory/ObjectBlocks.h>

#include <gtest/gtest.h>

#include <cstdint>
#include <stdexcept>
#include <thread>

namespace {

std::atomic<int> alive{0};

struct Thing : Jt::RefCounted {
    explicit Thing(bool fails = false) {
        // Throws before counting; the destructor doesn't run for an object whose construction
        // failed, so alive stays right.
        if (fails) throw std::runtime_error("no thing");
        ++alive;
    }
    ~Thing() override { --alive; }

    std::size_t number = 0;
    std::uint64_t more[7] = {};
};
struct Failing : Thing {
    Failing() : Thing(true) {}
};

} // namespace

TEST(ObjectBlocks, ObjectsGoOneByOneOnAnyThread) {
    constexpr std::size_t count = 40000; // enough for every size of block
    constexpr int threads = 4;
    Jt::SharedPtrVec<Thing> things;
    {
        Jt::ObjectBlocks blocks;
        for (std::size_t i = 0; i < count; ++i) {
            // Dies at the end of each pass, leaving gaps between the objects that are kept.
            const Jt::SharedPtr<Thing> soonGone = blocks.make<Thing>();
            things.emplace_back(blocks.make<Thing>())->number = i;
        }
        EXPECT_THROW(blocks.make<Failing>(), std::runtime_error);
    }
    EXPECT_EQ(alive, int(count));
    EXPECT_EQ(things[7]->refCount(), 1);

    std::vector<std::thread> workers;
    for (std::size_t t = 0; t < threads; ++t)
        workers.emplace_back([&things, t] {
            // Thread t takes t, t + 4, t + 8 and so on, so no pointer is touched by two threads.
            // Multiples of 1000 stay, which leaves 40.
            for (std::size_t i = t; i < count; i += threads)
                if (i % 1000 != 0) things[i].reset();
        });
    for (std::thread& worker : workers) worker.join();
    EXPECT_EQ(alive, int(count / 1000));
    for (std::size_t i = 0; i < count; i += 1000) EXPECT_EQ(things[i]->number, i);
    things.clear();
    EXPECT_EQ(alive, 0);
}
