#include <quill/hierarchy/references/_VorReference.h>

#include <quill/core/Message.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/Heirs.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/TreesBeside.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <algorithm>
#include <iterator>
#include <utility>

using quill::lineEnd;
using quill::post;

_VorReference::_VorReference(const _VorReference& other) { *this = other; }

_VorReference& _VorReference::operator=(const _VorReference& other) {
    if (this == &other) return *this;
    _VorReference::clear();
    for (const VorReferenceLink* link : other._links) append(new VorReferenceLink(*link));
    _byName = other._byName;
    copyHeirs(other);
    return *this;
}

void _VorReference::copyHeirs(const _VorReference& other) {
    for (std::vector<std::pair<_VorReference*, const _VorReference*>> open{{this, &other}}; !open.empty();) {
        const auto [copy, from] = open.back();
        open.pop_back();
        for (const auto& heir : from->_heirs) {
            _VorReference& next = copy->addHeir(heir->copyFirst(heir->numLinks()), heir->_firstNew);
            next._byName = heir->_byName;
            open.emplace_back(&next, heir.get());
        }
    }
}

_VorReference& _VorReference::addHeir(std::unique_ptr<_VorReference> heir, int firstNew) {
    heir->_heirOf = this;
    heir->_first = _first;
    heir->_generation = _generation + 1;
    heir->_firstNew = firstNew;
    return *_heirs.emplace_back(std::move(heir));
}

_VorReference::~_VorReference() { _VorReference::clear(); }

int _VorReference::clear() {
    for (const VorReferenceLink* link : _links) delete link;
    _links.clear();
    _lastBeside = this;
    // A place may have had thousands of nodes, each the heir of the one before: too many for a stack.
    for (Heirs gone = std::exchange(_heirs, {}); !gone.empty();) {
        const std::unique_ptr<_VorReference> heir = std::move(gone.back());
        gone.pop_back();
        std::ranges::move(std::exchange(heir->_heirs, {}), std::back_inserter(gone));
    }
    return 1;
}

void _VorReference::append(VorReferenceLink* link) {
    link->_impl->_reference = this;
    _links.push_back(link);
}

static _VorReferenceLink::Keeper* keeperOf(const _VorReference& path) {
    return path.numLinks() ? path.link(0).keeper() : nullptr;
}

void _VorReference::setKeeper(_VorReferenceLink::Keeper* keeper) {
    const auto set = [&](const _VorReference& path) {
        for (int i = 0; i < path.numLinks(); ++i) path.link(i).setKeeper(keeper);
        return quill::HeirSearch::goOn;
    };
    set(*this);
    quill::forEachHeir(*this, [&](const _VorReference&, const _VorReference& heir) { return set(heir); });
}

_VorReference::Heirs _VorReference::bequeath(std::unique_ptr<_VorReference> heir, int firstNew) {
    _VorReferenceLink::Keeper* const keeper = keeperOf(*this);
    heir->setKeeper(keeper);
    const auto first = std::ranges::lower_bound(_heirs, firstNew, {}, &_VorReference::_firstNew);
    Heirs former(std::make_move_iterator(first), std::make_move_iterator(_heirs.end()));
    _heirs.erase(first, _heirs.end());
    for (const auto& each : former) each->_heirOf = nullptr;
    lookAgainFrom(*this);
    addHeir(std::move(heir), firstNew);
    if (keeper) keeper->nodeChanged();
    return former;
}

std::vector<VorHierarchy*> _VorReference::endsOfHeirs() const {
    std::vector<VorHierarchy*> ends;
    quill::forEachHeir(*this, [&](const _VorReference&, const _VorReference& heir) {
        if (VorHierarchy* end = nullptr; heir.getLastLinkNode(end)) ends.push_back(end);
        return quill::HeirSearch::goOn;
    });
    return ends;
}

std::unique_ptr<_VorReference> _VorReference::takeHeirOf(const _VorReferenceLink& lost) {
    const auto found =
        std::ranges::find_if(_heirs, [&](const auto& heir) { return &link(heir->_firstNew) == &lost; });
    if (found == _heirs.end()) return nullptr;
    std::unique_ptr<_VorReference> heir = std::move(*found);
    _heirs.erase(found);
    lookAgainFrom(*this);
    heir->_heirOf = nullptr;
    return heir;
}

_VorReference::Heirs _VorReference::takeGoneBefore() {
    _VorReference* const first = _heirOf ? _heirOf->_heirOf : nullptr;
    if (!first || _heirOf->_heirs.size() > 1 || !_heirOf->link(_firstNew).isOrphan() ||
        !_heirOf->link(_heirOf->numLinks() - 1).isOrphan())
        return {};
    lookAgainFrom(*first);
    Heirs place = std::exchange(_heirOf->_heirs, {});
    _firstNew = _heirOf->_firstNew;
    std::swap(place.front(),
              *std::ranges::find(first->_heirs, _heirOf, &std::unique_ptr<_VorReference>::get));
    _heirOf = first;
    place.front()->_heirOf = nullptr;
    return place;
}

void _VorReference::becomeHeir(const _VorReference& heir) {
    const std::unique_ptr<_VorReference> now = heir.copyFirst(heir.numLinks());
    _VorReferenceLink::Keeper* const keeper = keeperOf(*this);
    while (numLinks() > now->numLinks()) delete _links.back(), _links.pop_back();
    while (numLinks() < now->numLinks()) append(new VorReferenceLink);
    for (int i = 0; i < numLinks(); ++i) {
        std::swap(_links[i]->_impl, now->_links[i]->_impl);
        link(i)._reference = this;
    }
    lookAgainFrom(*this);
    const Heirs before = std::exchange(_heirs, {}); // it may be one of them
    copyHeirs(heir);
    setKeeper(keeper);
    if (keeper) keeper->nodeChanged();
}

bool _VorReference::isBeside(const VorHierarchy& root, int index) const {
    const VorHierarchy* const node = link(index).node();
    return node ? quill::standsBeside(root, *node) : link(index).isOrphan();
}

const _VorReference& _VorReference::lastBeside(const VorHierarchy& root) const {
    if (_heirOf) return *this;
    if (std::exchange(_root, root.allocIndex()) != root.allocIndex()) _lastBeside = this;
    while (_lastBeside->_heirs.size() == 1) {
        const _VorReference& next = *_lastBeside->_heirs.front();
        if (!_lastBeside->isBeside(root, next._firstNew) || !next.isBeside(root, next.numLinks() - 1)) break;
        _lastBeside = &next;
    }
    return *_lastBeside;
}

void _VorReference::lookAgainFrom(const _VorReference& edition) {
    if (edition._generation < _first->_lastBeside->_generation) _first->_lastBeside = &edition;
}

void _VorReference::lookAgain() { lookAgainFrom(_heirOf ? *_heirOf : *this); }

int _VorPMIReference::clear() {
    entityType = entityId = 0;
    hasEntityId = false;
    return _VorReference::clear();
}

_VorReferenceLink& _VorReference::link(int index) const { return *_links[index]->_impl; }

void _VorReference::dropHeirs() {
    lookAgainFrom(*this);
    _heirs.clear();
}

int _VorReference::addLink(VorReferenceLink*& link) {
    append(link = new VorReferenceLink);
    dropHeirs();
    return 1;
}

int _VorReference::insertLink(int index, VorReferenceLink*& link) {
    if (index < 0 || index >= numLinks()) return 0;
    append(link = new VorReferenceLink);
    std::rotate(_links.begin() + index, _links.end() - 1, _links.end());
    dropHeirs();
    return 1;
}

std::unique_ptr<_VorReference> _VorReference::copyFirst(int links) const {
    auto start = std::make_unique<_VorReference>();
    for (int i = 0; i < links; ++i) start->append(new VorReferenceLink(*_links[i]));
    return start;
}

int _VorReference::getLink(int index, VorReferenceLink*& link) const {
    if (index < 0 || index >= numLinks()) return 0;
    link = _links[index];
    return 1;
}

int _VorReference::getLastLinkNode(VorHierarchy*& node) const {
    node = _links.empty() ? nullptr : link(numLinks() - 1).node();
    return node != nullptr;
}

bool _VorReference::operator==(const _VorReference& other) const {
    if (numLinks() != other.numLinks()) return false;
    for (int i = numLinks(); i-- > 0;) // most paths of one model begin alike
        if (!(link(i) == other.link(i))) return false;
    return true;
}

int _VorReference::getPath(VorEntityList*& list) const {
    if (_VorReference now; quill::findMoved(*this, now)) return now.getPath(list);
    list = nullptr;
    VorEntityPtr<VorEntityList> nodes = new _VorEntityList(numLinks());
    for (int i = 0; i < numLinks(); ++i) {
        if (VorHierarchy* node = link(i).node()) {
            nodes->append(node);
            continue;
        }
        post(VorInfo::VorWARN, "VorReference::getPath( VorEntityList*& )", lineEnd,
             "No VorHierarchy node associated with link.", lineEnd,
             "Only a partially resolved list of nodes will be returned.", lineEnd);
        if (i > 0) list = nodes.handOut();
        return 0;
    }
    if (numLinks() > 0) list = nodes.handOut();
    return 1;
}

int _VorReference::setPath(VorEntityList* list) {
    _VorReference::clear();
    if (!list) return 1;
    const char* const heading = "VorReference::setPath( VorEntityList* )";
    const VorHierarchy* previous = nullptr;
    int index = 0;
    for (VorEntity* entity : quill::items(*list)) {
        VorHierarchy* node = entity && entity->isOfSubType(VorEntity::VorHIERARCHY)
                                 ? static_cast<VorHierarchy*>(entity)
                                 : nullptr;
        if (!node) {
            post(VorInfo::VorERROR, heading, lineEnd, "Invalid node ( index: ", index, " ) in input path.",
                 lineEnd);
            _VorReference::clear();
            return 0;
        }
        const VorHierarchy* above = quill::placedAt(previous);
        if (index++ > 0 && (!above || _VorHierarchy::cast(node)->parentNode() != above)) {
            post(VorInfo::VorERROR, heading, lineEnd, "Input nodes do not form a valid path.", lineEnd);
            _VorReference::clear();
            return 0;
        }
        VorReferenceLink* link = nullptr;
        addLink(link);
        link->_impl->setNode(node);
        previous = node;
    }
    return 1;
}
