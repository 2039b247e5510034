#include <quill/hierarchy/references/_VorReference.h>

#include <quill/core/Message.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/Heirs.h>
#include <quill/hierarchy/references/NodeWay.h>
#include <quill/hierarchy/references/NodesAbove.h>
#include <quill/hierarchy/references/TreesBeside.h>
#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <algorithm>
#include <iterator>
#include <ranges>
#include <unordered_set>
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
            _VorReference& next =
                copy->addHeir(copy->_heirs.end(), heir->copyFirst(heir->numLinks()), heir->_firstNew);
            next._byName = heir->_byName;
            open.emplace_back(&next, heir.get());
        }
    }
}

_VorReference& _VorReference::addHeir(Heirs::iterator before, std::unique_ptr<_VorReference> heir,
                                      int firstNew) {
    heir->_heirOf = this;
    heir->_first = _first;
    heir->_generation = _generation + 1;
    heir->_firstNew = firstNew;
    return **_heirs.insert(before, std::move(heir));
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

_VorReference::Heirs _VorReference::bequeath(std::unique_ptr<_VorReference> heir, int firstNew,
                                             const VorHierarchy& assembly) {
    _VorReferenceLink::Keeper* const keeper = keeperOf(*this);
    heir->setKeeper(keeper);
    Heirs former = takeHeirs(firstNew, numLinks() - 1, assembly);
    lookAgainFrom(*this);
    addHeir(std::ranges::lower_bound(_heirs, firstNew, {}, &_VorReference::_firstNew), std::move(heir),
            firstNew);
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

bool _VorReference::standsBeside(const VorHierarchy& assembly) const {
    int last = numLinks() - 1;
    while (last > 0 && !link(last).node()) --last; // the rest may be yet to come
    for (int i = std::min(_firstNew, last); i <= last; ++i)
        if (const VorHierarchy* const node = link(i).node();
            node && quill::isPlaced(*node) && !quill::haveCommonRoot(*node, assembly))
            return true;
    return false;
}

_VorReference::Heirs _VorReference::takeHeirs(int firstLink, int lastLink, const VorHierarchy& assembly) {
    const auto first = std::ranges::lower_bound(_heirs, firstLink, {}, &_VorReference::_firstNew),
               last = std::ranges::upper_bound(_heirs, lastLink, {}, &_VorReference::_firstNew);
    if (first == last) return {};
    lookAgainFrom(*this);
    Heirs open(std::make_move_iterator(first), std::make_move_iterator(last)), gone;
    _heirs.erase(first, last);
    std::ranges::reverse(open);
    std::unordered_set<const _VorReference*> kept{this};
    while (!open.empty()) {
        std::unique_ptr<_VorReference> heir = std::move(open.back());
        open.pop_back();
        std::ranges::move(std::views::reverse(heir->_heirs), std::back_inserter(open));
        heir->_heirs.clear();
        if (const _VorReference& before = *heir->_heirOf;
            !kept.contains(&before)) { // it comes after that one's
            heir->_heirOf = before._heirOf;
            heir->_firstNew = std::min(heir->_firstNew, before._firstNew);
        }
        if (!heir->standsBeside(assembly)) {
            gone.push_back(std::move(heir));
            continue;
        }
        _VorReference& before = *heir->_heirOf;
        const int firstNew = heir->_firstNew;
        const auto next = std::ranges::upper_bound(before._heirs, firstNew, {}, &_VorReference::_firstNew);
        kept.insert(&before.addHeir(next, std::move(heir), firstNew));
    }
    for (const auto& heir : gone) heir->_heirOf = nullptr;
    return gone;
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

int _VorReference::indexOf(const _VorReferenceLink& of) const {
    int index = 0;
    while (&link(index) != &of) ++index;
    return index;
}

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
