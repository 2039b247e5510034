/*
 * Keeps the motions of a group and finds them by path or by node. An index, _byNode, sorts the
 * motions by the last node of their paths; it is rebuilt lazily by update(), which lookups call
 * first. add() and remove() change the list and the index together. A group with a context
 * observes it and removes itself from the manager when the context is destroyed.
 */
#include <quill/motion/_VorMotionManager.h>

#include <quill/core/Creating.h>
#include <quill/core/Indexed.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <algorithm>

using namespace quill;

VorHierarchy* quill::lastNodeOf(const _VorReference& path) {
    return path.numLinks() ? path.link(path.numLinks() - 1).node() : nullptr;
}

// Remembers the number of the node that the path ends at now, which isInherited() later compares
// with the end of the path at that time.
_VorMotion::_VorMotion(_VorMotionGroup& group, const _VorReference& occurrencePath)
    : _group(group), _givenFor(_VorReferenceLink::numberOf(lastNodeOf(occurrencePath))) {
    *path._ensureImpl() = occurrencePath;
    path._ensureImpl()->setKeeper(this);
}

// Just marks the index; the next update() rebuilds it, so several changes in a row cost one
// rebuild.
void _VorMotion::nodeChanged() { _group._isOutdated = true; }

// True once the path ends at another node than the one the frames were given for: given for number
// 7 and now ending at 9, the motion is inherited.
bool _VorMotion::isInherited() const {
    return _givenFor != _VorReferenceLink::numberOf(lastNodeOf(*path.impl()));
}

const VorReference& _VorMotion::pathNow() const {
    _group.update();
    return path;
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
    // Either branch deletes this group, so no member may be used afterwards. The destructor then
    // detaches from the context while that is still sending its event.
    if (manager.legacyGroup.get() == this)
        manager.legacyGroup.reset();
    else
        removeAt(manager.groups, indexOf(manager.groups, this), 1);
}

_VorReference _VorMotionGroup::located(const VorReference& path) const {
    _VorReference found = path.impl() ? *path.impl() : _VorReference();
    // Works on a copy, so the caller's path stays open even when its nodes are found here.
    if (context && isOpen(found)) quill::find(found, *context, Reach::below);
    return found;
}

NodeWay _VorMotionGroup::wayTo(const _VorReference& path) const {
    VorHierarchy* const last = lastNodeOf(path);
    // Without a context the last node alone is the way, so all paths that end at one node count as
    // the same. An empty way means that no node was found.
    return !last ? NodeWay() : context ? wayFrom(*context, path) : NodeWay{last};
}

void _VorMotionGroup::update() const {
    // Changes of the structure matter just while some path is open, as they may bring the node it
    // looks for. With _asOf at 12 and numChanges at 15, an open path causes a rebuild; without one
    // the index stays.
    if (!_isOutdated && !(_hasOpen && _asOf != _VorHierarchy::numChanges)) return;
    _byNode.clear();
    _hasOpen = false;
    for (const auto& motion : motions) {
        _VorReference& path = *motion->path._ensureImpl();
        const bool isFound = context && isOpen(path) && quill::find(path, *context);
        // A motion added before its node could be found takes the first node found as its own.
        // Otherwise it would count as inherited, and add() would empty it.
        if (isFound && motion->_givenFor == _VorReferenceLink::noNode)
            motion->_givenFor = _VorReferenceLink::numberOf(lastNodeOf(path));
        _hasOpen |= isOpen(path);
        // Paths without a last node gather under the null key, where dropLost() looks for them.
        _byNode[lastNodeOf(path)].push_back(motion.get());
    }
    // Cleared after the loop, so that a nodeChanged() during the search doesn't leave the fresh
    // index marked as outdated.
    _isOutdated = false;
    _asOf = _VorHierarchy::numChanges;
}

_VorMotion* _VorMotionGroup::add(const _VorReference& path) {
    const auto refuse = [](const char* why) {
        post(VorInfo::VorWARN, "VorMotionGroup::addMotion( ).\n", why);
        return nullptr;
    };
    if (path.numLinks() < 1) return refuse("Atleast one link must be supplied.\n");
    // find() also updates the index, which the direct insertion further down relies on.
    if (_VorMotion* const known = find(path)) {
        if (!known->isInherited())
            return refuse("TargetedNode already has a VorMotionGroup path within this VorMotionGroup.\n");
        // The inherited motion is taken over for the node it ends at now. It keeps its place in
        // the list and the index but loses its frames.
        known->_givenFor = _VorReferenceLink::numberOf(lastNodeOf(path));
        known->frames.clear();
        known->inUse = 0;
        return known;
    }
    _VorMotion* const added = motions.push_back(std::make_unique<_VorMotion>(*this, path)).get();
    _hasOpen |= isOpen(path);
    _byNode[lastNodeOf(path)].push_back(added);
    return added;
}

bool _VorMotionGroup::remove(const VorMotion* motion) {
    const int place = indexOf(motions, motion);
    if (place < 0) return false;
    // The index must be current before the erase: under an old key the pointer would stay behind
    // and outlive the motion that removeAt() deletes.
    update();
    std::erase(_byNode[lastNodeOf(*motions[std::size_t(place)]->path.impl())], motion);
    return removeAt(motions, place, 1);
}

void _VorMotionGroup::dropLost() {
    update();
    // With a context such motions stay, since update() may still find their nodes. The list is
    // moved out before the loop because remove() erases from the one in the index.
    if (const auto lost = _byNode.find(nullptr); !context && lost != _byNode.end())
        for (const _VorMotion* motion : std::exchange(lost->second, {})) remove(motion);
}

_VorMotion* _VorMotionGroup::find(const _VorReference& path) const {
    update();
    const auto known = _byNode.find(lastNodeOf(path));
    if (known == _byNode.end()) return nullptr;
    const NodeWay way = wayTo(path);
    const auto found = std::ranges::find_if(known->second, [&](const _VorMotion* motion) {
        const _VorReference& own = *motion->path.impl();
        // Equal ways match even if the paths are written differently. Two empty ways don't, or all
        // motions without a node would be taken for the same one.
        return own == path || (!way.empty() && wayTo(own) == way);
    });
    return found == known->second.end() ? nullptr : *found;
}

_VorMotion* _VorMotionGroup::findMotionForNode(const VorHierarchy* node) const {
    update();
    const auto known = node ? _byNode.find(node) : _byNode.end();
    // remove() can leave an empty list under a node, hence the second test. Of several motions
    // that end at the node, the first in the list answers.
    return known == _byNode.end() || known->second.empty() ? nullptr : known->second.front();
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
    // The path is located first, so that an open one is compared by its node and a second motion
    // for the same occurrence is refused.
    return created<VorMotion>(call, impl(*this).add(impl(*this).located(occurrencePath)));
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
    motion = impl(*this).find(impl(*this).located(occurrencePath));
    return call.status(motion != nullptr);
}

int VorMotionGroup::getMotions(VorEntityList*& motions) const {
    Call call(this, className, "getMotions");
    if (call) call.out("motions", motions);
    motions = handOutList(impl(*this).motions);
    return call.status(1);
}
