/*
 * Makes random edits to a car twice, once on a model that stays in memory and once on one that is
 * written and read again in each round, and compares the two as text after each round. It runs for
 * five layouts, with late loading and update on or off, 20 cases in all.
 */
#include "Describe.h"
#include "Edits.h"
#include "Road.h"

// A model that goes through files between its edits ends as its twin does, which never saw one.

namespace {

/// The file format, late loading, update
class RandomEdits : public RoadTest,
                    public testing::WithParamInterface<std::tuple<VorCADExporter::Options, bool, bool>> {};

TEST_P(RandomEdits, EndAsInAModelThatNeverSawAFile) {
    const auto [format, late, update] = GetParam();
    constexpr unsigned rounds = 4, editsEach = 8;
    importer->setLateLoadOption(late ? I::VorLATE_LOAD_ON : I::VorLATE_LOAD_OFF);
    exporter->setExportOption(update ? X::VorUPDATE : X::VorALL);
    for (unsigned seed = 10; seed <= 50; seed += 10) {
        std::vector<std::string> expected;
        {
            const auto twin = models::car();
            describe::node(*twin); // issues its ids, as an export does
            for (unsigned round = 0; round < rounds; ++round) {
                // Seeded like the edits below, so both models get the same ones: seeds 10 to 13 in
                // the first pass, 20 to 23 in the next.
                Edits(*twin, seed + round, update).make(editsEach);
                expected.push_back(describe::node(*twin));
            }
        }
        fs::remove_all(directory / "out");
        exporter->setExportOption(format == X::VorCUSTOM ? X::VorPER_PART : format); // which gives the names
        ASSERT_TRUE(write(models::car()));
        exporter->setExportOption(format);
        for (unsigned round = 0; round < rounds; ++round) {
            SCOPED_TRACE("seed " + std::to_string(seed + round));
            VorEntityPtr<VorHierarchy> model = read("out/car.jt");
            Edits(static_cast<VorAssembly&>(*model), seed + round, update).make(editsEach);
            ASSERT_TRUE(write(model));
            // The edited model is released before the file is read, so the comparison and the next
            // round rest on what was written.
            model.reset();
            ASSERT_EQ(describe::node(*read("out/car.jt")), expected[round]);
        }
    }
}

INSTANTIATE_TEST_SUITE_P(
    Ways, RandomEdits,
    testing::Combine(testing::Values(VorCADExporter::VorPER_PART, VorCADExporter::VorQX_SHATTER,
                                     VorCADExporter::VorFULL_SHATTER, VorCADExporter::VorMONOLITHIC,
                                     VorCADExporter::VorCUSTOM),
                     testing::Bool(), testing::Bool()));

} // namespace
