/*
 * Holds a reference as a row of links that it owns, and turns it into a list of nodes and back.
 * Links come in through append(), which tells them whose they are, and copying a reference copies
 * its links. setPath() accepts only nodes that lie one below the other, while getPath() first asks
 * whether the path has moved. lead() takes on another reference's way without replacing the link
 * objects that remain.
 */
#include <quill/hierarchy/references/_VorReference.h>

#include <quill/core/Message.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/NodePath.h>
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
    // Without this, clearing would delete the very links that are to be copied.
    if (this == &other) return *this;
    // Named in full so that an assignment to a derived reference empties just the links here.
    _VorReference::clear();
    for (const VorReferenceLink* link : other._links) append(new VorReferenceLink(*link));
    _byName = other._byName;
    return *this;
}

_VorReference::~_VorReference() { _VorReference::clear(); }

int _VorReference::clear() {
    for (const VorReferenceLink* link : _links) delete link;
    _links.clear();
    return 1;
}

void _VorReference::append(VorReferenceLink* link) {
    // By this a link found from its node leads back to the reference, as referencesBy() needs.
    link->_impl->_reference = this;
    _links.push_back(link);
}

void _VorReference::setKeeper(_VorReferenceLink::Keeper* keeper) {
    for (int i = 0; i < numLinks(); ++i) link(i).setKeeper(keeper);
}

void _VorReference::lead(const _VorReference& way) {
    // A copy, because its links give up their implementations below while way has to stay as it
    // is.
    const _VorReference now = way;
    // Fetched before links are deleted or exchanged, since the copied links don't bring a keeper
    // along.
    _VorReferenceLink::Keeper* const keeper = numLinks() ? link(0).keeper() : nullptr;
    while (numLinks() > now.numLinks()) delete _links.back(), _links.pop_back();
    while (numLinks() < now.numLinks()) append(new VorReferenceLink);
    for (int i = 0; i < numLinks(); ++i) {
        // Only the implementations change hands, so pointers that getLink() gave out stay good for
        // the links that remain. With three links here and two in the way, the third is deleted
        // and the first two lead elsewhere. The old implementations go with the copy.
        std::swap(_links[i]->_impl, now._links[i]->_impl);
        link(i)._reference = this;
    }
    setKeeper(keeper);
    // The copied links got their nodes before they had a keeper, so he hasn't heard of the change
    // yet.
    if (keeper) keeper->nodeChanged();
}

int _VorPMIReference::clear() {
    entityType = entityId = 0;
    // The flag is needed because an entity id of 0 is also a valid one to set.
    hasEntityId = false;
    return _VorReference::clear();
}

_VorReferenceLink& _VorReference::link(int index) const { return *_links[index]->_impl; }

int _VorReference::addLink(VorReferenceLink*& link) {
    append(link = new VorReferenceLink);
    return 1;
}

int _VorReference::insertLink(int index, VorReferenceLink*& link) {
    // Inserts only before a link that exists; adding at the end is left to addLink().
    if (index < 0 || index >= numLinks()) return 0;
    append(link = new VorReferenceLink);
    // The new link is appended and then turned into place: A, B, C, N with index 1 becomes A, N,
    // B, C.
    std::rotate(_links.begin() + index, _links.end() - 1, _links.end());
    return 1;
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
    // If the path has moved, the nodes of its present way are given, and the reference itself
    // stays unchanged.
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
        // The nodes above the gap are handed out though the call fails: if the third of four links
        // has no node, the list holds the first two. If the first has none, the list stays null.
        if (i > 0) list = nodes.handOut();
        return 0;
    }
    // A reference without links succeeds with a null list.
    if (numLinks() > 0) list = nodes.handOut();
    return 1;
}

int _VorReference::setPath(VorEntityList* list) {
    // The old path goes first, so it is lost even if the new one is refused.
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
            // Drops the links made so far, so a failure leaves an empty reference and not half a
            // path.
            _VorReference::clear();
            return 0;
        }
        const VorHierarchy* above = quill::placedAt(previous);
        // The first node may stand anywhere. A later one must have as its parent what is placed at
        // the node before: after an instance of an assembly comes a child of that assembly, not of
        // the instance.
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
