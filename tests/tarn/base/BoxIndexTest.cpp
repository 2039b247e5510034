/*
 * Compares a spatial index of boxes with a plain search through a list of the same boxes. The
 * index is filled in bulk with addAll, then grows by one box per step, with a lookup before each
 * addition, so both ways of filling are tested together. The numbers it reports are positions in
 * the order of adding.
 */
#include <quill/tarn/base/BoxIndex.h>
#include <quill/tarn/base/Vectors.h>

#include <gtest/gtest.h>

#include <random>

namespace {

TEST(BoxIndex, FindsWhatALookAtAllFinds) {
    std::mt19937 random(36);
    const auto box = [&](double size) {
        JtBox3d made;
        for (int i = 0; i < 2; ++i)
            made.extend({double(random() % 100) * size, double(random() % 100) * size, double(random() % 3)});
        return made;
    };
    const auto overlap = [](const JtBox3d& a, const JtBox3d& b) {
        for (int i = 0; i < 3; ++i)
            if (a.min[i] > b.max[i] || a.max[i] < b.min[i]) return false;
        return true;
    };
    for (const std::size_t atOnce : {0, 1, 300}) {
        std::vector<JtBox3d> boxes;
        for (std::size_t i = 0; i < atOnce; ++i) boxes.push_back(box(1));
        Jt::BoxIndex<JtBox3d, 3> index;
        index.addAll(boxes.size(), [&](std::size_t i) { return boxes[i]; });
        for (int step = 0; step < 400; ++step) {
            const JtBox3d wanted = box(step % 3 ? 0.1 : 1);
            std::vector<std::size_t> found, expected;
            index.find(wanted, [&](std::size_t number) { found.push_back(number); });
            for (std::size_t i = 0; i < boxes.size(); ++i)
                if (overlap(boxes[i], wanted)) expected.push_back(i);
            // The index may report hits in another order, but a number reported twice still fails
            // the comparison.
            std::ranges::sort(found);
            ASSERT_EQ(found, expected);
            boxes.push_back(box(step % 2 ? 0.05 : 1));
            index.add(boxes.back());
        }
    }
}

} // namespace
