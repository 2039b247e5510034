/*
 * The public face of a reference that also carries the id and the type of an entity. Both values
 * sit in the implementation, which the constructors make, while links and paths are left to
 * VorReference.
 */
#include <quill/hierarchy/references/_VorReference.h>
#include <quill/journal/Call.h>

using quill::Call;

// One of these has its implementation from the start.

namespace {

// The cast is unchecked. It holds because the constructors here make this kind, and assignment in
// VorReference clears such an implementation instead of replacing it.
_VorPMIReference& pmiReference(_VorReference* reference) {
    return *static_cast<_VorPMIReference*>(reference);
}

} // namespace

VorPMIReference::VorPMIReference() : VorReference(new _VorPMIReference) {
    Call call(this, className, "VorPMIReference");
}

VorPMIReference::VorPMIReference(const VorPMIReference& other)
    : VorReference(new _VorPMIReference(::pmiReference(other._impl))) {}

VorPMIReference::~VorPMIReference() { Call call(this, className, "~VorPMIReference"); }

VorPMIReference& VorPMIReference::operator=(const VorPMIReference& otherReference) {
    Call call(this, className, "operator=");
    if (call) call.in("otherReference", otherReference);
    ::pmiReference(_impl) = ::pmiReference(otherReference._impl);
    return call.result<VorPMIReference&>(*this);
}

int VorPMIReference::getEntityId(int& id) const {
    Call call(this, className, "getEntityId");
    if (call) call.out("id", id);
    // The flag decides, not the value, so an id of 0 counts as set. Without an id the caller gets
    // -1, and the call still succeeds.
    id = ::pmiReference(_impl).hasEntityId ? ::pmiReference(_impl).entityId : -1;
    return call.status(1);
}

int VorPMIReference::setEntityId(int id) {
    Call call(this, className, "setEntityId");
    if (call) call.in("id", id);
    // -1 stands for no id and is passed over: after 5 and then -1, getEntityId() still gives 5.
    // Only clear() takes an id away.
    if (id != -1) {
        ::pmiReference(_impl).hasEntityId = true;
        ::pmiReference(_impl).entityId = id;
    }
    return call.status(1);
}

int VorPMIReference::getEntityType(int& iType) const {
    Call call(this, className, "getEntityType");
    if (call) call.out("iType", iType);
    iType = ::pmiReference(_impl).entityType;
    return call.status(1);
}

int VorPMIReference::setEntityType(int iType) {
    Call call(this, className, "setEntityType");
    if (call) call.in("iType", iType);
    ::pmiReference(_impl).entityType = iType;
    return call.status(1);
}

int VorPMIReference::isEmpty() const {
    Call call(this, className, "isEmpty");
    return call.result(VorReference::isEmpty());
}

int VorPMIReference::clear() {
    Call call(this, className, "clear");
    return call.status(VorReference::clear());
}
