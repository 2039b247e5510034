// Writes the motion files that fuzzing starts from: one of each format and matrix type.
#include <roads/Models.h>
#include <roads/content/Motion.h>

#include <cstdio>

int main(int argc, char** argv) {
    if (argc != 2) return std::puts("usage: fuzz_motion_seeds FOLDER"), 1;
    VorEntityFactory::init();
    bool written = true;
    for (int seed = 0; seed < 8; ++seed) {
        const auto car = models::car();
        written &= VorEntityFactory::getMotionManager()->exportMotionGroup(
                       content::addMotions(*car, VorMotionGroup::MatrixType(seed / 4)), argv[1],
                       VorMotionManager::MotionFormat(seed % 4), std::to_string(seed).c_str()) == 1;
    }
    VorEntityFactory::fini();
    return !written;
}
