#include <quill/motion/_VorMotionManager.h>

#include <quill/core/Creating.h>
#include <quill/core/Indexed.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/references/_VorReference.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <algorithm>
#include <utility>

using namespace quill;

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

_VorMotion* _VorMotionGroup::add(const VorReference& path) {
    updateIndex();
    _VorMotion& motion = *motions.emplace_back(std::make_unique<_VorMotion>(path));
    index(motion);
    return &motion;
}

bool _VorMotionGroup::remove(const VorMotion* motion) {
    const int at = indexOf(motions, motion);
    if (at < 0) return false;
    const auto [first, last] = _byWay.equal_range(wayOf(motions[at]->path));
    const auto entry = std::find_if(first, last, [&](const auto& e) { return e.second == motion; });
    if (entry != last) _byWay.erase(entry);
    std::erase(_wayless, motion);
    return removeAt(motions, at, 1);
}

_VorMotion* _VorMotionGroup::find(const VorReference& path) const {
    const auto fits = [&](const auto& motion) { return motion->path == path; };
    const auto firstOf = [&](const auto& list) -> _VorMotion* {
        const auto found = std::ranges::find_if(list, fits);
        return found == list.end() ? nullptr : &**found;
    };
    const Way way = wayOf(path);
    if (way.empty()) return firstOf(motions);
    updateIndex();
    const auto found = _byWay.find(way);
    return found == _byWay.end() ? firstOf(_wayless) : found->second;
}

_VorMotion* _VorMotionGroup::findMotionForNode(const VorHierarchy* node) const {
    updateIndex();
    if (const auto found = _byWay.lower_bound({node}); found != _byWay.end() && found->first[0] == node)
        return found->second;
    for (_VorMotion* motion : _wayless)
        if (lastNodeOf(motion->path) == node) return motion;
    return nullptr;
}

_VorMotionGroup::Way _VorMotionGroup::wayOf(const VorReference& path) {
    Way way;
    for (int i = path.impl() ? path.impl()->numLinks() : 0; i-- > 0;)
        if (const VorHierarchy* node = path.impl()->link(i).node())
            way.push_back(node);
        else
            return {};
    return way;
}

void _VorMotionGroup::index(_VorMotion& motion) const {
    if (Way way = wayOf(motion.path); way.empty())
        _wayless.push_back(&motion);
    else
        _byWay.emplace(std::move(way), &motion);
}

void _VorMotionGroup::updateIndex() const {
    if (_numLosses == _VorReferenceLink::numLosses) return;
    _numLosses = _VorReferenceLink::numLosses;
    _byWay.clear();
    _wayless.clear();
    for (const auto& motion : motions) index(*motion);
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
    if (impl(*this).find(occurrencePath))
        return refused<VorMotion>(
            call, VorInfo::VorWARN, heading,
            "TargetedNode already has a VorMotionGroup path within this VorMotionGroup.\n");
    return created<VorMotion>(call, impl(*this).add(occurrencePath));
}

int VorMotionGroup::destroy(VorMotion* motion) {
    Call call(this, className, "destroy");
    if (call) call.in("motion", motion);
    if (impl(*this).remove(motion)) return call.status(1);
    post(VorInfo::VorWARN, "VorMotionGroup::destroy( ).\n",
         motion ? "Motion is not a part of this group.\n" : "Unable to destroy NULL pointer.\n");
    return call.status(0);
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
    motion = impl(*this).find(occurrencePath);
    return call.status(motion != nullptr);
}

int VorMotionGroup::getMotions(VorEntityList*& motions) const {
    Call call(this, className, "getMotions");
    if (call) call.out("motions", motions);
    motions = handOutList(impl(*this).motions);
    return call.status(1);
}
