#include <quill/motion/_VorMotionManager.h>

#include <quill/core/Creating.h>
#include <quill/core/Indexed.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/references/CadIds.h>
#include <quill/hierarchy/references/NodeIndex.h>
#include <quill/hierarchy/references/NodeWay.h>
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
    if (subject != context) return;
    if (event == contentRead) return followFromContext();
    if (event != destroyed) return;
    _VorMotionManager& manager = *_VorMotionManager::instance();
    if (manager.legacyGroup.get() == this)
        manager.legacyGroup.reset();
    else
        removeAt(manager.groups, indexOf(manager.groups, this), 1);
}

_VorMotion::Way::Way(const _VorReference& path) {
    for (int i = path.numLinks(); i-- > 0;) {
        const _VorReferenceLink& link = path.link(i);
        nodes.push_back(link.node());
        if (!link.node()) names.append(link.referenceId(VorHierarchy::VorITEM_REFID_NAME)).append(" ");
    }
}

_VorMotion::Way _VorMotion::Way::ofMoved(const NodeWay& known) {
    Way way(known);
    way.isMoved = true;
    return way;
}

// A part that is taken out and put back may have thousands of places, each with a motion.
_VorMotion::Way _VorMotion::wayOf(const VorReference& path) const {
    const _VorReference& links = *path.impl();
    VorHierarchy* const last = lastNodeOf(path);
    if (!_isMoved || !last || !parentOf(last)) return Way(links);
    const bool isBack = links.link(0).context() == _group.context->allocIndex() && !quill::isMoved(links);
    return Way::ofMoved(isBack ? wayFrom(*_group.context, links) : NodeWay{last});
}

_VorMotion::_VorMotion(_VorMotionGroup& group, const _VorReference& occurrencePath) : _group(group) {
    *path._ensureImpl() = occurrencePath;
    path._ensureImpl()->setKeeper(this);
    _entry = enter(path);
    follow();
}

_VorMotion::Index::iterator _VorMotion::enter(VorReference& path) {
    return _group._byWay.emplace(std::pair(wayOf(path), allocIndex()), Leading{this, &path});
}

void _VorMotion::leaveIndex() { _group._byWay.erase(_entry); }

const VorReference& _VorMotion::pathNow() const {
    _group.updateIndex();
    return path;
}

void _VorMotion::nodeChanged() {
    if (!std::exchange(_isMisplaced, true)) _group._misplaced.push_back(this);
}

bool _VorMotion::forgetInherited() {
    if (!std::exchange(isInherited, false)) return false;
    _group._moved.clear(); // it is surer now
    frames.clear();
    inUse = 0;
    return true;
}

void _VorMotion::nodeLeft() {
    _isMoved = _group.context != nullptr;
    nodeChanged();
}

// A path that came as text is bound to the nodes that it leads to now, and follows them from then on.
_VorReference _VorMotionGroup::located(const VorReference& path) const {
    if (!path.impl()) return {};
    _VorReference found = *path.impl();
    if (context && !_VorMotion::Way(found).isKnown()) found.resolve(context, nullptr);
    return beginningHere(found);
}

_VorReference _VorMotionGroup::beginningHere(_VorReference path) const {
    const VorHierarchy* first = path.numLinks() ? path.link(0).node() : nullptr;
    if (first && (first == context || _VorHierarchy::cast(first)->parentNode() == context))
        path.link(0).setContext(context);
    return path;
}

_VorMotion* _VorMotionGroup::add(const VorReference& path) { return add(located(path)); }

_VorMotion* _VorMotionGroup::add(const _VorReference& path) {
    const auto refuse = [](const char* why) {
        post(VorInfo::VorWARN, "VorMotionGroup::addMotion( ).\n", why);
        return nullptr;
    };
    if (path.numLinks() < 1) return refuse("Atleast one link must be supplied.\n");
    const _VorReference way = beginningHere(path);
    if (const Leading known = find(way); known.motion)
        return known.motion->forgetInherited()
                   ? known.motion
                   : refuse("TargetedNode already has a VorMotionGroup path within this VorMotionGroup.\n");
    motions.push_back(std::make_unique<_VorMotion>(*this, way));
    return motions.back().get();
}

bool _VorMotionGroup::remove(const VorMotion* motion) {
    const int place = indexOf(motions, motion);
    if (place < 0) return false;
    updateIndex();
    _VorMotion& gone = *entityAt(motions, place);
    forgetMoved({&gone, &gone.path});
    gone.leaveIndex();
    return removeAt(motions, place, 1);
}

_VorMotion* _VorMotionGroup::find(const VorReference& path) const { return find(located(path)).motion; }

bool quill::knowsItsNodes(const _VorReference& path) {
    for (int i = 0; i < path.numLinks(); ++i)
        if (!path.link(i).node()) return false;
    return true;
}

Claim quill::claimOf(const _VorReference& path, bool isInherited) {
    _VorReference now;
    return isInherited                                    ? Claim::inherited
           : knowsItsNodes(path) && !findMoved(path, now) ? Claim::itsOwn
                                                          : Claim::moved;
}

/// The one that is meant, from there on
template <class In, class Meant>
_VorMotion::Leading _VorMotionGroup::choose(_VorMotion::Index::const_iterator at, In&& isIn,
                                            Meant&& isMeant) const {
    Leading found;
    for (; at != _byWay.end() && isIn(at->first.first); ++at)
        if (isMeant(*at->second.path->impl()) && at->second.precedes(found)) found = at->second;
    return found;
}

template <class Meant>
_VorMotion::Leading _VorMotionGroup::choose(const _VorMotion::Way& way, Meant&& isMeant) const {
    return choose(
        _byWay.lower_bound({way, 0}), [&](const _VorMotion::Way& at) { return !(way < at); }, isMeant);
}

_VorMotion::Leading _VorMotionGroup::find(const _VorReference& located) const {
    updateIndex();
    const auto isSame = [&](const _VorReference& path) { return path == located; };
    const _VorMotion::Way way(located);
    Leading found = choose(way, isSame);
    if (!found.motion) found = findByOccurrence(located);
    if (found.motion || !way.isKnown()) return found;
    // One may have been waiting for nodes that go by these names.
    _VorMotion::Way open;
    open.nodes.assign(way.nodes.size(), nullptr);
    for (int i = located.numLinks(); i-- > 0;)
        open.names.append(located.link(i).referenceId(VorHierarchy::VorITEM_REFID_NAME)).append(" ");
    found = choose(open, isSame);
    return found.motion && isOpen(*found.path->impl()) ? found : Leading();
}

// The path of a motion may have become another one since the host gave it.
_VorMotion::Leading _VorMotionGroup::findByOccurrence(const _VorReference& located) const {
    VorHierarchy* const last = located.numLinks() ? located.link(located.numLinks() - 1).node() : nullptr;
    if (!context || !last) return {};
    const NodeWay way = wayFrom(*context, located);
    const Leading known = choose(_VorMotion::Way(way), [](const _VorReference&) { return true; });
    if (known.motion && known.motion->isFromFile) return known;
    const Leading moved = findMoved(located, way);
    const Leading back = choose(_VorMotion::Way::ofMoved(way), [](const _VorReference&) { return true; });
    return back.motion && back.precedes(moved) ? back : moved;
}

/// Whether no node has moved since
bool _VorMotionGroup::isMovedKnown() const { return _movedAsOf == _VorHierarchy::numChanges - numRenamings; }

std::vector<_VorMotion::Way> _VorMotionGroup::waysOfMoved(const _VorReference& path) const {
    std::vector<_VorMotion::Way> ways{_VorMotion::Way(path)};
    if (const NodeWay way = wayFrom(*context, path); !way.empty())
        ways.push_back(_VorMotion::Way::ofMoved(way));
    return ways;
}

/// Where the path leads nowhere in the context, only one with the same path is meant.
_VorMotion::Leading _VorMotionGroup::findMoved(const _VorReference& located, const NodeWay& way) const {
    VorHierarchy* const node = located.link(located.numLinks() - 1).node();
    const _VorMotion::Way last = _VorMotion::Way::ofMoved({node});
    const auto isThere = [&](auto at) { return at != _byWay.end() && !(last < at->first.first); };
    auto at = _byWay.lower_bound({last, 0});
    if (!isThere(at)) return {};
    if (!isMovedKnown()) _moved.clear();
    _movedAsOf = _VorHierarchy::numChanges - numRenamings;
    const auto [known, isNew] = _moved.try_emplace(node);
    for (; isNew && isThere(at); ++at)
        for (const _VorMotion::Way& each : waysOfMoved(*at->second.path->impl()))
            known->second[each].emplace(at->second.rank(), at->second);
    const auto found =
        known->second.find(way.empty() ? _VorMotion::Way(located) : _VorMotion::Way::ofMoved(way));
    if (found == known->second.end()) return {};
    const auto first = std::ranges::find_if(found->second, [&](const auto& each) {
        return !way.empty() || *each.second.path->impl() == located;
    });
    return first == found->second.end() ? Leading() : first->second;
}

void _VorMotionGroup::forgetMoved(const Leading& leading) const {
    const auto moved = _moved.find(lastNodeOf(*leading.path));
    if (moved == _moved.end() || !isMovedKnown()) return;
    for (const _VorMotion::Way& way : waysOfMoved(*leading.path->impl()))
        if (const auto known = moved->second.find(way); known != moved->second.end())
            known->second.erase(leading.rank());
}

_VorMotion::Leading _VorMotionGroup::findEndingAt(const VorHierarchy* node) const {
    updateIndex();
    if (!node) return {};
    _VorMotion::Way lowest;
    lowest.nodes = {node};
    return choose(
        _byWay.lower_bound({lowest, 0}), [&](const _VorMotion::Way& at) { return at.nodes[0] == node; },
        [](const _VorReference&) { return true; });
}

_VorMotion* _VorMotionGroup::findMotionForNode(const VorHierarchy* node) const {
    return findEndingAt(node).motion;
}

_VorMotion* _VorMotionGroup::findToAddFrames(const VorHierarchy& node) const {
    const Leading found = findEndingAt(&node);
    if (found.motion) found.motion->forgetInherited();
    return found.motion;
}

// A path need not name the context.
void _VorMotionGroup::followFromContext() {
    updateIndex();
    std::vector<VorReference*> open;
    _VorMotion::Way lowest;
    lowest.nodes = {nullptr};
    for (auto at = _byWay.lower_bound({lowest, 0}); at != _byWay.end() && !at->first.first.nodes[0]; ++at)
        if (const auto& nodes = at->first.first.nodes;
            std::ranges::count(nodes, nullptr) == std::ssize(nodes))
            open.push_back(at->second.path);
    for (VorReference* path : open) follow(*path->_ensureImpl());
}

void _VorMotionGroup::follow(_VorReference& path) const {
    if (!resolveFromContext(path, *context)) resolveWhole(path, *context);
}

/// Whether it knows the nodes up to that one, and no further.
static bool endsSoFarAt(const VorHierarchy& node, const _VorReference& path) {
    int last = path.numLinks() - 1;
    while (last > 0 && !path.link(last).node()) --last;
    return last + 1 < path.numLinks() && path.link(last).node() == &node;
}

void _VorMotion::contentRead(const VorHierarchy& node) {
    if (!_group.context) return;
    _group.updateIndex();
    if (endsSoFarAt(node, *path.impl())) _group.follow(*path._ensureImpl());
}

void _VorMotion::follow() {
    const VorHierarchy* const node = lastNodeOf(path);
    if (!node) return;
    const long before = std::exchange(_lastNode, _VorReferenceLink::numberOf(node));
    isInherited |= before != _VorReferenceLink::noNode && before != _lastNode; // another one has its place
}

void _VorMotionGroup::updateIndex() const {
    if (!_misplaced.empty()) _moved.clear();
    for (_VorMotion* motion : _misplaced) {
        motion->leaveIndex();
        motion->follow();
        motion->_entry = motion->enter(motion->path);
        motion->_isMisplaced = false;
    }
    _misplaced.clear();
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
