// Threads read a large graph in groups of objects, and its columns in blocks that end elsewhere.
#include "Repair.h"
#include "UseAll.h"

#include <quill/tarn/base/Platform.h>
#include <quill/tarn/base/threads/Parallel.h>

#include <gtest/gtest.h>

#include <random>
#include <thread>

using namespace samples;

namespace {

// Number 503 gives an empty name, 45 gives five n and "45", and 2507 gives 40000 n before its
// digits.
JtString nameOf(int i) { // some are empty, and some longer than any room beside their atom
    return JtString(i % 500 == 3 ? "" : std::string(i % 2500 == 7 ? 40000 : i % 40, 'n') + std::to_string(i));
}

SharedPtr<JtPartition> placesOfThreeParts(int places) {
    const auto model = make<JtPartition>();
    // The three parts are shared: place i holds part i % 3, so each part has about a third of the
    // places as its parents.
    const SharedPtr<JtNode> parts[] = {make<KivPartNode>(), make<KivPartNode>(), make<KivPartNode>()};
    for (int i = 0; i < places; ++i) {
        const auto place = make<JtInstance>();
        place->addProp(Jt::jtPropName, make<JtStringPropAtom>(nameOf(i)));
        // Every seventh place goes without a transform, so the number of attributes varies from
        // place to place.
        if (i % 7) place->appendAttribute(moved(i, 0.1 * i, i % 5));
        if (i % 3 == 0) place->appendAttribute(make<Jt::Material>());
        if (i % 1000 == 0) { // their lights get the last numbers of all
            const auto lights = make<JtLightSet>();
            for (const int brightness : {i, i + 1}) {
                const auto light = make<JtPointLight>();
                light->setBrightness(float(brightness));
                lights->addLight(light);
            }
            place->appendAttribute(lights);
        }
        place->appendChild(parts[i % 3]);
        model->appendChild(place);
    }
    return model;
}

void expectSamePlaces(JtPartition& back, const JtPartition& model) {
    ASSERT_EQ(back.numChildren(), model.numChildren());
    for (int i = 0; i < model.numChildren(); ++i) {
        const JtNode &place = *back.child(i), &original = *model.child(i);
        ASSERT_TRUE(*place.propValue(Jt::jtPropName) == JtStringPropAtom(nameOf(i))) << i;
        // Attributes are compared by value and in order, since the loaded ones are other objects.
        ASSERT_TRUE(std::ranges::equal(place.attributes(), original.attributes(),
                                       [](const auto& a, const auto& b) { return a->isEqualHook(b.get()); }))
            << i;
        ASSERT_TRUE(place.numParents() == 1 && place.parent(0) == &back && place.partition() == &back) << i;
        // Part i % 3 must list its parents in the order of the places. For i = 7 the part is 1,
        // with the places 1, 4 and 7, so place 7 is parent 7 / 3 = 2.
        ASSERT_EQ(place.firstChild()->parent(i / 3), &place) << i;
    }
}

} // namespace

TEST(LargeGraph, ComesBackWithOneThreadAndWithAll) {
    const auto model = placesOfThreeParts(50000);
    const auto bytes = saved(*model);
    Jt::Platform& platform = *Jt::Platform::instance();
    for (const int threads : {1, platform.nProc()}) {
        platform.setMaxTaskThreads(threads);
        const auto back = opened(bytes);
        ASSERT_TRUE(back);
        expectSamePlaces(*back, *model);
        // The bytes must not depend on how many threads read the graph.
        EXPECT_TRUE(saved(*back) == bytes);

        // Both are held past the closing. A count of 1 afterwards shows that nothing else still
        // refers to them, and the part has lost its parents because the places are gone.
        const auto name = back->child(4711)->propValue(Jt::jtPropName);
        const SharedPtr<JtNode> part = back->child(0)->firstChild();
        ASSERT_TRUE(back->close());
        EXPECT_TRUE(*name == JtStringPropAtom(nameOf(4711)));
        EXPECT_TRUE(name->refCount() == 1 && part->refCount() == 1 && part->numParents() == 0);
    }
}

// A fault may show when most objects are made already; the checked build sees what is left of them.
TEST(LargeGraph, DamageBehindTheChecksumsGivesAnErrorOrASoundModel) {
    const auto good = saved(*placesOfThreeParts(9000));
    const Repair repair(good);
    std::mt19937 random(5);
    int refused = 0;
    for (int i = 0; i < 150; ++i) {
        auto file = good;
        file[random() % file.size()] ^= std::uint8_t(1 << random() % 8);
        repair(file);
        if (const auto partition = opened(file))
            EXPECT_FALSE(saved(*partition).empty());
        else
            refused += JtErrorState::error()->code() == JtCORRUPT_FILE;
    }
    // Both outcomes have to occur. With no refusals the damage wasn't noticed, and with 150 the
    // repaired checksums may not have worked.
    EXPECT_TRUE(refused > 0 && refused < 150) << refused;
}

TEST(Parallel, NoTwoThreadsWorkUnderOneNumber) {
    std::array<std::atomic<bool>, 4> busy{};
    std::atomic<int> done{0};
    for (int round = 0; round < 200; ++round)
        Jt::parallel(50, busy.size(), [&](std::size_t, std::size_t thread) {
            // exchange gives the old value, so true means another thread is working under the same
            // number. A number above 3 makes at() throw.
            ASSERT_FALSE(busy.at(thread).exchange(true));
            // Lets other threads run while the flag is set, which makes a shared number more
            // likely to show.
            std::this_thread::yield();
            ++done;
            busy[thread] = false;
        });
    // Each of the 50 items has to run once a round, which makes 10000.
    EXPECT_EQ(done, 200 * 50);
}
