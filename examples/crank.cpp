// Turns a crank once round, writes that as a motion file, and reads it onto the same machine again.

#include <quill/quill.h>

#include <iostream>

namespace {

bool turnAndReadBack() {
    const VorEntityPtr<VorAssembly> machine = VorEntityFactory::createAssembly("machine", 1);
    VorPart* crank = VorEntityFactory::createPart("crank", 1);
    machine->setUnits(VorMILLIMETERS);
    machine->addChild(crank);

    // The path from the machine to the part that moves. One link is enough, because the crank
    // hangs directly below the machine.
    VorReference occurrence;
    VorReferenceLink* link = nullptr;
    occurrence.addLink(link);
    link->setNode(crank);

    VorMotionManager* manager = VorEntityFactory::getMotionManager();
    VorMotionGroup* group = manager->createMotionGroup(machine, VorMotionGroup::MTNEXP_ABSOLUTE);
    VorMotion* turn = group->addMotion(occurrence);
    // This gives 36 frames, at 0, 10 and so on up to 350 degrees. 360 is left out, as it would
    // repeat the first position.
    for (int degrees = 0; degrees < 360; degrees += 10) {
        VorTransform* frame = VorEntityFactory::createTransform();
        // Each frame holds the whole angle from the start, not the ten degrees since the frame
        // before.
        frame->rotate(VorTransform::VorZ, VorTransform::VorDEGREES, double(degrees));
        turn->addFrames(&frame, 1);
    }
    if (!manager->exportMotionGroup(group, "example-out", VorMotionManager::VorMotionFormat4, "turn"))
        return false;

    VorUnits units = VorUNKNOWN;
    const VorMotionGroup* read = manager->importMotionGroup(machine, "example-out/turn.lkm", units);
    VorMotion* motion = nullptr;
    VorHierarchy* moved = nullptr;
    // Each call fills the pointer that the next one needs, so the order matters and the first
    // failure ends the chain.
    if (!read || !read->getMotion(0, motion) || !motion->getOccurrencePath().getLastLinkNode(moved))
        return false;
    std::cout << moved->name() << " moves through " << motion->numFrames() << " frames\n";
    // Comparing pointers shows that the motion was tied to the crank in memory, not to a copy of
    // it.
    return moved == crank && motion->numFrames() == 36;
} // both groups go with the machine

} // namespace

int main() {
    VorEntityFactory::init();
    const bool ok = turnAndReadBack();
    VorEntityFactory::fini();
    return ok ? 0 : 1;
}
