/*
 * Keeps a chain of curves in which each start meets the end before it. addChild and fromCoreCurves
 * both go through append, which tests the joint before it stores anything. Beside the children
 * lies a list of boxes, where entry i covers curves 0 to i, so both lists must grow and shrink
 * together.
 */
#include <quill/advprim/_VorAdvPrimCurveList.h>

#include <quill/advprim/_VorAdvPrimCurve.h>
#include <quill/core/Message.h>
#include <quill/journal/Call.h>

using namespace quill;

namespace {

/// A curve whose data describe none has no box, and both its ends at 0.
struct Outline {
    JtVec2d start, end;
    JtBox3d box;

    explicit Outline(const VorAdvPrimCurve& curve) {
        const Jt::PrimCurve core = _VorAdvPrimCurve::of(curve).toCoreCurve();
        if (!core) return;
        core->getEndPoints(start, end);
        box = uvCurveBox3(*core);
    }
};

} // namespace

bool _VorAdvPrimCurveList::append(VorAdvPrimCurve& curve) {
    const Outline next(curve);
    JtBox3d box = this->box();
    // Takes in the new curve before the test, so the tolerance fits the chain as it would be with
    // it.
    box.extend(next.box);
    if (!_children.empty() &&
        !Jt::pointsCoincide(Outline(*_children.back()).end, next.start, Jt::boxTolerance(box))) {
        post(VorInfo::VorERROR, "Invalid curve : Curve is not connected head-to-tail to previous curve .",
             lineEnd);
        return false;
    }
    _children.emplace_back(&curve);
    _boxes.push_back(box);
    return true;
}

bool _VorAdvPrimCurveList::isClosedEnded() const {
    return !_children.empty() &&
           Jt::pointsCoincide(Outline(*_children.back()).end, Outline(*_children.front()).start,
                              Jt::boxTolerance(box()));
}

// On false, curves is left partly filled, with an empty one at its end.
bool _VorAdvPrimCurveList::toCoreCurves(Jt::PrimCurveList& curves) const {
    for (const VorAdvPrimCurve* child : _children)
        if (!curves.emplace_back(_VorAdvPrimCurve::of(*child).toCoreCurve())) return false;
    return true;
}

// Stops at the first failure and keeps the curves added so far.
bool _VorAdvPrimCurveList::fromCoreCurves(const Jt::PrimCurveList& curves) {
    for (const Jt::PrimCurve& core : curves) {
        const VorEntityPtr<VorAdvPrimCurve> curve = _VorAdvPrimCurve::fromCoreCurve(*core);
        if (!curve || !append(*curve)) return false;
    }
    return true;
}

int VorAdvPrimCurveList::addChild(VorAdvPrimCurve* curve) {
    Call call(this, className, "addChild");
    if (call) call.in("curve", curve);
    if (curve) return call.status(part()->append(*curve));
    post(VorInfo::VorWARN, "VorAdvPrimCurveList::addChild(VorAdvPrimCurve* curve)\n",
         "NULL curve detected.  Skipping...\n");
    return call.status(0);
}

int VorAdvPrimCurveList::getChild(VorAdvPrimCurve*& curve, int index) const {
    Call call(this, className, "getChild");
    if (call) {
        call.out("curve", curve);
        call.in("index", index);
    }
    const auto& children = part()->_children;
    // A negative index turns into a huge unsigned number and fails the same comparison.
    curve = std::size_t(index) < children.size() ? children[std::size_t(index)].get() : nullptr;
    return call.status(curve != nullptr);
}

int VorAdvPrimCurveList::truncateChildren(int index) {
    Call call(this, className, "truncateChildren");
    if (call) call.in("index", index);
    _VorAdvPrimCurveList& list = *part();
    if (std::size_t(index) >= list._children.size()) return call.status(0);
    // With index 2 of 5 curves, 0 and 1 stay, and the last box left is already the one that covers
    // just these two.
    list._children.resize(std::size_t(index));
    list._boxes.resize(std::size_t(index));
    return call.status(1);
}

int VorAdvPrimCurveList::numChildren() const {
    Call call(this, className, "numChildren");
    return call.result(int(part()->_children.size()));
}
