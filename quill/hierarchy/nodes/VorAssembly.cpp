/*
 * Keeps the ordered children of an assembly together with their parent links, ranks and deletion
 * marks. An added child passes through append and adopt, a removed one through letGo, and a
 * replacement through letGo and adopt. Ranks rise along the list, which lets a child be found by
 * binary search. Late loading is asked for before a child's place changes, while names and places
 * still hold.
 */
#include <quill/hierarchy/nodes/_VorAssembly.h>

#include <quill/core/Message.h>
#include <quill/hierarchy/nodes/Containment.h>
#include <quill/hierarchy/nodes/KnownFiles.h>
#include <quill/hierarchy/nodes/Owners.h>
#include <quill/hierarchy/nodes/Releasing.h>
#include <quill/hierarchy/nodes/UnreadReferrers.h>
#include <quill/hierarchy/nodes/_VorInstance.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/hierarchy/references/Heirs.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/_VorReferenceSet.h>
#include <quill/journal/Call.h>
#include <quill/tarn/graph/KivPartNode.h>

#include <algorithm>
#include <unordered_set>

using quill::Call;
using quill::post;

// The parts get references to one another before all of them are constructed, so their
// constructors may keep these but not use them.
_VorAssembly::_VorAssembly()
    : VorAssembly(static_cast<_VorHierarchy&>(*this), static_cast<_VorUnitHierarchy&>(*this)),
      _VorHierarchy(*this, VorASSEMBLY, this), _VorUnitHierarchy(static_cast<VorUnitHierarchy&>(*this)) {
    setJtmember(new KivMetaDataNode);
}

_VorAssembly::~_VorAssembly() {
    try {
        notifyObservers(this, _VorObservingEntity::destroyed);
    } catch (...) { // an observer that fails doesn't keep the node alive
    }
    _childIndex.reset();
    // These pointers carry child assemblies past the clear() below. Otherwise it could destroy
    // them inside this destructor, and a chain of 10000 assemblies would nest as many destructors
    // on the stack.
    std::vector<VorEntityPtr<VorHierarchy>> assemblies;
    for (VorEntity* entity : _children) {
        _VorHierarchy& child = *_VorHierarchy::cast(static_cast<VorHierarchy*>(entity));
        child.setParentNode(nullptr);
        // The mark goes down level by level: noteDeletion marks a child assembly, which tells its
        // own children when it dies.
        if (_isDeleted) noteDeletion(child.node());
        if (child.type() == VorASSEMBLY) assemblies.emplace_back(&child.node());
    }
    _children.clear();
    for (VorEntityPtr<VorHierarchy>& assembly : assemblies) quill::releaseLater(std::move(assembly));
}

// Comparing the parent first turns foreign nodes away, so the search by rank is sure to end at the
// child itself. Ranks may have gaps after removals: with 0, 3, 4 the child of rank 3 is found at
// index 1.
int _VorAssembly::findChild(const VorHierarchy* node) const {
    const _VorHierarchy* block = _VorHierarchy::cast(node);
    if (!block || block->parentNode() != this) return -1;
    const auto rankOf = [](VorEntity* child) {
        return _VorHierarchy::cast(static_cast<VorHierarchy*>(child))->rank();
    };
    return int(std::ranges::lower_bound(_children, block->rank(), {}, rankOf) - _children.begin());
}

// Made when first asked for, and dropped by the destructor before the list is taken apart.
quill::ChildIndex& _VorAssembly::childIndex() const {
    if (!_childIndex) _childIndex = std::make_unique<quill::ChildIndex>(*this);
    return *_childIndex;
}

// Both callers put the child into the list before they call this. Clearing _isDeleted takes back
// the mark of letGo, so an assembly that was removed and added again doesn't report its children
// as deleted when it dies.
void _VorAssembly::adopt(VorHierarchy& child, unsigned rank, bool isFromFile) {
    _VorHierarchy& block = *_VorHierarchy::cast(&child);
    block.setParentNode(this, rank);
    if (_VorAssembly* const assembly = cast(&child)) assembly->_isDeleted = false;
    block.tellFromSiblings(isFromFile);
}

// The list is left to the caller, who changes it afterwards: the list may have the last hold on
// the child.
void _VorAssembly::letGo(_VorHierarchy& child) {
    child.setParentNode(nullptr);
    noteDeletion(child.node());
}

void _VorAssembly::noteDeletion(VorHierarchy& child) {
    _VorReferenceLink::noteDeletion(child);
    if (_VorAssembly* const assembly = cast(&child)) assembly->_isDeleted = true;
}

int VorAssembly::addChild(VorHierarchy* child) {
    Call call(this, className, "addChild");
    if (call) call.in("child", child);
    _VorAssembly& self = static_cast<_VorAssembly&>(*this);
    VorLateLoad::beforeChange(this);
    if (child) {
        quill::readAssembliesIn(*child);
        // A path that begins with the name of this assembly, or of one above, would mean a child called so.
        VorLateLoad::load(this, VorLateLoad::PMI);
        self.resolveDefaultModelView();
    }
    // A null child gets as far as append, which warns and refuses it. Past this line there is a
    // child.
    if (!self.append(child, false)) return call.status(0);
    // This completes a grouping in two steps: replaceChild(part, group) stores the number of the
    // part in the group, and group->addChild(part) finds it here. Paths that ended at the group
    // for the part's sake are then led to the part.
    if (child->allocIndex() == self._replaced) { // now a group around it
        self._replaced = -1;                     // what leads to the group from now on means that
        for (_VorReference* path : _VorReferenceLink::referencesBy(*this))
            if (path->link(quill::lastKnown(*path)).node() == this) quill::lead({path}, *this, *child);
    }
    return call.status(1);
}

bool _VorAssembly::append(VorHierarchy* child, bool isFromFile) {
    const char* const heading = "VorAssembly::addChild()\n";
    _VorHierarchy* block = _VorHierarchy::cast(child);
    if (!block) {
        post(VorInfo::VorWARN, heading, "NULL child detected.\n");
        return false;
    }
    if (block->parentNode()) {
        post(VorInfo::VorWARN, heading, "Child already has parent.\n");
        return false;
    }
    // A cycle would make walks along the parent links, such as getRoot, run forever.
    if (quill::holds(*child, *this)) {
        post(VorInfo::VorWARN, heading, "Child contains this assembly.\n");
        return false;
    }
    _children.append(child);
    setComplete();
    // A new child gets a higher rank than those before it and stands at the end, which keeps the
    // list sorted for findChild.
    adopt(*child, _nextRank++, isFromFile);
    return true;
}

int VorAssembly::removeChild(VorHierarchy* childNode) {
    Call call(this, className, "removeChild");
    if (call) call.in("childNode", childNode);
    const char* const heading = "VorAssembly::removeChild(VorHierarchy*)\n";
    if (!childNode) {
        post(VorInfo::VorWARN, heading, "NULL child detected.\n");
        return call.status(0);
    }
    _VorAssembly& self = static_cast<_VorAssembly&>(*this);
    const int index = self.findChild(childNode);
    if (index < 0) {
        post(VorInfo::VorWARN, heading, "Child not found.\n");
        return call.status(0);
    }
    // Comes before letGo, while the child still has its parent and its place.
    _VorHierarchy::cast(childNode)->loadWhatNames();
    self.letGo(*_VorHierarchy::cast(childNode));
    return call.status(self._children.remove(index, 1));
}

int VorAssembly::removeChild(int index) {
    Call call(this, className, "removeChild");
    if (call) call.in("index", index);
    VorLateLoad::beforeChange(this);
    _VorAssembly& self = static_cast<_VorAssembly&>(*this);
    // If there is no child at the index, nothing is let go, and the result of remove below leads
    // to the warning.
    if (_VorHierarchy* child = _VorHierarchy::cast(static_cast<VorHierarchy*>(self._children[index]))) {
        child->loadWhatNames();
        self.letGo(*child);
    }
    if (self._children.remove(index, 1)) return call.status(1);
    post(VorInfo::VorWARN, "VorAssembly::removeChild(int)\n", "Problem removing child#", index, ".\n");
    return call.status(0);
}

int VorAssembly::replaceChild(VorHierarchy* oldChild, VorHierarchy* newChild) {
    Call call(this, className, "replaceChild");
    if (call) {
        call.in("oldChild", oldChild);
        call.in("newChild", newChild);
    }
    _VorAssembly& self = static_cast<_VorAssembly&>(*this);
    const auto refuse = [&](const char* why) {
        post(VorInfo::VorWARN, "VorAssembly::replaceChild()\n", why);
        return call.status(0);
    };
    if (!newChild) return refuse("NULL new child detected.\n");
    if (_VorHierarchy::cast(newChild)->parentNode()) return refuse("New child already has parent.\n");
    if (!oldChild) return refuse("NULL old child detected.\n");
    const int index = self.findChild(oldChild);
    if (index < 0) return refuse("Old child not found.\n");
    // Read before the containment check, so that this one also sees nodes that were still only in
    // files.
    quill::readAssembliesIn(*newChild);
    if (quill::holds(*newChild, self)) return refuse("New child contains this assembly.\n");
    const VorEntityPtr<VorHierarchy> held = oldChild; // the list may be all that keeps it
    _VorHierarchy* const old = _VorHierarchy::cast(oldChild);
    // Taken before letGo cuts the link, and given to the new child. With ranks 0, 1, 2 a new child
    // at index 1 gets rank 1; a fresh 3 would put the list out of order and mislead findChild.
    const unsigned rank = old->rank();
    old->loadWhatNames();
    quill::readUnread(quill::placedAt(oldChild)); // its file knows its layers
    // Collected while the old child still stands in its place, and led to the new one after that
    // has been adopted.
    const std::vector<_VorReference*> references = quill::referencesThrough(*oldChild);
    self.letGo(*old);
    _VorHierarchy& next = *_VorHierarchy::cast(newChild);
    self._children.replace(index, newChild);
    self.adopt(*newChild, rank);
    next.takeNumberOf(*old);
    next.takePlaceIdsOf(*old);
    // Remembered for addChild, in case the new child is a group that is to take the old one in.
    if (_VorAssembly* const group = _VorAssembly::cast(newChild)) group->_replaced = oldChild->allocIndex();
    // These steps need both nodes: the new one with its parent and rank, and the old one, which
    // may now live by `held` alone.
    quill::handFileOn(*oldChild, *newChild);
    quill::lead(references, *oldChild, *newChild);
    quill::joinSetsOf(self, *oldChild, *newChild);
    quill::joinLayersOf(*oldChild, *newChild);
    return call.status(1);
}

int VorAssembly::numChildren() const {
    Call call(this, className, "numChildren");
    return call.result(static_cast<const _VorAssembly*>(this)->_children.size());
}

VorHierarchy* VorAssembly::child(int index) const {
    Call call(this, className, "child");
    if (call) call.in("index", index);
    return call.result(static_cast<VorHierarchy*>(static_cast<const _VorAssembly*>(this)->_children[index]));
}

int VorAssembly::loadAssembly(const VorString& filename) {
    Call call(this, className, "loadAssembly");
    if (call) call.in("filename", filename);
    return call.status(quill::loadRoot(_units, filename, "VorAssembly::includeTarnAssembly\n",
                                       "NULL pointer passed for filename\n"));
}
