/*
 * Keeps the frames of a motion in one list, of which the first inUse entries count. Cutting the
 * number moves that limit and leaves the list alone; adding frames writes at the limit and drops
 * what lay behind it. Reading goes through framesInUse(), so frames beyond the limit stay hidden.
 */
#include <quill/motion/_VorMotionManager.h>

#include <quill/core/Indexed.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/journal/Call.h>

using namespace quill;

const VorReference& VorMotion::getOccurrencePath() const {
    Call call(this, className, "getOccurrencePath");
    // pathNow() lets the group update first, which may find nodes for a path that is still open.
    return call.result<const VorReference&>(impl(*this).pathNow());
}

int VorMotion::addFrames(VorTransform** sequence, int numFrames) {
    Call call(this, className, "addFrames");
    if (call) {
        call.array("sequence", numFrames, sequence);
        call.in("numFrames", numFrames);
    }
    // Tested before the sequence, so a null sequence with a count of 0 succeeds.
    if (numFrames <= 0) return call.status(1);
    if (!sequence) {
        post(VorInfo::VorWARN, "VorMotion::addFrames( ).\n", "NULL Sequence supplied.\n");
        return call.status(0);
    }
    _VorMotion& self = impl(*this);
    // Those out of use go last: the new frames may be among them.
    self.frames.insert(self.frames.begin() + std::ptrdiff_t(self.inUse), sequence, sequence + numFrames);
    self.inUse += std::size_t(numFrames);
    // With a, b, c in use out of a to e, adding x and y gives a, b, c, x, y, d, e; the cut to 5
    // then drops d and e.
    self.frames.resize(self.inUse);
    return call.status(1);
}

int VorMotion::numFrames() const {
    Call call(this, className, "numFrames");
    return call.result(int(impl(*this).inUse));
}

VorTransform* VorMotion::getFrame(int index) const {
    Call call(this, className, "getFrame");
    if (call) call.in("index", index);
    return call.result(entityAt(impl(*this).framesInUse(), index, "VorMotion::getFrame( ).\n",
                                "Supplied index is out of bounds.\n"));
}

int VorMotion::getFrames(VorEntityList*& frames) const {
    Call call(this, className, "getFrames");
    if (call) call.out("frames", frames);
    frames = handOutList(impl(*this).framesInUse());
    return call.status(1);
}

int VorMotion::setNumFrames(int numFrames) {
    Call call(this, className, "setNumFrames");
    if (call) call.in("numFrames", numFrames);
    // The number is tested as an index into all frames held: with 5 held, 0 to 4 pass and 5 is
    // refused. After a cut to 2, 4 is still accepted and brings two frames back.
    if (!hasIndex(impl(*this).frames, numFrames, "VorMotion::SetNumFrames( ).\n",
                  "Supplied number of frames is not acceptable. Unable to set.\n"))
        return call.status(0);
    impl(*this).inUse = std::size_t(numFrames);
    return call.status(1);
}
