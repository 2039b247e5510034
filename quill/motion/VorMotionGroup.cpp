#include <quill/motion/_VorMotionManager.h>

#include <quill/core/Creating.h>
#include <quill/core/Indexed.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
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

_VorMotion::Way::Way(const _VorReference& path) {
    for (int i = path.numLinks(); i-- > 0;) {
        const _VorReferenceLink& link = path.link(i);
        nodes.push_back(link.node());
        if (!link.node()) names.append(link.referenceId(VorHierarchy::VorITEM_REFID_NAME)).append(" ");
    }
}

_VorMotion::Way _VorMotion::Way::ofMoved(const VorHierarchy* last) {
    Way way;
    way.nodes = {last};
    way.isMoved = true;
    return way;
}

_VorMotion::Way _VorMotion::way() const {
    const VorHierarchy* last = lastNodeOf(path);
    return _isMoved && last ? Way::ofMoved(last) : Way(*path.impl());
}

_VorMotion::_VorMotion(_VorMotionGroup& group, const _VorReference& occurrencePath) : _group(group) {
    _VorReference& links = *path._ensureImpl();
    links = occurrencePath;
    for (int i = 0; i < links.numLinks(); ++i) links.link(i).setKeeper(this);
}

const VorReference& _VorMotion::pathNow() const {
    _group.updateIndex();
    return path;
}

void _VorMotion::nodeChanged() {
    if (!std::exchange(_isMisplaced, true)) _group._misplaced.push_back(this);
}

bool _VorMotion::forgetInherited() {
    if (!std::exchange(isInherited, false)) return false;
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
    const VorHierarchy* first = found.numLinks() ? found.link(0).node() : nullptr;
    if (first && (first == context || _VorHierarchy::cast(first)->parentNode() == context))
        found.link(0).setContext(context);
    return found;
}

_VorMotion* _VorMotionGroup::add(const VorReference& path) {
    const _VorReference way = located(path);
    if (_VorMotion* const known = find(way)) return known->forgetInherited() ? known : nullptr;
    motions.push_back(std::make_unique<_VorMotion>(*this, way));
    _VorMotion& motion = *motions.back();
    motion._entry = _byWay.emplace(_VorMotion::Way(way), &motion);
    return &motion;
}

bool _VorMotionGroup::remove(const VorMotion* motion) {
    const int place = indexOf(motions, motion);
    if (place < 0) return false;
    updateIndex();
    _byWay.erase(entityAt(motions, place)->_entry);
    return removeAt(motions, place, 1);
}

_VorMotion* _VorMotionGroup::find(const VorReference& path) const { return find(located(path)); }

_VorMotion* _VorMotionGroup::find(const _VorReference& located) const {
    updateIndex();
    const auto search = [&](const _VorMotion::Way& way) -> _VorMotion* {
        const auto [first, last] = _byWay.equal_range(way);
        const auto found =
            std::find_if(first, last, [&](const auto& e) { return *e.second->path.impl() == located; });
        return found == last ? nullptr : found->second;
    };
    const _VorMotion::Way way(located);
    _VorMotion* motion = search(way);
    if (!motion) motion = findByOccurrence(located);
    if (motion || !way.isKnown()) return motion;
    // One may have been waiting for nodes that go by these names.
    _VorMotion::Way open;
    open.nodes.assign(way.nodes.size(), nullptr);
    for (int i = located.numLinks(); i-- > 0;)
        open.names.append(located.link(i).referenceId(VorHierarchy::VorITEM_REFID_NAME)).append(" ");
    motion = search(open);
    return motion && isOpen(*motion->path.impl()) ? motion : nullptr;
}

// The path of a motion may have become another one since the host gave it.
_VorMotion* _VorMotionGroup::findByOccurrence(const _VorReference& located) const {
    const VorHierarchy* last = located.numLinks() ? located.link(located.numLinks() - 1).node() : nullptr;
    if (!context || !last) return nullptr;
    const NodeWay way = wayFrom(*context, located);
    const auto fromFile = _byWay.find(_VorMotion::Way(way));
    if (fromFile != _byWay.end() && fromFile->second->isFromFile) return fromFile->second;
    const auto [first, end] = _byWay.equal_range(_VorMotion::Way::ofMoved(last));
    const auto moved = std::find_if(first, end, [&](const auto& entry) {
        const _VorReference& path = *entry.second->path.impl();
        return way.empty() ? path == located : wayFrom(*context, path) == way;
    });
    return moved == end ? nullptr : moved->second;
}

_VorMotion* _VorMotionGroup::findMotionForNode(const VorHierarchy* node) const {
    updateIndex();
    if (!node) return nullptr;
    _VorMotion::Way lowest;
    lowest.nodes = {node};
    const auto found = _byWay.lower_bound(lowest);
    return found != _byWay.end() && found->first.nodes[0] == node ? found->second : nullptr;
}

void _VorMotionGroup::followInto(const VorHierarchy& place) {
    updateIndex();
    std::vector<_VorMotion*> open;
    _VorMotion::Way way;
    const auto isOne = [&](_VorMotion::Index::const_iterator at) {
        return at != _byWay.end() && at->first.nodes.size() >= way.nodes.size() &&
               std::equal(way.nodes.begin(), way.nodes.end(), at->first.nodes.begin());
    };
    for (std::size_t unknown = 1;; ++unknown) { // nodes at the end of the path
        way.nodes.assign(unknown, nullptr);
        auto at = _byWay.lower_bound(way);
        if (!isOne(at)) break;
        // A path need not name the context.
        for (; &place == context && isOne(at) && at->first.nodes.size() == unknown; ++at)
            open.push_back(at->second);
        way.nodes.push_back(&place);
        for (at = _byWay.lower_bound(way); isOne(at); ++at) open.push_back(at->second);
    }
    for (_VorMotion* motion : open) follow(*motion->path._ensureImpl());
}

void _VorMotionGroup::follow(_VorReference& path) const {
    if (!resolveFromContext(path, *context)) resolveStraight(path, *context);
}

void quill::followMotionsInto(const _VorUnitHierarchy& unit) {
    const _VorMotionManager* const manager = _VorMotionManager::instance();
    if (!manager) return;
    for (const auto& group : manager->groups) {
        group->followInto(unit.unitNode());
        for (const _VorInstance* place : unit.instances()) group->followInto(place->node());
    }
}

/// Then it can't come back. What a host still holds may.
static bool hasLostNode(const _VorReference& path) {
    for (int i = 0; i < path.numLinks(); ++i)
        if (path.link(i).isDead()) return true;
    return false;
}

void _VorMotionGroup::updateIndex() const {
    for (_VorMotion* motion : _misplaced) {
        if (_VorReference& path = *motion->path._ensureImpl(); hasLostNode(path))
            motion->isInherited |= context ? followHeir(path, *context) : followHeir(path);
        _byWay.erase(motion->_entry);
        motion->_entry = _byWay.emplace(motion->way(), motion);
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
    const char* const heading = "VorMotionGroup::addMotion( ).\n";
    if (occurrencePath.numLinks() < 1)
        return refused<VorMotion>(call, VorInfo::VorWARN, heading, "Atleast one link must be supplied.\n");
    _VorMotion* motion = impl(*this).add(occurrencePath);
    if (!motion)
        return refused<VorMotion>(
            call, VorInfo::VorWARN, heading,
            "TargetedNode already has a VorMotionGroup path within this VorMotionGroup.\n");
    return created<VorMotion>(call, motion);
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
