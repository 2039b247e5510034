// A frame must cost the same, written or read, however many motions the group has, and so must a motion.
// "ratio" is the cost of a frame among 1,000 motions over that among 100, or of a motion among 20,000 over
// 2,000.
#include "SideBySide.h"

#include <quill/quill.h>

#include <filesystem>
#include <string>

namespace {

// Times the writing and reading of motion files at two sizes, ten times apart. A Machine builds an
// assembly with one moving part for each motion and writes its group to a file at once, so that
// read finds one; the file goes when the Machine does. compare gets write or read as a member
// pointer and runs it on a small and a large Machine. Machines must live between init and fini,
// since the factory provides their contents.
class Machine {
  public:
    Machine(int motions, int frames, VorMotionManager::MotionFormat format)
        : _name(std::to_string(motions)), _format(format) {
        for (int m = 0; m < motions; ++m) {
            VorPart* part = VorEntityFactory::createPart("link", 1);
            _root->addChild(part);
            VorReference path;
            VorReferenceLink* link = nullptr;
            // addLink sets link to the new entry of the path; one is enough, as the part hangs
            // directly below the root.
            path.addLink(link);
            link->setNode(part);
            VorMotion* motion = _group->addMotion(path);
            for (int f = 0; f < frames; ++f) {
                VorTransform* frame = VorEntityFactory::createTransform();
                frame->translate(0.1 * f, 0.1 * m, 0.0);
                motion->addFrames(&frame, 1);
            }
        }
        write();
    }
    ~Machine() { std::filesystem::remove(file()); }

    int write() { return _manager.exportMotionGroup(_group, directory().c_str(), _format, _name.c_str()); }
    int read() {
        // Destroying the group within the timed call keeps the imports of earlier rounds from
        // piling up on the root.
        VorUnits units;
        return _manager.destroy(_manager.importMotionGroup(_root, file().c_str(), units));
    }

  private:
    static std::filesystem::path directory() { return std::filesystem::temp_directory_path(); }
    std::filesystem::path file() const { return directory() / (_name + ".lkm"); }

    // Also the name of the file, so the two machines of a comparison, which exist together, don't
    // overwrite each other's.
    const std::string _name;
    const VorMotionManager::MotionFormat _format;
    // Members are initialised in this order, and _group needs both the manager and the root.
    VorMotionManager& _manager = *VorEntityFactory::getMotionManager();
    const VorEntityPtr<VorAssembly> _root = VorEntityFactory::createAssembly("machine", 1);
    VorMotionGroup* const _group = _manager.createMotionGroup(_root, VorMotionGroup::MTNEXP_ABSOLUTE);
};

void compare(benchmark::State& state, int (Machine::*work)(), int motions, int frames) {
    VorEntityFactory::init();
    {
        // The argument is one above the value of the enum, so 2 to 4 select the values 1 to 3. The
        // enclosing block releases both machines before fini.
        const auto format = VorMotionManager::MotionFormat(state.range(0) - 1);
        Machine few(motions, frames, format), many(10 * motions, frames, format);
        const SideBySide times(state, [&] { return (few.*work)(); }, [&] { return (many.*work)(); });
        // The large machine has ten times the work, so 1 means an equal cost for each motion: 5 ms
        // and 60 ms give 1.2.
        state.counters["ratio"] = times.second() / (10 * times.first());
    }
    VorEntityFactory::fini();
}

void eachFormat(benchmark::internal::Benchmark* b) {
    b->ArgName("format")->DenseRange(2, 4)->Iterations(3)->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(compare, writeFrames, &Machine::write, 100, 1000)->Apply(eachFormat);
BENCHMARK_CAPTURE(compare, readFrames, &Machine::read, 100, 1000)->Apply(eachFormat);
BENCHMARK_CAPTURE(compare, writeMotions, &Machine::write, 2000, 1)->Apply(eachFormat);
BENCHMARK_CAPTURE(compare, readMotions, &Machine::read, 2000, 1)->Apply(eachFormat);

} // namespace

BENCHMARK_MAIN();
