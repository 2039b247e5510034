/*
 * Compares exports made on one thread with those made on as many as there are processors, and
 * counts the threads that meshing starts. Each run builds its own model of sixteen parts, writes
 * it to a folder of its own and gathers files, faults and warnings in a Result; the three Results
 * have to be equal. The second test writes nothing: it tessellates one large B-rep and looks at
 * the thread list of the process, which ties it to Linux.
 */
#include "Road.h"
#include "bodies/Roads.h"
#include "content/Brep.h"
#include "content/XT.h"

#include <quill/tarn/base/Platform.h>
#include <quill/tarn/base/threads/Parallel.h>

#include <thread>

// The meshes of many parts are made together, ahead of their time. Nobody may see that.

namespace {

// WithKernel stands first among the bases, so it is there before RoadTest and goes after it.
class SideBySide : WithKernel, public RoadTest {
  protected:
    struct Result {
        bool operator==(const Result&) const = default;
        Files files;
        std::string faults, warnings;
    };

    // Parts i and i + 8 take the same case, so each kind occurs twice. The order of the cases
    // matters, as case 4 uses what case 3 left in last: parts 3 and 4 have one B-rep together,
    // parts 11 and 12 another.
    static VorEntityPtr<VorAssembly> model() {
        VorEntityPtr<VorAssembly> top = VorEntityFactory::createAssembly("top", 1);
        VorEntityPtr<VorBrep> last;
        xt::F::setUnits(VorMILLIMETERS, xt::Checked());
        // Made once for the whole model, so parts 5 and 13 get the same body.
        const auto freeForm = drawn::asXT(drawn::randomBody(drawn::kinds[8], 1), false);
        for (int i = 0; i < 16; ++i) {
            const VorEntityPtr<VorPart> part =
                VorEntityFactory::createPart(("part" + std::to_string(i)).c_str(), 2 + i);
            const content::DrilledBlock block({}, 1 + 0.1 * i);
            part->setUnits(VorMILLIMETERS);
            switch (i % 8) {
            case 0: // looks and wires
                content::addBrep(*part);
                break;
            case 1:
                content::addXT(*part);
                break;
            case 2: // a face that has nothing to show
                block.shell->addChild(VorEntityFactory::createFace(900 + i));
                part->setBrep(block.brep().get());
                break;
            case 3: // a wire without a curve
                last = block.brep();
                last->addChild(VorEntityFactory::createWire(1));
                part->setBrep(last.get());
                break;
            case 4: // one B-rep for two parts
                part->setBrep(last.get());
                break;
            case 5: // bodies that share their surfaces
                part->addBody(freeForm, xt::Checked());
                break;
            case 6: // so many faces that each step of the way takes all threads
                last = block.brep();
                // Adds 79 regions, each 5 further along than the one before.
                for (int b = 1; b < 80; ++b)
                    last->addChild(content::DrilledBlock({5. * b, 0, 0}).region.get());
                part->setBrep(last.get());
                break;
            default:
                last = block.brep();
                if (i % 8 == 7) last->texCoordGenerationON();
                part->setBrep(last.get());
            }
            top->addChild(part);
        }
        return top;
    }
    Result written(const std::string& below, int threads) {
        VorEnvironment::setOption(VorEnvironment::VorMAX_TASK_THREADS, threads);
        const Messages warnings;
        // The model is new each time, so that no run finds anything an earlier one has left on its
        // entities.
        EXPECT_TRUE(write(model(), below));
        return {files(below), messages, warnings.text()};
    }
};

TEST_F(SideBySide, MakesTheSameFilesAndMessagesAsOneAfterTheOther) {
    exporter->setExportOption(X::VorPER_PART);
    const int processors = Jt::Platform::instance()->nProc();
    const Result one = written("one", 1), all = written("all", processors);
    // From here on the exporter has a callback, too. It only tells it to go on, so the third
    // Result must still be the same.
    exporter->setPartExportPostCallback(
        [](VorCADExporter*, VorPart*, int, int) { return X::VorRESPONSE_CONTINUE; });
    const Result alone = written("alone", processors);
    EXPECT_EQ(all.warnings, one.warnings);
    EXPECT_EQ(alone.warnings, one.warnings);
    EXPECT_EQ(alone.faults, one.faults);
    // The model has to cause faults, or equal messages would prove nothing.
    EXPECT_NE(one.faults, "");
    EXPECT_TRUE(all == one);
    EXPECT_TRUE(alone == one);
}

TEST_F(SideBySide, MeshesOnAsManyThreadsAsTheHostAllows) {
    const VorEntityPtr<VorBrep> brep = VorEntityFactory::createBrep();
    for (int i = 0; i < 150; ++i) brep->addChild(content::DrilledBlock({5. * i, 0, 0}).region.get());
    const VorEntityPtr<VorTessParams> params =
        VorEntityFactory::createTessParams(0.3f, 0.001f, 0, 0, 0, 0, 0, 0, "");
    // Linux has one entry per thread here, so the distance to the end is their number.
    const auto threads = [] { return std::distance(fs::directory_iterator("/proc/self/task"), {}); };
    std::thread([] {}).join(); // what looks for races has a thread of its own from the first one on
    for (int most = 1; most <= std::min(3, Jt::Platform::instance()->nProc()); ++most) {
        VorEnvironment::setOption(VorEnvironment::VorULP_TESS_N_THREADS, most);
        // Ends the threads of the round before, so that the count below starts without them.
        Jt::stopParallel();
        const auto before = threads();
        VorEntityList* shapes = nullptr;
        EXPECT_TRUE(brep->tessellate(params, shapes));
        const VorEntityPtr<VorEntityList> kept = shapes;
        // The calling thread does its share: 3 allowed threads make 2 new ones, and 1 makes none.
        // They are still there when the call has returned.
        EXPECT_EQ(threads(), before + most - 1);
    }
}

} // namespace
