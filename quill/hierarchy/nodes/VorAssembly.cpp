#include <quill/hierarchy/nodes/_VorAssembly.h>

#include <quill/core/Message.h>
#include <quill/hierarchy/nodes/Containment.h>
#include <quill/hierarchy/nodes/LoadRoot.h>
#include <quill/hierarchy/nodes/Releasing.h>
#include <quill/journal/Call.h>
#include <quill/tarn/graph/KivPartNode.h>
#include <quill/tarn/graph/Walks.h>
#include <quill/tarn/storage/JtPartition.h>

using quill::Call;
using quill::post;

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
    std::vector<VorEntityPtr<VorHierarchy>> assemblies;
    for (VorEntity* entity : _children) {
        _VorHierarchy& child = *_VorHierarchy::cast(static_cast<VorHierarchy*>(entity));
        child.setParentNode(nullptr);
        if (child.type() == VorASSEMBLY) assemblies.emplace_back(&child.node());
    }
    _children.clear();
    for (VorEntityPtr<VorHierarchy>& assembly : assemblies) quill::releaseLater(std::move(assembly));
}

// Hosts take children away in any order, but most often from one end.
int _VorAssembly::findChild(const VorHierarchy* node) const {
    const _VorHierarchy* block = _VorHierarchy::cast(node);
    if (!block || block->parentNode() != this) return -1;
    VorEntity* const* const items = _children.begin();
    for (int front = 0, back = _children.size() - 1; front <= back; ++front, --back) {
        if (items[front] == node) return front;
        if (items[back] == node) return back;
    }
    return -1;
}

int VorAssembly::addChild(VorHierarchy* child) {
    Call call(this, className, "addChild");
    if (call) call.in("child", child);
    const char* const heading = "VorAssembly::addChild()\n";
    _VorAssembly& self = static_cast<_VorAssembly&>(*this);
    _VorHierarchy* block = _VorHierarchy::cast(child);
    if (!block) {
        post(VorInfo::VorWARN, heading, "NULL child detected.\n");
        return call.status(0);
    }
    if (block->parentNode()) {
        post(VorInfo::VorWARN, heading, "Child already has parent.\n");
        return call.status(0);
    }
    if (quill::holds(*child, self)) {
        post(VorInfo::VorWARN, heading, "Child contains this assembly.\n");
        return call.status(0);
    }
    VorLateLoad::beforeChange(this);
    self._children.append(child);
    self.setComplete();
    block->setParentNode(this);
    return call.status(1);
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
    _VorHierarchy::cast(childNode)->setParentNode(nullptr);
    return call.status(self._children.remove(index, 1));
}

int VorAssembly::removeChild(int index) {
    Call call(this, className, "removeChild");
    if (call) call.in("index", index);
    _VorAssembly& self = static_cast<_VorAssembly&>(*this);
    if (auto* child = static_cast<VorHierarchy*>(self._children[index]))
        _VorHierarchy::cast(child)->setParentNode(nullptr);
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
    if (quill::holds(*newChild, self)) return refuse("New child contains this assembly.\n");
    _VorHierarchy::cast(oldChild)->setParentNode(nullptr);
    _VorHierarchy::cast(newChild)->setParentNode(this);
    return call.status(self._children.replace(index, newChild));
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
    const Jt::SharedPtr<KivMetaDataNode> root = Jt::as<KivMetaDataNode>(quill::loadRoot(
        filename, "VorAssembly::includeTarnAssembly\n", "NULL pointer passed for filename\n"));
    if (!root) return call.status(0);
    _units.setJtmember(root.get());
    JtStackNodeIter nodes;
    nodes.registerCallback(
        [](JtNode* node, JtRefCountedBody*) {
            if (auto* metaData = Jt::as<KivMetaDataNode>(node)) {
                metaData->ensureMetaData();
                metaData->removeProp(JtString("MetaDataValue"));
            }
            return true;
        },
        0, nullptr);
    return call.status(nodes.walk(root.get()));
}
