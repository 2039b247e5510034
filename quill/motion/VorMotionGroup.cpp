#include <quill/motion/_VorMotionManager.h>

#include <quill/core/Creating.h>
#include <quill/core/Indexed.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/references/_VorReference.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>

using namespace quill;

namespace {

VorMotion* motionOn(const _VorMotionGroup& group, const VorReference& path) {
    for (const auto& motion : group.motions)
        if (motion->path == path) return motion.get();
    return nullptr;
}

} // namespace

VorHierarchy* quill::lastNodeOf(const VorReference& path) {
    const _VorReference* links = path.impl();
    return links && links->numLinks() ? links->link(links->numLinks() - 1).node() : nullptr;
}

_VorMotionGroup::_VorMotionGroup(VorUnitHierarchy* context, MatrixType matrixType)
    : _VorObservingEntity(structure), context(context), matrixType(matrixType) {
    if (context) _VorHierarchy::cast(context)->attach(this);
}

_VorMotionGroup::~_VorMotionGroup() {
    if (context) _VorHierarchy::cast(context)->detach(this);
}

void _VorMotionGroup::notify(VorEntity* subject, int event) {
    if (subject != context || event != destroyed) return;
    _VorMotionManager& manager = *_VorMotionManager::instance();
    if (manager.legacyGroup.get() == this)
        manager.legacyGroup.reset();
    else
        removeAt(manager.groups, indexOf(manager.groups, this), 1);
}

_VorMotion* _VorMotionGroup::findMotionForNode(const VorHierarchy* node) const {
    for (const auto& motion : motions)
        if (lastNodeOf(motion->path) == node) return motion.get();
    return nullptr;
}

VorUnitHierarchy* VorMotionGroup::getContext() const {
    return Call(this, className, "getContext").result(impl(*this).context);
}

VorMotionGroup::MatrixType VorMotionGroup::getMatrixType() const {
    return Call(this, className, "getMatrixType").result(impl(*this).matrixType);
}

VorMotion* VorMotionGroup::addMotion(const VorReference& occurrencePath) {
    Call call(this, className, "addMotion");
    if (call) call.in("occurrencePath", occurrencePath);
    const char* const heading = "VorMotionGroup::addMotion( ).\n";
    if (occurrencePath.numLinks() < 1)
        return refused<VorMotion>(call, VorInfo::VorWARN, heading, "Atleast one link must be supplied.\n");
    if (motionOn(impl(*this), occurrencePath))
        return refused<VorMotion>(
            call, VorInfo::VorWARN, heading,
            "TargetedNode already has a VorMotionGroup path within this VorMotionGroup.\n");
    auto& motions = impl(*this).motions;
    return created<VorMotion>(call, motions.emplace_back(std::make_unique<_VorMotion>(occurrencePath)).get());
}

int VorMotionGroup::destroy(VorMotion* motion) {
    Call call(this, className, "destroy");
    if (call) call.in("motion", motion);
    auto& motions = impl(*this).motions;
    return call.status(
        removeAt(motions, indexOf(motions, motion), 1, "VorMotionGroup::destroy( ).\n",
                 motion ? "Motion is not a part of this group.\n" : "Unable to destroy NULL pointer.\n"));
}

int VorMotionGroup::numMotions() const {
    return Call(this, className, "numMotions").result(countOf(impl(*this).motions));
}

int VorMotionGroup::getMotion(int index, VorMotion*& motion) const {
    Call call(this, className, "getMotion");
    if (call) {
        call.in("index", index);
        call.out("motion", motion);
    }
    motion = entityAt(impl(*this).motions, index, "VorMotionGroup::getMotion( ).\n",
                      "Supplied index out of bounds.\n");
    return call.status(motion != nullptr);
}

int VorMotionGroup::getMotion(const VorReference& occurrencePath, VorMotion*& motion) const {
    Call call(this, className, "getMotion");
    if (call) {
        call.in("occurrencePath", occurrencePath);
        call.out("motion", motion);
    }
    motion = motionOn(impl(*this), occurrencePath);
    return call.status(motion != nullptr);
}

int VorMotionGroup::getMotions(VorEntityList*& motions) const {
    Call call(this, className, "getMotions");
    if (call) call.out("motions", motions);
    motions = handOutList(impl(*this).motions);
    return call.status(1);
}
