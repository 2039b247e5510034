/*
 * The public reference: it records calls and passes them to an implementation that it owns and
 * that a plain reference gets only when first needed. Methods that read must allow for its
 * absence, and methods that change the path go through _ensureImpl(). Many references stay empty
 * at no further cost this way.
 */
#include <quill/hierarchy/VorReference.h>

#include <quill/core/VorProfiler.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/VorReferenceMap.h>
#include <quill/hierarchy/references/_VorReference.h>
#include <quill/journal/Call.h>

using quill::Call;
using quill::core;

VorReference::VorReference() { Call call(this, className, "VorReference"); }

// Each object deletes its own implementation, so the copy gets a new one, or none if the other has
// none.
VorReference::VorReference(const VorReference& other)
    : VorEntity(), _impl(other._impl ? new _VorReference(*other._impl) : nullptr) {}

VorReference::VorReference(_VorReference* impl) : _impl(impl) {}

VorReference::~VorReference() {
    Call call(this, className, "~VorReference");
    delete _impl;
}

VorReference& VorReference::operator=(const VorReference& otherReference) {
    Call call(this, className, "operator=");
    if (call) call.in("otherReference", otherReference);
    // The contents are copied into the implementation at hand, so pointers to it stay good and no
    // two objects share one.
    if (otherReference._impl) {
        *_ensureImpl() = *otherReference._impl;
    } else if (typeID() == VorREFERENCE) {
        // A plain reference goes back to the state it was constructed in. The pointer must be
        // cleared, because the destructor deletes it and other methods test it.
        delete _impl;
        _impl = nullptr;
    } else {
        clear(); // references of a kind of their own never go without
    }
    return call.result<VorReference&>(*this);
}

int VorReference::operator==(const VorReference& other) const {
    // Covers an object compared with itself and two references that both have no implementation.
    if (_impl == other._impl) return 1;
    return _impl && other._impl && *_impl == *other._impl;
}

// May be called again and again: an implementation that is there already is returned unchanged.
_VorReference* VorReference::_ensureImpl() {
    if (!_impl) _impl = new _VorReference;
    return _impl;
}

int VorReference::addLink(VorReferenceLink*& link) {
    Call call(this, className, "addLink");
    if (call) call.out("link", link);
    return call.status(_ensureImpl()->addLink(link));
}

int VorReference::getLink(int index, VorReferenceLink*& link) const {
    Call call(this, className, "getLink");
    if (call) {
        call.in("index", index);
        call.out("link", link);
    }
    // The implementation leaves link alone when the index is out of range, so it is emptied here
    // first.
    link = nullptr;
    return call.status(_impl && _impl->getLink(index, link));
}

int VorReference::numLinks() const {
    Call call(this, className, "numLinks");
    return call.result(_impl ? _impl->numLinks() : 0);
}

int VorReference::getLastLinkNode(VorHierarchy*& node) const {
    Call call(this, className, "getLastLinkNode ");
    if (call) call.out("node", node);
    return call.status(_impl && _impl->getLastLinkNode(node));
}

int VorReference::getPath(VorEntityList*& path) const {
    Call call(this, className, "getPath");
    if (call) call.out("path", path);
    path = nullptr;
    // Without an implementation the path has no nodes, which counts as success with a null list.
    return call.status(!_impl || _impl->getPath(path));
}

int VorReference::getPath(VorString& path) const {
    Call call(this, className, "getPath");
    if (call) call.out("path", path);
    JtString text;
    // Unlike the list form, this fails without an implementation, and the caller gets an empty
    // text.
    const int ok = _impl && _impl->getPath(text, false);
    path = quill::toVorString(text);
    return call.status(ok);
}

int VorReference::setPath(const VorString& path) {
    Call call(this, className, "setPath");
    if (call) call.in("path", path);
    // An empty path is what a reference without an implementation already has, so none is made for
    // it.
    if (!_impl && path.isEmpty()) return call.status(1);
    return call.status(_ensureImpl()->setPath(core(path), false));
}

int VorReference::setPath(VorEntityList* path) {
    Call call(this, className, "setPath");
    if (call) call.in("path", path);
    // A null list and an empty one both ask for no path, which is the state already.
    if (!_impl && (!path || path->length() == 0)) return call.status(1);
    return call.status(_ensureImpl()->setPath(path));
}

int VorReference::resolve(VorHierarchy* context, VorReferenceMap* referenceMap) {
    Call call(this, className, "resolve");
    if (call) {
        call.in("context", context);
        call.in("referenceMap", referenceMap);
    }
    _VorProfiler::Timer timer(_VorProfiler::referenceResolution);
    return call.status(_impl && _impl->resolve(context, referenceMap));
}

int VorReference::isEmpty() const {
    Call call(this, className, "isEmpty");
    return call.result(int(!_impl || _impl->isEmpty()));
}

int VorReference::clear() {
    Call call(this, className, "clear");
    // The implementation is emptied but kept; of the methods here, only assignment and the
    // destructor delete it.
    return call.status(_impl ? _impl->clear() : 1);
}
