/*
 * Links that hold a node and the ids that name it, so that a reference can still say where it led
 * when the node is gone. A linked node has one watch in a static table, which observes it and
 * lists its links; setNode() enters a link there and takes it out. When the node is destroyed, the
 * watch has its links keep the ids and let go, or move to the node that is placed there. The
 * public class at the end records calls and passes them on.
 */
#include <quill/hierarchy/references/_VorReferenceLink.h>

#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/nodes/_VorAssembly.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/_VorReference.h>
#include <quill/journal/Call.h>

#include <algorithm>
#include <memory>
#include <span>
#include <unordered_map>
#include <unordered_set>
#include <vector>

using quill::Call;
using quill::core;
using quill::lineEnd;
using quill::post;

namespace {

// Types count from 1, so the id of a type stands at _ids[type - 1].
bool isSupported(_VorReferenceLink::RefIdType type) {
    return type >= 1 && type <= _VorReferenceLink::refIdTypes;
}

} // namespace

// One observer for all links to a node. PMI makes them by the ten thousand, and they leave in any order.
class _VorReferenceLink::Watch final : public _VorObservingEntity {
  public:
    Watch() : _VorObservingEntity(link) {}

    static void add(_VorReferenceLink& added) {
        // Makes the watch with the first link. The node keeps its address as an observer, which
        // works because elements of an unordered_map don't move when the table grows.
        Watch& watch = all()[added._node];
        if (watch._links.empty()) _VorHierarchy::cast(added._node)->attach(&watch);
        // The link's index in the list, by which remove() finds it without a search.
        added._place = watch._links.size();
        watch._links.push_back(&added);
    }
    // Takes the same time for any number of links: the last one moves into the gap and learns its
    // new place. Of A, B and C, removing A leaves C and B, so the order isn't kept. The link must
    // still hold the node that it is leaving.
    static void remove(const _VorReferenceLink& removed) {
        Watch& watch = all().at(removed._node);
        (watch._links[removed._place] = watch._links.back())->_place = removed._place;
        watch._links.pop_back();
        if (!watch._links.empty()) return;
        // Detached before it is erased, since erasing destroys the watch that the node would
        // otherwise still notify.
        _VorHierarchy::cast(removed._node)->detach(&watch);
        all().erase(removed._node);
    }
    // A view of the watch's own list, good only until a link to this node comes or goes.
    static std::span<_VorReferenceLink* const> linksTo(const VorHierarchy& node) {
        const auto watch = all().find(&node);
        return watch == all().end() ? std::span<_VorReferenceLink* const>() : watch->second._links;
    }
    static const _VorReferenceLink* find(const VorHierarchy& node) {
        const auto links = linksTo(node);
        return links.empty() ? nullptr : links.front();
    }
    void notify(VorEntity*, int event) override { // the last link to go ends this watch
        // The loop runs over a copy because outliveNode() takes its link out of the list. The last
        // one destroys this watch itself, so no member may be touched after the loop.
        if (event == destroyed)
            for (_VorReferenceLink* each : std::vector(_links)) each->outliveNode();
    }

  private:
    // Never destroyed: a host's own static references may go later.
    static std::unordered_map<const VorHierarchy*, Watch>& all() {
        static auto* const watches = new std::unordered_map<const VorHierarchy*, Watch>;
        return *watches;
    }

    std::vector<_VorReferenceLink*> _links;
};

bool _VorReferenceLink::leadsTo(const VorHierarchy& node) { return Watch::find(node); }

void _VorReferenceLink::leave(const VorHierarchy& node) {
    for (_VorReferenceLink* link : Watch::linksTo(node)) link->_isDeleted = false;
}

// Only marks the links, which go on holding the node. leave() takes the mark away again, and so
// does setting another node.
void _VorReferenceLink::noteDeletion(const VorHierarchy& node) {
    for (_VorReferenceLink* link : Watch::linksTo(node)) link->_isDeleted = true;
}

// A reference is listed once for each of its links to the node, so it may occur more than once.
// Links that belong to no reference are passed over.
std::vector<_VorReference*> _VorReferenceLink::referencesBy(const VorHierarchy& node) {
    std::vector<_VorReference*> references;
    for (const _VorReferenceLink* link : Watch::linksTo(node))
        if (link->_reference) references.push_back(link->_reference);
    return references;
}

_VorReferenceLink::_VorReferenceLink(const _VorReferenceLink& other)
    : _context(other._context), _absoluteType(other._absoluteType), _absoluteId(other._absoluteId) {
    std::copy(std::begin(other._ids), std::end(other._ids), _ids);
    // Goes through setNode() so that the copy enters the watch. That resets the marks, which is
    // why they are copied afterwards.
    setNode(other._node);
    _isOrphan = other._isOrphan;
    _placedBefore = other._placedBefore;
    _isDeleted = other._isDeleted;
}

int _VorReferenceLink::setNode(VorHierarchy* node) {
    // The same node again changes nothing: the marks stay and the keeper isn't told.
    if (node == _node) return 1;
    // The watch is looked up by the node, so the link has to leave before _node changes and can
    // enter the new watch only after.
    if (_node) Watch::remove(*this);
    _node = node;
    _isOrphan = _isDeleted = false;
    _placedBefore = noNode;
    if (_node) Watch::add(*this);
    // Told last, when node, marks and watch agree again.
    if (_keeper) _keeper->nodeChanged();
    return 1;
}

// For a link that outlived its node, the number that was noted as the node went.
long _VorReferenceLink::placed() const { return _node ? numberOf(quill::placedAt(_node)) : _placedBefore; }

const JtString& _VorReferenceLink::referenceId(RefIdType type) const {
    static const JtString none;
    if (!isSupported(type)) {
        post(VorInfo::VorERROR, "Unsupported VorRefIdType value!", lineEnd);
        return none;
    }
    // What the node says now goes before what was stored here. The stored id serves if there is no
    // node, or if the node has no such id.
    if (_node)
        if (const JtString& id = _VorHierarchy::cast(_node)->_getReferenceId(type); !id.empty()) return id;
    return _ids[type - 1];
}

int _VorReferenceLink::setReferenceId(RefIdType type, const JtString& id) {
    if (!isSupported(type)) {
        post(VorInfo::VorERROR, "ReferenceLink::setReferenceId( VorHierarchy::VorRefIdType, const char* )",
             lineEnd, "Unsupported VorRefIdType value!", lineEnd);
        return 0;
    }
    _ids[type - 1] = id;
    return 1;
}

// Refreshes only the ids that the link already states, so no new kind comes in. An id that the
// node hasn't read yet keeps its old text.
void _VorReferenceLink::bringUpToDate() {
    for (int type = 1; _node && type <= refIdTypes; ++type)
        if (JtString& said = _ids[type - 1]; !said.empty() && !quill::isIdUnread(*_node, RefIdType(type)))
            said = quill::idInPath(*_node, RefIdType(type));
}

// Takes over the absolute id, and of the other ids just those that can't be read from the node
// yet.
void _VorReferenceLink::keepWhatIsSaid(const _VorReferenceLink& before) {
    _absoluteType = before._absoluteType;
    _absoluteId = before._absoluteId;
    for (int type = 1; type <= refIdTypes; ++type)
        if (_node && quill::isIdUnread(*_node, RefIdType(type))) _ids[type - 1] = before._ids[type - 1];
}

int _VorReferenceLink::getAbsoluteId(AbsIdType& type, JtString& id) const {
    type = _absoluteType;
    id = type ? _absoluteId : JtString();
    return type != VorReferenceLink::VorABSID_UNKNOWN;
}

int _VorReferenceLink::setAbsoluteId(AbsIdType type, const JtString& id) {
    const char* const heading =
        "VorReferenceLink::setAbsoluteId( VorReferenceLink::VorAbsIdType, const char* )";
    if (type != VorReferenceLink::VorOCC_ABS_CONTEXT) {
        post(VorInfo::VorERROR, heading, lineEnd, "Unsupported VorAbsIdType value!", lineEnd);
        return 0;
    }
    if (id.empty()) {
        // An empty id also withdraws the one set before: with the type unknown, getAbsoluteId()
        // fails, though the old text remains.
        _absoluteType = VorReferenceLink::VorABSID_UNKNOWN;
        post(VorInfo::VorERROR, heading, lineEnd, "Unable to set Id as NULL", lineEnd);
        post(VorInfo::VorERROR, heading, lineEnd, "Unable to set Id for type VorABSID_UNKNOWN", lineEnd);
        return 0;
    }
    _absoluteType = type;
    _absoluteId = id;
    return 1;
}

bool _VorReferenceLink::operator==(const _VorReferenceLink& other) const {
    // Two nodes settle it, whatever the ids say. If either link has none, the absolute ids and the
    // ids of each type must agree, empty ones included, where a link with a node answers with its
    // node's ids.
    if (_node && other._node) return _node == other._node;
    if (_absoluteType != other._absoluteType || (_absoluteType && !(_absoluteId == other._absoluteId)))
        return false;
    for (int type = 1; type <= refIdTypes; ++type)
        if (!(referenceId(RefIdType(type)) == other.referenceId(RefIdType(type)))) return false;
    return true;
}

// The ids are read while the node is still held. One that the node doesn't have leaves the stored
// text in place, so less is lost.
void _VorReferenceLink::keepOnlyNames() {
    for (int type = 1; _node && type <= refIdTypes; ++type)
        if (const JtString& id = quill::idInPath(*_node, RefIdType(type)); !id.empty()) _ids[type - 1] = id;
    setNode(nullptr);
}

// The node is going: what names it stays. A path that begins around its owner, at a place of an assembly,
// goes on from the assembly itself.
void _VorReferenceLink::outliveNode() {
    // Applies when the path begins at this very node and something else is placed there. Node and
    // context then move together, and the link doesn't become an orphan.
    if (VorHierarchy* const around = quill::placedAt(_node);
        around && around != _node && _context == _node->allocIndex()) {
        setNode(around);
        return setContext(around);
    }
    // The context is kept as a number, which must not outlast the node it stands for.
    if (_context == _node->allocIndex()) _context = noNode;
    // Noted beforehand, because keepOnlyNames() ends in setNode(), which drops the node and resets
    // the marks.
    const long placed = numberOf(quill::placedAt(_node));
    const bool isDeleted = _isDeleted;
    keepOnlyNames();
    _isOrphan = true;
    _placedBefore = placed;
    _isDeleted = isDeleted;
}

// The implementation is there from the start, so the methods below use it unchecked.
VorReferenceLink::VorReferenceLink() : _impl(new _VorReferenceLink) {}
VorReferenceLink::VorReferenceLink(const VorReferenceLink& other)
    : _impl(new _VorReferenceLink(*other._impl)) {}
VorReferenceLink::~VorReferenceLink() { delete _impl; }

int VorReferenceLink::getNode(VorHierarchy*& node) const {
    Call call(this, className, "getNode");
    if (call) call.out("node", node);
    // Null for a link without a node, which still counts as success.
    node = _impl->node();
    return call.status(1);
}

int VorReferenceLink::setNode(VorHierarchy* node) {
    Call call(this, className, "setNode");
    if (call) call.in("node", node);
    return call.status(_impl->setNode(node));
}

int VorReferenceLink::getReferenceId(VorHierarchy::VorRefIdType type, VorString& id) const {
    Call call(this, className, "getReferenceId");
    if (call) {
        call.in("type", type);
        call.out("id", id);
    }
    id = quill::toVorString(_impl->referenceId(type));
    // Fails when neither the node nor the link has such an id; the text is then empty.
    return call.status(!id.isEmpty());
}

int VorReferenceLink::setReferenceId(VorHierarchy::VorRefIdType type, const VorString& id) {
    Call call(this, className, "setReferenceId");
    if (call) {
        call.in("type", type);
        call.in("id", id);
    }
    return call.status(_impl->setReferenceId(type, core(id)));
}

int VorReferenceLink::getAbsoluteId(VorAbsIdType& type, VorString& id) const {
    Call call(this, className, "getAbsoluteId");
    if (call) {
        call.out("type", type);
        call.out("id", id);
    }
    JtString text;
    const int found = _impl->getAbsoluteId(type, text);
    id = quill::toVorString(text);
    return call.status(found);
}

int VorReferenceLink::setAbsoluteId(VorAbsIdType type, const VorString& id) {
    Call call(this, className, "setAbsoluteId");
    if (call) {
        call.in("type", type);
        call.in("id", id);
    }
    return call.status(_impl->setAbsoluteId(type, core(id)));
}
