/*
 * Forwards the frame operations of a node to a motion that is looked up by node on each call, so
 * nothing is stored in the node itself here. addFrames makes the group and the motion when they
 * are missing. The other methods make neither and work on what they find.
 */
#include <quill/core/Indexed.h>
#include <quill/journal/Call.h>
#include <quill/motion/_VorMotionManager.h>

using namespace quill;

// The frames of a node are those of its motion in the manager's legacy group.

namespace {

_VorMotion* motionOf(const VorHierarchy& node) {
    const _VorMotionManager* manager = _VorMotionManager::instance();
    return manager && manager->legacyGroup ? manager->legacyGroup->findMotionForNode(&node) : nullptr;
}

VorMotion* addMotionOf(VorHierarchy& node) {
    _VorMotionManager* manager = _VorMotionManager::instance();
    if (!manager) return nullptr;
    if (!manager->legacyGroup) manager->createGroup(nullptr, VorMotionGroup::MTNEXP_ABSOLUTE, true);
    // Motions that no longer end at a node go first. This must precede add(), which would
    // otherwise search and extend a list that still holds them.
    manager->legacyGroup->dropLost();
    _VorReference path;
    setNodes(path, {&node});
    return manager->legacyGroup->add(path);
}

} // namespace

int VorHierarchy::addFrames(VorTransform** sequence, int size) {
    Call call(this, className, "addFrames");
    if (call) {
        call.array("sequence", size, sequence);
        call.in("size", size);
    }
    if (!sequence || size < 1) return call.status(1); // a node that doesn't move
    VorMotion* motion = motionOf(*this);
    // An inherited motion was given for another node. When add() finds it for this path, it
    // empties it and hands it back, so the new frames don't follow those of the other node.
    if (!motion || impl(*motion).isInherited()) motion = addMotionOf(*this);
    if (motion) return call.status(motion->addFrames(sequence, size));
    post(VorInfo::VorWARN, "VorHierarchy::addFrames( ).\n", "Unable to addMotionFrames( ).\n");
    return call.status(0);
}

int VorHierarchy::numFrames() const {
    Call call(this, className, "numFrames");
    const VorMotion* motion = motionOf(*this);
    return call.result(motion ? motion->numFrames() : 0);
}

int VorHierarchy::getFrame(int index, VorTransform*& aFrame) const {
    Call call(this, className, "getFrame");
    if (call) {
        call.in("index", index);
        call.out("aFrame", aFrame);
    }
    const char* const heading = "VorHierarchy::getFrame( ).\n";
    const _VorMotion* motion = motionOf(*this);
    if (!motion) post(VorInfo::VorWARN, heading, "Node has no frames.\n");
    // Without a motion the index isn't checked, so one of the two warnings is posted, not both.
    const bool found =
        motion && hasIndex(motion->framesInUse(), index, heading, "Supplied index out of bounds.\n");
    aFrame = found ? motion->getFrame(index) : nullptr;
    return call.status(found);
}

int VorHierarchy::setNumFrames(int numFrames) {
    Call call(this, className, "setNumFrames");
    if (call) call.in("numFrames", numFrames);
    // Frames can be cut here but not brought back: with 5 in use, 3 is passed on, while 5 or 6 is
    // refused.
    if (VorMotion* motion = motionOf(*this); motion && numFrames < motion->numFrames())
        return call.status(motion->setNumFrames(numFrames));
    post(VorInfo::VorWARN, "VorHierarchy::setNumFrames( ).\n", "Unable to set number of frames.\n");
    return call.status(0);
}

int VorHierarchy::resetMotionList() {
    Call call(this, className, "resetMotionList");
    // The whole motion goes, not just its frames. A node without one counts as reset too.
    if (VorMotion* motion = motionOf(*this)) _VorMotionManager::instance()->legacyGroup->destroy(motion);
    return call.status(1);
}
