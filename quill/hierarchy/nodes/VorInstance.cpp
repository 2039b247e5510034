/*
 * Ties an instance to the node it places. bindOriginal() is the one way to set, change or drop
 * that tie, and it keeps both sides in step: the instance's pointer and the original's list of
 * instances. The destructor uses it too, with null.
 */
#include <quill/hierarchy/nodes/_VorInstance.h>

#include <quill/core/Message.h>
#include <quill/hierarchy/nodes/Releasing.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/journal/Call.h>
#include <quill/tarn/graph/JtNode.h>

using quill::Call;
using quill::post;

_VorInstance::_VorInstance(VorHierarchy* original)
    : VorInstance(static_cast<_VorHierarchy&>(*this)), _VorHierarchy(*this, VorINSTANCE, nullptr) {
    if (!bindOriginal(original))
        post(VorInfo::VorWARN, "VorInstance::VorInstance()\n", "Node is not instanceable!\n");
}

_VorInstance::~_VorInstance() {
    try {
        // Observers are told while the original is still bound, so they can still ask for it.
        notifyObservers(this, _VorObservingEntity::destroyed);
    } catch (...) { // an observer that fails doesn't keep the node alive
    }
    bindOriginal(nullptr);
}

JtInstance* _VorInstance::coreInstance() const {
    if (!_coreInstance) _coreInstance = Jt::make<JtInstance>();
    return _coreInstance.get();
}

Jt::SharedPtr<JtInstance> _VorInstance::exchangeCoreInstance(Jt::SharedPtr<JtInstance> core) {
    _coreInstance.swap(core);
    return core;
}

int _VorInstance::bindOriginal(VorHierarchy* node) {
    // Null passes this test on purpose: it drops the present original and then returns 0 below.
    if (node && node == _original) return 1;
    ++numChanges;
    if (_original) {
        _VorHierarchy::cast(_original)->noteMove(); // its content may have stood here
        // An instance has a single _place, so the old list must let go of it before addInstance()
        // writes a new one.
        _VorUnitHierarchy::cast(_original)->removeInstance(*this);
        // This reference keeps the old original alive past the reset and hands it to
        // releaseLater().
        VorEntityPtr<VorHierarchy> old = _original.get();
        _original.reset();
        quill::releaseLater(std::move(old));
    }
    _VorUnitHierarchy* units = _VorUnitHierarchy::cast(node);
    if (!units) return 0;
    _original = &units->unitNode();
    units->addInstance(*this);
    return 1;
}

VorHierarchy* VorInstance::original() const {
    Call call(this, className, "original");
    return call.result<VorHierarchy*>(static_cast<const _VorInstance*>(this)->originalNode());
}
