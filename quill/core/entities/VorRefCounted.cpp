/*
 * Counts the references to an object and deletes it when the last one is given back. fullRef() and
 * fullUnref() work on one counter, and unrefNoDelete() lowers it without ending the object. Giving
 * back more than was taken leaves the count at zero and posts a warning, as does destroying an
 * object that is still referenced.
 */
#include <quill/core/VorRefCounted.h>

#include <quill/core/Message.h>
#include <quill/journal/Call.h>

using quill::Call;

void VorRefCounted::fullRef() const {
    Call call(this, className, "ref");
    ++_refCount;
}

void VorRefCounted::fullUnref() const {
    Call call(this, className, "unref");
    if (_refCount > 0)
        --_refCount;
    else
        quill::post(VorInfo::VorWARN, "VorRefCounted::unref()", quill::lineEnd,
                    "attempting to unreference zero reference count entity.", quill::lineEnd);
    // The flag guards the destructor: if code that runs in it takes a reference and gives it back,
    // the count goes from 0 to 1 and to 0 again, and without the flag the object would be deleted
    // twice. An object that never had a reference is deleted here too.
    if (_refCount == 0 && !_dying) {
        _dying = true;
        delete this;
    }
}

// The object can be left alive with a count of zero; a later pair of ref and unref then deletes
// it.
void VorRefCounted::unrefNoDelete() const {
    Call call(this, className, "unrefNoDelete");
    if (_refCount > 0)
        --_refCount;
    else
        quill::post(VorInfo::VorWARN, "VorRefCounted::unrefNoDelete()", quill::lineEnd,
                    "attempting to unreference zero reference count entity.", quill::lineEnd);
}

int VorRefCounted::refCount() const {
    Call call(this, className, "refCount");
    return call.result(_refCount);
}

int VorRefCounted::operator==(const VorRefCounted& other) const {
    Call call(this, className, "operator==");
    return call.result(int(_refCount == other._refCount && VorEntity::operator==(other)));
}

VorRefCounted::~VorRefCounted() {
    if (_refCount == 0) return;
    try {
        quill::post(VorInfo::VorWARN, "VorRefCounted::~VorRefCounted()", quill::lineEnd,
                    "Destructing object with a non-zero reference count", quill::lineEnd);
    } catch (...) { // a stream that raises must not end the process
    }
}
